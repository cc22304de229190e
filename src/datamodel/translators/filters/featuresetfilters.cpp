#include "datamodel/translators/filters/featuresetfilters.h"

#include "datamodel/translators/filters/namedfeatures.h"

namespace drv {

namespace {

bool IsListItem(AttributeId const& id) { return id.GetAttributeIdType() == AttributeId::kListOfValuesItem; }

}  // namespace

bool CustomAttributeFilter::IsIncluded(SettingIdWithContext const& path, Use use) const {
    if (GetRule(use).match == kSettingAndParents) return AttributeFilter::IsIncluded(path, use);
    return Matches(path, use) == IsInclusive() && IsContextAllowed(path);
}

bool CustomAttributeFilter::Matches(SettingIdWithContext const& path, Use use) const {
    Rule const& rule = GetRule(use);
    if (rule.onlySchemaSettings && IsFeature(path) && !GetPolicies().IsVraxSetting(path.GetSetting()))
        return false;
    auto const& elements = path.GetElements();
    for (auto const* element = elements.end(); element != elements.begin();) {
        if (IsListItem(**--element)) continue;
        if (rule.settings.count(*element)) return true;
        if (rule.match != kSettingOrParent) break;
    }
    return false;
}

bool GetJobsAttributeFilter::Matches(SettingIdWithContext const& path, Use) const {
    constexpr tagFeatureEnum kJobObjectAttributes{866};
    std::vector<FeatureId> features;
    for (auto const& element : path.GetElements()) {
        if (IsListItem(*element)) continue;
        if (element->GetAttributeIdType() != AttributeId::kFeature) return false;
        features.push_back(static_cast<FeatureId const&>(*element));
    }
    switch (features.size()) {
        case 0:
            return true;
        case 1:
            return features[0] == kJobObjectAttributes || printerFeatures_.count(features[0]);
        case 2:
            return features[0] == kJobObjectAttributes && jobFeatures_.count(features[1]) &&
                   GetPolicies().IsVraxSetting(features[1]);
        default:
            return false;
    }
}

UsedBackgroundFormAttributeFilter::UsedBackgroundFormAttributeFilter(FeaturePolicies const& policies,
                                                                     IncludeOrExcludeContextsEnum contexts,
                                                                     IncludeOrExcludeFeaturesEnum features)
    : AttributeFilter(policies, contexts, features, kSpecifiedOnly) {
    FeatureId const forms("forms-col");
    FeatureIdWithContext const firstForm(forms, ListOfValuesItemId(0));
    settings_ = {FeatureIdWithContext(), FeatureIdWithContext(forms), firstForm};
    for (char const* const name : {"kdrv-apply-form-pages", "kdrv-form-image-shift-units"})
        settings_.insert(FeatureIdWithContext(FeatureId(name)));
    for (char const* const name :
         {"form-name", "form-cycle-start", "forms-x-image-shift", "forms-y-image-shift"})
        settings_.insert(FeatureIdWithContext(firstForm, FeatureId(name)));
}

bool FaxPrintAttributeFilter::Matches(SettingIdWithContext const& path, Use) const {
    // clang-format off
    static NamedFeatures const features{
        u"copies", u"sheet-collate", u"sides", u"color-effects-type", u"media-col", u"input-tray",
        u"media-color", u"media-type", u"tray-feed", u"print-quality-level", u"print-settings",
        u"printer-resolution", u"output-bin", u"output-gloss-col", u"output-gloss-level",
        u"print-optimization-mixed-color-bw", u"rgb-monochrome-grayline-mapping", u"spot-color-mapping",
        u"job-name", u"document-format", u"requesting-user-name", u"job-password",
        u"job-password-encryption", u"printer-uri", u"creator-name-attributes", u"creator-name-pdl",
        u"creator-version-attributes", u"creator-version-pdl", u"file-name", u"job-id-from-client",
        u"job-originating-user-name", u"job-originating-user-domain", u"host-address-col",
        u"job-account-id", u"job-account-general-id", u"job-account-group-id", u"job-accounting-user-id",
        u"job-accounting-user-passcode", u"job-accounting-user-passcode-encryption", u"job-billing-id",
        u"job-billing-passcode", u"job-billing-passcode-encryption", u"job-accounting-data", u"fax-out-col",
        u"sender-col", u"charge-number", u"confirmation-sheet", u"notification-email-confirmation",
        u"notification-email-address", u"send-speed", u"job-hold-until", u"job-hold-until-time",
        u"output-quality", u"recipients-col", u"recipient-name", u"destination-uri",
        u"recipient-organization", u"recipient-mailbox-number", u"recipient-email-address",
        u"recipient-voice-phone-number", u"job-originating-user-password",
        u"job-originating-user-password-encryption",
    };
    // clang-format on
    return features.Contain(path) && GetPolicies().IsPrintedInKpif(path);
}

}  // namespace drv
