// Printers that lay out pages offer one setting that does it all: "fit to new size" prints the job on the
// size chosen there, scaled and centred. This handler adds it and keeps it equal to the size that the job is
// printed on. The handler controller owns it.
#pragma once

#include "base/observer.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class ICapabilitiesIntegrator;

class FitToNewSizeCapabilitiesHandler final : public IObserver, public DataSource {
public:
    FitToNewSizeCapabilitiesHandler();

    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override;
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;
    void UpdateCurrentSettings(FeatureServices& services) override { services_ = &services; }

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    FeatureIdWithContext const fitToNewSize_, outputSize_;
    ICapabilitiesIntegrator* capabilities_ = nullptr;  // null: the printer can't do it
    FeatureServices* services_ = nullptr;
};

}  // namespace drv
