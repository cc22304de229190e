#include "base/textresources.h"

#include "platform/session.h"

namespace drv {

namespace {

constexpr std::uint32_t kLanguageCode = 4099;

struct Text {
    std::uint32_t number;
    char const* text;
};

// clang-format off
constexpr Text kTexts[] = {
    { 564, "Private"},
    { 713, "Custom Size"},                         // a number follows
    { 771, "name@example.com"},
    { 982, "Every day"},
    { 988, "Looking for updates for this printer."},
    {1015, "There are no updates for this printer."},
    {1021, "Cloud Printing"},
    {1151, "The printer has a message in another language."},
    {1177, "Printer Updates"},
    {1231, "E-mail address"},
    {1399, "Sign in with your e-mail address."},
    {1687, "%s g/m²"},
    {1721, "In all applications except"},          // their names follow
    {1838, "%s x %s in"},
    {1859, "%s x %s mm"},
    {2044, "The updates could not be installed."},
    {2064, "Downloading updates."},
    {2505, "Installing updates."},
    {2565, "%s: the service gave an answer that can't be read."},
    {2842, "In the applications"},                 // their names follow
    {2872, "The printer's files could not be updated from the print server."},
    {2879, "all day"},
    {2959, "Not allowed:"},                        // the values follow
    {2976, "Mixed Sizes"},
    {3287, "Other printers use the driver of %s too: %s. Update all of them?"},
    {3878, "Applies:"},                            // days and hours follow
    {4173, "Public"},
    {4355, "The updates could not be downloaded."},
    {4356, "This sign-in isn't valid now. Please check the clock of this computer and sign in again."},
    {4357, "%s: the service can't be reached. %s"},  // the reason
    {4358, "%s: the document has been sent, but the service doesn't say whether it has it."},
    // For rules that printers state.
    {4401, "This paper is printed on one side."},
    {4402, "This paper doesn't take so much toner."},
};

struct Language {
    char const* tag;  // the session's language begins with it; the first that fits counts
    char const* code;
};

constexpr Language kLanguages[] = {
    {"zh-TW", "CHT"}, {"zh-HK", "CHT"}, {"zh-Hant", "CHT"}, {"zh", "CHS"},
    {"da",    "DAN"}, {"de",    "DEU"}, {"es",      "ESN"}, {"fr", "FRA"}, {"it", "ITA"},
    {"ja",    "JPN"}, {"ko",    "KOR"}, {"pt",      "PTB"}, {"ru", "RUS"}, {"sv", "SVE"},
};
// clang-format on

char const* LanguageCode() {
    auto const current = platform::Session::Current().language + '-';
    for (auto const& language : kLanguages)
        if (current.starts_with(std::string(language.tag) + '-')) return language.code;
    return "ENU";
}

}  // namespace

CKString TextResourceLoader::LoadStringW(std::uint32_t number) {
    if (number == kLanguageCode) return LanguageCode();
    for (auto const& row : kTexts)
        if (row.number == number) return row.text;
    return {};
}

CKString TextResourceLoader::GetCurrentUserUILanguage() { return platform::Session::Current().language; }

}  // namespace drv
