#include <errno.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <memory_resource>

#include "platform/network.h"

namespace drv {
namespace platform {

static_assert(kIPv4 == AF_INET && kIPv6 == AF_INET6 && kAnyFamily == AF_UNSPEC);
static_assert(kStreamSocket == SOCK_STREAM && kDatagramSocket == SOCK_DGRAM);
static_assert(kIcmp == IPPROTO_ICMP && kTcp == IPPROTO_TCP && kUdp == IPPROTO_UDP);
static_assert(kIcmpV6 == IPPROTO_ICMPV6);
static_assert(kSocketLevel == SOL_SOCKET && kAllowBroadcast == SO_BROADCAST);
static_assert(kBytesWaiting == FIONREAD && kNonBlocking == FIONBIO);
static_assert(offsetof(SocketAddress, ipv4) == offsetof(sockaddr_in, sin_addr));
static_assert(offsetof(SocketAddress, ipv6) == offsetof(sockaddr_in6, sin6_addr));
static_assert(offsetof(SocketAddress, zone) == offsetof(sockaddr_in6, sin6_scope_id));

namespace {

sockaddr const* Native(SocketAddress const& address) { return reinterpret_cast<sockaddr const*>(&address); }

// Repeats a call that a signal of the host has interrupted.
template <class Call>
int Uninterrupted(Call call) {
    for (;;) {
        auto const result = call();
        if (result != -1 || errno != EINTR) return static_cast<int>(result);
    }
}

}  // namespace

int OpenSocket(int family, int type, int protocol) { return socket(family, type | SOCK_CLOEXEC, protocol); }

void CloseSocket(int socket) { close(socket); }

int BindSocket(int socket, SocketAddress const& address) {
    return bind(socket, Native(address), static_cast<socklen_t>(address.Size()));
}

int ConnectSocket(int socket, SocketAddress const& address) {
    int const result = connect(socket, Native(address), static_cast<socklen_t>(address.Size()));
    if (result == 0 || errno != EINTR) return result;
    // An interrupted connection goes on by itself; its outcome is the socket's error.
    SocketWait connected{.socket = socket, .forWriting = true};
    if (WaitForSockets({&connected, 1}, kForever) < 0) return -1;
    int error = 0;
    socklen_t length = sizeof error;
    if (getsockopt(socket, SOL_SOCKET, SO_ERROR, &error, &length) != 0) return -1;
    errno = error;
    return error ? -1 : 0;
}

bool IsConnected(int socket) {
    SocketAddress peer;
    socklen_t size = sizeof peer;
    return getpeername(socket, reinterpret_cast<sockaddr*>(&peer), &size) == 0;
}

int ListenOnSocket(int socket, int backlog) { return listen(socket, backlog); }

int SetSocketOption(int socket, int level, int option, void const* value, int length) {
    return setsockopt(socket, level, option, value, static_cast<socklen_t>(length));
}

int ControlSocket(int socket, int command, std::uint32_t& argument) {
    int value = static_cast<int>(argument);
    int const result = ioctl(socket, static_cast<unsigned long>(command), &value);
    argument = static_cast<std::uint32_t>(value);
    return result;
}

int Send(int socket, std::span<char const> data) {
    int const sent = Uninterrupted([&] { return send(socket, data.data(), data.size(), MSG_NOSIGNAL); });
    if (sent >= 0 || errno != EPIPE) return sent;
    // A socket that was never connected fails like one whose peer is gone. Only receiving tells them apart.
    char byte;
    if (recv(socket, &byte, 1, MSG_PEEK | MSG_DONTWAIT) >= 0 || errno != ENOTCONN) errno = EPIPE;
    return sent;
}

int SendTo(int socket, std::span<char const> data, int flags, SocketAddress const& to) {
    return Uninterrupted([&] {
        return sendto(socket, data.data(), data.size(), flags | MSG_NOSIGNAL, Native(to),
                      static_cast<socklen_t>(to.Size()));
    });
}

int Receive(int socket, std::span<char> buffer) {
    return Uninterrupted([&] { return recv(socket, buffer.data(), buffer.size(), 0); });
}

int ReceiveFrom(int socket, std::span<char> buffer, SocketAddress& from) {
    int const length = Uninterrupted([&] {
        from = {};
        socklen_t addressSize = sizeof from;
        return recvfrom(socket, buffer.data(), buffer.size(), MSG_TRUNC, reinterpret_cast<sockaddr*>(&from),
                        &addressSize);
    });
    if (length <= static_cast<int>(buffer.size())) return length;
    errno = EMSGSIZE;
    return -1;
}

int WaitForSockets(std::span<SocketWait> sockets, std::chrono::milliseconds timeout) {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds kLongest = std::chrono::hours(500);  // poll counts them in an int
    timeout = std::min(timeout, kLongest);
    std::array<pollfd, 16> few;  // need no memory: threads wait that must not fail
    std::pmr::monotonic_buffer_resource memory(few.data(), sizeof few);
    std::pmr::vector<pollfd> entries(&memory);
    entries.reserve(sockets.size());
    for (auto const& wait : sockets)
        entries.push_back({wait.socket, static_cast<short>(wait.forWriting ? POLLOUT : POLLIN), 0});
    auto const end = Clock::now() + timeout;
    int const ready = Uninterrupted([&] {
        auto left = timeout;
        if (timeout > left.zero())
            left = std::max(left.zero(), std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now()));
        return poll(entries.data(), entries.size(), static_cast<int>(left.count()));
    });
    for (std::size_t i = 0; i < sockets.size(); ++i) {
        sockets[i].ready = ready > 0 && entries[i].revents != 0;
        if (ready > 0 && (entries[i].revents & POLLNVAL)) {
            errno = ENOTSOCK;
            return -1;
        }
    }
    return ready;
}

}  // namespace platform
}  // namespace drv
