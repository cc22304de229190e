// Three printer models are sold with options installed that their description, which they share with others,
// doesn't name. Once the description has set its defaults, this handler corrects them. The data model owns
// it.
#pragma once

#include "base/observer.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class ApplicationFeatureServicesBase;

class Brivant5310DefaultLumenoModelHandler final : public DataSource, public IObserver {
public:
    explicit Brivant5310DefaultLumenoModelHandler(ApplicationFeatureServicesBase const* host) : host_(host) {}

    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override {
        integrator_ = &integrator;
    }
    void UpdateCurrentSettings(FeatureServices&) override {}

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    ApplicationFeatureServicesBase const* const host_;
    DataModelObserverInterfaces* observers_ = nullptr;
    SourceDataIntegratorInterfaces* integrator_ = nullptr;
};

}  // namespace drv
