#include "platform/spooler.h"

#include <memory>

#include "platform/files.h"
#include "platform/inifile.h"
#include "platform/sync.h"

namespace drv {
namespace platform {

namespace {

struct OpenPrinters {
    Mutex mutex;
    std::map<PrinterHandle, std::unique_ptr<InstalledPrinter>> byHandle;
};

OpenPrinters& Opened() {
    static auto* const opened = new OpenPrinters;  // never destroyed: hosts close printers late
    return *opened;
}

}  // namespace

std::vector<InstalledPrinter> ListPrinters() {
    std::vector<InstalledPrinter> printers;
    for (auto const& file : ListFolder(StateFolder() / "printers").value_or(Paths())) {
        if (file.extension() != ".ini") continue;
        auto values = ReadIniFile(file);
        printers.push_back({.name = values["name"],
                            .product = values["product"],
                            .port = values["port"],
                            .monitor = values["monitor"],
                            .address = values["address"],
                            .separator = values["separator"]});
    }
    return printers;
}

PrinterHandle OpenPrinter(std::string_view name) {
    for (auto& printer : ListPrinters()) {
        if (printer.name != name) continue;
        auto opened = std::make_unique<InstalledPrinter>(std::move(printer));
        PrinterHandle const handle = opened.get();
        std::lock_guard const hold(Opened().mutex);
        Opened().byHandle.emplace(handle, std::move(opened));
        return handle;
    }
    return nullptr;
}

void ClosePrinter(PrinterHandle handle) {
    std::lock_guard const hold(Opened().mutex);
    Opened().byHandle.erase(handle);
}

std::optional<InstalledPrinter> GetPrinter(PrinterHandle handle) {
    std::lock_guard const hold(Opened().mutex);
    auto const found = Opened().byHandle.find(handle);
    if (found == Opened().byHandle.end()) return {};
    return *found->second;
}

}  // namespace platform
}  // namespace drv
