// What tunes a condition. An entry that is absent has a default, which the GetInterpreted... operations
// answer.
#pragma once

#include <optional>

#include "constraintengine/contexts/valset.h"
#include "datamodel/attributes/scalarvalues.h"

namespace drv {

// Whether a test also holds for a setting without a value.
enum TreatmentOfUnspecifiedEnum : std::int8_t {
    OR_VALUE_IS_UNSPECIFIED,
    AND_VALUE_IS_NOT_UNSPECIFIED,  // default
};
// Whether a special page without a value of its own is tested with the job's.
enum TreatmentOfUnspecifiedInSpecialPagesEnum : std::int8_t {
    USE_JOB_LEVEL_VALUE,  // default
    USE_UNSPECIFIED,
};
enum TreatmentOfUnsupportedFeatureEnum : std::int8_t {
    CONDITION_INVALID_IF_FEATURE_UNSUPPORTED,  // default
    CONDITION_TRUE_IF_FEATURE_UNSUPPORTED,
    CONDITION_FALSE_IF_FEATURE_UNSUPPORTED,
};
enum TreatmentIfOnlyInvolvesUnsupportedValuesEnum : std::int8_t {
    CONDITION_INVALID_IF_ALL_VALUES_UNSUPPORTED,  // default
    CONDITION_TRUE_IF_ALL_VALUES_UNSUPPORTED,
    CONDITION_FALSE_IF_ALL_VALUES_UNSUPPORTED,
    // The setting is tested with its default instead: who can't do without a value keeps to that one.
    DEFAULT_IS_TESTED_IF_ALL_VALUES_UNSUPPORTED,
};
// Which of two compared settings gives way to the other.
enum FeatureRelationBehaviorEnum : std::int8_t {
    FEATURE_RELATION_SET_LOWEST_PRIORITY_FEATURE,  // default
    FEATURE_RELATION_PREFER_SET_LEFT_FEATURE,
    FEATURE_RELATION_ONLY_SET_LEFT_FEATURE,
};
// Kept for the handlers of media conditions. The default is 1.
enum TreatmentOfMixedSizeValueEnum : std::int8_t {};

class ConditionOptions {
public:
    using Value = SharedPtr<AttributeValue const>;  // one value, or a list of option values

    ConditionOptions() = default;
    // The value, or values, to try first when the setting must change.
    ConditionOptions(tagValueEnum preferred) : ConditionOptions(ValueId(preferred)) {}
    ConditionOptions(ValueId const& preferred);
    ConditionOptions(std::int32_t preferred);
    ConditionOptions(Dimension const& preferred);
    ConditionOptions(CKString const& preferred);
    ConditionOptions(std::same_as<bool> auto preferred) : preferred_(new BooleanValue(preferred)) {}
    ConditionOptions(ValSet const& preferred);

    ConditionOptions(TreatmentOfUnspecifiedEnum value) : unspecified_(value) {}
    ConditionOptions(TreatmentOfUnspecifiedInSpecialPagesEnum value) : unspecifiedInSpecialPages_(value) {}
    ConditionOptions(TreatmentOfUnsupportedFeatureEnum value) : unsupportedFeature_(value) {}
    ConditionOptions(TreatmentIfOnlyInvolvesUnsupportedValuesEnum value) : unsupportedValues_(value) {}
    ConditionOptions(FeatureRelationBehaviorEnum value) : featureRelation_(value) {}
    ConditionOptions(TreatmentOfMixedSizeValueEnum value) : mixedSize_(value) {}

    Value const& GetPreferredAlternateValue() const noexcept { return preferred_; }  // null when absent
    auto GetTreatmentOfUnspecified() const noexcept { return unspecified_; }
    auto GetTreatmentOfUnspecifiedInSpecialPages() const noexcept { return unspecifiedInSpecialPages_; }
    auto GetTreatmentOfUnsupportedFeature() const noexcept { return unsupportedFeature_; }
    auto GetTreatmentIfOnlyInvolvesUnsupportedValues() const noexcept { return unsupportedValues_; }
    auto GetFeatureRelationBehavior() const noexcept { return featureRelation_; }
    auto GetTreatmentMixedSizeValueEnum() const noexcept { return mixedSize_; }

    TreatmentOfUnspecifiedEnum GetInterpretedTreatmentOfUnspecified() const noexcept {
        return unspecified_.value_or(AND_VALUE_IS_NOT_UNSPECIFIED);
    }
    TreatmentOfUnspecifiedInSpecialPagesEnum GetInterpretedTreatmentOfUnspecifiedInSpecialPages()
        const noexcept {
        return unspecifiedInSpecialPages_.value_or(USE_JOB_LEVEL_VALUE);
    }
    TreatmentOfUnsupportedFeatureEnum GetInterpretedTreatmentOfUnsupportedFeature() const noexcept {
        return unsupportedFeature_.value_or(CONDITION_INVALID_IF_FEATURE_UNSUPPORTED);
    }
    TreatmentIfOnlyInvolvesUnsupportedValuesEnum GetInterpretedTreatmentIfOnlyInvolvesUnsupportedValues()
        const noexcept {
        return unsupportedValues_.value_or(CONDITION_INVALID_IF_ALL_VALUES_UNSUPPORTED);
    }
    FeatureRelationBehaviorEnum GetInterpretedFeatureRelationBehavior() const noexcept {
        return featureRelation_.value_or(FEATURE_RELATION_SET_LOWEST_PRIORITY_FEATURE);
    }
    TreatmentOfMixedSizeValueEnum GetInterpretedTreatmentOfMixedSizeValueEnum() const noexcept {
        return mixedSize_.value_or(TreatmentOfMixedSizeValueEnum{1});
    }

    void SetTreatmentOfUnspecifiedEnum(TreatmentOfUnspecifiedEnum value) noexcept { unspecified_ = value; }

    // Entries of both; this one's count where both have one. The treatment of mixed sizes is left out.
    ConditionOptions operator|(ConditionOptions const& other) const;

    // Equality and order look at the preferred value and the first three treatments only, and a preferred
    // value that is absent equals any other.
    bool operator==(ConditionOptions const& other) const;
    bool operator<(ConditionOptions const& other) const;

    CKString GetDumpDisplayString(bool verbose) const;
    void Dump() const {}

private:
    Value preferred_;
    std::optional<TreatmentOfUnspecifiedEnum> unspecified_;
    std::optional<TreatmentOfUnspecifiedInSpecialPagesEnum> unspecifiedInSpecialPages_;
    std::optional<TreatmentOfUnsupportedFeatureEnum> unsupportedFeature_;
    std::optional<TreatmentIfOnlyInvolvesUnsupportedValuesEnum> unsupportedValues_;
    std::optional<FeatureRelationBehaviorEnum> featureRelation_;
    std::optional<TreatmentOfMixedSizeValueEnum> mixedSize_;
};

}  // namespace drv
