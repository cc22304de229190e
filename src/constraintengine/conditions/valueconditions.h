// The conditions that most constraints are made of: a feature compared with one value, with a set of values,
// or with another feature.
#pragma once

#include "constraintengine/conditions/simplecondition.h"

namespace drv {

class SingleValueCondition final : public SimpleCondition {
public:
    SingleValueCondition(ConstrainableFeature const& feature, tagComparisonEnum comparison,
                         FeatureInfo::Value const& test, ConditionOptions const& options)
        : SimpleCondition(feature, comparison, options, kSingleValue), test_(test) {}
    SingleValueCondition(ConstrainableFeature const& feature, tagComparisonEnum comparison,
                         ValueId const& test, ConditionOptions const& options)
        : SimpleCondition(feature, comparison, options, kSingleValue), option_(test.GetValueEnum()) {}

    CKString GetValueToCompareDumpDisplayString(bool verbose) const {
        return GetTest()->GetDumpDisplayString(verbose);
    }

    void Specialize(ConstraintMkII* constraint, FeatureInfos const& features, unsigned& index,
                    bool isTrigger) override;
    bool IsConditionInvalidDueToInvolvingOnlyUnsupportedValues() override;
    RectifyConditionResultEnum AttemptToRectifyCondition(ConditionStateEnum desired,
                                                         ConstraintMkII const* constraint, bool isRecordOnly,
                                                         RectifyConditionEnum mode,
                                                         RectifyObstacle& obstacle) override;
    SharedPtr<IConditionMkII> Clone() const override { return MakeShared<SingleValueCondition>(*this); }
    SharedPtr<IConditionMkII> CloneToPreSpecializeState() const override { return CloneUnbound(*this); }
    bool IsEqual(IConditionMkII const& other) const override;

protected:
    ConditionStateEnum EvaluateTest() const override;

private:
    FeatureInfo::Value const& GetTest() const;
    bool IsTestAllowed() const;
    // Most conditions: one that tests the option of an option setting.
    bool TestsOption() const { return option_ && !default_ && Feature()->GetKind() == FeatureInfo::kOption; }

    std::optional<tagValueEnum> option_;
    mutable FeatureInfo::Value test_;  // of an option only once somebody needs it
    FeatureInfo::Value default_;       // while it stands for a value that isn't supported
};

// The set may be shared with whoever keeps it up to date: a change of it counts at once.
class MultiValueCondition : public SimpleCondition {
public:
    MultiValueCondition(ConstrainableFeature const& feature, tagComparisonEnum comparison, ValSet const& test,
                        ConditionOptions const& options, DerivedClassEnum kind = kMultiValue);

    SharedPtr<ValSet> const& GetValSet() const noexcept { return test_; }
    void SetValSet(SharedPtr<ValSet> const& test) noexcept { test_ = test; }
    CKString GetValueToCompareDumpDisplayString(bool verbose) const {
        return test_->GetDumpDisplayString(verbose);
    }

    void Specialize(ConstraintMkII* constraint, FeatureInfos const& features, unsigned& index,
                    bool isTrigger) override;
    bool IsConditionInvalidDueToInvolvingOnlyUnsupportedValues() override;
    RectifyConditionResultEnum AttemptToRectifyCondition(ConditionStateEnum desired,
                                                         ConstraintMkII const* constraint, bool isRecordOnly,
                                                         RectifyConditionEnum mode,
                                                         RectifyObstacle& obstacle) override;
    SharedPtr<IConditionMkII> Clone() const override { return MakeShared<MultiValueCondition>(*this); }
    SharedPtr<IConditionMkII> CloneToPreSpecializeState() const override { return CloneUnbound(*this); }
    bool IsEqual(IConditionMkII const& other) const override;

protected:
    ConditionStateEnum EvaluateTest() const override;

private:
    ConditionStateEnum EvaluateTexts() const;

    SharedPtr<ValSet> test_;
};

// The condition's own feature is the left one. To make the relation true or false, one of the two follows the
// other: the one that the user hasn't just changed, or the weaker.
class FeatureRelationCondition final : public SimpleCondition {
public:
    FeatureRelationCondition(ConstrainableFeature const& left, tagComparisonEnum comparison,
                             ConstrainableFeature const& right, ConditionOptions const& options)
        : SimpleCondition(left, comparison, options, kFeatureRelation) {
        AddFeature(right);
    }

    bool DoesFeatureParticipate(FeatureIdWithContext const& path) const override {
        return IsAnySetting(path);
    }
    bool IsConditionInvalidDueToInvolvingOnlyUnsupportedValues() override { return false; }
    RectifyConditionResultEnum AttemptToRectifyCondition(ConditionStateEnum desired,
                                                         ConstraintMkII const* constraint, bool isRecordOnly,
                                                         RectifyConditionEnum mode,
                                                         RectifyObstacle& obstacle) override;
    FeaturePriority GetLowestNaturalPriority() const override;
    FeaturePriority GetLowestPriority() const override;
    SharedPtr<IConditionMkII> Clone() const override { return MakeShared<FeatureRelationCondition>(*this); }
    SharedPtr<IConditionMkII> CloneToPreSpecializeState() const override { return CloneUnbound(*this); }

protected:
    ConditionStateEnum EvaluateTest() const override;

private:
    TestedFeature const& Right() const noexcept { return features_[1]; }
    bool IsOnlyLeftChanged() const { return Feature()->IsValueChanged() && !Right()->IsValueChanged(); }
    bool DoesRightGiveWay() const;
};

}  // namespace drv
