/*
 * Checks which setting paths observers hear of when the members that a collection supports change,
 * and when a write or an import makes a collection. A test fills the tree or the stubbed
 * capabilities, calls the manager, and compares what Notify() returns with the expected paths.
 * What one step leaves pending would show up in the next result, so a Notify() whose result is
 * dropped clears the way for the step after it. The manager compares the supported members with
 * what the tree holds, and several expectations turn on that difference.
 */
#include "datamodel/datamodeldll/settings/supportedfeaturenotificationmanager.h"

#include "datamodel/translators/filters/featuresetfilters.h"
#include "drvmodel/support/settingstree.h"
#include "drvmodel/support/supportedmembers.h"

namespace drv {

namespace {

// Stands in for the default settings itself, so that the manager can be handed *this.
class SupportedFeatureNotifications : public SettingsTree, public IDefaultSettings {
protected:
    DefaultSettingsEnum GetActiveDefaultSettings() const override { return DEFAULT_SETTINGS_STANDARD; }
    Settings& GetSettings(DefaultSettingsEnum) override { return defaultTree; }

    static SetOfSettingIds Set(std::initializer_list<FeatureIdWithContext> paths) {
        SetOfSettingIds set;
        for (auto const& path : paths) set.InsertSetting(path);
        return set;
    }

    // Both this tree and the capabilities come before the manager, because members are built in
    // the order of declaration and destroyed in reverse.
    Settings defaultTree = MakeTree(SETTINGS_DEFAULT);
    SupportedMembers capabilities;
    SupportedFeatureNotificationManager manager{tree, *this, capabilities, changes, policies};
};

}  // namespace

TEST_F(SupportedFeatureNotifications, FollowTheMembersThatACollectionSupports) {
    manager.Initialize(SETTINGS_CURRENT);
    // Initialize makes the manager known to the capabilities.
    ASSERT_EQ(capabilities.manager, &manager);
    Notify();

    manager.SupportedFeaturesHaveChanged(Path(), Set({Path(kCopies)}), {});
    EXPECT_EQ(Notify(), Told{"[copies]"}) << "the job itself is always there";
    // No media-col is in the tree yet, so support for one of its members tells nobody anything.
    manager.SupportedFeaturesHaveChanged(Path(kMediaCollection), Set({Path(kMediaCollection, kMediaWeight)}),
                                         {});
    EXPECT_EQ(Notify(), Told{});

    tree.SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
    Notify();
    // The size comes, the weight comes and the size goes again before anybody is notified, which
    // leaves just the weight to tell.
    manager.SupportedFeaturesHaveChanged(Path(kMediaCollection), Set({Path(kMediaCollection, kMediaSize)}),
                                         {});
    manager.SupportedFeaturesHaveChanged(Path(kMediaCollection), Set({Path(kMediaCollection, kMediaWeight)}),
                                         {});
    manager.SupportedFeaturesHaveChanged(Path(kMediaCollection), {},
                                         Set({Path(kMediaCollection, kMediaSize)}));
    EXPECT_EQ(Notify(), Told{"[media-col/media-weight-metric]"})
        << "what has come and gone again is not told";
}

TEST_F(SupportedFeatureNotifications, SpeakOfEachItemOfAList) {
    manager.Initialize(SETTINGS_CURRENT);
    for (unsigned item : {0, 1, 2}) tree.SetIntegerValue(Path(kInserts, Item{item}, kAfterPage), 1);
    Notify();
    Notify();
    // The parent is named without an item, and the member is told once for each of the three
    // items.
    manager.SupportedFeaturesHaveChanged(Path(kInserts), Set({Path(kInserts, kCopies)}), {});
    EXPECT_EQ(Notify(), Told{"[insert-sheet/#0/copies insert-sheet/#1/copies insert-sheet/#2/copies]"});
}

TEST_F(SupportedFeatureNotifications, BeginWithAllThatTheTreeCouldHold) {
    capabilities.members = {{Path(), {kCopies, kSides}},
                            {Path(kMediaCollection), {kMediaWeight, kMediaSize}},
                            {Path(kInserts), {kAfterPage, kCopies}}};
    tree.SetIntegerValue(Path(kCopies), 2);
    tree.SetIntegerValue(Path(kInserts, Item{0}, kAfterPage), 1);
    tree.SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
    tree.SetIsSpecified(Path(kMediaCollection), false);
    Notify();
    Notify();
    manager.InitializeSupportedFeatures(SETTINGS_CURRENT);
    // The root has copies but lacks sides, and the insert has its page but lacks copies, so these
    // two are told. The missing media size isn't, since media-col is not specified.
    EXPECT_EQ(Notify(), Told{"[insert-sheet/#0/copies sides]"});
    // The same request for another kind of settings adds nothing.
    manager.InitializeSupportedFeatures(SETTINGS_CAPABILITIES);
    EXPECT_EQ(Notify(), Told{});
}

TEST_F(SupportedFeatureNotifications, TellTheMembersOfCollectionsThatAnImportMakes) {
    capabilities.members = {{Path(kMediaCollection), {kMediaWeight, kMediaSize}}};
    AllFeaturesAttributeFilter const filter(policies, IOECONTEXT_EXCLUSIVE, AttributeFilter::kAllValues);
    Notify();
    // Imports may nest. The weight is written after the first clean-up but before the second, so
    // an import is still under way and media-col gets its members when the last one ends.
    manager.SetupBeforeTranslatorImport(tree, filter);
    manager.SetupBeforeTranslatorImport(tree, filter);
    manager.CleanUpAfterTranslatorImport(tree, filter);
    tree.SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
    manager.CleanUpAfterTranslatorImport(tree, filter);
    auto const told = Notify();
    EXPECT_EQ(told,
              Told{"[media-col media-col/media-size media-col/media-weight-metric specified:media-col]"})
        << "after the import, in the same run";

    // Outside an import the manager adds nothing here: media-size is missing from what is told.
    tree.SetIsSpecified(Path(kMediaCollection), false);
    tree.SetIsSpecified(Path(kMediaCollection), true);
    EXPECT_EQ(Notify(), Told{"[media-col media-col/media-weight-metric specified:media-col]"})
        << "no import is under way";
}

TEST_F(SupportedFeatureNotifications, CollectTheMembersOfEachNewItem) {
    capabilities.members = {{Path(kInserts), {kAfterPage, kCopies}}};
    for (unsigned item : {0, 1}) tree.SetIntegerValue(Path(kInserts, Item{item}, kAfterPage), 1);
    AllFeaturesAttributeFilter const filter(policies, IOECONTEXT_EXCLUSIVE, AttributeFilter::kAllValues);
    struct Case {
        FeatureIdWithContext parent;
        bool isSpecified;
        std::size_t members;
    };
    // Two items with two supported members each give 2 + 2 * 2 = 6 paths, the list itself not
    // counted. One item gives its 2 members, and a parent that is no longer specified gives none.
    for (auto const& c : {Case{Path(kInserts), true, 6}, Case{Path(kInserts, Item{1}), true, 2},
                          Case{Path(kInserts), false, 0}}) {
        SetOfSettingIds members;
        manager.ProcessNewlyCreatedOrSpecifiedManagedParent(c.parent, c.isSpecified,
                                                            *tree.FindListValue(c.parent), filter, members);
        EXPECT_EQ(members.GetSize(), c.members);
    }
}

// The setting that was written, and what else the collection has now.
TEST_F(SupportedFeatureNotifications, TellTheMembersOfCollectionsThatAWriterMakes) {
    capabilities.members = {{Path(kMediaCollection), {kMediaWeight, kMediaSize}},
                            {Path(kInserts), {kAfterPage, kCopies}}};
    manager.Initialize(SETTINGS_CURRENT);
    // From here on the manager also reacts to plain writes, without an import around them.
    manager.AttachToSettings(SETTINGS_CURRENT);
    Notify();
    tree.SetIntegerValue(Path(kMediaCollection, kMediaWeight), 80);
    EXPECT_EQ(Notify(), Told{"[kdrv-settings-send-deferred-notifications media-col media-col/media-size "
                             "media-col/media-weight-metric specified:media-col]"});
    tree.SetIsSpecified(Path(kMediaCollection), false);
    // What goes is told by the members that the collection really holds, so media-size, which was
    // never written, is absent.
    EXPECT_EQ(Notify(), Told{"[media-col media-col/media-weight-metric]"});
    // The path names no item, and the write makes item 0.
    tree.SetIntegerValue(Path(kInserts, kAfterPage), 3);
    EXPECT_EQ(
        Notify(),
        Told{"[insert-sheet insert-sheet/#0 insert-sheet/#0/copies insert-sheet/#0/insert-after-page-number "
             "kdrv-settings-send-deferred-notifications specified:insert-sheet specified:insert-sheet/#0]"});
}

}  // namespace drv
