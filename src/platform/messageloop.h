// Messages to a window of another thread: results of background threads reach the thread of a data model in
// this way. That thread handles them one by one when its host or a test pumps.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>

namespace drv {
namespace platform {

inline constexpr std::uint32_t kFirstOwnMessage = 0x8000;  // numbers below belong to the host's system

// Has a number by which any thread can post to it. It is made, used and destroyed by one thread; what waits
// for it is dropped when it ends, which it may do while it handles a message.
class MessageWindow {
public:
    using Handler = std::function<void(std::uint32_t message, std::uint64_t first, std::uint64_t second)>;

    explicit MessageWindow(Handler handler);
    ~MessageWindow();
    MessageWindow(MessageWindow const&) = delete;
    MessageWindow& operator=(MessageWindow const&) = delete;

    std::uint32_t GetNumber() const noexcept { return number_; }  // never 0

private:
    std::uint32_t const number_;
};

// Both answer false when there is no such window (any more).
bool PostToWindow(std::uint32_t window, std::uint32_t message, std::uint64_t first, std::uint64_t second);
// Handled at once when the window is the calling thread's, else posted.
bool SendToWindow(std::uint32_t window, std::uint32_t message, std::uint64_t first, std::uint64_t second);

// Handles the oldest message for the calling thread's windows. False when none came within the time-out.
bool PumpMessage(std::chrono::milliseconds timeout);

}  // namespace platform
}  // namespace drv
