#include "communications/commdll/socket.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "platform/errors.h"

namespace drv {

RecvFromInfo::RecvFromInfo(char const* text, CIPAddress const& from, int length)
    : sender(from), data_(text, strnlen(text, static_cast<std::size_t>(length))) {}

void RecvFromInfo::GetData(char* buffer, int length) const {
    buffer[data_.copy(buffer, static_cast<std::size_t>(length))] = 0;
}

int CKSocket::Noted(int result) {
    if (result < 0) lastError_ = platform::LastSystemError();
    return result;
}

int CKSocket::Recorded(int result) {
    if (Noted(result) < 0) CErrorMap::GetInstance().SetErrorCode(lastError_);
    return result;
}

void CKSocket::Close() {
    if (socket_ != platform::kNoSocket) platform::CloseSocket(std::exchange(socket_, platform::kNoSocket));
}

int CKSocket::Initialize(int family, int type, int protocol) {
    Close();
    family_ = family;
    socket_ = Recorded(platform::OpenSocket(family, type, protocol));
    return socket_ == platform::kNoSocket ? 0 : 1;
}

int CKSocket::BindTo(CIPAddress address, std::uint16_t port) {
    if (!address.IsResolved()) {
        lastError_ = platform::kAddressNotAvailable;
        return -1;
    }
    address.SetPortW(port);
    return Noted(platform::BindSocket(socket_, *address.GetSockAddr()));
}

int CKSocket::Bind(CKString const& address, std::uint16_t port) {
    if (socket_ == platform::kNoSocket) return -1;
    int result = BindTo(CIPAddress(address), port);
    if (result < 0 && lastError_ == platform::kFamilyNotSupported) {
        result = BindTo(CIPAddress(address, true), port);
        if (result < 0) lastError_ = platform::kFamilyNotSupported;
    }
    if (result < 0) CErrorMap::GetInstance().SetErrorCode(lastError_);
    return result;
}

int CKSocket::Connect(CKString const& address, std::uint16_t port) {
    if (socket_ == platform::kNoSocket || address.IsBlank()) return -1;
    CIPAddress peer(address, family_ == platform::kIPv4);
    if (!peer.IsResolved()) {
        lastError_ = platform::kAddressNotAvailable;
        return -1;
    }
    auto to = *peer.GetSockAddr();
    to.SetPort(port);
    if (family_ == platform::kIPv6) CIPAddress::ConvertToV4MappedAddressIfNeeded(&to);
    return Noted(platform::ConnectSocket(socket_, to));
}

int CKSocket::Listen(int backlog) {
    if (socket_ == platform::kNoSocket) return -1;
    return Noted(platform::ListenOnSocket(socket_, backlog));
}

int CKSocket::WaitUntilReady(bool forWriting, std::chrono::milliseconds timeout,
                             platform::Event const* stop) {
    if (socket_ == platform::kNoSocket) return -1;
    platform::SocketWait waits[] = {{.socket = socket_, .forWriting = forWriting},
                                    {.socket = stop ? stop->GetDescriptor() : platform::kNoSocket}};
    if (Recorded(platform::WaitForSockets(waits, timeout)) < 0) return -1;
    return waits[0].ready && !waits[1].ready;
}

int CKSocket::Setsockopt(int level, int option, char const* value, int length) {
    if (socket_ == platform::kNoSocket) return -1;
    return Recorded(platform::SetSocketOption(socket_, level, option, value, length));
}

int CKSocket::Ioctlsocket(int command, std::uint32_t* argument) {
    if (socket_ == platform::kNoSocket) return -1;
    return Recorded(platform::ControlSocket(socket_, command, *argument));
}

int CKSocket::SendTo(char const* data, int length, int flags, platform::SocketAddress const* to) {
    if (socket_ == platform::kNoSocket) {
        CErrorMap::GetInstance().SetErrorCode(COMM_ERROR_NO_SOCKET);
        return -1;
    }
    return Recorded(platform::SendTo(socket_, {data, static_cast<std::size_t>(length)}, flags, *to));
}

int CKSocket::RecvFrom(RecvFromInfo* info) {
    if (socket_ == platform::kNoSocket) return -1;
    if (!buffer_) buffer_ = std::make_unique<std::array<char, kLargestDatagram>>();
    platform::SocketAddress from;
    int const length = Recorded(platform::ReceiveFrom(socket_, *buffer_, from));
    if (from.family != platform::kAnyFamily) info->sender.SetSockAddr(&from, true);
    if (length < 0) return -1;
    info->SetData(buffer_->data(), length);
    return length;
}

int CKSocket::Read(char* buffer, int size) {
    int received = 0;
    while (received < size && SelectForRead(platform::kForever) > 0) {
        auto const rest = std::span(buffer, static_cast<std::size_t>(size)).subspan(received);
        int const length = Noted(platform::Receive(socket_, rest));
        if (length <= 0) break;
        received += length;
    }
    return received;
}

int CKSocket::Write(char const* data, int length) {
    int sent = 0;
    while (sent < length) {
        auto const rest = std::span(data, static_cast<std::size_t>(length)).subspan(sent);
        int const taken = Recorded(platform::Send(socket_, rest));
        if (taken < 0) break;
        sent += taken;
    }
    return sent;
}

CKSocket& CKSocket::operator<<(char& byte) {
    Write(&byte, 1);
    return *this;
}

CKSocket& CKSocket::operator>>(char& byte) {
    Read(&byte, 1);
    return *this;
}

int CKSocket::VerifyIP(char const* text) {
    if (*text >= '0' && *text <= '9' && std::count(text, text + std::strlen(text), '.') == 3) return 1;
    CErrorMap::GetInstance().SetErrorCode(COMM_ERROR_INVALID_ADDRESS);
    return 0;
}

}  // namespace drv
