// What observers receive: one event, one change of one setting, or a bundle of them (notificationbundle.h).
// Once it is on its way, a notification doesn't change, but for one thing: when a list item gets another
// number, the paths of the settings in it follow.
#pragma once

#include "datamodel/notifications/observersubject.h"

namespace drv {

class ListItemMoves;
class ObserverRef;

inline CKString GetDebugDisplayStringForObserverPriority(unsigned priority) {
    return GetDebugName(static_cast<ObserverPriorityEnum>(priority));
}

class INotification {
public:
    virtual ~INotification() = default;
    virtual std::size_t GetNumberOfNotifications() const = 0;
    virtual bool IsEqual(INotification const& other) const = 0;
    virtual std::unique_ptr<INotification> Clone() const = 0;
    void AboutToBeDeliveredTo(ObserverRef const&, unsigned) const {}
    void Dump(bool, std::uint64_t) const {}

    // Orders notifications of all kinds: by kind, then by hash, then by what they say.
    bool LessThan(INotification const& other) const {
        if (kind_ != other.kind_) return kind_ < other.kind_;
        return hash_ != other.hash_ ? hash_ < other.hash_ : IsLessWithSameHash(other);
    }
    bool operator==(INotification const& other) const { return IsEqual(other); }
    bool operator<(INotification const& other) const { return LessThan(other); }

    static CKString GetDebugDisplayStringForPriority(unsigned priority) {
        return GetDebugDisplayStringForObserverPriority(priority);
    }

protected:
    enum class Kind : std::uint32_t { kBundle, kEvent, kEventWithFeature, kFeatureChange };

    explicit INotification(Kind kind) noexcept : kind_(kind) {}
    INotification(INotification const&) = default;

    static Kind GetKind(INotification const& notification) noexcept { return notification.kind_; }
    static std::uint32_t GetHash(INotification const& notification) noexcept { return notification.hash_; }
    void SetHash(std::uint32_t hash) noexcept { hash_ = hash; }
    virtual bool IsLessWithSameHash(INotification const& other) const = 0;  // of the same kind

private:
    Kind const kind_;
    std::uint32_t hash_ = 0;
};

// A notification about one subject.
class Notification : public INotification {
public:
    std::size_t GetNumberOfNotifications() const final { return 1; }
    virtual IObserverSubject const& GetObserverSubject() const = 0;
    // Tells it the registration that it matched, before it is delivered.
    virtual void ProcessMatchingRegisteredObserverSubject(IObserverSubject const&) {}
    virtual std::unique_ptr<Notification> CloneNotification() const = 0;
    std::unique_ptr<INotification> Clone() const final { return CloneNotification(); }

    bool IsEqualWithWildcards(INotification const& other) const;
    bool IsEqualWithWildcardsOnlyOnRight(INotification const& other) const;

protected:
    using INotification::INotification;
};

class EventNotification : public Notification {
public:
    // The parameter is for those who hear of the event. It belongs to the sender, and must last until they
    // do.
    explicit EventNotification(EventId const& event, void* parameter = nullptr)
        : EventNotification(Kind::kEvent, event) {
        parameter_ = parameter;
    }

    EventId const& GetEventId() const noexcept { return subject_.GetEventId(); }
    void* GetParam() const noexcept { return parameter_; }
    EventObserverSubject const& GetObserverSubject() const final { return subject_; }
    bool IsEqual(INotification const& other) const override;
    std::unique_ptr<Notification> CloneNotification() const override {
        return std::make_unique<EventNotification>(*this);
    }

protected:
    EventNotification(Kind kind, EventId const& event) : Notification(kind), subject_(event) {}
    bool IsLessWithSameHash(INotification const& other) const override;

private:
    EventObserverSubject const subject_;
    void* parameter_ = nullptr;
};

// An event that concerns one feature, such as items of a list that have gone or changed places.
class EventWithFeatureNotification final : public EventNotification {
public:
    EventWithFeatureNotification(EventId const& event, FeatureIdWithContext const& path,
                                 ListItemMoves const* moves = nullptr)
        : EventNotification(Kind::kEventWithFeature, event), path_(path), moves_(moves) {}

    FeatureIdWithContext const& GetFeatureIdWithContext() const noexcept { return path_; }
    tagFeatureEnum GetFeatureEnum() const { return path_.GetSetting().GetFeatureEnum(); }
    // Where the items of the list stand now; null with other events. Good while the event is told.
    ListItemMoves const* GetListItemMoves() const noexcept { return moves_; }
    bool IsEqual(INotification const& other) const override;  // whatever the moves
    std::unique_ptr<Notification> CloneNotification() const override {
        return std::make_unique<EventWithFeatureNotification>(*this);
    }

private:
    bool IsLessWithSameHash(INotification const& other) const override;

    FeatureIdWithContext const path_;
    ListItemMoves const* const moves_;
};

class FeatureChangeNotification final : public Notification,
                                        public Pooled<PoolId::kFeatureChangeNotification> {
public:
    FeatureChangeNotification(SettingsInstanceId const& settings, SharedPtr<SettingIdWithContext> const& path,
                              FeatureChangeId const& change)
        : Notification(Kind::kFeatureChange), subject_(settings, path, change) {
        SetHash(subject_.GetHashValue());
    }

    SettingsInstanceId const& GetSettingsInstanceId() const noexcept {
        return subject_.GetSettingsInstanceId();
    }
    SettingIdWithContext const& GetSettingIdWithContext() const noexcept {
        return *subject_.GetSettingIdWithContext();
    }
    FeatureChangeId const& GetFeatureChangeId() const noexcept { return subject_.GetFeatureChangeId(); }
    // The path, perhaps with wildcards, for which its receiver registered. Null before it is delivered.
    SettingIdWithContext const* GetOriginallyRegisteredSetting() const noexcept {
        return registeredSetting_ ? registeredSetting_->Get() : nullptr;
    }

    FeatureChangeObserverSubject const& GetObserverSubject() const override { return subject_; }
    void ProcessMatchingRegisteredObserverSubject(IObserverSubject const& registered) override;
    bool IsEqual(INotification const& other) const override;
    std::unique_ptr<Notification> CloneNotification() const override {
        return std::make_unique<FeatureChangeNotification>(*this);
    }

private:
    bool IsLessWithSameHash(INotification const& other) const override;

    FeatureChangeObserverSubject const subject_;
    std::optional<SharedPtr<SettingIdWithContext>> registeredSetting_;
};

}  // namespace drv
