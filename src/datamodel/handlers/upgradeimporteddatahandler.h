// Settings that an older version has stored may use features and values that are no more. When such settings
// are imported, as defaults or as current settings, this handler gives their successors what they held. The
// data model owns it.
#pragma once

#include "base/observer.h"
#include "datamodel/attributes/datamodelids.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class ListOfFeaturesRef;
class SettingsInstanceId;
class TranslatorUpgradeServices;

class UpgradeImportedDataHandler final : public DataSource, public IObserver {
public:
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void SaveSourceDataIntegratorInterfacesReferenceForUpgradeHandling(
        SourceDataIntegratorInterfaces& integrator) override {
        integrator_ = &integrator;
    }
    void IntegrateSourceData(SourceDataIntegratorInterfaces&) override {}
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;
    void SaveFeatureServicesReferenceForUpgradeHandling(FeatureServices& services) override {
        services_ = &services;
    }
    void UpdateCurrentSettings(FeatureServices&) override {}

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    void Register(DataModelObserverInterfaces& observers, SettingsEnum settings);
    void Upgrade(INotification const& notification, SettingsEnum instance, ListOfFeaturesRef settings);

    SourceDataIntegratorInterfaces* integrator_ = nullptr;
    FeatureServices* services_ = nullptr;
};

}  // namespace drv
