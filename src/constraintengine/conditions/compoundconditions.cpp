/*
 * Joins conditions into a conjunction, and lets a condition stand for disabling a feature or some
 * of its values. A conjunction keeps a flat list of shared operands, passes each question on to
 * them and merges the replies. Initialize hands down the engine and Specialize binds the operands
 * to settings; evaluation, priorities and changes rest on that binding. To give way, a conjunction
 * has FindWeakest pick an operand and works on that one, while a disable condition leaves both
 * test and change to its feature.
 */
#include "constraintengine/conditions/compoundconditions.h"

namespace drv {

// Without a preference the text is empty, unless withDefault is set: then it reads "Complex
// Condition Options: CHANGE_LOWEST_PRIORITY (Implicit)".
CKString ComplexConditionOptions::GetDumpDisplayString(bool withDefault) const {
    if (!changePreference_ && !withDefault) return {};
    CKString text = "Complex Condition Options: ";
    text += GetChangePreferenceEnum() == CHANGE_ALL ? "CHANGE_ALL" : "CHANGE_LOWEST_PRIORITY";
    if (!changePreference_) text += " (Implicit)";
    return text;
}

ComplexCondition::ComplexCondition(SharedPtr<IConditionMkII> const& first,
                                   SharedPtr<IConditionMkII> const& second,
                                   ComplexConditionOptions const& options)
    : IConditionMkII(kComplex), options_(options) {
    AddOperand(first);
    AddOperand(second);
}

// Lifting one level is enough, as a nested conjunction was itself flattened when it was built. Its
// operands are shared, not copied, and its own options are dropped.
void ComplexCondition::AddOperand(SharedPtr<IConditionMkII> const& condition) {
    if (condition->GetDerivedClassEnum() != kComplex) return conditions_.push_back(condition);
    Conditions const& operands = static_cast<ComplexCondition const&>(*condition).conditions_;
    conditions_.insert(conditions_.end(), operands.begin(), operands.end());
}

SharedPtr<IConditionMkII> ComplexCondition::CloneToPreSpecializeState() const {
    auto const clone = MakeShared<ComplexCondition>(*this);
    // The copied list still points to this object's operands, so each slot needs a clone of its
    // own. Otherwise binding the clone would rebind the operands of the original.
    for (auto& condition : clone->conditions_) condition = condition->CloneToPreSpecializeState();
    return clone;
}

bool ComplexCondition::DoesFeatureParticipate(FeatureIdWithContext const& path) const {
    return std::any_of(conditions_.begin(), conditions_.end(),
                       [&](auto const& condition) { return condition->DoesFeatureParticipate(path); });
}
bool ComplexCondition::DoesContextParticipate(FeatureIdWithContext const& path) const {
    return std::any_of(conditions_.begin(), conditions_.end(),
                       [&](auto const& condition) { return condition->DoesContextParticipate(path); });
}
void ComplexCondition::GetParticipatingFeatureIds(std::vector<FeatureId>& features) const {
    for (auto const& condition : conditions_) condition->GetParticipatingFeatureIds(features);
}
// One operand that refuses is enough, so a conjunction that contains a DisableCondition can't be
// included.
bool ComplexCondition::CanCapabilityConstraintIncludeThisCondition(ConstraintEngineMkII& engine) const {
    return std::all_of(conditions_.begin(), conditions_.end(), [&](auto const& condition) {
        return condition->CanCapabilityConstraintIncludeThisCondition(engine);
    });
}
void ComplexCondition::GetRepresentedFeatures(RepresentedFeatures& represented,
                                              FeatureInfoLists& lists) const {
    // The lists must come in the order in which Specialize walks the operands, or these would be
    // bound to the wrong settings.
    for (auto const& condition : conditions_) condition->GetRepresentedFeatures(represented, lists);
}

void ComplexCondition::Initialize(ConstraintEngineMkII* engine) {
    IConditionMkII::Initialize(engine);
    for (auto const& condition : conditions_) condition->Initialize(engine);
}
void ComplexCondition::Specialize(ConstraintMkII* constraint, FeatureInfos const& features, unsigned& index,
                                  bool isTrigger) {
    // The operands share index by reference, so each starts where the one before it stopped. Two
    // operands that take one feature each, from index 0, use entries 0 and 1 and leave index at 2.
    for (auto const& condition : conditions_) condition->Specialize(constraint, features, index, isTrigger);
    // The pointer tells an absent preference from an explicit CHANGE_LOWEST_PRIORITY, which must
    // survive here. GetChangePreferenceEnum would report both alike.
    if (!isTrigger && !options_.GetChangePreferencePtr()) options_ = ComplexConditionOptions::CHANGE_ALL;
}

IConditionMkII::ConditionExecutableStateEnum ComplexCondition::GetConditionExecutableState() {
    ConditionExecutableStateEnum state = kExecutable;
    for (auto const& condition : conditions_) {
        auto const each = condition->GetConditionExecutableState();
        if (each == kFeatureUnsupported || each == kOnlyUnsupportedValues) return each;
        // A result fixed by an unsupported feature outranks one fixed by unsupported values,
        // whatever the order. With operands at 62, 61 and 60 the state becomes 62, then 61, and
        // stays there, as 60 can only replace kExecutable.
        if (each == kFixedAsFeatureUnsupported || state == kExecutable) state = each;
    }
    return state;
}
bool ComplexCondition::IsConditionInvalidDueToUnsupportedFeatures() {
    return std::any_of(conditions_.begin(), conditions_.end(), [](auto const& condition) {
        return condition->IsConditionInvalidDueToUnsupportedFeatures();
    });
}
bool ComplexCondition::IsConditionInvalidDueToInvolvingOnlyUnsupportedValues() {
    return std::any_of(conditions_.begin(), conditions_.end(), [](auto const& condition) {
        return condition->IsConditionInvalidDueToInvolvingOnlyUnsupportedValues();
    });
}
bool ComplexCondition::DoesConditionReferenceUnsupportedFeatures() const {
    return std::any_of(conditions_.begin(), conditions_.end(), [](auto const& condition) {
        return condition->DoesConditionReferenceUnsupportedFeatures();
    });
}
bool ComplexCondition::AreFeaturesApplicable() const {
    return std::all_of(conditions_.begin(), conditions_.end(),
                       [](auto const& condition) { return condition->AreFeaturesApplicable(); });
}

IConditionMkII::ValueChangeEnum ComplexCondition::IsValueChanged() const {
    bool isAnyChanged = false;
    bool isAnyUnchanged = false;
    for (auto const& condition : conditions_) {
        ValueChangeEnum const change = condition->IsValueChanged();
        // A partly changed operand sets both flags and so makes the whole kPartlyChanged, as does
        // one changed operand next to an unchanged one.
        isAnyChanged = isAnyChanged || change != kUnchanged;
        isAnyUnchanged = isAnyUnchanged || change != kChanged;
    }
    if (!isAnyUnchanged) return kChanged;
    return isAnyChanged ? kPartlyChanged : kUnchanged;
}

ConditionStateEnum ComplexCondition::EvaluateCondition() const {
    bool isAnyFalse = false;
    bool isAnyFalseAndFixed = false;
    bool isAnyThroughJobLevel = false;
    bool areAllFixed = true;
    for (auto const& condition : conditions_) {
        ConditionStateEnum const state = condition->EvaluateCondition();
        // A clear operand decides at once, even after one that is false and fixed.
        if (state == CONDITION_CLEAR) return CONDITION_CLEAR;
        isAnyFalse = isAnyFalse || state == CONDITION_FALSE;
        isAnyFalseAndFixed = isAnyFalseAndFixed || state == CONDITION_FALSE_AND_FIXED;
        isAnyThroughJobLevel = isAnyThroughJobLevel || state == CONDITION_TRUE_THROUGH_JOB_LEVEL;
        areAllFixed = areAllFixed && state == CONDITION_TRUE_AND_FIXED;
    }
    // The order of these tests is the ranking. One fixed false settles the conjunction, but a
    // fixed truth needs all operands: CONDITION_TRUE_AND_FIXED beside
    // CONDITION_TRUE_THROUGH_JOB_LEVEL gives the latter.
    if (isAnyFalseAndFixed) return CONDITION_FALSE_AND_FIXED;
    if (isAnyFalse) return CONDITION_FALSE;
    if (areAllFixed) return CONDITION_TRUE_AND_FIXED;
    return isAnyThroughJobLevel ? CONDITION_TRUE_THROUGH_JOB_LEVEL : CONDITION_TRUE;
}

IConditionMkII* ComplexCondition::FindWeakest(FeaturePriority& priority) const {
    IConditionMkII* weakest = nullptr;
    for (auto const& condition : conditions_) {
        // If this passes over all operands, the result is null and priority keeps what the caller
        // put in.
        if (condition->DoesConditionReferenceUnsupportedFeatures()) continue;
        FeaturePriority each = condition->GetLowestPriority();
        // The first candidate is taken whatever priority held on entry. On a tie the earlier
        // operand stays.
        if (weakest && !priority.HigherThan(each)) continue;
        weakest = condition.Get();
        priority = std::move(each);
    }
    return weakest;
}

IConditionMkII::RectifyConditionResultEnum ComplexCondition::AttemptToRectifyCondition(
    ConditionStateEnum desired, ConstraintMkII const* constraint, bool isRecordOnly, RectifyConditionEnum,
    RectifyObstacle& obstacle) {
    constexpr int kMostRefusals = 5;

    // A target that was bound without a preference ends here too, since Specialize gave it
    // CHANGE_ALL.
    if (options_.GetChangePreferenceEnum() != ComplexConditionOptions::CHANGE_LOWEST_PRIORITY)
        return kNotRectified;
    IConditionMkII* const weakest = FindWeakest(obstacle.priority);
    if (!weakest) return kNotRectified;

    // One operand that can't change settles it. Where two can, the one that gives way may come back later.
    if (desired == CONDITION_FALSE_AND_FIXED &&
        std::count_if(conditions_.begin(), conditions_.end(), [](auto const& condition) {
            // A leading 0 marks an operand that can't change; an empty priority counts as one that
            // can. Leading entries 0, 3 and 5 give a count of 2, so the desired state drops to
            // CONDITION_FALSE. With 0, 0 and 5 the count is 1 and it stays fixed.
            FeaturePriority const priority = condition->GetLowestPriority();
            return priority.IsEmpty() || priority[0] != 0;
        }) > 1)
        desired = CONDITION_FALSE;

    if (weakest->AttemptToRectifyCondition(desired, constraint, isRecordOnly, RECTIFY_ATTEMPT, obstacle) ==
        kRectified)
        return kRectified;
    obstacle.condition = weakest;
    if (conditions_.size() < 2) return kNotRectified;

    for (int refusals = 0; refusals < kMostRefusals;) {
        RectifyObstacle next;
        // The weakest operand is looked up again in each round, so that priorities which have
        // moved since the last attempt count.
        next.condition = FindWeakest(next.priority);
        if (!next.condition) return kNotRectified;
        if (next.condition->AttemptToRectifyCondition(desired, constraint, isRecordOnly, RECTIFY_ATTEMPT,
                                                      next) == kRectified) {
            // The priority left by an earlier refusal must not reach the caller as an obstacle
            // after a success.
            obstacle.priority.Clear();
            return kRectified;
        }
        // A round that ends with a lower priority replaces the obstacle and costs nothing; the
        // others use up one of the five refusals. The loop can therefore run more than five
        // rounds.
        if (obstacle.priority.HigherThan(next.priority))
            obstacle = next;
        else
            ++refusals;
    }
    return kNotRectified;
}

FeaturePriority ComplexCondition::GetLowestNaturalPriority() const {
    FeaturePriority lowest;
    for (auto const& condition : conditions_) {
        FeaturePriority const each = condition->GetLowestNaturalPriority();
        // The first operand sets the starting point, so the empty priority is never compared.
        // Unlike FindWeakest, this also counts operands that reference unsupported features.
        if (&condition == &conditions_.front() || lowest.HigherThan(each)) lowest = each;
    }
    return lowest;
}
FeaturePriority ComplexCondition::GetLowestPriority() const {
    FeaturePriority lowest;
    // The priority stays empty when FindWeakest finds no operand.
    FindWeakest(lowest);
    return lowest;
}

void ComplexCondition::ClearCachedFeatureAndValueStates(ConstraintMkII const* constraint,
                                                        bool unlessInForce) {
    for (auto const& condition : conditions_)
        condition->ClearCachedFeatureAndValueStates(constraint, unlessInForce);
}

bool ComplexCondition::IsEqual(IConditionMkII const& other) const {
    if (this == &other) return true;
    if (other.GetDerivedClassEnum() != kComplex) return false;
    auto const& condition = static_cast<ComplexCondition const&>(other);
    // Operands are compared pair by pair, so the same ones in another order make the conditions
    // unequal, as do lists of different length. An absent preference also differs from an explicit
    // CHANGE_LOWEST_PRIORITY.
    return options_ == condition.options_ &&
           std::equal(conditions_.begin(), conditions_.end(), condition.conditions_.begin(),
                      condition.conditions_.end(),
                      [](auto const& left, auto const& right) { return left->IsEqual(*right); });
}

void DisableCondition::Specialize(ConstraintMkII* constraint, FeatureInfos const& features, unsigned& index,
                                  bool isTrigger) {
    FeatureCondition::Specialize(constraint, features, index, isTrigger);
    isTarget_ = !isTrigger;
}

IConditionMkII::ConditionExecutableStateEnum DisableCondition::GetConditionExecutableState() {
    return Feature()->IsSupported() ? kExecutable : kFeatureUnsupported;
}
bool DisableCondition::IsConditionInvalidDueToUnsupportedFeatures() { return !Feature()->IsSupported(); }
bool DisableCondition::AreFeaturesApplicable() const {
    // A trigger needs a feature that applies at present, while a target may disable one that
    // doesn't.
    return Feature()->AreConstraintsAllowed() && (isTarget_ || Feature()->IsApplicable());
}

ConditionStateEnum DisableCondition::EvaluateCondition() const {
    // An empty set asks about the whole feature. The answer is plain true or false, never fixed or
    // clear.
    bool const isDisabled =
        values_.IsEmpty() ? Feature()->IsDisabled() : Feature()->EvaluateDisable(values_, includeOrExclude_);
    return isDisabled ? CONDITION_TRUE : CONDITION_FALSE;
}
IConditionMkII::RectifyConditionResultEnum DisableCondition::AttemptToRectifyCondition(
    ConditionStateEnum desired, ConstraintMkII const* constraint, bool, RectifyConditionEnum,
    RectifyObstacle&) {
    Feature()->ApplyDisable(desired, constraint, values_, includeOrExclude_);
    // Success is reported in every case and the obstacle is left alone, so a conjunction that
    // picks this operand looks no further.
    return kRectified;
}

bool DisableCondition::IsEqual(IConditionMkII const& other) const {
    // The cast below relies on this comparison to turn down conditions of another class.
    if (!FeatureCondition::IsEqual(other)) return false;
    auto const& condition = static_cast<DisableCondition const&>(other);
    return includeOrExclude_ == condition.includeOrExclude_ && values_ == condition.values_;
}

}  // namespace drv
