// Sheets that are inserted into a job. An insert says what these sheets are like, and after which pages how
// many of them go.
#pragma once

#include "datamodel/specialpages/insertpagemapper.h"
#include "datamodel/specialpages/specialpageitem.h"

namespace drv {

class InsertItem final : public SpecialPageListItem {
public:
    // Loads its places and adds them to the mapper. One in the old form is modified then. Throws
    // ExceptionInappropriateAttributeId for a path that is no insert's, and ExceptionFeatureNotFound for an
    // insert that has no place.
    InsertItem(Settings& settings, FeatureIdWithContext const& path, InsertPageMapper& mapper);
    enum WithoutPlaces { kWithoutPlaces };
    InsertItem(Settings& settings, FeatureIdWithContext const& path, InsertPageMapper& mapper, WithoutPlaces);

    std::size_t GetPageCount() const noexcept { return places_.size(); }
    void AddPage(std::uint32_t afterPage, std::uint32_t quantity,
                 std::int32_t order = InsertPageMappingItem::kLast);
    void DeletePageEntry(InsertPlace const& place, bool keepOtherPositions);
    void UpdatePageIndex(InsertPlace const& place);  // its order has changed

    void AddLocationFeaturesForItemInSettings(unsigned indexInSettings) override;
    void TakePagesFrom(SpecialPageListItem& other) override;
    void UpdatePagesInSettings() override;
    bool AreAllPagesStored() const override;
    void AddSummaryItemsToSummaryItemList(SpecialPagesSummaryItemList& summary) const override;
    CKString GetDumpDisplayString(bool verbose) const override;

private:
    struct StoredPlace {
        std::int32_t afterPage, quantity, order;
        auto operator<=>(StoredPlace const&) const = default;
    };
    struct StoredPlaces {
        std::vector<StoredPlace> places;
        bool areInOldForm = false;
    };
    StoredPlaces ReadPlaces(FeatureIdWithContext const& insert) const;

    InsertPageMapper& mapper_;
    std::vector<InsertPlace> places_;
};

class InsertSummaryItem final : public SpecialPageSummaryItemOfKind<InsertSummaryItem> {
public:
    explicit InsertSummaryItem(InsertPlace const& place)
        : place_(place), item_(place->GetInsertItem().shared_from_this()) {}

    InsertPlace const& GetMappingItem() const noexcept { return place_; }
    InsertItem const& GetInsertItem() const noexcept { return place_->GetInsertItem(); }
    std::uint32_t GetAfterPage() const noexcept { return place_->GetAfterPage(); }
    std::uint32_t GetQuantity() const noexcept { return place_->GetQuantity(); }
    bool operator==(InsertSummaryItem const& other) const { return *place_ == *other.place_; }
    bool operator<(InsertSummaryItem const& other) const { return *place_ < *other.place_; }

    std::uint32_t GetStartingPage() const override { return GetAfterPage(); }
    OrderEnum GetSamePageOrderEnum() const override { return ORDER_INSERT; }
    SpecialPageItem const& GetSpecialPageItem() const override { return GetInsertItem(); }
    CKString GetPagesControlString() const override;  // empty before the first page
    CKString GetDumpDisplayString(bool verbose) const override;

private:
    InsertPlace place_;
    std::shared_ptr<SpecialPageListItem const> item_;  // which the place refers to
};

// The user's dialog prepares the sheets in "kdrv-ui-insert-sheet-temp-col", with their number in
// "insert-count". All that edit what is selected pass over rows of other kinds.
class InsertList final : public SpecialPageItemList {
public:
    InsertList(DataModelObserverInterfaces& observers, Settings& settings);

    // After each of these pages, behind the inserts that are there.
    void AddInserts(std::vector<std::uint32_t> const& pages);
    // A single row goes to these pages; several rows stay where they are. What stays keeps its order.
    void EditAndCreateInserts(SelectedSpecialPageItems const& selected,
                              std::vector<std::uint32_t> const& pages);
    bool DeleteItems(SelectedSpecialPageItems const& selected);  // answers whether an insert was selected
    void PromoteInserts(SelectedSpecialPageItems const& selected);
    void DemoteInserts(SelectedSpecialPageItems const& selected);
    // Whether all stand after one page, with room to move there.
    bool AreSelectedInsertsPromotable(SelectedSpecialPageItems const& selected) const;
    bool AreSelectedInsertsDemotable(SelectedSpecialPageItems const& selected) const;

    bool ArePagesInsertedBeforePageOne() const { return mapper_.GetTotalInsertsAfterPage(0) > 0; }
    std::size_t GetTotalInserts() const;  // places, not sheets

private:
    Item MakeItem(unsigned indexInSettings, Origin origin) override;
    void RemoveAllListItems() override;
    InsertItem* FindOwner(InsertPlace const& place) const;
    std::vector<InsertPlace> GenerateSortedMappingItemList(SelectedSpecialPageItems const& selected) const;
    void DeletePlaces(std::vector<InsertPlace> const& places);           // the others keep their orders
    std::uint32_t GetDraftQuantity(ReadStatus* status = nullptr) const;  // 1 without any

    InsertPageMapper mapper_;
};

}  // namespace drv
