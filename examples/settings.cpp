// Changes two settings of a job, hears of it, and takes the change back:
//
//   settings
#include <cstdio>

#include "drvmodel.h"

using namespace drv;

namespace {

constexpr tagFeatureEnum kCopies = FeatureNamed("copies");
constexpr tagFeatureEnum kSides = FeatureNamed("sides");

// A printer that leaves every choice to the user.
class NoPrinter final : public FeaturePolicies {
public:
    NoPrinter() : FeaturePolicies(DM_MODE_DOCUMENT) {}
    bool IsRequired(SettingIdWithContext const&) const override { return false; }
    bool IsReadOnly(SettingIdWithContext const&) const override { return false; }
    bool IsPrintedInKpif(SettingIdWithContext const&) const override { return true; }
};

class Listener final : public IObserver {
public:
    void ProcessNotification(INotification const& notification, unsigned) override {
        std::printf("  an observer hears of %zu changed settings at once\n",
                    notification.GetNumberOfNotifications());
    }
};

}  // namespace

int main() {
    EventObserverManager events("events");
    FeatureChangeObserverManager changes("changes");
    NoPrinter const policies;
    Settings job(SettingsContext(SETTINGS_CURRENT,
                                 {.changes = changes, .policies = policies, .events = &events},
                                 IOECONTEXT_EXCLUSIVE));
    TransactionManager undo(job, events, 1);
    undo.RecordTransactions();

    FeatureIdWithContext const copies(kCopies), sides(kSides);
    Listener listener;
    changes.RegisterObserver(listener, SETTINGS_CURRENT, FeatureIdWithContext(kAnyFeature),
                             FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_FEATURE_DEFAULT);

    auto const print = [&](char const* when) {
        std::int32_t number = 0;
        ValueId side;
        job.GetIntegerValue(copies, number);
        job.GetOptionValue(sides, side);
        std::printf("%s: %d copies, %s\n", when, number, side.GetAsVraxString().ToUtf8().c_str());
    };

    job.SetIntegerValue(copies, 1);
    job.SetOptionValue(sides, ValueId(kSides, "one-sided"));
    changes.NotifyObservers();
    print("before");

    undo.OpenTransaction();
    job.SetIntegerValue(copies, 25);
    job.SetOptionValue(sides, ValueId(kSides, "two-sided-long-edge"));
    changes.NotifyObservers();
    undo.CloseTransaction(true);
    print("changed");

    undo.UndoLastTransaction();
    print("undone");
}
