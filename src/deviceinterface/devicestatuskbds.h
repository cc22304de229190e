// Asks a printer for its state by its device data service, which answers with a document of settings.
#pragma once

#include "deviceinterface/devicestatus.h"

namespace drv {

class DeviceStatusKBDS final : public DeviceStatus {
public:
    explicit DeviceStatusKBDS(std::uint64_t queryMask) : DeviceStatus(queryMask) {}
    ~DeviceStatusKBDS() override { ShutDownThreads(); }

private:
    bool Update(PrinterStatus& status) override;
    bool AskForLDAPServer(LDAPServerInfo& server) override;
};

}  // namespace drv
