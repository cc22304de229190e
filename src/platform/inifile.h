// Settings files that people write: UTF-8 lines of the form "name = value". Empty lines and those that begin
// with # say nothing.
#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace drv {
namespace platform {

struct IniLine {
    int number;                        // in the file, from 1
    std::string name;                  // the whole line, when it has no "="
    std::optional<std::string> value;  // not there without "="
};
std::vector<IniLine> ReadIniLines(std::string_view text);  // in their order

using IniValues = std::map<std::string, std::string, std::less<>>;

// No values when there is no such file. Lines without "=" are left out, and of two with one name the later
// counts.
IniValues ReadIniFile(std::filesystem::path const& file);

}  // namespace platform
}  // namespace drv
