// Where the changes wait for observers that want to hear of them in bundles. Observers are served in the
// order of their priorities, and each hears of all that changed until its turn comes, also of what the ones
// before it have changed in answer.
#pragma once

#include <map>
#include <optional>
#include <set>
#include <utility>

#include "base/observer.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

class NotificationStagingArea {
public:
    void StageNotification(SharedPtr<ObserverRef> const& observer,
                           SharedPtr<Notification const> const& notification);
    // Takes back what has not been delivered. Wildcards count on both sides.
    void RevokeNotification(Notification const& notification);
    // Takes back the old notification and, until the end of the replacement, lets the new one through only to
    // the observers from which the old one was taken.
    void BeginNotificationReplacement(Notification const& old, Notification const& replacement);
    void EndNotificationReplacement() noexcept { replacement_.reset(); }

    // Delivers until nothing waits; then the first exception that derives from std::exception goes on. Called
    // by an observer that is being served, it serves only those that come before this observer. An observer
    // that keeps causing notifications for itself loses them in the end.
    void NotifyObservers();

    // Of the changes to come. Answers that of those before.
    ChangeOrigin SetOrigin(ChangeOrigin origin) noexcept { return std::exchange(origin_, origin); }

    void RemoveObserver(SharedPtr<ObserverRef> const& observer) { staged_.erase(observer); }
    void Dump(bool) const {}

private:
    using Staged = std::map<SharedPtr<ObserverRef>, NotificationBundle>;
    class LoopGuard;
    class Serving;
    struct Replacement {
        Notification const* notification;
        std::set<SharedPtr<ObserverRef>> observers;
    };

    Staged staged_;
    ChangeOrigin origin_ = ChangeOrigin::kUser;
    ObserverRef const* served_ = nullptr;  // by the innermost NotifyObservers
    std::optional<Replacement> replacement_;
};

}  // namespace drv
