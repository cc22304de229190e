/*
 * Offers three yes-or-no preferences about notification and a choice for the help link, and keeps
 * the preferences in step with the user's registry. IntegrateSourceData must come first, since it
 * sets the capabilities that the other methods ask. UpdateCurrentSettings then loads the registry
 * into the model and sets the services, without which notifications are ignored. From then on,
 * changed preferences go back to the registry. One table of preferences drives offering, loading,
 * watching and storing.
 */
#include "datamodel/handlers/jobnotificationhandler.h"

#include "base/exception.h"
#include "base/user.h"
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kNotification = FeatureNamed("kdrv-job-notification");
constexpr tagFeatureEnum kHelpLink = FeatureNamed("kdrv-display-link-to-online-help");
constexpr tagValueEnum kShowHelpLink = ValueNamed(kHelpLink, "display-link-to-online-help-enable");
constexpr tagValueEnum kHideHelpLink = ValueNamed(kHelpLink, "display-link-to-online-help-disable");

// Loading and storing must use the same subkey and key, or a stored choice wouldn't be found
// again.
constexpr char kSubkey[] = "PrinterDriver";
constexpr char kKey[] = "JobTracker";

// Ties a boolean in the registry to a feature whose two values stand for true and false.
struct Preference {
    char const* registryName;
    tagFeatureEnum feature;
    tagValueEnum yes, no;
};
// Runs at compile time, so the names are looked up then and the table holds only the results. The
// two values are looked up under their own feature.
consteval Preference Define(char const* registryName, std::string_view feature, std::string_view yes,
                            std::string_view no) {
    tagFeatureEnum const number = FeatureNamed(feature);
    return {registryName, number, ValueNamed(number, yes), ValueNamed(number, no)};
}
constexpr Preference kPreferences[] = {
    Define("NotifyOnCompletedJobs", "kdrv-notify-for-completed-jobs", "notify-for-completed-jobs-enable",
           "notify-for-completed-jobs-disable"),
    Define("NotifyOnOtherJobs", "kdrv-notify-for-other-jobs", "notify-for-other-jobs-enable",
           "notify-for-other-jobs-disable"),
    Define("PlaySound", "kdrv-notification-alert-tone", "notification-alert-tone-enable",
           "notification-alert-tone-disable"),
};

bool IsWanted(User const& user, Preference const& preference) {
    return user.GetUserDataBooleanFromRegistry(kKey, preference.registryName, true);
}

// The handler at the end covers the whole body, also the opening of the registry. If the second
// preference fails, the first one stays loaded and the rest keep their defaults.
void LoadPreferences(FeatureServices& services) try {
    User const user(kSubkey);
    for (Preference const& preference : kPreferences)
        services.GetOptionFeature(FeatureIdWithContext(preference.feature))
            .SetValue(ValueId(IsWanted(user, preference) ? preference.yes : preference.no));
} catch (ExceptionRegistryRequest const&) {
    // The defaults stay, and the user can print.
}

bool IsSetTo(FeatureServices& services, tagFeatureEnum feature, tagValueEnum value) {
    return services.GetOptionFeature(FeatureIdWithContext(feature)).GetValue() == ValueId(value);
}

void StorePreferences(FeatureServices& services, std::set<tagFeatureEnum> const& changed) try {
    User user(kSubkey);
    for (Preference const& preference : kPreferences) {
        if (!changed.contains(preference.feature)) continue;
        bool const isWanted = IsSetTo(services, preference.feature, preference.yes);
        // Writes only what differs from the registry. A value that LoadPreferences has just
        // brought in equals what is stored, so hearing of it causes no write.
        if (isWanted != IsWanted(user, preference))
            user.StoreUserDataBooleanInRegistry(kKey, preference.registryName, isWanted);
    }
} catch (ExceptionRegistryRequest const&) {
    // The choice counts in this model alone.
}

}  // namespace

bool JobNotificationHandler::IsSupported() const { return capabilities_->IsSupported(kNotification); }

void JobNotificationHandler::IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) {
    ICapabilitiesIntegrator& capabilities = integrator.GetCapabilitiesIntegrator();
    // The pointer is kept for later calls, so the capabilities must outlive them. It has to be set
    // before IsSupported, which follows it without a check.
    capabilities_ = &capabilities;
    if (IsSupported()) {
        std::vector<FeatureId> members;
        for (Preference const& preference : kPreferences) members.push_back(preference.feature);
        members.push_back(kHelpLink);
        capabilities.AddListOfFeaturesSupportedCapability(FeatureIdWithContext(), members, kMergeItems);
        for (Preference const& preference : kPreferences) {
            capabilities.AddOptionsCapability(FeatureIdWithContext(preference.feature),
                                              {preference.yes, preference.no}, kReplaceItems);
            // The default is yes for each preference. It holds until LoadPreferences sets another
            // value, and stays if the registry can't be read.
            integrator.GetDefaultSettings()
                .GetOptionFeature(FeatureId(preference.feature))
                .SetValue(ValueId(preference.yes));
        }
    }
    // This is outside the condition: the link gets its options even where notification isn't
    // supported. That is why UpdateCurrentSettings asks for the link separately.
    capabilities.AddOptionsCapability(kHelpLink, {kShowHelpLink, kHideHelpLink}, kReplaceItems);
}

void JobNotificationHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    if (!IsSupported()) return;
    for (Preference const& preference : kPreferences)
        observers.RegisterObserver(*this, SETTINGS_CURRENT, FeatureIdWithContext(preference.feature),
                                   FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_FEATURES_SUPPORTED_SYNC);
}

// The link isn't kept in the registry: wherever it is supported, each call sets it to be shown
// again.
void JobNotificationHandler::UpdateCurrentSettings(FeatureServices& services) {
    services_ = &services;
    if (IsSupported()) LoadPreferences(services);
    if (FeatureIdWithContext const link(kHelpLink); capabilities_->IsSupported(link))
        services.GetOptionFeature(link).SetValue(ValueId(kShowHelpLink));
}

void JobNotificationHandler::ProcessNotification(INotification const& notification, unsigned) {
    // What an older document brings isn't what the user prefers today.
    if (!services_ || GetOrigin(notification) == ChangeOrigin::kStoredSettings) return;
    std::set<tagFeatureEnum> changed;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        changed.insert(change.GetSettingIdWithContext().GetSetting().GetFeatureEnum());
    });
    // The switch itself isn't watched. Preferences that change while it is off stay in the model,
    // and turning it on later doesn't store them, as only those in this notification are written.
    if (IsSetTo(*services_, kNotification, ValueNamed(kNotification, "kdrv-notification-on")))
        StorePreferences(*services_, changed);
}

}  // namespace drv
