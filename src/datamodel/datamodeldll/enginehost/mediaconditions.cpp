/*
 * Binds conditions on paper to settings and has a handler supply the values that they match. A
 * condition starts with an empty value set and carries only its pattern: limits, page size types
 * or a tray type. When it is specialized, the shared base registers it with its handler and then
 * reads the resulting set to decide how an unspecified setting counts. Equality compares the
 * pattern on top of what the base class compares, and never the handler.
 */
#include "datamodel/datamodeldll/enginehost/mediaconditions.h"

#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kMediaSizeOption = FeatureNamed("kdrv-media-size-option");
constexpr tagFeatureEnum kInputTray = FeatureNamed("input-tray");

// Types that stand for several others.
struct CompoundType {
    PageSizeTypeEnum type;
    std::vector<PageSizeTypeEnum> members;
};
// No two entries have the same members, which lets GetPageSizeType find its way back without
// ambiguity. Keep it so when adding one, since the first match wins.
std::vector<CompoundType> const& GetCompoundTypes() {
    static std::vector<CompoundType> const types{
        {PAGE_SIZE_TYPE_ANY_CUSTOM,
         {PAGE_SIZE_TYPE_KELVO_CUSTOM, PAGE_SIZE_TYPE_TRANSIENT, PAGE_SIZE_TYPE_MS_CUSTOM}},
        {PAGE_SIZE_TYPE_ANY_KELVO_NAMED, {PAGE_SIZE_TYPE_KELVO_STANDARD, PAGE_SIZE_TYPE_KELVO_ENVELOPE}},
        {PAGE_SIZE_TYPE_ANY_KELVO_OR_MS_NAMED,
         {PAGE_SIZE_TYPE_KELVO_STANDARD, PAGE_SIZE_TYPE_KELVO_ENVELOPE, PAGE_SIZE_TYPE_MS_STANDARD}},
        {PAGE_SIZE_TYPE_ANY_STANDARD_SIZE, {PAGE_SIZE_TYPE_KELVO_STANDARD, PAGE_SIZE_TYPE_MS_STANDARD}},
    };
    return types;
}

}  // namespace

FeatureIdWithContext MediaCondition::GetTestedFeature() const {
    if (auto const& info = GetFeatureInfo()) return info->GetFeatureIdWithContext();
    return FeatureIdWithContext(kMediaCollection, tested_);
}

void MediaCondition::Specialize(ConstraintMkII* constraint, FeatureInfos const& features, unsigned& index,
                                bool isTrigger) {
    // The order matters. The base class binds the condition first, so that the handler can ask for
    // the tested feature; the handler then provides the values, and only after that can the set be
    // searched for the value of a default ValueId.
    SimpleCondition::Specialize(constraint, features, index, isTrigger);
    Register();
    SetTreatmentOfUnspecified(GetValSet()->Contains(ValueId().GetValueEnum()));
}

MediaSizeRangeCondition::MediaSizeRangeCondition(ConstrainableFeature const& feature,
                                                 tagComparisonEnum comparison, Limits const& limits,
                                                 IMediaSizeRangeConditionHandler& handler,
                                                 ConditionOptions const& options)
    : MediaCondition(feature, comparison, options, kMediaSizeRange, kMediaSizeOption),
      limits_(limits),
      handler_(handler) {}

// The base comparison must come first: the cast is valid only once it has established that the
// other condition is of the same kind. The other two classes rely on this too.
bool MediaSizeRangeCondition::IsEqual(IConditionMkII const& other) const {
    return MediaCondition::IsEqual(other) &&
           limits_ == static_cast<MediaSizeRangeCondition const&>(other).limits_;
}

MediaSizeTypeCondition::MediaSizeTypeCondition(ConstrainableFeature const& feature,
                                               tagComparisonEnum comparison, Types const& types,
                                               IMediaSizeTypeConditionHandler& handler,
                                               ConditionOptions const& options)
    : MediaCondition(feature, comparison, options, kMediaSizeType, kMediaSizeOption),
      types_(types),
      handler_(handler) {}

// PAGE_SIZE_TYPE_ANY_STANDARD_SIZE gives the Kelvo and the MS standard type, while a type without
// an entry gives just itself. Members aren't expanded again, so the table must list simple types
// only.
MediaSizeTypeCondition::Types MediaSizeTypeCondition::Expand(PageSizeTypeEnum type) {
    for (auto const& compound : GetCompoundTypes())
        if (compound.type == type) return compound.members;
    return {type};
}

PageSizeTypeEnum MediaSizeTypeCondition::GetPageSizeType() const {
    if (types_.size() == 1) return types_.front();
    // The order of the types doesn't matter here, but the sets must agree in full: MS standard
    // with Kelvo standard gives PAGE_SIZE_TYPE_ANY_STANDARD_SIZE, whereas a set that matches no
    // entry, or an empty one, gives 0.
    for (auto const& compound : GetCompoundTypes())
        if (std::is_permutation(types_.begin(), types_.end(), compound.members.begin(),
                                compound.members.end()))
            return compound.type;
    return {};
}

bool MediaSizeTypeCondition::IsEqual(IConditionMkII const& other) const {
    return MediaCondition::IsEqual(other) &&
           types_ == static_cast<MediaSizeTypeCondition const&>(other).types_;
}

// Unlike the two size conditions, this one tests the input tray until it is bound.
TrayTypeCondition::TrayTypeCondition(ConstrainableFeature const& feature, tagComparisonEnum comparison,
                                     TrayTypeEnum type, ITrayMediaTypeHandler& handler,
                                     ConditionOptions const& options)
    : MediaCondition(feature, comparison, options, kTrayType, kInputTray), type_(type), handler_(handler) {}

bool TrayTypeCondition::IsEqual(IConditionMkII const& other) const {
    return MediaCondition::IsEqual(other) && type_ == static_cast<TrayTypeCondition const&>(other).type_;
}

}  // namespace drv
