// Numbers for failures of the operating system that mean the same on every system. Those of the network
// are the numbers that printers' management tools know: 10060 is a time-out everywhere.
#pragma once

#include <cstdint>
#include <string>

namespace drv {
namespace platform {

enum SocketError : std::uint32_t {
    kInterrupted = 10004,
    kAccessDenied = 10013,
    kBadArgument = 10022,
    kTooManySockets = 10024,
    kWouldBlock = 10035,
    kInProgress = 10036,
    kAlreadyInProgress = 10037,
    kNotASocket = 10038,
    kMessageTooLong = 10040,
    kProtocolOfAnotherType = 10041,
    kOptionNotSupported = 10042,
    kProtocolNotSupported = 10043,
    kSocketTypeNotSupported = 10044,
    kOperationNotSupported = 10045,
    kFamilyNotSupported = 10047,
    kAddressInUse = 10048,
    kAddressNotAvailable = 10049,
    kNetworkDown = 10050,
    kNetworkUnreachable = 10051,
    kConnectionAborted = 10053,
    kConnectionReset = 10054,
    kNoBufferSpace = 10055,
    kAlreadyConnected = 10056,
    kNotConnected = 10057,
    kTimedOut = 10060,
    kConnectionRefused = 10061,
    kHostDown = 10064,
    kHostUnreachable = 10065,
    kHostNotFound = 11001,  // the name has no address
    kProxyWantsSignIn = 12015,
    kHostNotTrusted = 12175,  // its certificate or its encryption
};

std::uint32_t LastSystemError() noexcept;  // the calling thread's; 0 when nothing has failed
std::uint32_t ErrorFromErrno(int number) noexcept;
std::u16string SystemErrorText(std::uint32_t code);  // empty when the system has no text for it

}  // namespace platform
}  // namespace drv
