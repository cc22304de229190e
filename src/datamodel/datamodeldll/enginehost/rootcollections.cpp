/*
 * Finds the root collection around a setting and carries paths from one such collection to
 * another. All the walks go outwards from the setting and stop at the first level that
 * IsRootCollection accepts.
 */
#include "datamodel/datamodeldll/enginehost/rootcollections.h"

#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

constexpr auto kSpecialPageCollections =
    FeaturesNamed("cover-front", "cover-back", "page-overrides", "insert-sheet");
constexpr tagFeatureEnum kEditedPaper = FeatureNamed("kdrv-new-edit-named-paper-col");

// The kind is checked as well, because GetRootCollectionKind looks only at the feature and would
// also accept a path to one of its attributes.
bool IsRootCollection(SettingIdWithContext const& path) {
    return path.GetKind() == AttributeId::kFeature && GetRootCollectionKind(path) != kNoRootCollection;
}

}  // namespace

RootCollectionKind GetRootCollectionKind(SettingIdWithContext const& path) {
    auto const feature = path.GetSetting().GetFeatureEnum();
    if (feature == kJobFeature || feature == kEditedPaper) return kWholeJob;
    auto const end = kSpecialPageCollections.end();
    return std::find(kSpecialPageCollections.begin(), end, feature) == end ? kNoRootCollection
                                                                           : kSpecialPages;
}

FeatureIdWithContext GetRootCollectionPath(FeatureIdWithContext const& path) {
    // The job needs this case because the walk starts at the parent. A cover given as the path
    // therefore yields what lies around it, not itself.
    if (path.GetFeatureId().GetFeatureEnum() == kJobFeature) return path;
    for (auto around = path.GetSettingParent(); around; around = around->GetSettingParent())
        if (IsRootCollection(*around)) return FeatureIdWithContext(*around);
    return FeatureIdWithContext();
}

FeatureIdWithContext GetPathBelowRootCollection(FeatureIdWithContext const& root,
                                                FeatureIdWithContext const& path) {
    std::vector<FeatureIdWithContext> levels;
    path.GetComponents(levels);
    // The last level is always kept. For job, cover-front, media the walk stops at media, so only
    // that is put below the new root; without any root collection all levels are.
    std::size_t first = levels.empty() ? 0 : levels.size() - 1;
    while (first > 0 && !IsRootCollection(levels[first - 1])) --first;
    FeatureIdWithContext result = root;
    for (; first < levels.size(); ++first) result.PushSettingIdWithContext(levels[first]);
    return result;
}

ResolvedPath ResolveRootPath(FeatureIdWithContext const& setting, FeatureIdWithContext const& path,
                             ICapabilitiesIntegrator const* capabilities) {
    ResolvedPath result;
    for (auto around = setting.GetSettingParent(); around; around = around->GetSettingParent()) {
        if (!IsRootCollection(*around)) continue;
        auto candidate = std::make_unique<FeatureIdWithContext>(*around);
        candidate->PushSettingIdWithContext(path);
        if (!capabilities || capabilities->IsSupported(*candidate)) {
            result.path = std::move(candidate);
            break;
        }
        // The mark stays when a collection further out has the setting. If a cover lacks it and
        // the job supports it, the result is the job's path with isRejected set; if the job lacks
        // it too, the path stays null.
        result.isRejected = true;
    }
    return result;
}

}  // namespace drv
