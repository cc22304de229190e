// A job ticket names its paper or describes it. When one that names it is imported, this handler puts the
// description aside. One that does neither is for the usual paper, and one without a size for that of the
// document. Of sizes a ticket has only the sides: the names that there were go first, as they would stand for
// sides that the ticket leaves open. KpifTranslator sends an event before each import. The handler controller
// owns this handler.
#pragma once

#include "datamodel/handlers/handler.h"

namespace drv {

class KpifImportedMediaColHandler final : public Handler {
public:
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    void ForgetOldPaper();

    bool wasNamed_ = false;  // the job's paper, before the import
};

}  // namespace drv
