// The same settings exist in the job and in collections that stand for a part of it: the covers, exceptions
// and inserts, and the editor for named papers. Here are the walks from a setting in one of them to its
// counterpart in another. An item number belongs to the level that it stands behind, and goes with it.
#pragma once

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"

namespace drv {

// What a collection stands for.
enum RootCollectionKind {
    kNoRootCollection = -1,
    kWholeJob = 0,      // the job, and the paper that is being edited
    kSpecialPages = 1,  // a cover, an exception or an insert
};
RootCollectionKind GetRootCollectionKind(SettingIdWithContext const& path);  // of what the path ends in

// The nearest one around the setting; the job when there is none. The job is its own.
FeatureIdWithContext GetRootCollectionPath(FeatureIdWithContext const& path);

// The counterpart of a setting in another root collection.
FeatureIdWithContext GetPathBelowRootCollection(FeatureIdWithContext const& root,
                                                FeatureIdWithContext const& path);

struct ResolvedPath {
    std::unique_ptr<FeatureIdWithContext> path;  // null when no root collection has it
    bool isRejected = false;                     // a nearer one doesn't support it
};
// Where `path`, as seen from a setting, is found: in the nearest root collection around the setting that has
// it, at last in the job. Without capabilities the nearest one is taken.
ResolvedPath ResolveRootPath(FeatureIdWithContext const& setting, FeatureIdWithContext const& path,
                             ICapabilitiesIntegrator const* capabilities);

}  // namespace drv
