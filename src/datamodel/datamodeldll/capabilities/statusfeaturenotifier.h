// Sorts out the status features among settings that have changed, by the collection that they stand in. For
// SetOfSettingIds::ForEach.
#pragma once

#include "datamodel/datamodeldll/settings/featurelistcache.h"
#include "datamodel/datamodeldll/settings/featurepolicies.h"

namespace drv {

class StatusFeatureNotifier final : public SettingIdWithContextOperator {
public:
    // Adds to `statusFeatures`, under the paths of the collections without item numbers.
    StatusFeatureNotifier(FeaturePolicies const& policies, FeatureListCache& statusFeatures) noexcept
        : policies_(policies), statusFeatures_(statusFeatures) {}

    using SettingIdWithContextOperator::operator();
    void operator()(SharedPtr<SettingIdWithContext> const& path) const override;

private:
    FeaturePolicies const& policies_;
    FeatureListCache& statusFeatures_;
};

}  // namespace drv
