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
    return output.GetOptionFeature(kSizeOption).GetValue().GetValueEnum() == kUnnamedSize ||
           !HaveSameSize(output, GetPaper(services, GetApplicationSizePath())) || IsScaled(services) ||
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
    if (dynamic_cast<EventNotification const*>(&notification)) return PrintOnApplicationSizeUnlessHonored();
    ChangeOrigin const origin = GetOrigin(notification);
    if (origin == ChangeOrigin::kUndo) return;

    Changes changes;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        SettingIdWithContext const& path = change.GetSettingIdWithContext();
        changes.ofApplication |= path.StartsWith(*application_.GetContext());
        changes.ofOutput |= path.StartsWith(*output_.GetContext());
        changes.ofPlain |= path.StartsWith(*plain_.GetContext());
        changes.ofHonor |= path == FeatureIdWithContext(kHonorOutputSize);
    });
    priority == OBSERVER_PRIORITY_DELAYED ? FollowApplication(changes)
                                          : FollowOutputAndPlainSize(changes, origin);
}

OptionFeatureRef JobLevelMediaSizeHandler::GetOption(FeatureIdWithContext const& path) const {
    return services_->GetOptionFeature(path);
}

void JobLevelMediaSizeHandler::PrintOnApplicationSizeUnlessHonored() {
    if (GetOption(kHonorOutputSize).GetValue() != ValueId(kHonored))
        PrintOnApplicationSize(*services_, *capabilities_);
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
        PrintOnApplicationSizeUnlessHonored();
    }
    GetOption(kLastApplicationSize).SetValue(size);
}

void JobLevelMediaSizeHandler::FollowOutputAndPlainSize(Changes changes, ChangeOrigin origin) {
    ListOfFeaturesRef const output = GetPaper(*services_, output_), plain = GetPaper(*services_, plain_);
    ValueId const plainSize = GetOption(plain_).GetValue();
    ValueId outputSize;  // also of paper that was put aside
    if (!GetOption(output_).GetValue(outputSize)) changes.ofOutput = false;

    // Whoever chooses a size changes only that one. A load brings several.
    bool const isOutputChosen =
        changes.ofOutput && !changes.ofApplication && !(changes.ofPlain && plainSize == outputSize);
    if (isOutputChosen && outputSize == ValueId(kMixedSizes)) Set(GetOption(application_), outputSize);

    bool const isOneNew = changes.ofOutput != changes.ofApplication && !changes.ofPlain && !changes.ofHonor;
    bool const areSame =
        outputSize == GetOption(application_).GetValue() && outputSize != ValueId(kUnnamedSize);
    if (isOneNew && areSame && !IsScaled(*services_)) Set(GetOption(kHonorOutputSize), ValueId(kNotHonored));

    // Paper that was put aside comes back as it is then.
    if (!output.IsSpecified() && !plain.IsSpecified()) return;
    bool const isPlainGone = changes.ofPlain && plainSize == ValueId();
    // Sides that fit no name are what a printer for labels begins with.
    if (isPlainGone && plain.GetListOfFeatures(kMediaSize).IsSpecified()) return;

    if (isPlainGone && !changes.ofOutput) {
        // With another change, it may have gone only because nobody needs it any more.
        bool const isTakenAway = !changes.ofApplication && !changes.ofHonor;
        if (isTakenAway || IsPlainSizeNeeded(*services_, *capabilities_, output))
            PrintOnApplicationSize(*services_, *capabilities_);
    } else if (changes.ofPlain && !isPlainGone && !isOutputChosen) {
        // What a job ticket says is chosen, also where it was so before: rules must hear of it.
        if (origin == ChangeOrigin::kJobTicket && plainSize == outputSize) ReportOutputSize();
        // The sides follow from the name, if there is one.
        plainSize == ValueId(kUnnamedSize) ? CopySize(plain, output) : Set(GetOption(output_), plainSize);
    } else if (changes.ofApplication || changes.ofOutput || IsScaled(*services_)) {
        TellPrinters(*services_, *capabilities_, output);
    }
}

void JobLevelMediaSizeHandler::ReportOutputSize() {
    MassSet massSet(*services_);
    watched_.Change(*services_, [this] {
        for (bool const isSpecified : {false, true}) GetOption(output_).SetIsSpecified(isSpecified);
    });
    massSet.Close();
}

}  // namespace drv
