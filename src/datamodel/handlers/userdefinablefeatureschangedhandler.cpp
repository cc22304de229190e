/*
 * Lets users define paper names in each collection where they may define "media". It listens to
 * the capabilities for changes in what is user-definable, and adds the name feature to the
 * collection that changed unless that collection is in kNameless or has it already.
 */
#include "datamodel/handlers/userdefinablefeatureschangedhandler.h"

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kMedia = FeatureNamed("media");
constexpr tagFeatureEnum kName = FeatureNamed("kdrv-media-or-media-key-name");

// These have no name for paper, but may inherit the list of a collection that has.
constexpr tagFeatureEnum kNameless[] = {FeatureNamed("media-size"), kMediaCollection,
                                        FeatureNamed("kdrv-effective-col"),
                                        FeatureNamed("kdrv-application-col")};

}  // namespace

void UserDefinableFeaturesChangedHandler::RegisterForIntegrateSourceDataChanges(
    DataModelObserverInterfaces& observers) {
    // The wildcard is needed because any collection may gain the feature.
    observers.RegisterObserver(*this, SETTINGS_CAPABILITIES, FeatureIdWithContext(kAnyFeature),
                               FEAT_CHANGE_USER_DEFINABLE_FEATURES_CHANGED,
                               OBSERVER_PRIORITY_FEATURES_SUPPORTED_SYNC);
}

void UserDefinableFeaturesChangedHandler::ProcessNotification(INotification const& notification, unsigned) {
    // Without capabilities there is nothing to ask or to extend.
    if (!capabilities_) return;
    ForEachFeatureChange(notification, [this](FeatureChangeNotification const& change) {
        FeatureIdWithContext const collection(change.GetSettingIdWithContext());
        tagFeatureEnum const feature = collection.GetFeatureId().GetFeatureEnum();
        // The last condition also ends a possible loop: should the addition be reported to this
        // handler in turn, the name is found and nothing more is added.
        if (std::find(std::begin(kNameless), std::end(kNameless), feature) == std::end(kNameless) &&
            capabilities_->IsSupportingUserDefinedValues(collection, kMedia) &&
            !capabilities_->IsSupportingUserDefinedValues(collection, kName))
            capabilities_->AddUserDefinableFeature(collection, kName, kMergeItems);
    });
}

}  // namespace drv
