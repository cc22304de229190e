/*
 * Keeps one constraint: when its trigger condition holds, its target condition shall hold too.
 * Binding ties both conditions to their settings, and the settings know the constraint until
 * Retire makes them forget it. Run hands over to Restrict, Prefer or Synchronize by the kind of
 * constraint and keeps their answer in holds_, from which the next run learns whether there is
 * something to take back. A restriction that meets a false target weighs the priorities of both
 * sides: it asks one to change, then looks for other settings to change with it, and forces a side
 * last.
 */
#include "constraintengine/engine/constraintmkii.h"

#include <atomic>

#include "base/executioncontext.h"
#include "constraintengine/engine/conflictsearch.h"
#include "constraintengine/engine/constraintengine.h"

namespace drv {

namespace {

// The run that raises the count to 51 returns at once, so constraints that keep undoing each
// other's changes come to rest.
constexpr std::uint32_t kMostRuns = 50;

std::atomic<std::uint32_t> s_constraintNumber;  // there is a model on each of several threads

// Specialize ties a condition to the settings of one constraint, so a definition's condition is
// taken as it is only if no other constraint needs it and nobody else holds it. Complex conditions
// are cloned even then.
SharedPtr<IConditionMkII> GetPattern(Condition const& condition, bool canTake) {
    bool const isShared =
        !condition.Get().IsUnshared() || condition->GetDerivedClassEnum() == IConditionMkII::kComplex;
    return canTake && !isShared ? condition.Get() : condition->CloneToPreSpecializeState();
}

}  // namespace

ConstraintMkII::ConstraintMkII(ConstraintEngineMkII& engine, ConstraintMkIIDefinition const& definition,
                               FeatureInfos const& features, bool isOnlyOne)
    : engine_(engine),
      trigger_(GetPattern(definition.GetTriggerCondition(), isOnlyOne)),
      target_(GetPattern(definition.GetTargetCondition(), isOnlyOne)),
      options_(definition.GetConstraintOptions()),
      number_(s_constraintNumber++) {
    // Nothing counts as a target until Bind has asked the trigger, which can answer only once it
    // is specialized.
    for (auto const& feature : features) participants_.push_back({feature.Get(), false});
    try {
        Bind(features);
    } catch (...) {
        // No destructor runs for an object whose constructor throws, so without this the settings
        // would keep a pointer to a constraint that is gone.
        Retire();  // the settings may know it already
        throw;
    }
}

void ConstraintMkII::Bind(FeatureInfos const& features) {
    unsigned index = 0;
    trigger_->Specialize(this, features, index, true);
    // This has to stand between the two calls of Specialize, while index still marks the first
    // setting after the trigger's. If the trigger takes two settings, the loop starts at 2. A
    // setting that occurs on both sides counts as one of the trigger.
    for (unsigned i = index; i < participants_.size(); ++i)
        participants_[i].isTarget = !trigger_->DoesFeatureParticipate(features[i]->GetFeatureIdWithContext());
    target_->Specialize(this, features, index, false);

    // A restriction with a naturally stronger target works backwards only: Restrict still turns
    // the trigger off when the target is false and fixed, but then stops before it would touch the
    // target. IsBroken never reports such a restriction.
    isTargetStronger_ = IsRestriction() && target_->GetDerivedClassEnum() != IConditionMkII::kDisable &&
                        target_->HigherNaturalPriorityThan(*trigger_) &&
                        !trigger_->IsConditionInvalidDueToUnsupportedFeatures() &&
                        !target_->IsConditionInvalidDueToUnsupportedFeatures();
}

FeatureParticipationInConstraintEnum ConstraintMkII::DoesFeatureParticipate(
    FeatureIdWithContext const& path) const {
    if (trigger_->DoesFeatureParticipate(path)) return FEATURE_IN_TRIGGER;
    return target_->DoesFeatureParticipate(path) ? FEATURE_IN_TARGET : FEATURE_NOT_INVOLVED;
}
bool ConstraintMkII::IsTarget(FeatureInfo const& feature) const noexcept {
    for (Participant const& participant : participants_)
        if (participant.feature == &feature) return participant.isTarget;
    return false;
}

bool ConstraintMkII::AreOthersAsTheUserLeftThem(FeatureInfo const& feature) const noexcept {
    return std::none_of(participants_.begin(), participants_.end(), [&](Participant const& participant) {
        return participant.feature != &feature && participant.feature->GetPreviousValue();
    });
}

// holds_ stays true here although the trigger has let go, so that the next Run still sees that
// there is a value to release.
void ConstraintMkII::OnTriggerChanged() {
    if (holds_ && !IsInForce()) target_->ClearCachedFeatureAndValueStates(this, false);
}

// Answers the settings for which ForgetConstraint returned true, for the caller to deal with. The
// constructor ignores them.
std::vector<FeatureInfo*> ConstraintMkII::Retire() {
    isRetired_ = true;
    std::vector<FeatureInfo*> marked;
    for (Participant const& participant : participants_)
        if (participant.feature->ForgetConstraint(this)) marked.push_back(participant.feature);
    return marked;
}
void ConstraintMkII::ReleaseTarget() {
    MassSet massSet(engine_.GetHost());
    Release();
    massSet.Close();
}

void ConstraintMkII::Run() {
    // The engine is told at the first run of a count, before either of the early returns below can
    // be taken.
    if (runCount_ == 0) engine_.NoteRun(*this);
    std::uint64_t const version = engine_.GetStateVersion();
    // The count goes up first, so runs that are skipped as idle count as well.
    if (++runCount_ > kMostRuns || idleVersion_ == version) return;
    ExecutionContextLifetime const context({31555, "ConstraintMkII::Run"});
    bool const heldAtFirst = holds_;
    MassSet massSet(engine_.GetHost());
    // A trigger that can't be used takes back what was held. If just the target can't be used,
    // neither branch is taken and holds_ stays as it was.
    if (!CanTriggerBeUsed()) {
        if (holds_) Release();
        holds_ = false;
    } else if (CanTargetBeUsed()) {
        // Should the model fail now, the next run takes back what this one has done.
        bool const heldBefore = std::exchange(holds_, true);
        switch (options_.GetConstraintType()) {
            case CT_INTERATTRIBUTE_RESTRICTION:
            case CT_INTERATTRIBUTE_DEFAULT_RESTRICTION:
                holds_ = Restrict(heldBefore);
                break;
            case CT_INTERATTRIBUTE_PREFERENCE:
                holds_ = Prefer(heldBefore);
                break;
            case CT_INTERATTRIBUTE_SYNCHRONIZATION:
                holds_ = Synchronize(heldBefore);
                break;
        }
    }
    // A restriction that began and ended at state version 7 has nothing to do until the version is
    // 8. The other kinds are left out: they also ask which values count as changed, which Restrict
    // doesn't.
    if (IsRestriction() && holds_ == heldAtFirst && engine_.GetStateVersion() == version)
        idleVersion_ = version;
    massSet.Close();
}

bool ConstraintMkII::CanTriggerBeUsed() const {
    auto const trigger = trigger_->GetConditionExecutableState();
    return trigger != IConditionMkII::kFeatureUnsupported &&
           trigger != IConditionMkII::kOnlyUnsupportedValues;
}
bool ConstraintMkII::CanTargetBeUsed() const {
    auto const target = target_->GetConditionExecutableState();
    // Values that the setting doesn't support are forced on it only by settings that can't change.
    return target == IConditionMkII::kOnlyUnsupportedValues ? IsTriggerFixed()
                                                            : target != IConditionMkII::kFeatureUnsupported;
}
bool ConstraintMkII::IsTriggerFixed() const {
    FeaturePriority const priority = trigger_->GetLowestPriority();
    // An empty priority counts as not fixed, and has to be ruled out before its first element is
    // read.
    return !priority.IsEmpty() && priority[0] == 0;
}

bool ConstraintMkII::AreFeaturesApplicable() const {
    return target_->AreFeaturesApplicable() && trigger_->AreFeaturesApplicable();
}

// Drops the obstacle, so this serves where nobody needs to know what kept a condition from
// changing. ResolveConflict does need it and goes through Side::Attempt.
IConditionMkII::RectifyConditionResultEnum ConstraintMkII::Rectify(IConditionMkII& condition,
                                                                   ConditionStateEnum desired,
                                                                   bool isRecordOnly,
                                                                   RectifyConditionEnum mode) const {
    RectifyObstacle obstacle;
    return condition.AttemptToRectifyCondition(desired, this, isRecordOnly, mode, obstacle);
}
void ConstraintMkII::Release() const { Rectify(*target_, CONDITION_CLEAR, false, RECTIFY_ATTEMPT); }

bool ConstraintMkII::Restrict(bool heldBefore) {
    if (!AreFeaturesApplicable()) {
        if (heldBefore) Release();
        return false;
    }
    ConditionStateEnum const trigger = trigger_->EvaluateCondition();
    if (trigger == CONDITION_FALSE_AND_FIXED) {
        // Its value stays, but nothing may stay disabled for a trigger that can't hold.
        if (heldBefore) target_->ClearCachedFeatureAndValueStates(this, false);
        return false;
    }
    ConditionStateEnum const target = target_->EvaluateCondition();
    // Stands before the test of isTargetStronger_, since this is the one thing that such a
    // restriction still does. With a true trigger and a target that is false and fixed, the
    // trigger is forced to false; if it is false already, that is merely recorded.
    if (target == CONDITION_FALSE_AND_FIXED && trigger != CONDITION_TRUE_AND_FIXED &&
        trigger != CONDITION_CLEAR) {
        Rectify(*trigger_, CONDITION_FALSE_AND_FIXED, trigger == CONDITION_FALSE, RECTIFY_FORCE);
        return heldBefore;
    }
    if (isTargetStronger_) return false;

    switch (trigger) {
        case CONDITION_FALSE:
            if (heldBefore) Release();
            return false;
        case CONDITION_TRUE:
        case CONDITION_TRUE_THROUGH_JOB_LEVEL:
            return ResolveConflict(trigger, target);
        case CONDITION_TRUE_AND_FIXED:
            // Passed on as merely true, so that even a fixed trigger can't make a default
            // restriction override a target that was chosen.
            if (IsDefaultRestriction()) return ResolveConflict(CONDITION_TRUE, target);
            if (target != CONDITION_TRUE_AND_FIXED)
                Rectify(*target_, trigger, target != CONDITION_FALSE, RECTIFY_FORCE);
            return true;
        default:
            return heldBefore;
    }
}

bool ConstraintMkII::IsBroken() const {
    return options_.GetConstraintType() == CT_INTERATTRIBUTE_RESTRICTION && !isTargetStronger_ &&
           target_->GetDerivedClassEnum() != IConditionMkII::kDisable && CanTriggerBeUsed() &&
           CanTargetBeUsed() && AreFeaturesApplicable() && IsInForce() &&
           !IsTrue(target_->EvaluateCondition());
}

// The search is complete before the first setting takes its value. False means that no way was
// found and nothing has been changed, which sends ResolveConflict on to force.
bool ConstraintMkII::ChangeOthers() const {
    auto const changes = ConflictSearch(engine_, *this).Find();
    for (auto const& change : changes) change.feature->Take(change.value, *this);
    return !changes.empty();
}

// One side of a conflict with the state it should reach. Attempt notes what stood in the way, and
// Force then presses just that part, or the whole condition when no part was noted.
struct ConstraintMkII::Side {
    IConditionMkII& condition;
    ConditionStateEnum desired;
    RectifyObstacle obstacle = {};

    bool Attempt(ConstraintMkII const& constraint) {
        return condition.AttemptToRectifyCondition(desired, &constraint, false, RECTIFY_ATTEMPT, obstacle) ==
               IConditionMkII::kRectified;
    }
    bool Force(ConstraintMkII const& constraint) {
        IConditionMkII& part = obstacle.condition ? *obstacle.condition : condition;
        return constraint.Rectify(part, desired, false, RECTIFY_FORCE) == IConditionMkII::kRectified;
    }
};

// If what keeps the one side isn't weaker than the other side, that one is asked; if both are kept, the one
// that is kept by less is forced. A side that has no value to take leaves it to the other one. Answers which
// one has changed.
ConstraintMkII::Side& ConstraintMkII::Force(Side& trigger, Side& target, bool isTargetFirst) const {
    Side* changed = isTargetFirst ? &target : &trigger;
    Side& other = isTargetFirst ? trigger : target;
    FeaturePriority const& keeper = changed->obstacle.priority;
    if (!keeper.IsEmpty() && !other.condition.GetLowestPriority().HigherThan(keeper)) {
        if (other.Attempt(*this)) return other;
        // Both attempts have failed by now, so both obstacles are known. When they are equally
        // strong, the trigger is the one that is forced.
        changed = trigger.obstacle.priority.HigherThan(target.obstacle.priority) ? &target : &trigger;
    }
    if (changed->Force(*this)) return *changed;
    Side& last = changed == &target ? trigger : target;
    // If neither side can be forced, the answer is the target, and ResolveConflict then reports
    // the constraint as holding.
    return last.Force(*this) ? last : target;
}

// The trigger holds. If the target doesn't, one of them must give way: first the weaker one is asked, or the
// target when they are equal. If something keeps it from changing, others are changed with it. Where no such
// way is found, it comes to force.
bool ConstraintMkII::ResolveConflict(ConditionStateEnum triggerState, ConditionStateEnum targetState) {
    if (targetState != CONDITION_FALSE) {
        Rectify(*target_, triggerState, true, RECTIFY_ATTEMPT);
        return true;
    }
    // A target that disables something has no say by priority and is always asked first.
    bool const isTargetFirst =
        target_->GetDerivedClassEnum() == IConditionMkII::kDisable || !target_->HigherPriorityThan(*trigger_);
    if (IsDefaultRestriction()) {
        // A default restriction never touches the trigger or other settings. Against a stronger or
        // chosen target it is only recorded, yet it counts as holding.
        Rectify(*target_, CONDITION_TRUE, !isTargetFirst || IsTargetChosen(), RECTIFY_ATTEMPT);
        return true;
    }

    Side trigger{*trigger_, CONDITION_FALSE};
    Side target{*target_, CONDITION_TRUE};
    Side* changed = isTargetFirst ? &target : &trigger;
    if (!changed->Attempt(*this)) {
        if (ChangeOthers()) {
            // The search may have turned the trigger off instead of mending the target, so the
            // trigger is asked again. If it still holds, the target was changed by others' hands
            // and this constraint has yet to be recorded on it.
            changed = IsInForce() ? &target : &trigger;
            if (changed == &target) Rectify(*target_, triggerState, true, RECTIFY_ATTEMPT);
        } else {
            changed = &Force(trigger, target, isTargetFirst);
        }
    }
    if (changed == &target) return true;
    // The trigger gave way, so nothing may stay marked in the target on behalf of a constraint
    // that no longer holds.
    target_->ClearCachedFeatureAndValueStates(this, false);
    return false;
}

// What an undo brings back stood together before. What a start or a reset brings, nobody has chosen, nor what
// another constraint has made of a choice. From the second run on that counts as chosen, or they take turns.
bool ConstraintMkII::IsTargetChosen() const {
    IConstraintEngineMkIIHost const& host = engine_.GetHost();
    // Run raises the count before it comes here, so the first run sees 1 and asks for a priority
    // above kGaveWay; from 2 on the bar is kNoHold, during a reset too.
    auto const notChosen = runCount_ > 1 ? FeatureInfo::kNoHold : FeatureInfo::kGaveWay;
    return host.IsUndo() ||
           ((runCount_ > 1 || !host.IsReset()) &&
            target_->GetLowestPriority().HigherThan(FeatureInfo::GetPriorityAbove(notChosen)));
}

bool ConstraintMkII::Prefer(bool heldBefore) {
    // Lives until the method returns, so it also covers the release of an earlier preference.
    auto const deferral = engine_.GetHost().DeferCurrentSettingsNotifications();
    if (!AreFeaturesApplicable()) {
        if (heldBefore) Release();
        return false;
    }
    // The user's own choice stays, and so does the target when nothing in the trigger has changed.
    bool const isTargetKept = engine_.GetHost().IsUndo() ||
                              trigger_->IsValueChanged() == IConditionMkII::kUnchanged ||
                              target_->IsValueChanged() == IConditionMkII::kChanged;
    ConditionStateEnum const trigger = trigger_->EvaluateCondition();
    ConditionStateEnum const target = target_->EvaluateCondition();
    if (trigger == CONDITION_TRUE || trigger == CONDITION_TRUE_AND_FIXED) {
        Rectify(*target_, trigger, isTargetKept || target != CONDITION_FALSE, RECTIFY_ATTEMPT);
        return true;
    }
    // If the target is kept, its value stays although the answer is false. Later runs then find
    // heldBefore false and won't release it either.
    if (!isTargetKept && heldBefore) Release();
    return false;
}

bool ConstraintMkII::Synchronize(bool heldBefore) {
    if (!AreFeaturesApplicable() || (trigger_->IsValueChanged() == IConditionMkII::kUnchanged &&
                                     target_->IsValueChanged() == IConditionMkII::kUnchanged))
        return heldBefore;
    ConditionStateEnum const trigger = trigger_->EvaluateCondition();
    // A trigger that lets go releases nothing here: the target keeps the value it was given.
    // CONDITION_TRUE_THROUGH_JOB_LEVEL isn't enough, as in Prefer but unlike in Restrict.
    if (trigger != CONDITION_TRUE && trigger != CONDITION_TRUE_AND_FIXED) return false;
    if (target_->EvaluateCondition() == CONDITION_FALSE) Rectify(*target_, trigger, false, RECTIFY_FORCE);
    return true;
}

}  // namespace drv
