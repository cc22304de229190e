#include "constraintengine/engine/constraintenginehost.h"

#include "constraintengine/engine/constraintengine.h"
#include "constraintengine/state/optionfeatureinfo.h"

inline namespace drv {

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

void IConstraintEngineMkIIHost::Schedule(FeatureInfo& feature) {
    feature.GetAssignedPriority();  // made now, for the model may throw and sorting must not
    for (FeatureInfo::Pass& pass : feature.passes_) {
        auto const [due, isNew] = due_.try_emplace(pass.priority);
        if (pass.priority < OBSERVER_PRIORITY_CONSTRAINTS_USER_INTENDED_CHANGES_COMPLETE &&
            feature.SetIsInHighPriorityPass(true))
            raised_.push_back(&feature);
        if (!pass.isDue) {
            due->second.push_back(&feature);
            pass.isDue = true;
            isDueSorted_ = false;
        }
        RequestNotifierPass(pass.priority, isNew);
    }
}

void IConstraintEngineMkIIHost::MarkAsChangedByUser(FeatureInfo& feature) {
    if (feature.SetIsChangedByUser(true)) changed_.push_back(&feature);
}

void IConstraintEngineMkIIHost::ProcessValueChange(FeatureInfo& feature) {
    if (!feature.IsValueChanged()) changed_.push_back(&feature);
    feature.OnValueChanged();
    if (areChangesMarked_) feature.ClearPrevious();
    // Special pages without a value of their own follow the job.
    for (FeatureInfo* const page : feature.dependents_)
        if (page->jobLevelCounterpart_ == &feature && page->IsApplicable() && !page->IsCurrentSpecified())
            Schedule(*page);
}

void IConstraintEngineMkIIHost::AddFeatureInfosForSettings(Settings const& settings) {
    // No value of before must be left, even if the model throws further down.
    std::vector<SharedPtr<FeatureInfo>> features;
    for (SettingIdWithContext const& path : settings)
        if (auto const feature = GetFeatureInfo(path, true)) {
            feature->isCurrentValueKnown_ = false;
            features.push_back(feature);
        }
    for (auto const& feature : features) {
        ProcessValueChange(*feature);
        if (areChangesMarked_) MarkAsChangedByUser(*feature);
        Schedule(*feature);
        if (feature->GetKind() == FeatureInfo::kContext)
            ProcessCollectionChange(feature->GetFeatureIdWithContext());
    }
}

// All that stands in a collection changes with it.
void IConstraintEngineMkIIHost::ProcessCollectionChange(FeatureIdWithContext const& path) {
    SharedPtr<ListOfValuesItemId> item;
    engine_->ExpandListOfCollectionsConstraints(
        GetFeatureInfo(*path.GetWithoutLeafListOfValuesItemId(item), true));
    for (auto member = featureInfos_.upper_bound(path);
         member != featureInfos_.end() && member->first.StartsWith(path); ++member)
        if (member->second) {
            ProcessValueChange(*member->second);
            Schedule(*member->second);
        }
}

void IConstraintEngineMkIIHost::ProcessFeatureChange(SettingIdWithContext const& path) {
    SharedPtr<FeatureInfo> const feature = GetFeatureInfo(path, false);
    if (!feature) return;
    std::vector<FeatureInfo*> features{feature.Get()};
    for (FeatureInfo* const item : feature->dependents_)
        if (item->representative_ == feature.Get()) features.push_back(item);
    for (FeatureInfo* const each : features) {
        each->OnCapabilitiesChanged();
        Schedule(*each);
    }
}

void IConstraintEngineMkIIHost::ClearPrevious() {
    for (auto const& [path, feature] : featureInfos_)
        if (feature) feature->ClearPrevious();
}

void IConstraintEngineMkIIHost::ProcessMkIINotifierChange(ObserverPriorityEnum priority) {
    isHighPriorityPass_ = priority <= OBSERVER_PRIORITY_FEATURE_SYNC_LOW;
    if (!isHighPriorityPass_) {
        areChangesMarked_ = false;
        for (FeatureInfo* const feature : std::exchange(raised_, {})) feature->SetIsInHighPriorityPass(false);
    }
    auto const due = due_.find(priority);
    if (due == due_.end()) return;
    ConstraintEngineMkII::RunScope const scope(*engine_);
    while (FeatureInfo* const feature = TakeStrongest(due->second, priority)) {
        feature->ReleaseCapabilityConstraints();
        engine_->RunConstraints(*feature, priority);
        feature->ReleaseCapabilityConstraints();
    }
}

// What an exception leaves over waits for the next pass.
FeatureInfo* IConstraintEngineMkIIHost::TakeStrongest(std::vector<FeatureInfo*>& due,
                                                      ObserverPriorityEnum priority) {
    if (due.empty()) return nullptr;
    if (!std::exchange(isDueSorted_, true))
        for (auto& [pass, features] : due_) std::sort(features.begin(), features.end(), IsWeaker);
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
        feature->SetIsChangedByUser(false);
        feature->isValueChanged_ = false;
    }
    areChangesMarked_ = true;
}

// Lists of collections.

void IConstraintEngineMkIIHost::ProcessSettingsListItemsDeleted(
    FeatureIdWithContext const& list, std::vector<ListOfValuesItemId> const& deleted) {
    if (!list.IsListOfValuesOfListOfAttributes()) return;
    NewIndexes newIndexes;
    for (ListOfValuesItemId const& item : deleted) newIndexes[item.GetItemIndex()] = std::nullopt;
    unsigned const remaining = GetNumberOfListItems(list);
    for (std::uint32_t old = 0, index = 0; index < remaining; ++old)
        if (newIndexes.try_emplace(old, index).second) ++index;
    if (remaining == 0) newIndexes[0] = 0;  // it stands for all items, and outlives the last of them
    MoveListItems(list, newIndexes);
}

void IConstraintEngineMkIIHost::ProcessSettingsListItemsReordered(
    FeatureIdWithContext const& list, ListOfValues::Renumberings const& renumberings) {
    NewIndexes newIndexes;
    for (auto const& [oldItem, newItem] : renumberings)
        newIndexes[oldItem.GetItemIndex()] = newItem.GetItemIndex();
    MoveListItems(list, newIndexes);
}

void IConstraintEngineMkIIHost::MoveListItems(FeatureIdWithContext const& list,
                                              NewIndexes const& newIndexes) {
    FeatureIdWithContext listPath(list);
    listPath.EnsureParentListOfValuesHaveItemIds();
    SharedPtr<FeatureInfo> const context = GetFeatureInfo(listPath, false);
    if (!context) return;
    ConstraintEngineMkII::RunScope const scope(*engine_);
    unsigned const level = listPath.GetNumberOfListOfValuesOfListOfAttributes() - 1;

    std::vector<std::pair<FeatureIdWithContext, SharedPtr<FeatureInfo>>> members;
    std::vector<SharedPtr<FeatureInfo>> removed;
    auto const first = featureInfos_.upper_bound(listPath);
    auto last = first;
    for (; last != featureInfos_.end() && last->first.StartsWith(listPath); ++last) {
        FeatureIdWithContext path;
        FeatureIdWithContext rest;
        SharedPtr<ListOfValuesItemId> item;
        last->first.SplitAtListOfValuesOfListOfAttributes(level, path, rest, item);
        auto const newIndex = item ? newIndexes.find(item->GetItemIndex()) : newIndexes.end();
        if (newIndex == newIndexes.end()) {
            members.emplace_back(last->first, last->second);
        } else if (newIndex->second) {
            path.PushListOfValuesItemId(ListOfValuesItemId(*newIndex->second)).PushSettingIdWithContext(rest);
            members.emplace_back(path, last->second);
        } else if (last->second) {
            removed.push_back(last->second);
        }
    }
    featureInfos_.erase(first, last);
    for (auto const& [path, feature] : members) {
        featureInfos_.emplace(path, feature);
        if (feature) feature->SetPath(path);
    }
    for (auto const& feature : removed) Remove(feature);
    for (auto const& [path, feature] : members)
        if (feature) feature->Link();

    auto& counted = static_cast<ContextFeatureInfo&>(*context);
    unsigned items = counted.GetNumberOfItemsWithConstraints();
    for (auto const& [oldIndex, newIndex] : newIndexes)
        if (!newIndex && oldIndex < counted.GetNumberOfItemsWithConstraints()) --items;
    counted.SetNumberOfItemsWithConstraints(items);
}

void IConstraintEngineMkIIHost::Remove(SharedPtr<FeatureInfo> const& feature) {
    for (auto& [priority, features] : due_) std::erase(features, feature.Get());
    std::erase(raised_, feature.Get());
    std::erase(changed_, feature.Get());
    feature->Unlink();
    engine_->Remove(feature);
}

}  // namespace drv
