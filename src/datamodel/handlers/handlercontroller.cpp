#include "datamodel/handlers/handlercontroller.h"

#include "datamodel/handlers/jobnotificationhandler.h"
#include "datamodel/handlers/mediacapabilityhandlers.h"
#include "datamodel/handlers/tonersaverhandler.h"

namespace drv {

void HandlerController::ProvideAdditionalDataSourceObjects(std::vector<DataSource*>& sources) {
    if (handlers_.empty()) {
        Add<EffectiveCapabilitiesHandler>();
        Add<CoatingCapabilitiesHandler>();
        Add<EffectiveMediaTypeHandler>();
        sizeRanges_ = Add<MediaSizeRangeConditionHandler>(host_);
        sizeTypes_ = Add<MediaSizeTypeConditionHandler>(host_);
        trays_ = Add<TrayMediaTypeHandler>(host_);
        Add<JobNotificationHandler>();
        Add<TonerSaverHandler>(host_);
    }
    for (auto const& handler : handlers_) sources.push_back(handler.get());
}

}  // namespace drv
