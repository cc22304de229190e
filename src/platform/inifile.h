// Settings files that people write: UTF-8 lines of the form "name = value". Lines that begin with # and
// those without a "=" are left out, and of two lines with one name the later counts.
#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <string>

namespace drv {
namespace platform {

using IniValues = std::map<std::string, std::string, std::less<>>;

IniValues ReadIniFile(std::filesystem::path const& file);  // no values when there is no such file

}  // namespace platform
}  // namespace drv
