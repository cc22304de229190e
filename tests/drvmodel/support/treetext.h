// A settings tree as tests compare it:
//   {copies=5 insert-sheet=[{insert-after-page-number=3} {}] sides=(one-sided)}
//
// A collection stands in braces, ordered by the names of its members, a list in brackets. What isn't
// specified stands in parentheses.
#pragma once

#include <set>
#include <string>

#include "datamodel/attributes/attributevalue.h"
#include "datamodel/attributes/featureidsets.h"

namespace drv {

// Only what means something to a user: an empty list is as good as none. Some settings may be left out.
enum SettingsInText { kAllSettings, kSpecifiedOnly };
std::string ToText(AttributeValue const& value, SettingsInText which = kAllSettings,
                   std::set<tagFeatureEnum> const& without = {});

std::string ToText(FeatureIdSet const& features);  // [copies sides]

}  // namespace drv
