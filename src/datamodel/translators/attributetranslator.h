// What turns settings into another form and back, or takes them from one tree into another. Each translator
// works for one or a few operations, and owns the filter that decides what takes part in them.
#pragma once

#include "datamodel/translators/filters/attributefilter.h"

namespace drv {

class AttributeTranslator {
public:
    AttributeFilter& GetAttributeFilter() const noexcept { return *filter_; }

protected:
    explicit AttributeTranslator(std::unique_ptr<AttributeFilter> filter) noexcept
        : filter_(std::move(filter)) {}

private:
    std::unique_ptr<AttributeFilter> const filter_;
};

}  // namespace drv
