// What is installed in a printer decides which settings of paper it has. While the model starts and the
// printer says what is installed, this handler takes away what the printer can't do then. The handler
// controller owns it.
#pragma once

#include "datamodel/handlers/handler.h"

namespace drv {

class InstallableOptionsCapabilityHandler final : public Handler {
public:
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;
    void UnregisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    void RemoveCoatings();
    void RemoveNamesOfPaper();
    void LimitWidth();
};

}  // namespace drv
