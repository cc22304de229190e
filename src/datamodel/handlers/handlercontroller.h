// Makes and owns the handlers that take part in a model as data sources of their own: objects that keep
// settings consistent which belong together. A new handler is one line in handlercontroller.cpp.
#pragma once

#include <memory>

#include "datamodel/handlers/mediaconditionhandlers.h"

namespace drv {

class HandlerController final : public DataSource {
public:
    explicit HandlerController(ApplicationFeatureServicesBase* host) : host_(host) {}

    // Makes them, the first time.
    void ProvideAdditionalDataSourceObjects(std::vector<DataSource*>& sources) override;
    void IntegrateSourceData(SourceDataIntegratorInterfaces&) override {}
    void UpdateCurrentSettings(FeatureServices&) override {}

    // Null before they are made, and so in a model that starts without its own data sources.
    MediaSizeRangeConditionHandler* GetMediaSizeRangeConditionHandler() const noexcept { return sizeRanges_; }
    MediaSizeTypeConditionHandler* GetMediaSizeTypeConditionHandler() const noexcept { return sizeTypes_; }
    TrayMediaTypeHandler* GetTrayMediaTypeHandler() const noexcept { return trays_; }

private:
    template <class Handler>
    Handler* Add(auto&&... arguments) {
        auto handler = std::make_unique<Handler>(std::forward<decltype(arguments)>(arguments)...);
        Handler* const result = handler.get();
        handlers_.push_back(std::move(handler));
        return result;
    }

    ApplicationFeatureServicesBase* const host_;
    std::vector<std::unique_ptr<DataSource>> handlers_;  // in the order in which they take part
    MediaSizeRangeConditionHandler* sizeRanges_ = nullptr;
    MediaSizeTypeConditionHandler* sizeTypes_ = nullptr;
    TrayMediaTypeHandler* trays_ = nullptr;
};

}  // namespace drv
