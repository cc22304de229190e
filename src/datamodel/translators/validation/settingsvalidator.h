// Brings a settings tree in line with what the printer can do: settings that it lacks go, and values that it
// doesn't offer give way to the default, or to the nearest that it has. One validator serves one validation.
#pragma once

#include "datamodel/datamodeldll/capabilities/capabilitiesmanager.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/translators/filters/attributefilter.h"

namespace drv {

enum SettingsValidatorModeEnum : std::int32_t {
    SETTINGS_VALIDATOR_CORRECT = 1,
    SETTINGS_VALIDATOR_CORRECT_SUPPLEMENTAL = 2,  // the same, for defaults that only stand in for others
    SETTINGS_VALIDATOR_LOOK_ONLY = 3,
};

class SettingsValidator {
public:
    // The filter decides which settings are looked at.
    SettingsValidator(CapabilitiesManager const& capabilities, std::unique_ptr<AttributeFilter> filter,
                      Settings& settings)
        : capabilities_(capabilities), filter_(std::move(filter)), settings_(settings) {}

    // Observers are told at the end. Even a validation that corrects nothing can tell of each collection, so
    // that it gets its required members.
    void ValidateSettings(SettingsValidatorModeEnum mode, EnforceRequiredFeaturesEnum enforcement);

private:
    struct Collection {
        ListOfFeaturesSettingsReference supported;
        ListOfFeaturesSettingsReference userDefinable;
    };
    struct Member {
        Attribute& node;
        FeatureIdWithContext path;
        FeatureIdWithContext capabilityPath;  // capabilities know no item numbers
        bool isParentSpecified;
    };

    // Items that the printer lacks leave a list of values. One that has no others keeps the first, corrected.
    void ValidateList(ListValue& list, FeatureIdWithContext const& path,
                      FeatureIdWithContext const& capabilityPath, Collection const* around,
                      bool isParentSpecified);
    bool IsSupported(Member const& member, Collection const& collection) const;
    void Delete(ListValue& list, FeatureIdWithContext const& path, AttributeId const& id,
                bool isParentSpecified);
    void WithdrawNotificationsForDeletedSettings();
    void ValidateValue(Member const& member, Collection const& collection);
    // Null: nothing to correct.
    std::unique_ptr<AttributeValue> GetCorrected(Member const& member, Collection const& collection) const;
    std::unique_ptr<AttributeValue> CorrectNumber(Member const& member, CapabilityTypeEnum type) const;
    std::unique_ptr<AttributeValue> CorrectLength(Member const& member) const;
    std::unique_ptr<AttributeValue> CorrectOption(Member const& member, Collection const& collection) const;

    CapabilitiesManager const& capabilities_;
    std::unique_ptr<AttributeFilter> const filter_;
    Settings& settings_;
    bool isCorrecting_ = true;
    EnforceRequiredFeaturesEnum enforcement_ = ENFORCE_REQUIRED_FEATURES_NOT;
    SetOfSettingIds deleted_;
    SetOfSettingIds changed_;
    SetOfSettingIds
        completed_;  // collections that get their required members when their handler hears of them
};

}  // namespace drv
