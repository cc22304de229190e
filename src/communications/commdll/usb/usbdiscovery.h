// Lists the printers attached by USB.
#pragma once

#include "communications/commdll/discovery/printingdevice.h"

namespace drv {

class USBDiscovery {
public:
    void DiscoverDevices(std::vector<PrintingDevice>& devices);  // adds those found
};

}  // namespace drv
