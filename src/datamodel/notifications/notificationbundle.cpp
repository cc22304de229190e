/*
 * Keeps a bundle's notifications in sorted buckets and walks them as one sorted sequence.
 * AddNotification grows the table when needed, picks the bucket by hash and inserts in order; the
 * iterator then goes from bucket to bucket. This works because the bucket index never falls as the
 * hash rises. Comparisons between bundles use that sequence, not the buckets, whose number depends
 * on how the bundle grew.
 */
#include "datamodel/notifications/notificationbundle.h"

#include "base/exception.h"

namespace drv {

// Keeps the iterator's rule that left_ is 0 only at the end of the bundle. The current bucket is
// the one before begunBuckets_, since the count goes up as a bucket is begun.
void NotificationBundleIterator::SkipEmptyBuckets() noexcept {
    while (left_ == 0 && begunBuckets_ < bundle_->buckets_.size())
        left_ = bundle_->buckets_[begunBuckets_++].size();
}

Notification const& NotificationBundleIterator::GetNext() {
    if (!MoreNotifications()) Throw<ExceptionIteratorOutOfBounds>("NotificationBundleIterator::GetNext");
    auto const& bucket = bundle_->buckets_[begunBuckets_ - 1];
    // Counting from the bucket's end keeps the place when earlier members go. With 3 members and 2
    // left this is index 1; once the first is erased, 2 members and 2 left give index 0, the same
    // notification.
    Notification const& next = *bucket[bucket.size() - left_--];
    SkipEmptyBuckets();
    return next;
}

void NotificationBundleIterator::Discard() {
    if (!MoreNotifications()) Throw<ExceptionIteratorOutOfBounds>("NotificationBundleIterator::Discard");
    auto& bucket = bundle_->buckets_[begunBuckets_ - 1];
    auto* const next = bucket.end() - left_;
    // After this left_ is one too high for the bucket, so the iterator is set to the end and can't
    // be used to go on.
    bucket.erase(next, next + 1);
    --bundle_->size_;
    *this = NotificationBundleIterator(*bundle_, bundle_->buckets_.size(), 0);
}

std::size_t NotificationBundle::GetBucketIndex(Notification const& notification,
                                               std::size_t numberOfBuckets) noexcept {
    if (GetKind(notification) != Kind::kFeatureChange) return 0;  // these come before all changes
    constexpr int kHashBits = 31;
    // Scales a hash below 2^31 to an index below numberOfBuckets: with 8 buckets, 2^30 gives 2^33
    // >> 31 = 4. The product needs 64 bits.
    return std::uint64_t{GetHash(notification)} * numberOfBuckets >> kHashBits;
}

// Walks the old buckets in order, so push_back leaves each new bucket sorted without another
// search. The table goes from 0 buckets to 1, then to 3 at 2 notifications and to 7 at 6.
void NotificationBundle::Grow() {
    std::vector<Bucket> grown(size_ + 1);
    for (Bucket const& bucket : buckets_)
        for (auto const& notification : bucket)
            grown[GetBucketIndex(*notification, grown.size())].push_back(notification);
    grown.swap(buckets_);
}

void NotificationBundle::AddNotification(SharedPtr<Notification const> const& notification) {
    // Has to come before the index is computed, which depends on the number of buckets. It also
    // gives an empty bundle its first bucket.
    if (size_ >= 2 * buckets_.size()) Grow();
    Bucket& bucket = buckets_[GetBucketIndex(*notification, buckets_.size())];
    auto* const place = std::lower_bound(bucket.begin(), bucket.end(), notification);
    // Neither comes before the other, so the one already here stays. Two events with the same id
    // meet this even if their parameters differ.
    if (place != bucket.end() && !(*notification < **place)) return;
    bucket.insert(place, notification);
    ++size_;
}

NotificationBundleIterator NotificationBundle::GetIterator(Notification const& from) const {
    // Without buckets there is none to search, and index 0 would be out of range.
    if (buckets_.empty()) return GetIterator();
    std::size_t const index = GetBucketIndex(from, buckets_.size());
    Bucket const& bucket = buckets_[index];
    auto const isBefore = [](auto const& member, Notification const& from) { return *member < from; };
    auto* const place = std::lower_bound(bucket.begin(), bucket.end(), from, isBefore);
    // If all in this bucket come before `from`, nothing is left in it and the constructor moves on
    // to the next bucket that has something.
    return {*this, index + 1, static_cast<std::size_t>(bucket.end() - place)};
}

// The pointers are borrowed from the bundle and last only while it holds the notifications.
std::vector<Notification const*> NotificationBundle::GetNotifications() const {
    std::vector<Notification const*> notifications;
    notifications.reserve(size_);
    for (auto next = GetIterator(); next.MoreNotifications();) notifications.push_back(&next.GetNext());
    return notifications;
}

bool NotificationBundle::IsEqual(INotification const& other) const {
    // The sizes must agree before std::equal runs, as it gets no end for the second sequence. The
    // origin isn't compared.
    if (GetKind(other) != Kind::kBundle || size_ != other.GetNumberOfNotifications()) return false;
    auto const mine = GetNotifications();
    auto const theirs = static_cast<NotificationBundle const&>(other).GetNotifications();
    return std::equal(mine.begin(), mine.end(), theirs.begin(),
                      [](auto const* left, auto const* right) { return *left == *right; });
}

// A bundle whose notifications are the beginning of another's comes before it.
bool NotificationBundle::IsLessWithSameHash(INotification const& other) const {
    auto const mine = GetNotifications();
    auto const theirs = static_cast<NotificationBundle const&>(other).GetNotifications();
    return std::lexicographical_compare(mine.begin(), mine.end(), theirs.begin(), theirs.end(),
                                        [](auto const* left, auto const* right) { return *left < *right; });
}

}  // namespace drv
