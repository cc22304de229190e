#include "communications/commdll/usb/usbdiscovery.h"

#include "platform/usb.h"

namespace drv {

namespace {

CKString FourAfter(CKString const& name, CKString const& key) {
    int const start = CKString(name).MakeLower().Find(key);
    return start == CKString::kNotFound ? CKString() : name.Mid(start + key.GetLength(), 4);
}

// From an IEEE 1284 identifier: "MFG:Kelvo;MDL:R418;CLS:PRINTER;"
CKString ModelIn(CKString const& identity) {
    for (auto const& piece : identity.Tokenize(u';')) {
        if (piece.Find("MDL:") == CKString::kNotFound && piece.Find("MODEL:") == CKString::kNotFound)
            continue;
        if (auto const parts = piece.Tokenize(u':'); parts.size() == 2) return parts[1];
    }
    return {};
}

}  // namespace

void USBDiscovery::DiscoverDevices(std::vector<PrintingDevice>& devices) {
    std::vector<platform::UsbPrinter> printers;
    platform::ListUsbPrinters(printers);
    for (auto const& printer : printers) {
        PrintingDevice device;
        device.foundBy = PrintingDevice::kUsb;
        device.usbVendorId = FourAfter(printer.Name(), "vid_");
        device.usbProductId = FourAfter(printer.Name(), "pid_");
        if (device.usbVendorId.IsEmpty()) continue;
        std::string const identity = printer.Read("identity");
        if (identity.size() < 2) continue;
        device.model = ModelIn(CKString(identity.substr(2)));  // two bytes of length come first
        if (!device.model.IsEmpty()) devices.push_back(device);
    }
}

}  // namespace drv
