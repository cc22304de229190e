/*
 * Derives capabilities from other capabilities whenever these change. The base class gathers the
 * places where support has changed and calls UpdateCapabilities once for each, where a subclass
 * states what follows: an effective collection, a summary of the coating, or further media types.
 * Places inside a derived collection are passed over, so that what is stated here doesn't become a
 * source again. The media type handler lets the base class go first, and then carries changed
 * values and defaults over to the effective type.
 */
#include "datamodel/handlers/mediacapabilityhandlers.h"

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/handlers/mediapaths.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kMedia = FeatureNamed("media");
constexpr tagFeatureEnum kMediaSize = FeatureNamed("media-size");
constexpr tagFeatureEnum kMediaSizeOption = FeatureNamed("kdrv-media-size-option");
constexpr tagFeatureEnum kMediaSizeUnits = FeatureNamed("kdrv-media-size-units");
constexpr tagFeatureEnum kWidth = FeatureNamed("x-dimension");
constexpr tagFeatureEnum kLength = FeatureNamed("y-dimension");
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagFeatureEnum kOrderCount = FeatureNamed("media-order-count");
constexpr tagFeatureEnum kPrePrinted = FeatureNamed("media-pre-printed");
constexpr tagFeatureEnum kRecycled = FeatureNamed("media-recycled");
constexpr tagFeatureEnum kFrontCoating = FeatureNamed("media-front-coating");
constexpr tagFeatureEnum kBackCoating = FeatureNamed("media-back-coating");
constexpr tagFeatureEnum kCoating = FeatureNamed("kdrv-media-coating");
constexpr tagFeatureEnum kCoatedSides = FeatureNamed("kdrv-media-sides-coated");
constexpr tagFeatureEnum kApplicationCol = FeatureNamed("kdrv-application-col");

// A second kind of plain paper, which no effective type tells from the first.
constexpr tagValueEnum kOtherStationery = ValueNamed(kMediaType, "stationery2");

// Effective collections are stated by the handlers below. Taken as a source, one would get an
// effective collection of its own inside it.
bool IsDerived(FeatureIdWithContext const& path) {
    return path.Contains(FeatureId(kEffectiveCol)) || path.Contains(FeatureId(kApplicationCol));
}

// The setting is a media collection, stands beside one, or in one.
FeatureIdWithContext GetPlace(SettingIdWithContext const& setting) {
    // A media collection in a cover has the cover as its context, and that is the answer. A media
    // type in that collection has the collection as its context, so the cover is one step further
    // up. Settings deeper down, such as a width inside a size, would give the wrong level and
    // mustn't be passed.
    FeatureIdWithContext const path(setting);
    FeatureIdWithContext const collection = *path.GetContext();
    tagFeatureEnum const feature = path.GetFeatureId().GetFeatureEnum();
    return feature == kMedia || feature == kMediaCollection ? collection : *collection.GetContext();
}

FeatureIdWithContext GetMediaCollection(FeatureIdWithContext const& place) {
    return {place, kMediaCollection};
}

// Of a media type in a media collection.
FeatureIdWithContext GetEffectiveCounterpart(FeatureIdWithContext const& mediaType) {
    // Goes from cover, media collection, media type up to the cover, and down again by way of the
    // effective collection. The path passed in must not be an effective one, or the result would
    // hold that collection twice; both callers see to that.
    return GetPlace(mediaType)
        .PushFeature(kEffectiveCol)
        .PushFeature(kMediaCollection)
        .PushFeature(kMediaType);
}

}  // namespace

void MediaCapabilitiesHandler::RegisterForSupportOf(std::initializer_list<tagFeatureEnum> settings,
                                                    DataModelObserverInterfaces& observers) {
    for (tagFeatureEnum const setting : settings)
        observers.RegisterObserver(*this, SETTINGS_CAPABILITIES, FeatureIdWithContext{kAnyFeature, setting},
                                   FEAT_CHANGE_SUPPORTED_CHANGED, OBSERVER_PRIORITY_FEATURES_SUPPORTED_SYNC);
}

void MediaCapabilitiesHandler::ProcessNotification(INotification const& notification, unsigned) {
    // One notification may announce the media collection, its size and its type together. The set
    // makes that a single update of their place.
    std::set<FeatureIdWithContext> places;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        // EffectiveMediaTypeHandler is also told of changed values. These don't count here; it
        // sorts them out itself.
        if (change.GetFeatureChangeId() == FEAT_CHANGE_SUPPORTED_CHANGED)
            places.insert(GetPlace(change.GetSettingIdWithContext()));
    });
    for (FeatureIdWithContext const& place : places)
        if (capabilities_ && !IsDerived(place)) UpdateCapabilities(place);
}

void EffectiveCapabilitiesHandler::RegisterForIntegrateSourceDataChanges(
    DataModelObserverInterfaces& observers) {
    RegisterForSupportOf({kMediaCollection, kMediaSizeOption, kMediaType}, observers);
}

// Works from the outside in: the effective collection in the place, the media collection in that,
// then its members.
void EffectiveCapabilitiesHandler::UpdateCapabilities(FeatureIdWithContext const& place) {
    FeatureIdWithContext const media = GetMediaCollection(place);
    // Either form of size is enough, and brings in all the size members, whichever form the
    // printer has.
    bool const hasSize =
        capabilities_->IsSupported(media, kMediaSize) || capabilities_->IsSupported(media, kMediaSizeOption);
    bool const hasType = capabilities_->IsSupported(media, kMediaType);
    if (!hasSize && !hasType) return;

    std::vector<FeatureId> members;
    if (hasSize) members = {kMediaSize, kMediaSizeOption, kMediaSizeUnits};
    if (hasType) members.push_back(kMediaType);
    FeatureIdWithContext const effective(place, kEffectiveCol);
    FeatureIdWithContext const effectiveMedia = GetMediaCollection(effective);
    capabilities_->AddSupportedFeature(place, kEffectiveCol, kMergeItems);
    capabilities_->AddSupportedFeature(effective, kMediaCollection, kMergeItems);
    // Replaced, not merged, so that a member goes when the printer no longer has its counterpart.
    // With size and type the list has four members, with the type alone one.
    capabilities_->AddListOfFeaturesSupportedCapability(effectiveMedia, members, kReplaceItems);
    capabilities_->AddListOfFeaturesSupportedCapability({effectiveMedia, kMediaSize}, {kWidth, kLength},
                                                        kMergeItems);
}

void CoatingCapabilitiesHandler::RegisterForIntegrateSourceDataChanges(
    DataModelObserverInterfaces& observers) {
    RegisterForSupportOf({kMediaCollection}, observers);
}

void CoatingCapabilitiesHandler::UpdateCapabilities(FeatureIdWithContext const& place) {
    FeatureIdWithContext const media = GetMediaCollection(place);
    std::vector<ValueId> sides;
    if (capabilities_->IsSupported(media, kFrontCoating)) {
        // A front that can be coated allows uncoated and one-sided; a back that can be coated adds
        // two-sided below. A printer with both offers all three.
        sides = {ValueNamed(kCoatedSides, "uncoated"), ValueNamed(kCoatedSides, "one-sided")};
        std::vector<ValueId> coatings;
        // The summary takes over the value ids of the front as they are.
        // MediaCoatingChangedSettingsHandler relies on that when it compares the two settings and
        // copies one to the other.
        capabilities_->GetSupportedValueIds({media, kFrontCoating}, coatings);
        capabilities_->AddListOfFeaturesSupportedCapability(media, {kCoatedSides, kCoating}, kMergeItems);
        capabilities_->AddOptionsCapability({media, kCoating}, coatings, kMergeItems);
    }
    if (capabilities_->IsSupported(media, kBackCoating))
        sides.push_back(ValueNamed(kCoatedSides, "two-sided"));
    if (!sides.empty()) capabilities_->AddOptionsCapability({media, kCoatedSides}, sides, kMergeItems);
}

void EffectiveMediaTypeHandler::RegisterForIntegrateSourceDataChanges(
    DataModelObserverInterfaces& observers) {
    RegisterForSupportOf({kMediaCollection, kMediaType}, observers);
    // The values and the default of a type can change while its support stays the same, so they
    // are watched separately. ProcessNotification tells the two apart by the settings instance.
    for (SettingsEnum const settings : {SETTINGS_DEFAULT, SETTINGS_CAPABILITIES})
        observers.RegisterObserver(*this, settings,
                                   FeatureIdWithContext{kAnyFeature, kMediaCollection, kMediaType},
                                   FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_VALUES_SUPPORTED_SYNC);
}

// Adds to the real media type the kinds of paper that the printer states through other settings.
// The effective type isn't touched here: the change of values that follows leads to
// OfferEffectiveTypes, which copies them.
void EffectiveMediaTypeHandler::UpdateCapabilities(FeatureIdWithContext const& place) {
    FeatureIdWithContext const media = GetMediaCollection(place);
    if (!capabilities_->IsSupported(media, kMediaType)) return;
    std::vector<ValueId> types;
    // Ordered stock needs both: a type that takes values of the user's own, and a count for the
    // sheets of an order.
    if (capabilities_->IsSupportingUserDefinedValues(media, kMediaType) &&
        capabilities_->IsSupported(media, kOrderCount))
        types.push_back(ValueNamed(kMediaType, "kdrv-ordered-stock"));
    if (capabilities_->IsSupported(media, kPrePrinted)) {
        std::vector<ValueId> prints;
        capabilities_->GetSupportedValueIds({media, kPrePrinted}, prints);
        // Adds a type only if the printer lists the matching print. One that lists letter-head but
        // not pre-printed gets stationery-letterhead alone.
        auto const addIf = [&](tagValueEnum print, tagValueEnum type) {
            if (std::find(prints.begin(), prints.end(), ValueId(print)) != prints.end())
                types.push_back(type);
        };
        addIf(ValueNamed(kPrePrinted, "pre-printed"), ValueNamed(kMediaType, "stationery-pre-printed"));
        addIf(ValueNamed(kPrePrinted, "letter-head"), ValueNamed(kMediaType, "stationery-letterhead"));
    }
    if (capabilities_->IsSupported(media, kRecycled))
        types.push_back(ValueNamed(kMediaType, "stationery-recycled"));
    // Merged, as the printer's own types must stay beside these.
    if (!types.empty()) capabilities_->AddOptionsCapability({media, kMediaType}, types, kMergeItems);
}

void EffectiveMediaTypeHandler::OfferEffectiveTypes(FeatureIdWithContext const& mediaType) {
    // The effective type's own values are announced here too. There is no counterpart to copy them
    // to, so only the value that it must not offer is taken out.
    if (mediaType.Contains(FeatureId(kEffectiveCol)))
        return capabilities_->RemoveOptionsCapability(mediaType, {kOtherStationery});
    std::vector<ValueId> types;
    if (!capabilities_->GetSupportedValueIds(mediaType, types)) return;
    // From stationery, stationery2 and labels, the effective type gets stationery and labels.
    // Replacing its list also drops types that the real one has lost.
    std::erase(types, ValueId(kOtherStationery));
    capabilities_->AddOptionsCapability(GetEffectiveCounterpart(mediaType), types, kReplaceItems);
}

// A page in saved defaults may have told of its type when the standard ones, which have no pages, are back.
void EffectiveMediaTypeHandler::CopyDefault(FeatureIdWithContext const& mediaType) {
    ListOfFeaturesRef const defaults = integrator_->GetDefaultSettings();
    auto const getDefault = [&](FeatureIdWithContext const& path) {
        return defaults.GetOptionFeature(*defaults.GetAppropriateFeatureForDefaults(path));
    };
    ValueId type;
    bool const isSpecified = getDefault(mediaType).GetValue(type);
    OptionFeatureRef effectiveType = getDefault(GetEffectiveCounterpart(mediaType));
    // An unspecified default is copied as well, if the effective type still has one from before:
    // it is then set to unspecified. Where neither has a default, nothing is written.
    if (isSpecified || effectiveType.IsSpecified()) effectiveType.SetValue(type, isSpecified);
}

// The base class comes first and handles changes of support. What remains are changes of values,
// which are gathered in two sets, so that each path is treated once for each kind.
void EffectiveMediaTypeHandler::ProcessNotification(INotification const& notification, unsigned priority) {
    MediaCapabilitiesHandler::ProcessNotification(notification, priority);
    if (!capabilities_) return;
    std::set<FeatureIdWithContext> withNewValues, withNewDefault;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        FeatureIdWithContext const path(change.GetSettingIdWithContext());
        if (change.GetFeatureChangeId() != FEAT_CHANGE_VALUE_CHANGED ||
            path.Contains(FeatureId(kApplicationCol)))
            return;
        // Effective paths are let through for values, as OfferEffectiveTypes has a case for them.
        // For defaults they are left out, since they are what CopyDefault writes.
        if (change.GetSettingsInstanceId() == SETTINGS_CAPABILITIES)
            withNewValues.insert(path);
        else if (!IsDerived(path))
            withNewDefault.insert(path);
    });
    // The values go first, so the effective type has its new list by the time a default is copied
    // to it.
    for (FeatureIdWithContext const& path : withNewValues) OfferEffectiveTypes(path);
    for (FeatureIdWithContext const& path : withNewDefault) CopyDefault(path);
}

}  // namespace drv
