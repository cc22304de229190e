// The printer models that a search is for. A value of its own in each search.
#pragma once

#include "communications/commdll/discovery/printingdevice.h"

namespace drv {

struct _ModelToDiscover {
    CKString modelName;
    CKString modelAttribute;  // handed on with each device of this model
    CKString usbVendorId;
    CKString usbProductId;
    CKString objectId;                      // the model's sysObjectID
    std::uint32_t componentsToCompare = 0;  // how many numbers of the objectId count; 0 for all
};

class ModelsToDiscover {
public:
    void AddModelIfUnique(_ModelToDiscover model);  // its objectId is cut to the numbers that count
    // Whether the device is of one of these models, of which it then gets the attribute. An empty list is for
    // all.
    bool IsWanted(PrintingDevice& device) const;
    // Removes the devices of other models. Those that haven't told their model yet stay as long as they may
    // be wanted by name.
    void ValidateDiscoveredPrintingDevices(std::vector<PrintingDevice>& devices) const;

private:
    std::vector<_ModelToDiscover> models_;
};

}  // namespace drv
