/*
 * Checks CIPAddress from parsing text to resolving names and pinging. The first tests work on
 * literal addresses, mostly as tables of cases run in a loop. The later ones run in the
 * PrivateNetwork fixture and rewrite its host entries or silence its name server before they look
 * names up. The order of steps matters there, because resolved names are cached across CIPAddress
 * objects.
 */
#include <gtest/gtest.h>
#include <netinet/in.h>

#include <thread>

#include "communications/commdll/ipaddress.h"
#include "drvlink/support/network.h"
#include "drvlink/support/stopwatch.h"
#include "platform/clock.h"

namespace drv {

namespace {
// Asks for digits, so that a comparison does not depend on whether a name is found for the
// address.
CKString Numeric(CIPAddress address) { return address.GetAddrStr(nullptr, CIPAddress::kNumericHost); }
std::string Dotted(std::uint32_t networkOrder) {
    return platform::AddressText({.family = platform::kIPv4, .ipv4 = networkOrder});
}
}  // namespace

TEST(IPAddress, TakesNumericText) {
    struct Case {
        char const *text, *numeric;
        IP_VERSION version;
    };
    // Text comes back in canonical form: FE80::0:1%2 turns into lower case with its zeros
    // compressed, but keeps its zone. An IPv4-mapped address stays IPv6.
    for (auto const& c :
         {Case{"10.1.2.3", "10.1.2.3", IP_VERSION_4}, Case{"FE80::0:1%2", "fe80::1%2", IP_VERSION_6},
          Case{"::ffff:10.1.2.3", "::ffff:10.1.2.3", IP_VERSION_6}}) {
        CIPAddress const address(c.text);
        EXPECT_EQ(Numeric(address), c.numeric);
        EXPECT_EQ(address.GetIPVer(), c.version) << c.text;
    }
    EXPECT_EQ(Numeric(CIPAddress("0", true)), "0.0.0.0");
    CIPAddress any("");
    // Either family is accepted for empty text, as long as the digits fit the version reported.
    EXPECT_EQ(Numeric(any), any.GetIPVer() == IP_VERSION_6 ? "::" : "0.0.0.0");
    // With true as second argument "0" gave an IPv4 address above, while an IPv6 literal yields no
    // socket address at all.
    EXPECT_EQ(CIPAddress("fe80::1", true).GetSockAddr(), nullptr);
    // Reset takes the number in host order, 0x0A being the first octet, whereas GetLong returns
    // network order.
    any.Reset(0x0A010203u);
    EXPECT_EQ(Numeric(any), "10.1.2.3");
}

TEST(IPAddress, ChecksTheFormat) {
    struct Case {
        char const* text;
        bool valid, validWithZero;
    };
    // A last octet of 0 passes only if the third argument allows it, a first octet of 0 in neither
    // case. 99999999999 does not fit into 32 bits, so it must not wrap round into a valid octet.
    for (auto const& c :
         {Case{"10.1.2.3", true, true}, Case{"10.1.2.0", false, true}, Case{"0.1.2.3", false, false},
          Case{"1.2.3", false, false}, Case{"1.2.3.4.5", false, false}, Case{"1..3.4", false, false},
          Case{"1.2.3.4x", false, false}, Case{"1.2.3.256", false, false},
          Case{"1.2.3.99999999999", false, false}, Case{" ", false, false}}) {
        EXPECT_EQ(CIPAddress::ValidateIPFormat(c.text, IP_VERSION_4, false), c.valid) << c.text;
        EXPECT_EQ(CIPAddress::ValidateIPFormat(c.text, IP_VERSION_4, true), c.validWithZero) << c.text;
    }
    EXPECT_TRUE(CIPAddress::ValidateIPFormat("fe80::1", IP_VERSION_6, false));
}

TEST(IPAddress, PutsIPv6HostsOfUrlsInBrackets) {
    struct Case {
        char const *url, *wrapped;
    };
    // The % before a zone is itself escaped as %25, so %4 becomes %254. Letter case and
    // uncompressed zeros stay as written. A null in wrapped stands for a false result and an
    // untouched URL.
    for (auto const& c :
         {Case{"http://fe80::1%4/x", "http://[fe80::1%254]/x"}, Case{"HTTPS://FE80::A", "HTTPS://[FE80::A]"},
          Case{"fe80::1", "[fe80::1]"}, Case{"http://2001:DB8:0:0::1/", "http://[2001:DB8:0:0::1]/"},
          Case{"http://192.168.0.5/x", nullptr}, Case{"http://printer.example/x", nullptr},
          Case{"[::1]", nullptr}, Case{"", nullptr}}) {
        CKString url = c.url;
        EXPECT_EQ(CIPAddress::WrapIPv6URLIfNeeded(&url), c.wrapped != nullptr) << c.url;
        EXPECT_EQ(url, c.wrapped ? c.wrapped : c.url);
    }
}

TEST(IPAddress, FindsWhereToReachTheWholeNetwork) {
    struct Case {
        char const *address, *mask, *target;
    };
    for (auto const& c :
         {Case{"192.168.1.20", "255.255.255.0", "192.168.1.255"}, Case{"fe80::1", "", "ff02::1"},
          Case{"::ffff:10.0.0.1", "::ffff:255.255.252.0", "10.0.3.255"}, Case{"10.0.0.1", "", ""},
          Case{"10.0.0.1", "ffff::", ""}, Case{"", "255.0.0.0", ""}})
        EXPECT_EQ(CIPAddress::CreateBroadcastOrMulticast(c.address, c.mask), c.target) << c.address;
}

TEST(IPAddress, GivesTheHostsOfANetwork) {
    struct Case {
        char const *address, *mask, *first, *last;
    };
    for (auto const& c : {Case{"192.168.1.20", "255.255.255.0", "192.168.1.1", "192.168.1.254"},
                          Case{"10.0.0.7", "255.255.255.252", "10.0.0.5", "10.0.0.6"},
                          Case{"10.0.2.7", "255.255.252.0", "10.0.0.1", "10.0.3.254"},
                          Case{"10.0.0.255", "255.255.255.255", "10.0.0.255", "10.0.0.254"}}) {
        std::uint32_t first = 0, last = 0;
        ASSERT_TRUE(CIPAddress::GetBroadcastSweepRange(c.address, c.mask, first, last));
        EXPECT_EQ(Dotted(first), c.first);
        EXPECT_EQ(Dotted(last), c.last);
    }
    std::uint32_t unused;
    EXPECT_FALSE(CIPAddress::GetBroadcastSweepRange("fe80::1", "255.0.0.0", unused, unused));
    EXPECT_FALSE(CIPAddress::GetBroadcastSweepRange("10.0.0.1", "", unused, unused));
}

TEST(IPAddress, MapsIPv4IntoIPv6) {
    CIPAddress address("10.1.2.3");
    address.SetPortW(161);
    // A copy, because the conversion works in place and the IPv4 original is compared with it
    // below.
    auto mapped = *address.GetSockAddr();
    CIPAddress::ConvertToV4MappedAddressIfNeeded(&mapped);
    CIPAddress sender("0");
    sender.SetSockAddr(&mapped, true);
    EXPECT_TRUE(sender.IsV4Mapped());
    EXPECT_EQ(sender.GetPort(), 161);
    EXPECT_EQ(sender.GetSizeOfSockAddr(), 28);
    EXPECT_EQ(sender.GetLong(), address.GetLong());
    EXPECT_TRUE(mapped.IsSameHost(*address.GetSockAddr()));
    EXPECT_EQ(CIPAddress::GetLong("fe80::1"), 0u);
}

TEST(IPAddress, TakesTheSocketAddressOfAHost) {
    // Only sizeof(sockaddr_in) bytes are allocated, so SetSockAddr has to go by the family and not
    // read a full-sized address.
    auto const own = std::make_unique<sockaddr_in>();  // shorter than those of this library
    own->sin_family = AF_INET;
    own->sin_addr.s_addr = htonl(0x0A010203);
    CIPAddress address;
    address.SetSockAddr(reinterpret_cast<platform::SocketAddress const*>(own.get()), false);
    EXPECT_EQ(address.GetLong(), own->sin_addr.s_addr);
    EXPECT_EQ(Numeric(address), "10.1.2.3");
}

using IPAddressNames = PrivateNetwork;

TEST_F(IPAddressNames, AreResolvedOnceAMinute) {
    SetHosts("fe80::7 printer\n10.0.0.7 printer\n10.0.0.8 other\n");
    CIPAddress const first("other");
    EXPECT_EQ(Numeric(first), "10.0.0.8");
    SetHosts("10.0.0.9 other\n10.0.0.7 printer\n");
    EXPECT_EQ(Numeric(CIPAddress("other")), "10.0.0.8") << "from the cache";
    CIPAddress again("other");
    // Resetting an object to the name it already has bypasses the cache and also renews the entry
    // for others.
    again.Reset("other");
    EXPECT_EQ(Numeric(CIPAddress("other")), "10.0.0.9") << "looked up again";
    SetHosts("10.0.0.8 other\n");
    // Moving the clock ages the entry without waiting. The stale address is still returned at once
    // while a new look-up runs, hence the polling below for up to 100 times 20 ms.
    platform::FixNow(platform::Now() + std::chrono::minutes(1));
    EXPECT_EQ(Numeric(CIPAddress("other")), "10.0.0.9") << "nobody waits for it";
    for (int tries = 0; tries < 100 && Numeric(CIPAddress("other")) != "10.0.0.8"; ++tries)
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    EXPECT_EQ(Numeric(CIPAddress("other")), "10.0.0.8");
}

TEST_F(IPAddressNames, GiveIPv4WhereOnlyThatIsWanted) {
    SetHosts("2001:db8::7 printer\n10.0.0.7 printer\n");
    // Gives this machine an IPv6 address of its own in the printer's network; nodad makes it
    // usable immediately, without duplicate address detection.
    Run("ip addr add 2001:db8::1/64 dev d0 nodad");
    // Puts the IPv6 address into the cache first, so that the conversion below has to look past
    // it.
    CIPAddress const cached("printer");
    CKString address;
    EXPECT_TRUE(CIPAddress::ConvertDNSToIPAddress("printer", address));
    EXPECT_EQ(address, "10.0.0.7");
    EXPECT_EQ(cached.GetIPVer(), IP_VERSION_6) << "else the case above shows nothing";
    EXPECT_FALSE(CIPAddress::ConvertDNSToIPAddress("nobody", address));
    CKString name;
    EXPECT_TRUE(CIPAddress::ConvertIPAddressToDNS("10.0.0.7", name));
    EXPECT_EQ(name, "printer");
    EXPECT_TRUE(CIPAddress::ConvertIPAddressToDNS("::ffff:10.0.0.7", name));
    EXPECT_FALSE(CIPAddress::ConvertIPAddressToDNS("10.0.0.3", name)) << "digits are no name";
}

TEST_F(IPAddressNames, AreGivenUpWhenToldWhileTheirServerIsSilent) {
    SilenceNameServer();
    SetHosts("10.0.0.8 known\n");
    CKString name;
    std::function<bool(platform::Event const*)> const lookUps[] = {
        [](auto stop) { return CIPAddress("unknown.example", false, stop).IsResolved(); },
        [](auto stop) { return CIPAddress("unknown.example", false, stop).IsResolved(); },
        [](auto stop) { return CIPAddress("unknown.example", true, stop).IsResolved(); },
        [](auto stop) { return CIPAddress("unknown.example", false, stop).Ping(500, 1, "", stop); },
        [&name](auto stop) { return CIPAddress::ConvertIPAddressToDNS("192.0.2.1", name, stop); }};
    platform::Event stop;
    // Set before the event and read after the look-ups return, so each measures from the moment it
    // was told to stop, not from its own start.
    Stopwatch::Clock::time_point told;
    std::vector<std::jthread> waiting;
    for (auto const& lookUp : lookUps)
        waiting.emplace_back([&] {
            Stopwatch const watch;
            EXPECT_FALSE(lookUp(&stop));
            EXPECT_LT(watch.ElapsedSince(told), kAtOnce);
        });
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    // A known name must resolve while five look-ups hang, so they may not hold a lock that others
    // need.
    EXPECT_TRUE(CIPAddress("known").IsResolved());
    told = Stopwatch::Clock::now();
    stop.Set();
}

TEST_F(IPAddressNames, KeepNobodyWaitingForLongWhoseServerIsDead) {
    SilenceNameServer();
    // The resolver alone would wait 30 seconds for its one attempt, so staying below 20 takes a
    // limit of CIPAddress itself.
    Run("echo 'nameserver 127.0.0.1\noptions timeout:30 attempts:1' > \"$DRV_ROOT/resolv.conf\"");
    Stopwatch const watch;
    EXPECT_FALSE(CIPAddress("unknown.example").IsResolved());
    EXPECT_LT(watch.Elapsed(), std::chrono::seconds(20));
}

using Ping = PrivateNetwork;

TEST_F(Ping, IsAnsweredByThoseWhoAreThere) {
    EXPECT_TRUE(CIPAddress("10.0.0.7").Ping(500, 1, ""));
    EXPECT_TRUE(CIPAddress("10.0.0.7").Ping(500, 1, "10.0.0.7"));
    EXPECT_FALSE(CIPAddress("10.0.0.7").Ping(500, 1, "10.0.0.8"));
    EXPECT_FALSE(CIPAddress("10.0.0.7").Ping(500, 0, ""));
    EXPECT_TRUE(CIPAddress("::1").Ping(500, 1, ""));
    EXPECT_FALSE(CIPAddress("10.9.9.9").Ping(20, 2, "")) << "no route";
    // Such a route makes the kernel refuse to send with a permission error, which Ping treats
    // differently from the missing route above.
    Run("ip route add prohibit 10.9.9.9");
    EXPECT_TRUE(CIPAddress("10.9.9.9").Ping(20, 1, "")) << "may not be asked: counts as there";
}

}  // namespace drv
