// What the user wants to be told of his jobs: preferences that all printers share, and that the job tracker
// reads from the user's registry. This handler brings them into the model, and stores what the user changes
// while notification is on. The handler controller owns it.
#pragma once

#include "base/observer.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class ICapabilitiesIntegrator;

class JobNotificationHandler final : public IObserver, public DataSource {
public:
    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override;
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;
    void UpdateCurrentSettings(FeatureServices& services) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    bool IsSupported() const;

    ICapabilitiesIntegrator const* capabilities_ = nullptr;
    FeatureServices* services_ = nullptr;
};

}  // namespace drv
