// Where paper must have a size or a type, the effective media collection beside it must have one, too. The
// handler controller owns this handler.
#pragma once

#include "datamodel/handlers/handler.h"

namespace drv {

class EffectiveColRequiredFeatureCapabilitiesHandler final : public Handler {
public:
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;
};

}  // namespace drv
