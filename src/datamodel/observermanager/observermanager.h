// An observer manager knows who registered for what and brings each notification to them. A data model has
// one for events and one for the changes of its settings (featurechangeobservermanager.h). Managers work on
// the model's thread. While they deliver, observers may register, leave, and send notifications of their own.
#pragma once

#include <list>
#include <map>
#include <unordered_map>

#include "base/observer.h"
#include "datamodel/notifications/notification.h"

namespace drv {

class ObserverManager : public IObserver {
public:
    explicit ObserverManager(CKString name) : name_(std::move(name)) {}

    // To register twice, or to unregister what isn't registered, changes nothing.
    void RegisterObserver(SharedPtr<ObserverRef> const& observer, IObserverSubject const& subject);
    void UnregisterObserver(SharedPtr<ObserverRef> const& observer, IObserverSubject const& subject);
    bool HasObservers() const noexcept { return !topics_.empty() || !patterns_.empty(); }

    // Tells all observers. The first exception that derives from std::exception reaches the sender then. An
    // observer that throws anything else is no longer told of this subject.
    void SendNotification(Notification const& notification);

    // One manager can observe another: it passes on what it is told.
    void ProcessNotification(INotification const& notification, unsigned priority) override;
    CKString GetDumpDisplayString(bool) const override { return name_; }

protected:
    // Keeps the notification for later, if the observer doesn't hear at once.
    virtual bool StageNotification(SharedPtr<ObserverRef> const& /*observer*/,
                                   SharedPtr<Notification const> const& /*notification*/) {
        return false;
    }

private:
    // Who wants to hear of a topic, and of which aspects. Observers that leave during a delivery stay here
    // without aspects until it is over.
    struct Registration {
        SharedPtr<IObserverSubject const> subject;
        std::map<SharedPtr<ObserverRef>, IObserverSubject::Aspects> observers;
    };
    using Registrations = std::list<Registration>;  // in the order of their subjects
    using Registry = std::unordered_map<std::uint32_t, Registrations>;
    class Delivery;

    Registry& GetRegistry(IObserverSubject const& subject);
    void SendToPatterns(Notification const& notification, Delivery& delivery);
    void Purge() noexcept;

    CKString const name_;
    Registry topics_;    // without wildcards, by hash
    Registry patterns_;  // with wildcards, by the feature that they end in
    unsigned deliveryDepth_ = 0;
    std::vector<SharedPtr<IObserverSubject const>> left_;  // subjects that an observer has left
};

// Brings events to their observers at once, whatever the priority, which only gives their order.
class EventObserverManager final : public ObserverManager {
public:
    using ObserverManager::ObserverManager;

    void RegisterObserver(IObserver& observer, EventObserverSubject const& subject, unsigned priority) {
        ObserverManager::RegisterObserver(observer.GetObserverRef(priority), subject);
    }
    void UnregisterObserver(IObserver& observer, EventObserverSubject const& subject, unsigned priority) {
        ObserverManager::UnregisterObserver(observer.GetObserverRef(priority), subject);
    }
    void SendNotification(EventNotification const& notification) {
        ObserverManager::SendNotification(notification);
    }
};

}  // namespace drv
