#include "datamodel/handlers/brivant5310defaultlumenomodelhandler.h"

#include "base/product.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/hostservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/notifications/notification.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kInstalledOptions = FeatureNamed("installable-options-actual-col");
constexpr tagFeatureEnum kModule = FeatureNamed("installable-lumeno-module-actual");
constexpr tagFeatureEnum kTrays = FeatureNamed("installable-input-paper-trays-actual");
constexpr tagValueEnum kManyTrays = ValueNamed(kTrays, "5-trays-high-capacity");

struct Installed {
    std::string_view model;
    tagValueEnum module;
    tagValueEnum trays = kUnspecified;  // as described
};
constexpr Installed kModels[] = {
    {"Kelvo Brivant 5310S", ValueNamed(kModule, "x")},
    {"Kelvo Brivant 5310SF", ValueNamed(kModule, "xf"), kManyTrays},
    {"MALVEN R418 series", ValueNamed(kModule, "R418 Series"), kManyTrays},
};

Installed const* Find(ApplicationFeatureServicesBase const* host) {
    ProductData const* const product = host ? host->GetProductData() : nullptr;
    if (!product) return nullptr;
    auto const* const found =
        std::ranges::find(kModels, std::string_view(product->GetModelName().ToUtf8()), &Installed::model);
    return found == std::end(kModels) ? nullptr : found;
}

}  // namespace

void Brivant5310DefaultLumenoModelHandler::RegisterForIntegrateSourceDataChanges(
    DataModelObserverInterfaces& observers) {
    observers_ = &observers;
    if (Find(host_))
        observers.RegisterObserver(*this, SETTINGS_DEFAULT, FeatureIdWithContext{kInstalledOptions, kModule},
                                   FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_FEATURE_DEFAULT);
}

void Brivant5310DefaultLumenoModelHandler::ProcessNotification(INotification const&, unsigned) {
    observers_->UnregisterObserver(*this, SETTINGS_DEFAULT, FeatureIdWithContext{kInstalledOptions, kModule},
                                   FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_FEATURE_DEFAULT);
    Installed const* const installed = Find(host_);
    if (!installed || !integrator_) return;
    auto const options = integrator_->GetDefaultSettings().GetListOfFeatures(kInstalledOptions);
    options.GetOptionFeature(kModule).SetValue(ValueId(installed->module));
    if (installed->trays != kUnspecified)
        options.GetOptionFeature(kTrays).SetValue(ValueId(installed->trays));
}

}  // namespace drv
