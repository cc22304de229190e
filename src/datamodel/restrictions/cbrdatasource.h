// Adds to the model the settings by which constraints know that somebody is restricted, and the page that
// tells more about restrictions. The data model owns it.
#pragma once

#include "base/ckstring.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class ValueId;

class CbrDataSource final : public DataSource {
public:
    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override;
    void UpdateCurrentSettings(FeatureServices& services) override;

    void SetWebLinkUserRestrictions(CKString const& link);  // empty when there is no such page
    static ValueId GetCallingApplicationValueId();          // of "creator-name-pdl"

private:
    void UpdateWebLink();

    FeatureServices* services_ = nullptr;  // once there are current settings
    CKString webLink_;
};

}  // namespace drv
