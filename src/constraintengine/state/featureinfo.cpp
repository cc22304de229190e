/*
 * Keeps what the engine knows of one setting: answers of the host, links to related settings,
 * values, a priority and the marks of constraints. Answers and the current value are fetched on
 * first use and stay until one of the methods that forget them runs. RecordWish and ApplyDisable
 * store marks in the order of constraint numbers, GetConstraintsAgainst evaluates the wishes, and
 * RemoveConstraintMarks and ForgetConstraint take marks away. When a mark is recorded or removed
 * singly, the engine is told through NoteStateChange before the host hears of it through Notify.
 */
#include "constraintengine/state/featureinfo.h"

#include "constraintengine/engine/constraintengine.h"
#include "datamodel/attributes/listvalue.h"
#include "datamodel/attributes/optionvalue.h"

namespace drv {

namespace {

// Positions in a priority, before the numbers of the engine's order.
constexpr std::size_t kHold = 1;
constexpr std::size_t kInHighPriorityPass = 2;

// Both sorted lists of marks depend on this order. The number of a constraint is const, so a
// stored entry can't get out of place.
bool IsLess(ConstraintMkII const* left, ConstraintMkII const* right) {
    return left->GetConstraintNumber() < right->GetConstraintNumber();
}

// Whoever shows messages of constraints has to ask again for those of this one, even when it was known.
bool HasMessage(ConstraintMkII const& constraint) {
    return static_cast<bool>(constraint.GetConstraintOptions().GetConstraintMsgRequest());
}

}  // namespace

// Makes no links to other settings; that is left to Link.
FeatureInfo::FeatureInfo(KindEnum kind, FeatureIdWithContext const& path, ConstraintEngineMkII& engine)
    : kind_(kind), path_(path), engine_(engine) {}

IConstraintEngineMkIIHost& FeatureInfo::GetHost() const noexcept { return engine_.GetHost(); }

// Null and a list without entries both count as having no value, even where the list calls itself
// specified.
bool FeatureInfo::IsSpecified(AttributeValue const* value) {
    return value && value->IsSpecified() &&
           (!value->IsList() || !static_cast<ListValue const&>(*value).IsEmpty());
}
FeatureInfo::Value FeatureInfo::GetUnspecifiedValue() { return MakeShared<OptionValue>(); }

// What the model says.

template <class Question>
bool FeatureInfo::Ask(std::optional<bool> FeatureInfo::* answer, Question question) {
    // The answer is fetched for and stored at the representative, so items whose paths differ only
    // in their list item ids share one call to the host.
    FeatureInfo& asked = GetRepresentative();
    if (!(asked.*answer)) asked.*answer = question(GetHost(), asked.path_);
    return *(asked.*answer);
}

bool FeatureInfo::AreConstraintsAllowed() {
    return Ask(&FeatureInfo::areConstraintsAllowed_, [](auto& host, auto const& path) {
        return host.AreConstraintsInvolvingFeatureAllowed(path) && host.IsFeatureAccepted(path);
    });
}
bool FeatureInfo::IsSupported() {
    return Ask(&FeatureInfo::isSupported_,
               [](auto& host, auto const& path) { return host.IsSupported(path); });
}
bool FeatureInfo::IsRequired() {
    return Ask(&FeatureInfo::isRequired_, [](auto& host, auto const& path) { return host.IsRequired(path); });
}
bool FeatureInfo::IsUserDefinable() {
    return Ask(&FeatureInfo::isUserDefinable_,
               [](auto& host, auto const& path) { return host.IsUserDefinable(path); });
}
bool FeatureInfo::IsStateOnly() {
    return Ask(&FeatureInfo::isStateOnly_,
               [](auto& host, auto const& path) { return host.IsFeatureStateOnly(path); });
}
// An immutable setting that is state-only doesn't count as fixed. IsStateOnly is asked only when
// the first answer is yes.
bool FeatureInfo::IsFixed() {
    return Ask(&FeatureInfo::isImmutable_,
               [](auto& host, auto const& path) { return host.IsImmutable(path); }) &&
           !IsStateOnly();
}

// Clears the representative too, because Ask reads from there. The answers on being immutable and
// state-only are kept.
void FeatureInfo::ForgetAnswers() {
    engine_.NoteStateChange();
    for (FeatureInfo* const info : {this, &GetRepresentative()})
        info->areConstraintsAllowed_ = info->isSupported_ = info->isRequired_ = info->isUserDefinable_ = {};
}

// Overwrites the whole assigned priority, so a hold or a pass mark set on it is lost as well.
void FeatureInfo::ResetCachedAnswers() {
    ForgetAnswers();
    assignedPriority_ = GetNaturalPriority();
    GetHost().NotePriorityChange();
}

void FeatureInfo::OnCapabilitiesChanged() {
    ForgetAnswers();
    ForgetCapabilities();
    // The wishes are taken out before anyone is notified: a host that asks back no longer finds
    // them, and a wish recorded meanwhile can't disturb the loop.
    std::vector<Wish> const wishes = std::exchange(wishes_, {});
    for (Wish const& wish : wishes) NotifyOfWish(*wish.constraint, wish.rulesOutUnspecified);
}

// Settings that this one depends on.

void FeatureInfo::Link() {
    // Without this a second call would enter the setting twice in the dependents_ of the others.
    Unlink();
    IConstraintEngineMkIIHost& host = GetHost();
    if (path_.GetElements().size() == 1) {  // most settings
        parent_ = host.GetFeatureInfo(FeatureIdWithContext(), true).Get();
        return;
    }
    // Only a path with a nonzero item id has a representative: the same path with those ids set to
    // zero.
    if (path_.ContainsNonZeroListOfValuesItemId()) {
        FeatureIdWithContext path;
        path_.GetCopyWithZeroedListOfValueItemIds(path);
        representative_ = host.GetFeatureInfo(path, true).Get();
    }
    if (!path_.IsFeatJob()) {
        SharedPtr<ListOfValuesItemId> item;
        // For an item the parent is the list it belongs to, for other settings it is their
        // context.
        auto const withoutItem = path_.GetWithoutLeafListOfValuesItemId(item);
        parent_ = host.GetFeatureInfo(item ? *withoutItem : *path_.GetContext(), true).Get();
    }
    jobLevelCounterpart_ = host.GetFeatureInfoOutsideCollection(path_).Get();
    // Only these two get a back reference; the parent isn't told of its children.
    for (FeatureInfo* const info : {representative_, jobLevelCounterpart_})
        if (info) info->dependents_.push_back(this);
}
void FeatureInfo::Unlink() {
    engine_.NoteStateChange();
    // Has to come before the pointers are cleared, since they tell where the back references are.
    for (FeatureInfo* const info : {representative_, jobLevelCounterpart_})
        if (info) std::erase(info->dependents_, this);
    representative_ = parent_ = jobLevelCounterpart_ = nullptr;
}

bool FeatureInfo::IsListMember() const {
    return path_.NamesListItem() || path_.GetFeatureId().GetParentTypeEnum() == E_MANAGED_CONTEXT_PARENT;
}
// Climbs to the nearest list member or job above the setting, which must have a value for the
// setting to apply. Contexts in between are skipped, and where there is no such place the setting
// applies.
bool FeatureInfo::IsApplicable() const {
    FeatureInfo* place = parent_;
    while (place && !place->path_.IsFeatJob() && !place->IsListMember()) place = place->parent_;
    return !place || place->IsCurrentSpecified();
}

// Its value.

FeatureInfo::Value FeatureInfo::ReadCurrentValue() const { return GetHost().GetCurrentValue(path_); }

// The reference is to the stored value, which a later read replaces; whoever needs the old one has
// to copy it, as ReadNewValue does.
FeatureInfo::Value const& FeatureInfo::GetCurrentValue() {
    if (!isCurrentValueKnown_) {
        currentValue_ = ReadCurrentValue();
        isCurrentValueKnown_ = true;
    }
    return currentValue_;
}
FeatureInfo::Value FeatureInfo::GetDefaultValue() const { return GetHost().GetDefaultValue(path_); }
FeatureInfo::Value FeatureInfo::GetSupplementalDefaultValue() const {
    return GetHost().GetDefaultValueAsSpecified(path_);
}
FeatureInfo::Value FeatureInfo::GetJobLevelDefaultValue() const {
    FeatureInfo const* const job = GetJobLevelCounterpart();
    return job ? job->GetDefaultValue() : nullptr;
}
bool FeatureInfo::IsCurrentSpecified() { return IsSpecified(GetCurrentValue().Get()); }

// Tells whether the value differs from the one last read. It needs ForgetCurrentValue before it,
// which leaves the old value in currentValue_ for this comparison; while the value counts as known
// the answer is false.
bool FeatureInfo::ReadNewValue() {
    if (isCurrentValueKnown_) return false;
    Value const before = currentValue_;
    Value const& now = GetCurrentValue();
    // Past this line either both have a value or neither has, so `before` can't be null in the
    // call of IsEqual.
    if (IsSpecified(before.Get()) != IsSpecified(now.Get())) return true;
    return IsSpecified(now.Get()) && !now->IsEqual(*before);
}

// IsTarget is false for a setting that is on both sides of a constraint, so such a constraint is
// told of the change too.
void FeatureInfo::OnValueChanged() {
    engine_.NoteStateChange();
    for (std::size_t i = 0; i < constraints_.size(); ++i)  // observers may add some and take some away
        if (!constraints_[i]->IsTarget(*this)) constraints_[i]->OnTriggerChanged();
}
// A setting without a value may be judged by its job-level one, so a change there can alter which
// wishes rule out the unspecified choice. All wishes are brought up to date before the single
// notification.
void FeatureInfo::OnJobLevelValueChanged() {
    bool isAnyChanged = false;
    for (Wish& wish : wishes_) {
        bool const rulesOut = RulesOutUnspecified(*wish.constraint, wish.test);
        isAnyChanged = isAnyChanged || rulesOut != wish.rulesOutUnspecified;
        wish.rulesOutUnspecified = rulesOut;
    }
    if (isAnyChanged) Notify(FEAT_CHANGE_UNSPECIFIED_STATE_CHANGED);
}

void FeatureInfo::ForgetCurrentValue() {
    // Once isValueChanged_ is set, valueBefore_ stays as it is, so forgetting repeatedly doesn't
    // replace the value from before the change.
    if (!isValueChanged_) valueBefore_ = currentValue_;
    isCurrentValueKnown_ = false;
}
void FeatureInfo::KeepPreviousIfRuledOut() {
    // The previous value is dropped when it satisfies every wish, which includes having no wishes
    // at all, and kept as soon as one of them fails.
    if (previousValue_ && std::ranges::all_of(wishes_, [this](Wish const& wish) {
            return Satisfies(previousValue_.Get(), wish.test);
        }))
        ClearPrevious();
}

// Nothing is left to compare with, so the next ReadNewValue answers true if the setting has a
// value.
void FeatureInfo::ForgetValues() {
    previousValue_ = currentValue_ = valueBefore_ = nullptr;
    isCurrentValueKnown_ = false;
}

bool FeatureInfo::IsValueAllowed(AttributeValue const& value) {
    return value.IsSpecified() ? IsValueSupported(value) : !IsRequired();
}
bool FeatureInfo::AreValuesAcceptable(tagComparisonEnum comparison, AttributeValue const& test) {
    // Only an equality test names a value the setting would have to take; other comparisons pass
    // without asking the model.
    return comparison != EQUAL_TO || IsValueAllowed(test);
}

// Null stands for no value.
bool FeatureInfo::Satisfies(AttributeValue const* value, ValueTest const& test) {
    // A test for the unspecified choice that is neither positive nor negative demands nothing, so
    // it holds for any value.
    if (test.asksForUnspecified && !test.IsPositive() && !test.IsNegative()) return true;
    // The job-level value stands in only where the setting has none of its own. If that is missing
    // too, the next line lets the test decide.
    if (!IsSpecified(value) && test.usesJobLevelValue)
        if (FeatureInfo* const job = GetJobLevelCounterpart()) value = job->GetCurrentValue().Get();
    if (!IsSpecified(value)) return test.holdsForUnspecified;
    // There is a value here, so a test for the unspecified choice can hold only in its negative
    // form.
    return test.asksForUnspecified ? test.IsNegative() : Fits(*value, test);
}

FeatureInfo::CompareResultEnum FeatureInfo::Compare(ValueTest const& test) {
    if (!Satisfies(GetCurrentValue().Get(), test)) return kNo;
    // The job level gets the credit only when the setting has no value of its own and either the
    // job has one or the test is about being unspecified.
    if (!IsCurrentSpecified() && test.usesJobLevelValue)
        if (FeatureInfo* const job = GetJobLevelCounterpart();
            job && (test.asksForUnspecified || job->IsCurrentSpecified()))
            return kYesThroughJobLevel;
    // For these tests a single possible value isn't enough to count as fixed; the setting itself
    // has to be.
    if (test.asksForUnspecified || test.choices) return IsFixed() ? kYesAndFixed : kYes;
    // A test that lets pass what has no value may fail once there is one.
    return IsCurrentSpecified() && (IsFixed() || HasOnlyOneValue()) ? kYesAndFixed : kYes;
}

// Priorities.

FeaturePriority const& FeatureInfo::GetNaturalPriority() {
    if (naturalPriority_.IsEmpty()) naturalPriority_ = engine_.FindNaturalPriority(path_, IsFixed());
    return naturalPriority_;
}
FeaturePriority const& FeatureInfo::GetAssignedPriority() {
    if (assignedPriority_.IsEmpty()) assignedPriority_ = GetNaturalPriority();
    return assignedPriority_;
}
FeaturePriority FeatureInfo::GetPriorityAgainst(AttributeValue const& value) {
    FeaturePriority priority = GetAssignedPriority();
    // Works on a copy: the hold of a chosen setting is lifted only for a value that passes
    // KeepsChange, and the assigned priority stays as it is.
    if (priority[kHold] == kChosen && KeepsChange(value, valueBefore_.Get())) priority[kHold] = kNoHold;
    return priority;
}
bool FeatureInfo::SetHold(HoldEnum hold) {
    // A hold only gives way to one with a smaller number; setting the same or a larger one changes
    // nothing and answers false. ReleaseHold is the way back.
    return GetAssignedPriority()[kHold] > hold && MarkPriority(kHold, hold);
}
void FeatureInfo::ReleaseHold() {
    if (!assignedPriority_.IsEmpty()) MarkPriority(kHold, kNoHold);  // else it would call the model
}
bool FeatureInfo::SetIsInHighPriorityPass(bool isInPass) {
    return MarkPriority(kInHighPriorityPass, isInPass ? 4 : 5);
}
bool FeatureInfo::MarkPriority(std::size_t position, std::uint32_t mark) {
    // This call also fills in an empty assigned priority, which the write below relies on. An
    // unchanged mark ends here, so that repeats aren't reported as changes of state.
    if (GetAssignedPriority()[position] == mark) return false;
    assignedPriority_[position] = mark;
    engine_.NoteStateChange();
    GetHost().NotePriorityChange();
    return true;
}

// Constraints.

void FeatureInfo::AddParticipatingConstraint(ConstraintMkII* constraint) {
    // Compares with the last entry only, so the calls for both sides of a constraint must follow
    // each other directly.
    if (!constraints_.empty() && constraints_.back() == constraint) return;  // on both of its sides
    constraints_.push_back(constraint);
    ObserverPriorityEnum const priority = constraint->GetPriority();
    // Keeps one pass for each observer priority, however many constraints share it.
    if (std::none_of(passes_.begin(), passes_.end(),
                     [priority](Pass const& pass) { return pass.priority == priority; }))
        passes_.push_back({priority, false});
}

void FeatureInfo::Notify(FeatureChangeEnum change) const {
    GetHost().NotifyOfState(SharedPtr<FeatureIdWithContext>(path_.CloneFeature()), change);
}
void FeatureInfo::NotifyOfWish(ConstraintMkII const& constraint, bool concernsUnspecified) const {
    // GetConstraintsAgainst answers with restrictions only, so a wish of another type changes
    // nothing that is shown.
    if (!constraint.IsRestriction()) return;
    if (kind_ != kContext) Notify(FEAT_CHANGE_OPTIONS_STATE_CHANGED);
    if (concernsUnspecified) Notify(FEAT_CHANGE_UNSPECIFIED_STATE_CHANGED);
}
bool FeatureInfo::RulesOutUnspecified(ConstraintMkII const& constraint, ValueTest const& test) {
    // Null goes through Satisfies, so a job-level value that fits the test keeps the unspecified
    // choice open.
    return constraint.IsRestriction() && !Satisfies(nullptr, test);
}

void FeatureInfo::RecordWish(ConstraintMkII const& constraint, ValueTest const& test) {
    if (constraint.IsRetired() || !constraint.IsTarget(*this)) return;
    // Finds the constraint's wish or, if there is none, the place where a new one keeps the list
    // sorted.
    auto wish = std::lower_bound(
        wishes_.begin(), wishes_.end(), &constraint,
        [](Wish const& left, ConstraintMkII const* right) { return IsLess(left.constraint, right); });
    bool const isKnown = wish != wishes_.end() && wish->constraint == &constraint;
    // Stops a repeated wish from counting as a new state. One with a message request goes on,
    // since its message may have to be shown anew.
    if (isKnown && wish->IsFor(test) && !HasMessage(constraint)) return;
    engine_.NoteStateChange();
    Wish recorded(constraint, test);
    recorded.rulesOutUnspecified = RulesOutUnspecified(constraint, test);
    // The old wish counts as well: when it ruled out the unspecified choice and the new one
    // doesn't, the display has to change too.
    bool const concernsUnspecified = recorded.rulesOutUnspecified || (isKnown && wish->rulesOutUnspecified);
    if (isKnown)
        *wish = std::move(recorded);
    else
        wishes_.insert(wish, std::move(recorded));
    // Comes last so that a host asking back finds the new wish. `wish` must not be used here, as
    // the insertion may have invalidated it.
    NotifyOfWish(constraint, concernsUnspecified);
}

std::vector<ConstraintMkII const*> FeatureInfo::GetConstraintsAgainst(AttributeValue const& value) {
    std::vector<ConstraintMkII const*> constraints;
    // Plain restrictions come before default ones, each group by number: restrictions 3 and 7 with
    // default restriction 5 give 3, 7, 5.
    for (bool const isDefault : {false, true})
        for (Wish const& wish : wishes_)
            if (wish.constraint->IsRestriction() && wish.constraint->IsDefaultRestriction() == isDefault &&
                !Satisfies(&value, wish.test))
                constraints.push_back(wish.constraint);
    return constraints;
}

void FeatureInfo::ApplyDisable(ConditionStateEnum desired, ConstraintMkII const* constraint, ValSet const&,
                               tagSetIncludeOrExcludeEnum) {
    // Default restrictions can rule out values but never disable the setting.
    if (constraint->GetConstraintOptions().GetConstraintType() != CT_INTERATTRIBUTE_RESTRICTION ||
        constraint->IsRetired() || !constraint->IsTarget(*this))
        return;
    auto const place =
        std::lower_bound(disablingConstraints_.begin(), disablingConstraints_.end(), constraint, IsLess);
    bool const isKnown = place != disablingConstraints_.end() && *place == constraint;
    bool const isDisabling = IsTrue(desired);
    if (isDisabling && !isKnown) disablingConstraints_.insert(place, constraint);
    if (!isDisabling && isKnown) disablingConstraints_.erase(place);
    // Goes on when the mark was added or removed, or when a disabling constraint has a message
    // request; otherwise nothing shown can have changed.
    if (isDisabling == isKnown && !(isDisabling && HasMessage(*constraint))) return;
    engine_.NoteStateChange();
    Notify(FEAT_CHANGE_STATE_CHANGED);
}

void FeatureInfo::RemoveConstraintMarks(ConstraintMkII const* constraint, bool unlessInForce) {
    auto const wish = std::find_if(wishes_.begin(), wishes_.end(),
                                   [=](Wish const& wish) { return wish.constraint == constraint; });
    bool const isDisabling =
        std::count(disablingConstraints_.begin(), disablingConstraints_.end(), constraint);
    // Checked first so that the trigger is evaluated only for a constraint that has a mark here.
    if (wish == wishes_.end() && !isDisabling) return;
    if (unlessInForce && constraint->IsInForce()) return;

    engine_.NoteStateChange();
    std::erase(disablingConstraints_, constraint);
    bool const hadWish = wish != wishes_.end();
    // Has to be read before the wish is erased, as the notification at the end still needs it.
    bool const concernsUnspecified = hadWish && wish->rulesOutUnspecified;
    if (hadWish) wishes_.erase(wish);
    // Both marks are gone by now, so a host that asks back on the first notification doesn't find
    // half of the old state.
    if (isDisabling) Notify(FEAT_CHANGE_STATE_CHANGED);
    if (hadWish) NotifyOfWish(*constraint, concernsUnspecified);
}

void FeatureInfo::ReleaseCapabilityConstraints() {
    // The list is emptied before the loop, because removing marks notifies the host and the loop
    // must not depend on what that does to the member.
    for (ConstraintMkII const* const constraint : std::exchange(capabilityConstraints_, {}))
        RemoveConstraintMarks(constraint, false);
}

// Works silently, without NoteStateChange or Notify, and leaves reporting to the caller. Only a
// disabling mark or a wish makes the answer true; mere participation or an entry in givenWayTo_
// doesn't.
bool FeatureInfo::ForgetConstraint(ConstraintMkII const* constraint) noexcept {
    std::erase(capabilityConstraints_, constraint);
    std::erase(constraints_, constraint);
    std::erase_if(givenWayTo_, [=](Wish const& wish) { return wish.constraint == constraint; });
    auto const marks =
        std::erase(disablingConstraints_, constraint) +
        std::erase_if(wishes_, [=](Wish const& wish) { return wish.constraint == constraint; });
    return marks > 0;
}
// Announces all three kinds of change, for cases where it is no longer known which mark has gone,
// as after ForgetConstraint.
void FeatureInfo::NotifyOfStates() const {
    for (FeatureChangeEnum const change : {FEAT_CHANGE_STATE_CHANGED, FEAT_CHANGE_OPTIONS_STATE_CHANGED,
                                           FEAT_CHANGE_UNSPECIFIED_STATE_CHANGED})
        Notify(change);
}

}  // namespace drv
