#include "constraintengine/conditions/calculatedcondition.h"

#include <cmath>

#include "base/number.h"
#include "datamodel/attributes/optionvalue.h"

namespace drv {

namespace {

std::optional<double> GetNumber(FeatureInfo::Value const& value) {
    if (!value || !value->IsSpecified() || value->GetAttributeValueType() != AVTE_INTEGER) return {};
    return static_cast<IntegerValue const&>(*value).GetValue();
}

std::optional<double> Divide(double dividend, double divisor) {
    return divisor == 0 ? std::optional<double>() : dividend / divisor;
}

// Without a number, an integer that is not specified.
FeatureInfo::Value MakeInteger(std::optional<double> const& number) {
    return number ? MakeShared<IntegerValue>(Number(*number).GetIntValue()) : MakeShared<IntegerValue>();
}

}  // namespace

CKString Expression::GetDebugDisplayStringForOperatorEnum(OperatorEnum operation) {
    switch (operation) {
        case OPERATOR_ADD:
            return "OPERATOR_ADD";
        case OPERATOR_SUBTRACT:
            return "OPERATOR_SUBTRACT";
        case OPERATOR_MULTIPLY:
            return "OPERATOR_MULTIPLY";
        case OPERATOR_DIVIDE:
            return "OPERATOR_DIVIDE";
        case OPERATOR_PERCENT:
            return "OPERATOR_PERCENT";
    }
    return "[not cached]!";
}

SharedPtr<AttributeValue const> Expression::EvaluateExpression(FeatureInfo& left, FeatureInfo& right) const {
    if (!left.IsSupported() || !right.IsSupported()) return MakeInteger({});
    auto const a = GetNumber(left.GetCurrentValue());
    auto const b = GetNumber(right.GetCurrentValue());
    if (!a || !b) return MakeInteger({});
    switch (operator_) {
        case OPERATOR_ADD:
            return MakeInteger(*a + *b);
        case OPERATOR_SUBTRACT:
            return MakeInteger(*a - *b);
        case OPERATOR_MULTIPLY:
            return MakeInteger(*a * *b);
        case OPERATOR_DIVIDE:
            return MakeInteger(Divide(*a, *b));
        case OPERATOR_PERCENT:
            return MakeInteger(Divide(*a * 100, *b));
    }
    return MakeInteger({});
}

// The value of one operand with which the expression gives the target, while the other is kept.
std::optional<double> Expression::Solve(bool forLeft, double target, double kept) const {
    switch (operator_) {
        case OPERATOR_ADD:
            return target - kept;
        case OPERATOR_SUBTRACT:
            return forLeft ? kept + target : kept - target;
        case OPERATOR_MULTIPLY:
            return Divide(target, kept);
        case OPERATOR_DIVIDE:
            return forLeft ? target * kept : Divide(kept, target);
        case OPERATOR_PERCENT:
            return forLeft ? target * kept / 100 : Divide(kept * 100, target);
    }
    return {};
}

// Whether the expression becomes smaller when that operand grows.
bool Expression::IsFalling(bool withLeft, double kept) const noexcept {
    switch (operator_) {
        case OPERATOR_ADD:
            return false;
        case OPERATOR_SUBTRACT:
            return !withLeft;
        case OPERATOR_MULTIPLY:
            return kept < 0;
        default:
            return withLeft ? kept < 0 : kept > 0;
    }
}

bool Expression::AttemptToSatisfyExpression(FeatureInfo& left, FeatureInfo& right, RectifyRequest request,
                                            FeatureInfo::Value const& target,
                                            FeaturePriority& blocking) const {
    if (!left.IsSupported() || !right.IsSupported()) return false;

    bool const changesLeft = right.GetAssignedPriority().HigherThan(left.GetAssignedPriority());
    FeatureInfo& changed = changesLeft ? left : right;
    FeatureInfo& kept = changesLeft ? right : left;
    auto const keptNumber = GetNumber(kept.GetCurrentValue());
    auto targetNumber = GetNumber(target);
    if (!keptNumber || !targetNumber) return true;
    if (request.comparison == EQUAL_TO_INVERSE_OF || request.comparison == NOT_EQUAL_TO_INVERSE_OF) {
        targetNumber = -*targetNumber;
        request.comparison = request.comparison == EQUAL_TO_INVERSE_OF ? EQUAL_TO : NOT_EQUAL_TO;
    }

    // All are whole numbers. To be greater than 1, the exact result must be one that is rounded to 2 at
    // least.
    bool const mustHold = IsTrue(request.desired);
    tagComparisonEnum wanted =
        mustHold ? request.comparison : SimpleCondition::GetInverseComparisonEnum(request.comparison);
    if (wanted == GREATER_THAN) wanted = GREATER_THAN_OR_EQUAL_TO, ++*targetNumber;
    if (wanted == LESS_THAN) wanted = LESS_THAN_OR_EQUAL_TO, --*targetNumber;
    double const rounding = *targetNumber == 0 ? 0 : kRounding;  // no quotient changes its sign
    if (wanted == GREATER_THAN_OR_EQUAL_TO) *targetNumber -= rounding;
    if (wanted == LESS_THAN_OR_EQUAL_TO) *targetNumber += rounding;
    auto solution = Solve(changesLeft, *targetNumber, *keptNumber);
    if (!solution) return false;
    if (IsFalling(changesLeft, *keptNumber)) wanted = SimpleCondition::SwapSides(wanted);
    if (wanted == GREATER_THAN_OR_EQUAL_TO) solution = std::ceil(*solution);
    if (wanted == LESS_THAN_OR_EQUAL_TO) solution = std::floor(*solution);

    RectifyRequest ofChanged = request;
    ofChanged.comparison = mustHold ? wanted : SimpleCondition::GetInverseComparisonEnum(wanted);
    if (!changed.RectifyValue(ofChanged, MakeInteger(solution), blocking)) return false;

    // Where the expression must equal the target, the other operand has to stay as it is.
    request.isRecordOnly = true;
    if (request.comparison == (IsTrue(request.desired) ? EQUAL_TO : NOT_EQUAL_TO))
        kept.RectifyValue(request, kept.GetCurrentValue(), blocking);
    return true;
}

IConditionMkII::ValueChangeEnum CalculatedCondition::IsValueChanged() const {
    bool const isLeftChanged = Feature()->IsValueChanged();
    if (isLeftChanged != IsAnyOperandChanged()) return kPartlyChanged;
    return isLeftChanged ? kChanged : kUnchanged;
}

FeatureInfo::Value CalculatedCondition::GetExpressionValue() const {
    FeatureInfo::Value value = expression_.EvaluateExpression(Left(), Right());
    if (value->IsSpecified()) return value;
    return MakeShared<OptionValue>();
}

ConditionStateEnum CalculatedCondition::EvaluateTest() const {
    auto const state =
        ToConditionState(Feature()->CompareValue(comparison_, *GetExpressionValue(), options_));
    return state == CONDITION_TRUE_AND_FIXED ? CONDITION_TRUE : state;  // the operands may change
}

IConditionMkII::RectifyConditionResultEnum CalculatedCondition::AttemptToRectifyCondition(
    ConditionStateEnum desired, ConstraintMkII const* constraint, bool isRecordOnly,
    RectifyConditionEnum mode, RectifyObstacle& obstacle) {
    if (desired == CONDITION_CLEAR) {
        Release(Feature(), comparison_, constraint);
        for (int const operand : {1, 2}) Release(features_[operand], EQUAL_TO, constraint);
        return kRectified;
    }
    bool const isForced = mode == RECTIFY_FORCE;
    ConditionOptions const expressionOptions = GetOptionsOfOtherSide();
    RectifyRequest const ofFeature{desired, comparison_, options_, constraint, isRecordOnly, isForced, true};
    RectifyRequest ofExpression{
        desired, SwapSides(comparison_), expressionOptions, constraint, isRecordOnly, isForced, true};
    auto const satisfy = [&](FeatureInfo::Value const& target) {
        return expression_.AttemptToSatisfyExpression(Left(), Right(), ofExpression, target,
                                                      obstacle.priority);
    };

    if (DoesExpressionGiveWay()) {
        if (!satisfy(Feature().GetValueToCompare())) return kNotRectified;
        Feature()->RectifyValue(ofFeature, GetExpressionValue(), obstacle.priority);
    } else {
        FeatureInfo::Value const value = GetExpressionValue();
        if (!Feature()->RectifyValue(ofFeature, value, obstacle.priority)) return kNotRectified;
        ofExpression.isRecordOnly = true;
        satisfy(value);
    }
    return kRectified;
}

bool CalculatedCondition::DoesExpressionGiveWay() const {
    bool const isLeftChanged = Feature()->IsValueChanged();
    if (options_.GetInterpretedFeatureRelationBehavior() != FEATURE_RELATION_SET_LOWEST_PRIORITY_FEATURE)
        return isLeftChanged;
    if (isLeftChanged && !(Left().IsValueChanged() && Right().IsValueChanged())) return true;
    if (!isLeftChanged && IsAnyOperandChanged()) return false;
    return Feature()->GetAssignedPriority().HigherThan(
        LowerOf(Left().GetAssignedPriority(), Right().GetAssignedPriority()));
}

FeaturePriority CalculatedCondition::GetLowestNaturalPriority() const {
    if (options_.GetInterpretedFeatureRelationBehavior() == FEATURE_RELATION_ONLY_SET_LEFT_FEATURE)
        return Feature()->GetNaturalPriority();
    return LowerOf(Feature()->GetNaturalPriority(),
                   LowerOf(Left().GetNaturalPriority(), Right().GetNaturalPriority()));
}
FeaturePriority CalculatedCondition::GetLowestPriority() const {
    auto const behavior = options_.GetInterpretedFeatureRelationBehavior();
    if (behavior == FEATURE_RELATION_ONLY_SET_LEFT_FEATURE ||
        (behavior == FEATURE_RELATION_PREFER_SET_LEFT_FEATURE &&
         Feature()->IsValueChanged() == IsAnyOperandChanged()))
        return Feature()->GetAssignedPriority();
    return LowerOf(Feature()->GetAssignedPriority(),
                   LowerOf(Left().GetAssignedPriority(), Right().GetAssignedPriority()));
}

}  // namespace drv
