#include "datamodel/datamodeldll/settings/translatorupgradeservices.h"

#include "base/executioncontext.h"

namespace drv {

namespace {

bool IsUpgraded(SettingsInstanceId const& settings) {
    return settings == SETTINGS_CURRENT || settings == SETTINGS_DEFAULT || settings == SETTINGS_CBRS;
}

}  // namespace

void TranslatorUpgradeServices::RegisterUpgradeObserver(IObserver& observer,
                                                        SettingsInstanceId const& settings,
                                                        SettingIdWithContext const& setting,
                                                        unsigned priority) {
    if (IsUpgraded(settings))
        changes_.RegisterObserver(observer, settings, setting, FEAT_CHANGE_FEATURE_IMPORTED, priority);
}

void TranslatorUpgradeServices::UnregisterUpgradeObserver(IObserver& observer,
                                                          SettingsInstanceId const& settings,
                                                          SettingIdWithContext const& setting,
                                                          unsigned priority) {
    if (IsUpgraded(settings))
        changes_.UnregisterObserver(observer, settings, setting, FEAT_CHANGE_FEATURE_IMPORTED, priority);
}

void TranslatorUpgradeServices::RegisterForUpgradeEvent(IObserver& observer, unsigned priority) {
    events_.RegisterObserver(
        observer, EventObserverSubject(EVENT_EXTERNAL_DATA_IMPORTED_AND_READY_FOR_UPGRADE), priority);
}

void TranslatorUpgradeServices::UnregisterForUpgradeEvent(IObserver& observer, unsigned priority) {
    events_.UnregisterObserver(
        observer, EventObserverSubject(EVENT_EXTERNAL_DATA_IMPORTED_AND_READY_FOR_UPGRADE), priority);
}

DriverVersionAttributes& TranslatorUpgradeServices::GetImportedDriverVersionAttributes(
    DriverVersionAttributes::KindOfDriverDataEnum kind) {
    if (!imported_) imported_ = MakeShared<DriverVersionAttributes>(kind);
    return *imported_;
}

void TranslatorUpgradeServices::SetImportedDriverVersionAttributes(
    DriverVersionAttributes const& attributes) {
    GetImportedDriverVersionAttributes(attributes.GetKindOfDriverData()) = attributes;
}

void TranslatorUpgradeServices::AddUpgradeNotification(
    SettingsInstanceId const& settings, std::vector<SharedPtr<SettingIdWithContext>> const& imported) {
    ExecutionContextLifetime const context({31642, "TranslatorUpgradeServices::AddUpgradeNotification"});
    changes_.AddFeatureChangeNotifications(settings, imported, FEAT_CHANGE_FEATURE_IMPORTED);
}

void TranslatorUpgradeServices::NotifyUpgradeObservers() {
    // The next import must not find this one's record, also when an observer fails.
    struct End {
        SharedPtr<DriverVersionAttributes>& imported;
        ~End() { imported.Reset(); }
    } const end{imported_};
    ExecutionContextLifetime const context({31643, "TranslatorUpgradeServices::NotifyUpgradeObservers"});
    FirstException failure;
    failure.Try([this] { changes_.NotifyObservers(); });
    failure.Try([this] {
        events_.SendNotification(EventNotification(EVENT_EXTERNAL_DATA_IMPORTED_AND_READY_FOR_UPGRADE));
    });
    failure.Close();
}

}  // namespace drv
