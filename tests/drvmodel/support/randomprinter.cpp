/*
 * Makes up a printer from a seed and writes it as the description files of a pack. The constructor
 * draws which settings exist, their order of values and pairs of values that exclude each other,
 * and keeps them in types, settings and exclusions. Write turns these into product.ini,
 * settings.ini and constraints.xml, while GetText tells the same in readable lines. All randomness
 * is in the constructor, so the other two can be called in any order and repeatedly.
 */
#include "drvmodel/support/randomprinter.h"

#include <algorithm>
#include <random>
#include <span>

#include "platform/files.h"

namespace drv {

namespace {

// The first value is the one that a job begins with, unless the constructor rotates the list.
struct Setting {
    char const* path;
    std::vector<char const*> values;  // an empty one: a job may begin without
};

constexpr std::string_view kFinishings = "finishings";

std::vector<Setting> const kSettings{
    {"sides", {"one-sided", "two-sided-long-edge", "two-sided-short-edge"}},
    {"color-effects-type", {"color", "monochrome-grayscale"}},
    {"print-quality-level", {"standard", "enhanced", "photographic", "fast-draft"}},
    {"output-bin", {"automatic", "main", "top", "stacker"}},
    {"toner-saver", {"none", "standard"}},
    {"job-sheets", {"none", "standard"}},
    {"skip-blank-page", {"", "none", "all"}},
    {"finishings", {"3", "20", "21", "28", "13"}},
    {"finishings-col/booklet-making/booklet-fold-type", {"", "short-edge-n-sheet-convex"}},
    {"finishings-col/perfect-binding/perfect-bind-trim-control", {"", "none", "face", "full-bleed"}},
    {"job-save-disposition/save-info/save-context", {"", "public", "private"}},
    {"media-col/media-color", {"white", "blue", "green"}},
    {"media-col/media-front-coating", {"none", "glossy", "satin"}},
    {"media-col/media-back-coating", {"none", "glossy", "satin"}},
    {"media-col/media-pre-printed", {"blank", "pre-printed", "letter-head"}},
    {"media-col/media-recycled", {"none", "standard"}},
    {"media-col/input-tray", {"automatic", "tray-1", "bypass-tray"}},
    {"cover-front/media-col/media-type", {"", "stationery", "labels", "transparency", "cardstock"}},
    {"cover-front/media-col/media-color", {"", "white", "blue", "green"}},
    {"cover-front/media-col/input-tray", {"", "automatic", "tray-1", "bypass-tray"}},
    {"insert-sheet/media-col/media-type", {"", "stationery", "labels", "transparency"}},
    {"insert-sheet/media-col/media-color", {"", "white", "blue", "green"}},
    {"page-overrides/sides", {"", "one-sided", "two-sided-long-edge"}},
    {"page-overrides/color-effects-type", {"", "color", "monochrome-grayscale"}},
    {"page-overrides/media-col/media-type", {"", "stationery", "labels", "transparency"}},
    {"page-overrides/media-col/media-color", {"", "white", "blue", "green"}},
};

// Coatings count where a type is coated.
constexpr char const* kTypes[] = {"stationery", "labels", "transparency", "cardstock", "cardstock-glossy"};

// Ends in the middle of a line on purpose: Write appends the drawn types and the line break
// directly to it.
constexpr char const* kAlways = R"(
copies = 1, 1..999
sheet-collate = collated, uncollated
printer-resolution = 600x600, 1200x1200
media-col/kdrv-media-size-option = iso-a4, na-letter, iso-a3
media-col/media-size/x-dimension = 21000, 9800..29700
media-col/media-size/y-dimension = 29700, 14800..43200
media-col/media-type = )";
constexpr char const* kMore[] = {
    "media =",
    "media-col/media-weight-metric? = 80, 60..300",
    "insert-sheet/insert-count = 1, 1..99",
    "insert-sheet/insert-after-page-number? = 1, 0..9999",
};

// If the first value is one of these, the constructor leaves it in front, so that the job begins
// without the setting or with its plain value.
bool IsNothing(std::string_view value) {
    return value.empty() || value == "none" || value == "blank" || value == "3";
}

std::string Describe(std::string const& path, std::string const& value, bool isTrigger) {
    // Splits at the last slash: media-col/media-color becomes the attribute media-color in the
    // context media-col. A path without a slash gets no context.
    auto const at = path.rfind('/');
    std::string text = "<attribute attribute-name=\"" + path.substr(at + 1) + "\">";
    if (at != path.npos) text += "<context>" + path.substr(0, at) + "</context>";
    bool const isList = path == kFinishings;
    text += "</attribute><operation test-value=\"";
    // The finishings hold several values at once, so the tests there ask for containing and not
    // for being equal. A target is the negation of the trigger with the same value.
    text += isTrigger ? (isList ? "contains" : "equal-to") : (isList ? "does-not-contain" : "not-equal-to");
    return text + "\"><value syntax=\"keyword\">" + value + "</value></operation>";
}

}  // namespace

RandomPrinter::RandomPrinter(unsigned seed) {
    std::mt19937 random(seed);
    // Takes the remainder instead of a library distribution. The standard fixes the sequence of
    // mt19937 but not that of the distributions, so a seed gives the same picks with each library.
    // Adding or moving a pick changes the printers of existing seeds. The count must not be 0.
    auto const pick = [&](std::size_t count) { return std::size_t(random() % count); };
    for (char const* const line : kMore)
        if (pick(2)) settings.emplace_back(line);
    std::size_t const usual = pick(std::size(kTypes));
    types = kTypes[usual];

    struct Value {
        std::string path, value;
    };
    constexpr char const* kSize = "kdrv-effective-col/media-col/kdrv-media-size-option";
    // Only values that a job doesn't begin with are collected here and in finishings. As
    // exclusions are drawn from these two lists, the initial settings break none of them.
    std::vector<Value> unusual{{kSize, "na-letter"}, {kSize, "iso-a3"}}, finishings;
    // Goes round the list once, starting after the usual type: with usual 3 the order is
    // cardstock, cardstock-glossy, stationery, labels, transparency.
    for (std::size_t i = 1; i < std::size(kTypes); ++i) {
        char const* const type = kTypes[(usual + i) % std::size(kTypes)];
        types.append(", ").append(type);
        unusual.push_back({"media-col/media-type", type});
    }
    // Copies each entry, because the rotation below would otherwise alter the shared table. One
    // setting in three is left out on average.
    for (auto [path, values] : kSettings) {
        if (pick(3) == 0) continue;
        // A setting whose first value is empty stays optional, as a required one needs a value to
        // begin with.
        bool const isRequired = *values[0] != '\0' && pick(2);
        if (!IsNothing(values[0]))
            std::ranges::rotate(values, values.begin() + std::ptrdiff_t(pick(values.size())));
        // With sides this gives "sides = one-sided" or, when optional, "sides? = one-sided", and
        // the other values follow after commas.
        std::string line = std::string(path) + (isRequired ? " = " : "? = ") + values[0];
        for (char const* const value : std::span(values).subspan(1)) {
            line.append(", ").append(value);
            (path == kFinishings ? finishings : unusual).push_back({path, value});
        }
        // Both covers are alike, or they can't be the same.
        std::string const front = "cover-front";
        if (line.starts_with(front)) line += "\ncover-back" + line.substr(front.size());
        settings.push_back(line);
    }
    // Makes 3 to 10 attempts. A pair from the same path is dropped without a new attempt, so there
    // can be fewer exclusions.
    for (std::size_t count = 3 + pick(8); count > 0; --count) {
        auto const& [path, value] = unusual[pick(unusual.size())];
        auto const& other = (finishings.empty() || pick(3) ? unusual : finishings);
        auto const& [otherPath, otherValue] = other[pick(other.size())];
        if (path != otherPath) exclusions.push_back({path, value, otherPath, otherValue});
    }
    // If there are any finishings there are four, since the table has five and the first is
    // skipped, so index 1 exists. These two share a path, which the loop above never lets through;
    // it makes sense for them because a list can hold both.
    if (!finishings.empty() && pick(2))
        exclusions.push_back(
            {finishings[0].path, finishings[0].value, finishings[1].path, finishings[1].value});
}

void RandomPrinter::Write(std::filesystem::path const& folder) const {
    std::string lines = kAlways + types + '\n', rules;
    for (std::string const& line : settings) lines += line + '\n';
    auto const addRule = [&](std::string const& trigger, std::string const& target) {
        rules += "<inter-attribute-relationship relationship-type=\"restriction\" id=\"\"><if>" + trigger +
                 "</if><then>" + target + "</then></inter-attribute-relationship>\n";
    };
    for (auto const& [path, value, otherPath, otherValue] : exclusions) {
        // Only the one acts whose trigger comes first in the order of settings.
        addRule(Describe(path, value, true), Describe(otherPath, otherValue, false));
        // An exclusion of two different settings is written in both directions, so that either
        // value can trigger it. Two finishings get one rule.
        if (path != otherPath) addRule(Describe(otherPath, otherValue, true), Describe(path, value, false));
    }
    platform::MakeFolder(folder);
    platform::WriteFile(folder / "product.ini",
                        "model = Random\nfamily = kdrv-brackwell\nspeed = 30\n"
                        "ticket-attributes = covers-inserts-exceptions\n");
    platform::WriteFile(folder / "settings.ini", lines);
    platform::WriteFile(folder / "constraints.xml", "<inter-attribute-relationships version=\"1.0\">" +
                                                        rules + "</inter-attribute-relationships>\n");
}

// Lists only what depends on the seed; the lines of kAlways are left out, apart from the media
// types.
std::string RandomPrinter::GetText() const {
    std::string text = "\n  media-col/media-type = " + types;
    for (std::string const& line : settings) text += "\n  " + line;
    for (auto const& [path, value, otherPath, otherValue] : exclusions)
        text += "\n  no " + path + " = " + value + " with " + otherPath + " = " + otherValue;
    return text;
}

}  // namespace drv
