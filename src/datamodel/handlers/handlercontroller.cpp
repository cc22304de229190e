#include "datamodel/handlers/handlercontroller.h"

namespace drv {

void HandlerController::ProvideAdditionalDataSourceObjects(std::vector<DataSource*>& sources) {
    if (handlers_.empty()) {
        sizeRanges_ = Add<MediaSizeRangeConditionHandler>(host_);
        sizeTypes_ = Add<MediaSizeTypeConditionHandler>(host_);
        trays_ = Add<TrayMediaTypeHandler>(host_);
    }
    for (auto const& handler : handlers_) sources.push_back(handler.get());
}

}  // namespace drv
