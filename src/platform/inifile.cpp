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

IniValues ReadIniFile(std::filesystem::path const& file) {
    IniValues values;
    auto const bytes = ReadFile(file).value_or("");
    for (std::string_view rest = bytes; !rest.empty();) {
        auto const line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        auto const equals = line.find('=');
        if (equals == line.npos || line.starts_with('#')) continue;
        values.insert_or_assign(std::string(Trimmed(line.substr(0, equals))),
                                std::string(Trimmed(line.substr(equals + 1))));
    }
    return values;
}

}  // namespace platform
}  // namespace drv
