// Where paper can be chosen by its name alone, users also choose whether they do, and from which list of
// named papers. This handler offers these settings wherever "media" is, and nowhere else. The handler
// controller owns it.
#pragma once

#include "datamodel/handlers/mediacapabilityhandlers.h"

namespace drv {

class MediaNameCapabilitiesHandler final : public MediaCapabilitiesHandler {
public:
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;

private:
    void UpdateCapabilities(FeatureIdWithContext const& place) override;
};

}  // namespace drv
