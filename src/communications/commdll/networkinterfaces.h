// The IPv4 networks that this computer is on. Any thread may ask; the list is kept until a search for
// printers begins.
#pragma once

#include "base/ckstring.h"

namespace drv {

struct _NetworkAttributes {
    CKString address;
    CKString mask;
    CKString reserved1 = {}, reserved2 = {};  // empty
};

class NetworkInterfaces {
public:
    virtual ~NetworkInterfaces() = default;

    static std::vector<_NetworkAttributes> GetInterfaces();
    static std::vector<_NetworkAttributes> Refresh();  // reads the list anew
    static std::vector<CKString> GetLocations();       // a name for each network: "domain_10.0.0.0"
    static bool CanUserAccessInternet();               // when the maker's web site has an address
};

}  // namespace drv
