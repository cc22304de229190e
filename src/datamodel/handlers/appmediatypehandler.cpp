/*
 * Keeps the media type that was chosen before the present one in a setting of its own. The handler
 * registers for changes in the type's support and in both settings. ProcessNotification first sums
 * up a whole notification in three flags and then acts on them. Between notifications type_ holds
 * the last type seen, which RememberType compares with the present one and then replaces.
 */
#include "datamodel/handlers/appmediatypehandler.h"

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/handlers/differences.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kPreviousType = FeatureNamed("kdrv-prev_media-type");

FeatureIdWithContext GetTypePath() {
    return {FeatureNamed("kdrv-effective-col"), kMediaCollection, FeatureNamed("media-type")};
}

}  // namespace

void AppMediaTypeHandler::RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) {
    observers.RegisterObserver(*this, SETTINGS_CAPABILITIES, GetTypePath(), FEAT_CHANGE_SUPPORTED_CHANGED,
                               OBSERVER_PRIORITY_FEATURES_SUPPORTED_SYNC);
}

void AppMediaTypeHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    // The previous type is watched only to learn whether it came along with a new type. A change
    // of it alone sets a flag and leads to nothing further.
    for (FeatureIdWithContext const& setting : {GetTypePath(), FeatureIdWithContext(kPreviousType)})
        observers.RegisterObserver(*this, SETTINGS_CURRENT, setting, FEAT_CHANGE_VALUE_CHANGED,
                                   OBSERVER_PRIORITY_FEATURE_DEFAULT);
}

void AppMediaTypeHandler::ProcessNotification(INotification const& notification, unsigned) {
    bool hasSupportChanged = false, hasTypeChanged = false, hasPreviousTypeChanged = false;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        if (change.GetSettingsInstanceId() == SETTINGS_CAPABILITIES)
            hasSupportChanged = true;
        else
            (change.GetSettingIdWithContext() == GetTypePath() ? hasTypeChanged : hasPreviousTypeChanged) =
                true;
    });
    // The previous type is offered only where the type itself is supported.
    if (hasSupportChanged && capabilities_ && capabilities_->IsSupported(GetTypePath()))
        capabilities_->AddSupportedFeature({}, kPreviousType, kMergeItems);
    // A load, a reset or an undo brings the previous type, too. An undo tells only what it changes.
    if (hasTypeChanged && services_)
        RememberType(hasPreviousTypeChanged || GetOrigin(notification) == ChangeOrigin::kUndo);
}

void AppMediaTypeHandler::RememberType(bool isPreviousTypeKnown) {
    ValueId const type = services_->GetOptionFeature(GetTypePath()).GetValue();
    // An unspecified type leaves type_ alone, so going from A to none to B still makes A the
    // previous type.
    if (type == ValueId()) return;
    auto const setting = services_->GetOptionFeature(kPreviousType);
    ValueId previousType = setting.GetValue();
    // With A in type_ and B now chosen, A becomes the previous type. While type_ is still empty,
    // or if the previous type is already known, the stored one is kept.
    if (type != type_ && type_ != ValueId() && !isPreviousTypeKnown) previousType = type_;
    if (previousType == type) previousType = ValueId();  // it was changed unseen, while no type counted
    Set(setting, previousType);
    type_ = type;
}

}  // namespace drv
