// Makes the filter of a set of features.
#pragma once

#include "datamodel/translators/filters/attributefilter.h"

namespace drv {

// `mode`: of the data model, for the sets that follow it. The policies must outlive the filter.
std::unique_ptr<AttributeFilter> CreateAttributeFilter(FeaturePolicies const& policies,
                                                       DataModelModeEnum mode,
                                                       FeaturesParticipatingInFormatEnum set,
                                                       IncludeOrExcludeContextsEnum contexts,
                                                       IncludeOrExcludeFeaturesEnum features);

}  // namespace drv
