// What the feature services do with the parts of the data model.
#include "base/exception.h"
#include "base/executioncontext.h"
#include "datamodel/datamodeldll/capabilities/defaultsettings.h"
#include "datamodel/datamodeldll/services/datamodelfeatureservices.h"
#include "datamodel/datamodeldll/settings/translatorupgradeservices.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/handlers/featurecontexttracker.h"
#include "datamodel/transactions/transactionmanager.h"
#include "datamodel/translators/attributebyteslisttranslator.h"
#include "datamodel/translators/filters/attributefilterfactory.h"
#include "datamodel/translators/settingsimporter.h"
#include "datamodel/translators/validation/settingsvalidator.h"

namespace drv {

namespace {

constexpr FeatureChangeEnum kAnyChange = FEAT_CHANGE_ANY_BUT_PARENT_SPECIFIED_OR_CREATED;

void CheckSyntax(FeatureIdWithContext const& path, AttributeValueEnum syntax, char const* getter) {
    if (!path.GetFeatureId().IsValidSyntax(syntax)) Throw<ExceptionFeatureIsOfADifferentType>(getter);
}

}  // namespace

// Handles.

FeatureRefComponents DataModelFeatureServices::GetFeatureRefComponents() {
    return {*this, GetCurrentSettingsRef(), GetFeaturePoliciesRef(), GetCapabilitiesRef(),
            GetDefaultSettingsRef()};
}

ListOfFeaturesRef DataModelFeatureServices::GetFeatures() { return GetFeatures(kJobFeature); }
ListOfFeaturesRef DataModelFeatureServices::GetFeatures(FeatureId const& collection) {
    return {GetFeatureRefComponents(), FeatureIdWithContext(collection)};
}
ListOfFeaturesRef DataModelFeatureServices::GetFeaturesFromSettings(Settings& settings) {
    return GetFeaturesFromSettings(kJobFeature, settings);
}
ListOfFeaturesRef DataModelFeatureServices::GetFeaturesFromSettings(FeatureId const& collection,
                                                                    Settings& settings) {
    return {{*this, settings, GetFeaturePoliciesRef(), GetCapabilitiesRef(), GetDefaultSettingsRef()},
            FeatureIdWithContext(collection)};
}

std::unique_ptr<FeatureRef> DataModelFeatureServices::GetFeature(FeatureIdWithContext const& path) {
    return CreateFeatureRef(GetFeatureRefComponents(), path);
}

ListOfFeaturesRef DataModelFeatureServices::GetListOfFeatures(FeatureIdWithContext const& path) {
    CheckSyntax(path, AVTE_LISTOFATTRIBUTES, "DataModelFeatureServices::GetListOfFeatures");
    return {GetFeatureRefComponents(), path};
}
ListOfValuesRef DataModelFeatureServices::GetListOfValues(FeatureIdWithContext const& path) {
    if (path.GetFeatureId().GetUniqueSyntax() != AVTE_LISTOFVALUES || path.NamesListItem())
        Throw<ExceptionFeatureIsOfADifferentType>("DataModelFeatureServices::GetListOfValues");
    return {GetFeatureRefComponents(), path};
}
BooleanFeatureRef DataModelFeatureServices::GetBooleanFeature(FeatureIdWithContext const& path) {
    CheckSyntax(path, AVTE_BOOLEAN, "DataModelFeatureServices::GetBooleanFeature");
    return {GetFeatureRefComponents(), path};
}
IntegerFeatureRef DataModelFeatureServices::GetIntegerFeature(FeatureIdWithContext const& path) {
    CheckSyntax(path, AVTE_INTEGER, "DataModelFeatureServices::GetIntegerFeature");
    return {GetFeatureRefComponents(), path};
}
DimensionFeatureRef DataModelFeatureServices::GetDimensionFeature(FeatureIdWithContext const& path) {
    CheckSyntax(path, AVTE_DIMENSION, "DataModelFeatureServices::GetDimensionFeature");
    return {GetFeatureRefComponents(), path};
}
OptionFeatureRef DataModelFeatureServices::GetOptionFeature(FeatureIdWithContext const& path) {
    CheckSyntax(path, AVTE_OPTION, "DataModelFeatureServices::GetOptionFeature");
    return {GetFeatureRefComponents(), path};
}
RangeFeatureRef DataModelFeatureServices::GetRangeFeature(FeatureIdWithContext const& path) {
    CheckSyntax(path, AVTE_RANGEOFINTEGER, "DataModelFeatureServices::GetRangeFeature");
    return {GetFeatureRefComponents(), path};
}
RangeOfDimensionFeatureRef DataModelFeatureServices::GetRangeOfDimensionFeature(
    FeatureIdWithContext const& path) {
    CheckSyntax(path, AVTE_RANGEOFDIMENSION, "DataModelFeatureServices::GetRangeOfDimensionFeature");
    return {GetFeatureRefComponents(), path};
}
ResolutionFeatureRef DataModelFeatureServices::GetResolutionFeature(FeatureIdWithContext const& path) {
    CheckSyntax(path, AVTE_RESOLUTION, "DataModelFeatureServices::GetResolutionFeature");
    return {GetFeatureRefComponents(), path};
}
BytesFeatureRef DataModelFeatureServices::GetBytesFeature(FeatureIdWithContext const& path) {
    CheckSyntax(path, AVTE_BYTES, "DataModelFeatureServices::GetBytesFeature");
    return {GetFeatureRefComponents(), path};
}
DateTimeFeatureRef DataModelFeatureServices::GetDateTimeFeature(FeatureIdWithContext const& path) {
    CheckSyntax(path, AVTE_DATETIME, "DataModelFeatureServices::GetDateTimeFeature");
    return {GetFeatureRefComponents(), path};
}
StringFeatureRef DataModelFeatureServices::GetStringFeature(FeatureIdWithContext const& path) {
    CheckSyntax(path, AVTE_STRING, "DataModelFeatureServices::GetStringFeature");
    return {GetFeatureRefComponents(), path};
}

// What there is, and what it starts with.

bool DataModelFeatureServices::IsFeatureSupported(FeatureIdWithContext const& path) {
    return GetCapabilitiesRef().IsSupported(path);
}
void DataModelFeatureServices::GetAllContextsForFeature(FeatureId const& feature,
                                                        std::vector<FeatureIdWithContext>& contexts) {
    GetFeatureContextTrackerRef().GetAllContextsForFeature(feature, contexts);
}
void DataModelFeatureServices::GetAllSupportedContextsForFeature(
    FeatureId const& feature, std::vector<FeatureIdWithContext>& contexts) {
    GetFeatureContextTrackerRef().GetAllSupportedContextsForFeature(feature, contexts);
}

// Defaults of what stands in a list are kept once, under the list's context companion.
std::unique_ptr<FeatureIdWithContext> DataModelFeatureServices::GetAppropriateFeatureForDefaults(
    FeatureIdWithContext const& path) const {
    std::vector<FeatureIdWithContext> levels;
    path.GetComponents(levels);
    auto result = std::make_unique<FeatureIdWithContext>();
    for (auto const& level : levels) {
        FeatureId const feature = level.GetFeatureId();
        auto const companion = feature.GetUniqueSyntax() == AVTE_LISTOFVALUES
                                   ? feature.TryToGetCorrespondingContextFeature()
                                   : nullptr;
        if (companion)
            result->PushFeature(*companion);
        else
            result->PushSettingIdWithContext(level);
    }
    return result;
}

std::unique_ptr<AttributeValue> DataModelFeatureServices::GetFeatureDefaultAttributeValue(
    FeatureIdWithContext const& setting) const {
    return const_cast<DataModelFeatureServices*>(this)->GetFeature(setting)->GetDefaultAttributeValue();
}

void DataModelFeatureServices::SetToDefaultValues(SetOfSettingIds const& settings,
                                                  FeaturesParticipatingInFormatEnum set,
                                                  IncludeOrExcludeContextsEnum contexts,
                                                  IncludeOrExcludeFeaturesEnum features) {
    ExecutionContextLifetime const context({31551, "DataModelFeatureServices::SetToDefaultValues"});
    TransactionRef transaction(GetTransactionManagerRef(), false);
    MassSet massSet(*this);
    auto const filter = CreateAttributeFilter(set, contexts, features);
    FeatureIdWithContext const anyFeature(kAnyFeature);
    for (auto const& setting : settings) {
        if (setting->GetKind() != AttributeId::kFeature || setting->IsEqual(anyFeature)) continue;
        if (filter->IsSettingIncludedOnImport(*setting))
            GetFeature(static_cast<FeatureIdWithContext const&>(*setting))->SetToDefaultValue();
    }
    ClearPrevious();
    {
        ExecutionContextLifetime const delivery({31552, "DataModelFeatureServices::SetToDefaultValues"});
        massSet.Close();
    }
    transaction.Close(true);
}

// Observers.

void DataModelFeatureServices::RegisterObserver(IObserver& observer, EventId const& event,
                                                unsigned priority) {
    GetEventObserverManagerRef().RegisterObserver(observer, EventObserverSubject(event), priority);
}
void DataModelFeatureServices::RegisterObserver(IObserver& observer, SettingsInstanceId const& settings,
                                                SettingIdWithContext const& path,
                                                FeatureChangeId const& change, unsigned priority) {
    GetFeatureChangeObserverManagerRef().RegisterObserver(observer, settings, path, change, priority);
}
void DataModelFeatureServices::RegisterObserver(IObserver& observer, SettingsInstanceId const& settings,
                                                SettingIdWithContext const& path, unsigned priority) {
    RegisterObserver(observer, settings, path, kAnyChange, priority);
}
void DataModelFeatureServices::UnregisterObserver(IObserver& observer, EventId const& event,
                                                  unsigned priority) {
    GetEventObserverManagerRef().UnregisterObserver(observer, EventObserverSubject(event), priority);
}
void DataModelFeatureServices::UnregisterObserver(IObserver& observer, SettingsInstanceId const& settings,
                                                  SettingIdWithContext const& path,
                                                  FeatureChangeId const& change, unsigned priority) {
    GetFeatureChangeObserverManagerRef().UnregisterObserver(observer, settings, path, change, priority);
}
void DataModelFeatureServices::UnregisterObserver(IObserver& observer, SettingsInstanceId const& settings,
                                                  SettingIdWithContext const& path, unsigned priority) {
    UnregisterObserver(observer, settings, path, kAnyChange, priority);
}
void DataModelFeatureServices::ProcessEvent(EventNotification const& event) {
    GetEventObserverManagerRef().SendNotification(event);
}

void DataModelFeatureServices::RegisterUpgradeObserver(IObserver& observer,
                                                       SettingsInstanceId const& settings,
                                                       SettingIdWithContext const& setting,
                                                       unsigned priority) {
    GetUpgradeServicesRef().RegisterUpgradeObserver(observer, settings, setting, priority);
}
void DataModelFeatureServices::UnregisterUpgradeObserver(IObserver& observer,
                                                         SettingsInstanceId const& settings,
                                                         SettingIdWithContext const& setting,
                                                         unsigned priority) {
    GetUpgradeServicesRef().UnregisterUpgradeObserver(observer, settings, setting, priority);
}
void DataModelFeatureServices::RegisterForUpgradeEvent(IObserver& observer, unsigned priority) {
    GetUpgradeServicesRef().RegisterForUpgradeEvent(observer, priority);
}
void DataModelFeatureServices::UnregisterForUpgradeEvent(IObserver& observer, unsigned priority) {
    GetUpgradeServicesRef().UnregisterForUpgradeEvent(observer, priority);
}

void DataModelFeatureServices::BeginMassSet() { GetFeatureChangeObserverManagerRef().BeginMassSet(); }
void DataModelFeatureServices::EndMassSet() {
    GetFeatureChangeObserverManagerRef().EndMassSet();
    NotifyObservers();
}
void DataModelFeatureServices::AbandonMassSet() noexcept {
    GetFeatureChangeObserverManagerRef().AbandonMassSet();
}
void DataModelFeatureServices::NotifyObservers() { GetFeatureChangeObserverManagerRef().NotifyObservers(); }

// Undo.

void DataModelFeatureServices::RecordTransactions() { GetTransactionManagerRef().RecordTransactions(); }
bool DataModelFeatureServices::CanUndo() const { return GetTransactionManagerRef().CanUndo(); }
TransactionRef DataModelFeatureServices::GetOpenTransactionRef() {
    return TransactionRef(GetTransactionManagerRef(), false);
}
TransactionRef DataModelFeatureServices::GetOpenGroupTransactionRef() {
    return TransactionRef(GetTransactionManagerRef(), true);
}
TransactionRef DataModelFeatureServices::GetOpenDeviceTransactionRef() {
    return TransactionRef(GetTransactionManagerRef(), TransactionKind::kOfTheDevice);
}
void DataModelFeatureServices::UndoLastTransaction() {
    if (!CanUndo()) return;
    ClearPrevious();  // no constraint that lets go meanwhile may bring back what is older still
    GetTransactionManagerRef().UndoLastTransaction();
}

// Validation.

void DataModelFeatureServices::ExecuteCapabilitiesValidationOnCurrentSettings(
    EnforceRequiredFeaturesEnum enforcement) {
    ExecutionContextLifetime const context(
        {31540, "DataModelFeatureServices::ExecuteCapabilitiesValidationOnCurrentSettings"});
    ExecuteCapabilitiesValidationOnSettings(GetCurrentSettingsRef(), SETTINGS_VALIDATOR_CORRECT, enforcement);
}
void DataModelFeatureServices::ExecuteCapabilitiesValidationOnDefaults(
    EnforceRequiredFeaturesEnum enforcement) {
    ExecutionContextLifetime const context(
        {31538, "DataModelFeatureServices::ExecuteCapabilitiesValidationOnDefaults"});
    ExecuteCapabilitiesValidationOnSettings(GetDefaultSettingsRef().GetSettings(DEFAULT_SETTINGS_ACTIVE),
                                            SETTINGS_VALIDATOR_CORRECT, enforcement);
}

// Other forms of settings.

std::unique_ptr<AttributeFilter> DataModelFeatureServices::CreateAttributeFilter(
    FeaturesParticipatingInFormatEnum set, IncludeOrExcludeContextsEnum contexts,
    IncludeOrExcludeFeaturesEnum features) const {
    return drv::CreateAttributeFilter(GetFeaturePoliciesRef(), GetDataModelMode(), set, contexts, features);
}
std::unique_ptr<AttributeBytesListTranslator> DataModelFeatureServices::GetAttributeBytesListTranslator(
    std::unique_ptr<AttributeFilter> filter) {
    return std::make_unique<AttributeBytesListTranslator>(std::move(filter), GetCurrentSettingsRef());
}
std::unique_ptr<AttributeBytesListTranslator> DataModelFeatureServices::GetAttributeBytesListTranslator(
    FeaturesParticipatingInFormatEnum set, IncludeOrExcludeContextsEnum contexts,
    IncludeOrExcludeFeaturesEnum features) {
    return GetAttributeBytesListTranslator(CreateAttributeFilter(set, contexts, features));
}
std::unique_ptr<AttributeBytesListTranslator>
DataModelFeatureServices::GetAttributeBytesListTranslatorForDefaults(FeaturesParticipatingInFormatEnum set) {
    return GetAttributeBytesListTranslatorForDefaultSettings(set, DEFAULT_SETTINGS_ACTIVE);
}
std::unique_ptr<AttributeBytesListTranslator>
DataModelFeatureServices::GetAttributeBytesListTranslatorForDefaultSettings(
    FeaturesParticipatingInFormatEnum set, DefaultSettingsEnum kind) {
    return std::make_unique<AttributeBytesListTranslator>(
        CreateAttributeFilter(set, IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE),
        GetDefaultSettingsRef().GetSettings(kind));
}
void DataModelFeatureServices::AssignCurrentSettingsToThisSettings(Settings& target,
                                                                   FeaturesParticipatingInFormatEnum set,
                                                                   IncludeOrExcludeContextsEnum contexts,
                                                                   IncludeOrExcludeFeaturesEnum features) {
    ExecutionContextLifetime const context(
        {31580, "DataModelFeatureServices::AssignCurrentSettingsToThisSettings"});
    SettingsImporter(CreateAttributeFilter(set, contexts, features), target)
        .ImportSettings(GetCurrentSettingsRef(), {});
}

}  // namespace drv
