// Names for the features and values that code uses. The compiler finds their numbers, and refuses a name that
// the vocabulary lacks:
//   constexpr tagFeatureEnum kSides = FeatureNamed("sides");
//   constexpr tagValueEnum kOneSided = ValueNamed(kSides, "one-sided");
#pragma once

#include <algorithm>
#include <array>
#include <string_view>

#include "datamodel/dictionaries/featurerows.h"
#include "datamodel/dictionaries/valuerows.h"

namespace drv {

namespace vocabulary {

// Never defined: the compiler names them when it comes here.
void NoFeatureHasThisName();
void TheFeatureHasNoValueOfThisName();

}  // namespace vocabulary

consteval tagFeatureEnum FeatureNamed(std::string_view name) {
    for (auto const& feature : vocabulary::kFeatures)
        if (name == feature.name) return tagFeatureEnum{feature.number};
    vocabulary::NoFeatureHasThisName();
    return {};
}

// For sets of features that something holds for.
template <class... Names>
consteval std::array<tagFeatureEnum, sizeof...(Names)> FeaturesNamed(Names... names) {
    return {FeatureNamed(names)...};
}

consteval tagValueEnum ValueNamed(tagFeatureEnum feature, std::string_view name) {
    for (auto const& group : vocabulary::kValueGroups) {
        if (std::find(group.owners.begin(), group.owners.end(), feature) == group.owners.end()) continue;
        for (auto const& value : group.values)
            if (name == value.name) return tagValueEnum{value.number};
    }
    vocabulary::TheFeatureHasNoValueOfThisName();
    return {};
}

}  // namespace drv
