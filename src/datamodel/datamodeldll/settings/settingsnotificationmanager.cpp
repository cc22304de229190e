#include "datamodel/datamodeldll/settings/settingsnotificationmanager.h"

#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kSendDeferredNotifications =
    FeatureNamed("kdrv-settings-send-deferred-notifications");

bool HoldSettings(std::map<FeatureChangeEnum, SetOfSettingIds> const& sets) {
    return std::any_of(sets.begin(), sets.end(), [](auto const& set) { return !set.second.IsEmpty(); });
}

class IsNotLovOfLoaSettingIdWithContext final : public SettingIdWithContextOperator {
public:
    using SettingIdWithContextOperator::operator();
    bool operator()(SharedPtr<SettingIdWithContext>& path) override {
        return !path->IsListOfValuesOfListOfAttributes();
    }
};

// Takes the settings in the moved and the deleted items of a list out of a set.
class SettingsNotificationReorderer final : public SettingIdWithContextOperator {
public:
    struct MovedSetting {
        SharedPtr<SettingIdWithContext> path;
        std::optional<std::uint32_t> newIndex;
    };

    SettingsNotificationReorderer(std::size_t itemPosition, ListItemMoves const& moves)
        : itemPosition_(itemPosition), moves_(moves) {}

    using SettingIdWithContextOperator::operator();
    bool operator()(SharedPtr<SettingIdWithContext>& path) override {
        auto const& elements = path->GetElements();
        if (itemPosition_ >= elements.size()) return false;
        AttributeId const& item = *elements[itemPosition_];
        if (item.GetAttributeIdType() != AttributeId::kListOfValuesItem) return false;
        auto const index = static_cast<ListOfValuesItemId const&>(item).GetItemIndex();
        auto const newIndex = moves_.GetNewIndex(index);
        if (newIndex == index) return false;
        moved.push_back({path, newIndex});
        return true;
    }

    std::vector<MovedSetting> moved;

private:
    std::size_t const itemPosition_;
    ListItemMoves const& moves_;
};

}  // namespace

void SettingsNotificationManager::BeginDeferral() {
    if (!isRegisteredForDeferral_) {
        changes_.RegisterObserver(*this, settings_, FeatureIdWithContext(kSendDeferredNotifications),
                                  FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_SEND_DEFERRED_NOTIFICATIONS);
        isRegisteredForDeferral_ = true;
    }
    ++deferralDepth_;
}

void SettingsNotificationManager::EndDeferral() {
    if (deferralDepth_ == 0 || --deferralDepth_ > 0 || !HasDeferredNotifications()) return;
    isDeferralOver_ = true;
    TellObservers();
}

// An exception of an observer goes on with the next notifications.
void SettingsNotificationManager::ResumeNotifications() noexcept {
    if (suspendDepth_ > 0 && --suspendDepth_ == 0) failure_.Try([this] { TellObservers(); });
}

DeferSettingsNotifications::~DeferSettingsNotifications() {
    try {
        settings_.EndDeferral();
    } catch (...) {
        // An observer that hears of every change at once has failed. The others are notified all the same.
    }
}

void SettingsNotificationManager::ProcessNotification(INotification const& notification, unsigned) {
    auto const* const bundle = dynamic_cast<NotificationBundle const*>(&notification);
    if (!bundle) return;
    for (auto next = bundle->GetIterator(); next.MoreNotifications() && deferralDepth_ == 0;) {
        auto const* const change = dynamic_cast<FeatureChangeNotification const*>(&next.GetNext());
        if (!change || change->GetFeatureChangeId() != FEAT_CHANGE_VALUE_CHANGED) continue;
        ExecutionContextLifetime const context({31640, "SettingsNotificationManager::ProcessNotification"});
        for (auto& [kind, settings] : std::exchange(deferred_, {})) AddReport(std::move(settings), kind);
        TellObservers();
    }
}

void SettingsNotificationManager::ReportChange(SettingIdWithContext const& path,
                                               FeatureChangeId const& change) {
    if (!IsNotificationEnabled() && !(IsChangeReportingEnabled() && path.IsListOfValuesOfListOfAttributes()))
        return;
    SetOfSettingIds changed;
    changed.InsertSetting(path);
    ReportChangesForSettings(std::move(changed), change);
}

void SettingsNotificationManager::ReportChangesForSettings(SetOfSettingIds paths,
                                                           FeatureChangeId const& change) {
    if (!IsChangeReportingEnabled()) return;
    if (!IsNotificationEnabled()) {
        IsNotLovOfLoaSettingIdWithContext isOfNoInterest;
        paths.ForEachConditionallyRemove(isOfNoInterest);
    }
    if (paths.IsEmpty()) return;
    paths.EnsureParentListOfValuesHaveItemIds();
    AddReport(std::move(paths), change.GetFeatureChangeEnum());
    TellObservers();
}

void SettingsNotificationManager::AddReport(SetOfSettingIds changed, FeatureChangeEnum kind) {
    if (deferralDepth_ > 0) {
        deferred_[kind].InsertSettings(changed);
        return;
    }
    if (auto const deferred = deferred_.find(kind); deferred != deferred_.end())
        deferred->second.RemoveSettingsIfInThisSet(changed);
    reported_[kind].InsertSettings(changed);
    if (kind != FEAT_CHANGE_VALUE_CHANGED || !statusFeatureManager_) return;
    failure_.Try([&] {
        statusFeatureManager_->ReportCapabilitiesChangesForAnyStatusFeatureValueChanges(settings_, changed);
    });
}

// Observers may change the tree, and so what is still to be told. What they change while notifications are
// suspended would be lost on others.
void SettingsNotificationManager::TellObservers() {
    if (massSetDepth_ > 0 || suspendDepth_ > 0) return;
    FirstException failure = std::exchange(failure_, {});
    if (std::exchange(isDeferralOver_, false))
        failure.Try([&] {
            changes_.AddFeatureChangeNotification(
                settings_, MakeShared<FeatureIdWithContext>(kSendDeferredNotifications),
                FEAT_CHANGE_VALUE_CHANGED);
        });
    for (auto& [kind, settings] : reported_) {
        SetOfSettingIds& pending = pending_[kind];
        while (!settings.IsEmpty()) {
            auto const path = pending.InsertFirstSettingOf(settings);
            failure.Try([&] { changes_.AddFeatureChangeNotification(settings_, path, kind); });
        }
        if (pending.GetSize() > sizeToPruneAt_) {
            pending.RemoveUnsharedIds();
            sizeToPruneAt_ = 2 * pending.GetSize() + 16;
        }
    }
    failure.Close();
}

void SettingsNotificationManager::EndMassSet() {
    if (massSetDepth_ > 0 && --massSetDepth_ == 0) TellObservers();
}

void SettingsNotificationManager::AbandonMassSet() noexcept {
    if (massSetDepth_ > 0 && --massSetDepth_ == 0) failure_ = {};
}

void SettingsNotificationManager::RevokeNotificationsForDeletedSettings(SetOfSettingIds const& paths,
                                                                        FeatureChangeId const& change) {
    for (auto* const sets : {&pending_, &deferred_, &reported_})
        for (auto& [kind, settings] : *sets)
            if (change.IsEqualWithWildcards(kind)) settings.RemoveSettingsIfInThisSet(paths);
    // Kind by kind: a wildcard would be held against all that waits.
    for (auto const& [kind, settings] : pending_)
        if (change.IsEqualWithWildcards(kind))
            for (auto const& path : paths) changes_.RevokeFeatureChangeNotification(settings_, *path, kind);
}

void SettingsNotificationManager::ReportListItemsDeleted(SettingIdWithContext const& list,
                                                         std::vector<ListOfValuesItemId> const& deleted) {
    if (deleted.empty()) return;
    ListItemMoves const moves(deleted);
    MoveListItems(list, moves);
    if (settings_ == SETTINGS_CURRENT) SendListEvent(EVENT_SETTINGS_LIST_ITEMS_DELETED, list, moves);
    TellObservers();
}

void SettingsNotificationManager::ReportAllListItemsDeleted(SettingIdWithContext const& list,
                                                            std::size_t sizeBefore) {
    std::vector<ListOfValuesItemId> all;
    for (std::size_t index = 0; index < sizeBefore; ++index)
        all.emplace_back(static_cast<std::uint32_t>(index));
    ReportListItemsDeleted(list, all);
}

void SettingsNotificationManager::ReportListItemsReordered(SettingIdWithContext const& list,
                                                           ListOfValues::Renumberings const& renumberings) {
    ListItemMoves const moves(renumberings);
    MoveListItems(list, moves);
    SendListEvent(EVENT_SETTINGS_LIST_ITEMS_REORDERED, list, moves);
    TellObservers();
}

void SettingsNotificationManager::SendListEvent(EventEnum event, SettingIdWithContext const& list,
                                                ListItemMoves const& moves) {
    if (!events_ || list.GetKind() != AttributeId::kFeature || !IsChangeReportingEnabled()) return;
    failure_.Try([&] {
        events_->SendNotification(
            EventWithFeatureNotification(event, static_cast<FeatureIdWithContext const&>(list), &moves));
    });
}

// What already waits for observers is taken back and, if its item is still there, told again.
void SettingsNotificationManager::MoveListItems(SettingIdWithContext const& list,
                                                ListItemMoves const& moves) {
    auto const listWithItemIds = list.Clone();
    listWithItemIds->EnsureParentListOfValuesHaveItemIds();
    std::size_t const itemPosition = listWithItemIds->GetElements().size();
    using MovedSettings = std::vector<SettingsNotificationReorderer::MovedSetting>;
    auto const take = [&](SetOfSettingIds& settings) {
        SettingsNotificationReorderer reorderer(itemPosition, moves);
        settings.ForEachConditionallyRemove(reorderer, *listWithItemIds);
        return std::move(reorderer.moved);
    };
    // The path changes for all who hold it, also for an observer that is just reading its bundle.
    auto const put = [&](MovedSettings const& moved, SetOfSettingIds& settings) {
        for (auto const& [path, newIndex] : moved) {
            if (!newIndex) continue;
            path->ChangeListOfValuesItemId(itemPosition, ListOfValuesItemId(*newIndex));
            settings.InsertSetting(path);
        }
    };

    for (auto* const sets : {&deferred_, &reported_})
        for (auto& [kind, settings] : *sets) put(take(settings), settings);
    for (auto& [kind, settings] : pending_) {
        MovedSettings moved = take(settings);
        std::erase_if(moved, [](auto const& setting) { return setting.path.IsUnshared(); });  // delivered
        for (auto const& setting : moved)
            changes_.RevokeFeatureChangeNotification(settings_, *setting.path, kind);
        put(moved, reported_[kind]);
    }
}

bool SettingsNotificationManager::IsChangeDeferred(SettingIdWithContext const& path,
                                                   FeatureChangeId const& change) const {
    auto const deferred = deferred_.find(change.GetFeatureChangeEnum());
    if (deferred == deferred_.end() || deferred->second.IsEmpty()) return false;
    auto const withItemIds = path.Clone();
    withItemIds->EnsureParentListOfValuesHaveItemIds();
    return deferred->second.Contains(*withItemIds);
}

bool SettingsNotificationManager::HasPendingNotifications() {
    for (auto& [kind, settings] : pending_) settings.RemoveUnsharedIds();
    return HoldSettings(pending_) || HoldSettings(reported_);
}

bool SettingsNotificationManager::HasDeferredNotifications() const { return HoldSettings(deferred_); }

}  // namespace drv
