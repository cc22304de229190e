// Asks a printer for its state by its device data service, which answers with a document of settings.
#pragma once

#include "deviceinterface/devicestatus.h"

namespace drv {

class MicrosoftXmlParser;

class DeviceStatusKBDS final : public DeviceStatus {
public:
    explicit DeviceStatusKBDS(std::uint64_t queryMask) : DeviceStatus(queryMask) {}
    ~DeviceStatusKBDS() override { ShutDownThreads(); }

private:
    bool Update(PrinterStatus& status) override;
    bool AskForLDAPServer(LDAPServerInfo& server) override;

    // False when no document comes within that time.
    bool Ask(char const* attributes, std::uint32_t longestMs, ByteBuffer& reply,
             MicrosoftXmlParser& document);
};

}  // namespace drv
