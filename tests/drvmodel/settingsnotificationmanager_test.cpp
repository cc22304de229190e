/*
 * Reports changes to a SettingsNotificationManager and compares, as text, what observers are then
 * told. Reports gather in the shared observer manager until Notify() delivers them, so a test
 * reports, edits or defers first and looks at the text afterwards. One delivery gives one text,
 * with the paths of value changes first and other kinds of change marked by a prefix. Suspending
 * drops reports, deferring holds them back until the outermost deferral ends, and edits of a list
 * renumber or remove what still waits. Observers of events and the manager of status features are
 * called directly, without Notify().
 */
#include "datamodel/datamodeldll/settings/settingsnotificationmanager.h"

#include <gtest/gtest.h>

#include "base/exception.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/testobserver.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kCopies = FeatureNamed("copies");
constexpr tagFeatureEnum kSides = FeatureNamed("sides");
constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");  // a list of collections
constexpr tagFeatureEnum kAfterPage = FeatureNamed("insert-after-page-number");

class SettingsNotifications : public testing::Test {
protected:
    SettingsNotifications() {
        // Hears of any setting and any kind of change, so that a test also sees what should not
        // have been reported.
        changes.RegisterObserver(observer, SETTINGS_CURRENT, Path(kAnyFeature), FEAT_CHANGE_ANY,
                                 OBSERVER_PRIORITY_FEATURE_READ_ONLY);
    }
    // What the observer is told now: one text, or none when nothing waits for it.
    Told Notify() {
        // Cleared first, so that the result is this delivery alone and nothing from an earlier
        // one.
        observer.told.clear();
        changes.NotifyObservers();
        return observer.told;
    }
    // A change in each item of a list, under two kinds of change.
    void ReportInserts(std::uint32_t count) {
        for (std::uint32_t item = 0; item < count; ++item)
            settings.ReportChange(Path(kInserts, Item{item}, kAfterPage), FEAT_CHANGE_VALUE_CHANGED);
    }

    FeatureChangeObserverManager changes{"Changes"};
    EventObserverManager events{"Events"};
    // Keeps using the two managers above, so it has to be declared after them.
    SettingsNotificationManager settings{SETTINGS_CURRENT, changes, &events};
    TestObserver observer;
};

std::vector<ListOfValuesItemId> Items(std::initializer_list<std::uint32_t> indexes) {
    return {indexes.begin(), indexes.end()};
}

}  // namespace

TEST_F(SettingsNotifications, TellWhatIsReported) {
    SetOfSettingIds paths;
    // An empty set must not even cause an empty text: the observer isn't called at all.
    settings.ReportChangesForSettings(paths, FEAT_CHANGE_VALUE_CHANGED);
    EXPECT_EQ(Notify(), Told{});
    paths.InsertSetting(Path(kCopies));
    // Names no item of the list, and is told as item 0 below.
    paths.InsertSetting(Path(kInserts, kAfterPage));
    settings.ReportChangesForSettings(paths, FEAT_CHANGE_VALUE_CHANGED);
    // A second kind of change for the same setting is kept apart, so copies appears twice in the
    // text.
    settings.ReportChange(Path(kCopies), FEAT_CHANGE_FEATURE_IMPORTED);
    EXPECT_TRUE(settings.HasPendingNotifications());
    EXPECT_EQ(Notify(), Told{"[copies insert-sheet/#0/insert-after-page-number imported:copies]"});
    EXPECT_FALSE(settings.HasPendingNotifications());
}

TEST_F(SettingsNotifications, OfSuspendedSettingsAreOnlyThoseOfListsOfCollections) {
    struct Case {
        bool keepsReporting;
        Told told;
    };
    // Of the reports below, the one for the list itself gets through, and only if the suspension
    // keeps reporting. A setting inside an item and a plain setting are dropped in both cases. The
    // list is reported twice but told once.
    for (auto const& c : {Case{false, {}}, Case{true, {"[insert-sheet]"}}}) {
        settings.SuspendNotifications(c.keepsReporting);
        SetOfSettingIds paths;
        paths.InsertSetting(Path(kInserts));
        paths.InsertSetting(Path(kInserts, Item{0}, kAfterPage));
        settings.ReportChangesForSettings(paths, FEAT_CHANGE_VALUE_CHANGED);
        settings.ReportChange(Path(kInserts), FEAT_CHANGE_VALUE_CHANGED);
        settings.ReportChange(Path(kCopies), FEAT_CHANGE_VALUE_CHANGED);
        settings.ResumeNotifications();
        EXPECT_EQ(Notify(), c.told);
    }
    settings.ResumeNotifications();  // one too many changes nothing
    // If the surplus call had been counted, the next suspension or report could go wrong; this
    // report comes through as usual.
    settings.ReportChange(Path(kCopies), FEAT_CHANGE_VALUE_CHANGED);
    EXPECT_EQ(Notify(), Told{"[copies]"});
}

TEST_F(SettingsNotifications, AreDeferredUntilEarlierObserversHaveBeenServed) {
    TestObserver early;
    changes.RegisterObserver(early, SETTINGS_CURRENT, Path(kSides), FEAT_CHANGE_VALUE_CHANGED,
                             OBSERVER_PRIORITY_DELAYED);
    // Runs while the early observer is being told. Notify() has cleared the other's texts by then,
    // so any text there would mean that it was served too soon.
    early.answer = [&] { EXPECT_EQ(observer.told, Told{}); };
    {
        // Deferrals nest. The end of the inner one sends nothing; both changes are still deferred
        // after it.
        DeferSettingsNotifications const outer(settings);
        {
            DeferSettingsNotifications const inner(settings);
            settings.ReportChange(Path(kInserts, Item{3}, kAfterPage), FEAT_CHANGE_VALUE_CHANGED);
            settings.ReportChange(Path(kSides), FEAT_CHANGE_VALUE_CHANGED);
        }
        // Asks for the setting together with the kind of change: the same setting with another
        // kind is not deferred.
        EXPECT_TRUE(settings.IsChangeDeferred(Path(kSides), FEAT_CHANGE_VALUE_CHANGED));
        EXPECT_FALSE(settings.IsChangeDeferred(Path(kSides), FEAT_CHANGE_STATE_CHANGED));
        // Renumbers what is deferred too. Two items before item 3 go, so its change is told for
        // item 1.
        settings.ReportListItemsDeleted(Path(kInserts), Items({0, 1}));
        EXPECT_EQ(Notify(), Told{}) << "not before the outer deferral ends";
    }
    // The end of the deferral passes the changes on, but this observer still has to wait for
    // Notify().
    EXPECT_EQ(early.told, Told{});
    EXPECT_EQ(
        Notify(),
        Told{"[insert-sheet/#1/insert-after-page-number kdrv-settings-send-deferred-notifications sides]"})
        << "all in one run, with the marker";
    EXPECT_EQ(early.told, Told{"[sides]"});
    EXPECT_FALSE(settings.HasDeferredNotifications());
}

TEST_F(SettingsNotifications, OfACopyAreDeferredToo) {
    {
        DeferSettingsNotifications const deferral(settings);
    }
    // Copied after the original has been through a deferral. The copy must be able to defer by
    // itself and report to the same observers.
    SettingsNotificationManager copy = settings;
    {
        DeferSettingsNotifications const deferral(copy);
        copy.ReportChange(Path(kCopies), FEAT_CHANGE_VALUE_CHANGED);
    }
    EXPECT_EQ(Notify(), Told{"[copies kdrv-settings-send-deferred-notifications]"});
}

TEST_F(SettingsNotifications, OutliveAnExceptionInsideADeferral) {
    TestObserver failing;
    changes.RegisterObserver(failing, SETTINGS_CURRENT, Path(kAnyFeature), FEAT_CHANGE_ANY, 0);
    // Throws each time it is told of something, also when that happens as the deferral ends.
    failing.answer = [] { Throw<ExceptionFeatureNotFound>("Test"); };
    try {
        DeferSettingsNotifications const deferral(settings);
        settings.ReportChange(Path(kCopies), FEAT_CHANGE_VALUE_CHANGED);
        // The deferral ends while this exception is on its way. If the observer's exception left
        // the destructor at that moment, C++ would terminate the program.
        Throw<ExceptionFeatureNotFound>("Test");
    } catch (ExceptionFeatureNotFound const&) {
    }
    // Otherwise Notify() would run into the same exception. The deferred change must have survived
    // both.
    failing.answer = nullptr;
    EXPECT_EQ(Notify(), Told{"[copies kdrv-settings-send-deferred-notifications]"});
}

// Whoever hears at once may answer with a change, which must not be lost on the others.
TEST_F(SettingsNotifications, WaitForTheEndOfASuspension) {
    TestObserver immediate;
    changes.RegisterObserver(immediate, SETTINGS_CURRENT, Path(kAnyFeature), FEAT_CHANGE_ANY, 0);
    bool hasAnswered = false;
    immediate.answer = [&] {
        // Answers the first time only; its own change comes back to it, and it would go on
        // answering without end.
        if (!std::exchange(hasAnswered, true)) settings.ReportChange(Path(kCopies));
    };
    {
        // The deferral is destroyed first, with the suspension still in force. If the observer
        // were told then, its answer would be dropped, as copies is not a list. That copies is
        // told below shows that it was told after the suspension.
        DisableSettingsNotifications const suspension(settings, true);
        DeferSettingsNotifications const deferral(settings);
        settings.ReportChange(Path(kInserts));
    }
    EXPECT_EQ(Notify(), Told{"[copies insert-sheet kdrv-settings-send-deferred-notifications]"});
}

TEST_F(SettingsNotifications, FollowTheItemsOfAList) {
    struct Case {
        std::function<void()> edit;
        Told told;
    };
    auto const list = Path(kInserts);
    // Five items have a change waiting. Deleting 3 and 1 leaves 0, 2 and 4, which become 0, 1 and
    // 2. Deleting all with 5 leaves no item's change, with 0 it leaves all five. The changes of
    // the list itself and of copies stay in each case.
    for (auto const& c :
         {Case{[&] { settings.ReportListItemsDeleted(list, Items({3, 1})); },
               {"[copies insert-sheet insert-sheet/#0/insert-after-page-number "
                "insert-sheet/#1/insert-after-page-number insert-sheet/#2/insert-after-page-number]"}},
          Case{[&] { settings.ReportAllListItemsDeleted(list, 5); }, {"[copies insert-sheet]"}},
          Case{[&] { settings.ReportAllListItemsDeleted(list, 0); },
               {"[copies insert-sheet insert-sheet/#0/insert-after-page-number "
                "insert-sheet/#1/insert-after-page-number insert-sheet/#2/insert-after-page-number "
                "insert-sheet/#3/insert-after-page-number insert-sheet/#4/insert-after-page-number]"}}}) {
        // The edit has to come last, since it works on the changes already reported.
        auto const reportAndEdit = [&] {
            settings.ReportChange(list);
            settings.ReportChange(Path(kCopies));
            ReportInserts(5);
            c.edit();
        };
        reportAndEdit();
        EXPECT_EQ(Notify(), c.told);
        {
            DeferSettingsNotifications const deferral(settings);
            reportAndEdit();
        }
        // The deferred run must tell the same plus the marker, which goes before the closing
        // bracket: "[copies insert-sheet]" becomes "[copies insert-sheet" and the marker and "]".
        std::string const& told = c.told[0];
        EXPECT_EQ(Notify(),
                  Told{told.substr(0, told.size() - 1) + " kdrv-settings-send-deferred-notifications]"})
            << "deferred";
    }
}

TEST_F(SettingsNotifications, SwapWithTheirItems) {
    settings.ReportChange(Path(kInserts, Item{0}, kAfterPage), FEAT_CHANGE_VALUE_CHANGED);
    settings.ReportChange(Path(kInserts, Item{1}, kCopies), FEAT_CHANGE_STATE_CHANGED);
    ListOfValuesItemId const zero(0), one(1);
    // Each pair is an old and a new number, and both apply together. One after the other, the
    // change of item 0 would move to 1 and straight back. The kind of change moves along with its
    // item.
    settings.ReportListItemsReordered(Path(kInserts), {{zero, one}, {one, zero}});
    EXPECT_EQ(Notify(), Told{"[insert-sheet/#1/insert-after-page-number state:insert-sheet/#0/copies]"});
    settings.ReportListItemsReordered(Path(kInserts), {{zero, one}, {one, zero}});
    EXPECT_EQ(Notify(), Told{}) << "what has been told doesn't come again";
}

TEST_F(SettingsNotifications, RenumberWhatAnObserverIsStillReading) {
    struct : TestObserver {
        void ProcessNotification(INotification const& notification, unsigned priority) override {
            // Comes before the base class turns the notification into text, so the text shows
            // whether the notification in hand has followed the deletion.
            settings->ReportListItemsDeleted(Path(kInserts), Items({0}));
            TestObserver::ProcessNotification(notification, priority);
        }
        SettingsNotificationManager* settings;
    } reading;
    reading.settings = &settings;
    // Registered for item 1 and served before the fixture's observer. Both are told of item 0: the
    // change of the deleted item is gone, and that of item 1 has taken its number.
    changes.RegisterObserver(reading, SETTINGS_CURRENT, Path(kInserts, Item{1}, kAfterPage),
                             FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_FEATURE_SYNC);
    ReportInserts(2);
    EXPECT_EQ(Notify(), Told{"[insert-sheet/#0/insert-after-page-number]"});
    EXPECT_EQ(reading.told, Told{"[insert-sheet/#0/insert-after-page-number]"});
}

TEST_F(SettingsNotifications, OfDeletedSettingsAreTakenBack) {
    SetOfSettingIds deleted;
    deleted.InsertSetting(Path(kCopies));
    settings.ReportChange(Path(kCopies), FEAT_CHANGE_VALUE_CHANGED);
    settings.ReportChange(Path(kCopies), FEAT_CHANGE_FEATURE_IMPORTED);
    // Takes back the given kind alone; the import of the same setting is still told.
    settings.RevokeNotificationsForDeletedSettings(deleted, FEAT_CHANGE_VALUE_CHANGED);
    EXPECT_EQ(Notify(), Told{"[imported:copies]"});
    {
        DeferSettingsNotifications const deferral(settings);
        settings.ReportChange(Path(kCopies), FEAT_CHANGE_VALUE_CHANGED);
        settings.RevokeNotificationsForDeletedSettings(deleted, FEAT_CHANGE_ANY);
    }
    // Nothing is left to send after the deferral, so not even the marker comes.
    EXPECT_EQ(Notify(), Told{});
}

TEST_F(SettingsNotifications, TellEventObserversOfListEditsAtOnce) {
    struct : TestObserver {
        void ProcessNotification(INotification const& notification, unsigned) override {
            auto const& event = static_cast<EventWithFeatureNotification const&>(notification);
            lists.push_back(event.GetFeatureIdWithContext());
            // Read during the call. Without item 1 the third item has index 1; the renumbering
            // from 2 to 0 gives it index 0.
            lastIndex = event.GetListItemMoves()->GetNewIndex(2);
        }
        std::vector<FeatureIdWithContext> lists;
        std::optional<std::uint32_t> lastIndex;  // of the item that was the third
    } eventObserver;
    events.RegisterObserver(eventObserver, EventObserverSubject(EVENT_ANY), OBSERVER_PRIORITY_EVENT_DEFAULT);

    auto const deleted = Items({1});
    settings.ReportListItemsDeleted(Path(kInserts), deleted);
    EXPECT_EQ(eventObserver.lastIndex, 1u);
    ListOfValues::Renumberings const renumberings{{ListOfValuesItemId(2), ListOfValuesItemId(0)}};
    settings.ReportListItemsReordered(Path(kInserts), renumberings);
    EXPECT_EQ(eventObserver.lastIndex, 0u);
    // Deleting no items is no event, so the number of lists stays at 2.
    settings.ReportListItemsDeleted(Path(kInserts), {});
    EXPECT_EQ(eventObserver.lists.size(), 2u);

    // Shares the event observers with the fixture's manager, so its events would land in the same
    // list. The deletion adds none, the reordering one.
    SettingsNotificationManager defaults(SETTINGS_DEFAULT, changes, &events);
    defaults.ReportListItemsDeleted(Path(kInserts), deleted);
    EXPECT_EQ(eventObserver.lists.size(), 2u) << "deletions count in the current settings only";
    defaults.ReportListItemsReordered(Path(kInserts), renumberings);
    EXPECT_EQ(eventObserver.lists.size(), 3u);
}

TEST_F(SettingsNotifications, TellOfNewValuesForTheCapabilitiesThatFollowFromThem) {
    struct : IStatusFeatureManager {
        void ReportCapabilitiesChangesForAnyStatusFeatureValueChanges(
            SettingsInstanceId const&, SetOfSettingIds const& changed) override {
            sizes.push_back(changed.GetSize());
        }
        std::vector<std::size_t> sizes;
    } statusFeatures;
    settings.SetStatusFeatureManager(&statusFeatures);
    // Has no new value and must not lead to a call. The value change after it leads to one, with a
    // set of one setting.
    settings.ReportChange(Path(kCopies), FEAT_CHANGE_STATE_CHANGED);
    settings.ReportChange(Path(kCopies), FEAT_CHANGE_VALUE_CHANGED);
    EXPECT_EQ(statusFeatures.sizes, std::vector<std::size_t>{1});
}

}  // namespace drv
