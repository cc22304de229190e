#include "communications/commdll/settings.h"

#include "platform/files.h"
#include "platform/inifile.h"

namespace drv {

namespace {

platform::IniValues ReadSettings() {
    constexpr char const* kFile = "drvlink.ini";
    auto settings = platform::ReadIniFile(platform::StateFolder() / kFile);
    settings.merge(platform::ReadIniFile(platform::LibraryFolder() / kFile));  // adds what isn't there
    return settings;
}

}  // namespace

std::string const& GetCommSetting(std::string_view name) {
    static auto const* const settings = new platform::IniValues(ReadSettings());  // serves late statics too
    static std::string const* const none = new std::string;
    auto const found = settings->find(name);
    return found == settings->end() ? *none : found->second;
}

}  // namespace drv
