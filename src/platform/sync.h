// What threads wait for.
#pragma once

#include <chrono>
#include <initializer_list>
#include <mutex>

namespace drv {
namespace platform {

using Mutex = std::mutex;
using ReentrantMutex = std::recursive_mutex;

// Stays set until it is reset, and may be used by any number of threads.
class Event {
public:
    Event();  // not set; throws std::system_error when the process has no descriptor left
    ~Event();
    Event(Event const&) = delete;
    Event& operator=(Event const&) = delete;

    void Set() noexcept;
    void Reset() noexcept;
    bool IsSet() const { return Wait(std::chrono::milliseconds(0)); }
    bool Wait(std::chrono::milliseconds timeout) const;  // false after the time-out

    // Readable while the event is set, for waits that watch sockets too.
    int GetDescriptor() const noexcept { return descriptor_; }

private:
    int const descriptor_;
};

inline constexpr int kNoEvent = -1;

// The place of the first event in the list that is set, or kNoEvent after the time-out, which has no end
// when it is below 0. A null pointer stands for an event that is never set.
int WaitForAny(std::initializer_list<Event const*> events, std::chrono::milliseconds timeout);

}  // namespace platform
}  // namespace drv
