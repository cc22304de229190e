// States which settings a printer takes from a job ticket, as its description says. The data model owns it.
#pragma once

#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class ApplicationFeatureServicesBase;

class KpifCapabilitiesHandler final : public DataSource {
public:
    explicit KpifCapabilitiesHandler(ApplicationFeatureServicesBase const* host) : host_(host) {}  // or null

    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override;
    void UpdateCurrentSettings(FeatureServices&) override {}

private:
    ApplicationFeatureServicesBase const* const host_;
};

}  // namespace drv
