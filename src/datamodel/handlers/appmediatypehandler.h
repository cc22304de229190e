// Applications ask which type of paper was chosen before the present one. This handler remembers it in
// "kdrv-prev_media-type". The handler controller owns it.
#pragma once

#include "datamodel/attributes/attributeid.h"
#include "datamodel/handlers/handler.h"

namespace drv {

class AppMediaTypeHandler final : public Handler {
public:
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    void RememberType(bool isPreviousTypeKnown);

    ValueId type_;  // as it was when this handler last saw one
};

}  // namespace drv
