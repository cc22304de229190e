#include "datamodel/handlers/customsizedimensionsdefaulthandler.h"

#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/hostservices.h"
#include "datamodel/handlers/customsizefields.h"
#include "datamodel/notifications/notification.h"

namespace drv {

void CustomSizeDimensionsDefaultHandler::RegisterForCurrentSettingsChanges(
    DataModelObserverInterfaces& observers) {
    if (!host_) return;
    observers.RegisterObserver(*this, SETTINGS_CURRENT, FeatureIdWithContext{kMediaCollection, kSizeUnits},
                               FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_FEATURE_SYNC);
}

void CustomSizeDimensionsDefaultHandler::ProcessNotification(INotification const&, unsigned) {
    if (!services_) return;
    ValueId const units = services_->GetOptionFeature({kMediaCollection, kSizeUnits}).GetValue();
    // They are also told when nobody has changed them. What the user has entered meanwhile stays then.
    if (units == std::exchange(units_, units) || units == ValueId()) return;
    PageSizeDictionary& sizes = host_->GetPageSizeDictionary();
    sizes.DefaultCustomSizeUnitsChanged(units);
    auto const size = sizes.GetPageSizeEntryRef(kUnnamedSize);
    MassSet massSet(*services_);
    FillFields(integrator_->GetDefaultSettings(), size);
    FillFields(services_->GetFeatures(), size);
    massSet.Close();
}

}  // namespace drv
