/*
 * Sorts the recipients of a setting change into those told at once and those whose notifications
 * wait in the staging area, and builds the subjects under which the base class keeps
 * registrations. SendNotification of the base asks StageNotification about each live observer that
 * matches, and delivers itself where the answer is false. A replacement takes the same path, with
 * a filter set in the staging area around it.
 */
#include "datamodel/observermanager/featurechangeobservermanager.h"

namespace drv {

bool ObserverManagerWithNotificationBundling::StageNotification(
    SharedPtr<ObserverRef> const& observer, SharedPtr<Notification const> const& notification) {
    if (observer->GetObserverPriority() == OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION) return false;
    staged_.StageNotification(observer, notification);
    return true;
}

void ObserverManagerWithNotificationBundling::ReplaceNotification(Notification const& old,
                                                                  Notification const& replacement) {
    // SendNotification may throw what an observer threw. The destructor lifts the filter then too;
    // otherwise the filter would go on holding a pointer to the caller's replacement.
    struct End {
        NotificationStagingArea& staged;
        ~End() { staged.EndNotificationReplacement(); }
    } const end{staged_};
    staged_.BeginNotificationReplacement(old, replacement);
    SendNotification(replacement);
}

void FeatureChangeObserverManager::RegisterObserver(IObserver& observer, SettingsInstanceId const& settings,
                                                    SettingIdWithContext const& path,
                                                    FeatureChangeId const& change, unsigned priority) {
    ObserverManager::RegisterObserver(observer.GetObserverRef(priority),
                                      FeatureChangeObserverSubject(settings, path.Clone(), change));
}

void FeatureChangeObserverManager::UnregisterObserver(IObserver& observer, SettingsInstanceId const& settings,
                                                      SettingIdWithContext const& path,
                                                      FeatureChangeId const& change, unsigned priority) {
    ObserverManager::UnregisterObserver(observer.GetObserverRef(priority),
                                        FeatureChangeObserverSubject(settings, path.Clone(), change));
}

}  // namespace drv
