/*
 * Keeps one bundle for each observer until NotifyObservers hands them out. Each round takes the
 * first entry out of the map and delivers it, so that notifications caused by the delivery form
 * new entries. LoopGuard bounds these rounds, and Serving records who is being served, which tells
 * nested calls where to stop. Revoking and replacing work on the bundles that still wait.
 */
#include "datamodel/observermanager/notificationstagingarea.h"

#include "utilities/firstexception.h"

namespace drv {

void NotificationStagingArea::StageNotification(SharedPtr<ObserverRef> const& observer,
                                                SharedPtr<Notification const> const& notification) {
    // Only the replacement's own subject is held back. Other changes that observers cause while it
    // is sent are staged as usual.
    if (replacement_ && !replacement_->observers.contains(observer) &&
        replacement_->notification->GetObserverSubject() == notification->GetObserverSubject())
        return;
    NotificationBundle& bundle = staged_[observer];
    bundle.AddNotification(notification);
    bundle.SetOrigin(origin_);
}

namespace {

// Whether there was anything to discard.
bool DiscardMatching(NotificationBundle& bundle, Notification const& notification) {
    // Without wildcards all that match stand together.
    bool const isExact = !notification.GetObserverSubject().HasWildcards();
    auto next = isExact ? bundle.GetIterator(notification) : bundle.GetIterator();
    bool found = false;
    while (next.MoreNotifications()) {
        auto current = next;
        if (next.GetNext().IsEqualWithWildcards(notification)) {
            current.Discard();
            found = true;
        } else if (isExact) {
            break;
        }
    }
    return found;
}

}  // namespace

void NotificationStagingArea::RevokeNotification(Notification const& notification) {
    for (auto& [observer, bundle] : staged_) DiscardMatching(bundle, notification);
}

void NotificationStagingArea::BeginNotificationReplacement(Notification const& old,
                                                           Notification const& replacement) {
    // Only the address is kept, so the replacement must live until EndNotificationReplacement.
    replacement_.emplace(Replacement{&replacement, {}});
    for (auto& [observer, bundle] : staged_)
        if (DiscardMatching(bundle, old)) replacement_->observers.insert(observer);
}

// Finds the observers that keep themselves or each other busy for ever.
class NotificationStagingArea::LoopGuard {
public:
    bool IsInLoop(Staged::value_type const& next) {
        if (last_ && last_.key() == next.first) {
            // With a fresh guard, the first delivery leaves both counts at 0. So 21 in a row pass
            // and the 22nd is refused, or, if the bundles are equal, 12 pass and the 13th is
            // refused.
            if (++timesInARow_ > 20) return true;
            timesEqual_ = last_.mapped() == next.second ? timesEqual_ + 1 : 0;
            return timesEqual_ > 11;
        }
        timesInARow_ = 0;
        // Observers that take turns never come twice in a row. They are counted once there is reason to.
        return deliveries_ > kManyDeliveries && ++timesServed_[next.first] > kManyDeliveries;
    }
    void SetLast(Staged::node_type&& served) {
        last_ = std::move(served);
        ++deliveries_;
    }

private:
    // The first 1001 deliveries are not counted by observer. Two that take turns then get 1000
    // more each, so the first refusal comes after 3001 deliveries.
    static constexpr unsigned kManyDeliveries = 1000;

    Staged::node_type last_;
    unsigned timesInARow_ = 0;
    unsigned timesEqual_ = 0;
    unsigned deliveries_ = 0;
    std::map<SharedPtr<ObserverRef>, unsigned> timesServed_;
};

// Changes that an observer makes in answer keep the origin of the job ticket if its bundle had
// that, else they count as the user's. Both values are restored at the end, so nested calls unwind
// to the outer observer.
class NotificationStagingArea::Serving {
public:
    Serving(NotificationStagingArea& area, ObserverRef const* observer, ChangeOrigin told) noexcept
        : area_(area),
          outer_(std::exchange(area.served_, observer)),
          origin_(area.SetOrigin(told == ChangeOrigin::kJobTicket ? told : ChangeOrigin::kUser)) {}
    ~Serving() {
        area_.served_ = outer_;
        area_.SetOrigin(origin_);
    }

private:
    NotificationStagingArea& area_;
    ObserverRef const* const outer_;
    ChangeOrigin const origin_;
};

void NotificationStagingArea::NotifyObservers() {
    LoopGuard guard;
    FirstException failure;
    while (!staged_.empty()) {
        // Start again at the first one: the observer just served may have caused something for it.
        auto const next = staged_.begin();
        if (guard.IsInLoop(*next)) {
            staged_.erase(next);
            continue;
        }
        if (served_ && !(*next->first < *served_)) break;  // the outer call goes on with it

        // The extracted node stays valid whatever the observer does to the map, and LoopGuard can
        // compare its bundle later without a copy.
        auto entry = staged_.extract(next);
        try {
            Serving const serving(*this, entry.key().Get(), entry.mapped().GetOrigin());
            failure.Try([&entry] { entry.key()->DeliverNotification(entry.mapped()); });
        } catch (...) {
            // The observer loses this bundle.
        }
        guard.SetLast(std::move(entry));
    }
    failure.Close();
}

}  // namespace drv
