// How a data model starts: from its sources to settings that are complete, consistent and told to everybody.
#include "base/executioncontext.h"
#include "datamodel/datamodeldll/enginehost/featureorder.h"
#include "datamodel/datamodeldll/manager/datamodelmanager.h"
#include "datamodel/datamodeldll/manager/owndatasources.h"
#include "datamodel/datamodeldll/services/datasource.h"
#include "datamodel/handlers/requiredfeaturehandler.h"
#include "datamodel/translators/validation/settingsvalidator.h"

namespace drv {

namespace {

using Sources = std::vector<DataSource*>;

// Collects the sources, has them fill the defaults and capabilities, then derives the current
// settings from the defaults and opens the model to events. PopulateFromSourceData runs the two
// halves in a fixed order: IntegrateSources must end the population of the defaults before
// StartCurrentSettings takes them over. Both walk the same list phase by phase, so one phase is
// done for all sources before the next begins. Within each half, changes gather in a mass set that
// is closed at a chosen point.
constexpr char kStart[] = "DataModelManager::PopulateFromSourceData";

// One operation of every source, in a context that tells in which phase an exception came.
template <class Call>
void ForEachSource(Sources const& sources, std::uint32_t contextId, char const* phase, Call call) {
    // A source may add to the caller's list, but not to this phase.
    for (std::size_t i = 0, size = sources.size(); i < size; ++i) {
        ExecutionContextLifetime const context({contextId, phase});
        // Indexing stays valid if the list grows and moves its memory. With 5 entries and 2 more
        // added during a call, the loop still makes 5 calls.
        call(*sources[i]);
    }
}

// Sources may provide others, and these others again: level after level they come to the end of the list.
void AddProvidedSources(Sources& sources) {
    // Holds one whole level, which keeps the order breadth first. If A provides C, B provides D
    // and C provides E, then A, B becomes A, B, C, D, E.
    Sources added;
    for (DataSource* const source : Sources(sources)) {
        // Starts empty for each source, so none sees or reorders what another one has provided.
        Sources provided;
        source->ProvideAdditionalDataSourceObjects(provided);
        added.insert(added.end(), provided.begin(), provided.end());
    }
    // Ends the recursion at the first level that provides nothing. Duplicates are not filtered
    // out, so sources must not provide each other in a circle.
    if (added.empty()) return;
    AddProvidedSources(added);
    sources.insert(sources.end(), added.begin(), added.end());
}

}  // namespace

// Extends the caller's vector itself, and the entries added here point into *ownSources_, so they
// are valid only as long as that object.
void DataModelManager::PopulateFromSourceData(std::vector<DataSource*>& sources, bool addsOwnSources) {
    ExecutionContextLifetime const context({31519, kStart});
    if (isPassive_) changes_.BeginMassSet();  // for good: nobody hears of anything
    OwnDataSources& own = *ownSources_;
    if (addsOwnSources) {  // those that others ask for, too; handlerController brings all further handlers
        sources.push_back(&own.jobTypeHandler);
        sources.push_back(&own.lumenoModelHandler);
        sources.push_back(&own.finisherProfileHandler);
        sources.push_back(&own.perfectBindingHandler);
        sources.push_back(&own.printWith);
        sources.push_back(&own.mediaHandler);
        sources.push_back(&own.specialPagesSource);
        sources.push_back(&own.printKpifSource);
        sources.push_back(&own.cbrSource);
        sources.push_back(&own.resolutionHandler);
        sources.push_back(&own.imageOverlayHandler);
        sources.push_back(&own.handlerController);
        sources.push_back(&own.kpifCapabilitiesHandler);
    }
    // These two take part whatever addsOwnSources says. They must be in the list before
    // AddProvidedSources, which asks only the entries it finds there.
    sources.push_back(&own.contextTracker);
    sources.push_back(&own.upgradeHandler);
    AddProvidedSources(sources);

    IntegrateSources(sources);
    StartCurrentSettings(sources);

    // Registered after both halves, so that these events cannot reach the manager through this
    // registration while the model is half filled.
    RegisterObserver(*this, EVENT_DRIVER_DEFAULT_ALL, OBSERVER_PRIORITY_EVENT_DEFAULT);
    for (EventEnum const event :
         {EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_NEW, EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_MODIFIED})
        RegisterObserver(*this, event, OBSERVER_PRIORITY_EVENT_PRIVILEGED);
    ExecutionContextLifetime const ready({31545, kStart});
    ProcessEvent(EventNotification(EVENT_CAN_UPDATE_CURRENT_SETTINGS_AFTER_DATA_MODEL_INIT));
}

// The sources add what the printer can do and what settings start with.
void DataModelManager::IntegrateSources(Sources const& sources) {
    {
        ExecutionContextLifetime const context({31520, kStart});
        // A phase of its own: if each source registered just before it integrated, the first ones
        // would already have added things when the later ones began to listen.
        ForEachSource(sources, 31526,
                      "DataModelManager::AllowDataSourcesToRegisterForIntegrateSourceDataChanges",
                      [this](DataSource& source) { source.RegisterForIntegrateSourceDataChanges(*this); });
        ForEachSource(
            sources, 31526,
            "DataModelManager::AllowDataSourcesToSaveSourceDataIntegratorInterfacesReferenceForUpgrade"
            "Handling",
            [this](DataSource& source) {
                source.SaveSourceDataIntegratorInterfacesReferenceForUpgradeHandling(*this);
            });
        // Opened after the registrations and closed by hand below, so that the additions of all
        // sources are delivered together.
        MassSet massSet(*this);
        {
            ExecutionContextLifetime const loop(
                {31523, "DataModelManager::IntegrateSourceDataFromDataSources"});
            ForEachSource(sources, 31528, "DataModelManager::IntegrateSourceDataFromDataSources",
                          [this](DataSource& source) { source.IntegrateSourceData(*this); });
        }
        {
            ExecutionContextLifetime const supported({31521, kStart});
            // Needs the contributions of all sources, and still belongs to the open mass set.
            auto& manager = GetSupportedFeatureNotificationManager();
            manager.InitializeSupportedFeatures(SETTINGS_DEFAULT);
            manager.Initialize(SETTINGS_DEFAULT);
        }
        {
            ExecutionContextLifetime const end({31532, kStart});
            // Closed here and not by the destructor: delivery has to come before the population
            // ends and while the sources are still registered.
            massSet.Close();
            GetDefaultSettingsRef().EndPopulation();
            servedDefaults_ = DEFAULT_SETTINGS_ACTIVE;
            GetCapabilitiesRef().MarkCapabilitiesPopulated();
        }
        ForEachSource(sources, 31527,
                      "DataModelManager::AllowDataSourcesToUnregisterForIntegrateSourceDataChanges",
                      [this](DataSource& source) { source.UnregisterForIntegrateSourceDataChanges(*this); });
        // The result is dropped. The call matters for its moment, before StartCurrentSettings
        // fills the current settings.
        GetSpecialPagesServices();  // which follow the current settings from now on
    }
}

// From now on constraints are at work, and no more can be stated.
void DataModelManager::InitializeConstraintEngine() {
    auto* const engine = constraintEngine_.Find();
    // A model without an engine simply starts without constraints.
    if (!engine) return;
    ExecutionContextLifetime const context({31535, "DataModelManager::InitializeConstraintEngine"});
    // The order is handed over before Initialize, after which the engine is at work.
    engine->SetFeatureOrder(GetFeatureOrder());
    engine->Initialize();
    engine->GetHost().PrepareReset();
}

// The current settings become the defaults, the sources adjust them, and constraints and capabilities put
// them in order.
void DataModelManager::StartCurrentSettings(Sources const& sources) {
    ExecutionContextLifetime const context({31522, kStart});
    // Lasts until the method returns, so the corrections made by validation count as changes of
    // the start, too.
    ChangesFrom const origin(ChangeOrigin::kStart, changes_);
    ForEachSource(sources, 31529,
                  "DataModelManager::AllowDataSourcesToRegisterForUpdateCurrentSettingsChanges",
                  [this](DataSource& source) { source.RegisterForCurrentSettingsChanges(*this); });
    ForEachSource(
        sources, 31526, "DataModelManager::AllowDataSourcesToSaveFeatureServicesReferenceForUpgradeHandling",
        [this](DataSource& source) { source.SaveFeatureServicesReferenceForUpgradeHandling(*this); });
    areConstraintsTaken_ = false;
    if (!isPassive_) InitializeConstraintEngine();
    GetRequiredFeatureHandler().StartEnforcingRequiredFeatures();
    // Observers registered without a change do not hear of this kind, only those that asked for
    // it.
    changes_.AddFeatureChangeNotification(SETTINGS_CURRENT, MakeShared<FeatureIdWithContext>(kJobFeature),
                                          FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED);
    // Spans the takeover of the defaults, the adjustments by the sources and the supported
    // features, so observers meet the combined result and not the steps between.
    MassSet massSet(changes_);
    {
        ExecutionContextLifetime const copy({31536, kStart});
        GetCurrentSettingsRef() = GetDefaultSettingsRef().GetSettings(DEFAULT_SETTINGS_ACTIVE);
        GetStatusFeatureManager().Activate();
    }
    {
        ExecutionContextLifetime const loop({31524, "DataModelManager::UpdateCurrentSettingsByDataSources"});
        // Runs in list order on one tree, so a later source meets what the earlier ones have set.
        ForEachSource(sources, 31530, "DataModelManager::UpdateCurrentSettingsByDataSources",
                      [this](DataSource& source) { source.UpdateCurrentSettings(*this); });
    }
    {
        ExecutionContextLifetime const supported({31525, kStart});
        auto& manager = GetSupportedFeatureNotificationManager();
        manager.InitializeSupportedFeatures(SETTINGS_CURRENT);
        manager.Initialize(SETTINGS_CURRENT);
        // Attached only now that both instances are initialized; the defaults were done in
        // IntegrateSources.
        manager.AttachToSettings(SETTINGS_DEFAULT);
        manager.AttachToSettings(SETTINGS_CURRENT);
    }
    {
        ExecutionContextLifetime const delivery({31537, kStart});
        massSet.Close();
    }
    {
        ExecutionContextLifetime const status({31651, kStart});
        ProcessEvent(EventNotification(EVENT_UPDATE_DATAMODEL_WITH_BIDI_STATUS_DURING_DATAMODEL_INIT));
        // The mass set is closed by now, so this delivers what the status event has changed,
        // before validation begins. In a passive model the outer mass set is still open and nobody
        // is told.
        NotifyObservers();
    }
    DefaultSettings& defaults = GetDefaultSettingsRef();
    {
        ExecutionContextLifetime const validation({31538, kStart});
        ExecuteCapabilitiesValidationOnSettings(defaults.GetSettings(DEFAULT_SETTINGS_ACTIVE),
                                                SETTINGS_VALIDATOR_CORRECT,
                                                ENFORCE_REQUIRED_FEATURES_AT_ONCE);
    }
    {
        // Runs with a mode of its own and without enforcement, so required members that are
        // missing here are not filled in.
        ExecutionContextLifetime const validation({31539, kStart});
        ExecuteCapabilitiesValidationOnSettings(defaults.GetSettings(DEFAULT_SETTINGS_SUPPLEMENTAL),
                                                SETTINGS_VALIDATOR_CORRECT_SUPPLEMENTAL,
                                                ENFORCE_REQUIRED_FEATURES_NOT);
    }
    {
        ExecutionContextLifetime const validation({31540, kStart});
        // Comes last of the three, when both trees of defaults have been corrected.
        ExecuteCapabilitiesValidationOnSettings(GetCurrentSettingsRef(), SETTINGS_VALIDATOR_CORRECT,
                                                ENFORCE_REQUIRED_FEATURES_AT_ONCE);
    }
    {
        ExecutionContextLifetime const complete({31544, kStart});
        ProcessEvent(EventNotification(EVENT_CURRENT_SETTINGS_FULLY_INITIALIZED));
    }
    // Follows the event above, so that sources which listen only during the start can still react
    // to it.
    ForEachSource(sources, 31531,
                  "DataModelManager::AllowDataSourcesToUnregisterForUpdateCurrentSettingsChanges",
                  [this](DataSource& source) { source.UnregisterForCurrentSettingsChanges(*this); });
}

}  // namespace drv
