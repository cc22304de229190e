/*
 * Carries values from retired settings over to the settings that replace them while stored data is
 * imported. An upgrade observer reports the changes in the default or the current settings, and
 * Upgrade goes through them once. Renamed values, moved settings and the old save setting are
 * converted on the spot, while colour, input trays and scaling wait until the loop has ended.
 * Colour and scaling have to wait because they depend on which settings the import contained as a
 * whole. The integrator or the feature services must have been handed over before a notification
 * comes, since without either nothing is converted.
 */
#include "datamodel/handlers/upgradeimporteddatahandler.h"

#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/datamodeldll/settings/translatorupgradeservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/listfeaturerefs.h"
#include "datamodel/handlers/differences.h"
#include "datamodel/handlers/mediapaths.h"
#include "datamodel/notifications/notificationbundle.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kOldInputTray = FeatureNamed("kdrv-input-tray-no-parent-deprecated");
constexpr tagFeatureEnum kInputTray = FeatureNamed("input-tray");
constexpr tagFeatureEnum kColorMode = FeatureNamed("kdrv-ms-color-mode");
constexpr tagFeatureEnum kColorEffects = FeatureNamed("color-effects-type");
constexpr tagFeatureEnum kOutputCorrection = FeatureNamed("kdrv-color-output-correction");
constexpr tagFeatureEnum kColorAdjustment = FeatureNamed("color-adjustment-set");
constexpr tagFeatureEnum kBannerSheet = FeatureNamed("kdrv-banner-sheet");
constexpr tagFeatureEnum kJobSheets = FeatureNamed("job-sheets");
constexpr tagFeatureEnum kDraftMode = FeatureNamed("kdrv-draft-mode");
constexpr tagFeatureEnum kTonerSaver = FeatureNamed("toner-saver");
constexpr tagFeatureEnum kColorTrapping = FeatureNamed("kdrv-color-trapping");
constexpr tagFeatureEnum kTrapping = FeatureNamed("trapping");
constexpr tagFeatureEnum kFeedOrientation = FeatureNamed("feed-orientation");
constexpr tagFeatureEnum kBindingEdge = FeatureNamed("kdrv-finishing-binding-edge");
constexpr tagFeatureEnum kSavedAndPrint = FeatureNamed("kdrv-personal-saved-and-print");
constexpr tagFeatureEnum kSaveDisposition = FeatureNamed("job-save-disposition");
constexpr tagFeatureEnum kSaveInfo = FeatureNamed("save-info");
constexpr tagFeatureEnum kSaveContext = FeatureNamed("save-context");
constexpr tagFeatureEnum kSaveDispositionType = FeatureNamed("save-disposition");
constexpr tagFeatureEnum kForceToPage = FeatureNamed("kdrv-fit-force-to-page");
constexpr tagFeatureEnum kHonorOutputSize = FeatureNamed("kdrv-honor-output-size");
constexpr tagFeatureEnum kFitToNewSize = FeatureNamed("kdrv-fit-to-new-size");
constexpr tagFeatureEnum kMediaSizeOption = FeatureNamed("kdrv-media-size-option");
constexpr tagFeatureEnum kControllerFamily = FeatureNamed("kdrv-printer-controller-family");

// A value that is no more, and what takes its place.
struct Successor {
    tagFeatureEnum oldFeature;
    tagValueEnum oldValue;
    tagFeatureEnum newFeature;
    tagValueEnum newValue;
};
// Evaluated at compile time, so the table below holds ready enums. Each value is looked up under
// its own feature, as the same word may belong to several features.
consteval Successor Replace(tagFeatureEnum oldFeature, std::string_view oldValue, tagFeatureEnum newFeature,
                            std::string_view newValue) {
    return {oldFeature, ValueNamed(oldFeature, oldValue), newFeature, ValueNamed(newFeature, newValue)};
}
// A row either leads to another feature or gives a new value to the same one. A value without a
// row stays as it is: color trapping has one for "Enabled" only, so "Disabled" sets nothing in
// trapping. A feature must also be in kWatched, or its rows are never reached.
constexpr Successor kSuccessors[] = {
    Replace(kBannerSheet, "Enabled", kJobSheets, "job-start-sheet"),
    Replace(kBannerSheet, "Disabled", kJobSheets, "none"),
    Replace(kDraftMode, "Enabled", kTonerSaver, "standard"),
    Replace(kDraftMode, "Disabled", kTonerSaver, "none"),
    Replace(kColorTrapping, "Enabled", kTrapping, "all"),
    Replace(kFeedOrientation, "normal-edge-first", kFeedOrientation, "long-edge-first"),
    Replace(kBindingEdge, "bind-automatic-deprecated", kBindingEdge, "bind-automatic"),
    Replace(kBindingEdge, "bind-on-long-edge-deprecated", kBindingEdge, "bind-on-long-edge"),
    Replace(kBindingEdge, "bind-on-short-edge-deprecated", kBindingEdge, "bind-on-short-edge"),
};

// Settings that have moved to another collection with whatever they hold.
struct Move {
    // The setting keeps its name and its values; only the collection around it differs.
    tagFeatureEnum oldCollection, newCollection, setting;
};
constexpr Move kMoves[] = {
    {FeatureNamed("kdrv-black-enhancement-col-deprecated"), FeatureNamed("black-enhancement-col"),
     FeatureNamed("black-enhancement-level")},
    {FeatureNamed("kdrv-edge-enhancement-col-deprecated"), FeatureNamed("edge-enhancement-col"),
     FeatureNamed("enhancement-level")},
};

// An import of any of these makes Upgrade look at the colour as a whole.
constexpr std::array kColorSettings{kColorMode, kColorEffects, kOutputCorrection, kColorAdjustment};
// Settings of the job itself, outside any collection. Some have no row in kSuccessors and are
// watched so that Upgrade knows they were imported: kFitToNewSize, for one, keeps UpgradeScaling
// from running.
constexpr std::array kWatched{kColorMode,   kColorEffects,    kOutputCorrection, kColorAdjustment,
                              kBannerSheet, kDraftMode,       kSavedAndPrint,    kColorTrapping,
                              kBindingEdge, kFeedOrientation, kForceToPage,      kHonorOutputSize,
                              kFitToNewSize};

// The new setting is specified when the old one was. For an unspecified one no collection is made: that would
// be specified, and with it what it requires.
void SetSuccessor(ListOfFeaturesRef const& settings, FeatureIdWithContext const& path, ValueId const& value,
                  bool isSpecified) {
    // The path without its last feature. For a setting of the job itself this is the job, which
    // needs no bringing back.
    FeatureIdWithContext const collection = *path.GetContext();
    if (isSpecified && !collection.IsFeatJob()) BringBack(settings.GetListOfFeatures(collection));
    // An unspecified value is written only where that creates nothing: in the job itself or in a
    // collection that is specified already. Otherwise it is dropped.
    if (isSpecified || collection.IsFeatJob() || settings.GetListOfFeatures(collection).IsSpecified())
        settings.GetOptionFeature(path).SetValue(value, isSpecified);
}

// Hands over the value and whether it was specified, without translating it, so it suits only
// features that share their values.
void CopyOption(ListOfFeaturesRef const& settings, FeatureIdWithContext const& from,
                FeatureIdWithContext const& to) {
    ValueId value;
    bool const isSpecified = settings.GetOptionFeature(from).GetValue(value);
    SetSuccessor(settings, to, value, isSpecified);
}

// Reads a setting of the job itself. Whether the value was specified is not reported.
tagValueEnum GetOption(ListOfFeaturesRef const& settings, tagFeatureEnum feature) {
    return settings.GetOptionFeature(FeatureId(feature)).GetValue().GetValueEnum();
}

// Looks for the row with this feature and the value it holds now. A specified banner sheet
// "Enabled" gives job sheets "job-start-sheet", also specified; an unspecified one gives the same
// value unspecified. The old setting isn't cleared, except that a row within one feature writes
// over it. Features without rows, such as the colour mode, pass through unchanged.
void UpgradeValue(ListOfFeaturesRef const& settings, tagFeatureEnum feature) {
    ValueId old;
    bool const isSpecified = settings.GetOptionFeature(FeatureId(feature)).GetValue(old);
    for (Successor const& successor : kSuccessors)
        if (successor.oldFeature == feature && successor.oldValue == old.GetValueEnum())
            return settings.GetOptionFeature(FeatureId(successor.newFeature))
                .SetValue(ValueId(successor.newValue), isSpecified);
}

// The successors lie inside collections, and one old value may need two of them, so this can't be
// done by kSuccessors.
void UpgradeSavedAndPrint(ListOfFeaturesRef const& settings, ICapabilitiesIntegrator const* capabilities) {
    FeatureIdWithContext const context{kSaveDisposition, kSaveInfo, kSaveContext};
    FeatureIdWithContext const disposition{kSaveDisposition, kSaveDispositionType};
    ValueId old;
    bool const isSpecified = settings.GetOptionFeature(kSavedAndPrint).GetValue(old);
    // Each successor takes over whether the old setting was specified, so an unspecified one
    // doesn't bring a save collection into being.
    auto const set = [&](FeatureIdWithContext const& path, tagValueEnum value) {
        SetSuccessor(settings, path, ValueId(value), isSpecified);
    };
    switch (old.GetValueEnum()) {
        case ValueNamed(kSavedAndPrint, "personal-saved-job"):
            return set(context, ValueNamed(kSaveContext, "private"));
        case ValueNamed(kSavedAndPrint, "saved-and-print"):
            return set(disposition, ValueNamed(kSaveDispositionType, "print-save"));
        // This value is split in two, who may see the job and what is done with it, and each half
        // is written only if it is supported. With null capabilities neither is.
        case ValueNamed(kSavedAndPrint, "saved-job"):
            if (capabilities && capabilities->IsSupported(context))
                set(context, ValueNamed(kSaveContext, "public"));
            if (capabilities && capabilities->IsSupported(disposition))
                set(disposition, ValueNamed(kSaveDispositionType, "save-only"));
            return;
        // Any other value, including none, leaves the save settings alone.
        default:
            return;
    }
}

// Pages were made to fit a size; now the size that they are to fit is a setting of its own.
void UpgradeScaling(ListOfFeaturesRef const& settings) {
    // There are three outcomes: no scaling to a size, scaling that is withdrawn, and scaling to a
    // size that is now written down. Upgrade calls this only if the import held the first two
    // settings and not the third.
    auto forceToPage = settings.GetOptionFeature(kForceToPage);
    auto fitToNewSize = settings.GetOptionFeature(kFitToNewSize);
    // Without automatic scaling there is no size to fit to, so the new setting becomes empty and
    // unspecified.
    if (forceToPage.GetValue().GetValueEnum() != ValueNamed(kForceToPage, "auto-scale"))
        return fitToNewSize.SetValue(ValueId(), false);
    // Automatic scaling that didn't honor the output size has no counterpart, so it falls back to
    // "no-scale", and both settings end up unspecified.
    if (GetOption(settings, kHonorOutputSize) !=
        ValueNamed(kHonorOutputSize, "honor-last-output-size-true")) {
        forceToPage.SetValue(ValueId(ValueNamed(kForceToPage, "no-scale")), false);
        return fitToNewSize.SetValue(ValueId(), false);
    }
    // A size that is already specified wins. Otherwise the effective media size is taken; as the
    // target is a setting of the job itself, SetSuccessor writes it even when it is unspecified.
    if (!fitToNewSize.IsSpecified())
        CopyOption(settings, {kEffectiveCol, kMediaCollection, kMediaSizeOption}, kFitToNewSize);
}

// Before this version the colour of a job followed from three settings.
void UpgradeColor(ListOfFeaturesRef const& settings, std::set<tagFeatureEnum> const& imported,
                  DriverVersionAttributes const* writer) {
    // The first version whose data are left alone: 5091.9.0.0 is still converted, 5092.0.0.0 is
    // not.
    constexpr DriverVersion kColorAdjustmentVersion{5092, 0, 0, 0};
    // If the writer or its version is unknown, nothing is converted. The order matters, as each
    // test makes sure of what the next one dereferences.
    if (!writer || !writer->GetDriverVersion() || *writer->GetDriverVersion() >= kColorAdjustmentVersion ||
        writer->GetPrinterControllerFamily().GetValueEnum() == ValueNamed(kControllerFamily, "kdrv-ravmon"))
        return;
    // The colour effects are what the conversion starts from, so they must have been imported. An
    // imported color adjustment already says what would be derived here, and must not be
    // overwritten.
    if (!imported.contains(kColorEffects) || imported.contains(kColorAdjustment)) return;
    // A setting that says nothing doesn't contradict the others, so it counts as agreeing.
    auto const isOrUnspecified = [&](tagFeatureEnum feature, tagValueEnum value) {
        tagValueEnum const held = GetOption(settings, feature);
        return held == value || held == kUnspecified;
    };
    // Any other correction is a choice of its own, which the values set below would destroy.
    if (!isOrUnspecified(kOutputCorrection, ValueNamed(kOutputCorrection, "automatic"))) return;
    // The two are set together so that they can't disagree.
    auto const set = [&](tagValueEnum correction, tagValueEnum adjustment) {
        settings.GetOptionFeature(kOutputCorrection).SetValue(ValueId(correction));
        settings.GetOptionFeature(kColorAdjustment).SetValue(ValueId(adjustment));
    };
    // Effects and mode have to agree. Effects "color" with mode "color" or none gives "automatic"
    // for both settings; effects "color" with mode "monochrome-grayscale" matches neither branch
    // and changes nothing.
    tagValueEnum const effects = GetOption(settings, kColorEffects);
    if (effects == ValueNamed(kColorEffects, "monochrome-grayscale") &&
        isOrUnspecified(kColorMode, ValueNamed(kColorMode, "monochrome-grayscale")))
        set(ValueNamed(kOutputCorrection, "monochrome-grayscale"),
            ValueNamed(kColorAdjustment, "monochrome-grayscale"));
    else if (effects == ValueNamed(kColorEffects, "color") &&
             isOrUnspecified(kColorMode, ValueNamed(kColorMode, "color")))
        set(ValueNamed(kOutputCorrection, "automatic"), ValueNamed(kColorAdjustment, "automatic"));
}

}  // namespace

void UpgradeImportedDataHandler::RegisterForIntegrateSourceDataChanges(
    DataModelObserverInterfaces& observers) {
    Register(observers, SETTINGS_DEFAULT);
}
void UpgradeImportedDataHandler::RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) {
    Register(observers, SETTINGS_CURRENT);
}

// Defaults and current settings are watched on the same paths. Upgrade tells them apart later by
// the settings instance.
void UpgradeImportedDataHandler::Register(DataModelObserverInterfaces& observers, SettingsEnum settings) {
    auto const watch = [&](FeatureIdWithContext const& path) {
        observers.RegisterUpgradeObserver(*this, settings, path, OBSERVER_PRIORITY_FEATURE_SYNC);
    };
    // The old tray may occur in any collection, hence the wildcard. Upgrade needs the whole path
    // to know where the new tray belongs.
    watch({kAnyFeature, kOldInputTray});
    for (tagFeatureEnum const feature : kWatched) watch(FeatureIdWithContext(feature));
    for (Move const& move : kMoves) watch({move.oldCollection, move.setting});
}

// If both references are held, both calls see the same notification, but each takes only the
// changes of its own instance, so no change is converted twice.
void UpgradeImportedDataHandler::ProcessNotification(INotification const& notification, unsigned) {
    if (services_) Upgrade(notification, SETTINGS_CURRENT, services_->GetFeatures());
    if (integrator_) Upgrade(notification, SETTINGS_DEFAULT, integrator_->GetDefaultSettings());
}

void UpgradeImportedDataHandler::Upgrade(INotification const& notification, SettingsEnum instance,
                                         ListOfFeaturesRef settings) {
    // One of the two is set here, because ProcessNotification calls this only after testing them.
    auto& upgrades = services_ ? services_->GetUpgradeServicesRef() : integrator_->GetUpgradeServices();
    auto const writer = upgrades.GetImportedDriverVersionAttributes();
    // What this version has written is as it should be, also where it left out unspecified settings.
    if (writer && writer->GetDriverVersion() == gkoCurrentBuildDriverVersion) return;

    // Null when only the feature services were handed over. What depends on support, the
    // "saved-job" value and the scaling, is then left out.
    auto const* const capabilities = integrator_ ? &integrator_->GetCapabilitiesIntegrator() : nullptr;
    // Holds only settings of the job itself, whether or not they had a successor. The steps after
    // the loop ask it what the import contained.
    std::set<tagFeatureEnum> imported;
    std::vector<FeatureIdWithContext> oldTrays;
    ForEachFeatureChange(notification, [&](FeatureChangeNotification const& change) {
        // A notification may bundle changes of several instances, and those of another one must
        // not be written into these settings.
        if (change.GetSettingsInstanceId() != instance) return;
        FeatureIdWithContext const path(change.GetSettingIdWithContext());
        auto const feature = path.GetFeatureId().GetFeatureEnum();
        if (feature == kOldInputTray) return oldTrays.push_back(path);
        // The whole path is compared, so a setting of the same name in another collection isn't
        // moved.
        for (Move const& move : kMoves)
            if (path == FeatureIdWithContext{move.oldCollection, move.setting})
                return CopyOption(settings, path, {move.newCollection, move.setting});
        // A watched feature inside a collection is a different setting and must not count as one
        // of the job.
        if (!path.GetContext()->IsFeatJob()) return;
        imported.insert(feature);
        if (feature == kSavedAndPrint)
            UpgradeSavedAndPrint(settings, capabilities);
        else
            UpgradeValue(settings, feature);
    });

    // This test only spares needless calls; UpgradeColor has stricter conditions of its own.
    if (std::any_of(kColorSettings.begin(), kColorSettings.end(),
                    [&](tagFeatureEnum feature) { return imported.contains(feature); }))
        UpgradeColor(settings, imported, writer.Get());
    // Old trays are copied once the other changes have been dealt with.
    for (FeatureIdWithContext const& old : oldTrays) {
        // The new tray lies one level deeper: the old tray's collection, then the media
        // collection, then "input-tray". If the old tray was unspecified and that media collection
        // is too, CopyOption writes nothing.
        FeatureIdWithContext tray = *old.GetContext();
        tray.PushFeature(kMediaCollection).PushFeature(kInputTray);
        CopyOption(settings, old, tray);
    }
    // An imported fit-to-new-size setting shows that the data already use the new form. Printers
    // that don't support it keep the old settings as they are.
    if (imported.contains(kForceToPage) && imported.contains(kHonorOutputSize) &&
        !imported.contains(kFitToNewSize) && capabilities && capabilities->IsSupported(kFitToNewSize))
        UpgradeScaling(settings);
}

}  // namespace drv
