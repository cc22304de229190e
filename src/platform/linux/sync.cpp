#include "platform/sync.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <system_error>

namespace drv {
namespace platform {

namespace {

int OpenEvent() {
    int const descriptor = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    if (descriptor < 0) throw std::system_error(errno, std::system_category(), "eventfd");
    return descriptor;
}

}  // namespace

Event::Event() : descriptor_(OpenEvent()) {}
Event::~Event() { close(descriptor_); }

void Event::Set() noexcept { eventfd_write(descriptor_, 1); }

void Event::Reset() noexcept {
    eventfd_t ignored;
    eventfd_read(descriptor_, &ignored);
}

bool Event::Wait(std::chrono::milliseconds timeout) const { return WaitForAny({this}, timeout) == 0; }

int WaitForAny(std::initializer_list<Event const*> events, std::chrono::milliseconds timeout) {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds kLongest = std::chrono::hours(500);  // poll counts them in an int

    std::vector<pollfd> waits;
    for (auto const* event : events) waits.push_back({event ? event->GetDescriptor() : -1, POLLIN, 0});
    bool const hasEnd = timeout.count() >= 0;
    auto const end = Clock::now() + std::min(timeout, kLongest);
    auto left = std::min(timeout, kLongest);
    do {
        if (poll(waits.data(), waits.size(), hasEnd ? static_cast<int>(left.count()) : -1) > 0)
            for (std::size_t i = 0; i < waits.size(); ++i)
                if (waits[i].revents) return static_cast<int>(i);
        left = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now());
    } while (!hasEnd || left.count() > 0);  // a signal may have ended the wait
    return kNoEvent;
}

}  // namespace platform
}  // namespace drv
