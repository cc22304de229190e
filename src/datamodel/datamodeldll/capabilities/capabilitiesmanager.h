// Keeps the capabilities of a data model, and answers from them what policies depend on the printer. Others
// use it as ICapabilitiesIntegrator, FeaturePolicies or ISupportedFeatures; only the parts of the data model
// see this class. The data model owns it and uses it on its thread.
//
// Capabilities stand in a settings tree of their own, under the path of the setting that they tell of:
//
//   [media-col, range of media-weight]               what a setting may be
//   [inserts, item 0, supported members of media-col]
//   [inserts, item 0, media-col, required members]   also for those that take values of the user's own
//
// capabilitiesmanager.cpp answers about policies, statingcapabilities.cpp changes the tree,
// findingcapabilities.cpp reads it, linkedcapabilities.cpp keeps settings equal, supportedfeatures.cpp knows
// which settings there are and tells when that changes.
#pragma once

#include <unordered_set>

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/capabilities/placeanswers.h"
#include "datamodel/datamodeldll/settings/featurepolicies.h"
#include "datamodel/datamodeldll/settings/supportedfeaturenotificationmanager.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

class ApplicationFeatureServicesBase;
class AttributeBytesListTranslator;
class StatusFeatureManager;

// What the manager asks of the data model around it, which outlives it. The services may come into being when
// they are first asked for.
class ICapabilitiesServices {
public:
    virtual StatusFeatureManager& GetStatusFeatureManager() = 0;
    // Replaces what is in the vector.
    virtual void GetAllSupportedContextsForFeature(FeatureId const& feature,
                                                   std::vector<FeatureIdWithContext>& contexts) = 0;

protected:
    ~ICapabilitiesServices() = default;
};

class CapabilitiesManager final : public ICapabilitiesIntegrator,
                                  public FeaturePolicies,
                                  public ISupportedFeatures,
                                  public IListOfFeaturesNotifier,
                                  public IObserver {
public:
    // All settings of a read-only model are read-only. `events` and `host` may be null.
    CapabilitiesManager(ICapabilitiesServices& services, DataModelModeEnum mode, bool isReadOnlyModel,
                        FeatureChangeObserverManager& changes, EventObserverManager* events,
                        ApplicationFeatureServicesBase* host);

    // For those who read, store and load capabilities as a whole. Single ones are changed through this
    // manager.
    Settings& GetCapabilitiesSettings() const noexcept { return settings_; }
    std::unique_ptr<AttributeBytesListTranslator> CreateAttributeBytesListTranslator(
        std::unique_ptr<AttributeFilter> filter);
    // The data sources have stated theirs. From now on a capability that is found in a less specific place is
    // copied to the place that was asked for, so that later changes concern that place alone.
    void MarkCapabilitiesPopulated() noexcept;
    bool IsStatusFeatureSettingsInstance(SettingsInstanceId const& settings,
                                         DefaultSettingsEnum defaults) const;

    ListOfFeaturesSettingsReference GetListOfFeaturesSupportedCapability(
        FeatureIdWithContext const& collection, bool addsStatusFeatures) const;
    std::vector<FeatureId> GetRequiredFeatures(FeatureIdWithContext const& collection) const;
    void AddRequiredFeatureToParent(SettingIdWithContext const& setting);

    // ICapabilitiesIntegrator
    using ICapabilitiesIntegrator::Dump;
    bool IsSupported(FeatureIdWithContext const& setting) const override;
    bool IsSupported(FeatureIdWithContext const& collection, FeatureId const& member) const override;
    bool IsRequired(SettingIdWithContext const& setting) const override;  // also a policy
    bool IsSupportingUserDefinedValues(FeatureIdWithContext const& setting) const override;
    bool IsSupportingUserDefinedValues(FeatureIdWithContext const& collection,
                                       FeatureId const& member) const override;
    SharedFeatureIdIndexedSets GetSupportedFeatureSets(FeatureIdWithContext const& collection,
                                                       bool addsStatusFeatures) const override;
    ListOfFeaturesSettingsReference GetListOfFeaturesRequired(
        FeatureIdWithContext const& collection) const override;
    ListOfFeaturesSettingsReference GetListOfFeaturesSupportingUserDefinedValues(
        FeatureIdWithContext const& collection) const override;
    void GetUnknownSupportedFeatures(std::vector<FeatureId>& features) const override;
    void GetAllSupportedContextsForFeature(FeatureId const& feature,
                                           std::vector<FeatureIdWithContext>& contexts) const override;

    bool GetIntegerRange(FeatureIdWithContext const& setting, RangeOfInteger& range) const override;
    bool GetDimensionRange(FeatureIdWithContext const& setting, RangeOfDimension& range) const override;
    bool GetListOfRanges(FeatureIdWithContext const& setting,
                         std::vector<RangeOfInteger>& ranges) const override;
    bool GetResolutions(FeatureIdWithContext const& setting,
                        std::vector<Resolution>& resolutions) const override;
    bool GetSupportedValues(FeatureIdWithContext const& setting,
                            ListOfValuesSettingsReference& values) const override;
    bool GetSupportedValueIds(FeatureIdWithContext const& setting,
                              std::vector<ValueId>& values) const override;
    void GetPageSizes(FeatureIdWithContext const& setting,
                      std::vector<PageSizeDictionaryEntry const*>& sizes) const override;
    bool GetSupportedCharacters(FeatureIdWithContext const& setting, CKString& characters) const override;
    bool GetIsSupportedCapabilityValue_ThisIsNotATestForIsSupported(FeatureIdWithContext const& setting,
                                                                    bool& isSupported) const override;

    void AddSupportedFeature(FeatureIdWithContext const& collection, FeatureId const& member,
                             AddedItemsEnum how) override;
    bool AddListOfFeaturesSupportedCapability(FeatureIdWithContext const& collection,
                                              std::vector<FeatureId> const& members,
                                              AddedItemsEnum how) override;
    void AddRequiredFeature(FeatureIdWithContext const& collection, FeatureId const& member,
                            AddedItemsEnum how) override;
    void AddListOfFeaturesRequiredCapability(FeatureIdWithContext const& collection,
                                             std::vector<FeatureId> const& members,
                                             AddedItemsEnum how) override;
    void AddUserDefinableFeature(FeatureIdWithContext const& collection, FeatureId const& member,
                                 AddedItemsEnum how) override;
    void AddListOfFeaturesSupportingUserDefinedValuesCapability(FeatureIdWithContext const& collection,
                                                                std::vector<FeatureId> const& members,
                                                                AddedItemsEnum how) override;
    void RemoveFeatureCapability(FeatureIdWithContext const& setting) override;

    void AddIntegerRangeCapability(FeatureIdWithContext const& setting, RangeOfInteger const& range) override;
    void AddDimensionRangeCapability(FeatureIdWithContext const& setting,
                                     RangeOfDimension const& range) override;
    void AddListOfRangesCapability(FeatureIdWithContext const& setting,
                                   std::vector<RangeOfInteger> const& ranges, AddedItemsEnum how) override;
    void AddResolutionsCapability(FeatureIdWithContext const& setting,
                                  std::vector<Resolution> const& resolutions, AddedItemsEnum how) override;
    void AddOptionsCapability(FeatureIdWithContext const& setting, std::vector<ValueId> const& values,
                              AddedItemsEnum how) override;
    void AddSupportedCharactersCapability(FeatureIdWithContext const& setting,
                                          CKString const& characters) override;
    void AddIsSupportedCapability(FeatureIdWithContext const& setting, bool isSupported) override;
    void RemoveListOfRangesCapability(FeatureIdWithContext const& setting,
                                      std::vector<RangeOfInteger> const& ranges) override;
    void RemoveResolutionsCapability(FeatureIdWithContext const& setting,
                                     std::vector<Resolution> const& resolutions) override;
    void RemoveOptionsCapability(FeatureIdWithContext const& setting,
                                 std::vector<ValueId> const& values) override;

    void LinkCapabilities(FeatureIdWithContext const& target, FeatureIdWithContext const& source) override;
    void UnlinkCapabilities(FeatureIdWithContext const& target) override;
    bool GetCapabilitiesLinkSource(FeatureIdWithContext const& target,
                                   FeatureIdWithContext& source) const override;
    void CopyListOfAttributesCapabilities(FeatureIdWithContext const& target,
                                          FeatureIdWithContext const& source,
                                          std::vector<FeatureId> const& excluded = {}) override;
    void CopyOptionCapabilities(FeatureIdWithContext const& target,
                                FeatureIdWithContext const& source) override;
    void CopyRangeOfIntegerCapabilities(FeatureIdWithContext const& target,
                                        FeatureIdWithContext const& source) override;
    void CopyRangeOfDimensionCapabilities(FeatureIdWithContext const& target,
                                          FeatureIdWithContext const& source) override;
    void CopySupportedCharactersCapabilities(FeatureIdWithContext const& target,
                                             FeatureIdWithContext const& source) override;
    void CopyIsSupportedCapabilities(FeatureIdWithContext const& target,
                                     FeatureIdWithContext const& source) override;

    FeatureId DefineFeature(CKString const& name, AttributeValueEnum syntax, VraxSyntax const& schemaSyntax,
                            DataModelModeEnum mode, bool isAddedToRoot) override;
    void DefineStateOnlyFeatures(StateOnlyFeatures const& features, DataModelModeEnum mode,
                                 bool areAddedToRoot) override;
    FeatureId DefineStateOnlyFeature(CKString const& name, tagFeatureEnum number, DataModelModeEnum mode,
                                     bool isAddedToRoot) override;
    FeatureId DefineFeatureWithPolicies(NewFeature const& feature) override;
    ValueId DefineValue(FeatureId const& feature, CKString const& name, tagValueEnum number,
                        CKString const* displayString) override;
    ValueId GetValueIdForStringValue(FeatureId const& feature, CKString const& name,
                                     CKString const& displayString) override;
    ValueId GetValueIdForStringValue(FeatureId const& feature, CKString const& name) override;
    void ChangeAssociatedDisplayString(ValueId const& value, CKString const& displayString) override;
    void ReportNewMeaningOfValues(FeatureId const& option) override;

    // FeaturePolicies
    bool IsReadOnly(SettingIdWithContext const& setting) const override;
    bool IsPrintedInKpif(SettingIdWithContext const& setting) const override;

    // ISupportedFeatures
    bool IsFeatureSupported(SettingIdWithContext const& setting) const override;
    SharedFeatureIdIndexedSets GetSupportedFeatureSets(SettingIdWithContext const& collection) const override;
    void SetSupportedFeatureNotificationManager(SupportedFeatureNotificationManager* manager) override;

    // IListOfFeaturesNotifier
    void CollectListOfFeaturesChanges(SettingIdWithContext const& capability, FeatureIdSet const& added,
                                      FeatureIdSet const& removed, Changes& changes, bool isQuiet) override;
    void ReportListOfFeaturesChanges(SettingIdWithContext const& capability, FeatureIdSet const& added,
                                     FeatureIdSet const& removed, bool isQuiet) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    using Capability = CapabilityIdWithContext;
    static constexpr tagFeatureEnum kPrintedInKpif =
        FeatureNamed("kdrv-print-kpif");  // supports what job tickets print

    // Policies are asked about capabilities, too: then the setting that they tell of counts.
    static FeatureIdWithContext GetFeaturePath(SettingIdWithContext const& setting);

    // What a capability was found to be, and in which less specific place, if it isn't stated where it was
    // looked for.
    struct Found {
        ReadStatus status = kReadNotFound;
        std::optional<Capability> place;
    };
    template <class Read, class Accept>
    Found Find(Capability const& capability, Read const& read, Accept const& isAccepted) const;
    template <class Read>
    bool Get(FeatureIdWithContext const& setting, CapabilityTypeEnum type, Read const& read) const;
    bool IsStatedAnywhere(CapabilityId const& capability) const;
    std::unique_ptr<AttributeValue> Clone(Capability const& capability) const;  // or null
    // The lists of features: the supported, required and user-definable members of a collection.
    static Capability GetIdOfList(FeatureIdWithContext const& collection, CapabilityTypeEnum type);
    ListOfFeaturesSettingsReference GetMembers(FeatureIdWithContext const& collection,
                                               CapabilityTypeEnum type) const;
    ListOfFeaturesSettingsReference GetListOfFeatures(FeatureIdWithContext const& collection,
                                                      CapabilityTypeEnum type, bool isCopied) const;
    bool HasOneChoice(FeatureIdWithContext const& setting) const;

    template <class Write>
    void State(FeatureIdWithContext const& setting, CapabilityTypeEnum type, AddedItemsEnum how,
               Write const& write);
    bool StateMembers(FeatureIdWithContext const& collection, CapabilityTypeEnum type,
                      std::vector<FeatureId> const& members, AddedItemsEnum how);
    void ExpectNewPlace(Capability const& capability);
    // False when the target holds the same list already.
    bool Copy(FeatureIdWithContext const& target, FeatureIdWithContext const& source,
              CapabilityTypeEnum type);
    void CopyMembers(FeatureIdWithContext const& target, FeatureIdWithContext const& source,
                     std::vector<FeatureId> const& excluded);
    std::vector<FeatureId> FindOrCreateStateOnlyFeatures(StateOnlyFeatures const& features,
                                                         DataModelModeEnum mode, bool areAddedToRoot);

    FeatureIdWithContext GetLinkEnd(FeatureIdWithContext const& setting) const;
    std::vector<FeatureIdWithContext> GetMatchingSettings(FeatureIdWithContext const& pattern) const;
    void CopyLinkedCapabilities(FeatureIdWithContext const& target, FeatureIdWithContext const& source);

    void AddListOfFeaturesChanges(SettingIdWithContext const& capability, FeatureIdSet const& added,
                                  FeatureIdSet const& removed, Changes& changes, bool isQuiet);

    ICapabilitiesServices& services_;
    FeatureChangeObserverManager& changes_;
    ApplicationFeatureServicesBase* const host_;
    bool const isReadOnlyModel_;
    bool isPopulated_ = false;
    SupportedFeatureNotificationManager* supportedFeatures_ = nullptr;
    std::map<FeatureIdWithContext, FeatureIdWithContext> linkSources_;  // by target; items on the way are 0
    mutable Settings settings_;     // reading may copy, which changes no answer
    mutable PlaceAnswers answers_;  // whether settings are supported, and which capabilities aren't stated
    // The capabilities that are stated in any place, by their checksums. Empty until somebody asks.
    mutable std::unordered_set<std::uint32_t> stated_;
};

}  // namespace drv
