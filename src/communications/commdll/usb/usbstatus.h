// Asks a printer attached by USB for its status, over two pipes of its own beside the one that prints.
// An object belongs to one thread at a time. Operations answer 0 or why they failed.
#pragma once

#include <functional>

#include "base/ckstring.h"
#include "platform/usb.h"

namespace drv {

enum UsbStatusError : std::int32_t {
    USB_ERROR_NO_DEVICE = 15000,       // no USB printer has this port
    USB_ERROR_READ = 15002,            // the reply ended early or didn't come
    USB_ERROR_BAD_HEADER = 15003,      // what came is no reply
    USB_ERROR_TOO_LARGE = 15004,       // the reply is larger than any that is taken
    USB_ERROR_WRITE = 15005,           // the request didn't get through
    USB_ERROR_NOT_OPEN = 15007,        // the printer has no status end point, or the file can't be made
    USB_ERROR_NO_DEVICE_LIST = 15008,  // this system doesn't list its USB devices
};

class USBStatus {
public:
    std::int32_t FindStatusEndPointFromPrinterPort(char16_t const* port);  // "USB001"

    // The request goes into the envelope that the printer expects. replyLength holds the buffer's size and
    // receives the size that the reply needs; a reply that doesn't fit isn't copied.
    std::int32_t RequestXML(char16_t const* request, char16_t* reply, std::int32_t* replyLength);
    std::int32_t RequestXMLToFile(char16_t const* request, char16_t const* path);

private:
    using Taker = std::function<std::int32_t(std::string_view payload)>;

    std::int32_t Exchange(char16_t const* request, Taker const& taker);
    std::int32_t WriteRequest(std::string_view data, std::uint16_t type);
    std::int32_t ReadResponse(std::string& payload, bool& done);

    platform::DevicePipe requests_;
    platform::DevicePipe replies_;
};

}  // namespace drv
