// Decides whether a job carries its job ticket ("kdrv-print-kpif"). A printer that takes all settings from
// tickets always gets one. One that takes some of them gets a ticket with the jobs that have such settings:
// covers, inserts, exception pages and the like. The data model owns it.
#pragma once

#include "base/observer.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class PrintKpifDataSource final : public DataSource, public IObserver {
public:
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void SaveSourceDataIntegratorInterfacesReferenceForUpgradeHandling(
        SourceDataIntegratorInterfaces& integrator) override {
        integrator_ = &integrator;
    }
    void IntegrateSourceData(SourceDataIntegratorInterfaces&) override {}
    // By then it is known which settings the printer takes, and constraints can still be stated.
    void UnregisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void UpdateCurrentSettings(FeatureServices& services) override { services_ = &services; }
    // By then it is known which covers a new job has.
    void UnregisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    void AddConstraints();

    SourceDataIntegratorInterfaces* integrator_ = nullptr;
    FeatureServices* services_ = nullptr;
};

}  // namespace drv
