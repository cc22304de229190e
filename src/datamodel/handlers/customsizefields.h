// The fields in which the user describes a size of his own.
#pragma once

#include "datamodel/handlers/mediasizes.h"

namespace drv {

inline constexpr tagFeatureEnum kCustomName = FeatureNamed("kdrv-media-size-custom-name");
inline constexpr tagFeatureEnum kCustomWidth = FeatureNamed("kdrv-media-size-custom-width");
inline constexpr tagFeatureEnum kCustomLength = FeatureNamed("kdrv-media-size-custom-length");
inline constexpr tagFeatureEnum kCustomUnits = FeatureNamed("kdrv-media-size-custom-units");

// In the collection that has the fields; the name stands with the job.
inline void FillFields(ListOfFeaturesRef const& collection, PageSizeDictionaryEntry const& size) {
    Set(collection.GetDimensionFeature(FeatureId(kCustomWidth)), size.GetWidth());
    Set(collection.GetDimensionFeature(FeatureId(kCustomLength)), size.GetLength());
    Set(collection.GetOptionFeature(FeatureId(kCustomUnits)), size.GetDisplayUnits());
}

}  // namespace drv
