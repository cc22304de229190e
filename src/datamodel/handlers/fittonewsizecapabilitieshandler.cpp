#include "datamodel/handlers/fittonewsizecapabilitieshandler.h"

#include "constraintengine/stating/constraintsintegrator.h"
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/handlers/mediasizes.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kJobType = FeatureNamed("kdrv-job-type");
constexpr tagFeatureEnum kAnchor = FeatureNamed("kdrv-anchor-point");

void AddConstraints(IConstraintsIntegratorMkII& constraints) {
    auto const add = [&](Condition const& trigger, Condition const& target, DisableBehaviorEnum disabled) {
        constraints.AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(trigger, target, disabled));
    };
    add(Condition(kJobType, EQUAL_TO, ValueNamed(kJobType, "fax")),
        Condition(kFitToNewSize, EQUAL_TO, kUnspecified), DBE_DISABLE_CONTROLS);
    Condition const isChosen(kFitToNewSize, NOT_EQUAL_TO, ValSet{kUnspecified, kMixedSizes});
    add(isChosen, Condition(kAnchor, EQUAL_TO, ValueNamed(kAnchor, "drv-anchor-point-center")),
        DBE_DISABLE_NOTHING);
    add(isChosen, Condition(kScaling, EQUAL_TO, kScaledAutomatically), DBE_DISABLE_NOTHING);
    add(isChosen,
        Condition(kHonorOutputSize, EQUAL_TO, ValueNamed(kHonorOutputSize, "honor-last-output-size-true")),
        DBE_DISABLE_NOTHING);
}

}  // namespace

FitToNewSizeCapabilitiesHandler::FitToNewSizeCapabilitiesHandler()
    : fitToNewSize_(kFitToNewSize), outputSize_(GetOutputSizePath()) {}

void FitToNewSizeCapabilitiesHandler::RegisterForIntegrateSourceDataChanges(
    DataModelObserverInterfaces& observers) {
    observers.RegisterObserver(*this, SETTINGS_CAPABILITIES, GetPlainSizePath(),
                               FEAT_CHANGE_SUPPORTED_CHANGED, OBSERVER_PRIORITY_FEATURES_SUPPORTED_SYNC);
}

void FitToNewSizeCapabilitiesHandler::IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) {
    Handler::IntegrateSourceData(integrator);
    for (tagFeatureEnum const layout : {FeatureNamed("kdrv-page-layout"), FeatureNamed("kdrv-booklet"),
                                        FeatureNamed("kdrv-page-layout-outlines")})
        if (!capabilities_->IsSupported(FeatureIdWithContext(layout))) return;
    isActive_ = true;
    capabilities_->AddSupportedFeature(FeatureIdWithContext(), kFitToNewSize, kMergeItems);
    integrator.GetDefaultSettings().GetOptionFeature(kFitToNewSize).SetValue(ValueId(kUnspecified));
    AddConstraints(integrator.GetConstraintsIntegrator());
}

void FitToNewSizeCapabilitiesHandler::RegisterForCurrentSettingsChanges(
    DataModelObserverInterfaces& observers) {
    if (!isActive_) return;
    for (auto const& path : {fitToNewSize_, outputSize_})
        observers.RegisterObserver(*this, SETTINGS_CURRENT, path, FEAT_CHANGE_VALUE_CHANGED,
                                   OBSERVER_PRIORITY_FEATURES_SUPPORTED_SYNC);
}

void FitToNewSizeCapabilitiesHandler::ProcessNotification(INotification const& notification, unsigned) {
    if (!isActive_) return;
    bool hasSupportChanged = false, hasChoiceChanged = false;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        if (change.GetSettingsInstanceId() == SETTINGS_CAPABILITIES)
            hasSupportChanged = true;
        else if (change.GetSettingIdWithContext() == fitToNewSize_)
            hasChoiceChanged = true;
    });
    if (hasSupportChanged) capabilities_->LinkCapabilities(fitToNewSize_, GetPlainSizePath());
    if (!services_ || GetOrigin(notification) == ChangeOrigin::kUndo) return;

    OptionFeatureRef choice = services_->GetOptionFeature(fitToNewSize_);
    OptionFeatureRef output = services_->GetOptionFeature(outputSize_);
    if (hasChoiceChanged && IsOneSize(choice.GetValue())) Set(output, choice.GetValue());
    if (hasChoiceChanged && choice.GetValue().GetValueEnum() == kMixedSizes) Set(choice, ValueId());
    // The output doesn't take the size while the job has its paper by name. A size without a name is no
    // choice, unless the printer offers that.
    ValueId const size = output.GetValue();
    if (choice.GetValue().GetValueEnum() != kUnspecified && choice.GetValue() != size)
        Set(choice, IsOneSize(size) && size.GetValueEnum() != kUnnamedSize ? size : ValueId());
}

}  // namespace drv
