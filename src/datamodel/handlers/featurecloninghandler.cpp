#include "datamodel/handlers/featurecloninghandler.h"

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kSizeOption = FeatureNamed("kdrv-media-size-option");
constexpr tagFeatureEnum kSize = FeatureNamed("media-size");
constexpr tagFeatureEnum kFax = FeatureNamed("fax-out-col");

}  // namespace

void FeatureCloningHandler::RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) {
    observers.RegisterObserver(*this, SETTINGS_CAPABILITIES, FeatureIdWithContext{kAnyFeature, kSizeOption},
                               FEAT_CHANGE_SUPPORTED_CHANGED, OBSERVER_PRIORITY_FEATURES_SUPPORTED_SYNC);
}

void FeatureCloningHandler::ProcessNotification(INotification const& notification, unsigned) {
    if (!capabilities_) return;
    FeatureIdWithContext const master{kMediaCollection, kSizeOption};
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        FeatureIdWithContext const path(change.GetSettingIdWithContext());
        if (path != master && !path.Contains(FeatureId(kFax)) && capabilities_->IsSupported(path))
            BeginCloning(path);
    });
}

void FeatureCloningHandler::BeginCloning(FeatureIdWithContext const& sizeOption) {
    if (!cloned_.insert(sizeOption).second) return;
    FeatureIdWithContext const size(*sizeOption.GetContext(), kSize);
    capabilities_->LinkCapabilities(sizeOption, {kMediaCollection, kSizeOption});
    for (tagFeatureEnum const side : {FeatureNamed("x-dimension"), FeatureNamed("y-dimension")})
        capabilities_->LinkCapabilities({size, side}, {kMediaCollection, kSize, side});
}

}  // namespace drv
