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
    for (auto const& path : {application_, output_})
        observers.RegisterObserver(*this, SETTINGS_CURRENT, path, FEAT_CHANGE_VALUE_CHANGED,
                                   OBSERVER_PRIORITY_DELAYED);
}

void JobLevelMediaSizeHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    for (auto const& path : {application_, output_, plain_, FeatureIdWithContext(kHonorOutputSize),
                             FeatureIdWithContext(kScaling)})
        observers.RegisterObserver(*this, SETTINGS_CURRENT, path, FEAT_CHANGE_VALUE_CHANGED,
                                   OBSERVER_PRIORITY_FEATURE_SYNC);
    observers.RegisterObserver(*this, EVENT_POST_IMPORT_SAVED_SETTINGS_PRE_NOTIFICATION,
                               OBSERVER_PRIORITY_EVENT_DEFAULT);
}

void JobLevelMediaSizeHandler::ProcessNotification(INotification const& notification, unsigned priority) {
    if (!services_) return;
    if (dynamic_cast<EventNotification const*>(&notification)) return PrintOnSavedApplicationSize();
    if (services_->AreSettingsPutBack()) return;

    Changes changes;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        SettingIdWithContext const& path = change.GetSettingIdWithContext();
        (path == application_                             ? changes.ofApplication
         : path == output_                                ? changes.ofOutput
         : path == plain_                                 ? changes.ofPlain
         : path.GetSetting().GetFeatureEnum() == kScaling ? changes.ofScaling
                                                          : changes.ofHonor) = true;
    });
    if (priority == OBSERVER_PRIORITY_DELAYED) {
        if (changes.ofApplication) PrintOnNewApplicationSize(changes);
        return;
    }
    // An output size that has gone says nothing; the others may have come in the same load.
    bool const hasSizeChanged = changes.ofApplication || changes.ofOutput;
    if ((hasSizeChanged || (changes.ofScaling && !changes.ofPlain)) && GetOption(output_).IsSpecified())
        FollowApplicationOrOutputSize(changes);
    else if (hasSizeChanged || changes.ofPlain)
        FollowPlainSize(changes);
}

OptionFeatureRef JobLevelMediaSizeHandler::GetOption(FeatureIdWithContext const& path) const {
    return services_->GetOptionFeature(path);
}

// Whether the job is printed on the size chosen last, also when the application changes its own.
bool JobLevelMediaSizeHandler::IsOutputSizeHonored() const {
    return GetOption(kHonorOutputSize).GetValue().GetValueEnum() == kHonored;
}

// A load also brings the size that the application had last.
bool JobLevelMediaSizeHandler::IsApplicationSizeNew() const {
    return GetOption(application_).GetValue() != GetOption(kLastApplicationSize).GetValue();
}

bool JobLevelMediaSizeHandler::IsScaled() const {
    return GetOption(kScaling).GetValue().GetValueEnum() == kScaledAutomatically;
}

// Whether printers must be told the output size beside the application's.
bool JobLevelMediaSizeHandler::IsPlainSizeNeeded() const {
    return IsScaled() || GetOption(output_).GetValue() != GetOption(application_).GetValue() ||
           capabilities_->IsRequired(plain_) ||
           capabilities_->IsSupported(
               {FeatureNamed("client-default-attributes-col"), kMediaCollection, kMediaSize});
}

void JobLevelMediaSizeHandler::FollowApplicationOrOutputSize(Changes const& changes) {
    ValueId const output = GetOption(output_).GetValue();
    // A choice changes the output size first, and the plain size follows. A load brings both, and the
    // application's size is then as it was beside them.
    bool const isChosen = changes.ofOutput && !changes.ofApplication &&
                          !(changes.ofPlain && GetOption(plain_).GetValue() == output);
    if (isChosen && output.GetValueEnum() == kMixedSizes) Set(GetOption(application_), output);

    bool const isApplications = output == GetOption(application_).GetValue();
    bool const hasSizeChanged = (changes.ofApplication && IsApplicationSizeNew()) || changes.ofOutput;
    // Who chooses the application's size gives up one of his own. A load brings more than that.
    if (isApplications && !IsScaled() && hasSizeChanged && !changes.ofPlain && !changes.ofHonor)
        Set(GetOption(kHonorOutputSize), ValueId(kNotHonored));
    if (IsPlainSizeNeeded())
        Set(GetOption(plain_), output);
    else if (hasSizeChanged && (!changes.ofPlain || GetOption(plain_).GetValue() != output))
        SetIsSpecified(GetOption(plain_), false);
}

void JobLevelMediaSizeHandler::FollowPlainSize(Changes const& changes) {
    ValueId const plain = GetOption(plain_).GetValue();
    if (plain.GetValueEnum() != kUnspecified) return Set(GetOption(output_), plain);
    ValueId const application = GetOption(application_).GetValue();
    if (application.GetValueEnum() == kUnspecified) return;
    Set(GetOption(output_), application);
    // Who clears the plain size gives up one of his own, too.
    if (!changes.ofApplication && !changes.ofOutput && !changes.ofHonor && !changes.ofScaling)
        Set(GetOption(kHonorOutputSize), ValueId(kNotHonored));
    if (IsPlainSizeNeeded()) Set(GetOption(plain_), application);
}

void JobLevelMediaSizeHandler::PrintOnNewApplicationSize(Changes const& changes) {
    ValueId const size = GetOption(application_).GetValue();
    if (size.GetValueEnum() == kUnspecified || !IsApplicationSizeNew()) return;
    if (!IsOutputSizeHonored() && !changes.ofOutput)  // a load may bring the output size, too
        Set(GetOption(output_), size);
    GetOption(kLastApplicationSize).SetValue(size);
}

void JobLevelMediaSizeHandler::PrintOnSavedApplicationSize() {
    ValueId const size = GetOption(application_).GetValue();
    if (GetOption(kHonorOutputSize).GetValue().GetValueEnum() != kNotHonored ||
        size.GetValueEnum() == kUnspecified)
        return;
    ListOfFeaturesRef const from = services_->GetListOfFeatures(*application_.GetContext());
    Dimension width, length;
    MassSet massSet(*services_);
    Set(GetOption(output_), size);
    if (from.GetDimensionFeature({kMediaSize, kWidth}).GetValue(width) &&
        from.GetDimensionFeature({kMediaSize, kLength}).GetValue(length))
        SetSides(services_->GetListOfFeatures(*output_.GetContext()), width, length);
    massSet.Close();
}

}  // namespace drv
