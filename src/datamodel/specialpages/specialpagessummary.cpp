#include "datamodel/specialpages/specialpagessummary.h"

#include <algorithm>
#include <tuple>
#include <typeinfo>

#include "base/exception.h"

namespace drv {

bool SpecialPageSummaryItem::operator<(SpecialPageSummaryItem const& other) const {
    return std::pair(GetStartingPage(), GetSamePageOrderEnum()) <
           std::pair(other.GetStartingPage(), other.GetSamePageOrderEnum());
}

void SpecialPagesSummaryItemList::PopulateFromSpecialPages(
    std::initializer_list<ISpecialPagesSource const*> sources) {
    rows_.clear();
    ResetIndex();
    for (auto const* const source : sources) source->AddSummaryItemsToSummaryItemList(*this);
    std::stable_sort(rows_.begin(), rows_.end(), LessPage);
}

SpecialPageSummaryItem& SpecialPagesSummaryItemList::GetNextItem() {
    if (!HasMoreItems()) Throw<ExceptionIteratorOutOfBounds>("SpecialPagesSummaryItemList::GetNextItem");
    return *rows_[next_++];
}

bool SelectedSpecialPageItems::AreItemsOfOneType() const {
    return std::all_of(rows_.begin(), rows_.end(), [&](SpecialPageSummaryRow const& row) {
        SpecialPageSummaryItem const &item = *row, &first = *rows_.front();
        return typeid(item) == typeid(first);
    });
}

// What follows a text is set off from it, also when it turns out to be nothing.
CKString SelectedSpecialPageItems::GetPagesControlString() const {
    CKString text;
    bool needsSeparator = false;
    for (auto const& row : rows_) {
        if (needsSeparator) text += ", ";
        CKString const pages = row->GetPagesControlString();
        text += pages;
        needsSeparator = !pages.IsEmpty();
    }
    return text;
}

SpecialPageSummaryItem const& SelectedSpecialPageItems::GetNextSelectedItem() {
    if (!HasMoreSelectedItems())
        Throw<ExceptionIteratorOutOfBounds>("SelectedSpecialPageItems::GetNextSelectedItem");
    return *rows_[next_++];
}

SpecialPageSummaryItem const& SelectedSpecialPageItems::GetFirstSelectedItem() const {
    if (rows_.empty()) Throw<ExceptionIteratorOutOfBounds>("SelectedSpecialPageItems::GetFirstSelectedItem");
    return *rows_.front();
}

}  // namespace drv
