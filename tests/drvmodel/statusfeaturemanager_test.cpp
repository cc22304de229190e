/*
 * Checks where a StatusFeatureManager takes its features from: the default settings at first, and
 * the tree of current settings once Activate was called. The fixture owns the trees and hands them
 * to the manager, with itself as the source of the defaults. The tests write into the trees and
 * look at the manager's answers, at the list changes that were recorded, and at what an observer
 * of the capabilities is told.
 */
#include "datamodel/datamodeldll/capabilities/statusfeaturemanager.h"

#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/settingstree.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kStateReasons = FeatureNamed("printer-state-reasons");   // a list of options
constexpr tagFeatureEnum kCounter = FeatureNamed("media-status-change-counter");  // an integer
constexpr tagFeatureEnum kAlerts = FeatureNamed("alert-status-col");              // a list of collections
constexpr tagFeatureEnum kAlertText = FeatureNamed("alert-text-brief");           // a text in them
constexpr tagFeatureEnum kDayTimes = FeatureNamed("day-time-periods");            // a list of ranges

// Keeps a pair of capability and feature for each feature that is reported as added, so that a
// test can count the reports. A removal, or a report that isn't quiet, fails the test.
class ListsOfFeatures final : public IListOfFeaturesNotifier {
public:
    void CollectListOfFeaturesChanges(SettingIdWithContext const&, FeatureIdSet const&, FeatureIdSet const&,
                                      Changes&, bool) override {}
    void ReportListOfFeaturesChanges(SettingIdWithContext const& capability, FeatureIdSet const& added,
                                     FeatureIdSet const& removed, bool isQuiet) override {
        EXPECT_TRUE(removed.empty() && isQuiet);
        for (auto const& feature : added)
            reported.emplace_back(static_cast<CapabilityIdWithContext const&>(capability),
                                  feature->GetFeatureEnum());
    }
    std::vector<std::pair<CapabilityIdWithContext, tagFeatureEnum>> reported;
};

class StatusFeatures : public SettingsTree, public IDefaultSettings {
protected:
    DefaultSettingsEnum GetActiveDefaultSettings() const override { return DEFAULT_SETTINGS_OVERRIDDEN; }
    Settings& GetSettings(DefaultSettingsEnum kind) override {
        return kind == DEFAULT_SETTINGS_STANDARD ? standard : overridden;
    }

    ListsOfFeatures lists;
    Settings standard = MakeTree(SETTINGS_DEFAULT);
    Settings overridden = MakeTree(SETTINGS_DEFAULT);
    Settings capabilities = MakeTree(SETTINGS_CAPABILITIES);
    // Built from the lists and trees above, so it has to stay below them: members are made in the
    // order of their declaration.
    StatusFeatureManager manager{policies, lists, capabilities, *this, tree};
};

}  // namespace

TEST_F(StatusFeatures, AreThoseOfTheDefaultsUntilTheCurrentSettingsAreReady) {
    // The counter stands in the defaults alone and the state reasons in the current settings
    // alone, so each answer shows which tree was read.
    overridden.SetIntegerValue(Path(kCounter), 1);
    tree.SetOptionValues(Path(kStateReasons), {});
    struct Case {
        SettingsEnum settings;
        DefaultSettingsEnum defaults;
        bool isHandledBefore, isHandledAfter;
    };
    constexpr Case kCases[] = {
        {SETTINGS_CURRENT, DEFAULT_SETTINGS_ACTIVE, false, true},
        {SETTINGS_DEFAULT, DEFAULT_SETTINGS_ACTIVE, true, false},
        {SETTINGS_DEFAULT, DEFAULT_SETTINGS_STANDARD, false, false},
        {SETTINGS_DEFAULT, DEFAULT_SETTINGS_OVERRIDDEN, true, false},
        {SETTINGS_CAPABILITIES, DEFAULT_SETTINGS_ACTIVE, false, false},
    };
    for (auto const& c : kCases)
        EXPECT_EQ(manager.IsSettingsInstanceHandled(c.settings, c.defaults), c.isHandledBefore);
    EXPECT_TRUE(manager.IsSpecified(Path(), kCounter));
    EXPECT_FALSE(manager.IsSpecified(Path(kStateReasons)));

    manager.Activate();
    for (auto const& c : kCases)
        EXPECT_EQ(manager.IsSettingsInstanceHandled(c.settings, c.defaults), c.isHandledAfter);
    EXPECT_FALSE(manager.IsSpecified(Path(), kCounter));
    FeatureIdSet features;
    manager.GetFeatureIds(Path(), features);
    // A list without options still counts as a feature that is there, while the counter of the
    // defaults is gone.
    ASSERT_EQ(features.size(), 1u);
    EXPECT_EQ(**features.begin(), FeatureId(kStateReasons));
}

TEST_F(StatusFeatures, SupportTheValuesThatTheyHold) {
    manager.Activate();
    tree.SetStringValue(Path(kAlerts, Item{0}, kAlertText), "Jam");
    tree.SetStringValue(Path(kAlerts, Item{1}, kAlertText), "Toner low");
    tree.SetIntegerValue(Path(kCounter), 7);
    tree.SetRangeOfIntegerValues(Path(kDayTimes), {{8, 17}});
    // Item 1 is no longer specified, but its text still counts: the greatest length expected below
    // is 9, that of "Toner low", not the 3 of "Jam".
    tree.SetIsSpecified(Path(kAlerts, Item{1}), false);
    ListOfAttributes alert;
    alert.AddAttribute(Attribute(FeatureId(kAlertText), IntegerValue(5)));  // which is no text
    tree.SetValue(Path(kAlerts, Item{2}), alert.Clone());

    bool isFound = false;
    EXPECT_EQ(manager.GetListOfValuesSettingsReference(Path(kAlerts, kAlertText), isFound).GetSize(), 2u);
    EXPECT_TRUE(isFound);
    // isFound is still true from the call before, so this also shows that the manager sets it back
    // to false.
    EXPECT_EQ(manager.GetListOfValuesSettingsReference(Path(kStateReasons), isFound).GetSize(), 0u);
    EXPECT_FALSE(isFound);

    struct Case {
        FeatureIdWithContext path;
        bool isFound;
        std::int32_t minimum, maximum;
    };
    // A text gives 0 up to the longest length held, an integer its value as both ends, and a range
    // its own bounds, 8 and 17. Where nothing is found, the -1 that went in has to come out
    // unchanged.
    for (auto const& c : {Case{Path(kAlerts, kAlertText), true, 0, 9}, Case{Path(kCounter), true, 7, 7},
                          Case{Path(kDayTimes), true, 8, 17}, Case{Path(kStateReasons), false, -1, -1},
                          Case{Path(kAlerts), false, -1, -1}}) {
        std::int32_t minimum = -1, maximum = -1;
        EXPECT_EQ(manager.GetValueLengthRange(c.path, minimum, maximum), c.isFound);
        EXPECT_EQ(minimum, c.minimum);
        EXPECT_EQ(maximum, c.maximum);
    }
}

TEST_F(StatusFeatures, AreReportedAsCapabilities) {
    changes.RegisterObserver(observer, SETTINGS_CAPABILITIES, Path(kAnyFeature), FEAT_CHANGE_ANY,
                             OBSERVER_PRIORITY_FEATURE_READ_ONLY);
    tree.SetIntegerValue(Path(kCounter), 1);
    overridden.SetStringValue(Path(kAlerts, Item{1}, kAlertText), "Jam");
    // Set in the defaults that are in force, but no status feature, so the observer must not hear
    // of it.
    overridden.SetIntegerValue(Path(kCopies), 1);
    changes.NotifyObservers();
    // The text was set in item 1, yet it is told under #0, together with the list that holds it.
    EXPECT_EQ(observer.told, Told{"[alert-status-col alert-status-col/#0/alert-text-brief]"})
        << "the defaults answer, not yet the current settings";
    manager.Activate();
    observer.told.clear();
    lists.reported.clear();
    // Both trees change the counter, but a single report is expected, since the defaults no longer
    // answer.
    tree.SetIntegerValue(Path(kCounter), 2);
    overridden.SetIntegerValue(Path(kCounter), 2);
    changes.NotifyObservers();
    EXPECT_EQ(observer.told, Told{"[media-status-change-counter]"});
    ASSERT_EQ(lists.reported.size(), 1u);
    EXPECT_EQ(lists.reported[0].first, CapabilityIdWithContext(Path(), CAPTYPE_SUPPORTED_FEATURES));
    EXPECT_EQ(lists.reported[0].second, kCounter);
}

}  // namespace drv
