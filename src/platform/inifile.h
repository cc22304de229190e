// Settings files that people write: UTF-8 lines of the form "name = value". Lines that begin with # and
// those without a "=" are left out.
#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace drv {
namespace platform {

struct IniLine {
    int number;  // in the file, from 1
    std::string name;
    std::string value;
};
std::vector<IniLine> ReadIniLines(std::string_view text);  // in their order

using IniValues = std::map<std::string, std::string, std::less<>>;

// No values when there is no such file. Of two lines with one name the later counts.
IniValues ReadIniFile(std::filesystem::path const& file);

}  // namespace platform
}  // namespace drv
