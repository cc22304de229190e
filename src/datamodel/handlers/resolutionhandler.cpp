/*
 * Mirrors the resolution and its option in three places: in the capabilities, in the default
 * settings and in the current ones. ProcessNotification sorts what a bundle reports, first brings
 * the two lists of capabilities in step, and then the values. Both directions go through options_,
 * which GetOption fills and FindResolution searches backwards.
 * RegisterForIntegrateSourceDataChanges has to come before any change of the option's capability
 * is handled, because OfferResolutions uses the observers_ that it stores.
 */
#include "datamodel/handlers/resolutionhandler.h"

#include "base/format.h"
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kResolution = FeatureNamed("printer-resolution");
constexpr tagFeatureEnum kOption = FeatureNamed("kdrv-printer-resolution-option");

// What the handler hears of while the model starts.
struct CapabilityChange {
    tagFeatureEnum feature;
    FeatureChangeEnum change;
    ObserverPriorityEnum priority;
};
// Has a name of its own because OfferResolutions takes off exactly this registration for a while
// and puts it back. The feature, change and priority must be the same each time.
constexpr CapabilityChange kResolutionsChange{kResolution, FEAT_CHANGE_VALUE_CHANGED,
                                              OBSERVER_PRIORITY_VALUES_SUPPORTED_SYNC};
constexpr CapabilityChange kCapabilityChanges[] = {
    {kJobFeature, FEAT_CHANGE_SUPPORTED_FEATURES_CHANGED, OBSERVER_PRIORITY_FEATURES_SUPPORTED_SYNC},
    {kJobFeature, FEAT_CHANGE_REQUIRED_FEATURES_CHANGED, OBSERVER_PRIORITY_FEATURES_SUPPORTED_SYNC},
    kResolutionsChange,
    {kOption, FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_VALUES_SUPPORTED_SYNC},
};

void Register(DataModelObserverInterfaces& observers, IObserver& handler, CapabilityChange const& change) {
    observers.RegisterObserver(handler, SETTINGS_CAPABILITIES, FeatureIdWithContext(change.feature),
                               change.change, change.priority);
}
void Unregister(DataModelObserverInterfaces& observers, IObserver& handler, CapabilityChange const& change) {
    observers.UnregisterObserver(handler, SETTINGS_CAPABILITIES, FeatureIdWithContext(change.feature),
                                 change.change, change.priority);
}

// Both settings are watched in each instance, since either may be the one that changes.
// ProcessNotification tells the instances apart by their SettingsEnum.
void RegisterForValues(DataModelObserverInterfaces& observers, IObserver& handler, SettingsEnum settings) {
    for (tagFeatureEnum const feature : {kResolution, kOption})
        observers.RegisterObserver(handler, settings, FeatureIdWithContext(feature),
                                   FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_FEATURE_SYNC);
}

}  // namespace

void ResolutionHandler::RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) {
    // Kept for OfferResolutions, which runs later and is not handed the observers.
    observers_ = &observers;
    for (auto const& change : kCapabilityChanges) Register(observers, *this, change);
    RegisterForValues(observers, *this, SETTINGS_DEFAULT);
}
void ResolutionHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    RegisterForValues(observers, *this, SETTINGS_CURRENT);
}
// Ends only the listening to capabilities. The registrations for values, in the default and in the
// current settings, stay, so the two settings go on following each other.
void ResolutionHandler::UnregisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    for (auto const& change : kCapabilityChanges) Unregister(observers, *this, change);
}

// Looks the resolution up first, so that each one is defined only once and keeps its value.
// Callers must have made sure that integrator_ is set, as ProcessNotification does.
ValueId ResolutionHandler::GetOption(Resolution const& resolution) {
    if (auto const known = options_.find(resolution); known != options_.end()) return known->second;
    std::int32_t const x = resolution.GetCrossFeedValue(), y = resolution.GetFeedValue();
    // The units are part of the name but not of the text for display. Two resolutions of 600 by
    // 600 in different units thus get different names, though both are shown as "600 x 600".
    CKString const name = KelvoUtilities::SafeFormatString("%ld x %ld x %ld", x, y, resolution.GetUnits());
    CKString const displayString = KelvoUtilities::SafeFormatString("%ld x %ld", x, y);
    ValueId const option = integrator_->GetCapabilitiesIntegrator().DefineValue(FeatureId(kOption), name,
                                                                                kUnspecified, &displayString);
    // Remembered only after the definition has succeeded. If that throws, the next call tries
    // again.
    options_.emplace(resolution, option);
    return option;
}

// The result points to a key of options_ and stays valid when more are added, as a map does not
// move its nodes. It is null for an option that GetOption has not made.
Resolution const* ResolutionHandler::FindResolution(ValueId const& option) const {
    for (auto const& [resolution, ofResolution] : options_)
        if (ofResolution == option) return &resolution;
    return nullptr;
}

void ResolutionHandler::UpdateWhetherSupported(ICapabilitiesIntegrator& capabilities) const {
    FeatureIdWithContext const option(kOption);
    bool const isSupported = capabilities.IsSupported(kResolution);
    // When both already agree, nothing is written, and no further change of the capabilities is
    // set off from here.
    if (isSupported == capabilities.IsSupported(option)) return;
    if (isSupported)
        capabilities.AddSupportedFeature(FeatureIdWithContext(), kOption, kMergeItems);
    else
        capabilities.RemoveFeatureCapability(option);
}

// The choice stays required when the resolution no longer is.
void ResolutionHandler::UpdateWhetherRequired(ICapabilitiesIntegrator& capabilities) const {
    FeatureIdWithContext const job;
    auto const required = capabilities.GetListOfFeaturesRequired(job);
    // The second test keeps a repeated notification from adding the option again.
    if (required.IsFeatureIdInList(kResolution) && !required.IsFeatureIdInList(kOption))
        capabilities.AddRequiredFeature(job, kOption, kMergeItems);
}

// The list is replaced, not merged, so an option goes away with its resolution. Its entry in
// options_ remains, and a resolution that comes back gets the same value as before.
void ResolutionHandler::OfferOptions(ICapabilitiesIntegrator& capabilities) {
    std::vector<Resolution> resolutions;
    capabilities.GetResolutions(kResolution, resolutions);
    std::vector<ValueId> options;
    for (Resolution const& resolution : resolutions) options.push_back(GetOption(resolution));
    capabilities.AddOptionsCapability(kOption, options, kReplaceItems);
}

// The way back from OfferOptions. Options without a known resolution are passed over: of one for
// 600 x 600 and one that GetOption never made, only 600 x 600 is offered as a resolution, while
// the list of options itself is left as it is.
void ResolutionHandler::OfferResolutions(ICapabilitiesIntegrator& capabilities) {
    std::vector<ValueId> options;
    capabilities.GetSupportedValueIds(kOption, options);
    std::vector<Resolution> resolutions;
    for (ValueId const& option : options)
        if (auto const* const resolution = FindResolution(option)) resolutions.push_back(*resolution);

    MassSet massSet(*observers_);
    // Hearing of this, the handler would withdraw the options that stand for no resolution.
    Unregister(*observers_, *this, kResolutionsChange);
    try {
        capabilities.AddResolutionsCapability(kResolution, resolutions, kReplaceItems);
    } catch (...) {
        // The registration is restored on failure, too. Otherwise the handler would no longer hear
        // of new resolutions.
        Register(*observers_, *this, kResolutionsChange);
        throw;
    }
    Register(*observers_, *this, kResolutionsChange);
    massSet.Close();
}

// If both settings have changed, the resolution wins, because its branch returns before the option
// is read. A setting without a value makes the other one unspecified as well.
void ResolutionHandler::UpdateValue(ListOfFeaturesRef const& settings, bool hasResolutionChanged) {
    auto resolution = settings.GetResolutionFeature(kResolution);
    auto option = settings.GetOptionFeature(kOption);
    if (hasResolutionChanged) {
        Resolution value;
        // GetOption makes a value for a resolution that was not offered before, so this direction
        // always finds one.
        if (resolution.GetValue(value))
            option.SetValue(GetOption(value));
        else if (option.IsSpecified())
            option.SetIsSpecified(false);
        return;
    }
    ValueId value;
    if (!option.GetValue(value)) {
        if (resolution.IsSpecified()) resolution.SetIsSpecified(false);
    } else if (auto const* const chosen = FindResolution(value)) {
        // Reached only for an option with a known resolution. With any other the resolution keeps
        // its value.
        resolution.SetValue(*chosen);
    }
}

void ResolutionHandler::ProcessNotification(INotification const& notification, unsigned) {
    // Everything is collected before anything is done. Several changes of one setting in a bundle
    // then lead to one update, and the order of the steps below does not depend on the order of
    // the reports.
    std::set<FeatureChangeEnum> changesOfMembers;
    std::set<std::pair<SettingsEnum, tagFeatureEnum>> changes;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        tagFeatureEnum const feature = change.GetSettingIdWithContext().GetSetting().GetFeatureEnum();
        if (feature == kJobFeature)
            changesOfMembers.insert(change.GetFeatureChangeId().GetFeatureChangeEnum());
        else
            changes.emplace(change.GetSettingsInstanceId().GetSettingsEnum(), feature);
    });
    if (!integrator_) return;

    ICapabilitiesIntegrator& capabilities = integrator_->GetCapabilitiesIntegrator();
    if (changesOfMembers.contains(FEAT_CHANGE_SUPPORTED_FEATURES_CHANGED))
        UpdateWhetherSupported(capabilities);
    if (changesOfMembers.contains(FEAT_CHANGE_REQUIRED_FEATURES_CHANGED)) UpdateWhetherRequired(capabilities);
    // The order matters when both lists have changed: the options are first rebuilt from the
    // resolutions, and the resolutions are then derived from that new list.
    if (changes.contains({SETTINGS_CAPABILITIES, kResolution})) OfferOptions(capabilities);
    if (changes.contains({SETTINGS_CAPABILITIES, kOption})) OfferResolutions(capabilities);

    // Each instance is updated only for its own changes. A new default resolution, for example,
    // does not touch the current option here.
    auto const updateValue = [&](SettingsEnum instance, ListOfFeaturesRef const& settings) {
        bool const hasResolutionChanged = changes.contains({instance, kResolution});
        if (hasResolutionChanged || changes.contains({instance, kOption}))
            UpdateValue(settings, hasResolutionChanged);
    };
    updateValue(SETTINGS_DEFAULT, integrator_->GetDefaultSettings());
    if (services_) updateValue(SETTINGS_CURRENT, services_->GetFeatures());
}

}  // namespace drv
