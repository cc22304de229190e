// What the printer and the driver can do: which settings there are and where, which of them must have a
// value, which values they may have. Data sources, handlers and the readers of files state it here; handles
// on settings, the constraint engine and validation ask. The data model owns the one object behind it, its
// CapabilitiesManager. All calls come on the model's thread.
//
// A setting that has no capability of its own has that of the same setting in a less specific place: a media
// type on an insert may be whatever one of the job may be. Asking never changes an answer.
//
// Status features have no capabilities of their own: their current values answer for them, and nothing can be
// stated. Neither can what the vocabulary doesn't know of a feature, such as a range for an option. Every
// operation that changes something ends by telling the observers, so whoever states much opens a MassSet.
#pragma once

#include <vector>

#include "datamodel/attributes/newfeature.h"
#include "datamodel/attributes/ranges.h"
#include "datamodel/datamodeldll/settings/listsettingsreferences.h"

namespace drv {

class PageSizeDictionaryEntry;

// What happens to the items that a capability has when others are added.
enum AddedItemsEnum : std::uint8_t {
    kReplaceItems,
    kMergeItems,  // they stay; items that are there already aren't added again
};

class ICapabilitiesIntegrator {
public:
    virtual ~ICapabilitiesIntegrator() = default;

    // Which settings there are. A member of a collection needs the collection, too.
    virtual bool IsSupported(FeatureIdWithContext const& setting) const = 0;
    virtual bool IsSupported(FeatureIdWithContext const& collection, FeatureId const& member) const = 0;
    virtual bool IsRequired(SettingIdWithContext const& setting) const = 0;
    virtual bool IsSupportingUserDefinedValues(FeatureIdWithContext const& setting) const = 0;
    virtual bool IsSupportingUserDefinedValues(FeatureIdWithContext const& collection,
                                               FeatureId const& member) const = 0;

    // The members of a collection. The sets belong to the capabilities: whoever states capabilities while
    // going through them takes a deep copy first.
    virtual SharedFeatureIdIndexedSets GetSupportedFeatureSets(FeatureIdWithContext const& collection,
                                                               bool addsStatusFeatures) const = 0;
    virtual ListOfFeaturesSettingsReference GetListOfFeaturesRequired(
        FeatureIdWithContext const& collection) const = 0;
    virtual ListOfFeaturesSettingsReference GetListOfFeaturesSupportingUserDefinedValues(
        FeatureIdWithContext const& collection) const = 0;
    virtual void GetUnknownSupportedFeatures(std::vector<FeatureId>& features) const = 0;
    // The collections in which the printer has the feature; items of lists on the way are 0.
    virtual void GetAllSupportedContextsForFeature(FeatureId const& feature,
                                                   std::vector<FeatureIdWithContext>& contexts) const = 0;

    // What a setting may be. These answer whether that is stated. If it isn't, vectors and lists become empty
    // and everything else stays as it is.
    virtual bool GetIntegerRange(FeatureIdWithContext const& setting, RangeOfInteger& range) const = 0;
    virtual bool GetDimensionRange(FeatureIdWithContext const& setting, RangeOfDimension& range) const = 0;
    virtual bool GetListOfRanges(FeatureIdWithContext const& setting,
                                 std::vector<RangeOfInteger>& ranges) const = 0;
    virtual bool GetResolutions(FeatureIdWithContext const& setting,
                                std::vector<Resolution>& resolutions) const = 0;
    virtual bool GetSupportedValues(FeatureIdWithContext const& setting,
                                    ListOfValuesSettingsReference& values) const = 0;  // without copying them
    virtual bool GetSupportedValueIds(FeatureIdWithContext const& setting,
                                      std::vector<ValueId>& values) const = 0;
    // Of the supported values, as the host knows them; none without a host.
    virtual void GetPageSizes(FeatureIdWithContext const& setting,
                              std::vector<PageSizeDictionaryEntry const*>& sizes) const = 0;
    virtual bool GetSupportedCharacters(FeatureIdWithContext const& setting, CKString& characters) const = 0;
    // What a yes/no setting may be.
    virtual bool GetIsSupportedCapabilityValue_ThisIsNotATestForIsSupported(
        FeatureIdWithContext const& setting, bool& isSupported) const = 0;

    // Stating which members a collection has, which of them must have a value, and which take values that the
    // user makes up. The one with an answer says whether something has changed.
    virtual void AddSupportedFeature(FeatureIdWithContext const& collection, FeatureId const& member,
                                     AddedItemsEnum how) = 0;
    virtual bool AddListOfFeaturesSupportedCapability(FeatureIdWithContext const& collection,
                                                      std::vector<FeatureId> const& members,
                                                      AddedItemsEnum how) = 0;
    virtual void AddRequiredFeature(FeatureIdWithContext const& collection, FeatureId const& member,
                                    AddedItemsEnum how) = 0;
    virtual void AddListOfFeaturesRequiredCapability(FeatureIdWithContext const& collection,
                                                     std::vector<FeatureId> const& members,
                                                     AddedItemsEnum how) = 0;
    virtual void AddUserDefinableFeature(FeatureIdWithContext const& collection, FeatureId const& member,
                                         AddedItemsEnum how) = 0;
    virtual void AddListOfFeaturesSupportingUserDefinedValuesCapability(
        FeatureIdWithContext const& collection, std::vector<FeatureId> const& members,
        AddedItemsEnum how) = 0;
    virtual void RemoveFeatureCapability(FeatureIdWithContext const& setting) = 0;  // here, and only here

    // Stating what a setting may be. When it is linked to another one, that one is changed.
    virtual void AddIntegerRangeCapability(FeatureIdWithContext const& setting,
                                           RangeOfInteger const& range) = 0;
    virtual void AddDimensionRangeCapability(FeatureIdWithContext const& setting,
                                             RangeOfDimension const& range) = 0;
    virtual void AddListOfRangesCapability(FeatureIdWithContext const& setting,
                                           std::vector<RangeOfInteger> const& ranges, AddedItemsEnum how) = 0;
    virtual void AddResolutionsCapability(FeatureIdWithContext const& setting,
                                          std::vector<Resolution> const& resolutions, AddedItemsEnum how) = 0;
    virtual void AddOptionsCapability(FeatureIdWithContext const& setting, std::vector<ValueId> const& values,
                                      AddedItemsEnum how) = 0;
    virtual void AddSupportedCharactersCapability(FeatureIdWithContext const& setting,
                                                  CKString const& characters) = 0;
    virtual void AddIsSupportedCapability(FeatureIdWithContext const& setting, bool isSupported) = 0;
    virtual void RemoveListOfRangesCapability(FeatureIdWithContext const& setting,
                                              std::vector<RangeOfInteger> const& ranges) = 0;
    virtual void RemoveResolutionsCapability(FeatureIdWithContext const& setting,
                                             std::vector<Resolution> const& resolutions) = 0;
    virtual void RemoveOptionsCapability(FeatureIdWithContext const& setting,
                                         std::vector<ValueId> const& values) = 0;

    // A linked setting may be what its source may be, from now on. Both may hold wildcards.
    virtual void LinkCapabilities(FeatureIdWithContext const& target, FeatureIdWithContext const& source) = 0;
    virtual void UnlinkCapabilities(FeatureIdWithContext const& target) = 0;
    virtual bool GetCapabilitiesLinkSource(FeatureIdWithContext const& target,
                                           FeatureIdWithContext& source) const = 0;  // whether it has one

    // These copy once, and leave it to the next change to tell observers: of a collection its members with
    // all that is stated of them, of other settings one capability. The target keeps or lacks the `excluded`
    // members as before.
    virtual void CopyListOfAttributesCapabilities(FeatureIdWithContext const& target,
                                                  FeatureIdWithContext const& source,
                                                  std::vector<FeatureId> const& excluded = {}) = 0;
    virtual void CopyOptionCapabilities(FeatureIdWithContext const& target,
                                        FeatureIdWithContext const& source) = 0;
    virtual void CopyRangeOfIntegerCapabilities(FeatureIdWithContext const& target,
                                                FeatureIdWithContext const& source) = 0;
    virtual void CopyRangeOfDimensionCapabilities(FeatureIdWithContext const& target,
                                                  FeatureIdWithContext const& source) = 0;
    virtual void CopySupportedCharactersCapabilities(FeatureIdWithContext const& target,
                                                     FeatureIdWithContext const& source) = 0;
    virtual void CopyIsSupportedCapabilities(FeatureIdWithContext const& target,
                                             FeatureIdWithContext const& source) = 0;

    // Features and values that the vocabulary may lack. Each answers the one that has the name, else the one
    // that has the number, else a new one.
    virtual FeatureId DefineFeature(CKString const& name, AttributeValueEnum syntax,
                                    VraxSyntax const& schemaSyntax, DataModelModeEnum mode,
                                    bool isAddedToRoot) = 0;
    // They have a state, which constraints can refer to, but no value.
    using StateOnlyFeatures = std::vector<std::pair<CKString, tagFeatureEnum>>;
    virtual void DefineStateOnlyFeatures(StateOnlyFeatures const& features, DataModelModeEnum mode,
                                         bool areAddedToRoot) = 0;
    virtual FeatureId DefineStateOnlyFeature(CKString const& name, tagFeatureEnum number,
                                             DataModelModeEnum mode, bool isAddedToRoot) = 0;
    // A feature of the driver's own, which has a value. What these have in common is set whatever is given.
    virtual FeatureId DefineFeatureWithPolicies(NewFeature const& feature) = 0;
    virtual ValueId DefineValue(FeatureId const& feature, CKString const& name, tagValueEnum number,
                                CKString const* displayString) = 0;
    virtual ValueId GetValueIdForStringValue(FeatureId const& feature, CKString const& name,
                                             CKString const& displayString) = 0;
    virtual ValueId GetValueIdForStringValue(FeatureId const& feature, CKString const& name) = 0;
    virtual void ChangeAssociatedDisplayString(ValueId const& value, CKString const& displayString) = 0;
    // Values of the option stand for something else now, such as a paper size that the user has edited.
    // Observers hear of it as of other values, wherever the printer has the option.
    virtual void ReportNewMeaningOfValues(FeatureId const& option) = 0;

    void Dump() const {}
};

}  // namespace drv
