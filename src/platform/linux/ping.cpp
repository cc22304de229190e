#include <errno.h>
#include <netinet/icmp6.h>
#include <netinet/in.h>
#include <netinet/ip_icmp.h>

#include "platform/network.h"

namespace drv {
namespace platform {

EchoResult SendEcho(int socket, SocketAddress const& target, std::string_view data,
                    std::chrono::milliseconds timeout, SocketAddress& replier, int stop) {
    bool const v6 = target.family == kIPv6;
    // The system fills in the identifier and the checksum, and hands back only replies to this socket.
    std::string packet(sizeof(icmphdr), '\0');
    packet[0] = static_cast<char>(v6 ? ICMP6_ECHO_REQUEST : ICMP_ECHO);
    packet += data;
    int const on = 1, hops = 255;
    SetSocketOption(socket, SOL_SOCKET, SO_BROADCAST, &on, sizeof on);  // else it counts as denied
    if (v6) SetSocketOption(socket, IPPROTO_IPV6, IPV6_UNICAST_HOPS, &hops, sizeof hops);
    if (SendTo(socket, packet, 0, target) < 0)
        return errno == EACCES || errno == EPERM ? EchoResult::kDenied : EchoResult::kNoReply;
    SocketWait waits[] = {{.socket = socket}, {.socket = stop}};
    if (WaitForSockets(waits, timeout) <= 0 || !waits[0].ready) return EchoResult::kNoReply;
    std::array<char, 512> buffer;
    return ReceiveFrom(socket, buffer, replier) < 0 ? EchoResult::kNoReply : EchoResult::kReply;
}

}  // namespace platform
}  // namespace drv
