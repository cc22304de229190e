#include "datamodel/transactions/transaction.h"

#include "datamodel/datamodeldll/settings/featurepolicies.h"
#include "datamodel/datamodeldll/settings/settings.h"

namespace drv {

namespace {

// Takes a version out of what its node knows.
void Forget(PreviousVersion const& version, PreviousVersion*& latest) noexcept {
    PreviousVersion** link = &latest;
    while (*link != &version) link = &(*link)->older;
    *link = version.older;
}

bool IsCollection(AttributeValue const& value) {
    return value.GetAttributeValueType() == AVTE_LISTOFATTRIBUTES;
}

// A collection, or a list of them.
bool HoldsSettings(AttributeValue const& value) {
    return IsCollection(value) ||
           (value.GetAttributeValueType() == AVTE_LISTOFVALUES &&
            static_cast<ListOfValues const&>(value.GetListValue()).GetElementSyntax() ==
                AVTE_LISTOFATTRIBUTES);
}

std::vector<Attribute const*> GetMembersOnlyIn(ListValue const& collection, ListValue const& other) {
    std::vector<Attribute const*> members;
    for (std::size_t i = 0; i < collection.GetSize(); ++i) {
        Attribute const* const member = collection.GetAttribute(i);
        if (other.GetAttribute(i) != member && other.GetAttribute(*member->GetAttributeIdPtr()) != member)
            members.push_back(member);
    }
    return members;
}

bool IsTransactable(Attribute const& member, FeaturePolicies const& policies) {
    AttributeId const& id = *member.GetAttributeIdPtr();
    return id.GetAttributeIdType() == AttributeId::kFeature &&
           policies.IsTransactable(static_cast<FeatureId const&>(id));
}

bool IsInDraft(Transactor const* node, FeaturePolicies const& policies) {
    for (; node && node->GetAttributeIdPtr(); node = node->GetParentTransactorPtr())
        if (AttributeId const& id = *node->GetAttributeIdPtr();
            id.GetAttributeIdType() == AttributeId::kFeature &&
            policies.IsDraft(static_cast<FeatureId const&>(id)))
            return true;
    return false;
}

bool HoldsNothing(AttributeValue const& value) {
    if (!value.IsList()) return !value.IsSpecified();
    return !(IsCollection(value) && value.IsSpecified()) && !value.GetListValue().ContainsSpecifiedValue();
}

// Nodes that a list has kept tell themselves what has changed in them.
bool IsChanged(PreviousVersion const& version, FeaturePolicies const& policies, Transaction::Scope scope) {
    if (scope == Transaction::kWorthKeeping && IsInDraft(version.node, policies)) return false;
    AttributeValue const &current = *version.node->GetAttributeValuePtr(), &previous = *version.value;
    if (!current.IsList() || current.GetAttributeValueType() != previous.GetAttributeValueType() ||
        current.IsSpecified() != previous.IsSpecified())
        return !current.IsEqual(previous);
    ListValue const &now = current.GetListValue(), &before = previous.GetListValue();
    if (IsCollection(current)) {
        if (!GetMembersOnlyIn(before, now).empty()) return true;
        auto const added = GetMembersOnlyIn(now, before);
        return std::any_of(added.begin(), added.end(), [&](Attribute const* member) {
            return IsTransactable(*member, policies) &&
                   (scope == Transaction::kAll ||
                    !(IsInDraft(member, policies) || HoldsNothing(*member->GetAttributeValuePtr())));
        });
    }
    if (now.GetSize() != before.GetSize()) return true;
    for (std::size_t i = 0; i < now.GetSize(); ++i) {
        Attribute const &item = *now.GetAttribute(i), &old = *before.GetAttribute(i);
        AttributeValue const& value = *item.GetAttributeValuePtr();
        if (&item != &old && (value.IsList() || !value.IsEqual(*old.GetAttributeValuePtr()))) return true;
    }
    return false;
}

// Adds a setting with all that a collection holds. A list speaks for its items.
void CollectSettings(Settings const& settings, SharedPtr<SettingIdWithContext> const& path,
                     AttributeValue const& value, SetOfSettingIds& changed) {
    SetOfSettingIds unused;
    if (IsCollection(value)) settings.CollectMembers(*path, value.GetListValue(), false, changed, unused);
    changed.InsertSetting(path);
}

// What a collection has got since it was recorded will go, and what it has lost will come back. What nobody
// can undo, such as the state of the device, stays.
void CompareMembers(Settings const& settings, SettingIdWithContext const& collection,
                    ListValue const& current, ListValue& previous, SetOfSettingIds& changed) {
    auto const collect = [&](Attribute const& member) {
        CollectSettings(settings,
                        settings.CreateChildSettingId(collection, *member.GetAttributeIdPtr(), true),
                        *member.GetAttributeValuePtr(), changed);
    };
    for (Attribute const* const lost : GetMembersOnlyIn(previous, current)) collect(*lost);
    for (Attribute const* const added : GetMembersOnlyIn(current, previous)) {
        if (IsTransactable(*added, settings.GetFeaturePolicies()))
            collect(*added);
        else if (!previous.GetAttribute(*added->GetAttributeIdPtr()))
            previous.AddAttribute(*added);
    }
}

void PutBack(PreviousVersion& version) {
    Attribute& node = *version.node;
    // An item has the number of its place, which others may have changed since: its list sees to that.
    if (version.id->GetAttributeIdType() != AttributeId::kListOfValuesItem) node.SetAttributeId(version.id);
    node.SetAttributeValue(std::move(version.value));
    if (node.GetAttributeValuePtr()->GetAttributeValueType() != AVTE_LISTOFVALUES) return;
    ListOfValues::Renumberings unreported;
    static_cast<ListOfValues&>(*node.GetAttributeValuePtr()).RenumberListOfValuesItemIds(unreported);
}

SetOfSettingIds WithoutListItems(SetOfSettingIds const& changed) {
    SetOfSettingIds settings;
    SettingIdWithContext const* list = nullptr;
    for (auto const& path : changed) {  // a path stands right before those that continue it
        if (list && path->StartsWith(*list)) continue;
        list = path->IsListOfValuesOfListOfAttributes() ? path.Get() : nullptr;
        settings.InsertSetting(path);
    }
    return settings;
}

// What becomes of the items of a list of collections: some go, and those that come back push others on.
struct MovedItems {
    SharedPtr<SettingIdWithContext> list;
    std::vector<ListOfValuesItemId> deleted;
    ListOfValues::Renumberings moved;  // once those are gone
};
MovedItems FindMovedItems(SharedPtr<SettingIdWithContext> const& list, ListValue& now, ListValue& before) {
    std::map<Attribute const*, std::uint32_t> places;
    for (std::uint32_t i = 0; i < before.GetSize(); ++i) places[before.GetAttribute(i)] = i;
    MovedItems items{.list = list, .deleted = {}, .moved = {}};
    std::uint32_t remaining = 0;
    for (std::uint32_t i = 0; i < now.GetSize(); ++i) {
        auto const place = places.find(now.GetAttribute(i));
        if (place == places.end())
            items.deleted.emplace_back(i);
        else if (std::uint32_t const index = remaining++; index != place->second)
            items.moved.emplace_back(index, place->second);
    }
    return items;
}

// The lists speak for the items that come or go, and not for what has changed in those that stay.
SetOfSettingIds GetChangesInItems(std::vector<MovedItems> const& lists, SetOfSettingIds const& changed) {
    SetOfSettingIds inItems;
    for (auto const& path : changed)
        if (path->GetLeafAttributeId().GetAttributeIdType() != AttributeId::kListOfValuesItem &&
            std::any_of(lists.begin(), lists.end(), [&path](MovedItems const& items) {
                return path->StartsWith(*items.list) && !(*path == *items.list);
            }))
            inItems.InsertSetting(path);
    return inItems;
}

}  // namespace

Transaction::~Transaction() {
    for (auto const& version : versions_)
        if (version.node) Forget(version, version.node->latestVersion_);
}

// The collections and lists that have lost a node speak for it, except for a plain value in a list, which may
// have been replaced by one that is equal to what it was in the end.
bool Transaction::HasChanges(FeaturePolicies const& policies, Scope scope) const {
    return std::any_of(versions_.begin(), versions_.end(), [&](PreviousVersion const& version) {
        if (!version.node) return false;
        bool const isItem = version.id->GetAttributeIdType() == AttributeId::kListOfValuesItem;
        bool const counts = (isItem && !version.value->IsList()) || version.node->CanBeTransacted();
        return counts && IsChanged(version, policies, scope);
    });
}

void Transaction::Record(Transactor& transactor) {
    PreviousVersion* const latest = transactor.latestVersion_;
    if ((latest && latest->transaction == this) || !transactor.CanBeTransacted()) return;
    auto* const node = dynamic_cast<Attribute*>(&transactor);
    if (!node || !node->GetAttributeValuePtr()) return;
    versions_.push_back({this, node, node->GetAttributeIdAsSharedPtr(),
                         node->GetAttributeValuePtr()->ShallowClone(), latest});
    transactor.latestVersion_ = &versions_.back();
}

void Transaction::Merge(Transaction& next) {
    for (auto version = next.versions_.begin(); version != next.versions_.end();) {
        if (version->node && !(version->older && version->older->transaction == this)) {
            version->transaction = this;
            ++version;
            continue;
        }
        if (version->node) Forget(*version, version->node->latestVersion_);
        version = next.versions_.erase(version);
    }
    versions_.splice(versions_.end(), next.versions_);
    isAlone_ = isAlone_ && next.isAlone_;
}

void Transaction::Predate(FeaturePolicies const& policies) {
    for (PreviousVersion& version : versions_) {
        if (!version.node || !version.older) continue;
        AttributeValue const &before = *version.value, &now = *version.node->GetAttributeValuePtr();
        if (HoldsSettings(before) || HoldsSettings(now)) {
            // What it held before it was specified counted for nothing.
            bool const isNew = !before.IsSpecified() && now.IsSpecified();
            bool const isGone = before.IsSpecified() && !now.IsSpecified();
            for (auto* older = version.older; older; older = older->older) {
                if (isNew)
                    older->value = now.ShallowClone();
                else
                    older->value->GetListValue().FollowChanges(before.GetListValue(), now.GetListValue());
                if (isGone) older->value->SetIsSpecified(false);
            }
        } else if (auto const path = version.node->GetSettingIdWithContext();
                   path && policies.IsDeviceOnly(*path)) {
            for (auto* older = version.older; older; older = older->older) {
                older->transaction->NoteOtherChanges();  // also when the device has only confirmed a value
                older->node = nullptr;
            }
            version.older = nullptr;
        }
    }
}

void Transaction::Undo(Settings& settings) {
    SetOfSettingIds changed, unused;
    std::vector<PreviousVersion const*> away;  // their nodes have no place in the tree now, but may get one
    std::vector<PreviousVersion const*> switched;  // lists that become specified again, or unspecified
    std::vector<MovedItems> moved;
    for (auto const& version : versions_) {
        if (!version.node) continue;
        AttributeValue& current = *version.node->GetAttributeValuePtr();
        if (version.value->IsList() && current.IsSpecified() != version.value->IsSpecified())
            switched.push_back(&version);
        SharedPtr<SettingIdWithContext> const path = version.node->GetSettingIdWithContext();
        if (!path) {
            away.push_back(&version);
            continue;
        }
        if (IsCollection(current) && IsCollection(*version.value))
            CompareMembers(settings, *path, current.GetListValue(), version.value->GetListValue(), changed);
        if (path->IsListOfValuesOfListOfAttributes())
            moved.push_back(FindMovedItems(path, current.GetListValue(), version.value->GetListValue()));
        if (current.IsList())
            changed.InsertSetting(path);
        else
            changed.InsertSettingWithList(*path);
    }
    SetOfSettingIds const changedInItems = GetChangesInItems(moved, changed);
    for (auto version = versions_.rbegin(); version != versions_.rend(); ++version)
        if (version->node) PutBack(*version);
    settings.GetFeatureListCache().RemoveEntriesFrom(FeatureIdWithContext());
    for (auto const* const version : away)
        if (auto path = version->node ? version->node->GetSettingIdWithContext() : nullptr)
            CollectSettings(settings, std::move(path), *version->node->GetAttributeValuePtr(), changed);
    changed = WithoutListItems(changed);
    for (auto const* const version : switched)
        if (auto const path = version->node ? version->node->GetSettingIdWithContext() : nullptr) {
            ListValue const& list = version->node->GetAttributeValuePtr()->GetListValue();
            settings.CollectMembers(*path, list, list.IsSpecified(), changed, unused);
        }

    // Whatever an observer throws that hears at once, the others are notified.
    FirstException failure;
    ChangesFrom const origin(isAlone_ ? ChangeOrigin::kUndo : ChangeOrigin::kUser,
                             settings.GetFeatureChangeObserverManager());
    MassSet massSet(settings.GetFeatureChangeObserverManager());
    failure.Try([&] {
        MassSet reports(settings);  // until it ends, what is reported follows its list items
        settings.ReportChangesForSettings(changedInItems);
        for (MovedItems const& items : moved) {
            settings.ReportListItemsDeleted(*items.list, items.deleted);
            if (!items.moved.empty()) settings.ReportListItemsReordered(*items.list, items.moved);
        }
        settings.ReportChangesForSettings(std::move(changed));
        reports.Close();
    });
    massSet.Close();
    failure.Close();
}

}  // namespace drv
