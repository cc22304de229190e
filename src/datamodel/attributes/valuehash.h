// Finds equal values among many without comparing each with each: equal ones have equal hashes.
#pragma once

#include "datamodel/attributes/listvalue.h"

namespace drv {

// Some members of a collection may be left out, as when collections are compared.
std::uint32_t GetHash(AttributeValue const& value, ListValue::Ids const& ignored = {});

}  // namespace drv
