/*
 * Switches three settings of the driver's drawing together, according to the value of the toner
 * saver. It listens only if the product data reports custom halftoning for PCL 5, and it acts only
 * if the driver's language is PCL 5. The language is read at the first notification that gets past
 * the check of the origin, and is then kept in driverPdl_.
 */
#include "datamodel/handlers/tonersaverhandler.h"

#include "base/product.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/hostservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kTonerSaver = FeatureNamed("toner-saver");
constexpr tagFeatureEnum kDriverPdl = FeatureNamed("kdrv-driver-pdl");

struct Drawing {
    tagFeatureEnum feature;
    tagValueEnum saving, usual;
};
// Runs at compile time only, so the table holds finished numbers. Both values are looked up under
// the feature that they belong to.
consteval Drawing Define(std::string_view feature, std::string_view saving, std::string_view usual) {
    tagFeatureEnum const number = FeatureNamed(feature);
    return {number, ValueNamed(number, saving), ValueNamed(number, usual)};
}
constexpr Drawing kDrawing[] = {
    Define("kdrv-ms-uni-graphics-mode", "ms-raster", "ms-vector"),
    Define("kdrv-ms-uni-true-type-dl-option", "ms-none", "ms-true-type"),
    Define("kdrv-ms-uni-print-opt", "ms-off", "ms-on"),
};

}  // namespace

void TonerSaverHandler::RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) {
    // Without a host or product data nothing is registered, and the handler stays idle.
    ProductData const* const product = host_ ? host_->GetProductData() : nullptr;
    if (product && product->DoesDriverSupportPCL5CustomHalftoning())
        observers.RegisterObserver(*this, SETTINGS_CURRENT, FeatureIdWithContext(kTonerSaver),
                                   FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_FEATURES_SUPPORTED_SYNC);
}

void TonerSaverHandler::ProcessNotification(INotification const& notification, unsigned) {
    // The model starts, or the settings say themselves how the driver draws.
    ChangeOrigin const origin = GetOrigin(notification);
    if (!services_ || origin == ChangeOrigin::kUndo || origin == ChangeOrigin::kStoredSettings) return;
    auto const getValue = [this](tagFeatureEnum feature) {
        return services_->GetOptionFeature(FeatureIdWithContext(feature)).GetValue();
    };
    // If the read yields an empty ValueId, the field stays empty and the next notification tries
    // again.
    if (driverPdl_ == ValueId()) driverPdl_ = getValue(kDriverPdl);
    if (!(driverPdl_ == ValueId(ValueNamed(kDriverPdl, "pdl-pcl5")))) return;
    // Only "standard" counts as saving and sets ms-raster, ms-none and ms-off. Any other value
    // brings back ms-vector, ms-true-type and ms-on.
    bool const saves = getValue(kTonerSaver) == ValueId(ValueNamed(kTonerSaver, "standard"));
    MassSet massSet(*services_);
    for (Drawing const& drawing : kDrawing)
        services_->GetOptionFeature(FeatureIdWithContext(drawing.feature))
            .SetValue(ValueId(saves ? drawing.saving : drawing.usual));
    massSet.Close();
}

}  // namespace drv
