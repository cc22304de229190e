/*
 * Exercises a tree of print settings: typed reads and writes, the making of nested lists,
 * defaults, change reports, comparison, copying and the naming of settings. Most tests write
 * through a path, then compare the tree's text with an expected one. In that text braces enclose a
 * collection, square brackets a list of values, and round brackets something that is held but
 * unspecified. Notify() hands over the reports gathered so far, so a test calls it once after its
 * setup to leave the setup out of the result. The fixture is built anew for each test, but cases
 * within one test often share a tree and depend on their order.
 */
#include <gtest/gtest.h>

#include <functional>

#include "base/exception.h"
#include "datamodel/attributes/nestedattributeid.h"
#include "datamodel/attributes/newfeature.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/datamodeldll/capabilities/parentlists.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/settingstree.h"

namespace drv {

// Takes each kind of value through the same states: absent, specified, unspecified with its value
// kept, and finally offered a value of a foreign kind.
TEST_F(SettingsTree, KeepsValuesOfEveryKind) {
    int count = 0;
    // The setter and getter are member pointers whose parameters must match the values in number
    // and order. A range passes two values and a resolution three.
    auto const expectKept = [&](AttributeValueEnum syntax, auto set, auto get, auto const&... values) {
        // The counter gives each call a name of its own. With a repeated name the first read would
        // find the previous call's setting instead of kReadNotFound.
        std::string const name = "setting-" + std::to_string(++count);
        FeatureIdWithContext const path(
            FeatureId::CreateNewFeature({.name = name.c_str(), .syntax = syntax}));
        // One default-constructed variable for each expected value; std::apply spreads them out as
        // the getter's output arguments.
        std::tuple<std::decay_t<decltype(values)>...> read;
        auto const readAgain = [&] {
            return std::apply([&](auto&... value) { return (tree.*get)(path, value...); }, read);
        };
        EXPECT_EQ(readAgain(), kReadNotFound) << name;
        (tree.*set)(path, values...);
        EXPECT_EQ(readAgain(), kReadSpecified) << name;
        EXPECT_EQ(read, std::tuple(values...)) << name;
        tree.SetIsSpecified(path, false);
        // Emptied so that the next comparison sees what the getter writes now, not what was left
        // by the read before.
        read = {};
        EXPECT_EQ(readAgain(), kReadUnspecified) << name;
        EXPECT_EQ(read, std::tuple(values...)) << name << " keeps what it holds";
        // None of the calls below uses this kind, so the value must be ignored: it neither
        // replaces the one held nor makes the setting specified again.
        tree.SetValue(path, std::make_unique<PageSizeValue>());
        EXPECT_EQ(readAgain(), kReadUnspecified) << name << " takes no value of another kind";
    };
    Dimension const small(1, kInch), large(2, kInch);
    UtcTime time;
    // An assertion rather than an expectation, because without a parsed time the date case below
    // would compare nothing of use.
    ASSERT_TRUE(time.SetWithIso8601String("2016-07-28T09:30:00+02:00"));
    expectKept(AVTE_INTEGER, &Settings::SetIntegerValue, &Settings::GetIntegerValue, -7);
    expectKept(AVTE_DIMENSION, &Settings::SetDimensionValue, &Settings::GetDimensionValue, small);
    expectKept(AVTE_STRING, &Settings::SetStringValue, &Settings::GetStringValue, CKString("report"));
    expectKept(AVTE_BOOLEAN, &Settings::SetBooleanValue, &Settings::GetBooleanValue, true);
    expectKept(AVTE_RANGEOFINTEGER, &Settings::SetRangeOfIntegerValue, &Settings::GetRangeOfIntegerValue, 2,
               9);
    expectKept(AVTE_RANGEOFDIMENSION, &Settings::SetRangeOfDimensionValue,
               &Settings::GetRangeOfDimensionValue, small, large);
    expectKept(AVTE_RESOLUTION, &Settings::SetResolutionValue, &Settings::GetResolutionValue, 600, 300,
               UNITS_DPCM);
    expectKept(AVTE_BYTES, &Settings::SetBytesValue, &Settings::GetBytesValue, ByteBuffer("\1\2", 2));
    expectKept(AVTE_DATETIME, &Settings::SetDateTimeValue, &Settings::GetDateTimeValue, time);
}

TEST_F(SettingsTree, KeepsOptionsOfTheSettingOnly) {
    ValueId value;
    // With false as the last argument the option is stored but the setting stays unspecified. The
    // read then returns kReadUnspecified and still fills in the value.
    tree.SetOptionValue(Path(kSides), kTwoSided, false);
    EXPECT_EQ(tree.GetOptionValue(Path(kSides), value), kReadUnspecified);
    EXPECT_EQ(value, ValueId(kTwoSided));
    // An option that finishings uses, and a number far from the named ones. Neither may replace
    // the option held or make the setting specified, as the round brackets in the next text show.
    for (tagValueEnum const other : {kStaple, tagValueEnum{999999}}) tree.SetOptionValue(Path(kSides), other);
    EXPECT_EQ(Text(), "{sides=(two-sided-long-edge)}");
    tree.SetOptionValue(Path(kSides), kTwoSided);
    EXPECT_EQ(Text(), "{sides=two-sided-long-edge}");
    // kUnspecified is not stored like other options: it takes away the specified state. The option
    // held before comes back when the setting is specified again, as the test of defaults below
    // shows.
    tree.SetOptionValue(Path(kSides), kUnspecified);
    EXPECT_EQ(tree.GetOptionValue(Path(kSides), value), kReadUnspecified);
    // An OptionValue can hold a feature as well as a value, so its kind fits and it is stored. The
    // getter has no ValueId to return and must answer as if nothing were there.
    tree.SetValue(Path(kSides), std::make_unique<OptionValue>(FeatureId(kCopies)));
    EXPECT_EQ(tree.GetOptionValue(Path(kSides), value), kReadNotFound) << "a feature is no value";
}

TEST_F(SettingsTree, MakesTheWayToASetting) {
    // No media-col exists yet; the write makes the collection and then the setting in it. Reading,
    // further down, makes nothing.
    tree.SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
    tree.SetIntegerValue(Path(kInserts, kAfterPage), 3);  // of the first insert
    // Items count from zero, so this adds a second insert next to the one that the line above
    // made.
    tree.SetIntegerValue(Path(kInserts, Item{1}, kAfterPage), 5);
    tree.SetIntegerValue(Path(kInserts, Item{1}, kMediaCollection, kMediaWeight), 90);
    EXPECT_EQ(Text(),
              "{insert-sheet=[{insert-after-page-number=3} {insert-after-page-number=5 "
              "media-col={media-weight-metric=90}}] media-col={media-weight-metric=80}}");

    std::int32_t value = 0;
    EXPECT_EQ(tree.GetIntegerValue(Path(kInserts, kAfterPage), value), kReadSpecified);
    EXPECT_EQ(value, 3);
    // There are two inserts, 0 and 1. A read beyond them, or through a feature that holds no list,
    // reports that nothing was found and does not throw.
    EXPECT_EQ(tree.GetIntegerValue(Path(kInserts, Item{2}, kAfterPage), value), kReadNotFound);
    EXPECT_EQ(tree.GetIntegerValue(Path(kCopies, kAfterPage), value), kReadNotFound);
    EXPECT_EQ(tree.GetIntegerValue(Path(kAnyFeature, kAfterPage), value), kReadNotFound);
    tree.SetIntegerValue(Path(kCopies), 1);
    // Copies now holds an integer, which cannot contain other settings, so a write through it
    // throws, where the read above just found nothing.
    EXPECT_THROW(tree.SetIntegerValue(Path(kCopies, kAfterPage), 1), ExceptionFeatureNotFound);
    // Throws although the insert has no copies yet. The text that follows shows that the failed
    // write leaves no half-made way behind: the first insert still has its page number alone.
    EXPECT_THROW(tree.SetIntegerValue(Path(kInserts, kCopies, kAfterPage), 1), ExceptionFeatureNotFound);
    EXPECT_EQ(Text(),
              "{copies=1 insert-sheet=[{insert-after-page-number=3} {insert-after-page-number=5 "
              "media-col={media-weight-metric=90}}] media-col={media-weight-metric=80}}");
}

TEST_F(SettingsTree, TakesAnItemThatIsNotNamedForTheFirstOne) {
    tree.SetRangeOfIntegerValue(Path(kPages), 2, 4);
    tree.SetRangeOfIntegerValue(Path(kPages, Item{1}), 6, 6);
    // Replaces item 0 and does not append: 2x4 becomes 1x4, 6x6 stays, and the count remains two.
    tree.SetRangeOfIntegerValue(Path(kPages), 1, 4);
    EXPECT_EQ(Text(), "{pages=[1x4 6x6]}");
    std::int32_t lower = 0, upper = 0;
    EXPECT_EQ(tree.GetRangeOfIntegerValue(Path(kPages), lower, upper), kReadSpecified);
    EXPECT_EQ(lower, 1);
    EXPECT_EQ(tree.GetNumberOfListItems(Path(kPages)), 2u);
}

TEST_F(SettingsTree, KnowsThatSettingsOfAnUnspecifiedListAreUnspecified) {
    std::int32_t value = 0;
    tree.SetIntegerValue(Path(kInserts, Item{0}, kAfterPage), 3);
    // A setting counts as specified when it and the lists around it are. Each level is switched
    // off and on in turn; the setting's own state is not touched, so it counts again without being
    // set anew.
    for (auto const& list : {Path(kInserts), Path(kInserts, Item{0})}) {
        tree.SetIsSpecified(list, false);
        EXPECT_EQ(tree.GetIntegerValue(Path(kInserts, Item{0}, kAfterPage), value), kReadUnspecified);
        EXPECT_FALSE(tree.IsSpecified(Path(kInserts, Item{0}, kAfterPage)));
        tree.SetIsSpecified(list, true);
        EXPECT_TRUE(tree.IsSpecified(Path(kInserts, Item{0}, kAfterPage)));
    }
    // The empty path means the root. Were it possible to unspecify it, each setting in the tree
    // would become unspecified with it.
    tree.SetIsSpecified(Path(), false);
    EXPECT_TRUE(tree.IsSpecified(Path(kInserts, Item{0}, kAfterPage)))
        << "the tree itself is always specified";
}

TEST_F(SettingsTree, StartsNewSettingsWithTheirDefaults) {
    auto insert = std::make_unique<ListOfAttributes>();
    insert->AddAttribute(Attribute(FeatureId(kCopies), IntegerValue(2)));
    // The default insert is unspecified, yet the write below must give a specified one, because a
    // setting in it is set. Its copies=2 is still taken over.
    insert->SetIsSpecified(false);  // by default there is none
    // The default is stored under item 0, while the write below names no item. Both must lead to
    // the same default.
    defaults.values[Path(kInserts, Item{0})] = std::move(insert);
    defaults.values[Path(kSides)] = std::make_unique<OptionValue>(ValueId(kTwoSided));
    // The kind does not fit job-name, so this default is passed over and the new setting begins as
    // empty text.
    defaults.values[Path(kJobName)] = std::make_unique<IntegerValue>(4);  // which is no text

    tree.SetIntegerValue(Path(kInserts, kAfterPage), 3);
    // Changing the state of an absent setting makes it first. It takes its default value,
    // two-sided, and then the state asked for.
    tree.SetIsSpecified(Path(kSides), false);
    tree.SetIsSpecified(Path(kJobName), true);
    EXPECT_EQ(Text(),
              "{insert-sheet=[{copies=2 insert-after-page-number=3}] job-name= sides=(two-sided-long-edge)}");

    // Unspecifying through an option must keep the earlier option, since the next line brings it
    // back without naming it.
    tree.SetOptionValue(Path(kSides), kUnspecified);
    tree.SetIsSpecified(Path(kSides), true);
    EXPECT_EQ(Text(),
              "{insert-sheet=[{copies=2 insert-after-page-number=3}] job-name= sides=two-sided-long-edge}");
}

TEST_F(SettingsTree, ChangesWhatANewListItemBeginsWith) {
    // One default insert for each case below, all alike with copies=2 and pages 1x1 and 2x2.
    // Whatever differs in the text afterwards is therefore the work of the change.
    for (std::uint32_t item = 0; item < 7; ++item) {
        auto insert = std::make_unique<ListOfAttributes>();
        insert->AddAttribute(Attribute(FeatureId(kCopies), IntegerValue(2)));
        ListOfValues pages;
        for (std::int32_t page : {1, 2}) pages.AddAttributeValue(RangeOfIntegerValue(page, page));
        insert->AddAttribute(Attribute(FeatureId(kPages), pages));
        defaults.values[Path(kInserts, Item{item})] = std::move(insert);
    }
    // Names an insert, or with further parts a setting in it. The cases use item numbers in
    // ascending order, so each one makes the next insert of the list.
    auto const path = [](std::uint32_t item, auto... parts) { return Path(kInserts, Item{item}, parts...); };
    struct Case {
        std::function<void()> change;
        char const* insert;
    };
    std::uint32_t item = 0;
    // Each change is the first touch of its insert, so the defaults must be in place before the
    // change is applied. Adding 2x2 and 5x5 to 1x1 and 2x2 gives three ranges, since the one
    // already there is not added twice. The last case copies from insert 0 and gets copies=3
    // because the first case has run before.
    for (auto const& c : {
             Case{[&] { tree.SetIntegerValue(path(0, kCopies), 3); }, "{copies=3 pages=[1x1 2x2]}"},
             Case{[&] { tree.SetIsSpecified(path(1, kCopies), false); }, "{copies=(2) pages=[1x1 2x2]}"},
             Case{[&] { tree.SetIsSpecified(path(2, kCopies), true); }, "{copies=2 pages=[1x1 2x2]}"},
             Case{[&] { tree.SetRangeOfIntegerValues(path(3, kPages), {{5, 5}}); }, "{copies=2 pages=[5x5]}"},
             Case{[&] { tree.AddRangeOfIntegerValues(path(4, kPages), {{2, 2}, {5, 5}}); },
                  "{copies=2 pages=[1x1 2x2 5x5]}"},
             Case{[&] { tree.SetRangeOfIntegerValue(path(5, kPages, Item{1}), 5, 5); },
                  "{copies=2 pages=[1x1 5x5]}"},
             Case{[&] { tree.CopySetting(path(0, kCopies), path(6, kCopies)); },
                  "{copies=3 pages=[1x1 2x2]}"},
         }) {
        c.change();
        EXPECT_EQ(ToText(*tree.CloneAttributeValue(path(item))), c.insert) << "insert " << item;
        ++item;
    }
}

TEST_F(SettingsTree, ThatMayNotCreateSettingsChangesThoseThatItHas) {
    // A tree with this context makes no settings of its own accord. Both setting a value and
    // changing the specified state would need to make one here, so both throw.
    Settings fixed(SettingsContext(SETTINGS_TEMP, {.changes = changes, .policies = policies},
                                   IOECONTEXT_INCLUSIVE, DEFAULT_SETTINGS_ACTIVE, false));
    EXPECT_THROW(fixed.SetIntegerValue(Path(kCopies), 2), ExceptionFeatureNotFound);
    EXPECT_THROW(fixed.SetIsSpecified(Path(kCopies), true), ExceptionFeatureNotFound);
    // Puts the setting straight into the underlying list, past the check on creation. From then on
    // it exists and can be changed as usual.
    fixed.GetListOfAttributes().AddAttribute(Attribute(FeatureId(kCopies), IntegerValue(1)));
    fixed.SetIntegerValue(Path(kCopies), 2);
    EXPECT_EQ(ToText(fixed.GetListOfAttributes()), "{copies=2}");
}

TEST_F(SettingsTree, ReportsWhatHasChanged) {
    struct Case {
        std::function<void()> change;
        // The reports expected from this change alone. An empty list means that nothing may be
        // told.
        Told told;
    };
    int number = 0;
    // Drops whatever has gathered before the first case, which would otherwise appear in its
    // result.
    Notify();
    // The cases build on each other and must keep their order. Entries with the prefix
    // "specified:" name lists and collections that have newly become so: the first insert reports
    // its list and item this way, the second its item alone, because the list was already
    // specified. While insert 1 is unspecified, a new media-col in it gets no such entry; it comes
    // when the insert is specified again.
    for (auto const& c : {
             Case{[&] { tree.SetIntegerValue(Path(kCopies), 2); }, {"[copies]"}},
             Case{[&] { tree.SetIntegerValue(Path(kCopies), 2); }, {}},
             Case{[&] { tree.SetIsSpecified(Path(kCopies), true); }, {}},
             Case{[&] { tree.SetIsSpecified(Path(kCopies), false); }, {"[copies]"}},
             // The setting, and the lists that were made for it.
             Case{[&] { tree.SetIntegerValue(Path(kInserts, kAfterPage), 3); },
                  {"[insert-sheet insert-sheet/#0 insert-sheet/#0/insert-after-page-number "
                   "specified:insert-sheet specified:insert-sheet/#0]"}},
             Case{[&] { tree.SetIntegerValue(Path(kInserts, Item{1}, kAfterPage), 3); },
                  {"[insert-sheet insert-sheet/#1 insert-sheet/#1/insert-after-page-number "
                   "specified:insert-sheet/#1]"}},
             Case{[&] { tree.SetIntegerValue(Path(kInserts, Item{1}, kAfterPage), 4); },
                  {"[insert-sheet/#1/insert-after-page-number]"}},
             // All that stands in a list.
             Case{[&] { tree.SetIsSpecified(Path(kInserts, Item{1}), false); },
                  {"[insert-sheet/#1 insert-sheet/#1/insert-after-page-number]"}},
             Case{[&] { tree.SetIntegerValue(Path(kInserts, Item{1}, kMediaCollection, kMediaWeight), 3); },
                  {"[insert-sheet/#1/media-col insert-sheet/#1/media-col/media-weight-metric]"}},
             Case{[&] { tree.SetIsSpecified(Path(kInserts, Item{1}), true); },
                  {"[insert-sheet/#1 insert-sheet/#1/insert-after-page-number insert-sheet/#1/media-col "
                   "insert-sheet/#1/media-col/media-weight-metric specified:insert-sheet/#1 "
                   "specified:insert-sheet/#1/media-col]"}},
             // A list of plain values has changed, too, when one of them has.
             Case{[&] { tree.SetRangeOfIntegerValue(Path(kPages), 2, 4); },
                  {"[pages pages/#0 specified:pages]"}},
             Case{[&] { tree.SetRangeOfIntegerValue(Path(kPages), 2, 5); }, {"[pages pages/#0]"}},
         }) {
        // Notify() is called after every change, so each comparison covers one case and hands a
        // clean slate to the next.
        c.change();
        EXPECT_EQ(Notify(), c.told) << "change " << number;
        ++number;
    }
}

// Whatever an observer that hears at once throws, all is done and told as without it.
TEST_F(SettingsTree, IsCompleteAndToldToAllThoughAnObserverFails) {
    // Runs each change on two copies of the same tree, one without and one with observers that
    // throw, and compares the text and the reports of both runs.
    for (std::uint32_t item = 0; item < 3; ++item)
        tree.SetIntegerValue(Path(kInserts, Item{item}, kAfterPage), static_cast<std::int32_t>(item));
    tree.SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
    Settings other = MakeTree(SETTINGS_TEMP);
    // The other tree holds different settings at the same places, so copying or assigning from it
    // really changes something.
    other.SetIntegerValue(Path(kInserts, Item{0}, kCopies), 2);
    other.SetIntegerValue(Path(kMediaCollection, kCopies), 2);

    using Change = std::function<void(Settings&)>;
    int number = 0;
    // The parameter hides the fixture's tree, so a change acts on the copy handed to it and the
    // original stays as the start for the next run.
    for (auto const& change : {
             Change([](Settings& tree) { tree.SetIntegerValue(Path(kInserts, Item{3}, kAfterPage), 3); }),
             Change([](Settings& tree) { tree.SetIsSpecified(Path(kMediaCollection), false); }),
             Change([](Settings& tree) { tree.DeleteListItem(Path(kInserts, Item{0})); }),
             Change([](Settings& tree) {
                 tree.SwapListItems(Path(kInserts), ListOfValuesItemId(0), ListOfValuesItemId(1));
             }),
             Change([&](Settings& tree) { tree.CopySetting(other, Path(kInserts), Path(kInserts)); }),
             Change([&](Settings& tree) {
                 tree.CopySetting(other, Path(kMediaCollection), Path(kInserts, Item{4}, kMediaCollection));
             }),
             Change([](Settings& tree) {
                 tree.IntersectSettingValues(Path(kInserts, Item{1}), Path(kInserts, Item{0}));
             }),
             Change([&](Settings& tree) { tree = other; }),
         }) {
        SCOPED_TRACE(number++);
        // The setup above has caused reports of its own, which would otherwise count towards the
        // first run and not the second.
        Notify();
        std::pair<std::string, Told> results[2];
        for (bool const fails : {false, true}) {
            Settings changed = tree;
            // Deleting insert 0 moves this one from index 2 to 1, and its waiting report has to
            // move along even if an observer throws in between.
            changed.SetIntegerValue(Path(kInserts, Item{2}, kAfterPage), 7);  // waits, and follows its item
            TestObserver failing;
            failing.answer = [] { Throw<ExceptionUserFailure>("Test"); };
            if (fails) {
                // Listens to every setting and kind of change, and the next line to every event,
                // so that the exception arises whichever way the change is announced.
                changes.RegisterObserver(failing, SETTINGS_CURRENT, Path(kAnyFeature), FEAT_CHANGE_ANY, 0);
                events.RegisterObserver(failing, EventObserverSubject(EVENT_ANY), 0);
                // The exception must still reach the caller; completing the work is no reason to
                // swallow it.
                EXPECT_THROW(change(changed), ExceptionUserFailure);
            } else {
                change(changed);
            }
            // The flag serves as the index: false fills entry 0, true entry 1. The text is taken
            // before Notify() runs, as a braced list is evaluated from left to right.
            results[fails] = {ToText(changed.GetListOfAttributes()), Notify()};
        }
        EXPECT_EQ(results[true], results[false]);
    }
}

TEST_F(SettingsTree, TellsNothingOfItemsThatGoAsTheyAreTold) {
    // Both rounds start from an existing empty list. Without it the first round would also report
    // that the list has become specified.
    tree.SetValue(Path(kInserts), std::make_unique<ListOfValues>());
    Notify();
    TestObserver immediate;
    // Changes the tree from within the report of a change: the insert just made is gone before the
    // setter returns.
    immediate.answer = [&] { tree.DeleteAllListItems(Path(kInserts)); };
    // Watches once the list and once the setting deep inside it. Either way, what remains to be
    // told is the list, since paths under item 0 lead nowhere by then.
    for (auto const& watched : {Path(kInserts), Path(kInserts, Item{0}, kAfterPage)}) {
        changes.RegisterObserver(immediate, SETTINGS_CURRENT, watched, FEAT_CHANGE_VALUE_CHANGED, 0);
        tree.SetIntegerValue(Path(kInserts, kAfterPage), 3);
        EXPECT_EQ(Text(), "{insert-sheet=[]}");
        EXPECT_EQ(Notify(), Told{"[insert-sheet]"});
        // Taken off again so that the second round is triggered by its own path and not by the one
        // before.
        changes.UnregisterObserver(immediate, SETTINGS_CURRENT, watched, FEAT_CHANGE_VALUE_CHANGED, 0);
    }
}

TEST_F(SettingsTree, TellsNothingTwiceWhenItemsMove) {
    for (std::uint32_t item : {0, 1})
        tree.SetIntegerValue(Path(kInserts, Item{item}, kMediaCollection, kMediaWeight), 80);
    tree.SetIsSpecified(Path(kInserts, Item{1}), false);
    Notify();
    tree.SetIsSpecified(Path(kInserts, Item{1}), true);
    // Shows that the insert and its contents were told here, under index 1, and clears those
    // reports for the check below.
    EXPECT_NE(Notify(), Told{});
    // Insert 1 becomes insert 0. Its contents were already reported and have not changed, so the
    // list is the one thing to tell; entries under the new index would be repeats.
    tree.DeleteListItem(Path(kInserts, Item{0}));
    EXPECT_EQ(Notify(), Told{"[insert-sheet]"});
}

TEST_F(SettingsTree, RepeatsAReportThatStillWaitsAfterADeferral) {
    Notify();
    {
        // Lives until the end of the block. Within it Notify() gets nothing, though copies has
        // been set.
        DeferSettingsNotifications const deferral(tree);
        tree.SetIntegerValue(Path(kCopies), 2);
        tree.SetIntegerValue(Path(kCopies), 2);
        EXPECT_EQ(Notify(), Told{});
    }
    // Copies already holds 2, so this write alters no value. The waiting change must still come
    // out, and in one report together with the entry for the deferral.
    tree.SetIntegerValue(Path(kCopies), 2);
    EXPECT_EQ(Notify(), (Told{"[copies kdrv-settings-send-deferred-notifications]"}));
}

TEST_F(SettingsTree, ComparesWhatIsSpecified) {
    auto const put = [&](std::uint32_t item, std::int32_t page, std::int32_t copies) {
        tree.SetIntegerValue(Path(kInserts, Item{item}, kAfterPage), page);
        tree.SetIntegerValue(Path(kInserts, Item{item}, kCopies), copies);
    };
    // The two inserts share the page number 3 and differ in copies, 1 against 2. Leaving copies
    // out of the comparison must therefore make them equal.
    put(0, 3, 1);
    put(1, 3, 2);
    Settings::SettingIds const copies{FeatureId(kCopies).Clone()};
    auto const first = Path(kInserts, Item{0}), second = Path(kInserts, Item{1});
    EXPECT_FALSE(tree.AreSettingValuesEqual(first, second));
    EXPECT_TRUE(tree.AreSettingValuesEqual(first, second, copies));
    // Makes sides without specifying it, while job-name does not exist at all. For a comparison
    // the two count as the same.
    tree.SetIsSpecified(Path(kSides), false);
    EXPECT_TRUE(tree.AreSettingValuesEqual(Path(kSides), Path(kJobName))) << "unspecified and absent";
    EXPECT_FALSE(tree.AreSettingValuesEqual(Path(kSides), first));
    // An integer against a whole collection: both are specified, but their kinds differ.
    EXPECT_FALSE(tree.AreSettingValuesEqual(Path(kInserts, Item{0}, kCopies), first));
}

TEST_F(SettingsTree, CollectsSettingsAndValues) {
    for (std::uint32_t item = 0; item < 2; ++item)
        tree.SetIntegerValue(Path(kInserts, Item{item}, kMediaCollection, kMediaWeight), 90 - 10 * item);
    tree.SetRangeOfIntegerValues(Path(kPages), {{2, 4}, {6, 6}});

    SetOfSettingIds settings;
    tree.CollectSettingIds(Path(kInserts), *tree.FindListValue(Path(kInserts)), settings);
    // Each of the two inserts gives three ids: the item, its media-col and the weight in it. The
    // list that was passed in is not counted.
    EXPECT_EQ(settings.GetSize(), 6u);
    EXPECT_TRUE(settings.Contains(Path(kInserts, Item{1}, kMediaCollection, kMediaWeight)));
    auto const items = tree.GetListItemSettingIds(Path(kInserts));
    // Must hold before items[1] is read; otherwise the access would run past the end.
    ASSERT_EQ(items.size(), 2u);
    EXPECT_EQ(*items[1], Path(kInserts, Item{1}));
    EXPECT_TRUE(tree.GetListItemSettingIds(Path(kSides)).empty());

    struct Case {
        FeatureIdWithContext path;
        char const* values;
    };
    // Without an item number a path through inserts gathers from all of them, and the values come
    // out in ascending order: 90 and 80 are read, "80 90 " is the result. For pages, a list of
    // plain values, the unnumbered path gives the first range alone.
    for (auto const& c : {Case{Path(kInserts, kMediaCollection, kMediaWeight), "80 90 "},
                          Case{Path(kInserts, Item{0}, kMediaCollection, kMediaWeight), "90 "},
                          Case{Path(kPages), "2x4 "}, Case{Path(kCopies), ""}}) {
        Settings::Values values;
        tree.CollectValues(c.path, values);
        std::string text;
        for (auto const& value : values) text += ToText(*value) + ' ';
        EXPECT_EQ(text, c.values);
    }
}

TEST_F(SettingsTree, NamesMembersAsTheyAreReported) {
    constexpr tagFeatureEnum kMediaCollectionContext = FeatureNamed("media-col-context");
    struct Case {
        FeatureIdWithContext parent;
        tagFeatureEnum child;
        bool mapsContexts;
        FeatureIdWithContext path;
    };
    // A weight asked for at the root is placed under media-col, but media-col is not added again
    // when the parent already is one. With the flag set, a context companion is named as the
    // collection it belongs to; without it, it keeps its own name.
    for (auto const& c : {
             Case{Path(), kCopies, true, Path(kCopies)},
             Case{Path(), kMediaWeight, true, Path(kMediaCollection, kMediaWeight)},
             Case{Path(kInserts, Item{2}), kMediaWeight, true,
                  Path(kInserts, Item{2}, kMediaCollection, kMediaWeight)},
             Case{Path(kMediaCollection), kMediaWeight, true, Path(kMediaCollection, kMediaWeight)},
             Case{Path(kMediaCollection), kMediaCollection, true, Path(kMediaCollection)},
             Case{Path(), kMediaCollectionContext, true, Path(kMediaCollection)},
             Case{Path(), kMediaCollectionContext, false, Path(kMediaCollectionContext)},
             Case{Path(kMediaCollectionContext), kMediaWeight, false,
                  Path(kMediaCollectionContext, kMediaWeight)},
         })
        EXPECT_EQ(*tree.CreateChildSettingId(c.parent, FeatureId(c.child), c.mapsContexts), c.path);

    // Capabilities are the same for every item, except in the tree of context-based restrictions.
    CapabilityId const range(kAfterPage, CAPTYPE_INT_RANGE);
    auto const parent = Path(kInserts, Item{2});
    // The parent names item 2, yet the capability is filed under item 0, so a lookup gives the
    // same id for every insert.
    EXPECT_EQ(*tree.CreateChildSettingId(parent, range, true),
              CapabilityIdWithContext(Path(kInserts, Item{0}), range));
    EXPECT_TRUE(MakeTree(SETTINGS_CBRS)
                    .CreateChildSettingId(parent, range, true)
                    ->ContainsNonZeroListOfValuesItemId());
    // A value is neither a setting nor a capability, so there is no id to make. A caller that may
    // pass one has to expect null.
    EXPECT_EQ(tree.CreateChildSettingId(parent, ValueId(), true), nullptr);
}

TEST_F(SettingsTree, KnowsTheStatusFeaturesOfACollection) {
    constexpr tagFeatureEnum kStateReasons = FeatureNamed("printer-state-reasons"),
                             kCounter = FeatureNamed("media-status-change-counter");
    FeatureIdSet features;
    // An empty list of options still counts as specified, which is why this feature is found
    // below. The counter is held but unspecified, and copies is specified but no status.
    tree.SetOptionValues(Path(kStateReasons), {});
    tree.SetIntegerValue(Path(kCounter), 1);
    tree.SetIsSpecified(Path(kCounter), false);
    tree.SetIntegerValue(Path(kCopies), 1);
    tree.GetSpecifiedStatusFeatures(Path(), features);
    ASSERT_EQ(features.size(), 1u);
    EXPECT_EQ(**features.begin(), FeatureId(kStateReasons));
    // The set still holds the feature found before. It comes back empty, so the call replaces the
    // contents and does not add to them.
    tree.GetSpecifiedStatusFeatures(Path(kInserts), features);
    EXPECT_TRUE(features.empty());
}

TEST_F(SettingsTree, MakesOneSettingLikeAnother) {
    tree.SetIntegerValue(Path(kCopies), 2);
    tree.SetIsSpecified(Path(kCopies), false);
    tree.SetOptionValues(Path(kFinishings), {kStaple});
    tree.SetIntegerValue(Path(kInserts, kCopies), 4);
    Settings other = MakeTree();
    other.SetIntegerValue(Path(kCopies), 3);
    // The target takes over the state along with the value: 3 becomes an unspecified 2.
    other.CopySetting(tree, Path(kCopies), Path(kCopies));
    other.CopySetting(tree, Path(kInserts, kCopies), Path(kAfterPage));
    other.CopySetting(tree, Path(kFinishings), Path(kFinishings));
    EXPECT_EQ(ToText(other.GetListOfAttributes()), "{copies=(2) finishings=[3] insert-after-page-number=4}");
    // Without a source.
    other.CopySetting(tree, Path(kCopies), Path(kAfterPage), Settings::kUnspecifiedIsAbsent);
    // Pages is missing in the source. A list as target is emptied and stays specified, unlike the
    // single value above.
    other.CopySetting(tree, Path(kPages), Path(kFinishings));
    EXPECT_EQ(ToText(other.GetListOfAttributes()), "{copies=(2) finishings=[] insert-after-page-number=(4)}");
    // Lists that are equal but for the order of their items.
    tree.SetOptionValues(Path(kInserts, Item{0}, kFinishings), {kPunch, kStaple});
    tree.SetOptionValues(Path(kInserts, Item{1}, kFinishings), {kStaple, kPunch});
    tree.SetIntegerValue(Path(kInserts, Item{1}, kCopies), 4);
    // Keeps finishings of insert 0 as 7 3, which the next copy turns into 3 7. Copying back from
    // here must restore the order, so equality regardless of order is no ground for skipping a
    // copy.
    Settings const before = tree;
    tree.CopySetting(Path(kInserts, Item{1}), Path(kInserts, Item{0}));
    EXPECT_EQ(ToText(*tree.CloneAttributeValue(Path(kInserts))),
              "[{copies=4 finishings=[3 7]} {copies=4 finishings=[3 7]}]");
    tree.CopySetting(before, Path(kInserts), Path(kInserts));
    EXPECT_EQ(ToText(*tree.CloneAttributeValue(Path(kInserts))),
              "[{copies=4 finishings=[7 3]} {copies=4 finishings=[3 7]}]");
    // Lists that are equal because none is specified.
    for (Settings* const settings : {&tree, &other}) settings->SetIsSpecified(Path(kInserts), false);
    other.CopySetting(tree, Path(kInserts), Path(kInserts));
    // Both lists were unspecified and so equal, but the target had no items. The two inserts must
    // have been copied nonetheless.
    EXPECT_EQ(other.GetNumberOfListItems(Path(kInserts)), 2u);
}

TEST(NestedAttributeId, FindsAndMakesWhatStandsInLists) {
    ListOfAttributes start;
    NestedAttributeId const& inserts = FeatureId::GetConstantFeatureId(kInserts).GetNestedAttributeId();
    NestedAttributeId::Way way;
    ListOfValuesItemId const second(1);
    // Looks for the list that holds the insert-sheet attribute. With no item named and the flag
    // false that is the start itself, whether or not the attribute exists.
    EXPECT_EQ(inserts.GetParentListValue(start, nullptr, false, way), &start) << "the list itself is meant";
    EXPECT_EQ(inserts.GetParentListValue(start, &second, false, way), nullptr);
    EXPECT_EQ(inserts.GetParentListValue(start, nullptr, true, way), nullptr);
    // None of the three lookups may make anything; that is left to GetOrCreateAttribute.
    EXPECT_FALSE(way.isContainerCreated);

    // Makes both the list and its first item, since the start is empty, and records in way which
    // parts are new.
    Attribute& item = inserts.GetOrCreateAttribute(start, nullptr, AVTE_LISTOFATTRIBUTES, way);
    EXPECT_TRUE(way.isContainerCreated && way.isAttributeCreated && !way.isUnspecified);
    EXPECT_EQ(ToText(start), "{insert-sheet=[{}]}");
    way.container->GetAttributeValuePtr()->SetIsSpecified(false);
    // Reset so that the flags checked next stem from the next call and not from the one that made
    // the list.
    way = {};
    // The same address shows that the existing attribute is found and no second one made. The list
    // was unspecified above, which way must now report.
    EXPECT_EQ(&inserts.GetOrCreateAttribute(start, nullptr, AVTE_LISTOFATTRIBUTES, way), &item);
    EXPECT_TRUE(!way.isContainerCreated && !way.isAttributeCreated && way.isUnspecified);
    inserts.GetOrCreateAttribute(start, &second, AVTE_LISTOFATTRIBUTES, way);
    EXPECT_EQ(ToText(start), "{insert-sheet=([{} {}])}");
    // Copies holds a single integer, so the item number is ignored. The new attribute starts as an
    // unspecified zero.
    NestedAttributeId(kCopies).GetOrCreateAttribute(start, &second, AVTE_INTEGER, way);
    EXPECT_EQ(ToText(start), "{copies=(0) insert-sheet=([{} {}])}") << "what is no list has no items";
}

TEST(ParentLists, GiveBackWhatWasPutWhere) {
    ParentLists parents;
    auto const collection = Path(kMediaCollection);
    parents.AddParentInformation(collection, FeatureId(kMediaWeight));
    SharedPtr<AttributeId const> child;
    // Comparing addresses shows that the parent is kept by reference. It must outlive the
    // ParentLists object, so a temporary would not do here.
    EXPECT_EQ(&parents.GetParentInformationByIndex(0, child), &collection);
    // The child was passed as a temporary that has ended by now, so what comes back cannot be that
    // same object.
    EXPECT_TRUE(child->IsEqual(FeatureId(kMediaWeight)));
    // The valid indexes end one below the number of parents; the number itself already throws.
    EXPECT_THROW(parents.GetParentInformationByIndex(parents.GetNumberOfParents(), child),
                 ExceptionIndexOutOfBounds);
}

}  // namespace drv
