// The finishing templates that the printer has, as the list "kdrv-installable-finishing-profiles" of the
// device's settings. The data model owns the handler.
#pragma once

#include "base/observer.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class ICapabilitiesIntegrator;

class BKAFinisherProfileHandler final : public DataSource, public IObserver {
public:
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override;
    void UpdateCurrentSettings(FeatureServices& services) override { services_ = &services; }

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    void UpdateProfiles();

    ICapabilitiesIntegrator* capabilities_ = nullptr;
    FeatureServices* services_ = nullptr;
};

}  // namespace drv
