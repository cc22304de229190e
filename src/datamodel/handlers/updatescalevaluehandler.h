// When pages are to be scaled automatically, works out the scale: from the size that the application has made
// them for to the one that they are printed on. The handler controller owns it.
#pragma once

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/handlers/handler.h"

namespace drv {

class ApplicationFeatureServicesBase;

class UpdateScaleValueHandler final : public Handler {
public:
    explicit UpdateScaleValueHandler(ApplicationFeatureServicesBase* host);

    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

    int CalculateAutoScale() const;  // in percent

private:
    ApplicationFeatureServicesBase* const host_;  // null: the scale is left alone
    FeatureIdWithContext const scaling_, outputSize_, applicationSize_;
};

}  // namespace drv
