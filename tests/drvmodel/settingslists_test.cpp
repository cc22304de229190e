/*
 * Exercises the list operations of Settings: setting, adding, deleting and swapping items, and
 * what happens to items of the wrong kind. Option, range and collection lists are tested in
 * `tree`, where text and change reports show the outcome. Lists of features are tested mainly in
 * trees of capabilities, which also answer from a cache. Features() therefore reads such a list
 * both through the cache and directly and compares the two, so calling it before a change fills
 * the cache and calling it afterwards shows whether the change reached it.
 */
#include <functional>

#include "base/exception.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/settingstree.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kResolution = FeatureNamed("printer-resolution");

// The braces pick the vector's range constructor, which makes an id from each value. The two
// helpers below work the same way.
std::vector<ValueId> Options(std::initializer_list<tagValueEnum> values) {
    return {values.begin(), values.end()};
}
std::vector<FeatureId> FeatureList(std::initializer_list<tagFeatureEnum> features) {
    return {features.begin(), features.end()};
}
std::vector<ListOfValuesItemId> Items(std::initializer_list<std::uint32_t> indexes) {
    return {indexes.begin(), indexes.end()};
}

// What a job supports: a list of features in the tree of capabilities.
CapabilityIdWithContext Members() { return {FeatureIdWithContext(), CAPTYPE_SUPPORTED_FEATURES}; }

// Writes down what it hears: "+[copies sides] -[job-name]".
class ListsOfFeatures final : public IListOfFeaturesNotifier {
public:
    // Has nothing to do here: the tests change the lists directly, and such changes arrive through
    // ReportListOfFeaturesChanges().
    void CollectListOfFeaturesChanges(SettingIdWithContext const&, FeatureIdSet const&, FeatureIdSet const&,
                                      Changes&, bool) override {}
    // Accepts reports about the list of Members() only, and only those that aren't quiet. A test
    // that changes another list and has it reported here will fail.
    void ReportListOfFeaturesChanges(SettingIdWithContext const& capability, FeatureIdSet const& added,
                                     FeatureIdSet const& removed, bool isQuiet) override {
        EXPECT_TRUE(capability == Members());
        EXPECT_FALSE(isQuiet);
        told.push_back('+' + ToText(added) + " -" + ToText(removed));
    }
    Told told;
};

class SettingsLists : public SettingsTree {
protected:
    // What the cache answers for the list, which must be what it holds.
    std::string Features(Settings const& settings) {
        // A list that doesn't exist counts as empty. Since both sides are sets, order and repeated
        // items make no difference to the comparison.
        ListOfFeaturesSettingsReference list(settings, Members());
        settings.GetListOfFeaturesSettingsReference(Members(), list);
        FeatureIdSet held;
        if (auto const* const values = settings.FindListOfValues(Members()))
            Settings::GetFeatureIds(*values, held);
        auto const& cached = list.GetAsSharedFeatureIdIndexedSets().GetSharedFeatureIdSetRef(0);
        EXPECT_TRUE(cached == SharedFeatureIdSet(held));
        return ToText(cached.GetFeatures());
    }

    // Must stand before `capabilities`, whose context keeps a pointer to it, so that it is built
    // first and destroyed last.
    ListsOfFeatures listener;
    Settings capabilities{SettingsContext(
        SETTINGS_CAPABILITIES, {.changes = changes, .policies = policies, .listsOfFeatures = &listener},
        IOECONTEXT_INCLUSIVE)};
};

}  // namespace

// Adding takes in only the options that are not there yet: 7 and 14 added to [3 7 13] give [3 7 13
// 14]. Setting replaces the whole list.
TEST_F(SettingsLists, ReplaceAndTakeInItems) {
    EXPECT_TRUE(tree.SetOptionValues(Path(kFinishings), Options({kStaple, kPunch, kFold})));
    EXPECT_TRUE(tree.AddOptionValues(Path(kFinishings), Options({kPunch, kTrim})));
    EXPECT_EQ(Text(), "{finishings=[3 7 13 14]}");
    Notify();
    TestObserver deletions;
    events.RegisterObserver(deletions, EventObserverSubject(EVENT_SETTINGS_LIST_ITEMS_DELETED),
                            OBSERVER_PRIORITY_EVENT_DEFAULT);
    // Three of the four items go, but the list is reported once and a single deletion event is
    // sent for all of them.
    EXPECT_TRUE(tree.SetOptionValues(Path(kFinishings), Options({kPunch})));
    EXPECT_EQ(Text(), "{finishings=[7]}");
    EXPECT_EQ(Notify(), Told{"[finishings]"});
    EXPECT_EQ(deletions.told.size(), 1u);
    // The call succeeds because the option is in the list afterwards, but nothing has changed, so
    // nothing may be reported.
    EXPECT_TRUE(tree.AddOptionValues(Path(kFinishings), Options({kPunch})));
    EXPECT_EQ(Notify(), Told{});

    std::vector<ValueId> options;
    std::vector<RangeOfInteger> ranges;
    EXPECT_EQ(tree.GetOptionValues(Path(kFinishings), options), kReadSpecified);
    EXPECT_EQ(options, Options({kPunch}));
    // A list of options has no ranges to offer, so reading it as ranges finds nothing instead of
    // converting or failing halfway.
    EXPECT_EQ(tree.GetRangeOfIntegerValues(Path(kFinishings), ranges), kReadNotFound);
    EXPECT_TRUE(tree.SetRangeOfIntegerValues(Path(kPages), {{2, 4}, {6, 6}}));
    EXPECT_EQ(tree.GetRangeOfIntegerValues(Path(kPages), ranges), kReadSpecified);
    EXPECT_EQ(ranges, (std::vector<RangeOfInteger>{{2, 4}, {6, 6}}));
    // Adding to a list that doesn't exist yet creates it. The second resolution differs from the
    // first in one direction only, so both directions must be stored and read back.
    CapabilityIdWithContext const resolutions(Path(kResolution), CAPTYPE_SUPPORTED_VALUES);
    std::vector<Resolution> read;
    EXPECT_TRUE(
        capabilities.AddResolutionValues(resolutions, {{600, 600, UNITS_DPI}, {1200, 600, UNITS_DPI}}));
    EXPECT_EQ(capabilities.GetResolutionValues(resolutions, read), kReadSpecified);
    EXPECT_EQ(read, (std::vector<Resolution>{{600, 600, UNITS_DPI}, {1200, 600, UNITS_DPI}}));
}

// Unknown options are dropped and the others kept. If none is left the call fails and the list
// stays as it was, at [3], rather than being emptied.
TEST_F(SettingsLists, TakeNoOptionThatNobodyKnows) {
    constexpr tagValueEnum kUnknown{999999};
    EXPECT_TRUE(tree.SetOptionValues(Path(kFinishings), Options({kUnknown, kStaple})));
    EXPECT_FALSE(tree.SetOptionValues(Path(kFinishings), Options({kUnknown})));
    EXPECT_EQ(Text(), "{finishings=[3]}");
}

// The sides are a single option, the pages a list of ranges and the insert sheets a list of
// collections, while the last path names an item and not a list. Each refuses, and the empty text
// at the end shows that no empty list was left behind either.
TEST_F(SettingsLists, AreOnlyChangedWhereTheyTakeSuchItems) {
    for (auto const& path : {Path(kSides), Path(kPages), Path(kInserts), Path(kFinishings, Item{0})})
        EXPECT_FALSE(tree.SetOptionValues(path, Options({kStaple})));
    for (auto const& path : {Path(kSides), Path(kPages), Path(kInserts)})
        EXPECT_FALSE(tree.SetFeatureIds(path, FeatureList({kCopies})));
    // A list set as a whole is also judged by the type of its items. That type outlasts the items,
    // so even the emptied list of numbers is refused.
    ListOfValues numbers;
    numbers.AddAttributeValue(IntegerValue(1));
    for (auto const& path : {Path(kFinishings), Path(kInserts)}) tree.SetValue(path, numbers.Clone());
    numbers.DeleteAllAttributes();  // it still takes numbers only
    tree.SetValue(Path(kInserts), numbers.Clone());
    EXPECT_EQ(Text(), "{}");
}

// Whatever way an option is written, a list that holds strings must first lose them all. The cases
// replace the list, write to an existing item, write just past the end, and add; each must leave
// the one option 13.
TEST_F(SettingsLists, TakeTheirOwnItemsWhateverAnImportHasLeft) {
    ListOfValues names;
    for (char const* const name : {"staple", "punch"}) names.AddAttributeValue(StringValue(name));
    names.SetIsSpecified(false);
    for (auto const& change : std::initializer_list<std::function<void()>>{
             [&] { tree.SetOptionValue(Path(kFinishings), kFold); },
             [&] { tree.SetOptionValue(Path(kFinishings, Item{1}), kFold); },
             [&] { tree.SetOptionValue(Path(kFinishings, Item{2}), kFold); },
             [&] { tree.AddOptionValues(Path(kFinishings), Options({kFold})); },
         }) {
        // Put straight into the attributes, because SetValue() would refuse a list of strings for
        // this feature. Each case gets its own copy to start from.
        tree.GetListOfAttributes().SetAttributeValue(FeatureId(kFinishings), names.Clone());
        change();
        // The strings came as an unspecified list. Marking it as specified gives all the cases the
        // same text, whether or not the change did so itself.
        tree.SetIsSpecified(Path(kFinishings), true);
        EXPECT_EQ(Text(), "{finishings=[13]}");
    }
}

// SetValue() takes a list only where its kind fits. The finishings accept options, even as an
// unspecified list, while the single option for the sides and the ranges for the pages refuse
// them.
TEST_F(SettingsLists, CanBeSetAsAWhole) {
    auto const list = [](bool isSpecified, auto const&... items) {
        auto values = std::make_unique<ListOfValues>();
        (values->AddAttributeValue(items), ...);
        values->SetIsSpecified(isSpecified);
        return values;
    };
    tree.SetValue(Path(kFinishings), list(false, OptionValue(ValueId(kStaple))));
    tree.SetValue(Path(kSides), list(true, OptionValue(ValueId(kTwoSided))));
    tree.SetValue(Path(kPages), list(true, OptionValue(ValueId(kStaple))));
    EXPECT_EQ(Text(), "{finishings=([3])}");
    capabilities.SetValue(Members(),
                          list(true, OptionValue(FeatureId(kSides)), OptionValue(FeatureId(kCopies))));
    // An option isn't a feature, so this list is refused. The earlier features stay, and the
    // listener has heard of one change, not two.
    capabilities.SetValue(Members(), list(true, OptionValue(ValueId(kStaple))));
    EXPECT_EQ(Features(capabilities), "[copies sides]");
    EXPECT_EQ(listener.told, Told{"+[copies sides] -[]"});
}

// Each case starts with four insert sheets, numbered 0 to 3 by their page, with a report waiting
// for each. The page numbers left show which items survived, and the reports must name the places
// where those items stand afterwards.
TEST_F(SettingsLists, LoseItems) {
    struct Case {
        std::function<void()> change;
        char const* left;
        Told told;
    };
    int number = 0;
    for (auto const& c : {
             // Index 2 comes twice and 7 is past the end, and neither may remove anything further.
             // Sheets 1 and 3 remain and move to places 0 and 1, and their reports move with them.
             Case{[&] { tree.DeleteListItems(Path(kInserts), Items({2, 0, 2, 7})); },
                  "{insert-sheet=[{insert-after-page-number=1} {insert-after-page-number=3}]}",
                  {"[insert-sheet insert-sheet/#0/insert-after-page-number "
                   "insert-sheet/#1/insert-after-page-number]"}},
             Case{[&] { tree.DeleteListItem(Path(kInserts, Item{1})); },
                  "{insert-sheet=[{insert-after-page-number=0} {insert-after-page-number=2} "
                  "{insert-after-page-number=3}]}",
                  {"[insert-sheet insert-sheet/#0/insert-after-page-number "
                   "insert-sheet/#1/insert-after-page-number insert-sheet/#2/insert-after-page-number]"}},
             Case{[&] { tree.DeleteAllListItems(Path(kInserts)); }, "{insert-sheet=[]}", {"[insert-sheet]"}},
             Case{[&] { tree.SwapListItems(Path(kInserts), ListOfValuesItemId(0), ListOfValuesItemId(3)); },
                  "{insert-sheet=[{insert-after-page-number=3} {insert-after-page-number=1} "
                  "{insert-after-page-number=2} {insert-after-page-number=0}]}",
                  {"[insert-sheet insert-sheet/#0/insert-after-page-number "
                   "insert-sheet/#1/insert-after-page-number insert-sheet/#2/insert-after-page-number "
                   "insert-sheet/#3/insert-after-page-number]"}},
             // What isn't there is passed over.
             Case{[&] {
                      // In turn: a path that names no item, an item past the end, no items at all,
                      // a list that doesn't exist, and a swap with a place past the end. The list
                      // itself must then be missing from the reports, leaving just the four
                      // waiting ones.
                      tree.DeleteListItem(Path(kInserts));
                      tree.DeleteListItem(Path(kInserts, Item{4}));
                      tree.DeleteListItems(Path(kInserts), {});
                      tree.DeleteAllListItems(Path(kPages));
                      tree.SwapListItems(Path(kInserts), ListOfValuesItemId(0), ListOfValuesItemId(4));
                  },
                  "{insert-sheet=[{insert-after-page-number=0} {insert-after-page-number=1} "
                  "{insert-after-page-number=2} {insert-after-page-number=3}]}",
                  {"[insert-sheet/#0/insert-after-page-number insert-sheet/#1/insert-after-page-number "
                   "insert-sheet/#2/insert-after-page-number insert-sheet/#3/insert-after-page-number]"}},
         }) {
        // Clears what the case before has left, so that each one starts from the same four items.
        tree.DeleteAllListItems(Path(kInserts));
        // The value -1 differs from all the numbers written below, so that each of those writes is
        // a change and leaves a report. Notify() then discards the reports of this setup.
        for (std::uint32_t item = 0; item < 4; ++item)
            tree.SetIntegerValue(Path(kInserts, Item{item}, kAfterPage), -1);
        Notify();
        // These reports wait, and go with their items.
        for (std::uint32_t item = 0; item < 4; ++item)
            tree.SetIntegerValue(Path(kInserts, Item{item}, kAfterPage), static_cast<std::int32_t>(item));
        c.change();
        EXPECT_EQ(Text(), c.left) << "change " << number;
        EXPECT_EQ(Notify(), c.told) << "change " << number;
        ++number;
    }
}

// The cases build on each other: each change starts from the list that the one before left, so
// their order matters. They return true when the outcome is as expected, with a "!" where the call
// must say that nothing has changed.
TEST_F(SettingsLists, OfFeaturesAreKeptInACache) {
    struct Case {
        std::function<bool()> change;
        char const* features;
        Told told;
    };
    int number = 0;
    for (auto const& c : {
             Case{[&] {
                      // The sides are named twice but count once, in the answer as well as in what
                      // the listener hears.
                      return capabilities.SetFeatureIds(Members(), FeatureList({kSides, kCopies, kSides}));
                  },
                  "[copies sides]",
                  {"+[copies sides] -[]"}},
             Case{[&] { return capabilities.AddFeatureIds(Members(), FeatureList({kJobName, kCopies})); },
                  "[copies job-name sides]",
                  {"+[job-name] -[]"}},
             Case{[&] { return !capabilities.AddFeatureIds(Members(), FeatureList({kJobName, kCopies})); },
                  "[copies job-name sides]",
                  {}},
             Case{[&] {
                      // The same features in another order are no change, so the call returns
                      // false and the listener hears nothing.
                      return !capabilities.SetFeatureIds(Members(), FeatureList({kJobName, kSides, kCopies}));
                  },
                  "[copies job-name sides]",
                  {}},
             Case{[&] {
                      return capabilities.SetFeatureIds(Members(), FeatureList({kPages, kCopies, kJobName}));
                  },
                  "[copies job-name pages]",
                  {"+[pages] -[sides]"}},
             Case{[&] {
                      // The removal must also update the reference that is passed in, so `list` no
                      // longer has the feature, and a second removal finds nothing to do.
                      ListOfFeaturesSettingsReference list(capabilities, Members());
                      capabilities.GetListOfFeaturesSettingsReference(Members(), list);
                      return capabilities.RemoveFeatureIdFromListOfFeatures(Members(), kJobName, list) &&
                             !capabilities.RemoveFeatureIdFromListOfFeatures(Members(), kJobName, list) &&
                             !list.IsFeatureIdInList(kJobName);
                  },
                  "[copies pages]",
                  {"+[] -[job-name]"}},
             Case{[&] {
                      // Deletes by place and not by feature. The pages were set first and the job
                      // name has gone since, so the list holds pages and copies, and item 0 is the
                      // pages.
                      capabilities.DeleteListItems(Members(), Items({0}));
                      return true;
                  },
                  "[copies]",
                  {"+[] -[pages]"}},
             Case{[&] {
                      capabilities.DeleteAllListItems(Members());
                      return true;
                  },
                  "[]",
                  {"+[] -[copies]"}},
         }) {
        // The tree carries over from case to case, but what the listener heard must not.
        listener.told.clear();
        EXPECT_TRUE(c.change()) << "change " << number;
        EXPECT_EQ(Features(capabilities), c.features) << "change " << number;
        EXPECT_EQ(listener.told, c.told) << "change " << number;
        ++number;
    }
}

// Writing single items must reach the cached features too. From [copies], writing the sides to
// place 1 gives copies and sides, and writing them to place 0 as well leaves the sides twice,
// which reads as [sides].
TEST_F(SettingsLists, OfFeaturesCanBeWrittenItemByItem) {
    capabilities.SetFeatureIds(Members(), FeatureList({kCopies}));
    for (std::uint32_t index : {1, 0}) {
        // Checks the state before each write, which also fills the cache, so that an answer left
        // from before would show in the next check.
        EXPECT_EQ(Features(capabilities), index == 1 ? "[copies]" : "[copies sides]");
        CapabilityIdWithContext item = Members();
        item.PushListOfValuesItemId(ListOfValuesItemId(index));
        capabilities.SetValue(item, std::make_unique<OptionValue>(FeatureId(kSides)));
    }
    capabilities.AddOptionValues(Members(), Options({kStaple}));  // which is no feature
    EXPECT_EQ(Features(capabilities), "[sides]");
    ListOfFeaturesSettingsReference list(capabilities, Members());
    capabilities.GetListOfFeaturesSettingsReference(Members(), list);
    // One call has to remove both items. If it stopped at the first, the feature would still be
    // supported.
    EXPECT_TRUE(capabilities.RemoveFeatureIdFromListOfFeatures(Members(), kSides, list));
    EXPECT_EQ(Features(capabilities), "[]") << "though it stood there twice";
}

// The cache is filled before the copy is made. The copy must then keep its own answers, or adding
// to it would change what the original reports.
TEST_F(SettingsLists, OfACopiedTreeAreItsOwn) {
    capabilities.SetFeatureIds(Members(), FeatureList({kCopies}));
    EXPECT_EQ(Features(capabilities), "[copies]");
    Settings copy = capabilities;
    copy.AddFeatureIds(Members(), FeatureList({kSides}));
    EXPECT_EQ(Features(copy), "[copies sides]");
    EXPECT_EQ(Features(capabilities), "[copies]");
}

// Whoever asks before there is a list must not leave an empty one behind in the cache.
TEST_F(SettingsLists, ThatComeWithACollectionAreFound) {
    CapabilityIdWithContext const members(Path(kMediaCollection, kMediaSize), CAPTYPE_SUPPORTED_FEATURES);
    // Asked too early on purpose: the empty answer must not be kept, or the list that arrives
    // below would never be found.
    EXPECT_TRUE(
        capabilities.GetFeatureListCache().GetOrComputeSupportedFeatures(capabilities, members).IsEmpty());
    auto list = std::make_unique<ListOfValues>();
    list->AddAttributeValue(OptionValue(FeatureId(kCopies)));
    auto collection = std::make_unique<ListOfAttributes>();
    // Stored under the id that `members` ends with, so that the same path leads to it once the
    // collection is in the tree. The list is never written by itself, only as part of its
    // collection.
    collection->AddAttribute(Attribute(members.GetSetting(), std::move(list)));
    capabilities.SetValue(Path(kMediaCollection), std::move(collection));
    EXPECT_EQ(
        capabilities.GetFeatureListCache().GetOrComputeSupportedFeatures(capabilities, members).GetSize(),
        1u);
}

// Removing a collection at a higher level removes the lists of features inside it, and the cache
// has to forget them as well. The three passes clear the list of insert sheets, the media
// collection of item 0, and the same collection by a path without an item.
TEST_F(SettingsLists, ThatGoWithACollectionAreForgotten) {
    CapabilityIdWithContext const members(Path(kInserts, kMediaCollection, kMediaSize),
                                          CAPTYPE_SUPPORTED_FEATURES);
    Settings settings = MakeTree(SETTINGS_CAPABILITIES);
    auto const countMembers = [&] {
        return settings.GetFeatureListCache().GetOrComputeSupportedFeatures(settings, members).GetSize();
    };
    for (auto const& collection :
         {Path(kInserts), Path(kInserts, Item{0}, kMediaCollection), Path(kInserts, kMediaCollection)}) {
        // Creates the list again, as the pass before has cleared it. Counting it next makes sure
        // that the cache holds an answer that has to be dropped.
        settings.SetFeatureIds(members, FeatureList({kCopies}));
        EXPECT_EQ(countMembers(), 1u);
        // A null value clears the setting along with all that lies beneath it.
        settings.SetValueOrClear(collection, nullptr);
        EXPECT_EQ(countMembers(), 0u);
    }
}

}  // namespace drv
