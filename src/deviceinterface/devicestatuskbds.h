// Asks a printer for its state by its device data service, which answers with a document of settings, and by
// SNMP while the service is ill.
#pragma once

#include "deviceinterface/devicestatussnmp.h"

namespace drv {

class DeviceStatusKBDS final : public DeviceStatusSNMP {
public:
    using DeviceStatusSNMP::DeviceStatusSNMP;
    ~DeviceStatusKBDS() override { ShutDownThreads(); }

private:
    bool Update(PrinterStatus& status) override;
    bool AskService(PrinterStatus& status) const;
    bool AskForLDAPServer(LDAPServerInfo& server) override;

    std::optional<bool> isServiceIll_;  // none before it has been asked
};

}  // namespace drv
