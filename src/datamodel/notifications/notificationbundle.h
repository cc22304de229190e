// All that one observer is told at once. A bundle holds each notification one time, in the notifications' own
// order.
#pragma once

#include "datamodel/notifications/notification.h"
#include "utilities/smallvector.h"

namespace drv {

class NotificationBundle;

// Goes through a bundle. It stays right when notifications before its place are discarded.
class NotificationBundleIterator {
public:
    bool MoreNotifications() const noexcept { return left_ > 0; }
    // Both throw ExceptionIteratorOutOfBounds at the end.
    Notification const& GetNext();
    void Discard();  // for the bundle's owner: takes the next notification out and goes to the end

private:
    friend class NotificationBundle;
    NotificationBundleIterator(NotificationBundle const& bundle, std::size_t begunBuckets, std::size_t left)
        : bundle_(const_cast<NotificationBundle*>(&bundle)), begunBuckets_(begunBuckets), left_(left) {
        SkipEmptyBuckets();
    }
    void SkipEmptyBuckets() noexcept;

    NotificationBundle* bundle_;
    std::size_t begunBuckets_;
    std::size_t left_;  // in the last bucket begun
};

// Where changes come from. What observers change in answer completes a job ticket; else it is the user's.
enum class ChangeOrigin { kUser, kStart, kStoredSettings, kJobTicket, kUndo };

class NotificationBundle final : public INotification {
public:
    NotificationBundle() noexcept : INotification(Kind::kBundle) {}

    ChangeOrigin GetOrigin() const noexcept { return origin_; }
    void SetOrigin(ChangeOrigin origin) noexcept { origin_ = origin; }

    // An equal notification stays.
    void AddNotification(Notification const& notification) {
        AddNotification(SharedPtr<Notification const>(notification.CloneNotification()));
    }
    void AddNotification(SharedPtr<Notification const> const& notification);
    NotificationBundleIterator GetIterator() const { return {*this, 0, 0}; }
    // At the first notification that doesn't come before this one.
    NotificationBundleIterator GetIterator(Notification const& from) const;

    std::size_t GetNumberOfNotifications() const override { return size_; }
    bool IsEqual(INotification const& other) const override;
    std::unique_ptr<INotification> Clone() const override {
        return std::make_unique<NotificationBundle>(*this);
    }

private:
    friend class NotificationBundleIterator;
    using Bucket = SmallVector<SharedPtr<Notification const>, 3>;  // has one or two on average

    bool IsLessWithSameHash(INotification const& other) const override;
    static std::size_t GetBucketIndex(Notification const& notification, std::size_t numberOfBuckets) noexcept;
    void Grow();
    std::vector<Notification const*> GetNotifications() const;

    // A hash table in which a higher hash never has a lower bucket. As the order begins with the hash, all
    // stand in order, and large bundles take another notification as fast as small ones.
    std::vector<Bucket> buckets_;
    std::size_t size_ = 0;
    ChangeOrigin origin_ = ChangeOrigin::kUser;
};

// Of what an observer is hearing. Where changes have come from several places, the last one counts.
inline ChangeOrigin GetOrigin(INotification const& notification) {
    auto const* const bundle = dynamic_cast<NotificationBundle const*>(&notification);
    return bundle ? bundle->GetOrigin() : ChangeOrigin::kUser;
}

// Hands each change of a setting that a bundle tells of to the function. Other notifications tell of none.
template <class Function>
void ForEachFeatureChange(INotification const& notification, Function function) {
    auto const* const bundle = dynamic_cast<NotificationBundle const*>(&notification);
    if (!bundle) return;
    for (auto changes = bundle->GetIterator(); changes.MoreNotifications();)
        if (auto const* const change = dynamic_cast<FeatureChangeNotification const*>(&changes.GetNext()))
            function(*change);
}

}  // namespace drv
