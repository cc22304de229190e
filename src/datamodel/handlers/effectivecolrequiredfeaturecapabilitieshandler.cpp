#include "datamodel/handlers/effectivecolrequiredfeaturecapabilitieshandler.h"

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/handlers/mediapaths.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

void EffectiveColRequiredFeatureCapabilitiesHandler::RegisterForIntegrateSourceDataChanges(
    DataModelObserverInterfaces& observers) {
    for (tagFeatureEnum const member : {FeatureNamed("kdrv-media-size-option"), FeatureNamed("media-type")})
        observers.RegisterObserver(*this, SETTINGS_CAPABILITIES,
                                   FeatureIdWithContext{kAnyFeature, kMediaCollection, member},
                                   FEAT_CHANGE_REQUIRED_CHANGED, OBSERVER_PRIORITY_FEATURES_SUPPORTED_SYNC);
}

void EffectiveColRequiredFeatureCapabilitiesHandler::ProcessNotification(INotification const& notification,
                                                                         unsigned) {
    if (!capabilities_) return;
    ForEachFeatureChange(notification, [this](FeatureChangeNotification const& change) {
        FeatureIdWithContext const path(change.GetSettingIdWithContext());
        if (!IsUsersMedia(path) || !capabilities_->IsRequired(path)) return;
        FeatureIdWithContext effectiveMedia(*path.GetContext()->GetContext(), kEffectiveCol);
        effectiveMedia.PushFeature(kMediaCollection);
        if (capabilities_->IsSupported({effectiveMedia, path.GetFeatureId()}))
            capabilities_->AddRequiredFeature(effectiveMedia, path.GetFeatureId(), kMergeItems);
    });
}

}  // namespace drv
