// Printers that lay out pages offer one setting that does it all: "fit to new size" prints the job on the
// size chosen there, scaled and centred. This handler adds it and keeps it equal to the size that the job is
// printed on. The handler controller owns it.
#pragma once

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/handlers/handler.h"

namespace drv {

class FitToNewSizeCapabilitiesHandler final : public Handler {
public:
    FitToNewSizeCapabilitiesHandler();

    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override;
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    FeatureIdWithContext const fitToNewSize_, outputSize_;
    bool isActive_ = false;  // the printer can do it
};

}  // namespace drv
