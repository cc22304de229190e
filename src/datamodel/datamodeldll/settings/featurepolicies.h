// The yes-or-no questions about a setting's policies: where it is stored, what validates it, who may change
// it, whether undo records it. The answers come from the feature's row in the dictionary and from the mode
// of the data model. Whoever knows the printer derives from this class and answers what depends on it.
//
// Unless its name says otherwise, a question judges the last feature of the path; an empty path names the job
// feature.
#pragma once

#include "datamodel/attributes/attributeid.h"

namespace drv {

class SettingIdWithContext;

class FeaturePolicies {
public:
    explicit FeaturePolicies(DataModelModeEnum mode) noexcept : mode_(mode) {}
    virtual ~FeaturePolicies() = default;

    virtual bool IsRequired(SettingIdWithContext const& setting) const = 0;
    virtual bool IsReadOnly(SettingIdWithContext const& setting) const = 0;
    virtual bool IsExportKpifCapable(SettingIdWithContext const& setting) const;
    virtual bool IsImportKpifCapable(SettingIdWithContext const& setting) const;
    virtual bool IsPrintedInKpif(SettingIdWithContext const& setting) const = 0;
    bool IsPrintedKpifCapable_ThisDoesNotConsiderCapabilities(SettingIdWithContext const& setting) const;

    // What a feature is.
    bool IsStateOnlyFeature(SettingIdWithContext const& setting) const;
    bool IsStatusFeature(FeatureId const& feature) const {
        return feature.GetStatusFlagEnum() == E_IS_STATUS;
    }
    bool IsStatusFeature(SettingIdWithContext const& setting) const;
    bool IsVraxSetting(SettingId const& id) const { return id.GetVraxDefinedFlagEnum() == E_IS_VRAX_DEFINED; }
    bool IsManagedParent(SettingIdWithContext const& setting) const;
    bool IsContextParent(SettingIdWithContext const& setting) const;  // not for the schema's own contexts
    bool IsCodeDriven(FeatureId const& feature) const {
        return feature.GetCodeDrivenFlagEnum() == E_IS_CODE_DRIVEN;
    }
    RequiredPolicyEnum GetRequiredPolicyEnum(FeatureId const& feature) const {
        return feature.GetRequiredPolicyEnum();
    }
    bool IsDraft(FeatureId const& feature) const;  // a dialog prepares an exception, insert or paper in it
    bool IsUnknownFeature(SettingIdWithContext const&) const { return false; }  // the dictionary has them all

    // Where it belongs. A feature of both modes belongs to the mode of its parent, and at the top to none.
    bool IsDeviceOnly(SettingIdWithContext const& setting) const { return IsOnlyIn(DM_MODE_DEVICE, setting); }
    bool IsDocumentOnly(SettingIdWithContext const& setting) const {
        return IsOnlyIn(DM_MODE_DOCUMENT, setting);
    }
    bool IsNonDocumentFeatureInDocumentMode(SettingIdWithContext const& setting) const;
    bool IsDeviceOnlyFeatureInDocumentMode(SettingIdWithContext const& setting) const;
    bool IsNonDeviceFeatureInDeviceMode(SettingIdWithContext const& setting) const;
    bool IsDocumentOnlyFeatureInDeviceMode(SettingIdWithContext const& setting) const;

    // What may happen to it.
    bool IsImmutable(SettingIdWithContext const& setting) const;
    bool AreConstraintsInvolvingFeatureAllowed(SettingIdWithContext const& setting) const;
    bool IsTransactable(SettingIdWithContext const& setting) const;  // undo records it; never a capability
    bool IsTransactable(FeatureId const& feature) const;
    bool IsAllValidationDenied(SettingIdWithContext const& setting) const;
    bool IsSupportForFeatureValidated(SettingIdWithContext const& setting) const;
    bool AreValuesForFeatureValidated(SettingIdWithContext const& setting) const;

    // Which stores keep it. `mode`: of the settings that are stored.
    bool IsSavedInDeviceDefaults(SettingIdWithContext const& setting) const;
    bool IsLoadedFromDeviceDefaults(SettingIdWithContext const& setting) const {
        return IsSavedInDeviceDefaults(setting);
    }
    bool IsSavedInDevMode(SettingIdWithContext const& setting) const;
    bool IsLoadedFromDevMode(SettingIdWithContext const& setting) const;
    bool IsSavedInSavedSettings(SettingIdWithContext const& setting, DataModelModeEnum mode) const;
    bool IsLoadedFromSavedSettings(SettingIdWithContext const& setting, DataModelModeEnum mode) const;
    bool IsSavedInDefaultSettings(SettingIdWithContext const& setting, DataModelModeEnum mode) const;
    bool IsLoadedFromDefaultSettings(SettingIdWithContext const& setting, DataModelModeEnum mode) const;
    bool IsAffectedByDriverDefaults(SettingIdWithContext const& setting, DataModelModeEnum mode) const;
    bool IsSpecialCbrRootFeature(SettingIdWithContext const& setting) const;
    bool IsSavedInCbrs(SettingIdWithContext const& setting) const;
    bool IsLoadedFromCbrs(SettingIdWithContext const& setting) const { return IsSavedInCbrs(setting); }
    bool IsSavedInDeviceCapabilties(SettingIdWithContext const& setting) const;
    bool IsSavedInDeviceCapabilties(FeatureId const& feature) const;
    bool IsLoadedFromDeviceCapabilties(SettingIdWithContext const& setting) const {
        return IsSavedInDeviceCapabilties(setting);
    }
    bool IsLoadedFromDeviceCapabilties(FeatureId const& feature) const {
        return IsSavedInDeviceCapabilties(feature);
    }
    bool IsSavedInDeviceSettings(SettingIdWithContext const& setting) const;
    bool IsLoadedFromDeviceSettings(SettingIdWithContext const& setting) const;
    bool IsParticipatingInStockList(SettingIdWithContext const& setting, StockListParticipateEnum list) const;

private:
    bool IsOnlyIn(DataModelModeEnum mode, SettingIdWithContext const& setting) const;

    DataModelModeEnum mode_;
};

}  // namespace drv
