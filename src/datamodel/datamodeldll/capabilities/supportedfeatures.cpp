// Which settings there are, and who is told when that changes.
#include "datamodel/datamodeldll/capabilities/capabilitiesmanager.h"
#include "datamodel/datamodeldll/capabilities/statusfeaturemanager.h"

namespace drv {

// Works outwards: a setting is supported when its collection is supported and lists it as a
// member. The job itself ends the recursion with true. Status features leave this path early and
// are supported while the answering settings specify them, and that answer isn't stored.
bool CapabilitiesManager::IsSupported(FeatureIdWithContext const& setting) const {
    if (auto const known = answers_.Find(setting)) return *known;
    if (setting.IsFeatJob()) return true;
    if (IsStatusFeature(setting)) return services_.GetStatusFeatureManager().IsSpecified(setting);
    // The lists are looked up without the companion settings, but the answer is stored under the
    // full path that was asked for.
    auto const withoutCompanions = setting.GetFeatureWithoutVraxContextSettings();
    auto const collection = withoutCompanions->GetContext();
    // The call for the collection has to come first, because it stores the answer that the test
    // below looks for. A status feature returns before anything is stored, so its members aren't
    // stored either, however deep they are.
    bool const isSupported =
        IsSupported(*collection) && GetMembers(*collection, CAPTYPE_SUPPORTED_FEATURES)
                                        .IsFeatureIdInList(withoutCompanions->GetFeatureId());
    // What a status feature holds comes and goes with it.
    if (collection->IsFeatJob() || answers_.Find(*collection)) answers_.Store(setting, isSupported);
    return isSupported;
}

bool CapabilitiesManager::IsSupported(FeatureIdWithContext const& collection, FeatureId const& member) const {
    return IsSupported(FeatureIdWithContext(collection, member));
}

bool CapabilitiesManager::IsFeatureSupported(SettingIdWithContext const& setting) const {
    return IsSupported(GetFeaturePath(setting));
}

SharedFeatureIdIndexedSets CapabilitiesManager::GetSupportedFeatureSets(
    SettingIdWithContext const& collection) const {
    return GetSupportedFeatureSets(GetFeaturePath(collection), true);
}

SharedFeatureIdIndexedSets CapabilitiesManager::GetSupportedFeatureSets(
    FeatureIdWithContext const& collection, bool addsStatusFeatures) const {
    return GetListOfFeaturesSupportedCapability(collection, addsStatusFeatures)
        .GetAsSharedFeatureIdIndexedSets();
}

ListOfFeaturesSettingsReference CapabilitiesManager::GetListOfFeaturesSupportedCapability(
    FeatureIdWithContext const& collection, bool addsStatusFeatures) const {
    auto const withoutCompanions = collection.GetFeatureWithoutVraxContextSettings();
    auto list = GetMembers(*withoutCompanions, CAPTYPE_SUPPORTED_FEATURES);
    // Status features go in at index 1, from the answering settings. The list of kPrintedInKpif
    // goes without them.
    if (addsStatusFeatures && collection.GetFeatureId() != FeatureId(kPrintedInKpif)) {
        FeatureIdSet features;
        services_.GetStatusFeatureManager().GetFeatureIds(*withoutCompanions, features);
        list.AddFeaturesAtSpecificIndex(SharedFeatureIdSet(std::move(features)), 1);
    }
    return list;
}

void CapabilitiesManager::GetUnknownSupportedFeatures(std::vector<FeatureId>& features) const {
    // Only the outermost list is read, so unknown members of collections don't show up here.
    GetMembers({}, CAPTYPE_SUPPORTED_FEATURES).GetVectorOfFeatures(features);
    std::erase_if(features,
                  [&](FeatureId const& feature) { return !IsUnknownFeature(FeatureIdWithContext(feature)); });
}

void CapabilitiesManager::GetAllSupportedContextsForFeature(
    FeatureId const& feature, std::vector<FeatureIdWithContext>& contexts) const {
    // Cleared before the test, so that a status feature gives an empty list and not what the
    // caller had in it.
    contexts.clear();
    if (!IsStatusFeature(feature)) services_.GetAllSupportedContextsForFeature(feature, contexts);
}

void CapabilitiesManager::SetSupportedFeatureNotificationManager(
    SupportedFeatureNotificationManager* manager) {
    // Once a manager is set it stays: a later call, even with null, changes nothing.
    if (!supportedFeatures_) supportedFeatures_ = manager;
}

// An import tells of each list of features in the tree, whether it has changed or not. Anything else may have
// come with it.
void CapabilitiesManager::CollectListOfFeaturesChanges(SettingIdWithContext const& capability,
                                                       FeatureIdSet const& added, FeatureIdSet const& removed,
                                                       Changes& changes, bool isQuiet) {
    // Forgets whatever isQuiet says, unlike ReportListOfFeaturesChanges, and leaves the reporting
    // to the caller, who finds the settings in `changes`.
    answers_.ForgetAll();
    stated_.clear();
    AddListOfFeaturesChanges(capability, added, removed, changes, isQuiet);
}

void CapabilitiesManager::ReportListOfFeaturesChanges(SettingIdWithContext const& capability,
                                                      FeatureIdSet const& added, FeatureIdSet const& removed,
                                                      bool isQuiet) {
    if (!isQuiet) answers_.ForgetAll();  // else status features have changed, which answer for themselves
    // Collects before reporting, so that all settings with the same kind of change go out in one
    // call.
    Changes changes;
    FirstException failure;
    failure.Try([&] { AddListOfFeaturesChanges(capability, added, removed, changes, isQuiet); });
    for (auto const& [kind, settings] : changes)
        failure.Try([&] { settings_.ReportChangesForSettings(settings, kind); });
    failure.Close();
}

void CapabilitiesManager::AddListOfFeaturesChanges(SettingIdWithContext const& capability,
                                                   FeatureIdSet const& added, FeatureIdSet const& removed,
                                                   Changes& changes, bool isQuiet) {
    // The kind has to be tested before the cast below. Two empty sets mean that the list is as it
    // was.
    if ((added.empty() && removed.empty()) || capability.GetKind() != AttributeId::kCapability) return;
    auto const& list = static_cast<Capability const&>(capability);
    auto const collection = list.GetFeatureIdWithContext();
    if (collection->GetFeatureId() == FeatureId(kPrintedInKpif)) return;
    CapabilityTypeEnum const type = list.GetCapabilityId().GetCapabilityTypeEnum();
    FeatureChangeEnum kind;
    switch (type) {
        case CAPTYPE_SUPPORTED_FEATURES:
            kind = FEAT_CHANGE_SUPPORTED_CHANGED;
            break;
        case CAPTYPE_REQUIRED_FEATURES:
            kind = FEAT_CHANGE_REQUIRED_CHANGED;
            break;
        case CAPTYPE_USER_DEFINABLE:
            kind = FEAT_CHANGE_USER_DEFINABLE_CHANGED;
            break;
        default:
            return;
    }

    // Turns members into full setting paths. In a list of required features only members with the
    // policy E_REQUIRED_MAYBE count; the others are left out.
    auto const getSettings = [&](FeatureIdSet const& members) {
        SetOfSettingIds settings;
        for (auto const& member : members)
            if (type != CAPTYPE_REQUIRED_FEATURES || GetRequiredPolicyEnum(*member) == E_REQUIRED_MAYBE)
                settings.InsertSetting(settings_.CreateChildSettingId(*collection, *member, true));
        return settings;
    };
    // If a list of supported features gains one setting and loses another, both are reported as
    // changed in support, but only the new one as changed in being required and user-definable.
    SetOfSettingIds const come = getSettings(added), gone = getSettings(removed);
    changes[kind].InsertSettings(come);
    changes[kind].InsertSettings(gone);
    if (type != CAPTYPE_SUPPORTED_FEATURES) return;
    // Whether a new setting must have a value, and may have one of the user's own, is new, too.
    changes[FEAT_CHANGE_REQUIRED_CHANGED].InsertSettings(come);
    changes[FEAT_CHANGE_USER_DEFINABLE_CHANGED].InsertSettings(come);
    // This manager is told at once and gets what came and what went separately, which `changes` no
    // longer tells apart. Quiet changes don't reach it.
    if (!isQuiet && supportedFeatures_)
        supportedFeatures_->SupportedFeaturesHaveChanged(*collection, come, gone);
}

}  // namespace drv
