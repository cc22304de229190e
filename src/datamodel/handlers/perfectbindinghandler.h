// A perfectly bound book is trimmed to a finished size. Printers want its width and height; users rather
// choose a page size, or "pb-trim-custom" with lengths of their own. This handler offers the user's form
// where the printer has the other, and keeps both in step in the current settings. The data model owns it.
#pragma once

#include "base/observer.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class ApplicationFeatureServicesBase;

class PerfectBindingHandler final : public DataSource, public IObserver {
public:
    explicit PerfectBindingHandler(ApplicationFeatureServicesBase* host) : host_(host) {}

    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override {
        integrator_ = &integrator;
    }
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;
    void UpdateCurrentSettings(FeatureServices& services) override { services_ = &services; }

    void ProcessNotification(INotification const& notification, unsigned priority) override;

    void AddPerfectTrimSizeUIFeatureSupport();
    void UpdateTrimSIzeVRAXFeatures();  // the printer's form follows the user's
    void UpdateTrimSizeUIFeatures();    // the user's form follows the printer's

private:
    void ClearFinishedSize();

    ApplicationFeatureServicesBase* const host_;  // null: no page size is known
    SourceDataIntegratorInterfaces* integrator_ = nullptr;
    FeatureServices* services_ = nullptr;
};

}  // namespace drv
