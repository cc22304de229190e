// The finishing templates that the printer has, as the list "kdrv-installable-finishing-profiles" of the
// device's settings. The data model owns the handler.
#pragma once

#include "datamodel/handlers/handler.h"

namespace drv {

class BKAFinisherProfileHandler final : public Handler {
public:
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    void UpdateProfiles();
};

}  // namespace drv
