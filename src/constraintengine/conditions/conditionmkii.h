// One side of a constraint: the trigger that sets it off, or the target that it wants to hold.
//
// A condition is first stated as a pattern that names features and places. For every combination of settings
// that the features stand for, the engine makes a ConstraintMkII with copies of the two patterns, and binds
// the copies to the states of these settings. From then on it asks them whether they can be used, whether
// they hold, and to change settings so that they do.
#pragma once

#include <vector>

#include "constraintengine/constraintids.h"
#include "constraintengine/contexts/constrainablefeature.h"
#include "constraintengine/state/featurepriority.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"

namespace drv {

class Condition;
class ConstraintEngineMkII;
class ConstraintMkII;
class IConditionMkII;

using FeatureInfoLists = SmallVector<FeatureInfos const*, 4>;

// What kept a condition from being put right.
struct RectifyObstacle {
    FeaturePriority priority;             // the strongest of what is in the way; empty when nothing is
    IConditionMkII* condition = nullptr;  // the part of a conjunction that refused; null for the whole
};

class IConditionMkII {
public:
    enum DerivedClassEnum : std::int32_t {
        kSingleValue = 10,
        kMultiValue,
        kFeatureRelation,
        kComplex,
        kDisable,
        kMediaSizeRange,
        kMediaSizeType,
        kTrayType,
        kCalculated,
    };
    enum ConditionEvaluationOverrideEnum : std::int32_t {
        kNoOverride = 40,
        kEvaluateAsTrue = 41,
        kEvaluateAsFalse = 42,
    };
    enum ConditionExecutableStateEnum : std::int32_t {
        kExecutable = 60,
        kFixedAsFeatureUnsupported = 61,  // executable, with a result that its options fix
        kFixedAsValuesUnsupported = 62,
        kFeatureUnsupported = 63,  // not executable
        kOnlyUnsupportedValues = 64,
    };
    enum ValueChangeEnum : std::int32_t { kUnchanged = 50, kPartlyChanged = 51, kChanged = 52 };
    enum RectifyConditionResultEnum : std::int32_t { kRectified = 20, kNotRectified = 21 };

    virtual ~IConditionMkII() = default;

    // The pattern. `path` names a setting in the first, a collection that holds settings in the second.
    virtual bool DoesFeatureParticipate(FeatureIdWithContext const& path) const = 0;
    virtual bool DoesContextParticipate(FeatureIdWithContext const& path) const = 0;
    virtual void GetParticipatingFeatureIds(std::vector<FeatureId>& features) const = 0;
    virtual bool CanCapabilityConstraintIncludeThisCondition(ConstraintEngineMkII& engine) const = 0;
    // Appends one list for each feature that is tested, in the order in which Specialize takes them.
    virtual void GetRepresentedFeatures(RepresentedFeatures& represented, FeatureInfoLists& lists) const = 0;

    virtual void Initialize(ConstraintEngineMkII* engine) { engine_ = engine; }
    // Takes its settings from `features`, starting at `index`, which then stands behind them.
    virtual void Specialize(ConstraintMkII* constraint, FeatureInfos const& features, unsigned& index,
                            bool isTrigger) = 0;

    // What follows needs a bound condition. The first three decide whether options fix the result: ask one of
    // them before EvaluateCondition.
    virtual ConditionExecutableStateEnum GetConditionExecutableState() = 0;
    virtual bool IsConditionInvalidDueToUnsupportedFeatures() = 0;
    virtual bool IsConditionInvalidDueToInvolvingOnlyUnsupportedValues() = 0;
    virtual bool DoesConditionReferenceUnsupportedFeatures() const = 0;
    virtual bool AreFeaturesApplicable() const = 0;
    virtual ValueChangeEnum IsValueChanged() const = 0;  // since the engine last reset the marks of changes
    virtual ConditionStateEnum EvaluateCondition() const = 0;
    // Changes settings so that the condition reaches the desired state. With `isRecordOnly` the settings keep
    // their values and only note what the constraint wishes.
    virtual RectifyConditionResultEnum AttemptToRectifyCondition(ConditionStateEnum desired,
                                                                 ConstraintMkII const* constraint,
                                                                 bool isRecordOnly, RectifyConditionEnum mode,
                                                                 RectifyObstacle& obstacle) = 0;
    virtual FeaturePriority GetLowestNaturalPriority() const = 0;
    virtual FeaturePriority GetLowestPriority() const = 0;  // as the user's latest changes have marked it
    // The settings forget what they noted for the constraint. With `unlessInForce` they keep it while the
    // constraint's trigger holds.
    virtual void ClearCachedFeatureAndValueStates(ConstraintMkII const* constraint, bool unlessInForce) = 0;

    virtual SharedPtr<IConditionMkII> Clone() const = 0;                      // bound to the same settings
    virtual SharedPtr<IConditionMkII> CloneToPreSpecializeState() const = 0;  // the pattern alone
    virtual bool IsEqual(IConditionMkII const& other) const = 0;
    void Dump(bool, std::uint64_t) const {}

    DerivedClassEnum GetDerivedClassEnum() const noexcept { return kind_; }
    ConstraintEngineMkII* GetConstraintEngineMkII() const noexcept { return engine_; }
    ConditionEvaluationOverrideEnum GetConditionEvaluationOverrideEnum() const noexcept { return override_; }

    bool HigherNaturalPriorityThan(IConditionMkII const& other) const {
        return GetLowestNaturalPriority().HigherThan(other.GetLowestNaturalPriority());
    }
    bool HigherPriorityThan(IConditionMkII const& other) const {
        return GetLowestPriority().HigherThan(other.GetLowestPriority());
    }
    Condition operator|(Condition const& other) const;  // both hold

protected:
    explicit IConditionMkII(DerivedClassEnum kind) noexcept : kind_(kind) {}
    IConditionMkII(IConditionMkII const& other) noexcept : kind_(other.kind_), engine_(other.engine_) {}
    IConditionMkII& operator=(IConditionMkII const&) = delete;

    void SetOverride(ConditionEvaluationOverrideEnum value) noexcept { override_ = value; }

private:
    DerivedClassEnum kind_;
    ConditionEvaluationOverrideEnum override_ = kNoOverride;
    ConstraintEngineMkII* engine_ = nullptr;  // not owned
};

}  // namespace drv
