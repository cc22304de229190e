// The address of a device: made from text that a person or a device gave, resolved once, used by every
// exchange of this library. An object belongs to one thread at a time; names that were resolved are kept
// for the whole process, and looked up again in the background.
//
// Looking a name up may take many seconds. A stop event ends the wait for it: then there is no address.
#pragma once

#include "base/ckstring.h"
#include "platform/network.h"
#include "platform/sync.h"

namespace drv {

enum IP_VERSION : std::int32_t { IP_VERSION_UNKNOWN = 0, IP_VERSION_4 = 1, IP_VERSION_6 = 2 };

class CIPAddress {
public:
    // What text an address is turned into.
    enum NameFlags { kNameIfKnown = 0, kNumericHost = 2, kNameRequired = 4 };

    CIPAddress() = default;
    // An empty text and "0" are any address of this computer.
    explicit CIPAddress(CKString const& text, bool ipv4Only = false, platform::Event const* stop = nullptr);

    // A name may stand for several addresses. All but these two take the best: the one that has answered, or
    // the system's first.
    static std::vector<CIPAddress> GetAll(CKString const& host, platform::Event const* stop = nullptr);
    static void Prefer(CKString const& host, platform::SocketAddress const& address);
    // Nobody answers there: the name may stand for another address by now. It is looked up in the background.
    static void Renew(CKString const& host);

    void Reset(CKString const& text);   // looks a name up again
    void Reset(std::uint32_t address);  // IPv4 in host byte order

    bool IsResolved() const { return resolved_; }
    // Null while the address can't be resolved; each call tries again.
    platform::SocketAddress const* GetSockAddr(platform::Event const* stop = nullptr);
    void SetSockAddr(platform::SocketAddress const* address, bool updateText);

    // Of the given address, or of the object's own when it is null. The first text made of the own one is
    // kept and answers all later calls, whatever they ask for.
    CKString GetAddrStr(platform::SocketAddress const* address, int flags);
    static CKString ConvertSockaddrToStr(platform::SocketAddress const* address, int flags);
    static void ConvertToV4MappedAddressIfNeeded(platform::SocketAddress* address);

    bool IsV4Mapped() const { return address_.IsV4Mapped(); }
    void SetPortW(std::uint16_t port);
    std::uint16_t GetPort() const;
    IP_VERSION GetIPVer() const { return version_; }
    int GetAddresFamily() const { return version_ == IP_VERSION_6 ? platform::kIPv6 : platform::kIPv4; }
    int GetSizeOfSockAddr() const { return version_ == IP_VERSION_6 ? 28 : 16; }

    // The IPv4 address in network byte order, also of a mapped one; 0 when there is none.
    static std::uint32_t GetLong(CKString const& text);
    std::uint32_t GetLong() const { return address_.EmbeddedIPv4().value_or(0); }

    static CKString GetSingleIPv4HostInterface();  // of the first adapter; empty without one
    // For IPv4 four numbers are asked for; for other versions whatever can be resolved is good.
    static bool ValidateIPFormat(CKString const& text, IP_VERSION version, bool allowZeroLastOctet);
    static bool WrapIPv6URLIfNeeded(CKString* url);  // http://fe80::1%4/x becomes http://[fe80::1%254]/x

    // Where to send what all devices of the network shall hear; empty when address and mask don't fit.
    static CKString CreateBroadcastOrMulticast(CKString const& address, CKString const& mask);
    // First and last host of an IPv4 network, in network byte order.
    static bool GetBroadcastSweepRange(CKString const& address, CKString const& mask, std::uint32_t& first,
                                       std::uint32_t& last);

    static bool ConvertIPAddressToDNS(CKString const& address, CKString& name,
                                      platform::Event const* stop = nullptr);
    static bool ConvertDNSToIPAddress(CKString const& name, CKString& address);  // IPv4 only

    static bool CanPing();  // false where the system lets no program do it
    // True as soon as the device has answered. With an expectedReplier only its answer counts (IPv4).
    bool Ping(std::uint32_t timeoutMs, int attempts, CKString const& expectedReplier,
              platform::Event const* stop = nullptr);

private:
    bool SetNumericAddress();
    void TakeAddress(platform::SocketAddress const& address);

    CKString text_;  // as given; the numeric text once resolved
    platform::SocketAddress address_;
    bool resolved_ = false;
    CKString displayText_;
    bool displayTextValid_ = false;
    IP_VERSION version_ = IP_VERSION_UNKNOWN;
};

}  // namespace drv
