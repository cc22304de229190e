#include "datamodel/translators/filters/policyfilters.h"

#include "datamodel/translators/filters/namedfeatures.h"

namespace drv {

bool SavedSettingsAttributeFilter::IsInFixedFeatureSet(SettingIdWithContext const& path) const {
    // clang-format off
    static NamedFeatures const features{
        u"kdrv-application-col", u"feed-orientation", u"kdrv-msdevcap-input-tray", u"kdrv-print-kpif",
        u"max-recipients-col-supported", u"kdrv-lanfax-remove-recipient-prompt",
        u"kdrv-lanfax-persist-recipients", u"kdrv-lanfax-add-duplicate-recipients-prompt",
        u"kdrv-lanfax-persist-coversheet-notes", u"job-password", u"save-password",
    };
    // clang-format on
    return features.Contain(path);
}

bool DefaultSettingsAttributeFilter::IsInFixedFeatureSet(SettingIdWithContext const& path) const {
    // clang-format off
    static NamedFeatures const features{
        u"kdrv-effective-col", u"kdrv-application-col", u"feed-orientation", u"kdrv-msdevcap-input-tray",
        u"kdrv-lanfax-firsttime", u"kdrv-print-kpif", u"max-recipients-col-supported",
        u"kdrv-lanfax-remove-recipient-prompt", u"kdrv-lanfax-persist-recipients",
        u"kdrv-lanfax-add-duplicate-recipients-prompt", u"kdrv-lanfax-persist-coversheet-notes",
        u"job-password", u"save-password",
    };
    // clang-format on
    return features.Contain(path);
}

bool DevModeAttributeFilter::IsInFixedFeatureSet(SettingIdWithContext const& path) const {
    // clang-format off
    static NamedFeatures const features{
        u"kdrv-recipient-name-preference", u"kdrv-sender-name-preference", u"kdrv-job-name-preference",
        u"kdrv-msdevcap-input-tray", u"kdrv-lanfax-firsttime", u"max-recipients-col-supported",
        u"kdrv-lanfax-remove-recipient-prompt", u"kdrv-lanfax-persist-recipients",
        u"kdrv-lanfax-add-duplicate-recipients-prompt", u"kdrv-lanfax-persist-coversheet-notes",
        u"job-password", u"save-password",
    };
    // clang-format on
    return features.Contain(path);
}

}  // namespace drv
