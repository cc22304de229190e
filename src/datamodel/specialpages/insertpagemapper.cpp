#include "datamodel/specialpages/insertpagemapper.h"

#include <algorithm>
#include <limits>
#include <tuple>
#include <utility>

#include "base/format.h"
#include "datamodel/specialpages/inserts.h"

namespace drv {

namespace {

std::int32_t GetOrder(InsertPlace const& place) { return place->GetOrder(); }

}  // namespace

bool InsertPageMappingItem::operator==(InsertPageMappingItem const& other) const noexcept {
    return std::tie(afterPage_, quantity_, order_) ==
           std::tie(other.afterPage_, other.quantity_, other.order_);
}

bool InsertPageMappingItem::operator<(InsertPageMappingItem const& other) const noexcept {
    return std::tie(afterPage_, order_) < std::tie(other.afterPage_, other.order_);
}

CKString InsertPageMappingItem::GetDumpDisplayString(bool) const {
    return KelvoUtilities::SafeFormatString("After page %ld, Order = %d, Quantity = %d", afterPage_, order_,
                                            quantity_);
}

bool InsertPageMapper::SetOrder(InsertPlace const& place, std::size_t order) {
    auto const position = static_cast<std::int32_t>(order);
    if (place->GetOrder() == position) return false;
    place->SetOrder(position);
    place->GetInsertItem().UpdatePageIndex(place);
    return true;
}

// By identity: others may stand at the same page with the same order.
std::size_t InsertPageMapper::Find(Places const& places, InsertPlace const& place) {
    auto const [from, to] = std::ranges::equal_range(places, place->GetOrder(), {}, GetOrder);
    auto const found =
        std::find_if(from, to, [&](InsertPlace const& other) { return other.Get() == place.Get(); });
    return static_cast<std::size_t>((found == to ? places.end() : found) - places.begin());
}

bool InsertPageMapper::Number(Page& page) {
    if (std::exchange(page.isNumbered, true)) return false;
    bool hasChanged = false;
    for (std::size_t position = 0; position < page.places.size(); ++position)
        hasChanged |= SetOrder(page.places[position], position);
    return hasChanged;
}

std::int32_t InsertPageMapper::AddInsert(InsertPlace const& place) {
    constexpr std::int32_t kMost = std::numeric_limits<std::int32_t>::max();
    Page& page = pages_[place->GetAfterPage()];
    Places& places = page.places;
    page.isNumbered = false;
    if (place->GetOrder() == InsertPageMappingItem::kLast)
        place->SetOrder(places.empty() ? 0 : std::min(places.back()->GetOrder(), kMost - 1) + 1);
    places.insert(std::ranges::upper_bound(places, place->GetOrder(), {}, GetOrder), place);
    return place->GetOrder();
}

void InsertPageMapper::DeleteInsert(InsertPlace const& place, bool keepOtherPositions) {
    auto const page = pages_.find(place->GetAfterPage());
    if (page == pages_.end()) return;
    auto& [places, isNumbered] = page->second;
    std::size_t const position = Find(places, place);
    if (position == places.size()) return;
    places.erase(places.begin() + static_cast<std::ptrdiff_t>(position));
    if (keepOtherPositions)
        isNumbered = false;
    else
        for (std::size_t next = position; next < places.size(); ++next) SetOrder(places[next], next);
}

bool InsertPageMapper::HasNeighbour(InsertPlace const& place, int step) const {
    auto const page = pages_.find(place->GetAfterPage());
    if (page == pages_.end()) return false;
    Places const& places = page->second.places;
    std::size_t const position = Find(places, place), size = places.size();
    return position < size && position + static_cast<std::size_t>(step) < size;
}

void InsertPageMapper::Move(InsertPlace const& place, int step) {
    if (!HasNeighbour(place, step)) return;
    Page& page = pages_[place->GetAfterPage()];
    Number(page);
    Places& places = page.places;
    std::size_t const from = Find(places, place), to = from + static_cast<std::size_t>(step);
    places[from].Swap(places[to]);
    SetOrder(places[to], to);
    SetOrder(places[from], from);
}

bool InsertPageMapper::RationalizeOrderPositionsForAllEntries() {
    bool hasChanged = false;
    for (auto& [number, page] : pages_) hasChanged |= Number(page);
    return hasChanged;
}

std::size_t InsertPageMapper::GetTotalInsertsAfterPage(std::uint32_t page) const {
    auto const found = pages_.find(page);
    return found == pages_.end() ? 0 : found->second.places.size();
}

CKString InsertPageMapper::GetDumpDisplayString(bool verbose) const {
    CKString text = "InsertPageMapper contents:\n";
    for (auto const& [number, page] : pages_) {
        text += KelvoUtilities::SafeFormatString("\tAfter Page %ld:\n", number);
        for (auto const& place : page.places)
            text += KelvoUtilities::SafeFormatString("\t\t%s\n", place->GetDumpDisplayString(verbose));
    }
    return text;
}

}  // namespace drv
