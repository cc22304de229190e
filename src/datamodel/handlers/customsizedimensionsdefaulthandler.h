// The fields in which the user describes a size of his own start with a usual size in the units that he
// prefers. When he prefers others, this handler fills them anew. The handler controller owns it.
#pragma once

#include "base/observer.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class ApplicationFeatureServicesBase;

class CustomSizeDimensionsDefaultHandler final : public IObserver, public DataSource {
public:
    explicit CustomSizeDimensionsDefaultHandler(ApplicationFeatureServicesBase* host) : host_(host) {}

    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override {
        integrator_ = &integrator;
    }
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;
    void UpdateCurrentSettings(FeatureServices& services) override { services_ = &services; }

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    ApplicationFeatureServicesBase* const host_;  // null: the fields are left alone
    SourceDataIntegratorInterfaces* integrator_ = nullptr;
    FeatureServices* services_ = nullptr;
};

}  // namespace drv
