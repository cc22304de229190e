/*
 * Puts the attributes that stand side by side in a document into a fixed order and drops those
 * whose key repeats. The first member decides on the key: settings go by name and rank, options
 * and resolutions by their values, and other values stay as they came. All members must be of the
 * same kind as the first, because the keys are read through unchecked casts. The result points to
 * the caller's attributes and owns none.
 */
#include "datamodel/translators/xml/sortedxmloutput.h"

#include <algorithm>

#include "base/number.h"
#include "datamodel/attributes/featureidlist.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"

namespace drv {

namespace {

using Members = std::vector<Attribute const*>;

template <class GetKey>
Members SortByKey(Members const& members, GetKey getKey) {
    // Each key is made once here and not again for every comparison.
    std::vector<std::pair<decltype(getKey(*members[0])), Attribute const*>> keyed;
    for (Attribute const* const member : members) keyed.emplace_back(getKey(*member), member);
    auto const byKey = [](auto const& left, auto const& right) { return left.first < right.first; };
    auto const haveSameKey = [](auto const& left, auto const& right) { return left.first == right.first; };
    // Stable, so among members with equal keys the first of the input stays first, and it is the
    // one that unique keeps. Keys b, a, b give a and the first b.
    std::stable_sort(keyed.begin(), keyed.end(), byKey);
    keyed.erase(std::unique(keyed.begin(), keyed.end(), haveSameKey), keyed.end());
    Members sorted;
    for (auto const& [key, member] : keyed) sorted.push_back(member);
    return sorted;
}

// The lists of features first, the feature itself last.
int GetRank(SettingId const& setting) {
    if (setting.GetAttributeIdType() == AttributeId::kFeature) return CAPTYPE_UNSPECIFIED_STATE + 1;
    CapabilityTypeEnum const type = static_cast<CapabilityId const&>(setting).GetCapabilityTypeEnum();
    switch (type) {
        case CAPTYPE_SUPPORTED_FEATURES:
            return 0;
        case CAPTYPE_REQUIRED_FEATURES:
            return 1;
        case CAPTYPE_USER_DEFINABLE:
            return 2;
        default:
            return type;
    }
}

auto GetSettingKey(Attribute const& member) {
    auto const& setting = static_cast<SettingId const&>(*member.GetAttributeIdPtr());
    FeatureId const feature = setting.GetFeatureEnum();
    // False sorts before true, so settings of kJobFeature lead. The rank counts only between
    // settings of the same feature.
    return std::tuple(feature != kJobFeature, feature.GetUniqueName(), GetRank(setting));
}

AttributeId const& GetOption(Attribute const& item) {
    return static_cast<OptionValue const*>(item.GetAttributeValuePtr())->GetValue();
}

// Whether any feature that has the option writes its options as numbers.
bool IsNumbered(Attribute const* item) {
    AttributeId const& option = GetOption(*item);
    if (option.GetAttributeIdType() != AttributeId::kValue) return false;
    FeatureIdList const& features = static_cast<ValueId const&>(option).GetAssociatedFeatures();
    for (std::size_t i = 0; i < features.GetNumberOfFeatures(); ++i) {
        FeatureId const feature = features.GetFeature(i);
        // Skipped, as it is no particular feature whose syntax could tell anything.
        if (feature == kAnyFeature) continue;
        VraxSyntax const syntax = feature.GetVraxSyntax().GetLeafSyntax();
        if (syntax == EVRAX_INTEGER || syntax == EVRAX_ENUM) return true;
    }
    return false;
}

}  // namespace

std::vector<Attribute const*> SortForXmlOutput(std::vector<Attribute const*> members) {
    if (members.empty()) return members;
    if (members[0]->GetAttributeIdPtr()->GetAttributeIdType() != AttributeId::kListOfValuesItem)
        return SortByKey(members, GetSettingKey);
    switch (members[0]->GetAttributeValuePtr()->GetAttributeValueType()) {
        case AVTE_OPTION: {
            // One numbered option makes the whole list numbered, so all keys are built alike. Then
            // "9" comes before "10", which as text would be the other way round.
            bool const isNumbered = std::any_of(members.begin(), members.end(), IsNumbered);
            return SortByKey(members, [isNumbered](Attribute const& item) {
                AttributeId const& option = GetOption(item);
                CKString const name = option.GetAsVraxString();
                // An option equal to a default ValueId comes first. Without numbers the middle is
                // the same for all, and the name decides.
                return std::tuple(!option.IsEqual(ValueId()), isNumbered ? Number(name) : Number(), name);
            });
        }
        case AVTE_RESOLUTION:
            return SortByKey(members, [](Attribute const& item) {
                auto const& resolution = static_cast<ResolutionValue const&>(*item.GetAttributeValuePtr());
                // 300 by 600 comes before 600 by 300, and the units decide only between equal
                // numbers.
                return std::tuple(resolution.GetCrossFeedValue(), resolution.GetFeedValue(),
                                  resolution.GetUnits());
            });
        default:
            // Not sorted, and repeated values are kept.
            return members;
    }
}

}  // namespace drv
