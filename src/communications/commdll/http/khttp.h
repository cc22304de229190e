// Requests to printers' web servers and to the services on the Internet. A request blocks the thread that
// makes it; objects on different threads work at the same time, and one object makes any number of requests
// one after the other.
//
// Servers' certificates are always checked. A printer that is given by its host alone is asked by https and
// by http, first by what last worked, since many have a certificate of their own making. A host has no port:
// jobs, which IPP takes on port 631, go out by other means.
#pragma once

#include "base/bytebuffer.h"
#include "base/ckstring.h"
#include "platform/messageloop.h"
#include "platform/sync.h"

namespace drv {

enum HTTP_REQ_STATUS : std::int32_t {
    HTTP_REQ_OK = 0,
    HTTP_REQ_FAILED = 1,
    HTTP_REQ_UNAUTHORIZED = 2,  // the server answered 401
};

enum HTTP_DOWNLOAD_PROTOCOLS : std::int32_t { HTTP_PROTOCOL_HTTP = 0, HTTP_PROTOCOL_HTTPS = 1 };

class KHttp {
public:
    static constexpr std::uint32_t kNoTimeLimit = 0xffffffff;
    static constexpr std::uint32_t kLongestMessage = 16 << 20;  // of a device; only files are longer
    static constexpr char const* kDriverAgent = "Kelvo Print Driver/5.505.3.0N 2016.07.28";  // for headers
    static constexpr std::uint32_t kProgressMessage = platform::kFirstOwnMessage + 201;      // per cent, 1

    // The stop event ends a request at once. The window is told how much of a download is there.
    explicit KHttp(platform::Event const* stopEvent = nullptr, std::uint32_t window = 0)
        : KHttp(stopEvent, kNoTimeLimit, window) {}
    KHttp(platform::Event const* stopEvent, std::uint32_t timeoutMs, std::uint32_t window)
        : stopEvent_(stopEvent), timeoutMs_(timeoutMs), window_(window) {}

    // Appends what the server sends to `content`; a failed download leaves it as it was. A direct one uses no
    // proxy. User and password may be null. The time limit holds for each protocol that is tried: https and
    // http, but with a password only https, here and in all operations that aren't told a protocol.
    HTTP_REQ_STATUS DownloadHttpContent(CKString host, CKString path, ByteBuffer& content, bool direct,
                                        char16_t const* user, char16_t const* password);
    HTTP_REQ_STATUS DownloadHttpContent(CKString host, CKString path, ByteBuffer& content, bool direct,
                                        char16_t const* user, char16_t const* password,
                                        HTTP_DOWNLOAD_PROTOCOLS protocol);

    // An https URL is fetched by https only, any other like a host and its path. The protocol is not used.
    bool DownloadHttpContentToByteBufferUsingFullURL(CKString url, bool direct, char16_t const* user,
                                                     char16_t const* password,
                                                     HTTP_DOWNLOAD_PROTOCOLS protocol, ByteBuffer& content);
    bool DownloadHttpContentToFileUsingFullURL(CKString url, CKString filePath, bool direct,
                                               char16_t const* user, char16_t const* password,
                                               HTTP_DOWNLOAD_PROTOCOLS protocol);

    // The headers are lines with CR LF between them. What has arrived of a reply stays in `response` even
    // when the request fails. A bare IPv6 address in `host` gets its brackets.
    bool PostToServer(CKString& host, CKString const& path, CKString const& headers, ByteBuffer const& body,
                      ByteBuffer& response, char16_t const* user, char16_t const* password,
                      bool useBypassList);
    bool PostToServer(CKString& host, CKString const& path, CKString const& headers, ByteBuffer const& body,
                      ByteBuffer& response, char16_t const* user, char16_t const* password,
                      HTTP_DOWNLOAD_PROTOCOLS protocol, bool useBypassList);
    bool GetFromServer(CKString& host, CKString const& path, CKString const& headers, ByteBuffer& response,
                       char16_t const* user, char16_t const* password, HTTP_DOWNLOAD_PROTOCOLS protocol,
                       bool useBypassList);

    // Takes the body of every reply, and calls the request good whatever its status is.
    void SetIgnoreHTTPErrors(bool ignore) { ignoresErrors_ = ignore; }
    // No request uses a proxy: for what talks to a printer.
    void SetDirect() { isDirect_ = true; }
    // A longer reply fails: one without an end shall not use up the host's memory.
    void SetLongestReply(std::uint32_t bytes) { longestReply_ = bytes; }
    std::uint32_t GetStatusCode() const { return statusCode_; }  // of the last reply; 0 when none came
    CKString const& GetFailure() const { return failure_; }  // why the last reply didn't come, or not whole
    bool IsBodySent() const { return isBodySent_; }          // to its end: the server may have acted on it

    // Lets a text with & = ? / : stand as a parameter in the query of a path: the server gets these
    // characters percent-encoded. Answers the number of replacements.
    static int UnderscoreEncodeStringForUseAsUrlParameter(CKString& text);

private:
    struct Options {
        bool direct;
        bool useBypassList;
        char16_t const* user;
        char16_t const* password;
    };

    // A request with a body is a POST.
    HTTP_REQ_STATUS InternalHttpRequest(CKString& host, CKString const& path, CKString const* headers,
                                        ByteBuffer const* body, ByteBuffer& response, Options const& options,
                                        HTTP_DOWNLOAD_PROTOCOLS protocol);

    platform::Event const* stopEvent_;
    std::uint32_t timeoutMs_;
    bool ignoresErrors_ = false;
    bool isDirect_ = false;
    std::uint32_t longestReply_ = 512 << 20;
    std::uint32_t statusCode_ = 200;
    CKString failure_;
    bool isBodySent_ = false;
    std::uint32_t window_;
};

}  // namespace drv
