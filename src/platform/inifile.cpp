#include "platform/inifile.h"

#include "platform/files.h"

namespace drv {
namespace platform {

namespace {

std::string_view Trimmed(std::string_view text) {
    constexpr char const* kBlanks = " \t\r";
    auto const first = text.find_first_not_of(kBlanks);
    return first == text.npos ? "" : text.substr(first, text.find_last_not_of(kBlanks) - first + 1);
}

}  // namespace

std::vector<IniLine> ReadIniLines(std::string_view text) {
    constexpr std::string_view kMark = "\xEF\xBB\xBF";  // some editors put it in front
    if (text.starts_with(kMark)) text.remove_prefix(kMark.size());
    std::vector<IniLine> lines;
    for (int number = 1; !text.empty(); ++number) {
        auto const line = text.substr(0, text.find('\n'));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        if (line.starts_with('#') || Trimmed(line).empty()) continue;
        auto const equals = line.find('=');
        auto& entry = lines.emplace_back(IniLine{number, std::string(Trimmed(line.substr(0, equals))), {}});
        if (equals != line.npos) entry.value = Trimmed(line.substr(equals + 1));
    }
    return lines;
}

IniValues ReadIniFile(std::filesystem::path const& file) {
    IniValues values;
    for (auto& line : ReadIniLines(ReadFile(file).value_or("")))
        if (line.value) values.insert_or_assign(std::move(line.name), std::move(*line.value));
    return values;
}

}  // namespace platform
}  // namespace drv
