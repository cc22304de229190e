// The feature services as the parts of the data model see them: with access to all that the model owns. The
// operations here only combine these parts. The model supplies the accessors at the end, each of which makes
// its part when it is first asked for; nothing else reaches them, so that whoever answers an accessor
// differently changes all operations. The source stands with the model, in datamodeldll/manager.
#pragma once

#include "datamodel/datamodeldll/capabilities/capabilitiesmanager.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/featureref/featurerefcomponents.h"

namespace drv {

// Implements reading, changing, observing, undoing and validating settings on top of a few
// accessors, which a derived model supplies. A call comes in through one of the interfaces,
// fetches the parts it needs from the accessors and combines them. The only state kept here
// concerns mass sets: how many are open, and the transaction that belongs to the outermost one.
// The class stays abstract, since the accessors and some operations of FeatureServices are left to
// the model.
class DefaultSettings;
class FeatureContextTracker;
class RequiredFeatureHandler;
class TransactionManager;
// Can be declared without its enumerators because the underlying type is fixed. That type must
// stay the same as in the definition, or files that see both will not compile.
enum SettingsValidatorModeEnum : std::int32_t;

class DataModelFeatureServices : public FeatureServices,
                                 public IDefaultValuesProvider,
                                 public ICapabilitiesServices {
public:
    // On settings. FeatureServices says what these do.
    ListOfFeaturesRef GetFeatures() override;
    ListOfFeaturesRef GetFeatures(FeatureId const& collection) override;
    // Returns a pointer because the kind of the handle is known only at run time. The typed
    // getters below return theirs by value, as the caller has named the kind.
    std::unique_ptr<FeatureRef> GetFeature(FeatureIdWithContext const& path) override;
    ListOfFeaturesRef GetListOfFeatures(FeatureIdWithContext const& path) override;
    ListOfValuesRef GetListOfValues(FeatureIdWithContext const& path) override;
    BooleanFeatureRef GetBooleanFeature(FeatureIdWithContext const& path) override;
    IntegerFeatureRef GetIntegerFeature(FeatureIdWithContext const& path) override;
    DimensionFeatureRef GetDimensionFeature(FeatureIdWithContext const& path) override;
    OptionFeatureRef GetOptionFeature(FeatureIdWithContext const& path) override;
    RangeFeatureRef GetRangeFeature(FeatureIdWithContext const& path) override;
    RangeOfDimensionFeatureRef GetRangeOfDimensionFeature(FeatureIdWithContext const& path) override;
    ResolutionFeatureRef GetResolutionFeature(FeatureIdWithContext const& path) override;
    BytesFeatureRef GetBytesFeature(FeatureIdWithContext const& path) override;
    DateTimeFeatureRef GetDateTimeFeature(FeatureIdWithContext const& path) override;
    StringFeatureRef GetStringFeature(FeatureIdWithContext const& path) override;
    // On another tree than the current settings, such as one of the defaults.
    ListOfFeaturesRef GetFeaturesFromSettings(Settings& settings);
    // Takes the tree by reference and not const, as handles can change what they refer to. The
    // caller keeps the tree and must let it outlive the handles.
    ListOfFeaturesRef GetFeaturesFromSettings(FeatureId const& collection, Settings& settings);
    FeatureRefComponents GetFeatureRefComponents();

    bool IsFeatureSupported(FeatureIdWithContext const& path) override;
    void GetAllContextsForFeature(FeatureId const& feature,
                                  std::vector<FeatureIdWithContext>& contexts) override;
    // Not part of FeatureServices but of another interface, so callers that hold only
    // FeatureServices cannot reach it.
    void GetAllSupportedContextsForFeature(FeatureId const& feature,
                                           std::vector<FeatureIdWithContext>& contexts) override;
    std::unique_ptr<FeatureIdWithContext> GetAppropriateFeatureForDefaults(
        FeatureIdWithContext const& path) const override;
    std::unique_ptr<AttributeValue> GetFeatureDefaultAttributeValue(
        FeatureIdWithContext const& setting) const override;
    // The last three arguments narrow the choice in the same terms as CreateAttributeFilter: a set
    // of features, and whether contexts and features are to be included or excluded.
    void SetToDefaultValues(SetOfSettingIds const& settings, FeaturesParticipatingInFormatEnum set,
                            IncludeOrExcludeContextsEnum contexts,
                            IncludeOrExcludeFeaturesEnum features) override;

    // A derived class that declares a RegisterObserver of its own hides all three overloads from
    // calls on that class, unless it brings them in with a using declaration.
    void RegisterObserver(IObserver& observer, EventId const& event, unsigned priority) override;
    void RegisterObserver(IObserver& observer, SettingsInstanceId const& settings,
                          SettingIdWithContext const& path, FeatureChangeId const& change,
                          unsigned priority) override;
    void RegisterObserver(IObserver& observer, SettingsInstanceId const& settings,
                          SettingIdWithContext const& path, unsigned priority) override;
    void UnregisterObserver(IObserver& observer, EventId const& event, unsigned priority) override;
    void UnregisterObserver(IObserver& observer, SettingsInstanceId const& settings,
                            SettingIdWithContext const& path, FeatureChangeId const& change,
                            unsigned priority) override;
    // Takes back what the overload without a change registered. A registration that named a change
    // needs the overload above, with the same change.
    void UnregisterObserver(IObserver& observer, SettingsInstanceId const& settings,
                            SettingIdWithContext const& path, unsigned priority) override;
    // Observers have run by the time this returns, so a caller can rely on their effects in its
    // next line. The start does so when it calls NotifyObservers right after the status event.
    void ProcessEvent(EventNotification const& event) override;
    void RegisterUpgradeObserver(IObserver& observer, SettingsInstanceId const& settings,
                                 SettingIdWithContext const& setting, unsigned priority) override;
    void UnregisterUpgradeObserver(IObserver& observer, SettingsInstanceId const& settings,
                                   SettingIdWithContext const& setting, unsigned priority) override;
    void RegisterForUpgradeEvent(IObserver& observer, unsigned priority) override;
    void UnregisterForUpgradeEvent(IObserver& observer, unsigned priority) override;
    // Mass sets may nest, and each one opened needs exactly one EndMassSet or AbandonMassSet. The
    // MassSet guard is the simplest way to keep them paired.
    void BeginMassSet() override;
    void EndMassSet() override;
    // Must not throw, as it may be called while another exception unwinds the stack, where a
    // second one would end the program.
    void AbandonMassSet() noexcept override;
    // Tells the observers of settings what has changed so far, unless a mass set is open.
    void NotifyObservers();

    void RecordTransactions() override;
    bool CanUndo() override;
    TransactionRef GetOpenTransactionRef() override;
    TransactionRef GetOpenGroupTransactionRef() override;
    TransactionRef GetOpenDeviceTransactionRef() override;
    void UndoLastTransaction() override;

    // This and the next one name their tree themselves. Whoever needs another tree or mode calls
    // ExecuteCapabilitiesValidationOnSettings, as the start does for the supplemental defaults.
    void ExecuteCapabilitiesValidationOnCurrentSettings(EnforceRequiredFeaturesEnum enforcement) override;
    void ExecuteCapabilitiesValidationOnDefaults(EnforceRequiredFeaturesEnum enforcement) override;

    // Takes over the filter: the caller's pointer is empty afterwards, so each translator needs a
    // filter of its own.
    std::unique_ptr<AttributeBytesListTranslator> GetAttributeBytesListTranslator(
        std::unique_ptr<AttributeFilter> filter) override;
    std::unique_ptr<AttributeBytesListTranslator> GetAttributeBytesListTranslator(
        FeaturesParticipatingInFormatEnum set, IncludeOrExcludeContextsEnum contexts,
        IncludeOrExcludeFeaturesEnum features) override;
    std::unique_ptr<AttributeBytesListTranslator> GetAttributeBytesListTranslatorForDefaults(
        FeaturesParticipatingInFormatEnum set) override;
    // Lets the caller choose the tree of defaults, such as DEFAULT_SETTINGS_SUPPLEMENTAL, where
    // the method above always means the defaults in use.
    std::unique_ptr<AttributeBytesListTranslator> GetAttributeBytesListTranslatorForDefaultSettings(
        FeaturesParticipatingInFormatEnum set, DefaultSettingsEnum kind);
    std::unique_ptr<KpifTranslator> GetKpifTranslator(std::unique_ptr<AttributeFilter> filter) override;
    std::unique_ptr<KpifTranslator> GetKpifTranslator(FeaturesParticipatingInFormatEnum set) override;
    std::unique_ptr<AttributeFilter> CreateAttributeFilter(FeaturesParticipatingInFormatEnum set,
                                                           IncludeOrExcludeContextsEnum contexts,
                                                           IncludeOrExcludeFeaturesEnum features);
    // Takes the settings of a set over from the current settings.
    void AssignCurrentSettingsToThisSettings(Settings& target, FeaturesParticipatingInFormatEnum set,
                                             IncludeOrExcludeContextsEnum contexts,
                                             IncludeOrExcludeFeaturesEnum features);

    // The parts of the model.
    virtual FeatureChangeObserverManager& GetFeatureChangeObserverManagerRef() = 0;
    virtual EventObserverManager& GetEventObserverManagerRef() = 0;
    virtual CapabilitiesManager& GetCapabilitiesRef() = 0;
    // Holds several trees, among them the active and the supplemental one, which GetSettings tells
    // apart.
    virtual DefaultSettings& GetDefaultSettingsRef() = 0;
    // The start assigns through this reference, so it must lead to the model's own tree; a copy
    // would lose the settings.
    virtual Settings& GetCurrentSettingsRef() = 0;
    virtual TransactionManager& GetTransactionManagerRef() = 0;
    // Needs InitializeSupportedFeatures and Initialize for an instance of settings before
    // AttachToSettings for it.
    virtual SupportedFeatureNotificationManager& GetSupportedFeatureNotificationManager() = 0;
    virtual RequiredFeatureHandler& GetRequiredFeatureHandler() = 0;
    virtual FeatureContextTracker& GetFeatureContextTrackerRef() = 0;
    virtual void PrepareReset() = 0;  // for constraints: nobody has chosen what changes next
    // Not virtual, yet it follows a model that answers GetCapabilitiesRef differently, as the
    // capabilities manager itself serves as the policies.
    FeaturePolicies const& GetFeaturePoliciesRef() { return GetCapabilitiesRef(); }
    virtual void ExecuteCapabilitiesValidationOnSettings(Settings& settings, SettingsValidatorModeEnum mode,
                                                         EnforceRequiredFeaturesEnum enforcement) = 0;

private:
    // The transaction is closed only after observers have been told, so that what they change in
    // response falls under the same undo.
    void EndMassSetTransaction();

    // Being unsigned, it has no value below 0: one decrement too many would wrap to the largest
    // number and look like an open mass set.
    unsigned openMassSets_ = 0;
    // Inner mass sets leave it alone. With two open, it still names the transaction found or
    // opened by the first.
    std::uint64_t massSetTransaction_ = 0;  // of the outermost one: where it was opened
};

}  // namespace drv
