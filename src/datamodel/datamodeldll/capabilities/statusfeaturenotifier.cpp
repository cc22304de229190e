/*
 * Tests the kind first, because the cast relies on it, then files each status feature by
 * collection, so that all items of a list share one entry.
 */
#include "datamodel/datamodeldll/capabilities/statusfeaturenotifier.h"

namespace drv {

void StatusFeatureNotifier::operator()(SharedPtr<SettingIdWithContext> const& path) const {
    if (path->GetKind() != AttributeId::kFeature || !policies_.IsStatusFeature(*path)) return;
    auto const& setting = static_cast<FeatureIdWithContext const&>(*path);
    FeatureIdWithContext collection;
    setting.GetContext()->GetCopyWithoutListOfValueItemIds(collection);
    statusFeatures_.AddSupportedFeatures(collection, {MakeShared<FeatureId const>(setting.GetFeatureId())});
}

}  // namespace drv
