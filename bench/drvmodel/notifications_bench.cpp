// What it costs to tell observers of changed settings.
#include <benchmark/benchmark.h>

#include "datamodel/datamodeldll/settings/settingsnotificationmanager.h"

using namespace drv;

namespace {

constexpr int kSettings = 1400;

// Makes a new path object on each call, so two calls with the same number share nothing.
SharedPtr<SettingIdWithContext> Path(int feature) {
    return MakeShared<FeatureIdWithContext>(tagFeatureEnum{feature});
}

std::vector<SharedPtr<SettingIdWithContext>> Paths() {
    std::vector<SharedPtr<SettingIdWithContext>> paths;
    // Features 3 to 1402. The single feature 43 used in the benchmarks below lies among them, so
    // the observers of Model hear of it.
    for (int feature = 3; feature < 3 + kSettings; ++feature) paths.push_back(Path(feature));
    return paths;
}

class Observer : public IObserver {
public:
    void ProcessNotification(INotification const& notification, unsigned) override {
        benchmark::DoNotOptimize(notification.GetNumberOfNotifications());
    }
};

// Ten observers of ten priorities, each registered for the changes of all settings.
struct Model {
    // Makes 14,000 registrations, ten for each of the 1,400 paths. Observer i has the same
    // priority everywhere, the base plus i.
    Model() {
        for (auto const& path : Paths())
            for (int i = 0; i < 10; ++i)
                changes.RegisterObserver(observers[i], SETTINGS_CURRENT, *path, FEAT_CHANGE_VALUE_CHANGED,
                                         OBSERVER_PRIORITY_LISTOFVALUES_FILTERING + i);
    }

    // Must be declared before the settings manager, which takes it by reference when it is made.
    FeatureChangeObserverManager changes{"Benchmark"};
    SettingsNotificationManager settings{SETTINGS_CURRENT, changes, nullptr};
    Observer observers[10];
};

void OneChangeToTenObservers(benchmark::State& state) {
    Model model;
    auto const path = Path(43);
    for (auto _ : state) {
        // Adding the change and telling the observers are two steps, and both are timed. The path
        // is made beforehand and shared.
        model.changes.AddFeatureChangeNotification(SETTINGS_CURRENT, path, FEAT_CHANGE_VALUE_CHANGED);
        model.changes.NotifyObservers();
    }
}
BENCHMARK(OneChangeToTenObservers);

// The time is that of one change.
void ManyChangesInOneHold(benchmark::State& state) {
    Model model;
    auto const paths = Paths();
    // One pass counts as 1,400 iterations, as many as there are paths. If the two numbers
    // differed, the time for one change would be wrong.
    while (state.KeepRunningBatch(kSettings)) {
        // The hold must be ended in the same pass. NotifyObservers is not called here, so the time
        // covers whatever ending the hold does with the collected changes.
        model.changes.DisableObserverNotification();
        model.changes.AddFeatureChangeNotifications(SETTINGS_CURRENT, paths, FEAT_CHANGE_VALUE_CHANGED);
        model.changes.EnableObserverNotification();
    }
}
BENCHMARK(ManyChangesInOneHold);

// The same two as a settings tree reports them.
void OneReportToTenObservers(benchmark::State& state) {
    Model model;
    auto const path = Path(43);
    for (auto _ : state) {
        // Goes through the settings manager, which was made with `changes`, so the observers are
        // then told through that object as before.
        model.settings.ReportChange(*path, FEAT_CHANGE_VALUE_CHANGED);
        model.changes.NotifyObservers();
    }
}
BENCHMARK(OneReportToTenObservers);

void ManyReportsInOneHold(benchmark::State& state) {
    Model model;
    auto const paths = Paths();
    while (state.KeepRunningBatch(kSettings)) {
        model.changes.DisableObserverNotification();
        for (auto const& path : paths) model.settings.ReportChange(*path, FEAT_CHANGE_VALUE_CHANGED);
        model.changes.EnableObserverNotification();
    }
}
BENCHMARK(ManyReportsInOneHold);

// Who hears at once may leave at once. What others have registered must not cost anything then.
void OneChangeToAnObserverThatLeaves(benchmark::State& state) {
    struct : Observer {
        // Unregisters from within the notification, while the manager is still busy with this
        // change.
        void ProcessNotification(INotification const&, unsigned) override { Leave(); }
        void Leave() {
            // Names the same settings, path, kind of change and priority as the registration in
            // the loop.
            model->changes.UnregisterObserver(*this, SETTINGS_CURRENT, *path, FEAT_CHANGE_STATE_CHANGED, 0);
        }
        Model* model;
        SharedPtr<SettingIdWithContext> path = Path(43);
    } observer;
    Model model;
    // Set before the first registration, since Leave() uses the pointer as soon as a change
    // arrives.
    observer.model = &model;
    for (auto _ : state) {
        // Registered again in each pass, because the observer has left in the one before. The
        // observers in Model wait for another kind of change, so they are only bystanders here.
        model.changes.RegisterObserver(observer, SETTINGS_CURRENT, *observer.path, FEAT_CHANGE_STATE_CHANGED,
                                       0);
        model.changes.AddFeatureChangeNotification(SETTINGS_CURRENT, observer.path,
                                                   FEAT_CHANGE_STATE_CHANGED);
    }
}
BENCHMARK(OneChangeToAnObserverThatLeaves);

// What the constraint engine registers for each setting. The time is that of one setting.
void RegisterForASetting(benchmark::State& state) {
    Observer observer;
    auto const paths = Paths();
    while (state.KeepRunningBatch(kSettings)) {
        // A new manager for each pass, so the registrations never meet those of an earlier one.
        // Making and destroying it is timed too, spread over 1,400 settings.
        FeatureChangeObserverManager changes("Benchmark");
        for (auto const& path : paths) {
            constexpr unsigned kPriority = OBSERVER_PRIORITY_MKII_FEATUREINFO_CACHE_DIRTY;
            changes.RegisterObserver(observer, SETTINGS_CURRENT, *path, FEAT_CHANGE_VALUE_CHANGED, kPriority);
            // Eight consecutive kinds of change, so with the one above each setting costs nine
            // registrations, 12,600 in a pass.
            for (int change = FEAT_CHANGE_VALUE_CHANGED; change < FEAT_CHANGE_VALUE_CHANGED + 8; ++change)
                changes.RegisterObserver(observer, SETTINGS_CAPABILITIES, *path, FeatureChangeEnum(change),
                                         kPriority);
        }
    }
}
BENCHMARK(RegisterForASetting);

}  // namespace
