#include "datamodel/specialpages/specialpagesservices.h"

#include <random>

#include "base/exception.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/settingstree.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kExceptions = FeatureNamed("page-overrides");
constexpr tagFeatureEnum kExceptionDraft = FeatureNamed("kdrv-ui-page-overrides-temp-col");
constexpr tagFeatureEnum kInsertDraft = FeatureNamed("kdrv-ui-insert-sheet-temp-col");
constexpr tagFeatureEnum kQuantity = FeatureNamed("insert-count");
constexpr tagFeatureEnum kFront = FeatureNamed("cover-front");
constexpr tagFeatureEnum kBack = FeatureNamed("cover-back");
constexpr tagFeatureEnum kCoverOption = FeatureNamed("kdrv-cover-options");
constexpr tagFeatureEnum kBooklet = FeatureNamed("kdrv-booklet");
constexpr tagFeatureEnum kEffective = FeatureNamed("kdrv-effective-col");
constexpr tagFeatureEnum kMediaSizeOption = FeatureNamed("kdrv-media-size-option");
constexpr tagFeatureEnum kWidth = FeatureNamed("x-dimension");
constexpr tagFeatureEnum kHeight = FeatureNamed("y-dimension");
constexpr tagValueEnum kFrontOnly = ValueNamed(kCoverOption, "cover-front-only");
constexpr tagValueEnum kBothDifferent = ValueNamed(kCoverOption, "cover-both-different");

void StateCovers(SourceDataIntegratorInterfaces& integrator) {
    Capabilities(integrator)
        .Add(kFront)
        .Add(kBack)
        .Add(kCoverOption, {kFrontOnly, kBothDifferent, ValueNamed(kCoverOption, "cover-none")});
}

struct SpecialPagesOfAJob : testing::Test {
    DataModel model{StateCovers, DataModel::kWithoutHandlers};
    Settings& settings = model.manager.GetCurrentSettingsRef();
    SpecialPagesServices pages{model.manager.GetFeatureRefComponents()};

    void SetWeight(tagFeatureEnum collection, int weight) {
        settings.SetIntegerValue(Path(collection, kMediaCollection, kMediaWeight), weight);
    }
    int GetDraftWeight(tagFeatureEnum draft) const {
        std::int32_t weight = -1;
        FeatureIdWithContext const path = Path(draft, kMediaCollection, kMediaWeight);
        return settings.GetIntegerValue(path, weight) == kReadSpecified ? weight : -1;
    }
    static SelectedSpecialPageItems SelectAll(std::initializer_list<ISpecialPagesSource const*> sources) {
        SpecialPagesSummaryItemList summary;
        summary.PopulateFromSpecialPages(sources);
        SelectedSpecialPageItems selected;
        while (summary.HasMoreItems()) selected.AddSelectedItem(summary.GetNextItem());
        return selected;
    }
};

}  // namespace

TEST_F(SpecialPagesOfAJob, AreTakenBackByOneUndo) {
    model.services.RecordTransactions();
    model.services.GetIntegerFeature(Path(kCopies)).SetValue(3);
    pages.InitializeTempExceptionCollectionForAddOrEdit({});
    EXPECT_TRUE(settings.IsSpecified(Path(kExceptionDraft)));
    SetWeight(kExceptionDraft, 80);
    pages.AddExceptions({{1, 4}}, 10);
    EXPECT_FALSE(settings.IsSpecified(Path(kExceptionDraft)));
    EXPECT_EQ(pages.GetExceptions().GetTotalPageRanges(), 1u);
    pages.ProcessUndo();
    EXPECT_EQ(pages.GetExceptions().GetTotalPageRanges(), 0u);
    std::int32_t copies = 0;
    settings.GetIntegerValue(Path(kCopies), copies);
    EXPECT_EQ(copies, 3);
}

// Random edits against a plain map from page to paper: no page is in two exceptions, and one undo takes back
// one edit.
TEST_F(SpecialPagesOfAJob, AreWhereAPlainMapHasThem) {
    using Map = std::map<std::uint32_t, int>;
    Map expected;
    std::mt19937 random(7);
    auto const pick = [&](std::size_t size) { return static_cast<std::uint32_t>(random() % size); };
    auto const read = [&] {
        Map pagesInJob;
        SelectedSpecialPageItems const all = SelectAll({&pages.GetExceptions()});
        for (auto const* const row : all.GetRowsOfKind<ExceptionSummaryItem>()) {
            std::int32_t weight = -1;
            FeatureIdWithContext const& item = row->GetExceptionItem().GetFeatureIdWithContext();
            settings.GetIntegerValue(FeatureIdWithContext({item, kMediaCollection}, kMediaWeight), weight);
            for (std::uint32_t page = row->GetPageRange().GetFrom(); page <= row->GetPageRange().GetTo();
                 ++page)
                EXPECT_TRUE(pagesInJob.emplace(page, weight).second) << page;
        }
        return pagesInJob;
    };
    model.services.RecordTransactions();
    for (int step = 0; step < 300; ++step) {
        Map const before = expected;
        int const weight = 80 + static_cast<int>(pick(3));
        std::uint32_t const from = 1 + pick(12), to = from + pick(4);
        SelectedSpecialPageItems const all = SelectAll({&pages.GetExceptions()});
        auto const rows = all.GetRowsOfKind<ExceptionSummaryItem>();
        SelectedSpecialPageItems selected;
        std::uint32_t const action = rows.empty() ? 0 : pick(4);
        std::size_t const count = action == 0 ? 0 : action == 2 ? std::min<std::size_t>(2, rows.size()) : 1;
        for (std::size_t i = 0, first = rows.empty() ? 0 : pick(rows.size()); i < count; ++i) {
            auto const& row = *rows[(first + i) % rows.size()];
            selected.AddSelectedItem(row);
            for (std::uint32_t page = row.GetPageRange().GetFrom(); page <= row.GetPageRange().GetTo();
                 ++page)
                if (count == 2)
                    expected[page] = weight;
                else
                    expected.erase(page);
        }
        if (action != 3 && count < 2)
            for (std::uint32_t page = from; page <= to; ++page) expected[page] = weight;

        pages.InitializeTempExceptionCollectionForAddOrEdit(selected);
        SetWeight(kExceptionDraft, weight);
        if (action == 0)
            pages.AddExceptions({{from, to}}, 100);
        else if (action == 3)
            pages.DeleteItems(selected);
        else
            pages.EditAndCreateExceptions(selected, {{from, to}}, 100);
        ASSERT_EQ(read(), expected) << "step " << step << ", action " << action;
        if (expected != before && pick(3) == 0) {
            pages.ProcessUndo();
            expected = before;
            ASSERT_EQ(read(), expected) << "undo of step " << step << ", action " << action;
        }
    }
}

TEST_F(SpecialPagesOfAJob, AreLimited) {
    SetWeight(kInsertDraft, 80);
    pages.AddInserts({1, 2}, 2);
    EXPECT_THROW(pages.AddInserts({3}, 2), ExceptionMaximumSpecialPageItemsExceeded);
    EXPECT_EQ(pages.GetInserts().GetTotalInserts(), 2u);
    SelectedSpecialPageItems const all = SelectAll({&pages.GetInserts()});
    EXPECT_THROW(pages.EditAndCreateInserts(all, {1, 2, 3}, 2), ExceptionMaximumSpecialPageItemsExceeded);
    pages.EditAndCreateInserts(all, {1, 2}, 2);

    SetWeight(kExceptionDraft, 80);
    EXPECT_THROW(pages.AddExceptions({{1, 1}, {3, 3}}, 1), ExceptionMaximumSpecialPageItemsExceeded);
    EXPECT_EQ(pages.GetExceptions().GetTotalPageRanges(), 2u);  // only the result tells
}

TEST_F(SpecialPagesOfAJob, FillTheDraftWithWhatTheyShare) {
    for (auto const& [weight, quantity] : {std::pair(80, 2), std::pair(100, 3)}) {
        SetWeight(kExceptionDraft, weight);
        auto const page = static_cast<std::uint32_t>(weight);
        pages.AddExceptions({{page, page}}, 10);
        SetWeight(kInsertDraft, weight);
        settings.SetIntegerValue(Path(kInsertDraft, kQuantity), quantity);
        pages.AddInserts({page}, 10);
    }
    SelectedSpecialPageItems const exceptions = SelectAll({&pages.GetExceptions()});
    SelectedSpecialPageItems one;
    one.AddSelectedItem(exceptions.GetFirstSelectedItem());
    pages.InitializeTempExceptionCollectionForAddOrEdit(one);
    EXPECT_EQ(GetDraftWeight(kExceptionDraft), 80);
    pages.InitializeTempExceptionCollectionForAddOrEdit(exceptions);
    EXPECT_EQ(GetDraftWeight(kExceptionDraft), -1);
    pages.InitializeTempInsertCollectionForAddOrEdit(SelectAll({&pages.GetInserts()}));
    EXPECT_EQ(GetDraftWeight(kInsertDraft), -1);
    EXPECT_FALSE(settings.IsSpecified(Path(kInsertDraft, kQuantity)));
}

TEST_F(SpecialPagesOfAJob, CanBeDeletedTogether) {
    SetWeight(kExceptionDraft, 80);
    pages.AddExceptions({{1, 1}}, 10);
    pages.AddInserts({1}, 10);
    settings.SetOptionValue(Path(kCoverOption), kBothDifferent);
    model.manager.NotifyObservers();
    auto const all = SelectAll({&pages.GetCovers(), &pages.GetExceptions(), &pages.GetInserts()});
    EXPECT_EQ(all.GetNumberSelected(), 4u);
    EXPECT_FALSE(pages.AreSelectedInsertsDemotable(all));
    pages.DeleteItems(all);
    EXPECT_FALSE(
        SelectAll({&pages.GetCovers(), &pages.GetExceptions(), &pages.GetInserts()}).AreAnySelected());
    EXPECT_FALSE(pages.GetCovers().IsAFrontCover());
}

TEST_F(SpecialPagesOfAJob, AreAdjustedToTheJob) {
    pages.AddInserts({1}, 10);
    settings.SetOptionValue(Path(kCoverOption), kBothDifferent);
    settings.SetBooleanValue(Path(kBooklet), true);
    settings.SetOptionValue(Path(kEffective, kMediaCollection, kMediaSizeOption),
                            ValueNamed(kMediaSizeOption, "iso-a4"));
    pages.MakePrintInstructionAdjustments();
    EXPECT_TRUE(pages.GetCovers().IsAFrontCover());
    EXPECT_FALSE(pages.GetCovers().IsABackCover());
    FeatureIdWithContext const width = Path(kInserts, Item{0}, kMediaCollection, kMediaSize, kWidth);
    EXPECT_FALSE(settings.IsSpecified(width));  // the job has a size, but not its lengths

    Dimension const side(100, kMillimetre);
    for (tagFeatureEnum const length : {kWidth, kHeight})
        settings.SetDimensionValue(Path(kEffective, kMediaCollection, kMediaSize, length), side);
    pages.MakePrintInstructionAdjustments();
    Dimension read;
    settings.GetDimensionValue(width, read);
    EXPECT_EQ(read, side);
}

TEST_F(SpecialPagesOfAJob, CanBeListedFromAnotherTree) {
    SetWeight(kExceptionDraft, 80);
    pages.AddExceptions({{1, 1}, {5, 6}}, 10);
    Settings copy = settings;
    pages.DeleteAllItems();
    SpecialPagesSummaryItemList list;
    auto const services =
        SpecialPagesServices::PopulateSummaryList(pages, copy, SpecialPageSummaryItem::ORDER_EXCEPTION, list);
    EXPECT_EQ(list.GetSize(), 2u);
    EXPECT_EQ(settings.GetNumberOfListItems(Path(kExceptions)), 0u);
}

}  // namespace drv
