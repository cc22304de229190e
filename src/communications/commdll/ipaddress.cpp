#include "communications/commdll/ipaddress.h"

#include <bit>
#include <charconv>

#include "base/criticalresource.h"

inline namespace drv {

namespace {

using platform::SocketAddress;

// What a name was resolved to. A slow look-up holds up only those who ask for the same name.
struct CachedName {
    platform::Mutex lock;
    std::optional<CIPAddress> address;
};

struct NameCache {
    CriticalResource lock{"IPAddressResource"};
    std::map<CKString, CachedName> names;  // entries stay where they are and are never removed
};

CachedName& CachedNameFor(CKString const& text) {
    static NameCache cache;
    OwnedCriticalResource const owned(cache.lock);
    return cache.names[text];
}

IP_VERSION SupportedVersion() {
    static IP_VERSION const version = [] {
        int const socket = platform::OpenSocket(platform::kIPv6, platform::kStreamSocket, 0);
        if (socket == platform::kNoSocket) return IP_VERSION_4;
        platform::CloseSocket(socket);
        return IP_VERSION_6;
    }();
    return version;
}

// a.b.c.d of a number in network byte order.
CKString DottedText(std::uint32_t ipv4) {
    return CKString(platform::AddressText({.family = platform::kIPv4, .ipv4 = ipv4}));
}

std::optional<int> OctetFromText(CKString const& text) {
    if (!text.IsContainNumericCharsOnly()) return std::nullopt;
    auto const digits = text.ToUtf8();
    int value = 0;
    auto const read = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    if (read.ec != std::errc() || value > 255) return std::nullopt;
    return value;
}

}  // namespace

CIPAddress::CIPAddress(CKString const& given, bool ipv4Only)
    : text_(given.IsBlank() ? CKString(u"0") : given),
      version_(ipv4Only ? IP_VERSION_4 : SupportedVersion()) {
    if (text_ == u"0") text_ = version_ == IP_VERSION_6 ? u"::" : u"0.0.0.0";
    if (SetNumericAddress()) return;
    auto& cached = CachedNameFor(text_);
    std::lock_guard const hold(cached.lock);
    if (cached.address && (!ipv4Only || cached.address->GetIPVer() == IP_VERSION_4)) {
        *this = *cached.address;
    } else if (GetSockAddr() && !ipv4Only) {
        cached.address = *this;
    }
}

void CIPAddress::Reset(CKString const& text) {
    text_ = text == u"0" ? CKString(u"0.0.0.0") : text;
    address_ = {};
    resolved_ = displayTextValid_ = false;
    if (version_ == IP_VERSION_UNKNOWN) version_ = SupportedVersion();
    if (SetNumericAddress()) return;
    auto& cached = CachedNameFor(text);
    std::lock_guard const hold(cached.lock);
    cached.address.reset();
    if (GetSockAddr()) cached.address = *this;
}

void CIPAddress::Reset(std::uint32_t address) { Reset(DottedText(platform::SwapByteOrder(address))); }

bool CIPAddress::SetNumericAddress() {
    auto const address = platform::AddressFromText(text_.ToUtf8());
    if (!address || (version_ == IP_VERSION_4 && address->family != platform::kIPv4)) return false;
    TakeAddress(*address);
    return true;
}

void CIPAddress::TakeAddress(SocketAddress const& address) {
    SetSockAddr(&address, false);
    text_ = CKString(platform::AddressText(address));
}

SocketAddress const* CIPAddress::GetSockAddr() {
    if (resolved_) return &address_;
    int const family = version_ == IP_VERSION_4 ? platform::kIPv4 : platform::kAnyFamily;
    auto const address = platform::ResolveHost(text_.ToUtf8(), family);
    if (!address) return nullptr;
    TakeAddress(*address);
    return &address_;
}

void CIPAddress::SetSockAddr(SocketAddress const* address, bool updateText) {
    address_ = *address;
    resolved_ = true;
    displayTextValid_ = false;
    version_ = address->family == platform::kIPv6 ? IP_VERSION_6 : IP_VERSION_4;
    if (updateText) text_ = GetAddrStr(nullptr, kNumericHost);
}

CKString CIPAddress::GetAddrStr(SocketAddress const* address, int flags) {
    if (address) return ConvertSockaddrToStr(address, flags);
    if (!displayTextValid_ && GetSockAddr()) {
        displayText_ = ConvertSockaddrToStr(&address_, flags);
        displayTextValid_ = true;
    }
    return displayTextValid_ ? displayText_ : CKString();
}

CKString CIPAddress::ConvertSockaddrToStr(SocketAddress const* address, int flags) {
    std::string text;
    if (!(flags & kNumericHost)) text = platform::HostName(*address);
    if (text.empty() && !(flags & kNameRequired)) text = platform::AddressText(*address);
    return CKString(text);
}

void CIPAddress::ConvertToV4MappedAddressIfNeeded(SocketAddress* address) {
    if (address->family != platform::kIPv4) return;
    auto const [a, b, c, d] = std::bit_cast<std::array<std::uint8_t, 4>>(address->ipv4);
    *address = {.family = platform::kIPv6,
                .networkPort = address->networkPort,
                .ipv6 = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xFF, 0xFF, a, b, c, d}};
}

void CIPAddress::SetPortW(std::uint16_t port) {
    if (address_.family != platform::kAnyFamily) address_.SetPort(port);
}

std::uint16_t CIPAddress::GetPort() const { return address_.Port(); }

std::uint32_t CIPAddress::GetLong(CKString const& text) {
    if (text.IsBlank()) return 0;
    return CIPAddress(text).address_.EmbeddedIPv4().value_or(0);
}

CKString CIPAddress::GetSingleIPv4HostInterface() {
    auto const adapters = platform::ListAdapters();
    return adapters.empty() ? CKString() : CKString(adapters.front().address);
}

bool CIPAddress::ValidateIPFormat(CKString const& text, IP_VERSION version, bool allowZeroLastOctet) {
    if (text.IsBlank()) return false;
    if (version != IP_VERSION_4) return CIPAddress(text).resolved_;
    auto const parts = text.Tokenize(u'.');
    if (parts.size() != 4) return false;
    for (auto const& part : parts)
        if (!OctetFromText(part)) return false;
    return OctetFromText(parts[0]) != 0 && (allowZeroLastOctet || OctetFromText(parts[3]) != 0);
}

bool CIPAddress::WrapIPv6URLIfNeeded(CKString* url) {
    CKString lower = *url;
    lower.MakeLower();
    int const start = lower.StartsWith(u"http://") ? 7 : lower.StartsWith(u"https://") ? 8 : 0;
    int const slash = url->Find(u'/', start);
    CKString const host = slash == CKString::kNotFound ? url->Mid(start) : url->Mid(start, slash - start);
    // Only the numeric text of an address equals what it was made from: no name needs to be looked up.
    auto const address = platform::AddressFromText(host.ToUtf8());
    if (!address || address->family != platform::kIPv6) return false;
    if (host.CompareNoCase(CKString(platform::AddressText(*address))) != 0) return false;
    auto bracketed = KelvoUtilities::SafeFormatString(u"[%s]", host);
    bracketed.Replace(u"%", u"%25");
    url->Replace(host, bracketed);
    return true;
}

CKString CIPAddress::CreateBroadcastOrMulticast(CKString const& address, CKString const& mask) {
    if (address.IsBlank()) return {};
    SocketAddress const own = CIPAddress(address).address_;
    SocketAddress const open = mask.IsBlank() ? SocketAddress{} : CIPAddress(mask).address_;
    if (own.family == platform::kIPv6 && !(own.IsV4Mapped() && open.IsV4Mapped())) return u"ff02::1";
    if (own.family == platform::kAnyFamily || own.family != open.family) return {};
    return DottedText(*own.EmbeddedIPv4() | ~*open.EmbeddedIPv4());
}

bool CIPAddress::GetBroadcastSweepRange(CKString const& address, CKString const& mask, std::uint32_t& first,
                                        std::uint32_t& last) {
    if (address.IsBlank() || mask.IsBlank()) return false;
    SocketAddress const own = CIPAddress(address).address_;
    SocketAddress const open = CIPAddress(mask).address_;
    if (own.family != platform::kIPv4 || open.family != platform::kIPv4) return false;
    auto lowest = platform::SwapByteOrder(own.ipv4 & open.ipv4);
    auto highest = platform::SwapByteOrder(own.ipv4 | ~open.ipv4);
    // A network of one address has no others: the first is then above the last.
    if ((lowest & 0xFF) != 0xFF) ++lowest;
    if ((highest & 0xFF) != 0) --highest;
    first = platform::SwapByteOrder(lowest);
    last = platform::SwapByteOrder(highest);
    return true;
}

bool CIPAddress::ConvertIPAddressToDNS(CKString const& address, CKString& name) {
    if (address.IsBlank()) return false;
    CIPAddress resolved(address);
    if (!resolved.resolved_) return false;
    name = resolved.GetAddrStr(nullptr, kNameRequired);
    return !name.IsBlank();
}

bool CIPAddress::ConvertDNSToIPAddress(CKString const& name, CKString& address) {
    if (name.IsBlank()) return false;
    CIPAddress const resolved(name, true);
    if (!resolved.resolved_) return false;
    address = resolved.text_;
    return true;
}

bool CIPAddress::CanPing() {
    int const socket = platform::OpenSocket(platform::kIPv4, platform::kDatagramSocket, platform::kIcmp);
    if (socket != platform::kNoSocket) platform::CloseSocket(socket);
    return socket != platform::kNoSocket;
}

bool CIPAddress::Ping(std::uint32_t timeoutMs, int attempts, CKString const& expectedReplier) {
    auto const* target = GetSockAddr();
    if (!target) return false;
    bool const v6 = target->family == platform::kIPv6;
    int const socket = platform::OpenSocket(target->family, platform::kDatagramSocket,
                                            v6 ? platform::kIcmpV6 : platform::kIcmp);
    if (socket == platform::kNoSocket) return false;
    auto const counts = [&](SocketAddress const& replier) {
        if (v6) return true;
        return replier.IsSameHost(*target) &&
               (expectedReplier.IsBlank() || replier.IsSameHost(CIPAddress(expectedReplier).address_));
    };
    bool answered = false;
    for (int attempt = 0; attempt < attempts && !answered; ++attempt) {
        SocketAddress replier;
        auto const result = platform::SendEcho(socket, *target, "Kelvo Driver Ping",
                                               std::chrono::milliseconds(timeoutMs), replier);
        // Where this computer's rules forbid to ask, the device counts as there.
        answered = result == platform::EchoResult::kDenied ||
                   (result == platform::EchoResult::kReply && counts(replier));
    }
    platform::CloseSocket(socket);
    return answered;
}

}  // namespace drv
