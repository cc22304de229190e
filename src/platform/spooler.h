// The printers that are installed on this computer. Each is a file of the folder "printers" in the state
// folder, of any name that ends in .ini, with the lines
//   name = Office           what people and programs call it
//   product = VAQE          its description: the folder of this name in the folder "products"
//   port = IP_10.0.0.5      where its jobs go
//   monitor = TCPMON.DLL    what serves the port: this one for printers in the network
//   address = 10.0.0.5      of a printer in the network
//   separator = /x/page.ps  a page that comes before each job
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace drv {
namespace platform {

struct InstalledPrinter {
    std::string name;
    std::string product;
    std::string port;
    std::string monitor;
    std::string address;
    std::string separator;
};

std::vector<InstalledPrinter> ListPrinters();  // in the order of their files' names

// Stands for a printer in calls of the host until it is closed. Null when there is no printer of the name.
using PrinterHandle = void*;
PrinterHandle OpenPrinter(std::string_view name);
void ClosePrinter(PrinterHandle handle);
std::optional<InstalledPrinter> GetPrinter(PrinterHandle handle);  // nothing for any other pointer

}  // namespace platform
}  // namespace drv
