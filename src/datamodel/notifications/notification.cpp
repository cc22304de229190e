/*
 * Compares notifications and puts those of one kind in order. INotification::LessThan settles kind
 * and hash first and comes here only for a tie, so the functions for less cast without a check,
 * while those for equality and matching look at the kind before they cast. A change also takes
 * along the path of the registration that it matched, and that path counts in its equality and
 * order.
 */
#include "datamodel/notifications/notification.h"

namespace drv {

// A bundle is no Notification and has no subject of its own, so its kind is ruled out before the
// cast.
bool Notification::IsEqualWithWildcards(INotification const& other) const {
    return GetKind(other) != Kind::kBundle &&
           GetObserverSubject().IsEqualWithWildcards(
               static_cast<Notification const&>(other).GetObserverSubject());
}
bool Notification::IsEqualWithWildcardsOnlyOnRight(INotification const& other) const {
    return GetKind(other) != Kind::kBundle &&
           GetObserverSubject().IsEqualWithWildcardsOnlyOnRight(
               static_cast<Notification const&>(other).GetObserverSubject());
}

// The event's id decides; the parameter doesn't count.
bool EventNotification::IsEqual(INotification const& other) const {
    return (GetKind(other) == Kind::kEvent || GetKind(other) == Kind::kEventWithFeature) &&
           GetEventId() == static_cast<EventNotification const&>(other).GetEventId();
}
// Events leave their hash at 0, so between two of them the ids have to decide.
bool EventNotification::IsLessWithSameHash(INotification const& other) const {
    return GetEventId() < static_cast<EventNotification const&>(other).GetEventId();
}

bool EventWithFeatureNotification::IsEqual(INotification const& other) const {
    return GetKind(other) == Kind::kEventWithFeature && EventNotification::IsEqual(other) &&
           path_.IsEqual(static_cast<EventWithFeatureNotification const&>(other).path_);
}
bool EventWithFeatureNotification::IsLessWithSameHash(INotification const& other) const {
    auto const& event = static_cast<EventWithFeatureNotification const&>(other);
    return GetEventId() == event.GetEventId() ? path_.LessThan(event.path_)
                                              : GetEventId() < event.GetEventId();
}

void FeatureChangeNotification::ProcessMatchingRegisteredObserverSubject(IObserverSubject const& registered) {
    // A registration for an event has no path to keep, and the cast below would be wrong for it.
    if (registered.GetIObserverSubjectType() != IObserverSubject::IOSET_FEATURECHANGE) return;
    registeredSetting_ =
        static_cast<FeatureChangeObserverSubject const&>(registered).GetSettingIdWithContext();
}

bool FeatureChangeNotification::IsEqual(INotification const& other) const {
    if (GetKind(other) != Kind::kFeatureChange) return false;
    auto const& change = static_cast<FeatureChangeNotification const&>(other);
    // The same change matched through two registered paths, say an exact one and one with
    // wildcards, can thus count as two.
    return subject_ == change.subject_ && registeredSetting_ == change.registeredSetting_;
}

bool FeatureChangeNotification::IsLessWithSameHash(INotification const& other) const {
    auto const& change = static_cast<FeatureChangeNotification const&>(other);
    if (subject_ < change.subject_) return true;
    if (change.subject_ < subject_) return false;
    return registeredSetting_ < change.registeredSetting_;  // none comes first
}

}  // namespace drv
