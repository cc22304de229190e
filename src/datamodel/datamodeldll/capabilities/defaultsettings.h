// What settings start with, and what a reset gives back. There are four trees of default values: the standard
// ones, which the printer's description brings; those that were saved over them; and two that only stand in
// where these say nothing, the supplemental ones and the printer's own. The standard or the saved ones are
// active.
//
// The data model owns the object and uses it on its thread.
#pragma once

#include <array>

#include "datamodel/datamodeldll/settings/settings.h"
#include "datamodel/translators/filters/attributefilter.h"

namespace drv {

class AttributeBytesRawList;
class DataModelFeatureServices;
class ListOfFeaturesRef;

class DefaultSettings final : public IDefaultSettings, public IDefaultValuesProvider {
public:
    // All of these must outlive the object.
    DefaultSettings(DataModelFeatureServices& services, FeaturePolicies const& policies,
                    FeatureChangeObserverManager& changes, EventObserverManager& events);

    DefaultSettingsEnum GetActiveDefaultSettings() const override { return active_; }
    Settings& GetSettings(DefaultSettingsEnum kind) override;
    ListOfFeaturesRef GetFeatures(DefaultSettingsEnum kind);

    struct Origin {
        DefaultSettingsEnum kind;
        std::unique_ptr<SettingIdWithContext> path;
    };
    // The default of a setting, or null. Where its own place has none, that of a less specific place counts,
    // such as the job's for a page; it is unspecified then, and has only what the printer has here. `origin`
    // stays as it is when there is no default.
    std::unique_ptr<AttributeValue> GetDefaultAttributeValue(FeatureIdWithContext const& setting,
                                                             Origin* origin = nullptr) const;
    std::unique_ptr<AttributeValue> GetFeatureDefaultAttributeValue(
        FeatureIdWithContext const& setting) const override {
        return GetDefaultAttributeValue(setting);
    }
    // In all trees that say something of the first setting.
    void CopyDefault(FeatureIdWithContext const& from, FeatureIdWithContext const& to);

    // Only the standard and the overridden defaults can be active; other kinds change nothing.
    void SetActiveDefaultSettings(DefaultSettingsEnum kind);
    // These save settings of a set over the standard defaults and make them active. While overridden defaults
    // are active already, they do nothing.
    void ImportOverriddenDefaults(FeaturesParticipatingInFormatEnum set, AttributeBytesRawList const& list);
    void MakeCurrentSettingsTheActiveDefaults(FeaturesParticipatingInFormatEnum set);

    // The model has read its sources. Overridden defaults now get the standard ones beside their own.
    void EndPopulation();

private:
    struct Value;

    void Activate(DefaultSettingsEnum kind);
    template <class Fill>
    void Override(FeaturesParticipatingInFormatEnum set, Fill const& fill);
    void PostProcessActiveDefaultsChange();
    Value Find(SettingIdWithContext const& path) const;
    void RemoveUnsupportedMembers(AttributeValue& value, FeatureIdWithContext const& setting) const;
    Settings const& GetTree(DefaultSettingsEnum kind) const { return trees_[kind - 1]; }

    DataModelFeatureServices& services_;
    DefaultSettingsEnum active_ = DEFAULT_SETTINGS_STANDARD;
    bool hasPopulationEnded_ = false;
    bool areOverriddenCompleted_ = false;
    std::array<Settings, 4> trees_;  // in the order of their kinds
    FeaturesParticipatingInFormatEnum overriddenSet_ = FPE_ALL_FEATURES;
};

}  // namespace drv
