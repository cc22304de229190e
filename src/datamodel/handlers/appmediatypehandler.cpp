#include "datamodel/handlers/appmediatypehandler.h"

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/handlers/differences.h"
#include "datamodel/handlers/paths.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kPreviousType = FeatureNamed("kdrv-prev_media-type");

FeatureIdWithContext GetTypePath() {
    return GetPath({FeatureNamed("kdrv-effective-col"), kMediaCollection, FeatureNamed("media-type")});
}

}  // namespace

void AppMediaTypeHandler::RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) {
    observers.RegisterObserver(*this, SETTINGS_CAPABILITIES, GetTypePath(), FEAT_CHANGE_SUPPORTED_CHANGED,
                               OBSERVER_PRIORITY_FEATURES_SUPPORTED_SYNC);
}

void AppMediaTypeHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    observers.RegisterObserver(*this, SETTINGS_CURRENT, GetTypePath(), FEAT_CHANGE_VALUE_CHANGED,
                               OBSERVER_PRIORITY_FEATURE_DEFAULT);
}

void AppMediaTypeHandler::ProcessNotification(INotification const& notification, unsigned) {
    bool hasSupportChanged = false, hasTypeChanged = false;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        (change.GetSettingsInstanceId() == SETTINGS_CAPABILITIES ? hasSupportChanged : hasTypeChanged) = true;
    });
    if (hasSupportChanged && capabilities_ && capabilities_->IsSupported(GetTypePath()))
        capabilities_->AddSupportedFeature({}, kPreviousType, kMergeItems);
    if (hasTypeChanged && services_) RememberType();
}

void AppMediaTypeHandler::RememberType() {
    ValueId const type = services_->GetOptionFeature(GetTypePath()).GetValue();
    auto const setting = services_->GetOptionFeature(FeatureIdWithContext(kPreviousType));
    ValueId previousType = setting.GetValue();
    if (type != ValueId()) {
        // A load or an undo brings the previous type, too.
        if (type != type_ && type_ != ValueId() && previousType == previousType_) previousType = type_;
        if (previousType == type) previousType = ValueId();  // it was changed unseen, while no type counted
        Set(setting, previousType);
        type_ = type;
    }
    previousType_ = previousType;
}

}  // namespace drv
