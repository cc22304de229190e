// What handlers of paper sizes have in common. Each media collection says the size of its paper by name, in
// the option, and by its sides. Beside the job's own collection stand two others: what the application has
// made its pages for, and what the job is printed on.
#pragma once

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/dictionaries/pagesizedictionary.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/handlers/differences.h"
#include "datamodel/handlers/mediapaths.h"

namespace drv {

inline constexpr tagFeatureEnum kSizeOption = FeatureNamed("kdrv-media-size-option");
inline constexpr tagFeatureEnum kSizeUnits = FeatureNamed("kdrv-media-size-units");
inline constexpr tagFeatureEnum kMediaSize = FeatureNamed("media-size");
inline constexpr tagFeatureEnum kWidth = FeatureNamed("x-dimension");
inline constexpr tagFeatureEnum kLength = FeatureNamed("y-dimension");
inline constexpr tagFeatureEnum kScaling = FeatureNamed("kdrv-fit-force-to-page");
inline constexpr tagFeatureEnum kFitToNewSize = FeatureNamed("kdrv-fit-to-new-size");
inline constexpr tagFeatureEnum kHonorOutputSize = FeatureNamed("kdrv-honor-output-size");

inline constexpr tagValueEnum kMixedSizes = ValueNamed(kSizeOption, "Mixed_Sizes");
inline constexpr tagValueEnum kUnnamedSize =
    ValueNamed(kSizeOption, "KelvoCustom");  // one that has no name yet
inline constexpr tagValueEnum kHonored = ValueNamed(kHonorOutputSize, "honor-last-output-size-true");
inline constexpr tagValueEnum kNotHonored = ValueNamed(kHonorOutputSize, "honor-last-output-size-false");
inline constexpr tagValueEnum kScaledAutomatically = ValueNamed(kScaling, "auto-scale");

// The options of the job.
inline FeatureIdWithContext GetPlainSizePath() { return {kMediaCollection, kSizeOption}; }
inline FeatureIdWithContext GetOutputSizePath() { return {kEffectiveCol, kMediaCollection, kSizeOption}; }
inline FeatureIdWithContext GetApplicationSizePath() {
    return {FeatureNamed("kdrv-application-col"), kMediaCollection, kSizeOption};
}

// All that says the size of a media collection, which may be a wildcard's.
inline std::vector<FeatureIdWithContext> GetNameAndSides(FeatureIdWithContext const& media) {
    FeatureIdWithContext const sides(media, kMediaSize);
    return {sides, {sides, kWidth}, {sides, kLength}, {media, kSizeOption}};
}

// Named papers have sizes of their own, which nothing follows.
inline bool IsOfNamedPaper(SettingIdWithContext const& path) {
    return path.Contains(FeatureId(FeatureNamed("media-col-database")));
}

inline bool IsOneSize(ValueId const& size) {
    return size.GetValueEnum() != kUnspecified && size.GetValueEnum() != kMixedSizes;
}

inline void SetSides(ListOfFeaturesRef const& media, Dimension width, Dimension length) {
    Set(media.GetDimensionFeature({kMediaSize, kWidth}), width);
    Set(media.GetDimensionFeature({kMediaSize, kLength}), length);
    SetIsSpecified(media.GetListOfFeatures(FeatureId(kMediaSize)), true);
}
inline void SetSize(ListOfFeaturesRef const& media, PageSizeDictionaryEntry const& size) {
    Set(media.GetOptionFeature(FeatureId(kSizeOption)), size.GetValueId());
    SetSides(media, size.GetWidth(), size.GetLength());
}
// Sizes of the same name differ while somebody enters new sides, one after the other.
inline bool HaveSameSize(ListOfFeaturesRef const& one, ListOfFeaturesRef const& other) {
    auto const getSide = [](ListOfFeaturesRef const& media, tagFeatureEnum side) {
        Dimension length;
        return media.GetDimensionFeature({kMediaSize, side}).GetValue(length) ? length : Dimension();
    };
    return one.GetOptionFeature(FeatureId(kSizeOption)).GetValue() ==
               other.GetOptionFeature(FeatureId(kSizeOption)).GetValue() &&
           getSide(one, kWidth) == getSide(other, kWidth) && getSide(one, kLength) == getSide(other, kLength);
}
// By name and sides, as a name alone would give way to the old sides.
inline void CopySize(ListOfFeaturesRef const& from, ListOfFeaturesRef const& to) {
    Set(to.GetOptionFeature(FeatureId(kSizeOption)),
        from.GetOptionFeature(FeatureId(kSizeOption)).GetValue());
    Dimension width, length;
    if (from.GetDimensionFeature({kMediaSize, kWidth}).GetValue(width) &&
        from.GetDimensionFeature({kMediaSize, kLength}).GetValue(length))
        SetSides(to, width, length);
    else
        PutAside(to.GetListOfFeatures(FeatureId(kMediaSize)));
}

}  // namespace drv
