#include "datamodel/handlers/effectivemediatype.h"

#include "datamodel/attributes/attributeid.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

consteval tagValueEnum Type(std::string_view name) { return ValueNamed(FeatureNamed("media-type"), name); }
constexpr tagValueEnum kStationery = Type("stationery");
constexpr tagValueEnum kStationery2 = Type("stationery2");
constexpr tagValueEnum kLabels = Type("labels");
constexpr tagValueEnum kOrderedStock = Type("kdrv-ordered-stock");
constexpr tagValueEnum kGlossy = ValueNamed(FeatureNamed("media-front-coating"), "glossy");
constexpr tagValueEnum kThreeHoles = ValueNamed(FeatureNamed("media-hole-count"), "3");
constexpr tagValueEnum kCoarse = ValueNamed(FeatureNamed("media-tooth"), "coarse");
constexpr tagValueEnum kPrePrinted = ValueNamed(FeatureNamed("media-pre-printed"), "pre-printed");
constexpr tagValueEnum kLetterhead = ValueNamed(FeatureNamed("media-pre-printed"), "letter-head");
constexpr tagValueEnum kRecycled = ValueNamed(FeatureNamed("media-recycled"), "standard");

// Both weights belong to the class; 0 is that of paper whose weight nobody knows.
struct WeightClass {
    tagValueEnum type;
    std::int32_t from, to;
    tagValueEnum effectiveType, glossyEffectiveType;
};
// clang-format off
constexpr WeightClass kWeightClasses[] = {
    {kStationery,    0,   0, kStationery,                            Type("cardstock-lightweight-glossy")},
    {kStationery,   90, 104, Type("stationery-heavyweight"),         Type("stationery-heavyweight")},
    {kStationery,  105, 176, Type("cardstock-lightweight"),          Type("cardstock-lightweight")},
    {kStationery,  177, 220, Type("cardstock"),                      Type("cardstock-glossy")},
    {kStationery,  221, 300, Type("cardstock-heavyweight"),          Type("cardstock-heavyweight-glossy")},
    {kStationery2,   0,   0, kStationery2,                           Type("cardstock-lightweight-glossy-reloaded")},
    {kStationery2, 105, 176, Type("cardstock-lightweight-reloaded"), Type("cardstock-lightweight-reloaded")},
    {kStationery2, 177, 220, Type("cardstock-reloaded"),             Type("cardstock-glossy-reloaded")},
    {kStationery2, 221, 300, Type("cardstock-heavyweight-reloaded"), Type("cardstock-heavyweight-glossy-reloaded")},
    {kLabels,      219, 219, Type("labels-heavyweight"),             Type("labels-heavyweight")},
    {kLabels,      229, 229, Type("labels-extra-heavyweight"),       Type("labels-extra-heavyweight")},
};

struct Composite {
    tagValueEnum effectiveType;
    MediaDescription media;
};
constexpr Composite kComposites[] = {
    {Type("stationery-heavyweight"),                {.type = kStationery, .weight = 97}},
    {Type("cardstock-lightweight"),                 {.type = kStationery, .weight = 141}},
    {Type("cardstock"),                             {.type = kStationery, .weight = 219}},
    {Type("cardstock-heavyweight"),                 {.type = kStationery, .weight = 229}},
    {Type("cardstock-lightweight-glossy"),          {.type = kStationery, .frontCoating = kGlossy}},
    {Type("cardstock-glossy"),                      {.type = kStationery, .weight = 219, .frontCoating = kGlossy}},
    {Type("cardstock-heavyweight-glossy"),          {.type = kStationery, .weight = 229, .frontCoating = kGlossy}},
    {Type("cardstock-lightweight-reloaded"),        {.type = kStationery2, .weight = 141}},
    {Type("cardstock-reloaded"),                    {.type = kStationery2, .weight = 219}},
    {Type("cardstock-heavyweight-reloaded"),        {.type = kStationery2, .weight = 229}},
    {Type("cardstock-lightweight-glossy-reloaded"), {.type = kStationery2, .frontCoating = kGlossy}},
    {Type("cardstock-glossy-reloaded"),             {.type = kStationery2, .weight = 219, .frontCoating = kGlossy}},
    {Type("cardstock-heavyweight-glossy-reloaded"), {.type = kStationery2, .weight = 229, .frontCoating = kGlossy}},
    {Type("labels-heavyweight"),                    {.type = kLabels, .weight = 219}},
    {Type("labels-extra-heavyweight"),              {.type = kLabels, .weight = 229}},
    {Type("stationery-pre-punched"),                {.type = kStationery, .holeCount = kThreeHoles}},
    {Type("stationery-rough-surface"),              {.type = kStationery, .tooth = kCoarse}},
    {Type("stationery-pre-printed"),                {.prePrinted = kPrePrinted}},
    {Type("stationery-letterhead"),                 {.prePrinted = kLetterhead}},
    {Type("stationery-recycled"),                   {.recycled = kRecycled}},
};
// clang-format on

}  // namespace

tagValueEnum GetEffectiveMediaType(MediaDescription const& media) {
    if (media.type == kUnspecified) {
        if (media.prePrinted == kPrePrinted) return Type("stationery-pre-printed");
        if (media.prePrinted == kLetterhead) return Type("stationery-letterhead");
        return media.recycled == kRecycled ? Type("stationery-recycled") : kUnspecified;
    }
    if (media.type == kStationery && media.holeCount == kThreeHoles) return Type("stationery-pre-punched");
    if (media.type == kStationery && media.tooth == kCoarse) return Type("stationery-rough-surface");
    for (WeightClass const& c : kWeightClasses)
        if (c.type == media.type && c.from <= media.weight && media.weight <= c.to)
            return media.frontCoating == kGlossy ? c.glossyEffectiveType : c.effectiveType;
    bool const isOrdered = media.orderCount > 0 && ValueId(media.type).IsDynamicallyGeneratedAttributeId();
    return isOrdered ? kOrderedStock : media.type;
}

tagValueEnum GetPlainMediaType(MediaDescription const& media) {
    bool const isPrinted = media.prePrinted == kPrePrinted || media.prePrinted == kLetterhead;
    return media.recycled == kRecycled || (isPrinted && media.type == kStationery) ? kUnspecified
                                                                                   : media.type;
}

MediaDescription DescribeEffectiveMediaType(tagValueEnum effectiveType) {
    for (Composite const& composite : kComposites)
        if (composite.effectiveType == effectiveType) return composite.media;
    return {.type = effectiveType};
}

std::int32_t GetUsualOrderCount(tagValueEnum effectiveType) {
    switch (effectiveType) {
        case Type("pre-cut-tabs"):
        case Type("pre-cut-tabs-textured"):
        case Type("cardstock-pre-cut-tabs"):
        case Type("cardstock-heavyweight-pre-cut-tabs"):
        case Type("cardstock-extra-heavyweight-pre-cut-tabs"):
            return 3;
        case kOrderedStock:
        case Type("ordered-textured"):
            return 5;
        default:
            return 0;
    }
}

}  // namespace drv
