#include "communications/commdll/usb/usbprint.h"

#include <fstream>

#include "platform/network.h"
#include "platform/usb.h"

namespace drv {

bool USBPrint::ConnectToPort(CKString const& productId) {
    interfaceName_ = {};
    auto const wanted = KelvoUtilities::SafeFormatString(u"&Pid_%s", productId).MakeLower();
    std::vector<platform::UsbPrinter> printers;
    platform::ListUsbPrinters(printers);
    for (auto const& printer : printers) {
        if (!productId.IsBlank() &&
            CKString(printer.Read("hardware")).MakeLower().Find(wanted) == CKString::kNotFound)
            continue;
        interfaceName_ = CKString((printer.folder / "data").string());
        return true;
    }
    return false;
}

std::uint32_t USBPrint::WriteFile(CKString const& path) {
    if (interfaceName_.IsEmpty()) return 0;
    std::ifstream file(path.ToUtf8(), std::ios::binary);
    platform::DevicePipe printer(interfaceName_.ToUtf8());
    if (!file || !printer.IsOpen()) return 0;
    std::vector<char> piece(64 * 1024);
    std::uint32_t written = 0;
    while (file.read(piece.data(), static_cast<std::streamsize>(piece.size())), file.gcount() > 0) {
        auto const length = static_cast<std::size_t>(file.gcount());
        // No time limit: a printer without paper takes nothing until someone fills it.
        auto const taken = printer.Write({piece.data(), length}, platform::kForever);
        written += static_cast<std::uint32_t>(taken);
        if (taken < length) break;
    }
    return written;
}

}  // namespace drv
