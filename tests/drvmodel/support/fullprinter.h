// A printer that has everything which the model's own handlers watch, in the job and on all kinds of pages.
#pragma once

#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paths.h"

namespace drv::full {

// FeatureNamed is evaluated at compile time here, as each constant is constexpr. The functions
// below join these constants into paths, so a feature that occurs in several places is spelled
// only once.
inline constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
inline constexpr tagFeatureEnum kExceptions = FeatureNamed("page-overrides");
inline constexpr tagFeatureEnum kFrontCover = FeatureNamed("cover-front");
inline constexpr tagFeatureEnum kBackCover = FeatureNamed("cover-back");
inline constexpr tagFeatureEnum kOutput = FeatureNamed("kdrv-effective-col");
inline constexpr tagFeatureEnum kApplication = FeatureNamed("kdrv-application-col");
inline constexpr tagFeatureEnum kSize = FeatureNamed("media-size");
inline constexpr tagFeatureEnum kSizeOption = FeatureNamed("kdrv-media-size-option");
inline constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
inline constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings-col");
inline constexpr tagFeatureEnum kBinding = FeatureNamed("perfect-binding");
inline constexpr tagFeatureEnum kTrimmedSize = FeatureNamed("perfect-bind-finished-size-col");
inline constexpr tagFeatureEnum kOverlay = FeatureNamed("image-overlay");
inline constexpr tagFeatureEnum kOverlays = FeatureNamed("image-overlay-database");
inline constexpr tagFeatureEnum kFax = FeatureNamed("fax-out-col");

// The dictionary is a member, so the reference that GetPageSizeDictionary hands out is valid only
// as long as this Host lives.
struct Host final : ApplicationFeatureServicesBase {
    PageSizeDictionary sizes{nullptr, true};
    PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
};

// Each path has a single element, since StatePrinter adds that one feature to the job and then
// uses the same path as the place for the paper. The overrides and the inserts are named as whole
// lists here, without an item.
inline std::vector<FeatureIdWithContext> GetPages() {
    return {Path(kFrontCover), Path(kBackCover), Path(kExceptions), Path(kInserts)};
}

// The feature joins the capabilities of its place first, then its values are stated under the path
// of place plus feature. The values are passed with kReplaceItems, so this is meant for stating a
// whole list at once and not for adding to one.
inline void AddOptions(SourceDataIntegratorInterfaces& integrator, FeatureIdWithContext const& place,
                       tagFeatureEnum feature, std::vector<ValueId> const& values) {
    Capabilities(integrator, place).Add(feature);
    integrator.GetCapabilitiesIntegrator().AddOptionsCapability({place, feature}, values, kReplaceItems);
}
// Turns each name into a ValueId of the given feature and passes the vector on to the overload
// above, which does the work. An option is identified by feature and name together, so the same
// name under two features gives two ids.
inline void AddOptions(SourceDataIntegratorInterfaces& integrator, FeatureIdWithContext const& place,
                       tagFeatureEnum feature, std::initializer_list<char const*> names) {
    std::vector<ValueId> values;
    for (char const* const name : names) values.emplace_back(feature, CKString(name));
    AddOptions(integrator, place, feature, values);
}

// Paper that is described in every way that there is.
inline void StatePaper(SourceDataIntegratorInterfaces& integrator, FeatureIdWithContext const& place) {
    // An empty place means the job itself; otherwise the paper is stated below a page feature. The
    // paper can be given as the plain media feature or as the collection, and both are supported
    // side by side. Only the former is made user definable.
    Capabilities(integrator, place).Add(FeatureNamed("media")).Add(kMediaCollection);
    integrator.GetCapabilitiesIntegrator().AddUserDefinableFeature(place, FeatureNamed("media"), kMergeItems);
    FeatureIdWithContext const collection(place, kMediaCollection);
    // Kept as a variable because addRange goes on adding features to the same collection further
    // down.
    Capabilities media(integrator, collection);
    media.Add(FeatureNamed("media-key")).Add(kSize);
    // The two dimensions lie one level deeper than the other features, below media-size inside the
    // collection, and so need capabilities of their own.
    Capabilities(integrator, {collection, kSize})
        .Add(FeatureNamed("x-dimension"))
        .Add(FeatureNamed("y-dimension"));
    // Numbers need both steps: the feature is added to the collection, then its list of ranges is
    // stated, here with one range each. The weight, for example, gets the single range from 60 to
    // 300.
    auto const addRange = [&](tagFeatureEnum feature, RangeOfInteger const& range) {
        media.Add(feature);
        integrator.GetCapabilitiesIntegrator().AddListOfRangesCapability({collection, feature}, {range},
                                                                         kReplaceItems);
    };
    addRange(FeatureNamed("media-weight-metric"), {60, 300});
    addRange(FeatureNamed("media-order-count"), {1, 20});
    AddOptions(integrator, collection, kSizeOption, {"na-letter", "na-legal", "iso-a4"});
    // StateJob makes stationery the default of the job's media type, so it has to stay in this
    // list.
    AddOptions(integrator, collection, kMediaType,
               {"stationery", "cardstock", "cardstock-glossy", "transparency", "pre-cut-tabs"});
    AddOptions(integrator, collection, FeatureNamed("media-color"), {"white", "yellow"});
    AddOptions(integrator, collection, FeatureNamed("media-pre-printed"),
               {"pre-printed", "letter-head", "blank"});
    AddOptions(integrator, collection, FeatureNamed("input-tray"), {"automatic", "tray-1", "tray-2"});
    for (tagFeatureEnum const side :
         {FeatureNamed("media-front-coating"), FeatureNamed("media-back-coating")})
        AddOptions(integrator, collection, side, {"none", "glossy", "satin"});
}

// Works from the outside in: each collection is added to its parent before anything is stated
// inside it. The path grows from the finishings to the binding and then to the trimmed size, which
// holds width and height. Only the job gets a binding, none of the pages.
inline void StateBinding(SourceDataIntegratorInterfaces& integrator) {
    Capabilities(integrator).Add(kFinishings);
    Capabilities(integrator, Path(kFinishings)).Add(kBinding);
    Capabilities(integrator, Path(kFinishings, kBinding)).Add(kTrimmedSize);
    AddOptions(integrator, Path(kFinishings, kBinding), FeatureNamed("perfect-bind-trim-control"),
               {"none", "face", "full-bleed"});
    Capabilities(integrator, Path(kFinishings, kBinding, kTrimmedSize))
        .Add(FeatureNamed("perfect-bind-trim-width"))
        .Add(FeatureNamed("perfect-bind-trim-height"));
}

inline void StateOverlays(SourceDataIntegratorInterfaces& integrator) {
    constexpr tagFeatureEnum kName = FeatureNamed("overlay-save-name");
    constexpr tagFeatureEnum kType = FeatureNamed("overlay-save-type");
    constexpr tagFeatureEnum kMerging = FeatureNamed("overlay-merge-method");
    // Overlay names are defined by the test itself, and DefineValue returns their ids. These are
    // collected once, so that the options and the defaults below refer to the same values.
    std::vector<ValueId> names;
    for (char const* const name : {"Logo", "Draft"})
        names.push_back(
            integrator.GetCapabilitiesIntegrator().DefineValue(kName, name, kUnspecified, nullptr));
    Capabilities(integrator).Add(kOverlays).Add(FeatureNamed("kdrv-ui-image-overlay-name"));
    // The same overlay features are stated twice: directly in the job, for which the empty path
    // stands, and in item 0 of the list of overlays.
    for (auto const& place : {Path(), Path(kOverlays, Item{0})}) {
        Capabilities(integrator, place).Add(kOverlay);
        FeatureIdWithContext const overlay(place, kOverlay);
        AddOptions(integrator, overlay, kName, names);
        AddOptions(integrator, overlay, kType, {"public", "private"});
        AddOptions(integrator, overlay, kMerging, {"blend", "watermark"});
    }
    // Item and name go by the same index, so item 0 is Logo by default and item 1 is Draft. A
    // further name in the list above would add a further item.
    for (std::uint32_t i = 0; i < names.size(); ++i)
        integrator.GetDefaultSettings()
            .GetOptionFeature(Path(kOverlays, Item{i}, kOverlay, kName))
            .SetValue(names[i]);
}

inline void StateJob(SourceDataIntegratorInterfaces& integrator) {
    constexpr tagFeatureEnum kHoldTime = FeatureNamed("job-hold-until-time");
    // This constant serves three steps that must agree: the resolution is supported, it is
    // required, and it gets its values and default below.
    constexpr tagFeatureEnum kResolution = FeatureNamed("printer-resolution");
    Capabilities job(integrator);
    job.Add(FeatureNamed("kdrv-page-layout"))
        .Add(FeatureNamed("kdrv-booklet"))
        .Add(FeatureNamed("kdrv-page-layout-outlines"))
        .Add(FeatureNamed("job-password"))
        .Add(kHoldTime)
        .Add(kFax)
        .Add(kResolution)
        .Require(kResolution);
    AddOptions(integrator, {}, FeatureNamed("kdrv-fit-force-to-page"), {"no-scale", "auto-scale"});
    AddOptions(integrator, {}, FeatureNamed("kdrv-job-notification"),
               {"kdrv-notification-on", "kdrv-notification-off"});
    // The hold time exists in two places, in the job and inside the fax collection, as two
    // settings with different paths.
    Capabilities(integrator, Path(kFax)).Add(kHoldTime);
    AddOptions(integrator, Path(kFax), FeatureNamed("kdrv-lanfax-send"),
               {"lanfax-send-now", "lanfax-send-at"});
    Resolution const coarse(600, 600, UNITS_DPI), fine(2400, 1200, UNITS_DPI);
    integrator.GetCapabilitiesIntegrator().AddResolutionsCapability(Path(kResolution), {coarse, fine},
                                                                    kReplaceItems);
    // The default is one of the two resolutions just stated, 600 by 600. A required feature thus
    // has a supported value from the start.
    integrator.GetDefaultSettings().GetResolutionFeature(FeatureId(kResolution)).SetValue(coarse);
    integrator.GetDefaultSettings()
        .GetOptionFeature(Path(kMediaCollection, kMediaType))
        .SetValue(CKString("stationery"));
}

// States the paper of the job first, then that of each page, then the rest. The parts can be
// called on their own too, but a page feature is added to the job only here.
inline void StatePrinter(SourceDataIntegratorInterfaces& integrator) {
    StatePaper(integrator, {});
    for (FeatureIdWithContext const& page : GetPages()) {
        // The job has to support the page feature itself, or the paper stated below it would hang
        // under a parent that the job lacks.
        Capabilities(integrator).Add(page.GetFeatureId().GetFeatureEnum());
        StatePaper(integrator, page);
    }
    StateJob(integrator);
    StateBinding(integrator);
    StateOverlays(integrator);
}

}  // namespace drv::full
