// Asks devices in SNMP version 3, authenticated and encrypted, through the net-snmp library. Whoever calls an
// object holds a Version3Lock meanwhile.
#pragma once

#include <memory>

#include "base/ckstring.h"
#include "communications/commdll/snmp/simpleoid.h"
#include "platform/sync.h"

struct snmp_session;

namespace drv {

enum netSnmpResult : std::int32_t {
    NETSNMP_SUCCESS = 0,
    NETSNMP_TIMEOUT = 1,
    NETSNMP_ERROR = 2,  // any other failure, and a reply that reports an error
};

class CKlvSNMPV3 {
public:
    // stopEvent: ends the request at work. May be null.
    explicit CKlvSNMPV3(platform::Event const* stopEvent = nullptr);
    ~CKlvSNMPV3();

    // False without net-snmp on this computer, and without a user in the settings.
    bool initialize(SNMP_VERSION_SUPPORTED version);

    // True when the device has answered. The items then hold what it said.
    bool getOneOID(CKString const& address, SimpleOID* oid);
    bool getNextOID(CKString const& address, SimpleOID* oid);
    bool getMultipleOIDs(CKString const& address, CSimpleOIDList* list);
    bool getMultipleOIDs(CKString const& address, MultiSimpleObject* objects);
    bool getMultipleOIDs(CKString const& address, OIDMultiValuePair* pairs);  // numbers only
    bool getNextMultipleOIDs(CKString const& address, CSimpleOIDList* list);
    bool setOneOID(CKString const& address, SimpleOID* oid);
    bool setMultipleOIDs(CKString const& address, CSimpleOIDList* list);

    netSnmpResult getLastStatus() const noexcept { return status_; }

private:
    bool Execute(int command, CKString const& address, CSimpleOIDList const& list);

    platform::Event const* stopEvent_;
    std::string user_;
    std::unique_ptr<snmp_session> template_;  // what all sessions have in common; none before initialize
    netSnmpResult status_ = NETSNMP_SUCCESS;
};

}  // namespace drv
