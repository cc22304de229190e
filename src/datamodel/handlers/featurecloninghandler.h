// Covers, inserts and other pages have paper of their own, of the sizes that the job may have. Wherever a
// media collection has a size, this handler links what it may be to that of the job. The handler controller
// owns it.
#pragma once

#include <set>

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/handlers/handler.h"

namespace drv {

class FeatureCloningHandler final : public Handler {
public:
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    void BeginCloning(FeatureIdWithContext const& sizeOption);

    std::set<FeatureIdWithContext> cloned_;  // once and for all: whoever ends a link later means it
};

}  // namespace drv
