// Named papers come from files that say what a paper measures. This handler adds what users choose paper by:
// its size, type, weight and coating as the driver names them. The controller of the handlers owns it.
#pragma once

#include "base/observer.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class ApplicationFeatureServicesBase;
class FeatureIdWithContext;
class ICapabilitiesIntegrator;
class ListOfFeaturesRef;

class NamedPaperImportEventHandler final : public DataSource, public IObserver {
public:
    explicit NamedPaperImportEventHandler(ApplicationFeatureServicesBase* host) : host_(host) {}

    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override;
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;
    void UpdateCurrentSettings(FeatureServices& services) override { services_ = &services; }

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    void CompletePapers(FeatureIdWithContext const& list);
    void CompletePaper(ListOfFeaturesRef const& paper);

    ApplicationFeatureServicesBase* const host_;  // null: no paper gets a size
    ICapabilitiesIntegrator* capabilities_ = nullptr;
    FeatureServices* services_ = nullptr;
};

}  // namespace drv
