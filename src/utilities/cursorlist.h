// A list that others go through with a cursor:
//   for (papers.ResetIndex(); papers.HasMoreItems();) Show(papers.GetNextItem());
// The cursor stays between its two items when others come or go; what is put in there comes next. A copy
// starts at its first item.
#pragma once

#include <algorithm>
#include <vector>

#include "base/exception.h"

namespace drv {

template <class Item>
class CursorList {
public:
    CursorList() = default;
    CursorList(CursorList const& other) : items_(other.items_) {}
    CursorList& operator=(CursorList const& other) {
        items_ = other.items_;
        next_ = 0;
        return *this;
    }

    std::vector<Item> const& GetItems() const noexcept { return items_; }
    bool IsEmpty() const noexcept { return items_.empty(); }
    std::size_t GetSize() const noexcept { return items_.size(); }

    void ResetIndex() noexcept { next_ = 0; }
    bool HasMoreItems() const noexcept { return next_ < items_.size(); }
    Item const& GetNextItem() {  // throws ExceptionIteratorOutOfBounds at the end
        if (!HasMoreItems()) Throw<ExceptionIteratorOutOfBounds>("CursorList::GetNextItem");
        return items_[next_++];
    }

    void AddItem(Item item) { items_.push_back(std::move(item)); }
    void InsertItem(std::size_t index, Item item) {
        items_.insert(items_.begin() + static_cast<std::ptrdiff_t>(index), std::move(item));
        if (index < next_) ++next_;
    }
    void RemoveItem(std::size_t index) {
        items_.erase(items_.begin() + static_cast<std::ptrdiff_t>(index));
        if (index < next_) --next_;
    }
    void RemoveAllItems() noexcept {
        items_.clear();
        next_ = 0;
    }
    template <class Less>
    void SortItems(Less less) {  // equal items keep their order
        std::stable_sort(items_.begin(), items_.end(), less);
    }

private:
    std::vector<Item> items_;
    std::size_t next_ = 0;
};

}  // namespace drv
