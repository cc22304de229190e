// How a settings tree tells the data model's observers what has changed in it. Every tree derives from this
// class. It turns reports into notifications, which wait in the model's observer manager, and keeps them
// right while list items are deleted or change places. Reports can be suspended, and deferred until the
// observers before OBSERVER_PRIORITY_SEND_DEFERRED_NOTIFICATIONS have been served.
#pragma once

#include "datamodel/attributes/listitemmoves.h"
#include "datamodel/datamodeldll/identifiers/setofsettingids.h"
#include "datamodel/observermanager/featurechangeobservermanager.h"

namespace drv {

// Is told which settings got another value, for the capabilities that follow from some of them.
class IStatusFeatureManager {
public:
    virtual void ReportCapabilitiesChangesForAnyStatusFeatureValueChanges(SettingsInstanceId const& settings,
                                                                          SetOfSettingIds const& changed) = 0;

protected:
    ~IStatusFeatureManager() = default;
};

class SettingsNotificationManager : public IObserver, public IMassSets {
public:
    // The managers must outlive this one. `events` may be null.
    SettingsNotificationManager(SettingsInstanceId const& settings, FeatureChangeObserverManager& changes,
                                EventObserverManager* events)
        : settings_(settings), changes_(changes), events_(events) {}
    // A copy speaks for the same settings instance. It has nothing to tell yet.
    SettingsNotificationManager(SettingsNotificationManager const& other)
        : SettingsNotificationManager(other.settings_, other.changes_, other.events_) {
        statusFeatureManager_ = other.statusFeatureManager_;
    }
    SettingsNotificationManager& operator=(SettingsNotificationManager const&) = delete;

    SettingsInstanceId const& GetSettingsInstanceId() const noexcept { return settings_; }
    void SetStatusFeatureManager(IStatusFeatureManager* manager) noexcept { statusFeatureManager_ = manager; }

    // Somebody observes, and reports are not suspended, or only so far that lists of collections still count.
    bool IsNotificationEnabled() const noexcept { return changes_.HasObservers() && suspendDepth_ == 0; }
    bool IsChangeReportingEnabled() const noexcept {
        return changes_.HasObservers() && (suspendDepth_ == 0 || keepsReporting_);
    }
    // These come in pairs: see DisableSettingsNotifications and DeferSettingsNotifications.
    void SuspendNotifications(bool keepsReporting) noexcept {
        ++suspendDepth_;
        keepsReporting_ = keepsReporting;
    }
    void ResumeNotifications() noexcept;
    void BeginDeferral();
    void EndDeferral();
    bool IsDeferring() const noexcept { return deferralDepth_ > 0; }

    // What is reported during a mass set is told at its end. Within an operation, this keeps an observer that
    // fails from costing the others what is reported next.
    void BeginMassSet() override { ++massSetDepth_; }
    void EndMassSet() override;
    void AbandonMassSet() noexcept override;

    void ReportChange(SettingIdWithContext const& path,
                      FeatureChangeId const& change = FEAT_CHANGE_VALUE_CHANGED);
    void ReportChangesForSettings(SetOfSettingIds paths,
                                  FeatureChangeId const& change = FEAT_CHANGE_VALUE_CHANGED);
    void RevokeNotificationsForDeletedSettings(SetOfSettingIds const& paths, FeatureChangeId const& change);

    // Waiting notifications of the deleted items are taken back, those of items that moved go on under their
    // new numbers. Event observers are told at once.
    void ReportListItemsDeleted(SettingIdWithContext const& list,
                                std::vector<ListOfValuesItemId> const& deleted);
    void ReportAllListItemsDeleted(SettingIdWithContext const& list, std::size_t sizeBefore);
    void ReportListItemsReordered(SettingIdWithContext const& list,
                                  ListOfValues::Renumberings const& renumberings);

    bool IsChangeDeferred(SettingIdWithContext const& path, FeatureChangeId const& change) const;
    SetOfSettingIds const& GetDeferredValueChanges() { return deferred_[FEAT_CHANGE_VALUE_CHANGED]; }
    bool HasPendingNotifications();
    bool HasDeferredNotifications() const;

    // The notification that this manager sends itself at the end of a deferral.
    void ProcessNotification(INotification const& notification, unsigned priority) override;

protected:
    // For what tells others. Its exception goes on at the end of the mass set.
    template <class Step>
    void TryDuringMassSet(Step const& step) {
        failure_.Try(step);
    }

private:
    using ChangedSettings = std::map<FeatureChangeEnum, SetOfSettingIds>;

    void AddReport(SetOfSettingIds changed, FeatureChangeEnum kind);
    void MoveListItems(SettingIdWithContext const& list, ListItemMoves const& moves);
    void SendListEvent(EventEnum event, SettingIdWithContext const& list, ListItemMoves const& moves);
    void TellObservers();  // of what has been reported, unless a mass set is open

    SettingsInstanceId const settings_;
    FeatureChangeObserverManager& changes_;
    EventObserverManager* const events_;
    IStatusFeatureManager* statusFeatureManager_ = nullptr;
    unsigned suspendDepth_ = 0;
    bool keepsReporting_ = true;
    bool isRegisteredForDeferral_ = false;
    unsigned deferralDepth_ = 0;
    bool isDeferralOver_ = false;  // which the notification to itself hasn't told yet
    // Waiting notifications share these paths. A path that nobody else holds has been delivered, and is
    // dropped when somebody asks or when the sets have grown to this size.
    ChangedSettings pending_;
    std::size_t sizeToPruneAt_ = 0;
    ChangedSettings deferred_;
    ChangedSettings reported_;  // not told yet
    unsigned massSetDepth_ = 0;
    FirstException failure_;  // of those who were told something meanwhile
};

// Suspends all notifications of a settings tree for a scope. `keepsReporting`: but for those of lists that
// come and go, which the parts of the data model must hear of.
class DisableSettingsNotifications {
public:
    explicit DisableSettingsNotifications(SettingsNotificationManager& settings,
                                          bool keepsReporting = false) noexcept
        : settings_(settings) {
        settings_.SuspendNotifications(keepsReporting);
    }
    ~DisableSettingsNotifications() { settings_.ResumeNotifications(); }
    DisableSettingsNotifications(DisableSettingsNotifications const&) = delete;
    DisableSettingsNotifications& operator=(DisableSettingsNotifications const&) = delete;

private:
    SettingsNotificationManager& settings_;
};

// Defers the notifications of a settings tree for a scope.
class DeferSettingsNotifications {
public:
    explicit DeferSettingsNotifications(SettingsNotificationManager& settings) : settings_(settings) {
        settings_.BeginDeferral();
    }
    ~DeferSettingsNotifications();
    DeferSettingsNotifications(DeferSettingsNotifications const&) = delete;
    DeferSettingsNotifications& operator=(DeferSettingsNotifications const&) = delete;

private:
    SettingsNotificationManager& settings_;
};

}  // namespace drv
