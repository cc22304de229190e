// Asks a printer for its state by SNMP: the standard tables of printers, and objects of the maker's own.
// Which of them a printer has, tells its controller family.
#pragma once

#include "deviceinterface/devicestatus.h"

namespace drv {

class DeviceStatusSNMP : public DeviceStatus {
public:
    // sysObjectId: of the printer, empty when it hasn't been detected. An empty community stands for the
    // usual one.
    DeviceStatusSNMP(CKString sysObjectId, CKString readCommunity, std::uint64_t queryMask);
    ~DeviceStatusSNMP() override { ShutDownThreads(); }

protected:
    bool Update(PrinterStatus& status) override;

private:
    CKString const sysObjectId_;
    CKString const readCommunity_;
};

}  // namespace drv
