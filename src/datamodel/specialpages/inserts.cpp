#include "datamodel/specialpages/inserts.h"

#include <algorithm>
#include <set>
#include <utility>

#include "base/exception.h"
#include "base/format.h"
#include "base/number.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
constexpr tagFeatureEnum kDraft = FeatureNamed("kdrv-ui-insert-sheet-temp-col");
constexpr tagFeatureEnum kPlaces = FeatureNamed("kdrv-page-inserts-pages-col");
constexpr tagFeatureEnum kAfterPage = FeatureNamed("insert-after-page-number");
constexpr tagFeatureEnum kQuantity = FeatureNamed("insert-count");
constexpr tagFeatureEnum kOrder = FeatureNamed("kdrv-page-inserts-after-index");

FeatureIdWithContext GetInsertPath(unsigned index) {
    return {FeatureId(kInserts), ListOfValuesItemId(index)};
}

FeatureIdWithContext GetPlacePath(FeatureIdWithContext const& insert, std::size_t index) {
    FeatureIdWithContext path = insert;
    path.PushFeature(kPlaces, ListOfValuesItemId(static_cast<std::uint32_t>(index)));
    return path;
}

}  // namespace

InsertItem::InsertItem(Settings& settings, FeatureIdWithContext const& path, InsertPageMapper& mapper,
                       WithoutPlaces)
    : SpecialPageListItem(settings, path), mapper_(mapper) {
    if (path.GetFeatureId() != FeatureId(kInserts))
        Throw<ExceptionInappropriateAttributeId>("InsertItem::InsertItem");
}

InsertItem::InsertItem(Settings& settings, FeatureIdWithContext const& path, InsertPageMapper& mapper)
    : InsertItem(settings, path, mapper, kWithoutPlaces) {
    auto const stored = ReadPlaces(path);
    if (stored.places.empty()) Throw<ExceptionFeatureNotFound>("InsertItem::InsertItem");
    for (auto const& place : stored.places)
        AddPage(static_cast<std::uint32_t>(place.afterPage), static_cast<std::uint32_t>(place.quantity),
                place.order);
    SetProcessingStatus(stored.areInOldForm ? PROCESSING_STATUS_MODIFIED : PROCESSING_STATUS_UNCHANGED);
}

// In the old form, which is also that of job tickets, an insert has one place, which stands in the insert
// itself. The list may be there all the same, empty, since inserts require it.
InsertItem::StoredPlaces InsertItem::ReadPlaces(FeatureIdWithContext const& insert) const {
    Settings const& settings = GetSettings();
    StoredPlaces stored;
    FeatureIdWithContext const list(insert, kPlaces);
    auto const read = [&](FeatureIdWithContext const& collection) {
        StoredPlace place{-1, -1, InsertPageMappingItem::kLast};
        bool const isComplete = settings.GetIntegerValue(FeatureIdWithContext(collection, kAfterPage),
                                                         place.afterPage) == kReadSpecified &&
                                settings.GetIntegerValue(FeatureIdWithContext(collection, kQuantity),
                                                         place.quantity) == kReadSpecified;
        if (!isComplete || place.afterPage < 0 || place.quantity < 0) return;
        settings.GetIntegerValue(FeatureIdWithContext(collection, kOrder), place.order);
        place.order = std::max(place.order, InsertPageMappingItem::kLast);
        stored.places.push_back(place);
    };
    std::size_t const size = settings.IsSpecified(list) ? settings.GetNumberOfListItems(list) : 0;
    for (std::size_t index = 0; index < size; ++index) read(GetPlacePath(insert, index));
    if (size == 0) {
        stored.areInOldForm = true;
        read(insert);
    }
    return stored;
}

void InsertItem::AddPage(std::uint32_t afterPage, std::uint32_t quantity, std::int32_t order) {
    places_.push_back(
        MakeShared<InsertPageMappingItem>(*this, std::min(afterPage, kLastPage), quantity, order));
    mapper_.AddInsert(places_.back());
    SetProcessingStatus(PROCESSING_STATUS_MODIFIED);
}

void InsertItem::DeletePageEntry(InsertPlace const& place, bool keepOtherPositions) {
    mapper_.DeleteInsert(place, keepOtherPositions);
    auto const found = std::find_if(places_.rbegin(), places_.rend(),
                                    [&](InsertPlace const& own) { return own.Get() == place.Get(); });
    if (found != places_.rend()) places_.erase(std::prev(found.base()));
    SetProcessingStatus(places_.empty() ? PROCESSING_STATUS_TO_BE_DELETED : PROCESSING_STATUS_MODIFIED);
}

void InsertItem::UpdatePageIndex(InsertPlace const&) { SetProcessingStatus(PROCESSING_STATUS_MODIFIED); }

void InsertItem::AddLocationFeaturesForItemInSettings(unsigned indexInSettings) {
    auto const stored = ReadPlaces(GetInsertPath(indexInSettings));
    if (stored.places.empty())
        Throw<ExceptionFeatureNotFound>("InsertItem::AddLocationFeaturesForItemInSettings");
    for (auto const& place : stored.places)
        AddPage(static_cast<std::uint32_t>(place.afterPage), static_cast<std::uint32_t>(place.quantity));
}

void InsertItem::TakePagesFrom(SpecialPageListItem& other) {
    for (InsertPlace const& place : std::exchange(static_cast<InsertItem&>(other).places_, {})) {
        mapper_.DeleteInsert(place, true);
        AddPage(place->GetAfterPage(), place->GetQuantity(), place->GetOrder());
    }
    other.SetProcessingStatus(PROCESSING_STATUS_TO_BE_DELETED);
}

// In whatever order.
bool InsertItem::AreAllPagesStored() const {
    auto stored = ReadPlaces(GetFeatureIdWithContext());
    std::vector<StoredPlace> places;
    for (InsertPlace const& place : places_)
        places.push_back({static_cast<std::int32_t>(place->GetAfterPage()),
                          static_cast<std::int32_t>(place->GetQuantity()), place->GetOrder()});
    std::ranges::sort(stored.places);
    std::ranges::sort(places);
    return !stored.areInOldForm && places == stored.places;
}

void InsertItem::UpdatePagesInSettings() {
    if (AreAllPagesStored()) return;
    Settings& settings = GetSettings();
    FeatureIdWithContext const& insert = GetFeatureIdWithContext();
    std::vector<InsertPlace> const places = places_;  // an observer that hears at once may change them
    for (std::size_t index = 0; index < places.size(); ++index) {
        FeatureIdWithContext const path = GetPlacePath(insert, index);
        InsertPageMappingItem const& place = *places[index];
        settings.SetIntegerValue(FeatureIdWithContext(path, kAfterPage),
                                 static_cast<std::int32_t>(place.GetAfterPage()));
        settings.SetIntegerValue(FeatureIdWithContext(path, kQuantity),
                                 static_cast<std::int32_t>(place.GetQuantity()));
        settings.SetIntegerValue(FeatureIdWithContext(path, kOrder), place.GetOrder());
    }
    FeatureIdWithContext const list(insert, kPlaces);
    std::vector<ListOfValuesItemId> surplus;
    std::size_t const size = settings.GetNumberOfListItems(list);
    for (std::size_t index = places.size(); index < size; ++index)
        surplus.emplace_back(static_cast<std::uint32_t>(index));
    if (!surplus.empty()) settings.DeleteListItems(list, surplus);
}

void InsertItem::AddSummaryItemsToSummaryItemList(SpecialPagesSummaryItemList& summary) const {
    for (auto const& place : places_) summary.AddSummaryItem(std::make_unique<InsertSummaryItem>(place));
}

CKString InsertItem::GetDumpDisplayString(bool verbose) const {
    CKString text = KelvoUtilities::SafeFormatString("InsertItem page data for %s:\n",
                                                     SpecialPageItem::GetDumpDisplayString(verbose));
    for (auto const& place : places_)
        text += KelvoUtilities::SafeFormatString("\t%s\n", place->GetDumpDisplayString(verbose));
    return text;
}

CKString InsertSummaryItem::GetPagesControlString() const {
    return GetAfterPage() == 0 ? CKString() : Number(GetAfterPage()).GetStringValue();
}

CKString InsertSummaryItem::GetDumpDisplayString(bool verbose) const {
    return KelvoUtilities::SafeFormatString("InsertItem - %s", place_->GetDumpDisplayString(verbose));
}

InsertList::InsertList(DataModelObserverInterfaces& observers, Settings& settings)
    : SpecialPageItemList(observers, settings, kInserts, kDraft, {kAfterPage, kQuantity, kPlaces}) {}

SpecialPageItemList::Item InsertList::MakeItem(unsigned indexInSettings, Origin origin) {
    FeatureIdWithContext const path = GetInsertPath(indexInSettings);
    if (origin == kNew)
        return std::make_shared<InsertItem>(GetSettings(), path, mapper_, InsertItem::kWithoutPlaces);
    return std::make_shared<InsertItem>(GetSettings(), path, mapper_);
}

void InsertList::RemoveAllListItems() {
    mapper_.DeleteAllInserts();
    SpecialPageItemList::RemoveAllListItems();
}

InsertItem* InsertList::FindOwner(InsertPlace const& place) const {
    return static_cast<InsertItem*>(FindItem(place->GetInsertItem()));
}

// Each once, by their order alone, across pages.
std::vector<InsertPlace> InsertList::GenerateSortedMappingItemList(
    SelectedSpecialPageItems const& selected) const {
    std::vector<InsertPlace> places;
    std::set<InsertPageMappingItem const*> seen;
    for (auto const* const row : selected.GetRowsOfKind<InsertSummaryItem>()) {
        InsertPlace const& place = row->GetMappingItem();
        if (FindOwner(place) && seen.insert(place.Get()).second) places.push_back(place);
    }
    std::stable_sort(places.begin(), places.end(), [](InsertPlace const& left, InsertPlace const& right) {
        return left->GetOrder() < right->GetOrder();
    });
    return places;
}

// The last one first: then few others move.
void InsertList::DeletePlaces(std::vector<InsertPlace> const& places) {
    std::for_each(places.rbegin(), places.rend(),
                  [&](auto const& place) { FindOwner(place)->DeletePageEntry(place, true); });
}

std::uint32_t InsertList::GetDraftQuantity(ReadStatus* status) const {
    std::int32_t quantity = 1;
    ReadStatus const found =
        GetSettings().GetIntegerValue(FeatureIdWithContext(GetDraftPath(), kQuantity), quantity);
    if (status) *status = found;
    return static_cast<std::uint32_t>(std::max(quantity, 1));
}

void InsertList::AddInserts(std::vector<std::uint32_t> const& pages) {
    if (pages.empty()) return;
    std::uint32_t const quantity = GetDraftQuantity();
    Item const target = GetItemForDraft();
    for (std::uint32_t const page : pages) static_cast<InsertItem&>(*target).AddPage(page, quantity);
    StoreAndReload();
}

void InsertList::EditAndCreateInserts(SelectedSpecialPageItems const& selected,
                                      std::vector<std::uint32_t> const& pages) {
    std::vector<InsertPlace> const places = GenerateSortedMappingItemList(selected);
    // From here on no order stands twice. The others keep theirs, so that what comes back finds its own.
    mapper_.RationalizeOrderPositionsForAllEntries();
    DeletePlaces(places);

    ReadStatus quantityStatus;
    std::uint32_t const quantity = GetDraftQuantity(&quantityStatus);
    Items targets;  // their places refer to them until the list is loaded
    if (places.size() == 1) {
        InsertPageMappingItem const& place = *places.front();
        bool const stays = pages.empty() || pages == std::vector{place.GetAfterPage()};
        auto& item = static_cast<InsertItem&>(*targets.emplace_back(GetItemForDraft()));
        if (stays)
            item.AddPage(place.GetAfterPage(), quantity, place.GetOrder());
        else
            for (std::uint32_t const page : pages) item.AddPage(page, quantity);
    } else {
        std::vector<SpecialPageItem const*> originals;
        for (auto const& place : places) originals.push_back(&place->GetInsertItem());
        targets = GetItemsWithDraftLaidOver(originals);
        for (std::size_t i = 0; i < places.size(); ++i)
            static_cast<InsertItem&>(*targets[i])
                .AddPage(places[i]->GetAfterPage(),
                         quantityStatus == kReadSpecified ? quantity : places[i]->GetQuantity(),
                         places[i]->GetOrder());
    }
    mapper_.RationalizeOrderPositionsForAllEntries();
    StoreAndReload();
}

bool InsertList::DeleteItems(SelectedSpecialPageItems const& selected) {
    std::vector<InsertPlace> const places = GenerateSortedMappingItemList(selected);
    DeletePlaces(places);
    mapper_.RationalizeOrderPositionsForAllEntries();
    StoreAndReload();
    return !places.empty();
}

void InsertList::PromoteInserts(SelectedSpecialPageItems const& selected) {
    if (!AreSelectedInsertsPromotable(selected)) return;
    for (auto const& place : GenerateSortedMappingItemList(selected)) mapper_.PromoteInsert(place);
    StoreAndReload();
}

void InsertList::DemoteInserts(SelectedSpecialPageItems const& selected) {
    if (!AreSelectedInsertsDemotable(selected)) return;
    std::vector<InsertPlace> const places = GenerateSortedMappingItemList(selected);
    std::for_each(places.rbegin(), places.rend(), [&](auto const& place) { mapper_.DemoteInsert(place); });
    StoreAndReload();
}

bool InsertList::AreSelectedInsertsPromotable(SelectedSpecialPageItems const& selected) const {
    auto const rows = selected.GetRowsOfKind<InsertSummaryItem>();
    return !rows.empty() && std::all_of(rows.begin(), rows.end(), [&](InsertSummaryItem const* row) {
        return row->GetAfterPage() == rows.front()->GetAfterPage() &&
               mapper_.IsPromotable(row->GetMappingItem());
    });
}

bool InsertList::AreSelectedInsertsDemotable(SelectedSpecialPageItems const& selected) const {
    auto const rows = selected.GetRowsOfKind<InsertSummaryItem>();
    return !rows.empty() && std::all_of(rows.begin(), rows.end(), [&](InsertSummaryItem const* row) {
        return row->GetAfterPage() == rows.front()->GetAfterPage() &&
               mapper_.IsDemotable(row->GetMappingItem());
    });
}

std::size_t InsertList::GetTotalInserts() const {
    std::size_t total = 0;
    for (auto const& item : GetItems()) total += static_cast<InsertItem const&>(*item).GetPageCount();
    return total;
}

}  // namespace drv
