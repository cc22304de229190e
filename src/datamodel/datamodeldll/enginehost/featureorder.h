// The order in which settings hold their ground against constraints.
#pragma once

#include <vector>

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"

namespace drv {

// The strongest first. Paths with a feature that this thread's vocabulary lacks are left out.
std::vector<FeatureIdWithContext> GetFeatureOrder();

}  // namespace drv
