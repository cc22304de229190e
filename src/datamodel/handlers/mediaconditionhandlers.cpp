/*
 * Works out which supported values of a setting satisfy a media condition. A subclass turns the
 * condition into a key of numbers and a test; ShareValues looks up the key and, if it is new, has
 * Fill pick the values that pass. When capabilities change, ProcessNotification leads through
 * RefreshValues back to Fill, which renews the known sets in place. IntegrateSourceData has to
 * come first, for without capabilities a set holds only what counts like an unspecified value. The
 * tray handler also carries a tray's media type over to the effective one, until the first tray
 * change after the start.
 */
#include "datamodel/handlers/mediaconditionhandlers.h"

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/hostservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/handlers/mediapaths.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kMediaSizeOption = FeatureNamed("kdrv-media-size-option");
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagFeatureEnum kInputTray = FeatureNamed("input-tray");
constexpr tagFeatureEnum kMediaTypeState = FeatureNamed("kdrv-media-type-state");
constexpr tagValueEnum kSetByApplication = ValueNamed(kMediaTypeState, "set-by-application");
constexpr tagValueEnum kMixedSizes = ValueNamed(kMediaSizeOption, "Mixed_Sizes");
constexpr tagValueEnum kUseReady = ValueNamed(kInputTray, "use-ready");

FeatureIdWithContext GetInputTray() { return {kMediaCollection, kInputTray}; }
FeatureIdWithContext GetEffectiveMediaType() { return {kEffectiveCol, kMediaCollection, kMediaType}; }

// Capabilities are the same for all items of a list.
FeatureIdWithContext WithFirstItems(FeatureIdWithContext const& path) {
    FeatureIdWithContext result;
    path.GetCopyWithZeroedListOfValueItemIds(result);
    return result;
}

// "Equal, or unspecified" and "not equal, and not unspecified" both need the unspecified value in
// the set: the first to match it, the second to rule it out. Other comparisons give false.
bool CountsLikeUnspecified(MediaCondition const& condition) {
    auto const treatment = condition.GetConditionOptions().GetInterpretedTreatmentOfUnspecified();
    return condition.GetComparisonEnum() == EQUAL_TO
               ? treatment == OR_VALUE_IS_UNSPECIFIED
               : condition.GetComparisonEnum() == NOT_EQUAL_TO && treatment == AND_VALUE_IS_NOT_UNSPECIFIED;
}

// The cast drops any fraction, so 215.9 would count as 215. Limits and paper sides both pass
// through here and are cut alike.
std::int64_t ToMillimetres(Dimension const& length) {
    return static_cast<std::int64_t>(length.GetDoubleValue(kMillimetre, 0));
}

}  // namespace

void MediaConditionHandler::IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) {
    capabilities_ = &integrator.GetCapabilitiesIntegrator();
}

void MediaConditionHandler::ShareValues(MediaCondition& condition, Parameters parameters, Test const& accepts,
                                        ValSet const& ofUnspecified) {
    bool const isUnspecifiedIncluded = CountsLikeUnspecified(condition);
    // The flag is part of the key, since it changes what the set holds. It comes last, so lists of
    // different lengths can't collide: {3, 5} with the flag is {3, 5, 1}, while {3, 5, 1} without
    // it is {3, 5, 1, 0}.
    parameters.push_back(isUnspecifiedIncluded);
    FeatureIdWithContext const setting = WithFirstItems(condition.GetTestedFeature());
    // For a known key the new test is dropped and the first one stays in use. The parameters must
    // therefore hold everything that the test depends on.
    auto const [place, isNew] = values_[setting].try_emplace(std::move(parameters));
    if (isNew) {
        place->second = {MakeShared<ValSet>(), accepts, isUnspecifiedIncluded ? ofUnspecified : ValSet()};
        Fill(setting, place->second);
    }
    condition.SetValSet(place->second.values);
}

void MediaConditionHandler::RefreshValues(std::set<FeatureIdWithContext> const& settings) {
    for (auto const& setting : settings) {
        auto const known = values_.find(setting);
        // Keys have their item ids zeroed, so a path with another item id would not be found.
        // Settings that no condition has asked about are passed over.
        if (known == values_.end()) continue;
        for (auto const& [parameters, values] : known->second) Fill(setting, values);
    }
}

void MediaConditionHandler::Fill(FeatureIdWithContext const& setting, Values const& values) const {
    std::vector<ValueId> supported;
    if (capabilities_) capabilities_->GetSupportedValueIds(setting, supported);
    // The set is emptied and refilled, never replaced, because conditions were given this very
    // pointer.
    values.values->Clear();
    // An unspecified value is left out even if the printer lists it; it can only come in through
    // `always`, for conditions that count it.
    for (ValueId const& value : supported)
        if (value.GetValueEnum() != kUnspecified && values.accepts(value)) values.values->Add(value);
    values.values->AddSet(values.always);
}

void MediaSizeConditionHandler::RegisterForIntegrateSourceDataChanges(
    DataModelObserverInterfaces& observers) {
    observers.RegisterObserver(*this, SETTINGS_CAPABILITIES,
                               FeatureIdWithContext{kAnyFeature, kMediaCollection, kMediaSizeOption},
                               FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_VALUES_SUPPORTED_SYNC);
}

void MediaSizeConditionHandler::ProcessNotification(INotification const& notification, unsigned) {
    // Items of one list fall together here once their ids are zeroed, so a bundle that changes
    // several of them refills the sets once.
    std::set<FeatureIdWithContext> changed;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        changed.insert(WithFirstItems(FeatureIdWithContext(change.GetSettingIdWithContext())));
    });
    RefreshValues(changed);
}

void MediaSizeConditionHandler::ShareSizes(
    MediaCondition& condition, Parameters parameters,
    std::function<bool(PageSizeDictionaryEntry const&)> const& accepts) {
    ShareValues(condition, std::move(parameters),
                [this, accepts](ValueId const& value) {
                    // Mixed sizes are ruled out before the dictionary is asked for an entry. They
                    // get into a set only together with the unspecified value. Without a host no
                    // size passes.
                    return host_ && value.GetValueEnum() != kMixedSizes &&
                           accepts(host_->GetPageSizeDictionary().GetPageSizeEntryRef(value));
                },
                {kUnspecified, kMixedSizes});
}

void MediaSizeRangeConditionHandler::RegisterMediaSizeRangeCondition(MediaSizeRangeCondition& condition) {
    auto const& limits = condition.GetLimits();
    Parameters const all{ToMillimetres(limits.minProcess), ToMillimetres(limits.maxProcess),
                         ToMillimetres(limits.minCrossProcess), ToMillimetres(limits.maxCrossProcess)};
    // The limits are captured by value, as the test is kept for later refills and outlives this
    // call.
    auto const fits = [all](std::int64_t process, std::int64_t crossProcess) {
        return all[0] <= process && process <= all[1] && all[2] <= crossProcess && crossProcess <= all[3];
    };
    ShareSizes(condition, all, [fits](PageSizeDictionaryEntry const& size) {
        auto const width = ToMillimetres(size.GetWidth()), length = ToMillimetres(size.GetLength());
        // Paper may be fed either way round. With 200 to 300 along the process and 200 to 220
        // across it, 210 x 297 fails as it stands, but passes when turned. The limits themselves
        // are included.
        return fits(width, length) || fits(length, width);
    });
}

void MediaSizeTypeConditionHandler::RegisterMediaSizeTypeCondition(MediaSizeTypeCondition& condition) {
    auto types = condition.GetPageSizeTypes();
    // Sorting gives {5, 3} and {3, 5} the same key, and the binary search in the test relies on
    // it.
    std::sort(types.begin(), types.end());
    ShareSizes(condition, {types.begin(), types.end()}, [types](PageSizeDictionaryEntry const& size) {
        return std::binary_search(types.begin(), types.end(), size.GetType());
    });
}

void TrayMediaTypeHandler::RegisterTrayTypeCondition(TrayTypeCondition& condition) {
    // Every tray type but this one asks for the trays that don't stand for a media type.
    bool const isMediaTypeWanted = condition.GetTrayType() == TRAY_TYPE_MEDIA_TYPE;
    ShareValues(condition, {condition.GetTrayType()},
                [this, isMediaTypeWanted](ValueId const& tray) {
                    return host_ && host_->IsTrayMediaType(tray) == isMediaTypeWanted;
                },
                {kUnspecified});
}

void TrayMediaTypeHandler::RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) {
    observers.RegisterObserver(*this, SETTINGS_CAPABILITIES, GetEffectiveMediaType(),
                               FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_DELAYED);
}
void TrayMediaTypeHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    // Kept because the handler unregisters itself later, from within ProcessNotification.
    observers_ = &observers;
    observers.RegisterObserver(*this, SETTINGS_CURRENT, GetInputTray(), FEAT_CHANGE_VALUE_CHANGED,
                               OBSERVER_PRIORITY_DELAYED);
}
// Has to be called before the first tray change is reported, as the update reads and writes
// settings through this reference.
void TrayMediaTypeHandler::SaveFeatureServicesReferenceForUpgradeHandling(FeatureServices& services) {
    services_ = &services;
}

void TrayMediaTypeHandler::ProcessNotification(INotification const& notification, unsigned) {
    FeatureIdWithContext const inputTray = GetInputTray();
    bool hasTrayChanged = false, haveMediaTypesChanged = false;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        // Capabilities and current settings both report here, and the instance tells them apart.
        // For the tray the whole path must match, so an input tray in another context doesn't
        // count.
        if (change.GetSettingsInstanceId() == SETTINGS_CAPABILITIES)
            haveMediaTypesChanged = true;
        else
            hasTrayChanged |= change.GetSettingIdWithContext() == inputTray;
    });
    if (haveMediaTypesChanged) {
        // The host goes first: refilling the sets asks it again which trays stand for a media
        // type.
        if (host_) host_->RefreshMediaTypeTrays();
        RefreshValues({inputTray});
    }
    if (!hasTrayChanged) return;
    // Runs before the check for the start, so a default tray that stands for a media type sets the
    // effective type as well.
    UpdateEffectiveMediaTypeToReflectTrayChange();
    if (!hasStarted_) return;  // that was the model's own default
    // Reached at the first tray change after the start, even if that tray stands for no media
    // type. Setting, event and priority repeat those of the registrations.
    observers_->UnregisterObserver(*this, SETTINGS_CAPABILITIES, GetEffectiveMediaType(),
                                   FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_DELAYED);
    observers_->UnregisterObserver(*this, SETTINGS_CURRENT, inputTray, FEAT_CHANGE_VALUE_CHANGED,
                                   OBSERVER_PRIORITY_DELAYED);
}

void TrayMediaTypeHandler::UpdateEffectiveMediaTypeToReflectTrayChange() {
    ValueId const tray = services_->GetOptionFeature(GetInputTray()).GetValue();
    // For such trays both the media type and its state stay as they are.
    if (!host_ || tray.GetValueEnum() == kUseReady || !host_->IsTrayMediaType(tray)) return;
    services_->GetOptionFeature(GetEffectiveMediaType()).SetValue(host_->GetTrayMediaType(tray));
    services_->GetOptionFeature(kMediaTypeState).SetValue(ValueId(kSetByApplication));
}

}  // namespace drv
