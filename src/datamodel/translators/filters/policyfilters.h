// The filters that ask the policies where a setting is saved and from where it is loaded.
#pragma once

#include <tuple>

#include "datamodel/translators/filters/attributefilter.h"

namespace drv {

// Asks one question about a setting when it is saved and another when it is loaded. `More` is what a question
// is about besides the setting, such as the mode of the settings that are stored.
template <AttributeFilter::Scope kScope, auto kIsSaved, auto kIsLoaded = kIsSaved, class... More>
class PolicyAttributeFilter : public AttributeFilter {
public:
    PolicyAttributeFilter(FeaturePolicies const& policies, More... more,
                          IncludeOrExcludeContextsEnum contexts, IncludeOrExcludeFeaturesEnum features)
        : AttributeFilter(policies, contexts, features, kScope), more_(more...) {}

private:
    bool Matches(SettingIdWithContext const& path, Use use) const override {
        auto const question = use == Use::kExport ? kIsSaved : kIsLoaded;
        return std::apply([&](More... more) { return (GetPolicies().*question)(path, more...); }, more_);
    }

    std::tuple<More...> const more_;
};

class SavedSettingsAttributeFilter final
    : public PolicyAttributeFilter<AttributeFilter::kSpecifiedWithParents,
                                   &FeaturePolicies::IsSavedInSavedSettings,
                                   &FeaturePolicies::IsLoadedFromSavedSettings, DataModelModeEnum> {
public:
    using PolicyAttributeFilter::PolicyAttributeFilter;
    bool IsInFixedFeatureSet(SettingIdWithContext const& path) const override;
};

class DefaultSettingsAttributeFilter final
    : public PolicyAttributeFilter<AttributeFilter::kAllValues, &FeaturePolicies::IsSavedInDefaultSettings,
                                   &FeaturePolicies::IsLoadedFromDefaultSettings, DataModelModeEnum> {
public:
    using PolicyAttributeFilter::PolicyAttributeFilter;
    bool IsInFixedFeatureSet(SettingIdWithContext const& path) const override;
};

class DevModeAttributeFilter final
    : public PolicyAttributeFilter<AttributeFilter::kSpecifiedWithParents, &FeaturePolicies::IsSavedInDevMode,
                                   &FeaturePolicies::IsLoadedFromDevMode> {
public:
    using PolicyAttributeFilter::PolicyAttributeFilter;
    bool IsInFixedFeatureSet(SettingIdWithContext const& path) const override;
};

using DriverDefaultsAttributeFilter =
    PolicyAttributeFilter<AttributeFilter::kSpecifiedWithParents,
                          &FeaturePolicies::IsAffectedByDriverDefaults,
                          &FeaturePolicies::IsAffectedByDriverDefaults, DataModelModeEnum>;

using DeviceDefaultsAttributeFilter = PolicyAttributeFilter<AttributeFilter::kSpecifiedWithParents,
                                                            &FeaturePolicies::IsLoadedFromDeviceDefaults>;

using DeviceSettingsAttributeFilter =
    PolicyAttributeFilter<AttributeFilter::kSpecifiedWithParents, &FeaturePolicies::IsSavedInDeviceSettings,
                          &FeaturePolicies::IsLoadedFromDeviceSettings>;

// The settings of one list of paper stocks, the user's or the printer's. They come and go one by one.
class StockListAttributeFilter final
    : public PolicyAttributeFilter<AttributeFilter::kSpecifiedWithParents,
                                   &FeaturePolicies::IsParticipatingInStockList,
                                   &FeaturePolicies::IsParticipatingInStockList, StockListParticipateEnum> {
public:
    using PolicyAttributeFilter::PolicyAttributeFilter;
    bool IsManagedParentIncluded(SettingIdWithContext const&) const override { return false; }
};

// Restrictions that a printer reports.
class CbrAttributeFilter final
    : public PolicyAttributeFilter<AttributeFilter::kSpecifiedOnly, &FeaturePolicies::IsLoadedFromCbrs> {
public:
    using PolicyAttributeFilter::PolicyAttributeFilter;

private:
    bool AsksAboutCapabilities() const override { return true; }
};

class DeviceCapabilitiesAttributeFilter final : public AttributeFilter {
public:
    DeviceCapabilitiesAttributeFilter(FeaturePolicies const& policies, IncludeOrExcludeContextsEnum contexts,
                                      IncludeOrExcludeFeaturesEnum features)
        : AttributeFilter(policies, contexts, features, kSpecifiedWithParents) {}
    bool IsFeatureIdOptionValueIncluded(FeatureId const& feature) const override {
        return GetPolicies().IsLoadedFromDeviceCapabilties(feature) == IsInclusive();
    }

private:
    bool AsksAboutCapabilities() const override { return true; }
    bool Matches(SettingIdWithContext const& path, Use use) const override {
        return use == Use::kExport ? GetPolicies().IsSavedInDeviceCapabilties(path)
                                   : GetPolicies().IsLoadedFromDeviceCapabilties(path);
    }
};

// Job tickets: those written to files, and those that go to the printer with the job.
class KpifAttributeFilter final : public AttributeFilter {
public:
    KpifAttributeFilter(FeaturePolicies const& policies, FeaturesParticipatingInFormatEnum format,
                        IncludeOrExcludeContextsEnum contexts, IncludeOrExcludeFeaturesEnum features)
        : AttributeFilter(policies, contexts, features, kSpecifiedOnly),
          isForFile_(format == FPE_KPIF_FILE_FEATURES) {}

private:
    bool Matches(SettingIdWithContext const& path, Use use) const override;

    bool const isForFile_;
};

// What is checked against the capabilities; never a capability itself.
class SettingsValidationAttributeFilter final : public AttributeFilter {
public:
    SettingsValidationAttributeFilter(FeaturePolicies const& policies, IncludeOrExcludeContextsEnum contexts,
                                      IncludeOrExcludeFeaturesEnum features)
        : AttributeFilter(policies, contexts, features, kAllValues) {}
    bool IsManagedParentIncluded(SettingIdWithContext const&) const override { return false; }

private:
    bool IsIncluded(SettingIdWithContext const& path, Use use) const override {
        return IsFeature(path) && AttributeFilter::IsIncluded(path, use);
    }
    bool Matches(SettingIdWithContext const& path, Use) const override {
        return !GetPolicies().IsAllValidationDenied(path);
    }
};

}  // namespace drv
