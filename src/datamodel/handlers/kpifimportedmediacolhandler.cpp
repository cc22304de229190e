#include "datamodel/handlers/kpifimportedmediacolhandler.h"

#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/handlers/differences.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

void KpifImportedMediaColHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    for (EventEnum const event : {EVENT_PRE_IMPORT_KPIF, EVENT_POST_IMPORT_KPIF})
        observers.RegisterObserver(*this, event, OBSERVER_PRIORITY_EVENT_DEFAULT);
    observers.RegisterObserver(*this, SETTINGS_CURRENT,
                               FeatureIdWithContext{kAnyFeature, FeatureNamed("media")},
                               FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_REQUIRED_FEATURE_ENFORCEMENT);
}

void KpifImportedMediaColHandler::ProcessNotification(INotification const& notification, unsigned) {
    if (auto const* const event = dynamic_cast<EventNotification const*>(&notification))
        isImporting_ = event->GetEventId() == EVENT_PRE_IMPORT_KPIF;
    if (!isImporting_ || !services_) return;
    ForEachFeatureChange(notification, [this](FeatureChangeNotification const& change) {
        FeatureIdWithContext const media(change.GetSettingIdWithContext());
        if (services_->GetOptionFeature(media).IsSpecified())
            SetIsSpecified(services_->GetListOfFeatures({*media.GetContext(), kMediaCollection}), false);
    });
}

}  // namespace drv
