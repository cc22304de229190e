// Adds to a printer's special pages what users and dialogs need beside them: which covers there are to choose
// from, the places of inserts, and flags that say whether the job has exceptions or inserts. Keeps the flags
// right, and brings imported exceptions and inserts of older versions into today's form. The data model owns
// it.
#pragma once

#include "base/observer.h"
#include "datamodel/attributes/settingsinstanceid.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class DataModelFeatureServices;
class DriverVersion;
class SettingIdWithContext;

class SpecialPagesDataSource final : public DataSource, public IObserver {
public:
    // They are used once the model starts.
    explicit SpecialPagesDataSource(DataModelFeatureServices& services) : services_(services) {}

    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void SaveSourceDataIntegratorInterfacesReferenceForUpgradeHandling(
        SourceDataIntegratorInterfaces& integrator) override {
        integrator_ = &integrator;
    }
    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override {
        integrator_ = &integrator;
    }
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;
    void UpdateCurrentSettings(FeatureServices& services) override;
    // States of older versions lack some of what is added here, and have defaults with covers that their
    // option refuses.
    void CompleteLoadedState();

    void ProcessNotification(INotification const& notification, unsigned priority) override;

    static bool IsCurrentVersion(DriverVersion const& version);  // whose lists need no upgrade

private:
    void UpdateDraft(tagFeatureEnum list, tagFeatureEnum draft);
    void AddExceptionFeatures();
    void AddInsertFeatures();
    void AddCoverFeatures();
    void UpdateExceptionsFlag();
    void UpdateInsertsFlags();
    void UpgradeImportedList(SettingsInstanceId const& settings, SettingIdWithContext const& list);

    DataModelFeatureServices& services_;
    SourceDataIntegratorInterfaces* integrator_ = nullptr;
    bool areExceptionsSupported_ = false;
    bool areInsertsSupported_ = false;
};

}  // namespace drv
