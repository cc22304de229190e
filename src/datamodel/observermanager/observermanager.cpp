#include "datamodel/observermanager/observermanager.h"

#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

template <class Registrations>
auto FindTopic(Registrations& registrations, IObserverSubject const& subject) {
    return std::find_if(registrations.begin(), registrations.end(),
                        [&](auto const& registration) { return registration.subject->IsSameTopic(subject); });
}

// Drops the observers that have left or no longer exist, and the topics that nobody wants to hear of.
template <class Registrations>
void Purge(Registrations& registrations) {
    for (auto& registration : registrations)
        std::erase_if(registration.observers, [](auto const& observer) {
            return observer.second.none() || !observer.first->DoesObserverExist();
        });
    registrations.remove_if([](auto const& registration) { return registration.observers.empty(); });
}

}  // namespace

// Nothing is taken out of the registries while the outermost delivery or one inside it goes through them.
class ObserverManager::Delivery {
public:
    explicit Delivery(ObserverManager& manager) noexcept : manager_(manager) { ++manager_.deliveryDepth_; }
    ~Delivery() {
        if (--manager_.deliveryDepth_ > 0 || !std::exchange(manager_.isPurgePending_, false)) return;
        for (Registry* const registry : {&manager_.topics_, &manager_.patterns_}) {
            for (auto& [hash, registrations] : *registry) Purge(registrations);
            std::erase_if(*registry, [](auto const& entry) { return entry.second.empty(); });
        }
    }

private:
    ObserverManager& manager_;
};

ObserverManager::Registry& ObserverManager::GetRegistry(IObserverSubject const& subject) {
    return subject.IsTopicExact() ? topics_ : patterns_;
}

void ObserverManager::RegisterObserver(SharedPtr<ObserverRef> const& observer,
                                       IObserverSubject const& subject) {
    Registrations& registrations = GetRegistry(subject)[subject.GetTopicHash()];
    auto registration = FindTopic(registrations, subject);
    if (registration == registrations.end()) {
        auto const next = std::find_if(registrations.begin(), registrations.end(),
                                       [&](Registration const& other) { return subject < *other.subject; });
        registration = registrations.insert(next, {subject.Clone(), {}});
    }
    registration->observers[observer] |= subject.GetAspects();
}

void ObserverManager::UnregisterObserver(SharedPtr<ObserverRef> const& observer,
                                         IObserverSubject const& subject) {
    Registry& registry = GetRegistry(subject);
    auto const registrations = registry.find(subject.GetTopicHash());
    if (registrations == registry.end()) return;
    auto const registration = FindTopic(registrations->second, subject);
    if (registration == registrations->second.end()) return;
    auto const registered = registration->observers.find(observer);
    if (registered == registration->observers.end()) return;

    registered->second &= ~subject.GetAspects();
    if (registered->second.any()) return;
    if (deliveryDepth_ > 0) {
        isPurgePending_ = true;
        return;
    }
    Purge(registrations->second);
    if (registrations->second.empty()) registry.erase(registrations);
}

void ObserverManager::SendNotification(Notification const& notification) {
    IObserverSubject const& subject = notification.GetObserverSubject();
    Delivery const delivery(*this);
    auto const found = topics_.find(subject.GetTopicHash());
    // Wildcards count in registrations, not in what is sent.
    if (found != topics_.end() && !subject.HasWildcards()) {
        auto const registration = FindTopic(found->second, subject);
        if (registration != found->second.end())
            SendNotificationHelper(notification, *registration, subject.GetAspects());
    }
    if (!patterns_.empty()) SendToPatterns(notification);
}

// Only a pattern that ends in the same feature, or in a wildcard, can match.
void ObserverManager::SendToPatterns(Notification const& notification) {
    IObserverSubject const& subject = notification.GetObserverSubject();
    bool const isEvent = subject.GetIObserverSubjectType() == IObserverSubject::IOSET_EVENT;
    std::int32_t const any = isEvent ? std::int32_t{EVENT_ANY} : std::int32_t{kAnyFeature};
    Registrations none;
    auto const find = [&](std::int32_t end) -> Registrations& {
        auto const found = patterns_.find(end);
        return found == patterns_.end() ? none : found->second;
    };
    Registrations& general = find(any);
    Registrations& specific = subject.GetSubjectEnum() == any ? none : find(subject.GetSubjectEnum());

    auto left = general.begin();
    auto right = specific.begin();
    while (left != general.end() || right != specific.end()) {
        bool const isLeftNext =
            right == specific.end() || (left != general.end() && *left->subject < *right->subject);
        Registration& next = isLeftNext ? *left++ : *right++;
        if (subject.IsEqualWithWildcardsOnlyOnRight(*next.subject))
            SendNotificationHelper(notification, next, next.subject->GetAspects());
    }
}

void ObserverManager::SendNotificationHelper(Notification const& notification, Registration& registration,
                                             IObserverSubject::Aspects const& aspects) {
    std::optional<SharedPtr<Notification const>> told;  // one copy for all observers
    for (auto& [observer, wanted] : registration.observers) {
        if ((wanted & aspects).none()) continue;
        if (!observer->DoesObserverExist()) {
            isPurgePending_ = true;
            continue;
        }
        if (!told) {
            auto copy = notification.CloneNotification();
            copy->ProcessMatchingRegisteredObserverSubject(*registration.subject);
            told.emplace(std::move(copy));
        }
        try {
            DeliverNotification(observer, *told);
        } catch (std::exception const&) {
            throw;
        } catch (...) {
            wanted &= ~aspects;
            isPurgePending_ = true;
        }
    }
}

void ObserverManager::DeliverNotification(SharedPtr<ObserverRef> const& observer,
                                          SharedPtr<Notification const> const& notification) {
    observer->DeliverNotification(*notification);
}

void ObserverManager::ProcessNotification(INotification const& notification, unsigned) {
    if (auto const* const bundle = dynamic_cast<NotificationBundle const*>(&notification)) {
        for (auto next = bundle->GetIterator(); next.MoreNotifications();) SendNotification(next.GetNext());
    } else if (auto const* const single = dynamic_cast<Notification const*>(&notification)) {
        SendNotification(*single);
    }
}

}  // namespace drv
