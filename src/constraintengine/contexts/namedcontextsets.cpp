// The sets of places that constraints share: groups of collections, and what is looked at inside each of
// them.
#include "constraintengine/contexts/contextset.h"
#include "datamodel/datamodeldll/identifiers/perthreadstorage.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

struct Path {
    template <class... Names>
    consteval Path(Names... names) : features{FeatureNamed(names)...} {}

    tagFeatureEnum features[2];  // from the root down; 0 where there is none
};
using Group = std::initializer_list<Path>;
using Groups = std::initializer_list<Group>;

// Collections with "temp" in their names hold what the user is editing.
constexpr Group kJob{{}};
constexpr Group kFrontCover{{"cover-front"}};
constexpr Group kBackCover{{"cover-back"}};
constexpr Group kCovers{{"cover-front"}, {"cover-back"}};
constexpr Group kInserts{{"insert-sheet"}, {"kdrv-ui-insert-sheet-temp-col"}};
constexpr Group kUIException{{"kdrv-ui-page-overrides-temp-col"}};
constexpr Group kExceptions{{"page-overrides"}, {"kdrv-ui-page-overrides-temp-col"}};
constexpr Group kUIPages{{"kdrv-ui-insert-sheet-temp-col"}, {"kdrv-ui-page-overrides-temp-col"}};
constexpr Group kPages{{"cover-front"},    {"cover-back"},
                       {"insert-sheet"},   {"kdrv-ui-insert-sheet-temp-col"},
                       {"page-overrides"}, {"kdrv-ui-page-overrides-temp-col"}};
constexpr Group kPadPrinting{{"pad-printing", "cover-back-pad"}};
constexpr Group kPapers{
    {"pcl-paper-source-col"}, {"kdrv-ui-pcl-tray-temp-col"}, {"kdrv-new-edit-named-paper-col"}};
constexpr Group kInputTrays{{"input-trays-col"}};
constexpr Group kOtherSheets{{"wrap-cover-col"}, {"separator-sheets"}};
constexpr Group kCustomConfig{{"kdrv-custom-config-color-adjustments-col"}};

// The collections whose paper can be edited.
constexpr Groups kEditable{kJob, kPages, kPapers, kPadPrinting, kInputTrays, kOtherSheets};
constexpr Groups kEditableExceptInputTrays{kJob, kPages, kPapers, kPadPrinting, kOtherSheets};
constexpr Groups kEditableExceptJob{kPages, kPapers, kPadPrinting, kInputTrays, kOtherSheets};

constexpr Path kItself;
constexpr Path kMediaCol{"media-col"};
constexpr Path kEffectiveCol{"kdrv-effective-col"};  // what the driver makes of the user's choice
constexpr Path kEffectiveMediaCol{"kdrv-effective-col", "media-col"};
constexpr Path kAdjustCustomColorCol{"adjust-custom-color-col"};
constexpr Path kHighlightMapCol{"highlight-map-color-custom-col"};
constexpr Path kHighlightMapSrgbCol{"highlight-map-color-custom-col", "color-srgb-col"};
constexpr Path kHighlightMapHsvCol{"highlight-map-color-custom-col", "color-hsv-col"};

// clang-format off
constexpr struct { Groups collections; Path inside; } kNamedSets[] = {
    {{kJob},                       kItself},               //  0 Job
    {{kFrontCover},                kItself},               //  1 FrontCover
    {{kBackCover},                 kItself},               //  2 BackCover
    {{kCovers},                    kItself},               //  3 AnyCover
    {{kInserts},                   kItself},               //  4 AnyInsert
    {{kExceptions},                kItself},               //  5 AnyException
    {{kUIException},               kItself},               //  6 AnyUIException
    {{kJob},                       kEffectiveMediaCol},    //  7 JobEffectiveMediaCol
    {{kFrontCover},                kEffectiveMediaCol},    //  8 FrontCoverEffectiveMediaCol
    {{kBackCover},                 kEffectiveMediaCol},    //  9 BackCoverEffectiveMediaCol
    {{kCovers},                    kMediaCol},             // 10 AnyCoverMediaCol
    {{kCovers},                    kEffectiveMediaCol},    // 11 AnyCoverEffectiveMediaCol
    {{kInserts},                   kMediaCol},             // 12 AnyInsertMediaCol
    {{kInserts},                   kEffectiveMediaCol},    // 13 AnyInsertEffectiveMediaCol
    {{kExceptions},                kEffectiveMediaCol},    // 14 AnyExceptionEffectiveMediaCol
    {{kJob, kPages, kPadPrinting}, kItself},               // 15 AnyJobSpecialPagePadPrinting
    {{kJob, kPages, kPadPrinting}, kMediaCol},             // 16 AnyJobSpecialPagePadPrintingMediaCol
    {{kJob, kPages, kPadPrinting}, kEffectiveMediaCol},    // 17 AnyJobSpecialPagePadPrintingEffectiveMediaCol
    {{kPages, kPadPrinting},       kMediaCol},             // 18 AnySpecialPagePadPrintingMediaColExceptJob
    {{kJob, kPages},               kItself},               // 19 AnyJobOrSpecialPage
    {{kPages},                     kItself},               // 20 AnySpecialPage
    {{kJob, kCovers, kUIPages},    kItself},               // 21 AnyJobOrUISpecialPage
    {{kJob, kPages},               kMediaCol},             // 22 AnyJobOrSpecialPageMediaCol
    {{kJob, kPages},               kEffectiveMediaCol},    // 23 AnyJobOrSpecialPageEffectiveMediaCol
    {{kPages},                     kMediaCol},             // 24 AnySpecialPageMediaCol
    {{kPages},                     kEffectiveMediaCol},    // 25 AnySpecialPageEffectiveMediaCol
    {{kJob, kInserts, kExceptions},kEffectiveMediaCol},    // 26 AnyJobOrInsertOrExceptionEffectiveMediaCol
    {{kJob, kCovers, kExceptions}, kItself},               // 27 AnyJobOrCoverOrException
    {{kJob, kCovers, kExceptions}, kEffectiveMediaCol},    // 28 AnyJobOrCoverOrExceptionEffectiveMediaCol
    {{kJob, kExceptions},          kItself},               // 29 AnyJobOrException
    {{kJob, kExceptions},          kMediaCol},             // 30 AnyJobOrExceptionMediaCol
    {{kJob, kExceptions},          kEffectiveMediaCol},    // 31 AnyJobOrExceptionEffectiveMediaCol
    {{kJob, kUIException},         kItself},               // 32 AnyJobOrUIException
    {{kJob, kCovers},              kItself},               // 33 AnyJobOrCover
    {{kJob, kCovers},              kMediaCol},             // 34 AnyJobOrCoverMediaCol
    {{kJob, kCovers},              kEffectiveMediaCol},    // 35 AnyJobOrCoverEffectiveMediaCol
    {kEditable,                    kItself},               // 36 AnyEditableMediaColParent
    {kEditableExceptInputTrays,    kItself},               // 37 AnyEditableMediaColParentExceptInputTraysCol
    {kEditableExceptJob,           kItself},               // 38 AnyEditableMediaColParentExceptJob
    {kEditable,                    kMediaCol},             // 39 AnyEditableMediaCol
    {kEditableExceptJob,           kMediaCol},             // 40 AnyEditableMediaColExceptJob
    {kEditable,                    kEffectiveCol},         // 41 AnyEditableEffectiveCol
    {kEditable,                    kEffectiveMediaCol},    // 42 AnyEditableEffectiveMediaCol
    {kEditableExceptJob,           kEffectiveMediaCol},    // 43 AnyEditableEffectiveMediaColExceptJob
    {{kInputTrays},                kMediaCol},             // 44 AnyInputTrayMediaCol
    {{kInputTrays},                kEffectiveMediaCol},    // 45 AnyInputTrayEffectiveMediaCol
    {{kJob, kCustomConfig},        kItself},               // 46 AnyColorAdjustmentsCol
    {{kJob, kCustomConfig},        kAdjustCustomColorCol}, // 47 AnyAdjustCustomColorCol
    {{kJob, kExceptions},          kHighlightMapCol},      // 48 AnyHighlightMapCustomCol
    {{kJob, kUIException},         kHighlightMapCol},      // 49 AnyHighlightMapCustomUICol
    {{kJob, kUIException},         kHighlightMapSrgbCol},  // 50 AnyHighlightMapSrgbCol
    {{kJob, kUIException},         kHighlightMapHsvCol},   // 51 AnyHighlightMapHsvCol
};
// clang-format on

void Append(FeatureIdWithContext& context, Path const& path) {
    for (tagFeatureEnum const feature : path.features)
        if (feature) context.PushFeature(feature);
}

}  // namespace

SharedPtr<ContextSet> CoreDllPerThreadStorage::GetContextSet(int index) const {
    auto const found = contextSets_.find(index);
    return found == contextSets_.end() ? nullptr : found->second;
}
void CoreDllPerThreadStorage::AddContextSet(int index, SharedPtr<ContextSet> const& set) {
    contextSets_.emplace(index, set);
}

ContextSet const& ContextSet::Named(int index) {
    auto& storage = CoreDllPerThreadStorage::GetCoreDllPerThreadStorageObject();
    if (auto const known = storage.GetContextSet(index)) return *known;

    auto const set = MakeShared<ContextSet>();
    for (Group const& group : kNamedSets[index].collections)
        for (Path const& collection : group) {
            FeatureIdWithContext context;
            Append(context, collection);
            Append(context, kNamedSets[index].inside);
            set->Add(context);
        }
    storage.AddContextSet(index, set);
    return *set;
}

}  // namespace drv
