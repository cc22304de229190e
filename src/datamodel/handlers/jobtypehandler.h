// Offers the kinds of job that the printer's capabilities allow. A delayed job and a delayed fax leave within
// the coming day: this handler moves their time there, and gives them the time that settings of older
// versions hold as hour and minute. It takes the time from a fax that the user sends at once after all. The
// data model owns it.
#pragma once

#include "base/observer.h"
#include "datamodel/attributes/datamodelids.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class JobTypeHandler final : public DataSource, public IObserver {
public:
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void SaveSourceDataIntegratorInterfacesReferenceForUpgradeHandling(
        SourceDataIntegratorInterfaces& integrator) override {
        integrator_ = &integrator;
    }
    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override;
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;
    void SaveFeatureServicesReferenceForUpgradeHandling(FeatureServices& services) override {
        services_ = &services;
    }
    void UpdateCurrentSettings(FeatureServices&) override {}

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    void Register(DataModelObserverInterfaces& observers, SettingsEnum settings);

    SourceDataIntegratorInterfaces* integrator_ = nullptr;
    FeatureServices* services_ = nullptr;
    bool isFaxDelayed_ = false;
};

}  // namespace drv
