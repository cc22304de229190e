#include "platform/files.h"

#include <dirent.h>
#include <dlfcn.h>
#include <errno.h>
#include <fcntl.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>

#include "platform/text.h"

namespace drv {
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

// Closes at the end of a scope and keeps the error number of what failed before.
struct Descriptor {
    int number;
    ~Descriptor() {
        int const error = errno;
        if (number >= 0) close(number);
        errno = error;
    }
};

bool WriteAll(int descriptor, std::string_view bytes) {
    while (!bytes.empty()) {
        ssize_t const written = write(descriptor, bytes.data(), bytes.size());
        if (written < 0 && errno != EINTR) return false;
        if (written > 0) bytes.remove_prefix(static_cast<std::size_t>(written));
    }
    return true;
}

// Open for both directions: then a pipe whose reader has gone raises no signal, which would end the host.
// With O_CREAT, the system refuses the pipe that a stranger has left in a folder for all.
bool WriteInto(std::filesystem::path const& device, std::string_view bytes) {
    Descriptor const to{open(device.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOCTTY, 0666)};
    return to.number >= 0 && WriteAll(to.number, bytes);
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

std::filesystem::path PathFromText(std::u16string_view text) {
    auto path = Utf8FromUtf16(text);
    std::replace(path.begin(), path.end(), '\\', '/');
    return path;
}

std::optional<Paths> ListFolder(std::filesystem::path const& folder) {
    std::unique_ptr<DIR, int (*)(DIR*)> const open(opendir(folder.c_str()), closedir);
    if (!open) return {};
    Paths entries;
    while (dirent const* const entry = readdir(open.get()))
        if (std::string_view const name = entry->d_name; name != "." && name != "..")
            entries.push_back(folder / name);
    std::ranges::sort(entries);
    return entries;
}

std::optional<std::string> ReadFile(std::filesystem::path const& path) {
    constexpr off_t kLargestAtOnce = 64 << 20;
    Descriptor const from{open(path.c_str(), O_RDONLY | O_CLOEXEC)};
    if (from.number < 0) return {};
    std::string bytes;
    struct stat file;
    if (fstat(from.number, &file) == 0 && file.st_size > 0 && file.st_size <= kLargestAtOnce)
        bytes.resize(static_cast<std::size_t>(file.st_size) + 1);  // the last one stays free at the end
    for (std::size_t size = 0;;) {
        if (size == bytes.size()) bytes.resize(2 * size + 16384);
        ssize_t const count = read(from.number, bytes.data() + size, bytes.size() - size);
        if (count < 0 && errno != EINTR) return {};
        if (count > 0) size += static_cast<std::size_t>(count);
        if (count == 0) {
            bytes.resize(size);
            return bytes;
        }
    }
}

bool WriteFile(std::filesystem::path const& file, std::string_view bytes, FileAccess access) {
    std::error_code ignored;
    if (access == FileAccess::kAsUsual && std::filesystem::is_other(file, ignored))
        return WriteInto(file, bytes);
    static std::atomic<unsigned> count = 0;
    auto const unfinished =
        file.string() + '.' + std::to_string(getpid()) + '-' + std::to_string(++count) + kUnfinished;
    mode_t const mode = access == FileAccess::kUserOnly ? 0600 : 0666;
    Descriptor const to{open(unfinished.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, mode)};
    if (to.number < 0) return false;
    if (WriteAll(to.number, bytes) && fsync(to.number) == 0 && rename(unfinished.c_str(), file.c_str()) == 0)
        return true;
    int const error = errno;
    unlink(unfinished.c_str());
    errno = error;
    return false;
}

bool ReplaceFolder(std::filesystem::path const& from, std::filesystem::path const& to) {
    std::error_code ignored;
    if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_EXCHANGE) == 0) {
        std::filesystem::remove_all(from, ignored);
        return true;
    }
    auto const old = from.string() + ".old";
    bool const wasThere = rename(to.c_str(), old.c_str()) == 0;
    if (rename(from.c_str(), to.c_str()) != 0) {
        int const error = errno;
        if (wasThere) rename(old.c_str(), to.c_str());
        errno = error;
        return false;
    }
    std::filesystem::remove_all(old, ignored);
    return true;
}

void DeleteUnfinished(std::filesystem::path const& folder) {
    auto const yesterday = std::filesystem::file_time_type::clock::now() - std::chrono::hours(24);
    for (auto const& entry : ListFolder(folder).value_or(Paths())) {
        std::error_code error;
        if (entry.extension() == kUnfinished && std::filesystem::last_write_time(entry, error) < yesterday &&
            !error)
            std::filesystem::remove_all(entry, error);
    }
}

std::filesystem::path ProgramFile() {
    std::error_code ignored;
    return std::filesystem::read_symlink("/proc/self/exe", ignored);
}

std::filesystem::path LibraryFolder() {
    Dl_info library{};
    dladdr(reinterpret_cast<void*>(&LibraryFolder), &library);
    return std::filesystem::path(library.dli_fname ? library.dli_fname : "").parent_path();
}

}  // namespace platform
}  // namespace drv
