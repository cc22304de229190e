// Offers the printer's resolutions as a plain list of choices, too: "kdrv-printer-resolution-option" has a
// value for each of them. The two settings, and what the printer allows for them, follow each other. The data
// model owns the handler.
#pragma once

#include <map>

#include "datamodel/attributes/attributeid.h"
#include "datamodel/attributes/ranges.h"
#include "datamodel/handlers/handler.h"

namespace drv {

class ICapabilitiesIntegrator;
class ListOfFeaturesRef;

class ResolutionHandler final : public Handler {
public:
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;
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
};

}  // namespace drv
