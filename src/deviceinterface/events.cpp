// What the printer's part of the model does when settings change, and when somebody asks for its services.
#include "base/exception.h"
#include "base/names.h"
#include "base/registrykey.h"
#include "communications/commdll/discovery/printingdevice.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/notifications/eventwithtextnotification.h"
#include "datamodel/notifications/notificationbundle.h"
#include "deviceinterface/deviceinterface.h"
#include "deviceinterface/productintegration.h"
#include "platform/session.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kUserRestricted = FeatureNamed("kdrv-cbr-user-restricted");
constexpr tagFeatureEnum kColorMode = FeatureNamed("kdrv-ms-color-mode");
constexpr tagFeatureEnum kColorEffects = FeatureNamed("color-effects-type");
constexpr tagFeatureEnum kColorAdjustment = FeatureNamed("color-adjustment-set");
constexpr tagFeatureEnum kFollowsApplication = FeatureNamed("kdrv-sync-app-and-driver-black-and-white");
constexpr tagFeatureEnum kRefreshRate = FeatureNamed("kdrv-device-bidi-refresh-rate");
constexpr tagFeatureEnum kColorAccess = FeatureNamed("kdrv-ad-color-access-control");
constexpr tagFeatureEnum kColorGroups = FeatureNamed("kdrv-ad-color-group-list");
constexpr tagFeatureEnum kColorPrivilege = FeatureNamed("kdrv-privileged-color-print");
constexpr tagFeatureEnum kTabShift = FeatureNamed("kdrv-tab-image-margin-shift");
constexpr tagFeatureEnum kTabUnits = FeatureNamed("kdrv-tab-image-shift-units");
constexpr tagFeatureEnum kTabMargin = FeatureNamed("kdrv-priv-ui-bypass-tab-margin");

constexpr tagFeatureEnum kInstalledOptions = FeatureNamed("installable-options-actual-col");
constexpr tagFeatureEnum kAuthentication = FeatureNamed("installable-hold-for-authentication-actual");
constexpr tagFeatureEnum kDeliveryUnit = FeatureNamed("installable-output-delivery-unit-actual");
constexpr tagFeatureEnum kOptionalMemory = FeatureNamed("kdrv-device-optional-memory");
constexpr tagFeatureEnum kMemory = FeatureNamed("installable-memory-actual");
constexpr tagFeatureEnum kFaxPasscode = FeatureNamed("kdrv-ui-installable-fax-passcode");

// They stood among the settings of the job before they got a collection of their own.
constexpr auto kMovedOptions =
    FeaturesNamed("installable-ascii-job-ticket-actual", "installable-booklet-module-actual",
                  "installable-coil-punch-unit-actual", "installable-duplex-unit-actual",
                  "installable-enhanced-image-quality-actual", "installable-envelope-tray-actual",
                  "installable-finisher-bka-actual", "installable-hard-drive-actual",
                  "installable-high-capacity-feeder-actual", "installable-hole-punch-unit-actual",
                  "installable-input-paper-trays-actual", "installable-inserter-unit-actual",
                  "kdrv-dev-job-accounting-fdi-option-selection", "kdrv-dev-job-accounting-system-selection",
                  "installable-job-storage-actual", "installable-document-encryption-actual",
                  "installable-fax-out-actual", "installable-fax-email-notification-actual",
                  "kdrv-device-optional-memory", "installable-output-bin-side-actual",
                  "installable-output-delivery-unit-actual", "installable-lumeno-module-actual",
                  "installable-product-family-actual", "installable-print-engine-actual",
                  "installable-productivity-pack-actual", "installable-square-fold-trimmer-actual",
                  "installable-tri-fold-actual", "installable-mailbox-unit-actual",
                  "installable-high-capacity-stacker-actual", "installable-hold-for-authentication-actual",
                  "installable-heavy-duty-media-kit-actual", "installable-perfect-binder-actual",
                  "kdrv-ui-installable-fax-passcode", "installable-two-sided-trimmer-actual");

FeatureIdWithContext Anywhere(tagFeatureEnum setting) { return {kAnyFeature, setting}; }

// Whether the user is in one of the groups, which have ";" or "," between them.
bool IsUserIn(CKString const& groups) {
    auto const own = platform::GetUserGroups();
    CKString list = groups;
    list.Replace(u",", u";");
    auto const names = list.Tokenize(u';');
    return std::ranges::any_of(names, [&](CKString name) {
        name.Trim();
        return std::ranges::any_of(own,
                                   [&](CKString const& group) { return group.CompareNoCase(name) == 0; });
    });
}

}  // namespace

void DeviceInterface::RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) {
    observers_ = &observers;
    observers.RegisterObserver(*this, SETTINGS_DEFAULT, FeatureIdWithContext(kUserRestricted),
                               FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_DELAYED);
    for (tagFeatureEnum const option : kMovedOptions)
        observers.RegisterUpgradeObserver(*this, SETTINGS_DEFAULT, FeatureIdWithContext(option),
                                          OBSERVER_PRIORITY_FEATURE_SYNC);
}

void DeviceInterface::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    for (auto const& setting : {Anywhere(kColorAccess), Anywhere(kRefreshRate),
                                FeatureIdWithContext(kColorMode), FeatureIdWithContext(kTabShift)})
        observers.RegisterObserver(*this, SETTINGS_CURRENT, setting, FEAT_CHANGE_VALUE_CHANGED,
                                   OBSERVER_PRIORITY_FEATURE_SYNC);
    for (EventEnum const event : {EVENT_UPDATE_DATAMODEL_WITH_BIDI_STATUS_DURING_DATAMODEL_INIT,
                                  EVENT_CAN_UPDATE_CURRENT_SETTINGS_AFTER_DATA_MODEL_INIT})
        observers.RegisterObserver(*this, event, OBSERVER_PRIORITY_EVENT_DEFAULT);
    observers.RegisterUpgradeObserver(*this, SETTINGS_CURRENT, FeatureIdWithContext(kInstalledOptions),
                                      OBSERVER_PRIORITY_FEATURE_SYNC);
    for (tagFeatureEnum const option : kMovedOptions)
        observers.RegisterUpgradeObserver(*this, SETTINGS_CURRENT, FeatureIdWithContext(option),
                                          OBSERVER_PRIORITY_FEATURE_SYNC);
}

void DeviceInterface::ProcessNotification(INotification const& notification, unsigned) {
    if (auto const* const event = dynamic_cast<EventNotification const*>(&notification))
        return ProcessEvent(*event);
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        tagFeatureEnum const setting = change.GetSettingIdWithContext().GetSetting().GetFeatureEnum();
        if (change.GetSettingsInstanceId() == SETTINGS_DEFAULT)
            ProcessChangeOfDefaults(setting);
        else if (services_ && GetOrigin(notification) != ChangeOrigin::kUndo)
            ProcessChange(setting);
    });
}

void DeviceInterface::ProcessEvent(EventNotification const& event) {
    if (!services_) return;  // another source uses the model before this one has been given it
    switch (event.GetEventId().GetEventEnum()) {
        case EVENT_UPDATE_DATAMODEL_WITH_BIDI_STATUS_DURING_DATAMODEL_INIT:
            services_->UnregisterObserver(*this, event.GetEventId(), OBSERVER_PRIORITY_EVENT_DEFAULT);
            if (status_) status_->UpdateDataModel(*services_);
            return;
        case EVENT_CAN_UPDATE_CURRENT_SETTINGS_AFTER_DATA_MODEL_INIT:
            // The paper that new trays begin with has taken the place of what was in them.
            if (status_) status_->UpdateDataModelAgain();
            return;
        case EVENT_UPDATE_DATA_MODEL_WITH_STATUS:
            return ProcessAnswer();
        case EVENT_OBTAIN_LANFAX_REGISTRY_VALUES:
            return UpdateLANFaxRegistryInfo();
        case EVENT_LOAD_NAMED_PAPER_FROM_DEVICE:
            if (auto const* const request = dynamic_cast<EventWithTextNotification const*>(&event))
                GetStockLibraryDataFromDevice(request->GetText());
            return;
        default:
            return;
    }
}

// A printer that tells how it is may now also answer what it was asked in vain.
void DeviceInterface::ProcessAnswer() {
    if (!status_ || !status_->HasSucceeded()) return;
    if (!IsValid()) PrintingDevice::ForgetFailure(port_);
    for (ThreadedBidi* const reader :
         std::initializer_list<ThreadedBidi*>{&autoConfigKbds_, &capabilitiesKbds_, &autoConfig_})
        reader->UpdateImmediately();
}

void DeviceInterface::ProcessChangeOfDefaults(tagFeatureEnum setting) {
    if (setting != kUserRestricted) return CopyInstallableOption(integrator_->GetDefaultSettings(), setting);
    // Somebody will see to restrictions. They become constraints, which can only be stated now.
    observers_->UnregisterObserver(*this, SETTINGS_DEFAULT, FeatureIdWithContext(kUserRestricted),
                                   FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_DELAYED);
    StartRestrictions();
    restrictions_.ImportAnswer();
}

void DeviceInterface::ProcessChange(tagFeatureEnum setting) {
    switch (setting) {
        case kColorMode:
            return InitializeDriverColorFeatures();
        case kRefreshRate:
            return SetRefreshRate();
        case kColorAccess:
            return SetColorPrivilege();
        case kTabShift:
            return SetTabMargin();
        case kInstalledOptions: {
            auto const path = FeatureIdWithContext{kInstalledOptions, kAuthentication};
            auto authentication = services_->GetOptionFeature(path);
            if (IsSupported(path) && !authentication.IsSpecified())
                authentication.SetValue(ValueId(ValueNamed(kAuthentication, "pin")));
            return;
        }
        default:
            return CopyInstallableOption(services_->GetFeatures(), setting);
    }
}

void DeviceInterface::CopyInstallableOption(ListOfFeaturesRef const& settings, tagFeatureEnum option) const {
    constexpr tagValueEnum kOldMainTray = ValueNamed(kDeliveryUnit, "standard-finisher-main");
    constexpr tagValueEnum kMainTray = ValueNamed(kDeliveryUnit, "main-tray");
    OptionFeatureRef old = settings.GetOptionFeature(FeatureId(option));
    ValueId value;
    if (!old.GetValue(value)) return;
    if (option == kDeliveryUnit && value == ValueId(kOldMainTray)) {
        CKString const code = product_.GetPrinterProductUniqueId();
        if (code == "ZUBE" || code == "QELV") value = ValueId(kMainTray);
    }
    tagFeatureEnum const target = option == kOptionalMemory ? kMemory : option;
    settings.GetOptionFeature({kInstalledOptions, target}).SetValue(value);
    // It would win again at every load. Dialogs look for the passcode where it was.
    if (option != kFaxPasscode) old.SetIsSpecified(false);
}

// An application may print in black and white. The driver's own setting then follows.
void DeviceInterface::InitializeDriverColorFeatures() {
    if (!product_.IsInitialized() || !HasSameColorsAsApplications(product_)) return;
    auto const get = [this](tagFeatureEnum setting) {
        return services_->GetOptionFeature(FeatureIdWithContext(setting)).GetValue().GetValueEnum();
    };
    auto const isSupported = [this](tagFeatureEnum setting) {
        return IsSupported(FeatureIdWithContext(setting));
    };
    bool const follows = isSupported(kFollowsApplication) &&
                         get(kFollowsApplication) == ValueNamed(kFollowsApplication, "sync-bw-on");
    if (!follows && product_.IsAcceptableMinimumKCPTLevel(1)) return;
    if (!isSupported(kColorEffects) || !IsColorDevice(*integrator_)) return;

    bool const isGray = get(kColorMode) == ValueNamed(kColorMode, "monochrome-grayscale");
    auto const follow = [&](tagFeatureEnum setting, tagValueEnum gray, tagValueEnum color) {
        if ((get(setting) == gray) != isGray)
            services_->GetOptionFeature(FeatureIdWithContext(setting))
                .SetValue(ValueId(isGray ? gray : color));
    };
    if (isSupported(kColorAdjustment))
        follow(kColorAdjustment, ValueNamed(kColorAdjustment, "monochrome-grayscale"),
               ValueNamed(kColorAdjustment, "automatic"));
    else
        follow(kColorEffects, ValueNamed(kColorEffects, "monochrome-grayscale"),
               ValueNamed(kColorEffects, "color"));
}

// The first rate that makes sense holds, in tenths of a minute.
void DeviceInterface::SetRefreshRate() {
    constexpr std::chrono::seconds kUnit(6);
    constexpr std::int32_t kOnceADay = std::chrono::hours(24) / kUnit;
    std::int32_t rate = 0;
    if (!services_->GetIntegerFeature(kRefreshRate).GetValue(rate) || rate < 1) return;
    SetRefreshInterval(std::min(rate, kOnceADay) * kUnit);
    services_->UnregisterObserver(*this, SETTINGS_CURRENT, Anywhere(kRefreshRate), FEAT_CHANGE_VALUE_CHANGED,
                                  OBSERVER_PRIORITY_FEATURE_SYNC);
}

void DeviceInterface::SetColorPrivilege() {
    FeatureIdWithContext const privilege(kColorPrivilege);
    if (!IsSupported(privilege)) return;
    bool const isControlled = services_->GetOptionFeature(kColorAccess).GetValue().GetValueEnum() ==
                              ValueNamed(kColorAccess, "Enabled");
    CKString groups;
    services_->GetStringFeature(kColorGroups).GetValue(groups);
    bool const mayPrintColor = !isControlled || groups.IsEmpty() || IsUserIn(groups);
    services_->GetOptionFeature(privilege).SetValue(
        ValueId(mayPrintColor ? ValueNamed(kColorPrivilege, "Yes") : ValueNamed(kColorPrivilege, "No")));
}

// The shift that suits most tabs has a name in either unit: half an inch, or 12.7 mm. Some count it in
// tenths, and write 5 or 127.
void DeviceInterface::SetTabMargin() {
    constexpr auto kUsualShift = Dimension::FromCount(1'270'000);
    constexpr auto kInTenths = Dimension::FromCount(12'700'000);
    FeatureIdWithContext const path(kTabMargin);
    if (!IsSupported(path)) return;
    Dimension shift;
    services_->GetDimensionFeature(kTabShift).GetValue(shift);
    tagValueEnum const units = services_->GetOptionFeature(kTabUnits).GetValue().GetValueEnum();
    bool const isInches = units == ValueNamed(kTabUnits, "drv-units-inches");
    bool const isMillimetres = units == ValueNamed(kTabUnits, "drv-units-millimeters");
    tagValueEnum margin = ValueNamed(kTabMargin, "kdrv-priv-ui-bypass-tab-margin-custom");
    if (shift == Dimension() || (!isInches && !isMillimetres))
        margin = ValueNamed(kTabMargin, "kdrv-priv-ui-bypass-tab-margin-none");
    else if (shift == kUsualShift || shift == kInTenths)
        margin = isInches ? ValueNamed(kTabMargin, "kdrv-priv-ui-bypass-tab-margin-inches")
                          : ValueNamed(kTabMargin, "kdrv-priv-ui-bypass-tab-margin-mm");
    services_->GetOptionFeature(path).SetValue(ValueId(margin));
}

// For the fax phone book, which all users of the printer share.
void DeviceInterface::UpdateLANFaxRegistryInfo() try {
    if (!status_ || !status_->GetLDAPServerData()) return;
    LDAPServerInfo const& server = status_->GetLDAPServerInfo();
    auto const printer = OpenPrinterData(printerName_);
    auto const path = "Ports\\" + KelvoUtilities::ConvertPrinterNameToRegistryKey(port_) + "\\LanFax";
    auto key = RegistryKey::CreateRegistryKey(printer, path);
    key.ChangeTogether([&] {
        for (auto const& entry : kLDAPNumbers) key.SetLongValue(entry.registryName, server.*entry.value);
        for (auto const& entry : kLDAPTexts) key.SetStringValue(entry.registryName, server.*entry.value);
    });
} catch (ExceptionRegistryRequest const&) {  // the phone book goes on with what it has
}

}  // namespace drv
