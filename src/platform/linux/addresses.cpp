#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netdb.h>
#include <sys/socket.h>

#include <algorithm>
#include <charconv>
#include <cstring>

#include "platform/network.h"

namespace drv {
namespace platform {

namespace {

constexpr std::array<std::uint8_t, 12> kMappedPrefix{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xFF, 0xFF};

SocketAddress FromNative(sockaddr const* native) {
    SocketAddress address;
    std::memcpy(static_cast<void*>(&address), native,
                native->sa_family == AF_INET6 ? sizeof(sockaddr_in6) : sizeof(sockaddr_in));
    return address;
}

// The number or the name of an adapter; 0 when there is none.
std::uint32_t ZoneFromText(std::string const& text) {
    std::uint32_t zone = 0;
    auto const end = text.data() + text.size();
    if (auto const read = std::from_chars(text.data(), end, zone); read.ec == std::errc() && read.ptr == end)
        return zone;
    return if_nametoindex(text.c_str());
}

}  // namespace

std::uint32_t SwapByteOrder(std::uint32_t number) noexcept { return htonl(number); }

std::uint16_t SocketAddress::Port() const noexcept { return ntohs(networkPort); }
void SocketAddress::SetPort(std::uint16_t port) noexcept { networkPort = htons(port); }

bool SocketAddress::IsV4Mapped() const noexcept {
    return family == kIPv6 && std::equal(kMappedPrefix.begin(), kMappedPrefix.end(), ipv6.begin());
}

std::optional<std::uint32_t> SocketAddress::EmbeddedIPv4() const noexcept {
    if (family == kIPv4) return ipv4;
    if (!IsV4Mapped()) return std::nullopt;
    std::uint32_t embedded;
    std::memcpy(&embedded, ipv6.data() + kMappedPrefix.size(), sizeof embedded);
    return embedded;
}

bool SocketAddress::IsSameHost(SocketAddress const& other) const noexcept {
    if (auto const own = EmbeddedIPv4()) return own == other.EmbeddedIPv4();
    return family == other.family && ipv6 == other.ipv6 && (!zone || !other.zone || zone == other.zone);
}

std::optional<SocketAddress> AddressFromText(std::string const& text) {
    SocketAddress address;
    if (inet_pton(AF_INET, text.c_str(), &address.ipv4) == 1) {
        address.family = kIPv4;
        return address;
    }
    auto const percent = text.find('%');
    if (inet_pton(AF_INET6, text.substr(0, percent).c_str(), address.ipv6.data()) != 1) return std::nullopt;
    address.family = kIPv6;
    if (percent != text.npos) {
        address.zone = ZoneFromText(text.substr(percent + 1));
        if (address.zone == 0) return std::nullopt;
    }
    return address;
}

std::string AddressText(SocketAddress const& address) {
    char text[INET6_ADDRSTRLEN];
    if (address.family == kIPv4) return inet_ntop(AF_INET, &address.ipv4, text, sizeof text);
    if (address.family != kIPv6) return {};
    std::string const host = inet_ntop(AF_INET6, address.ipv6.data(), text, sizeof text);
    return address.zone ? host + '%' + std::to_string(address.zone) : host;
}

std::vector<SocketAddress> ResolveHost(std::string const& name, int family) {
    addrinfo hints{};
    hints.ai_family = family;
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* results = nullptr;
    if (getaddrinfo(name.c_str(), nullptr, &hints, &results) != 0) return {};
    std::vector<SocketAddress> addresses;
    for (auto const* result = results; result; result = result->ai_next)
        addresses.push_back(FromNative(result->ai_addr));
    freeaddrinfo(results);
    return addresses;
}

std::string HostName(SocketAddress const& given) {
    // A mapped address has the name of its IPv4 address.
    auto const ipv4 = given.EmbeddedIPv4();
    SocketAddress const address = ipv4 ? SocketAddress{.family = kIPv4, .ipv4 = *ipv4} : given;
    char name[NI_MAXHOST];
    int const failed =
        getnameinfo(reinterpret_cast<sockaddr const*>(&address), static_cast<socklen_t>(address.Size()), name,
                    sizeof name, nullptr, 0, NI_NAMEREQD);
    return failed ? std::string() : name;
}

std::vector<Adapter> ListAdapters() {
    ifaddrs* list = nullptr;
    if (getifaddrs(&list) != 0) return {};
    std::vector<Adapter> adapters;
    std::vector<std::string> seen;
    for (auto const* entry = list; entry; entry = entry->ifa_next) {
        bool const usable = (entry->ifa_flags & IFF_RUNNING) && !(entry->ifa_flags & IFF_LOOPBACK);
        if (!usable || !entry->ifa_addr || entry->ifa_addr->sa_family != AF_INET || !entry->ifa_netmask)
            continue;
        // A further address of an adapter may carry a label: "eth0:1".
        std::string name = entry->ifa_name;
        name.resize(std::min(name.size(), name.find(':')));
        if (std::find(seen.begin(), seen.end(), name) != seen.end()) continue;
        seen.push_back(name);
        adapters.push_back(
            {AddressText(FromNative(entry->ifa_addr)), AddressText(FromNative(entry->ifa_netmask))});
    }
    freeifaddrs(list);
    return adapters;
}

}  // namespace platform
}  // namespace drv
