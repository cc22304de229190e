/*
 * Keeps the handles on the papers of one list in step with the settings, where the papers
 * themselves stand. Deletions go to the settings first; the event that reports them brings the
 * moves by which each handle gets its new path or is retired. Handles are reused and, once
 * retired, still kept, because selections and summaries hold plain pointers to them. The order of
 * the handles may differ from that in the settings until the papers there are swapped into place.
 */
#include "datamodel/namedpaper/namedpaperlist.h"

#include "datamodel/attributes/listitemmoves.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/namedpaper/namedpaperservices.h"
#include "datamodel/namedpaper/paperfeatures.h"
#include "datamodel/notifications/notification.h"

namespace drv {

void SelectedNamedPaperItems::DeselectItem(NamedPaperItem const* item) {
    auto const found = std::ranges::find(GetItems(), item);
    if (found != GetItems().end()) items_.RemoveItem(static_cast<std::size_t>(found - GetItems().begin()));
}

bool SelectedNamedPaperItems::IsSelected(NamedPaperItem const* item) const {
    return std::ranges::find(GetItems(), item) != GetItems().end();
}

NamedPaperItem& SelectedNamedPaperItems::GetFirstSelectedItem() const {
    if (!AreAnySelected())
        Throw<ExceptionIteratorOutOfBounds>("SelectedNamedPaperItems::GetFirstSelectedItem");
    return *GetItems().front();
}

NamedPaperItemList::NamedPaperItemList(FeatureServices& services, Settings& settings, bool isUserList)
    : services_(services), settings_(settings), isUserList_(isUserList), path_(paper::GetList(isUserList)) {
    for (EventEnum const event : {EVENT_SETTINGS_LIST_ITEMS_DELETED, EVENT_SETTINGS_LIST_ITEMS_REORDERED})
        services.RegisterObserver(*this, event, OBSERVER_PRIORITY_EVENT_DEFAULT);
}

bool NamedPaperItemList::ContainsItem(NamedPaperItem const* item) const {
    return std::ranges::any_of(GetItems(), [&](auto const& each) { return each.Get() == item; });
}

bool NamedPaperItemList::operator==(NamedPaperItemList const& other) const {
    return std::ranges::equal(GetItems(), other.GetItems());
}

// Handles are matched by index, so a paper that is still there keeps its handle. With two papers
// in the settings and handles at 0, 1 and 2, the last is retired, as is a second handle for the
// same index. An unspecified list counts as empty.
void NamedPaperItemList::ReinitializeFromSettings() {
    std::size_t const size = settings_.IsSpecified(path_) ? settings_.GetNumberOfListItems(path_) : 0;
    Items papers(size);
    for (auto const& item : GetItems()) {
        std::size_t const index = GetItemIndex(item->GetFeatureIdWithContext());
        if (index < size && !papers[index])
            papers[index] = item;
        else
            Retire(item);
    }
    items_.RemoveAllItems();
    for (unsigned index = 0; index < size; ++index) {
        if (papers[index])
            papers[index]->ReinitializeFromSettings();
        else
            papers[index] = MakeShared<NamedPaperItem>(settings_, index, isUserList_);
        items_.AddItem(std::move(papers[index]));
    }
    SortList();
}

void NamedPaperItemList::AddNamedPaper(NamedPaperItem const& paper) {
    // The paper goes before the first one whose name comes later, thus behind those of the same
    // name. Temporary papers are passed over, as their position says nothing about the order.
    // Between "Bond" and "Gloss", "Card" gets index 1.
    auto const next = std::ranges::find_if(
        GetItems(), [&](auto const& item) { return !item->IsTemporary() && paper < *item; });
    items_.InsertItem(static_cast<std::size_t>(next - GetItems().begin()), MakeShared<NamedPaperItem>(paper));
}

void NamedPaperItemList::EditAndCreateNamedPaper(SelectedNamedPaperItems const& selected, ValueId const& name,
                                                 NamedPaperItem& paper) {
    if (selected.GetNumberSelected() != 1 || paper.IsDeleted()) return;
    // The name decides where the paper is inserted, so it is set first. The selected paper goes
    // last, when its successor is already in the list.
    paper.SetNameInSettings(name);
    AddNamedPaper(paper);
    DeleteItems(selected);
}

void NamedPaperItemList::DeleteItem(NamedPaperItem const* item) {
    if (ContainsItem(item)) settings_.DeleteListItem(item->GetFeatureIdWithContext());
}

void NamedPaperItemList::DeleteItems(SelectedNamedPaperItems const& selected) {
    // All indexes are collected before anything is deleted: without the paper at 1, the one at 3
    // would already be at 2.
    std::vector<ListOfValuesItemId> deleted;
    for (auto const* const item : selected.GetItems())
        if (ContainsItem(item)) deleted.emplace_back(GetItemIndex(item->GetFeatureIdWithContext()));
    if (deleted.empty()) return;
    MassSet massSet(services_);
    settings_.DeleteListItems(path_, deleted);
    FixAllItemMappings();
    massSet.Close();
}

void NamedPaperItemList::DeleteAllItems() { settings_.DeleteAllListItems(path_); }

void NamedPaperItemList::ProcessNotification(INotification const& notification, unsigned) {
    auto const* const event = dynamic_cast<EventWithFeatureNotification const*>(&notification);
    if (event && event->GetListItemMoves() && event->GetFeatureIdWithContext() == path_)
        FixItemMappings(*event->GetListItemMoves());
}

// Owning the item here keeps pointers to it valid, so that their holders can still ask whether it
// is deleted. The caller takes it out of the items.
void NamedPaperItemList::Retire(SharedPtr<NamedPaperItem> const& item) {
    item->GetPlace()->isDeleted = true;
    deleted_.push_back(item);
}

// Only the handles go; the papers in the settings stay.
void NamedPaperItemList::RemoveAllListItems() {
    for (auto const& item : GetItems()) Retire(item);
    items_.RemoveAllItems();
}

void NamedPaperItemList::FixItemMappings(ListItemMoves const& moves) {
    auto const move = [&](NamedPaperItem::Place& place) {
        auto const index = moves.GetNewIndex(GetItemIndex(place.path));
        if (index)
            place.path = GetListItem(path_, *index);
        else
            place.isDeleted = true;
    };
    // A place that nobody else holds needs no care any more. A deleted one must go before the
    // moves are applied, since its old index may now belong to another paper.
    std::erase_if(prepared_, [](auto const& place) { return place.IsUnshared() || place->isDeleted; });
    for (auto const& place : prepared_) move(*place);
    // From the end, so that removing an item doesn't shift those still to be visited.
    for (std::size_t i = GetSize(); i-- > 0;) {
        move(*GetItems()[i]->GetPlace());
        if (!GetItems()[i]->IsDeleted()) continue;
        Retire(GetItems()[i]);
        items_.RemoveItem(i);
    }
}

// Brings the papers in the settings into the order of the items.
void NamedPaperItemList::FixAllItemMappings() {
    // Each round settles position i for good. Papers at 2, 0 and 1 need a swap of 0 with 2, then
    // of 1 with 2. That works only if the paths are right again after each swap, as the index is
    // read anew every time.
    for (unsigned i = 0; i < GetItems().size(); ++i)
        settings_.SwapListItems(path_, ListOfValuesItemId(i),
                                ListOfValuesItemId(GetItemIndex(GetItems()[i]->GetFeatureIdWithContext())));
}

void NamedPaperSummaryItemList::PopulateFromNamedPaperServices(NamedPaperServices& services) {
    // These are plain pointers in the order of the list; later changes there need another call.
    items_.clear();
    for (auto const& item : services.GetNamedPaperItemList().GetItems()) items_.push_back(item.Get());
}

}  // namespace drv
