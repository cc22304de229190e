// A settings tree as tests compare it: {43=5 46=(one-sided) 200=[{189=3} {}]}
//
// A collection stands in braces, ordered by the numbers of its members, a list in brackets. What isn't
// specified stands in parentheses.
#pragma once

#include <set>
#include <string>

#include "datamodel/attributes/attributevalue.h"

namespace drv {

// Only what means something to a user: an empty list is as good as none. Some settings may be left out.
enum SettingsInText { kAllSettings, kSpecifiedOnly };
std::string ToText(AttributeValue const& value, SettingsInText which = kAllSettings,
                   std::set<std::uint32_t> const& without = {});

}  // namespace drv
