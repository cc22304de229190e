// ComplexCondition holds when all of its operands hold. DisableCondition is the usual target of a
// restriction: it holds when values of a feature, or the whole feature, are disabled.
#pragma once

#include <optional>

#include "constraintengine/conditions/featurecondition.h"

namespace drv {

class ComplexConditionOptions {
public:
    enum ChangePreferenceEnum : std::int32_t {
        CHANGE_LOWEST_PRIORITY,  // default: to make the conjunction false, its weakest operand gives way
        CHANGE_ALL,
    };

    ComplexConditionOptions() = default;
    ComplexConditionOptions(ChangePreferenceEnum value) : changePreference_(value) {}

    ChangePreferenceEnum GetChangePreferenceEnum() const noexcept {
        return changePreference_.value_or(CHANGE_LOWEST_PRIORITY);
    }
    ChangePreferenceEnum const* GetChangePreferencePtr() const noexcept {  // null when absent
        return changePreference_ ? &*changePreference_ : nullptr;
    }

    friend bool operator==(ComplexConditionOptions const&, ComplexConditionOptions const&) = default;
    CKString GetDumpDisplayString(bool withDefault) const;

private:
    std::optional<ChangePreferenceEnum> changePreference_;
};

class ComplexCondition final : public IConditionMkII {
public:
    using Conditions = std::vector<SharedPtr<IConditionMkII>>;

    // The operands of an operand that is a conjunction itself take its place.
    ComplexCondition(SharedPtr<IConditionMkII> const& first, SharedPtr<IConditionMkII> const& second,
                     ComplexConditionOptions const& options);

    Conditions const& GetConditions() const noexcept { return conditions_; }

    bool DoesFeatureParticipate(FeatureIdWithContext const& path) const override;
    bool DoesContextParticipate(FeatureIdWithContext const& path) const override;
    void GetParticipatingFeatureIds(std::vector<FeatureId>& features) const override;
    bool CanCapabilityConstraintIncludeThisCondition(ConstraintEngineMkII& engine) const override;
    void GetRepresentedFeatures(RepresentedFeatures& represented, FeatureInfoLists& lists) const override;
    void Initialize(ConstraintEngineMkII* engine) override;
    // As a target, a conjunction without a preference of its own gets CHANGE_ALL.
    void Specialize(ConstraintMkII* constraint, FeatureInfos const& features, unsigned& index,
                    bool isTrigger) override;
    ConditionExecutableStateEnum GetConditionExecutableState() override;
    bool IsConditionInvalidDueToUnsupportedFeatures() override;
    bool IsConditionInvalidDueToInvolvingOnlyUnsupportedValues() override;
    bool DoesConditionReferenceUnsupportedFeatures() const override;
    bool AreFeaturesApplicable() const override;
    ValueChangeEnum IsValueChanged() const override;
    ConditionStateEnum EvaluateCondition() const override;
    // Never succeeds with CHANGE_ALL.
    RectifyConditionResultEnum AttemptToRectifyCondition(ConditionStateEnum desired,
                                                         ConstraintMkII const* constraint, bool isRecordOnly,
                                                         RectifyConditionEnum mode,
                                                         RectifyObstacle& obstacle) override;
    FeaturePriority GetLowestNaturalPriority() const override;
    FeaturePriority GetLowestPriority() const override;
    void ClearCachedFeatureAndValueStates(ConstraintMkII const* constraint, bool unlessInForce) override;
    SharedPtr<IConditionMkII> Clone() const override { return MakeShared<ComplexCondition>(*this); }
    SharedPtr<IConditionMkII> CloneToPreSpecializeState() const override;
    bool IsEqual(IConditionMkII const& other) const override;

private:
    void AddOperand(SharedPtr<IConditionMkII> const& condition);
    // The operand that gives way first, and its priority. Null when there is none.
    IConditionMkII* FindWeakest(FeaturePriority& priority) const;

    Conditions conditions_;
    ComplexConditionOptions options_;
};

class DisableCondition final : public FeatureCondition {
public:
    // The set names the values to disable, or with SET_EXCLUDE those to keep. Empty, it means the whole
    // feature.
    DisableCondition(ConstrainableFeature const& feature, tagSetIncludeOrExcludeEnum includeOrExclude,
                     ValSet const& values)
        : FeatureCondition(feature, kDisable), includeOrExclude_(includeOrExclude), values_(values) {}

    tagSetIncludeOrExcludeEnum GetIncludeOrExcludeEnum() const noexcept { return includeOrExclude_; }
    ValSet const& GetValSet() const noexcept { return values_; }

    bool CanCapabilityConstraintIncludeThisCondition(ConstraintEngineMkII&) const override { return false; }
    void Specialize(ConstraintMkII* constraint, FeatureInfos const& features, unsigned& index,
                    bool isTrigger) override;
    ConditionExecutableStateEnum GetConditionExecutableState() override;
    bool IsConditionInvalidDueToUnsupportedFeatures() override;
    bool IsConditionInvalidDueToInvolvingOnlyUnsupportedValues() override { return false; }
    bool AreFeaturesApplicable() const override;
    ConditionStateEnum EvaluateCondition() const override;
    RectifyConditionResultEnum AttemptToRectifyCondition(ConditionStateEnum desired,
                                                         ConstraintMkII const* constraint, bool isRecordOnly,
                                                         RectifyConditionEnum mode,
                                                         RectifyObstacle& obstacle) override;
    SharedPtr<IConditionMkII> Clone() const override { return MakeShared<DisableCondition>(*this); }
    SharedPtr<IConditionMkII> CloneToPreSpecializeState() const override { return CloneUnbound(*this); }
    bool IsEqual(IConditionMkII const& other) const override;

private:
    tagSetIncludeOrExcludeEnum includeOrExclude_;
    ValSet values_;
    bool isTarget_ = false;
};

}  // namespace drv
