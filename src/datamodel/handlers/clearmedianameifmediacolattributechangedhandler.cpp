#include "datamodel/handlers/clearmedianameifmediacolattributechangedhandler.h"

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/handlers/differences.h"
#include "datamodel/handlers/mediapaths.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kAttributes[] = {
    FeatureNamed("media-order-count"),
    FeatureNamed("media-color"),
    FeatureNamed("media-hole-count"),
    FeatureNamed("media-weight-metric"),
    FeatureNamed("kdrv-media-sides-coated"),
    FeatureNamed("kdrv-media-coating"),
    FeatureNamed("media-grain"),
    FeatureNamed("media-tooth"),
    FeatureNamed("media-description"),
};

}  // namespace

void ClearMediaNameIfMediaColAttributeChangedHandler::RegisterForCurrentSettingsChanges(
    DataModelObserverInterfaces& observers) {
    if (!capabilities_->IsSupported(FeatureNamed("media"))) return;
    for (tagFeatureEnum const attribute : kAttributes)
        observers.RegisterObserver(*this, SETTINGS_CURRENT,
                                   FeatureIdWithContext{kAnyFeature, kMediaCollection, attribute},
                                   FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_DELAYED);
}

void ClearMediaNameIfMediaColAttributeChangedHandler::ProcessNotification(INotification const& notification,
                                                                          unsigned) {
    if (!services_) return;
    bool hasChanged = false;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        hasChanged = hasChanged || IsUsersMedia(FeatureIdWithContext(change.GetSettingIdWithContext()));
    });
    FeatureIdWithContext const size{kEffectiveCol, kMediaCollection, FeatureNamed("kdrv-media-size-option")};
    if (hasChanged && capabilities_->IsSupported(size))
        SetIsSpecified(services_->GetOptionFeature(size), true);
}

}  // namespace drv
