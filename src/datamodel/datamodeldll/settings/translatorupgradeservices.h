// Settings that another version of the driver has written may have to be upgraded. Translators tell this
// class what they import and who wrote it; when an import is complete, it tells those who upgrade settings.
// The data model owns it, and all calls come on its thread.
#pragma once

#include "datamodel/datamodeldll/settings/driverversionattributes.h"
#include "datamodel/observermanager/featurechangeobservermanager.h"

namespace drv {

class TranslatorUpgradeServices {
public:
    explicit TranslatorUpgradeServices(EventObserverManager& events) : events_(events) {}

    // For those who upgrade settings. They hear of imported settings as FEAT_CHANGE_FEATURE_IMPORTED; other
    // settings than the current ones, the defaults and the restrictions are never upgraded. The event comes
    // after that, also when an import has brought none of the settings that somebody waits for.
    void RegisterUpgradeObserver(IObserver& observer, SettingsInstanceId const& settings,
                                 SettingIdWithContext const& setting, unsigned priority);
    void UnregisterUpgradeObserver(IObserver& observer, SettingsInstanceId const& settings,
                                   SettingIdWithContext const& setting, unsigned priority);
    void RegisterForUpgradeEvent(IObserver& observer, unsigned priority);
    void UnregisterForUpgradeEvent(IObserver& observer, unsigned priority);
    // Who wrote what was imported last; null once those who upgrade settings have heard of it.
    SharedPtr<DriverVersionAttributes> GetImportedDriverVersionAttributes() const { return imported_; }

    // For translators.
    bool HasObservers() const noexcept { return changes_.HasObservers(); }
    DriverVersionAttributes& GetImportedDriverVersionAttributes(
        DriverVersionAttributes::KindOfDriverDataEnum kind);  // made, of that kind, when there is none
    void SetImportedDriverVersionAttributes(DriverVersionAttributes const& attributes);
    void AddUpgradeNotification(SettingsInstanceId const& settings,
                                std::vector<SharedPtr<SettingIdWithContext>> const& imported);
    void NotifyUpgradeObservers();  // ends the import

private:
    EventObserverManager& events_;
    SharedPtr<DriverVersionAttributes> imported_;
    FeatureChangeObserverManager changes_{"FeatureChangeObserverManagerForUpgrades"};
};

}  // namespace drv
