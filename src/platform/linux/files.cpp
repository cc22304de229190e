#include "platform/files.h"

#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

inline namespace drv {
namespace platform {

namespace {

std::filesystem::path HomeFolder() {
    if (char const* home = getenv("HOME"); home && *home) return home;
    passwd entry;
    passwd* found = nullptr;
    char text[4096];
    getpwuid_r(getuid(), &entry, text, sizeof text, &found);
    return found ? found->pw_dir : "/tmp";
}

std::filesystem::path FindStateFolder() {
    std::error_code ignored;
    if (char const* root = getenv("DRV_ROOT"); root && *root)
        return std::filesystem::absolute(root, ignored);  // the host may change its working folder
    char const* state = getenv("XDG_STATE_HOME");
    return (state && *state == '/' ? std::filesystem::path(state) : HomeFolder() / ".local/state") / "kelvo";
}

}  // namespace

std::filesystem::path const& StateFolder() {
    static auto* const folder = new std::filesystem::path(FindStateFolder());  // serves late statics too
    return *folder;
}

bool MakeFolder(std::filesystem::path const& folder) {
    std::error_code ignored;
    if (std::filesystem::is_directory(folder, ignored)) return true;
    if (folder.has_parent_path() && folder.parent_path() != folder) MakeFolder(folder.parent_path());
    return mkdir(folder.c_str(), 0700) == 0 || std::filesystem::is_directory(folder, ignored);
}

}  // namespace platform
}  // namespace drv
