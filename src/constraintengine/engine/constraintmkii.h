// A constraint at work: a trigger and a target that are bound to settings. A definition makes one for every
// combination of settings that it stands for. The engine owns them; the settings involved know them.
#pragma once

#include "constraintengine/stating/constraintmkiidefinition.h"

inline namespace drv {

class ConstraintMkII {
public:
    // Binds copies of the definition's conditions to the settings, the trigger first.
    ConstraintMkII(ConstraintEngineMkII& engine, ConstraintMkIIDefinition const& definition,
                   FeatureInfos const& features);

    IConditionMkII& GetTriggerCondition() const noexcept { return *trigger_; }
    IConditionMkII& GetTargetCondition() const noexcept { return *target_; }
    ConstraintMkIIOptions const& GetConstraintOptions() const noexcept { return *options_; }
    ObserverPriorityEnum GetPriority() const noexcept { return options_->GetPriority(); }
    FeatureParticipationInConstraintEnum DoesFeatureParticipate(FeatureIdWithContext const& path) const;

private:
    ConstraintEngineMkII& engine_;
    SharedPtr<IConditionMkII> trigger_;
    SharedPtr<IConditionMkII> target_;
    SharedPtr<ConstraintMkIIOptions> options_;
};

}  // namespace drv
