// A condition that tests a feature with a comparison. What it is compared with is up to the classes derived.
#pragma once

#include "constraintengine/conditions/conditionoptions.h"
#include "constraintengine/conditions/featurecondition.h"

namespace drv {

class SimpleCondition : public FeatureCondition {
public:
    static tagComparisonEnum GetInverseComparisonEnum(tagComparisonEnum comparison) noexcept;
    // The comparison that says the same when the two sides change places.
    static tagComparisonEnum SwapSides(tagComparisonEnum comparison) noexcept;
    static CKString GetDebugDisplayStringForComparisonEnum(tagComparisonEnum comparison);
    // A restriction that will always hold doesn't change values: it takes them out of the capabilities.
    static bool IsCapabilityConstraint(ConditionStateEnum desired, ConstraintMkII const* constraint);

    ConditionOptions const& GetConditionOptions() const noexcept { return options_; }
    tagComparisonEnum GetComparisonEnum() const noexcept { return comparison_; }

    ConditionExecutableStateEnum GetConditionExecutableState() final;
    bool IsConditionInvalidDueToUnsupportedFeatures() final;
    ConditionStateEnum EvaluateCondition() const final;
    bool IsEqual(IConditionMkII const& other) const override;

protected:
    SimpleCondition(ConstrainableFeature const& feature, tagComparisonEnum comparison,
                    ConditionOptions const& options, DerivedClassEnum kind)
        : FeatureCondition(feature, kind), comparison_(comparison), options_(options) {}

    virtual ConditionStateEnum EvaluateTest() const = 0;
    static ConditionStateEnum ToConditionState(FeatureInfo::CompareResultEnum result) noexcept;
    bool IsPositive() const noexcept { return comparison_ == EQUAL_TO || comparison_ == CONTAINS; }
    // Unless the options say how to treat a setting without a value, the test does: it lists that value or
    // not.
    void SetTreatmentOfUnspecified(bool testListsUnspecified) noexcept;
    // For a change of what the feature is compared with: without a value there, only positive tests fail.
    ConditionOptions GetOptionsOfOtherSide() const;
    // Takes back what the constraint did to a setting that it compares with another in this way.
    static void Release(TestedFeature const& feature, tagComparisonEnum comparison,
                        ConstraintMkII const* constraint);
    // Treatments: 0 makes the condition invalid, 1 and 2 fix its result. Whether it is fixed.
    bool FixResult(std::int32_t treatment) noexcept;

    tagComparisonEnum comparison_;
    ConditionOptions options_;
};

}  // namespace drv
