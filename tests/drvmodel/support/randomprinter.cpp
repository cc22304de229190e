#include "drvmodel/support/randomprinter.h"

#include <algorithm>
#include <random>

#include "platform/files.h"

namespace drv {

namespace {

struct Setting {
    char const* path;
    std::vector<char const*> values;  // an empty one: a job may begin without
};

constexpr std::string_view kList = "finishings";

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
    {"media-col/media-type", {"stationery", "labels", "transparency", "cardstock", "cardstock-glossy"}},
    {"media-col/media-color", {"white", "blue", "green"}},
    {"media-col/media-front-coating", {"none", "glossy", "satin"}},
    {"media-col/media-back-coating", {"none", "glossy", "satin"}},
    {"media-col/media-pre-printed", {"blank", "pre-printed", "letter-head"}},
    {"media-col/media-recycled", {"none", "standard"}},
    {"media-col/input-tray", {"automatic", "tray-1", "bypass-tray"}},
    {"cover-front/media-col/media-type", {"", "stationery", "labels", "transparency", "cardstock"}},
    {"cover-front/media-col/media-color", {"", "white", "blue", "green"}},
    {"cover-front/media-col/input-tray", {"", "automatic", "tray-1", "bypass-tray"}},
    {"cover-back/media-col/media-type", {"", "stationery", "labels", "transparency", "cardstock"}},
    {"cover-back/media-col/media-color", {"", "white", "blue", "green"}},
    {"insert-sheet/media-col/media-type", {"", "stationery", "labels", "transparency"}},
    {"insert-sheet/media-col/media-color", {"", "white", "blue", "green"}},
    {"page-overrides/sides", {"", "one-sided", "two-sided-long-edge"}},
    {"page-overrides/color-effects-type", {"", "color", "monochrome-grayscale"}},
    {"page-overrides/media-col/media-type", {"", "stationery", "labels", "transparency"}},
    {"page-overrides/media-col/media-color", {"", "white", "blue", "green"}},
};

constexpr char const* kAlways = R"(
copies = 1, 1..999
sheet-collate = collated, uncollated
printer-resolution = 600x600, 1200x1200
media-col/kdrv-media-size-option = iso-a4, na-letter, iso-a3
media-col/media-size/x-dimension = 21000, 9800..29700
media-col/media-size/y-dimension = 29700, 14800..43200
)";
constexpr char const* kMore[] = {
    "media =",
    "media-col/media-weight-metric? = 80, 60..300",
    "insert-sheet/insert-count = 1, 1..99",
    "insert-sheet/insert-after-page-number? = 1, 0..9999",
};

bool IsNothing(std::string_view value) {
    return value.empty() || value == "none" || value == "blank" || value == "3";
}

struct Condition {
    std::string_view path, value;
};

std::string Describe(Condition const& condition, bool isTrigger) {
    auto const at = condition.path.rfind('/');
    std::string text = "<attribute attribute-name=\"" + std::string(condition.path.substr(at + 1)) + "\">";
    if (at != condition.path.npos)
        text.append("<context>").append(condition.path, 0, at).append("</context>");
    bool const isList = condition.path == kList;
    text += "</attribute><operation test-value=\"";
    text += isTrigger ? (isList ? "contains" : "equal-to") : (isList ? "does-not-contain" : "not-equal-to");
    text.append("\"><value syntax=\"keyword\">").append(condition.value).append("</value></operation>");
    return text;
}

std::string DescribeRule(Condition const& from, Condition const& to) {
    return "<inter-attribute-relationship relationship-type=\"restriction\" id=\"\"><if>" +
           Describe(from, true) + "</if><then>" + Describe(to, false) +
           "</then></inter-attribute-relationship>";
}

}  // namespace

PrinterLines MakeRandomPrinter(unsigned seed) {
    std::mt19937 random(seed);
    auto const pick = [&](std::size_t count) { return std::size_t(random() % count); };
    PrinterLines lines;
    for (char const* const line : kMore)
        if (pick(2)) lines.emplace_back(line);
    std::vector<Condition> unusual;
    for (auto [path, values] : kSettings) {
        if (pick(3) == 0) continue;
        bool const isRequired = *values[0] != '\0' && pick(2);
        if (!IsNothing(values[0]))
            std::ranges::rotate(values, values.begin() + std::ptrdiff_t(pick(values.size())));
        std::string line = std::string(path) + (isRequired ? " =" : "? =");
        for (char const* const value : values) {
            line.append(value == values[0] ? " " : ", ").append(value);
            if (value != values[0]) unusual.push_back({path, value});
        }
        lines.push_back(line);
    }
    for (std::size_t count = 3 + pick(8); count > 0; --count) {
        Condition const from = unusual[pick(unusual.size())], to = unusual[pick(unusual.size())];
        if (from.path == to.path && from.path != kList) continue;
        // It acts in the one form whose trigger comes first in the order of settings.
        lines.push_back(DescribeRule(from, to) + '\n' + DescribeRule(to, from));
    }
    return lines;
}

void WritePrinter(std::filesystem::path const& folder, PrinterLines const& lines) {
    std::string settings = kAlways, rules;
    for (std::string const& line : lines) (line.starts_with('<') ? rules : settings) += line + '\n';
    platform::MakeFolder(folder);
    platform::WriteFile(folder / "product.ini",
                        "model = Random\nfamily = kdrv-brackwell\nspeed = 30\n"
                        "ticket-attributes = covers-inserts-exceptions\n");
    platform::WriteFile(folder / "settings.ini", settings);
    platform::WriteFile(folder / "constraints.xml", "<inter-attribute-relationships version=\"1.0\">" +
                                                        rules + "</inter-attribute-relationships>\n");
}

}  // namespace drv
