#include "datamodel/handlers/kpifimportedmediacolhandler.h"

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/handlers/joblevelmediasizehandler.h"
#include "datamodel/handlers/mediapaths.h"
#include "datamodel/handlers/mediasizes.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kMedia = FeatureNamed("media");
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagFeatureEnum kTrays = FeatureNamed("input-trays-col");  // no ticket tells what is in them

}  // namespace

void KpifImportedMediaColHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    observers.RegisterObserver(*this, EVENT_PRE_IMPORT_KPIF, OBSERVER_PRIORITY_EVENT_DEFAULT);
    for (auto const& path : {FeatureIdWithContext{kAnyFeature, kMedia}, GetPlainSizePath()})
        observers.RegisterObserver(*this, SETTINGS_CURRENT, path, FEAT_CHANGE_VALUE_CHANGED,
                                   OBSERVER_PRIORITY_REQUIRED_FEATURE_ENFORCEMENT);
}

void KpifImportedMediaColHandler::ProcessNotification(INotification const& notification, unsigned) {
    if (!services_) return;
    if (dynamic_cast<EventNotification const*>(&notification)) {
        wasNamed_ = services_->GetOptionFeature(kMedia).IsSpecified();
        return ForgetOldPaper();
    }
    if (GetOrigin(notification) != ChangeOrigin::kJobTicket) return;
    bool const hasSize = services_->GetListOfFeatures({kMediaCollection, kMediaSize}).IsSpecified();
    ForEachFeatureChange(notification, [this](FeatureChangeNotification const& change) {
        FeatureIdWithContext const media(change.GetSettingIdWithContext());
        if (media.GetFeatureId() != FeatureId(kMedia)) return;
        FeatureIdWithContext const place = *media.GetContext();
        ListOfFeaturesRef description = services_->GetListOfFeatures({place, kMediaCollection});
        if (services_->GetOptionFeature(media).IsSpecified())
            SetIsSpecified(description, false);
        else if (place.IsFeatJob() && wasNamed_ && IsPutAside(description))
            // Nobody says which paper. The description is from before the name.
            description.SetToDefaultValue();
    });
    if (hasSize) return;
    // Before a printer that must be told a size gets its usual one.
    Set(services_->GetOptionFeature(kFitToNewSize), ValueId());  // it would keep the output size
    PrintOnApplicationSize(*services_, *capabilities_);
}

void KpifImportedMediaColHandler::ForgetOldPaper() {
    std::vector<FeatureIdWithContext> collections;
    services_->GetAllContextsForFeature(kSizeOption, collections);
    MassSet massSet(*services_);
    for (FeatureIdWithContext const& collection : collections) {
        OptionFeatureRef name = services_->GetOptionFeature({collection, kSizeOption});
        if (IsUsersMedia(collection) && !collection.Contains(FeatureId(kTrays)) && name.Exists())
            name.SetIsSpecified(false);  // also of a cover that is off
    }
    // A type chosen for such a cover would pass for a choice when the ticket brings the cover back.
    services_->GetAllContextsForFeature(kMediaType, collections);
    for (FeatureIdWithContext const& collection : collections) {
        OptionFeatureRef type = services_->GetOptionFeature({collection, kMediaType});
        if (collection.Contains(FeatureId(kEffectiveCol)) && type.Exists() &&
            !services_->GetListOfFeatures(*collection.GetContext()->GetContext()).IsSpecified())
            type.SetIsSpecified(false);
    }
    massSet.Close();
}

}  // namespace drv
