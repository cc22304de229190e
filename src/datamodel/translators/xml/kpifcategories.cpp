/*
 * Tells in which element of a job ticket a setting stands, by looking up its name in two fixed
 * tables. The lookup is a binary search, so both tables must be sorted and free of repeated names,
 * which is checked while compiling. A name in neither table gives null, which callers must expect.
 * Settings that the printer takes as client defaults are not known here:
 * KpifTranslator::FindCategory decides about them before it asks these tables.
 */
#include "datamodel/translators/xml/kpifcategories.h"

#include <algorithm>
#include <functional>

namespace drv {

namespace {

// Both in the order of the alphabet. The vocabulary lacks some of these settings: printers may bring them.
// clang-format off
constexpr std::string_view kOperationAttributes[] = {
    "compression", "creator-name-attributes", "creator-name-pdl", "creator-version-attributes",
    "creator-version-pdl", "document-color", "document-encryption-col", "document-format", "document-name",
    "document-uri", "encrypted-passphrase", "encryption-algorithm", "file-name", "host-address-col",
    "job-id-from-client", "job-impressions", "job-k-octets", "job-media-sheets", "job-name",
    "job-originating-user-domain", "job-originating-user-encryption", "job-originating-user-name",
    "job-originating-user-password", "job-originating-user-password-encryption", "job-pages",
    "job-password", "job-password-encryption", "printer-uri", "requesting-user-name",
};
// The order is that of the character codes, not that of a dictionary. A hyphen comes before digits
// and letters, and a name comes before the longer ones that begin with it. So
// "color-separated-file-behavior" stands before "colorant-drop-size", "page-rotation" before
// "pages-per-subset", and "trc" before "trc-black-data". The element of the client defaults is an
// entry as well, since it stands within the job template itself.
constexpr std::string_view kJobTemplateAttributes[] = {
    "adjust-bw-darkness-mode", "adjust-bw-darkness-value", "adjust-contrast", "adjust-custom-color-col",
    "adjust-cyan-red", "adjust-lightness", "adjust-magenta-green", "adjust-saturation",
    "adjust-yellow-blue", "aie-color-balance", "aie-contrast", "aie-exposure", "aie-noise-reduction",
    "aie-red-eye", "aie-saturation", "aie-shadow-detail", "aie-sharpness", "aie-type", "anti-aliasing",
    "black-enhancement-col", "black-overprint", "bleed-edge-printing", "booklet-square-fold-type",
    "booklet-trim-type", "booklet-trim-width", "client-default-attributes-col", "color-adjustment-set",
    "color-depth-yyy", "color-destination-profile-back", "color-destination-profile-front",
    "color-effects-type", "color-emulation", "color-separated-file-behavior", "colorant-drop-size",
    "colorant-set-col", "copies", "cover-back", "cover-front", "document-overrides",
    "document-reading-orientation", "edge-enhancement-col", "edge-enhancement-disable", "embedded-profiles",
    "fax-out-col", "feed-orientation", "finishing-template", "finishings", "finishings-col",
    "font-name-requested", "font-size-requested", "force-front-side", "form-save", "forms-col",
    "grain-compensation", "halftone-graphics", "halftone-images", "halftone-text", "highlight-colorant",
    "highlight-colorant-mismatch", "highlight-map", "highlight-map-color", "highlight-map-color-custom-col",
    "hold-for-authentication", "image-enhancement", "imposition-col", "imposition-creep-policy",
    "imposition-gutter-creep-x", "imposition-gutter-creep-y", "imposition-gutter-dimension-x",
    "imposition-gutter-dimension-y", "imposition-mark-front", "imposition-number-up-x",
    "imposition-number-up-y", "imposition-rotate-policy", "imposition-rotate-policy-order",
    "imposition-scale", "imposition-size-policy", "imposition-source-orientation",
    "imposition-source-page-dimension-col", "imposition-template", "insert-sheet", "interleaved-sheets-col",
    "job-account-general-id", "job-account-group-id", "job-account-id", "job-account-id-source",
    "job-account-info", "job-accounting-data", "job-accounting-sheets", "job-accounting-user-id",
    "job-accounting-user-passcode", "job-accounting-user-passcode-encryption", "job-billing-id",
    "job-billing-passcode", "job-billing-passcode-encryption", "job-copies", "job-cover-back",
    "job-cover-front", "job-error-sheet", "job-finishings", "job-finishings-col", "job-history-period",
    "job-hold-until", "job-hold-until-time", "job-message-to-operator", "job-offset", "job-phone-number",
    "job-print-with-saved-jobs", "job-priority", "job-recipient-name", "job-retention-period",
    "job-save-disposition", "job-sheet-message", "job-sheets", "job-sheets-col", "lead-edge-conditioning",
    "line-thickening", "line-thickening-threshold", "line-weight-adjustment", "media", "media-col",
    "media-input-tray-check", "media-mismatch-property-policy", "media-mismatch-size-policy",
    "multiple-document-handling", "natural-language-adjustment-col", "number-up", "opi-image-insertion",
    "opi-image-pre-scan", "optimized-object-data-caching", "orientation-requested", "ouput-device",
    "output-bin", "output-gloss", "output-gloss-col", "output-gloss-speed", "output-layercount",
    "pad-printing", "page-delivery", "page-order-received", "page-overrides", "page-ranges",
    "page-rotation", "pages-per-subset", "pantone-path-activation", "parallel-rip", "pcl-paper-source-col",
    "pdl-init-file", "pre-cut-tabs-image-shift", "presentation-direction", "print-content-optimize",
    "print-document-uri", "print-from-saved-attributes", "print-optimization-mixed-color-bw",
    "print-quality", "print-quality-level", "print-settings", "printer-resolution", "proof-print",
    "rendering-intent-graphics", "rendering-intent-images", "rendering-intent-text", "resample-method",
    "resource-cleanup", "resource-pre-scan", "rgb-monochrome-grayline-mapping", "rvms-tape-characteristics",
    "sample-set", "sample-sheet", "separator-sheets", "sheet-collate", "sides", "skip-blank-page",
    "source-cmy-graphics", "source-cmy-images", "source-cmy-text", "source-cmyk-graphics",
    "source-cmyk-images", "source-cmyk-text", "source-gray-graphics", "source-gray-images",
    "source-gray-text", "source-rgb-graphics", "source-rgb-images", "source-rgb-text", "spot-color-mapping",
    "spot-color-trc-control", "stitching", "stitching-locations", "stitching-offset",
    "stitching-reference-edge", "subset-delimiter-source", "toner-saver", "trap-width-fast",
    "trap-width-slow", "trapping", "trc", "trc-black-data", "trc-cyan-data", "trc-magenta-data", "trc-name",
    "trc-type", "trc-yellow-data", "undefined-source-cmy-graphics", "undefined-source-cmy-images",
    "undefined-source-cmy-text", "undefined-source-cmyk-graphics", "undefined-source-cmyk-images",
    "undefined-source-cmyk-text", "undefined-source-gray-graphics", "undefined-source-gray-images",
    "undefined-source-gray-text", "undefined-source-rgb-graphics", "undefined-source-rgb-images",
    "undefined-source-rgb-text", "undefined-spot-color-graphics", "undefined-spot-color-images",
    "undefined-spot-color-text", "vivid-color-enhancement", "wrap-cover-col", "x-image-auto-center",
    "x-image-position", "x-image-shift", "x-side1-image-shift", "x-side2-image-shift",
    "y-image-auto-center", "y-image-position", "y-image-shift", "y-side1-image-shift",
    "y-side2-image-shift",
};
// clang-format on

template <std::size_t size>
constexpr bool AreInOrder(std::string_view const (&names)[size]) {
    // Searches for two neighbours of which the left one is greater than or equal to the right one.
    // Reaching the end means that there is no such pair and that the names rise strictly. Because
    // equal names count as a pair too, "copies" followed by "copies" fails just as "copies"
    // followed by "compression" does.
    return std::adjacent_find(names, names + size, std::greater_equal<>()) == names + size;
}
// The binary search requires sorted names. In a table out of order it could miss a name that is
// there, and that setting would then count as having no place in tickets. Checking here stops the
// build instead. The check looks at each table alone and doesn't notice a name that stands in
// both.
static_assert(AreInOrder(kOperationAttributes) && AreInOrder(kJobTemplateAttributes));

// The size is deduced from the array, so a name can be added to a table without a count to keep in
// step.
template <std::size_t size>
bool HasName(std::string_view const (&names)[size], std::string_view name) {
    // Compares the characters and not the pointers, so text from any source can match. The whole
    // name must be equal, with the same case: "Copies" doesn't find "copies", and neither does
    // "copies-supported".
    return std::binary_search(names, names + size, name);
}

}  // namespace

// The result is one of the shared constants, so it stays valid for the whole run and nobody has to
// free it. For example, "sides" gives the job template, "job-name" the operation attributes, and
// "operation-id", which is in neither table, gives null.
char const* FindKpifCategory(std::string_view name) {
    // No name stands in both tables now, so the order of the two lookups makes no difference. If
    // one were added to both, the job template would win.
    if (HasName(kJobTemplateAttributes, name)) return KpifCategories::kJobTemplate;
    return HasName(kOperationAttributes, name) ? KpifCategories::kOperation : nullptr;
}

}  // namespace drv
