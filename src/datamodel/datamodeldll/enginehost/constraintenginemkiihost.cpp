// What the engine asks of the model, and what it changes there. hostchanges.cpp has the way back.
#include "datamodel/datamodeldll/enginehost/constraintenginemkiihost.h"

#include <limits>

#include "datamodel/attributes/optionvalue.h"
#include "datamodel/datamodeldll/settings/settings.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/featureref.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kNotifier = FeatureNamed("kdrv-priv-mkii-notifier");
constexpr tagFeatureEnum kPadPrinting = FeatureNamed("pad-printing");
constexpr tagFeatureEnum kWidth = FeatureNamed("x-dimension"), kLength = FeatureNamed("y-dimension");

// The type is tested first because the cast needs it. An option can hold the value "unspecified",
// which is a different thing from a value whose flag for being specified is off.
bool IsUnspecifiedOption(AttributeValue const& value) {
    return value.GetAttributeValueType() == AVTE_OPTION &&
           static_cast<OptionValue const&>(value).GetValueIdValueIncludeUnspecified() == ValueId();
}

}  // namespace

// The capabilities are fetched once, here, while the settings are asked for through GetSettings()
// at each use.
ConstraintEngineMkIIHost::ConstraintEngineMkIIHost(DataModelFeatureServices& services,
                                                   ProductStringLoader const& texts)
    : services_(services),
      texts_(texts),
      capabilities_(services.GetCapabilitiesRef()),
      notifier_(FeatureIdWithContext(kNotifier).Clone()) {}

bool ConstraintEngineMkIIHost::AreConstraintsInvolvingFeatureAllowed(FeatureIdWithContext const& path) {
    return capabilities_.AreConstraintsInvolvingFeatureAllowed(path);
}
bool ConstraintEngineMkIIHost::IsNotStatusFeature(FeatureId const& feature) {
    return !capabilities_.IsStatusFeature(feature);
}
bool ConstraintEngineMkIIHost::IsSupported(FeatureIdWithContext const& path) {
    return capabilities_.IsSupported(path);
}
bool ConstraintEngineMkIIHost::IsRequired(FeatureIdWithContext const& path) {
    return static_cast<ICapabilitiesIntegrator&>(capabilities_).IsRequired(path);
}
bool ConstraintEngineMkIIHost::IsUserDefinable(FeatureIdWithContext const& path) {
    return capabilities_.IsSupportingUserDefinedValues(path);
}
bool ConstraintEngineMkIIHost::IsFeatureStateOnly(FeatureIdWithContext const& path) {
    return capabilities_.IsStateOnlyFeature(path);
}
bool ConstraintEngineMkIIHost::IsImmutable(FeatureIdWithContext const& path) {
    return capabilities_.IsImmutable(path);
}
// One side of paper alone would make paper that doesn't exist.
bool ConstraintEngineMkIIHost::CanGiveWay(FeatureIdWithContext const& path) {
    // Looks only at the last feature of the path, so width and length are held in whatever
    // collection they stand.
    auto const feature = path.GetFeatureId().GetFeatureEnum();
    return feature != kWidth && feature != kLength;
}
bool ConstraintEngineMkIIHost::IsSpecified(FeatureIdWithContext const& path) {
    return GetSettings().IsSpecified(path);
}
unsigned ConstraintEngineMkIIHost::GetNumberOfListItems(FeatureIdWithContext const& path) {
    return static_cast<unsigned>(GetSettings().GetNumberOfListItems(path));
}

// The flag is set on the clone, so the settings stay as they are, and the engine gets the value
// together with the fact that it isn't specified. Null when nothing was cloned.
ConstraintEngineMkIIHost::Value ConstraintEngineMkIIHost::GetCurrentValue(FeatureIdWithContext const& path) {
    ReadStatus status = kReadNotFound;
    auto value = GetSettings().CloneAttributeValue(path, &status);
    if (value && status == kReadUnspecified) value->SetIsSpecified(false);
    return Value(std::move(value));
}
ConstraintEngineMkIIHost::Value ConstraintEngineMkIIHost::GetDefaultValue(FeatureIdWithContext const& path) {
    return Value(services_.GetFeatureDefaultAttributeValue(path));
}
// Gives a value only if marking it as specified makes a difference. Null when there is no default,
// when it is specified already, or when it is the unspecified option, which a flag can't turn into
// a choice.
ConstraintEngineMkIIHost::Value ConstraintEngineMkIIHost::GetDefaultValueAsSpecified(
    FeatureIdWithContext const& path) {
    auto value = services_.GetFeatureDefaultAttributeValue(path);
    if (!value || value->IsSpecified() || IsUnspecifiedOption(*value)) return nullptr;
    value->SetIsSpecified(true);
    return Value(std::move(value));
}

ValSet ConstraintEngineMkIIHost::GetSupportedValues(FeatureIdWithContext const& path) {
    std::vector<ValueId> values;
    capabilities_.GetSupportedValueIds(path, values);
    return ValSet(values);
}

// What isn't stated, or stated as 0 to 0, allows all numbers.
std::vector<RangeOfInteger> ConstraintEngineMkIIHost::GetIntegerRanges(FeatureIdWithContext const& path) {
    std::vector<RangeOfInteger> ranges;
    for (CapabilityTypeEnum const type :
         CapabilityId::GetCapabilityTypes(path.GetFeatureId().GetFeatureEnum())) {
        // The first of the two range types that the feature has decides, and the loop ends. A
        // range of 1 to 999 is returned alone, while 0 to 0 adds nothing, so that the full range
        // of int32 is put in below.
        if (type == CAPTYPE_INT_RANGE) {
            RangeOfInteger range;
            capabilities_.GetIntegerRange(path, range);
            if (range != RangeOfInteger()) ranges.push_back(range);
            break;
        }
        if (type == CAPTYPE_LIST_OF_RANGES) {
            capabilities_.GetListOfRanges(path, ranges);
            break;
        }
    }
    using Limits = std::numeric_limits<std::int32_t>;
    if (ranges.empty()) ranges.emplace_back(Limits::min(), Limits::max());
    return ranges;
}
RangeOfDimension ConstraintEngineMkIIHost::GetDimensionRange(FeatureIdWithContext const& path) {
    constexpr double kFurthest = 1000, kRounding = 0.499999;
    RangeOfDimension range;
    capabilities_.GetDimensionRange(path, range);
    auto const isNone = [](Dimension const& length) {
        return length.IsEquivalent(Dimension(), kMillimetre, 0, kRounding);
    };
    // Only when both bounds are none does -1000 to 1000 mm take the place of the range. One from 0
    // to 300 mm is kept, as its upper bound is real.
    if (isNone(range.GetLowerBound()) && isNone(range.GetUpperBound()))
        return {Dimension(-kFurthest, kMillimetre), Dimension(kFurthest, kMillimetre)};
    return range;
}

// Strips outer levels from the path and looks up what remains. For pages one level goes, so three
// levels leave the last two. Under pad-printing two levels leave the last one, and so do three,
// since two go then.
SharedPtr<FeatureInfo> ConstraintEngineMkIIHost::GetFeatureInfoOutsideCollection(
    FeatureIdWithContext const& path) {
    std::vector<FeatureIdWithContext> levels;
    path.GetComponents(levels);
    // Something must remain. With two levels only one is removed, and two go only from three or
    // more, so `outside` is never empty.
    if (levels.size() < 2) return nullptr;
    auto const outermost = levels.front().GetFeatureId().GetFeatureEnum();
    std::size_t removed = 0;
    if (IsOfPages(path))
        removed = 1;
    else if (outermost == kPadPrinting)
        removed = levels.size() < 3 ? 1 : 2;
    else
        return nullptr;
    FeatureIdWithContext outside;
    for (std::size_t i = removed; i < levels.size(); ++i) outside.PushSettingIdWithContext(levels[i]);
    return GetFeatureInfo(outside, true);
}

// The order of the cases matters. The unspecified option may come for a feature of another syntax,
// where it can't be stored as a value and turns the flag off instead. A list that is unspecified
// or has no items empties the stored one; its type is known before the cast. What is left is
// stored as a clone, so the caller keeps its own value.
void ConstraintEngineMkIIHost::SetValue(FeatureIdWithContext const& path, AttributeValue const& value,
                                        std::uint32_t) {
    bool const isList = value.GetAttributeValueType() == AVTE_LISTOFVALUES;
    if (IsUnspecifiedOption(value) && path.GetFeatureId().GetSyntax() != AVTE_OPTION)
        GetSettings().SetIsSpecified(path, false);
    else if (isList && (!value.IsSpecified() || static_cast<ListOfValues const&>(value).GetSize() == 0))
        GetSettings().DeleteAllListItems(path);
    else if (!value.IsSpecified())
        GetSettings().SetIsSpecified(path, false);
    else
        GetSettings().SetValue(path, value.Clone());
    services_.NotifyObservers();
}

void ConstraintEngineMkIIHost::SetIsSpecified(FeatureIdWithContext const& path, bool isSpecified,
                                              std::uint32_t, bool notify) {
    // A list of plain values that is ruled out loses its items, or they would be back with the next one. It
    // stays specified, or the next one wouldn't count.
    bool const holdsPlainValues = !path.NamesListItem() &&
                                  path.GetFeatureId().GetUniqueSyntax() == AVTE_LISTOFVALUES &&
                                  path.GetFeatureId().GetSyntax() != AVTE_LISTOFATTRIBUTES;
    // Concerns only turning off. A single item, whose path names it, goes the other way and just
    // has its flag changed.
    if (!isSpecified && holdsPlainValues)
        GetSettings().DeleteAllListItems(path);
    else
        GetSettings().SetIsSpecified(path, isSpecified);
    if (notify) services_.NotifyObservers();
}

// The value is withdrawn before the capability goes, so that none is left in force for a feature
// that is no longer there. A list of plain values is emptied by this, not unspecified. Observers
// aren't notified here.
void ConstraintEngineMkIIHost::RemoveFeature(FeatureIdWithContext const& path) {
    if (IsSpecified(path)) SetIsSpecified(path, false, 0, false);
    capabilities_.RemoveFeatureCapability(path);
}
void ConstraintEngineMkIIHost::AddRequiredFeatureToParent(FeatureIdWithContext const& path) {
    capabilities_.AddRequiredFeatureToParent(path);
}
// The pointer owns the deferring object, so the caller has to hold on to it. Its type is hidden
// behind void, yet the last copy to go still runs the right destructor.
std::shared_ptr<void> ConstraintEngineMkIIHost::DeferCurrentSettingsNotifications() {
    return std::make_shared<DeferSettingsNotifications>(GetSettings());
}

}  // namespace drv
