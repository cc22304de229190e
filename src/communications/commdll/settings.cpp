#include "communications/commdll/settings.h"

#include "platform/files.h"
#include "platform/inifile.h"

inline namespace drv {

std::string const& GetCommSetting(std::string_view name) {
    static auto const* const settings =  // never destroyed: serves late statics too
        new platform::IniValues(platform::ReadIniFile(platform::StateFolder() / "drvlink.ini"));
    static std::string const* const none = new std::string;
    auto const found = settings->find(name);
    return found == settings->end() ? *none : found->second;
}

}  // namespace drv
