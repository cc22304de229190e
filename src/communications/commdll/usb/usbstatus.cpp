#include "communications/commdll/usb/usbstatus.h"

#include <fstream>

#include "platform/errors.h"

namespace drv {

namespace {

// Every packet starts with these 10 bytes; numbers are big-endian:
//   0x78, 1, 1 in the last packet of a message else 0, 0, payload length (2), 1 (2), kind of request (2)
constexpr std::size_t kHeaderSize = 10;
constexpr std::size_t kLargestPayload = 4096;            // of a request
constexpr std::size_t kLargestFilePayload = 4146;        // of a reply that goes to a file
constexpr std::size_t kLargestReply = 16 * 1024 * 1024;  // with its headers; some printer may never end
constexpr std::uint16_t kXmlStatusRequest = 2;
constexpr std::chrono::seconds kSilence{60};  // longer than a printer needs to wake up

}  // namespace

std::int32_t USBStatus::FindStatusEndPointFromPrinterPort(char16_t const* port) {
    requests_ = {};
    replies_ = {};
    std::vector<platform::UsbPrinter> printers;
    if (!platform::ListUsbPrinters(printers)) return USB_ERROR_NO_DEVICE_LIST;
    for (auto const& printer : printers) {
        if (CKString(printer.Read("port")).Trim().CompareNoCase(port) != 0) continue;
        requests_ = platform::DevicePipe(printer.folder / "Pipe01");
        replies_ = platform::DevicePipe(printer.folder / "Pipe00");
        return requests_.IsOpen() ? 0 : USB_ERROR_NOT_OPEN;
    }
    return USB_ERROR_NO_DEVICE;
}

std::int32_t USBStatus::WriteRequest(std::string_view data, std::uint16_t type) {
    for (bool last = false; !last;) {
        auto const payload = data.substr(0, kLargestPayload);
        data.remove_prefix(payload.size());
        last = data.empty();
        auto const high = [](std::size_t number) { return static_cast<char>(number >> 8); };
        auto const low = [](std::size_t number) { return static_cast<char>(number); };
        std::string packet{0x78, 1, last,       0,        high(payload.size()), low(payload.size()),
                           0,    1, high(type), low(type)};
        packet += payload;
        if (requests_.Write(packet, kSilence) < packet.size()) return USB_ERROR_WRITE;
    }
    return 0;
}

std::int32_t USBStatus::ReadResponse(std::string& payload, bool& done) {
    std::array<char, kHeaderSize> header;
    if (replies_.Read(header, kSilence) < header.size()) return USB_ERROR_READ;
    auto const byte = [&header](int index) { return static_cast<std::uint8_t>(header[index]); };
    if (byte(0) != 0x78 || byte(1) != 1 || byte(2) > 1 || byte(3) > 2) return USB_ERROR_BAD_HEADER;
    done = byte(2) == 1;
    payload.resize(static_cast<std::size_t>(byte(4) << 8 | byte(5)));
    return replies_.Read(payload, kSilence) < payload.size() ? USB_ERROR_READ : 0;
}

std::int32_t USBStatus::Exchange(char16_t const* request, Taker const& taker) {
    if (!requests_.IsOpen() || !replies_.IsOpen()) return USB_ERROR_NOT_OPEN;
    // What an earlier exchange left behind is no answer to this one.
    std::string payload(kLargestReply / 1024, '\0');
    for (int i = 0; i < 1024 && replies_.Read(payload, std::chrono::milliseconds(0)) == payload.size(); ++i) {
    }
    auto const text = KelvoUtilities::SafeFormatString(u"<soap-env>%ls</soap-env>", request).ToUtf8();
    auto error = WriteRequest(text, kXmlStatusRequest);
    std::size_t received = 0;
    for (bool done = false; !error && !done;) {
        error = ReadResponse(payload, done);
        received += kHeaderSize + payload.size();
        if (!error) error = received > kLargestReply ? USB_ERROR_TOO_LARGE : taker(payload);
    }
    return error;
}

std::int32_t USBStatus::RequestXML(char16_t const* request, char16_t* reply, std::int32_t* replyLength) {
    std::string whole;
    auto const error = Exchange(request, [&whole](std::string_view payload) {
        whole += payload;
        return 0;
    });
    if (error) return error;
    auto const length = static_cast<std::int32_t>(whole.size());
    if (length < std::exchange(*replyLength, length + 1)) {
        CKString const text = whole;
        *std::copy_n(text.c_str(), text.GetLength(), reply) = 0;
    }
    return 0;
}

std::int32_t USBStatus::RequestXMLToFile(char16_t const* request, char16_t const* path) {
    if (!requests_.IsOpen() || !replies_.IsOpen()) return USB_ERROR_NOT_OPEN;
    std::ofstream file(CKString(path).ToUtf8(), std::ios::binary | std::ios::trunc);
    if (!file) return USB_ERROR_NOT_OPEN;
    auto const error = Exchange(request, [&file](std::string_view payload) -> std::int32_t {
        if (payload.size() > kLargestFilePayload) return USB_ERROR_TOO_LARGE;
        file.write(payload.data(), static_cast<std::streamsize>(payload.size()));
        return 0;
    });
    if (error) return error;
    return file.flush() ? 0 : static_cast<std::int32_t>(platform::LastSystemError());
}

}  // namespace drv
