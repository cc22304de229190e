// Sends a file to a printer attached by USB. An object belongs to one thread at a time.
#pragma once

#include "base/ckstring.h"

namespace drv {

class USBPrint {
public:
    bool ConnectToPort(CKString const& productId);  // four hexadecimal digits; blank for any printer
    CKString GetInterfaceName() const { return interfaceName_; }  // empty without a connection
    std::uint32_t WriteFile(CKString const& path);                // the number of bytes written

private:
    CKString interfaceName_;  // the path that the printer is written to
};

}  // namespace drv
