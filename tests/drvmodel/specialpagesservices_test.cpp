/*
 * Drives exception pages, inserted sheets and covers of a print job through a data model and
 * checks what is in the job after each edit. An edit goes through a draft: it is opened for the
 * selected rows, filled in the settings, and then confirmed by a call that adds or edits. Results
 * are read back from the settings or through summary rows, which also serve as the selection for
 * the next edit. The fixture's settings and services belong to one model, so a change through one
 * is seen by the other. Tests of undo start the recording of transactions first. Two longer tests
 * make random edits and compare the job with a plain container after each.
 */
#include "datamodel/specialpages/specialpagesservices.h"

#include <optional>
#include <random>
#include <sstream>

#include "base/exception.h"
#include "constraintengine/stating/constraintmkiidefinition.h"
#include "constraintengine/stating/constraintsintegrator.h"
#include "datamodel/translators/attributebyteslisttranslator.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/fullprinter.h"
#include "drvmodel/support/settingstree.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kExceptions = FeatureNamed("page-overrides");
// The two drafts are collections of their own beside the lists of exceptions and inserts. They
// carry no pages: these are passed to the call that confirms the draft.
constexpr tagFeatureEnum kExceptionDraft = FeatureNamed("kdrv-ui-page-overrides-temp-col");
constexpr tagFeatureEnum kInsertDraft = FeatureNamed("kdrv-ui-insert-sheet-temp-col");
constexpr tagFeatureEnum kQuantity = FeatureNamed("insert-count");
constexpr tagFeatureEnum kFront = FeatureNamed("cover-front");
constexpr tagFeatureEnum kBack = FeatureNamed("cover-back");
constexpr tagFeatureEnum kCoverOption = FeatureNamed("kdrv-cover-options");
constexpr tagFeatureEnum kBooklet = FeatureNamed("kdrv-booklet");
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagFeatureEnum kEffective = FeatureNamed("kdrv-effective-col");
constexpr tagFeatureEnum kMediaSizeOption = FeatureNamed("kdrv-media-size-option");
constexpr tagFeatureEnum kWidth = FeatureNamed("x-dimension");
constexpr tagFeatureEnum kHeight = FeatureNamed("y-dimension");
constexpr tagValueEnum kFrontOnly = ValueNamed(kCoverOption, "cover-front-only");
constexpr tagValueEnum kBackOnly = ValueNamed(kCoverOption, "cover-back-only");
constexpr tagValueEnum kBothDifferent = ValueNamed(kCoverOption, "cover-both-different");

constexpr tagFeatureEnum kColor = FeatureNamed("color-effects-type");
constexpr tagValueEnum kInColor = ValueNamed(kColor, "color"),
                       kInGray = ValueNamed(kColor, "monochrome-grayscale");
constexpr tagValueEnum kOneSided = ValueNamed(kSides, "one-sided");

// Exception pages in gray have one side.
void StateSpecialPages(SourceDataIntegratorInterfaces& integrator) {
    // The lists and covers must be stated before anything can be said about what is inside an
    // exception.
    Capabilities(integrator)
        .Add(kExceptions)
        .Add(kInserts)
        .Add(kFront)
        .Add(kBack)
        .Add(kCoverOption, {kFrontOnly, kBackOnly, kBothDifferent, ValueNamed(kCoverOption, "cover-none")});
    Capabilities(integrator, Path(kExceptions))
        .Add(kMediaCollection)
        .Add(kColor, {kInColor, kInGray})
        .Add(kSides, {kOneSided, kTwoSided});
    // The rule is stated for any exception, and not for one path, so it holds for the items in the
    // list and for the draft as well. With gray and two-sided set, the sides become one-sided.
    integrator.GetConstraintsIntegrator().AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
        Condition(ConstrainableFeature(FeatureId(kColor), ContextSet::AnyException()), EQUAL_TO,
                  ValueId(kInGray)),
        Condition(ConstrainableFeature(FeatureId(kSides), ContextSet::AnyException()), EQUAL_TO,
                  ValueId(kOneSided))));
}

// Gives each test a model of its own. The two references are taken from the model, so it has to be
// declared before them.
struct SpecialPagesOfAJob : testing::Test {
    DataModel model{StateSpecialPages};
    Settings& settings = model.manager.GetCurrentSettingsRef();
    SpecialPagesServices& pages = model.manager.GetSpecialPagesServices();

    // Writes straight into the settings and not through the services. Opening a draft fills it
    // from the selection, so a weight must be set after the opening to count.
    void SetWeight(tagFeatureEnum collection, int weight) {
        settings.SetIntegerValue(Path(collection, kMediaCollection, kMediaWeight), weight);
    }
    // Opens the draft for an empty selection first, so that nothing of an earlier exception gets
    // into this one. The limit of 10 is more than the tests that use this helper need.
    void AddException(tagValueEnum color, tagValueEnum sides, PageRange const& range) {
        pages.InitializeTempExceptionCollectionForAddOrEdit({});
        settings.SetOptionValue(Path(kExceptionDraft, kColor), color);
        settings.SetOptionValue(Path(kExceptionDraft, kSides), sides);
        pages.AddExceptions({range}, 10);
    }
    // Gives -1 for a weight that isn't specified. The weights in these tests are positive, so the
    // two can't be confused.
    int GetDraftWeight(tagFeatureEnum draft) const {
        std::int32_t weight = -1;
        FeatureIdWithContext const path = Path(draft, kMediaCollection, kMediaWeight);
        return settings.GetIntegerValue(path, weight) == kReadSpecified ? weight : -1;
    }
    // Takes the rows in the order of the summary list, which is what tests count on when they pick
    // a row by its index.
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
    // The copies are a mark set just before the edit. If the undo took back more than the edit,
    // they would no longer be 3 at the end.
    model.services.GetIntegerFeature(Path(kCopies)).SetValue(3);
    pages.InitializeTempExceptionCollectionForAddOrEdit({});
    EXPECT_TRUE(settings.IsSpecified(Path(kExceptionDraft)));
    SetWeight(kExceptionDraft, 80);
    pages.AddExceptions({{1, 4}}, 10);
    // Adding uses the draft up. The next exception starts from an unspecified one.
    EXPECT_FALSE(settings.IsSpecified(Path(kExceptionDraft)));
    EXPECT_EQ(pages.GetExceptions().GetTotalPageRanges(), 1u);
    pages.ProcessUndo();
    EXPECT_EQ(pages.GetExceptions().GetTotalPageRanges(), 0u);
    EXPECT_FALSE(settings.IsSpecified(Path(kExceptionDraft)));  // else rules would go on counting for it
    // Starts from a value other than the expected one, so a read that finds nothing can't pass.
    std::int32_t copies = 0;
    settings.GetIntegerValue(Path(kCopies), copies);
    EXPECT_EQ(copies, 3);
}

// Each operation here runs right after a change of the copies. If it left a transaction of its
// own, the undo would take back that one, and the copies would stay specified.
TEST_F(SpecialPagesOfAJob, LeaveTheUserHisUndoWhenNothingIsChosenForThem) {
    // Three rows of exceptions, as the pages don't touch. The operation on several exceptions
    // takes all of them.
    AddException(kInGray, kOneSided, {1, 1});
    AddException(kInGray, kOneSided, {3, 3});
    AddException(kInColor, kOneSided, {5, 5});
    // Two weights, each after two pages, make the four inserts that the operation on several
    // inserts selects.
    for (int const weight : {80, 90}) {
        SetWeight(kInsertDraft, weight);
        pages.AddInserts({3, 2}, 10);
    }
    // Takes the first rows of a source. There must be at least as many as asked for, since the
    // loop stops only at that number.
    auto const select = [](ISpecialPagesSource const& source, std::size_t rows) {
        SelectedSpecialPageItems all = SelectAll({&source}), selected;
        while (selected.GetNumberSelected() < rows) selected.AddSelectedItem(all.GetNextSelectedItem());
        return selected;
    };
    // Opens the draft for the rows and confirms it untouched. An empty list of ranges leaves the
    // rows on the pages they have.
    auto const confirmExceptions = [&](std::size_t rows) {
        SelectedSpecialPageItems const selected = select(pages.GetExceptions(), rows);
        pages.InitializeTempExceptionCollectionForAddOrEdit(selected);
        pages.EditAndCreateExceptions(selected, {}, 10);
    };
    auto const confirmInserts = [&](std::size_t rows) {
        SelectedSpecialPageItems const selected = select(pages.GetInserts(), rows);
        pages.InitializeTempInsertCollectionForAddOrEdit(selected);
        pages.EditAndCreateInserts(selected, {}, 10);
    };
    std::pair<char const*, std::function<void()>> const operations[] = {
        {"one exception", [&] { confirmExceptions(1); }},
        {"several exceptions", [&] { confirmExceptions(3); }},
        {"one insert", [&] { confirmInserts(1); }},
        {"several inserts", [&] { confirmInserts(4); }},
        {"adjustments for printing", [&] { pages.MakePrintInstructionAdjustments(); }},
    };
    // The recording starts after the setup, so an undo can't hit one of the exceptions or inserts
    // made above.
    model.services.RecordTransactions();
    IntegerFeatureRef const copies = model.services.GetIntegerFeature(Path(kCopies));
    for (auto const& [name, operation] : operations)
        for (bool const isInDialog : {false, true}) {
            // The change that the undo must find. It is made anew in each round, because the round
            // before has taken it back.
            model.services.GetIntegerFeature(Path(kCopies)).SetValue(3);
            {
                // Stands for a dialog that puts its work into one group. The block ends the group
                // before the undo; a group still open would not yet be the last transaction.
                std::optional<TransactionRef> dialog;
                if (isInDialog)
                    dialog.emplace(model.manager.GetTransactionManagerRef(), TransactionKind::kGroup);
                operation();
            }
            model.services.UndoLastTransaction();
            // Specified copies would mean that the undo went to a transaction of the operation,
            // even if that one changed nothing.
            EXPECT_FALSE(copies.IsSpecified()) << name << ", " << isInDialog;
        }
}

// Printers describe the drafts, too. Then the model completes one as soon as a dialog has opened it.
TEST(DialogsForSpecialPages, LeaveTheUserHisUndoWhenHeOnlyLooksAtThem) {
    // Declared before the model, which gets its address, so that it is destroyed after it.
    full::Host host;
    DataModel model(
        [](SourceDataIntegratorInterfaces& integrator) {
            full::StatePrinter(integrator);
            // Both drafts get paper like the job's own, so the model has features to complete in
            // them once they are opened.
            for (tagFeatureEnum const draft : {kExceptionDraft, kInsertDraft}) {
                Capabilities(integrator).Add(draft);
                full::StatePaper(integrator, Path(draft));
            }
        },
        &host);
    model.services.RecordTransactions();
    SpecialPagesServices& pages = model.manager.GetSpecialPagesServices();
    OptionFeatureRef type = model.services.GetOptionFeature(Path(kMediaCollection, full::kMediaType));
    // The undo in each round must lead back to this value, so the next round starts from it too.
    ValueId const before = type.GetValue();
    // The last entry also confirms the draft, with no row selected and no page given, so there is
    // nothing to put into the job.
    std::pair<char const*, std::function<void()>> const dialogs[] = {
        {"exceptions", [&] { pages.InitializeTempExceptionCollectionForAddOrEdit({}); }},
        {"inserts", [&] { pages.InitializeTempInsertCollectionForAddOrEdit({}); }},
        {"confirmed",
         [&] {
             pages.InitializeTempInsertCollectionForAddOrEdit({});
             pages.EditAndCreateInserts({}, {}, 10);
         }},
    };
    for (auto const& [name, open] : dialogs) {
        // The user's own change on the main paper. What the model then completes in a draft must
        // not come after it as a separate step for undo.
        type.SetValue(CKString("cardstock"));
        open();
        model.services.UndoLastTransaction();
        EXPECT_EQ(type.GetValue(), before) << name;
    }
}

// Checks which features of a draft go to the edited inserts: those changed in it go to all of
// them, and those in which the inserts differ stay as they were.
TEST(DialogsForSpecialPages, ChangeOfSeveralPagesOnlyWhatTheUserChanges) {
    constexpr tagFeatureEnum kMediaColor = FeatureNamed("media-color");
    constexpr tagFeatureEnum kTray = FeatureNamed("input-tray");
    // Must outlive the model that is given its address.
    full::Host host;
    DataModel model(full::StatePrinter, &host);
    SpecialPagesServices& pages = model.manager.GetSpecialPagesServices();
    // Builds the path from a place and the paper collection in it, so it works for the draft and
    // for an insert in the list alike.
    auto const getPaper = [&](FeatureIdWithContext const& place, tagFeatureEnum feature) {
        return model.services.GetOptionFeature({{place, kMediaCollection}, feature});
    };
    struct Sheet {
        char const* type;
        int quantity;
    };
    // The sheets differ in type and quantity and share the tray. The quantity is also the page
    // they follow, so the rows are listed as 1, 2, 7 though they are added as 7, 2, 1.
    std::vector<Sheet> const sheets{{"transparency", 7}, {"cardstock", 2}, {"cardstock-glossy", 1}};
    for (auto const& [type, quantity] : sheets) {
        pages.InitializeTempInsertCollectionForAddOrEdit({});
        getPaper(Path(kInsertDraft), kMediaType).SetValue(CKString(type));
        getPaper(Path(kInsertDraft), kTray).SetValue(CKString("tray-1"));
        model.services.GetIntegerFeature(Path(kInsertDraft, kQuantity)).SetValue(quantity);
        pages.AddInserts({static_cast<std::uint32_t>(quantity)}, 10);
    }
    // Selects all inserts, opens the draft for them, lets the caller change it and confirms. The
    // change must come between the two calls, as the opening fills the draft anew.
    auto const editAll = [&](std::function<void()> const& change) {
        SpecialPagesSummaryItemList rows;
        rows.PopulateFromSpecialPages({&pages.GetInserts()});
        SelectedSpecialPageItems selected;
        while (rows.HasMoreItems()) selected.AddSelectedItem(rows.GetNextItem());
        pages.InitializeTempInsertCollectionForAddOrEdit(selected);
        change();
        pages.EditAndCreateInserts(selected, {}, 10);
    };
    // Writes a line for each insert with quantity, type, color and tray, so one comparison shows
    // both what an edit changed and what it left alone.
    auto const getText = [&] {
        std::ostringstream text;
        SpecialPagesSummaryItemList rows;
        rows.PopulateFromSpecialPages({&pages.GetInserts()});
        while (rows.HasMoreItems()) {
            // The cast holds because the list was filled from the inserts alone.
            auto const& row = static_cast<InsertSummaryItem const&>(rows.GetNextItem());
            text << row.GetQuantity();
            for (tagFeatureEnum const feature : {kMediaType, kMediaColor, kTray})
                text << ' '
                     << getPaper(row.GetInsertItem().GetFeatureIdWithContext(), feature)
                            .GetValue()
                            .GetValueName()
                            .ToUtf8();
            text << '\n';
        }
        return text.str();
    };
    std::string const before = getText();
    // A draft confirmed untouched must not level out the types and quantities in which the sheets
    // differ.
    editAll([] {});
    EXPECT_EQ(getText(), before);
    editAll([&] {
        getPaper(Path(kInsertDraft), kMediaColor).SetValue(CKString("yellow"));
        // A status arrives while the draft is open. It must not fill in the type or the quantity,
        // on which the sheets differ; otherwise the confirmation would give one type and one
        // quantity to all three.
        constexpr std::string_view status = "<ksdf vrax-version='2.07' version='3.0'></ksdf>";
        model.manager.ImportKsdfDocument({status.data(), status.size()}, true, {}, {},
                                         E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
        EXPECT_FALSE(getPaper(Path(kInsertDraft), kMediaType).IsSpecified());
        EXPECT_FALSE(model.services.GetFeature(Path(kInsertDraft, kQuantity))->IsSpecified());
    });
    // The color set in the draft is now on all three, while each has kept its type and quantity.
    EXPECT_EQ(getText(),
              "1 cardstock-glossy yellow tray-1\n2 cardstock yellow tray-1\n7 transparency yellow tray-1\n");
    // The tray is the same for all, so the draft had it, and clearing it is a change that goes to
    // each insert. The type is unspecified in the draft as well, but was so from the opening, and
    // therefore stays.
    editAll([&] { getPaper(Path(kInsertDraft), kTray).SetIsSpecified(false); });
    EXPECT_EQ(getText(),
              "1 cardstock-glossy yellow unspecified\n"
              "2 cardstock yellow unspecified\n7 transparency yellow unspecified\n");
}

// One exception has a weight and the other has none. That counts as a difference when the draft is
// filled, but a weight set afterwards must still reach both.
TEST_F(SpecialPagesOfAJob, GetPaperTogetherWhereOnlySomeHadTheirOwn) {
    pages.InitializeTempExceptionCollectionForAddOrEdit({});
    SetWeight(kExceptionDraft, 90);
    pages.AddExceptions({{1, 1}}, 2);
    // Opened again and left empty, so that the second exception has no weight.
    pages.InitializeTempExceptionCollectionForAddOrEdit({});
    pages.AddExceptions({{3, 3}}, 2);
    SelectedSpecialPageItems const all = SelectAll({&pages.GetExceptions()});
    pages.InitializeTempExceptionCollectionForAddOrEdit(all);
    SetWeight(kExceptionDraft, 120);
    pages.EditAndCreateExceptions(all, {}, 2);
    // Starts from 0, so an unspecified weight can't pass for 120.
    std::int32_t weight = 0;
    settings.GetIntegerValue(Path(kExceptions, Item{0}, kMediaCollection, kMediaWeight), weight);
    EXPECT_EQ(weight, 120);
    EXPECT_EQ(pages.GetExceptions().GetSize(), 1u);  // both are alike now
}

// Random edits against a plain map from page to paper: no page is in two exceptions, and one undo takes back
// one edit.
TEST_F(SpecialPagesOfAJob, AreWhereAPlainMapHasThem) {
    using Map = std::map<std::uint32_t, int>;
    // Holds the weight for each page with an exception. A page without one is not in the map.
    Map expected;
    // The fixed seed gives the same edits in each run, so the step in a failure message can be
    // reached again.
    std::mt19937 random(7);
    auto const pick = [&](std::size_t size) { return static_cast<std::uint32_t>(random() % size); };
    // Builds the map from the rows of the job. If a page is in two rows, the second emplace fails,
    // which is how an overlap is found.
    auto const read = [&] {
        Map pagesInJob;
        SelectedSpecialPageItems const all = SelectAll({&pages.GetExceptions()});
        for (auto const* const row : all.GetRowsOfKind<ExceptionSummaryItem>()) {
            // Stays -1 if the exception has no weight, which then differs from the weights of 80
            // to 82 in the map.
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
        // Kept for the undo, which must lead back to exactly this.
        Map const before = expected;
        int const weight = 80 + static_cast<int>(pick(3));
        // Ranges start at 1 to 12 and have one to four pages, so the last possible page is 15.
        // With so few pages the ranges often meet, overlap or cover each other.
        std::uint32_t const from = 1 + pick(12), to = from + pick(4);
        SelectedSpecialPageItems const all = SelectAll({&pages.GetExceptions()});
        auto const rows = all.GetRowsOfKind<ExceptionSummaryItem>();
        SelectedSpecialPageItems selected;
        // 0 adds a range, 1 edits one row and gives it a new range, 2 edits two rows, and 3
        // deletes one. With no rows there is nothing to select, so it can only add.
        std::uint32_t const action = rows.empty() ? 0 : pick(4);
        // If action 2 finds a single row, the count is 1, and the step is the same as action 1.
        std::size_t const count = action == 0 ? 0 : action == 2 ? std::min<std::size_t>(2, rows.size()) : 1;
        // Begins at a random row and goes on from the start after the last one. With three rows
        // and 2 as the first, an edit of two takes rows 2 and 0.
        for (std::size_t i = 0, first = rows.empty() ? 0 : pick(rows.size()); i < count; ++i) {
            auto const& row = *rows[(first + i) % rows.size()];
            selected.AddSelectedItem(row);
            // Two rows keep their pages and get the new weight. A single row leaves its pages: a
            // deletion ends there, and an edit puts it on the new range below.
            for (std::uint32_t page = row.GetPageRange().GetFrom(); page <= row.GetPageRange().GetTo();
                 ++page)
                if (count == 2)
                    expected[page] = weight;
                else
                    expected.erase(page);
        }
        // Done after the old pages are erased, since the new range may overlap them. A row on 3-5
        // that moves to 5-6 leaves 3 and 4 free, and the new weight wins on 5. Other exceptions
        // lose the pages of the range in the same way.
        if (action != 3 && count < 2)
            for (std::uint32_t page = from; page <= to; ++page) expected[page] = weight;

        // The opening comes before the weight, because it fills the draft with what the selected
        // rows have.
        pages.InitializeTempExceptionCollectionForAddOrEdit(selected);
        SetWeight(kExceptionDraft, weight);
        // The range is also passed when two rows are selected, but the map expects it to have no
        // effect then: several rows stay where they are.
        if (action == 0)
            pages.AddExceptions({{from, to}}, 100);
        else if (action == 3)
            pages.DeleteItems(selected);
        else
            pages.EditAndCreateExceptions(selected, {{from, to}}, 100);
        // Ends the test at the first difference, as the later steps build on this state.
        ASSERT_EQ(read(), expected) << "step " << step << ", action " << action;
        // An edit that changed nothing isn't undone here, because the undo might then take back an
        // earlier step that the map still has.
        if (expected != before && pick(3) == 0) {
            pages.ProcessUndo();
            expected = before;
            ASSERT_EQ(read(), expected) << "undo of step " << step << ", action " << action;
        }
    }
}

// Random edits against a plain list in the order of printing.
TEST_F(SpecialPagesOfAJob, InsertsStandWhereAPlainListHasThem) {
    // An insert as the list sees it: the page it follows, its weight and its quantity. Two are
    // equal if all three are.
    struct Insert {
        std::uint32_t page;
        int weight;
        std::uint32_t quantity;
        bool operator==(Insert const&) const = default;
    };
    // Sorted by page at all times. Among inserts after the same page, the order in the vector is
    // the order of printing.
    std::vector<Insert> expected;
    // Gives an iterator for an index. It is made anew for each use, since inserting and erasing
    // can invalidate those made before.
    auto const at = [&](std::size_t index) { return expected.begin() + static_cast<std::ptrdiff_t>(index); };
    // Keeps the order of the rows, so the comparison finds a wrong position even when all the
    // inserts are there.
    auto const read = [&] {
        std::vector<Insert> job;
        SelectedSpecialPageItems const all = SelectAll({&pages.GetInserts()});
        for (auto const* const row : all.GetRowsOfKind<InsertSummaryItem>()) {
            std::int32_t weight = -1;
            FeatureIdWithContext const& item = row->GetInsertItem().GetFeatureIdWithContext();
            settings.GetIntegerValue(FeatureIdWithContext({item, kMediaCollection}, kMediaWeight), weight);
            job.push_back({row->GetAfterPage(), weight, row->GetQuantity()});
        }
        return job;
    };
    std::mt19937 random(5);
    auto const pick = [&](std::size_t size) { return static_cast<std::uint32_t>(random() % size); };
    // The order matters for the random choice: kDelete is the last action and kActions the number
    // of them. A pick below kDelete thus leaves the deletion out.
    enum Action { kAdd, kMove, kEdit, kPromote, kDemote, kDelete, kActions };
    model.services.RecordTransactions();
    for (int step = 0; step < 600; ++step) {
        std::vector<Insert> const before = expected;
        std::size_t const size = expected.size();
        // Deletions are drawn only from more than 12 inserts on, so the list grows long enough for
        // several to follow one page. An empty list allows only adding.
        auto const action = size == 0 ? kAdd : static_cast<Action>(pick(size > 12 ? kActions : kDelete));
        int const weight = 80 + static_cast<int>(pick(3));
        std::uint32_t const quantity = 1 + pick(3);
        // One target from 0 to 3, and in about a quarter of the steps a second of 4 or 5. The
        // targets are therefore different and in rising order.
        std::vector<std::uint32_t> targets{pick(4)};
        if (pick(4) == 0) targets.push_back(4 + pick(2));

        // One row, or two that follow each other.
        std::size_t const first = size == 0 ? 0 : pick(size);
        // The end is exclusive. An addition selects nothing, a move one row, and the others one or
        // two, cut off at the end of the list: with 5 inserts and 4 as the first, it is one row in
        // either case.
        std::size_t const end = action == kAdd    ? first
                                : action == kMove ? first + 1
                                                  : std::min(size, first + 1 + pick(2));
        SelectedSpecialPageItems const all = SelectAll({&pages.GetInserts()});
        SelectedSpecialPageItems selected;
        for (std::size_t i = first; i < end; ++i)
            selected.AddSelectedItem(*all.GetRowsOfKind<InsertSummaryItem>()[i]);
        // Comparing the first with the last is enough, as the list is sorted by page. Before row
        // 0, first - 1 wraps round to the greatest number, so from < to fails and nothing is read
        // outside the list.
        auto const areOnOnePage = [&](std::size_t from, std::size_t to) {
            return from < to && to <= size && expected[from].page == expected[to - 1].page;
        };

        // Weight and quantity are set after the opening, which would otherwise replace them with
        // those of the selected rows.
        pages.InitializeTempInsertCollectionForAddOrEdit(selected);
        SetWeight(kInsertDraft, weight);
        settings.SetIntegerValue(Path(kInsertDraft, kQuantity), static_cast<int>(quantity));
        if (action == kAdd) {
            pages.AddInserts(targets, 100);
        } else if (action == kEdit || (action == kMove && targets == std::vector{expected[first].page})) {
            // An insert edited on its own page keeps its place among its neighbors, instead of
            // going behind them. If two rows are selected, each keeps its own page, though the
            // page of the first is passed. The targets are cleared so that a move to the same page
            // doesn't insert it again.
            pages.EditAndCreateInserts(selected, {expected[first].page}, 100);
            for (std::size_t i = first; i < end; ++i) expected[i] = {expected[i].page, weight, quantity};
            targets.clear();
        } else if (action == kMove) {
            // A move takes the insert out, and the loop below puts one after each target. If its
            // old page is among two targets, it goes behind the others there.
            pages.EditAndCreateInserts(selected, targets, 100);
            expected.erase(at(first));
        } else if (action == kPromote) {
            pages.PromoteInserts(selected);
            // Brings the insert before the selected ones behind them: A, B, C with B and C
            // selected becomes B, C, A. If that neighbor follows another page, or the selection
            // spans two pages, nothing moves.
            if (areOnOnePage(first - 1, end)) std::rotate(at(first - 1), at(first), at(end));
        } else if (action == kDemote) {
            pages.DemoteInserts(selected);
            // The reverse: the insert after the selected ones goes before them, so A, B, C with A
            // and B selected becomes C, A, B. The last insert of a page has none to change places
            // with and stays.
            if (areOnOnePage(first, end + 1)) std::rotate(at(first), at(end), at(end + 1));
        } else {
            pages.DeleteItems(selected);
            expected.erase(at(first), at(end));
        }
        // The new insert goes before the first one with a greater page, and so behind those that
        // already follow the same page. This also keeps the list sorted.
        if (action == kAdd || action == kMove)
            for (std::uint32_t const page : targets)
                expected.insert(std::find_if(expected.begin(), expected.end(),
                                             [&](Insert const& insert) { return insert.page > page; }),
                                {page, weight, quantity});
        ASSERT_TRUE(read() == expected) << "step " << step << ", action " << action;
        // As with the exceptions, an undo follows only an edit that had an effect. A promotion at
        // the top of a page, for instance, has none.
        if (expected != before && pick(3) == 0) {
            pages.ProcessUndo();
            expected = before;
            ASSERT_TRUE(read() == expected) << "undo of step " << step << ", action " << action;
        }
    }
}

TEST_F(SpecialPagesOfAJob, AreOfferedInTheirDraftAsTheRulesAllow) {
    // Joins the names of the values that aren't disabled, each with a space after it, which is why
    // the expected texts end in one.
    auto const getOffers = [&](FeatureIdWithContext const& setting) {
        auto const offers = model.services.GetOptionFeature(setting).GetOptionCapabilities();
        std::string names;
        for (std::size_t i = 0; i < offers.GetNumberOfValues(); ++i)
            if (auto const& offer = offers.GetOptionWithState(i); !offer.GetInterpretedState().IsDisabled())
                names += offer.GetValueId().GetValueName().ToUtf8() + ' ';
        return names;
    };
    OptionFeatureRef color = model.services.GetOptionFeature(Path(kExceptionDraft, kColor));
    OptionFeatureRef sides = model.services.GetOptionFeature(Path(kExceptionDraft, kSides));
    pages.InitializeTempExceptionCollectionForAddOrEdit({});
    // Nothing is chosen for the color yet, so the rule leaves both sides open.
    EXPECT_EQ(getOffers(Path(kExceptionDraft, kSides)), "one-sided two-sided-long-edge ");
    // The sides are chosen before the gray. The later choice wins, so the sides have to give way.
    sides.SetValue(kTwoSided);
    color.SetValue(kInGray);
    EXPECT_EQ(sides.GetValue(), ValueId(kOneSided));

    // As when the printer tells its status.
    model.services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
    // The validation must keep the pair that the rule has settled, and not solve it again by
    // changing the color.
    EXPECT_EQ(color.GetValue(), ValueId(kInGray));

    // The new media type is stated for the exceptions in the list and not for the draft. The draft
    // must still offer it, so its offers follow those of the exceptions.
    auto& capabilities = model.manager.GetCapabilitiesIntegrator();
    FeatureIdWithContext const paper = Path(kExceptions, kMediaCollection);
    capabilities.AddSupportedFeature(paper, kMediaType, kMergeItems);
    capabilities.AddOptionsCapability({paper, kMediaType}, {ValueNamed(kMediaType, "labels")}, kReplaceItems);
    EXPECT_EQ(getOffers(Path(kExceptionDraft, kMediaCollection, kMediaType)), "labels ");
}

TEST_F(SpecialPagesOfAJob, AreWhatTheDraftSays) {
    pages.AddExceptions({{1, 1}}, 10);
    // Names the sides by their path, so it can still be read after the edit, when the exception is
    // item 0 again.
    auto sides = model.services.GetOptionFeature(Path(kExceptions, Item{0}, kSides));
    sides.SetValue(kTwoSided);
    model.services.GetOptionFeature(Path(kExceptions, Item{0}, kColor)).SetValue(kInGray);
    EXPECT_EQ(sides.GetValue(), ValueId(kOneSided));

    SelectedSpecialPageItems const selected = SelectAll({&pages.GetExceptions()});
    pages.InitializeTempExceptionCollectionForAddOrEdit(selected);
    // The draft took over one-sided from the exception when it was opened. The color lifts the
    // rule, but the sides remain as the draft has them and don't go back to the two-sided chosen
    // before.
    settings.SetOptionValue(Path(kExceptionDraft, kColor), kInColor);
    pages.EditAndCreateExceptions(selected, {{1, 1}}, 10);
    EXPECT_EQ(sides.GetValue(), ValueId(kOneSided));  // and not what it was before the gray
}

// Though the model adds to them what the draft doesn't have.
TEST_F(SpecialPagesOfAJob, OfOneKindAreOneItem) {
    // The pages come out of order: first 6, then 3, which stands apart, then 4, which joins 3, and
    // at last 5, which closes the gap to 6. The exceptions end as the one range 3-6.
    for (std::uint32_t const page : {6, 3, 4, 5}) {
        pages.InitializeTempExceptionCollectionForAddOrEdit({});
        SetWeight(kExceptionDraft, 80);
        pages.AddExceptions({{page, page}}, 10);
        pages.InitializeTempInsertCollectionForAddOrEdit({});
        SetWeight(kInsertDraft, 80);
        pages.AddInserts({page}, 10);
        // Exports and imports the state after the second page, so the remaining ones have to join
        // items that were loaded and not just added.
        if (page == 3)
            model.manager.ImportDataModelState(model.manager.ExportDataModelState(),
                                               E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    }
    EXPECT_EQ(pages.GetExceptions().GetTotalPageRanges(), 1u);
    // Inserts don't form ranges, so all four remain, but they share one item in the list, as the
    // exceptions do.
    EXPECT_EQ(settings.GetNumberOfListItems(Path(kExceptions)), 1u);
    EXPECT_EQ(settings.GetNumberOfListItems(Path(kInserts)), 1u);
    EXPECT_EQ(pages.GetInserts().GetTotalInserts(), 4u);
}

// Edited pages are new ones, in the place of others, and become like the first when the model has seen them.
TEST_F(SpecialPagesOfAJob, OfOneKindAreOneItemWhenSeveralWereEdited) {
    // Three exceptions that differ in color or sides, so they begin as three items. The pages
    // don't touch, so there are three ranges before and after.
    AddException(kInGray, kOneSided, {1, 1});
    AddException(kInColor, kOneSided, {3, 3});
    AddException(kInColor, kTwoSided, {5, 5});
    SelectedSpecialPageItems all = SelectAll({&pages.GetExceptions()}), edited;
    // Passes over the first row, which stays unedited as the one that the others are to become
    // like.
    all.GetNextSelectedItem();
    while (all.HasMoreSelectedItems()) edited.AddSelectedItem(all.GetNextSelectedItem());
    pages.InitializeTempExceptionCollectionForAddOrEdit(edited);
    settings.SetOptionValue(Path(kExceptionDraft, kColor), kInGray);
    // Gray with two sides breaks the rule, so the draft as set here differs from the first
    // exception. Once the rule has made the sides one-sided, all three are alike and belong in one
    // item.
    settings.SetOptionValue(Path(kExceptionDraft, kSides), kTwoSided);
    pages.EditAndCreateExceptions(edited, {}, 10);
    EXPECT_EQ(pages.GetExceptions().GetTotalPageRanges(), 3u);
    EXPECT_EQ(settings.GetNumberOfListItems(Path(kExceptions)), 1u);
}

TEST_F(SpecialPagesOfAJob, AreWholeWhenAnObserverFails) {
    TestObserver observer;
    // The observer is called at once, within the edit, so what it throws comes out of
    // AddExceptions.
    observer.answer = [] { throw std::runtime_error("a host's"); };
    model.services.RegisterObserver(observer, SETTINGS_CURRENT, Path(kExceptions), FEAT_CHANGE_VALUE_CHANGED,
                                    OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    SetWeight(kExceptionDraft, 80);
    EXPECT_THROW(pages.AddExceptions({{1, 4}}, 10), std::runtime_error);
    // The throw doesn't take the exception back. The caller finds it whole in the job, with its
    // range.
    EXPECT_EQ(pages.GetExceptions().GetTotalPageRanges(), 1u);
    bool isTold = false;  // to the others
    settings.GetBooleanValue(Path(FeatureNamed("kdrv-one-or-more-exceptions")), isTold);
    EXPECT_TRUE(isTold);
}

// An observer that hears at once adds exceptions while another one is added, which then becomes like the
// first.
TEST_F(SpecialPagesOfAJob, AreInOneExceptionThoughOthersComeMeanwhile) {
    // Counts down the notices until the observer steps in. At 0 it is off: the next notice makes
    // it -1, and it never gets back to 0. For the same reason the notices of its own addition
    // don't set it off again.
    int untilAnswer = 0;
    TestObserver observer;
    observer.answer = [&] {
        if (--untilAnswer == 0) AddException(kInColor, kTwoSided, {7, 9});
    };
    // Listens to the list and to the pages of the items in it, so that the observer can step in at
    // more points of one addition.
    for (auto const& path : {Path(kExceptions), Path(kExceptions, kAnyFeature, kPages)})
        model.services.RegisterObserver(observer, SETTINGS_CURRENT, path, FEAT_CHANGE_VALUE_CHANGED,
                                        OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    int answered = 0;
    // Tries one point after another: the first notice in the first round, the second in the next,
    // and so on. The loop ends when an addition sends fewer notices than the count asks for.
    for (bool hasAnswered = true; hasAnswered; answered += hasAnswered) {
        // Added while the countdown is off. The next one breaks the rule with gray and two sides,
        // becomes one-sided and so has to join this one.
        AddException(kInGray, kOneSided, {1, 2});
        untilAnswer = answered + 1;
        AddException(kInGray, kTwoSided, {6, 8});
        // A number still above 0 means that the notices ran out before the observer's turn.
        hasAnswered = untilAnswer <= 0;
        // At whatever point 7-9 comes in, it takes pages 7 and 8 from the range 6-8, and 6 is
        // left. No page may be listed twice.
        EXPECT_EQ(SelectAll({&pages.GetExceptions()}).GetPagesControlString().ToUtf8(),
                  hasAnswered ? "1-2, 6, 7-9" : "1-2, 6-8")
            << answered;
        // Turned off before the deletion, whose notices could otherwise bring 7-9 into the next
        // round.
        untilAnswer = 0;
        pages.DeleteAllItems();
    }
    // Makes sure that the observer stepped in at three points or more, as the loop would also end
    // after one round without an answer.
    EXPECT_GT(answered, 2);
}

// Whoever changes the list itself may hold the notices back meanwhile.
TEST_F(SpecialPagesOfAJob, AreNotTakenForOthersThatHaveGone) {
    ListOfValuesRef list = model.services.GetListOfValues(Path(kExceptions));
    // This item without pages is the first in the list but gives no row. The positions in the list
    // are therefore one ahead of the rows.
    list.CreateListOfFeatures().SetIsSpecified(true);  // for no pages, so nobody sees it
    AddException(kInGray, kOneSided, {1, 1});
    AddException(kInColor, kOneSided, {3, 3});
    AddException(kInColor, kTwoSided, {5, 5});
    SelectedSpecialPageItems const all = SelectAll({&pages.GetExceptions()});
    SelectedSpecialPageItems second;
    second.AddSelectedItem(*all.GetRowsOfKind<ExceptionSummaryItem>()[1]);
    {
        MassSet notices(model.services);
        // Removes the exception for page 1. The selected one for page 3 was item 2 and moves up to
        // 1, and the one for page 5 now stands at 2, where the selection was made.
        list.DeleteItem(1);
        pages.DeleteItems(second);
        notices.Close();
    }
    // The selection no longer fits the list, so nothing more is deleted. Above all, page 5 must
    // not go in place of page 3.
    EXPECT_EQ(SelectAll({&pages.GetExceptions()}).GetPagesControlString(), "3, 5");

    SelectedSpecialPageItems const left = SelectAll({&pages.GetExceptions()});
    MassSet notices(model.services);
    // Empties the list behind the services' back while the notices are held. The edit of the rows
    // selected before must not bring them back.
    settings.DeleteAllListItems(Path(kExceptions));
    pages.EditAndCreateExceptions(left, {}, 10);
    notices.Close();
    EXPECT_EQ(settings.GetNumberOfListItems(Path(kExceptions)), 0u);
}

// Nor do those come back that settings have replaced which were loaded just before.
TEST_F(SpecialPagesOfAJob, AreEditedAsTheyWereLoaded) {
    AddException(kInGray, kOneSided, {10, 12});
    auto const translator = model.services.GetAttributeBytesListTranslator(
        FPE_ALL_SAVED_SETTINGS_FEATURES, IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE);
    // Holds the settings with 10-12 as the only exception.
    AttributeBytesRawList const saved = translator->ExportSettings();
    pages.DeleteAllItems();
    AddException(kInGray, kOneSided, {2, 4});
    MassSet notices(model.services);
    translator->ImportSettings(saved, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    // Comes before the notices have told anyone about the import. It has to be added to the loaded
    // 10-12, and not to the 2-4 that was there before the import.
    AddException(kInGray, kOneSided, {20, 20});
    notices.Close();
    EXPECT_EQ(SelectAll({&pages.GetExceptions()}).GetPagesControlString(), "10-12, 20");
}

TEST_F(SpecialPagesOfAJob, FollowTheCoverOptionThatAnObserverSetsDuringTheirEdit) {
    settings.SetOptionValue(Path(kCoverOption), kBothDifferent);
    // Lets the covers follow the option before the observer is registered, so that it hears the
    // deletion and not this change.
    model.manager.NotifyObservers();
    TestObserver observer;
    observer.answer = [&] { settings.SetOptionValue(Path(kCoverOption), kFrontOnly); };
    model.services.RegisterObserver(observer, SETTINGS_CURRENT, Path(kCoverOption), FEAT_CHANGE_VALUE_CHANGED,
                                    OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    // Deleting the front cover changes the cover option, and the observer answers by asking for
    // the front alone. Its choice comes later and must win, although the front is what was being
    // deleted.
    pages.DeleteCover(pages.GetCovers().GetFrontCover());
    EXPECT_TRUE(settings.IsSpecified(Path(kFront)));
    EXPECT_FALSE(settings.IsSpecified(Path(kBack)));
}

TEST_F(SpecialPagesOfAJob, AreLimited) {
    SetWeight(kInsertDraft, 80);
    // Two inserts reach the limit of 2 exactly, which is allowed.
    pages.AddInserts({1, 2}, 2);
    EXPECT_THROW(pages.AddInserts({3}, 2), ExceptionMaximumSpecialPageItemsExceeded);
    EXPECT_EQ(pages.GetInserts().GetTotalInserts(), 2u);
    SelectedSpecialPageItems const all = SelectAll({&pages.GetInserts()});
    // Three targets for two edited inserts would make three. With two targets the edit goes
    // through, as the edited inserts are replaced and don't count beside the new ones.
    EXPECT_THROW(pages.EditAndCreateInserts(all, {1, 2, 3}, 2), ExceptionMaximumSpecialPageItemsExceeded);
    pages.EditAndCreateInserts(all, {1, 2}, 2);

    SetWeight(kExceptionDraft, 80);
    EXPECT_THROW(pages.AddExceptions({{1, 1}, {3, 3}}, 1), ExceptionMaximumSpecialPageItemsExceeded);
    // For exceptions the number is known only once the ranges are in the job, so they are still
    // there after the throw. For inserts the total above stayed at 2.
    EXPECT_EQ(pages.GetExceptions().GetTotalPageRanges(), 2u);  // only the result tells
}

TEST_F(SpecialPagesOfAJob, FillTheDraftWithWhatTheyShare) {
    // The two exceptions and the two inserts differ in weight, and the inserts in quantity too.
    // The weight also serves as the page number, so each stands on a page of its own.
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
    // A single row gives the draft all it has.
    EXPECT_EQ(GetDraftWeight(kExceptionDraft), 80);
    pages.InitializeTempExceptionCollectionForAddOrEdit(exceptions);
    // 80 and 100 differ, so the draft has no weight. The 80 from the opening before must not
    // remain either, or confirming would give it to both.
    EXPECT_EQ(GetDraftWeight(kExceptionDraft), -1);
    pages.InitializeTempInsertCollectionForAddOrEdit(SelectAll({&pages.GetInserts()}));
    EXPECT_EQ(GetDraftWeight(kInsertDraft), -1);
    EXPECT_FALSE(settings.IsSpecified(Path(kInsertDraft, kQuantity)));
}

TEST_F(SpecialPagesOfAJob, CanBeDeletedTogether) {
    SetWeight(kExceptionDraft, 80);
    pages.AddExceptions({{1, 1}}, 10);
    pages.AddInserts({1}, 10);
    // Covers aren't added like the others but come with this option. It gives two of them, so with
    // the exception and the insert there are four rows.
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
    // A booklet has no separate back cover where both are asked for, so the front one remains.
    pages.MakePrintInstructionAdjustments();
    EXPECT_TRUE(pages.GetCovers().IsAFrontCover());
    EXPECT_FALSE(pages.GetCovers().IsABackCover());
    // The path leads to the width of the paper of the first insert, which was added without a
    // size.
    FeatureIdWithContext const width = Path(kInserts, Item{0}, kMediaCollection, kMediaSize, kWidth);
    EXPECT_FALSE(settings.IsSpecified(width));  // the job has a size, but not its lengths

    Dimension const side(100, kMillimetre);
    for (tagFeatureEnum const length : {kWidth, kHeight})
        settings.SetDimensionValue(Path(kEffective, kMediaCollection, kMediaSize, length), side);
    // Now that both lengths are known, the adjustment copies the size to the insert.
    pages.MakePrintInstructionAdjustments();
    Dimension read;
    settings.GetDimensionValue(width, read);
    EXPECT_EQ(read, side);

    settings.SetOptionValue(Path(kCoverOption), kBackOnly);
    pages.MakePrintInstructionAdjustments();
    EXPECT_TRUE(pages.GetCovers().IsABackCover());  // a booklet's only one
}

TEST_F(SpecialPagesOfAJob, HaveNoBackCoverWhereOneOfTheFinishingsMakesABooklet) {
    // The value 28 is set in both rounds, so it is the other one that decides: with 20 the back
    // cover stays, with 110 it goes.
    for (char const* const finishing : {"20", "110"}) {
        // Set anew in each round, because an adjustment can take the back cover away.
        settings.SetOptionValue(Path(kCoverOption), kBothDifferent);
        settings.SetOptionValues(Path(kFinishings),
                                 {ValueId(kFinishings, "28"), ValueId(kFinishings, finishing)});
        pages.MakePrintInstructionAdjustments();
        EXPECT_EQ(pages.GetCovers().IsABackCover(), *finishing == '2') << finishing;
    }
}

// What is printed on a cover has a size of its own, unless the job is scaled to its paper.
TEST(CoversWithoutASize, GetThatOfTheJobWhenTheyAreBlankOrScaled) {
    constexpr tagFeatureEnum kClientDefaults = FeatureNamed("client-default-attributes-col");
    constexpr tagFeatureEnum kCoverType = FeatureNamed("cover-type"),
                             kFit = FeatureNamed("kdrv-fit-force-to-page");
    constexpr tagValueEnum kPrintNone = ValueNamed(kCoverType, "print-none"),
                           kPrintFront = ValueNamed(kCoverType, "print-front"),
                           kAutoScale = ValueNamed(kFit, "auto-scale"),
                           kNoScale = ValueNamed(kFit, "no-scale");
    struct Case {
        tagValueEnum coverType, fit;
        bool hasSize;
    };
    // Unspecified counts as blank here. Only a cover that is printed on and not scaled is left
    // without the size of the job.
    for (auto const& [coverType, fit, hasSize] : {Case{kUnspecified, kNoScale, true},
                                                  {kPrintNone, kNoScale, true},
                                                  {kPrintFront, kNoScale, false},
                                                  {kPrintFront, kAutoScale, true}}) {
        // A new model for each case, so that a size given to a cover in one can't be found in the
        // next.
        DataModel model([](SourceDataIntegratorInterfaces& integrator) {
            StateSpecialPages(integrator);
            Capabilities(integrator).Add(kClientDefaults);
            for (tagFeatureEnum const place : {kClientDefaults, kFront, kBack}) {
                Capabilities(integrator, Path(place)).Add(kMediaCollection);
                Capabilities(integrator, Path(place, kMediaCollection)).Add(kMediaSize);
                Capabilities(integrator, Path(place, kMediaCollection, kMediaSize)).Add(kWidth);
            }
        });
        Settings& settings = model.manager.GetCurrentSettingsRef();
        // The covers have to be there before their type is set below.
        settings.SetOptionValue(Path(kCoverOption), kBothDifferent);
        model.manager.NotifyObservers();
        for (tagFeatureEnum const cover : {kFront, kBack})
            settings.SetOptionValue(Path(cover, kCoverType), coverType);
        settings.SetOptionValue(Path(kFit), fit);
        settings.SetOptionValue(Path(kEffective, kMediaCollection, kMediaSizeOption),
                                ValueNamed(kMediaSizeOption, "iso-a4"));
        // Gives the size to the job's paper and to the effective one, so a cover left without it
        // can't be due to a missing size.
        for (tagFeatureEnum const length : {kWidth, kHeight})
            for (auto const& paper : {Path(kMediaCollection), Path(kEffective, kMediaCollection)})
                settings.SetDimensionValue(FeatureIdWithContext({paper, kMediaSize}, length),
                                           Dimension(100, kMillimetre));
        model.manager.GetSpecialPagesServices().MakePrintInstructionAdjustments();
        for (tagFeatureEnum const cover : {kFront, kBack})
            EXPECT_EQ(settings.IsSpecified(Path(cover, kMediaCollection, kMediaSize, kWidth)), hasSize)
                << ValueId(coverType).GetValueName().ToUtf8() << ", " << ValueId(fit).GetValueName().ToUtf8();
    }
}

TEST_F(SpecialPagesOfAJob, CanBeListedFromAnotherTree) {
    SetWeight(kExceptionDraft, 80);
    pages.AddExceptions({{1, 1}, {5, 6}}, 10);
    // Taken while the exceptions are still in the job. The deletion that follows changes the
    // model's settings and not this copy.
    Settings copy = settings;
    pages.DeleteAllItems();
    SpecialPagesSummaryItemList list;
    auto const services =
        SpecialPagesServices::PopulateSummaryList(pages, copy, SpecialPageSummaryItem::ORDER_EXCEPTION, list);
    // The two ranges have the same paper but give a row each. They can only come from the copy.
    EXPECT_EQ(list.GetSize(), 2u);
    // Listing from the copy must not write its exceptions back into the job.
    EXPECT_EQ(settings.GetNumberOfListItems(Path(kExceptions)), 0u);
}

}  // namespace drv
