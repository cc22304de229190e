/*
 * Collects the changes in a notification by the place they concern, such as the job or a cover,
 * and then brings each place into order in two steps. ChooseForm decides between name and
 * description; its answer tells UpdateName whether the shown name is paired with "media" or with
 * the key in the collection. The order matters, as the first step may bring back a name that the
 * second then copies. Events take another way: ProcessEvent compares the papers before and after a
 * job ticket and clears names that no longer fit.
 */
#include "datamodel/handlers/medianamechangedsettingshandler.h"

#include <map>

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/handlers/differences.h"
#include "datamodel/handlers/mediapaths.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kMedia = FeatureNamed("media");
constexpr tagFeatureEnum kKey = FeatureNamed("media-key");
constexpr tagFeatureEnum kUseByName = FeatureNamed("kdrv-use-media-by-name");
constexpr tagFeatureEnum kName = FeatureNamed("kdrv-media-or-media-key-name");
constexpr tagFeatureEnum kDraft = FeatureNamed("kdrv-new-edit-named-paper-col");

// What tells one paper from another, also in job tickets.
constexpr tagFeatureEnum kNumbers[] = {FeatureNamed("media-weight-metric"),
                                       FeatureNamed("media-order-count")};
constexpr tagFeatureEnum kOptions[] = {
    FeatureNamed("media-type"),          FeatureNamed("media-color"),
    FeatureNamed("media-front-coating"), FeatureNamed("media-back-coating"),
    FeatureNamed("media-hole-count"),    FeatureNamed("media-tooth"),
    FeatureNamed("media-grain"),         FeatureNamed("media-pre-printed"),
    FeatureNamed("media-recycled")};

// The result has a fixed order, numbers first and then options, so two papers can be compared as
// whole vectors. A number that is not said counts as 0: paper without a weight equals paper whose
// weight is 0.
std::vector<std::int32_t> GetPaper(ListOfFeaturesRef const& collection) {
    std::vector<std::int32_t> paper;
    for (tagFeatureEnum const feature : kNumbers) {
        std::int32_t number = 0;
        bool const isSaid = collection.GetIntegerFeature(FeatureId(feature)).GetValue(number);
        paper.push_back(isSaid ? number : 0);
    }
    for (tagFeatureEnum const feature : kOptions)
        paper.push_back(collection.GetOptionFeature(FeatureId(feature)).GetValue().GetValueEnum());
    return paper;
}

}  // namespace

void MediaNameChangedSettingsHandler::RegisterForCurrentSettingsChanges(
    DataModelObserverInterfaces& observers) {
    for (auto const& path : {FeatureIdWithContext{kAnyFeature, kMediaCollection},
                             {kAnyFeature, kMedia},
                             {kAnyFeature, kMediaCollection, kKey},
                             {kAnyFeature, kUseByName},
                             {kAnyFeature, kName}})
        observers.RegisterObserver(*this, SETTINGS_CURRENT, path, FEAT_CHANGE_VALUE_CHANGED,
                                   OBSERVER_PRIORITY_FEATURE_SYNC);
    observers.RegisterObserver(*this, SETTINGS_CURRENT, FeatureIdWithContext(kAnyFeature),
                               FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED, OBSERVER_PRIORITY_FEATURE_SYNC);
    for (EventEnum const event : {EVENT_DRIVER_DEFAULT_ALL_COMPLETED, EVENT_PRE_IMPORT_KPIF,
                                  EVENT_POST_IMPORT_KPIF, EVENT_POST_IMPORT_SAVED_SETTINGS_PRE_NOTIFICATION})
        observers.RegisterObserver(*this, event, OBSERVER_PRIORITY_EVENT_DEFAULT);
}

// Where the printer has no names in descriptions, one stays behind when other paper comes as a whole. A
// ticket may bring back the same paper.
void MediaNameChangedSettingsHandler::ProcessEvent(EventId const& event) {
    // Taking the record empties it, so the papers noted before a ticket serve for the next event
    // only and cannot be compared with a later one.
    std::map<FeatureIdWithContext, std::vector<std::int32_t>> const before = std::exchange(papers_, {});
    std::vector<FeatureIdWithContext> places;
    services_->GetAllContextsForFeature(kName, places);
    MassSet massSet(*services_);
    for (FeatureIdWithContext const& place : places) {
        if (capabilities_->IsSupported({place, kMediaCollection}, kKey)) continue;
        auto const paper = GetPaper(services_->GetListOfFeatures({place, kMediaCollection}));
        bool isByName = false;
        services_->GetBooleanFeature({place, kUseByName}).GetValue(isByName);
        auto const old = before.find(place);
        // Before the import the paper is only noted. Afterwards, a described paper that weighed 80
        // and still does keeps its name if the rest is equal too; at 120 the name is cleared.
        // Without a record it is cleared as well.
        if (event == EVENT_PRE_IMPORT_KPIF)
            papers_[place] = paper;
        else if (!isByName && (old == before.end() || old->second != paper))
            Set(services_->GetOptionFeature({place, kName}), ValueId());
    }
    massSet.Close();
}

void MediaNameChangedSettingsHandler::ProcessNotification(INotification const& notification, unsigned) {
    if (!services_) return;
    if (auto const* const event = dynamic_cast<EventNotification const*>(&notification))
        return ProcessEvent(event->GetEventId());
    std::map<FeatureIdWithContext, Changes> places;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        FeatureIdWithContext const path(change.GetSettingIdWithContext());
        FeatureIdWithContext const parent = *path.GetContext();
        if (path.GetFeatureId() == FeatureId(kMediaCollection) &&
            parent.GetFeatureId() == FeatureId(kEffectiveCol)) {
            // Whoever chooses a size for a page says it there. That of the job follows from other settings.
            FeatureIdWithContext const page = *parent.GetContext();
            if (!page.IsFeatJob()) places[page].settings.insert(kEffectiveCol);
            return;
        }
        if (!IsUsersMedia(path)) return;
        if (change.GetFeatureChangeId() == FEAT_CHANGE_PARENT_SPECIFIED_OR_CREATED) {
            places[path].isPageNew = true;
            return;
        }
        tagFeatureEnum const feature = path.GetFeatureId().GetFeatureEnum();
        // The key lies one level deeper than the rest: {cover, media collection, key} and {cover,
        // "media"} both have to end at the cover.
        places[feature == kKey ? *parent.GetContext() : parent].settings.insert(feature);
    });
    // The wildcards also let through collections that hold no paper at all, so places without a
    // name setting are dropped here before anything is written.
    std::erase_if(places,
                  [this](auto const& place) { return !capabilities_->IsSupported(place.first, kName); });
    if (places.empty()) return;
    MassSet massSet(*services_);
    for (auto const& [place, changed] : places) {
        ListOfFeaturesRef const settings = services_->GetListOfFeatures(place);
        if (!settings.IsSpecified()) continue;
        bool const isByName = capabilities_->IsSupported(place, kUseByName) &&
                              ChooseForm(settings, changed, GetOrigin(notification));
        UpdateName(settings, changed, isByName);
    }
    massSet.Close();
}

// Answers whether the paper is chosen by its name alone.
bool MediaNameChangedSettingsHandler::ChooseForm(ListOfFeaturesRef const& settings, Changes const& changed,
                                                 ChangeOrigin origin) {
    auto useByName = settings.GetBooleanFeature(kUseByName);
    auto media = settings.GetOptionFeature(kMedia);
    auto const collection = settings.GetListOfFeatures(kMediaCollection);
    auto const effective = settings.GetListOfFeatures({kEffectiveCol, kMediaCollection});

    bool wasByName = false;
    // The result is needed apart from the value: a switch that is not said reads as false here,
    // but must not pass for one that was turned off.
    bool const isSaid = useByName.GetValue(wasByName);
    bool const isSwitched = isSaid && changed.contains(kUseByName);
    bool const isNameNew = changed.contains(kMedia);
    // A new page has got all that it must have, the switch and a description included. Beside one, only a
    // name of its own has been chosen.
    bool const isNameChosen = changed.isPageNew
                                  ? !collection.IsSpecified() || media.GetValue() != media.GetDefaultValue()
                                  : isNameNew && !isSwitched;
    bool const isDescriptionChosen = !changed.isPageNew && !isSwitched &&
                                     ((changed.contains(kMediaCollection) && collection.IsSpecified()) ||
                                      (changed.contains(kEffectiveCol) && effective.IsSpecified()));
    // Starts from the switch as it stands. A fresh choice overrides it only while "media" is
    // specified, and if name and description arrive together, the name wins.
    bool isByName = wasByName;
    // The defaults may hold both forms: then the switch decides.
    if (origin != ChangeOrigin::kStart && media.IsSpecified() && (isNameChosen || isDescriptionChosen))
        isByName = isNameChosen;
    if (isByName != wasByName) useByName.SetValue(isByName);
    ValueId name;
    // GetValue answers false for a name that is not specified, but may still hand over the one
    // kept there. Say the switch goes on while "media" keeps an old name: it is specified again as
    // it is. If the name setting changed too, that is left to UpdateName, which copies the new
    // name.
    if (!media.GetValue(name) && isByName) {
        // A name that was chosen earlier comes back, unless the user, a load or an undo has taken it away.
        // Paper that was described until now keeps its name.
        if (name == ValueId() && isSwitched && !isNameNew)
            Set(media, collection.GetOptionFeature(kKey).GetValue());
        else if (name != ValueId() && isNameNew)
            media.SetValue(ValueId());
        else if (name != ValueId() && isSwitched && !changed.contains(kName))
            media.SetIsSpecified(true);
    }

    bool const hasName = media.IsSpecified();
    if (!isSaid && !hasName) return false;
    // The job is described until it has a name. A page that has neither follows the job, if it may.
    if (!hasName && !collection.IsSpecified() && !settings.GetFeatureIdWithContextRef().IsFeatJob() &&
        !capabilities_->IsRequired(collection.GetFeatureIdWithContextRef()))
        return isByName;
    // The two forms take turns: what one gets, the other loses. With the switch on but no name
    // yet, the paper remains described, while the answer is still true, so that UpdateName goes on
    // working with "media".
    bool const isDescribed = !hasName || !isByName;
    if (isDescribed) SetIsSpecified(media, false);
    if (capabilities_->IsSupported(collection.GetFeatureIdWithContextRef()))
        SetIsSpecified(collection, isDescribed);
    isDescribed ? BringBack(effective) : SetIsSpecified(effective, false);
    return isByName;
}

void MediaNameChangedSettingsHandler::UpdateName(ListOfFeaturesRef const& settings, Changes const& changed,
                                                 bool isByName) {
    auto const collection = settings.GetListOfFeatures(kMediaCollection);
    auto const name = settings.GetOptionFeature(kName);
    auto const source = isByName ? settings.GetOptionFeature(kMedia) : collection.GetOptionFeature(kKey);
    // Where the collection has no key, the name of described paper is left alone here;
    // ProcessEvent clears it when a ticket brings other paper.
    if (!capabilities_->IsSupported(source.GetFeatureIdWithContextRef())) return;
    // A source that has just been put aside is changed but not new, so it cannot overwrite a name
    // chosen in the same notification.
    bool const isSourceNew = changed.contains(isByName ? kMedia : kKey) && source.IsSpecified();
    // A paper that the user keeps under a name still has it when he begins to describe it.
    bool const isKept = !isByName && !source.IsSpecified() &&
                        settings.GetFeatureIdWithContextRef() == FeatureIdWithContext(kDraft);
    // The copy normally runs from source to name. It turns round only when the name changed and
    // the source got no new value, or for the kept draft; if both are new, the source wins.
    if (isSourceNew || !(changed.contains(kName) || isKept)) return Set(name, source.GetValue());
    // The key stands inside the collection, so the collection is specified before a name is
    // written to it.
    if (!isByName && name.IsSpecified()) SetIsSpecified(collection, true);
    Set(source, name.GetValue());
}

}  // namespace drv
