// Jobs that the printer stores, and with which others can be printed. The data model owns it.
//
// Nobody asks the printer for them: a host that knows them can state them as the choices of
// "kdrv-saved-job-key", shared and personal ones apart.
#pragma once

#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class PrintWith final : public DataSource {
public:
    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override;
    void UpdateCurrentSettings(FeatureServices&) override {}
};

}  // namespace drv
