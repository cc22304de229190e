// Printers attached by USB. Each has a folder of its own below "usb" in the state folder. The folder's name
// is the device's, with the identifiers of vendor and product: "vid_1a2b&pid_0042&L52A". It holds
//   port       text: the name that the spooler gives the printer's port, such as "USB001"
//   hardware   text: the hardware identifier, such as "USB\Vid_1a2b&Pid_0042&Rev_0100"
//   identity   the IEEE 1284 identifier as the printer sends it: two bytes of length, then its text
//   data       what is written here is printed: a pipe, or a link to the device
//   Pipe01     takes requests for the printer's status, if it has a status end point
//   Pipe00     gives the replies
#pragma once

#include <chrono>
#include <filesystem>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace drv {
namespace platform {

struct UsbPrinter {
    std::filesystem::path folder;

    std::string Name() const { return folder.filename().string(); }
    std::string Read(char const* file) const;  // empty when it can't be read
};

// Fills in the printers by name. False when this system doesn't list its USB devices.
bool ListUsbPrinters(std::vector<UsbPrinter>& printers);

// One end of a device. Time limits hold for each step of the device, not for the whole.
class DevicePipe {
public:
    DevicePipe() = default;
    explicit DevicePipe(std::filesystem::path const& path);  // an existing one, for reading and writing
    ~DevicePipe();
    DevicePipe(DevicePipe&& other) noexcept : descriptor_(std::exchange(other.descriptor_, -1)) {}
    DevicePipe& operator=(DevicePipe&& other) noexcept {
        std::swap(descriptor_, other.descriptor_);
        return *this;
    }

    bool IsOpen() const { return descriptor_ >= 0; }
    // Both go on until all is done or the device fails; they answer how many bytes went through.
    std::size_t Write(std::span<char const> data, std::chrono::milliseconds limit);
    std::size_t Read(std::span<char> buffer, std::chrono::milliseconds limit);

private:
    int descriptor_ = -1;
};

}  // namespace platform
}  // namespace drv
