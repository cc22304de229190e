/*
 * Checks the ways in which one part of a settings tree can be carried over to another: made alike,
 * laid over, intersected, replaced by a value, or assigned as a whole. The tests start from two
 * inserts that differ in known ways, and name a third that does not exist yet. The operations
 * differ in what becomes of settings that the source lacks or holds unspecified, so the expected
 * texts matter down to their round brackets. Where reports are checked, Notify() is called
 * beforehand to drop those of the setup.
 */
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/settingstree.h"

namespace drv {

// Starts each test with insert 0 as {copies=1 insert-after-page-number=3 job-name=first} and
// insert 1 as {copies=2 insert-after-page-number=3 media-col={copies=(9) media-weight-metric=80}}.
class SettingsCopies : public SettingsTree {
protected:
    SettingsCopies() {
        for (std::uint32_t item : {0, 1}) {
            tree.SetIntegerValue(Path(kInserts, Item{item}, kAfterPage), 3);
            tree.SetIntegerValue(Path(kInserts, Item{item}, kCopies), 1 + static_cast<std::int32_t>(item));
        }
        tree.SetStringValue(Path(kInserts, Item{0}, kJobName), "first");
        tree.SetIntegerValue(Path(kInserts, Item{1}, kMediaCollection, kMediaWeight), 80);
        tree.SetIntegerValue(Path(kInserts, Item{1}, kMediaCollection, kCopies), 9);
        // Held but unspecified, which tells operations that carry over such values from those that
        // pass them by.
        tree.SetIsSpecified(Path(kInserts, Item{1}, kMediaCollection, kCopies), false);
    }
    // Handed to the copying calls as the settings to leave alone, so the target keeps its own page
    // number or, if new, gets none.
    Settings::SettingIds const pages{FeatureId(kAfterPage).Clone()};
    FeatureIdWithContext const first = Path(kInserts, Item{0}), second = Path(kInserts, Item{1}),
                               next = Path(kInserts, Item{2});
};

TEST_F(SettingsCopies, MakeACollectionLikeAnother) {
    // Settings that the source lacks are removed: media-col disappears from the second insert. The
    // third is made by the next line and has no page number, because that one is left out.
    tree.CopyListOfAttributes(first, second, pages);
    tree.CopyListOfAttributes(first, next, pages);
    EXPECT_EQ(Text(),
              "{insert-sheet=[{copies=1 insert-after-page-number=3 job-name=first} {copies=1 "
              "insert-after-page-number=3 job-name=first} {copies=1 job-name=first}]}");
    // The root has no media-col at this point. The members of the target then stay but become
    // unspecified, apart from the excluded page number.
    tree.CopyListOfAttributes(Path(kMediaCollection), first, pages);
    EXPECT_EQ(ToText(*tree.CloneAttributeValue(first)),
              "{copies=(1) insert-after-page-number=3 job-name=(first)}")
        << "without a source";
    std::string const text = Text();
    // A list of inserts is not itself a collection, and copies is a single value. Neither call may
    // change anything, nor make the missing copies at the root.
    tree.CopyListOfAttributes(Path(kInserts), second);
    tree.CopyListOfAttributes(first, Path(kCopies));
    EXPECT_EQ(Text(), text) << "these are no collections";
}

TEST_F(SettingsCopies, LaySpecifiedSettingsOverOthers) {
    // Puts copies=2 over the 1 and adds the weight, while job-name stays although the source has
    // none. The unspecified 9 is not carried over.
    tree.CopyAttributeValue(second, first, pages);
    tree.CopyAttributeValue(second, next, pages);
    EXPECT_EQ(
        Text(),
        "{insert-sheet=[{copies=2 insert-after-page-number=3 job-name=first "
        "media-col={media-weight-metric=80}} {copies=2 insert-after-page-number=3 media-col={copies=(9) "
        "media-weight-metric=80}} {copies=2 media-col={media-weight-metric=80}}]}");
    tree.CopyAttributeValue(Path(kInserts, Item{0}, kCopies), Path(kCopies));
    // The source is unspecified here and missing in the next line. Both leave the 2 that was
    // copied first.
    tree.CopyAttributeValue(Path(kInserts, Item{1}, kMediaCollection, kCopies), Path(kCopies));
    tree.CopyAttributeValue(Path(kSides), Path(kCopies));
    std::int32_t copies = 0;
    EXPECT_EQ(tree.GetIntegerValue(Path(kCopies), copies), kReadSpecified);
    EXPECT_EQ(copies, 2);

    tree.SetIsSpecified(second, false);
    // Set apart from the source's 2, so that the text shows whether the settings of an unspecified
    // insert are still laid over. They are: 7 becomes 2.
    tree.SetIntegerValue(Path(kInserts, Item{0}, kCopies), 7);
    // The existing target stays specified, while the new one takes over the unspecified state of
    // its source.
    for (auto const& target : {first, Path(kInserts, Item{3})})
        tree.CopyAttributeValue(second, target, pages);
    EXPECT_EQ(ToText(*tree.CloneAttributeValue(first)),
              "{copies=2 insert-after-page-number=3 job-name=first media-col={media-weight-metric=80}}");
    EXPECT_EQ(ToText(*tree.CloneAttributeValue(Path(kInserts, Item{3}))),
              "({copies=2 media-col={media-weight-metric=80}})")
        << "as its source";
}

TEST_F(SettingsCopies, KeepWhatTwoCollectionsHaveInCommon) {
    tree.SetRangeOfIntegerValue(Path(kInserts, Item{0}, kPages), 1, 2);
    tree.SetRangeOfIntegerValue(Path(kInserts, Item{0}, kPages, Item{1}), 5, 6);
    tree.SetRangeOfIntegerValue(Path(kInserts, Item{1}, kPages), 5, 6);
    tree.SetIntegerValue(Path(kInserts, Item{0}, kMediaCollection, kMediaWeight), 80);
    tree.SetIntegerValue(Path(kInserts, Item{0}, kMediaCollection, kCopies), 9);
    Notify();
    Notify();
    // The second insert is the reference, the first is changed. Copies differ (1 and 2), job-name
    // is missing in the reference and the 9 is unspecified there, so all three lose their
    // specified state but keep their values. Of the ranges 1x2 and 5x6 the shared 5x6 remains.
    tree.IntersectSettingValues(second, first);
    EXPECT_EQ(ToText(*tree.CloneAttributeValue(first)),
              "{copies=(1) insert-after-page-number=3 job-name=(first) media-col={copies=(9) "
              "media-weight-metric=80} pages=[5x6]}");
    EXPECT_EQ(Notify(), Told{"[insert-sheet/#0/copies insert-sheet/#0/job-name "
                             "insert-sheet/#0/media-col/copies insert-sheet/#0/pages]"});

    tree.SetIntegerValue(Path(kCopies), 2);
    // Both hold 2, so the setting stays specified. The missing reference two lines on takes that
    // away.
    tree.IntersectSettingValues(Path(kInserts, Item{1}, kCopies), Path(kCopies));
    EXPECT_TRUE(tree.IsSpecified(Path(kCopies)));
    tree.IntersectSettingValues(Path(kSides), Path(kCopies));
    EXPECT_FALSE(tree.IsSpecified(Path(kCopies)));
    tree.IntersectSettingValues(Path(kMediaCollection), first);
    EXPECT_EQ(ToText(*tree.CloneAttributeValue(first)),
              "{copies=(1) insert-after-page-number=(3) job-name=(first) media-col=({copies=(9) "
              "media-weight-metric=80}) pages=([5x6])}")
        << "without a reference";
    // A list of collections loses its items when the reference is missing, whereas pages above
    // kept its range and was unspecified as a whole.
    tree.IntersectSettingValues(Path(kPages), Path(kInserts));
    EXPECT_EQ(tree.GetNumberOfListItems(Path(kInserts)), 0u);
}

TEST_F(SettingsCopies, ReplaceCollectionsAndListsOfThem) {
    auto const value = tree.CloneAttributeValue(second);
    Notify();
    Notify();
    // Passes a clone because SetValue takes ownership and the value is needed again. The job-name
    // that it lacks is kept unspecified, not removed, and the page number goes unreported since it
    // is 3 on both sides.
    tree.SetValue(first, value->Clone());
    EXPECT_EQ(ToText(*tree.CloneAttributeValue(first)),
              "{copies=2 insert-after-page-number=3 job-name=(first) media-col={copies=(9) "
              "media-weight-metric=80}}");
    EXPECT_EQ(Notify(),
              Told{"[insert-sheet/#0 insert-sheet/#0/copies insert-sheet/#0/job-name "
                   "insert-sheet/#0/media-col insert-sheet/#0/media-col/copies "
                   "insert-sheet/#0/media-col/media-weight-metric specified:insert-sheet/#0/media-col]"});
    // The same value once more alters nothing, so nothing may be told.
    tree.SetValue(first, value->Clone());
    EXPECT_EQ(Notify(), Told{});

    auto list = std::make_unique<ListOfValues>();
    list->AddAttributeValue(*value);
    // Leaves a report waiting for insert 1, which the new list with its single item then removes.
    tree.SetIntegerValue(Path(kInserts, Item{1}, kAfterPage), 4);
    // Replacing the whole list drops what the new items lack: job-name is gone now, while setting
    // the single insert above had kept it.
    tree.SetValue(Path(kInserts), std::move(list));
    EXPECT_EQ(Text(),
              "{insert-sheet=[{copies=2 insert-after-page-number=3 media-col={copies=(9) "
              "media-weight-metric=80}}]}");
    EXPECT_EQ(
        Notify(),
        Told{"[insert-sheet insert-sheet/#0 insert-sheet/#0/copies insert-sheet/#0/insert-after-page-number "
             "insert-sheet/#0/media-col insert-sheet/#0/media-col/media-weight-metric specified:insert-sheet "
             "specified:insert-sheet/#0 specified:insert-sheet/#0/media-col]"})
        << "what waited for the second insert has gone with it";

    ListOfAttributes settings;
    settings.AddAttribute(Attribute(FeatureId(kCopies), IntegerValue(5)));
    // An empty path replaces the contents of the root. The inserts are missing in the new value,
    // and their list stays behind empty.
    tree.SetValue(Path(), settings.Clone());
    EXPECT_EQ(Text(), "{copies=5 insert-sheet=[]}");
}

TEST_F(SettingsCopies, AssignedFromATreeHoldWhatItHolds) {
    Settings other = MakeTree();
    other.SetIntegerValue(Path(kCopies), 2);
    other.SetIntegerValue(Path(kAfterPage), 2);
    // Settings that the source lacks are unspecified and not removed. The expected text puts these
    // two before the source's own, whose opening brace substr(1) cuts off.
    other = tree;
    EXPECT_EQ(ToText(other.GetListOfAttributes()),
              "{copies=(2) insert-after-page-number=(2) " + Text().substr(1));
    // Assigning a tree to itself must not unspecify it, which would happen if the target were
    // cleared before the source is read.
    other = *&other;
    EXPECT_TRUE(other.IsSpecified(first));
}

// Companions of settings, which say in which contexts they count, belong to defaults and capabilities.
TEST_F(SettingsCopies, LeaveOutContextsThatTheTreeExcludes) {
    constexpr tagFeatureEnum kMediaCollectionContext = FeatureNamed("media-col-context");
    // Builds a new insert on each call, since every use gives its ownership away. Next to the
    // companion it holds an ordinary setting.
    auto const makeInsert = [&] {
        auto insert = std::make_unique<ListOfAttributes>();
        insert->AddAttribute(Attribute(FeatureId(kMediaCollectionContext), ListOfAttributes()));
        insert->AddAttribute(Attribute(FeatureId(kCopies), IntegerValue(2)));
        return insert;
    };
    // The companion is offered along different ways: through a default used when insert 2 is made,
    // through values set on two existing inserts, and through a value that makes insert 3.
    defaults.values[next] = makeInsert();
    tree.SetValue(first, makeInsert());
    tree.SetValue(second, makeInsert());
    tree.SetIntegerValue(Path(kInserts, Item{2}, kAfterPage), 3);
    tree.SetValue(Path(kInserts, Item{3}), makeInsert());
    // Null for each of the four inserts shows that the companion was left out whichever way it
    // came.
    for (std::uint32_t item = 0; item < 4; ++item)
        EXPECT_EQ(tree.FindListValue(Path(kInserts, Item{item}, kMediaCollectionContext)), nullptr);
}

}  // namespace drv
