// Gives a collection what its default has, and nothing else.
#pragma once

#include "datamodel/datamodeldll/settings/settings.h"

namespace drv {

// For a collection at the top of the settings. What its default doesn't have is gone afterwards: a collection
// that only became unspecified would hide what is written into it later.
inline void ResetCollection(Settings& settings, tagFeatureEnum collection) {
    FeatureIdWithContext const path(collection);
    settings.SetValue(path, settings.CreateDefaultAttributeValue(path));  // which tells of all that changes
    settings.GetListOfAttributes().SetAttributeValue(FeatureId(collection),
                                                     settings.CreateDefaultAttributeValue(path));
}

}  // namespace drv
