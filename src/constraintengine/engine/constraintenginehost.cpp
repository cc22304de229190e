#include "constraintengine/engine/constraintenginehost.h"

#include "constraintengine/engine/constraintengine.h"
#include "constraintengine/state/optionfeatureinfo.h"

namespace drv {

SharedPtr<FeatureInfo> IConstraintEngineMkIIHost::GetFeatureInfo(SettingIdWithContext const& path,
                                                                 bool create) {
    auto const known = featureInfos_.find(path);
    if (known != featureInfos_.end()) return known->second;
    if (!create) return nullptr;

    FeatureIdWithContext const feature(path);
    SharedPtr<FeatureInfo> const info = FeatureInfo::Create(feature, *engine_);
    if (info) {
        bool const isItem =
            feature.GetNumberOfListOfValuesOfListOfAttributes() == 1 &&
            feature.GetLeafAttributeId().GetAttributeIdType() == AttributeId::kListOfValuesItem;
        if (isItem || !feature.ContainsNonZeroListOfValuesItemId()) WatchFeatureInfo(*info);
        info->Link();
    }
    featureInfos_.emplace(feature, info);
    return info;
}

void IConstraintEngineMkIIHost::ProcessPass(ObserverPriorityEnum priority, Changes const& changes) {
    ConstraintEngineMkII::RunScope const scope(*engine_);  // observers that hear at once may take pages away
    failure_.Try([&] { DoPass(priority, changes); });
    failure_.Close();
}
void IConstraintEngineMkIIHost::DoPass(ObserverPriorityEnum priority, Changes const& changes) {
    switch (priority) {
        case OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION:
            if (!std::exchange(isInBurst_, true))
                RequestNotifierPass(OBSERVER_PRIORITY_CONSTRAINTS_USER_INTENDED_CHANGES_COMPLETE, false);
            return;
        case OBSERVER_PRIORITY_MKII_FEATUREINFO_CACHE_DIRTY:
            for (SettingIdWithContext const& path : changes.inCapabilities) ProcessFeatureChange(path);
            if (!changes.inSettings.empty()) AddFeatureInfosForSettings(changes.inSettings);
            return RequestNotifierPass(priority, false);
        case OBSERVER_PRIORITY_CONSTRAINTS_USER_INTENDED_CHANGES_COMPLETE:
            return CompleteUsersChanges(changes.inSettings);
        case OBSERVER_PRIORITY_FEATURE_READ_ONLY:
            ProcessMkIINotifierAtReadOnlyPriority();
            isInBurst_ = false;
            return;
        default:
            ProcessMkIINotifierChange(priority);
    }
}

void IConstraintEngineMkIIHost::Schedule(FeatureInfo& feature) {
    feature.GetAssignedPriority();  // made now, for the model may throw and sorting must not
    for (FeatureInfo::Pass& pass : feature.passes_) {
        if (pass.priority < OBSERVER_PRIORITY_CONSTRAINTS_USER_INTENDED_CHANGES_COMPLETE &&
            feature.SetIsInHighPriorityPass(true))
            raised_.push_back(&feature);
        if (!pass.isDue) {
            due_[pass.priority].features.push_back(&feature);
            pass.isDue = true;
            isDueSorted_ = false;
        }
    }
    RequestPasses(feature);
}
void IConstraintEngineMkIIHost::RequestPasses(FeatureInfo const& feature) {
    for (std::size_t i = 0; i < feature.passes_.size(); ++i) {  // observers that hear at once may bring more
        ObserverPriorityEnum const priority = feature.passes_[i].priority;
        failure_.Try([&] {
            RequestNotifierPass(priority, !due_[priority].isRegistered);
            due_[priority].isRegistered = true;
        });
    }
}
void IConstraintEngineMkIIHost::NotifyOfState(SharedPtr<FeatureIdWithContext> const& path,
                                              FeatureChangeEnum change) {
    failure_.Try([&] { PostFeatureChange(path, change); });
}

void IConstraintEngineMkIIHost::SetHold(FeatureInfo& feature, FeatureInfo::HoldEnum hold) {
    if (feature.SetHold(hold)) changed_.push_back(&feature);
}

void IConstraintEngineMkIIHost::AddFeatureInfosForSettings(Settings const& settings) {
    LinkMoved();  // if the model failed when they did
    // No value of before must be left, even if the model throws further down.
    std::vector<SharedPtr<FeatureInfo>> features;
    for (SettingIdWithContext const& path : settings) {
        features.push_back(GetFeatureInfo(path, false));
        if (!features.back()) continue;
        features.back()->ForgetCurrentValue();
        for (FeatureInfo* const member : FindChangedMembers(*features.back())) member->ForgetCurrentValue();
    }
    for (auto const& feature : features)
        if (feature) MarkChangedMembers(*feature);  // now, for constraints read values further down

    for (std::size_t i = 0; i < features.size(); ++i) {
        if (!features[i]) features[i] = GetFeatureInfo(settings[i], true);
        if (!features[i]) continue;
        MarkAsChanged(*features[i]);
        if (areChangesMarked_) SetHold(*features[i], FeatureInfo::kChosen);
        ProcessValueChange(*features[i]);
        if (features[i]->GetKind() == FeatureInfo::kContext) ProcessCollectionChange(*features[i]);
    }
}

// The first values in a new list or collection are told when constraints have run, which must see them
// nevertheless. They are the user's, too, but for those of a new page, which gives way to the job. Members
// without a value only came with the others.
void IConstraintEngineMkIIHost::CompleteUsersChanges(Settings const& notToldYet) {
    SettingIdWithContext const* newItem = nullptr;
    for (SettingIdWithContext const& path : notToldYet) {
        if (path.NamesListItem()) newItem = &path;
        auto const feature = GetFeatureInfo(path, false);
        if (!feature) continue;
        feature->ForgetCurrentValue();
        if (!areChangesMarked_ || !feature->IsCurrentSpecified() ||
            (newItem && path.StartsWith(*newItem) && feature->GetJobLevelCounterpart()))
            continue;
        MarkAsChanged(*feature);
        SetHold(*feature, FeatureInfo::kChosen);
    }
    areChangesMarked_ = false;
}

void IConstraintEngineMkIIHost::MarkAsChanged(FeatureInfo& feature) {
    if (!std::exchange(feature.isValueChanged_, true)) changed_.push_back(&feature);
    if (areChangesMarked_ && !isUndo_) feature.ClearPrevious();
}
// What a new page brings gives way to what is there already.
void IConstraintEngineMkIIHost::MarkChangedMembers(FeatureInfo const& collection) {
    std::vector<FeatureInfo*> const members = FindChangedMembers(collection);
    bool const areChosen = areChangesMarked_ && !members.empty() && !IsInNewItem(collection);
    for (FeatureInfo* const member : members) {
        if (!member->ReadNewValue()) continue;
        MarkAsChanged(*member);
        if (areChosen) SetHold(*member, FeatureInfo::kChosen);
    }
}
bool IConstraintEngineMkIIHost::IsInNewItem(FeatureInfo const& collection) {
    FeatureIdWithContext list, rest;
    SharedPtr<ListOfValuesItemId> item;
    collection.GetFeatureIdWithContext().SplitAtListOfValuesOfListOfAttributes(0, list, rest, item);
    if (list.IsFeatJob()) return false;
    auto const pages = GetFeatureInfo(list, true);
    return !item || item->GetItemIndex() >= static_cast<ContextFeatureInfo&>(*pages).GetNumberOfKnownItems();
}

void IConstraintEngineMkIIHost::ProcessValueChange(FeatureInfo& feature) {
    feature.OnValueChanged();
    ProcessChangeForPages(feature);
    Schedule(feature);
}
// Special pages without a value of their own follow the job.
void IConstraintEngineMkIIHost::ProcessChangeForPages(FeatureInfo& feature) {
    std::vector<FeatureInfo*> const dependents = feature.dependents_;  // observers may add and remove pages
    for (FeatureInfo* const page : dependents) {
        if (page->jobLevelCounterpart_ != &feature) continue;
        page->OnJobLevelValueChanged();
        if (page->IsApplicable() && !page->IsCurrentSpecified()) Schedule(*page);
    }
}

// Its members change with it.
void IConstraintEngineMkIIHost::ProcessCollectionChange(FeatureInfo& collection) {
    SharedPtr<ListOfValuesItemId> item;
    auto const list =
        GetFeatureInfo(*collection.GetFeatureIdWithContext().GetWithoutLeafListOfValuesItemId(item), true);
    engine_->ExpandListOfCollectionsConstraints(list);
    MarkChangedMembers(*list);
    for (FeatureInfo* const member : FindChangedMembers(*list)) ProcessValueChange(*member);
    if (item)
        for (FeatureInfo* const member : FindChangedMembers(collection)) ProcessValueChange(*member);
    auto& context = static_cast<ContextFeatureInfo&>(*list);
    context.SetNumberOfKnownItems(IsSpecified(list->GetFeatureIdWithContext()) ? context.GetNumberOfItems()
                                                                               : 0);
}

// Of a list, those in new items: the others stay as they are when items come, go or change places. All change
// with a list that becomes unspecified, or specified again.
std::vector<FeatureInfo*> IConstraintEngineMkIIHost::FindChangedMembers(FeatureInfo const& collection) {
    if (collection.GetKind() != FeatureInfo::kContext) return {};
    FeatureIdWithContext first(collection.GetFeatureIdWithContext());
    if (first.IsListOfValuesOfListOfAttributes() && IsSpecified(first))
        first.PushListOfValuesItemId(
            ListOfValuesItemId(static_cast<ContextFeatureInfo const&>(collection).GetNumberOfKnownItems()));
    std::vector<FeatureInfo*> members;
    for (auto const& [path, member] : FindMembers(collection.GetFeatureIdWithContext(), first))
        if (member && member.Get() != &collection) members.push_back(member.Get());
    return members;
}
IConstraintEngineMkIIHost::Members IConstraintEngineMkIIHost::FindMembers(SettingIdWithContext const& path,
                                                                          SettingIdWithContext const& from) {
    auto const first = featureInfos_.lower_bound(from);
    auto last = first;
    while (last != featureInfos_.end() && last->first.StartsWith(path)) ++last;
    return {first, last};
}

void IConstraintEngineMkIIHost::ProcessFeatureChange(SettingIdWithContext const& path) {
    SharedPtr<FeatureInfo> const feature = GetFeatureInfo(path, false);
    if (!feature) return;
    std::vector<FeatureInfo*> features{feature.Get()};
    for (FeatureInfo* const item : feature->dependents_)
        if (item->representative_ == feature.Get()) features.push_back(item);
    if (feature->GetKind() == FeatureInfo::kContext)  // what a collection is, its members are with it
        for (auto const& [memberPath, member] : FindMembers(path, path))
            if (member && member.Get() != feature.Get()) features.push_back(member.Get());
    for (FeatureInfo* const each : features) {
        each->OnCapabilitiesChanged();
        ProcessChangeForPages(*each);
        Schedule(*each);
    }
}

void IConstraintEngineMkIIHost::ClearPrevious() {
    for (auto const& [path, feature] : featureInfos_)
        if (feature) feature->ClearPrevious();
}
void IConstraintEngineMkIIHost::PrepareReset() {
    ClearPrevious();
    isReset_ = true;
    RequestNotifierPass(OBSERVER_PRIORITY_FEATURE_READ_ONLY, false);  // it ends there, also without changes
}

void IConstraintEngineMkIIHost::ProcessMkIINotifierChange(ObserverPriorityEnum priority) {
    isHighPriorityPass_ = priority <= OBSERVER_PRIORITY_FEATURE_SYNC_LOW;
    if (!isHighPriorityPass_) {
        areChangesMarked_ = false;
        for (FeatureInfo* const feature : std::exchange(raised_, {})) feature->SetIsInHighPriorityPass(false);
    }
    auto const due = due_.find(priority);
    if (due == due_.end()) return;
    engine_->ReleaseRemovedConstraints(priority);
    // Settings that become due meanwhile are taken too: the model delivers an unchanged notification only so
    // many times in a row.
    FirstException exception;
    while (FeatureInfo* const feature = TakeStrongest(due->second.features, priority)) {
        exception.Try([feature] { feature->ReleaseCapabilityConstraints(); });
        exception.Try([&] { engine_->RunConstraints(*feature, priority); });
        exception.Try([feature] { feature->ReleaseCapabilityConstraints(); });
    }
    exception.Close();
}

FeatureInfo* IConstraintEngineMkIIHost::TakeStrongest(std::vector<FeatureInfo*>& due,
                                                      ObserverPriorityEnum priority) {
    if (due.empty()) return nullptr;
    if (!std::exchange(isDueSorted_, true))
        for (auto& [pass, each] : due_) std::sort(each.features.begin(), each.features.end(), IsWeaker);
    FeatureInfo* const feature = due.back();
    due.pop_back();
    for (FeatureInfo::Pass& pass : feature->passes_)
        if (pass.priority == priority) pass.isDue = false;
    return feature;
}
bool IConstraintEngineMkIIHost::IsWeaker(FeatureInfo* left, FeatureInfo* right) {
    FeaturePriority const& priority = left->GetAssignedPriority();
    if (right->GetAssignedPriority().HigherThan(priority)) return true;
    if (priority.HigherThan(right->GetAssignedPriority())) return false;
    return right->GetFeatureIdWithContext().LessThan(left->GetFeatureIdWithContext());  // items of one list
}

void IConstraintEngineMkIIHost::ProcessMkIINotifierAtReadOnlyPriority() {
    engine_->ResetRunCounts();
    for (FeatureInfo* const feature : std::exchange(changed_, {})) {
        feature->ReleaseHold();
        feature->isValueChanged_ = false;
        feature->givenWayTo_.clear();
    }
    areChangesMarked_ = true;
    isReset_ = false;
    if (!std::exchange(isUndo_, false)) return;
    for (auto const& [path, feature] : featureInfos_)
        if (feature) feature->KeepPreviousIfRuledOut();  // the undo may have taken it back
}

// Lists of collections.

// How many of the first items are left. None when others stand among them now.
static std::optional<unsigned> CountRemaining(unsigned items, ListItemMoves const& moves) {
    unsigned remaining = 0, end = 0;
    for (unsigned item = 0; item < items; ++item)
        if (std::optional<std::uint32_t> const index = moves.GetNewIndex(item)) {
            ++remaining;
            end = std::max(end, *index + 1);
        }
    return end == remaining ? std::optional(remaining) : std::nullopt;
}

void IConstraintEngineMkIIHost::ProcessListItemMoves(FeatureIdWithContext const& list,
                                                     ListItemMoves const& moves) {
    if (!list.IsListOfValuesOfListOfAttributes()) return;
    FeatureIdWithContext listPath(list);
    listPath.EnsureParentListOfValuesHaveItemIds();
    SharedPtr<FeatureInfo> const context = GetFeatureInfo(listPath, false);
    if (!context) return;

    auto& counted = static_cast<ContextFeatureInfo&>(*context);
    std::optional<unsigned> const remaining =
        CountRemaining(counted.GetNumberOfItemsWithConstraints(), moves);
    counted.SetNumberOfKnownItems(CountRemaining(counted.GetNumberOfKnownItems(), moves).value_or(0));
    if (!remaining) {
        // Items have changed places with new ones, which have no constraints yet. Those of the others are the
        // same for all, and stay in their places.
        MoveMembers(listPath, moves, std::identity());
        return;
    }
    counted.SetNumberOfItemsWithConstraints(*remaining);
    // Item 0 stands for all items. It outlives the last of them, and its constraints are for the next one.
    auto const keepFirst = [](std::uint32_t item) { return item == 0 ? std::optional(item) : std::nullopt; };
    auto const move = [&moves](std::uint32_t item) { return moves.GetNewIndex(item); };
    if (*remaining == 0)
        MoveMembers(listPath, moves, keepFirst);
    else
        MoveMembers(listPath, moves, move);
}

void IConstraintEngineMkIIHost::MoveMembers(FeatureIdWithContext const& list, ListItemMoves const& moves,
                                            NewIndex const& getNewIndex) {
    ConstraintEngineMkII::RunScope const scope(*engine_);
    // Items before the first one that moves stay as they are.
    std::uint32_t firstMoved = 0;
    while (firstMoved < featureInfos_.size() && getNewIndex(firstMoved) == firstMoved &&
           moves.GetNewIndex(firstMoved) == firstMoved)
        ++firstMoved;
    FeatureIdWithContext from(list);
    if (firstMoved > 0) from.PushListOfValuesItemId(ListOfValuesItemId(firstMoved));
    auto const found = FindMembers(list, from);
    auto const first = firstMoved > 0 ? found.begin() : std::next(found.begin());  // without the list itself
    std::vector<FeatureInfos::node_type> members;
    for (auto next = first; next != found.end();) members.push_back(featureInfos_.extract(next++));

    std::size_t const itemPosition = list.GetElements().size();  // in their paths
    bool const isInnerList = list.GetNumberOfListOfValuesOfListOfAttributes() > 1;
    std::vector<SharedPtr<FeatureInfo>> removed;
    std::vector<FeatureInfo*> linked;  // to settings that have moved or gone
    for (auto& member : members) {
        SharedPtr<FeatureInfo> const feature = member.mapped();
        AttributeId const& element = *member.key().GetElements()[itemPosition];
        std::optional<std::uint32_t> index, realIndex;
        if (element.GetAttributeIdType() == AttributeId::kListOfValuesItem) {
            auto const item = static_cast<ListOfValuesItemId const&>(element).GetItemIndex();
            index = getNewIndex(item);
            realIndex = moves.GetNewIndex(item);
        }
        if (index) member.key().ChangeListOfValuesItemId(itemPosition, ListOfValuesItemId(*index));
        auto const moved =
            index ? featureInfos_.insert(std::move(member)) : FeatureInfos::insert_return_type{};
        if (!feature) continue;

        for (FeatureInfo* const dependent : feature->dependents_)
            if (!dependent->GetFeatureIdWithContext().StartsWith(list)) linked.push_back(dependent);
        if (moved.inserted) {
            feature->SetPath(moved.position->first);
            feature->isCurrentValueKnown_ = false;  // read since the items moved, it was another one's
            if (realIndex != index) feature->ForgetValues();
            // Item 0 stands for the others. Around inner lists, the counterpart changes with the item.
            if (firstMoved == 0 || isInnerList) linked.push_back(feature.Get());
        } else {
            removed.push_back(feature);
        }
    }
    // Nothing must lead to what has gone, or write to its place, even if the model throws further down.
    for (auto const& feature : removed) Forget(*feature);
    for (FeatureInfo* const feature : linked) feature->Unlink();
    unlinked_.insert(unlinked_.end(), linked.begin(), linked.end());
    std::vector<FeatureInfo*> const marked = engine_->Remove(removed);
    LinkMoved();
    for (auto const& feature : removed) RequestPasses(*feature);
    for (FeatureInfo const* const feature : marked) feature->NotifyOfStates();
    failure_.Close();
}

void IConstraintEngineMkIIHost::LinkMoved() {
    for (; !unlinked_.empty(); unlinked_.pop_back()) unlinked_.back()->Link();
}

void IConstraintEngineMkIIHost::Forget(FeatureInfo& feature) noexcept {
    feature.Unlink();
    feature.ForgetValues();
    feature.isCurrentValueKnown_ = true;  // none; its path may name another setting now
    for (auto& [priority, due] : due_) std::erase(due.features, &feature);
    std::erase(raised_, &feature);
    std::erase(changed_, &feature);
    std::erase(unlinked_, &feature);
}

}  // namespace drv
