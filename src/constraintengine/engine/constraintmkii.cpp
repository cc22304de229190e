#include "constraintengine/engine/constraintmkii.h"

inline namespace drv {

ConstraintMkII::ConstraintMkII(ConstraintEngineMkII& engine, ConstraintMkIIDefinition const& definition,
                               FeatureInfos const& features)
    : engine_(engine),
      trigger_(definition.GetTriggerCondition()->CloneToPreSpecializeState()),
      target_(definition.GetTargetCondition()->CloneToPreSpecializeState()),
      options_(definition.GetConstraintOptions().Clone()) {
    unsigned index = 0;
    trigger_->Specialize(this, features, index, true);
    target_->Specialize(this, features, index, false);
}

FeatureParticipationInConstraintEnum ConstraintMkII::DoesFeatureParticipate(
    FeatureIdWithContext const& path) const {
    if (trigger_->DoesFeatureParticipate(path)) return FEATURE_IN_TRIGGER;
    return target_->DoesFeatureParticipate(path) ? FEATURE_IN_TARGET : FEATURE_NOT_INVOLVED;
}

}  // namespace drv
