// The order in which documents have the members of a list.
#pragma once

#include <vector>

#include "datamodel/attributes/attribute.h"

namespace drv {

// Members of a collection come by name, each behind its capabilities. Options and resolutions are sets: they
// come in order, each once. All other items keep their places.
std::vector<Attribute const*> SortForXmlOutput(std::vector<Attribute const*> members);

}  // namespace drv
