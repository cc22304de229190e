#include "datamodel/translators/xml/expandedspecialpages.h"

#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/specialpages/specialpagesservices.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kExceptions = FeatureNamed("page-overrides");
constexpr tagFeatureEnum kPages = FeatureNamed("pages");
constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
constexpr tagFeatureEnum kPlaces = FeatureNamed("kdrv-page-inserts-pages-col");
constexpr tagFeatureEnum kAfterPage = FeatureNamed("insert-after-page-number");
constexpr tagFeatureEnum kQuantity = FeatureNamed("insert-count");

std::unique_ptr<AttributeValue> MakeInteger(std::uint32_t number) {
    return std::make_unique<IntegerValue>(static_cast<std::int32_t>(number));
}

// Each row is about pages of its own. To copy all those of an item for every one of them would take long.
void DeletePages(ListValue& items, tagFeatureEnum pages) {
    for (std::size_t i = 0; i < items.GetSize(); ++i) {
        ListValue& item = items.GetAttribute(i)->GetAttributeValuePtr()->GetListValue();
        item.DeleteAttribute(item.GetAttribute(FeatureId(pages)));
    }
}

void SetPages(ListOfAttributes& item, SpecialPageSummaryItem const& row) {
    if (auto const* const insert = dynamic_cast<InsertSummaryItem const*>(&row)) {
        item.SetAttributeValue(FeatureId(kAfterPage), MakeInteger(insert->GetAfterPage()));
        item.SetAttributeValue(FeatureId(kQuantity), MakeInteger(insert->GetQuantity()));
    } else if (auto const* const exception = dynamic_cast<ExceptionSummaryItem const*>(&row)) {
        PageRange const& range = exception->GetPageRange();
        auto pages = std::make_unique<ListOfValues>(AVTE_RANGEOFINTEGER);
        pages->AddAttributeValue(std::make_unique<RangeOfIntegerValue>(
            static_cast<std::int32_t>(range.GetFrom()), static_cast<std::int32_t>(range.GetTo())));
        item.SetAttributeValue(FeatureId(kPages), std::move(pages));
    }
}

}  // namespace

std::unique_ptr<ListValue> ExpandSpecialPages(SpecialPagesServices const& services, Settings const& settings,
                                              SettingIdWithContext const& path, ListValue const& list) {
    bool const areInserts = path == FeatureIdWithContext(kInserts);
    if (!areInserts && path != FeatureIdWithContext(kExceptions)) return nullptr;

    // In a tree of its own: to read inserts in their old form converts them.
    FeatureChangeObserverManager changes("Special pages of a document");
    Settings copy(SettingsContext(SETTINGS_TEMP,
                                  {.changes = changes, .policies = settings.GetFeaturePolicies()},
                                  IOECONTEXT_INCLUSIVE));
    copy.SetValue(path, list.Clone());
    SpecialPagesSummaryItemList rows;
    auto const owner = SpecialPagesServices::PopulateSummaryList(
        services, copy,
        areInserts ? SpecialPageSummaryItem::ORDER_INSERT : SpecialPageSummaryItem::ORDER_EXCEPTION, rows);
    if (Attribute* const items = copy.GetListOfAttributes().GetAttribute(path.GetSetting()))
        DeletePages(items->GetAttributeValuePtr()->GetListValue(), areInserts ? kPlaces : kPages);

    auto expanded = std::make_unique<ListOfValues>(AVTE_LISTOFATTRIBUTES);
    while (rows.HasMoreItems()) {
        SpecialPageSummaryItem const& row = rows.GetNextItem();
        auto item = copy.CloneAttributeValue(row.GetSpecialPageItem().GetFeatureIdWithContext());
        SetPages(static_cast<ListOfAttributes&>(*item), row);
        expanded->AddAttributeValue(std::move(item));
    }
    return expanded;
}

}  // namespace drv
