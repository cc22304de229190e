// A perfectly bound book is trimmed to a finished size. Printers want its width and height; users rather
// choose a page size, or "pb-trim-custom" with lengths of their own. This handler offers the user's form
// where the printer has the other, and keeps both in step in the current settings. The data model owns it.
#pragma once

#include "base/dimension.h"
#include "datamodel/handlers/handler.h"

namespace drv {

class ApplicationFeatureServicesBase;

class PerfectBindingHandler final : public Handler {
public:
    explicit PerfectBindingHandler(ApplicationFeatureServicesBase* host) : host_(host) {}

    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

    void AddPerfectTrimSizeUIFeatureSupport();
    void UpdateTrimSIzeVRAXFeatures();  // the printer's form follows the user's
    void UpdateTrimSizeUIFeatures();    // the user's form follows the printer's

private:
    bool GetChosenSize(Dimension& width, Dimension& height) const;  // false: there is none
    void ClearFinishedSize();
    bool IsOnChosenSize() const;

    ApplicationFeatureServicesBase* const host_;  // null: no page size is known
};

}  // namespace drv
