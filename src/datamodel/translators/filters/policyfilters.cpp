#include "datamodel/translators/filters/policyfilters.h"

#include "datamodel/translators/filters/namedfeatures.h"

namespace drv {

bool SavedSettingsAttributeFilter::IsInFixedFeatureSet(SettingIdWithContext const& path) const {
    static constexpr auto kFeatures = FeaturesNamed(
        "kdrv-application-col", "feed-orientation", "kdrv-msdevcap-input-tray", "kdrv-print-kpif",
        "max-recipients-col-supported", "kdrv-lanfax-remove-recipient-prompt",
        "kdrv-lanfax-persist-recipients", "kdrv-lanfax-add-duplicate-recipients-prompt",
        "kdrv-lanfax-persist-coversheet-notes", "job-password", "save-password");
    return LeadsToOneOf(kFeatures, path);
}

bool DefaultSettingsAttributeFilter::IsInFixedFeatureSet(SettingIdWithContext const& path) const {
    static constexpr auto kFeatures =
        FeaturesNamed("kdrv-effective-col", "kdrv-application-col", "feed-orientation",
                      "kdrv-msdevcap-input-tray", "kdrv-lanfax-firsttime", "kdrv-print-kpif",
                      "max-recipients-col-supported", "kdrv-lanfax-remove-recipient-prompt",
                      "kdrv-lanfax-persist-recipients", "kdrv-lanfax-add-duplicate-recipients-prompt",
                      "kdrv-lanfax-persist-coversheet-notes", "job-password", "save-password");
    return LeadsToOneOf(kFeatures, path);
}

bool DevModeAttributeFilter::IsInFixedFeatureSet(SettingIdWithContext const& path) const {
    static constexpr auto kFeatures =
        FeaturesNamed("kdrv-recipient-name-preference", "kdrv-sender-name-preference",
                      "kdrv-job-name-preference", "kdrv-msdevcap-input-tray", "kdrv-lanfax-firsttime",
                      "max-recipients-col-supported", "kdrv-lanfax-remove-recipient-prompt",
                      "kdrv-lanfax-persist-recipients", "kdrv-lanfax-add-duplicate-recipients-prompt",
                      "kdrv-lanfax-persist-coversheet-notes", "job-password", "save-password");
    return LeadsToOneOf(kFeatures, path);
}

bool KpifAttributeFilter::Matches(SettingIdWithContext const& path, Use use) const {
    // What the printer keeps is no part of a job.
    static constexpr auto kOfPrinter = FeaturesNamed("image-overlay-database");
    if (LeadsToOneOf(kOfPrinter, path)) return false;
    if (!isForFile_) return GetPolicies().IsPrintedInKpif(path);
    return use == Use::kExport ? GetPolicies().IsExportKpifCapable(path)
                               : GetPolicies().IsImportKpifCapable(path);
}

}  // namespace drv
