#include "datamodel/specialpages/specialpagessummary.h"

#include <tuple>
#include <typeinfo>

namespace drv {

bool SpecialPageSummaryItem::operator<(SpecialPageSummaryItem const& other) const {
    return std::pair(GetStartingPage(), GetSamePageOrderEnum()) <
           std::pair(other.GetStartingPage(), other.GetSamePageOrderEnum());
}

void SpecialPagesSummaryItemList::PopulateFromSpecialPages(
    std::initializer_list<ISpecialPagesSource const*> sources) {
    rows_.RemoveAllItems();
    for (auto const* const source : sources) source->AddSummaryItemsToSummaryItemList(*this);
    rows_.SortItems(LessPage);
}

bool SelectedSpecialPageItems::AreItemsOfOneType() const {
    auto const& rows = rows_.GetItems();
    return std::all_of(rows.begin(), rows.end(), [&](SpecialPageSummaryRow const& row) {
        SpecialPageSummaryItem const &item = *row, &first = *rows.front();
        return typeid(item) == typeid(first);
    });
}

// What follows a text is set off from it, also when it turns out to be nothing.
CKString SelectedSpecialPageItems::GetPagesControlString() const {
    CKString text;
    bool needsSeparator = false;
    for (auto const& row : rows_.GetItems()) {
        if (needsSeparator) text += ", ";
        CKString const pages = row->GetPagesControlString();
        text += pages;
        needsSeparator = !pages.IsEmpty();
    }
    return text;
}

SpecialPageSummaryItem const& SelectedSpecialPageItems::GetFirstSelectedItem() const {
    if (rows_.IsEmpty())
        Throw<ExceptionIteratorOutOfBounds>("SelectedSpecialPageItems::GetFirstSelectedItem");
    return *rows_.GetItems().front();
}

}  // namespace drv
