// A PCL 5 printer with halftones of the driver's own saves toner only in pages that the driver draws itself.
// When the user changes the toner saver, this handler sets how the driver draws. The handler controller owns
// it.
#pragma once

#include "base/observer.h"
#include "datamodel/attributes/attributeid.h"
#include "datamodel/datamodeldll/services/datasource.h"

namespace drv {

class ApplicationFeatureServicesBase;

class TonerSaverHandler final : public IObserver, public DataSource {
public:
    explicit TonerSaverHandler(ApplicationFeatureServicesBase const* host) : host_(host) {}

    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void IntegrateSourceData(SourceDataIntegratorInterfaces&) override {}
    void UpdateCurrentSettings(FeatureServices& services) override { services_ = &services; }

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    ApplicationFeatureServicesBase const* const host_;
    FeatureServices* services_ = nullptr;
    ValueId driverPdl_;  // once it is known; a driver keeps its language
};

}  // namespace drv
