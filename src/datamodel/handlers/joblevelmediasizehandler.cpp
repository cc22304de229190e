#include "datamodel/handlers/joblevelmediasizehandler.h"

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/handlers/mediasizes.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kLastApplicationSize = FeatureNamed("kdrv-last-ui-app-media-size-option");

FeatureIdWithContext GetPlainSides() { return {kMediaCollection, kMediaSize}; }
FeatureIdWithContext GetApplicationSide(tagFeatureEnum side) {
    return {FeatureIdWithContext(*GetApplicationSizePath().GetContext(), kMediaSize), side};
}

}  // namespace

JobLevelMediaSizeHandler::JobLevelMediaSizeHandler()
    : application_(GetApplicationSizePath()), output_(GetOutputSizePath()), plain_(GetPlainSizePath()) {}

void JobLevelMediaSizeHandler::RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) {
    for (auto const& path : {application_, GetApplicationSide(kWidth), GetApplicationSide(kLength), output_})
        observers.RegisterObserver(*this, SETTINGS_CURRENT, path, FEAT_CHANGE_VALUE_CHANGED,
                                   OBSERVER_PRIORITY_DELAYED);
}

void JobLevelMediaSizeHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    for (auto const& path : {application_, output_, plain_, GetPlainSides(),
                             FeatureIdWithContext(kHonorOutputSize), FeatureIdWithContext(kScaling)})
        observers.RegisterObserver(*this, SETTINGS_CURRENT, path, FEAT_CHANGE_VALUE_CHANGED,
                                   OBSERVER_PRIORITY_FEATURE_SYNC);
    observers.RegisterObserver(*this, EVENT_POST_IMPORT_SAVED_SETTINGS_PRE_NOTIFICATION,
                               OBSERVER_PRIORITY_EVENT_DEFAULT);
}

void JobLevelMediaSizeHandler::ProcessNotification(INotification const& notification, unsigned priority) {
    if (!services_) return;
    if (dynamic_cast<EventNotification const*>(&notification)) return PrintOnSavedApplicationSize();
    if (GetOrigin(notification) == ChangeOrigin::kUndo) return;

    Changes changes;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        SettingIdWithContext const& path = change.GetSettingIdWithContext();
        (path.StartsWith(*application_.GetContext())      ? changes.ofApplication
         : path == output_                                ? changes.ofOutput
         : path == plain_                                 ? changes.ofPlain
         : path == GetPlainSides()                        ? changes.ofPlainSides
         : path.GetSetting().GetFeatureEnum() == kScaling ? changes.ofScaling
                                                          : changes.ofHonor) = true;
    });
    if (priority == OBSERVER_PRIORITY_DELAYED) {
        if (changes.ofApplication) PrintOnNewApplicationSize(changes);
        return;
    }
    if (IsPaperPutAside()) return;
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

// As while the job has its paper by name. Its description comes back as it is then.
bool JobLevelMediaSizeHandler::IsPaperPutAside() const {
    return !services_->GetListOfFeatures(*output_.GetContext()).IsSpecified() &&
           !services_->GetListOfFeatures(*plain_.GetContext()).IsSpecified();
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

// Whether printers must be told the output size beside the application's. Without names, both may differ.
bool JobLevelMediaSizeHandler::IsPlainSizeNeeded() const {
    ValueId const output = GetOption(output_).GetValue();
    return IsScaled() || output != GetOption(application_).GetValue() ||
           output.GetValueEnum() == kUnnamedSize || capabilities_->IsRequired(plain_) ||
           capabilities_->IsRequired(GetPlainSides()) ||
           capabilities_->IsSupported(
               {FeatureNamed("client-default-attributes-col"), kMediaCollection, kMediaSize});
}

// The sides follow from the name, if there is one.
void JobLevelMediaSizeHandler::Follow(FeatureIdWithContext const& from, FeatureIdWithContext const& to) {
    ValueId const size = GetOption(from).GetValue();
    if (size.GetValueEnum() != kUnnamedSize) return Set(GetOption(to), size);
    MassSet massSet(*services_);  // whoever follows the name also takes the sides
    CopySize(services_->GetListOfFeatures(*from.GetContext()),
             services_->GetListOfFeatures(*to.GetContext()));
    massSet.Close();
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
        Follow(output_, plain_);
    else if (hasSizeChanged && (!changes.ofPlain || GetOption(plain_).GetValue() != output))
        SetIsSpecified(GetOption(plain_), false);
}

void JobLevelMediaSizeHandler::FollowPlainSize(Changes const& changes) {
    ValueId const plain = GetOption(plain_).GetValue();
    if (plain.GetValueEnum() != kUnspecified) return Follow(plain_, output_);
    if (changes.ofPlainSides && services_->GetListOfFeatures(GetPlainSides()).IsSpecified())
        return;  // a job ticket has brought them, and the name will follow
    ValueId const application = GetOption(application_).GetValue();
    if (application.GetValueEnum() == kUnspecified) return;
    Follow(application_, output_);
    // Who clears the plain size gives up one of his own, too.
    if (!changes.ofApplication && !changes.ofOutput && !changes.ofHonor && !changes.ofScaling)
        Set(GetOption(kHonorOutputSize), ValueId(kNotHonored));
    if (IsPlainSizeNeeded()) Follow(application_, plain_);
}

void JobLevelMediaSizeHandler::PrintOnNewApplicationSize(Changes const& changes) {
    ValueId const size = GetOption(application_).GetValue();
    ValueId output;
    GetOption(output_).GetValue(output);
    bool const isNew = IsApplicationSizeNew();
    bool const mayHaveNewSides = size.GetValueEnum() == kUnnamedSize && output == size;
    if (size.GetValueEnum() == kUnspecified || !(isNew || mayHaveNewSides)) return;
    bool const isPutAside = IsPaperPutAside();
    // An own size that is the application's now is given up, as where no paper was put aside.
    if (isPutAside && isNew && output == size && !IsScaled())
        Set(GetOption(kHonorOutputSize), ValueId(kNotHonored));
    if (!IsOutputSizeHonored() && !changes.ofOutput) {  // a load may bring the output size, too
        if (isPutAside) {
            PrintOnApplicationSizeLater();
        } else {
            Follow(application_, output_);
            // Whoever follows the name doesn't hear of new sides alone.
            if (mayHaveNewSides && GetOption(plain_).GetValue() == size) Follow(output_, plain_);
        }
    }
    GetOption(kLastApplicationSize).SetValue(size);
}

// Nobody answers changes in paper that was put aside, and the sides that come back with it count.
void JobLevelMediaSizeHandler::PrintOnApplicationSizeLater() {
    MassSet massSet(*services_);
    for (FeatureIdWithContext const& size : {output_, plain_})
        CopySize(services_->GetListOfFeatures(*application_.GetContext()),
                 services_->GetListOfFeatures(*size.GetContext()));
    // Whether printers must be told will be clear when the paper is back.
    GetOption(plain_).SetIsSpecified(false);
    services_->GetListOfFeatures(GetPlainSides()).SetIsSpecified(false);
    massSet.Close();
}

void JobLevelMediaSizeHandler::PrintOnSavedApplicationSize() {
    if (GetOption(kHonorOutputSize).GetValue().GetValueEnum() != kNotHonored ||
        !GetOption(application_).IsSpecified())
        return;
    if (IsPaperPutAside()) return PrintOnApplicationSizeLater();
    ListOfFeaturesRef const application = services_->GetListOfFeatures(*application_.GetContext());
    MassSet massSet(*services_);
    CopySize(application, services_->GetListOfFeatures(*output_.GetContext()));
    // The plain size has come with the load, too.
    if (ListOfFeaturesRef const plain = services_->GetListOfFeatures(*plain_.GetContext());
        IsPlainSizeNeeded()) {
        CopySize(application, plain);
    } else {
        SetIsSpecified(plain.GetOptionFeature(kSizeOption), false);
        SetIsSpecified(plain.GetListOfFeatures(kMediaSize), false);
    }
    massSet.Close();
}

}  // namespace drv
