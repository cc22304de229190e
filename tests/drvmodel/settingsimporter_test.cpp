/*
 * Imports one tree of settings, `source`, into another, `tree`, and compares the tree's text and
 * the change reports with what is expected. In that text an unspecified setting stands in
 * parentheses and finishings stand as numbers, so {kStaple, kPunch} reads as [3 7]. Tests either
 * go through Import(), which builds an importer for the whole tree, or drive
 * SingleSettingsImportState by hand, with each successful OpenList() matched by CloseList() and
 * Finish() at the end. Reports pile up until Notify() fetches them, so a test that checks them
 * empties them first and then sees those of its import alone.
 */
#include "datamodel/translators/settingsimporter.h"

#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/transactions/transactionmanager.h"
#include "datamodel/translators/filters/attributefilterfactory.h"
#include "drvmodel/support/settingstree.h"
#include "drvmodel/support/supportedmembers.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kContextOfMedia =
    FeatureNamed("media-col-context");  // the companion of the media collection
// kReplace is whatever default-constructed options mean. kLayOver sets only isLaidOver and keeps
// that default action, so a new default in ImportOptions would change what both of them test.
constexpr ImportOptions kReplace{}, kAdd{.action = E_ACTION_ADD}, kMerge{.action = E_ACTION_MERGE},
    kLayOver{.isLaidOver = true};

// The argument's type picks the kind of id: a feature names a member of a collection, an Item a
// place in a list. Tests also pass the kind that doesn't fit, to see it refused.
Attribute::IdHandle Id(tagFeatureEnum feature) { return Attribute::IdHandle(new FeatureId(feature)); }
Attribute::IdHandle Id(Item item) { return Attribute::IdHandle(new ListOfValuesItemId(item.index)); }

}  // namespace

// Takes the settings of `source` into `tree`.
class SettingsImport : public SettingsTree {
protected:
    // Admits all features and the context companions unless a test narrows one of the two. The
    // settings that a filter refuses are neither taken nor cleared.
    std::unique_ptr<AttributeFilter> MakeFilter(
        FeaturesParticipatingInFormatEnum set = FPE_ALL_FEATURES,
        IncludeOrExcludeContextsEnum contexts = IOECONTEXT_INCLUSIVE) {
        return CreateAttributeFilter(policies, DM_MODE_DOCUMENT, set, contexts, IOEFE_INCLUSIVE);
    }
    // Builds a new filter and importer for each call, so that one import can affect the next only
    // through `tree` and `source`.
    void Import(ImportOptions const& options = kReplace,
                FeaturesParticipatingInFormatEnum set = FPE_ALL_FEATURES) {
        SettingsImporter(MakeFilter(set), tree).ImportSettings(source, options);
    }
    // Initialised after the base class, whose MakeTree() it calls.
    Settings source = MakeTree(SETTINGS_TEMP);
};

// Covers scalars, options, plain lists, lists of collections and nested collections, both
// specified and not. The import must give the same text from an empty tree, from one that differs,
// and from the tree itself.
TEST_F(SettingsImport, MakesATreeLikeAnother) {
    source.SetIntegerValue(Path(kCopies), 2);
    source.SetOptionValue(Path(kSides), kTwoSided, false);
    source.SetOptionValues(Path(kFinishings), {kStaple, kPunch});
    source.SetIntegerValue(Path(kInserts, Item{1}, kMediaCollection, kMediaWeight), 3);
    source.SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
    source.SetIsSpecified(Path(kMediaCollection), false);
    source.SetValue(Path(kMediaCollection, kMediaSize), std::make_unique<ListOfAttributes>());
    // Taken before the first import, so that all three comparisons are with what the source held
    // at the start.
    std::string const text = ToText(source.GetListOfAttributes());

    Import();
    EXPECT_EQ(Text(), text);
    // Each setting now differs from the source in value, length or state. The finishings, for
    // example, have three items against two, so the import must also drop the one left over.
    tree.SetIntegerValue(Path(kCopies), 5);
    tree.SetOptionValue(Path(kSides), kTwoSided);
    tree.SetOptionValues(Path(kFinishings), {kTrim, kStaple, kFold});
    tree.SetIntegerValue(Path(kInserts, Item{0}, kAfterPage), 7);
    tree.SetIntegerValue(Path(kMediaCollection, kMediaWeight), 90);
    tree.SetIsSpecified(Path(kMediaCollection), true);
    Import();
    EXPECT_EQ(Text(), text);
    // Here the importer reads the very tree that it writes to, so it must not clear a setting
    // before it has read it.
    SettingsImporter(MakeFilter(), tree).ImportSettings(tree, kReplace);
    EXPECT_EQ(Text(), text) << "into itself";
}

// What happens to a setting that the source doesn't name depends on its kind. A scalar stays as an
// unspecified value, a collection without a default goes altogether, and a list keeps its items
// under kAdd but is emptied under kReplace.
TEST_F(SettingsImport, ClearsAndReportsWhatTheDataDoesNotName) {
    tree.SetIntegerValue(Path(kCopies), 2);
    tree.SetStringValue(Path(kJobName), "report");
    tree.SetOptionValues(Path(kFinishings), {kStaple});
    tree.SetIntegerValue(Path(kInserts, kAfterPage), 3);
    tree.SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
    Notify();
    source.SetIntegerValue(Path(kCopies), 2);
    // The copies are 2 on both sides, so they go unreported. The job name is reported because it
    // no longer counts, and the weight because it goes with its collection.
    Import(kAdd);
    EXPECT_EQ(Text(),
              "{copies=2 finishings=[3] insert-sheet=[{insert-after-page-number=3}] job-name=(report)}");
    EXPECT_EQ(Notify(), Told{"[job-name media-col media-col/media-weight-metric]"});
    Import(kReplace);
    EXPECT_EQ(Text(), "{copies=2 finishings=[] insert-sheet=[] job-name=(report)}");
    EXPECT_EQ(Notify(), Told{"[finishings insert-sheet]"});
    // By now the lists are empty and the job name is unspecified, so the same import finds nothing
    // more to change and must stay silent.
    Import(kReplace);
    EXPECT_EQ(Notify(), Told{});

    auto media = std::make_unique<ListOfAttributes>();
    media->AddAttribute(Attribute(FeatureId(kMediaWeight), IntegerValue(90)));
    // With a default in place, removing the collection would not get rid of it: a new one would
    // begin with the weight 90. The import therefore keeps the collection and only marks it as
    // unspecified.
    defaults.values[Path(kMediaCollection)] = std::move(media);
    tree.SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
    Import(kReplace);
    EXPECT_TRUE(tree.Exists(Path(kMediaCollection))) << "put aside, since it would begin with its default";
    EXPECT_FALSE(tree.IsSpecified(Path(kMediaCollection)));
}

// A collection that is already unspecified doesn't count, so an import that doesn't name it leaves
// its members alone and reports nothing. Once the source names one member, the collection counts
// again, and the members that were not named must become unspecified, or the old weight of 80
// would come back into force.
TEST_F(SettingsImport, KeepsWhatAnUnspecifiedCollectionHeldUntilTheDataNamesIt) {
    tree.SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
    tree.SetIsSpecified(Path(kMediaCollection), false);
    Notify();
    Import();
    EXPECT_EQ(Text(), "{media-col=({media-weight-metric=80})}");
    EXPECT_EQ(Notify(), Told{});
    source.SetStringValue(Path(kMediaCollection, kJobName), "thin");
    Import();
    EXPECT_EQ(Text(), "{media-col={job-name=thin media-weight-metric=(80)}}")
        << "the weight must not come back with the collection";
    EXPECT_EQ(Notify(), Told{"[media-col media-col/job-name specified:media-col]"});
    // The job name stays "thin" throughout, but it has no effect while its collection is
    // unspecified. The import makes it count again, which is a change to report although the value
    // is the same.
    tree.SetIsSpecified(Path(kMediaCollection), false);
    Notify();
    Import();
    EXPECT_EQ(Notify(), Told{"[media-col media-col/job-name specified:media-col]"})
        << "the same value, but now it counts";
}

// The finishings are a list, which kAdd leaves specified when the source doesn't name it. They are
// nevertheless reported, with their item, both when their collection stops counting and when it
// counts again, since their effect changes with it.
TEST_F(SettingsImport, ReportsWhatComesAndGoesWithItsCollection) {
    tree.SetOptionValues(Path(kMediaCollection, kFinishings), {kStaple});
    Notify();
    Notify();
    source.SetIsSpecified(Path(kMediaCollection), false);
    Import(kAdd);
    EXPECT_EQ(Text(), "{media-col=({finishings=[3]})}");
    EXPECT_EQ(Notify(), Told{"[media-col media-col/finishings media-col/finishings/#0]"});
    source.SetIsSpecified(Path(kMediaCollection), true);
    Import(kAdd);
    EXPECT_EQ(Notify(), Told{"[media-col media-col/finishings media-col/finishings/#0 specified:media-col "
                             "specified:media-col/finishings]"});
}

// Both trees hold the same settings, and still the lists and the media collection are reported.
// Only the scalars outside the lists, the copies and the media weight, are compared by value and
// stay out of the reports.
TEST_F(SettingsImport, ReportsManagedCollectionsAndRefilledListsEachTime) {
    for (Settings* const settings : {&source, &tree}) {
        settings->SetIntegerValue(Path(kCopies), 2);
        settings->SetOptionValues(Path(kFinishings), {kStaple});
        settings->SetIntegerValue(Path(kInserts, kAfterPage), 3);
        settings->SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
    }
    Notify();
    Import();
    EXPECT_EQ(
        Notify(),
        Told{"[finishings insert-sheet insert-sheet/#0 insert-sheet/#0/insert-after-page-number media-col "
             "specified:finishings specified:insert-sheet specified:insert-sheet/#0 specified:media-col]"});
    // This write leaves a report waiting for item 1. The import shortens the list to one item, and
    // the waiting report must go with the item, or it would name a place that no longer exists.
    tree.SetIntegerValue(Path(kInserts, Item{1}, kAfterPage), 4);
    Import();
    EXPECT_EQ(
        Notify(),
        Told{"[finishings insert-sheet insert-sheet/#0 insert-sheet/#0/insert-after-page-number media-col "
             "specified:finishings specified:insert-sheet specified:insert-sheet/#0 specified:media-col]"})
        << "nothing of the item that has gone";
    {
        // While notifications are suspended, the finishings and the media collection, which are
        // the same as before, drop out of the report. The list of collections remains in it.
        tree.SuspendNotifications(true);
        Import();
        tree.ResumeNotifications();
    }
    EXPECT_EQ(Notify(), Told{"[insert-sheet specified:insert-sheet]"})
        << "lists of collections count even now";
}

// Each case imports finishings [7 14] into [3 7], and insert sheets for pages 3 and 4 into a list
// with page 3. Replacing gives [7 14]. Adding appends everything, duplicates included: [3 7 7 14].
// Merging appends only what is not there yet: [3 7 14]. The insert sheets follow the same rule,
// comparing whole collections.
TEST_F(SettingsImport, ReplacesTheItemsOfAListOrAddsToThem) {
    struct Case {
        ImportOptions options;
        char const* text;
        Told told;
    };
    for (Case const& c :
         {Case{kReplace,
               "{finishings=[7 14] insert-sheet=[{insert-after-page-number=3} {insert-after-page-number=4}]}",
               {"[finishings insert-sheet insert-sheet/#0 insert-sheet/#0/insert-after-page-number "
                "insert-sheet/#1 insert-sheet/#1/insert-after-page-number specified:finishings "
                "specified:insert-sheet specified:insert-sheet/#0 specified:insert-sheet/#1]"}},
          Case{kAdd,
               "{finishings=[3 7 7 14] insert-sheet=[{insert-after-page-number=3} "
               "{insert-after-page-number=3} {insert-after-page-number=4}]}",
               {"[finishings finishings/#2 finishings/#3 insert-sheet insert-sheet/#1 "
                "insert-sheet/#1/insert-after-page-number insert-sheet/#2 "
                "insert-sheet/#2/insert-after-page-number specified:insert-sheet/#1 "
                "specified:insert-sheet/#2]"}},
          Case{kMerge,
               "{finishings=[3 7 14] insert-sheet=[{insert-after-page-number=3} "
               "{insert-after-page-number=4}]}",
               {"[finishings finishings/#2 insert-sheet insert-sheet/#1 "
                "insert-sheet/#1/insert-after-page-number specified:insert-sheet/#1]"}}}) {
        tree.SetOptionValues(Path(kFinishings), {kStaple, kPunch});
        // The case before may have left up to three insert sheets, and the next line writes only
        // one of them. The finishings need no such step, because SetOptionValues() replaces the
        // whole list.
        tree.DeleteAllListItems(Path(kInserts));
        tree.SetIntegerValue(Path(kInserts, kAfterPage), 3);
        source.SetOptionValues(Path(kFinishings), {kPunch, kTrim});
        source.SetIntegerValue(Path(kInserts, Item{0}, kAfterPage), 3);
        source.SetIntegerValue(Path(kInserts, Item{1}, kAfterPage), 4);
        Notify();
        Notify();
        Import(c.options);
        EXPECT_EQ(Text(), c.text);
        EXPECT_EQ(Notify(), c.told) << c.text;
    }
}

// Laying over takes only what the source specifies and clears nothing. The copies become 3, the
// unspecified job name "letter" stays out, the finishings remain, and the media collection gains
// its copies beside the weight that it had.
TEST_F(SettingsImport, LaysSpecifiedSettingsOverTheOthers) {
    tree.SetIntegerValue(Path(kCopies), 2);
    tree.SetStringValue(Path(kJobName), "report");
    tree.SetOptionValues(Path(kFinishings), {kStaple});
    tree.SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
    source.SetIntegerValue(Path(kCopies), 3);
    source.SetStringValue(Path(kJobName), "letter");
    source.SetIsSpecified(Path(kJobName), false);
    source.SetIntegerValue(Path(kMediaCollection, kCopies), 1);
    Import(kLayOver);
    EXPECT_EQ(Text(),
              "{copies=3 finishings=[3] job-name=report media-col={copies=1 media-weight-metric=80}}");
    // An unspecified collection is passed over with all its members, so the 7 doesn't replace the
    // 1.
    source.SetIsSpecified(Path(kMediaCollection), false);
    source.SetIntegerValue(Path(kMediaCollection, kCopies), 7);
    Import(kLayOver);
    EXPECT_EQ(Text(),
              "{copies=3 finishings=[3] job-name=report media-col={copies=1 media-weight-metric=80}}");
    source.SetIntegerValue(Path(kInserts, Item{0}, kAfterPage), 3);
    source.SetIntegerValue(Path(kInserts, Item{1}, kAfterPage), 4);
    // Lists are not laid over item by item. Item 0 comes along although it is unspecified, and
    // keeps that state in the tree.
    source.SetIsSpecified(Path(kInserts, Item{0}), false);
    Import(kLayOver);
    EXPECT_EQ(Text(),
              "{copies=3 finishings=[3] insert-sheet=[({insert-after-page-number=3}) "
              "{insert-after-page-number=4}] job-name=report media-col={copies=1 media-weight-metric=80}}")
        << "a list comes with all its items";
}

// Of the source only the copies pass this filter. The tree's own tray level stays 5, and its media
// collection, which the source doesn't name, becomes unspecified but isn't removed, since it holds
// a tray level that the import may not touch.
TEST_F(SettingsImport, TouchesOnlyWhatTheFilterAdmits) {
    constexpr tagFeatureEnum kTrayLevel =
        FeatureNamed("tray-level");  // which the document's block of settings doesn't keep
    source.SetIntegerValue(Path(kCopies), 3);
    source.SetIntegerValue(Path(kTrayLevel), 1);
    tree.SetIntegerValue(Path(kTrayLevel), 5);
    tree.SetIntegerValue(Path(kMediaCollection, kTrayLevel), 6);
    Import(kReplace, FPE_DEVMODE_FEATURES);
    EXPECT_EQ(Text(), "{copies=3 media-col=({tray-level=6}) tray-level=5}");

    // A collection that is new begins with its defaults, for the members that the filter refuses.
    Settings empty = MakeTree();
    auto media = std::make_unique<ListOfAttributes>();
    media->AddAttribute(Attribute(FeatureId(kTrayLevel), IntegerValue(9)));
    media->AddAttribute(Attribute(FeatureId(kMediaWeight), IntegerValue(90)));
    defaults.values[Path(kMediaCollection)] = std::move(media);
    // Naming one member creates the collection in the empty tree. The weight of 90 is admitted but
    // not named, so it becomes unspecified, while the refused tray level of 9 stays specified as
    // the default has it.
    source.SetIntegerValue(Path(kMediaCollection, kCopies), 1);
    SettingsImporter(MakeFilter(FPE_DEVMODE_FEATURES), empty).ImportSettings(source, kReplace);
    EXPECT_EQ(ToText(empty.GetListOfAttributes()),
              "{copies=3 media-col={copies=1 media-weight-metric=(90) tray-level=9}}");
}

// Feeds the import values and lists of the wrong kind or in the wrong place. Each must be passed
// over without disturbing the tree or the settings that follow it.
TEST_F(SettingsImport, TakesNothingThatASettingCannotHold) {
    tree.SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
    tree.SetOptionValues(Path(kFinishings), {kStaple});
    auto const filter = MakeFilter();
    // Laid over, so that Finish() clears nothing. The weight of 80 can therefore only disappear if
    // one of the wrong values gets through.
    SingleSettingsImportState import(tree, *filter, kLayOver);
    // Makes a new value for each call, since a unique_ptr can be handed over only once.
    auto const number = [] { return std::make_unique<IntegerValue>(1); };
    import.ImportNewAttribute(Id(kMediaCollection), number());
    import.ImportNewAttribute(Id(kInserts), number());
    import.ImportNewAttribute(Id(Item{0}), number());
    import.ImportNewAttribute(Attribute::IdHandle(new ValueId(kStaple)), number());
    // An OpenList() that returns false has opened nothing, so no CloseList() may follow for it.
    // The four refusals are a feature that can't be opened this way, a scalar opened as a
    // collection, a collection opened as a list, and a list item outside a list.
    EXPECT_FALSE(import.OpenList(Id(kJobFeature), AVTE_LISTOFATTRIBUTES, true));
    EXPECT_FALSE(import.OpenList(Id(kCopies), AVTE_LISTOFATTRIBUTES, true));
    EXPECT_FALSE(import.OpenList(Id(kMediaCollection), AVTE_LISTOFVALUES, true));
    EXPECT_FALSE(import.OpenList(Id(Item{0}), AVTE_LISTOFATTRIBUTES, true));
    // The calls below depend on this list being open. Of them only the option for item 0 fits, so
    // the finishings end as [7]; the copies, the number for item 1 and the collection are dropped.
    ASSERT_TRUE(import.OpenList(Id(kFinishings), AVTE_LISTOFVALUES, true));
    EXPECT_FALSE(import.OpenList(Id(Item{0}), AVTE_LISTOFATTRIBUTES, true));
    import.ImportNewAttribute(Id(kCopies), number());
    import.ImportNewAttribute(Id(Item{0}), std::make_unique<OptionValue>(ValueId(kPunch)));
    import.ImportNewAttribute(Id(Item{1}), number());
    import.CloseList();
    import.Finish();
    EXPECT_EQ(Text(), "{finishings=[7] media-col={media-weight-metric=80}}");
}

// When the data repeats a setting, the later scalar wins, a list doesn't grow by the repeated
// items, and a collection keeps the members from both of its appearances.
TEST_F(SettingsImport, TakesASettingThatComesTwice) {
    auto const filter = MakeFilter();
    SingleSettingsImportState import(tree, *filter, kReplace);
    for (int const number : {1, 2}) {
        import.ImportNewAttribute(Id(kCopies), std::make_unique<IntegerValue>(number));
        ASSERT_TRUE(import.OpenList(Id(kInserts), AVTE_LISTOFVALUES, true));
        ASSERT_TRUE(import.OpenList(Id(Item{0}), AVTE_LISTOFATTRIBUTES, true));
        // The pages come as 1 and 2 in the first round and as 2 and 3 in the second, all for item
        // 0, so one insert sheet remains, with page 3 and weight 3.
        for (int const page : {number, number + 1}) {
            import.ImportNewAttribute(Id(kAfterPage), std::make_unique<IntegerValue>(page));
            ASSERT_TRUE(import.OpenList(Id(kMediaCollection), AVTE_LISTOFATTRIBUTES, true));
            import.ImportNewAttribute(Id(kMediaWeight), std::make_unique<IntegerValue>(page));
            import.CloseList();
        }
        import.CloseList();
        import.CloseList();
        // The first round gives the weight and the second the copies. Both must survive although
        // kReplace clears what is not named, because each was named at some point before Finish().
        ASSERT_TRUE(import.OpenList(Id(kMediaCollection), AVTE_LISTOFATTRIBUTES, true));
        import.ImportNewAttribute(Id(number == 1 ? kMediaWeight : kCopies),
                                  std::make_unique<IntegerValue>(8));
        import.CloseList();
    }
    import.Finish();
    EXPECT_EQ(Text(),
              "{copies=2 insert-sheet=[{insert-after-page-number=3 media-col={media-weight-metric=3}}] "
              "media-col={copies=8 media-weight-metric=8}}");
}

// Nests media sizes and media collections in each other until OpenList() refuses. The exact limit
// is left open, between 11 and 99 levels.
TEST_F(SettingsImport, GoesDownOnlySoFar) {
    auto const filter = MakeFilter();
    SingleSettingsImportState import(tree, *filter, kReplace);
    int depth = 0;
    // The bound of 1000 ends the loop even if nothing is ever refused. Depth counts only the
    // successful calls, so the loop below closes exactly as many lists as were opened.
    while (depth < 1000 &&
           import.OpenList(Id(depth % 2 ? kMediaSize : kMediaCollection), AVTE_LISTOFATTRIBUTES, true))
        ++depth;
    EXPECT_GT(depth, 10);
    EXPECT_LT(depth, 100);
    while (depth-- > 0) import.CloseList();
    import.Finish();
}

// Settings are cleared only by Finish(), and a list is replaced only when it is closed. An import
// that is dropped before that leaves the job name specified and the finishings at [3], though the
// copies that it took remain.
TEST_F(SettingsImport, ThatIsCutShortClearsNothing) {
    tree.SetIntegerValue(Path(kCopies), 2);
    tree.SetStringValue(Path(kJobName), "report");
    tree.SetOptionValues(Path(kFinishings), {kStaple});
    Notify();
    {
        // Declared before the import, which refers to it, so that it is destroyed after it.
        auto const filter = MakeFilter();
        SingleSettingsImportState import(tree, *filter, kReplace);
        import.ImportNewAttribute(Id(kCopies), std::make_unique<IntegerValue>(3));
        import.OpenList(Id(kFinishings), AVTE_LISTOFVALUES, true);
    }
    EXPECT_EQ(Text(), "{copies=3 finishings=[3] job-name=report}");
    EXPECT_EQ(Notify(), Told{});
    // A later change must be reported as usual, which shows that the abandoned import doesn't go
    // on holding reports back.
    tree.SetIntegerValue(Path(kCopies), 4);
    EXPECT_EQ(Notify(), Told{"[copies]"});
}

// An offset of 60 minutes turns 09:30Z into 10:30+01:00, the same moment written for another zone.
// It applies to times inside list items as well as to those at the top.
TEST_F(SettingsImport, GivesTimesTheZoneThatTheDataNames) {
    constexpr tagFeatureEnum kHoldUntil = FeatureNamed("job-hold-until-time"),
                             kTimeZoneOffset = FeatureNamed("time-zone-offset");
    UtcTime time;
    ASSERT_TRUE(time.SetWithIso8601String("2016-07-28T09:30:00Z"));
    source.SetDateTimeValue(Path(kHoldUntil), time);
    source.SetDateTimeValue(Path(kInserts, Item{0}, kHoldUntil), time);
    Import();
    EXPECT_EQ(Text(),
              "{insert-sheet=[{job-hold-until-time=2016-07-28T09:30:00Z}] "
              "job-hold-until-time=2016-07-28T09:30:00Z}");
    source.SetIntegerValue(Path(kTimeZoneOffset), 60);
    Import();
    EXPECT_EQ(Text(),
              "{insert-sheet=[{job-hold-until-time=2016-07-28T10:30:00+01:00}] "
              "job-hold-until-time=2016-07-28T10:30:00+01:00 time-zone-offset=60}");

    TransactionManager transactions(tree, events, 1);
    transactions.RecordTransactions();
    // Lists of collections are reported by an import even when nothing differs, so their items go
    // first. What remains to be judged is the time at the top.
    source.DeleteAllListItems(Path(kInserts));
    tree.DeleteAllListItems(Path(kInserts));
    // Both rounds import the same settings, and only the first changes the copies. If rewriting
    // the time counted as a change, the undo would take back the second round alone and leave the
    // copies specified.
    for (int const copies : {2, 2}) {
        // Lives for one round of the loop, so each import has a transaction of its own, which has
        // ended before the undo.
        TransactionRef const transaction(transactions, false);
        source.SetIntegerValue(Path(kCopies), copies);
        Import();
    }
    transactions.UndoLastTransaction();
    EXPECT_FALSE(tree.IsSpecified(Path(kCopies))) << "the same times once more are no change";

    // Giving the time its zone must not make it count again when the source has it as unspecified.
    source.SetIsSpecified(Path(kHoldUntil), false);
    Import();
    EXPECT_FALSE(tree.IsSpecified(Path(kHoldUntil)));
}

// The tree stores the value under media-col-context, but the reports name media-col, so those who
// listen for the collection hear of its companion too. With a filter that excludes contexts
// nothing is taken at all.
TEST_F(SettingsImport, ReportsContextCompanionsAsTheirParent) {
    source.SetIntegerValue(Path(kContextOfMedia, kCopies), 1);
    Notify();
    Import();
    EXPECT_EQ(Notify(), Told{"[media-col media-col/copies specified:media-col]"});
    EXPECT_EQ(Text(), "{media-col-context={copies=1}}");
    source.SetIsSpecified(Path(kContextOfMedia), false);
    Import();
    EXPECT_EQ(Notify(), Told{"[media-col media-col/copies]"});
    Settings other = MakeTree();
    SettingsImporter(MakeFilter(FPE_ALL_FEATURES, IOECONTEXT_EXCLUSIVE), other)
        .ImportSettings(source, kReplace);
    EXPECT_EQ(ToText(other.GetListOfAttributes()), "{}");
}

// One undo must take back all that an import did, including list items and cleared collections,
// whatever its options.
TEST_F(SettingsImport, IsUndoneAsAWhole) {
    TransactionManager transactions(tree, events, 1);
    tree.SetIntegerValue(Path(kCopies), 2);
    tree.SetOptionValues(Path(kFinishings), {kStaple});
    tree.SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
    std::string const before = Text();
    // Recording starts only after the settings above are written, so the undo leads back to them
    // and not beyond.
    transactions.RecordTransactions();
    source.SetStringValue(Path(kJobName), "letter");
    source.SetOptionValues(Path(kFinishings), {kPunch, kTrim});
    source.SetIntegerValue(Path(kInserts, kAfterPage), 3);
    for (ImportOptions const& options : {kReplace, kAdd, kMerge, kLayOver}) {
        {
            TransactionRef const transaction(transactions, false);
            Import(options);
        }
        // Without this check an import that did nothing would pass, since there would be nothing
        // to undo. After each undo the next options start from the same tree.
        EXPECT_NE(Text(), before);
        transactions.UndoLastTransaction();
        EXPECT_EQ(Text(), before);
    }
}

// With a notification manager attached, the reports follow what the capabilities support. The
// imported copies are supported nowhere and stay out, while the sides and the two supported
// members of the media collection are reported although nobody set them. The job name and the
// finishings, which have stopped counting, are reported too.
TEST_F(SettingsImport, LeavesItToTheCapabilitiesWhichSettingsCount) {
    // Gives the same tree for whichever defaults are asked for. It keeps a reference, so that tree
    // must outlive it.
    struct NoDefaults final : IDefaultSettings {
        explicit NoDefaults(Settings& settings) : settings(settings) {}
        DefaultSettingsEnum GetActiveDefaultSettings() const override { return DEFAULT_SETTINGS_STANDARD; }
        Settings& GetSettings(DefaultSettingsEnum) override { return settings; }
        Settings& settings;
    } noDefaults(source);
    SupportedMembers capabilities;
    capabilities.members = {{Path(), {kSides}}, {Path(kMediaCollection), {kMediaWeight, kMediaSize}}};
    SupportedFeatureNotificationManager manager(tree, noDefaults, capabilities, changes, policies);
    manager.AttachToSettings(SETTINGS_CURRENT);
    tree.SetStringValue(Path(kJobName), "report");
    tree.SetOptionValues(Path(kFinishings), {kStaple});
    source.SetOptionValues(Path(kFinishings), {kPunch});
    source.SetIsSpecified(Path(kFinishings), false);
    source.SetIntegerValue(Path(kCopies), 3);
    source.SetIntegerValue(Path(kMediaCollection, kCopies), 3);
    Notify();
    Notify();
    Import();
    EXPECT_EQ(Notify(), Told{"[finishings job-name media-col/media-size media-col/media-weight-metric sides "
                             "specified:media-col]"});
    // The manager's additions must come once and not be repeated by the next call.
    EXPECT_EQ(Notify(), Told{});
}

namespace {

// Writes down which features the lists have gained and lost.
class FeatureListNotifier final : public IListOfFeaturesNotifier {
public:
    // Notes the difference and also enters the capability among the changes, under
    // FEAT_CHANGE_SUPPORTED_CHANGED, as a real listener may do while they are being collected.
    void CollectListOfFeaturesChanges(SettingIdWithContext const& capability, FeatureIdSet const& added,
                                      FeatureIdSet const& removed, Changes& changed, bool) override {
        told.push_back('+' + ToText(added) + " -" + ToText(removed));
        changed[FEAT_CHANGE_SUPPORTED_CHANGED].InsertSetting(capability);
    }
    void ReportListOfFeaturesChanges(SettingIdWithContext const&, FeatureIdSet const&, FeatureIdSet const&,
                                     bool) override {}
    Told told;
};

}  // namespace

// The media collection goes from weight and copies to weight and sides, so it reports "+[sides]
// -[copies]". The list for the media size isn't in the incoming tree and loses its only feature.
TEST_F(SettingsImport, TellsWhichFeaturesCollectionsHaveGainedAndLost) {
    FeatureListNotifier notifier;
    CapabilityIdWithContext const members(Path(kMediaCollection), CAPTYPE_SUPPORTED_FEATURES),
        others(Path(kMediaSize), CAPTYPE_SUPPORTED_FEATURES);
    // The second round runs without a listener, when the lists must still be brought up to date.
    // The cast gives both elements one pointer type, without which the braced list couldn't be
    // deduced.
    for (auto* const told : {&notifier, static_cast<FeatureListNotifier*>(nullptr)}) {
        SettingsContext const context(SETTINGS_CAPABILITIES,
                                      {.changes = changes, .policies = policies, .listsOfFeatures = told},
                                      IOECONTEXT_INCLUSIVE);
        Settings capabilities(context), incoming(context);
        capabilities.SetFeatureIds(members, std::vector<FeatureId>{kMediaWeight, kCopies});
        capabilities.SetFeatureIds(others, std::vector<FeatureId>{kCopies});
        incoming.SetFeatureIds(members, std::vector<FeatureId>{kMediaWeight, kSides});

        // Fetches the list anew each time. As it is asked once before the import, an answer kept
        // from then would show up in the checks after it.
        auto const supports = [&](FeatureId const& feature) {
            ListOfFeaturesSettingsReference list(capabilities, members);
            capabilities.GetListOfFeaturesSettingsReference(members, list);
            return list.IsFeatureIdInList(feature);
        };
        EXPECT_TRUE(supports(kCopies));
        SettingsImporter(MakeFilter(FPE_DEVCAP_FEATURES), capabilities).ImportSettings(incoming, kReplace);
        EXPECT_TRUE(supports(kSides));
        EXPECT_FALSE(supports(kCopies));
    }
    EXPECT_EQ(notifier.told, (Told{"+[] -[copies]", "+[sides] -[copies]"}))
        << "first those of the media size";
}

}  // namespace drv
