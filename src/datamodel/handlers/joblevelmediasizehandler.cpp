#include "datamodel/handlers/joblevelmediasizehandler.h"

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/handlers/mediasizes.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kLastApplicationSize = FeatureNamed("kdrv-last-ui-app-media-size-option");
constexpr tagValueEnum kHonored = ValueNamed(kHonorOutputSize, "honor-last-output-size-true");
constexpr tagValueEnum kNotHonored = ValueNamed(kHonorOutputSize, "honor-last-output-size-false");

}  // namespace

JobLevelMediaSizeHandler::JobLevelMediaSizeHandler()
    : application_(GetApplicationSizePath()), output_(GetOutputSizePath()), plain_(GetPlainSizePath()) {}

void JobLevelMediaSizeHandler::RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) {
    observers.RegisterObserver(*this, SETTINGS_CURRENT, application_, FEAT_CHANGE_VALUE_CHANGED,
                               OBSERVER_PRIORITY_DELAYED);
}

void JobLevelMediaSizeHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    for (auto const& path : {application_, output_, plain_})
        observers.RegisterObserver(*this, SETTINGS_CURRENT, path, FEAT_CHANGE_VALUE_CHANGED,
                                   OBSERVER_PRIORITY_FEATURE_SYNC);
    observers.RegisterObserver(*this, EVENT_POST_IMPORT_SAVED_SETTINGS_PRE_NOTIFICATION,
                               OBSERVER_PRIORITY_EVENT_DEFAULT);
}

void JobLevelMediaSizeHandler::ProcessNotification(INotification const& notification, unsigned priority) {
    if (!services_) return;
    if (dynamic_cast<EventNotification const*>(&notification)) return PrintOnSavedApplicationSize();
    if (priority == OBSERVER_PRIORITY_DELAYED) return PrintOnNewApplicationSize();

    bool hasApplicationChanged = false, hasOutputChanged = false;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        hasApplicationChanged |= change.GetSettingIdWithContext() == application_;
        hasOutputChanged |= change.GetSettingIdWithContext() == output_;
    });
    // An output size that has gone says nothing; the others may have come in the same load.
    if ((hasApplicationChanged || hasOutputChanged) && GetOption(output_).IsSpecified())
        FollowApplicationOrOutputSize(hasOutputChanged);
    else
        FollowPlainSize();
}

OptionFeatureRef JobLevelMediaSizeHandler::GetOption(FeatureIdWithContext const& path) const {
    return services_->GetOptionFeature(path);
}

// Whether the job is printed on the size chosen last, also when the application changes its own.
bool JobLevelMediaSizeHandler::IsOutputSizeHonored() const {
    return GetOption(FeatureIdWithContext(kHonorOutputSize)).GetValue().GetValueEnum() == kHonored;
}

void JobLevelMediaSizeHandler::FollowApplicationOrOutputSize(bool hasOutputChanged) {
    ValueId const output = GetOption(output_).GetValue();
    if (hasOutputChanged && output.GetValueEnum() == kMixedSizes) Set(GetOption(application_), output);

    bool const isScaled =
        GetOption(FeatureIdWithContext(kScaling)).GetValue().GetValueEnum() == kScaledAutomatically;
    bool const isApplications = output == GetOption(application_).GetValue();
    if (isApplications && !isScaled)
        Set(GetOption(FeatureIdWithContext(kHonorOutputSize)), ValueId(kNotHonored));
    if (!isApplications || isScaled || capabilities_->IsRequired(plain_) ||
        capabilities_->IsSupported(
            GetPath({FeatureNamed("client-default-attributes-col"), kMediaCollection, kMediaSize})))
        Set(GetOption(plain_), output);
    else
        SetIsSpecified(GetOption(plain_), false);
}

void JobLevelMediaSizeHandler::FollowPlainSize() {
    ValueId const plain = GetOption(plain_).GetValue();
    if (plain.GetValueEnum() != kUnspecified) return Set(GetOption(output_), plain);
    ValueId const application = GetOption(application_).GetValue();
    if (application.GetValueEnum() == kUnspecified) return;
    Set(GetOption(output_), application);
    Set(GetOption(FeatureIdWithContext(kHonorOutputSize)), ValueId(kNotHonored));
}

void JobLevelMediaSizeHandler::PrintOnNewApplicationSize() {
    ValueId const size = GetOption(application_).GetValue();
    OptionFeatureRef last = GetOption(FeatureIdWithContext(kLastApplicationSize));
    if (IsOutputSizeHonored() || size.GetValueEnum() == kUnspecified || size == last.GetValue()) return;
    Set(GetOption(output_), size);
    last.SetValue(size);
}

void JobLevelMediaSizeHandler::PrintOnSavedApplicationSize() {
    ValueId const size = GetOption(application_).GetValue();
    if (GetOption(FeatureIdWithContext(kHonorOutputSize)).GetValue().GetValueEnum() != kNotHonored ||
        size.GetValueEnum() == kUnspecified)
        return;
    ListOfFeaturesRef const from = services_->GetListOfFeatures(*application_.GetContext());
    Dimension width, length;
    MassSet massSet(*services_);
    Set(GetOption(output_), size);
    if (from.GetDimensionFeature(GetPath({kMediaSize, kWidth})).GetValue(width) &&
        from.GetDimensionFeature(GetPath({kMediaSize, kLength})).GetValue(length))
        SetSides(services_->GetListOfFeatures(*output_.GetContext()), width, length);
    massSet.Close();
}

}  // namespace drv
