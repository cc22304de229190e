// Named papers come from files that say what a paper measures. This handler adds what users choose paper by:
// its size, type, weight and coating as the driver names them. The controller of the handlers owns it.
#pragma once

#include "datamodel/handlers/handler.h"

namespace drv {

class ApplicationFeatureServicesBase;
class FeatureIdWithContext;
class ListOfFeaturesRef;

class NamedPaperImportEventHandler final : public Handler {
public:
    explicit NamedPaperImportEventHandler(ApplicationFeatureServicesBase* host) : host_(host) {}

    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    void CompletePapers(FeatureIdWithContext const& list);
    void CompletePaper(ListOfFeaturesRef const& paper);

    ApplicationFeatureServicesBase* const host_;  // null: no paper gets a size
};

}  // namespace drv
