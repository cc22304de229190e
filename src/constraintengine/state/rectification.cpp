// How a setting follows a constraint: which value it takes, and when it refuses.
#include "constraintengine/engine/conflictsearch.h"
#include "constraintengine/engine/constraintengine.h"
#include "constraintengine/state/featureinfo.h"

namespace drv {

// What was found so far. A value that nothing stands against ends the search. Of those that other constraints
// stand against, the one with the weakest of them is kept.
struct FeatureInfo::Search {
    struct Blocked {
        Value value;
        FeaturePriority priority;  // the strongest of what stands against it
    };
    ConstraintMkII const& constraint;
    ValueTest const& wanted;
    std::vector<Value>* all = nullptr;  // takes every value once, whatever stands against it
    Value found = nullptr;
    Blocked byRestrictions = {};
    Blocked byDefaults = {};  // by nothing but default restrictions
};

bool FeatureInfo::Rectify(RectifyRequest const& request, ValueTest const& test, FeaturePriority& blocking) {
    ConstraintMkII const& constraint = *request.constraint;
    if (request.desired == CONDITION_CLEAR) {
        if (!request.isRecordOnly) RollBack(request, test);
        return true;
    }
    bool const mustFail = request.desired == CONDITION_FALSE || request.desired == CONDITION_FALSE_AND_FIXED;
    ValueTest wanted = mustFail ? !test : test;
    // A special page gives up its own value, whatever the job has.
    if (wanted.asksForUnspecified && wanted.IsPositive() && constraint.IsTarget(*this))
        wanted.usesJobLevelValue = false;
    if (ConflictSearch* const conflict = engine_.GetConflictSearch()) {
        conflict->Propose(*this, FindAllValues(request, wanted));
        return false;
    }
    if (constraint.IsPreference()) RecordWish(constraint, wanted);  // also when it isn't granted
    if (!request.isRecordOnly && !ChangeValue(request, wanted, blocking)) return false;
    if (constraint.IsRestriction() && !(request.isRecordOnly && request.isCapabilityPath))
        RecordWish(constraint, wanted);
    return true;
}

bool FeatureInfo::ChangeValue(RectifyRequest const& request, ValueTest const& wanted,
                              FeaturePriority& blocking) {
    if (Satisfies(GetCurrentValue().Get(), wanted)) return true;

    ConstraintMkII const& constraint = *request.constraint;
    Search search{constraint, wanted};
    FindValue(request.options, search);

    // A default restriction gives way to restrictions, and to default restrictions with stronger triggers.
    bool const isDefault = constraint.IsDefaultRestriction();
    if (!search.found && !(isDefault && search.byDefaults.priority.HigherThan(
                                            constraint.GetTriggerCondition().GetLowestNaturalPriority())))
        search.found = search.byDefaults.value;
    if (!search.found && request.isForced && !isDefault) search.found = search.byRestrictions.value;

    if (search.found) {
        Take(search.found, constraint, request.isCapabilityPath);
        if (!constraint.IsTarget(*this) && !constraint.IsRetired())
            givenWayTo_.emplace_back(constraint, wanted);
        return true;
    }
    if (isDefault && (search.byRestrictions.value || search.byDefaults.value)) RecordWish(constraint, wanted);
    blocking = search.byRestrictions.priority;
    return false;
}

// What the user has chosen after the previous value had gone stands against it. So does a constraint within
// one list that lets go now, if it would be set off again.
bool FeatureInfo::IsPreviousValueOutdated(ConstraintMkII const& released) {
    Trial const trial(*this, previousValue_);
    if (!released.IsTarget(*this) && released.IsInForce()) return true;
    return std::any_of(constraints_.begin(), constraints_.end(), [this](ConstraintMkII const* constraint) {
        return constraint->IsBroken() && constraint->AreOthersAsTheUserLeftThem(*this);
    });
}

// Withdraws what the constraint did. The value that the user left comes back if it was this constraint that
// ruled it out, and if no other one does.
void FeatureInfo::RollBack(RectifyRequest const& request, ValueTest const& test) {
    ConstraintMkII const& constraint = *request.constraint;
    RemoveConstraintMarks(&constraint, false);
    if (GetHost().IsUndo() || (parent_ && !parent_->IsCurrentSpecified())) return;
    bool const isUnspecifiedPreferred = std::any_of(wishes_.begin(), wishes_.end(), [](Wish const& wish) {
        return wish.constraint->IsPreference() && wish.test.holdsForUnspecified;
    });
    bool const canComeBack =
        previousValue_ && FeatureInfo::IsValueAllowed(*previousValue_) &&
        constraint.GetConstraintOptions().GetAllowOrPreventRollbackEnum() != RB_PREVENT_ROLLBACK &&
        (IsCurrentSpecified() || !isUnspecifiedPreferred);
    if (canComeBack) {
        ValueTest ruledOut = !test;
        if (GetJobLevelCounterpart() && !IsSpecified(previousValue_.Get()) &&
            changedBy_ == constraint.GetConstraintNumber()) {
            // A special page followed the job, whose value was ruled out then, whatever it is now.
            ruledOut.holdsForUnspecified = true;
            ruledOut.usesJobLevelValue = false;
        }
        Search search{constraint, ruledOut};
        if (Consider(previousValue_, search) && !IsPreviousValueOutdated(constraint))
            return Take(previousValue_, constraint, request.isCapabilityPath);
    }

    // A default restriction that had given way to this constraint holds again. Without a previous value, the
    // present one may be the user's choice, over which only a trigger that can't change prevails.
    ConditionOptions const noOptions;
    FeaturePriority blocking;
    for (std::size_t i = 0; i < wishes_.size(); ++i) {
        Wish const& wish = wishes_[i];
        if (wish.constraint->IsDefaultRestriction() && !Satisfies(GetCurrentValue().Get(), wish.test) &&
            (canComeBack || wish.constraint->IsTriggerFixed()) &&
            ChangeValue({CONDITION_TRUE, wish.test.comparison, noOptions, wish.constraint}, wish.test,
                        blocking))
            return;
    }
}

// The value that a test asks for, or null when it leaves a choice.
FeatureInfo::Value FeatureInfo::GetOnlyValue(ValueTest const& test) {
    if (!test.IsPositive()) return nullptr;
    if (test.asksForUnspecified) return GetUnspecifiedValue();
    return test.holdsForUnspecified ? nullptr : GetValueThatFollows(test);
}

std::vector<FeatureInfo::Value> FeatureInfo::FindAllValues(RectifyRequest const& request,
                                                           ValueTest const& wanted) {
    std::vector<Value> values;
    Search search{*request.constraint, wanted, &values};
    if (!Satisfies(GetCurrentValue().Get(), wanted)) FindValue(request.options, search);
    return values;
}
void FeatureInfo::FindValue(ConditionOptions const& options, Search& search) {
    Value const only = GetOnlyValue(search.wanted);
    AttributeValue const* const test = search.wanted.value;
    bool const isNamed = only && test && test->IsEqual(*only);
    if (!GetHost().CanGiveWay(path_) && !(isNamed && search.constraint.IsTarget(*this))) return;
    if (!only) {
        FindCandidate(options, search);
    } else if (IsSpecified(only.Get()) || !IsRequired()) {
        if (test && !isNamed)  // of a range, `only` is the lowest number, and these may lie in it, too
            for (Value const& usual : {options.GetPreferredAlternateValue(), previousValue_,
                                       GetDefaultValue(), GetJobLevelDefaultValue()})
                if (IsSpecified(usual.Get()) && IsValueAllowed(*usual) && Consider(usual, search)) return;
        Consider(only, search);
    }
}

bool FeatureInfo::FindCandidate(ConditionOptions const& options, Search& search) {
    auto const isFound = [&](Value const& candidate) {
        return candidate && FeatureInfo::IsValueAllowed(*candidate) && Consider(candidate, search);
    };
    auto const isAnyFound = [&](ValueTest const& test) {
        for (std::size_t i = 0; Value const candidate = GetCandidate(i, test); ++i)
            if (Satisfies(candidate.Get(), test) && isFound(candidate)) return true;
        return false;
    };
    Value const preferred = options.GetPreferredAlternateValue();
    bool const isSet = preferred && preferred->GetAttributeValueType() == AVTE_LISTOFVALUES;
    if (!(isSet && kind_ == kOption) && isFound(preferred)) return true;  // one option can't hold a set
    for (Wish const& wish : wishes_)
        if (wish.constraint->IsPreference() && wish.test.IsPositive() &&
            (isFound(GetOnlyValue(wish.test)) || isAnyFound(wish.test)))
            return true;
    return isFound(previousValue_) || isFound(GetReducedValue(search.wanted)) || isFound(GetDefaultValue()) ||
           isFound(GetSupplementalDefaultValue()) || isFound(GetUnspecifiedValue()) ||
           (search.wanted.IsPositive() && isFound(GetValueThatFollows(search.wanted))) ||
           isFound(GetJobLevelDefaultValue()) || isAnyFound(search.wanted);
}

// True ends the search.
bool FeatureInfo::Consider(Value const& candidate, Search& search) {
    if (!Satisfies(candidate.Get(), search.wanted)) return false;
    if (search.all) {
        auto const isCandidate = [&](Value const& value) { return value->IsEqual(*candidate); };
        if (std::none_of(search.all->begin(), search.all->end(), isCandidate))
            search.all->push_back(candidate);
        return false;
    }

    std::optional<FeaturePriority> restriction;
    std::optional<FeaturePriority> defaultRestriction;
    // What the user has just added to a list stands against a value without it, and also what he has removed.
    if (kind_ == kMultiOption)
        if (FeaturePriority const priority = GetPriorityAgainst(*candidate);
            priority.HigherThan(GetPriorityAbove(kGaveWay)))
            restriction = priority;
    for (auto const* const wishes : {&wishes_, &givenWayTo_})
        for (Wish const& wish : *wishes) {
            if (!wish.constraint->IsRestriction() || wish.constraint == &search.constraint ||
                Satisfies(candidate.Get(), wish.test))
                continue;
            auto& strongest = wish.constraint->IsDefaultRestriction() ? defaultRestriction : restriction;
            FeaturePriority const priority = wish.constraint->GetTriggerCondition().GetLowestPriority();
            if (!strongest || priority.HigherThan(*strongest)) strongest = priority;
        }
    if (!restriction && !defaultRestriction) {
        search.found = candidate;
        return true;
    }
    Search::Blocked& blocked = restriction ? search.byRestrictions : search.byDefaults;
    FeaturePriority const& priority = restriction ? *restriction : *defaultRestriction;
    if (!blocked.value || blocked.priority.HigherThan(priority)) blocked = {candidate, priority};
    return false;
}

void FeatureInfo::Take(Value value, ConstraintMkII const& constraint, bool isCapabilityPath) {
    Value const before = IsCurrentSpecified() ? GetCurrentValue() : GetUnspecifiedValue();
    isCurrentValueKnown_ = false;  // whatever comes of it
    {
        auto const deferral = GetHost().DeferCurrentSettingsNotifications();
        Store(value, constraint.GetConstraintNumber());
    }
    currentValue_ = std::move(value);
    isCurrentValueKnown_ = false;  // the model may have made something else of it
    OnValueChanged();
    changedBy_ = constraint.GetConstraintNumber();
    // A trigger gave way to a stronger target. What had put it where it was must not put it back.
    if (!constraint.IsTarget(*this)) GetHost().SetHold(*this, kGaveWay);
    if (isCapabilityPath && !constraint.IsRetired()) {
        std::erase(capabilityConstraints_, &constraint);
        capabilityConstraints_.push_back(&constraint);
    }
    if (GetHost().ArePreviousValuesKept() && !CanPreviousValueComeBack()) previousValue_ = before;
}
// Not while a restriction rules it out that always holds.
bool FeatureInfo::CanPreviousValueComeBack() {
    return previousValue_ && std::none_of(wishes_.begin(), wishes_.end(), [this](Wish const& wish) {
               return wish.constraint->IsRestriction() && !Satisfies(previousValue_.Get(), wish.test) &&
                      wish.constraint->IsTriggerFixed();
           });
}

void FeatureInfo::Store(Value const& value, std::uint32_t constraintNumber) {
    if (IsSpecified(value.Get()))
        GetHost().SetValue(path_, *value, constraintNumber);
    else
        GetHost().SetIsSpecified(path_, false, constraintNumber, true);
}

void FeatureInfo::RemoveCapabilities(ValueTest const& test, ConstraintMkII const& constraint) {
    bool const isAllowed = constraint.GetConstraintOptions().GetAllowOrPreventCapabilityRemovalEnum() ==
                           CRE_ALLOW_CAPABILITY_REMOVAL;
    if (!isAllowed || !test.asksForUnspecified) return;
    if (test.IsPositive() && IsSupported())
        GetHost().RemoveFeature(path_);
    else if (test.IsNegative() && !IsRequired())
        GetHost().AddRequiredFeatureToParent(path_);
    else
        return;
    ResetCachedAnswers();
}

}  // namespace drv
