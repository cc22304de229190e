/*
 * Drives CKSocket over loopback through datagrams, cancelled waits, refused input and a lost peer.
 * Each test opens its sockets with Initialize, which gives 1 on success and 0 on failure, whereas
 * Bind and Connect give 0 and -1. LastError is read straight after the call under test, because
 * the next call on a socket can replace the error.
 */
#include "communications/commdll/socket.h"

#include <gtest/gtest.h>

#include <thread>

#include "drvlink/support/network.h"
#include "platform/errors.h"

namespace drv {

namespace {

using platform::kDatagramSocket;
using platform::kIPv4;
using platform::kIPv6;
using platform::kStreamSocket;
using std::chrono::milliseconds;

std::uint32_t LastError() {
    SKError error;
    CErrorMap::GetInstance().GetErrorObj(error);
    return error.code;
}

// Returns a copy, because GetSockAddr points into a CIPAddress that is gone when the function
// returns.
platform::SocketAddress Loopback(std::uint16_t port) {
    CIPAddress address("127.0.0.1");
    address.SetPortW(port);
    return *address.GetSockAddr();
}

}  // namespace

using Socket = PrivateNetwork;  // its ports are free

TEST_F(Socket, CarriesDatagrams) {
    CKSocket receiver, sender;
    ASSERT_EQ(receiver.Initialize(kIPv4, kDatagramSocket, platform::kUdp), 1);
    ASSERT_EQ(sender.Initialize(kIPv4, kDatagramSocket, platform::kUdp), 1);
    ASSERT_EQ(receiver.Bind("0", 41204), 0) << "any address of this computer, whatever the socket's family";
    auto const to = Loopback(41204);
    // Nothing has been sent yet, so the wait runs out and gives 0; with a datagram waiting it
    // gives 1.
    EXPECT_EQ(receiver.SelectForRead(milliseconds(1)), 0);
    EXPECT_EQ(sender.SendTo("hello", 5, 0, &to), 5);
    EXPECT_EQ(receiver.SelectForRead(milliseconds(1000)), 1);
    std::uint32_t waiting = 0;
    EXPECT_EQ(receiver.Ioctlsocket(platform::kBytesWaiting, &waiting), 0);
    EXPECT_EQ(waiting, 5u);

    RecvFromInfo info;
    EXPECT_EQ(receiver.RecvFrom(&info), 5);
    EXPECT_EQ(info.sender.GetAddrStr(nullptr, CIPAddress::kNumericHost), "127.0.0.1");
    // GetData overwrites the five x's and the array's own sixth byte still ends the string.
    char text[6] = "xxxxx";
    info.GetData(text, 5);
    EXPECT_STREQ(text, "hello");
    // The copy stops at the 5 bytes received; a longer one would run past this six-byte array.
    info.GetData(text, 1000000);
    EXPECT_STREQ(text, "hello") << "never more than there is";
}

TEST_F(Socket, StopsWaitingWhenTold) {
    CKSocket socket;
    socket.Initialize(kIPv4, kDatagramSocket, 0);
    platform::Event stop;
    // Set may come before or during the wait, and either must end it. The thread is declared last,
    // so it is joined before stop and socket are destroyed; a missed Set would hang the test here.
    std::jthread const caller([&] { EXPECT_EQ(socket.SelectForRead(platform::kForever, &stop), 0); });
    stop.Set();
}

TEST_F(Socket, RefusesADatagramThatDoesNotFit) {
    CKSocket receiver, sender;
    receiver.Initialize(kIPv4, kDatagramSocket, 0);
    sender.Initialize(kIPv4, kDatagramSocket, 0);
    ASSERT_EQ(receiver.Bind("127.0.0.1", 41205), 0);
    auto const to = Loopback(41205);
    // One byte over the limit is enough to be refused, and info must then stay empty rather than
    // hold a cut datagram.
    std::string const tooLong(CKSocket::kLargestDatagram + 1, 'x');
    sender.SendTo(tooLong.data(), static_cast<int>(tooLong.size()), 0, &to);
    RecvFromInfo info;
    EXPECT_EQ(receiver.RecvFrom(&info), -1);
    EXPECT_EQ(LastError(), 10040u);
    EXPECT_EQ(info.GetDataLength(), 0);
}

TEST_F(Socket, SaysWhyItFailed) {
    CKSocket socket;
    auto const to = Loopback(1);
    EXPECT_EQ(socket.SendTo("x", 1, 0, &to), -1);
    EXPECT_EQ(LastError(), COMM_ERROR_NO_SOCKET);
    EXPECT_EQ(socket.Initialize(kIPv4, kStreamSocket, platform::kUdp), 0);
    EXPECT_EQ(LastError(), 10043u);
    ASSERT_EQ(socket.Initialize(kIPv4, kStreamSocket, 0), 1);
    char byte = 'x';
    socket << byte;
    EXPECT_EQ(LastError(), 10057u) << "nobody is connected";

    // The same object is initialized again, now for datagrams, so a stream socket that is already
    // open must not get in the way.
    ASSERT_EQ(socket.Initialize(kIPv4, kDatagramSocket, 0), 1);
    EXPECT_EQ(socket.Bind("::1", 0), -1);
    EXPECT_EQ(LastError(), platform::kFamilyNotSupported);
    // This address is reserved for documentation, so no interface should carry it.
    EXPECT_EQ(socket.Bind("192.0.2.1", 0), -1);
    EXPECT_EQ(LastError(), platform::kAddressNotAvailable);

    // The good address comes first, right after a failed Bind, which shows that success resets the
    // error to 0.
    for (auto const& [text, good] : {std::pair{"10.0.0.1", 1}, {"10.0.0", 0}, {"abc", 0}, {"", 0}}) {
        EXPECT_EQ(socket.VerifyIP(text), good) << text;
        EXPECT_EQ(LastError(), good ? 0u : COMM_ERROR_INVALID_ADDRESS) << text;
    }
}

TEST_F(Socket, OutlivesAPeerThatIsGone) {
    // The listener never accepts. The system completes the handshake from the backlog, so Connect
    // still succeeds.
    int const listener = platform::OpenSocket(kIPv4, kStreamSocket, 0);
    ASSERT_EQ(platform::BindSocket(listener, Loopback(41206)), 0);
    ASSERT_EQ(platform::ListenOnSocket(listener, 1), 0);
    CKSocket client;
    client.Initialize(kIPv4, kStreamSocket, platform::kTcp);
    ASSERT_EQ(client.Connect("127.0.0.1", 41206), 0);
    platform::CloseSocket(listener);  // resets the connection that nobody has accepted
    char byte = 'x';
    // Writing to a dead connection can raise SIGPIPE, so repeated writes also check that the
    // process survives.
    client << byte << byte << byte;
    EXPECT_NE(LastError(), 0u);
    client >> byte;
    EXPECT_EQ(client.Connect("127.0.0.1", 41206), -1);
    EXPECT_NE(client.GetSocketError(), 0u);
}

}  // namespace drv
