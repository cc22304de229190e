#pragma once

#include <chrono>
#include <cstdint>
#include <fstream>

namespace drv {

// What ends as soon as it is told ends within this time, also on a busy machine, where the threads that tell
// it are late. A wait that isn't ended takes a second or more.
constexpr std::chrono::milliseconds kAtOnce{500};

// Measures what the calling thread does without the time in which it was ready and waited for a processor. So
// a limit holds on a busy machine too.
class Stopwatch {
public:
    using Clock = std::chrono::steady_clock;

    std::chrono::milliseconds Elapsed() const { return ElapsedSince(start_); }
    std::chrono::milliseconds ElapsedSince(Clock::time_point start) const {
        auto const passed = Clock::now() - start - (TimeInQueue() - queuedAtStart_);
        return std::chrono::duration_cast<std::chrono::milliseconds>(passed);
    }

private:
    static std::chrono::nanoseconds TimeInQueue() {
        std::int64_t running = 0, queued = 0;
        std::ifstream("/proc/thread-self/schedstat") >> running >> queued;
        return std::chrono::nanoseconds(queued);
    }

    std::chrono::nanoseconds queuedAtStart_ = TimeInQueue();
    Clock::time_point start_ = Clock::now();
};

}  // namespace drv
