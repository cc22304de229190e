// A settings tree as tests compare it:
//   {copies=5 insert-sheet=[{insert-after-page-number=3} {}] sides=(one-sided)}
//
// A collection stands in braces, ordered by the names of its members, a list in brackets. What isn't
// specified stands in parentheses.
#pragma once

#include <map>
#include <set>
#include <string>

#include "datamodel/attributes/attributevalue.h"
#include "datamodel/attributes/featureidsets.h"
#include "datamodel/attributes/listvalue.h"

namespace drv {

// Only what means something to a user: an empty list is as good as none. Some settings may be left out.
enum SettingsInText { kAllSettings, kSpecifiedOnly };
std::string ToText(AttributeValue const& value, SettingsInText which = kAllSettings,
                   std::set<tagFeatureEnum> const& without = {});

std::string ToText(FeatureIdSet const& features);  // [copies sides]

// The members of a collection by their names. Where only what is specified counts, empty lists don't.
using MemberTexts = std::map<std::string, std::string>;
MemberTexts ToTexts(ListValue const& collection, SettingsInText which,
                    std::set<tagFeatureEnum> const& without);
// A line for each member that the first has and the second hasn't, or the other way round.
std::string Compare(MemberTexts const& left, MemberTexts const& right);

}  // namespace drv
