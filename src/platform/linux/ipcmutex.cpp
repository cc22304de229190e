#include "platform/ipcmutex.h"

#include <errno.h>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <thread>
#include <utility>

#include "platform/files.h"

namespace drv {
namespace platform {

namespace {

// Letters and digits of ASCII stay, whatever locale the host has set; every other byte is written as its
// number, so no name leaves the folder.
std::string FileName(std::string_view name) {
    static constexpr char kDigits[] = "0123456789abcdef";
    std::string file;
    for (unsigned char const byte : name) {
        if (byte < 0x80 && (isalnum(byte) || byte == '_' || byte == '-'))
            file += static_cast<char>(byte);
        else
            file += {'%', kDigits[byte >> 4], kDigits[byte & 15]};
    }
    return file;
}

}  // namespace

InterprocessMutex::InterprocessMutex(std::string_view name)
    : file_(StateFolder() / "locks" / FileName(name)) {}

LockResult InterprocessMutex::Lock(std::chrono::milliseconds timeout) {
    if (descriptor_ >= 0) return LockResult::kOwned;
    auto const end = std::chrono::steady_clock::now() + timeout;
    MakeFolder(file_.parent_path());
    int const descriptor = open(file_.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (descriptor < 0) return LockResult::kFailed;
    while (flock(descriptor, LOCK_EX | LOCK_NB) != 0) {
        bool const isHeld = errno == EWOULDBLOCK || errno == EINTR;
        auto const left = end - std::chrono::steady_clock::now();
        if (!isHeld || left <= left.zero()) {
            close(descriptor);
            return isHeld ? LockResult::kTimedOut : LockResult::kFailed;
        }
        std::this_thread::sleep_for(std::min<std::chrono::nanoseconds>(left, std::chrono::milliseconds(2)));
    }
    descriptor_ = descriptor;
    return LockResult::kOwned;
}

void InterprocessMutex::Unlock() noexcept {
    if (descriptor_ < 0) return;
    flock(descriptor_, LOCK_UN);  // a process that was forked meanwhile has the descriptor too
    close(std::exchange(descriptor_, -1));
}

}  // namespace platform
}  // namespace drv
