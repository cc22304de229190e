// How changes of the model reach the constraint engine. The engine says at which observer priorities it wants
// to work; the host is registered there for the notifier, and posts it when there is something to do.
#include "base/executioncontext.h"
#include "constraintengine/engine/constraintengine.h"
#include "datamodel/datamodeldll/enginehost/constraintenginemkiihost.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

// Load and reset are listed twice, so the host hears of them at the privileged and again at the
// delayed priority; an import has a separate event for each. No entry may use a priority below
// OBSERVER_PRIORITY_EVENT_PRIVILEGED, because ProcessNotification takes everything below it for a
// change of a setting.
constexpr struct {
    EventEnum event;
    ObserverPriorityEnum priority;
} kEvents[] = {
    {EVENT_SETTINGS_LIST_ITEMS_DELETED, OBSERVER_PRIORITY_EVENT_DEFAULT},
    {EVENT_SETTINGS_LIST_ITEMS_REORDERED, OBSERVER_PRIORITY_EVENT_DEFAULT},
    {EVENT_DRIVER_UI_LOAD, OBSERVER_PRIORITY_EVENT_PRIVILEGED},
    {EVENT_DRIVER_UI_DEFAULT_ALL, OBSERVER_PRIORITY_EVENT_PRIVILEGED},
    {EVENT_PRE_IMPORT_KPIF, OBSERVER_PRIORITY_EVENT_PRIVILEGED},
    {EVENT_DRIVER_UI_LOAD, OBSERVER_PRIORITY_EVENT_DELAYED},
    {EVENT_DRIVER_UI_DEFAULT_ALL, OBSERVER_PRIORITY_EVENT_DELAYED},
    {EVENT_POST_IMPORT_KPIF, OBSERVER_PRIORITY_EVENT_DELAYED},
};

// The changes of what a setting may be that its state depends on.
constexpr FeatureChangeEnum kCapabilityChanges[] = {
    FEAT_CHANGE_VALUE_CHANGED,
    FEAT_CHANGE_SUPPORTED_CHANGED,
    FEAT_CHANGE_REQUIRED_CHANGED,
    FEAT_CHANGE_USER_DEFINABLE_CHANGED,
    FEAT_CHANGE_SUPPORTED_FEATURES_CHANGED,
    FEAT_CHANGE_REQUIRED_FEATURES_CHANGED,
    FEAT_CHANGE_USER_DEFINABLE_FEATURES_CHANGED,
};

// The default argument is evaluated at the call, so the context carries the place in
// ProcessNotification that asked for it, not this line.
BasicExecutionContext GetContext(std::source_location where = std::source_location::current()) {
    return {31554, "ConstraintEngineMkIIHost::ProcessNotification", where};
}

}  // namespace

// The base class gets the engine before anything is registered, so that a notification that comes
// at once finds it in place. The two passes set up here are fixed; RequestNotifierPass adds others
// when it is told that a priority is new.
void ConstraintEngineMkIIHost::SetConstraintEngine(ConstraintEngineMkII& engine) {
    IConstraintEngineMkIIHost::SetConstraintEngine(engine);
    RegisterForPass(OBSERVER_PRIORITY_CONSTRAINTS_USER_INTENDED_CHANGES_COMPLETE);
    RegisterForPass(OBSERVER_PRIORITY_FEATURE_READ_ONLY);
    // A change heard at this priority leads to a pass with empty lists, as ProcessChanges gathers
    // paths at two other priorities only.
    services_.RegisterObserver(*this, SETTINGS_CURRENT, FeatureIdWithContext(kAnyFeature),
                               FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    for (auto const& [event, priority] : kEvents) services_.RegisterObserver(*this, event, priority);
}

void ConstraintEngineMkIIHost::ProcessNotification(INotification const& notification, unsigned priority) {
    ExecutionContextLifetime const context(GetContext());
    // Priorities are compared as numbers, so those for changes must stay below the lowest one for
    // events. At or above that limit, a notification that is no event is ignored.
    if (priority < OBSERVER_PRIORITY_EVENT_PRIVILEGED)
        ProcessChanges(notification, static_cast<ObserverPriorityEnum>(priority));
    else if (auto const* const event = dynamic_cast<EventNotification const*>(&notification))
        ProcessEvent(*event);
}

void ConstraintEngineMkIIHost::ProcessEvent(EventNotification const& event) {
    auto const* const list = dynamic_cast<EventWithFeatureNotification const*>(&event);
    switch (event.GetEventId().GetEventEnum()) {
        case EVENT_DRIVER_UI_DEFAULT_ALL:
        case EVENT_DRIVER_UI_LOAD:
        case EVENT_PRE_IMPORT_KPIF:
        case EVENT_POST_IMPORT_KPIF:
            // With the registrations in kEvents this runs twice for a load or a reset, and twice
            // around an import: at the event before it and at the one after.
            return ClearPrevious();
        case EVENT_SETTINGS_LIST_ITEMS_DELETED:
        case EVENT_SETTINGS_LIST_ITEMS_REORDERED:
            // The cast above gives null for an event without a path, and an event with one may
            // still lack moves. Both are dropped.
            if (list && list->GetListItemMoves())
                ProcessListItemMoves(list->GetFeatureIdWithContext(), *list->GetListItemMoves());
            return;
        default:
            return;
    }
}

void ConstraintEngineMkIIHost::ProcessChanges(INotification const& notification,
                                              ObserverPriorityEnum priority) {
    // The mark is cleared before the pass runs. If it were cleared afterwards, a request made
    // during the pass could find every priority still marked as waiting, and nothing would be
    // posted for it.
    if (auto const pass = isRequested_.find(priority); pass != isRequested_.end()) pass->second = false;
    Changes changes;
    if (priority == OBSERVER_PRIORITY_CONSTRAINTS_USER_INTENDED_CHANGES_COMPLETE)
        for (auto const& path : GetSettings().GetDeferredValueChanges()) changes.inSettings.push_back(*path);
    if (priority != OBSERVER_PRIORITY_MKII_FEATUREINFO_CACHE_DIRTY) return ProcessPass(priority, changes);

    // One setting often changes in several ways at once. If a setting becomes both supported and
    // required, two changes arrive but the set keeps one path, because it compares the paths and
    // not their addresses. It holds references, so the paths must live until the list is filled
    // below.
    std::set<std::reference_wrapper<SettingIdWithContext const>, std::less<SettingIdWithContext>>
        capabilities;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        SettingIdWithContext const& path = change.GetSettingIdWithContext();
        auto const settings = change.GetSettingsInstanceId().GetSettingsEnum();
        // The filter is needed because list settings are watched for any change in any settings
        // instance. Current settings are taken whatever the kind of change, in the order of
        // arrival and with repeats; capabilities only for a feature itself and for the kinds in
        // kCapabilityChanges.
        if (settings == SETTINGS_CURRENT) changes.inSettings.push_back(path);
        if (settings == SETTINGS_CAPABILITIES && path.GetKind() == AttributeId::kFeature &&
            std::find(std::begin(kCapabilityChanges), std::end(kCapabilityChanges),
                      change.GetFeatureChangeId().GetFeatureChangeEnum()) != std::end(kCapabilityChanges))
            capabilities.insert(path);
    });
    changes.inCapabilities.assign(capabilities.begin(), capabilities.end());
    ProcessPass(priority, changes);
}

// A list has the same constraints for each of its items: item 0 speaks for all of them, also for those that
// are still to come.
void ConstraintEngineMkIIHost::WatchFeatureInfo(FeatureInfo const& feature) {
    constexpr auto kPriority = OBSERVER_PRIORITY_MKII_FEATUREINFO_CACHE_DIRTY;
    FeatureIdWithContext const& setting = feature.GetFeatureIdWithContext();
    // Registering for further items would be redundant, since the registration made for item 0
    // uses wildcards for the lists around the setting.
    if (setting.ContainsNonZeroListOfValuesItemId()) return;
    if (setting.ContainsListOfValuesOfListOfAttributes()) {
        // The setting's own item number is set aside, the numbers of the lists around it become
        // wildcards, and then its own is put back unchanged. Parents without a number get one
        // first, so that there is something to replace. For example, item 0 of a list around a
        // setting turns into any item of that list.
        SharedPtr<ListOfValuesItemId> item;
        FeatureIdWithContext path(*setting.GetWithoutLeafListOfValuesItemId(item));
        path.EnsureParentListOfValuesHaveItemIds();
        FeatureIdWithContext anyItems;
        path.GetCopyWithWildcardedListOfValueItemIds(anyItems);
        if (item) anyItems.PushListOfValuesItemId(item);
        return services_.RegisterObserver(*this, SETTINGS_ANY, anyItems, FEAT_CHANGE_ANY, kPriority);
    }
    // Outside a list the registrations are exact: one for the current value and one for each of
    // the seven capability changes.
    services_.RegisterObserver(*this, SETTINGS_CURRENT, setting, FEAT_CHANGE_VALUE_CHANGED, kPriority);
    for (FeatureChangeEnum const change : kCapabilityChanges)
        services_.RegisterObserver(*this, SETTINGS_CAPABILITIES, setting, change, kPriority);
}

// The registration and the entry in the map belong together: RequestNotifierPass marks only
// priorities that have an entry, and ProcessChanges clears only those. A new entry starts as not
// waiting, so the next request is sure to post.
void ConstraintEngineMkIIHost::RegisterForPass(ObserverPriorityEnum priority) {
    services_.RegisterObserver(*this, SETTINGS_CURRENT, *notifier_, FEAT_CHANGE_STATE_CHANGED, priority);
    isRequested_.emplace(priority, false);
}
void ConstraintEngineMkIIHost::RequestNotifierPass(ObserverPriorityEnum priority, bool isNew) {
    if (isNew) RegisterForPass(priority);
    auto const isWaiting = [](auto const& pass) { return pass.second; };
    // One posted notifier reaches all registered priorities, so a request is dropped only when
    // each of them still waits. If one of two has already run, the notifier is posted again for
    // both, and the other may be served twice.
    if (std::all_of(isRequested_.begin(), isRequested_.end(), isWaiting)) return;
    // Set before, for an observer that hears of this at once may cause deliveries.
    for (auto& [registered, isRequested] : isRequested_) isRequested = true;
    try {
        // The settings instance, path and kind of change must match those in RegisterForPass, or
        // no pass would follow.
        services_.GetFeatureChangeObserverManagerRef().AddFeatureChangeNotification(
            SETTINGS_CURRENT, notifier_, FEAT_CHANGE_STATE_CHANGED);
    } catch (...) {
        // Marks left standing after a failed post would make every later request return early, and
        // no pass would come again.
        for (auto& [registered, isRequested] : isRequested_)
            isRequested = false;  // one request too many does no harm
        throw;
    }
}

void ConstraintEngineMkIIHost::PostFeatureChange(SharedPtr<FeatureIdWithContext> const& path,
                                                 FeatureChangeEnum change) {
    // The kind of change alone picks the instance: a changed value is reported for the current
    // settings, and everything else for the capabilities.
    services_.GetFeatureChangeObserverManagerRef().AddFeatureChangeNotification(
        change == FEAT_CHANGE_VALUE_CHANGED ? SETTINGS_CURRENT : SETTINGS_CAPABILITIES, path, change);
}

}  // namespace drv
