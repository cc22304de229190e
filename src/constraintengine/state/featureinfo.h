// The engine's view of one setting: what the model answers about it, which constraints involve it, what they
// wish of it, and how strongly it holds on to its value. There is one for each setting that takes part in
// constraints; the engine's host keeps them, conditions and constraints share them.
#pragma once

#include <optional>

#include "constraintengine/state/featurepriority.h"
#include "constraintengine/state/valuetest.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"

namespace drv {

class ConstraintEngineMkII;
class IConstraintEngineMkIIHost;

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
        kNo = 0,
        kYes = 1,
        kYesAndFixed = 2,
        kYesThroughJobLevel = 4,  // the setting of a special page has no value, and the job's fits
    };
    // What makes it hold on to its value in this burst of changes, the strongest first.
    enum HoldEnum : std::uint32_t {
        kChosen = 1,  // the user has just chosen it
        kGaveWay,     // it was the trigger of a constraint whose target was stronger
        kNoHold,
    };
    using Value = SharedPtr<AttributeValue const>;

    // Null for settings that have no state: unknown ones, and those that hold page sizes or resolutions.
    static std::unique_ptr<FeatureInfo> Create(FeatureIdWithContext const& path,
                                               ConstraintEngineMkII& engine);
    virtual ~FeatureInfo() = default;
    FeatureInfo(FeatureInfo const&) = delete;
    FeatureInfo& operator=(FeatureInfo const&) = delete;

    KindEnum GetKind() const noexcept { return kind_; }
    FeatureIdWithContext const& GetFeatureIdWithContext() const noexcept { return path_; }

    // What the model says about the setting. The items of a list share the answers for item 0.
    bool AreConstraintsAllowed();
    bool IsSupported();
    bool IsRequired();  // it can't be without a value
    bool IsUserDefinable();
    bool IsStateOnly();
    bool IsFixed();
    bool IsListMember() const;  // or a collection that can be missing
    bool IsApplicable() const;  // the special page or the list item that it stands in exists

    // Settings that this one depends on: the same in item 0 of its list (itself when there is no list), the
    // collection around it, and the job's, whose value counts while a special page has none. The last two may
    // be null.
    FeatureInfo& GetRepresentative() noexcept { return representative_ ? *representative_ : *this; }
    FeatureInfo* GetParent() const noexcept { return parent_; }
    FeatureInfo* GetJobLevelCounterpart() const {
        return jobLevelCounterpart_ && jobLevelCounterpart_->IsSupported() ? jobLevelCounterpart_ : nullptr;
    }

    // Its values; null when there is none. The previous one is what it had before constraints changed it.
    Value const& GetCurrentValue();
    Value const& GetPreviousValue() const noexcept { return previousValue_; }
    Value GetDefaultValue() const;
    Value GetSupplementalDefaultValue() const;
    virtual Value GetJobLevelDefaultValue() const;  // for special pages, which have none of their own
    bool IsCurrentSpecified();
    bool IsValueChanged() const noexcept { return isValueChanged_; }  // since the last read-only pass
    virtual bool IsValueAllowed(AttributeValue const& value);         // whatever constraints say
    // Whether it has a value with which the test holds.
    virtual bool AreValuesAcceptable(tagComparisonEnum comparison, AttributeValue const& test);
    virtual CompareResultEnum CompareValue(tagComparisonEnum comparison, AttributeValue const& test,
                                           ConditionOptions const& options) {
        return Compare({comparison, test, options});
    }
    // Changes the value, and notes the constraint's wish. False when that breaks other constraints and isn't
    // forced: `blocking` is then the priority of what is in the way.
    virtual bool RectifyValue(RectifyRequest const& request, Value const& test, FeaturePriority& blocking) {
        return Rectify(request, {request.comparison, *test, request.options}, blocking);
    }
    // Takes the setting out of the capabilities when it must never have a value, and makes it required when
    // it must always have one.
    virtual void ApplyCapabilityRemoval(tagComparisonEnum comparison, AttributeValue const& test,
                                        ConditionOptions const& options, ConstraintMkII const* constraint) {
        RemoveCapabilities({comparison, test, options}, *constraint);
    }

    // Takes a value for a constraint, whatever others say.
    void Take(Value value, ConstraintMkII const& constraint, bool isCapabilityPath = false);
    // For a scope, constraints see another value. The model hears nothing of it.
    class Trial {
    public:
        Trial(FeatureInfo& feature, Value const& value)
            : feature_(feature), before_(feature.GetCurrentValue()) {
            feature.currentValue_ = value;
        }
        ~Trial() { feature_.currentValue_ = std::move(before_); }
        Trial(Trial const&) = delete;
        Trial& operator=(Trial const&) = delete;

    private:
        FeatureInfo& feature_;
        Value before_;
    };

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
    bool IsDisabled() const noexcept { return !disablingConstraints_.empty(); }
    virtual bool EvaluateDisable(ValSet const&, tagSetIncludeOrExcludeEnum) { return true; }
    virtual void ApplyDisable(ConditionStateEnum desired, ConstraintMkII const* constraint,
                              ValSet const& values, tagSetIncludeOrExcludeEnum includeOrExclude);

    // How strongly it holds on to its value. Settings that come early in the engine's order are strong, fixed
    // ones are the strongest. The assigned priority is higher while something makes it hold on.
    FeaturePriority const& GetNaturalPriority();
    FeaturePriority const& GetAssignedPriority();
    // The same against one value. A list takes one like a setting that nobody has chosen if that undoes
    // nothing of what the user has just added and removed.
    FeaturePriority GetPriorityAgainst(AttributeValue const& value);
    // Whether a list that takes the value keeps what was added and removed since it was `before`.
    virtual bool KeepsChange(AttributeValue const& /*value*/, AttributeValue const* /*before*/) {
        return false;
    }
    // Just above those of all settings that hold on as much as this or less.
    static FeaturePriority GetPriorityAbove(HoldEnum hold) { return {1, hold}; }

    // Constraints that involve the setting, in the order of their making, and what they do to it.
    void AddParticipatingConstraint(ConstraintMkII* constraint);
    std::vector<ConstraintMkII*> const& GetParticipatingConstraints() const noexcept { return constraints_; }
    std::vector<ConstraintMkII const*> const& GetDisablingConstraints() const noexcept {
        return disablingConstraints_;
    }
    // Those that rule out the value: restrictions first, then default restrictions.
    std::vector<ConstraintMkII const*> GetConstraintsAgainst(AttributeValue const& value);
    // Forgets what was noted for the constraint. With `unlessInForce` it stays while the constraint's trigger
    // holds.
    void RemoveConstraintMarks(ConstraintMkII const* constraint, bool unlessInForce);
    void ReleaseCapabilityConstraints();
    // It ceases to exist. True when the setting or its values had marks of it: NotifyOfStates then tells that
    // these have gone.
    bool ForgetConstraint(ConstraintMkII const* constraint) noexcept;
    void NotifyOfStates() const;
    void Dump() const {}

protected:
    FeatureInfo(KindEnum kind, FeatureIdWithContext const& path, ConstraintEngineMkII& engine);

    static bool IsSpecified(AttributeValue const* value);  // an empty list isn't
    static Value GetUnspecifiedValue();

    IConstraintEngineMkIIHost& GetHost() const noexcept;

    CompareResultEnum Compare(ValueTest const& test);
    bool Satisfies(AttributeValue const* value, ValueTest const& test);
    bool Rectify(RectifyRequest const& request, ValueTest const& test, FeaturePriority& blocking);
    void RemoveCapabilities(ValueTest const& test, ConstraintMkII const& constraint);
    void RecordWish(ConstraintMkII const& constraint, ValueTest const& test);  // if this is its target
    std::vector<Wish> const& GetWishes() const noexcept { return wishes_; }

    // What the kinds of settings differ in. Values and tests that are passed here are specified.
    virtual Value ReadCurrentValue() const;
    virtual bool Fits(AttributeValue const& value, ValueTest const& test) = 0;
    virtual bool IsValueSupported(AttributeValue const& value) = 0;
    virtual bool HasOnlyOneValue() { return false; }
    // Values to take: the one that a positive test asks for, or null when it leaves a choice; the current one
    // without what a test rules out; and any others, one by one, up to the first null.
    virtual Value GetValueThatFollows(ValueTest const& test) = 0;
    virtual Value GetReducedValue(ValueTest const&) { return nullptr; }
    virtual Value GetCandidate(std::size_t, ValueTest const&) { return nullptr; }
    virtual void Store(Value const& value, std::uint32_t constraintNumber);
    virtual void ForgetCapabilities() {}

private:
    // The host tells it what has changed, and keeps account of the passes for which it is due.
    friend class IConstraintEngineMkIIHost;
    struct Pass {
        ObserverPriorityEnum priority;  // at which constraints run that involve the setting
        bool isDue;
    };
    struct Search;

    void SetPath(FeatureIdWithContext const& path) { path_ = path; }
    void Link();  // finds the settings that this one depends on
    void Unlink();
    bool ReadNewValue();  // whether the model has another value than before
    void OnValueChanged();
    void OnJobLevelValueChanged();
    void OnCapabilitiesChanged();
    void ClearPrevious() { previousValue_ = nullptr; }
    void ForgetCurrentValue();      // it has changed
    void KeepPreviousIfRuledOut();  // else forgets it
    void ForgetValues();
    bool SetHold(HoldEnum hold);  // these two answer whether that is new
    bool SetIsInHighPriorityPass(bool isInPass);
    void ReleaseHold();
    bool MarkPriority(std::size_t position, std::uint32_t mark);

    template <class Question>
    bool Ask(std::optional<bool> FeatureInfo::* answer, Question question);
    void ForgetAnswers();
    void ResetCachedAnswers();  // and the marks of changes

    bool ChangeValue(RectifyRequest const& request, ValueTest const& wanted, FeaturePriority& blocking);
    bool CanPreviousValueComeBack();
    bool IsPreviousValueOutdated(ConstraintMkII const& released);
    void RollBack(RectifyRequest const& request, ValueTest const& test);
    Value GetOnlyValue(ValueTest const& test);
    std::vector<Value> FindAllValues(RectifyRequest const& request, ValueTest const& wanted);
    void FindValue(ConditionOptions const& options, Search& search);
    bool FindCandidate(ConditionOptions const& options, Search& search);
    bool Consider(Value const& candidate, Search& search);

    bool RulesOutUnspecified(ConstraintMkII const& constraint, ValueTest const& test);
    // Observers of priority 0 hear at once and may change anything, these wishes too.
    void Notify(FeatureChangeEnum change) const;
    void NotifyOfWish(ConstraintMkII const& constraint, bool concernsUnspecified) const;

    KindEnum const kind_;
    FeatureIdWithContext path_;
    ConstraintEngineMkII& engine_;

    std::optional<bool> areConstraintsAllowed_;
    std::optional<bool> isSupported_;
    std::optional<bool> isRequired_;
    std::optional<bool> isUserDefinable_;
    std::optional<bool> isStateOnly_;
    std::optional<bool> isImmutable_;
    bool isCurrentValueKnown_ = false;
    bool isValueChanged_ = false;
    Value currentValue_;
    Value previousValue_;
    Value valueBefore_;                       // this burst of changes, or the latest one
    std::optional<std::uint32_t> changedBy_;  // the number of the latest constraint that changed the value
    FeaturePriority naturalPriority_;
    FeaturePriority assignedPriority_;

    FeatureInfo* representative_ = nullptr;  // null for item 0 itself
    FeatureInfo* parent_ = nullptr;
    FeatureInfo* jobLevelCounterpart_ = nullptr;
    std::vector<FeatureInfo*> dependents_;  // that have this one as representative or counterpart

    std::vector<ConstraintMkII*> constraints_;
    SmallVector<Pass, 2> passes_;
    std::vector<Wish> wishes_;  // by the constraints' numbers
    // What it was made to fit as a trigger, in this burst of changes. Else constraints could take turns with
    // it.
    std::vector<Wish> givenWayTo_;
    std::vector<ConstraintMkII const*> disablingConstraints_;
    std::vector<ConstraintMkII const*> capabilityConstraints_;
};

}  // namespace drv
