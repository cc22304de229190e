// When pages are to be scaled automatically, works out the scale: from the size that the application has made
// them for to the one that they are printed on. The handler controller owns it.
#pragma once

#include "base/observer.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class ApplicationFeatureServicesBase;

class UpdateScaleValueHandler final : public IObserver, public DataSource {
public:
    explicit UpdateScaleValueHandler(ApplicationFeatureServicesBase* host);

    void IntegrateSourceData(SourceDataIntegratorInterfaces&) override {}
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;
    void UpdateCurrentSettings(FeatureServices& services) override { services_ = &services; }

    void ProcessNotification(INotification const& notification, unsigned priority) override;

    int CalculateAutoScale() const;  // in percent

private:
    ApplicationFeatureServicesBase* const host_;  // null: the scale is left alone
    FeatureIdWithContext const scaling_, outputSize_, applicationSize_;
    FeatureServices* services_ = nullptr;
};

}  // namespace drv
