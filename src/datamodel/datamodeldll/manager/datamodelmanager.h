// The data model of one printer: one object for each use of the driver. It owns all settings, those who keep
// them consistent, and the services through which everything else works. A host makes one, fills it from its
// data sources, and uses it through its feature services:
//
//   DataModelManager model(DM_MODE_DOCUMENT, "", texts, nullptr, false, false);
//   model.PopulateFromSourceData(sources, true);
//   model.GetFeatureServices().GetIntegerFeature(copies).SetValue(2);
//
// It belongs to the thread that makes it. When an exception ends the start, the model can only be let go.
#pragma once

#include "constraintengine/engine/constraintengine.h"
#include "constraintengine/xml/xmlconstraintservices.h"
#include "datamodel/datamodeldll/capabilities/defaultsettings.h"
#include "datamodel/datamodeldll/capabilities/statusfeaturemanager.h"
#include "datamodel/datamodeldll/manager/lazypart.h"
#include "datamodel/datamodeldll/services/datamodelfeatureservices.h"
#include "datamodel/datamodeldll/services/hostservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/datamodeldll/settings/supportedfeaturenotificationmanager.h"
#include "datamodel/datamodeldll/settings/translatorupgradeservices.h"
#include "datamodel/transactions/transactionmanager.h"

namespace drv {

class CbrServices;
class DataSource;
class NamedPaperServices;
class RegistryKey;
struct OwnDataSources;
enum KcapFullyPopulateOnImportEnum : std::int32_t;

// Which settings are saved or loaded.
struct SettingsChoice {
    FeaturesParticipatingInFormatEnum set = FPE_ALL_FEATURES;
    IncludeOrExcludeContextsEnum contexts = IOECONTEXT_INCLUSIVE;
    IncludeOrExcludeFeaturesEnum features = IOEFE_INCLUSIVE;
};

class DataModelManager final : public SourceDataIntegratorInterfaces,
                               public DataModelFeatureServices,
                               public IObserver {
public:
    // `host` may be null; it must outlive the model, as must the texts. A passive model only shows settings:
    // it tells nobody of changes, and neither constraints nor capabilities correct them.
    DataModelManager(DataModelModeEnum mode, CKString dataFilesRootPath, ProductStringLoader const& texts,
                     ApplicationFeatureServicesBase* host, bool isReadOnly, bool isPassive);
    ~DataModelManager() override;

    // Once, before anything else. Adds the model's own sources and those that other sources provide to the
    // list. The host's sources answer changes, so they stay until nobody uses the model any more.
    void PopulateFromSourceData(std::vector<DataSource*>& sources, bool addsOwnSources);

    FeatureServices& GetFeatureServices() noexcept { return *this; }

    // The whole state: capabilities, current settings, all defaults. What of it is damaged is laid over the
    // settings as far as it can be read, and the answer is false then, as it is when something is missing.
    // The registry may have no state, which changes nothing.
    ByteBuffer ExportDataModelState(SettingsChoice const& choice = {});
    bool ImportDataModelState(ByteBuffer const& state, SourceOfTranslatorDataEnum source,
                              ImportListOfValuesActionEnum action, SettingsChoice const& choice = {});
    void ExportDataModelState(RegistryKey& key, CKString const& name, SettingsChoice const& choice = {});
    bool ImportDataModelState(RegistryKey const& key, CKString const& name,
                              ImportListOfValuesActionEnum action, SettingsChoice const& choice = {});
    // The settings that a translator has in hand, as a value of the registry.
    static void ExportAttributeBytesRawListToRegistryKey(RegistryKey& key, CKString const& name,
                                                         AttributeBytesListTranslator const& translator);
    static void ImportAttributeBytesRawListFromRegistryKey(RegistryKey const& key, CKString const& name,
                                                           AttributeBytesListTranslator& translator,
                                                           ImportListOfValuesActionEnum action);
    // Capabilities and settings as documents that people and other programs read, in a file or in a value of
    // the registry. `kind`: which defaults take part. To lay a printer's description over a model that has
    // started, merge it: when it replaces the capabilities, the model loses those that are its own.
    void ExportKcapFile(CKString const& path, KcapContentsOfInterestEnum contents, DefaultSettingsEnum kind);
    void ImportKcapFile(CKString const& path, KcapContentsOfInterestEnum contents,
                        ImportListOfValuesActionEnum action, DefaultSettingsEnum kind,
                        KcapFullyPopulateOnImportEnum population);
    void ExportKcapXmlToRegistryKey(RegistryKey& key, CKString const& name,
                                    KcapContentsOfInterestEnum contents, DefaultSettingsEnum kind);
    void ImportKcapXmlFromRegistryKey(RegistryKey const& key, CKString const& name,
                                      KcapContentsOfInterestEnum contents,
                                      ImportListOfValuesActionEnum action, DefaultSettingsEnum kind,
                                      KcapFullyPopulateOnImportEnum population);
    // To look at saved settings without their printer. The model has no constraints, and lacks features that
    // were made at run time and that this thread doesn't know: to work on, start a model from its sources and
    // import the state.
    static std::unique_ptr<DataModelManager> CreateReadOnlyDataModelFromStateData(
        ByteBuffer const& state, DataModelModeEnum mode, CKString const& dataFilesRootPath,
        ProductStringLoader const& texts, ApplicationFeatureServicesBase* host,
        SourceOfTranslatorDataEnum source, SettingsChoice const& choice = {});

    // For data sources.
    ICapabilitiesIntegrator& GetCapabilitiesIntegrator() override { return GetCapabilitiesRef(); }
    IConstraintsIntegratorMkII& GetConstraintsIntegrator() override { return GetConstraintEngine(); }
    std::unique_ptr<KcapTranslator> GetKcapTranslator(KcapContentsOfInterestEnum contents) override;
    void ImportKsdfDocument(ByteBuffer const& document, bool isValidated,
                            std::vector<CKString> const& requestedNames, ValueId const& operation,
                            SourceOfTranslatorDataEnum source, ImportListOfValuesActionEnum action) override;
    void ImportCBRs(ByteBuffer const& reply) override;
    void ImportXmlConstraints(ByteBuffer const& document) override;
    void ImportXmlConstraints(CKString const& path) override;
    IMediaSizeRangeConditionHandler* GetMediaSizeRangeConditionHandler() override;
    IMediaSizeTypeConditionHandler* GetMediaSizeTypeConditionHandler() override;
    ITrayMediaTypeHandler* GetTrayMediaTypeHandler() override;
    ListOfFeaturesRef GetDefaultSettings() override;
    ListOfFeaturesRef GetSupplementalDefaultSettings() override;
    DefaultSettings& GetAdvancedDefaultSettingsInterface() override { return GetDefaultSettingsRef(); }
    std::unique_ptr<AttributeBytesListTranslator> GetAttributeBytesListTranslatorForCapabilities(
        FeaturesParticipatingInFormatEnum set) override;
    std::unique_ptr<AttributeBytesListTranslator> GetAttributeBytesListTranslatorForActiveDefaults(
        FeaturesParticipatingInFormatEnum set) override;
    TranslatorUpgradeServices& GetUpgradeServices() override { return upgradeServices_; }
    ApplicationFeatureServicesBase* GetHostServices() override { return host_; }

    // For the parts of the model.
    CKString const& GetDataFilesRootPath() const noexcept { return dataFilesRootPath_; }
    DataModelModeEnum GetDataModelMode() const override { return mode_; }
    FeatureChangeObserverManager& GetFeatureChangeObserverManagerRef() override { return changes_; }
    EventObserverManager& GetEventObserverManagerRef() override { return events_; }
    TranslatorUpgradeServices& GetUpgradeServicesRef() override { return upgradeServices_; }
    FeatureContextTracker& GetFeatureContextTrackerRef() override;
    CapabilitiesManager& GetCapabilitiesRef() override;
    DefaultSettings& GetDefaultSettingsRef() override;
    Settings& GetCurrentSettingsRef() override;
    TransactionManager& GetTransactionManagerRef() override;
    StatusFeatureManager& GetStatusFeatureManager() override;
    SupportedFeatureNotificationManager& GetSupportedFeatureNotificationManager() override;
    RequiredFeatureHandler& GetRequiredFeatureHandler() override;
    SpecialPagesServices& GetSpecialPagesServices() override;
    CbrServices& GetCbrServices() override;
    NamedPaperServices& GetNamedPaperServices() override;

    IStateInfoManager const* GetStateInfoManagerPtr() const override;
    void ClearPrevious() override;
    void PrepareReset() override;
    void AddOptionConstrAlias(FeatureIdWithContext const& path, ValueId const& value,
                              FeatureIdWithContext const& aliasPath, ValueId const& aliasValue) override;

    void ExecuteCapabilitiesValidationOnSettings(Settings& settings, SettingsValidatorModeEnum mode,
                                                 EnforceRequiredFeaturesEnum enforcement) override;

    // Resets the settings when the user asks for the driver's defaults.
    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    using Sources = std::vector<DataSource*>;

    void IntegrateSources(Sources const& sources);
    void StartCurrentSettings(Sources const& sources);
    void InitializeConstraintEngine();
    ConstraintEngineMkII& GetConstraintEngine();
    std::unique_ptr<AttributeBytesListTranslator> CreateAttributeBytesListTranslator(
        Settings& settings, SettingsChoice const& choice);
    std::unique_ptr<KcapTranslator> CreateKcapTranslator(KcapContentsOfInterestEnum contents,
                                                         std::vector<CKString> const& requestedNames,
                                                         ValueId const& operation, DefaultSettingsEnum kind,
                                                         KcapFullyPopulateOnImportEnum population,
                                                         SpecialPagesServices const* specialPages = nullptr);
    template <class Function>
    void ForEachStoredTree(Function function);
    XmlConstraintServices GetXmlConstraintServices();

    // Parts made later may refer to those above them, and are destroyed first.
    DataModelModeEnum const mode_;
    bool const isReadOnly_;
    bool const isPassive_;
    CKString const dataFilesRootPath_;
    ProductStringLoader const& texts_;
    ApplicationFeatureServicesBase* const host_;
    FeatureChangeObserverManager changes_{"DataModelFeatureChangeObserverManager"};
    EventObserverManager events_{"DataModelEventObserverManager"};
    TranslatorUpgradeServices upgradeServices_{events_};
    LazyPart<TransactionManager> transactionManager_;
    std::unique_ptr<OwnDataSources> const ownSources_;
    LazyPart<RequiredFeatureHandler> requiredFeatureHandler_;
    LazyPart<SupportedFeatureNotificationManager> supportedFeatures_;
    LazyPart<CapabilitiesManager> capabilities_;
    LazyPart<StatusFeatureManager> statusFeatures_;
    LazyPart<ConstraintEngineMkII> constraintEngine_;
    LazyPart<DefaultSettings> defaults_;
    LazyPart<Settings> currentSettings_;
    LazyPart<SpecialPagesServices> specialPages_;
    LazyPart<NamedPaperServices> namedPapers_;
    LazyPart<CbrServices> cbrServices_;
    bool areConstraintsTaken_ = true;                                 // until the model has started
    DefaultSettingsEnum servedDefaults_ = DEFAULT_SETTINGS_STANDARD;  // to data sources
};

}  // namespace drv
