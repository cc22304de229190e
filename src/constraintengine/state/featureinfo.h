// The engine's view of one setting: what the model answers about it, which constraints involve it, what they
// wish of it, and how strongly it holds on to its value. There is one for each setting that takes part in
// constraints; the engine's host keeps them, conditions and constraints share them.
#pragma once

#include "constraintengine/conditions/conditionoptions.h"
#include "constraintengine/constraintids.h"
#include "constraintengine/contexts/valset.h"
#include "constraintengine/state/featurepriority.h"
#include "datamodel/datamodeldll/settingidwithcontext.h"

inline namespace drv {

class ConstraintMkII;

// What a condition asks of a setting: that the comparison with a test comes out as desired.
struct RectifyRequest {
    ConditionStateEnum desired;
    tagComparisonEnum comparison;
    ConditionOptions const& options;
    ConstraintMkII const* constraint;
    bool isRecordOnly = false;      // only note what the constraint wishes; the value stays
    bool isForced = false;          // change the value even where other constraints are in the way
    bool isCapabilityPath = false;  // remember the constraint among those that are released together
};

class FeatureInfo {
public:
    enum KindEnum : std::int32_t {
        kBoolean,
        kContext,  // a collection or a list of collections: only whether it is specified can be tested
        kDimension,
        kInteger,
        kOption,
        kMultiOption,
        kString,
        kBytes,
        kDateTime,
    };
    enum CompareResultEnum : std::int32_t {
        kNo,
        kYes,
        kYesAndFixed,
        kNoAndFixed,
        kYesThroughJobLevel,  // the setting of a special page has no value, and the job's fits
    };
    using Value = SharedPtr<AttributeValue const>;

    virtual ~FeatureInfo() = default;

    virtual KindEnum GetKind() const noexcept = 0;
    virtual FeatureIdWithContext const& GetFeatureIdWithContext() const noexcept = 0;

    virtual bool AreConstraintsAllowed() = 0;
    virtual bool IsSupported() = 0;
    virtual bool IsRequired() = 0;  // it can't be without a value
    virtual bool IsApplicable() = 0;
    virtual bool IsValueChanged() const noexcept = 0;  // since the engine last reset the mark
    virtual Value GetCurrentValue() = 0;               // null when there is none
    virtual FeaturePriority const& GetNaturalPriority() = 0;
    virtual FeaturePriority const& GetAssignedPriority() = 0;

    virtual void AddParticipatingConstraint(ConstraintMkII* constraint) = 0;

    virtual CompareResultEnum CompareValue(tagComparisonEnum comparison, AttributeValue const& test,
                                           ConditionOptions const& options) = 0;
    // Changes the value, and notes the constraint's wish. False when that breaks other constraints and isn't
    // forced: `blocking` is then the priority of what is in the way.
    virtual bool RectifyValue(RectifyRequest const& request, Value const& test,
                              FeaturePriority& blocking) = 0;
    virtual bool IsValueAllowed(AttributeValue const& value) = 0;
    // Takes values out of the capabilities, or puts them back, so that the comparison holds for all that
    // remain.
    virtual void ApplyCapabilityRemoval(tagComparisonEnum comparison, AttributeValue const& test,
                                        ConditionOptions const& options,
                                        ConstraintMkII const* constraint) = 0;

    // The same for tests with several values. Only option settings answer them. One with a single option
    // holds EQUAL_TO when its value is in the set, and NOT_EQUAL_TO when it isn't; one with several compares
    // sets.
    virtual CompareResultEnum CompareValueSet(tagComparisonEnum, ValSet const&, ConditionOptions const&) {
        return kYes;
    }
    virtual bool RectifyValueSet(RectifyRequest const&, ValSet const&, FeaturePriority&) { return true; }
    virtual void ApplyCapabilityRemovalForSet(tagComparisonEnum, ValSet const&, ConditionOptions const&,
                                              ConstraintMkII const*) {}
    // Values made at run time count as supported where the setting accepts such values.
    virtual bool IsAnyValueSupported(ValSet const&) { return false; }
    virtual bool AreAllValuesSupported(ValSet const&) { return false; }
    virtual bool DoesSetCoverFeature(ValSet const&) { return false; }  // the setting has no value outside it

    // Disabling: of the values in the set, or of all others; or, with an empty set, of the whole setting.
    virtual bool IsDisabled() const noexcept = 0;
    virtual bool EvaluateDisable(ValSet const& values, tagSetIncludeOrExcludeEnum includeOrExclude) = 0;
    virtual void ApplyDisable(ConditionStateEnum desired, ConstraintMkII const* constraint,
                              ValSet const& values, tagSetIncludeOrExcludeEnum includeOrExclude) = 0;

    // Forgets what was noted for the constraint. With `unlessInForce` it stays while the constraint's trigger
    // holds.
    virtual void RemoveConstraintMarks(ConstraintMkII const* constraint, bool unlessInForce) = 0;
};

}  // namespace drv
