/*
 * Checks how observer managers carry news to those who registered for it. A reported feature
 * change reaches observers of the immediate priority on the spot and waits for the others until a
 * later delivery, which hands them what has gathered as one bundle, earlier priorities first. The
 * observers note what they hear in told and may run an answer, so that changes, revocations,
 * departures and exceptions happen in the middle of a delivery. A bare name in told is a single
 * notification, brackets are a bundle. Events go out at once by priority, and a manager can itself
 * observe another one.
 */
#include <gtest/gtest.h>

#include <random>

#include "base/exception.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/observermanager/featurechangeobservermanager.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/testobserver.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kCopies = FeatureNamed("copies");
constexpr tagFeatureEnum kSides = FeatureNamed("sides");
constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
constexpr tagFeatureEnum kAfterPage = FeatureNamed("insert-after-page-number");

class FeatureChangeObservers : public testing::Test {
protected:
    // The defaults fit what Change reports, a changed value in the current settings, so that a
    // test names only what it varies. The manager takes the tree first and the priority last,
    // hence the shuffled arguments.
    void Register(TestObserver& observer, SettingIdWithContext const& path, unsigned priority,
                  FeatureChangeEnum change = FEAT_CHANGE_VALUE_CHANGED,
                  SettingsEnum settings = SETTINGS_CURRENT) {
        manager.RegisterObserver(observer, settings, path, change, priority);
    }
    void Unregister(TestObserver& observer, SettingIdWithContext const& path, unsigned priority,
                    FeatureChangeEnum change = FEAT_CHANGE_VALUE_CHANGED,
                    SettingsEnum settings = SETTINGS_CURRENT) {
        manager.UnregisterObserver(observer, settings, path, change, priority);
    }
    // The parts make up one path, so kInserts, Item{3}, kAfterPage is a single change deep in the
    // tree. Observers of deferred priorities hear nothing yet when this returns.
    template <class... Parts>
    void Change(Parts... path) {
        manager.AddFeatureChangeNotification(SETTINGS_CURRENT, SharedPath(path...),
                                             FEAT_CHANGE_VALUE_CHANGED);
    }

    // Declared before the observers and so destroyed after them: the manager is still there when
    // they go.
    FeatureChangeObserverManager manager{"TestManager"};
    TestObserver first, second;
};

}  // namespace

TEST_F(FeatureChangeObservers, HearAtOnceOrInOneBundle) {
    Register(first, Path(kCopies), OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    Register(second, Path(kCopies), OBSERVER_PRIORITY_CONSTRAINTS);
    Register(second, Path(kSides), OBSERVER_PRIORITY_CONSTRAINTS);
    Change(kCopies);
    Change(kSides);
    // The second copies is one more call for the immediate observer, but in the waiting bundle it
    // falls together with the first: three changes become two entries.
    Change(kCopies);
    EXPECT_EQ(first.told, (Told{"copies", "copies"}));
    EXPECT_EQ(second.told, Told{});
    manager.NotifyObservers();
    manager.NotifyObservers();
    EXPECT_EQ(second.told, Told{"[copies sides]"});
}

TEST_F(FeatureChangeObservers, HearWhatThoseBeforeThemHaveChanged) {
    Register(second, Path(kCopies), OBSERVER_PRIORITY_CONSTRAINTS);
    Register(second, Path(kSides), OBSERVER_PRIORITY_CONSTRAINTS);
    // Registered last but served first, as the priority decides and not the order of registering.
    // Its answer adds sides while copies already waits for second, and both arrive in the same
    // bundle.
    Register(first, Path(kCopies), OBSERVER_PRIORITY_FEATURE_SYNC_HIGH);
    first.answer = [&] { Change(kSides); };
    Change(kCopies);
    manager.NotifyObservers();
    EXPECT_EQ(second.told, Told{"[copies sides]"});
}

TEST_F(FeatureChangeObservers, HearWhereChangesComeFrom) {
    Register(first, Path(kCopies), OBSERVER_PRIORITY_FEATURE_SYNC);
    Register(second, Path(kCopies), OBSERVER_PRIORITY_CONSTRAINTS);
    Register(second, Path(kSides), OBSERVER_PRIORITY_CONSTRAINTS);
    // The second origin is what an answer to the change counts as. Answers to an undo or to stored
    // settings are the user's, while those to a job ticket still belong to the ticket.
    struct Case {
        ChangeOrigin origin, ofAnswers;
    };
    for (auto const& c : {Case{ChangeOrigin::kUndo, ChangeOrigin::kUser},
                          {ChangeOrigin::kStoredSettings, ChangeOrigin::kUser},
                          {ChangeOrigin::kJobTicket, ChangeOrigin::kJobTicket},
                          {ChangeOrigin::kUser, ChangeOrigin::kUser}})
        for (bool const isAnswered : {false, true}) {
            first.answer = [&] {
                if (isAnswered) Change(kSides);
            };
            {
                // The origin holds for this block, which ends before NotifyObservers runs. It has
                // to travel with the waiting change, or first would be told a wrong one.
                ChangesFrom const origin(c.origin, manager);
                Change(kCopies);
            }
            manager.NotifyObservers();
            EXPECT_EQ(first.origin, c.origin);
            // A bundle has a single origin. When first answers an undone copies with sides, second
            // gets both together, and the bundle counts as the user's.
            EXPECT_EQ(second.origin, isAnswered ? c.ofAnswers : c.origin);
        }
}

TEST_F(FeatureChangeObservers, AreServedInsideADeliveryOnlyIfTheyComeEarlier) {
    TestObserver third;
    Register(first, Path(kSides), OBSERVER_PRIORITY_FEATURE_SYNC);
    Register(second, Path(kCopies), OBSERVER_PRIORITY_CONSTRAINTS);
    Register(third, Path(kSides), OBSERVER_PRIORITY_DELAYED);
    // The inner NotifyObservers serves first, whose priority comes before the one being served,
    // and leaves third alone. The outer call reaches third once second is done, so the order of
    // priorities holds in spite of the nesting.
    second.answer = [&] {
        Change(kSides);
        manager.NotifyObservers();
        EXPECT_EQ(first.told, Told{"[sides]"});
        EXPECT_EQ(third.told, Told{});
    };
    Change(kCopies);
    manager.NotifyObservers();
    EXPECT_EQ(second.told.size(), 1u);
    EXPECT_EQ(third.told, Told{"[sides]"});
}

TEST_F(FeatureChangeObservers, HearOfMatchingTreesPathsAndChanges) {
    struct Case {
        SettingsEnum settings;
        FeatureIdWithContext path;
        FeatureChangeEnum change;
        bool hears;
    };
    auto const insert = Path(kInserts, Item{3}, kAfterPage);
    // A path without wildcards must fit from the root: insert-after-page-number alone doesn't hear
    // of the one below insert-sheet. kAnyFeature stands for one part or several: in front it
    // covers insert-sheet/#3, in the middle the item, and at the end both parts that remain.
    for (auto const& c : {Case{SETTINGS_CURRENT, insert, FEAT_CHANGE_VALUE_CHANGED, true},
                          Case{SETTINGS_DEFAULT, insert, FEAT_CHANGE_VALUE_CHANGED, false},
                          Case{SETTINGS_CURRENT, insert, FEAT_CHANGE_STATE_CHANGED, false},
                          Case{SETTINGS_CURRENT, Path(kAfterPage), FEAT_CHANGE_VALUE_CHANGED, false},
                          Case{SETTINGS_ANY, insert, FEAT_CHANGE_ANY, true},
                          Case{SETTINGS_ANY, insert, FEAT_CHANGE_ANY_BUT_PARENT_SPECIFIED_OR_CREATED, true},
                          Case{SETTINGS_CURRENT, Path(kAnyFeature), FEAT_CHANGE_VALUE_CHANGED, true},
                          Case{SETTINGS_CURRENT, Path(kAnyFeature), FEAT_CHANGE_STATE_CHANGED, false},
                          Case{SETTINGS_DEFAULT, Path(kAnyFeature), FEAT_CHANGE_ANY, false},
                          Case{SETTINGS_CURRENT, Path(kAnyFeature, kAfterPage), FEAT_CHANGE_ANY, true},
                          Case{SETTINGS_CURRENT, Path(kAnyFeature, kCopies), FEAT_CHANGE_ANY, false},
                          Case{SETTINGS_ANY, Path(kInserts, kAnyFeature, kAfterPage), FEAT_CHANGE_ANY, true},
                          Case{SETTINGS_ANY, Path(kInserts, kAnyFeature), FEAT_CHANGE_ANY, true}}) {
        SCOPED_TRACE(testing::Message() << c.settings << " " << c.change << " " << &c.path);
        TestObserver observer;
        Register(observer, c.path, OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION, c.change, c.settings);
        Change(kInserts, Item{3}, kAfterPage);
        EXPECT_EQ(observer.told.size(), c.hears ? 1u : 0u);
        // Unregistering with the very arguments of Register must leave nothing, also where a
        // wildcard for tree or change took in many combinations.
        Unregister(observer, c.path, OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION, c.change, c.settings);
        EXPECT_FALSE(manager.HasObservers());
    }
}

TEST_F(FeatureChangeObservers, CanLeaveForSomeOfTheChangesThatTheyRegisteredFor) {
    // Priority 0 tells at once, so told can be read right after a change without NotifyObservers.
    Register(first, Path(kCopies), 0, FEAT_CHANGE_ANY, SETTINGS_ANY);
    Unregister(first, Path(kCopies), 0, FEAT_CHANGE_VALUE_CHANGED, SETTINGS_CURRENT);
    Change(kCopies);
    EXPECT_EQ(first.told, Told{});
    for (int change = FEAT_CHANGE_STATE_CHANGED; change < FEAT_CHANGE_NO_MORE_FEAT_CHANGES; ++change)
        if (change != FEAT_CHANGE_ANY_BUT_PARENT_SPECIFIED_OR_CREATED)
            for (int settings = SETTINGS_CURRENT; settings <= SETTINGS_TEMP; ++settings)
                manager.AddFeatureChangeNotification(SettingsEnum(settings), SharedPath(kCopies),
                                                     FeatureChangeEnum(change));
    // A wildcard is good for registering but not for reporting, so this adds nothing to the count
    // below.
    manager.AddFeatureChangeNotification(SETTINGS_DEFAULT, SharedPath(kCopies), FEAT_CHANGE_ANY);
    // Seven times twelve is 84 pairs of change and tree, less the one that was left: 83 calls.
    EXPECT_EQ(first.told.size(), 7u * 12 - 1) << "nothing changes in any way";
}

TEST_F(FeatureChangeObservers, SeeThePathForWhichTheyRegistered) {
    struct : TestObserver {
        void ProcessNotification(INotification const& notification, unsigned) override {
            // The cast holds for priority 0, where the notification is one change. A deferred
            // priority would bring a bundle instead.
            auto const& change = static_cast<FeatureChangeNotification const&>(notification);
            registered.emplace_back(*change.GetOriginallyRegisteredSetting());
        }
        std::vector<FeatureIdWithContext> registered;
    } observer;
    Register(observer, Path(kAnyFeature, kAfterPage), 0);
    Register(observer, Path(kInserts, Item{3}, kAfterPage), 0);
    Change(kInserts, Item{3}, kAfterPage);
    // One observer with two fitting registrations is called for both. The exact path comes first
    // although the wildcard was registered before it.
    ASSERT_EQ(observer.registered.size(), 2u);
    EXPECT_EQ(observer.registered[0], Path(kInserts, Item{3}, kAfterPage));
    EXPECT_EQ(observer.registered[1], Path(kAnyFeature, kAfterPage));
}

TEST_F(FeatureChangeObservers, WhoKeepsTellingItselfTheSameLosesItInTheEnd) {
    Register(first, Path(kCopies), OBSERVER_PRIORITY_CONSTRAINTS);
    first.answer = [&] { Change(kCopies); };
    Change(kCopies);
    manager.NotifyObservers();
    // One call for the test's own Change and eleven for the answers. After that the manager drops
    // the repeated change, and NotifyObservers returns.
    EXPECT_EQ(first.told.size(), 12u);
}

TEST_F(FeatureChangeObservers, WhoKeepsTellingItselfSomethingNewLosesItInTheEnd) {
    // Far more items than will be told, so that the end comes from the manager and not from a lack
    // of registrations.
    for (std::uint32_t item = 0; item < 100; ++item)
        Register(first, Path(kInserts, Item{item}), OBSERVER_PRIORITY_CONSTRAINTS);
    first.answer = [&, item = 0u]() mutable { Change(kInserts, Item{++item}); };
    Change(kInserts, Item{0});
    manager.NotifyObservers();
    // Items 0 to 20 are told, and the item 21 that the last answer reports is lost. Paths that are
    // new in each round get more rounds than the twelve of one that repeats.
    EXPECT_EQ(first.told.size(), 21u);
}

TEST_F(FeatureChangeObservers, WhoKeepEachOtherBusyComeToAnEnd) {
    Register(first, Path(kCopies), OBSERVER_PRIORITY_FEATURE_SYNC);
    Register(second, Path(kSides), OBSERVER_PRIORITY_CONSTRAINTS);
    first.answer = [&] { Change(kSides); };
    second.answer = [&] { Change(kCopies); };
    Change(kCopies);
    manager.NotifyObservers();
    EXPECT_GE(first.told.size(), 1000u) << "many changes in one go are no loop";
    EXPECT_LE(first.told.size(), 3000u);

    // Without answers the loop can't start over, and the manager must deliver again after it has
    // cut one short.
    first.answer = second.answer = nullptr;
    Change(kSides);
    manager.NotifyObservers();
    EXPECT_EQ(second.told.back(), "[sides]") << "the next change is told again";
}

TEST_F(FeatureChangeObservers, WaitUntilNotificationIsEnabledAgain) {
    Register(first, Path(kCopies), OBSERVER_PRIORITY_CONSTRAINTS);
    // If this earned a credit, the two disables below would be evened out by a single enable, and
    // first would hear too early.
    manager.EnableObserverNotification();  // one too many changes nothing
    manager.DisableObserverNotification();
    manager.DisableObserverNotification();
    Change(kCopies);
    manager.EnableObserverNotification();
    manager.NotifyObservers();
    EXPECT_EQ(first.told, Told{});
    // The enable that evens out the count delivers what has waited, with no NotifyObservers after
    // it.
    manager.EnableObserverNotification();
    EXPECT_EQ(first.told, Told{"[copies]"});
}

TEST_F(FeatureChangeObservers, HearTheReplacementOfWhatWaitsForThem) {
    Register(first, Path(kCopies), OBSERVER_PRIORITY_CONSTRAINTS);
    Register(first, Path(kSides), OBSERVER_PRIORITY_CONSTRAINTS);
    // Has no copies waiting, so the replacement passes it by although it is registered for sides.
    Register(second, Path(kSides), OBSERVER_PRIORITY_CONSTRAINTS);
    TestObserver immediate;
    // Is told of the new change at once, without having waited for the old one. Its answer is a
    // change in its own right and not part of the replacement, which is why second hears of
    // sides/#1.
    Register(immediate, Path(kSides), OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    immediate.answer = [&] { Change(kSides, Item{1}); };
    Register(second, Path(kSides, Item{1}), OBSERVER_PRIORITY_CONSTRAINTS);

    Change(kCopies);
    FeatureChangeNotification const copies(SETTINGS_CURRENT, SharedPath(kCopies), FEAT_CHANGE_VALUE_CHANGED);
    FeatureChangeNotification const sides(SETTINGS_CURRENT, SharedPath(kSides), FEAT_CHANGE_VALUE_CHANGED);
    manager.ReplaceNotification(copies, sides);
    manager.NotifyObservers();
    EXPECT_EQ(first.told, Told{"[sides]"});
    EXPECT_EQ(immediate.told, Told{"sides"});
    EXPECT_EQ(second.told, Told{"[sides/#1]"}) << "what else changes meanwhile is told to all";
}

TEST_F(FeatureChangeObservers, AreToldOfAnEmptyBundleWhenAllWasRevoked) {
    Register(first, Path(kAnyFeature), OBSERVER_PRIORITY_CONSTRAINTS, FEAT_CHANGE_ANY);
    Change(kCopies);
    Change(kInserts, Item{1}, kAfterPage);
    Change(kSides);
    manager.RevokeFeatureChangeNotification(SETTINGS_CURRENT, Path(kCopies), FEAT_CHANGE_VALUE_CHANGED);
    // The tree doesn't fit, as sides changed in the current settings. Nothing is taken back, and
    // sides stays in the bundle.
    manager.RevokeFeatureChangeNotification(SETTINGS_DEFAULT, Path(kSides), FEAT_CHANGE_VALUE_CHANGED);
    manager.NotifyObservers();
    Change(kCopies);
    // Takes back all that waits, yet the delivery goes ahead: an observer has to cope with a
    // bundle that has nothing in it.
    manager.RevokeFeatureChangeNotification(SETTINGS_ANY, Path(kAnyFeature), FEAT_CHANGE_ANY);
    manager.NotifyObservers();
    EXPECT_EQ(first.told, (Told{"[insert-sheet/#1/insert-after-page-number sides]", "[]"}));
}

TEST_F(FeatureChangeObservers, MayLeaveAndComeBackWhileTheyAreTold) {
    for (auto* const observer : {&first, &second}) Register(*observer, Path(kCopies), 0);
    first.answer = [&] { Unregister(first, Path(kCopies), 0); };
    // Coming back during the call must not bring the same change a second time, or the delivery
    // would feed itself. Two changes make two calls.
    second.answer = [&] {
        Unregister(second, Path(kCopies), 0);
        Register(second, Path(kCopies), 0);
    };
    Change(kCopies);
    Change(kCopies);
    EXPECT_EQ(first.told.size(), 1u);
    EXPECT_EQ(second.told.size(), 2u);
}

TEST_F(FeatureChangeObservers, AreNotToldOnceTheyAreGone) {
    auto gone = std::make_unique<TestObserver>();
    Register(*gone, Path(kCopies), 0);
    Register(*gone, Path(kCopies), OBSERVER_PRIORITY_CONSTRAINTS);
    Register(first, Path(kCopies), OBSERVER_PRIORITY_FEATURE_SYNC);
    // first is served before the constraints priority, so the other observer dies while a bundle
    // still waits for it. In the second round the pointer is already empty and the reset does
    // nothing.
    first.answer = [&] { gone.reset(); };
    Change(kCopies);
    manager.NotifyObservers();
    // Puts the immediate registration to the test: a leftover would now call a destroyed object.
    Change(kCopies);
    manager.NotifyObservers();
    EXPECT_EQ(first.told.size(), 2u);
    Unregister(first, Path(kCopies), OBSERVER_PRIORITY_FEATURE_SYNC);
    EXPECT_FALSE(manager.HasObservers()) << "nothing is left of the one that didn't unregister";
}

TEST_F(FeatureChangeObservers, AreToldOfAllChangesThoughOneThrows) {
    struct Foreign {};
    struct Case {
        std::function<void()> fail;
        bool isStandard;
    };
    for (auto const& c :
         {Case{[] { throw Foreign(); }, false}, Case{[] { Throw<ExceptionFeatureNotFound>("Test"); }, true}})
        for (unsigned const priority : {0u, unsigned{OBSERVER_PRIORITY_FEATURE_SYNC}}) {
            SCOPED_TRACE(testing::Message() << "standard: " << c.isStandard << ", priority " << priority);
            TestObserver failing, last;
            Register(failing, Path(kCopies), priority);
            Register(last, Path(kCopies), OBSERVER_PRIORITY_CONSTRAINTS);
            failing.answer = c.fail;
            auto const changeAndNotify = [&] {
                Change(kCopies);
                manager.NotifyObservers();
            };
            if (c.isStandard) {
                EXPECT_THROW(changeAndNotify(), ExceptionFeatureNotFound);
                // At priority 0 the exception leaves Change itself, and the NotifyObservers in the
                // lambda isn't reached. This call gives last its first bundle in that case.
                manager.NotifyObservers();
            } else {
                changeAndNotify();
            }
            failing.answer = nullptr;
            changeAndNotify();
            // A foreign exception doesn't reach the caller, but an immediate observer that throws
            // one is dropped and misses the second change. With a deferred priority or a standard
            // exception it stays registered and is told twice.
            bool const hasLostRegistration = !c.isStandard && priority == 0;
            EXPECT_EQ(failing.told.size(), hasLostRegistration ? 1u : 2u);
            EXPECT_EQ(last.told, (Told{"[copies]", "[copies]"}));
        }
}

TEST_F(FeatureChangeObservers, DoNotHearWhatSomebodyTakesBackAsItIsTold) {
    Register(first, Path(kCopies), OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    Register(second, Path(kCopies), OBSERVER_PRIORITY_CONSTRAINTS);
    Register(second, Path(kSides), OBSERVER_PRIORITY_CONSTRAINTS);
    // Runs inside Change(kCopies), while that change is still being handed out. It must not be
    // left in the bundle for second, whereas sides, reported before, stays.
    first.answer = [&] {
        manager.RevokeFeatureChangeNotification(SETTINGS_CURRENT, Path(kCopies), FEAT_CHANGE_VALUE_CHANGED);
    };
    Change(kSides);
    Change(kCopies);
    manager.NotifyObservers();
    EXPECT_EQ(second.told, Told{"[sides]"});
}

// Registrations come and go at random, with and without wildcards. What an observer hears must be what a
// plain list of its registrations says.
TEST_F(FeatureChangeObservers, HearWhatAListOfTheirRegistrationsSays) {
    using Subject = std::tuple<SettingsEnum, FeatureIdWithContext, FeatureChangeEnum>;
    std::mt19937 random(1);
    auto const oneOf = [&](auto const& all) { return *(std::begin(all) + random() % std::size(all)); };
    // The first four have no wildcards, and the reported path is drawn from them by random() % 4.
    // A new path with a wildcard belongs further down.
    std::vector const paths{Path(kCopies),
                            Path(kSides),
                            Path(kInserts, Item{0}, kCopies),
                            Path(kInserts, Item{1}, kCopies),
                            Path(kAnyFeature),
                            Path(kAnyFeature, kCopies),
                            Path(kInserts, kAnyFeature, kCopies),
                            Path(kInserts, kAnyFeature)};
    SettingsEnum const trees[] = {SETTINGS_ANY, SETTINGS_CURRENT, SETTINGS_DEFAULT};
    FeatureChangeEnum const changes[] = {FEAT_CHANGE_ANY, FEAT_CHANGE_ANY_BUT_PARENT_SPECIFIED_OR_CREATED,
                                         FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED, FEAT_CHANGE_VALUE_CHANGED};

    // Only wildcards in the path are registered as they are. The others stand for all that they match.
    std::set<Subject> registered;
    auto const forEachSubject = [&](Subject const& subject, auto apply) {
        auto const& [tree, path, change] = subject;
        // A wildcard path stays one entry with its tree and change as given, so a narrower
        // unregistering leaves it whole. Plain copies with any tree and any change becomes four
        // entries instead, two trees times two exact changes, which can go one by one.
        if (path.ContainsWildcards()) return apply(subject);
        for (SettingsEnum const exactTree : trees)
            for (FeatureChangeEnum const exactChange : changes)
                if (exactTree != SETTINGS_ANY && !FeatureChangeId(exactChange).IsWildcard() &&
                    SettingsInstanceId(exactTree).IsEqualWithWildcardsOnlyOnRight(tree) &&
                    FeatureChangeId(exactChange).IsEqualWithWildcardsOnlyOnRight(change))
                    apply(Subject(exactTree, path, exactChange));
    };

    for (int step = 0; step < 20000; ++step) {
        Subject const subject(oneOf(trees), oneOf(paths), oneOf(changes));
        auto const& [tree, path, change] = subject;
        // Unregistering may hit something that isn't there. The set ignores that, as it ignores a
        // second registration of the same, and the manager has to do likewise.
        if (random() % 2) {
            Register(first, path, 0, change, tree);
            forEachSubject(subject, [&](Subject const& each) { registered.insert(each); });
        } else {
            Unregister(first, path, 0, change, tree);
            forEachSubject(subject, [&](Subject const& each) { registered.erase(each); });
        }
        ASSERT_EQ(manager.HasObservers(), !registered.empty());

        FeatureChangeObserverSubject const sent(SETTINGS_CURRENT, paths[random() % 4].Clone(),
                                                oneOf(std::array{changes[2], changes[3]}));
        // An observer is called once for each entry that fits, not once per change. If both copies
        // and the wildcard for any feature fit, a change of copies counts two.
        auto const matches = std::count_if(registered.begin(), registered.end(), [&](Subject const& each) {
            return sent.IsEqualWithWildcardsOnlyOnRight(FeatureChangeObserverSubject(
                std::get<0>(each), std::get<1>(each).Clone(), std::get<2>(each)));
        });
        first.told.clear();
        manager.AddFeatureChangeNotification(SETTINGS_CURRENT, sent.GetSettingIdWithContext(),
                                             sent.GetFeatureChangeId());
        ASSERT_EQ(first.told.size(), static_cast<std::size_t>(matches)) << "step " << step;
    }
}

TEST(EventObservers, HearAtOnceByPriority) {
    EventObserverManager manager("TestManager");
    TestObserver first, second, other;
    EventObserverSubject const add(EVENT_DRIVER_UI_ADD);
    manager.RegisterObserver(second, add, OBSERVER_PRIORITY_EVENT_DEFAULT);
    manager.RegisterObserver(first, add, OBSERVER_PRIORITY_EVENT_PRIVILEGED);
    manager.RegisterObserver(other, EventObserverSubject(EVENT_ANY), OBSERVER_PRIORITY_EVENT_PRIVILEGED);
    first.answer = [&] {
        EXPECT_TRUE(second.told.empty());
        // The exception must not keep second and other from hearing, and still has to come out of
        // SendNotification.
        Throw<ExceptionUserFailure>("Test");
    };
    EXPECT_THROW(manager.SendNotification(EventNotification(EVENT_DRIVER_UI_ADD)), ExceptionUserFailure);
    manager.SendNotification(EventNotification(EVENT_DRIVER_UI_REMOVE));
    EXPECT_EQ(first.told, Told{"EVENT_DRIVER_UI_ADD"});
    EXPECT_EQ(second.told, Told{"EVENT_DRIVER_UI_ADD"});
    EXPECT_EQ(other.told, (Told{"EVENT_DRIVER_UI_ADD", "EVENT_DRIVER_UI_REMOVE"}));
}

TEST(ObserverManager, TellsOnWhatItIsTold) {
    FeatureChangeObserverManager source("Source"), relay("Relay");
    TestObserver observer;
    source.RegisterObserver(relay, SETTINGS_CURRENT, Path(kAnyFeature), FEAT_CHANGE_VALUE_CHANGED,
                            OBSERVER_PRIORITY_DELAYED);
    relay.RegisterObserver(observer, SETTINGS_CURRENT, Path(kCopies), FEAT_CHANGE_VALUE_CHANGED, 0);
    for (tagFeatureEnum const feature : {kCopies, kSides})
        source.AddFeatureChangeNotification(SETTINGS_CURRENT, SharedPath(feature), FEAT_CHANGE_VALUE_CHANGED);
    // The source gives the relay one bundle of copies and sides, and the relay passes on its parts
    // by its own registrations: observer, at priority 0, hears a bare copies, and sides finds
    // nobody.
    source.NotifyObservers();
    EXPECT_EQ(observer.told, Told{"copies"});
}

}  // namespace drv
