/*
 * Carries a PrinterStatus over into the settings of the data model. WriteStatus first lets
 * AddTrays rebuild the tray list where needed, then writes alerts, toner, tray contents and job
 * storage as one set of changes. FindTrays links reported trays to list items, and both the
 * rebuilding and the writing rely on it. The flags in StatusLists protect lists that were filled
 * by somebody else: without its flag, a filled toner list is left alone and a filled tray list
 * isn't rebuilt, though its matching items still get their contents.
 */
#include "deviceinterface/statussettings.h"

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/hostservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "deviceinterface/printerstatus.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kConnection = FeatureNamed("kdrv-device-connection");
constexpr tagFeatureEnum kAlerts = FeatureNamed("alert-status-col");
constexpr tagFeatureEnum kColorants = FeatureNamed("colorant-housing-col");
constexpr tagFeatureEnum kColorant = FeatureNamed("colorant");
constexpr tagFeatureEnum kTrays = FeatureNamed("input-trays-col");
constexpr tagFeatureEnum kTrayName = FeatureNamed("tray-name");
constexpr tagFeatureEnum kEffectiveCol = FeatureNamed("kdrv-effective-col");
constexpr tagFeatureEnum kMediaCol = FeatureNamed("media-col");
constexpr tagFeatureEnum kOptions = FeatureNamed("installable-options-actual-col");
constexpr tagFeatureEnum kJobStorage = FeatureNamed("installable-job-storage-actual");
constexpr tagFeatureEnum kSavedJobSpace = FeatureNamed("kdrv-saved-job-disk-avail");

// The others keep their places: observers hear only of those that are new.
void DeleteItemsFrom(std::size_t first, ListOfValuesRef& items) {
    std::vector<unsigned> surplus;
    for (std::size_t i = first; i < items.GetNumItems(); ++i) surplus.push_back(static_cast<unsigned>(i));
    items.DeleteSpecificItems(surplus);
}

void WriteAlerts(std::vector<AlertInfo> const& alerts, ListOfValuesRef items) {
    // An empty list of alerts is news, too: it removes all items. The surplus goes first, then
    // places 0 and up are written over or added.
    DeleteItemsFrom(alerts.size(), items);
    for (unsigned i = 0; i < alerts.size(); ++i) {
        ListOfFeaturesRef const item = items.CreateListOfFeatures(i);
        item.GetOptionFeature(FeatureNamed("alert-severity-level")).SetValue(alerts[i].severity);
        item.GetStringFeature(FeatureNamed("alert-text-detailed")).SetValue(alerts[i].text);
        item.GetStringFeature(FeatureNamed("alert-uri")).SetValue(alerts[i].uri);
    }
}

void WriteToner(TonerLevels const& toner, ListOfValuesRef items, bool isOwn) {
    // Toner levels equal to the default ones mean that nothing was told, so the list keeps what it
    // has instead of being emptied.
    if ((items.GetNumItems() > 0 && !isOwn) || toner == TonerLevels()) return;
    struct Supply {
        tagValueEnum colorant;
        std::int32_t level;
    };
    std::vector<Supply> supplies{{ValueNamed(kColorant, "cyan"), toner.cyan},
                                 {ValueNamed(kColorant, "magenta"), toner.magenta},
                                 {ValueNamed(kColorant, "yellow"), toner.yellow},
                                 {ValueNamed(kColorant, "black"), toner.black}};
    // Colours that the printer lacks get no item. On a mono printer black alone is left, so it
    // takes place 0 and the items behind it are deleted.
    std::erase_if(supplies, [](Supply const& supply) { return supply.level == TonerLevels::kNone; });
    DeleteItemsFrom(supplies.size(), items);
    for (unsigned i = 0; i < supplies.size(); ++i) {
        ListOfFeaturesRef const item = items.CreateListOfFeatures(i);
        item.GetOptionFeature(kColorant).SetValue(supplies[i].colorant);
        item.GetIntegerFeature(FeatureNamed("colorant-level")).SetValue(supplies[i].level);
    }
}

// A size that nobody has a name for is as unspecified as an unknown one.
ValueId GetSize(TrayState const& tray, ApplicationFeatureServicesBase* host) {
    // Dimensions may still hold 0, -2 or -3 from the printer, and these must not reach the search
    // for a page size. Units count just as much, for the same number stands for very different
    // lengths in micrometres and in ten-thousandths of an inch. Without a host nobody can search,
    // and the size stays unspecified.
    bool const isUsable = tray.dimensionUnits == TrayState::kMicrometres ||
                          tray.dimensionUnits == TrayState::kTenThousandthInches;
    if (tray.mediaSize == kUnspecified || !host || !isUsable || tray.crossFeedDimension < 1 ||
        tray.feedDimension < 1)
        return {};
    UnitsEnum const units = tray.dimensionUnits == TrayState::kMicrometres ? kMicrometre : kTenThousandthInch;
    auto const* const size = host->GetBestMatchPageSize(
        Dimension(tray.crossFeedDimension, units), Dimension(tray.feedDimension, units), tray.mediaType, {});
    return size ? size->GetValueId() : ValueId();
}

// A type that the printer doesn't offer is told by its text.
void WriteMediaType(TrayState const& tray, OptionFeatureRef type,
                    ICapabilitiesIntegrator const& capabilities) {
    FeatureIdWithContext const& path = type.GetFeatureIdWithContextRef();
    std::vector<ValueId> types;
    capabilities.GetSupportedValueIds(path, types);
    bool const isOffered =
        tray.mediaType != kUnspecified && std::ranges::find(types, ValueId(tray.mediaType)) != types.end();
    // An offered type wins over the text. A known type that isn't offered is written as such only
    // if there is no text. With neither, the setting is cleared, unless it is required: then the
    // old value stays.
    if (!isOffered && !tray.mediaTypeName.IsEmpty())
        type.SetValue(tray.mediaTypeName);
    else if (tray.mediaType != kUnspecified)
        type.SetValue(tray.mediaType);
    else if (!capabilities.IsRequired(path))
        type.SetIsSpecified(false);
}

// Type goes to the effective paper only, size to both collections, colour and weight to the plain
// one only. A colour or weight of 0 is skipped, so an earlier value remains.
void WriteTray(TrayState const& tray, ListOfFeaturesRef const& item,
               SourceDataIntegratorInterfaces& integrator) {
    ListOfFeaturesRef const effective = item.GetListOfFeatures({kEffectiveCol, kMediaCol});
    ListOfFeaturesRef const media = item.GetListOfFeatures(kMediaCol);
    WriteMediaType(tray, effective.GetOptionFeature(FeatureNamed("media-type")),
                   integrator.GetCapabilitiesIntegrator());
    item.GetIntegerFeature(FeatureNamed("tray-level")).SetValue(tray.level);
    ValueId const size = GetSize(tray, integrator.GetHostServices());
    for (ListOfFeaturesRef const& paper : {effective, media})
        paper.GetOptionFeature(FeatureNamed("kdrv-media-size-option")).SetValue(size);
    item.GetOptionFeature(FeatureNamed("tray-status")).SetValue(tray.trayStatus);
    if (tray.mediaColor != 0) media.GetOptionFeature(FeatureNamed("media-color")).SetValue(tray.mediaColor);
    if (tray.mediaWeight != 0)
        media.GetIntegerFeature(FeatureNamed("media-weight-metric")).SetValue(tray.mediaWeight);
}

// The trays of the items. Where several have one name, they go by their order. An item always has a name:
// that of a tray whose own nobody knows is made up, so such trays belong to the items that are left.
std::vector<TrayState const*> FindTrays(std::vector<TrayState> const& trays, ListOfValuesRef const& items) {
    std::vector<TrayState const*> found, left;
    for (TrayState const& tray : trays) left.push_back(&tray);
    // Taking a tray out of the list keeps it from serving two items. As the search starts at the
    // front, trays of the same name are handed out in their order.
    auto const take = [&left](ValueId const& name) -> TrayState const* {
        auto const tray =
            std::ranges::find(left, name, [](auto const* each) { return ValueId(each->trayId); });
        if (tray == left.end()) return nullptr;
        TrayState const* const taken = *tray;
        left.erase(tray);
        return taken;
    };
    for (unsigned i = 0; i < items.GetNumItems(); ++i)
        found.push_back(take(items.GetListOfFeatures(i).GetOptionFeature(kTrayName).GetValue()));
    // Runs only after all names had their turn. For items A, X, B and trays B, unspecified, A the
    // first pass finds A, nothing, B, and this one gives the unspecified tray to X.
    for (auto& tray : found)
        if (!tray) tray = take(kUnspecified);
    return found;
}

bool HasSameTrays(ListOfValuesRef const& items, std::vector<TrayState> const& trays) {
    // Compares addresses, not contents: each item must have got the very tray that stands at its
    // own place. Items B, A for trays A, B are thus not the same, and neither is a list of another
    // length.
    return std::ranges::equal(FindTrays(trays, items), trays, {}, {},
                              [](TrayState const& tray) { return &tray; });
}

// They are complete, and known to all who see to paper, before anything is said of what is in them. Otherwise
// the paper that such an item begins with would take the place of the reported one.
void AddTrays(std::vector<TrayState> const& trays, FeatureServices& services, bool isOwn) {
    ListOfValuesRef items = services.GetListOfValues(kTrays);
    // A filled list is rebuilt only if it is our own and its trays differ in name, number or
    // order. Otherwise the items would be deleted and made anew with each status.
    if (trays.empty() || (items.GetNumItems() > 0 && (!isOwn || HasSameTrays(items, trays)))) return;
    MassSet changes(services);
    items.DeleteAllItems();
    for (TrayState const& tray : trays) {
        ListOfFeaturesRef const item = items.CreateListOfFeatures();
        item.GetOptionFeature(kTrayName).SetValue(tray.trayId);
        item.GetListOfFeatures(kMediaCol).SetIsSpecified(true);
        item.GetListOfFeatures({kEffectiveCol, kMediaCol}).SetIsSpecified(true);
    }
    // Closed here so that the new items are through before WriteStatus opens the set in which
    // their contents are written.
    changes.Close();
}

void WriteTrays(std::vector<TrayState> const& trays, ListOfValuesRef items,
                SourceDataIntegratorInterfaces& integrator) {
    auto found = FindTrays(trays, items);
    // Items without a tray are deleted only when the numbers differ; with equal numbers they stay
    // and are passed over below. When no trays were reported, nothing is deleted or written.
    if (!trays.empty() && trays.size() != found.size()) {
        std::vector<unsigned> gone;
        for (unsigned i = 0; i < found.size(); ++i)
            if (!found[i]) gone.push_back(i);
        items.DeleteSpecificItems(gone);
        // Keeps places in step with the list. For items A, B, C and trays A, C the entries are A,
        // null, C; once item 1 is deleted and the null is gone, place 1 is C in both.
        std::erase(found, nullptr);
    }
    for (unsigned i = 0; i < found.size(); ++i)
        if (found[i]) WriteTray(*found[i], items.GetListOfFeatures(i), integrator);
}

void WriteJobStorage(tagValueEnum space, FeatureServices& services) {
    if (space == PrinterStatus::kNotTold) return;
    FeatureIdWithContext const storage{kOptions, kJobStorage};
    // Known space proves that there is a disk, so the option is set to installed. Unspecified
    // space proves nothing and leaves the option alone, but is still written as the space itself.
    if (space != kUnspecified && services.IsFeatureSupported(storage))
        services.GetOptionFeature(storage).SetValue(ValueId(ValueNamed(kJobStorage, "installed")));
    if (services.IsFeatureSupported(kSavedJobSpace))
        services.GetOptionFeature(kSavedJobSpace).SetValue(space);
}

}  // namespace

void WriteConnection(bool isConnected, FeatureServices& services) {
    services.GetOptionFeature(kConnection)
        .SetValue(isConnected ? ValueNamed(kConnection, "device-connection-connected-with-data")
                              : ValueNamed(kConnection, "device-connection-disconnected"));
}

// Tells the state at the moment of the call. Once WriteStatus has filled the lists they no longer
// count as empty, so the answer must be kept if it is to serve as the flags of later calls.
StatusLists FindEmptyLists(FeatureServices& services) {
    auto const isEmpty = [&](tagFeatureEnum list) {
        return services.GetListOfValues(FeatureIdWithContext(list)).GetNumItems() == 0;
    };
    return {isEmpty(kColorants), isEmpty(kTrays)};
}

void WriteStatus(PrinterStatus const& status, FeatureServices& services,
                 SourceDataIntegratorInterfaces& integrator, StatusLists const& own) {
    // Has to come before the other set is opened, since it opens and closes one of its own.
    AddTrays(status.trays, services, own.trays);
    MassSet changes(services);
    WriteAlerts(status.alerts, services.GetListOfValues(kAlerts));
    WriteToner(status.toner, services.GetListOfValues(kColorants), own.toner);
    WriteTrays(status.trays, services.GetListOfValues(kTrays), integrator);
    WriteJobStorage(status.savedJobDiskSpace, services);
    // An empty location counts as not told and leaves the setting as it was.
    if (!status.location.IsEmpty())
        services.GetStringFeature(FeatureNamed("printer-location")).SetValue(status.location);
    changes.Close();
}

}  // namespace drv
