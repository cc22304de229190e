// Two ways to find devices whose addresses nobody knows: ask all at once, or one after the other. Both ask by
// SNMP for the object identifier that names a device's model. A set stop event ends them at once; it must
// outlive them.
#pragma once

#include <set>

#include "communications/commdll/discovery/printingdevice.h"
#include "communications/commdll/networkinterfaces.h"
#include "communications/commdll/socket.h"

namespace drv {

class NetworkBroadcast {
public:
    NetworkBroadcast(_NetworkAttributes const& network, CKString const& community,
                     platform::Event const& stop);

    std::vector<PrintingDevice> Ask();  // those that haven't answered before

private:
    CKString mask_, target_;
    std::string community_;
    platform::Event const& stop_;
    std::set<CKString> senders_;
};

class NetworkSweep {
public:
    NetworkSweep(_NetworkAttributes const& network, CKString const& community, platform::Event const& stop);

    // Asks the next addresses, 128 at most, and fills in the devices that have answered. False when none was
    // left.
    bool AskNextBatch(std::vector<PrintingDevice>& answered);

private:
    void SendRequests(CKSocket& socket);
    void CollectReplies(CKSocket& socket, std::vector<PrintingDevice>& answered);

    CKString mask_;
    std::string community_;
    platform::Event const& stop_;
    std::uint32_t next_ = 1, last_ = 0;  // addresses in host byte order
    std::set<std::int32_t> open_;        // requests without a reply; a request's id is the address asked
};

}  // namespace drv
