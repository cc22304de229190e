#include "communications/commdll/http/khttp.h"

#include "base/exception.h"
#include "base/names.h"
#include "base/simplefile.h"
#include "base/user.h"
#include "communications/commdll/http/url.h"
#include "communications/commdll/ipaddress.h"
#include "communications/commdll/lasterror.h"
#include "communications/commdll/settings.h"
#include "platform/http.h"
#include "platform/session.h"

namespace drv {

namespace {

struct Replacement {
    char const* character;
    char const* escape;
    char const* percentEncoded;
};

// In this order, or escapes would be escaped again.
constexpr Replacement kParameterEscapes[] = {
    {"_", "__x_", "_"},   {"&", "__x&", "%26"}, {"=", "__x=", "%3D"},
    {"?", "__x?", "%3F"}, {"/", "__x/", "%2F"}, {":", "__x:", "%3A"},
};

int ConvertUnderscoreEncodingToPercentEncoding(CKString& text) {
    int replaced = 0;
    for (auto const& row : std::span(kParameterEscapes).subspan(1))
        replaced += text.Replace(row.escape, row.percentEncoded);
    return replaced + text.Replace(kParameterEscapes[0].escape, kParameterEscapes[0].percentEncoded);
}

std::string EncodeUrlPathAndExtraInfo(CKString path) {
    if (!path.StartsWith(u"/")) path = u"/" + path;
    int const extraInfo = path.Find(u'?');
    if (extraInfo != CKString::kNotFound) {
        CKString query = path.Mid(extraInfo);
        ConvertUnderscoreEncodingToPercentEncoding(query);
        path = path.Left(extraInfo) + query;
    }
    // A % stays: callers may have encoded more.
    return KelvoUtilities::EncodeURI(path, std::string(kPathCharacters) + "%/?").ToUtf8();
}

// Puts the body into the caller's buffer and tells his window how far it is.
class Download final : public platform::HttpReceiver {
public:
    Download(ByteBuffer& response, std::uint32_t longest, bool takesAnyStatus, std::uint32_t window)
        : response_(response), longest_(longest), takesAnyStatus_(takesAnyStatus), window_(window) {}

    bool TakesReply(int status) override {
        status_ = status;
        return status == 200 || takesAnyStatus_;
    }

    bool TakesBody(std::span<std::uint8_t const> piece, std::int64_t length) override {
        received_ += piece.size();
        if (received_ > longest_) return false;
        response_.append(piece.data(), piece.size());
        if (!window_ || length <= 0) return true;
        auto const percentage = received_ * 100 / static_cast<std::uint64_t>(length);
        if (percentage > reported_) {
            reported_ = percentage;
            platform::SendToWindow(window_, KHttp::kProgressMessage, percentage, 1);
        }
        return true;
    }

    std::uint32_t GetStatus() const { return static_cast<std::uint32_t>(status_); }

private:
    ByteBuffer& response_;
    std::uint32_t const longest_;
    bool const takesAnyStatus_;
    std::uint32_t const window_;
    int status_ = 0;
    std::uint64_t received_ = 0;
    std::uint64_t reported_ = 0;
};

// The names that the secure channel's failures have in traces, in this order.
constexpr struct {
    std::uint32_t flag;
    char const* name;
} kSecureFailures[] = {
    {platform::kCertificateInvalid, "WINHTTP_CALLBACK_STATUS_FLAG_INVALID_CERT"},
    {platform::kCertificateRevoked, "WINHTTP_CALLBACK_STATUS_FLAG_CERT_REVOKED"},
    {platform::kAuthorityUnknown, "WINHTTP_CALLBACK_STATUS_FLAG_INVALID_CA"},
    {platform::kCertificateOfAnotherHost, "WINHTTP_CALLBACK_STATUS_FLAG_CERT_CN_INVALID"},
    {platform::kCertificateOutOfDate, "WINHTTP_CALLBACK_STATUS_FLAG_CERT_DATE_INVALID"},
    {platform::kCertificateForAnotherUse, "WINHTTP_CALLBACK_STATUS_FLAG_CERT_WRONG_USAGE"},
    {platform::kSecureChannelFailed, "WINHTTP_CALLBACK_STATUS_FLAG_SECURITY_CHANNEL_ERROR"},
};

CKString DescribeFailure(platform::HttpResult const& result, CKString const& path) {
    for (auto const& [flag, name] : kSecureFailures)
        if (result.secureFailure == flag)
            return KelvoUtilities::SafeFormatString(
                "WinHTTP: WINHTTP_CALLBACK_STATUS_SECURE_FAILURE flag = %ld (0x%lx) - %s for request %s",
                flag, flag, name, path);
    return KelvoUtilities::SafeFormatString("%s for request %s", result.reason, path);
}

void KeepLastError(platform::HttpResult const& result) {
    std::uint32_t code = result.systemError;
    if (result.end == platform::HttpResult::kTimedOut) code = COMM_ERROR_TIMEOUT;
    if (result.end == platform::HttpResult::kFailed && !code) code = COMM_ERROR_BAD_RESPONSE;
    CErrorMap::GetInstance().SetErrorCode(code);
}

// Tries the protocol that last worked for the host, then the other, and remembers that one when it works. A
// password never leaves in clear. When both fail, an answer or a time-out of the first stays to be seen.
template <class Request>
HTTP_REQ_STATUS TryProtocols(char const* function, char const* registryKey, CKString const& host,
                             char16_t const* password, std::uint32_t& statusCode, Request const& request) {
    if (password) return request(HTTP_PROTOCOL_HTTPS);
    ExecutionContextLifetime const context({0, function});
    HTTP_DOWNLOAD_PROTOCOLS first = HTTP_PROTOCOL_HTTPS, second = HTTP_PROTOCOL_HTTP;
    try {
        if (User("PrinterDriver").GetUserDataLongFromRegistry(registryKey, host, first) == HTTP_PROTOCOL_HTTP)
            std::swap(first, second);
    } catch (KelvoException const& failure) {
        failure.DisplayExceptionMessage(
            "Note: Failure to read the last valid protocol for HTTP downloads will at worst affect "
            "performance, and is not a critical error.");
    }
    if (request(first) == HTTP_REQ_OK) return HTTP_REQ_OK;
    auto& errors = CErrorMap::GetInstance();
    std::uint32_t const firstStatusCode = statusCode;
    bool const hasTimedOut = errors.HasTimedOut();
    HTTP_REQ_STATUS const status = request(second);
    if (statusCode == 0) statusCode = firstStatusCode;
    if (status != HTTP_REQ_OK && hasTimedOut) errors.SetErrorCode(COMM_ERROR_TIMEOUT);
    if (status == HTTP_REQ_OK) try {
            User("PrinterDriver").StoreUserDataLongInRegistry(registryKey, host, second);
        } catch (KelvoException const&) {  // the next request tries both again
        }
    return status;
}

}  // namespace

int KHttp::UnderscoreEncodeStringForUseAsUrlParameter(CKString& text) {
    int replaced = 0;
    for (auto const& row : kParameterEscapes) replaced += text.Replace(row.character, row.escape);
    return replaced;
}

HTTP_REQ_STATUS KHttp::DownloadHttpContent(CKString host, CKString path, ByteBuffer& content, bool direct,
                                           char16_t const* user, char16_t const* password) {
    return TryProtocols("KHttp::DownloadHttpContent", "HTTP_DOWNLOAD_PROTOCOLS", host, password, statusCode_,
                        [&](HTTP_DOWNLOAD_PROTOCOLS protocol) {
                            return DownloadHttpContent(host, path, content, direct, user, password, protocol);
                        });
}

HTTP_REQ_STATUS KHttp::DownloadHttpContent(CKString host, CKString path, ByteBuffer& content, bool direct,
                                           char16_t const* user, char16_t const* password,
                                           HTTP_DOWNLOAD_PROTOCOLS protocol) {
    auto const before = content.size();
    auto const status =
        InternalHttpRequest(host, path, nullptr, nullptr, content, {direct, false, user, password}, protocol);
    if (status != HTTP_REQ_OK) content.resize(before);
    return status;
}

bool KHttp::DownloadHttpContentToByteBufferUsingFullURL(CKString url, bool direct, char16_t const* user,
                                                        char16_t const* password, HTTP_DOWNLOAD_PROTOCOLS,
                                                        ByteBuffer& content) {
    auto const [isSecure, host, path] = SplitUrl(url);
    return (isSecure ? DownloadHttpContent(host, path, content, direct, user, password, HTTP_PROTOCOL_HTTPS)
                     : DownloadHttpContent(host, path, content, direct, user, password)) == HTTP_REQ_OK;
}

bool KHttp::DownloadHttpContentToFileUsingFullURL(CKString url, CKString filePath, bool direct,
                                                  char16_t const* user, char16_t const* password,
                                                  HTTP_DOWNLOAD_PROTOCOLS protocol) {
    ByteBuffer content;
    if (!DownloadHttpContentToByteBufferUsingFullURL(url, direct, user, password, protocol, content))
        return false;
    try {
        SimpleFile(filePath).WriteTheFile(content);
        return true;
    } catch (KelvoException const&) {
        return false;
    }
}

bool KHttp::PostToServer(CKString& host, CKString const& path, CKString const& headers,
                         ByteBuffer const& body, ByteBuffer& response, char16_t const* user,
                         char16_t const* password, bool useBypassList) {
    auto const before = response.size();
    return TryProtocols("KHttp::PostToServer", "HTTP_POST_PROTOCOLS", CKString(host), password, statusCode_,
                        [&](HTTP_DOWNLOAD_PROTOCOLS protocol) {
                            response.resize(before);
                            return PostToServer(host, path, headers, body, response, user, password, protocol,
                                                useBypassList)
                                       ? HTTP_REQ_OK
                                       : HTTP_REQ_FAILED;
                        }) == HTTP_REQ_OK;
}

bool KHttp::PostToServer(CKString& host, CKString const& path, CKString const& headers,
                         ByteBuffer const& body, ByteBuffer& response, char16_t const* user,
                         char16_t const* password, HTTP_DOWNLOAD_PROTOCOLS protocol, bool useBypassList) {
    if (&body == &response)  // a reply may begin while the body is still being sent
        return PostToServer(host, path, headers, ByteBuffer(body), response, user, password, protocol,
                            useBypassList);
    return InternalHttpRequest(host, path, &headers, &body, response, {false, useBypassList, user, password},
                               protocol) == HTTP_REQ_OK;
}

bool KHttp::GetFromServer(CKString& host, CKString const& path, CKString const& headers, ByteBuffer& response,
                          char16_t const* user, char16_t const* password, HTTP_DOWNLOAD_PROTOCOLS protocol,
                          bool useBypassList) {
    return InternalHttpRequest(host, path, &headers, nullptr, response,
                               {false, useBypassList, user, password}, protocol) == HTTP_REQ_OK;
}

HTTP_REQ_STATUS KHttp::InternalHttpRequest(CKString& host, CKString const& path, CKString const* headers,
                                           ByteBuffer const* body, ByteBuffer& response,
                                           Options const& options, HTTP_DOWNLOAD_PROTOCOLS protocol) try {
    if (stopEvent_ && stopEvent_->IsSet()) return HTTP_REQ_FAILED;
    statusCode_ = 0;
    failure_ = {};
    isBodySent_ = false;
    CErrorMap::GetInstance().SetErrorCode(0);

    platform::HttpRequest request;
    request.stop = stopEvent_;
    if (timeoutMs_ != kNoTimeLimit)
        request.deadline = std::chrono::steady_clock::now() + std::chrono::milliseconds(timeoutMs_);
    request.isSecure = protocol == HTTP_PROTOCOL_HTTPS;
    CIPAddress::WrapIPv6URLIfNeeded(&host);
    request.host = host.ToUtf8();
    request.target = EncodeUrlPathAndExtraInfo(path);
    request.agent = "Kelvo Download Manager";
    request.headers.emplace_back("Pragma: no-cache");
    if (headers)
        for (auto const& line : headers->Tokenize(u'\n'))
            if (!line.IsBlank()) request.headers.push_back(CKString(line).TrimRight().ToUtf8());
    if (body) request.body.emplace(body->getLpbyte(), body->size());
    if (options.user) request.user = CKString(options.user).ToUtf8();
    if (options.password) request.password = CKString(options.password).ToUtf8();
    request.authoritiesFile = GetCommSetting("certificate-authorities");
    auto const& session = platform::Session::Current();
    request.isDirect = options.direct || isDirect_;
    request.proxyScript = session.proxyConfigurationUrl;
    request.proxy = session.proxy;
    if (options.useBypassList) request.proxyBypass = session.proxyBypass;

    Download download(response, longestReply_, ignoresErrors_, window_);
    auto const result = platform::SendHttpRequest(request, download);
    statusCode_ = download.GetStatus();
    isBodySent_ = result.isBodySent;
    switch (result.end) {
        case platform::HttpResult::kComplete:
            return HTTP_REQ_OK;
        case platform::HttpResult::kNotWanted:
            return statusCode_ == 401 ? HTTP_REQ_UNAUTHORIZED : HTTP_REQ_FAILED;
        default:
            KeepLastError(result);
            failure_ = CKString(result.reason);
            Throw<ExceptionHTTP>("KHttp::InternalHttpRequest", DescribeFailure(result, path));
    }
} catch (std::exception const&) {
    return HTTP_REQ_FAILED;
}

}  // namespace drv
