// A job has three paper sizes: the one that the application has made its pages for, the one that they are
// printed on, and that of the job's own media collection, which printers are told where it differs. This
// handler keeps them consistent, whichever is changed. The handler controller owns it.
#pragma once

#include "base/observer.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class ICapabilitiesIntegrator;
class OptionFeatureRef;

class JobLevelMediaSizeHandler final : public IObserver, public DataSource {
public:
    JobLevelMediaSizeHandler();

    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override;
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;
    void UpdateCurrentSettings(FeatureServices& services) override { services_ = &services; }

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    OptionFeatureRef GetOption(FeatureIdWithContext const& path) const;
    bool IsOutputSizeHonored() const;
    void PrintOnSavedApplicationSize();
    void PrintOnNewApplicationSize();
    void FollowApplicationOrOutputSize(bool hasOutputChanged);
    void FollowPlainSize();

    FeatureIdWithContext const application_, output_, plain_;
    ICapabilitiesIntegrator const* capabilities_ = nullptr;
    FeatureServices* services_ = nullptr;
};

}  // namespace drv
