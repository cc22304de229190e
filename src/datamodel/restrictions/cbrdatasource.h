// Adds to the model the settings by which constraints know that somebody is restricted, and the page that
// tells more about restrictions. The data model owns it.
#pragma once

#include "base/ckstring.h"
#include "base/observer.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class ValueId;

class CbrDataSource final : public DataSource, public IObserver {
public:
    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override;
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;
    void UpdateCurrentSettings(FeatureServices& services) override;

    // A saved state may bring the link of another day or printer.
    void ProcessNotification(INotification const&, unsigned) override { UpdateWebLink(); }

    void SetWebLinkUserRestrictions(CKString const& link);  // empty when there is no such page
    static ValueId GetCallingApplicationValueId();          // of "creator-name-pdl"

private:
    void UpdateWebLink();

    FeatureServices* services_ = nullptr;  // null until there are current settings
    CKString webLink_;
};

}  // namespace drv
