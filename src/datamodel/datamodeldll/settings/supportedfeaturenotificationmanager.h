// Settings also appear and vanish without being set: when a collection comes into being, and when the
// printer's capabilities give a collection other members. This manager tells the observers of such settings,
// for the current settings and for the default settings in use. The data model owns it and uses it on its
// thread.
#pragma once

#include "datamodel/datamodeldll/settings/settings.h"

namespace drv {

class AttributeFilter;
class SupportedFeatureNotificationManager;

// What the printer can do, as far as this manager asks. Paths of lists count for each of their items.
class ISupportedFeatures {
public:
    virtual bool IsFeatureSupported(SettingIdWithContext const& setting) const = 0;
    virtual SharedFeatureIdIndexedSets GetSupportedFeatureSets(
        SettingIdWithContext const& collection) const = 0;
    // Tells the manager of changes from now on, unless it has another one.
    virtual void SetSupportedFeatureNotificationManager(SupportedFeatureNotificationManager* manager) = 0;

protected:
    ~ISupportedFeatures() = default;
};

class SupportedFeatureNotificationManager final : public IObserver {
public:
    // All of them must outlive the manager.
    SupportedFeatureNotificationManager(Settings& currentSettings, IDefaultSettings& defaultSettings,
                                        ISupportedFeatures& capabilities,
                                        FeatureChangeObserverManager& changes,
                                        FeaturePolicies const& policies);

    // For SETTINGS_CURRENT and SETTINGS_DEFAULT; there is nothing to do for the others.
    void Initialize(SettingsInstanceId const& settings);                   // from now on, capabilities count
    void AttachToSettings(SettingsInstanceId const& settings);             // the tree knows its manager
    void InitializeSupportedFeatures(SettingsInstanceId const& settings);  // reports all that it could hold

    void SupportedFeaturesHaveChanged(SettingIdWithContext const& parent, SetOfSettingIds const& added,
                                      SetOfSettingIds const& removed);

    // Around an import into the tree: collections that it creates or specifies are seen to in a second pass.
    void SetupBeforeTranslatorImport(SettingsContext const& settings, AttributeFilter const& filter);
    void CleanUpAfterTranslatorImport(SettingsContext const& settings, AttributeFilter const& filter);
    void ProcessNotification(INotification const& notification, unsigned priority) override;

    void ProcessNotificationsForNewlyCreatedOrSpecifiedManagedParents(SettingsInstanceId const& settings,
                                                                      SetOfSettingIds const& parents);
    // Adds the members that a collection, or each one in a list of them, now has. While the notifications of
    // a tree are suspended, only those count that are lists of collections.
    enum MembersEnum { kAllMembers, kListsOfCollections };
    void ProcessNewlyCreatedOrSpecifiedManagedParent(SettingIdWithContext const& parent, bool isSpecified,
                                                     ListValue const& list, AttributeFilter const& filter,
                                                     SetOfSettingIds& members,
                                                     MembersEnum which = kAllMembers) const;

private:
    Settings* FindSettings(SettingsInstanceId const& settings) const;  // null for other instances
    void CollectMissingMembers(Settings const& settings, SettingIdWithContext const& path,
                               ListValue const& list, SetOfSettingIds& missing) const;
    void AddSupportedMembers(SettingIdWithContext const& collection, SetOfSettingIds& members,
                             MembersEnum which = kAllMembers) const;

    Settings& currentSettings_;
    IDefaultSettings& defaultSettings_;
    ISupportedFeatures& capabilities_;
    FeatureChangeObserverManager& changes_;
    FeaturePolicies const& policies_;
    std::set<SettingsInstanceId> managed_;
    std::map<SettingsInstanceId, unsigned> imports_;  // under way
};

}  // namespace drv
