/*
 * Fills in settings that follow from others in a newly imported list of named papers. The event
 * tells which list it is, the printer's or the user's, and the papers must already be in the
 * settings when it arrives. CompletePapers goes through them one by one. CompletePaper reads each
 * media collection; the name of the size and the effective type go to the effective collection of
 * the same paper, while the options for weight and coating go back into the media collection.
 */
#include "datamodel/handlers/namedpaperimporteventhandler.h"

#include "base/format.h"
#include "base/number.h"
#include "base/textresources.h"
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/hostservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/handlers/differences.h"
#include "datamodel/handlers/effectivemediatype.h"
#include "datamodel/handlers/mediapaths.h"
#include "datamodel/notifications/notification.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kPapers = FeatureNamed("media-col-database");
constexpr tagFeatureEnum kUserPapers = FeatureNamed("kdrv-user-paper-col");
constexpr tagFeatureEnum kSize = FeatureNamed("media-size");
constexpr tagFeatureEnum kSizeOption = FeatureNamed("kdrv-media-size-option");
constexpr tagFeatureEnum kType = FeatureNamed("media-type");
constexpr tagFeatureEnum kPrePrinted = FeatureNamed("media-pre-printed");
constexpr tagFeatureEnum kRecycled = FeatureNamed("media-recycled");
constexpr tagFeatureEnum kWeight = FeatureNamed("media-weight-metric");
constexpr tagFeatureEnum kWeightOption = FeatureNamed("kdrv-media-weight-option");
constexpr tagFeatureEnum kFrontCoating = FeatureNamed("media-front-coating");
constexpr tagFeatureEnum kBackCoating = FeatureNamed("media-back-coating");
constexpr tagFeatureEnum kSidesCoated = FeatureNamed("kdrv-media-sides-coated");
constexpr tagFeatureEnum kCoating = FeatureNamed("kdrv-media-coating");
constexpr std::uint32_t kWeightText = 1687;

// The one by which users choose it, where the printer offers that: "cardstock" for heavy stationery.
tagValueEnum GetEffectiveType(MediaDescription const& media, ICapabilitiesIntegrator const& capabilities) {
    // The order decides for paper that is both: pre-printed recycled stationery counts as
    // pre-printed. Both tests come before the choice by weight and other attributes.
    if (media.prePrinted == ValueNamed(kPrePrinted, "pre-printed"))
        return ValueNamed(kType, "stationery-pre-printed");
    if (media.recycled == ValueNamed(kRecycled, "standard")) return ValueNamed(kType, "stationery-recycled");
    MediaDescription plain = media;
    plain.type = GetPlainMediaType(media);
    tagValueEnum const type = GetEffectiveMediaType(plain);
    std::vector<ValueId> offered;
    capabilities.GetSupportedValueIds({kEffectiveCol, kMediaCollection, kType}, offered);
    // The offered types are those of the job's effective collection. If "cardstock" is not among
    // them, heavy stationery keeps the type it came with, not the plain one.
    return std::find(offered.begin(), offered.end(), ValueId(type)) != offered.end() ? type : media.type;
}

struct Coating {
    tagValueEnum sides = kUnspecified;
    tagValueEnum coating = kUnspecified;
};
// Sides that are both unsaid give no answer at all, which differs from "uncoated": that needs at
// least one side to say "none". A front with a coating and a back with "none" give "one-sided" and
// the front's coating.
Coating GetCoating(tagValueEnum front, tagValueEnum back) {
    constexpr tagValueEnum kNone = ValueNamed(kFrontCoating, "none");
    auto const isCoated = [](tagValueEnum side) { return side != kUnspecified && side != kNone; };
    if (front == kUnspecified && back == kUnspecified) return {};
    if (!isCoated(front) && !isCoated(back)) return {.sides = ValueNamed(kSidesCoated, "uncoated")};
    return {isCoated(front) && isCoated(back) ? ValueNamed(kSidesCoated, "two-sided")
                                              : ValueNamed(kSidesCoated, "one-sided"),
            front};
}

}  // namespace

void NamedPaperImportEventHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    for (EventEnum const event : {EVENT_PRINTER_PAPER_IMPORT, EVENT_USER_PAPER_IMPORT})
        observers.RegisterObserver(*this, event, OBSERVER_PRIORITY_EVENT_DEFAULT);
}

void NamedPaperImportEventHandler::ProcessNotification(INotification const& notification, unsigned) {
    auto const* const event = dynamic_cast<EventNotification const*>(&notification);
    if (!event || !services_) return;
    if (event->GetEventId() == EVENT_PRINTER_PAPER_IMPORT) CompletePapers(kPapers);
    if (event->GetEventId() == EVENT_USER_PAPER_IMPORT) CompletePapers({kUserPapers, kPapers});
}

void NamedPaperImportEventHandler::CompletePapers(FeatureIdWithContext const& list) {
    ListOfValuesRef const papers = services_->GetListOfValues(list);
    MassSet massSet(*services_);
    for (unsigned i = 0, size = static_cast<unsigned>(papers.GetNumItems()); i < size; ++i)
        CompletePaper(papers.GetListOfFeatures(i));
    massSet.Close();
}

void NamedPaperImportEventHandler::CompletePaper(ListOfFeaturesRef const& paper) {
    ListOfFeaturesRef const media = paper.GetListOfFeatures(kMediaCollection);
    ListOfFeaturesRef const effective = paper.GetListOfFeatures({kEffectiveCol, kMediaCollection});
    auto const get = [&](tagFeatureEnum attribute) {
        return media.GetOptionFeature(FeatureId(attribute)).GetValue().GetValueEnum();
    };
    auto const set = [](ListOfFeaturesRef const& collection, tagFeatureEnum attribute, ValueId const& value) {
        Set(collection.GetOptionFeature(FeatureId(attribute)), value);
    };

    // A name needs the host and both sides. If one is lacking, the empty name is written all the
    // same, so none is left from before; sides that fit no known size give "KelvoCustom".
    Dimension width, length;
    ValueId sizeName;
    if (host_ && media.GetDimensionFeature({kSize, FeatureNamed("x-dimension")}).GetValue(width) &&
        media.GetDimensionFeature({kSize, FeatureNamed("y-dimension")}).GetValue(length)) {
        auto const* const size = host_->GetBestMatchPageSize(width, length, get(kType), {});
        sizeName = size ? size->GetValueId() : ValueId(ValueNamed(kSizeOption, "KelvoCustom"));
    }
    set(effective, kSizeOption, sizeName);

    // The number alone does not tell whether the paper has a weight, so hasWeight decides below
    // whether there is a weight option.
    std::int32_t weight = 0;
    bool const hasWeight = media.GetIntegerFeature(kWeight).GetValue(weight);
    tagValueEnum const recycled = get(kRecycled);
    set(effective, kType,
        GetEffectiveType({.type = get(kType),
                          .weight = weight,
                          .frontCoating = get(kFrontCoating),
                          .holeCount = get(FeatureNamed("media-hole-count")),
                          .tooth = get(FeatureNamed("media-tooth")),
                          .prePrinted = get(kPrePrinted),
                          .recycled = recycled},
                         *capabilities_));
    // Paper that says "none" ends up like paper that says nothing about recycling. The effective
    // type above has been worked out from the value read before.
    if (recycled == ValueNamed(kRecycled, "none")) set(media, kRecycled, {});

    ValueId weightOption;
    // A weight of 80 becomes the text "80", which is used twice: to find the value, and inside the
    // text loaded from the resources. Without a weight the option is set to the empty value.
    if (hasWeight) {
        CKString const text = Number(weight).GetStringValue();
        weightOption = capabilities_->GetValueIdForStringValue(
            kWeightOption, text,
            KelvoUtilities::SafeFormatString(TextResourceLoader::LoadStringW(kWeightText), text));
    }
    set(media, kWeightOption, weightOption);

    // Front and back are turned into how many sides are coated and with what. Both answers are
    // written even if unspecified, so that old ones do not stay.
    Coating const coating = GetCoating(get(kFrontCoating), get(kBackCoating));
    set(media, kSidesCoated, coating.sides);
    set(media, kCoating, coating.coating);
}

}  // namespace drv
