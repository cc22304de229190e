#include "platform/sync.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <memory_resource>
#include <system_error>

#include "platform/network.h"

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
    std::array<SocketWait, 4> few;
    std::pmr::monotonic_buffer_resource memory(few.data(), sizeof few);
    std::pmr::vector<SocketWait> waits(&memory);
    waits.reserve(events.size());
    for (auto const* event : events) waits.push_back({event ? event->GetDescriptor() : kNoSocket});
    WaitForSockets(waits, timeout);
    auto const set = std::ranges::find(waits, true, &SocketWait::ready);
    return set == waits.end() ? kNoEvent : static_cast<int>(set - waits.begin());
}

}  // namespace platform
}  // namespace drv
