/*
 * Withdraws capabilities when the output unit, the productivity pack or the print engine gets a
 * new value. Registration watches these three under the installed options, and a notification says
 * only which of them changed. The value itself is then read from the current settings, and each
 * option has its own condition and its own step. The steps work on the shared capabilities and
 * only remove or narrow them. Both the services and the capabilities must be set before a
 * notification has any effect.
 */
#include "datamodel/handlers/installableoptionscapabilityhandler.h"

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/valuefeaturerefs.h"
#include "datamodel/handlers/paths.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kInstalled = FeatureNamed("installable-options-actual-col");
constexpr tagFeatureEnum kOutputUnit = FeatureNamed("installable-output-delivery-unit-actual");
constexpr tagFeatureEnum kProductivityPack = FeatureNamed("installable-productivity-pack-actual");
constexpr tagFeatureEnum kPrintEngine = FeatureNamed("installable-print-engine-actual");
constexpr tagFeatureEnum kMedia = FeatureNamed("media");
constexpr tagFeatureEnum kSidesCoated = FeatureNamed("kdrv-media-sides-coated");

// The caller gets a list of its own, so it can remove capabilities while it loops over the places.
std::vector<FeatureIdWithContext> GetContexts(ICapabilitiesIntegrator const& capabilities,
                                              tagFeatureEnum feature) {
    std::vector<FeatureIdWithContext> contexts;
    capabilities.GetAllSupportedContextsForFeature(feature, contexts);
    return contexts;
}

// No coated paper goes through these finishers.
bool IsUnitWithoutCoatedPaper(tagValueEnum unit) {
    return unit == ValueNamed(kOutputUnit, "professional-mff") ||
           unit == ValueNamed(kOutputUnit, "professional-plus-mff");
}

// Registering and unregistering both go through this list, so that they name the same paths. A
// fourth option added here also needs its own condition in ProcessNotification.
template <class Call>
void ForEachWatchedOption(Call const& call) {
    for (tagFeatureEnum const option : {kOutputUnit, kProductivityPack, kPrintEngine})
        call(GetPath({kInstalled, option}));
}

}  // namespace

void InstallableOptionsCapabilityHandler::RegisterForCurrentSettingsChanges(
    DataModelObserverInterfaces& observers) {
    ForEachWatchedOption([&](FeatureIdWithContext const& option) {
        observers.RegisterObserver(*this, SETTINGS_CURRENT, option,
                                   OBSERVER_PRIORITY_FEATURES_SUPPORTED_SYNC);
    });
}

void InstallableOptionsCapabilityHandler::UnregisterForCurrentSettingsChanges(
    DataModelObserverInterfaces& observers) {
    ForEachWatchedOption([&](FeatureIdWithContext const& option) {
        observers.UnregisterObserver(*this, SETTINGS_CURRENT, option,
                                     OBSERVER_PRIORITY_FEATURES_SUPPORTED_SYNC);
    });
}

void InstallableOptionsCapabilityHandler::ProcessNotification(INotification const& notification, unsigned) {
    if (!capabilities_ || !services_) return;
    std::set<tagFeatureEnum> changed;
    // One notification can bring several changes. The name of the option without its path is
    // enough, as the three differ in name.
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        changed.insert(change.GetSettingIdWithContext().GetSetting().GetFeatureEnum());
    });
    auto const getOption = [this](tagFeatureEnum option) {
        return services_->GetOptionFeature(GetPath({kInstalled, option})).GetValue();
    };
    MassSet massSet(*services_);
    // It matters only that the printer has a setting for the productivity pack, not what that is
    // set to.
    if (changed.contains(kOutputUnit) && IsUnitWithoutCoatedPaper(getOption(kOutputUnit).GetValueEnum()) &&
        capabilities_->IsSupported(GetPath({kInstalled, kProductivityPack})))
        RemoveCoatings();
    // Anything but "installed" counts here, also a pack without a value. The print engine below
    // works the other way round: only "single" limits the width.
    if (changed.contains(kProductivityPack) &&
        getOption(kProductivityPack) != ValueId(ValueNamed(kProductivityPack, "installed")))
        RemoveNamesOfPaper();
    if (changed.contains(kPrintEngine) &&
        getOption(kPrintEngine) == ValueId(ValueNamed(kPrintEngine, "single")))
        LimitWidth();
    massSet.Close();
}

void InstallableOptionsCapabilityHandler::RemoveCoatings() {
    // The places are those that have kSidesCoated. The other three members are taken from the same
    // collection, beside it.
    for (FeatureIdWithContext const& media : GetContexts(*capabilities_, kSidesCoated))
        for (tagFeatureEnum const member :
             {kSidesCoated, FeatureNamed("media-front-coating"), FeatureNamed("media-back-coating"),
              FeatureNamed("kdrv-media-coating")})
            capabilities_->RemoveFeatureCapability({media, member});
}

void InstallableOptionsCapabilityHandler::RemoveNamesOfPaper() {
    // Each place is one that holds "media". The key and the description lie a level deeper, in the
    // media collection of that place.
    for (FeatureIdWithContext const& place : GetContexts(*capabilities_, kMedia)) {
        for (tagFeatureEnum const member : {FeatureNamed("media-key"), FeatureNamed("media-description")})
            capabilities_->RemoveFeatureCapability({{place, kMediaCollection}, member});
        // These three lie beside the collection, so their path has no kMediaCollection.
        for (tagFeatureEnum const member :
             {FeatureNamed("kdrv-use-media-by-name"), FeatureNamed("kdrv-media-or-media-key-name"),
              FeatureNamed("kdrv-named-paper-list-origin")})
            capabilities_->RemoveFeatureCapability({place, member});
    }
}

void InstallableOptionsCapabilityHandler::LimitWidth() {
    FeatureIdWithContext const width =
        GetPath({kMediaCollection, FeatureNamed("media-size"), FeatureNamed("x-dimension")});
    Dimension const widest(470, kMillimetre);
    RangeOfDimension range;
    // Without a range there is nothing to limit, and a printer that is narrower already keeps its
    // own. A range from 100 to 660 mm is passed on as 100 to 470, while one from 100 to 330 stays
    // as it is.
    if (capabilities_->GetDimensionRange(width, range) && range.GetUpperBound() > widest)
        capabilities_->AddDimensionRangeCapability(width, {range.GetLowerBound(), widest});
}

}  // namespace drv
