// The user's view on the named papers: one of the two lists, sorted by name, what the user has selected of
// it, and what a dialog shows.
#pragma once

#include "base/observer.h"
#include "datamodel/namedpaper/namedpaperitem.h"
#include "utilities/cursorlist.h"

namespace drv {

class ListItemMoves;
class NamedPaperServices;

// The papers that the user has selected, in the order of selecting. They belong to their lists.
class SelectedNamedPaperItems {
public:
    void AddSelectedItem(NamedPaperItem* item) { items_.AddItem(item); }
    void DeselectItem(NamedPaperItem const* item);
    void Empty() noexcept { items_.RemoveAllItems(); }
    bool IsSelected(NamedPaperItem const* item) const;
    bool AreAnySelected() const noexcept { return !items_.IsEmpty(); }
    std::size_t GetNumberSelected() const noexcept { return items_.GetSize(); }
    std::vector<NamedPaperItem*> const& GetItems() const noexcept { return items_.GetItems(); }

    void ResetIndex() noexcept { items_.ResetIndex(); }
    bool HasMoreSelectedItems() const noexcept { return items_.HasMoreItems(); }
    // These throw ExceptionIteratorOutOfBounds when there is none.
    NamedPaperItem& GetNextSelectedItem() { return *items_.GetNextItem(); }
    NamedPaperItem& GetFirstSelectedItem() const;

private:
    CursorList<NamedPaperItem*> items_;
};

// One list of the current settings. Whoever adds, deletes or moves papers there, be it an undo, the items
// keep to their own papers, also when the list is loaded again. Those whose paper has gone leave the list,
// but live as long as it: a dialog may still have them selected.
class NamedPaperItemList final : public IObserver {
public:
    NamedPaperItemList(FeatureServices& services, Settings& settings, bool isUserList);
    NamedPaperItemList(NamedPaperItemList const&) = delete;
    NamedPaperItemList& operator=(NamedPaperItemList const&) = delete;

    bool IsEmpty() const noexcept { return items_.IsEmpty(); }
    std::size_t GetSize() const noexcept { return items_.GetSize(); }
    void ResetIndex() noexcept { items_.ResetIndex(); }
    bool HasMoreItems() const noexcept { return items_.HasMoreItems(); }
    NamedPaperItem& GetNextItem() {
        return *items_.GetNextItem();
    }  // ExceptionIteratorOutOfBounds at the end
    NamedPaperItem* GetNextItemPtr() { return HasMoreItems() ? &GetNextItem() : nullptr; }
    bool ContainsItem(NamedPaperItem const* item) const;
    bool operator==(NamedPaperItemList const& other) const;  // the same names

    using Items = std::vector<SharedPtr<NamedPaperItem>>;
    Items const& GetItems() const noexcept { return items_.GetItems(); }

    void ReinitializeFromSettings();
    void SortList() { items_.SortItems(LessPaper); }
    // Takes in a paper that stands in the settings already: before the first greater name. Temporary papers
    // keep the places in which they were put.
    void AddNamedPaper(NamedPaperItem const& paper);
    // Gives the new paper its name and puts it in the place of the one that is selected.
    void EditAndCreateNamedPaper(SelectedNamedPaperItems const& selected, ValueId const& name,
                                 NamedPaperItem& paper);
    // From the list and from the settings. Papers of other lists are passed over.
    void DeleteItem(NamedPaperItem const* item);
    void DeleteItems(SelectedNamedPaperItems const& selected);
    void DeleteAllItems();
    void RemoveAllListItems();  // not from the settings, where others take their places
    // Keeps the place of a paper right that isn't in the list yet.
    void Follow(NamedPaperItem const& paper) { prepared_.push_back(paper.GetPlace()); }

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    static bool LessPaper(SharedPtr<NamedPaperItem> const& left, SharedPtr<NamedPaperItem> const& right) {
        return *left < *right;
    }
    void Retire(SharedPtr<NamedPaperItem> const& item);
    void FixItemMappings(ListItemMoves const& moves);
    void FixAllItemMappings();

    FeatureServices& services_;
    Settings& settings_;
    bool const isUserList_;
    FeatureIdWithContext const path_;
    CursorList<SharedPtr<NamedPaperItem>> items_;
    Items deleted_;
    std::vector<SharedPtr<NamedPaperItem::Place>> prepared_;
};

// The list that the user has chosen, for those who show it. The items belong to that list.
class NamedPaperSummaryItemList {
public:
    void PopulateFromNamedPaperServices(NamedPaperServices& services);
    std::vector<NamedPaperItem*> const& GetItems() const noexcept { return items_; }

private:
    std::vector<NamedPaperItem*> items_;
};

}  // namespace drv
