// Where media collections stand, and which of them count as what the user has chosen.
#pragma once

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

inline constexpr tagFeatureEnum kEffectiveCol = FeatureNamed("kdrv-effective-col");  // what is printed on

// The others list the paper that the printer has, or follow from a choice.
inline bool IsUsersMedia(FeatureIdWithContext const& path) {
    return !path.Contains(FeatureId(FeatureNamed("media-col-database"))) &&
           !path.Contains(FeatureId(kEffectiveCol)) &&
           !path.Contains(FeatureId(FeatureNamed("kdrv-application-col")));
}

}  // namespace drv
