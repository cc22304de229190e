// Carries SNMP version 1 requests to devices and their replies back. One thread uses an object at a time.
#pragma once

#include <array>
#include <memory>

#include "communications/commdll/snmp/requests.h"
#include "communications/commdll/socket.h"

namespace drv {

class CSNMPMediator {
public:
    static constexpr std::uint16_t kPort = 161;  // of devices
    static constexpr std::chrono::seconds kReplyTime{2};

    // stopEvent: ends the wait for a reply. May be null.
    explicit CSNMPMediator(platform::Event const* stopEvent = nullptr) : stopEvent_(stopEvent) {}

    // localAddress: where replies arrive; it also says whether devices are reached by IPv4 or IPv6.
    // port: of the devices. Below 0 on failure.
    std::int32_t Initialize(CKString const& localAddress, std::int32_t port);
    std::int32_t InitializeFor(CIPAddress const& device);  // and for others with an address of its kind

    // Sends the request and stores the reply: above 0 when the device has answered it, 0 when there was no
    // answer, or nothing to send, and -1 on failure. The thread's last error says more.
    std::int32_t Execute(CKString const& address, CUtilBase* request);
    // The two halves of Execute. SendRequest answers the bytes sent. After a GetResponse without an answer
    // another one may follow.
    std::int32_t SendRequest(CKString const& address, CUtilBase* request);
    std::int32_t GetResponse(CUtilBase* request, std::chrono::milliseconds time = kReplyTime);
    // The request sent last goes out once more, as datagrams get lost, and to all addresses of the host. The
    // first answer counts.
    void SendAgain(CKString const& address);

    CKSocket& GetSocket() noexcept { return socket_; }  // for whoever expects replies of many devices
    int GetFamily() const noexcept { return family_; }

private:
    char const* Message() const { return reinterpret_cast<char const*>(buffer_->data()); }
    void AddDevice(CIPAddress device);
    std::int32_t ClearSocket();
    bool IsAnswer(RecvFromInfo& datagram) const;

    using Buffer = std::array<std::uint8_t, 1734>;

    platform::Event const* stopEvent_;
    std::unique_ptr<Buffer> buffer_;  // of the request sent last; there is none before Initialize
    std::int32_t length_ = 0;         // that it has there
    std::int32_t port_ = kPort;
    CKSocket socket_;
    bool mayHoldOthers_ = false;  // datagrams that are no answer to the next request
    int family_ = platform::kAnyFamily;
    std::vector<platform::SocketAddress> devices_;  // that may answer the request sent last
    CKString host_;                                 // whose addresses they are, when there are several
    std::optional<std::int32_t> requestId_;
};

}  // namespace drv
