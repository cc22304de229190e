#include "datamodel/observermanager/featurechangeobservermanager.h"

namespace drv {

void ObserverManagerWithNotificationBundling::DeliverNotification(
    SharedPtr<ObserverRef> const& observer, SharedPtr<Notification const> const& notification) {
    if (observer->GetObserverPriority() == OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION)
        ObserverManager::DeliverNotification(observer, notification);
    else
        staged_.AddNotification(observer, notification);
}

void ObserverManagerWithNotificationBundling::ReplaceNotification(Notification const& old,
                                                                  Notification const& replacement) {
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
