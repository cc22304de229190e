// Paper that somebody describes has a size. When the user changes something else of the job's paper, this
// handler sees to it that the size in the effective media collection counts. The handler controller owns it.
#pragma once

#include "datamodel/handlers/handler.h"

namespace drv {

class ClearMediaNameIfMediaColAttributeChangedHandler final : public Handler {
public:
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;
};

}  // namespace drv
