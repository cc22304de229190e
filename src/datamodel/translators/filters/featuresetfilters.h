// The filters that have a set of features of their own, or that are given one.
#pragma once

#include <set>

#include "datamodel/datamodeldll/settings/driverversionattributes.h"
#include "datamodel/translators/filters/attributefilter.h"

namespace drv {

// Everything, or everything but the context companions of parent settings.
class AllFeaturesAttributeFilter final : public AttributeFilter {
public:
    AllFeaturesAttributeFilter(FeaturePolicies const& policies, IncludeOrExcludeContextsEnum contexts,
                               Scope scope)
        : AttributeFilter(policies, contexts, IOEFE_INCLUSIVE, scope) {}
    bool AdmitsAll() const override { return AreContextsIncluded() && GetScope() == kAllValues; }

private:
    bool IsIncluded(SettingIdWithContext const& path, Use) const override { return IsContextAllowed(path); }
    bool Matches(SettingIdWithContext const&, Use) const override { return true; }
};

// The settings that its owner names, one rule for each way.
class CustomAttributeFilter final : public AttributeFilter {
public:
    enum Match : std::int32_t {
        kSetting = 1,          // the setting itself is named
        kSettingOrParent = 2,  // or a collection that it stands in
        kSettingAndParents =
            3  // as in the other filters: an exclusive one refuses it only with all its parents
    };
    struct Rule {
        std::set<SettingIdWithContext::Element> settings = {};
        Match match = kSetting;
        bool onlySchemaSettings =
            false;  // features that the attribute schema doesn't define count as not named
    };

    CustomAttributeFilter(FeaturePolicies const& policies, IncludeOrExcludeContextsEnum contexts,
                          IncludeOrExcludeFeaturesEnum features)
        : AttributeFilter(policies, contexts, features, kSpecifiedOnly) {}

    void SetExportRule(Rule rule) { exportRule_ = std::move(rule); }
    void SetImportRule(Rule rule) { importRule_ = std::move(rule); }

private:
    Rule const& GetRule(Use use) const noexcept { return use == Use::kExport ? exportRule_ : importRule_; }
    bool IsIncluded(SettingIdWithContext const& path, Use use) const override;
    bool Matches(SettingIdWithContext const& path, Use use) const override;

    Rule exportRule_;
    Rule importRule_;
};

// What a printer is asked about its jobs: some features of the printer, and some of each job in the list.
class GetJobsAttributeFilter final : public AttributeFilter {
public:
    GetJobsAttributeFilter(FeaturePolicies const& policies, IncludeOrExcludeContextsEnum contexts,
                           IncludeOrExcludeFeaturesEnum features)
        : AttributeFilter(policies, contexts, features, kSpecifiedOnly) {}

    void SetPrinterFeatures(std::set<FeatureId> features) { printerFeatures_ = std::move(features); }
    void SetJobFeatures(std::set<FeatureId> features) { jobFeatures_ = std::move(features); }
    void AdmitAllJobFeatures() noexcept { areAllJobFeaturesAdmitted_ = true; }

private:
    bool IsIncluded(SettingIdWithContext const& path, Use use) const override { return Matches(path, use); }
    bool Matches(SettingIdWithContext const& path, Use use) const override;

    std::set<FeatureId> printerFeatures_;
    std::set<FeatureId> jobFeatures_;
    bool areAllJobFeaturesAdmitted_ = false;
};

// What jobs need that are printed on a form from the printer's memory.
class UsedBackgroundFormAttributeFilter final : public AttributeFilter {
public:
    UsedBackgroundFormAttributeFilter(FeaturePolicies const& policies, IncludeOrExcludeContextsEnum contexts,
                                      IncludeOrExcludeFeaturesEnum features);

private:
    bool Matches(SettingIdWithContext const& path, Use) const override { return settings_.count(path) > 0; }

    std::set<FeatureIdWithContext, std::less<>> settings_;
};

// What the job ticket of a fax may hold.
class FaxPrintAttributeFilter final : public AttributeFilter {
public:
    FaxPrintAttributeFilter(FeaturePolicies const& policies, IncludeOrExcludeContextsEnum contexts,
                            IncludeOrExcludeFeaturesEnum features)
        : AttributeFilter(policies, contexts, features, kSpecifiedOnly) {}

private:
    bool Matches(SettingIdWithContext const& path, Use use) const override;
};

// The record of who produced the data. Which attributes belong to it depends on the kind of data.
class DriverVersionAttributeFilter final : public AttributeFilter {
public:
    using Kind = DriverVersionAttributes::KindOfDriverDataEnum;

    DriverVersionAttributeFilter(FeaturePolicies const& policies, Kind kind,
                                 IncludeOrExcludeContextsEnum contexts, IncludeOrExcludeFeaturesEnum features)
        : AttributeFilter(policies, contexts, features, kSpecifiedWithParents), kind_(kind) {}

    void SetKindOfDriverData(Kind kind) noexcept { kind_ = kind; }

private:
    bool AsksAboutCapabilities() const override { return true; }
    bool Matches(SettingIdWithContext const& path, Use) const override {
        return DriverVersionAttributes::IsDriverVersionAttributeFeatureOrChildOfOne(path, kind_);
    }

    Kind kind_;
};

}  // namespace drv
