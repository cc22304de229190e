/*
 * Extends the capabilities and defaults of exceptions, inserts and covers when a printer turns out
 * to support them, and later keeps the job's flags in step with its lists. Changes arrive in
 * ProcessNotification: support changes add features, late notices refill the drafts of the
 * dialogs, value changes set the flags, and imported lists are upgraded in the settings they went
 * into. The integrator has to be handed over before the first support change, because the Add
 * functions work through it. What they find out about support then decides whether a flag may be
 * set at all.
 */
#include "datamodel/specialpages/specialpagesdatasource.h"

#include <set>

#include "datamodel/attributes/listofattributes.h"
#include "datamodel/datamodeldll/capabilities/capabilitiesmanager.h"
#include "datamodel/datamodeldll/capabilities/defaultsettings.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/datamodelfeatureservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/datamodeldll/settings/driverversionattributes.h"
#include "datamodel/datamodeldll/settings/translatorupgradeservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/notifications/notificationbundle.h"
#include "datamodel/specialpages/specialpagesservices.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kExceptions = FeatureNamed("page-overrides");
constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
constexpr tagFeatureEnum kExceptionDraft = FeatureNamed("kdrv-ui-page-overrides-temp-col");
constexpr tagFeatureEnum kInsertDraft = FeatureNamed("kdrv-ui-insert-sheet-temp-col");
constexpr tagFeatureEnum kFrontCover = FeatureNamed("cover-front");
constexpr tagFeatureEnum kBackCover = FeatureNamed("cover-back");
constexpr tagFeatureEnum kHasExceptions = FeatureNamed("kdrv-one-or-more-exceptions");
constexpr tagFeatureEnum kHasInserts = FeatureNamed("kdrv-one-or-more-inserts");
constexpr tagFeatureEnum kHasInsertsBeforePageOne = FeatureNamed("kdrv-insert-Before-one");
constexpr tagFeatureEnum kPages = FeatureNamed("pages");
constexpr tagFeatureEnum kPlaces = FeatureNamed("kdrv-page-inserts-pages-col");
constexpr tagFeatureEnum kAfterPage = FeatureNamed("insert-after-page-number");
constexpr tagFeatureEnum kQuantity = FeatureNamed("insert-count");
constexpr tagFeatureEnum kOrder = FeatureNamed("kdrv-page-inserts-after-index");
constexpr tagFeatureEnum kEffectiveCol = FeatureNamed("kdrv-effective-col");
constexpr tagFeatureEnum kCoverOption = FeatureNamed("kdrv-cover-options");

// Whether a sheet goes before the first page. The lists of special pages load later than this is asked.
bool HasInsertsBeforePageOne(Settings const& settings) {
    // The page starts as -1, and an unspecified number doesn't count, so a place that says nothing
    // is not taken for one before page one. A stored 0 means before the first page, a 1 after it.
    auto const isBeforePageOne = [&](FeatureIdWithContext const& place) {
        std::int32_t page = -1;
        return settings.GetIntegerValue(FeatureIdWithContext(place, kAfterPage), page) == kReadSpecified &&
               page == 0;
    };
    std::size_t const size = settings.GetNumberOfListItems(FeatureIdWithContext(kInserts));
    for (std::uint32_t index = 0; index < size; ++index) {
        FeatureIdWithContext const insert{FeatureId(kInserts), ListOfValuesItemId(index)};
        FeatureIdWithContext const places(insert, kPlaces);
        // A place list that isn't specified counts as empty, even if items are left in it. The
        // page number is then looked for on the insert itself. As soon as there is one place, only
        // the places are asked.
        std::size_t const count = settings.IsSpecified(places) ? settings.GetNumberOfListItems(places) : 0;
        if (count == 0 && isBeforePageOne(insert)) return true;  // the old form
        for (std::uint32_t number = 0; number < count; ++number) {
            // Builds the path of one place, for instance insert-sheet, item 2,
            // kdrv-page-inserts-pages-col, item 0. The page number is then read below that.
            FeatureIdWithContext place = places;
            place.PushListOfValuesItemId(ListOfValuesItemId(number));
            if (isBeforePageOne(place)) return true;
        }
    }
    return false;
}

// A page without a description of its paper follows the job. It has no effective type then, not even the
// usual one, so that each type that it gets has been chosen.
void StartWithoutPaper(DataModelFeatureServices& services, tagFeatureEnum list, tagFeatureEnum draft) {
    // The list and the draft get the same empty collection, so that an item starts out alike in
    // the dialog and in the list. Where no path for defaults is found, nothing is written for that
    // one.
    Settings& defaults = services.GetDefaultSettingsRef().GetSettings(DEFAULT_SETTINGS_STANDARD);
    if (services.IsFeatureSupported({list, kEffectiveCol}))  // or pages would differ from those before a load
        for (tagFeatureEnum const pages : {list, draft})
            if (auto const path = services.GetAppropriateFeatureForDefaults({pages, kEffectiveCol}))
                defaults.SetValue(*path, std::make_unique<ListOfAttributes>());
    defaults.SetIsSpecified(FeatureIdWithContext(draft), false);  // no dialog is open
}

}  // namespace

// The delayed priority also serves as a mark: ProcessNotification takes each notice of that
// priority as a call to refill the drafts, and looks at nothing else in it. Support changes and
// imports must therefore be registered with other priorities, or they would be lost there.
void SpecialPagesDataSource::RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) {
    // Of all that is stated, but not of what rules leave of it.
    for (tagFeatureEnum const list : {kExceptions, kInserts})
        for (FeatureChangeEnum const change :
             {FEAT_CHANGE_VALUE_CHANGED, FEAT_CHANGE_SUPPORTED_FEATURES_CHANGED,
              FEAT_CHANGE_REQUIRED_FEATURES_CHANGED, FEAT_CHANGE_USER_DEFINABLE_FEATURES_CHANGED})
            observers.RegisterObserver(*this, SETTINGS_CAPABILITIES, FeatureIdWithContext(list, kAnyFeature),
                                       change, OBSERVER_PRIORITY_DELAYED);
    for (tagFeatureEnum const feature : {kExceptions, kInserts, kFrontCover, kBackCover}) {
        FeatureIdWithContext const path(feature);
        observers.RegisterObserver(*this, SETTINGS_CAPABILITIES, path, FEAT_CHANGE_SUPPORTED_CHANGED,
                                   OBSERVER_PRIORITY_FEATURE_DEFAULT);
        observers.RegisterUpgradeObserver(*this, SETTINGS_DEFAULT, path, OBSERVER_PRIORITY_FEATURE_SYNC);
    }
}

void SpecialPagesDataSource::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    for (tagFeatureEnum const feature : {kExceptions, kInserts}) {
        FeatureIdWithContext const path(feature);
        // Repeats the settings, path, change and priority of the first registration, so that
        // exactly this one ends. The covers keep theirs, and a later change of their support still
        // renews the cover options.
        observers.UnregisterObserver(*this, SETTINGS_CAPABILITIES, path, FEAT_CHANGE_SUPPORTED_CHANGED,
                                     OBSERVER_PRIORITY_FEATURE_DEFAULT);
        observers.RegisterUpgradeObserver(*this, SETTINGS_CURRENT, path, OBSERVER_PRIORITY_FEATURE_SYNC);
    }
    // Also of places that change in an insert. Of lists that a validation deletes, only the job tells.
    for (FeatureIdWithContext const& path :
         {FeatureIdWithContext(), FeatureIdWithContext(kExceptions), {kInserts, kAnyFeature}})
        observers.RegisterObserver(*this, SETTINGS_CURRENT, path, FEAT_CHANGE_VALUE_CHANGED,
                                   OBSERVER_PRIORITY_FEATURE_SYNC);
}

void SpecialPagesDataSource::UpdateCurrentSettings(FeatureServices& services) {
    // Whoever gives a cover its defaults specifies it. A reset must not bring covers that the option refuses.
    for (DefaultSettingsEnum const kind : {DEFAULT_SETTINGS_STANDARD, DEFAULT_SETTINGS_ACTIVE})
        Covers(services, services_.GetDefaultSettingsRef().GetSettings(kind)).FollowOption();
    // The flags are features only after AddExceptionFeatures or AddInsertFeatures has added them.
    // For a list without support there is nothing to set.
    if (areExceptionsSupported_) UpdateExceptionsFlag();
    if (areInsertsSupported_) UpdateInsertsFlags();
}

// A model that only shows a state has no sources.
void SpecialPagesDataSource::CompleteLoadedState() {
    // Both functions ask for the support themselves, so no notice needs to have come before. They
    // stand ahead of UpdateCurrentSettings, which sets flags only for lists that they have found
    // supported. Without an integrator neither list is ever marked as supported, and only the
    // covers are put right.
    if (integrator_) {
        AddExceptionFeatures();
        AddInsertFeatures();
    }
    UpdateCurrentSettings(services_);
}

void SpecialPagesDataSource::ProcessNotification(INotification const& notification, unsigned priority) {
    if (priority == OBSERVER_PRIORITY_DELAYED) {  // once others have settled what the lists can be
        UpdateDraft(kExceptions, kExceptionDraft);
        UpdateDraft(kInserts, kInsertDraft);
        return;
    }
    // Collects first and acts after the loop, so that a bundle with many changes of one list leads
    // to one update of its flags. Imports are the exception: they are upgraded within the loop,
    // and the flags set afterwards are read from the upgraded lists.
    std::set<tagFeatureEnum> supported, changed;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        SettingIdWithContext const& path = change.GetSettingIdWithContext();
        SettingsInstanceId const& settings = change.GetSettingsInstanceId();
        switch (change.GetFeatureChangeId().GetFeatureChangeEnum()) {
            case FEAT_CHANGE_FEATURE_IMPORTED:
                UpgradeImportedList(settings, path);
                break;
            case FEAT_CHANGE_SUPPORTED_CHANGED:
                supported.insert(path.GetSetting().GetFeatureEnum());
                break;
            case FEAT_CHANGE_VALUE_CHANGED:
                // Each test asks for the other list. A path below insert-sheet marks only the
                // inserts, one below page-overrides only the exceptions. The empty path of the
                // whole job starts with neither and marks both.
                if (!path.StartsWith(FeatureIdWithContext(kInserts))) changed.insert(kExceptions);
                if (!path.StartsWith(FeatureIdWithContext(kExceptions))) changed.insert(kInserts);
                break;
            default:
                break;
        }
    });
    // A list is set up once. Doing it again with every notice would put its flags and paper back
    // to the defaults.
    if (supported.contains(kExceptions) && !areExceptionsSupported_) AddExceptionFeatures();
    if (supported.contains(kInserts) && !areInsertsSupported_) AddInsertFeatures();
    // Covers are set up anew each time, because the options depend on both covers, and the support
    // of the second may be told later than that of the first.
    if (supported.contains(kFrontCover) || supported.contains(kBackCover)) AddCoverFeatures();
    // Comes after the features have been added, so that a list which becomes supported in this
    // same bundle gets its flag right away.
    if (changed.contains(kExceptions) && areExceptionsSupported_) UpdateExceptionsFlag();
    if (changed.contains(kInserts) && areInsertsSupported_) UpdateInsertsFlags();
}

// What a dialog prepares may be whatever an item of the list may be. The pages come when it is done. What the
// dialog notes there beside that, such as which of its buttons is pressed, no printer has.
void SpecialPagesDataSource::UpdateDraft(tagFeatureEnum list, tagFeatureEnum draft) {
    // Without support for the list the draft isn't touched. Otherwise it has to be supported
    // itself before its members can be listed and capabilities copied to it.
    CapabilitiesManager& capabilities = services_.GetCapabilitiesRef();
    if (!capabilities.IsSupported(list)) return;
    // The capabilities are read at item 0, which stands here for whatever item the list may get.
    FeatureIdWithContext const item{FeatureId(list), ListOfValuesItemId(0)};
    MassSet massSet(services_);
    capabilities.AddSupportedFeature(FeatureIdWithContext(), draft, kMergeItems);
    std::vector<FeatureId> ofDialog;
    capabilities.GetListOfFeaturesSupportedCapability(draft, false).GetVectorOfFeatures(ofDialog);
    // Strikes out what the printer knows too: VRAX settings, and members that an item of the list
    // supports. A member that both the draft and the item have goes, one that only the draft has
    // stays. What is left are the dialog's own members, to which those that say the pages are
    // added.
    std::erase_if(ofDialog, [&](FeatureId const& member) {
        return capabilities.IsVraxSetting(member) || capabilities.IsSupported(item, member);
    });
    ofDialog.insert(ofDialog.end(), {kPages, kPlaces, kAfterPage});
    capabilities.CopyListOfAttributesCapabilities(draft, item, ofDialog);
    // The quantity belongs to the places, which a draft doesn't have, so it is added by hand.
    // InitializeTempInsertCollectionForAddOrEdit writes it there.
    if (draft == kInsertDraft) capabilities.AddSupportedFeature(draft, kQuantity, kMergeItems);
    massSet.Close();
}

// Notes the support before anything else, and leaves the capabilities and defaults alone if there
// is none. The flag gets a default of false, so that it has a value even before the list is first
// looked at.
void SpecialPagesDataSource::AddExceptionFeatures() {
    ICapabilitiesIntegrator& capabilities = integrator_->GetCapabilitiesIntegrator();
    areExceptionsSupported_ = capabilities.IsSupported(kExceptions);
    if (!areExceptionsSupported_) return;
    capabilities.AddSupportedFeature(FeatureIdWithContext(), kHasExceptions, kMergeItems);
    capabilities.AddSupportedFeature(kExceptions, kPages, kMergeItems);
    integrator_->GetDefaultSettings().GetBooleanFeature(kHasExceptions).SetValue(false);
    StartWithoutPaper(services_, kExceptions, kExceptionDraft);
}

void SpecialPagesDataSource::AddInsertFeatures() {
    ICapabilitiesIntegrator& capabilities = integrator_->GetCapabilitiesIntegrator();
    FeatureIdWithContext const inserts(kInserts), places(inserts, kPlaces);
    areInsertsSupported_ = capabilities.IsSupported(inserts);
    if (!areInsertsSupported_) return;
    capabilities.AddListOfFeaturesSupportedCapability(FeatureIdWithContext(),
                                                      {kHasInserts, kHasInsertsBeforePageOne}, kMergeItems);
    capabilities.AddSupportedFeature(inserts, kPlaces, kMergeItems);
    capabilities.AddListOfFeaturesSupportedCapability(places, {kQuantity, kAfterPage, kOrder}, kMergeItems);
    // Starts with 0 to 9999999 and goes to GetIntegerRange to take up the range of the page
    // numbers. The order of inserts at a place is then given the same limits.
    RangeOfInteger range(0, 9999999);
    capabilities.GetIntegerRange({places, kAfterPage}, range);
    capabilities.AddIntegerRangeCapability({places, kOrder}, range);

    // With these defaults a job starts without inserts, and a place that states nothing stands for
    // one sheet after page 1 with order 0.
    ListOfFeaturesRef const defaults = integrator_->GetDefaultSettings();
    defaults.GetBooleanFeature(kHasInserts).SetValue(false);
    defaults.GetBooleanFeature(kHasInsertsBeforePageOne).SetValue(false);
    StartWithoutPaper(services_, kInserts, kInsertDraft);
    // Where defaults of list items stand: written at the places themselves, they would be a first insert.
    for (auto const& [feature, value] : {std::pair(kQuantity, 1), {kAfterPage, 1}, {kOrder, 0}})
        if (auto const path = defaults.GetAppropriateFeatureForDefaults({places, feature}))
            defaults.GetIntegerFeature(*path).SetValue(value);
}

void SpecialPagesDataSource::AddCoverFeatures() {
    ICapabilitiesIntegrator& capabilities = integrator_->GetCapabilitiesIntegrator();
    FeatureIdWithContext const job, front(kFrontCover), back(kBackCover);
    bool const hasFront = capabilities.IsSupported(front), hasBack = capabilities.IsSupported(back);
    capabilities.AddSupportedFeature(job, kCoverOption, kMergeItems);
    capabilities.AddRequiredFeature(job, kCoverOption, kMergeItems);

    // The choice to have no cover comes first in every case, since the first option becomes the
    // default below. A printer without covers gets this one option, with one kind of cover there
    // are two, with both there are five.
    std::vector<ValueId> options{ValueNamed(kCoverOption, "cover-none")};
    if (hasFront) options.emplace_back(ValueNamed(kCoverOption, "cover-front-only"));
    if (hasBack) options.emplace_back(ValueNamed(kCoverOption, "cover-back-only"));
    if (hasFront && hasBack) {
        options.emplace_back(ValueNamed(kCoverOption, "cover-both-same"));
        options.emplace_back(ValueNamed(kCoverOption, "cover-both-different"));
    }
    // Replaces the options instead of merging them, because this runs again when the support of a
    // cover changes. Merged, options from an earlier call would remain beside the new ones.
    capabilities.AddOptionsCapability(kCoverOption, options, kReplaceItems);
    integrator_->GetDefaultSettings().GetOptionFeature(kCoverOption).SetValue(options.front());
    // The option itself stays, supported and required, also for a printer without covers. Only the
    // members for custom paper sizes are left out then.
    if (!hasFront && !hasBack) return;
    for (auto const& cover : {front, back})
        capabilities.AddListOfFeaturesSupportedCapability(
            cover,
            {FeatureNamed("kdrv-media-size-custom-length"), FeatureNamed("kdrv-media-size-custom-width"),
             FeatureNamed("kdrv-media-size-custom-units")},
            kMergeItems);
}

void SpecialPagesDataSource::UpdateExceptionsFlag() {
    ListOfValuesRef const exceptions = services_.GetListOfValues(kExceptions);
    // Items alone are not enough. A list that still holds two items but is not specified counts as
    // having no exceptions.
    services_.GetBooleanFeature(kHasExceptions)
        .SetValue(exceptions.IsSpecified() && exceptions.GetNumItems() > 0);
}

void SpecialPagesDataSource::UpdateInsertsFlags() {
    ListOfValuesRef const inserts = services_.GetListOfValues(kInserts);
    // Has to be known before the pages are searched: HasInsertsBeforePageOne counts items without
    // asking whether the list is specified, and would also find those of a list that is switched
    // off.
    bool const hasInserts = inserts.IsSpecified() && inserts.GetNumItems() > 0;
    // Holds the notices back until both flags are set. Whoever listens to one of them would
    // otherwise meet a state in which the other is still the old one, such as a sheet before page
    // one in a job without inserts.
    MassSet massSet(services_);
    services_.GetBooleanFeature(kHasInsertsBeforePageOne)
        .SetValue(hasInserts && HasInsertsBeforePageOne(services_.GetCurrentSettingsRef()));
    services_.GetBooleanFeature(kHasInserts).SetValue(hasInserts);
    massSet.Close();
}

bool SpecialPagesDataSource::IsCurrentVersion(DriverVersion const& version) {
    // Two spans count besides the current build: everything from 5130.0.0.0 on, and what lies
    // strictly between 5125.300.0.0 and 5126.0.0.0. So 5125.301.0.0 is current, while 5125.300.0.0
    // itself, 5126.0.0.0 and 5129.0.0.0 are not.
    return version == gkoCurrentBuildDriverVersion || version >= DriverVersion(5130, 0, 0, 0) ||
           (version > DriverVersion(5125, 300, 0, 0) && version < DriverVersion(5126, 0, 0, 0));
}

void SpecialPagesDataSource::UpgradeImportedList(SettingsInstanceId const& settings,
                                                 SettingIdWithContext const& list) {
    if (settings != SETTINGS_DEFAULT && settings != SETTINGS_CURRENT) return;
    auto const writer = services_.GetUpgradeServicesRef().GetImportedDriverVersionAttributes();
    // The upgrade is left out only if all of this is known and fits. Without attributes of the
    // writer or without a version it is done, and data of the kinds KODD_ANY and KODD_KPIF get it
    // whatever version they state, even 5130.0.0.0.
    if (writer && writer->GetKindOfDriverData() != DriverVersionAttributes::KODD_ANY &&
        writer->GetKindOfDriverData() != DriverVersionAttributes::KODD_KPIF && writer->GetDriverVersion() &&
        IsCurrentVersion(*writer->GetDriverVersion()))
        return;
    // An import into the defaults is upgraded in the active ones, not in the standard ones.
    Settings& tree = settings == SETTINGS_CURRENT
                         ? services_.GetCurrentSettingsRef()
                         : services_.GetDefaultSettingsRef().GetSettings(DEFAULT_SETTINGS_ACTIVE);
    // Works with lists of its own on the chosen settings. This constructor loads none of them, so
    // only the list that was imported is read and changed.
    SpecialPagesServices specialPages(services_.GetFeatureRefComponents(), tree);
    if (list == FeatureIdWithContext(kExceptions)) specialPages.UpgradeExceptionsInSettingsAndDoNotNotify();
    if (list == FeatureIdWithContext(kInserts)) specialPages.UpgradeInsertsInSettingsAndDoNotNotify();
}

}  // namespace drv
