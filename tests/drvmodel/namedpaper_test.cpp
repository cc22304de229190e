/*
 * Drives lists of named papers from the user's dialog down to the files and the job. Tests build a
 * DataModel for a stated printer, fill a draft under kDraft, save it through NamedPaperServices
 * and read the list back, often as one string of names and weights. The event of the main OK
 * button writes the user's papers to their file, so a further DataModel over the same files plays
 * a second program or the next start. The two base fixtures differ in the job: in the second one,
 * paper must have a type. Undo, imported states and foreign writes are checked against the same
 * lists.
 */
#include "datamodel/namedpaper/namedpaperservices.h"

#include "base/xml.h"
#include "datamodel/namedpaper/paperfeatures.h"
#include "datamodel/namedpaper/papermerge.h"
#include "datamodel/notifications/eventwithtextnotification.h"
#include "datamodel/notifications/notificationbundle.h"
#include "datamodel/specialpages/specialpagesservices.h"
#include "datamodel/transactions/transactionmanager.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paperfile.h"
#include "drvmodel/support/settingstree.h"

namespace drv {

namespace {

using paper::kByName, paper::kColor, paper::kDraft, paper::kEffective, paper::kNameInJob, paper::kType;

// Names the printer whose papers are listed. Its value also goes into the name of the printer's
// paper file, so the tests below set it where they need the printer's list.
constexpr tagFeatureEnum kPrinterAddress = FeatureNamed("kdrv-device-bidi-ip-address");
constexpr tagValueEnum kStationery = ValueNamed(kType, "stationery");
constexpr tagValueEnum kHeavyweight = ValueNamed(kType, "stationery-heavyweight");
constexpr tagValueEnum kLabels = ValueNamed(kType, "labels");
constexpr tagValueEnum kWhite = ValueNamed(kColor, "white"), kBlue = ValueNamed(kColor, "blue");

// The base printer, which the richer ones further down call first and then extend. What it leaves
// out matters as much as what it has: no count of ordered sheets, no coatings and no pre-printing,
// so that papers with these can be told as unsupported.
void StatePrinter(SourceDataIntegratorInterfaces& integrator) {
    Capabilities(integrator)
        .Add(kCopies, RangeOfInteger(1, 99))
        .Add(paper::kMedia)
        .Add(kNameInJob)
        .Add(paper::kListOfName, {paper::kPrinterList, paper::kUserList})
        .Add(kMediaCollection)
        .Add(kPrinterAddress);
    Capabilities(integrator, Path(kMediaCollection))
        .Add(paper::kKey)
        .Add(kType, {kStationery, kHeavyweight, kLabels})
        .Add(kColor, {kWhite, kBlue})
        .Add(paper::kRecycled, {ValueNamed(paper::kRecycled, "standard")})
        .Add(kMediaWeight);
    // The two ranges adjoin, so whole weights from 60 to 200 are accepted: 81 is the lowest of the
    // second range, while 201 and the 350 of one test fall outside.
    integrator.GetCapabilitiesIntegrator().AddListOfRangesCapability(Path(kMediaCollection, kMediaWeight),
                                                                     {{60, 80}, {81, 200}}, kReplaceItems);
    // The draft has a name of its own beside the one in the job. Save writes it there, so that
    // describing a paper does not rename what the job uses.
    Capabilities(integrator, Path(kDraft)).Add(kNameInJob);
}

// Builds the value that stands for a paper's name. The tests use it to look papers up, to fill the
// draft, and to compare with paper::kMedia when a paper is applied by its name.
ValueId GetName(char const* name) { return ValueId::GetValueIdForStringValue(kNameInJob, name); }

// Gives a test one model with direct access to its settings and papers. No list is chosen yet, and
// in that state the printer's papers are what Show() tells.
struct NamedPapers : testing::Test {
    // Must stay the first member: the two references below are taken from it, and members are
    // initialised in the order in which they are declared.
    DataModel model{StatePrinter};
    Settings& settings = model.manager.GetCurrentSettingsRef();
    NamedPaperServices& papers = model.manager.GetNamedPaperServices();

    // Chooses the list that GetNamedPaperItemList answers with. The value is written straight into
    // the settings, so the observers are notified by hand afterwards.
    void ShowList(tagValueEnum list) {
        settings.SetOptionValue(Path(paper::kActiveList), list);
        model.manager.NotifyObservers();
    }
    // As the user's dialog does.
    void Save(char const* name, int weight, NamedPaperItem const* edited = nullptr) {
        // Has to come before the values. It fills the draft from the edited paper, or empties it
        // when there is none, so anything set earlier would be lost. With null a new paper is
        // added; with an item that one is replaced, and may get another name.
        papers.InitializeNewEditNamedPaper(edited);
        settings.SetOptionValue(Path(kDraft, kNameInJob), GetName(name));
        // The type is the same for the papers saved here. In the job it is still joined with the
        // weight: stationery of 100 counts as kHeavyweight there, which the test about marked
        // papers checks.
        settings.SetOptionValue(Path(kDraft, kMediaCollection, kType), kStationery);
        settings.SetIntegerValue(Path(kDraft, kMediaCollection, kMediaWeight), weight);
        papers.SaveNewEditNamedPaper(edited);
    }
    // What the items of the list say: names, with the weights that stand where the items point.
    std::string Show(NamedPaperItemList const& list) const {
        std::string text;
        for (auto const& item : list.GetItems()) {
            // Stays 0 for a paper that states no weight, so one that has little more than its name
            // reads "Alder 0".
            std::int32_t weight = 0;
            // The weight is looked up by the item's path and not kept with the name. An item whose
            // path is out of step after a deletion would show the weight of a neighbour, such as
            // "Cork 70" for "Cork 90".
            settings.GetIntegerValue(paper::GetAttribute(item->GetFeatureIdWithContext(), kMediaWeight),
                                     weight);
            text += item->GetName().GetDisplayString().ToUtf8() + " " + std::to_string(weight) +
                    (item->IsUsedInJob() ? " used; " : "; ");
        }
        return text;
    }
    // Asks the services for the list anew, which may also read the files. Show(list) tests the
    // other case, a list that a dialog has kept and does not ask for again.
    std::string Show() { return Show(papers.GetNamedPaperItemList()); }
    // Turns zero-based positions in the present list into items. The selection then holds the
    // items themselves, so later changes of the list do not move it to other papers. A position
    // beyond the end makes at() throw and the test fail.
    SelectedNamedPaperItems Select(std::initializer_list<std::size_t> positions) {
        SelectedNamedPaperItems selected;
        for (std::size_t const position : positions)
            selected.AddSelectedItem(papers.GetNamedPaperItemList().GetItems().at(position).Get());
        return selected;
    }
    // Plays the OK button of the main dialog, upon which changed user papers are written to their
    // file. Saving a paper alone leaves the file as it is.
    void Confirm() { model.manager.ProcessEvent(EventNotification(EVENT_DRIVER_UI_MAIN_OK)); }
};

// Starts with four papers that are saved out of order and with mixed capitals, so that sorting has
// something to do. Tests that need the undo start recording later, hence these four are not
// undone.
struct PapersOfAUser : NamedPapers {
    PapersOfAUser() {
        ShowList(paper::kUserList);
        for (auto const& [name, weight] : {std::pair("Zinc", 60), {"bond", 70}, {"Ash", 80}, {"Cork", 90}})
            Save(name, weight);
    }
};

}  // namespace

TEST_F(PapersOfAUser, AreSortedAndKeepToTheirData) {
    // Capitals do not count for the order: bond stands between Ash and Cork, where a plain
    // comparison of characters would put it behind Zinc.
    EXPECT_EQ(Show(), "Ash 80; bond 70; Cork 90; Zinc 60; ");
    // A new name moves the paper. Zinc was last and becomes second as Birch, with the weight 75
    // from the draft, and no Zinc is left behind.
    Save("Birch", 75, papers.FindUserDefinedPaper(GetName("Zinc")));
    EXPECT_EQ(Show(), "Ash 80; Birch 75; bond 70; Cork 90; ");

    // A dialog deletes one after the other, without asking for the list in between.
    NamedPaperItemList& list = papers.GetNamedPaperItemList();
    // Of Ash, Birch, bond and Cork these are Ash and bond.
    SelectedNamedPaperItems const selected = Select({0, 2});
    // Once Ash is gone, bond stands at position 1 and Cork at 2. Whoever went by the positions of
    // the selection would now delete Cork, so a deletion has to follow the item.
    for (auto* const item : selected.GetItems()) papers.DeleteItem(*item);
    EXPECT_EQ(Show(list), "Birch 75; Cork 90; ");
    // Deleting again must do nothing, neither fail nor take the papers that have moved up to these
    // places.
    papers.DeleteItems(selected);  // which have gone
    EXPECT_EQ(Show(), "Birch 75; Cork 90; ");

    SelectedNamedPaperItems const cork = Select({1});
    // Cork is replaced and not doubled. The temporary copy carries its data, so the result is
    // Aspen with Cork's weight of 90, sorted in under the new name.
    papers.EditAndCreateNamedPaper(cork, GetName("Aspen"), papers.CreateTemporaryNamedPaperItem(cork));
    EXPECT_EQ(Show(), "Aspen 90; Birch 75; ");
    papers.DeleteAllItems();
    EXPECT_EQ(Show(), "");
}

TEST_F(PapersOfAUser, StandInTheSettingsInTheOrderOfTheListOnceSomeAreDeletedTogether) {
    NamedPaperItemList& list = papers.GetNamedPaperItemList();
    // Calls the list itself and not the services. Position 2 is Cork.
    list.DeleteItems(Select({2}));
    EXPECT_EQ(Show(list), "Ash 80; bond 70; Zinc 60; ");
    // The papers came in as Zinc, bond, Ash and Cork. After the deletion, the index in each item's
    // path must equal its position in the list: Ash 0, bond 1, Zinc 2.
    for (unsigned i = 0; i < list.GetSize(); ++i)
        EXPECT_EQ(GetItemIndex(list.GetItems()[i]->GetFeatureIdWithContext()), i);
}

TEST_F(PapersOfAUser, GoBeforeTheFirstGreaterNameButForTemporaryOnes) {
    NamedPaperItemList& list = papers.GetNamedPaperItemList();
    // The cursor is at the start, so this marks Ash as temporary and moves on to position 1.
    list.GetNextItem().SetIsTemporary(true);
    // Alder would sort in front of Ash, but a temporary item is passed over in the search for a
    // greater name. The first one that counts is bond, so Alder goes in at position 1.
    list.AddNamedPaper(*NamedPaperItem::CreateNewItem(settings, GetName("Alder")));
    EXPECT_EQ(Show(list), "Ash 80; Alder 0; bond 70; Cork 90; Zinc 60; ");
    // The cursor still stands at position 1. That was bond's place before the insertion and is
    // Alder's now, so the new item is the next one and is not skipped.
    EXPECT_EQ(list.GetNextItem().GetName(), GetName("Alder")) << "which has come in at the cursor";
}

TEST_F(PapersOfAUser, FollowAnUndo) {
    // Recording starts after the fixture has saved its papers. An undo can therefore lead back to
    // these four, but not beyond them.
    model.services.RecordTransactions();
    NamedPaperItemList& list = papers.GetNamedPaperItemList();
    NamedPaperItem& ash = *list.GetItems()[0];
    // Describing and saving must be taken back together: a single undo has to bring the 80 back
    // without leaving a half-filled draft in the settings.
    Save("Ash", 100, &ash);
    model.services.UndoLastTransaction();
    EXPECT_EQ(Show(), "Ash 80; bond 70; Cork 90; Zinc 60; ");
    EXPECT_FALSE(settings.IsSpecified(Path(kDraft))) << "the dialog has ended";

    SelectedNamedPaperItems const zinc = Select({3});
    // Deletes Zinc so that the undo can bring it back. The selection was made before that and no
    // longer stands for a paper in the list, so using it again must leave the four papers as they
    // are.
    papers.DeleteItems(zinc);
    model.services.UndoLastTransaction();
    papers.DeleteItems(zinc);  // selected before the undo: it must not cost another paper
    EXPECT_EQ(Show(), "Ash 80; bond 70; Cork 90; Zinc 60; ");
}

// What he chooses for a paper is part of the dialog until he confirms it.
TEST_F(PapersOfAUser, LeaveHimHisUndoWhileHeDescribesThem) {
    model.services.RecordTransactions();
    IntegerFeatureRef copies = model.services.GetIntegerFeature(Path(kCopies));
    copies.SetValue(5);
    papers.InitializeNewEditNamedPaper(nullptr);
    // If this weight were recorded as a step of its own, the undo below would take back the weight
    // and leave the copies at 5.
    model.services.GetIntegerFeature(Path(kDraft, kMediaCollection, kMediaWeight)).SetValue(70);
    model.services.UndoLastTransaction();
    EXPECT_FALSE(copies.IsSpecified());
}

TEST_F(PapersOfAUser, StayWhatTheyAreWhereThePrinterCannotTakeThem) {
    // 350 lies above the printer's highest weight of 200. The validation corrects the job, and
    // must leave the saved paper with the weight that the user gave it.
    Save("Elm", 350);
    model.services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
    EXPECT_EQ(Show(), "Ash 80; bond 70; Cork 90; Elm 350; Zinc 60; ");
}

// A dialog holds on to what it shows and prepares, whoever loads the list or changes papers meanwhile.
TEST_F(PapersOfAUser, StayTheSameForADialogThatHasThem) {
    model.services.RecordTransactions();
    NamedPaperItemList& list = papers.GetNamedPaperItemList();
    // These are Ash, bond and Zinc, so that Cork alone is left after the loop.
    SelectedNamedPaperItems const selected = Select({0, 1, 3});
    for (auto* const item : selected.GetItems()) {
        papers.DeleteItem(*item);
        // Loads the list again between two deletions. The items in the selection must still be
        // known afterwards, or the next deletion would fail or hit another paper.
        papers.ReinitializeFromSettings();
    }
    EXPECT_EQ(Show(), "Cork 90; ");
    // The selection keeps the item alive although its paper is gone, so a dialog can still ask it
    // whether it was deleted.
    NamedPaperItem const& ash = *selected.GetItems()[0];
    EXPECT_TRUE(ash.IsDeleted());

    papers.InitializeNewEditNamedPaper(nullptr);
    settings.SetOptionValue(Path(kDraft, kNameInJob), GetName("Alder"));
    // The paper to be replaced no longer exists, so the draft is saved as a new one. It has a name
    // and no weight, hence "Alder 0" in the expected list. The second call finds nothing more to
    // save and must not add a second Alder.
    papers.SaveNewEditNamedPaper(&ash);  // which the user was editing
    papers.SaveNewEditNamedPaper(&ash);  // by a second click
    EXPECT_EQ(Show(), "Alder 0; Cork 90; ");

    SelectedNamedPaperItems const cork = Select({1});
    // The copy is made while Cork still exists. It keeps the weight of 90 when Cork is deleted on
    // the next step, so Elm can be made from it.
    auto copy = papers.CreateTemporaryNamedPaperItem(cork);
    // Uses the list that was fetched at the start of the test: it has to be the current one still,
    // in spite of the reloads and saves since then.
    papers.DeleteItem(*list.GetItems()[1]);
    papers.EditAndCreateNamedPaper(cork, GetName("Elm"), std::move(copy));
    EXPECT_EQ(Show(), "Alder 0; Elm 90; ");
    copy = papers.CreateTemporaryNamedPaperItem(Select({0}));
    // Takes back the temporary copy that was just made. EditAndCreateNamedPaper then has nothing
    // to make Fir from, and must not delete Alder, the paper to be replaced, before it notices.
    model.services.UndoLastTransaction();
    papers.EditAndCreateNamedPaper(Select({0}), GetName("Fir"), std::move(copy));
    EXPECT_EQ(Show(), "Alder 0; Elm 90; ") << "its copy has gone";
}

TEST_F(NamedPapers, OfFilesOutliveAnUndo) {
    WritePaperFile(GetUserPaperFile(), MakePaperDocument(PaperOwner::kUser, {{"Ash", {}}, {"Bond", {}}}));
    model.services.RecordTransactions();
    IntegerFeatureRef copies = model.services.GetIntegerFeature(Path(kCopies));
    // Holds a transaction open, so that the change of the copies, the choice of the list and the
    // reading of the file fall into one that is given up as a whole.
    TransactionRef change = model.services.GetOpenTransactionRef();
    copies.SetValue(2);
    ShowList(paper::kUserList);
    SelectedNamedPaperItems const ash = Select({0});  // the files are read as part of the change
    // Closing with false rolls the change back. The copies go, but Ash and Bond must stay: they
    // come from the file and are not something that the user did here.
    change.Close(false);
    EXPECT_FALSE(copies.IsSpecified());
    EXPECT_FALSE(ash.GetFirstSelectedItem().IsDeleted());
    copies.SetValue(3);
    papers.GetNamedPaperItemList();  // and again, right after one
    // Reading the list must not become a step that can be undone. Otherwise this undo would be
    // spent on it, and the copies would stay at 3.
    model.services.UndoLastTransaction();
    EXPECT_FALSE(copies.IsSpecified());

    Save("Cork", 70);
    Confirm();
    // If the rollback had dropped the papers of the file, writing Cork would have stored a list
    // without them. The next model shows that the file still has Ash and Bond.
    DataModel next(StatePrinter);
    for (char const* const name : {"Ash", "Bond", "Cork"})
        EXPECT_TRUE(next.manager.GetNamedPaperServices().FindUserDefinedPaper(GetName(name))) << name;
}

TEST_F(NamedPapers, OfFilesOutliveTheStateOfAModelThatHasNotReadThem) {
    WritePaperFile(GetUserPaperFile(), MakePaperDocument(PaperOwner::kUser, {{"Ash", {}}, {"Bond", {}}}));
    ShowList(paper::kUserList);
    EXPECT_EQ(Show(), "Ash 0; Bond 0; ");
    // The state comes once from a model that has not asked for its papers services at all, and
    // once from one that has, as both kinds of program save states.
    for (bool const hasServices : {false, true}) {
        DataModel other(StatePrinter);
        if (hasServices) other.manager.GetNamedPaperServices();
        model.manager.ImportDataModelState(other.manager.ExportDataModelState(),
                                           E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
        // The imported state replaces the settings, the chosen list among them, so the user's list
        // has to be chosen again before it is shown.
        ShowList(paper::kUserList);
        EXPECT_EQ(Show(), "Ash 0; Bond 0; ") << hasServices;
    }
    // An imported state without papers must not count as their deletion. Saving one more and
    // confirming would otherwise write a file with nothing but Cork.
    Save("Cork", 70);
    Confirm();
    DataModel next(StatePrinter);
    for (char const* const name : {"Ash", "Bond", "Cork"})
        EXPECT_TRUE(next.manager.GetNamedPaperServices().FindUserDefinedPaper(GetName(name))) << name;
}

TEST_F(PapersOfAUser, OutliveAStateThatIsOlder) {
    model.services.RecordTransactions();
    // The state holds the fixture's four papers: with Cork, and without Birch. The changes that
    // follow make it older than the file.
    ByteBuffer const state = model.manager.ExportDataModelState();
    Save("Birch", 75);
    papers.DeleteItem(*papers.FindUserDefinedPaper(GetName("Cork")));
    Confirm();
    model.services.GetIntegerFeature(Path(kCopies)).SetValue(5);  // which the state takes back
    // Position 1 in the list as it is now: Ash, Birch, bond, Zinc.
    SelectedNamedPaperItems const birch = Select({1});
    std::string const all = "Ash 80; Birch 75; bond 70; Zinc 60; ";
    // Brings back the old copies but not the old papers. The list keeps Birch, Cork stays deleted,
    // and the item selected before is still a living one.
    model.manager.ImportDataModelState(state, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    EXPECT_EQ(Show(), all);
    EXPECT_FALSE(birch.GetFirstSelectedItem().IsDeleted());
    // The import is undone as one step, and the papers must not move with it either.
    model.services.UndoLastTransaction();
    EXPECT_EQ(Show(), all);
    model.manager.ImportDataModelState(state, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    // Writes once more right after the old state has come in. The file must not take the state's
    // papers for changes by the user, which would drop Birch and bring Cork back.
    Save("Elm", 90);
    Confirm();
    DataModel next(StatePrinter);
    EXPECT_TRUE(next.manager.GetNamedPaperServices().FindUserDefinedPaper(GetName("Birch")));
    EXPECT_FALSE(next.manager.GetNamedPaperServices().FindUserDefinedPaper(GetName("Cork")));
}

TEST_F(NamedPapers, AreWrittenOnceAfterAChange) {
    ShowList(paper::kUserList);
    papers.GetNamedPaperItemList();
    // The list has been loaded but not changed, so there is nothing to write and no file comes
    // into being.
    Confirm();
    EXPECT_FALSE(platform::ReadFile(GetUserPaperFile()));
    Save("Ash", 70);
    Confirm();
    EXPECT_TRUE(platform::ReadFile(GetUserPaperFile()));
    // Removing the file shows whether the next confirmation writes. No paper has changed since the
    // last one, so the file must stay away.
    std::filesystem::remove(GetUserPaperFile());
    Confirm();
    EXPECT_FALSE(platform::ReadFile(GetUserPaperFile()));
}

// Checks that loading a file tells observers about the list as a whole, with one change, instead
// of one for each paper and attribute in it.
TEST_F(NamedPapers, OfAFileAreToldAsAList) {
    struct Listener final : IObserver {
        std::vector<std::string> changed;
        void ProcessNotification(INotification const& notification, unsigned) override {
            ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
                SettingIdWithContext const& path = change.GetSettingIdWithContext();
                if (path.Contains(FeatureId(paper::kUserPapers)))
                    changed.push_back(path.GetDumpDisplayString(false).ToUtf8());
            });
        }
    } listener;
    // Delivers what is still pending from the start of the model. Registered earlier, the listener
    // could also record changes that have nothing to do with the file.
    model.manager.NotifyObservers();
    model.services.RegisterObserver(listener, SETTINGS_CURRENT, Path(kAnyFeature), FEAT_CHANGE_VALUE_CHANGED,
                                    OBSERVER_PRIORITY_FEATURE_DEFAULT);
    WritePaperFile(GetUserPaperFile(),
                   MakePaperDocument(PaperOwner::kUser, {{"Ash", {{"media-type", "labels"}}}, {"Bond", {}}}));
    // The first question for a paper makes the model read the file, and with that causes the
    // notification.
    EXPECT_TRUE(papers.FindUserDefinedPaper(GetName("Ash")));
    // Compares the whole vector, so a second notification fails the test as much as one with a
    // more detailed path.
    EXPECT_EQ(listener.changed, std::vector{paper::GetList(true).GetDumpDisplayString(false).ToUtf8()});
}

TEST_F(PapersOfAUser, OutliveWhatOtherProgramsWrite) {
    // Puts the four papers into the file, from which the other model then loads them.
    Confirm();
    DataModel other(StatePrinter);
    NamedPaperServices& otherPapers = other.manager.GetNamedPaperServices();
    // The other program deletes bond and writes. This test's model still has bond in its list and
    // is not told.
    otherPapers.DeleteItem(*otherPapers.FindUserDefinedPaper(GetName("bond")));
    other.manager.ProcessEvent(EventNotification(EVENT_DRIVER_UI_MAIN_OK));
    for (char const* const name : {"Dogwood", "Elm"}) {  // neither of which the other one knows
        Save(name, 100);
        Confirm();
    }
    // By now the file has Dogwood and Elm from the first model. The other one writes with its
    // older list and may take away Zinc, but not the two papers that it has not seen.
    otherPapers.DeleteItem(*otherPapers.FindUserDefinedPaper(GetName("Zinc")));
    other.manager.ProcessEvent(EventNotification(EVENT_DRIVER_UI_MAIN_OK));
    DataModel next(StatePrinter);
    // What both have done must be there: the two deletions hold although each program wrote while
    // the other still listed the paper, and the additions hold too.
    for (auto const& [name, isThere] : {std::pair("Ash", true),
                                        {"bond", false},
                                        {"Cork", true},
                                        {"Dogwood", true},
                                        {"Elm", true},
                                        {"Zinc", false}})
        EXPECT_EQ(next.manager.GetNamedPaperServices().FindUserDefinedPaper(GetName(name)) != nullptr,
                  isThere)
            << name;
}

TEST_F(NamedPapers, AreWrittenAsSoonAsNoOtherProgramWritesThem) {
    // Where the lock for writing is kept. The test keeps writers out by making this path unusable
    // as a folder.
    std::filesystem::path const locks = platform::StateFolder() / "locks";
    for (bool const comesAnotherDialog : {true, false}) {
        // Kept in an optional so that one round can end the model with reset() and see what its
        // destruction writes.
        std::optional<DataModel> other(std::in_place, StatePrinter);
        auto const confirm = [&] { other->manager.ProcessEvent(EventNotification(EVENT_DRIVER_UI_MAIN_OK)); };
        NamedPaperServices& otherPapers = other->manager.GetNamedPaperServices();
        // A copy made from an empty selection is enough here: it gives the model a change that has
        // to be written.
        otherPapers.AddNamedPaper(otherPapers.CreateTemporaryNamedPaperItem({}));
        std::filesystem::remove_all(locks);
        // A plain file in place of the folder makes it impossible to get the lock. The
        // confirmation that follows must leave the paper file unwritten and remember the change
        // for later.
        platform::WriteFile(locks, "no folder: there is no lock to get");
        confirm();
        EXPECT_FALSE(platform::ReadFile(GetUserPaperFile()));
        std::filesystem::remove(locks);
        // Once the way is free, the change must be written at the next chance: by a further
        // confirmation in the first round, by the end of the model in the second.
        if (comesAnotherDialog)
            confirm();
        else
            other.reset();
        EXPECT_TRUE(platform::ReadFile(GetUserPaperFile())) << comesAnotherDialog;
        // Makes room for the second round, whose first check expects that there is no file.
        std::filesystem::remove(GetUserPaperFile());
    }
}

TEST_F(NamedPapers, ThatWereNeverWrittenToTheirEndGoAfterADay) {
    // Two files have the name of a write that was not finished; the third entry has a different
    // name and is a folder. The clean-up may take the first of them alone.
    auto const old = GetPaperFile("KlvUserStocks.kcp.7-1.new"),
               young = GetPaperFile("KlvUserStocks.kcp.7-2.new"), ofTheUser = GetPaperFile("copies");
    for (auto const& file : {old, young}) WritePaperFile(file, "");
    platform::MakeFolder(ofTheUser);
    // 25 hours is just over the day after which a leftover goes. The young file keeps its fresh
    // time, since another program may still be writing it. The folder is made as old as the
    // leftover, so it is not its age that saves it.
    for (auto const& entry : {old, ofTheUser})
        std::filesystem::last_write_time(
            entry, std::filesystem::file_time_type::clock::now() - std::chrono::hours(25));
    // Asking for the list is what sets off the clean-up; no confirmation is needed.
    papers.GetNamedPaperItemList();
    EXPECT_FALSE(std::filesystem::exists(old));
    EXPECT_TRUE(std::filesystem::exists(young));
    EXPECT_TRUE(std::filesystem::exists(ofTheUser));
}

// Checks the merge of three documents without a model: the file as this program last knew it, its
// own papers now, and what another program has put into the file since.
TEST(MergePapers, KeepsTheChangesOfBoth) {
    // A paper is a letter and the number that stands for what it is like.
    struct Case {
        char const *before, *ours, *theirs, *merged;
    };
    // Reads two characters for each paper: "A1B2" becomes a paper A of weight 1 and a paper B of
    // weight 2. An empty text gives a document without papers.
    auto const write = [](std::string_view text) {
        std::vector<PaperInFile> file;
        for (std::size_t i = 0; i < text.size(); i += 2)
            file.push_back({std::string(1, text[i]), {{"media-weight-metric", std::string(1, text[i + 1])}}});
        std::string const document = MakePaperDocument(PaperOwner::kUser, file);
        return ByteBuffer(document.data(), document.size());
    };
    // The way back, to the same short text and in the order of the document, so that the order of
    // the merged papers is compared as well.
    auto const read = [](ByteBuffer const& document) {
        MicrosoftXmlParser parser("papers", false);
        parser.parse(document.getLpbyte(), document.size());
        XmlDomNode const root = parser.getDocument().GetDocumentElement();
        std::string papers;
        // Joins the key and the weight with the same number among the elements of the document.
        // That fits as long as each paper has both, as those from the helper above do.
        for (int i = 0; root.FindNamedChildElementNodeRecursive("media-key", i).Exists(); ++i)
            for (char const* const element : {"media-key", "media-weight-metric"})
                papers += root.FindNamedChildElementNodeRecursive(element, i).GetTextValue().ToUtf8();
        return papers;
    };
    // Additions, changes and deletions of both sides are joined. Where both touched the same
    // paper, ours holds: A2 against A3 gives A2, and a paper that we deleted stays away although
    // they changed it. Papers of one name are told apart by their content: when we delete the old
    // A1 and they add an A2, the A2 remains. If both add a B, with 1 and 2, both are kept.
    for (auto const& [before, ours, theirs, merged] : {
             Case{"A1B1", "A1B1C1", "A1B1D1", "A1B1C1D1"},  // both add
             Case{"A1B1", "A1", "B1", ""},                  // both delete
             Case{"A1B1", "A2B1", "A1B2", "A2B2"},          // both change
             Case{"A1B1", "A2B1", "A3B1", "A2B1"},          // the same paper
             Case{"A1B1", "A2B1", "B1", "A2B1"},            // what the other one deletes
             Case{"A1B1", "B1", "A2B1", "B1"},
             Case{"A1", "A1B1", "A1B2", "A1B1B2"},  // both add one of the same name
             Case{"A1A2", "A1A2", "A1A2A3", "A1A2A3"},
             Case{"A1", "", "A2A1", "A2"},  // of which one is then deleted, or changed
             Case{"A1", "A3", "A2A1", "A3A2"},
             Case{"", "A1", "A1B1", "A1B1"},
         }) {
        EXPECT_EQ(read(MergePapers(write(before), write(ours), write(theirs))), merged)
            << before << ", " << ours << ", " << theirs;
    }
    std::string const ofPrinter = MakePaperDocument(PaperOwner::kPrinter, {{"A", {}}});
    // A printer's document is not taken as the earlier state of the user's papers. If it were, A
    // would be known from before and gone from ours, and so be deleted; instead the A1 of the
    // other side stays.
    EXPECT_EQ(read(MergePapers({ofPrinter.data(), ofPrinter.size()}, write(""), write("A1"))), "A1");
    // An unfinished document on the other side must throw. Taken for an empty one, it would be
    // overwritten and its papers lost.
    EXPECT_THROW(MergePapers({}, write("A1"), ByteBuffer("<kcap>", 6)), ExceptionXml);
}

TEST_F(NamedPapers, OfADamagedFileAreSetAsideAndTheOthersLoad) {
    std::string const document = MakePaperDocument(PaperOwner::kUser, {{"Ash", {}}});
    // Half of a document is no longer well-formed, as after a write that broke off.
    std::string const damaged = document.substr(0, document.size() / 2);
    WritePaperFile(GetUserPaperFile(), damaged);
    WritePaperFile(GetPaperFile("KlvPrinterStocks_10_1_2_3.kcp"),
                   MakePaperDocument(PaperOwner::kPrinter, {{"Bond", {}}}));
    // The dots of this address become underscores in the name of the printer's file, which is how
    // the file written above is found.
    settings.SetStringValue(Path(kPrinterAddress), "10.1.2.3");
    // No list was chosen, so the printer's is shown. The damaged file of the user must not keep it
    // from loading.
    EXPECT_EQ(Show(), "Bond 0; ");
    EXPECT_FALSE(papers.DeviceNeedsToBeQueried());
    // The new paper still goes to the user's papers, which gives the confirmation something to
    // write.
    Save("Cork", 70);
    Confirm();
    // The damaged text is kept as it was under another name, so the new file does not destroy what
    // might be rescued from it.
    EXPECT_EQ(platform::ReadFile(GetPaperFile("KlvUserStocks.kcp.damaged")), damaged);
    EXPECT_TRUE(platform::ReadFile(GetUserPaperFile()));
}

TEST_F(NamedPapers, OfThePrinterAreAskedForAndStayWhenItDoesNotAnswer) {
    // Plays the part that fetches papers from the printer. The event's text is the path where the
    // answer is expected; the old file is removed first, and an empty answer leaves none at all,
    // as when the printer is out of reach.
    struct Printer final : IObserver {
        std::string answer;
        std::filesystem::path file;
        void ProcessNotification(INotification const& notification, unsigned) override {
            file = dynamic_cast<EventWithTextNotification const&>(notification).GetText().ToUtf8();
            std::filesystem::remove(file);
            if (!answer.empty()) platform::WriteFile(file, answer);
        }
    } printer;
    model.services.RegisterObserver(printer, EVENT_LOAD_NAMED_PAPER_FROM_DEVICE,
                                    OBSERVER_PRIORITY_EVENT_DEFAULT);
    // Asks for the papers as the dialog's button does. The observer answers while the event is
    // processed, so the list can be read right after it.
    auto const refresh = [&] {
        model.manager.ProcessEvent(EventNotification(EVENT_DRIVER_UI_NAMED_PAPER_REFRESH));
        return Show();
    };
    EXPECT_EQ(refresh(), "");  // there is no address to ask
    // An empty path proves that no request was sent at all, and not just that it went unanswered.
    EXPECT_TRUE(printer.file.empty());
    EXPECT_FALSE(papers.DeviceNeedsToBeQueried());

    DataModel other(StatePrinter);
    settings.SetStringValue(Path(kPrinterAddress), "../10.1.2.3");
    std::string const document =
        MakePaperDocument(PaperOwner::kPrinter, {{"Ash", {{"media-weight-metric", "70"}}}, {"Bond", {}}});
    printer.answer = document;
    EXPECT_EQ(refresh(), "Ash 70; Bond 0; ");
    // Characters that could lead out of the folder are replaced: the three of "../" become three
    // underscores behind the one that separates the address.
    EXPECT_EQ(printer.file, GetPaperFile("KlvPrinterStocks____10_1_2_3.kcp"));
    // First no answer, then one that cannot be read. In both cases the earlier papers stay in the
    // list, and the file that the observer has removed or overwritten gets its former content
    // back.
    for (std::string const answer : {"", "<kcap>"}) {
        printer.answer = answer;
        EXPECT_EQ(refresh(), "Ash 70; Bond 0; ");
        EXPECT_EQ(platform::ReadFile(printer.file), document);
    }

    // Ash is copied and not moved: the printer's list is the same as before, and the user's list
    // then has it together with its weight.
    papers.CopyPrinterPapersToUserList(Select({0}));
    EXPECT_EQ(Show(), "Ash 70; Bond 0; ");
    ShowList(paper::kUserList);
    EXPECT_EQ(Show(), "Ash 70; ");
}

TEST_F(PapersOfAUser, AreMarkedWhileTheJobUsesThem) {
    // Two papers called Cork, of 90 and 100, so that a name alone cannot tell which of them the
    // job uses.
    Save("Cork", 100);  // another one of that name
    auto const show = [&] {
        // The marks follow the job when this is called, hence it comes before each look at the
        // list.
        papers.UpdateFlagForNamedPapersCurrentlyUsedInJob();
        return Show();
    };
    EXPECT_EQ(show(), "Ash 80; bond 70; Cork 90; Cork 100; Zinc 60; ");
    // Position 3 is the Cork of 100. The one of 90 must stay unmarked although it has the same
    // name.
    papers.UseInJob(*papers.GetNamedPaperItemList().GetItems()[3], {});
    EXPECT_EQ(show(), "Ash 80; bond 70; Cork 90; Cork 100 used; Zinc 60; ");
    OptionFeatureRef const type = model.services.GetOptionFeature(Path(kEffective, kMediaCollection, kType));
    // The paper was saved as stationery, but its 100 makes the effective type heavyweight. The
    // comparison with the job has to allow for that, or the mark above would not be set.
    EXPECT_EQ(type.GetValue(), ValueId(kHeavyweight));
    papers.UseInJob(*papers.GetNamedPaperItemList().GetItems()[0], {});
    EXPECT_EQ(show(), "Ash 80 used; bond 70; Cork 90; Cork 100; Zinc 60; ");
    // The job no longer has Ash's 80, so Ash loses its mark. Its weight is now that of bond, which
    // is still not marked: a match in weight does not make it the paper that was chosen.
    model.services.GetIntegerFeature(Path(kMediaCollection, kMediaWeight)).SetValue(70);
    EXPECT_EQ(show(), "Ash 80; bond 70; Cork 90; Cork 100; Zinc 60; ");
}

TEST_F(PapersOfAUser, AreNotUsedByTheJobWhileADialogHasThem) {
    papers.InitializeNewEditNamedPaper(papers.GetNamedPaperItemList().GetItems()[0].Get());
    // The draft now has a list, a name, a type and a weight, just as a job on Ash would. The
    // search for the job's paper must not take the draft for the job.
    settings.SetOptionValue(Path(kDraft, paper::kListOfName), paper::kUserList);
    papers.UpdateFlagForNamedPapersCurrentlyUsedInJob();
    EXPECT_EQ(Show(), "Ash 80; bond 70; Cork 90; Zinc 60; ");
}

TEST_F(PapersOfAUser, BringNothingIntoTheNextNewOne) {
    papers.InitializeNewEditNamedPaper(papers.GetNamedPaperItemList().GetItems()[0].Get());
    // Makes sure that the draft was filled from Ash, since the checks below would mean little with
    // a draft that was empty all along.
    EXPECT_TRUE(settings.IsSpecified(Path(kDraft, kMediaCollection, kMediaWeight)));
    papers.InitializeNewEditNamedPaper(nullptr);
    for (FeatureIdWithContext const& attribute :
         {Path(kDraft, kNameInJob), Path(kDraft, kMediaCollection, kType),
          Path(kDraft, kMediaCollection, kMediaWeight)})
        EXPECT_FALSE(settings.IsSpecified(attribute)) << attribute.GetDumpDisplayString(false).ToUtf8();
}

TEST_F(NamedPapers, LoseWhatTheirDialogHasTakenOut) {
    // One attribute below is not among the printer's features, the count, and one is, the colour.
    // Both must be editable.
    WritePaperFile(GetUserPaperFile(), MakePaperDocument(PaperOwner::kUser, {{"Tabs",
                                                                              {{"media-type", "pre-cut-tabs"},
                                                                               {"media-order-count", "5"},
                                                                               {"media-color", "blue"}}}}));
    NamedPaperItem const& tabs = *papers.FindUserDefinedPaper(GetName("Tabs"));
    for (tagFeatureEnum const attribute : {paper::kOrderCount, kColor}) {
        auto const isSpecified = [&](FeatureIdWithContext const& place) {
            return settings.IsSpecified(paper::GetAttribute(place, attribute));
        };
        papers.InitializeNewEditNamedPaper(&tabs);
        EXPECT_TRUE(isSpecified(Path(kDraft))) << attribute;
        // Takes the attribute out as a dialog does when a field is cleared. Saving then has to
        // remove it from the paper too; copying over what the draft has would leave the old value
        // in place.
        settings.SetIsSpecified(Path(kDraft, kMediaCollection, attribute), false);
        papers.SaveNewEditNamedPaper(&tabs);
        EXPECT_FALSE(isSpecified(tabs.GetFeatureIdWithContext())) << attribute;
    }
}

TEST_F(NamedPapers, KeepTheirTypeWhenTheirDialogSaysThatTheyAreNotRecycled) {
    papers.InitializeNewEditNamedPaper(nullptr);
    settings.SetOptionValue(Path(kDraft, kNameInJob), GetName("Ash"));
    settings.SetOptionValue(Path(kDraft, kMediaCollection, kType), kLabels);
    // Recycled paper can get a type of its own from this attribute. The value "none" must not do
    // so, and the labels chosen before it stay.
    settings.SetOptionValue(Path(kDraft, kMediaCollection, paper::kRecycled),
                            ValueNamed(paper::kRecycled, "none"));
    papers.SaveNewEditNamedPaper(nullptr);
    FeatureIdWithContext const place = papers.FindUserDefinedPaper(GetName("Ash"))->GetFeatureIdWithContext();
    EXPECT_EQ(model.services.GetOptionFeature(paper::GetAttribute(place, kType)).GetValue(),
              ValueId(kLabels));
}

// The model's handlers answer to each attribute that comes into the job. None may make it another paper.
TEST(NamedPapersOfAnyKind, AreKnownInTheJobThatUsesThem) {
    constexpr char const *kWeight = "media-weight-metric", *kFront = "media-front-coating",
                         *kBack = "media-back-coating", *kPrint = "media-pre-printed";
    std::pair<std::string, std::string> const stationery("media-type", "stationery");
    // The papers are picked so that pairs of them differ in little, such as Glossy and Satin in
    // their coating, and so that some get a derived type in the job, such as Heavy by its weight.
    // One has no type, and one has a type that the printer does not list.
    std::vector<PaperInFile> const file = {
        {"Plain", {stationery}},
        {"Heavy", {stationery, {kWeight, "100"}}},
        {"Glossy", {stationery, {kWeight, "200"}, {kFront, "glossy"}, {kBack, "none"}}},
        {"Satin", {stationery, {kWeight, "200"}, {kFront, "satin"}, {kBack, "satin"}}},
        {"Punched", {stationery, {kWeight, "80"}, {"media-hole-count", "3"}}},
        {"Recycled", {stationery, {"media-recycled", "standard"}, {"media-color", "blue"}}},
        {"Letterhead", {stationery, {kPrint, "letter-head"}}},
        {"Printed", {{kWeight, "100"}, {kPrint, "pre-printed"}}},
        {"Tabs", {{"media-type", "pre-cut-tabs"}, {"media-order-count", "5"}}},
        {"Own", {{"media-type", "my-own-type"}, {"media-order-count", "4"}}},
    };
    WritePaperFile(GetUserPaperFile(), MakePaperDocument(PaperOwner::kUser, file));
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        FeatureIdWithContext const media = Path(kMediaCollection);
        ICapabilitiesIntegrator& capabilities = integrator.GetCapabilitiesIntegrator();
        capabilities.AddSupportedFeature(media, paper::kOrderCount, kMergeItems);
        // Lets the type have values beyond the listed ones, which the paper named Own needs for
        // "my-own-type".
        capabilities.AddUserDefinableFeature(media, kType, kMergeItems);
        // Adds an attribute with its choices to those of the base printer. Because of kMergeItems,
        // the types stated there remain beside the new ones.
        auto const add = [&](tagFeatureEnum attribute, std::initializer_list<char const*> names) {
            std::vector<ValueId> values;
            for (char const* const name : names) values.emplace_back(attribute, name);
            capabilities.AddSupportedFeature(media, attribute, kMergeItems);
            capabilities.AddOptionsCapability({media, attribute}, values, kMergeItems);
        };
        add(kType, {"cardstock", "cardstock-glossy", "stationery-pre-punched", "pre-cut-tabs"});
        add(paper::kFrontCoating, {"none", "glossy", "satin"});
        add(paper::kBackCoating, {"none", "glossy", "satin"});
        add(paper::kHoleCount, {"0", "3"});
        add(paper::kPrePrinted, {"pre-printed", "letter-head", "blank"});
    });
    NamedPaperServices& papers = model.manager.GetNamedPaperServices();
    // Puts the ten papers into the job in turn and looks at all ten after each. This finds both a
    // paper that is not recognised after its attributes were worked over and traces of the former
    // paper that make two match.
    for (auto const& used : file) {
        papers.UseInJob(*papers.FindUserDefinedPaper(GetName(used.name.c_str())), {});
        papers.UpdateFlagForNamedPapersCurrentlyUsedInJob();
        for (auto const& paper : file)
            EXPECT_EQ(papers.FindUserDefinedPaper(GetName(paper.name.c_str()))->IsUsedInJob(),
                      paper.name == used.name)
                << paper.name << " while the job uses " << used.name;
    }
    NamedPaperItem& tabs = *papers.FindUserDefinedPaper(GetName("Tabs"));
    papers.UseInJob(tabs, {});
    // Tabs has a count of 5, so a job with 3 is on another paper, although the type is the same.
    model.services.GetIntegerFeature(Path(kMediaCollection, paper::kOrderCount)).SetValue(3);
    papers.UpdateFlagForNamedPapersCurrentlyUsedInJob();
    EXPECT_FALSE(tabs.IsUsedInJob()) << "which come in sets of 5";
}

TEST(NamedPapersOfAnyKind, BringTheirSizeToWherePaperHasNone) {
    WritePaperFile(
        GetUserPaperFile(),
        MakePaperDocument(
            PaperOwner::kUser,
            {{"Card", {{"media-type", "labels"}, {"x-dimension", "10000"}, {"y-dimension", "20000"}}}}));
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        Capabilities(integrator, Path(kMediaCollection)).Add(paper::kSize);
        Capabilities(integrator, Path(kMediaCollection, paper::kSize)).Add(paper::kWidth).Add(paper::kLength);
    });
    ListOfFeaturesRef size = model.services.GetListOfFeatures(Path(kMediaCollection, paper::kSize));
    // Leaves the size unspecified after it has once been specified. UseInJob must switch it on
    // again, or the sides of the card would have no place to go.
    for (bool const isSpecified : {true, false}) size.SetIsSpecified(isSpecified);
    NamedPaperServices& papers = model.manager.GetNamedPaperServices();
    papers.UseInJob(*papers.FindUserDefinedPaper(GetName("Card")), {});
    EXPECT_TRUE(size.GetDimensionFeature(FeatureId(paper::kWidth)).IsSpecified());
}

TEST_F(NamedPapers, SayWhatThePrinterCanNotTake) {
    // What is expected for a paper with a single attribute: whether the printer lacks the
    // attribute itself, or knows it and lacks the value.
    struct Case {
        std::pair<std::string, std::string> attribute;
        bool isUnsupported, hasUnsupportedValue;
    };
    // Weights are tried at the edges of the ranges: 81 opens the second one, 201 is one above its
    // end. Types and colours are tried with values the printer has, lacks, or gets through the
    // loop further down.
    Case const cases[] = {
        {{"media-color", "blue"}, false, false},         {{"media-color", "pink"}, false, true},
        {{"media-weight-metric", "81"}, false, false},   {{"media-weight-metric", "201"}, false, true},
        {{"media-type", "labels"}, false, false},        {{"media-type", "transparency"}, false, true},
        {{"media-type", "my-own-type"}, false, true},    {{"media-tooth", "fine"}, true, false},
        {{"media-type", "felt"}, false, false},          {{"media-color", "teal"}, false, false},
        {{"media-order-count", "3"}, true, false},       {{"media-front-coating", "glossy"}, true, false},
        {{"media-back-coating", "glossy"}, true, false},  // by the coated sides that follow from it
    };
    // Choices of the printer's own.
    for (auto const& [attribute, value] : {std::pair(kType, "felt"), {kColor, "teal"}})
        model.manager.GetCapabilitiesIntegrator().AddOptionsCapability(
            Path(kMediaCollection, attribute), {ValueId::GetValueIdForStringValue(attribute, value)},
            kMergeItems);
    std::vector<PaperInFile> file;
    // Each paper is named after its one attribute and value, for example "media-color pink", so
    // that the checks can find it again.
    for (auto const& [attribute, isUnsupported, hasUnsupportedValue] : cases)
        file.push_back({attribute.first + " " + attribute.second, {attribute}});
    WritePaperFile(GetUserPaperFile(), MakePaperDocument(PaperOwner::kUser, file));
    for (auto const& [attribute, isUnsupported, hasUnsupportedValue] : cases) {
        std::string const name = attribute.first + " " + attribute.second;
        auto const* const paper = papers.FindUserDefinedPaper(GetName(name.c_str()));
        ASSERT_TRUE(paper) << name;
        EXPECT_EQ(paper->ContainsUnsupportedFeatures(), isUnsupported) << name;
        EXPECT_EQ(paper->ContainsUnsupportedValues(), hasUnsupportedValue) << name;
    }
    // What the printer can't take stays in the file: another one may.
    model.services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_AT_ONCE);
    // The colour is all that this paper has besides its name. If the validation had removed it as
    // unsupported, the paper would now be one by name alone.
    EXPECT_EQ(papers.FindUserDefinedPaper(GetName("media-color pink"))->IsNameOnly(), false);
}

TEST_F(NamedPapers, AreAppliedByNameWhenNothingElseIsKnown) {
    WritePaperFile(GetUserPaperFile(),
                   MakePaperDocument(PaperOwner::kUser, {{"Ash", {}}, {"Bond", {{"media-color", "blue"}}}}));
    auto const get = [&](FeatureIdWithContext const& path) {
        return model.services.GetOptionFeature(path).GetValue();
    };
    // The second round also tests the change from Bond back to Ash. Ash is put into the job by its
    // name in paper::kMedia, and Bond by its attributes; neither way may leave anything of the
    // other behind.
    for (int round = 0; round < 2; ++round) {  // one takes the place of the other, whole
        papers.UseInJob(*papers.FindUserDefinedPaper(GetName("Ash")), {});
        EXPECT_EQ(get(Path(paper::kMedia)), GetName("Ash"));
        EXPECT_EQ(get(Path(kMediaCollection, kColor)), ValueId());
        papers.UseInJob(*papers.FindUserDefinedPaper(GetName("Bond")), {});
        EXPECT_EQ(get(Path(paper::kMedia)), ValueId());
        EXPECT_EQ(get(Path(kMediaCollection, kColor)), ValueId(kBlue));
        EXPECT_EQ(get(Path(kNameInJob)), GetName("Bond"));
    }
}

namespace {

// Paper in the job must have a type. Without a choice it is A4.
struct PapersForATypedJob : testing::Test {
    // Supplies the page sizes that the model asks its host for. A model gets a pointer to it, so
    // the host has to outlive the model.
    struct Host final : ApplicationFeatureServicesBase {
        PageSizeDictionary sizes{nullptr, true};
        PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
    };
    // Extends the base printer with a required type, whose default is stationery, with sizes, and
    // with inserted sheets that have paper of their own. The requirement is what the tests below
    // try against papers without a type.
    static void StateTypedPrinter(SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        Capabilities(integrator, Path(kMediaCollection))
            .Add(kType, {kStationery, kHeavyweight, kLabels, kLetterhead})
            .Add(paper::kPrePrinted, {ValueNamed(paper::kPrePrinted, "letter-head")})
            .Add(paper::kSize)
            .Add(paper::kSizeOption, {ValueNamed(paper::kSizeOption, "iso-a4")})
            .Require(kType);
        Capabilities(integrator, Path(kMediaCollection, paper::kSize)).Add(paper::kWidth).Add(paper::kLength);
        Capabilities(integrator).Add(kInserts);
        Capabilities(integrator, Path(kInserts)).Add(kAfterPage).Add(paper::kMedia).Add(kMediaCollection);
        integrator.GetDefaultSettings()
            .GetOptionFeature(Path(kMediaCollection, kType))
            .SetValue(ValueId(kStationery));
    }
    // One running program with its own host and model. Two of them share nothing but the files, so
    // a second one shows what was really written. The host is declared first because the model
    // takes its address, and it is destroyed after the model.
    struct Program {
        Host host;
        DataModel model{StateTypedPrinter, &host};
        NamedPaperServices& papers = model.manager.GetNamedPaperServices();

        // Follows the pointer without a check, so it is meant for papers that are there; tests
        // that are in doubt ask FindUserDefinedPaper first.
        NamedPaperItem& Find(char const* name) { return *papers.FindUserDefinedPaper(GetName(name)); }
        OptionFeatureRef GetOption(FeatureIdWithContext const& path) {
            return model.services.GetOptionFeature(path);
        }
        ValueId GetEffective(FeatureIdWithContext const& place, tagFeatureEnum attribute) {
            return GetOption(paper::GetEffectiveAttribute(place, attribute)).GetValue();
        }
        // As the user's dialog does.
        template <class Edit>
        void Save(char const* name, NamedPaperItem const* edited, Edit edit) {
            // Opens the draft, names it, and then lets the caller's function change it before
            // saving. The values go through the feature services and not straight into the
            // settings, so the model reacts to them as it does to a user.
            papers.InitializeNewEditNamedPaper(edited);
            GetOption(Path(kDraft, kNameInJob)).SetValue(GetName(name));
            edit();
            papers.SaveNewEditNamedPaper(edited);
        }
    };
    static constexpr tagValueEnum kLetterhead = ValueNamed(kType, "stationery-letterhead");
    Program program;
};

}  // namespace

TEST_F(PapersForATypedJob, HaveTheUsualOneWhenTheySayNothing) {
    WritePaperFile(GetUserPaperFile(),
                   MakePaperDocument(PaperOwner::kUser, {{"Ash", {{"media-weight-metric", "70"}}}}));
    auto type = program.GetOption(Path(kMediaCollection, kType));
    type.SetValue(ValueId(kLabels));
    program.papers.UseInJob(program.Find("Ash"), {});
    // Ash has no type. The job must fall back to the default, stationery, and not keep the labels
    // that were chosen for the paper before.
    EXPECT_EQ(type.GetValue(), ValueId(kStationery));
    std::int32_t weight = 0;
    EXPECT_TRUE(
        program.model.services.GetIntegerFeature(Path(kMediaCollection, kMediaWeight)).GetValue(weight));
    EXPECT_EQ(weight, 70);
}

TEST_F(PapersForATypedJob, AreLetterheadWithoutAnotherType) {
    WritePaperFile(
        GetUserPaperFile(),
        MakePaperDocument(PaperOwner::kUser,
                          {{"Ash", {{"media-type", "stationery"}, {"media-pre-printed", "letter-head"}}}}));
    program.papers.UseInJob(program.Find("Ash"), {});
    program.model.services.ExecuteCapabilitiesValidationOnCurrentSettings(
        ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
    // Stationery with a letterhead is a type of its own to the printer, so this is the effective
    // one. The type that users choose stays empty, and the validation must not fill it with the
    // default although a type is required.
    EXPECT_EQ(program.GetEffective({}, kType), ValueId(kLetterhead));
    EXPECT_EQ(program.GetOption(Path(kMediaCollection, kType)).GetValue(), ValueId());
}

// A rule may have made the job's paper what the saved one is. It lets go when that comes.
TEST_F(PapersForATypedJob, AreTheUsersChoiceAlsoWhereTheJobHasTheSame) {
    constexpr tagValueEnum kA3 = ValueNamed(paper::kSizeOption, "iso-a3"),
                           kA4 = ValueNamed(paper::kSizeOption, "iso-a4");
    DataModel model(
        [](SourceDataIntegratorInterfaces& integrator) {
            StateTypedPrinter(integrator);
            Capabilities(integrator, Path(kMediaCollection)).Add(paper::kSizeOption, {kA3, kA4});
            // Ties the size A3 to the colour white. It looks at the effective size but acts on the
            // colour that the user chooses.
            integrator.GetConstraintsIntegrator().AddConstraintDefinition(
                MakeShared<ConstraintMkIIDefinition>(
                    Condition(ConstrainableFeature(paper::GetEffectiveAttribute({}, paper::kSizeOption)),
                              EQUAL_TO, kA3),
                    Condition(ConstrainableFeature(Path(kMediaCollection, kColor)), EQUAL_TO, kWhite),
                    ConstraintMkIIOptions()));
        },
        &program.host);
    NamedPaperServices& papers = model.manager.GetNamedPaperServices();
    auto const choose = [&](FeatureIdWithContext const& path, ValueId const& value) {
        model.services.GetOptionFeature(path).SetValue(value);
    };
    papers.InitializeNewEditNamedPaper(nullptr);
    choose(Path(kDraft, kNameInJob), GetName("Ash"));
    choose(Path(kDraft, kMediaCollection, kColor), kWhite);
    choose(Path(kDraft, kMediaCollection, paper::kSizeOption), kA4);
    papers.SaveNewEditNamedPaper(nullptr);

    // The user's own colour is blue; A3 then brings the rule into play. Ash comes as white on A4,
    // which ends the rule at the same time as it brings the colour that the rule had asked for.
    choose(Path(kMediaCollection, kColor), kBlue);
    choose(paper::GetEffectiveAttribute({}, paper::kSizeOption), kA3);
    papers.UseInJob(*papers.FindUserDefinedPaper(GetName("Ash")), {});
    // White must hold as the choice that came with Ash. If it were left out because the job seemed
    // to have it already, the colour could go back to blue once the rule lets go.
    EXPECT_EQ(model.services.GetOptionFeature(Path(kMediaCollection, kColor)).GetValue(), ValueId(kWhite));
}

TEST_F(PapersForATypedJob, StayByNameOnceTheUserHasMadeThemSo) {
    auto byName = program.model.services.GetBooleanFeature(Path(kDraft, kByName));
    // Ash is by name from the beginning, while Cork is first described with a colour and turned
    // into a paper by name afterwards. Both ways have to give the same kind of paper.
    program.Save("Ash", nullptr, [&] { byName.SetValue(true); });
    program.Save("Cork", nullptr,
                 [&] { program.GetOption(Path(kDraft, kMediaCollection, kColor)).SetValue(ValueId(kBlue)); });
    program.Save("Cork", &program.Find("Cork"), [&] { byName.SetValue(true); });
    // Papers by name have no type, and a type is required in the job. The validation must not add
    // one to them, since they would then no longer be by name alone.
    program.model.services.ExecuteCapabilitiesValidationOnCurrentSettings(
        ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
    program.model.manager.ProcessEvent(EventNotification(EVENT_DRIVER_UI_MAIN_OK));
    DataModel reader(StateTypedPrinter, &program.host);  // which has asked for no papers yet
    reader.manager.ImportDataModelState(program.model.manager.ExportDataModelState(),
                                        E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    // The reader gets the state before it has asked for any papers, and must still know Ash as one
    // by name.
    EXPECT_TRUE(reader.manager.GetNamedPaperServices().FindUserDefinedPaper(GetName("Ash"))->IsNameOnly());
    Program next;
    // The first program has the papers in memory, the second one reads them from the file.
    for (Program* const each : {&program, &next})
        for (char const* const name : {"Ash", "Cork"}) {
            EXPECT_TRUE(each->Find(name).IsNameOnly()) << name;
            each->papers.UseInJob(each->Find(name), {});
            EXPECT_EQ(each->GetOption(Path(paper::kMedia)).GetValue(), GetName(name));
            // Applied by name, the paper brings no type, and the required type with its default
            // must not be filled in.
            EXPECT_EQ(each->GetOption(Path(kMediaCollection, kType)).GetValue(), ValueId());
        }
}

TEST_F(PapersForATypedJob, KeepTheirNameWhenTheUserDescribesThem) {
    WritePaperFile(GetUserPaperFile(), MakePaperDocument(PaperOwner::kUser, {{"Ash", {}}, {"Cork", {}}}));
    // Ash is switched over by the user before it is described. For Cork the colour alone has to be
    // enough to end its being by name.
    for (auto const& [name, isSwitched] : {std::pair("Ash", true), {"Cork", false}}) {
        NamedPaperItem& paper = program.Find(name);
        program.papers.InitializeNewEditNamedPaper(&paper);
        if (isSwitched) program.model.services.GetBooleanFeature(Path(kDraft, kByName)).SetValue(false);
        program.GetOption(Path(kDraft, kMediaCollection, kColor)).SetValue(ValueId(kBlue));
        EXPECT_EQ(program.GetOption(Path(kDraft, kNameInJob)).GetValue(), GetName(name));
        program.papers.SaveNewEditNamedPaper(&paper);
        // Stops the test here if the paper is gone, because Find would follow a null pointer on
        // the next step.
        ASSERT_TRUE(program.papers.FindUserDefinedPaper(GetName(name)));
        EXPECT_FALSE(program.Find(name).IsNameOnly());
    }
}

TEST_F(PapersForATypedJob, ReachTheNewSheetsForWhichTheyAreChosenByName) {
    SpecialPagesServices& pages = program.model.manager.GetSpecialPagesServices();
    pages.InitializeTempInsertCollectionForAddOrEdit({});
    FeatureIdWithContext const draft = pages.GetInserts().GetDraftPath();
    // The sheet's paper is named in the draft of the inserts. AddInserts has to carry that over to
    // the first sheet, although a name is no attribute of the media collection.
    program.GetOption({draft, paper::kMedia}).SetValue(GetName("Ash"));
    pages.AddInserts({1}, 100);
    EXPECT_EQ(program.GetOption(Path(kInserts, Item{0}, paper::kMedia)).GetValue(), GetName("Ash"));
}

TEST_F(PapersForATypedJob, BringNewSheetsNothingOfTheJobsPaper) {
    DataModel model(
        [](SourceDataIntegratorInterfaces& integrator) {
            StateTypedPrinter(integrator);
            FeatureIdWithContext const media = Path(kInserts, kMediaCollection);
            // The inserted sheets must have a colour, but no type is asked of them. The job for
            // its part has stationery as the default type.
            integrator.GetCapabilitiesIntegrator().AddSupportedFeature(media, kColor, kReplaceItems);
            integrator.GetCapabilitiesIntegrator().AddRequiredFeature(media, kColor, kReplaceItems);
        },
        &program.host);
    NamedPaperServices& papers = model.manager.GetNamedPaperServices();
    SpecialPagesServices& pages = model.manager.GetSpecialPagesServices();
    papers.InitializeNewEditNamedPaper(nullptr);
    model.services.GetOptionFeature(Path(kDraft, kNameInJob)).SetValue(GetName("Ash"));
    model.services.GetOptionFeature(Path(kDraft, kMediaCollection, kColor)).SetValue(ValueId(kBlue));
    papers.SaveNewEditNamedPaper(nullptr);
    pages.InitializeTempInsertCollectionForAddOrEdit({});
    // The second argument says where the paper goes: here into the draft of the inserts, while the
    // empty path of the other calls stands for the job itself.
    papers.UseInJob(*papers.FindUserDefinedPaper(GetName("Ash")), pages.GetInserts().GetDraftPath());
    pages.AddInserts({1}, 100);
    auto const get = [&](tagFeatureEnum attribute) {
        return model.services.GetOptionFeature(Path(kInserts, Item{0}, kMediaCollection, attribute))
            .GetValue();
    };
    EXPECT_EQ(get(kColor), ValueId(kBlue));
    // Ash has no type, and the sheet must not borrow the job's stationery for it. The empty value
    // shows that nothing was taken over.
    EXPECT_EQ(get(kType), ValueId());
}

TEST_F(PapersForATypedJob, AreListedInTheSizeThatTheUserChooses) {
    // Each paper is named like its size, one that can be told by its sides and one that has none.
    for (char const* const size : {"na-letter", "Mixed_Sizes"})
        program.Save(size, nullptr, [&] {
            program.GetOption(Path(kDraft, kMediaCollection, paper::kSizeOption))
                .SetValue(ValueId(paper::kSizeOption, size));
        });
    program.model.manager.ProcessEvent(EventNotification(EVENT_DRIVER_UI_MAIN_OK));
    Program next;
    // Before the program ends, both sizes are as chosen. At the next start "na-letter" is found
    // again from the sides in the file, but "Mixed_Sizes" comes back empty.
    for (auto const& [each, name, size] : {std::tuple(&program, "na-letter", "na-letter"),
                                           {&program, "Mixed_Sizes", "Mixed_Sizes"},
                                           {&next, "na-letter", "na-letter"},
                                           {&next, "Mixed_Sizes", ""}})  // files only have the sides
        EXPECT_EQ(each->GetEffective(each->Find(name).GetFeatureIdWithContext(), paper::kSizeOption),
                  *size ? ValueId(paper::kSizeOption, size) : ValueId())
            << name;
}

namespace {

// The path of the size that is really printed, as opposed to the one under kMediaCollection that
// the user chooses. It is static, so references to it stay valid.
FeatureIdWithContext const& GetPrintedSize() {
    static FeatureIdWithContext const path{kEffective, kMediaCollection, paper::kSizeOption};
    return path;
}

// Starts with a paper on a size that the user has named himself, 160 mm wide, already written to
// the file. The tests then change or delete that size and watch what becomes of the paper.
struct PapersOnAnOwnSize : PapersForATypedJob {
    PapersOnAnOwnSize() {
        // Must run before the paper is saved: it puts the job on the new size, whose value is then
        // copied into the draft.
        KeepSize(program.model, EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_NEW, "Card", 160);
        program.Save("Ash", nullptr, [&] {
            program.GetOption(Path(kDraft, kMediaCollection, paper::kSizeOption))
                .SetValue(program.GetOption(GetPrintedSize()).GetValue());
        });
        Confirm(program.model);
    }
    static void Confirm(DataModel& model) {
        model.manager.ProcessEvent(EventNotification(EVENT_DRIVER_UI_MAIN_OK));
    }
    // The job is on that size then.
    static void KeepSize(DataModel& model, EventEnum event, char const* name, double width) {
        // Fills in name, width and length first, because the event at the end makes a size out of
        // what these features hold. The length is 230 mm throughout, so sizes differ by name and
        // width.
        FeatureServices& services = model.services;
        services.GetStringFeature(FeatureNamed("kdrv-media-size-custom-name")).SetValue(name);
        services.GetDimensionFeature(FeatureNamed("kdrv-media-size-custom-width"))
            .SetValue(Dimension(width, kMillimetre));
        services.GetDimensionFeature(FeatureNamed("kdrv-media-size-custom-length"))
            .SetValue(Dimension(230, kMillimetre));
        services.ProcessEvent(EventWithFeatureNotification(event, GetPrintedSize()));
    }
    // Of a job on that paper: as users choose it, and as the printer is told.
    static std::string GetSizeOnAsh(Program& each) {
        each.papers.UseInJob(each.Find("Ash"), {});
        return GetPrintedSizes(each);
    }
    static std::string GetPrintedSizes(Program& each) {
        std::string text;
        // Goes through both places, so "custom_size[Card] 160; custom_size[Card] 160; " means that
        // the printer is told just what the user sees. A difference between the two halves fails
        // the test.
        for (FeatureIdWithContext const& media : {*GetPrintedSize().GetContext(), Path(kMediaCollection)}) {
            Dimension width;
            each.model.services.GetDimensionFeature(paper::GetMember(media, {paper::kSize, paper::kWidth}))
                .GetValue(width);
            text += each.GetOption({media, paper::kSizeOption}).GetValue().GetValueName().ToUtf8() + " " +
                    width.GetStringValue(kMillimetre).ToUtf8() + "; ";
        }
        return text;
    }
};

}  // namespace

TEST_F(PapersOnAnOwnSize, ChangeWithItAndOutliveIt) {
    Program other;
    // Checks the size three times: in the program that made the change, in a fresh one that reads
    // the file, and there again after the paper was opened and saved without an edit.
    auto const expect = [&](char const* size) {
        std::string const text = std::string(size) + "; " + size + "; ";
        EXPECT_EQ(GetSizeOnAsh(other), text);
        Confirm(other.model);
        Program next;
        EXPECT_EQ(GetSizeOnAsh(next), text) << "at the next start";
        next.Save("Ash", &next.Find("Ash"), [] {});
        EXPECT_EQ(GetSizeOnAsh(next), text) << "after it was opened and kept";
    };
    expect("custom_size[Card] 160");
    // The size Card grows from 160 to 170 mm, and the saved paper on it has to follow.
    KeepSize(other.model, EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_MODIFIED, "Card", 170);
    expect("custom_size[Card] 170");
    other.model.services.ProcessEvent(
        EventWithFeatureNotification(EVENT_DRIVER_UI_CUSTOM_SIZE_DELETE, GetPrintedSize()));
    // With the size deleted, the paper keeps its sides, 170 mm wide, under the general custom
    // size. It does not lose its size and does not point to a name that is gone.
    expect("KelvoCustom 170");
    // Strip is first made with the very sides of the paper and then widened to 180 mm. The paper
    // must not be tied to it because of the equal sides, so it stays at 170 both times.
    for (auto const& [event, width] : {std::pair(EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_NEW, 170),
                                       {EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_MODIFIED, 180}}) {
        KeepSize(other.model, event, "Strip", width);
        EXPECT_EQ(GetSizeOnAsh(other), "KelvoCustom 170; KelvoCustom 170; ");
    }
}

TEST_F(PapersOnAnOwnSize, LeaveItToTheNextPaperThatHasNone) {
    program.Save("Birch", nullptr,
                 [&] { program.GetOption(Path(kDraft, kMediaCollection, kColor)).SetValue(ValueId(kBlue)); });
    program.model.services.ProcessEvent(
        EventWithFeatureNotification(EVENT_DRIVER_UI_CUSTOM_SIZE_DELETE, GetPrintedSize()));
    std::string const size = GetSizeOnAsh(program);
    EXPECT_EQ(size, "KelvoCustom 160; KelvoCustom 160; ");
    // Birch says nothing about its size, so the job keeps the one that Ash has brought, in both
    // places.
    program.papers.UseInJob(program.Find("Birch"), {});
    EXPECT_EQ(GetPrintedSizes(program), size);
}

TEST_F(PapersOnAnOwnSize, ChangeWithItAlsoWhereNobodyHasAskedForThem) {
    // In the second round, saving a new size under the name that exists already counts as a change
    // of it, so the paper follows to 180 mm.
    for (auto const& [event, width] : {std::pair(EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_MODIFIED, 170),
                                       {EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_NEW, 180}}) {
        Host host;
        DataModel dialog(StateTypedPrinter, &host);
        // This dialog never touches the papers services. The saved paper still has to be updated
        // and written, since the next program takes its size from the file.
        KeepSize(dialog, event, "Card", width);
        Confirm(dialog);
        Program next;
        std::string const size = "custom_size[Card] " + std::to_string(width) + "; ";
        EXPECT_EQ(GetSizeOnAsh(next), size + size);
    }
}

TEST(NamedPaperImportEventHandler, AddsWhatUsersChoosePaperBy) {
    struct Host final : ApplicationFeatureServicesBase {
        PageSizeDictionary sizes{nullptr, true};
        PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
    } host;
    // The attributes as a file would have them. An empty text or a weight of 0 means that the
    // attribute is left out of the settings altogether.
    struct Options {
        char const *type = "", *print = "", *recycled = "", *front = "", *back = "";
        int weight = 0;
    };
    struct Case {
        Options from;
        char const *type, *recycled, *sides, *coating;
    };
    // Shows which attribute wins. Recycled "standard" turns labels into recycled stationery, but
    // pre-printed goes before recycled. Stationery of 100 becomes heavyweight. If neither side is
    // coated the result is "uncoated"; one coated side gives "one-sided", two give "two-sided".
    // The coating is named after the front, so glossy with satin on the back gives glossy, and a
    // coated back under a plain front gives "none".
    Case const cases[] = {
        {{}, "", "", "", ""},
        {{.type = "labels"}, "labels", "", "", ""},
        {{.type = "labels", .recycled = "none"}, "labels", "", "", ""},
        {{.type = "labels", .recycled = "standard"}, "stationery-recycled", "standard", "", ""},
        {{.print = "pre-printed", .recycled = "standard"}, "stationery-pre-printed", "standard", "", ""},
        {{.type = "labels", .print = "blank"}, "labels", "", "", ""},
        {{.type = "stationery", .weight = 100}, "stationery-heavyweight", "", "", ""},
        {{.type = "stationery", .recycled = "none", .weight = 100}, "stationery-heavyweight", "", "", ""},
        {{.front = "none", .back = "none"}, "", "", "uncoated", ""},
        {{.back = "none"}, "", "", "uncoated", ""},
        {{.front = "glossy", .back = "none"}, "", "", "one-sided", "glossy"},
        {{.front = "glossy"}, "", "", "one-sided", "glossy"},
        {{.front = "none", .back = "glossy"}, "", "", "one-sided", "none"},
        {{.front = "glossy", .back = "satin"}, "", "", "two-sided", "glossy"},
    };
    DataModel model(StatePrinter, &host);
    Settings& settings = model.manager.GetCurrentSettingsRef();
    auto const getPaper = [](std::size_t index) { return GetListItem(paper::GetList(true), index); };
    for (std::size_t i = 0; auto const& c : cases) {
        FeatureIdWithContext const place = getPaper(i++);
        // Makes the entry exist in the list, also for the first case, which has no attributes of
        // its own.
        settings.SetIsSpecified(place, true);
        for (auto const& [attribute, value] : {std::pair(kType, c.from.type),
                                               {paper::kPrePrinted, c.from.print},
                                               {paper::kRecycled, c.from.recycled},
                                               {paper::kFrontCoating, c.from.front},
                                               {paper::kBackCoating, c.from.back}})
            if (*value) settings.SetOptionValue(paper::GetAttribute(place, attribute), {attribute, value});
        if (c.from.weight) settings.SetIntegerValue(paper::GetAttribute(place, kMediaWeight), c.from.weight);
    }
    auto const setSide = [&](std::size_t index, tagFeatureEnum side, int millimetres) {
        settings.SetDimensionValue(paper::GetMember(getPaper(index), {kMediaCollection, kMediaSize, side}),
                                   Dimension(millimetres, kMillimetre));
    };
    // The first paper gets both sides, 210 by 297 mm, and so a size by name, A4. The second one
    // gets the width alone, from which no size may be concluded.
    setSide(0, paper::kWidth, 210);
    setSide(0, paper::kLength, 297);
    setSide(1, paper::kWidth, 210);
    settings.SetIntegerValue(paper::GetAttribute(getPaper(0), kMediaWeight), 90);
    // The event for the printer's papers must leave the user's untouched: the labels of the second
    // paper have no effective type until the event for the user's papers comes.
    model.manager.ProcessEvent(EventNotification(EVENT_PRINTER_PAPER_IMPORT));  // which are others
    EXPECT_FALSE(settings.IsSpecified(paper::GetEffectiveAttribute(getPaper(1), kType)));
    model.manager.ProcessEvent(EventNotification(EVENT_USER_PAPER_IMPORT));

    auto const get = [&](FeatureIdWithContext const& path) {
        ValueId const value = model.services.GetOptionFeature(path).GetValue();
        return value == ValueId() ? "" : value.GetValueName().ToUtf8();
    };
    // The index has already been raised when the messages are built, so they count the cases from
    // 1.
    for (std::size_t i = 0; auto const& c : cases) {
        FeatureIdWithContext const place = getPaper(i++);
        EXPECT_EQ(get(paper::GetEffectiveAttribute(place, kType)), c.type) << i;
        EXPECT_EQ(get(paper::GetAttribute(place, paper::kRecycled)), c.recycled) << i;
        EXPECT_EQ(get(paper::GetAttribute(place, paper::kSidesCoated)), c.sides) << i;
        EXPECT_EQ(get(paper::GetAttribute(place, paper::kCoating)), c.coating) << i;
    }
    EXPECT_EQ(get(paper::GetEffectiveAttribute(getPaper(0), paper::kSizeOption)), "iso-a4");
    EXPECT_EQ(get(paper::GetEffectiveAttribute(getPaper(1), paper::kSizeOption)), "") << "without a length";
    // The weight is also offered as a choice with a text for lists: the plain number 90 becomes
    // "90 g/m²".
    FeatureIdWithContext const weight =
        paper::GetAttribute(getPaper(0), FeatureNamed("kdrv-media-weight-option"));
    EXPECT_EQ(model.services.GetOptionFeature(weight).GetValue().GetDisplayString(), "90 g/m²");
}

}  // namespace drv
