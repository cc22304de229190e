// Pages that print with settings of their own. An exception says which settings these are, and for which
// ranges of pages they hold. No page is in two exceptions.
#pragma once

#include "datamodel/specialpages/pagerange.h"
#include "datamodel/specialpages/specialpageitem.h"

namespace drv {

// Sorted; ranges that overlap or adjoin become one.
class ExceptionItemPageRangeList {
public:
    ExceptionItemPageRangeList() = default;
    ExceptionItemPageRangeList(std::vector<PageRange> const& ranges) { AddPageRanges(ranges); }

    void AddPageRange(PageRange const& range);
    void AddPageRanges(std::vector<PageRange> const& ranges) {
        for (PageRange const& range : ranges) AddPageRange(range);
    }
    // These answer whether there was anything to remove.
    bool RemovePageRange(PageRange const& range);
    bool RemovePages(ExceptionItemPageRangeList const& pages);

    std::size_t GetCount() const noexcept { return ranges_.size(); }
    std::vector<PageRange> const& GetPageRanges() const noexcept { return ranges_; }
    CKString GetDumpDisplayString(bool verbose) const;

private:
    std::vector<PageRange> ranges_;
};

class ExceptionItem final : public SpecialPageListItem {
public:
    // Loads its pages. Throws ExceptionInappropriateAttributeId for a path that is no exception's,
    // ExceptionFeatureNotFound when it doesn't say for which pages it is, and ExceptionFromGreaterThanToRange
    // for pages that can't be.
    ExceptionItem(Settings& settings, FeatureIdWithContext const& path);
    enum WithoutPages { kWithoutPages };
    ExceptionItem(Settings& settings, FeatureIdWithContext const& path, WithoutPages);

    std::size_t GetNumberOfRanges() const noexcept { return pages_.GetCount(); }
    void AddPageRanges(std::vector<PageRange> const& ranges);
    bool RemovePages(ExceptionItemPageRangeList const& pages);  // answers whether it had any of them

    void AddLocationFeaturesForItemInSettings(unsigned indexInSettings) override;
    void TakePagesFrom(SpecialPageListItem& other) override;
    void UpdatePagesInSettings() override;
    bool AreAllPagesStored() const override;
    void AddSummaryItemsToSummaryItemList(SpecialPagesSummaryItemList& summary) const override;
    CKString GetDumpDisplayString(bool verbose) const override;

private:
    std::vector<PageRange> ReadPages(FeatureIdWithContext const& exception) const;

    ExceptionItemPageRangeList pages_;
};

class ExceptionSummaryItem final : public SpecialPageSummaryItemOfKind<ExceptionSummaryItem> {
public:
    ExceptionSummaryItem(ExceptionItem const& item, PageRange const& range)
        : item_(item.shared_from_this()), range_(range) {}

    ExceptionItem const& GetExceptionItem() const noexcept {
        return static_cast<ExceptionItem const&>(*item_);
    }
    PageRange const& GetPageRange() const noexcept { return range_; }
    bool operator==(ExceptionSummaryItem const& other) const { return range_ == other.range_; }
    bool operator<(ExceptionSummaryItem const& other) const { return range_ < other.range_; }

    std::uint32_t GetStartingPage() const override { return range_.GetFrom(); }
    OrderEnum GetSamePageOrderEnum() const override { return ORDER_EXCEPTION; }
    SpecialPageItem const& GetSpecialPageItem() const override { return *item_; }
    CKString GetPagesControlString() const override { return range_.GetRange(); }
    CKString GetDumpDisplayString(bool verbose) const override;

private:
    std::shared_ptr<SpecialPageListItem const> item_;
    PageRange range_;
};

// The user's dialog prepares the settings in "kdrv-ui-page-overrides-temp-col". All that edit what is
// selected pass over rows of other kinds.
class ExceptionList final : public SpecialPageItemList {
public:
    ExceptionList(DataModelObserverInterfaces& observers, Settings& settings);

    // Takes these pages from all other exceptions.
    void AddExceptions(std::vector<PageRange> const& ranges);
    // A single row goes to these pages; several rows keep theirs.
    void EditAndCreateExceptions(SelectedSpecialPageItems const& selected,
                                 std::vector<PageRange> const& ranges);
    bool DeleteItems(SelectedSpecialPageItems const& selected);  // answers whether any page was removed
    std::size_t GetTotalPageRanges() const;

private:
    Item MakeItem(unsigned indexInSettings, Origin origin) override;
    // Answers the exceptions that had pages, one for each row that is still good.
    std::vector<ExceptionSummaryItem const*> RemovePagesOf(SelectedSpecialPageItems const& selected);
};

}  // namespace drv
