#include "datamodel/handlers/printkpifdatasource.h"

#include <optional>

#include "constraintengine/conditions/simplecondition.h"
#include "constraintengine/stating/constraintsintegrator.h"
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/handlers/differences.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kTicket = FeatureNamed("kdrv-print-kpif");
constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
constexpr tagFeatureEnum kHasInserts = FeatureNamed("kdrv-one-or-more-inserts");
constexpr tagFeatureEnum kExceptions = FeatureNamed("page-overrides");
constexpr tagFeatureEnum kHasExceptions = FeatureNamed("kdrv-one-or-more-exceptions");
constexpr tagFeatureEnum kHold = FeatureNamed("hold-for-authentication");
constexpr tagValueEnum kHoldForUser = ValueNamed(kHold, "user-id");
constexpr tagFeatureEnum kOrderCount = FeatureNamed("media-order-count");

struct Registration {
    SettingsEnum settings;
    tagFeatureEnum feature;
    FeatureChangeEnum change;
};
constexpr Registration kRegistrations[] = {
    {SETTINGS_CAPABILITIES, kJobFeature, FEAT_CHANGE_SUPPORTED_FEATURES_CHANGED},
    {SETTINGS_CAPABILITIES, kTicket, FEAT_CHANGE_SUPPORTED_FEATURES_CHANGED},
    {SETTINGS_DEFAULT, kTicket, FEAT_CHANGE_VALUE_CHANGED},
};

// The settings that the printer takes from tickets. None: it takes all of them.
FeatureIdSet GetTicketFeatures(ICapabilitiesIntegrator const& capabilities) {
    FeatureIdSet features;
    auto const sets = capabilities.GetSupportedFeatureSets(kTicket, false);
    for (std::size_t i = 0; i < sets.GetNumSharedFeatureIdSets(); ++i) {
        FeatureIdSet const& set = sets.GetSharedFeatureIdSetRef(i).GetFeatures();
        features.insert(set.begin(), set.end());
    }
    return features;
}

// A cover, or another collection that a job may be without.
bool IsReasonByItself(FeatureId const& feature) {
    return feature.GetUniqueSyntax() == AVTE_LISTOFATTRIBUTES && feature.GetFeatureEnum() != kMediaCollection;
}

// Why a job needs a ticket. Empty for a setting that by itself is no reason, such as a user's name.
struct Reason {
    Condition isThere, isMissing;
    ConstraintMkIIOptions options = CT_INTERATTRIBUTE_RESTRICTION;
};

Reason MakeReason(ConstrainableFeature const& feature, tagComparisonEnum comparison, auto value) {
    return {Condition(feature, comparison, value),
            Condition(feature, SimpleCondition::GetInverseComparisonEnum(comparison), value,
                      CONDITION_TRUE_IF_FEATURE_UNSUPPORTED)};
}

Reason GetReason(FeatureId const& feature) {
    switch (feature.GetFeatureEnum()) {
        case kInserts:
            return MakeReason(kHasInserts, EQUAL_TO, true);
        case kExceptions:
            return MakeReason(kHasExceptions, EQUAL_TO, true);
        case kHold:
            return MakeReason(kHold, EQUAL_TO, kHoldForUser);
        case kMediaCollection:
            return MakeReason({kMediaCollection, kOrderCount}, NOT_EQUAL_TO, kUnspecified);
        default:
            break;
    }
    if (!IsReasonByItself(feature)) return {};
    // The ticket comes before these in the engine's order, so a restriction wouldn't move it.
    Reason reason = MakeReason(feature, NOT_EQUAL_TO, kUnspecified);
    reason.options = CT_INTERATTRIBUTE_PREFERENCE;
    return reason;
}

}  // namespace

void PrintKpifDataSource::RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) {
    for (auto const& [settings, feature, change] : kRegistrations)
        observers.RegisterObserver(*this, settings, FeatureIdWithContext(feature), change,
                                   OBSERVER_PRIORITY_FEATURE_DEFAULT);
}

void PrintKpifDataSource::UnregisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) {
    for (auto const& [settings, feature, change] : kRegistrations)
        observers.UnregisterObserver(*this, settings, FeatureIdWithContext(feature), change,
                                     OBSERVER_PRIORITY_FEATURE_DEFAULT);
    AddConstraints();
}

// Preferences only answer changes, and the defaults may have a cover from the start on.
void PrintKpifDataSource::UnregisterForCurrentSettingsChanges(DataModelObserverInterfaces&) {
    ICapabilitiesIntegrator const& capabilities = integrator_->GetCapabilitiesIntegrator();
    if (!capabilities.IsSupported(kTicket)) return;
    for (auto const& feature : GetTicketFeatures(capabilities))
        if (IsReasonByItself(*feature) && services_->GetListOfFeatures(*feature).IsSpecified())
            Set(services_->GetBooleanFeature(kTicket), true);
}

// Whatever was reported: the default follows from what the printer takes.
void PrintKpifDataSource::ProcessNotification(INotification const&, unsigned) {
    ICapabilitiesIntegrator const& capabilities = integrator_->GetCapabilitiesIntegrator();
    std::optional<bool> wanted, present;
    if (capabilities.IsSupported(kTicket)) wanted = GetTicketFeatures(capabilities).empty();
    auto setting = integrator_->GetDefaultSettings().GetBooleanFeature(kTicket);
    bool value = false;
    if (setting.IsSpecified() && setting.GetValue(value)) present = value;
    if (wanted == present) return;
    setting.SetValue(wanted.value_or(false));
    if (!wanted) setting.SetIsSpecified(false);
}

// Each reason brings the ticket. None takes it away when it goes, as there may be others: that is left to the
// last constraint, for jobs that have no reason at all.
void PrintKpifDataSource::AddConstraints() {
    ICapabilitiesIntegrator const& capabilities = integrator_->GetCapabilitiesIntegrator();
    if (!capabilities.IsSupported(kTicket)) return;
    auto const add = [&](Condition const& trigger, bool hasTicket, ConstraintMkIIOptions const& options) {
        integrator_->GetConstraintsIntegrator().AddConstraintDefinition(
            MakeShared<ConstraintMkIIDefinition>(trigger, Condition(kTicket, EQUAL_TO, hasTicket), options));
    };
    Condition areAllMissing;
    for (auto const& feature : GetTicketFeatures(capabilities)) {
        Reason const reason = GetReason(*feature);
        if (reason.isThere.IsEmpty()) continue;
        add(reason.isThere, true, reason.options | RB_PREVENT_ROLLBACK);
        areAllMissing = areAllMissing | reason.isMissing;
    }
    if (!areAllMissing.IsEmpty()) add(areAllMissing, false, CT_INTERATTRIBUTE_PREFERENCE);
}

}  // namespace drv
