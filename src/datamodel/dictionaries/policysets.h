// How the rest of the system treats a feature, and the sets of policies that most features have. A feature
// with another one names what differs:
//   With(kJobSetting, E_NOT_VRAX_DEFINED, E_KPIF_NO_PARTICIPATION)
#pragma once

#include "datamodel/attributes/datamodelids.h"

namespace drv {

struct FeaturePolicySet {
    DataModelModeEnum mode;
    CapabilitySourceEnum capabilitySource;
    VraxDefinedFlagEnum vraxDefined;
    RequiredPolicyEnum required;
    ImmutablePolicyEnum immutable;
    StatusFlagEnum status;
    KpifParticipationEnum kpif;
    CodeDrivenFlagEnum codeDriven;
    DevmodeParticipationEnum devmode;
    SavedSettingsParticipationEnum savedSettings;
    DefaultSettingsParticipationEnum defaultSettings;
    DriverDefaultsParticipationEnum driverDefaults;
    StockListParticipateEnum stockList;
    CapabilitiesValidationPolicyEnum capabilitiesValidation;
    StateOnlyFlagEnum stateOnly;
    ParentTypeEnum parentType;
    XxxDefaultFlagEnum xxxDefault;
};

namespace vocabulary {

// Where a feature's value is kept.
struct Keeping {
    DevmodeParticipationEnum devmode;
    SavedSettingsParticipationEnum savedSettings;
    DefaultSettingsParticipationEnum defaultSettings;
    DriverDefaultsParticipationEnum driverDefaults;
};

inline constexpr Keeping kKeptInDefaults = {E_DEVMODE_NO_PARTICIPATION, E_SAVED_SETTINGS_NO_PARTICIPATION,
                                            E_DEFAULT_SETTINGS_SAVE_AND_LOAD,
                                            E_DRIVER_DEFAULTS_FULL_PARTICIPATION};
inline constexpr Keeping kKeptNowhere = {E_DEVMODE_NO_PARTICIPATION, E_SAVED_SETTINGS_NO_PARTICIPATION,
                                         E_DEFAULT_SETTINGS_NO_PARTICIPATION,
                                         E_DRIVER_DEFAULTS_NO_PARTICIPATION};

// clang-format off
constexpr void Change(FeaturePolicySet& set, DataModelModeEnum value)                { set.mode = value; }
constexpr void Change(FeaturePolicySet& set, CapabilitySourceEnum value)             { set.capabilitySource = value; }
constexpr void Change(FeaturePolicySet& set, VraxDefinedFlagEnum value)              { set.vraxDefined = value; }
constexpr void Change(FeaturePolicySet& set, RequiredPolicyEnum value)               { set.required = value; }
constexpr void Change(FeaturePolicySet& set, ImmutablePolicyEnum value)              { set.immutable = value; }
constexpr void Change(FeaturePolicySet& set, StatusFlagEnum value)                   { set.status = value; }
constexpr void Change(FeaturePolicySet& set, KpifParticipationEnum value)            { set.kpif = value; }
constexpr void Change(FeaturePolicySet& set, CodeDrivenFlagEnum value)               { set.codeDriven = value; }
constexpr void Change(FeaturePolicySet& set, DevmodeParticipationEnum value)         { set.devmode = value; }
constexpr void Change(FeaturePolicySet& set, SavedSettingsParticipationEnum value)   { set.savedSettings = value; }
constexpr void Change(FeaturePolicySet& set, DefaultSettingsParticipationEnum value) { set.defaultSettings = value; }
constexpr void Change(FeaturePolicySet& set, DriverDefaultsParticipationEnum value)  { set.driverDefaults = value; }
constexpr void Change(FeaturePolicySet& set, StockListParticipateEnum value)         { set.stockList = value; }
constexpr void Change(FeaturePolicySet& set, CapabilitiesValidationPolicyEnum value) { set.capabilitiesValidation = value; }
constexpr void Change(FeaturePolicySet& set, StateOnlyFlagEnum value)                { set.stateOnly = value; }
constexpr void Change(FeaturePolicySet& set, ParentTypeEnum value)                   { set.parentType = value; }
constexpr void Change(FeaturePolicySet& set, XxxDefaultFlagEnum value)               { set.xxxDefault = value; }
// clang-format on
constexpr void Change(FeaturePolicySet& set, Keeping const& value) {
    set.devmode = value.devmode;
    set.savedSettings = value.savedSettings;
    set.defaultSettings = value.defaultSettings;
    set.driverDefaults = value.driverDefaults;
}

}  // namespace vocabulary

// A set of policies but for what follows it, in this order.
template <class... Changes>
constexpr FeaturePolicySet With(FeaturePolicySet set, Changes const&... changes) {
    (vocabulary::Change(set, changes), ...);
    return set;
}

namespace vocabulary {

// Settings of a print job that the schema defines. They travel in job tickets.
inline constexpr FeaturePolicySet kJobSetting = {
    DM_MODE_DOCUMENT,
    E_CAPSOURCE_DEVICE,
    E_IS_VRAX_DEFINED,
    E_REQUIRED_MAYBE,
    E_IMMUTABLE_NEVER,
    E_NOT_STATUS,
    E_KPIF_PRINT_EXPORT_AND_IMPORT,
    E_NOT_CODE_DRIVEN,
    E_DEVMODE_SAVE_AND_LOAD,
    E_SAVED_SETTINGS_SAVE_AND_LOAD,
    E_DEFAULT_SETTINGS_SAVE_AND_LOAD,
    E_DRIVER_DEFAULTS_FULL_PARTICIPATION,
    E_STOCK_LIST_NO_PARTICIPATION,
    E_CAPABILITIES_FULLY_VALIDATED,
    E_NOT_STATE_ONLY,
    E_NOT_A_PARENT,
    E_DOES_NOT_HAVE_XXX_DEFAULT,
};

// What a printer reports about itself.
inline constexpr auto kPrinterStatus =
    With(kJobSetting, kKeptNowhere, DM_MODE_DOC_AND_DEVICE, E_REQUIRED_ALWAYS, E_IMMUTABLE_MAYBE, E_IS_STATUS,
         E_KPIF_NO_PARTICIPATION, E_CAPABILITIES_NOT_VALIDATED);

// Settings of a print job that only the driver knows.
inline constexpr auto kPrivateSetting =
    With(kJobSetting, E_CAPSOURCE_OTHER, E_NOT_VRAX_DEFINED, E_REQUIRED_ALWAYS, E_KPIF_NO_PARTICIPATION);

// What dialogs work with while they are open, and their buttons and displays, which have a state but no
// value.
inline constexpr auto kDialogSetting = With(kPrivateSetting, kKeptNowhere, E_REQUIRED_MAYBE);
inline constexpr auto kDialogControl =
    With(kDialogSetting, E_IMMUTABLE_ALWAYS, E_CAPABILITIES_NOT_VALIDATED, E_IS_STATE_ONLY);

// How the device is set up, and what is installed in it.
inline constexpr auto kDeviceSetting =
    With(kPrivateSetting, kKeptInDefaults, DM_MODE_DEVICE, E_IMMUTABLE_MAYBE);
inline constexpr auto kInstalledOption = With(kDeviceSetting, E_CAPSOURCE_DEVICE, E_IS_VRAX_DEFINED);

// Which driver made the settings: written with them, never read back.
inline constexpr auto kDriverRecord =
    With(kPrivateSetting, DM_MODE_DOC_AND_DEVICE, E_IMMUTABLE_ALWAYS, E_DEVMODE_SAVE_ONLY,
         E_SAVED_SETTINGS_SAVE_ONLY, E_DEFAULT_SETTINGS_SAVE_ONLY, E_DRIVER_DEFAULTS_NO_PARTICIPATION);

// What accompanies a collection: the conditions under which its settings hold.
inline constexpr auto kContext =
    With(kJobSetting, kKeptNowhere, E_REQUIRED_NEVER, E_IMMUTABLE_MAYBE, E_KPIF_NO_PARTICIPATION,
         E_DEFAULT_SETTINGS_SAVE_AND_LOAD, E_CAPABILITIES_ONLY_CHILDREN_VALIDATED, E_VRAX_XXX_CONTEXT_PARENT);
inline constexpr auto kPrivateContext = With(kContext, E_CAPSOURCE_OTHER, E_NOT_VRAX_DEFINED);

}  // namespace vocabulary
}  // namespace drv
