#include "datamodel/datamodeldll/settings/settingsnotificationmanager.h"

#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kSendDeferredNotifications{764};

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

class SettingsNotificationRevoker final : public SettingIdWithContextOperator {
public:
    SettingsNotificationRevoker(FeatureChangeObserverManager& changes, SettingsInstanceId const& settings,
                                FeatureChangeId const& change)
        : changes_(changes), settings_(settings), change_(change) {}

    using SettingIdWithContextOperator::operator();
    void operator()(SharedPtr<SettingIdWithContext> const& path) const override {
        changes_.RevokeFeatureChangeNotification(settings_, *path, change_);
    }

private:
    FeatureChangeObserverManager& changes_;
    SettingsInstanceId const settings_;
    FeatureChangeId const change_;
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
    changes_.AddFeatureChangeNotification(
        settings_, MakeShared<FeatureIdWithContext>(kSendDeferredNotifications), FEAT_CHANGE_VALUE_CHANGED);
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
        for (int kind = FEAT_CHANGE_ANY; kind < FEAT_CHANGE_NO_MORE_FEAT_CHANGES; ++kind) {
            auto deferred = deferred_.extract(FeatureChangeEnum{kind});
            if (deferred) ReportChanges(std::move(deferred.mapped()), deferred.key(), true);
        }
    }
}

void SettingsNotificationManager::ReportChange(SettingIdWithContext const& path,
                                               FeatureChangeId const& change) {
    if (!IsNotificationEnabled() && !(IsChangeReportingEnabled() && path.IsListOfValuesOfListOfAttributes()))
        return;
    SetOfSettingIds changed;
    changed.InsertSetting(path);
    ReportChanges(std::move(changed), change, false);
}

void SettingsNotificationManager::ReportChangesForSettings(SetOfSettingIds const& paths,
                                                           FeatureChangeId const& change) {
    if (!paths.IsEmpty() && IsChangeReportingEnabled()) ReportChanges(paths, change, false);
}

void SettingsNotificationManager::ReportChanges(SetOfSettingIds changed, FeatureChangeId const& change,
                                                bool haveItemIds) {
    if (!IsChangeReportingEnabled()) return;
    if (!IsNotificationEnabled()) {
        IsNotLovOfLoaSettingIdWithContext isOfNoInterest;
        changed.ForEachConditionallyRemove(isOfNoInterest);
    }
    if (!haveItemIds) changed.EnsureParentListOfValuesHaveItemIds();
    if (changed.IsEmpty()) return;

    FeatureChangeEnum const kind = change.GetFeatureChangeEnum();
    if (deferralDepth_ > 0) {
        deferred_[kind].InsertSettings(changed);
        return;
    }
    SetOfSettingIds& pending = pending_[kind];
    pending.InsertSettingsAndSyncSource(changed);
    if (pending.GetSize() > sizeToPruneAt_) {
        pending.RemoveUnsharedIds();
        sizeToPruneAt_ = 2 * pending.GetSize() + 16;
    }
    if (auto const deferred = deferred_.find(kind); deferred != deferred_.end())
        deferred->second.RemoveSettingsIfInThisSet(changed);
    if (kind == FEAT_CHANGE_VALUE_CHANGED && statusFeatureManager_)
        statusFeatureManager_->ReportCapabilitiesChangesForAnyStatusFeatureValueChanges(settings_, changed);
    for (auto const& path : changed) changes_.AddFeatureChangeNotification(settings_, path, change);
}

void SettingsNotificationManager::RevokeNotificationsForDeletedSettings(SetOfSettingIds const& paths,
                                                                        FeatureChangeId const& change) {
    for (auto* const sets : {&pending_, &deferred_})
        for (auto& [kind, settings] : *sets)
            if (change.IsEqualWithWildcards(kind)) settings.RemoveSettingsIfInThisSet(paths);
    paths.ForEach(SettingsNotificationRevoker(changes_, settings_, change));
}

void SettingsNotificationManager::ReportListItemsDeleted(SettingIdWithContext const& list,
                                                         std::vector<ListOfValuesItemId> const& deleted) {
    if (deleted.empty()) return;
    if (events_ && settings_ == SETTINGS_CURRENT && list.GetKind() == AttributeId::kFeature)
        events_->SendNotification(EventWithFeatureNotification(
            EVENT_SETTINGS_LIST_ITEMS_DELETED, static_cast<FeatureIdWithContext const&>(list), &deleted));

    MoveListItems(list, ListItemMoves(deleted));
}

void SettingsNotificationManager::ReportAllListItemsDeleted(SettingIdWithContext const& list,
                                                            std::size_t sizeBefore) {
    if (!IsChangeReportingEnabled()) return;
    std::vector<ListOfValuesItemId> all;
    for (std::size_t index = 0; index < sizeBefore; ++index)
        all.emplace_back(static_cast<std::uint32_t>(index));
    ReportListItemsDeleted(list, all);
}

void SettingsNotificationManager::ReportListItemsReordered(SettingIdWithContext const& list,
                                                           ListOfValues::Renumberings const& renumberings) {
    if (events_ && list.GetKind() == AttributeId::kFeature)
        events_->SendNotification(EventWithFeatureNotification(EVENT_SETTINGS_LIST_ITEMS_REORDERED,
                                                               static_cast<FeatureIdWithContext const&>(list),
                                                               &renumberings));

    MoveListItems(list, ListItemMoves(renumberings));
}

void SettingsNotificationManager::MoveListItems(SettingIdWithContext const& list,
                                                ListItemMoves const& moves) {
    if (!IsChangeReportingEnabled()) return;
    auto const listWithItemIds = list.Clone();
    listWithItemIds->EnsureParentListOfValuesHaveItemIds();
    std::size_t const itemPosition = listWithItemIds->GetElements().size();
    auto const takeMovedSettings = [&](SetOfSettingIds& settings) {
        SettingsNotificationReorderer reorderer(itemPosition, moves);
        settings.ForEachConditionallyRemove(reorderer, *listWithItemIds);
        return std::move(reorderer.moved);
    };
    // The path changes for all who hold it, also for an observer that is just reading its bundle.
    auto const renumber = [&](auto const& setting) {
        setting.path->ChangeListOfValuesItemId(itemPosition, ListOfValuesItemId(*setting.newIndex));
    };

    std::vector<std::pair<SharedPtr<SettingIdWithContext>, FeatureChangeEnum>> waiting;
    for (auto& [kind, settings] : pending_) {
        auto moved = takeMovedSettings(settings);
        std::erase_if(moved, [](auto const& setting) { return setting.path.IsUnshared(); });  // delivered
        for (auto const& setting : moved)
            changes_.RevokeFeatureChangeNotification(settings_, *setting.path, kind);
        for (auto const& setting : moved) {
            if (!setting.newIndex) continue;
            renumber(setting);
            settings.InsertSetting(setting.path);
            waiting.emplace_back(setting.path, kind);
        }
    }
    for (auto& [kind, settings] : deferred_)
        for (auto const& setting : takeMovedSettings(settings)) {
            if (!setting.newIndex) continue;
            renumber(setting);
            settings.InsertSetting(setting.path);
        }
    for (auto const& [path, kind] : waiting) changes_.AddFeatureChangeNotification(settings_, path, kind);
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
    return HoldSettings(pending_);
}

bool SettingsNotificationManager::HasDeferredNotifications() const { return HoldSettings(deferred_); }

}  // namespace drv
