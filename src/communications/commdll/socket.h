// One socket, closed with its object, and what it receives. An object is used by one thread at a time.
// A failed call answers -1; its reason stays in the object and, unless noted, becomes the thread's last
// error.
#pragma once

#include <memory>

#include "communications/commdll/ipaddress.h"
#include "communications/commdll/lasterror.h"
#include "platform/sync.h"

namespace drv {

// A datagram with its sender.
class RecvFromInfo {
public:
    RecvFromInfo() = default;
    // The data ends at a zero of the text, or after length bytes.
    RecvFromInfo(char const* text, CIPAddress const& from, int length);

    void SetData(char const* data, int length) { data_.assign(data, static_cast<std::size_t>(length)); }
    int GetDataLength() const { return static_cast<int>(data_.size()); }
    // Copies at most length bytes and a zero after them: the buffer has room for one more than length.
    void GetData(char* buffer, int length) const;
    std::string_view Data() const { return data_; }

    CIPAddress sender{u"0"};

private:
    std::string data_;
};

class CKSocket {
public:
    static constexpr int kLargestDatagram = 1472;  // what an Ethernet frame carries

    CKSocket() = default;
    ~CKSocket() { Close(); }
    CKSocket(CKSocket const&) = delete;
    CKSocket& operator=(CKSocket const&) = delete;

    int Initialize(int family, int type, int protocol);  // 1, or 0 when there is no socket
    int Bind(CKString const& address, std::uint16_t port);
    int Connect(CKString const& address, std::uint16_t port);  // the reason stays in the object only
    int Listen(int backlog);                                   // the same

    // 1 when the socket is ready, 0 after the time-out or as soon as the stop event is set.
    int SelectForRead(std::chrono::milliseconds timeout, platform::Event const* stop = nullptr) {
        return WaitUntilReady(false, timeout, stop);
    }
    int SelectForWrite(std::chrono::milliseconds timeout, platform::Event const* stop = nullptr) {
        return WaitUntilReady(true, timeout, stop);
    }
    // A failed socket is ready for the others.
    int SelectForException(std::chrono::milliseconds) { return 0; }
    static int Select(std::span<platform::SocketWait> sockets, std::chrono::milliseconds timeout) {
        return platform::WaitForSockets(sockets, timeout);
    }

    int Setsockopt(int level, int option, char const* value, int length);
    int Ioctlsocket(int command, std::uint32_t* argument);

    int SendTo(char const* data, int length, int flags, platform::SocketAddress const* to);
    // The datagram's length. One above kLargestDatagram fails, and only its sender is known.
    int RecvFrom(RecvFromInfo* info);

    CKSocket& operator<<(char& byte);
    CKSocket& operator>>(char& byte);  // waits until there is one or the connection has ended

    int VerifyIP(char const* text);  // 1 for a text that looks like a.b.c.d
    void GetError(SKError& error) { CErrorMap::GetInstance().GetErrorObj(error); }
    std::uint32_t GetSocketError() const { return lastError_; }  // of the object's last failed call

private:
    int WaitUntilReady(bool forWriting, std::chrono::milliseconds timeout, platform::Event const* stop);
    int Read(char* buffer, int size);
    int Write(char const* data, int length);
    int BindTo(CIPAddress address, std::uint16_t port);
    int Noted(int result);     // keeps the reason of a failure in the object
    int Recorded(int result);  // and for the thread
    void Close();

    int socket_ = platform::kNoSocket;
    int family_ = platform::kAnyFamily;
    std::uint32_t lastError_ = 0;
    std::unique_ptr<std::array<char, kLargestDatagram>> buffer_;  // made by the first datagram
};

}  // namespace drv
