// Which settings there are for named papers. A printer has them once it takes paper by name.
#include "datamodel/datamodeldll/capabilities/defaultsettings.h"
#include "datamodel/datamodeldll/services/datamodelfeatureservices.h"
#include "datamodel/namedpaper/namedpaperservices.h"
#include "datamodel/namedpaper/paperfeatures.h"

namespace drv {

namespace {

using Features = std::initializer_list<tagFeatureEnum>;

// Every paper and the draft have these.
constexpr Features kAttributes = {
    paper::kKey,         paper::kSizeOption, paper::kSize,         FeatureNamed("kdrv-media-size-units"),
    paper::kColor,       paper::kType,       paper::kPrePrinted,   paper::kRecycled,
    paper::kOrderCount,  paper::kHoleCount,  paper::kWeight,       FeatureNamed("kdrv-media-weight-option"),
    paper::kSidesCoated, paper::kCoating,    paper::kFrontCoating, paper::kBackCoating,
    paper::kTooth,       paper::kGrain,      paper::kInfo,         paper::kDescription,
};
// The part of kAttributes that is also kept in the effective media.
constexpr Features kEffectiveAttributes = {paper::kPrePrinted, paper::kSize,
                                           paper::kType,       paper::kSizeOption,
                                           paper::kRecycled,   FeatureNamed("kdrv-media-size-units")};

// clang-format off
constexpr char const* kTypesOfUserPapers[] = {
    "stationery", "transparency", "pre-cut-tabs", "full-cut-tabs", "labels", "envelope",
    "stationery-pre-printed", "stationery-recycled", "kdrv-ordered-stock", "stationery-letterhead",
    "pre-cut-tabs-textured", "full-cut-tabs-textured", "ordered-textured", "synthetic", "textured"};
// clang-format on

}  // namespace

// Describes the named paper settings to the capabilities when support for "media" appears. The
// printer's list, the user's list and the draft get the same structure first, and what differs
// between them follows.
void NamedPaperServices::UpdateNamedPaperCapabilities() {
    ICapabilitiesIntegrator& capabilities = components_.capabilities;
    bool const areSupported = capabilities.IsSupported(FeatureIdWithContext(paper::kMedia));
    // The new state is stored and compared with the former one in one step. Only a change from
    // unsupported to supported goes on; a change back is merely remembered, so that the next
    // appearance runs through here again.
    if (std::exchange(areNamedPapersSupported_, areSupported) == areSupported || !areSupported) return;

    // Opened after the early return and closed at the end, so that it spans all the additions.
    MassSet massSet(components_.services);
    // Merging keeps the members that a collection already has, so calls for the same collection
    // add up.
    auto const support = [&](FeatureIdWithContext const& collection, Features members) {
        capabilities.AddListOfFeaturesSupportedCapability(collection, {members.begin(), members.end()},
                                                          kMergeItems);
    };
    auto const letUsersDefine = [&](FeatureIdWithContext const& collection, Features members) {
        capabilities.AddListOfFeaturesSupportingUserDefinedValuesCapability(
            collection, {members.begin(), members.end()}, kMergeItems);
    };
    FeatureIdWithContext const printerPaper = paper::GetList(false), userPaper = paper::GetList(true);
    FeatureIdWithContext const draft(paper::kDraft);

    // The empty path stands for the job itself.
    support({}, {paper::kPapers, paper::kUserPapers, paper::kActiveList, paper::kDraft});
    // The user's papers lie one level deeper than the printer's, in a collection of their own.
    support(FeatureIdWithContext(paper::kUserPapers), {paper::kPapers});
    support(
        draft,
        {FeatureNamed("kdrv-media-size-custom-length"), FeatureNamed("kdrv-media-size-custom-width"),
         FeatureNamed("kdrv-media-size-custom-units"), paper::kInfoInDialog, paper::kMedia, paper::kByName});
    // Each place has four collections: itself, its media, its effective part and the media within
    // that. All four must be supported for the attributes in them to be reached.
    for (FeatureIdWithContext const& place : {printerPaper, userPaper, draft}) {
        FeatureIdWithContext const media = paper::GetMember(place, {kMediaCollection});
        FeatureIdWithContext const effective = paper::GetMember(place, {paper::kEffective});
        FeatureIdWithContext const effectiveMedia = paper::GetMember(effective, {kMediaCollection});
        support(place, {kMediaCollection, paper::kEffective});
        support(media, kAttributes);
        support(effective, {kMediaCollection});
        support(effectiveMedia, kEffectiveAttributes);
        // The size is itself a collection in both media collections, so its width and length need
        // an entry of their own.
        for (FeatureIdWithContext const& collection : {media, effectiveMedia})
            support({collection, paper::kSize}, {paper::kWidth, paper::kLength});

        letUsersDefine(place, {paper::kMedia});
        letUsersDefine(media, {paper::kDescription, paper::kKey, paper::kColor});
        // User-defined sizes are accepted in the effective media only, not in the media as stated.
        letUsersDefine(effectiveMedia, {paper::kSizeOption});
        // The lists may always hold types that users have made up. The draft may do so only if the
        // job's own media can, as it is meant for this printer.
        if (place != draft || capabilities.IsSupportingUserDefinedValues({kMediaCollection, paper::kType}))
            letUsersDefine(effectiveMedia, {paper::kType});
    }
    // The draft refers to a paper by name, as a place in the job does.
    letUsersDefine(draft, {paper::kNameInJob});

    // A paper may say nothing but its name.
    for (FeatureIdWithContext const& place : {printerPaper, userPaper}) {
        FeatureIdWithContext const effective(place, paper::kEffective);
        // The empty list has to replace what is there: merging it would leave earlier requirements
        // in force.
        for (FeatureIdWithContext const& collection :
             {place, paper::GetMember(place, {kMediaCollection}), effective,
              paper::GetMember(effective, {kMediaCollection})})
            capabilities.AddListOfFeaturesRequiredCapability(collection, {}, kReplaceItems);
        // An empty collection becomes the default in both kinds of default settings. If there is
        // no path for defaults, this is skipped.
        if (auto const path = components_.services.GetAppropriateFeatureForDefaults(effective))
            for (DefaultSettingsEnum const kind : {DEFAULT_SETTINGS_STANDARD, DEFAULT_SETTINGS_ACTIVE})
                components_.services.GetDefaultSettingsRef().GetSettings(kind).SetValue(
                    *path, std::make_unique<ListOfAttributes>());
    }

    capabilities.AddOptionsCapability(FeatureIdWithContext(paper::kActiveList),
                                      {paper::kPrinterList, paper::kUserList}, kMergeItems);
    capabilities.AddOptionsCapability(
        paper::GetAttribute(printerPaper, paper::kRecycled),
        {ValueNamed(paper::kRecycled, "standard"), ValueNamed(paper::kRecycled, "none")}, kMergeItems);
    // User papers and the draft take over the ranges of the job's media, so a set can't have a
    // count that the printer refuses. Without support for the count there are no ranges to copy.
    if (FeatureIdWithContext const orderCount{kMediaCollection, paper::kOrderCount};
        capabilities.IsSupported(orderCount))
        for (FeatureIdWithContext const& place : {userPaper, draft})
            capabilities.AddListOfRangesCapability(paper::GetAttribute(place, paper::kOrderCount),
                                                   {GetSpan(GetSupportedRanges(capabilities, orderCount))},
                                                   kMergeItems);
    std::vector<ValueId> types;
    for (char const* const type : kTypesOfUserPapers) types.emplace_back(paper::kType, type);
    // The types go to the effective media of the user's papers, the same place where
    // ValidateUserPapersAgainstCurrentDevice reads them.
    capabilities.AddOptionsCapability(paper::GetEffectiveAttribute(userPaper, paper::kType), types,
                                      kMergeItems);
    massSet.Close();
}

}  // namespace drv
