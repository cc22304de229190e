#include "communications/commdll/ipaddress.h"

#include <algorithm>
#include <bit>
#include <map>
#include <set>

#include "base/background.h"
#include "base/criticalresource.h"
#include "base/number.h"
#include "communications/commdll/http/url.h"
#include "platform/clock.h"

namespace drv {

namespace {

using platform::SocketAddress;

using Addresses = std::vector<SocketAddress>;  // of one host, the best first
using Answer = std::shared_future<Addresses>;

// An empty answer when the stop event is set first, or when no name server answers. Where the first of them
// is dead, the next is asked after five seconds.
template <class T>
T WaitFor(std::shared_future<T> const& answer, platform::Event const* stop) {
    constexpr std::chrono::milliseconds kPause{10}, kLongestWait{5500};
    auto const end = std::chrono::steady_clock::now() + kLongestWait;
    while (answer.wait_for(kPause) != std::future_status::ready)
        if ((stop && stop->IsSet()) || std::chrono::steady_clock::now() > end) return {};
    return answer.get();
}

Addresses Resolve(CKString const& name, IP_VERSION version) {
    return platform::ResolveHost(name.ToUtf8(),
                                 version == IP_VERSION_4 ? platform::kIPv4 : platform::kAnyFamily);
}

Answer LookUp(CKString const& name, IP_VERSION version) {
    return InBackground([name, version] { return Resolve(name, version); });
}

// The names that this process has looked up. All who ask for a name share one look-up, and what it has found
// is kept; one that has failed is started again for the next who asks. Another device may get an address, and
// answer there: so each name is renewed while it is asked for, but once a minute.
class NameCache {
public:
    static NameCache& Get() {
        static auto* const cache = new NameCache;  // never destroyed: serves late statics too
        return *cache;
    }

    Answer Ask(CKString const& name, IP_VERSION version, bool anew = false) {
        OwnedCriticalResource const owned(lock_);
        auto& answer = names_[name];
        bool const hasFailed = IsReady(answer) && answer.get().empty();
        if (anew || !answer.valid() || hasFailed) {
            answer = LookUp(name, version);
            lookedUpAt_[name] = platform::Now();
        } else if (platform::Now() - lookedUpAt_[name] >= std::chrono::minutes(1)) {
            Renew(name, version);
        }
        return answer;
    }

    Addresses Known(CKString const& name) {
        OwnedCriticalResource const owned(lock_);
        auto const found = names_.find(name);
        return found == names_.end() || !IsReady(found->second) ? Addresses() : found->second.get();
    }

    // Looks it up in the background. What is known holds until something else is found.
    void Renew(CKString const& name, IP_VERSION version) {
        OwnedCriticalResource const owned(lock_);
        auto const known = Known(name);
        if (known.empty() || !beingRenewed_.insert(name).second) return;
        lookedUpAt_[name] = platform::Now();
        InBackground([this, name, version, best = known.front()] {
            auto const addresses = Resolve(name, version);
            OwnedCriticalResource const own(lock_);
            beingRenewed_.erase(name);
            if (!addresses.empty()) Keep(name, addresses, best);
        });
    }

    // From now on this is the host's best address.
    void Prefer(CKString const& name, SocketAddress const& address) {
        OwnedCriticalResource const owned(lock_);
        auto const addresses = Known(name);
        if (addresses.size() > 1) Keep(name, addresses, address);
    }

private:
    static bool IsReady(Answer const& answer) {
        return answer.valid() && answer.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    }

    // Under the lock.
    void Keep(CKString const& name, Addresses addresses, SocketAddress const& best) {
        std::ranges::stable_partition(addresses, [&](auto const& one) { return one.IsSameHost(best); });
        std::promise<Addresses> known;
        known.set_value(std::move(addresses));
        names_[name] = known.get_future().share();
    }

    CriticalResource lock_{"IPAddressResource"};
    std::map<CKString, Answer> names_;
    std::map<CKString, platform::Time> lookedUpAt_;
    std::set<CKString> beingRenewed_;
};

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

std::optional<std::uint32_t> OctetFromText(CKString const& text) {
    auto const value = WholeNumberFromText(text);
    return value <= 255u ? value : std::nullopt;
}

}  // namespace

CIPAddress::CIPAddress(CKString const& given, bool ipv4Only, platform::Event const* stop)
    : text_(given.IsBlank() ? CKString(u"0") : given),
      version_(ipv4Only ? IP_VERSION_4 : SupportedVersion()) {
    if (text_ == u"0") text_ = version_ == IP_VERSION_6 ? u"::" : u"0.0.0.0";
    if (SetNumericAddress()) return;
    Addresses addresses;
    if (ipv4Only) {
        addresses = NameCache::Get().Known(text_);
        std::erase_if(addresses, [](auto const& address) { return address.family != platform::kIPv4; });
        if (addresses.empty()) addresses = WaitFor(LookUp(text_, version_), stop);
    } else {
        addresses = WaitFor(NameCache::Get().Ask(text_, version_), stop);
    }
    if (!addresses.empty()) TakeAddress(addresses.front());
}

std::vector<CIPAddress> CIPAddress::GetAll(CKString const& host, platform::Event const* stop) {
    CIPAddress const best(host, false, stop);
    if (!best.resolved_) return {};
    std::vector<CIPAddress> all;
    for (auto const& address : NameCache::Get().Known(host)) all.emplace_back().TakeAddress(address);
    if (all.empty()) all.push_back(best);  // it was no name
    return all;
}

void CIPAddress::Prefer(CKString const& host, SocketAddress const& address) {
    NameCache::Get().Prefer(host, address);
}

void CIPAddress::Renew(CKString const& host) { NameCache::Get().Renew(host, SupportedVersion()); }

void CIPAddress::Reset(CKString const& text) {
    text_ = text == u"0" ? CKString(u"0.0.0.0") : text;
    address_ = {};
    resolved_ = displayTextValid_ = false;
    if (version_ == IP_VERSION_UNKNOWN) version_ = SupportedVersion();
    if (SetNumericAddress()) return;
    constexpr bool kAnew = true;
    auto const addresses = NameCache::Get().Ask(text, version_, kAnew).get();
    if (!addresses.empty()) TakeAddress(addresses.front());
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

SocketAddress const* CIPAddress::GetSockAddr(platform::Event const* stop) {
    if (resolved_) return &address_;
    auto const addresses = WaitFor(LookUp(text_, version_), stop);
    if (addresses.empty()) return nullptr;
    TakeAddress(addresses.front());
    return &address_;
}

void CIPAddress::SetSockAddr(SocketAddress const* address, bool updateText) {
    // An IPv4 address may be one of the host's own, which ends here.
    SocketAddress const ipv4{
        .family = address->family, .networkPort = address->networkPort, .ipv4 = address->ipv4};
    address_ = address->family == platform::kIPv6 ? *address : ipv4;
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
    CKString const host = SplitUrl(*url).host;
    auto const address = platform::AddressFromText(host.ToUtf8());
    if (!address || address->family != platform::kIPv6) return false;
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

bool CIPAddress::ConvertIPAddressToDNS(CKString const& address, CKString& name, platform::Event const* stop) {
    if (address.IsBlank()) return false;
    CIPAddress const resolved(address, false, stop);
    if (!resolved.resolved_) return false;
    auto const lookUp = [address = resolved.address_] { return platform::HostName(address); };
    name = WaitFor(InBackground(lookUp), stop);
    return !name.IsBlank();
}

bool CIPAddress::ConvertDNSToIPAddress(CKString const& name, CKString& address) {
    if (name.IsBlank()) return false;
    CIPAddress const resolved(name, true);
    address = resolved.resolved_ ? resolved.text_ : CKString();
    return resolved.resolved_;
}

bool CIPAddress::CanPing() {
    int const socket = platform::OpenSocket(platform::kIPv4, platform::kDatagramSocket, platform::kIcmp);
    if (socket != platform::kNoSocket) platform::CloseSocket(socket);
    return socket != platform::kNoSocket;
}

bool CIPAddress::Ping(std::uint32_t timeoutMs, int attempts, CKString const& expectedReplier,
                      platform::Event const* stop) {
    auto const* target = GetSockAddr(stop);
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
    for (int attempt = 0; attempt < attempts && !answered && !(stop && stop->IsSet()); ++attempt) {
        SocketAddress replier;
        auto const result =
            platform::SendEcho(socket, *target, "Kelvo Driver Ping", std::chrono::milliseconds(timeoutMs),
                               replier, stop ? stop->GetDescriptor() : platform::kNoSocket);
        // Where this computer's rules forbid to ask, the device counts as there.
        answered = result == platform::EchoResult::kDenied ||
                   (result == platform::EchoResult::kReply && counts(replier));
    }
    platform::CloseSocket(socket);
    return answered;
}

}  // namespace drv
