// What there is to say of a named paper, and where named papers stand in the settings:
//
//   media-col-database                         the printer's papers, a list
//   kdrv-user-paper-col, media-col-database    the user's own, a list
//   kdrv-new-edit-named-paper-col              the draft: the paper that the user's dialog prepares
//
//   paper, media-col                           what the paper is like; its media key is its name
//   paper, kdrv-effective-col, media-col       the size and type by which users choose it
#pragma once

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {
namespace paper {

inline constexpr tagFeatureEnum kPapers = FeatureNamed("media-col-database");
inline constexpr tagFeatureEnum kUserPapers = FeatureNamed("kdrv-user-paper-col");
inline constexpr tagFeatureEnum kDraft = FeatureNamed("kdrv-new-edit-named-paper-col");
inline constexpr tagFeatureEnum kEffective = FeatureNamed("kdrv-effective-col");
inline constexpr tagFeatureEnum kByName = FeatureNamed("kdrv-use-media-by-name");

// Of the job, or a page with settings of its own: the name of its paper, and the list that this is from.
inline constexpr tagFeatureEnum kMedia = FeatureNamed("media");
inline constexpr tagFeatureEnum kNameInJob = FeatureNamed("kdrv-media-or-media-key-name");
inline constexpr tagFeatureEnum kListOfName = FeatureNamed("kdrv-named-paper-list-origin");
inline constexpr tagFeatureEnum kActiveList = FeatureNamed("kdrv-active-named-paper-list");
inline constexpr tagValueEnum kPrinterList = ValueNamed(kActiveList, "named-paper-printer");
inline constexpr tagValueEnum kUserList = ValueNamed(kActiveList, "named-paper-user");

// Members of the media collection.
inline constexpr tagFeatureEnum kKey = FeatureNamed("media-key");
inline constexpr tagFeatureEnum kColor = FeatureNamed("media-color");
inline constexpr tagFeatureEnum kType = FeatureNamed("media-type");
inline constexpr tagFeatureEnum kOrderCount = FeatureNamed("media-order-count");
inline constexpr tagFeatureEnum kDescription = FeatureNamed("media-description");
inline constexpr tagFeatureEnum kHoleCount = FeatureNamed("media-hole-count");
inline constexpr tagFeatureEnum kWeight = FeatureNamed("media-weight-metric");
inline constexpr tagFeatureEnum kFrontCoating = FeatureNamed("media-front-coating");
inline constexpr tagFeatureEnum kBackCoating = FeatureNamed("media-back-coating");
inline constexpr tagFeatureEnum kTooth = FeatureNamed("media-tooth");
inline constexpr tagFeatureEnum kGrain = FeatureNamed("media-grain");
inline constexpr tagFeatureEnum kPrePrinted = FeatureNamed("media-pre-printed");
inline constexpr tagFeatureEnum kRecycled = FeatureNamed("media-recycled");
inline constexpr tagFeatureEnum kSidesCoated = FeatureNamed("kdrv-media-sides-coated");
inline constexpr tagFeatureEnum kCoating = FeatureNamed("kdrv-media-coating");
inline constexpr tagFeatureEnum kInfo = FeatureNamed("media-info");
inline constexpr tagFeatureEnum kInfoInDialog = FeatureNamed("media-info-priv");  // of the draft itself
inline constexpr tagFeatureEnum kSize = FeatureNamed("media-size");
inline constexpr tagFeatureEnum kWidth = FeatureNamed("x-dimension");
inline constexpr tagFeatureEnum kLength = FeatureNamed("y-dimension");
inline constexpr tagFeatureEnum kSizeOption = FeatureNamed("kdrv-media-size-option");

inline FeatureIdWithContext GetList(bool isUserList) {
    return isUserList ? FeatureIdWithContext{kUserPapers, kPapers} : kPapers;
}
inline FeatureIdWithContext GetMember(FeatureIdWithContext const& place,
                                      std::initializer_list<tagFeatureEnum> features) {
    FeatureIdWithContext path = place;
    for (tagFeatureEnum const feature : features) path.PushFeature(feature);
    return path;
}
// `place`: a paper, the draft, the job or a page.
inline FeatureIdWithContext GetAttribute(FeatureIdWithContext const& place, tagFeatureEnum attribute) {
    return GetMember(place, {kMediaCollection, attribute});
}
inline FeatureIdWithContext GetEffectiveAttribute(FeatureIdWithContext const& place,
                                                  tagFeatureEnum attribute) {
    return GetMember(place, {kEffective, kMediaCollection, attribute});
}

}  // namespace paper
}  // namespace drv
