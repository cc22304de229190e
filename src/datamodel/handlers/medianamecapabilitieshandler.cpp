/*
 * Keeps three settings in step with "media": a place that supports it gets the switch, the name
 * and the list origin beside it, and a place that does not loses them. Registration asks for
 * changes in the support of "media", and UpdateCapabilities then decides for one place from what
 * is supported there at that moment.
 */
#include "datamodel/handlers/medianamecapabilitieshandler.h"

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kMedia = FeatureNamed("media");
constexpr tagFeatureEnum kUseByName = FeatureNamed("kdrv-use-media-by-name");
constexpr tagFeatureEnum kName = FeatureNamed("kdrv-media-or-media-key-name");
constexpr tagFeatureEnum kOrigin = FeatureNamed("kdrv-named-paper-list-origin");

}  // namespace

void MediaNameCapabilitiesHandler::RegisterForIntegrateSourceDataChanges(
    DataModelObserverInterfaces& observers) {
    RegisterForSupportOf({kMedia}, observers);
}

void MediaNameCapabilitiesHandler::UpdateCapabilities(FeatureIdWithContext const& place) {
    if (!capabilities_->IsSupported(place, kMedia)) {
        // A place need not have all three, so each is looked up before it is removed.
        for (tagFeatureEnum const member : {kName, kOrigin, kUseByName})
            if (capabilities_->IsSupported(place, member))
                capabilities_->RemoveFeatureCapability({place, member});
        return;
    }
    capabilities_->AddListOfFeaturesSupportedCapability(place, {kUseByName, kName, kOrigin}, kMergeItems);
    // It repeats "media" or the key of a description, which say what the names may be.
    capabilities_->AddUserDefinableFeature(place, kName, kMergeItems);
    capabilities_->AddOptionsCapability(
        {place, kOrigin},
        {ValueNamed(kOrigin, "named-paper-printer"), ValueNamed(kOrigin, "named-paper-user")}, kMergeItems);
    // Of the three, the switch alone gets a default here: off, so that paper is described until a
    // name is chosen.
    ListOfFeaturesRef const defaults = integrator_->GetSupplementalDefaultSettings();
    defaults.GetBooleanFeature(*defaults.GetAppropriateFeatureForDefaults({place, kUseByName}))
        .SetValue(false);
}

}  // namespace drv
