// How documents name what isn't a setting, and what becomes of the context companions of collections.
#pragma once

#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace XmlVocabulary {

inline constexpr char const* kItem = "value";  // of a list
inline constexpr char const* kSyntax = "syntax";
inline constexpr char const* kSpace = "xml:space";
inline constexpr char const* kPreserve = "preserve";
inline constexpr char const* kLowerBound = "lower-bound";
inline constexpr char const* kUpperBound = "upper-bound";
inline constexpr char const* kCrossFeed = "cross-feed";
inline constexpr char const* kFeedDirection = "feed-direction";
inline constexpr char const* kUnits = "units";

// Within the printer's trays, documents name these features like the capabilities that they tell of.
inline constexpr tagFeatureEnum kInputTrays = FeatureNamed("input-trays-col");
struct TrayFeature {
    tagFeatureEnum feature;
    char const* name;
};
inline constexpr TrayFeature kTrayFeatures[] = {
    {FeatureNamed("tray-feed-allowable"), "tray-feed-supported"},
    {FeatureNamed("input-tray-allowable"), "input-tray-supported"},
};

// Documents leave out the media collection that is all that each item of this list holds.
inline constexpr tagFeatureEnum kMediaDatabase = FeatureNamed("media-col-database");

}  // namespace XmlVocabulary

// In documents about capabilities, a collection stands under the name of its companion.
enum VraxContextConversionBehaviorEnum : std::int32_t {
    E_NO_SPECIAL_XXX_CONTEXT_CONVERSIONS = 1,
    E_ALLOW_ONLY_XXX_ON_IMPORT_AND_ONLY_XXX_CONTEXT_ON_EXPORT = 4,
};

}  // namespace drv
