// What the feature services do with the parts of the data model.
#include "datamodel/datamodeldll/services/datamodelfeatureservices.h"
#include "base/exception.h"
#include "base/executioncontext.h"
#include "datamodel/datamodeldll/capabilities/defaultsettings.h"
#include "datamodel/datamodeldll/settings/translatorupgradeservices.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/handlers/featurecontexttracker.h"
#include "datamodel/transactions/transactionmanager.h"
#include "datamodel/translators/attributebyteslisttranslator.h"
#include "datamodel/translators/filters/attributefilterfactory.h"
#include "datamodel/translators/settingsimporter.h"
#include "datamodel/translators/validation/settingsvalidator.h"
#include "datamodel/translators/xml/kpiftranslator.h"
#include "utilities/firstexception.h"

namespace drv {

namespace {

// The change that the RegisterObserver and UnregisterObserver overloads without a change argument
// stand for. Both sides use this one constant, so what was registered without a change is
// unregistered with the same one.
constexpr FeatureChangeEnum kAnyChange = FEAT_CHANGE_ANY_BUT_PARENT_SPECIFIED_OR_CREATED;

// Whether the path leads to or through a collection that its list has lost, or never had.
bool NamesMissingCollection(FeatureIdWithContext const& path, Settings const& settings) {
    // Walks from the path towards the root; GetSettingParent answers null when nothing remains,
    // which ends the loop. For [media-col, item 2, media-size] the first turn ends in a setting
    // and passes, the second looks at [media-col, item 2] and asks the settings for that very
    // item. Items of a list of plain values are not looked up, because the syntax test fails for
    // them.
    for (auto around = path.Clone(); around; around = around->GetSettingParent())
        if (around->NamesListItem() && around->GetSetting().GetSyntax() == AVTE_LISTOFATTRIBUTES &&
            !settings.Exists(*around))
            return true;
    // The empty path ends here too: it names no list item and has no parent, so the job itself
    // counts as present.
    return false;
}

// Settings of the job's paper may be named without the collection in which they stand.
FeatureIdWithContext GetWholePath(FeatureIdWithContext const& path) {
    // The test for the job must stand first, because an empty path has no element 0 to read. The
    // cast relies on a feature's path beginning with a feature, since an item stands behind the
    // setting it selects from. Nothing but the first element decides, so a member that stands
    // deeper in some other context leaves the path unchanged.
    if (path.IsFeatJob() ||
        !IsMemberOfMediaCollection(static_cast<FeatureId const&>(*path.GetElements()[0]).GetFeatureEnum()))
        return path;
    // [media-size] becomes [media-col, media-size]. No item is put between the two; elements
    // behind the first one follow in their order.
    FeatureIdWithContext whole(kMediaCollection);
    whole.PushSettingIdWithContext(path);
    return whole;
}

}  // namespace

// Handles.

FeatureRefComponents DataModelFeatureServices::GetFeatureRefComponents() {
    // The braces ask for the parts from left to right. Handles made from this bundle work on the
    // current settings; GetFeaturesFromSettings builds its own bundle to put others in their
    // place.
    return {*this, GetCurrentSettingsRef(), GetFeaturePoliciesRef(), GetCapabilitiesRef(),
            GetDefaultSettingsRef()};
}

// The job feature adds no element to a path, so this lists from the root.
ListOfFeaturesRef DataModelFeatureServices::GetFeatures() { return GetFeatures(kJobFeature); }
// The collection becomes the path as it is named here, without GetWholePath; GetListOfFeatures is
// the way in for a path that may lack the media collection.
ListOfFeaturesRef DataModelFeatureServices::GetFeatures(FeatureId const& collection) {
    return {GetFeatureRefComponents(), FeatureIdWithContext(collection)};
}
ListOfFeaturesRef DataModelFeatureServices::GetFeaturesFromSettings(Settings& settings) {
    return GetFeaturesFromSettings(kJobFeature, settings);
}
// The caller's settings replace the current ones, but policies, capabilities and defaults are
// still those of this model.
ListOfFeaturesRef DataModelFeatureServices::GetFeaturesFromSettings(FeatureId const& collection,
                                                                    Settings& settings) {
    return {{*this, settings, GetFeaturePoliciesRef(), GetCapabilitiesRef(), GetDefaultSettingsRef()},
            FeatureIdWithContext(collection)};
}

// For callers that don't know the type of the setting: CreateFeatureRef chooses the handle, where
// the typed functions below fix it by their return type.
std::unique_ptr<FeatureRef> DataModelFeatureServices::GetFeature(FeatureIdWithContext const& path) {
    return CreateFeatureRef(GetFeatureRefComponents(), GetWholePath(path));
}

// Like its typed neighbours, this completes the path before it makes the handle. A new function of
// this kind must do so too: [media-size] and [media-col, media-size] are unequal as paths, and
// without the step they would address two different settings.
ListOfFeaturesRef DataModelFeatureServices::GetListOfFeatures(FeatureIdWithContext const& path) {
    return {GetFeatureRefComponents(), GetWholePath(path)};
}
ListOfValuesRef DataModelFeatureServices::GetListOfValues(FeatureIdWithContext const& path) {
    return {GetFeatureRefComponents(), GetWholePath(path)};
}
BooleanFeatureRef DataModelFeatureServices::GetBooleanFeature(FeatureIdWithContext const& path) {
    return {GetFeatureRefComponents(), GetWholePath(path)};
}
IntegerFeatureRef DataModelFeatureServices::GetIntegerFeature(FeatureIdWithContext const& path) {
    return {GetFeatureRefComponents(), GetWholePath(path)};
}
DimensionFeatureRef DataModelFeatureServices::GetDimensionFeature(FeatureIdWithContext const& path) {
    return {GetFeatureRefComponents(), GetWholePath(path)};
}
OptionFeatureRef DataModelFeatureServices::GetOptionFeature(FeatureIdWithContext const& path) {
    return {GetFeatureRefComponents(), GetWholePath(path)};
}
RangeFeatureRef DataModelFeatureServices::GetRangeFeature(FeatureIdWithContext const& path) {
    return {GetFeatureRefComponents(), GetWholePath(path)};
}
RangeOfDimensionFeatureRef DataModelFeatureServices::GetRangeOfDimensionFeature(
    FeatureIdWithContext const& path) {
    return {GetFeatureRefComponents(), GetWholePath(path)};
}
ResolutionFeatureRef DataModelFeatureServices::GetResolutionFeature(FeatureIdWithContext const& path) {
    return {GetFeatureRefComponents(), GetWholePath(path)};
}
BytesFeatureRef DataModelFeatureServices::GetBytesFeature(FeatureIdWithContext const& path) {
    return {GetFeatureRefComponents(), GetWholePath(path)};
}
DateTimeFeatureRef DataModelFeatureServices::GetDateTimeFeature(FeatureIdWithContext const& path) {
    return {GetFeatureRefComponents(), GetWholePath(path)};
}
StringFeatureRef DataModelFeatureServices::GetStringFeature(FeatureIdWithContext const& path) {
    return {GetFeatureRefComponents(), GetWholePath(path)};
}

// What there is, and what it starts with.

bool DataModelFeatureServices::IsFeatureSupported(FeatureIdWithContext const& path) {
    // The path is passed on just as the caller wrote it, without the completion that the handles
    // get.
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
    // Suppose list L has the companion C. Then [L, item 2, M] splits into [L, item 2] and [M], the
    // first level is replaced by C together with its item, and the result is [C, M]. Every item of
    // L therefore leads to the same default.
    std::vector<FeatureIdWithContext> levels;
    path.GetComponents(levels);
    auto result = std::make_unique<FeatureIdWithContext>();
    for (auto const& level : levels) {
        FeatureId const feature = level.GetFeatureId();
        // The companion is asked for only when the feature is a list. A list without one falls
        // through to the other branch and keeps its item.
        auto const companion = feature.GetUniqueSyntax() == AVTE_LISTOFVALUES
                                   ? feature.TryToGetCorrespondingContextFeature()
                                   : nullptr;
        if (companion)
            result->PushFeature(*companion);
        else
            result->PushSettingIdWithContext(level);
    }
    // A path without levels gives an empty path, which names the job; the result is not null.
    return result;
}

std::unique_ptr<AttributeValue> DataModelFeatureServices::GetFeatureDefaultAttributeValue(
    FeatureIdWithContext const& setting) const {
    // To read through a handle changes no setting, but may make parts of the model.
    return const_cast<DataModelFeatureServices*>(this)->GetFeature(setting)->GetDefaultAttributeValue();
}

void DataModelFeatureServices::SetToDefaultValues(SetOfSettingIds const& settings,
                                                  FeaturesParticipatingInFormatEnum set,
                                                  IncludeOrExcludeContextsEnum contexts,
                                                  IncludeOrExcludeFeaturesEnum features) {
    // The order below matters: reset the settings, call PrepareReset, deliver to observers, close
    // the transaction, and report a failure last. The transaction is declared before the mass set,
    // so when an exception leaves the function the mass set is destroyed first, inside the
    // transaction.
    ExecutionContextLifetime const context({31551, "DataModelFeatureServices::SetToDefaultValues"});
    TransactionRef transaction(GetTransactionManagerRef(), false);
    MassSet massSet(*this);
    FirstException failure;  // of an observer that hears at once: the other settings are reset all the same
    auto const filter = CreateAttributeFilter(set, contexts, features);
    // Compared as a whole path, so a setting is skipped when it consists of kAnyFeature alone, not
    // when that stands somewhere in a longer path.
    FeatureIdWithContext const anyFeature(kAnyFeature);
    for (auto const& setting : settings) {
        // The kind must be tested before the cast below, because the set may also hold paths of
        // capabilities.
        if (setting->GetKind() != AttributeId::kFeature || setting->IsEqual(anyFeature)) continue;
        // The settings are asked anew in every turn, since an earlier reset may have shortened a
        // list. If resetting L leaves it one collection, a later [L, item 2, M] is skipped,
        // because [L, item 2] no longer exists.
        auto const& path = static_cast<FeatureIdWithContext const&>(*setting);
        // What is reset may take others with it; writing to them would make new pages.
        if (filter->IsSettingIncludedOnImport(path) && !NamesMissingCollection(path, GetCurrentSettingsRef()))
            failure.Try([&] { GetFeature(path)->SetToDefaultValue(); });
    }
    // Runs after the last reset, also when one of them failed, and while the mass set is still
    // open, so that it comes before the delivery.
    PrepareReset();
    {
        // A context with its own number tells the delivery apart from the resets. Its block ends
        // before the transaction is closed.
        ExecutionContextLifetime const delivery({31552, "DataModelFeatureServices::SetToDefaultValues"});
        failure.Try([&] { massSet.Close(); });
    }
    // Reached also when a reset or an observer threw, because Try kept the exception. Closing
    // after the delivery keeps what observers change in answer within the same transaction.
    transaction.Close(true);
    failure.Close();
}

// Observers.

void DataModelFeatureServices::RegisterObserver(IObserver& observer, EventId const& event,
                                                unsigned priority) {
    // UnregisterObserver builds its subject from the event in the same way and passes the priority
    // too; keep the two in step.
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
    // Goes straight to the event manager. BeginMassSet tells the manager of feature changes, not
    // this one.
    GetEventObserverManagerRef().SendNotification(event);
}

void DataModelFeatureServices::RegisterUpgradeObserver(IObserver& observer,
                                                       SettingsInstanceId const& settings,
                                                       SettingIdWithContext const& setting,
                                                       unsigned priority) {
    // These observers are kept by the upgrade services, apart from the other two managers, so they
    // must be removed through UnregisterUpgradeObserver.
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

// Mass sets may be nested, and the outermost one owns the transaction. With two begun, the count
// goes from 0 to 1 and opens it, then to 2 without opening; the ends take it to 1, then to 0,
// which closes it. The observer manager hears of every level, so each begin needs one EndMassSet
// or AbandonMassSet.
void DataModelFeatureServices::BeginMassSet() {
    // Counted first: who hears that nothing can be undone now may open another one.
    if (openMassSets_++ == 0) massSetTransaction_ = GetTransactionManagerRef().OpenMassSet();
    GetFeatureChangeObserverManagerRef().BeginMassSet();
}
// Delivers before it closes, so that changes made by observers still fall into the open
// transaction. The second step must run even if the first throws; otherwise the count would stay
// raised and later mass sets would not open a transaction.
void DataModelFeatureServices::EndMassSet() {
    FirstException failure;
    failure.Try([this] { GetFeatureChangeObserverManagerRef().EndMassSet(); });
    failure.Try([this] { EndMassSetTransaction(); });
    failure.Close();
}
// Leaves without throwing, so it can be used while another exception is under way. The manager's
// call stands outside the try: an exception from it would end the program. The transaction is
// closed with the same argument as after a normal end.
void DataModelFeatureServices::AbandonMassSet() noexcept {
    GetFeatureChangeObserverManagerRef().AbandonMassSet();
    try {
        EndMassSetTransaction();
    } catch (...) {  // an observer that was told of an undo
    }
}
void DataModelFeatureServices::EndMassSetTransaction() {
    // The first test keeps the count from falling below 0 when there is nothing to end. The count
    // is already 0 while CloseLevel runs, so a mass set begun from there opens a transaction of
    // its own.
    if (openMassSets_ > 0 && --openMassSets_ == 0)
        GetTransactionManagerRef().CloseLevel(massSetTransaction_, true);
}
void DataModelFeatureServices::NotifyObservers() { GetFeatureChangeObserverManagerRef().NotifyObservers(); }

// Undo.

void DataModelFeatureServices::RecordTransactions() { GetTransactionManagerRef().RecordTransactions(); }
bool DataModelFeatureServices::CanUndo() { return GetTransactionManagerRef().CanUndo(); }
// The transaction belongs to the returned object; a caller must keep that object in a variable for
// as long as its changes last.
TransactionRef DataModelFeatureServices::GetOpenTransactionRef() {
    return TransactionRef(GetTransactionManagerRef(), false);
}
TransactionRef DataModelFeatureServices::GetOpenGroupTransactionRef() {
    return TransactionRef(GetTransactionManagerRef(), true);
}
TransactionRef DataModelFeatureServices::GetOpenDeviceTransactionRef() {
    return TransactionRef(GetTransactionManagerRef(), TransactionKind::kOfTheDevice);
}
void DataModelFeatureServices::UndoLastTransaction() { GetTransactionManagerRef().UndoLastTransaction(); }

// Validation.

void DataModelFeatureServices::ExecuteCapabilitiesValidationOnCurrentSettings(
    EnforceRequiredFeaturesEnum enforcement) {
    // The context lasts to the end of the function and so covers the whole validation, as it does
    // in the function for the defaults.
    ExecutionContextLifetime const context(
        {31540, "DataModelFeatureServices::ExecuteCapabilitiesValidationOnCurrentSettings"});
    ExecuteCapabilitiesValidationOnSettings(GetCurrentSettingsRef(), SETTINGS_VALIDATOR_CORRECT, enforcement);
}
void DataModelFeatureServices::ExecuteCapabilitiesValidationOnDefaults(
    EnforceRequiredFeaturesEnum enforcement) {
    ExecutionContextLifetime const context(
        {31538, "DataModelFeatureServices::ExecuteCapabilitiesValidationOnDefaults"});
    // Works on the active defaults; other kinds of default settings are not passed to the
    // validator here.
    ExecuteCapabilitiesValidationOnSettings(GetDefaultSettingsRef().GetSettings(DEFAULT_SETTINGS_ACTIVE),
                                            SETTINGS_VALIDATOR_CORRECT, enforcement);
}

// Other forms of settings.

std::unique_ptr<AttributeFilter> DataModelFeatureServices::CreateAttributeFilter(
    FeaturesParticipatingInFormatEnum set, IncludeOrExcludeContextsEnum contexts,
    IncludeOrExcludeFeaturesEnum features) {
    // The drv:: is needed: inside the class the member of the same name hides the free function.
    // This adds the model's policies and mode to what the caller chose.
    return drv::CreateAttributeFilter(GetFeaturePoliciesRef(), GetDataModelMode(), set, contexts, features);
}
std::unique_ptr<AttributeBytesListTranslator> DataModelFeatureServices::GetAttributeBytesListTranslator(
    std::unique_ptr<AttributeFilter> filter) {
    // The filter moves into the translator, so the caller's pointer is null afterwards.
    return std::make_unique<AttributeBytesListTranslator>(std::move(filter), GetCurrentSettingsRef(), this);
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
    // Contexts are included here, while the filter that GetKpifTranslator makes from a set
    // excludes them.
    return std::make_unique<AttributeBytesListTranslator>(
        CreateAttributeFilter(set, IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE),
        GetDefaultSettingsRef().GetSettings(kind), this);
}
std::unique_ptr<KpifTranslator> DataModelFeatureServices::GetKpifTranslator(
    std::unique_ptr<AttributeFilter> filter) {
    return std::make_unique<KpifTranslator>(*this, std::move(filter));
}
std::unique_ptr<KpifTranslator> DataModelFeatureServices::GetKpifTranslator(
    FeaturesParticipatingInFormatEnum set) {
    return GetKpifTranslator(CreateAttributeFilter(set, IOECONTEXT_EXCLUSIVE, IOEFE_INCLUSIVE));
}
void DataModelFeatureServices::AssignCurrentSettingsToThisSettings(Settings& target,
                                                                   FeaturesParticipatingInFormatEnum set,
                                                                   IncludeOrExcludeContextsEnum contexts,
                                                                   IncludeOrExcludeFeaturesEnum features) {
    ExecutionContextLifetime const context(
        {31580, "DataModelFeatureServices::AssignCurrentSettingsToThisSettings"});
    // The importer is built on the target and reads from the current settings, so data flows out
    // of the model. The temporary importer and its filter are gone after this statement.
    SettingsImporter(CreateAttributeFilter(set, contexts, features), target)
        .ImportSettings(GetCurrentSettingsRef(), {});
}

}  // namespace drv
