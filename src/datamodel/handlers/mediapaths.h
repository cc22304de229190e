// Which media collections count as what the user has chosen.
#pragma once

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

// The others list the paper that the printer has, or follow from a choice.
inline bool IsUsersMedia(FeatureIdWithContext const& path) {
    return !path.Contains(FeatureId(FeatureNamed("media-col-database"))) &&
           !path.Contains(FeatureId(FeatureNamed("kdrv-effective-col"))) &&
           !path.Contains(FeatureId(FeatureNamed("kdrv-application-col")));
}

}  // namespace drv
