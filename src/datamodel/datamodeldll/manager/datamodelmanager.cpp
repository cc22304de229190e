// Who owns what, and what each part is made of.
#include "datamodel/datamodeldll/manager/datamodelmanager.h"

#include <cstdio>

#include "base/executioncontext.h"
#include "constraintengine/engine/stateinfomanager.h"
#include "datamodel/datamodeldll/enginehost/constraintenginemkiihost.h"
#include "datamodel/datamodeldll/manager/owndatasources.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/handlers/requiredfeaturehandler.h"
#include "datamodel/namedpaper/namedpaperservices.h"
#include "datamodel/restrictions/cbrservices.h"
#include "datamodel/specialpages/specialpagesservices.h"
#include "datamodel/translators/filters/policyfilters.h"
#include "datamodel/translators/settingsimporter.h"
#include "datamodel/translators/validation/settingsvalidator.h"
#include "datamodel/translators/xml/kcaptranslator.h"

namespace drv {

// Makes the parts of one printer's data model on demand and leads calls between them. Most getters
// hand a factory to a LazyPart, and the factory asks other getters for what its part needs, so one
// call can bring up a chain: the transaction manager asks for the current settings, and these for
// the feature policies. Validation and the reset to the driver's defaults write inside a
// transaction and, within it, a MassSet that they close themselves. The constructor hands the
// unfinished model to OwnDataSources, whose constructor must not yet use members declared below
// ownSources_.
DataModelManager::DataModelManager(DataModelModeEnum mode, CKString dataFilesRootPath,
                                   ProductStringLoader const& texts, ApplicationFeatureServicesBase* host,
                                   bool isReadOnly, bool isPassive)
    : mode_(mode),
      isReadOnly_(isReadOnly),
      isPassive_(isPassive),
      dataFilesRootPath_(std::move(dataFilesRootPath)),
      texts_(texts),
      host_(host),
      ownSources_(std::make_unique<OwnDataSources>(*this, host)) {}

// The body runs before any member is destroyed, so the host is told while all parts still exist.
DataModelManager::~DataModelManager() {
    if (host_) host_->ForgetDataModel(*this);
}

// ownSources_ is set in the constructor and is const, so neither this getter nor the handler
// getters below need a null check on it.
FeatureContextTracker& DataModelManager::GetFeatureContextTrackerRef() { return ownSources_->contextTracker; }

IMediaSizeRangeConditionHandler* DataModelManager::GetMediaSizeRangeConditionHandler() {
    return ownSources_->handlerController.GetMediaSizeRangeConditionHandler();
}
IMediaSizeTypeConditionHandler* DataModelManager::GetMediaSizeTypeConditionHandler() {
    return ownSources_->handlerController.GetMediaSizeTypeConditionHandler();
}
ITrayMediaTypeHandler* DataModelManager::GetTrayMediaTypeHandler() {
    return ownSources_->handlerController.GetTrayMediaTypeHandler();
}

CapabilitiesManager& DataModelManager::GetCapabilitiesRef() {
    return capabilities_.Get([this] {
        return std::make_unique<CapabilitiesManager>(*this, mode_, isReadOnly_, changes_, &events_, host_);
    });
}

DefaultSettings& DataModelManager::GetDefaultSettingsRef() {
    return defaults_.Get([this] {
        return std::make_unique<DefaultSettings>(*this, GetFeaturePoliciesRef(), changes_, events_);
    });
}

Settings& DataModelManager::GetCurrentSettingsRef() {
    return currentSettings_.Get([this] {
        // The model itself goes in as the source of default values, so this factory doesn't ask
        // for the DefaultSettings part.
        return std::make_unique<Settings>(SettingsContext(SETTINGS_CURRENT,
                                                          {.changes = changes_,
                                                           .policies = GetFeaturePoliciesRef(),
                                                           .events = &events_,
                                                           .defaultValues = this,
                                                           .upgrades = &upgradeServices_},
                                                          IOECONTEXT_EXCLUSIVE));
    });
}

TransactionManager& DataModelManager::GetTransactionManagerRef() {
    return transactionManager_.Get([this] {
        // Constraints must not take what an undo brings back for new choices.
        return std::make_unique<TransactionManager>(GetCurrentSettingsRef(), events_, 1, [this] {
            // The engine is looked up at each undo, not when the manager is made. One that is made
            // later is still told, and an undo in a model without constraints doesn't make one.
            if (auto* const engine = constraintEngine_.Find()) engine->GetHost().PrepareUndo();
        });
    });
}

StatusFeatureManager& DataModelManager::GetStatusFeatureManager() {
    return statusFeatures_.Get([this] {
        // C++ leaves the order in which arguments are evaluated open. Taking this reference first
        // ensures that the capabilities exist before the defaults and current settings are asked
        // for.
        CapabilitiesManager& capabilities = GetCapabilitiesRef();
        return std::make_unique<StatusFeatureManager>(capabilities, capabilities,
                                                      capabilities.GetCapabilitiesSettings(),
                                                      GetDefaultSettingsRef(), GetCurrentSettingsRef());
    });
}

SupportedFeatureNotificationManager& DataModelManager::GetSupportedFeatureNotificationManager() {
    return supportedFeatures_.Get([this] {
        return std::make_unique<SupportedFeatureNotificationManager>(
            GetCurrentSettingsRef(), GetDefaultSettingsRef(), GetCapabilitiesRef(), changes_,
            GetFeaturePoliciesRef());
    });
}

RequiredFeatureHandler& DataModelManager::GetRequiredFeatureHandler() {
    return requiredFeatureHandler_.Get([this] {
        return std::make_unique<RequiredFeatureHandler>(*this, GetCapabilitiesRef(), GetCurrentSettingsRef());
    });
}

SpecialPagesServices& DataModelManager::GetSpecialPagesServices() {
    return specialPages_.Get([this] {
        // Inside the factory, so this context covers only the making of the part and not later
        // calls that find it made.
        ExecutionContextLifetime const context({31533, "DataModelManager::GetSpecialPagesServices"});
        return std::make_unique<SpecialPagesServices>(GetFeatureRefComponents());
    });
}

CbrServices& DataModelManager::GetCbrServices() {
    return cbrServices_.Get([this] {
        // cbrServices_ is the last member declared and so the first destroyed: the CBR source, the
        // model and the texts outlive it.
        return std::make_unique<CbrServices>(ownSources_->cbrSource, GetFeaturePoliciesRef(), *this, texts_);
    });
}
void DataModelManager::ImportCBRs(ByteBuffer const& reply) {
    // Until the model has started, this makes the engine if there is none, whatever the reply
    // holds. Later, null goes in, and the import has no integrator to give constraints to.
    GetCbrServices().ImportCbrXmlData(reply, areConstraintsTaken_ ? &GetConstraintsIntegrator() : nullptr);
}

NamedPaperServices& DataModelManager::GetNamedPaperServices() {
    return namedPapers_.Get([this] {
        // Both translators are handed over as unique pointers, one for the printer's stocks and
        // one for the user's, so the services don't share them with other callers.
        return std::make_unique<NamedPaperServices>(GetFeatureRefComponents(),
                                                    GetKcapTranslator(EKCAP_PRINTER_STOCKS),
                                                    GetKcapTranslator(EKCAP_USER_STOCKS));
    });
}

// Only those who state constraints make the engine.

ConstraintEngineMkII& DataModelManager::GetConstraintEngine() {
    return constraintEngine_.Get([this] {
        return std::make_unique<ConstraintEngineMkII>(
            SharedPtr<IConstraintEngineMkIIHost>(new ConstraintEngineMkIIHost(*this, texts_)));
    });
}
// Null as long as nobody has stated a constraint, so callers must check. Asking doesn't make the
// engine.
IStateInfoManager const* DataModelManager::GetStateInfoManagerPtr() const {
    auto* const engine = constraintEngine_.Find();
    return engine ? engine->GetStateInfoManager().Get() : nullptr;
}
void DataModelManager::ClearPrevious() {
    if (auto* const engine = constraintEngine_.Find()) engine->GetHost().ClearPrevious();
}
void DataModelManager::PrepareReset() {
    if (auto* const engine = constraintEngine_.Find()) engine->GetHost().PrepareReset();
}
// Unlike ClearPrevious and PrepareReset, this makes the engine when there is none, because the
// alias needs a place to be kept.
void DataModelManager::AddOptionConstrAlias(FeatureIdWithContext const& path, ValueId const& value,
                                            FeatureIdWithContext const& aliasPath,
                                            ValueId const& aliasValue) {
    GetConstraintEngine().GetStateInfoManager()->AddOptionConstrAlias(path, value, aliasPath, aliasValue);
}

XmlConstraintServices DataModelManager::GetXmlConstraintServices() {
    return XmlConstraintServices({.engine = GetConstraintEngine(),
                                  .sizeRanges = GetMediaSizeRangeConditionHandler(),
                                  .sizeTypes = GetMediaSizeTypeConditionHandler(),
                                  .trays = GetTrayMediaTypeHandler()});
}
void DataModelManager::ImportXmlConstraints(ByteBuffer const& document) {
    GetXmlConstraintServices().ImportXmlConstraints(document);
}
void DataModelManager::ImportXmlConstraints(CKString const& path) {
    CKString mistake;
    // The method returns nothing, so a false answer shows only as this line on stderr, and the
    // caller goes on as after a good import.
    if (!GetXmlConstraintServices().ImportXmlConstraints(path, &mistake))
        std::fprintf(stderr, "%s\n", mistake.ToUtf8().c_str());
}

ListOfFeaturesRef DataModelManager::GetDefaultSettings() {
    // Follows servedDefaults_, which can change, while the supplemental getter below names a fixed
    // kind.
    return GetDefaultSettingsRef().GetFeatures(servedDefaults_);
}
ListOfFeaturesRef DataModelManager::GetSupplementalDefaultSettings() {
    return GetDefaultSettingsRef().GetFeatures(DEFAULT_SETTINGS_SUPPLEMENTAL);
}

void DataModelManager::ExecuteCapabilitiesValidationOnSettings(Settings& settings,
                                                               SettingsValidatorModeEnum mode,
                                                               EnforceRequiredFeaturesEnum enforcement) {
    // Leaves before a transaction is opened, so a passive model keeps its settings as they are.
    if (isPassive_) return;
    TransactionRef const transaction(GetTransactionManagerRef(), TransactionKind::kOfTheLastChange);
    // Declared after the transaction and so destroyed before it: the corrections stay within that
    // transaction even when an exception ends the method.
    MassSet massSet(*this);
    SettingsValidator(GetCapabilitiesRef(),
                      std::make_unique<SettingsValidationAttributeFilter>(
                          GetFeaturePoliciesRef(), IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE),
                      settings)
        .ValidateSettings(mode, enforcement);
    // Opened only after the validator has finished, so 31550 marks the closing of the mass set and
    // not the corrections.
    ExecutionContextLifetime const context(
        {31550, "DataModelManager::ExecuteCapabilitiesValidationOnSettings"});
    massSet.Close();
}

void DataModelManager::ProcessNotification(INotification const& notification, unsigned) {
    // Notifications of other types give null here and are ignored.
    auto const* const event = dynamic_cast<EventNotification const*>(&notification);
    if (!event) return;
    // A size of the user's own changes. So do his papers on it, also those that nobody has asked for yet.
    if (event->GetEventId() != EVENT_DRIVER_DEFAULT_ALL) return GetNamedPaperServices().PrepareEdit();
    // The user wants the driver's defaults back.
    constexpr char kReset[] = "DataModelManager::ProcessNotification";
    ExecutionContextLifetime const context({31547, kReset});
    TransactionRef const transaction = GetOpenTransactionRef();  // one undo takes back the reset alone
    // Holds the copy and the first correction together until Close below, within the reset's
    // transaction.
    MassSet massSet(*this);
    FirstException failure;  // of an observer: the reset is made whole
    {
        ExecutionContextLifetime const copy({31548, kReset});
        failure.Try([&] {
            // Copies the active defaults, not those that servedDefaults_ names, and only what the
            // filter lets through.
            SettingsImporter(
                CreateAttributeFilter(FPE_DRIVER_DEFAULTS_FEATURES, IOECONTEXT_EXCLUSIVE, IOEFE_INCLUSIVE),
                GetCurrentSettingsRef())
                .ImportSettings(GetDefaultSettingsRef().GetSettings(DEFAULT_SETTINGS_ACTIVE), {});
        });
        // The first of two corrections. It runs while the mass set is open and enforces required
        // features at once; the second follows the delivery and enforces them by notification.
        failure.Try(
            [&] { ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_AT_ONCE); });
        // Comes after the copied values are corrected and before observers hear that the reset is
        // complete. Without an engine it does nothing.
        PrepareReset();
        // This event has another id than the one that starts a reset, so it can't start a second
        // one through this method.
        failure.Try([&] { ProcessEvent(EventNotification(EVENT_DRIVER_DEFAULT_ALL_COMPLETED)); });
    }
    {
        // The 31548 context has ended with its block. What observers do during Close runs under
        // 31549, inside the outer 31547.
        ExecutionContextLifetime const delivery({31549, kReset});
        failure.Try([&] { massSet.Close(); });
    }
    ExecutionContextLifetime const validation({31541, kReset});
    failure.Try(
        [&] { ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION); });
    // Comes after both corrections, so that they don't run over the size it sets.
    failure.Try([&] { ownSources_->mediaHandler.ResetOutputSizeToMatchApplicationSize(); });
    // Must stay last: a failure kept by an earlier Try comes out here, when no step is left to
    // skip.
    failure.Close();
}

}  // namespace drv
