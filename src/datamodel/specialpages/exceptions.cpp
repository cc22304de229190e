#include "datamodel/specialpages/exceptions.h"

#include <algorithm>

#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kExceptions = FeatureNamed("page-overrides");
constexpr tagFeatureEnum kDraft = FeatureNamed("kdrv-ui-page-overrides-temp-col");
constexpr tagFeatureEnum kPages = FeatureNamed("pages");

FeatureIdWithContext GetExceptionPath(unsigned index) {
    return {FeatureId(kExceptions), ListOfValuesItemId(index)};
}

bool OverlapOrAdjoin(PageRange const& left, PageRange const& right) {
    return left.GetFrom() <= right.GetTo() + std::uint64_t{1} &&
           right.GetFrom() <= left.GetTo() + std::uint64_t{1};
}

}  // namespace

void ExceptionItemPageRangeList::AddPageRange(PageRange const& range) {
    auto const from = std::ranges::partition_point(
        ranges_, [&](PageRange const& other) { return other < range && !OverlapOrAdjoin(range, other); });
    auto const to = std::partition_point(
        from, ranges_.end(), [&](PageRange const& other) { return OverlapOrAdjoin(range, other); });
    PageRange const merged = from == to ? range : range.Combine(*from).Combine(*std::prev(to));
    ranges_.insert(ranges_.erase(from, to), merged);
}

bool ExceptionItemPageRangeList::RemovePageRange(PageRange const& range) {
    auto const from = std::ranges::partition_point(
        ranges_, [&](PageRange const& other) { return other.GetTo() < range.GetFrom(); });
    auto const to = std::partition_point(
        from, ranges_.end(), [&](PageRange const& other) { return other.GetFrom() <= range.GetTo(); });
    if (from == to) return false;
    std::vector<PageRange> left;
    if (from->GetFrom() < range.GetFrom()) left.emplace_back(from->GetFrom(), range.GetFrom() - 1);
    if (range.GetTo() < std::prev(to)->GetTo()) left.emplace_back(range.GetTo() + 1, std::prev(to)->GetTo());
    ranges_.insert(ranges_.erase(from, to), left.begin(), left.end());
    return true;
}

bool ExceptionItemPageRangeList::RemovePages(ExceptionItemPageRangeList const& pages) {
    if (ranges_.empty()) return false;
    PageRange const all = ranges_.front().Combine(ranges_.back());
    auto next = std::ranges::partition_point(
        pages.ranges_, [&](PageRange const& other) { return other.GetTo() < all.GetFrom(); });
    bool isAnyRemoved = false;
    for (; next != pages.ranges_.end() && next->Overlaps(all); ++next) isAnyRemoved |= RemovePageRange(*next);
    return isAnyRemoved;
}

CKString ExceptionItemPageRangeList::GetDumpDisplayString(bool) const {
    CKString text = "{ ";
    for (PageRange const& range : ranges_)
        text += KelvoUtilities::SafeFormatString("[%s], ", range.GetRange());
    text += " }";
    return text;
}

ExceptionItem::ExceptionItem(Settings& settings, FeatureIdWithContext const& path, WithoutPages)
    : SpecialPageListItem(settings, path) {
    if (path.GetFeatureId() != FeatureId(kExceptions))
        Throw<ExceptionInappropriateAttributeId>("ExceptionItem::ExceptionItem");
}

ExceptionItem::ExceptionItem(Settings& settings, FeatureIdWithContext const& path)
    : ExceptionItem(settings, path, kWithoutPages) {
    pages_.AddPageRanges(ReadPages(path));
}

std::vector<PageRange> ExceptionItem::ReadPages(FeatureIdWithContext const& exception) const {
    std::vector<RangeOfInteger> stored;
    if (GetSettings().GetRangeOfIntegerValues(FeatureIdWithContext(exception, kPages), stored) !=
        kReadSpecified)
        Throw<ExceptionFeatureNotFound>("ExceptionItem::ReadPages");
    std::vector<PageRange> pages;
    for (RangeOfInteger const& range : stored) {
        if (range.GetLowerBound() < 0) Throw<ExceptionFromGreaterThanToRange>("ExceptionItem::ReadPages");
        pages.emplace_back(static_cast<std::uint32_t>(range.GetLowerBound()),
                           static_cast<std::uint32_t>(range.GetUpperBound()));
    }
    return pages;
}

void ExceptionItem::AddPageRanges(std::vector<PageRange> const& ranges) {
    pages_.AddPageRanges(ranges);
    SetProcessingStatus(PROCESSING_STATUS_MODIFIED);
}

bool ExceptionItem::RemovePages(ExceptionItemPageRangeList const& pages) {
    if (!pages_.RemovePages(pages)) return false;
    SetProcessingStatus(GetNumberOfRanges() == 0 ? PROCESSING_STATUS_TO_BE_DELETED
                                                 : PROCESSING_STATUS_MODIFIED);
    return true;
}

void ExceptionItem::AddLocationFeaturesForItemInSettings(unsigned indexInSettings) {
    AddPageRanges(ReadPages(GetExceptionPath(indexInSettings)));
}

void ExceptionItem::TakePagesFrom(SpecialPageListItem& other) {
    std::vector<PageRange> const pages = static_cast<ExceptionItem&>(other).pages_.GetPageRanges();
    other.SetProcessingStatus(PROCESSING_STATUS_TO_BE_DELETED);
    AddPageRanges(pages);
}

void ExceptionItem::UpdatePagesInSettings() {
    std::vector<RangeOfInteger> pages;
    for (PageRange const& range : pages_.GetPageRanges())
        pages.emplace_back(static_cast<std::int32_t>(std::min(range.GetFrom(), kLastPage)),
                           static_cast<std::int32_t>(std::min(range.GetTo(), kLastPage)));
    GetSettings().SetRangeOfIntegerValues(FeatureIdWithContext(GetFeatureIdWithContext(), kPages), pages);
}

bool ExceptionItem::AreAllPagesStored() const {
    try {
        ExceptionItemPageRangeList const stored(ReadPages(GetFeatureIdWithContext()));
        return stored.GetPageRanges() == pages_.GetPageRanges();
    } catch (ExceptionFromGreaterThanToRange const&) {
        return false;
    }
}

void ExceptionItem::AddSummaryItemsToSummaryItemList(SpecialPagesSummaryItemList& summary) const {
    for (PageRange const& range : pages_.GetPageRanges())
        summary.AddSummaryItem(std::make_unique<ExceptionSummaryItem>(*this, range));
}

CKString ExceptionItem::GetDumpDisplayString(bool verbose) const {
    return KelvoUtilities::SafeFormatString("ExceptionItem - Page Range(s) %s for %s",
                                            pages_.GetDumpDisplayString(verbose),
                                            SpecialPageItem::GetDumpDisplayString(verbose));
}

CKString ExceptionSummaryItem::GetDumpDisplayString(bool) const {
    return KelvoUtilities::SafeFormatString("ExceptionSummaryItem - Page(s) %s", range_.GetRange());
}

ExceptionList::ExceptionList(DataModelObserverInterfaces& observers, Settings& settings)
    : SpecialPageItemList(observers, settings, kExceptions, kDraft, {kPages}) {}

SpecialPageItemList::Item ExceptionList::MakeItem(unsigned indexInSettings, Origin origin) {
    FeatureIdWithContext const path = GetExceptionPath(indexInSettings);
    if (origin == kNew)
        return std::make_shared<ExceptionItem>(GetSettings(), path, ExceptionItem::kWithoutPages);
    return std::make_shared<ExceptionItem>(GetSettings(), path);
}

void ExceptionList::AddExceptions(std::vector<PageRange> const& ranges) {
    if (ranges.empty()) return;
    Item const target = GetItemForDraft();
    ExceptionItemPageRangeList const pages(ranges);
    for (Item const& item : GetItems())
        if (item != target) static_cast<ExceptionItem&>(*item).RemovePages(pages);
    static_cast<ExceptionItem&>(*target).AddPageRanges(ranges);
    StoreAndReload();
}

std::vector<ExceptionSummaryItem const*> ExceptionList::RemovePagesOf(
    SelectedSpecialPageItems const& selected) {
    auto rows = selected.GetRowsOfKind<ExceptionSummaryItem>();
    std::erase_if(rows, [&](ExceptionSummaryItem const* row) {
        auto* const item = static_cast<ExceptionItem*>(FindItem(row->GetExceptionItem()));
        return !item || !item->RemovePages(std::vector{row->GetPageRange()});
    });
    return rows;
}

void ExceptionList::EditAndCreateExceptions(SelectedSpecialPageItems const& selected,
                                            std::vector<PageRange> const& ranges) {
    auto const rows = RemovePagesOf(selected);
    if (rows.size() == 1) {
        AddExceptions(ranges.empty() ? std::vector{rows.front()->GetPageRange()} : ranges);
        return;
    }
    std::vector<SpecialPageItem const*> originals;
    for (auto const* const row : rows) originals.push_back(&row->GetExceptionItem());
    Items const targets = GetItemsWithDraftLaidOver(originals);
    for (std::size_t i = 0; i < rows.size(); ++i)
        static_cast<ExceptionItem&>(*targets[i]).AddPageRanges({rows[i]->GetPageRange()});
    StoreAndReload();
}

bool ExceptionList::DeleteItems(SelectedSpecialPageItems const& selected) {
    bool const isAnyRemoved = !RemovePagesOf(selected).empty();
    StoreAndReload();
    return isAnyRemoved;
}

std::size_t ExceptionList::GetTotalPageRanges() const {
    std::size_t total = 0;
    for (auto const& item : GetItems()) total += static_cast<ExceptionItem const&>(*item).GetNumberOfRanges();
    return total;
}

}  // namespace drv
