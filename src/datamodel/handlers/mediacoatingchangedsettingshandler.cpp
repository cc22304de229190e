/*
 * Keeps two ways of telling a coating in step: the user's choice of sides and coating, and the
 * front and back coating that the printer is told. A notification is first read to the end, noting
 * for each media collection which of the two forms has changed. Then the four values of a
 * collection are read together, Synchronize settles them by that note, and they are written back
 * within one MassSet. Collections where one of the four settings isn't supported are left alone.
 */
#include "datamodel/handlers/mediacoatingchangedsettingshandler.h"

#include <map>
#include <set>

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/handlers/differences.h"
#include "datamodel/handlers/mediapaths.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kSides = FeatureNamed("kdrv-media-sides-coated");
constexpr tagFeatureEnum kCoating = FeatureNamed("kdrv-media-coating");
constexpr tagFeatureEnum kFront = FeatureNamed("media-front-coating");
constexpr tagFeatureEnum kBack = FeatureNamed("media-back-coating");

constexpr tagValueEnum kUncoated = ValueNamed(kSides, "uncoated");
constexpr tagValueEnum kOneSided = ValueNamed(kSides, "one-sided");
constexpr tagValueEnum kTwoSided = ValueNamed(kSides, "two-sided");
constexpr tagValueEnum kNone = ValueNamed(kCoating, "none");
constexpr tagValueEnum kGlossy = ValueNamed(kCoating, "glossy");
constexpr tagValueEnum kTreated = ValueNamed(kCoating, "treated");

// What a media collection says, in both forms.
struct Coatings {
    tagValueEnum sides, coating;  // the user's choice
    tagValueEnum front, back;     // what the printer is told
};
// Ties a setting to its field in Coatings. Registering, the check of support, reading and writing
// all run over kMembers, so a setting listed there takes part in all four.
struct Member {
    tagFeatureEnum feature;
    tagValueEnum Coatings::* value;
};
constexpr Member kMembers[] = {
    {kSides, &Coatings::sides},
    {kCoating, &Coatings::coating},
    {kFront, &Coatings::front},
    {kBack, &Coatings::back},
};
// Both are true when one notification brings settings of both forms.
struct Changes {
    bool choice = false, printed = false;
};

bool IsCoating(tagValueEnum value) { return value != kUnspecified && value != kNone; }

// A back of which nothing is said isn't coated.
tagValueEnum GetSides(tagValueEnum front, tagValueEnum back) {
    // The front decides first: none means uncoated, and no word on it means no word on the sides,
    // whatever the back says. Glossy in front is two-sided with a coated back, otherwise
    // one-sided.
    if (!IsCoating(front)) return front == kNone ? kUncoated : kUnspecified;
    return IsCoating(back) ? kTwoSided : kOneSided;
}

// `usual`: the coating of those who have only said that there is one.
Coatings Synchronize(Coatings media, Changes const& changed, tagValueEnum usual) {
    // Suppose the user picks one-sided, nothing else is specified and the usual coating is glossy.
    // The coating becomes glossy here, further down the front becomes glossy and the back none,
    // and the sides come out as one-sided again. With neither sides nor front specified, the
    // coating stays open. A result in which both forms agree passes unchanged when it is announced
    // in turn.
    bool const saysNothing = media.sides == kUnspecified && media.front == kUnspecified;
    if (media.coating == kUnspecified && !saysNothing)
        media.coating = IsCoating(media.front) ? media.front : usual;
    // Two sides may differ, which the choice can't say.
    if (media.sides == GetSides(media.front, media.back) &&
        (!IsCoating(media.front) || media.front == media.coating))
        return media;

    // Whoever loads both forms has said more with that of the printer.
    if (changed.printed && (!changed.choice || media.front != kUnspecified)) {
        // A glossy front with nothing said of the back gives the coating glossy and, at the end,
        // one-sided. A front of none leaves the chosen coating as it is and only turns the sides
        // to uncoated.
        if (IsCoating(media.front)) media.coating = media.front;
    } else if (media.sides == kOneSided || media.sides == kTwoSided) {
        // A coating of none can mean two things here. If the front is still coated, none is taken
        // as the new choice: it goes to the front, and the sides end as uncoated. If the front
        // isn't coated, the sides are the new choice, which none would undo, so the usual coating
        // takes its place.
        if (!IsCoating(media.coating) && !IsCoating(media.front)) media.coating = usual;
        if (media.coating == kUnspecified) return media;  // until the user says which
        media.front = media.coating;
        media.back = media.sides == kTwoSided ? media.coating : kNone;
    } else {
        // Uncoated is a statement and is passed on as none. Unspecified sides take back what was
        // said of front and back.
        media.front = media.back = media.sides == kUncoated ? kNone : kUnspecified;
    }
    media.sides = GetSides(media.front, media.back);
    return media;
}

// Prefers glossy to treated, and gives kUnspecified if the printer offers neither. The path names
// no cover or page, so one answer serves all collections of a notification.
tagValueEnum GetUsualCoating(ICapabilitiesIntegrator const& capabilities) {
    std::vector<ValueId> coatings;
    capabilities.GetSupportedValueIds({kMediaCollection, kCoating}, coatings);
    for (tagValueEnum const coating : {kGlossy, kTreated})
        if (std::find(coatings.begin(), coatings.end(), ValueId(coating)) != coatings.end()) return coating;
    return kUnspecified;
}

}  // namespace

void MediaCoatingChangedSettingsHandler::RegisterForCurrentSettingsChanges(
    DataModelObserverInterfaces& observers) {
    std::vector<FeatureIdWithContext> settings{{kAnyFeature, kMediaCollection}};
    for (Member const& member : kMembers) settings.push_back({kAnyFeature, kMediaCollection, member.feature});
    for (FeatureIdWithContext const& setting : settings)
        observers.RegisterObserver(*this, SETTINGS_CURRENT, setting, FEAT_CHANGE_VALUE_CHANGED,
                                   OBSERVER_PRIORITY_FEATURE_SYNC);
}

void MediaCoatingChangedSettingsHandler::ProcessNotification(INotification const& notification, unsigned) {
    if (!services_) return;
    std::map<FeatureIdWithContext, Changes> collections;
    // Consulted only for collections that are in the map too. Being put aside without a change to
    // one of the four settings has no effect here.
    std::set<FeatureIdWithContext> putAside;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        FeatureIdWithContext const path(change.GetSettingIdWithContext());
        if (!IsUsersMedia(path)) return;
        tagFeatureEnum const feature = path.GetFeatureId().GetFeatureEnum();
        if (feature == kMediaCollection) {
            if (IsPutAside(services_->GetListOfFeatures(path))) putAside.insert(path);
            return;
        }
        Changes& changes = collections[*path.GetContext()];
        (feature == kSides || feature == kCoating ? changes.choice : changes.printed) = true;
    });
    // Both forms must be there in full, since Synchronize reads and sets all four values.
    std::erase_if(collections, [this](auto const& collection) {
        return !std::all_of(std::begin(kMembers), std::end(kMembers), [&](Member const& member) {
            return capabilities_->IsSupported({collection.first, member.feature});
        });
    });
    if (collections.empty()) return;

    tagValueEnum const usual = GetUsualCoating(*capabilities_);
    MassSet massSet(*services_);
    for (auto const& [media, changes] : collections) {
        auto const getSetting = [&, &path = media](Member const& member) {
            return services_->GetOptionFeature({path, member.feature});
        };
        // When paper comes back, what the printer is told says which sides are coated. What was left here
        // would pass for a choice.
        if (putAside.contains(media) && GetOrigin(notification) != ChangeOrigin::kUndo) {
            services_->GetOptionFeature({media, kSides}).SetValue(ValueId());
            continue;
        }
        // All four are read before one is written, so that Synchronize judges a single state and
        // not a mixture of old and new.
        Coatings coatings;
        for (Member const& member : kMembers)
            coatings.*member.value = getSetting(member).GetValue().GetValueEnum();
        coatings = Synchronize(coatings, changes, usual);
        for (Member const& member : kMembers) Set(getSetting(member), coatings.*member.value);
    }
    massSet.Close();
}

}  // namespace drv
