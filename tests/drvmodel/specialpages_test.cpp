// Covers, exception pages and inserts on the current settings of a data model. Papers are told apart by their
// weight.
#include <sstream>

#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/specialpages/covers.h"
#include "datamodel/specialpages/exceptions.h"
#include "datamodel/specialpages/inserts.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/settingstree.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kExceptions = FeatureNamed("page-overrides");
// Adding and editing take the paper, and for inserts the quantity, from these drafts in the
// current settings, so a test fills them before it calls the list.
constexpr tagFeatureEnum kExceptionDraft = FeatureNamed("kdrv-ui-page-overrides-temp-col");
constexpr tagFeatureEnum kInsertDraft = FeatureNamed("kdrv-ui-insert-sheet-temp-col");
constexpr tagFeatureEnum kPlaces = FeatureNamed("kdrv-page-inserts-pages-col");
constexpr tagFeatureEnum kQuantity = FeatureNamed("insert-count");
// Counts from 0 among all inserts behind the same page, whatever their paper.
constexpr tagFeatureEnum kOrder = FeatureNamed("kdrv-page-inserts-after-index");
constexpr tagFeatureEnum kMedia = FeatureNamed("media");
constexpr tagFeatureEnum kInputTray = FeatureNamed("input-tray");
constexpr tagFeatureEnum kWidth = FeatureNamed("x-dimension");
constexpr tagFeatureEnum kFront = FeatureNamed("cover-front");
constexpr tagFeatureEnum kBack = FeatureNamed("cover-back");
constexpr tagFeatureEnum kCoverOption = FeatureNamed("kdrv-cover-options");
constexpr tagFeatureEnum kIsImporting = FeatureNamed("kdrv-priv-ui-import-enabled");

constexpr tagValueEnum kNone = ValueNamed(kCoverOption, "cover-none");
constexpr tagValueEnum kFrontOnly = ValueNamed(kCoverOption, "cover-front-only");
constexpr tagValueEnum kBackOnly = ValueNamed(kCoverOption, "cover-back-only");
constexpr tagValueEnum kBothSame = ValueNamed(kCoverOption, "cover-both-same");
constexpr tagValueEnum kBothDifferent = ValueNamed(kCoverOption, "cover-both-different");

using Pages = std::vector<std::uint32_t>;
using Ranges = std::vector<PageRange>;

void StateNothing(SourceDataIntegratorInterfaces&) {}

// The settings are a reference into the model, so the model has to be declared first. Lists and
// covers are made by the tests or by derived fixtures on top of both, and end before them.
struct SpecialPages : testing::Test {
    DataModel model{StateNothing, DataModel::kWithoutHandlers};
    Settings& settings = model.manager.GetCurrentSettingsRef();

    // Gives -1 for a value that is there but not specified, as well as for one that is missing, so
    // a test can expect -1 for a paper that is gone.
    int GetInteger(FeatureIdWithContext const& path) const {
        std::int32_t value = -1;
        return settings.GetIntegerValue(path, value) == kReadSpecified ? value : -1;
    }
    int GetWeight(FeatureIdWithContext const& collection) const {
        return GetInteger({{collection, kMediaCollection}, kMediaWeight});
    }
    void SetWeight(FeatureIdWithContext const& collection, int weight) {
        settings.SetIntegerValue(FeatureIdWithContext({collection, kMediaCollection}, kMediaWeight), weight);
    }
    // "1-2:80 3:100", in the order of the summary
    std::string Summarise(std::initializer_list<ISpecialPagesSource const*> sources) const {
        SpecialPagesSummaryItemList summary;
        summary.PopulateFromSpecialPages(sources);
        std::ostringstream text;
        char const* separator = "";
        while (summary.HasMoreItems()) {
            SpecialPageSummaryItem const& row = summary.GetNextItem();
            text << separator << row.GetPagesControlString().ToUtf8() << ':'
                 << GetWeight(row.GetSpecialPageItem().GetFeatureIdWithContext());
            if (auto const* const insert = dynamic_cast<InsertSummaryItem const*>(&row))
                text << 'x' << insert->GetQuantity();
            separator = " ";
        }
        return text.str();
    }
    // Positions are rows of the summary, counted from 0, and must exist. The summary only runs
    // forward, so it is rewound for each position; that lets the rows be named in any order, and
    // the selection keeps that order. The summary ends with this call while the selection lives
    // on.
    static SelectedSpecialPageItems Select(ISpecialPagesSource const& source,
                                           std::initializer_list<std::size_t> positions) {
        SpecialPagesSummaryItemList summary;
        summary.PopulateFromSpecialPages({&source});
        SelectedSpecialPageItems selected;
        for (std::size_t const position : positions) {
            summary.ResetIndex();
            for (std::size_t passed = 0; passed < position; ++passed) summary.GetNextItem();
            selected.AddSelectedItem(summary.GetNextItem());
        }
        return selected;
    }
};

struct ExceptionPages : SpecialPages {
    ExceptionList exceptions{model.services, settings};

    void Add(int weight, Ranges const& ranges) {
        SetWeight(Path(kExceptionDraft), weight);
        exceptions.AddExceptions(ranges);
    }
    // The rows are those of the summary before the edit, as the selection is made before the list
    // changes.
    void Edit(int weight, std::initializer_list<std::size_t> rows, Ranges const& ranges) {
        SetWeight(Path(kExceptionDraft), weight);
        exceptions.EditAndCreateExceptions(Select(exceptions, rows), ranges);
    }
    std::string Text() const { return Summarise({&exceptions}); }
    // Counts exceptions in the settings, not rows: "3:80 4-6:100 7-8:80" has three rows but two
    // stored exceptions, because ranges with the same paper share one.
    std::size_t GetStored() const { return settings.GetNumberOfListItems(Path(kExceptions)); }
};

struct InsertedSheets : SpecialPages {
    InsertList inserts{model.services, settings};

    // Stands apart from Add so that a test can fill the draft for an edit, or take something out
    // of it again first.
    void Prepare(int weight, int quantity) {
        SetWeight(Path(kInsertDraft), weight);
        settings.SetIntegerValue(Path(kInsertDraft, kQuantity), quantity);
    }
    void Add(int weight, int quantity, Pages const& pages) {
        Prepare(weight, quantity);
        inserts.AddInserts(pages);
    }
    std::string Text() const { return Summarise({&inserts}); }
    std::size_t GetStored() const { return settings.GetNumberOfListItems(Path(kInserts)); }
};

}  // namespace

TEST(PageRange, KnowsItsPages) {
    // A range may start and end on the same page, but never end before it starts. Changing its end
    // later is held to the same rule: 1 lies before 2.
    EXPECT_THROW(PageRange(5, 3), ExceptionFromGreaterThanToRange);
    PageRange range(2, 7);
    EXPECT_THROW(range.SetTo(1), ExceptionFromGreaterThanToRange);
    EXPECT_EQ(range.GetRange(), CKString("2-7"));
    EXPECT_EQ(PageRange(4, 4).GetRange(), CKString("4"));
    // Both ends belong to the range, so 3-5 and 5-9 share page 5, while 3-5 and 6-9 only touch and
    // don't overlap.
    EXPECT_TRUE(PageRange(3, 5).Overlaps({5, 9}));
    EXPECT_FALSE(PageRange(3, 5).Overlaps({6, 9}));
    EXPECT_FALSE(PageRange(6, 9).Overlaps({3, 5}));
    // Combining also covers the gap: pages 6 and 7 are in the result though neither range had
    // them.
    EXPECT_EQ(PageRange(3, 5).Combine({8, 9}), PageRange(3, 9));
}

TEST(ExceptionItemPageRangeList, MergesAndSplits) {
    // Two lists start from the same ranges. The first gets the change added and must become added;
    // the second has it removed and must become left.
    struct Case {
        Ranges ranges;
        PageRange change;
        Ranges added, left;
    };
    // The highest page number there can be. Looking for a neighbour by adding 1 to it would wrap
    // around to 0, so the last case checks that ranges ending there still merge and vanish
    // properly.
    constexpr std::uint32_t kMost = 0xFFFFFFFF;
    // Adding joins ranges that overlap or touch: 5-7 meets 8-9 and gives 5-9, but 1-3 stays apart
    // because page 4 is missing. Removing can cut a range in two: 1-5 without 2-3 leaves 1 and
    // 4-5.
    for (auto const& c :
         {Case{{{1, 3}, {8, 9}}, {5, 7}, {{1, 3}, {5, 9}}, {{1, 3}, {8, 9}}},
          Case{{{1, 3}}, {4, 4}, {{1, 4}}, {{1, 3}}}, Case{{{1, 5}}, {2, 3}, {{1, 5}}, {{1, 1}, {4, 5}}},
          Case{{{1, 10}}, {4, 5}, {{1, 10}}, {{1, 3}, {6, 10}}},
          Case{{{2, 3}, {5, 6}}, {1, 5}, {{1, 6}}, {{6, 6}}},
          Case{{{7, kMost}}, {6, kMost}, {{6, kMost}}, {}}}) {
        ExceptionItemPageRangeList added, left;
        added.AddPageRanges(c.ranges);
        left.AddPageRanges(c.ranges);
        added.AddPageRange(c.change);
        EXPECT_EQ(added.GetPageRanges(), c.added);
        // Removal reports whether anything was taken away. In the first case 5-7 hits no page of
        // 1-3 or 8-9, so the answer is false.
        EXPECT_EQ(left.RemovePageRange(c.change), c.left != c.ranges);
        EXPECT_EQ(left.GetPageRanges(), c.left);
    }
}

TEST_F(ExceptionPages, HaveEachPageOnce) {
    // Given in reverse order, yet 3-5 and 6-8 touch and have the same paper, so they are shown as
    // one row.
    Add(80, {{6, 8}});
    Add(80, {{3, 5}});
    EXPECT_EQ(Text(), "3-8:80");
    // The newest exception wins the pages it names. The older one is cut into 3 and 7-8 but
    // remains a single stored exception.
    Add(100, {{4, 6}});
    EXPECT_EQ(Text(), "3:80 4-6:100 7-8:80");
    EXPECT_EQ(GetStored(), 2u);
    // This takes every page of the 100 exception, which disappears with its last one, and also 7-8
    // from the 80 exception. Two stored exceptions remain: page 3, and the new one.
    Add(120, {{4, 10}});
    EXPECT_EQ(Text(), "3:80 4-10:120");
    EXPECT_EQ(GetStored(), 2u);
    EXPECT_EQ(exceptions.GetTotalPageRanges(), 2u);
}

TEST_F(ExceptionPages, CanBeEditedAndDeleted) {
    Add(80, {{1, 2}, {5, 5}});
    Add(100, {{8, 9}});
    // Row 1 is page 5. It moves to 7-8, so page 5 is no exception any more, and page 8 is taken
    // from the 100 exception, which keeps 9.
    Edit(80, {1}, {{7, 8}});
    EXPECT_EQ(Text(), "1-2:80 7-8:80 9:100");
    // Rows 0 and 2 are 1-2 and 9. The given range 4 has no effect; both change their paper where
    // they are and become one stored exception, beside the one for 7-8.
    Edit(120, {0, 2}, {{4, 4}});  // several keep their pages
    EXPECT_EQ(Text(), "1-2:120 7-8:80 9:120");
    EXPECT_EQ(GetStored(), 2u);

    // Taken before the deletions, so that at the end it stands for an exception that no longer
    // exists. Deleting by it must report false.
    SelectedSpecialPageItems const old = Select(exceptions, {0});
    EXPECT_TRUE(exceptions.DeleteItems(Select(exceptions, {1})));
    EXPECT_EQ(Text(), "1-2:120 9:120");
    EXPECT_EQ(GetStored(), 1u);
    EXPECT_FALSE(exceptions.DeleteItems({}));
    exceptions.DeleteAllItems();
    EXPECT_EQ(GetStored(), 0u);
    EXPECT_FALSE(exceptions.DeleteItems(old));
}

TEST_F(ExceptionPages, ComeBackIntoAListThatWasRuledOut) {
    Add(80, {{1, 4}});
    settings.SetIsSpecified(Path(kExceptions), false);
    exceptions.ReinitializeFromSettings();
    // The earlier exception must not return when the list becomes specified again, so only one is
    // stored. Page ranges are kept as signed integers in the settings, which limits the open end
    // to 2147483647.
    Add(100, {{2, 0xFFFFFFFF}});
    EXPECT_EQ(Text(), "2-2147483647:100");
    EXPECT_EQ(GetStored(), 1u);
}

TEST_F(ExceptionPages, KeepTheirTrayWhenTheirPaperIsDescribedInsteadOfNamed) {
    // The weight serves as the page number too, giving one exception for page 80 and one for page
    // 100.
    for (int const weight : {80, 100}) Add(weight, {PageRange(weight, weight)});
    for (unsigned item : {0u, 1u}) {
        settings.SetOptionValue(Path(kExceptions, Item{item}, kMedia), ValueNamed(kMedia, "iso-a4-white"));
        settings.SetOptionValue(Path(kExceptions, Item{item}, kMediaCollection, kInputTray),
                                ValueNamed(kInputTray, "tray-1"));
    }
    // The draft has only a weight. Each edited exception therefore loses the name of its old
    // paper, which would contradict the new description, but keeps the tray, about which the draft
    // says nothing. Empty ranges leave the pages as they are.
    Edit(120, {0, 1}, {});
    EXPECT_EQ(Text(), "80:120 100:120");
    EXPECT_FALSE(settings.IsSpecified(Path(kExceptions, Item{0}, kMedia)));
    EXPECT_TRUE(settings.IsSpecified(Path(kExceptions, Item{0}, kMediaCollection, kInputTray)));
}

TEST_F(ExceptionPages, OfOlderVersionsAreFolded) {
    // One has no pages, another impossible ones; neither may lead others or cost them their pages.
    for (unsigned item = 0; item < 6; ++item) {
        // Items 1, 2 and 5 have weight 80 and pages 2, 4 and 10; item 4 has weight 100 and page 8.
        // Item 0 gets no pages and item 3 gets -5 to 6, so neither yields a row.
        SetWeight(Path(kExceptions, Item{item}), item == 4 ? 100 : 80);
        int const page = static_cast<int>(item) * 2;
        if (item > 0)
            settings.SetRangeOfIntegerValues(Path(kExceptions, Item{item}, kPages),
                                             {{item == 3 ? -5 : page, page}});
    }
    exceptions.ReinitializeFromSettings();
    EXPECT_EQ(Text(), "2:80 4:80 8:100 10:80");
    exceptions.UpgradeListDataInSettings();
    exceptions.ReinitializeFromSettings();
    EXPECT_EQ(Text(), "2:80 4:80 8:100 10:80");
    EXPECT_EQ(exceptions.GetSize(), 2u);
    // The three good ones of weight 80 become one and the one of weight 100 stays. The two without
    // usable pages are left in the settings, which makes four stored but only two in the list.
    EXPECT_EQ(GetStored(), 4u);
}

// In whatever order their settings stand, and whatever stands there unspecified.
TEST_F(ExceptionPages, OfOneKindAreFolded) {
    FeatureIdWithContext const first = Path(kExceptions, Item{0}), second = Path(kExceptions, Item{1});
    // The two exceptions get the same finishings in opposite order, one before its weight and one
    // after it, and the second also carries a sides value that is not specified. None of this may
    // keep them apart.
    settings.SetOptionValues(FeatureIdWithContext(first, kFinishings), {kStaple, kPunch});
    SetWeight(first, 80);
    SetWeight(second, 80);
    settings.SetOptionValues(FeatureIdWithContext(second, kFinishings), {kPunch, kStaple});
    settings.SetOptionValue(FeatureIdWithContext(second, kSides), kTwoSided, false);
    settings.SetRangeOfIntegerValues(FeatureIdWithContext(first, kPages), {{1, 1}});
    settings.SetRangeOfIntegerValues(FeatureIdWithContext(second, kPages), {{3, 3}});
    exceptions.UpgradeListDataInSettings();
    exceptions.ReinitializeFromSettings();
    // Pages 1 and 3 don't touch, so the one exception still has two rows.
    EXPECT_EQ(Text(), "1:80 3:80");
    EXPECT_EQ(exceptions.GetSize(), 1u);
}

TEST_F(ExceptionPages, FollowTheSettings) {
    SetWeight(Path(kExceptions, Item{0}), 80);
    settings.SetRangeOfIntegerValues(Path(kExceptions, Item{0}, kPages), {{1, 2}});
    // The values were written past the list, which reads them only when observers are notified.
    model.manager.NotifyObservers();
    EXPECT_EQ(Text(), "1-2:80");
    exceptions.UnregisterForChangeNotifications();
    settings.DeleteAllListItems(Path(kExceptions));
    model.manager.NotifyObservers();
    // Once unregistered, the list keeps its old content although the settings are empty, until it
    // is told to read them again.
    EXPECT_EQ(exceptions.GetSize(), 1u);
    exceptions.ReinitializeFromSettings();
    EXPECT_EQ(exceptions.GetSize(), 0u);
}

TEST_F(ExceptionPages, GetAPaperSize) {
    Add(80, {{1, 1}});
    FeatureIdWithContext const size = Path(kExceptions, Item{0}, kMediaCollection, kMediaSize);
    Dimension const width(210, kMillimetre), height(297, kMillimetre);
    // Only a width is given, without a height. Such half a size counts as none, so the call below
    // replaces 297 by 210.
    settings.SetDimensionValue(FeatureIdWithContext(size, kWidth), height);
    exceptions.EnsurePaperSizeIsSpecified(width, height);
    Dimension read;
    settings.GetDimensionValue(FeatureIdWithContext(size, kWidth), read);
    EXPECT_EQ(read, width);
    exceptions.EnsurePaperSizeIsSpecified(height, height);  // it has one
    settings.GetDimensionValue(FeatureIdWithContext(size, kWidth), read);
    EXPECT_EQ(read, width);

    // Also when the size was cleared, or all of the paper, which doesn't come back with it.
    for (auto const& [cleared, weight] :
         {std::pair(size, 80), {Path(kExceptions, Item{0}, kMediaCollection), -1}}) {
        // First only the size is cleared, and the weight of 80 is still there afterwards. Then the
        // whole paper is cleared; specifying a size brings the paper back, but its old weight
        // stays unspecified and reads as -1.
        settings.SetIsSpecified(cleared, false);
        exceptions.EnsurePaperSizeIsSpecified(height, height);
        EXPECT_EQ(settings.GetDimensionValue(FeatureIdWithContext(size, kWidth), read), kReadSpecified);
        EXPECT_EQ(read, height);
        EXPECT_EQ(GetWeight(Path(kExceptions, Item{0})), weight);
    }
}

TEST_F(InsertedSheets, OfOneKindAreOneItem) {
    Add(80, 2, {3, 7});
    Add(80, 1, {3});
    // Page 0 means before page one: such an insert has no page text and comes first in the
    // summary. Behind page 3 this is the third insert, so its order there is 2.
    Add(100, 4, {3, 0});
    EXPECT_EQ(Text(), ":100x4 3:80x2 3:80x1 3:100x4 7:80x2");
    // The quantity belongs to the place, not to the kind: 80 with 2 sheets and 80 with 1 sheet
    // share a stored insert. Two kinds have five places in all.
    EXPECT_EQ(GetStored(), 2u);
    EXPECT_EQ(inserts.GetTotalInserts(), 5u);
    EXPECT_TRUE(inserts.ArePagesInsertedBeforePageOne());
    EXPECT_EQ(GetInteger(Path(kInserts, Item{1}, kPlaces, Item{0}, kOrder)), 2);
    EXPECT_FALSE(inserts.DeleteItems({}));
    // Rows 0 and 3 are both places of the 100 insert, which goes with them. Row 1 is one of three
    // places of the 80 insert, so that one stays with two.
    EXPECT_TRUE(inserts.DeleteItems(Select(inserts, {0, 1, 3})));
    EXPECT_EQ(Text(), "3:80x1 7:80x2");
    EXPECT_EQ(GetStored(), 1u);
    // Either of the two remaining places is alone behind its page, so its order is 0.
    EXPECT_EQ(GetInteger(Path(kInserts, Item{0}, kPlaces, Item{1}, kOrder)), 0);
    inserts.DeleteAllItems();
    EXPECT_EQ(GetStored(), 0u);
    EXPECT_FALSE(inserts.ArePagesInsertedBeforePageOne());
}

TEST_F(InsertedSheets, OfTheOldFormAreConverted) {
    for (unsigned item : {0u, 1u, 2u}) {
        // In the old form the page stands directly in the insert instead of in a list of places.
        // Item 1 has no quantity and is dropped; the other two are alike and become two places of
        // one insert, with orders 0 and 1 behind page 5.
        settings.SetIntegerValue(Path(kInserts, Item{item}, kAfterPage), 5);
        if (item != 1) settings.SetIntegerValue(Path(kInserts, Item{item}, kQuantity), 1);  // 1 is damaged
        SetWeight(Path(kInserts, Item{item}), 80);
    }
    inserts.UpgradeListDataInSettings();
    inserts.ReinitializeFromSettings();
    EXPECT_EQ(Text(), "5:80x1 5:80x1");
    EXPECT_EQ(inserts.GetSize(), 1u);
    EXPECT_EQ(GetInteger(Path(kInserts, Item{0}, kPlaces, Item{1}, kOrder)), 1);
}

TEST_F(InsertedSheets, MoveOnTheirPage) {
    for (int const weight : {80, 90, 100, 110}) Add(weight, 1, {4});
    Add(120, 1, {5});
    struct Case {
        std::initializer_list<std::size_t> rows;
        bool isPromotable, isDemotable;
    };
    // A selection can move up unless it holds the first insert of its page, and down unless it
    // holds the last. Rows 0 to 3 are behind page 4 and row 4 behind page 5, so {1, 4} spans two
    // pages and can't move at all; neither can an empty selection.
    for (auto const& c : {Case{{}, false, false}, Case{{0}, false, true}, Case{{1, 2}, true, true},
                          Case{{3}, true, false}, Case{{1, 4}, false, false}}) {
        SelectedSpecialPageItems const selected = Select(inserts, c.rows);
        EXPECT_EQ(inserts.AreSelectedInsertsPromotable(selected), c.isPromotable);
        EXPECT_EQ(inserts.AreSelectedInsertsDemotable(selected), c.isDemotable);
    }
    // Each selected insert goes up by one: 90 passes 80 and 110 passes 100. Naming row 3 before
    // row 1 makes no difference.
    inserts.PromoteInserts(Select(inserts, {3, 1}));
    EXPECT_EQ(Text(), "4:90x1 4:80x1 4:110x1 4:100x1 5:120x1");
    // Neighbours move as a block. Moving 90 before 80 would make the two merely trade places
    // twice, so the lower one has to go first; then 110 ends up above both.
    inserts.DemoteInserts(Select(inserts, {0, 1}));
    EXPECT_EQ(Text(), "4:110x1 4:90x1 4:80x1 4:100x1 5:120x1");
    // The first insert has nowhere to go, and the call changes nothing.
    inserts.PromoteInserts(Select(inserts, {0}));
    EXPECT_EQ(Text(), "4:110x1 4:90x1 4:80x1 4:100x1 5:120x1");

    // A selection keeps what it shows, but no edit takes it for what has been loaded since.
    SelectedSpecialPageItems const old = Select(inserts, {1});
    // The content is the same, but the list now has new items. The old selection still answers for
    // itself, yet the list no longer knows it.
    inserts.ReinitializeFromSettings();
    EXPECT_EQ(old.GetFirstSelectedItem().GetSpecialPageItem().GetIndexInSettings(), 1u);
    EXPECT_FALSE(inserts.AreSelectedInsertsPromotable(old));
    EXPECT_FALSE(inserts.DeleteItems(old));

    // Orders as an import may bring them.
    settings.SetIntegerValue(Path(kInserts, Item{0}, kPlaces, Item{0}, kOrder), 90);
    settings.SetIntegerValue(Path(kInserts, Item{2}, kPlaces, Item{0}, kOrder), 90);
    inserts.ReinitializeFromSettings();
    EXPECT_FALSE(inserts.AreSelectedInsertsDemotable(Select(inserts, {3})));
    inserts.PromoteInserts(Select(inserts, {3}));
    EXPECT_EQ(Text(), "4:110x1 4:90x1 4:100x1 4:80x1 5:120x1");
    // With all orders equal, the inserts stand as they do in the settings. Exchanging two zeros
    // would move nothing, so a move has to number them anew.
    for (unsigned item = 0; item < 4; ++item)
        settings.SetIntegerValue(Path(kInserts, Item{item}, kPlaces, Item{0}, kOrder), 0);
    inserts.ReinitializeFromSettings();
    EXPECT_EQ(Text(), "4:80x1 4:90x1 4:100x1 4:110x1 5:120x1");
    inserts.DemoteInserts(Select(inserts, {0}));
    EXPECT_EQ(Text(), "4:90x1 4:80x1 4:100x1 4:110x1 5:120x1");
}

TEST_F(InsertedSheets, KeepTheirOwnNumberWhenSeveralAreEdited) {
    Add(80, 7, {1});
    Add(90, 3, {2});
    Prepare(100, 7);
    // A draft without a quantity means that each insert keeps its own, here 7 and 3. Both get the
    // paper of weight 100 and so become one stored insert with two places.
    settings.SetIsSpecified(Path(kInsertDraft, kQuantity), false);
    inserts.EditAndCreateInserts(Select(inserts, {0, 1}), {});
    EXPECT_EQ(Text(), "1:100x7 2:100x3");
    EXPECT_EQ(GetStored(), 1u);
}

namespace {

// States support for both covers and the option before a test makes its Covers. Without that
// support the option and the covers are not brought into line.
struct JobCovers : SpecialPages {
    JobCovers() {
        support = {kFront, kBack, kCoverOption};
        State();
    }
    void State() {
        auto& capabilities = model.manager.GetCapabilitiesIntegrator();
        for (tagFeatureEnum const feature : support)
            capabilities.AddSupportedFeature(FeatureIdWithContext(), feature, kMergeItems);
    }
    // The covers react to the notification, not to the write itself.
    void SetOption(tagValueEnum option) {
        settings.SetOptionValue(Path(kCoverOption), option);
        model.manager.NotifyObservers();
    }
    tagValueEnum GetOption() const {
        ValueId option;
        settings.GetOptionValue(Path(kCoverOption), option);
        return option.GetValueEnum();
    }
    std::string Text(Covers const& covers) const { return Summarise({&covers}); }

    std::vector<tagFeatureEnum> support;
};

}  // namespace

TEST_F(JobCovers, FollowTheOption) {
    Covers covers(model.services, settings);
    SetWeight(Path(kFront), 80);
    SetWeight(Path(kBack), 100);
    model.manager.NotifyObservers();
    EXPECT_EQ(Text(covers), ":80 :100");
    // The steps build on each other. A cover that an option switches off is remembered: after
    // front only and back only, both different brings back 80 and 100. Both same comes after back
    // only, when just the back cover is there, so its 100 is used for the front as well.
    for (auto const& [option, left] :
         {std::pair(kFrontOnly, ":80"), std::pair(kBackOnly, ":100"), std::pair(kBothDifferent, ":80 :100"),
          std::pair(kNone, ""), std::pair(kBackOnly, ":100"), std::pair(kBothSame, ":100 :100")}) {
        SetOption(option);
        EXPECT_EQ(Text(covers), left);
        EXPECT_EQ(GetOption(), option);
        EXPECT_EQ(covers.IsAFrontCover(), option != kBackOnly && option != kNone);
        EXPECT_EQ(covers.IsABackCover(), option != kFrontOnly && option != kNone);
    }
}

TEST_F(JobCovers, AreFollowedByTheOption) {
    Covers covers(model.services, settings);
    // Here it goes the other way: the option is derived from which covers are specified once
    // observers are notified.
    SetWeight(Path(kFront), 80);
    model.manager.NotifyObservers();
    EXPECT_EQ(GetOption(), kFrontOnly);
    SetWeight(Path(kBack), 80);
    model.manager.NotifyObservers();
    EXPECT_EQ(GetOption(), kBothDifferent);  // the same only when the user says so

    SetOption(kBothSame);
    // While the option says both same, a change to one cover is carried over to the other.
    SetWeight(Path(kBack), 100);
    model.manager.NotifyObservers();
    EXPECT_EQ(Text(covers), ":100 :100");
    EXPECT_EQ(GetOption(), kBothSame);

    covers.DeleteItem(covers.GetFrontCover());
    // The option is right as soon as the cover is deleted, before any notification, and the
    // notification must not bring the cover back.
    EXPECT_EQ(GetOption(), kBackOnly);
    model.manager.NotifyObservers();
    EXPECT_EQ(Text(covers), ":100");
    covers.DeleteItem(covers.GetBackCover());
    EXPECT_EQ(GetOption(), kNone);
    // The paper written here counts, not the 100 that the front cover had before it was deleted.
    SetWeight(Path(kFront), 90);
    SetOption(kFrontOnly);
    EXPECT_EQ(Text(covers), ":90");
}

TEST_F(JobCovers, ThatComeTogetherAreBothThere) {
    Covers covers(model.services, settings);
    // Both covers appear within one notification, unlike above where they came one after the
    // other. Neither may be overlooked or switched off because of the other.
    SetWeight(Path(kFront), 80);
    SetWeight(Path(kBack), 80);
    model.manager.NotifyObservers();
    EXPECT_EQ(GetOption(), kBothDifferent);
}

TEST_F(JobCovers, OfAnImportDecideTheOption) {
    Covers covers(model.services, settings);
    model.manager.GetCapabilitiesIntegrator().AddSupportedFeature(FeatureIdWithContext(), kIsImporting,
                                                                  kMergeItems);
    SetWeight(Path(kFront), 80);
    SetWeight(Path(kBack), 80);
    // During an import, equal papers do mean both same, whereas otherwise they give both
    // different. The flag has to be set before the notification and is reset by it, so it applies
    // once.
    settings.SetBooleanValue(Path(kIsImporting), true);
    model.manager.NotifyObservers();
    EXPECT_EQ(GetOption(), kBothSame);
    bool isImporting = true;
    settings.GetBooleanValue(Path(kIsImporting), isImporting);
    EXPECT_FALSE(isImporting);
}

TEST_F(SpecialPages, CoversWaitForSupport) {
    Covers covers(model.services, settings);
    SetWeight(Path(kFront), 80);
    model.manager.NotifyObservers();
    // The option contradicts the cover that is there. As long as neither is supported, both stay
    // as they are, and the front cover is still shown.
    settings.SetOptionValue(Path(kCoverOption), kBackOnly);
    model.manager.NotifyObservers();
    EXPECT_EQ(Summarise({&covers}), ":80");
    EXPECT_FALSE(covers.IsABackCover());
    for (tagFeatureEnum const feature : {kFront, kBack, kCoverOption})
        model.manager.GetCapabilitiesIntegrator().AddSupportedFeature(FeatureIdWithContext(), feature,
                                                                      kMergeItems);
    model.manager.NotifyObservers();
    // Once support is stated, the next notification settles the contradiction in favour of the
    // option.
    EXPECT_FALSE(settings.IsSpecified(Path(kFront)));
    EXPECT_TRUE(covers.IsABackCover());
}

TEST_F(InsertedSheets, StandInTheSummaryWithAllOthers) {
    ExceptionList exceptions(model.services, settings);
    Covers covers(model.services, settings);
    SetWeight(Path(kExceptionDraft), 90);
    exceptions.AddExceptions({{3, 4}, {1, 1}});
    Add(80, 1, {1});
    SetWeight(Path(kFront), 200);
    SetWeight(Path(kBack), 210);
    // The front cover comes first and the back cover last, though neither has a page. Between them
    // the rows follow their first page, and on page 1 the exception stands before the insert.
    EXPECT_EQ(Summarise({&covers, &exceptions, &inserts}), ":200 1:90 1:80x1 3-4:90 :210");

    SelectedSpecialPageItems selected = Select(exceptions, {1, 0});
    EXPECT_TRUE(selected.AreItemsOfOneType());
    selected.AddSelectedItem(CoverSummaryItem(covers.GetFrontCover()));
    EXPECT_FALSE(selected.AreItemsOfOneType());
    // The pages follow the order of selection, not of the document. The cover adds an empty entry,
    // hence the comma and space at the end.
    EXPECT_EQ(selected.GetPagesControlString(), CKString("3-4, 1, "));
    // Stepping through the selection doesn't change which item is its first. Equality goes by
    // content, so a clone from another selection is equal too.
    selected.GetNextSelectedItem();
    EXPECT_TRUE(selected.HasMoreSelectedItems());
    EXPECT_TRUE(
        selected.GetFirstSelectedItem().IsEqual(*Select(exceptions, {1}).GetFirstSelectedItem().CloneItem()));
}

}  // namespace drv
