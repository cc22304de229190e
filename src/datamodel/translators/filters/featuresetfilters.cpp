/*
 * Tests whether a path belongs to a set given by features, each filter in its own way: by
 * configurable rules, by the depth of the path, by a set of paths built once, or by a fixed table
 * of names. Matches answers only for membership; the base class turns that into admission
 * according to the filter's direction. The custom filter alone steps in before that, because some
 * of its rules must not consult the parents.
 */
#include "datamodel/translators/filters/featuresetfilters.h"

#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/translators/filters/namedfeatures.h"

namespace drv {

namespace {

bool IsListItem(AttributeId const& id) { return id.GetAttributeIdType() == AttributeId::kListOfValuesItem; }

}  // namespace

// Only kSettingAndParents takes the common decision, where a member of an exclusive set can still
// be admitted through its parent. For the other kinds of match the path's own answer is final, and
// with contexts left out a context feature is refused in either direction.
bool CustomAttributeFilter::IsIncluded(SettingIdWithContext const& path, Use use) const {
    if (GetRule(use).match == kSettingAndParents) return AttributeFilter::IsIncluded(path, use);
    return Matches(path, use) == IsInclusive() && IsContextAllowed(path);
}

bool CustomAttributeFilter::Matches(SettingIdWithContext const& path, Use use) const {
    Rule const& rule = GetRule(use);
    // Tested on the setting itself before the walk, so a named parent can't bring in a feature
    // that fails it. Capabilities are exempt.
    if (rule.onlySchemaSettings && IsFeature(path) && !GetPolicies().IsVraxSetting(path.GetSetting()))
        return false;
    auto const& elements = path.GetElements();
    // Walks from the setting up towards the root, passing over list positions. For forms-col, item
    // 0, form-name it looks up form-name first, and goes on to forms-col only under
    // kSettingOrParent.
    for (auto const* element = elements.end(); element != elements.begin();) {
        if (IsListItem(**--element)) continue;
        if (rule.settings.count(*element)) return true;
        if (rule.match != kSettingOrParent) break;
    }
    return false;
}

bool GetJobsAttributeFilter::Matches(SettingIdWithContext const& path, Use) const {
    constexpr tagFeatureEnum kJobObjectAttributes = FeatureNamed("job-object-attributes");
    std::vector<FeatureId> features;
    // List positions don't count towards the depth: job-object-attributes, item 0, job-name makes
    // two features. A capability anywhere in the path rules it out.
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
        // Even when all job features are admitted, the policies must still know the feature as a
        // Vrax setting. Anything deeper, such as a member of a collection within a job, has three
        // features or more and doesn't match.
        case 2:
            return features[0] == kJobObjectAttributes &&
                   (areAllJobFeaturesAdmitted_ || jobFeatures_.count(features[1])) &&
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
    // Whole paths are held, so the lists that lead to a setting need entries of their own. The
    // members below are added under item 0 only; form-name under item 1 isn't in the set.
    settings_ = {FeatureIdWithContext(), FeatureIdWithContext(forms), firstForm};
    for (char const* const name : {"kdrv-apply-form-pages", "kdrv-form-image-shift-units"})
        settings_.insert(FeatureIdWithContext(FeatureId(name)));
    for (char const* const name :
         {"form-name", "form-cycle-start", "forms-x-image-shift", "forms-y-image-shift"})
        settings_.insert(FeatureIdWithContext(firstForm, FeatureId(name)));
}

bool FaxPrintAttributeFilter::Matches(SettingIdWithContext const& path, Use) const {
    static constexpr auto kFeatures = FeaturesNamed(
        "copies", "sheet-collate", "sides", "color-effects-type", "media-col", "input-tray", "media-color",
        "media-type", "tray-feed", "print-quality-level", "print-settings", "printer-resolution",
        "output-bin", "output-gloss-col", "output-gloss-level", "print-optimization-mixed-color-bw",
        "rgb-monochrome-grayline-mapping", "spot-color-mapping", "job-name", "document-format",
        "requesting-user-name", "job-password", "job-password-encryption", "printer-uri",
        "creator-name-attributes", "creator-name-pdl", "creator-version-attributes", "creator-version-pdl",
        "file-name", "job-id-from-client", "job-originating-user-name", "job-originating-user-domain",
        "host-address-col", "job-account-id", "job-account-general-id", "job-account-group-id",
        "job-accounting-user-id", "job-accounting-user-passcode", "job-accounting-user-passcode-encryption",
        "job-billing-id", "job-billing-passcode", "job-billing-passcode-encryption", "job-accounting-data",
        "fax-out-col", "sender-col", "charge-number", "confirmation-sheet", "notification-email-confirmation",
        "notification-email-address", "send-speed", "job-hold-until", "job-hold-until-time", "output-quality",
        "recipients-col", "recipient-name", "destination-uri", "recipient-organization",
        "recipient-mailbox-number", "recipient-email-address", "recipient-voice-phone-number",
        "job-originating-user-password", "job-originating-user-password-encryption");
    // A name in the table isn't enough: the policies must also have this path printed in KPIF. The
    // use is ignored, so export and import get the same answer.
    return LeadsToOneOf(kFeatures, path) && GetPolicies().IsPrintedInKpif(path);
}

}  // namespace drv
