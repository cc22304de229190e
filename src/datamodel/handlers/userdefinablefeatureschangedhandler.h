// Where users may make up a name for "media", they may do so for the name by which they choose paper. The
// handler controller owns this handler.
#pragma once

#include "datamodel/handlers/handler.h"

namespace drv {

class UserDefinableFeaturesChangedHandler final : public Handler {
public:
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;
};

}  // namespace drv
