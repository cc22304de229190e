#include "platform/usb.h"

#include <errno.h>
#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>

#include "platform/files.h"
#include "platform/network.h"

namespace drv {
namespace platform {

namespace {

// Calls step with what is left to do until nothing is left, or the device fails or keeps silent.
template <class Byte, class Step>
std::size_t Transfer(int descriptor, std::span<Byte> bytes, bool writing, std::chrono::milliseconds limit,
                     Step step) {
    std::size_t done = 0;
    while (done < bytes.size()) {
        SocketWait wait{.socket = descriptor, .forWriting = writing};
        if (WaitForSockets({&wait, 1}, limit) <= 0) break;
        auto const rest = bytes.subspan(done);
        auto const moved = step(descriptor, rest.data(), rest.size());
        if (moved < 0 && (errno == EINTR || errno == EAGAIN)) continue;
        if (moved <= 0) break;
        done += static_cast<std::size_t>(moved);
    }
    return done;
}

}  // namespace

std::string UsbPrinter::Read(char const* file) const {
    std::ifstream stream(folder / file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

bool ListUsbPrinters(std::vector<UsbPrinter>& printers) {
    printers.clear();
    auto const folders = ListFolder(StateFolder() / "usb");
    for (auto const& folder : folders.value_or(Paths())) printers.push_back({folder});
    return folders.has_value();
}

// Open for both directions: then a pipe without a reader neither blocks here nor raises a signal later.
DevicePipe::DevicePipe(std::filesystem::path const& path)
    : descriptor_(open(path.c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC | O_NOCTTY)) {}

DevicePipe::~DevicePipe() {
    if (IsOpen()) close(descriptor_);
}

std::size_t DevicePipe::Write(std::span<char const> data, std::chrono::milliseconds limit) {
    std::size_t const written = Transfer(descriptor_, data, true, limit, write);
    // To close a device ends what is under way. The last bytes are through once it could take more.
    SocketWait next{.socket = descriptor_, .forWriting = true};
    if (written == data.size()) WaitForSockets({&next, 1}, limit);
    return written;
}

std::size_t DevicePipe::Read(std::span<char> buffer, std::chrono::milliseconds limit) {
    return Transfer(descriptor_, buffer, false, limit, read);
}

}  // namespace platform
}  // namespace drv
