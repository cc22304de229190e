#include "datamodel/handlers/joblevelmediasizehandler.h"

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/handlers/mediasizes.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kLastApplicationSize = FeatureNamed("kdrv-last-ui-app-media-size-option");

ListOfFeaturesRef GetPaper(FeatureServices& services, FeatureIdWithContext const& size) {
    return services.GetListOfFeatures(*size.GetContext());
}

bool IsScaled(FeatureServices& services) {
    return services.GetOptionFeature(kScaling).GetValue().GetValueEnum() == kScaledAutomatically;
}

std::vector<FeatureIdWithContext> GetWatchedSettings() {
    std::vector<FeatureIdWithContext> settings{kHonorOutputSize, kScaling};
    for (auto const& size : {GetApplicationSizePath(), GetOutputSizePath(), GetPlainSizePath()})
        std::ranges::copy(GetNameAndSides(*size.GetContext()), std::back_inserter(settings));
    return settings;
}

// Whether printers must be told the size on which the job is printed, beside the document's.
bool IsPlainSizeNeeded(FeatureServices& services, ICapabilitiesIntegrator const& capabilities,
                       ListOfFeaturesRef const& output) {
    ValueId const size = output.GetOptionFeature(kSizeOption).GetValue();
    return size.GetValueEnum() == kUnnamedSize ||  // others without a name can have other sides
           size != services.GetOptionFeature(GetApplicationSizePath()).GetValue() || IsScaled(services) ||
           capabilities.IsRequired(GetPlainSizePath()) ||
           capabilities.IsRequired(FeatureIdWithContext{kMediaCollection, kMediaSize}) ||
           capabilities.IsSupported(
               {FeatureNamed("client-default-attributes-col"), kMediaCollection, kMediaSize});
}

void TellPrinters(FeatureServices& services, ICapabilitiesIntegrator const& capabilities,
                  ListOfFeaturesRef const& output) {
    ListOfFeaturesRef const plain = GetPaper(services, GetPlainSizePath());
    if (IsPlainSizeNeeded(services, capabilities, output)) return CopySize(output, plain);
    PutAside(plain.GetOptionFeature(kSizeOption));
    PutAside(plain.GetListOfFeatures(kMediaSize));
}

}  // namespace

void PrintOnApplicationSize(FeatureServices& services, ICapabilitiesIntegrator const& capabilities) {
    if (!services.GetOptionFeature(GetApplicationSizePath()).IsSpecified()) return;
    MassSet massSet(services);
    ListOfFeaturesRef const application = GetPaper(services, GetApplicationSizePath());
    CopySize(application, GetPaper(services, GetOutputSizePath()));
    TellPrinters(services, capabilities, application);
    Set(services.GetOptionFeature(kHonorOutputSize), ValueId(kNotHonored));
    massSet.Close();
}

JobLevelMediaSizeHandler::JobLevelMediaSizeHandler()
    : application_(GetApplicationSizePath()),
      output_(GetOutputSizePath()),
      plain_(GetPlainSizePath()),
      watched_(*this, GetWatchedSettings()) {}

void JobLevelMediaSizeHandler::RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) {
    for (FeatureIdWithContext const& size : {application_, output_})
        for (FeatureIdWithContext const& path : GetNameAndSides(*size.GetContext()))
            observers.RegisterObserver(*this, SETTINGS_CURRENT, path, FEAT_CHANGE_VALUE_CHANGED,
                                       OBSERVER_PRIORITY_DELAYED);
}

void JobLevelMediaSizeHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    watched_.Register(observers);
    observers.RegisterObserver(*this, EVENT_POST_IMPORT_SAVED_SETTINGS_PRE_NOTIFICATION,
                               OBSERVER_PRIORITY_EVENT_DEFAULT);
}

void JobLevelMediaSizeHandler::ProcessNotification(INotification const& notification, unsigned priority) {
    if (!services_) return;
    if (dynamic_cast<EventNotification const*>(&notification)) {
        if (!IsOutputSizeHonored()) PrintOnApplicationSize(*services_, *capabilities_);
        return;
    }
    if (GetOrigin(notification) == ChangeOrigin::kUndo) return;

    Changes changes;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        SettingIdWithContext const& path = change.GetSettingIdWithContext();
        (path.StartsWith(*application_.GetContext()) ? changes.ofApplication
         : path.StartsWith(*output_.GetContext())    ? changes.ofOutput
         : path.StartsWith(*plain_.GetContext())     ? changes.ofPlain
         : path == FeatureIdWithContext(kScaling)    ? changes.ofScaling
                                                     : changes.ofHonor) = true;
    });
    priority == OBSERVER_PRIORITY_DELAYED ? FollowApplication(changes)
                                          : FollowOutputAndPlainSize(changes, GetOrigin(notification));
}

OptionFeatureRef JobLevelMediaSizeHandler::GetOption(FeatureIdWithContext const& path) const {
    return services_->GetOptionFeature(path);
}

bool JobLevelMediaSizeHandler::IsOutputSizeHonored() const {
    return GetOption(kHonorOutputSize).GetValue().GetValueEnum() == kHonored;
}

void JobLevelMediaSizeHandler::FollowApplication(Changes const& changes) {
    ValueId const size = GetOption(application_).GetValue();
    // A load also brings the size that the document had last. One without a name may have new sides.
    bool const isNew = size != GetOption(kLastApplicationSize).GetValue() || size == ValueId(kUnnamedSize);
    if (!changes.ofApplication || size == ValueId() || !isNew) return;
    if (!changes.ofOutput) {  // else a load has brought both, or the user has chosen mixed sizes
        // A document that is of mixed sizes itself has no sides that a reset could bring back.
        if (size == ValueId(kMixedSizes))
            for (tagFeatureEnum const side : {kWidth, kLength})
                PutAside(GetPaper(*services_, application_).GetDimensionFeature({kMediaSize, side}));
        if (!IsOutputSizeHonored()) PrintOnApplicationSize(*services_, *capabilities_);
    }
    GetOption(kLastApplicationSize).SetValue(size);
}

void JobLevelMediaSizeHandler::FollowOutputAndPlainSize(Changes changes, ChangeOrigin origin) {
    ListOfFeaturesRef const output = GetPaper(*services_, output_), plain = GetPaper(*services_, plain_);
    ValueId const plainSize = GetOption(plain_).GetValue();
    ValueId outputSize;  // also of paper that was put aside
    if (!GetOption(output_).GetValue(outputSize)) changes.ofOutput = false;

    // A load brings several sizes, and whoever chooses one only that.
    bool const isOutputAlone =
        changes.ofOutput && !changes.ofApplication && !(changes.ofPlain && plainSize == outputSize);
    if (isOutputAlone && outputSize == ValueId(kMixedSizes)) Set(GetOption(application_), outputSize);
    if (changes.ofOutput != changes.ofApplication && !changes.ofPlain && !changes.ofHonor &&
        outputSize == GetOption(application_).GetValue() && outputSize != ValueId(kUnnamedSize) &&
        !IsScaled(*services_))
        Set(GetOption(kHonorOutputSize), ValueId(kNotHonored));
    // Paper that was put aside comes back as it is then.
    if (!output.IsSpecified() && !plain.IsSpecified()) return;
    // Sides that fit no name are what a printer for labels begins with.
    bool const isGone = changes.ofPlain && plainSize == ValueId();
    if (isGone && plain.GetListOfFeatures(kMediaSize).IsSpecified()) return;

    if (changes.ofPlain && !isGone && !isOutputAlone) {
        if (plainSize == outputSize && origin == ChangeOrigin::kJobTicket) ReportOutputSize();
        // The sides follow from the name, if there is one.
        plainSize == ValueId(kUnnamedSize) ? CopySize(plain, output) : Set(GetOption(output_), plainSize);
    } else if (isGone && !changes.ofOutput) {
        // Where nobody needs it, it may have gone for that.
        bool const isAlone = !changes.ofApplication && !changes.ofHonor;
        if (isAlone || IsPlainSizeNeeded(*services_, *capabilities_, output))
            PrintOnApplicationSize(*services_, *capabilities_);
    } else if (changes.ofApplication || changes.ofOutput || IsScaled(*services_)) {
        TellPrinters(*services_, *capabilities_, output);
    }
}

// What a job ticket says is chosen, also where it was so before: rules must hear of it.
void JobLevelMediaSizeHandler::ReportOutputSize() {
    MassSet massSet(*services_);
    watched_.Change(*services_, [this] {
        for (bool const isSpecified : {false, true}) GetOption(output_).SetIsSpecified(isSpecified);
    });
    massSet.Close();
}

}  // namespace drv
