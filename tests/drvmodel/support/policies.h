// Feature policies without a printer: nothing is required or read-only, and job tickets print all they may.
#pragma once

#include "datamodel/datamodeldll/settings/featurepolicies.h"

namespace drv {

struct Policies final : FeaturePolicies {
    explicit Policies(DataModelModeEnum mode = DM_MODE_DOCUMENT) : FeaturePolicies(mode) {}
    bool IsRequired(SettingIdWithContext const&) const override { return false; }
    bool IsReadOnly(SettingIdWithContext const&) const override { return false; }
    bool IsPrintedInKpif(SettingIdWithContext const& setting) const override {
        return IsPrintedKpifCapable_ThisDoesNotConsiderCapabilities(setting);
    }
};

}  // namespace drv
