// A PCL 5 printer with halftones of the driver's own saves toner only in pages that the driver draws itself.
// When the user changes the toner saver, this handler sets how the driver draws. The handler controller owns
// it.
#pragma once

#include "datamodel/attributes/attributeid.h"
#include "datamodel/handlers/handler.h"

namespace drv {

class ApplicationFeatureServicesBase;

class TonerSaverHandler final : public Handler {
public:
    explicit TonerSaverHandler(ApplicationFeatureServicesBase const* host) : host_(host) {}

    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    ApplicationFeatureServicesBase const* const host_;
    ValueId driverPdl_;  // once it is known; a driver keeps its language
};

}  // namespace drv
