// A feature compared with a number that is calculated from two others.
#pragma once

#include "constraintengine/conditions/simplecondition.h"

namespace drv {

// The calculation. Its operands are integer settings; a condition binds them.
class Expression {
public:
    enum OperatorEnum : std::int32_t {
        OPERATOR_ADD = 100,
        OPERATOR_SUBTRACT = 101,
        OPERATOR_MULTIPLY = 102,
        OPERATOR_DIVIDE = 103,
        OPERATOR_PERCENT = 104,  // what share of the right operand the left one is
    };

    Expression(ConstrainableFeature const& left, OperatorEnum operation, ConstrainableFeature const& right)
        : left_(left), operator_(operation), right_(right) {}

    static CKString GetDebugDisplayStringForOperatorEnum(OperatorEnum operation);

    ConstrainableFeature const& GetLeft() const noexcept { return left_; }
    ConstrainableFeature const& GetRight() const noexcept { return right_; }

    // An integer. It is not specified when an operand is unsupported or has no value, or on division by 0.
    SharedPtr<AttributeValue const> EvaluateExpression(FeatureInfo& left, FeatureInfo& right) const;
    // Changes the weaker operand so that the expression compares with the target as requested. False when no
    // value does, or when other constraints are in the way.
    bool AttemptToSatisfyExpression(FeatureInfo& left, FeatureInfo& right, RectifyRequest request,
                                    FeatureInfo::Value const& target, FeaturePriority& blocking) const;

private:
    std::optional<double> Solve(bool forLeft, double target, double kept) const;
    bool IsFalling(bool withLeft, double kept) const noexcept;

    ConstrainableFeature left_;
    OperatorEnum operator_;
    ConstrainableFeature right_;
};

class CalculatedCondition final : public SimpleCondition {
public:
    CalculatedCondition(ConstrainableFeature const& feature, tagComparisonEnum comparison,
                        Expression const& expression, ConditionOptions const& options)
        : SimpleCondition(feature, comparison, options, kCalculated), expression_(expression) {
        AddFeature(expression.GetLeft());
        AddFeature(expression.GetRight());
    }

    bool DoesFeatureParticipate(FeatureIdWithContext const& path) const override {
        return IsAnySetting(path);
    }
    bool IsConditionInvalidDueToInvolvingOnlyUnsupportedValues() override { return false; }
    ValueChangeEnum IsValueChanged() const override;
    RectifyConditionResultEnum AttemptToRectifyCondition(ConditionStateEnum desired,
                                                         ConstraintMkII const* constraint, bool isRecordOnly,
                                                         RectifyConditionEnum mode,
                                                         RectifyObstacle& obstacle) override;
    FeaturePriority GetLowestNaturalPriority() const override;
    FeaturePriority GetLowestPriority() const override;
    SharedPtr<IConditionMkII> Clone() const override { return MakeShared<CalculatedCondition>(*this); }
    SharedPtr<IConditionMkII> CloneToPreSpecializeState() const override { return CloneUnbound(*this); }

protected:
    ConditionStateEnum EvaluateTest() const override;

private:
    FeatureInfo& Left() const noexcept { return *features_[1].GetFeatureInfo(); }  // of the expression
    FeatureInfo& Right() const noexcept { return *features_[2].GetFeatureInfo(); }
    FeatureInfo::Value GetExpressionValue() const;
    bool DoesExpressionGiveWay() const;
    bool IsAnyOperandChanged() const { return Left().IsValueChanged() || Right().IsValueChanged(); }

    Expression expression_;
};

}  // namespace drv
