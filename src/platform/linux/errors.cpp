#include "platform/errors.h"

#include <errno.h>
#include <string.h>

#include "platform/text.h"

namespace drv {
namespace platform {

namespace {

struct Row {
    int number;
    SocketError code;
};

constexpr Row kSocketErrors[] = {
    {EINTR, kInterrupted},
    {EPERM, kAccessDenied},  // by a firewall of this computer
    {EACCES, kAccessDenied},
    {EINVAL, kBadArgument},
    {EMFILE, kTooManySockets},
    {EWOULDBLOCK, kWouldBlock},
    {EINPROGRESS, kInProgress},
    {EALREADY, kAlreadyInProgress},
    {ENOTSOCK, kNotASocket},
    {EMSGSIZE, kMessageTooLong},
    {EPROTOTYPE, kProtocolOfAnotherType},
    {ENOPROTOOPT, kOptionNotSupported},
    {EPROTONOSUPPORT, kProtocolNotSupported},
    {ESOCKTNOSUPPORT, kSocketTypeNotSupported},
    {EOPNOTSUPP, kOperationNotSupported},
    {EAFNOSUPPORT, kFamilyNotSupported},
    {EADDRINUSE, kAddressInUse},
    {EADDRNOTAVAIL, kAddressNotAvailable},
    {ENETDOWN, kNetworkDown},
    {ENETUNREACH, kNetworkUnreachable},
    {ECONNABORTED, kConnectionAborted},
    {EPIPE, kConnectionReset},  // what a sender hears later; the text is that of the next
    {ECONNRESET, kConnectionReset},
    {ENOBUFS, kNoBufferSpace},
    {EISCONN, kAlreadyConnected},
    {ENOTCONN, kNotConnected},
    {ETIMEDOUT, kTimedOut},
    {ECONNREFUSED, kConnectionRefused},
    {EHOSTDOWN, kHostDown},
    {EHOSTUNREACH, kHostUnreachable},
};

// Those that the system has no number for.
constexpr struct {
    std::uint32_t code;
    char16_t const* text;
} kOtherErrors[] = {
    {kHostNotFound, u"Host not found"},
    {kProxyWantsSignIn, u"The proxy wants a sign-in"},
    {kHostNotTrusted, u"The host can't be trusted"},
};

}  // namespace

std::uint32_t LastSystemError() noexcept { return ErrorFromErrno(errno); }

std::uint32_t ErrorFromErrno(int number) noexcept {
    for (auto const& row : kSocketErrors)
        if (row.number == number) return row.code;
    return static_cast<std::uint32_t>(number);
}

std::u16string SystemErrorText(std::uint32_t code) {
    for (auto const& row : kOtherErrors)
        if (row.code == code) return row.text;
    int number = static_cast<int>(code);
    for (auto const& row : kSocketErrors)
        if (row.code == code) number = row.number;
    if (!strerrorname_np(number) && number != 0) return {};
    char text[256];
    return Utf16FromUtf8(strerror_r(number, text, sizeof text));
}

}  // namespace platform
}  // namespace drv
