// A constraint at work: a trigger and a target that are bound to settings. A definition makes one for every
// combination of settings that it stands for. The engine owns them; the settings involved know them.
#pragma once

#include "constraintengine/stating/constraintmkiidefinition.h"

namespace drv {

class ConstraintMkII {
public:
    // Binds copies of the definition's conditions to the settings, the trigger first. The only constraint of
    // a definition takes the conditions themselves where nobody else holds them.
    ConstraintMkII(ConstraintEngineMkII& engine, ConstraintMkIIDefinition const& definition,
                   FeatureInfos const& features, bool isOnlyOne = false);

    // Makes the settings agree with the constraint, or releases them when it no longer applies. After an
    // exception of the model it can run again.
    void Run();
    // From the 51st run on nothing happens until the count is reset, so constraints that set each other off
    // come to an end.
    void ResetRunCount() noexcept { runCount_ = 0; }

    IConditionMkII& GetTriggerCondition() const noexcept { return *trigger_; }
    IConditionMkII& GetTargetCondition() const noexcept { return *target_; }
    ConstraintMkIIOptions const& GetConstraintOptions() const noexcept { return options_; }
    void PreventCapabilityRemoval() {
        options_.SetAllowOrPreventCapabilityRemovalEnum(CRE_PREVENT_CAPABILITY_REMOVAL);
    }
    ObserverPriorityEnum GetPriority() const noexcept { return options_.GetPriority(); }
    bool IsPreference() const noexcept {
        return options_.GetConstraintType() == CT_INTERATTRIBUTE_PREFERENCE;
    }
    bool IsDefaultRestriction() const noexcept {
        return options_.GetConstraintType() == CT_INTERATTRIBUTE_DEFAULT_RESTRICTION;
    }
    bool IsRestriction() const noexcept {  // of either kind
        return options_.GetConstraintType() == CT_INTERATTRIBUTE_RESTRICTION || IsDefaultRestriction();
    }
    std::uint32_t GetConstraintNumber() const noexcept { return number_; }  // grows in the order of making

    FeatureParticipationInConstraintEnum DoesFeatureParticipate(FeatureIdWithContext const& path) const;
    bool IsTarget(FeatureInfo const& feature) const noexcept;  // and not in the trigger
    bool IsInForce() const { return IsTrue(trigger_->EvaluateCondition()); }
    bool IsTriggerFixed() const;  // none of its settings can change
    bool IsBroken() const;        // a restriction whose target should follow and doesn't
    bool AreOthersAsTheUserLeftThem(FeatureInfo const& feature) const noexcept;  // no constraint changed them
    void OnTriggerChanged();
    // One of its settings has gone: the others forget the constraint, and it never runs again. What it
    // changed stays until it is told to take that back. Answers which settings had marks of it.
    std::vector<FeatureInfo*> Retire();
    bool IsRetired() const noexcept { return isRetired_; }
    bool HasToReleaseTarget() const noexcept {  // what is synchronised stays as it is
        return holds_ && options_.GetConstraintType() != CT_INTERATTRIBUTE_SYNCHRONIZATION;
    }
    void ReleaseTarget();

private:
    struct Participant {
        FeatureInfo* feature;  // owned by the conditions too
        bool isTarget;
    };
    struct Side;

    void Bind(FeatureInfos const& features);
    bool CanTriggerBeUsed() const;
    bool CanTargetBeUsed() const;
    bool AreFeaturesApplicable() const;
    // These are told whether the constraint held its target before, and answer whether it does now.
    bool Restrict(bool heldBefore);
    bool ResolveConflict(ConditionStateEnum trigger, ConditionStateEnum target);
    bool IsTargetChosen() const;
    bool ChangeOthers() const;  // or the sides themselves; false when there is no way
    Side& Force(Side& trigger, Side& target, bool isTargetFirst) const;
    bool Prefer(bool heldBefore);
    bool Synchronize(bool heldBefore);

    IConditionMkII::RectifyConditionResultEnum Rectify(IConditionMkII& condition, ConditionStateEnum desired,
                                                       bool isRecordOnly, RectifyConditionEnum mode) const;
    void Release() const;

    ConstraintEngineMkII& engine_;
    SharedPtr<IConditionMkII> trigger_;
    SharedPtr<IConditionMkII> target_;
    ConstraintMkIIOptions options_;
    std::uint32_t const number_;
    SmallVector<Participant, 4> participants_;
    bool isTargetStronger_ = false;
    bool holds_ = false;  // it was in force when it last ran, and the target follows it
    bool isRetired_ = false;
    std::uint32_t runCount_ = 0;
    std::uint64_t idleVersion_ = 0;  // of the states with which the latest run found nothing to do
};

}  // namespace drv
