#include "constraintengine/conditions/simplecondition.h"

#include "constraintengine/engine/constraintmkii.h"

namespace drv {

namespace {

// clang-format off
constexpr struct { tagComparisonEnum comparison; char const* name; tagComparisonEnum inverse; } kComparisons[] = {
    {EQUAL_TO,                 "EQUAL_TO",                 NOT_EQUAL_TO},
    {NOT_EQUAL_TO,             "NOT_EQUAL_TO",             EQUAL_TO},
    {LESS_THAN,                "LESS_THAN",                GREATER_THAN_OR_EQUAL_TO},
    {GREATER_THAN,             "GREATER_THAN",             LESS_THAN_OR_EQUAL_TO},
    {LESS_THAN_OR_EQUAL_TO,    "LESS_THAN_OR_EQUAL_TO",    GREATER_THAN},
    {GREATER_THAN_OR_EQUAL_TO, "GREATER_THAN_OR_EQUAL_TO", LESS_THAN},
    {EQUAL_TO_INVERSE_OF,      "EQUAL_TO_INVERSE_OF",      NOT_EQUAL_TO_INVERSE_OF},
    {NOT_EQUAL_TO_INVERSE_OF,  "NOT_EQUAL_TO_INVERSE_OF",  EQUAL_TO_INVERSE_OF},
    {CONTAINS,                 "CONTAINS",                 DOES_NOT_CONTAIN},
    {DOES_NOT_CONTAIN,         "DOES_NOT_CONTAIN",         CONTAINS},
};
// clang-format on

}  // namespace

tagComparisonEnum SimpleCondition::GetInverseComparisonEnum(tagComparisonEnum comparison) noexcept {
    for (auto const& row : kComparisons)
        if (row.comparison == comparison) return row.inverse;
    return NOT_EQUAL_TO;
}

CKString SimpleCondition::GetDebugDisplayStringForComparisonEnum(tagComparisonEnum comparison) {
    for (auto const& row : kComparisons)
        if (row.comparison == comparison) return row.name;
    return "[not cached]!";
}

bool SimpleCondition::IsCapabilityConstraint(ConditionStateEnum desired, ConstraintMkII const* constraint) {
    ConstraintMkIIOptions const& options = constraint->GetConstraintOptions();
    return options.GetConstraintType() == CT_INTERATTRIBUTE_RESTRICTION &&
           options.GetAllowOrPreventCapabilityRemovalEnum() != CRE_PREVENT_CAPABILITY_REMOVAL &&
           (desired == CONDITION_TRUE_AND_FIXED || desired == CONDITION_FALSE_AND_FIXED);
}

void SimpleCondition::SetTreatmentOfUnspecified(bool testListsUnspecified) noexcept {
    if (options_.GetTreatmentOfUnspecified()) return;
    options_.SetTreatmentOfUnspecifiedEnum(
        IsPositive() == testListsUnspecified ? OR_VALUE_IS_UNSPECIFIED : AND_VALUE_IS_NOT_UNSPECIFIED);
}

ConditionOptions SimpleCondition::GetOptionsOfOtherSide() const {
    ConditionOptions options = options_;
    options.SetTreatmentOfUnspecifiedEnum(IsPositive() ? AND_VALUE_IS_NOT_UNSPECIFIED
                                                       : OR_VALUE_IS_UNSPECIFIED);
    return options;
}

// The setting returns to its previous value if that fails the test. The other setting may have changed since,
// so the present value stands for it: what was smaller doesn't come back when the constraint asks for smaller
// values.
void SimpleCondition::Release(TestedFeature const& feature, tagComparisonEnum comparison,
                              ConstraintMkII const* constraint) {
    if (comparison == NOT_EQUAL_TO || comparison == EQUAL_TO_INVERSE_OF ||
        comparison == NOT_EQUAL_TO_INVERSE_OF)
        comparison = EQUAL_TO;
    ConditionOptions const options;
    FeaturePriority blocking;
    feature->RectifyValue({CONDITION_CLEAR, comparison, options, constraint, false, false, true},
                          feature.GetValueToCompare(), blocking);
}

IConditionMkII::ConditionExecutableStateEnum SimpleCondition::GetConditionExecutableState() {
    SetOverride(kNoOverride);
    if (DoesConditionReferenceUnsupportedFeatures())
        return FixResult(options_.GetInterpretedTreatmentOfUnsupportedFeature()) ? kFixedAsFeatureUnsupported
                                                                                 : kFeatureUnsupported;
    if (!IsConditionInvalidDueToInvolvingOnlyUnsupportedValues()) return kExecutable;
    return FixResult(options_.GetInterpretedTreatmentIfOnlyInvolvesUnsupportedValues())
               ? kFixedAsValuesUnsupported
               : kOnlyUnsupportedValues;
}

bool SimpleCondition::IsConditionInvalidDueToUnsupportedFeatures() {
    SetOverride(kNoOverride);
    return DoesConditionReferenceUnsupportedFeatures() &&
           !FixResult(options_.GetInterpretedTreatmentOfUnsupportedFeature());
}

bool SimpleCondition::FixResult(std::int32_t treatment) noexcept {
    if (treatment == 1) SetOverride(kEvaluateAsTrue);
    if (treatment == 2) SetOverride(kEvaluateAsFalse);
    return treatment == 1 || treatment == 2;
}

ConditionStateEnum SimpleCondition::EvaluateCondition() const {
    switch (GetConditionEvaluationOverrideEnum()) {
        case kEvaluateAsTrue:
            return CONDITION_TRUE_AND_FIXED;
        case kEvaluateAsFalse:
            return CONDITION_FALSE_AND_FIXED;
        default:
            return EvaluateTest();
    }
}

tagComparisonEnum SimpleCondition::SwapSides(tagComparisonEnum comparison) noexcept {
    switch (comparison) {
        case LESS_THAN:
            return GREATER_THAN;
        case GREATER_THAN:
            return LESS_THAN;
        case LESS_THAN_OR_EQUAL_TO:
            return GREATER_THAN_OR_EQUAL_TO;
        case GREATER_THAN_OR_EQUAL_TO:
            return LESS_THAN_OR_EQUAL_TO;
        case CONTAINS:
            return EQUAL_TO;  // to one of the options in the list
        case DOES_NOT_CONTAIN:
            return NOT_EQUAL_TO;
        default:
            return comparison;
    }
}

ConditionStateEnum SimpleCondition::ToConditionState(FeatureInfo::CompareResultEnum result) noexcept {
    switch (result) {
        case FeatureInfo::kYes:
            return CONDITION_TRUE;
        case FeatureInfo::kYesAndFixed:
            return CONDITION_TRUE_AND_FIXED;
        case FeatureInfo::kYesThroughJobLevel:
            return CONDITION_TRUE_THROUGH_JOB_LEVEL;
        default:
            return CONDITION_FALSE;
    }
}

bool SimpleCondition::IsEqual(IConditionMkII const& other) const {
    if (!FeatureCondition::IsEqual(other)) return false;
    auto const& condition = static_cast<SimpleCondition const&>(other);
    return comparison_ == condition.comparison_ && options_ == condition.options_;
}

}  // namespace drv
