// A named lock between all processes and threads that share the state folder. The system frees it when its
// owner crashes. It is not re-entrant: a second object of the same name waits, in the same thread too.
#pragma once

#include <chrono>
#include <filesystem>
#include <string_view>

namespace drv {
namespace platform {

enum class LockResult { kOwned, kTimedOut, kFailed };

class InterprocessMutex {
public:
    explicit InterprocessMutex(std::string_view name);  // any text
    ~InterprocessMutex() { Unlock(); }
    InterprocessMutex(InterprocessMutex const&) = delete;
    InterprocessMutex& operator=(InterprocessMutex const&) = delete;

    LockResult Lock(std::chrono::milliseconds timeout);
    void Unlock() noexcept;

private:
    std::filesystem::path file_;
    int descriptor_ = -1;  // open while the lock is held
};

}  // namespace platform
}  // namespace drv
