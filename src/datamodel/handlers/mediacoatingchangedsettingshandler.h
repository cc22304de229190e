// Users choose which sides of the paper are coated, and how. Printers are told the coating of each side. This
// handler keeps both forms in step, in every media collection that has them. The handler controller owns it.
#pragma once

#include "datamodel/handlers/handler.h"

namespace drv {

class MediaCoatingChangedSettingsHandler final : public Handler {
public:
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;
};

}  // namespace drv
