// Brings the changes of settings to their observers: at once to those of priority 0, to all others in bundles
// when it is asked to notify them. While notification is disabled, bundles only grow.
#pragma once

#include "datamodel/observermanager/notificationstagingarea.h"
#include "datamodel/observermanager/observermanager.h"
#include "utilities/firstexception.h"
#include "utilities/massset.h"

namespace drv {

class ObserverManagerWithNotificationBundling : public ObserverManager, public IMassSets {
public:
    using ObserverManager::ObserverManager;

    void RevokeNotification(Notification const& notification) { staged_.RevokeNotification(notification); }
    // The new notification goes to those for whom the old one waits, and to observers of priority 0.
    void ReplaceNotification(Notification const& old, Notification const& replacement);

    void NotifyObservers() {
        if (disableCount_ == 0) staged_.NotifyObservers();
    }
    // Each call of Disable needs one of Enable. The last one notifies the observers.
    void DisableObserverNotification() noexcept { ++disableCount_; }
    void EnableObserverNotification() {
        if (disableCount_ > 0 && --disableCount_ == 0) NotifyObservers();
    }
    void BeginMassSet() override { DisableObserverNotification(); }
    void EndMassSet() override { EnableObserverNotification(); }
    void AbandonMassSet() noexcept override {
        if (disableCount_ > 0) --disableCount_;
    }

protected:
    bool StageNotification(SharedPtr<ObserverRef> const& observer,
                           SharedPtr<Notification const> const& notification) override;

private:
    friend class ChangesFrom;

    NotificationStagingArea staged_;
    unsigned disableCount_ = 0;
};

// What is reported in its scope comes from there.
class ChangesFrom {
public:
    ChangesFrom(ChangeOrigin origin, ObserverManagerWithNotificationBundling& manager) noexcept
        : staged_(manager.staged_), outer_(staged_.SetOrigin(origin)) {}
    ~ChangesFrom() { staged_.SetOrigin(outer_); }
    ChangesFrom(ChangesFrom const&) = delete;
    ChangesFrom& operator=(ChangesFrom const&) = delete;

private:
    NotificationStagingArea& staged_;
    ChangeOrigin const outer_;
};

class FeatureChangeObserverManager final : public ObserverManagerWithNotificationBundling {
public:
    using ObserverManagerWithNotificationBundling::ObserverManagerWithNotificationBundling;

    // The path may hold wildcards, as may the settings and the change.
    void RegisterObserver(IObserver& observer, SettingsInstanceId const& settings,
                          SettingIdWithContext const& path, FeatureChangeId const& change, unsigned priority);
    void UnregisterObserver(IObserver& observer, SettingsInstanceId const& settings,
                            SettingIdWithContext const& path, FeatureChangeId const& change,
                            unsigned priority);

    void AddFeatureChangeNotification(SettingsInstanceId const& settings,
                                      SharedPtr<SettingIdWithContext> const& path,
                                      FeatureChangeId const& change) {
        SendNotification(FeatureChangeNotification(settings, path, change));
    }
    void AddFeatureChangeNotifications(SettingsInstanceId const& settings,
                                       std::vector<SharedPtr<SettingIdWithContext>> const& paths,
                                       FeatureChangeId const& change) {
        FirstException failure;
        for (auto const& path : paths)
            failure.Try([&] { AddFeatureChangeNotification(settings, path, change); });
        failure.Close();
    }
    void RevokeFeatureChangeNotification(SettingsInstanceId const& settings, SettingIdWithContext const& path,
                                         FeatureChangeId const& change) {
        RevokeNotification(FeatureChangeNotification(settings, path.Clone(), change));
    }
};

}  // namespace drv
