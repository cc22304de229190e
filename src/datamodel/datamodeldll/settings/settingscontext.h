// What a settings tree has of the data model around it: whom it tells of changes, and whom it asks for
// filters, default values and policies. The data model owns these services, and they outlive the tree.
#pragma once

#include "datamodel/datamodeldll/settings/settingsnotificationmanager.h"
#include "datamodel/datamodeldll/settings/settingsservices.h"

namespace drv {

class FeaturePolicies;
class SupportedFeatureNotificationManager;
class TranslatorUpgradeServices;

class SettingsContext : public SettingsNotificationManager {
public:
    // A pointer is null where a tree has no such service.
    struct Services {
        FeatureChangeObserverManager& changes;
        FeaturePolicies const& policies;
        EventObserverManager* events = nullptr;
        IListOfFeaturesNotifier* listsOfFeatures = nullptr;
        IDefaultValuesProvider const* defaultValues = nullptr;
        TranslatorUpgradeServices* upgrades = nullptr;
    };

    // `contexts`: whether imports bring the context companions of parent settings too. `defaults`: which of
    // the trees of default values this is, if it is one. A tree that may not create settings only takes
    // values for those that it has.
    SettingsContext(SettingsInstanceId const& settings, Services const& services,
                    IncludeOrExcludeContextsEnum contexts,
                    DefaultSettingsEnum defaults = DEFAULT_SETTINGS_ACTIVE, bool isCreationAllowed = true)
        : SettingsNotificationManager(settings, services.changes, services.events),
          services_(services),
          contexts_(contexts),
          defaults_(defaults),
          isCreationAllowed_(isCreationAllowed) {}

    FeatureChangeObserverManager& GetFeatureChangeObserverManager() const noexcept {
        return services_.changes;
    }
    IListOfFeaturesNotifier* GetListOfFeaturesNotifier() const noexcept { return services_.listsOfFeatures; }
    FeaturePolicies const& GetFeaturePolicies() const noexcept { return services_.policies; }
    TranslatorUpgradeServices* GetTranslatorUpgradeServices() const noexcept { return services_.upgrades; }
    IncludeOrExcludeContextsEnum GetContextFilter() const noexcept { return contexts_; }
    DefaultSettingsEnum GetDefaultSettingsEnum() const noexcept { return defaults_; }

    // Attaches itself, and reports the members that a collection gets when it is created or specified.
    void SetSupportedFeatureNotificationManager(SupportedFeatureNotificationManager* manager) noexcept {
        supportedFeatures_ = manager;
    }
    SupportedFeatureNotificationManager* GetSupportedFeatureNotificationManager() const noexcept {
        return supportedFeatures_;
    }

protected:
    IDefaultValuesProvider const* GetDefaultValuesProvider() const noexcept {
        return services_.defaultValues;
    }
    bool IsCreationAllowed() const noexcept { return isCreationAllowed_; }

private:
    Services const services_;
    IncludeOrExcludeContextsEnum const contexts_;
    DefaultSettingsEnum const defaults_;
    bool const isCreationAllowed_;
    SupportedFeatureNotificationManager* supportedFeatures_ = nullptr;
};

}  // namespace drv
