#include "constraintengine/conditions/valueconditions.h"

#include "constraintengine/engine/constraintmkii.h"
#include "datamodel/attributes/optionvalue.h"

namespace drv {

namespace {

// Has the feature follow a test of whatever kind: `rectify` changes its value, `removeCapabilities` takes
// values from it for good.
template <class Rectify, class RemoveCapabilities>
IConditionMkII::RectifyConditionResultEnum RectifyTest(SimpleCondition const& condition,
                                                       RectifyRequest request, Rectify rectify,
                                                       RemoveCapabilities removeCapabilities) {
    if (!SimpleCondition::IsCapabilityConstraint(request.desired, request.constraint))
        return rectify(request) ? IConditionMkII::kRectified : IConditionMkII::kNotRectified;

    bool const mustHold = request.desired == CONDITION_TRUE_AND_FIXED;
    removeCapabilities(mustHold ? request.comparison
                                : SimpleCondition::GetInverseComparisonEnum(request.comparison));
    if (condition.GetFeatureInfo()->IsSupported()) {
        request.desired = mustHold ? CONDITION_TRUE : CONDITION_FALSE;
        request.isForced = true;
        rectify(request);
    }
    return IConditionMkII::kRectified;
}

}  // namespace

void SingleValueCondition::Specialize(ConstraintMkII* constraint, FeatureInfos const& features,
                                      unsigned& index, bool isTrigger) {
    SimpleCondition::Specialize(constraint, features, index, isTrigger);
    SetTreatmentOfUnspecified(option_ == kUnspecified);
}

FeatureInfo::Value const& SingleValueCondition::GetTest() const {
    if (default_) return default_;
    if (!test_) test_ = MakeShared<OptionValue>(ValueId(*option_));
    return test_;
}

bool SingleValueCondition::IsConditionInvalidDueToInvolvingOnlyUnsupportedValues() {
    SetOverride(kNoOverride);
    default_ = nullptr;
    bool isInvalid;
    if (IsPositive() && Feature()->GetKind() != FeatureInfo::kString)
        isInvalid = !IsTestAllowed() &&
                    (options_.GetInterpretedTreatmentOfUnspecified() == AND_VALUE_IS_NOT_UNSPECIFIED ||
                     Feature()->IsRequired());
    else
        isInvalid = option_ && Feature()->DoesSetCoverFeature({*option_});
    auto const treatment = options_.GetInterpretedTreatmentIfOnlyInvolvesUnsupportedValues();
    if (isInvalid && treatment == DEFAULT_IS_TESTED_IF_ALL_VALUES_UNSUPPORTED)
        default_ = Feature()->GetDefaultValue();
    return isInvalid && !default_ && !FixResult(treatment);
}

bool SingleValueCondition::IsTestAllowed() const {
    if (!TestsOption()) return Feature()->IsValueAllowed(*GetTest());
    return option_ == kUnspecified ? !Feature()->IsRequired() : Feature()->IsAnyValueSupported({*option_});
}

ConditionStateEnum SingleValueCondition::EvaluateTest() const {
    return ToConditionState(TestsOption() ? Feature()->CompareValueSet(comparison_, {*option_}, options_)
                                          : Feature()->CompareValue(comparison_, *GetTest(), options_));
}

IConditionMkII::RectifyConditionResultEnum SingleValueCondition::AttemptToRectifyCondition(
    ConditionStateEnum desired, ConstraintMkII const* constraint, bool isRecordOnly,
    RectifyConditionEnum mode, RectifyObstacle& obstacle) {
    return RectifyTest(
        *this, {desired, comparison_, options_, constraint, isRecordOnly, mode == RECTIFY_FORCE},
        [&](RectifyRequest const& request) {
            return Feature()->RectifyValue(request, GetTest(), obstacle.priority);
        },
        [&](tagComparisonEnum comparison) {
            Feature()->ApplyCapabilityRemoval(comparison, *GetTest(), options_, constraint);
        });
}

bool SingleValueCondition::IsEqual(IConditionMkII const& other) const {
    return SimpleCondition::IsEqual(other) &&
           GetTest()->IsEqual(*static_cast<SingleValueCondition const&>(other).GetTest());
}

MultiValueCondition::MultiValueCondition(ConstrainableFeature const& feature, tagComparisonEnum comparison,
                                         ValSet const& test, ConditionOptions const& options,
                                         DerivedClassEnum kind)
    : SimpleCondition(feature, comparison, options, kind), test_(MakeShared<ValSet>(test)) {
    auto const treatment = options.GetTreatmentOfUnspecified();
    bool const listsUnspecified = (comparison == EQUAL_TO && treatment == OR_VALUE_IS_UNSPECIFIED) ||
                                  (comparison == NOT_EQUAL_TO && treatment == AND_VALUE_IS_NOT_UNSPECIFIED);
    if (listsUnspecified && feature.GetFeatureId().GetUniqueSyntax() == AVTE_OPTION) test_->Add(kUnspecified);
}

void MultiValueCondition::Specialize(ConstraintMkII* constraint, FeatureInfos const& features,
                                     unsigned& index, bool isTrigger) {
    SimpleCondition::Specialize(constraint, features, index, isTrigger);
    SetTreatmentOfUnspecified(test_->Contains(kUnspecified));
}

bool MultiValueCondition::IsConditionInvalidDueToInvolvingOnlyUnsupportedValues() {
    SetOverride(kNoOverride);
    if (!IsPositive()) return Feature()->DoesSetCoverFeature(*test_);
    switch (Feature()->GetKind()) {
        case FeatureInfo::kString:
            return false;
        case FeatureInfo::kMultiOption:
            if (comparison_ == EQUAL_TO) return !Feature()->AreAllValuesSupported(*test_);
            [[fallthrough]];
        default:
            return !Feature()->IsAnyValueSupported(*test_);
    }
}

ConditionStateEnum MultiValueCondition::EvaluateTest() const {
    switch (Feature()->GetKind()) {
        case FeatureInfo::kOption:
            if (test_->IsEmpty())
                return comparison_ == NOT_EQUAL_TO || comparison_ == DOES_NOT_CONTAIN
                           ? CONDITION_TRUE_AND_FIXED
                           : CONDITION_FALSE_AND_FIXED;
            [[fallthrough]];
        case FeatureInfo::kMultiOption:
            return ToConditionState(Feature()->CompareValueSet(comparison_, *test_, options_));
        case FeatureInfo::kString:
            return EvaluateTexts();
        default:
            return CONDITION_TRUE;
    }
}

// A text is compared with the names of the values that people read.
ConditionStateEnum MultiValueCondition::EvaluateTexts() const {
    ConditionStateEnum state = CONDITION_FALSE_AND_FIXED;
    for (ValueId const value : *test_) {
        auto const result =
            Feature()->CompareValue(comparison_, StringValue(value.GetDisplayString()), options_);
        state = result == FeatureInfo::kYesThroughJobLevel ? CONDITION_FALSE : ToConditionState(result);
        if (comparison_ == (state == CONDITION_FALSE ? NOT_EQUAL_TO : EQUAL_TO)) break;
    }
    return state;
}

IConditionMkII::RectifyConditionResultEnum MultiValueCondition::AttemptToRectifyCondition(
    ConditionStateEnum desired, ConstraintMkII const* constraint, bool isRecordOnly,
    RectifyConditionEnum mode, RectifyObstacle& obstacle) {
    FeatureInfo::KindEnum const kind = Feature()->GetKind();
    if (kind != FeatureInfo::kOption && kind != FeatureInfo::kMultiOption) return kRectified;

    return RectifyTest(
        *this, {desired, comparison_, options_, constraint, isRecordOnly, mode == RECTIFY_FORCE},
        [&](RectifyRequest const& request) {
            return Feature()->RectifyValueSet(request, *test_, obstacle.priority);
        },
        [&](tagComparisonEnum comparison) {
            Feature()->ApplyCapabilityRemovalForSet(comparison, *test_, options_, constraint);
        });
}

bool MultiValueCondition::IsEqual(IConditionMkII const& other) const {
    return SimpleCondition::IsEqual(other) && *test_ == *static_cast<MultiValueCondition const&>(other).test_;
}

ConditionStateEnum FeatureRelationCondition::EvaluateTest() const {
    auto const state =
        ToConditionState(Feature()->CompareValue(comparison_, *Right().GetValueToCompare(), options_));
    return state == CONDITION_TRUE_AND_FIXED ? CONDITION_TRUE : state;  // the right one may change
}

IConditionMkII::RectifyConditionResultEnum FeatureRelationCondition::AttemptToRectifyCondition(
    ConditionStateEnum desired, ConstraintMkII const* constraint, bool isRecordOnly,
    RectifyConditionEnum mode, RectifyObstacle& obstacle) {
    if (desired == CONDITION_CLEAR) {
        Release(Feature(), comparison_, constraint);
        Release(Right(), SwapSides(comparison_), constraint);
        return kRectified;
    }
    bool const isForced = mode == RECTIFY_FORCE;
    ConditionOptions const rightOptions = GetOptionsOfOtherSide();
    RectifyRequest const ofLeft{desired, comparison_, options_, constraint, isRecordOnly, isForced, true};
    RectifyRequest const ofRight{
        desired, SwapSides(comparison_), rightOptions, constraint, isRecordOnly, isForced, true};

    bool const doesRightGiveWay = DoesRightGiveWay();
    if (!doesRightGiveWay && IsOnlyLeftChanged() &&
        options_.GetInterpretedFeatureRelationBehavior() == FEATURE_RELATION_ONLY_SET_LEFT_FEATURE &&
        constraint->GetConstraintOptions().GetConstraintType() == CT_INTERATTRIBUTE_PREFERENCE)
        return kNotRectified;

    auto const follow = [&obstacle](TestedFeature const& changed, RectifyRequest const& request,
                                    TestedFeature const& kept, RectifyRequest wish) {
        if (!changed->RectifyValue(request, kept.GetValueToCompare(), obstacle.priority))
            return kNotRectified;
        wish.isRecordOnly = true;
        kept->RectifyValue(wish, changed.GetValueToCompare(), obstacle.priority);
        return kRectified;
    };
    return doesRightGiveWay ? follow(Right(), ofRight, Feature(), ofLeft)
                            : follow(Feature(), ofLeft, Right(), ofRight);
}

bool FeatureRelationCondition::DoesRightGiveWay() const {
    auto const behavior = options_.GetInterpretedFeatureRelationBehavior();
    if (behavior == FEATURE_RELATION_SET_LOWEST_PRIORITY_FEATURE &&
        Feature()->IsValueChanged() == Right()->IsValueChanged())
        return Feature()->GetAssignedPriority().HigherThan(Right()->GetAssignedPriority());
    return behavior != FEATURE_RELATION_ONLY_SET_LEFT_FEATURE && IsOnlyLeftChanged();
}

FeaturePriority FeatureRelationCondition::GetLowestNaturalPriority() const {
    if (options_.GetInterpretedFeatureRelationBehavior() == FEATURE_RELATION_ONLY_SET_LEFT_FEATURE)
        return Feature()->GetNaturalPriority();
    return LowerOf(Feature()->GetNaturalPriority(), Right()->GetNaturalPriority());
}
FeaturePriority FeatureRelationCondition::GetLowestPriority() const {
    auto const behavior = options_.GetInterpretedFeatureRelationBehavior();
    if (behavior == FEATURE_RELATION_ONLY_SET_LEFT_FEATURE ||
        (behavior == FEATURE_RELATION_PREFER_SET_LEFT_FEATURE && !IsOnlyLeftChanged()))
        return Feature()->GetAssignedPriority();
    return LowerOf(Feature()->GetAssignedPriority(), Right()->GetAssignedPriority());
}

}  // namespace drv
