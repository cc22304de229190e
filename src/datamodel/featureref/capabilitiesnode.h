// What one setting may be, and how the user interface shows it. A node is a snapshot that belongs to whoever
// asked for it: later changes of settings, capabilities or constraints don't reach it. The handle on a
// setting makes the node of the right class.
//
// Where the printer says nothing of a setting, a node tells the widest choice that it can.
#pragma once

#include <vector>

#include "constraintengine/engine/interpretedstate.h"
#include "datamodel/attributes/featureidsets.h"
#include "datamodel/attributes/ranges.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"

namespace drv {

class FeaturePolicies;
class ICapabilitiesIntegrator;
class IStateInfoManager;

class CapabilitiesNode {
public:
    enum CapabilityEnum : std::int32_t {
        kListOfFeatures = 1,
        kOption,
        kRange,
        kRangeOfDimension,
        kBoolean,
        kResolution,
        kString,
    };

    virtual ~CapabilitiesNode() = default;
    virtual CapabilityEnum GetCapabilityType() const = 0;
    void Dump() const {}

    bool IsRequired() const noexcept { return isRequired_; }  // it must have a value
    bool IsReadOnly() const noexcept { return isReadOnly_; }
    bool IsUnknownFeature() const noexcept { return isUnknownFeature_; }
    bool IsStateOnlyFeature() const noexcept { return isStateOnlyFeature_; }
    InterpretedState const& GetInterpretedState() const noexcept { return state_; }
    // Of the choice to have no value.
    InterpretedState const& GetUnspecifiedInterpretedState() const noexcept { return unspecifiedState_; }

protected:
    // Without constraints there are no states to ask for, and nothing is disabled.
    CapabilitiesNode(FeatureIdWithContext const& setting, FeaturePolicies const& policies,
                     IStateInfoManager const* states);
    CapabilitiesNode(CapabilitiesNode const&) = default;
    CapabilitiesNode& operator=(CapabilitiesNode const&) = default;

    // Without the companions of parent settings: capabilities are stated for the parents themselves.
    FeatureIdWithContext const& GetFeatureIdWithContextRef() const noexcept { return setting_; }

private:
    FeatureIdWithContext setting_;
    bool isRequired_;
    bool isReadOnly_;
    bool isUnknownFeature_;
    bool isStateOnlyFeature_;
    InterpretedState state_;
    InterpretedState unspecifiedState_;
};

// Everywhere below, an index that doesn't exist throws ExceptionIndexOutOfBounds.

class OptionWithState {
public:
    OptionWithState(ValueId const& value, InterpretedState const& state) : value_(value), state_(state) {}
    ValueId const& GetValueId() const noexcept { return value_; }
    InterpretedState const& GetInterpretedState() const noexcept { return state_; }
    CKString GetOptionDisplayString() const { return value_.GetDisplayString(); }
    void Dump() const {}

private:
    ValueId value_;
    InterpretedState state_;
};

// The choices of a list of options, such as finishings, are never switched off: rules change settings once
// one is chosen.
class OptionCapability final : public CapabilitiesNode {
public:
    OptionCapability(FeatureIdWithContext const& setting, FeaturePolicies const& policies,
                     ICapabilitiesIntegrator const& capabilities, IStateInfoManager const* states);
    CapabilityEnum GetCapabilityType() const override { return kOption; }

    bool SupportsUserDefinedValues() const noexcept { return supportsUserDefinedValues_; }
    std::size_t GetNumberOfValues() const noexcept { return values_.size(); }
    OptionWithState const& GetOptionWithState(std::size_t index) const;
    bool ValueIsSupported(ValueId const& value) const;
    // Why values are disabled, for all of them together.
    CKString const& GetCombinedOptionInfoButtonMsg() const noexcept { return infoBtnMsg_; }
    CKString const& GetCombinedOptionCbrButtonMsg() const noexcept { return cbrBtnMsg_; }

private:
    bool supportsUserDefinedValues_;
    std::vector<OptionWithState> values_;
    CKString infoBtnMsg_;
    CKString cbrBtnMsg_;
};

// What a setting with whole numbers may be: one range at least, the widest one if the printer says nothing.
std::vector<RangeOfInteger> GetSupportedRanges(ICapabilitiesIntegrator const& capabilities,
                                               FeatureIdWithContext const& setting);
RangeOfInteger GetSpan(std::vector<RangeOfInteger> const& ranges);  // from the lowest to the highest

class RangeCapability final : public CapabilitiesNode {
public:
    RangeCapability(FeatureIdWithContext const& setting, FeaturePolicies const& policies,
                    ICapabilitiesIntegrator const& capabilities, IStateInfoManager const* states);
    CapabilityEnum GetCapabilityType() const override { return kRange; }

    std::size_t GetNumberOfValues() const noexcept { return ranges_.size(); }  // at least 1
    RangeOfInteger GetRangeValueByIndex(std::size_t index) const;
    void GetRangeValues(std::int32_t& lower, std::int32_t& upper) const;  // of the first range
    RangeOfInteger GetLargestAndSmallestRangeValues() const { return GetSpan(ranges_); }
    // The same for settings that hold lengths in micrometres.
    void GetDimensionRangeValues(Dimension& lower, Dimension& upper) const;
    void GetDimensionRangeValuesByIndex(Dimension& lower, Dimension& upper, std::size_t index) const;

private:
    std::vector<RangeOfInteger> ranges_;
};

class RangeOfDimensionCapability final : public CapabilitiesNode {
public:
    RangeOfDimensionCapability(FeatureIdWithContext const& setting, FeaturePolicies const& policies,
                               ICapabilitiesIntegrator const& capabilities, IStateInfoManager const* states);
    CapabilityEnum GetCapabilityType() const override { return kRangeOfDimension; }

    void GetRangeValues(Dimension& lower, Dimension& upper) const;

private:
    RangeOfDimension range_;
};

class BooleanCapability final : public CapabilitiesNode {
public:
    BooleanCapability(FeatureIdWithContext const& setting, FeaturePolicies const& policies,
                      ICapabilitiesIntegrator const&, IStateInfoManager const* states)
        : CapabilitiesNode(setting, policies, states) {}
    CapabilityEnum GetCapabilityType() const override { return kBoolean; }
};

class ResolutionCapability final : public CapabilitiesNode {
public:
    ResolutionCapability(FeatureIdWithContext const& setting, FeaturePolicies const& policies,
                         ICapabilitiesIntegrator const& capabilities, IStateInfoManager const* states);
    CapabilityEnum GetCapabilityType() const override { return kResolution; }

    std::size_t GetNumberOfValues() const noexcept { return resolutions_.size(); }
    Resolution GetResolutionByIndex(std::size_t index) const;
    void GetResolutions(std::vector<Resolution>& resolutions) const { resolutions = resolutions_; }

private:
    std::vector<Resolution> resolutions_;
};

class StringCapability final : public CapabilitiesNode {
public:
    StringCapability(FeatureIdWithContext const& setting, FeaturePolicies const& policies,
                     ICapabilitiesIntegrator const& capabilities, IStateInfoManager const* states);
    CapabilityEnum GetCapabilityType() const override { return kString; }

    CKString const& GetSupportedCharacters() const noexcept { return characters_; }  // empty: any
    std::int32_t GetMinCharacters() const noexcept { return length_.GetLowerBound(); }
    std::int32_t GetMaxCharacters() const noexcept { return length_.GetUpperBound(); }

private:
    CKString characters_;
    RangeOfInteger length_;
};

class ListOfFeaturesCapability final : public CapabilitiesNode {
public:
    ListOfFeaturesCapability(FeatureIdWithContext const& collection, FeaturePolicies const& policies,
                             ICapabilitiesIntegrator const& capabilities, IStateInfoManager const* states);
    CapabilityEnum GetCapabilityType() const override { return kListOfFeatures; }

    bool IsSupported(FeatureId const& member) const { return members_.IsFeatureIdInAnySet(member); }
    std::size_t GetNumberOfFeatures() const noexcept { return members_.GetTotalSize(); }
    FeatureId const& GetFeatureId(std::size_t index) const;
    // What job tickets have of the collection.
    bool IsLoadedFromKpif(FeatureId const& member) const { return loaded_.IsFeatureIdInSet(member); }
    bool IsSavedInKpif(FeatureId const& member) const { return saved_.IsFeatureIdInSet(member); }
    bool IsPrintedInKpif(FeatureId const& member) const { return printed_.IsFeatureIdInSet(member); }

private:
    SharedFeatureIdIndexedSets members_;
    SharedFeatureIdSet loaded_;
    SharedFeatureIdSet saved_;
    SharedFeatureIdSet printed_;
};

}  // namespace drv
