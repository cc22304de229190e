#include "datamodel/handlers/requiredfeaturehandler.h"

#include <algorithm>

#include "base/executioncontext.h"
#include "datamodel/datamodeldll/capabilities/capabilitiesmanager.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/settings/settings.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

// A collection, or one of those in a list.
bool IsCollection(FeatureIdWithContext const& path) {
    FeatureId const feature = path.GetFeatureId();
    return (path.NamesListItem() ? feature.GetSyntax() : feature.GetUniqueSyntax()) == AVTE_LISTOFATTRIBUTES;
}

// What several pages differ in stays open while a dialog edits them.
bool IsLeftOpen(Settings const& settings, FeatureIdWithContext const& setting) {
    constexpr tagFeatureEnum kDrafts[] = {FeatureNamed("kdrv-ui-page-overrides-temp-col"),
                                          FeatureNamed("kdrv-ui-insert-sheet-temp-col")};
    return std::ranges::any_of(kDrafts,
                               [&](tagFeatureEnum draft) { return setting.Contains(FeatureId(draft)); }) &&
           settings.Exists(setting) && !settings.IsSpecified(setting);
}

// Observers hear of a new collection's own members in any case, but not of those that the collections made in
// it have got. The job as a whole is only completed at the start, when nobody knows other values yet.
void ReportInnerMembers(Settings& settings, CapabilitiesManager const& capabilities,
                        std::vector<FeatureIdWithContext> const& collections) {
    SetOfSettingIds members, unused;
    for (FeatureIdWithContext const& collection : collections) {
        if (collection.IsFeatJob()) continue;
        for (FeatureId const& member : capabilities.GetRequiredFeatures(collection)) {
            FeatureIdWithContext const inner(collection, member);
            if (ListValue const* const list = IsCollection(inner) ? settings.FindListValue(inner) : nullptr)
                settings.CollectMembers(inner, *list, true, members, unused);
        }
    }
    DeferSettingsNotifications const deferral(settings);  // as the others are
    settings.ReportChangesForSettings(std::move(members));
}

}  // namespace

void RequiredFeatureHandler::StartEnforcingRequiredFeatures() {
    ExecutionContextLifetime const context({0, "RequiredFeatureHandler::StartEnforcingRequiredFeatures"});
    observers_.RegisterObserver(*this, SETTINGS_CURRENT, FeatureIdWithContext(kAnyFeature),
                                FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED,
                                OBSERVER_PRIORITY_REQUIRED_FEATURE_ENFORCEMENT);
}

void RequiredFeatureHandler::ProcessNotification(INotification const& notification, unsigned) {
    // Reading capabilities can add some. Who hears of that may change settings, and others must hear of it.
    MassSet capabilityReports(capabilities_.GetCapabilitiesSettings());
    std::vector<FeatureIdWithContext> completed;
    {
        DisableSettingsNotifications const suspended(settings_, true);
        ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
            FeatureIdWithContext const path(change.GetSettingIdWithContext());
            if (!IsCollection(path) || !settings_.IsSpecified(path)) return;
            RequiredFeaturesSettingsValidation(settings_, capabilities_, path, path);
            completed.push_back(path);
        });
    }
    ReportInnerMembers(settings_, capabilities_, completed);
    capabilityReports.Close();
}

void RequiredFeatureHandler::RequiredFeaturesSettingsValidation(Settings& settings,
                                                                CapabilitiesManager const& capabilities,
                                                                FeatureIdWithContext const& path,
                                                                FeatureIdWithContext const& capabilityPath) {
    ExecutionContextLifetime const context({0, "RequiredFeatureHandler::RequiredFeaturesSettingsValidation"});
    DisableSettingsNotifications const suspended(settings, true);
    for (FeatureId const& member : capabilities.GetRequiredFeatures(capabilityPath)) {
        // A collection that requires itself would never be complete.
        if (capabilities.IsStatusFeature(member) || path.Contains(member)) continue;
        auto const getMember = [&](FeatureIdWithContext const& collection) {
            return FeatureIdWithContext(*settings.CreateChildSettingId(collection, member, false));
        };
        FeatureIdWithContext setting = getMember(path);
        bool const isList = member.GetUniqueSyntax() == AVTE_LISTOFVALUES;
        bool const holdsCollections = member.GetSyntax() == AVTE_LISTOFATTRIBUTES;
        if (isList && !holdsCollections) setting.PushListOfValuesItemId(ListOfValuesItemId(0));
        if (IsLeftOpen(settings, setting)) continue;
        if (!settings.IsSpecified(setting)) settings.SetIsSpecified(setting, true);
        if (holdsCollections && !isList)
            RequiredFeaturesSettingsValidation(settings, capabilities, setting, getMember(capabilityPath));
    }
}

}  // namespace drv
