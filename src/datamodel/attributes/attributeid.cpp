// How identifiers compare, and how they are written.
#include "datamodel/attributes/attributeid.h"

namespace drv {

namespace {

// The other identifier when it is of this one's kind, else null.
template <class Id>
Id const* AsSameKind(Id const& id, AttributeId const& other) {
    // The cast needs no run-time type check: a kind number is passed to the base by exactly one
    // class, and that class is final. A second class using the same kind would make the cast
    // undefined.
    return id.GetAttributeIdType() == other.GetAttributeIdType() ? static_cast<Id const*>(&other) : nullptr;
}

template <class Id>
bool AreEqual(Id const& left, AttributeId const& other) {
    // Once the kinds agree, the operator of Id itself compares the numbers. The operator of the
    // base would call two different settings of one kind equal.
    auto const* const right = AsSameKind(left, other);
    return right && left == *right;
}

// Different kinds stand in the order of their numbers.
template <class Id>
bool IsLess(Id const& left, AttributeId const& other) {
    // A capability, kind 2, comes before a value, kind 4, whatever numbers they hold. Wildcards
    // are ordered by their number like the rest.
    auto const* const right = AsSameKind(left, other);
    return right ? left < *right : left.GetAttributeIdType() < other.GetAttributeIdType();
}

template <class Number>
bool MatchesRight(Number left, Number right, Number wildcard) {
    // One-sided: 5 on the left matches a wildcard on the right, but a wildcard on the left doesn't
    // match 5 on the right.
    return right == wildcard || left == right;
}
template <class Number>
bool Matches(Number left, Number right, Number wildcard) {
    // Here the sides can be swapped. The relation still isn't transitive: 5 matches the wildcard
    // and the wildcard matches 7, but 5 doesn't match 7, so it can't serve for sorting or as the
    // equality of a key.
    return left == wildcard || MatchesRight(left, right, wildcard);
}

template <class Id, class GetText>
CKString Join(std::vector<Id> const& ids, GetText getText) {
    CKString joined;
    for (auto const& id : ids) {
        // Addresses tell the first element from the rest, so equal identifiers still get their
        // separator. With an empty list front() isn't reached, and the text is empty.
        if (&id != &ids.front()) joined += ", ";
        joined += getText(id);
    }
    return joined;
}
CKString TextOf(AttributeId const& id) { return id.GetAsVraxString(); }
CKString ShortDumpOf(AttributeId const& id) { return id.GetDumpDisplayString(false); }

// In the order in which a keyword is looked for.
constexpr struct {
    // The table serves both directions, so a type entered here can be written and read back; one
    // that is missing is written as "UNKNOWN!".
    CapabilityTypeEnum type;
    char const* keyword;
} kCapabilityKeywords[] = {
    {CAPTYPE_ANY, "any"},
    {CAPTYPE_INT_RANGE, "range"},
    {CAPTYPE_IS_SUPPORTED, "is-supported"},
    {CAPTYPE_LIST_OF_RANGES, "list-of-ranges"},
    {CAPTYPE_DIMENSION_RANGE, "dimension-range"},
    {CAPTYPE_SUPPORTED_FEATURES, "features"},
    {CAPTYPE_SUPPORTED_VALUES, "values"},
    {CAPTYPE_SUPPORTED_CHARS, "characters"},
    {CAPTYPE_REQUIRED_FEATURES, "required"},
    {CAPTYPE_USER_DEFINABLE, "user-definable"},
};

}  // namespace

CKString AttributeId::GetDebugDisplayString(AttributeIdEnum kind) {
    switch (kind) {
        case kFeature:
            return "Feature";
        case kCapability:
            return "Capability";
        case kListOfValuesItem:
            return "ItemId";
        case kValue:
            return "ValueId";
    }
    return "UNKNOWN!";
}

CKString AttributeId::GetDumpDisplayString(bool) const { return GetTypeDebugDisplayString(); }

std::unique_ptr<AttributeId> AttributeId::ResolveToSpecificAttributeId(
    SharedPtr<ListOfValuesItemId>& item) const {
    if (kind_ != kListOfValuesItem || !item) return Clone();
    // The clone is made before the handle is emptied, since the handle may be the last to hold the
    // item. With two list items in turn and item 4 on offer, the first becomes 4; the second finds
    // the handle empty and is copied as it is.
    auto resolved = item->Clone();
    item.Reset();
    return resolved;
}

bool FeatureId::IsEqual(AttributeId const& other) const { return AreEqual(*this, other); }
bool FeatureId::IsEqualWithWildcards(AttributeId const& other) const {
    auto const* const right = AsSameKind(*this, other);
    return right && Matches(feature_, right->feature_, kAnyFeature);
}
bool FeatureId::IsEqualWithWildcardsOnlyOnRight(AttributeId const& other) const {
    auto const* const right = AsSameKind(*this, other);
    return right && MatchesRight(feature_, right->feature_, kAnyFeature);
}
bool FeatureId::LessThan(AttributeId const& other) const { return IsLess(*this, other); }

CKString FeatureId::GetDumpDisplayString(bool verbose) const {
    // The short form asks no dictionary, so it also works for a number that this thread doesn't
    // know: 12 gives "Feat=12 (0xc)".
    if (!verbose) return KelvoUtilities::SafeFormatString("Feat=%ld (0x%lx)", feature_, feature_);
    // The two special numbers get their names here, without the dictionary; GetUniqueName throws
    // for a number that has no entry.
    CKString const name = feature_ == kAnyFeature   ? "any"
                          : feature_ == kJobFeature ? "job-level"
                                                    : GetUniqueName();
    return KelvoUtilities::SafeFormatString("Feat='%s' %ld (0x%lx)", name, feature_, feature_);
}

CKString FeatureId::GetVraxDisplayStringForFeatureList(std::vector<FeatureId> const& features) {
    return Join(features, TextOf);
}
CKString FeatureId::GetVectorOfFeaturesDumpDisplayString(std::vector<FeatureId> const& features) {
    return Join(features, ShortDumpOf);
}

bool CapabilityId::IsEqual(AttributeId const& other) const { return AreEqual(*this, other); }
bool CapabilityId::IsEqualWithWildcards(AttributeId const& other) const {
    auto const* const right = AsSameKind(*this, other);
    // Feature and type are matched separately, so the sides may leave different parts open: any
    // feature with CAPTYPE_INT_RANGE matches feature 5 with CAPTYPE_ANY.
    return right && Matches(feature_, right->feature_, kAnyFeature) &&
           Matches(type_, right->type_, CAPTYPE_ANY);
}
bool CapabilityId::IsEqualWithWildcardsOnlyOnRight(AttributeId const& other) const {
    auto const* const right = AsSameKind(*this, other);
    return right && MatchesRight(feature_, right->feature_, kAnyFeature) &&
           MatchesRight(type_, right->type_, CAPTYPE_ANY);
}
bool CapabilityId::LessThan(AttributeId const& other) const { return IsLess(*this, other); }

CKString CapabilityId::GetCapabilityTypeString() const {
    for (auto const& known : kCapabilityKeywords)
        if (known.type == type_) return known.keyword;
    return "UNKNOWN!";
}

CapabilityTypeEnum CapabilityId::GetCapabilityTypeFromString(CKString const& keyword) {
    for (auto const& known : kCapabilityKeywords)
        if (keyword == known.keyword) return known.type;
    // An unknown keyword is no error here but counts as "features".
    return CAPTYPE_SUPPORTED_FEATURES;
}

CKString CapabilityId::GetDumpDisplayString(bool verbose) const {
    using KelvoUtilities::SafeFormatString;
    // Whether the pair exists is asked first, because GetUniqueName throws without an entry; if it
    // doesn't, the feature alone is described.
    CKString const feature = !verbose ? SafeFormatString("%ld (0x%lx)", feature_, feature_)
                             : DoesCapabilityIdExist(feature_, type_)
                                 ? SafeFormatString("'%s' %ld (0x%lx)", GetUniqueName(), feature_, feature_)
                                 : GetFeatureId().GetDumpDisplayString(true);
    return SafeFormatString("Cap=%s & %s (%ld / 0x%lx)", feature, GetCapTypeDebugDisplayString(type_), type_,
                            type_);
}

bool ValueId::IsEqual(AttributeId const& other) const { return AreEqual(*this, other); }
bool ValueId::IsEqualWithWildcards(AttributeId const& other) const {
    auto const* const right = AsSameKind(*this, other);
    return right && Matches(value_, right->value_, kUnspecified);
}
bool ValueId::IsEqualWithWildcardsOnlyOnRight(AttributeId const& other) const {
    auto const* const right = AsSameKind(*this, other);
    return right && MatchesRight(value_, right->value_, kUnspecified);
}
bool ValueId::LessThan(AttributeId const& other) const { return IsLess(*this, other); }

// The unspecified value is answered without the dictionary. In a joined list it leaves an empty
// place beside the comma.
CKString ValueId::GetAsVraxString() const { return value_ == kUnspecified ? CKString() : GetValueName(); }

CKString ValueId::GetDumpDisplayString(bool verbose) const {
    using KelvoUtilities::SafeFormatString;
    if (!IsDynamicallyGeneratedAttributeId())
        return verbose ? SafeFormatString("'%s' %ld (0x%lx)", GetValueName(), value_, value_)
                       : SafeFormatString("%ld (0x%lx)", value_, value_);
    // A value made at run time shows its name in the short form too. The number kFirstDynamicValue
    // may have no entry, hence the check before GetValueName, which would throw.
    CKString const name =
        value_ == kFirstDynamicValue && !DoesValueIdExist(value_) ? "<first dynamic enum>" : GetValueName();
    return verbose ? SafeFormatString("'%s' %s %ld (0x%lx)", name, name, value_, value_)
                   : SafeFormatString("%s %ld (0x%lx)", name, value_, value_);
}

CKString ValueId::GetVraxDisplayStringForValueList(std::vector<ValueId> const& values) {
    return Join(values, TextOf);
}
CKString ValueId::GetVectorOfValuesDumpDisplayString(std::vector<ValueId> const& values) {
    return Join(values, ShortDumpOf);
}

bool ListOfValuesItemId::IsEqual(AttributeId const& other) const { return AreEqual(*this, other); }
bool ListOfValuesItemId::LessThan(AttributeId const& other) const { return IsLess(*this, other); }
CKString ListOfValuesItemId::GetDumpDisplayString(bool) const {
    return KelvoUtilities::SafeFormatString("ListOfValuesItemId %ld", index_);
}

}  // namespace drv
