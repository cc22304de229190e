/*
 * Builds, merges, compares and prints the optional settings that tune a condition. An entry that
 * was never set stays absent throughout: merging fills it from the other side, comparison tells it
 * from an explicit default, and printing skips it. The preferred value is held through a shared
 * pointer to a constant value, so copies and merged options can share it.
 */
#include "constraintengine/conditions/conditionoptions.h"

#include "datamodel/attributes/listofvalues.h"
#include "datamodel/attributes/optionvalue.h"

namespace drv {

namespace {

template <class Enum>
CKString Describe(std::optional<Enum> const& entry, std::initializer_list<char const*> names) {
    // An absent entry gets the first number past the names and so yields an empty text, as does a
    // number without a name. The names must stand in the order of the enum's values.
    auto const number = entry ? static_cast<std::size_t>(*entry) : names.size();
    return number < names.size() ? CKString(names.begin()[number]) + ", " : CKString();
}

}  // namespace

ConditionOptions::ConditionOptions(ValueId const& preferred) : preferred_(new OptionValue(preferred)) {}
ConditionOptions::ConditionOptions(std::int32_t preferred) : preferred_(new IntegerValue(preferred)) {}
ConditionOptions::ConditionOptions(Dimension const& preferred) : preferred_(new DimensionValue(preferred)) {}
ConditionOptions::ConditionOptions(CKString const& preferred) : preferred_(new StringValue(preferred)) {}
// A set becomes a list of values, where the other constructors store a single one.
ConditionOptions::ConditionOptions(ValSet const& preferred) : preferred_(preferred.MakeListOfValues()) {}

ConditionOptions ConditionOptions::operator|(ConditionOptions const& other) const {
    ConditionOptions both(*this);
    if (!preferred_) both.preferred_ = other.preferred_;
    if (!unspecified_) both.unspecified_ = other.unspecified_;
    if (!unspecifiedInSpecialPages_) both.unspecifiedInSpecialPages_ = other.unspecifiedInSpecialPages_;
    if (!unsupportedFeature_) both.unsupportedFeature_ = other.unsupportedFeature_;
    if (!unsupportedValues_) both.unsupportedValues_ = other.unsupportedValues_;
    if (!featureRelation_) both.featureRelation_ = other.featureRelation_;
    both.mixedSize_.reset();
    return both;
}

bool ConditionOptions::operator==(ConditionOptions const& other) const {
    // With the treatments alike, preferred values 3 and 5 are unequal, yet each equals an absent
    // one.
    return (!preferred_ || !other.preferred_ || preferred_->IsEqual(*other.preferred_)) &&
           unspecified_ == other.unspecified_ &&
           unspecifiedInSpecialPages_ == other.unspecifiedInSpecialPages_ &&
           unsupportedFeature_ == other.unsupportedFeature_;
}

bool ConditionOptions::operator<(ConditionOptions const& other) const {
    if (!preferred_ || !other.preferred_) {
        // Just one side has a preferred value here, and the side without it sorts first. If
        // neither has one, the treatments decide.
        if (preferred_ || other.preferred_) return !preferred_;
    } else if (preferred_->LessThan(*other.preferred_) || other.preferred_->LessThan(*preferred_)) {
        // Reached only if one value is less than the other; values that tie fall through to the
        // treatments.
        return preferred_->LessThan(*other.preferred_);
    }
    // An absent treatment sorts before any that is set, including an explicit default.
    return std::tie(unspecified_, unspecifiedInSpecialPages_, unsupportedFeature_) <
           std::tie(other.unspecified_, other.unspecifiedInSpecialPages_, other.unsupportedFeature_);
}

CKString ConditionOptions::GetDumpDisplayString(bool verbose) const {
    CKString text;
    if (preferred_) text += preferred_->GetDumpDisplayString(verbose) + ", ";
    text += Describe(unspecified_, {"OR_VALUE_IS_UNSPECIFIED", "AND_VALUE_IS_NOT_UNSPECIFIED"});
    text += Describe(unspecifiedInSpecialPages_, {"USE_JOB_LEVEL_VALUE", "USE_UNSPECIFIED"});
    text += Describe(unsupportedFeature_,
                     {"CONDITION_INVALID_IF_FEATURE_UNSUPPORTED", "CONDITION_TRUE_IF_FEATURE_UNSUPPORTED",
                      "CONDITION_FALSE_IF_FEATURE_UNSUPPORTED"});
    text += Describe(
        unsupportedValues_,
        {"CONDITION_INVALID_IF_ALL_VALUES_UNSUPPORTED", "CONDITION_TRUE_IF_ALL_VALUES_UNSUPPORTED",
         "CONDITION_FALSE_IF_ALL_VALUES_UNSUPPORTED", "DEFAULT_IS_TESTED_IF_ALL_VALUES_UNSUPPORTED"});
    text += Describe(featureRelation_,
                     {"FEATURE_RELATION_SET_LOWEST_PRIORITY_FEATURE",
                      "FEATURE_RELATION_PREFER_SET_LEFT_FEATURE", "FEATURE_RELATION_ONLY_SET_LEFT_FEATURE"});
    // Each entry brings its own trailing comma, so USE_UNSPECIFIED alone gives "Condition Options:
    // USE_UNSPECIFIED, ".
    return text.IsEmpty() ? text : "Condition Options: " + text;
}

}  // namespace drv
