// How a data model leaves a process and comes back: as one state with everything in it, or as single lists of
// settings in the registry.
#include "base/attributebytes.h"
#include "base/executioncontext.h"
#include "base/registrykey.h"
#include "datamodel/datamodeldll/manager/datamodelmanager.h"
#include "datamodel/datamodeldll/manager/owndatasources.h"
#include "datamodel/namedpaper/namedpaperservices.h"
#include "datamodel/translators/attributebyteslisttranslator.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kUserPapers = FeatureNamed("kdrv-user-paper-col");
constexpr tagFeatureEnum kPrinterPapers = FeatureNamed("media-col-database");

// The lists of a state have the numbers of these settings; defaults have that of their kind.
constexpr std::int32_t kActiveDefaults = 0;  // which defaults are in use
constexpr AttributeBytesFeatureId kActiveKind{0};
constexpr DefaultSettingsEnum kDefaults[] = {DEFAULT_SETTINGS_STANDARD, DEFAULT_SETTINGS_OVERRIDDEN,
                                             DEFAULT_SETTINGS_SUPPLEMENTAL, DEFAULT_SETTINGS_PRINTER};

// While defaults are imported, those who upgrade them must find the same ones.
class ServedDefaults {
public:
    ServedDefaults(DefaultSettingsEnum& served, std::int32_t imported) : served_(served), before_(served) {
        if (std::find(std::begin(kDefaults), std::end(kDefaults), imported) != std::end(kDefaults))
            served_ = static_cast<DefaultSettingsEnum>(imported);
    }
    ~ServedDefaults() { served_ = before_; }
    ServedDefaults(ServedDefaults const&) = delete;
    ServedDefaults& operator=(ServedDefaults const&) = delete;

private:
    DefaultSettingsEnum& served_;
    DefaultSettingsEnum const before_;
};

}  // namespace

std::unique_ptr<AttributeBytesListTranslator> DataModelManager::CreateAttributeBytesListTranslator(
    Settings& settings, SettingsChoice const& choice) {
    return std::make_unique<AttributeBytesListTranslator>(
        CreateAttributeFilter(choice.set, choice.contexts, choice.features), settings);
}

std::unique_ptr<AttributeBytesListTranslator>
DataModelManager::GetAttributeBytesListTranslatorForCapabilities(FeaturesParticipatingInFormatEnum set) {
    return CreateAttributeBytesListTranslator(GetCapabilitiesRef().GetCapabilitiesSettings(), {.set = set});
}

std::unique_ptr<AttributeBytesListTranslator>
DataModelManager::GetAttributeBytesListTranslatorForActiveDefaults(FeaturesParticipatingInFormatEnum set) {
    return GetAttributeBytesListTranslatorForDefaults(set);
}

template <class Function>
void DataModelManager::ForEachStoredTree(Function function) {
    function(SETTINGS_CAPABILITIES, GetCapabilitiesRef().GetCapabilitiesSettings());
    function(SETTINGS_CURRENT, GetCurrentSettingsRef());
    for (DefaultSettingsEnum const kind : kDefaults)
        function(kind, GetDefaultSettingsRef().GetSettings(kind));
}

ByteBuffer DataModelManager::ExportDataModelState(SettingsChoice const& choice) {
    AttributeBytesNameSpaces state;
    ForEachStoredTree([&](std::int32_t id, Settings& settings) {
        state.SetNameSpaceAttributes(id,
                                     CreateAttributeBytesListTranslator(settings, choice)->ExportSettings());
    });
    AttributeBytesRawList active;
    active.AddAttributeBytes(
        {kActiveKind, static_cast<std::int32_t>(GetDefaultSettingsRef().GetActiveDefaultSettings())});
    state.SetNameSpaceAttributes(kActiveDefaults, std::move(active));
    return state.GetAttributeBytesNameSpacesState();
}

bool DataModelManager::ImportDataModelState(ByteBuffer const& state, SourceOfTranslatorDataEnum source,
                                            ImportListOfValuesActionEnum action,
                                            SettingsChoice const& choice) {
    AttributeBytesNameSpaces const lists(state);
    bool isWhole = !lists.IsDamaged() && lists.Exists(kActiveDefaults);
    // One change for the user, after which constraints settle. An observer that fails on the way keeps no
    // list from being loaded.
    ChangeInMassSet(*this, [&] {
        FirstException failure;
        ForEachStoredTree([&](std::int32_t id, Settings& settings) {
            if (!lists.Exists(id)) {
                isWhole = false;
                return;
            }
            bool const isOwn = id == SETTINGS_CAPABILITIES;  // which never come from elsewhere
            ServedDefaults const served(servedDefaults_, id);
            failure.Try([&] {
                auto const translator = CreateAttributeBytesListTranslator(settings, choice);
                // Papers are kept in files of their own, where some may have come and gone since.
                if (id == SETTINGS_CURRENT)
                    translator->GetAttributeFilter().Keep({kUserPapers, kPrinterPapers});
                translator->ImportSettings(lists.GetNameSpaceAttributes(id),
                                           isOwn ? E_INTERNAL_DATA_CURRENT_VERSION : source, action);
            });
        });
        AttributeBytesRawList const active = lists.GetNameSpaceAttributes(kActiveDefaults);
        if (auto const kind = AttributeBytesIndexedList(active).GetValue<std::int32_t>(kActiveKind))
            failure.Try([&] {
                GetDefaultSettingsRef().SetActiveDefaultSettings(static_cast<DefaultSettingsEnum>(*kind));
            });
        failure.Try([&] { ownSources_->specialPagesSource.CompleteLoadedState(); });
        if (NamedPaperServices* const papers = namedPapers_.Find())
            failure.Try([&] { papers->CompleteLoadedState(); });
        failure.Close();
    });
    return isWhole;
}

void DataModelManager::ExportDataModelState(RegistryKey& key, CKString const& name,
                                            SettingsChoice const& choice) {
    key.SetBytesValue(name, ExportDataModelState(choice));
}
bool DataModelManager::ImportDataModelState(RegistryKey const& key, CKString const& name,
                                            ImportListOfValuesActionEnum action,
                                            SettingsChoice const& choice) {
    ByteBuffer const state = key.GetBytesValue(name, {});
    return state.empty() || ImportDataModelState(state, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, action, choice);
}

// Nothing to store means that the user has given up what was there.
void DataModelManager::ExportAttributeBytesRawListToRegistryKey(
    RegistryKey& key, CKString const& name, AttributeBytesListTranslator const& translator) {
    ByteBuffer const list = translator.ExportSettings().GetAttributeBytesRawListState();
    if (list.empty())
        key.DeleteValue(name);
    else
        key.SetBytesValue(name, list);
}
void DataModelManager::ImportAttributeBytesRawListFromRegistryKey(RegistryKey const& key,
                                                                  CKString const& name,
                                                                  AttributeBytesListTranslator& translator,
                                                                  ImportListOfValuesActionEnum action) {
    ByteBuffer const list = key.GetBytesValue(name, {});
    if (!list.empty())
        translator.ImportSettings(AttributeBytesRawList(list), E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, action);
}

std::unique_ptr<DataModelManager> DataModelManager::CreateReadOnlyDataModelFromStateData(
    ByteBuffer const& state, DataModelModeEnum mode, CKString const& dataFilesRootPath,
    ProductStringLoader const& texts, ApplicationFeatureServicesBase* host, SourceOfTranslatorDataEnum source,
    SettingsChoice const& choice) {
    auto model = std::make_unique<DataModelManager>(mode, dataFilesRootPath, texts, host, false, false);
    ExecutionContextLifetime const context({31546, "DataModelManager::PopulateFromStateData"});
    MassSet massSet(*model);
    model->ImportDataModelState(state, source, E_ACTION_REPLACE, choice);
    model->GetDefaultSettingsRef().EndPopulation();
    model->GetCapabilitiesRef().MarkCapabilitiesPopulated();
    massSet.Close();
    return model;
}

}  // namespace drv
