// Lists the printers attached by USB.
#pragma once

#include "communications/commdll/discovery/printingdevice.h"

inline namespace drv {

class USBDiscovery {
public:
    void DiscoverDevices(std::vector<PrintingDevice>& devices);  // adds those found
};

}  // namespace drv
