// The fields in which the user describes a size of his own start with a usual size in the units that he
// prefers. When he prefers others, this handler fills them anew. The handler controller owns it.
#pragma once

#include "datamodel/attributes/attributeid.h"
#include "datamodel/handlers/handler.h"

namespace drv {

class ApplicationFeatureServicesBase;

class CustomSizeDimensionsDefaultHandler final : public Handler {
public:
    explicit CustomSizeDimensionsDefaultHandler(ApplicationFeatureServicesBase* host) : host_(host) {}

    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    ApplicationFeatureServicesBase* const host_;  // null: the fields are left alone
    ValueId units_;                               // in which the fields were filled last
};

}  // namespace drv
