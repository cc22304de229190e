// Sockets, host names, network adapters and ping. Every function may be called from any thread.
// One that fails answers -1, and LastSystemError() of platform/errors.h says why.
#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace drv {
namespace platform {

// The system's own numbers, so that a host can hand in what its socket headers name.
inline constexpr int kAnyFamily = 0, kIPv4 = 2, kIPv6 = 10;
inline constexpr int kStreamSocket = 1, kDatagramSocket = 2;
inline constexpr int kIcmp = 1, kTcp = 6, kUdp = 17, kIcmpV6 = 58;
inline constexpr int kSocketLevel = 1, kAllowBroadcast = 6;
inline constexpr int kBytesWaiting = 0x541B, kNonBlocking = 0x5421;  // commands of ControlSocket

inline constexpr int kNoSocket = -1;
inline constexpr std::chrono::milliseconds kForever{-1};

// Laid out as the system's socket address of either family: a host can cast one into the other.
struct SocketAddress {
    std::uint16_t family = kAnyFamily;
    std::uint16_t networkPort = 0;        // in network byte order
    std::uint32_t ipv4 = 0;               // the same; the flow information of an IPv6 address
    std::array<std::uint8_t, 16> ipv6{};  // zero in an IPv4 address
    std::uint32_t zone = 0;               // number of the adapter that a link-local IPv6 address is on

    int Size() const noexcept { return family == kIPv6 ? 28 : 16; }
    std::uint16_t Port() const noexcept;
    void SetPort(std::uint16_t port) noexcept;

    bool IsV4Mapped() const noexcept;                            // ::ffff:a.b.c.d
    std::optional<std::uint32_t> EmbeddedIPv4() const noexcept;  // also of a mapped address
    bool IsSameHost(SocketAddress const& other) const noexcept;  // a.b.c.d is also ::ffff:a.b.c.d
};
static_assert(sizeof(SocketAddress) == 28);

std::uint32_t SwapByteOrder(std::uint32_t number) noexcept;  // between this computer's and the network's

// Addresses and names as UTF-8 text.
std::optional<SocketAddress> AddressFromText(std::string const& text);  // of a numeric address only
std::string AddressText(SocketAddress const& address);                  // "fe80::1%2": the zone is a number
// All addresses of the host, the best first. May take many seconds.
std::vector<SocketAddress> ResolveHost(std::string const& name, int family);
std::string HostName(SocketAddress const& address);  // by reverse look-up; empty when there is none

// The first IPv4 address of each adapter that is connected, in the system's order, without the loopback.
struct Adapter {
    std::string address;
    std::string mask;
};
std::vector<Adapter> ListAdapters();

int OpenSocket(int family, int type, int protocol);  // kNoSocket when it fails
void CloseSocket(int socket);
int BindSocket(int socket, SocketAddress const& address);
int ConnectSocket(int socket, SocketAddress const& address);  // one that doesn't block only begins
bool IsConnected(int socket);                                 // once it is ready for writing
int ListenOnSocket(int socket, int backlog);
int SetSocketOption(int socket, int level, int option, void const* value, int length);
int ControlSocket(int socket, int command, std::uint32_t& argument);
// The number of bytes sent or received. Sending to a peer that is gone fails; it raises no signal.
int Send(int socket, std::span<char const> data);
int SendTo(int socket, std::span<char const> data, int flags, SocketAddress const& to);
int Receive(int socket, std::span<char> buffer);  // 0 when the peer has closed the connection
int ReceiveFrom(int socket, std::span<char> buffer, SocketAddress& from);  // fails when it doesn't fit

struct SocketWait {
    int socket;               // or an event's descriptor; kNoSocket is never ready
    bool forWriting = false;  // else for reading
    bool ready = false;       // set by the wait, also when the socket has failed
};
// The number of sockets that are ready; 0 after the time-out.
int WaitForSockets(std::span<SocketWait> sockets, std::chrono::milliseconds timeout);

// One ping on a datagram socket of protocol kIcmp or kIcmpV6. Many systems let no program open one.
// stop: the descriptor of an event that ends the wait for the reply.
enum class EchoResult { kNoReply, kReply, kDenied };  // denied: a rule of this computer forbids sending
EchoResult SendEcho(int socket, SocketAddress const& target, std::string_view data,
                    std::chrono::milliseconds timeout, SocketAddress& replier, int stop = kNoSocket);

}  // namespace platform
}  // namespace drv
