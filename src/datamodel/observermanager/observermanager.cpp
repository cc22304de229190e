/*
 * Keeps registrations in two registries, one for exact topics and one for patterns, and sends each
 * notification in two steps. SendNotification first has a Delivery collect the matching
 * registrations, where StageNotification may take an observer's copy for later; TellAtOnce then
 * calls those left over. Observers called in that second step may come back into this class, so
 * entries are merely emptied of aspects meanwhile. The outermost Delivery calls Purge at its end,
 * which removes them.
 */
#include "datamodel/observermanager/observermanager.h"

#include "datamodel/notifications/notificationbundle.h"
#include "utilities/firstexception.h"

namespace drv {

namespace {

// Different topics can share a hash, so the list found under it is searched for the topic itself.
template <class Registrations>
auto FindTopic(Registrations& registrations, IObserverSubject const& subject) {
    return std::find_if(registrations.begin(), registrations.end(),
                        [&](auto const& registration) { return registration.subject->IsSameTopic(subject); });
}

}  // namespace

// Brings one notification to its observers. Those who hear later come first: one who hears at once may fail,
// or change something that takes the notification back. Nothing is taken out of the registries while the
// outermost delivery or one inside it goes on.
class ObserverManager::Delivery {
public:
    Delivery(ObserverManager& manager, Notification const& notification) noexcept
        : manager_(manager), notification_(notification) {
        ++manager_.deliveryDepth_;
    }
    ~Delivery() {
        if (--manager_.deliveryDepth_ == 0) manager_.Purge();
    }

    void AddObservers(Registration& registration, IObserverSubject::Aspects const& aspects) {
        std::optional<SharedPtr<Notification const>> told;  // one copy for all observers
        for (auto& [observer, wanted] : registration.observers) {
            if ((wanted & aspects).none()) continue;
            // Erasing here would break this loop and the references that outer deliveries hold
            // into the map, so the topic is only noted for Purge.
            if (!observer->DoesObserverExist()) {
                manager_.left_.push_back(registration.subject);
                continue;
            }
            if (!told) {
                auto copy = notification_.CloneNotification();
                copy->ProcessMatchingRegisteredObserverSubject(*registration.subject);
                told.emplace(std::move(copy));
            }
            if (!manager_.StageNotification(observer, *told))
                atOnce_.push_back({*told, registration.subject, *observer, wanted, aspects});
        }
    }

    void TellAtOnce() {
        FirstException failure;
        // The aspects wanted are a reference to the registry's own entry. An observer that
        // unregisters while an earlier one is told is therefore noticed here and skipped.
        for (auto const& [told, subject, observer, wanted, aspects] : atOnce_) {
            if ((wanted & aspects).none()) continue;  // has left meanwhile
            try {
                failure.Try([&] { observer.DeliverNotification(*told); });
            } catch (...) {
                wanted &= ~aspects;
                manager_.left_.push_back(subject);
            }
        }
        failure.Close();
    }

private:
    // The references point into the registry's maps. They hold because insertion into a std::map
    // or std::list moves no element, and Purge waits for the outermost delivery.
    struct Recipient {
        SharedPtr<Notification const> told;
        SharedPtr<IObserverSubject const> subject;
        ObserverRef const& observer;
        IObserverSubject::Aspects& wanted;
        IObserverSubject::Aspects aspects;
    };

    ObserverManager& manager_;
    Notification const& notification_;
    SmallVector<Recipient, 2> atOnce_;
};

// Drops the observers that have left or no longer exist, and the topics that nobody wants to hear of.
void ObserverManager::Purge() noexcept {
    // A topic may be noted twice or be gone by now, which the lookup tolerates. Aspects are tested
    // again, so that an observer that registered anew during the delivery stays.
    for (auto const& subject : left_) {
        Registry& registry = GetRegistry(*subject);
        auto const registrations = registry.find(subject->GetTopicHash());
        if (registrations == registry.end()) continue;
        for (auto& registration : registrations->second)
            std::erase_if(registration.observers, [](auto const& observer) {
                return observer.second.none() || !observer.first->DoesObserverExist();
            });
        registrations->second.remove_if(
            [](auto const& registration) { return registration.observers.empty(); });
        // Empty lists must go too, since HasObservers and the test for patterns in
        // SendNotification ask only whether the registries are empty.
        if (registrations->second.empty()) registry.erase(registrations);
    }
    left_.clear();
}

ObserverManager::Registry& ObserverManager::GetRegistry(IObserverSubject const& subject) {
    return subject.IsTopicExact() ? topics_ : patterns_;
}

void ObserverManager::RegisterObserver(SharedPtr<ObserverRef> const& observer,
                                       IObserverSubject const& subject) {
    Registrations& registrations = GetRegistry(subject)[subject.GetTopicHash()];
    auto registration = FindTopic(registrations, subject);
    if (registration == registrations.end()) {
        // Goes in before the first greater subject, which keeps the list sorted; the merge in
        // SendToPatterns relies on that.
        auto const next = std::find_if(registrations.begin(), registrations.end(),
                                       [&](Registration const& other) { return subject < *other.subject; });
        registration = registrations.insert(next, {subject.Clone(), {}});
    }
    // Aspects add up: with 01 and then 10 registered the entry holds 11, and unregistering 01
    // leaves 10. Only at 00 does UnregisterObserver give the entry up.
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
    left_.push_back(registration->subject);
    if (deliveryDepth_ == 0) Purge();
}

void ObserverManager::SendNotification(Notification const& notification) {
    IObserverSubject const& subject = notification.GetObserverSubject();
    Delivery delivery(*this, notification);
    auto const found = topics_.find(subject.GetTopicHash());
    // Wildcards count in registrations, not in what is sent.
    if (found != topics_.end() && !subject.HasWildcards()) {
        auto const registration = FindTopic(found->second, subject);
        if (registration != found->second.end()) delivery.AddObservers(*registration, subject.GetAspects());
    }
    if (!patterns_.empty()) SendToPatterns(notification, delivery);
    delivery.TellAtOnce();
}

// Only a pattern that ends in the same feature, or in a wildcard, can match.
void ObserverManager::SendToPatterns(Notification const& notification, Delivery& delivery) {
    IObserverSubject const& subject = notification.GetObserverSubject();
    bool const isEvent = subject.GetIObserverSubjectType() == IObserverSubject::IOSET_EVENT;
    std::int32_t const any = isEvent ? std::int32_t{EVENT_ANY} : std::int32_t{kAnyFeature};
    Registrations none;
    // Lookups use the feature or event number as the key, so GetTopicHash of a pattern has to give
    // the number that the pattern ends in.
    auto const find = [&](std::int32_t end) -> Registrations& {
        auto const found = patterns_.find(end);
        return found == patterns_.end() ? none : found->second;
    };
    Registrations& general = find(any);
    // A subject that itself ends in the wildcard would otherwise find the same list twice and have
    // its observers added twice.
    Registrations& specific = subject.GetSubjectEnum() == any ? none : find(subject.GetSubjectEnum());

    auto left = general.begin();
    auto right = specific.begin();
    // Merges two sorted lists. With general subjects ordered 1 and 4 and specific ones 2 and 3,
    // the order is 1, 2, 3, 4; of equal ones the specific goes first.
    while (left != general.end() || right != specific.end()) {
        bool const isLeftNext =
            right == specific.end() || (left != general.end() && *left->subject < *right->subject);
        Registration& next = isLeftNext ? *left++ : *right++;
        if (subject.IsEqualWithWildcardsOnlyOnRight(*next.subject))
            delivery.AddObservers(next, next.subject->GetAspects());
    }
}

void ObserverManager::ProcessNotification(INotification const& notification, unsigned) {
    // A bundle is taken apart, so that each change finds its own observers here. Notifications of
    // any other kind are ignored.
    if (auto const* const bundle = dynamic_cast<NotificationBundle const*>(&notification)) {
        for (auto next = bundle->GetIterator(); next.MoreNotifications();) SendNotification(next.GetNext());
    } else if (auto const* const single = dynamic_cast<Notification const*>(&notification)) {
        SendNotification(*single);
    }
}

}  // namespace drv
