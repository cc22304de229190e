// Where the inserts of a job stand. Several may stand after one page; then their order says which comes
// first. The list of inserts has one mapper, which its items fill when they are loaded.
#pragma once

#include <map>
#include <vector>

#include "base/ckstring.h"
#include "base/sharedptr.h"

namespace drv {

class InsertItem;

// One place of one insert.
class InsertPageMappingItem {
public:
    static constexpr std::int32_t kLast = -1;  // as order: behind those that are there

    InsertPageMappingItem(InsertItem& owner, std::uint32_t afterPage, std::uint32_t quantity,
                          std::int32_t order) noexcept
        : owner_(&owner), afterPage_(afterPage), quantity_(quantity), order_(order) {}

    InsertItem& GetInsertItem() const noexcept { return *owner_; }
    std::uint32_t GetAfterPage() const noexcept { return afterPage_; }  // 0: before the first page
    std::uint32_t GetQuantity() const noexcept { return quantity_; }    // of sheets
    std::int32_t GetOrder() const noexcept { return order_; }
    void SetOrder(std::int32_t order) noexcept { order_ = order; }

    // Whatever their owners.
    bool operator==(InsertPageMappingItem const& other) const noexcept;
    bool operator<(InsertPageMappingItem const& other) const noexcept;  // by page, then by order

    CKString GetDumpDisplayString(bool verbose) const;
    void Dump(bool) const {}

private:
    InsertItem* owner_;
    std::uint32_t afterPage_;
    std::uint32_t quantity_;
    std::int32_t order_;
};

// The mapper, the insert and the rows of the summary share a place, so all see its order change.
using InsertPlace = SharedPtr<InsertPageMappingItem>;

// Whenever the mapper gives a place another order, it tells the insert (UpdatePageIndex).
class InsertPageMapper {
public:
    InsertPageMapper() = default;
    InsertPageMapper(InsertPageMapper const&) = delete;
    InsertPageMapper& operator=(InsertPageMapper const&) = delete;

    // Answers the order that the place has now. One that asks for an order that is taken comes behind that
    // one, so stored places with the same order stay as they are stored, and as the summary shows them.
    std::int32_t AddInsert(InsertPlace const& place);
    // Those behind move up, unless they are to keep their positions for a place that comes back.
    void DeleteInsert(InsertPlace const& place, bool keepOtherPositions);
    // One to the front, one to the back. These do nothing at the end, or for a place that isn't here.
    void PromoteInsert(InsertPlace const& place) { Move(place, -1); }
    void DemoteInsert(InsertPlace const& place) { Move(place, 1); }
    bool IsPromotable(InsertPlace const& place) const { return HasNeighbour(place, -1); }
    bool IsDemotable(InsertPlace const& place) const { return HasNeighbour(place, 1); }
    // Numbers the places on every page from 0: stored orders, and those left by an edit, may have gaps or
    // stand twice. Answers whether any has changed.
    bool RationalizeOrderPositionsForAllEntries();
    std::size_t GetTotalInsertsAfterPage(std::uint32_t page) const;
    void DeleteAllInserts() noexcept { pages_.clear(); }

    CKString GetDumpDisplayString(bool verbose) const;
    void Dump(bool) const {}

private:
    using Places = std::vector<InsertPlace>;  // in their order
    struct Page {
        Places places;
        bool isNumbered = false;  // their orders are known to be 0, 1, 2 ...
    };

    static bool SetOrder(InsertPlace const& place, std::size_t order);
    static bool Number(Page& page);
    static std::size_t Find(Places const& places, InsertPlace const& place);
    bool HasNeighbour(InsertPlace const& place, int step) const;
    void Move(InsertPlace const& place, int step);

    std::map<std::uint32_t, Page> pages_;
};

}  // namespace drv
