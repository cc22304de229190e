// Decides, setting by setting, what takes part when settings are saved, loaded or copied. Every translator
// owns a filter, made for one set of features by CreateAttributeFilter.
//
// An inclusive filter admits the settings of its set. An exclusive one admits all others, and also a member
// of the set that stands below a setting that isn't one.
#pragma once

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/settings/featurepolicies.h"

namespace drv {

class AttributeValue;

class AttributeFilter {
public:
    // How much is written of what the filter admits.
    enum Scope : std::int32_t {
        kSpecifiedOnly = 1,
        kSpecifiedWithParents = 2,  // also the unspecified lists in which specified values stand
        kAllValues = 3,
    };

    virtual ~AttributeFilter() = default;

    bool IsSettingIncludedOnExport(SettingIdWithContext const& path) const {
        return IsIncluded(path, Use::kExport);
    }
    bool IsSettingIncludedOnImport(SettingIdWithContext const& path) const {
        return IsIncluded(path, Use::kImport);
    }
    // When it admits everything, translators don't ask about each setting.
    virtual bool AdmitsAll() const { return false; }

    // Lists of features hold options that name them. A filter may leave out some of these.
    bool IsListItemIncluded(AttributeValue const& item) const;
    virtual bool IsFeatureIdOptionValueIncluded(FeatureId const&) const { return true; }

    // A managed parent becomes unspecified when an import doesn't name it.
    virtual bool IsManagedParentIncluded(SettingIdWithContext const& path) const {
        return IsFeature(path) && policies_.IsManagedParent(path) && IsContextAllowed(path);
    }
    // A few settings of the stored kinds are told apart from the others.
    virtual bool IsInFixedFeatureSet(SettingIdWithContext const&) const { return false; }

    // For the validation of settings against the capabilities.
    bool IsSupportValidated(SettingIdWithContext const& path) const {
        return Decide(path, Use::kSupportValidation);
    }
    bool AreValuesValidated(SettingIdWithContext const& path) const {
        return Decide(path, Use::kValueValidation);
    }

    // An import leaves these settings as they are, with all that stands in them, whatever the data says.
    void Keep(std::initializer_list<tagFeatureEnum> settings) { kept_ = settings; }
    bool IsKept(SettingIdWithContext const& path) const {
        return std::ranges::find(kept_, path.GetSetting().GetFeatureEnum()) != kept_.end();
    }

    Scope GetScope() const noexcept { return scope_; }
    void SetScope(Scope scope) noexcept { scope_ = scope; }
    void Dump() const {}

protected:
    enum class Use { kExport, kImport, kSupportValidation, kValueValidation };

    // The policies must outlive the filter.
    AttributeFilter(FeaturePolicies const& policies, IncludeOrExcludeContextsEnum contexts,
                    IncludeOrExcludeFeaturesEnum features, Scope scope) noexcept
        : policies_(policies), contexts_(contexts), features_(features), scope_(scope) {}

    virtual bool IsIncluded(SettingIdWithContext const& path, Use use) const { return Decide(path, use); }
    // Whether the setting belongs to the filter's set, on export or on import.
    virtual bool Matches(SettingIdWithContext const& path, Use use) const = 0;
    // If not, an inclusive filter admits the capabilities of every feature, and an exclusive one none.
    virtual bool AsksAboutCapabilities() const { return false; }

    FeaturePolicies const& GetPolicies() const noexcept { return policies_; }
    bool IsInclusive() const noexcept { return features_ == IOEFE_INCLUSIVE; }
    bool AreContextsIncluded() const noexcept { return contexts_ == IOECONTEXT_INCLUSIVE; }
    bool IsContextAllowed(SettingIdWithContext const& path) const;
    static bool IsFeature(SettingIdWithContext const& path) {
        return path.GetSetting().GetAttributeIdType() == AttributeId::kFeature;
    }

private:
    bool Decide(SettingIdWithContext const& path, Use use) const;

    FeaturePolicies const& policies_;
    IncludeOrExcludeContextsEnum const contexts_;
    IncludeOrExcludeFeaturesEnum const features_;
    Scope scope_;
    std::vector<tagFeatureEnum> kept_;
};

}  // namespace drv
