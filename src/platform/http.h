// One HTTP or HTTPS request, carried out on the calling thread. Certificates are always checked.
#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/sync.h"

namespace drv {
namespace platform {

struct HttpRequest {
    bool isSecure = true;  // https, which no redirection leaves
    std::string host;      // a name or an address, IPv6 in brackets; no port, no user
    std::string target;    // path and query: starts with "/" and is percent-encoded
    std::string agent;
    std::vector<std::string> headers;                   // "Name: value"
    std::optional<std::span<std::uint8_t const>> body;  // makes it a POST; without one it is a GET
    std::optional<std::string> user;                    // basic authentication, when there is a password too
    std::optional<std::string> password;
    // A script goes before a proxy that is named here, and that before the one of the process's environment.
    // Only a named one is asked for what is on this computer.
    std::string proxyScript;      // its URL
    std::string proxy;            // host:port
    std::string proxyBypass;      // hosts that are asked directly, with ";" between them
    bool isDirect = false;        // no proxy at all
    std::string authoritiesFile;  // certificates of authorities to trust beside the system's; may be empty
    std::optional<std::chrono::steady_clock::time_point> deadline;
    Event const* stop = nullptr;  // ends the request at once when it is set
};

class HttpReceiver {
public:
    virtual ~HttpReceiver() = default;
    // The reply has begun. False: its body isn't wanted, and the request ends.
    virtual bool TakesReply(int status) = 0;
    // The next piece of the body. The length is the whole body's, or -1 when the server doesn't say. False
    // ends the request.
    virtual bool TakesBody(std::span<std::uint8_t const> piece, std::int64_t length) = 0;
};

// What was wrong with the server's certificate or the secure channel.
enum HttpSecureFailure : std::uint32_t {
    kCertificateInvalid = 2,
    kCertificateRevoked = 4,
    kAuthorityUnknown = 8,
    kCertificateOfAnotherHost = 0x10,
    kCertificateOutOfDate = 0x20,
    kCertificateForAnotherUse = 0x40,
    kSecureChannelFailed = 0x80000000,
};

struct HttpResult {
    enum End { kComplete, kNotWanted, kStopped, kTimedOut, kFailed };

    End end = kFailed;
    std::string reason = {};          // why it isn't complete, for a person
    std::uint32_t systemError = 0;    // see platform/errors.h; 0 when the system reported none
    std::uint32_t secureFailure = 0;  // HttpSecureFailure, or 0
    bool isBodySent = false;          // to its end: the server may have acted on it
};

HttpResult SendHttpRequest(HttpRequest const& request, HttpReceiver& receiver);

}  // namespace platform
}  // namespace drv
