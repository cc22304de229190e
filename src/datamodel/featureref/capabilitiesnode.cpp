#include "datamodel/featureref/capabilitiesnode.h"

#include <algorithm>
#include <limits>

#include "base/exception.h"
#include "constraintengine/engine/stateinfomanager.h"
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/settings/featurepolicies.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kPrintedInKpif = FeatureNamed("kdrv-print-kpif");

InterpretedState MakeFreeState() { return {false, {}, {}}; }

template <class Item>
Item const& GetItem(std::vector<Item> const& items, std::size_t index, char const* function) {
    if (index >= items.size())
        Throw<ExceptionIndexOutOfBounds>(function,
                                         KelvoUtilities::SafeFormatString("%d of %d", index, items.size()));
    return items[index];
}

}  // namespace

CapabilitiesNode::CapabilitiesNode(FeatureIdWithContext const& setting, FeaturePolicies const& policies,
                                   IStateInfoManager const* states)
    : setting_(*setting.GetFeatureWithoutVraxContextSettings()),
      isRequired_(policies.IsRequired(setting_)),
      isReadOnly_(policies.IsReadOnly(setting_)),
      isUnknownFeature_(policies.IsUnknownFeature(setting_)),
      isStateOnlyFeature_(policies.IsStateOnlyFeature(setting_)),
      state_(states ? states->GetInterpretedState(setting_) : MakeFreeState()),
      unspecifiedState_(states ? states->GetUnspecifiedInterpretedState(setting_) : MakeFreeState()) {}

OptionCapability::OptionCapability(FeatureIdWithContext const& setting, FeaturePolicies const& policies,
                                   ICapabilitiesIntegrator const& capabilities,
                                   IStateInfoManager const* states)
    : CapabilitiesNode(setting, policies, states),
      supportsUserDefinedValues_(capabilities.IsSupportingUserDefinedValues(GetFeatureIdWithContextRef())) {
    std::vector<ValueId> values;
    capabilities.GetSupportedValueIds(GetFeatureIdWithContextRef(), values);
    std::vector<InterpretedState> valueStates;
    // Lists of options have no states of single values.
    if (states && GetFeatureIdWithContextRef().GetSetting().GetUniqueSyntax() == AVTE_OPTION)
        states->GetOptionInterpretedStates(GetFeatureIdWithContextRef(), values, valueStates, true,
                                           infoBtnMsg_, cbrBtnMsg_);
    else
        valueStates.assign(values.size(), MakeFreeState());
    for (std::size_t i = 0; i < std::min(values.size(), valueStates.size()); ++i)
        values_.emplace_back(values[i], valueStates[i]);
}

OptionWithState const& OptionCapability::GetOptionWithState(std::size_t index) const {
    return GetItem(values_, index, "OptionCapability::GetOptionWithState");
}

bool OptionCapability::ValueIsSupported(ValueId const& value) const {
    return std::any_of(values_.begin(), values_.end(),
                       [&](OptionWithState const& option) { return option.GetValueId() == value; });
}

std::vector<RangeOfInteger> GetSupportedRanges(ICapabilitiesIntegrator const& capabilities,
                                               FeatureIdWithContext const& setting) {
    std::vector<RangeOfInteger> ranges;
    capabilities.GetListOfRanges(setting, ranges);
    if (ranges.empty()) {
        RangeOfInteger range(std::numeric_limits<std::int32_t>::min(),
                             std::numeric_limits<std::int32_t>::max());
        capabilities.GetIntegerRange(setting, range);
        ranges.push_back(range);
    }
    return ranges;
}

RangeOfInteger GetSpan(std::vector<RangeOfInteger> const& ranges) {
    RangeOfInteger span = ranges.front();
    for (RangeOfInteger const& range : ranges)
        span = {std::min(span.GetLowerBound(), range.GetLowerBound()),
                std::max(span.GetUpperBound(), range.GetUpperBound())};
    return span;
}

RangeCapability::RangeCapability(FeatureIdWithContext const& setting, FeaturePolicies const& policies,
                                 ICapabilitiesIntegrator const& capabilities, IStateInfoManager const* states)
    : CapabilitiesNode(setting, policies, states),
      ranges_(GetSupportedRanges(capabilities, GetFeatureIdWithContextRef())) {}

RangeOfInteger RangeCapability::GetRangeValueByIndex(std::size_t index) const {
    return GetItem(ranges_, index, "RangeCapability::GetRangeValueByIndex");
}

void RangeCapability::GetRangeValues(std::int32_t& lower, std::int32_t& upper) const {
    lower = ranges_.front().GetLowerBound();
    upper = ranges_.front().GetUpperBound();
}

void RangeCapability::GetDimensionRangeValues(Dimension& lower, Dimension& upper) const {
    GetDimensionRangeValuesByIndex(lower, upper, 0);
}

void RangeCapability::GetDimensionRangeValuesByIndex(Dimension& lower, Dimension& upper,
                                                     std::size_t index) const {
    RangeOfInteger const& range = GetItem(ranges_, index, "RangeCapability::GetDimensionRangeValuesByIndex");
    lower = Dimension(range.GetLowerBound(), kMicrometre);
    upper = Dimension(range.GetUpperBound(), kMicrometre);
}

RangeOfDimensionCapability::RangeOfDimensionCapability(FeatureIdWithContext const& setting,
                                                       FeaturePolicies const& policies,
                                                       ICapabilitiesIntegrator const& capabilities,
                                                       IStateInfoManager const* states)
    : CapabilitiesNode(setting, policies, states) {
    capabilities.GetDimensionRange(GetFeatureIdWithContextRef(), range_);
}

void RangeOfDimensionCapability::GetRangeValues(Dimension& lower, Dimension& upper) const {
    lower = range_.GetLowerBound();
    upper = range_.GetUpperBound();
}

ResolutionCapability::ResolutionCapability(FeatureIdWithContext const& setting,
                                           FeaturePolicies const& policies,
                                           ICapabilitiesIntegrator const& capabilities,
                                           IStateInfoManager const* states)
    : CapabilitiesNode(setting, policies, states) {
    capabilities.GetResolutions(GetFeatureIdWithContextRef(), resolutions_);
}

Resolution ResolutionCapability::GetResolutionByIndex(std::size_t index) const {
    return GetItem(resolutions_, index, "ResolutionCapability::GetResolutionByIndex");
}

StringCapability::StringCapability(FeatureIdWithContext const& setting, FeaturePolicies const& policies,
                                   ICapabilitiesIntegrator const& capabilities,
                                   IStateInfoManager const* states)
    : CapabilitiesNode(setting, policies, states), length_(0, 1024) {
    capabilities.GetSupportedCharacters(GetFeatureIdWithContextRef(), characters_);
    capabilities.GetIntegerRange(GetFeatureIdWithContextRef(), length_);
}

ListOfFeaturesCapability::ListOfFeaturesCapability(FeatureIdWithContext const& collection,
                                                   FeaturePolicies const& policies,
                                                   ICapabilitiesIntegrator const& capabilities,
                                                   IStateInfoManager const* states)
    : CapabilitiesNode(collection, policies, states),
      members_(SharedFeatureIdIndexedSets::CreateDeepCopy(
          capabilities.GetSupportedFeatureSets(GetFeatureIdWithContextRef(), true))) {
    if (!capabilities.IsSupported(FeatureIdWithContext(kPrintedInKpif))) return;
    FeatureIdWithContext parent = GetFeatureIdWithContextRef();
    if (!parent.GetFeatureId().IsContextParentFeature()) parent = *parent.GetContext();
    for (std::size_t i = 0; i < members_.GetNumSharedFeatureIdSets(); ++i)
        for (auto const& member : members_.GetSharedFeatureIdSetRef(i).GetFeatures()) {
            FeatureIdWithContext const path(parent, *member);
            if (policies.IsImportKpifCapable(path)) loaded_.GetFeatures().insert(member);
            if (policies.IsExportKpifCapable(path)) saved_.GetFeatures().insert(member);
            if (policies.IsPrintedInKpif(path)) printed_.GetFeatures().insert(member);
        }
}

FeatureId const& ListOfFeaturesCapability::GetFeatureId(std::size_t index) const {
    for (std::size_t i = 0; i < members_.GetNumSharedFeatureIdSets(); ++i) {
        FeatureIdSet const& features = members_.GetSharedFeatureIdSetRef(i).GetFeatures();
        if (index < features.size()) return **std::next(features.begin(), static_cast<std::ptrdiff_t>(index));
        index -= features.size();
    }
    Throw<ExceptionIndexOutOfBounds>("ListOfFeaturesCapability::GetFeatureId");
}

}  // namespace drv
