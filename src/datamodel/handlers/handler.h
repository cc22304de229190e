// What most handlers are: observers that take part in the start of a model and keep what it hands them. All
// of that outlives them.
#pragma once

#include "base/observer.h"
#include "datamodel/datamodeldll/services/datasource.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"

namespace drv {

class Handler : public IObserver, public DataSource {
public:
    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override {
        integrator_ = &integrator;
        capabilities_ = &integrator.GetCapabilitiesIntegrator();
    }
    void UpdateCurrentSettings(FeatureServices& services) override { services_ = &services; }

protected:
    SourceDataIntegratorInterfaces* integrator_ = nullptr;
    ICapabilitiesIntegrator* capabilities_ = nullptr;
    FeatureServices* services_ = nullptr;  // null until the current settings are made
};

}  // namespace drv
