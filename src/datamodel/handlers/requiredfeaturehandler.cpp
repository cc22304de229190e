#include "datamodel/handlers/requiredfeaturehandler.h"

#include "base/executioncontext.h"
#include "datamodel/datamodeldll/capabilities/capabilitiesmanager.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/settings/settings.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

// A collection, or one of those in a list.
bool IsCollection(FeatureIdWithContext const& path) {
    FeatureId const feature = path.GetFeatureId();
    return (path.NamesListItem() ? feature.GetSyntax() : feature.GetUniqueSyntax()) == AVTE_LISTOFATTRIBUTES;
}

}  // namespace

void RequiredFeatureHandler::StartEnforcingRequiredFeatures() {
    ExecutionContextLifetime const context({0, "RequiredFeatureHandler::StartEnforcingRequiredFeatures"});
    observers_.RegisterObserver(*this, SETTINGS_CURRENT, FeatureIdWithContext(kAnyFeature),
                                FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED,
                                OBSERVER_PRIORITY_REQUIRED_FEATURE_ENFORCEMENT);
}

void RequiredFeatureHandler::ProcessNotification(INotification const& notification, unsigned) {
    DisableSettingsNotifications const suspended(settings_, true);
    ForEachFeatureChange(notification, [this](FeatureChangeNotification const& change) {
        FeatureIdWithContext const path(change.GetSettingIdWithContext());
        if (IsCollection(path) && settings_.IsSpecified(path))
            RequiredFeaturesSettingsValidation(settings_, capabilities_, path, path);
    });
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
        if (!settings.IsSpecified(setting)) settings.SetIsSpecified(setting, true);
        if (holdsCollections && !isList)
            RequiredFeaturesSettingsValidation(settings, capabilities, setting, getMember(capabilityPath));
    }
}

}  // namespace drv
