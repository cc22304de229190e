/*
 * Keeps items in memory in step with a list in the settings, in which each item stands for the
 * entry at its index. Notifications mark the items stale, and they are loaded anew if they differ
 * from the entries. Edits go through a draft: FillDraft fills it from the selected items, and
 * GetItemForDraft or GetItemsWithDraftLaidOver finds or makes the items for the result.
 * StoreChanges writes pages and deletes entries, which shifts indexes, so a reload has to follow
 * before MergeNewItems unites new items with equal ones.
 */
#include "datamodel/specialpages/specialpageitem.h"

#include <algorithm>
#include <map>
#include <set>

#include "base/exception.h"
#include "base/format.h"
#include "datamodel/attributes/valuehash.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/settings/resetcollection.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kMedia = FeatureNamed("media");
constexpr tagFeatureEnum kMediaSize = FeatureNamed("media-size");
constexpr tagFeatureEnum kWidth = FeatureNamed("x-dimension");
constexpr tagFeatureEnum kHeight = FeatureNamed("y-dimension");
constexpr tagFeatureEnum kEffective = FeatureNamed("kdrv-effective-col");

// A list hears at once that it is stale. It is loaded when its turn comes, or when somebody needs it.
constexpr ObserverPriorityEnum kPriorities[] = {OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION,
                                                OBSERVER_PRIORITY_PRIVILEGED};

char const* GetStatusText(SpecialPageItem::ProcessingStatus status) {
    switch (status) {
        case SpecialPageItem::PROCESSING_STATUS_UNCHANGED:
            return " [UNCHANGED]";
        case SpecialPageItem::PROCESSING_STATUS_NEW:
            return " [NEW]";
        case SpecialPageItem::PROCESSING_STATUS_MODIFIED:
            return " [MODIFIED]";
        case SpecialPageItem::PROCESSING_STATUS_TO_BE_DELETED:
            return " [TO BE DELETED]";
    }
    // Reached only for a value that is none of the four above.
    return "";
}

// Answers null for a missing collection, a missing member and a member that isn't specified alike,
// so callers need not tell these cases apart.
AttributeValue const* FindSpecified(AttributeValue const* collection, FeatureId const& member) {
    Attribute const* const found = collection ? collection->GetListValue().GetAttribute(member) : nullptr;
    return found && found->GetAttributeValuePtr()->IsSpecified() ? found->GetAttributeValuePtr() : nullptr;
}

// Compares by value if the member is specified on both sides. Otherwise at least one pointer is
// null, and they differ exactly if the member was specified or taken away meanwhile. Without a
// collection from before, each specified member counts as changed.
bool IsChanged(AttributeValue const& now, AttributeValue const* before, FeatureId const& member) {
    AttributeValue const* const value = FindSpecified(&now, member);
    AttributeValue const* const old = FindSpecified(before, member);
    return value && old ? !value->IsEqual(*old) : value != old;
}

// Finds items of a list that are alike, without comparing each with each.
class KindsOfItems {
public:
    // Keeps references to the path and the ignored features, so both must outlive it. It remembers
    // items by index, so no entry before them may be deleted while it is in use.
    KindsOfItems(Settings const& settings, FeatureIdWithContext const& list,
                 Settings::SettingIds const& ignored)
        : settings_(settings), list_(list), ignored_(ignored) {}

    // The first item that was added and is like this one. If there is none, this one is added and answered.
    unsigned FindOrAdd(unsigned item) {
        FeatureIdWithContext const path = GetListItem(list_, item);
        ListValue const* const members = settings_.FindListValue(path);
        // The hash leaves out the same features as the comparison below. Otherwise items that
        // differ only in these would land under different hashes and never be compared. An entry
        // without a list value goes under 0.
        std::uint32_t const hash = members ? GetHash(*members, ignored_) : 0;
        auto const [from, to] = items_.equal_range(hash);
        // An equal hash only narrows the search, as different items may share one. The settings
        // decide.
        auto const like = std::find_if(from, to, [&](auto const& other) {
            return settings_.AreSettingValuesEqual(GetListItem(list_, other.second), path, ignored_);
        });
        // For entries of the kinds A, B, A the answers are 0, 1, 0. An item that is like another
        // isn't added, so its entry may be overwritten afterwards.
        return like == to ? items_.emplace(hash, item)->second : like->second;
    }

private:
    Settings const& settings_;
    FeatureIdWithContext const& list_;
    Settings::SettingIds const& ignored_;
    std::multimap<std::uint32_t, unsigned> items_;  // by their hashes
};

}  // namespace

unsigned SpecialPageItem::DeriveIndexInSettingsFromFeatureIdWithContext(FeatureIdWithContext const& path) {
    return GetItemIndex(path);
}

// Answers true if the paper was already given, by its name or by both dimensions, and false if the
// size had to be written. If only one dimension is there, both are replaced, so that the size
// never mixes two sources.
bool SpecialPageItem::EnsurePaperSizeIsSpecified(Dimension const& width, Dimension const& height) {
    if (settings_.IsSpecified(FeatureIdWithContext(path_, kMedia))) return true;
    FeatureIdWithContext const paper(path_, kMediaCollection), size(paper, kMediaSize);
    FeatureIdWithContext const widthPath(size, kWidth), heightPath(size, kHeight);
    if (settings_.IsSpecified(widthPath) && settings_.IsSpecified(heightPath)) return true;
    // In a collection that was cleared, a size would count for nothing. What else it had stays away.
    for (FeatureIdWithContext const& collection : {paper, size})
        if (!settings_.IsSpecified(collection)) settings_.SetValueOrClear(collection, nullptr);
    settings_.SetDimensionValue(widthPath, width);
    settings_.SetDimensionValue(heightPath, height);
    return false;
}

CKString SpecialPageItem::GetDumpDisplayString(bool verbose) const {
    return KelvoUtilities::SafeFormatString("Settings Index: %ld, %s%s", GetIndexInSettings(),
                                            path_.GetDumpDisplayString(verbose),
                                            CKString(GetStatusText(status_)));
}

SpecialPageItemList::SpecialPageItemList(DataModelObserverInterfaces& observers, Settings& settings,
                                         tagFeatureEnum root, tagFeatureEnum draft,
                                         std::initializer_list<tagFeatureEnum> pageFeatures)
    : observers_(observers), settings_(settings), root_(root), draft_(draft) {
    for (tagFeatureEnum const feature : pageFeatures) pageFeatures_.push_back(MakeShared<FeatureId>(feature));
    // The page features are never taken from a draft, since pages belong to the single item.
    // AddFeaturesToExcludeFromUICopy can add more.
    notCopied_ = pageFeatures_;
    RegisterForChangeNotifications();
}

SpecialPageItemList::~SpecialPageItemList() {
    try {
        // An exception that left the destructor would end the program.
        UnregisterForChangeNotifications();
    } catch (std::exception const&) {  // for want of memory. Observers that have gone are never told.
    }
}

// Registers once for each priority, as ProcessNotification does a different job for each. The flag
// makes a repeated call do nothing.
void SpecialPageItemList::RegisterForChangeNotifications() {
    if (isRegistered_) return;
    for (ObserverPriorityEnum const priority : kPriorities)
        observers_.RegisterObserver(*this, settings_.GetSettingsInstanceId(),
                                    FeatureIdWithContext(root_, kAnyFeature), FEAT_CHANGE_VALUE_CHANGED,
                                    priority);
    isRegistered_ = true;
}

void SpecialPageItemList::UnregisterForChangeNotifications() {
    if (!isRegistered_) return;
    for (ObserverPriorityEnum const priority : kPriorities)
        observers_.UnregisterObserver(*this, settings_.GetSettingsInstanceId(),
                                      FeatureIdWithContext(root_, kAnyFeature), FEAT_CHANGE_VALUE_CHANGED,
                                      priority);
    isRegistered_ = false;
}

// An undo, or whoever writes the settings himself, may change the pages of an item and nothing else.
void SpecialPageItemList::ProcessNotification(INotification const& notification, unsigned priority) {
    // Every priority but the immediate one loads. The immediate call only marks, so many changes
    // in a row can lead to a single reload.
    if (priority != OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION) return ReinitializeIfStale();
    // The cast relies on the registration, which asks for FEAT_CHANGE_VALUE_CHANGED alone.
    auto const& path = static_cast<FeatureChangeNotification const&>(notification).GetSettingIdWithContext();
    // A mark that is already set stays. A change to another member of an item, such as its paper,
    // doesn't set it, because items are loaded for their pages.
    isStale_ |= path == root_ || std::ranges::any_of(pageFeatures_, [&](auto const& feature) {
                    return path.Contains(*feature);
                });
}

// The status of a printer, and whoever loads settings, tells of all that there is. What a user has selected
// meanwhile stays selected when it is as before.
void SpecialPageItemList::ReinitializeIfStale() try {
    if (std::exchange(isStale_, false) && !AreItemsAsStored()) ReinitializeFromSettings();
} catch (...) {
    // The mark was taken down before the work began. Setting it again lets the next call retry,
    // instead of keeping a list that may be half loaded.
    isStale_ = true;
    throw;
}

// Checks both directions: each entry with pages needs an item that has the same pages, and the
// count at the end finds items whose entry has gone or has lost its pages.
bool SpecialPageItemList::AreItemsAsStored() const {
    std::size_t const size = settings_.IsSpecified(root_) ? settings_.GetNumberOfListItems(root_) : 0;
    std::size_t found = 0;
    for (unsigned index = 0; index < size; ++index) {
        if (!HasPages(index)) continue;
        Item const item = FindItemAt(index);
        if (!item || !item->AreAllPagesStored()) return false;
        ++found;
    }
    return found == items_.size();
}

// Drops all items and makes new ones, so pointers to the old ones no longer match in FindItem.
// Entries are loaded by ascending index, which gives items_ the order that FindItemAt needs.
void SpecialPageItemList::ReinitializeFromSettings() {
    isStale_ = false;
    RemoveAllListItems();
    if (!settings_.IsSpecified(root_)) return;
    std::size_t const size = settings_.GetNumberOfListItems(root_);
    for (unsigned index = 0; index < size; ++index)
        if (HasPages(index)) TryToLoadItem(index);
    // Runs over a copy, which keeps the loop and its items valid even if a write to the settings
    // changes items_.
    for (Item const& item : Items(items_))  // those in an old form
        if (item->GetProcessingStatus() == SpecialPageItem::PROCESSING_STATUS_MODIFIED) {
            item->SetProcessingStatus(SpecialPageItem::PROCESSING_STATUS_UNCHANGED);
            item->UpdatePagesInSettings();
        }
}

// An entry counts only if at least one of its page features is specified. One without pages stays
// in the settings but gets no item, so the indexes of the items can have gaps.
bool SpecialPageItemList::HasPages(unsigned indexInSettings) const {
    ListValue const* const item = settings_.FindListValue(GetItemPath(indexInSettings));
    return item && std::ranges::any_of(pageFeatures_, [&](auto const& feature) {
               Attribute const* const pages = item->GetAttribute(*feature);
               return pages && pages->GetAttributeValuePtr()->IsSpecified();
           });
}

// An entry that lacks its pages, or has a range such as 7 to 3, is passed over and left in the
// settings. MakeItem runs before anything is appended, so items_ is unchanged then. Other
// exceptions reach the caller.
SpecialPageItemList::Item SpecialPageItemList::TryToLoadItem(unsigned indexInSettings) {
    try {
        return items_.emplace_back(MakeItem(indexInSettings, kStored));
    } catch (ExceptionFeatureNotFound const&) {
    } catch (ExceptionFromGreaterThanToRange const&) {
    }
    return nullptr;
}

// For each item in the settings the first one that it is like, or -1 if there is none before it.
std::vector<int> SpecialPageItemList::IdentifyDuplicateItems() const {
    if (!settings_.IsSpecified(root_)) return {};
    std::vector<int> duplicates(settings_.GetNumberOfListItems(root_), -1);
    // Pages are ignored, so two entries are alike if they describe the same sheets for different
    // pages. For the kinds A, B, A, A, B the result is -1, -1, 0, 0, 1.
    KindsOfItems kinds(settings_, root_, pageFeatures_);
    for (unsigned item = 0; item < duplicates.size(); ++item)
        if (unsigned const first = kinds.FindOrAdd(item); first != item)
            duplicates[item] = static_cast<int>(first);
    return duplicates;
}

// Unites entries of one kind: the first that can be loaded takes over the pages of the later ones,
// which are then deleted. It leaves the list empty, so whoever needs the items has to load them
// afterwards.
void SpecialPageItemList::UpgradeListDataInSettings() {
    RemoveAllListItems();
    std::vector<int> const duplicates = IdentifyDuplicateItems();
    Items loaded(duplicates.size());  // the first good item of each kind
    std::vector<ListOfValuesItemId> merged;
    for (unsigned index = 0; index < duplicates.size(); ++index) {
        if (!HasPages(index)) continue;
        // All entries of a kind share the slot of the first. If duplicates is -1, -1, 0 and entry
        // 0 has no pages or can't be loaded, slot 0 is still empty when entry 2 comes, and entry 2
        // is loaded into it.
        Item& first = loaded[duplicates[index] < 0 ? index : duplicates[index]];
        if (!first) {
            first = TryToLoadItem(index);
            continue;
        }
        try {
            // Only an entry whose pages were taken over is noted for deletion. If reading them
            // throws, it stays in the settings.
            first->AddLocationFeaturesForItemInSettings(index);
            merged.emplace_back(index);
        } catch (ExceptionFeatureNotFound const&) {
        } catch (ExceptionFromGreaterThanToRange const&) {
        }
    }
    // The pages must be written before the deletion, which shifts the indexes under which the
    // items write.
    StoreChanges();
    if (!merged.empty()) settings_.DeleteListItems(root_, merged);
    // The items still carry their indexes from before the deletion.
    RemoveAllListItems();
}

void SpecialPageItemList::EnsurePaperSizeIsSpecified(Dimension const& width, Dimension const& height) {
    for (Item const& item : Items(items_)) item->EnsurePaperSizeIsSpecified(width, height);
}

// These features stay out when the draft is compared with an item or brought into one. FillDraft
// still copies them from the item to the draft.
void SpecialPageItemList::AddFeaturesToExcludeFromUICopy(Settings::SettingIds const& features) {
    notCopied_.insert(notCopied_.end(), features.begin(), features.end());
}

void SpecialPageItemList::AddSummaryItemsToSummaryItemList(SpecialPagesSummaryItemList& summary) const {
    for (auto const& item : items_) item->AddSummaryItemsToSummaryItemList(summary);
}

void SpecialPageItemList::DeleteAllItems() {
    settings_.DeleteAllListItems(root_);
    // Loads at once, so that the caller doesn't depend on a notification to see the empty list.
    ReinitializeFromSettings();
}

void SpecialPageItemList::FillDraft(SelectedSpecialPageItems const& selected) {
    // A copy only puts aside what an earlier draft has left, and with it what the user would choose there.
    ResetCollection(settings_, draft_.GetFeatureId().GetFeatureEnum());
    std::set<SpecialPageItem const*> seen;  // an item may have many rows
    for (auto const* const row : selected.GetRowsOfKind<SpecialPageSummaryItem>()) {
        auto const* const item = FindItem(row->GetSpecialPageItem());
        // Skips a row whose item is no longer in the list, and further rows of an item that was
        // already taken.
        if (!item || !seen.insert(item).second) continue;
        // The first item is copied whole except for its pages, and each further one is intersected
        // with what the draft holds by then.
        if (seen.size() == 1)
            settings_.CopyListOfAttributes(item->GetFeatureIdWithContext(), draft_, pageFeatures_);
        else
            settings_.IntersectSettingValues(item->GetFeatureIdWithContext(), draft_);
    }
    OpenDraft();
    // Where only some items describe their paper, the user may do so for all.
    FeatureIdWithContext const effective(draft_, kEffective);
    // The effective collection comes before the media collection inside it, as the outer one has
    // to be specified first.
    for (FeatureIdWithContext const& collection :
         {FeatureIdWithContext(draft_, kMediaCollection), effective, {effective, kMediaCollection}})
        if (settings_.Exists(collection) && !settings_.IsSpecified(collection))
            settings_.SetValueOrClear(collection, nullptr);
}

FeatureIdWithContext SpecialPageItemList::GetItemPath(std::size_t index) const {
    return GetListItem(root_, index);
}

// A binary search, so items_ must be sorted by index. With items at 0, 2 and 5, a search for 3
// stops at 5, and the comparison of the indexes turns this into null.
SpecialPageItemList::Item SpecialPageItemList::FindItemAt(unsigned indexInSettings) const {
    auto const found = std::ranges::lower_bound(items_, indexInSettings, {},
                                                [](Item const& item) { return item->GetIndexInSettings(); });
    return found != items_.end() && (*found)->GetIndexInSettings() == indexInSettings ? *found : nullptr;
}

// A row may still hold an item that a reload has replaced. Its index may then belong to another
// object, so the address has to match too.
SpecialPageListItem* SpecialPageItemList::FindItem(SpecialPageItem const& shown) const {
    Item const item = FindItemAt(shown.GetIndexInSettings());
    return item.get() == &shown ? item.get() : nullptr;
}

// The caller has already written the entry, and it must be the last one, because the item is
// appended to items_ without sorting. The list is specified as well, since loading treats an
// unspecified one as empty.
SpecialPageItemList::Item SpecialPageItemList::AddNewItem(unsigned indexInSettings) {
    settings_.SetIsSpecified(GetItemPath(indexInSettings), true);
    if (!settings_.IsSpecified(root_)) settings_.SetIsSpecified(root_, true);
    Item const item = MakeItem(indexInSettings, kNew);
    item->SetProcessingStatus(SpecialPageItem::PROCESSING_STATUS_NEW);
    newItems_.push_back(indexInSettings);
    return items_.emplace_back(item);
}

// Tries three ways in turn: an item that equals the draft, the entry of an item that is to be
// deleted, and a new entry at the end.
SpecialPageItemList::Item SpecialPageItemList::GetItemForDraft() {
    if (!settings_.IsSpecified(root_)) settings_.DeleteAllListItems(root_);  // nobody has seen them
    if (!settings_.IsSpecified(draft_)) settings_.SetIsSpecified(draft_, true);
    for (Item const& item : items_)
        if (settings_.AreSettingValuesEqual(item->GetFeatureIdWithContext(), draft_, notCopied_)) return item;
    // To delete one and make another would move all that follow.
    auto const deleted = std::find_if(items_.begin(), items_.end(), [](Item const& item) {
        return item->GetProcessingStatus() == SpecialPageItem::PROCESSING_STATUS_TO_BE_DELETED;
    });
    if (deleted != items_.end()) {
        Item const item = *deleted;
        // Its description changes, so MergeNewItems has to compare it like a new one. Its status
        // isn't touched here, and while that stays, StoreChanges deletes the entry.
        newItems_.push_back(item->GetIndexInSettings());
        settings_.CopyListOfAttributes(draft_, item->GetFeatureIdWithContext(), notCopied_);
        return item;
    }
    auto const index = static_cast<unsigned>(settings_.GetNumberOfListItems(root_));
    settings_.CopyListOfAttributes(draft_, GetItemPath(index), notCopied_);
    return AddNewItem(index);
}

// Answers one item for each original, in the same order, and the same item for an original that
// occurs twice. The originals themselves aren't changed.
SpecialPageItemList::Items SpecialPageItemList::GetItemsWithDraftLaidOver(
    std::vector<SpecialPageItem const*> const& originals) {
    KindsOfItems kinds(settings_, root_, pageFeatures_);
    // Only loaded items are entered, so FindItemAt finds an item for each index that comes back.
    for (Item const& item : items_) kinds.FindOrAdd(item->GetIndexInSettings());
    auto next = static_cast<unsigned>(settings_.GetNumberOfListItems(root_));
    std::map<SpecialPageItem const*, Item> targets;
    Items edited;
    // Uses up the state from which the user's changes are told. Without one, everything specified
    // in the draft counts as changed.
    auto const before = std::move(openedDraft_);
    for (SpecialPageItem const* const original : originals) {
        Item& target = targets[original];
        if (!target) {
            // Each result is first written to the entry behind the last one. With 4 entries, a
            // result like item 1 leaves next at 4, and the following result goes there too. If
            // that one is new, it becomes item 4 and next is 5.
            LayDraftOver(original->GetFeatureIdWithContext(), before.get(), GetItemPath(next));
            unsigned const like = kinds.FindOrAdd(next);
            target = like == next ? AddNewItem(next++) : FindItemAt(like);
        }
        edited.push_back(target);
    }
    settings_.DeleteListItem(GetItemPath(next));  // if the last one was like another
    return edited;
}

void SpecialPageItemList::LayDraftOver(FeatureIdWithContext const& original, AttributeValue const* before,
                                       FeatureIdWithContext const& edited) {
    // Starts from the item's own values and adds only what the user changed. If two items differ
    // in width and only the height is edited, each keeps its width.
    settings_.CopyListOfAttributes(original, edited, pageFeatures_);
    auto const draft = settings_.CloneAttributeValue(draft_);
    if (!draft) return;
    LayChangesOver(*draft, before, edited);
    // Who describes the paper takes none by its name, which the item may have and the draft hasn't.
    FeatureIdWithContext const name(edited, kMedia);
    if (settings_.IsSpecified(name) && !FindSpecified(draft.get(), kMedia) &&
        (IsChanged(*draft, before, kMediaCollection) || IsChanged(*draft, before, kEffective)))
        settings_.SetIsSpecified(name, false);
}

// What the user has changed in a collection, or taken out of it.
void SpecialPageItemList::LayChangesOver(AttributeValue const& now, AttributeValue const* before,
                                         FeatureIdWithContext const& edited) {
    ListValue const& members = now.GetListValue();
    for (std::size_t i = 0; i < members.GetSize(); ++i) {
        auto const& member = static_cast<FeatureId const&>(*members.GetAttribute(i)->GetAttributeIdPtr());
        // Excluded features are passed over at every depth, as the recursion comes through here
        // too.
        if (!IsChanged(now, before, member) ||
            std::ranges::any_of(notCopied_, [&](auto const& excluded) { return excluded->IsEqual(member); }))
            continue;
        FeatureIdWithContext const setting(edited, member);
        AttributeValue const* const value = FindSpecified(&now, member);
        if (!value) {
            // The member was specified when the draft was opened and isn't now, so it is taken
            // from the item as well.
            settings_.SetIsSpecified(setting, false);
        } else if (value->GetAttributeValueType() != AVTE_LISTOFATTRIBUTES) {
            settings_.SetValue(setting, value->Clone());
        } else {
            // A collection that the item didn't have is opened first, or the members written into
            // it wouldn't count.
            if (!settings_.IsSpecified(setting)) settings_.SetValueOrClear(setting, nullptr);
            // Goes into the collection instead of replacing it, so members that the user left
            // alone keep the item's values. If the collection is new in the draft, there is
            // nothing to compare with, and all its specified members are written.
            LayChangesOver(*value, FindSpecified(before, member), setting);
        }
    }
}

// Deletes last: until then, all items stand in the settings where they say.
void SpecialPageItemList::StoreChanges() {
    std::vector<ListOfValuesItemId> deleted;
    for (Item const& item : Items(items_)) {
        if (item->GetProcessingStatus() == SpecialPageItem::PROCESSING_STATUS_TO_BE_DELETED)
            deleted.emplace_back(item->GetIndexInSettings());
        else if (item->GetProcessingStatus() != SpecialPageItem::PROCESSING_STATUS_UNCHANGED)
            item->UpdatePagesInSettings();
    }
    if (deleted.empty()) return;
    settings_.DeleteListItems(root_, deleted);
    ListItemMoves const moves(deleted);
    // Only newItems_ follows the shift. If 1 and 3 are deleted, what stood at 4 now stands at 2.
    // The items keep their old indexes until the list is loaded again.
    for (unsigned& item : newItems_) item = moves.GetNewIndex(item).value_or(item);
}

// Needs a list that was loaded after the last deletion, because newItems_ already holds the
// shifted indexes.
void SpecialPageItemList::MergeNewItems() {
    // The set removes indexes that were noted twice and puts them in ascending order.
    std::set<unsigned> const added(newItems_.begin(), newItems_.end());
    newItems_.clear();
    if (added.empty()) return;
    KindsOfItems kinds(settings_, root_, pageFeatures_);
    // The older items are entered first, so a new item gives its pages to an older one and not the
    // reverse. New items that are alike unite in the one with the lowest index.
    for (Item const& item : items_)
        if (!added.contains(item->GetIndexInSettings())) kinds.FindOrAdd(item->GetIndexInSettings());
    bool isAnyMerged = false;
    for (unsigned const index : added) {
        Item const item = FindItemAt(index);
        // The entry may have no item any more, for instance if it has no pages.
        if (!item) continue;
        unsigned const like = kinds.FindOrAdd(index);
        if (like == index) continue;
        FindItemAt(like)->TakePagesFrom(*item);
        isAnyMerged = true;
    }
    if (isAnyMerged) StoreAndReload();
}

// The two belong together: after a deletion, the items would look for their entries at the wrong
// indexes.
void SpecialPageItemList::StoreAndReload() {
    StoreChanges();
    ReinitializeFromSettings();
}

}  // namespace drv
