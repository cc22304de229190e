// Offers the printer's resolutions as a plain list of choices, too: "kdrv-printer-resolution-option" has a
// value for each of them. The two settings, and what the printer allows for them, follow each other. The data
// model owns the handler.
#pragma once

#include <map>

#include "base/observer.h"
#include "datamodel/attributes/attributeid.h"
#include "datamodel/attributes/ranges.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class ICapabilitiesIntegrator;
class ListOfFeaturesRef;

class ResolutionHandler final : public DataSource, public IObserver {
public:
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override {
        integrator_ = &integrator;
    }
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;
    void UpdateCurrentSettings(FeatureServices& services) override { services_ = &services; }
    void UnregisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    ValueId GetOption(Resolution const& resolution);  // made when there is none
    Resolution const* FindResolution(ValueId const& option) const;

    void UpdateWhetherSupported(ICapabilitiesIntegrator& capabilities) const;
    void UpdateWhetherRequired(ICapabilitiesIntegrator& capabilities) const;
    void OfferOptions(ICapabilitiesIntegrator& capabilities);
    void OfferResolutions(ICapabilitiesIntegrator& capabilities);
    void UpdateValue(ListOfFeaturesRef const& settings, bool hasResolutionChanged);

    std::map<Resolution, ValueId> options_;
    DataModelObserverInterfaces* observers_ = nullptr;
    SourceDataIntegratorInterfaces* integrator_ = nullptr;
    FeatureServices* services_ = nullptr;
};

}  // namespace drv
