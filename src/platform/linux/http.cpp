#include "platform/http.h"

#include <algorithm>
#include <sstream>
#include <utility>

#include <curl/curl.h>
#include <openssl/x509_vfy.h>
#include <strings.h>

#include "platform/errors.h"
#include "platform/files.h"
#include "platform/library.h"
#include "platform/network.h"
#include "platform/process.h"
#include "platform/temporaryfolder.h"

namespace drv {
namespace platform {

namespace {

using Clock = std::chrono::steady_clock;

constexpr int kPieceSize = 8192;
constexpr int kMostRedirections = 10;
constexpr long kProxyAuthenticationRequired = 407;
constexpr std::chrono::seconds kLongestSilence{300};
constexpr std::chrono::milliseconds kLongestConnect{30'000};
// libcurl isn't woken when a connection to a further address of a host has come about.
constexpr std::chrono::milliseconds kLongestWait{100};
constexpr std::chrono::milliseconds kShortestTime{1};  // libcurl takes 0 for its own usual time
// CURLMOPT_QUICK_EXIT, which headers of older versions don't have.
constexpr auto kMultiQuickExit = static_cast<CURLMoption>(21);

// libcurl brings some thirty other libraries with it. A host shall not wait for them when it starts, so they
// are loaded with the first request.
struct Curl : LoadedLibrary {
    Curl() : LoadedLibrary("libcurl.so.4") {
        canStart = IsUsable() && globalInit(CURL_GLOBAL_DEFAULT) == CURLE_OK;
    }

    decltype(&curl_global_init) globalInit = Find("curl_global_init");
    decltype(&curl_easy_init) easyInit = Find("curl_easy_init");
    decltype(&curl_easy_setopt) easySetopt = Find("curl_easy_setopt");
    decltype(&curl_easy_getinfo) easyGetinfo = Find("curl_easy_getinfo");
    decltype(&curl_easy_strerror) easyStrerror = Find("curl_easy_strerror");
    decltype(&curl_easy_cleanup) easyCleanup = Find("curl_easy_cleanup");
    decltype(&curl_multi_init) multiInit = Find("curl_multi_init");
    decltype(&curl_multi_setopt) multiSetopt = Find("curl_multi_setopt");
    decltype(&curl_multi_add_handle) multiAddHandle = Find("curl_multi_add_handle");
    decltype(&curl_multi_remove_handle) multiRemoveHandle = Find("curl_multi_remove_handle");
    decltype(&curl_multi_perform) multiPerform = Find("curl_multi_perform");
    decltype(&curl_multi_poll) multiPoll = Find("curl_multi_poll");
    decltype(&curl_multi_info_read) multiInfoRead = Find("curl_multi_info_read");
    decltype(&curl_multi_cleanup) multiCleanup = Find("curl_multi_cleanup");
    decltype(&curl_slist_append) slistAppend = Find("curl_slist_append");
    decltype(&curl_slist_free_all) slistFreeAll = Find("curl_slist_free_all");
    decltype(&curl_url) url = Find("curl_url");
    decltype(&curl_url_set) urlSet = Find("curl_url_set");
    decltype(&curl_url_cleanup) urlCleanup = Find("curl_url_cleanup");

    bool canStart;

    static Curl const* Get() {
        static Curl const curl;
        return curl.canStart ? &curl : nullptr;
    }
};

std::uint32_t SecureFailure(CURLcode code, long verification) {
    if (code == CURLE_SSL_CONNECT_ERROR) return kSecureChannelFailed;
    if (code != CURLE_PEER_FAILED_VERIFICATION) return 0;
    switch (verification) {
        case X509_V_ERR_UNSPECIFIED:  // libcurl checks the host before it asks for the verification's result
            return kCertificateOfAnotherHost;
        case X509_V_ERR_UNABLE_TO_GET_ISSUER_CERT:
        case X509_V_ERR_UNABLE_TO_GET_ISSUER_CERT_LOCALLY:
        case X509_V_ERR_UNABLE_TO_VERIFY_LEAF_SIGNATURE:
        case X509_V_ERR_DEPTH_ZERO_SELF_SIGNED_CERT:
        case X509_V_ERR_SELF_SIGNED_CERT_IN_CHAIN:
        case X509_V_ERR_CERT_UNTRUSTED:
            return kAuthorityUnknown;
        case X509_V_ERR_CERT_NOT_YET_VALID:
        case X509_V_ERR_CERT_HAS_EXPIRED:
            return kCertificateOutOfDate;
        case X509_V_ERR_CERT_REVOKED:
            return kCertificateRevoked;
        case X509_V_ERR_INVALID_PURPOSE:
            return kCertificateForAnotherUse;
        default:
            return kCertificateInvalid;
    }
}

class Exchange {
public:
    Exchange(Curl const& curl, HttpRequest const& request, HttpReceiver& receiver)
        : curl_(curl), request_(request), receiver_(receiver) {}

    ~Exchange() {
        if (multi_ && easy_) curl_.multiRemoveHandle(multi_, easy_);
        if (easy_) curl_.easyCleanup(easy_);
        if (multi_) curl_.multiCleanup(multi_);
        curl_.slistFreeAll(headers_);
    }

    HttpResult Run() {
        HttpResult result = Send();
        curl_off_t sent = 0;
        if (request_.body && easy_) curl_.easyGetinfo(easy_, CURLINFO_SIZE_UPLOAD_T, &sent);
        result.isBodySent = sent > 0 && sent >= static_cast<curl_off_t>(request_.body->size());
        return result;
    }

private:
    HttpResult Send() {
        if (!easy_ || !multi_ || !Prepare() || curl_.multiAddHandle(multi_, easy_) != CURLM_OK)
            return {.reason = "The request can't be made from what was given.", .systemError = kBadArgument};
        for (int running = 1;;) {
            if (request_.stop && request_.stop->IsSet())
                return {HttpResult::kStopped, "The request was stopped."};
            if (curl_.multiPerform(multi_, &running) != CURLM_OK) return {.reason = "Out of memory"};
            if (!running) return GetResult();
            auto const left = GetTimeLeft();
            if (left.count() <= 0) return {HttpResult::kTimedOut, "The request took too long."};
            curl_waitfd stop{request_.stop ? request_.stop->GetDescriptor() : -1, CURL_WAIT_POLLIN, 0};
            auto const wait = static_cast<int>(std::min(left, kLongestWait).count());
            if (curl_.multiPoll(multi_, &stop, request_.stop != nullptr, wait, nullptr) != CURLM_OK)
                return {.reason = "Can't wait for the server"};
        }
    }

    std::chrono::milliseconds GetTimeLeft() const {
        std::chrono::milliseconds const longestWait = std::chrono::hours(1);
        if (!request_.deadline) return longestWait;
        return std::min(longestWait,
                        std::chrono::ceil<std::chrono::milliseconds>(*request_.deadline - Clock::now()));
    }

    template <class Value>
    void Set(CURLoption option, Value value) {
        static_assert(sizeof value == sizeof(void*), "libcurl reads numbers as long");
        isPrepared_ = isPrepared_ && curl_.easySetopt(easy_, option, value) == CURLE_OK;
    }
    // The host is checked alone, so that its text can't bring a port, a user or a path.
    std::string SetUrl() {
        std::unique_ptr<CURLU, decltype(curl_.urlCleanup)> const parts(curl_.url(), curl_.urlCleanup);
        isPrepared_ =
            parts && curl_.urlSet(parts.get(), CURLUPART_HOST, request_.host.c_str(), 0) == CURLUE_OK;
        std::string const url =
            (request_.isSecure ? "https://" : "http://") + request_.host + request_.target;
        Set(CURLOPT_URL, url.c_str());
        Set(CURLOPT_PATH_AS_IS, 1L);
        return url;
    }
    // Unless libcurl is given a proxy, it reads the environment. An empty one stands for none.
    void SetProxy(std::string const& url) {
        bool const isNamed = request_.proxyScript.empty() && !request_.proxy.empty();
        std::optional<std::string> proxy;
        if (request_.isDirect || (!isNamed && IsThisComputer(request_.host)))
            proxy = "";
        else if (isNamed)
            proxy = request_.proxy;
        else if (!request_.proxyScript.empty())
            proxy = isPrepared_ ? AskScript(url) : "";
        std::string bypass = request_.proxyBypass;
        std::replace(bypass.begin(), bypass.end(), ';', ',');
        if (proxy) Set(CURLOPT_PROXY, proxy->c_str());
        // Scripts mean this port where they name none, libcurl 1080.
        if (proxy && proxy->starts_with("http://")) Set(CURLOPT_PROXYPORT, 80L);
        if (proxy || !bypass.empty()) Set(CURLOPT_NOPROXY, bypass.c_str());
    }
    static bool IsThisComputer(std::string const& host) {
        return host == "localhost" || host == "[::1]" || host.starts_with("127.");
    }
    // The proxy that the user's script names for the URL; empty when it names none or fails. Another program
    // runs it, since it may be endless or greedy. The shell's limits hold even when this process has ended,
    // and an environment of its own keeps the program from asking the desktop first. On a busy machine it
    // often crashes as it ends: stdbuf has it write its answer before, and no core is written of it.
    std::string AskScript(std::string const& url) const {
        constexpr std::chrono::milliseconds kLongest{5000};
        constexpr std::size_t kMostMemory = 256 << 20;
        constexpr char const* kCommand =
            "ulimit -t 5; ulimit -f 8; ulimit -c 0; "
            "exec env -i http_proxy=\"pac+$1\" stdbuf -oL /usr/bin/proxy <url >proxy";
        TemporaryFolder const folder;
        if (folder.GetPath().empty() || !WriteFile(folder.GetPath() / "url", url)) return {};
        Program const program{
            "/bin/sh", {"-c", kCommand, "sh", request_.proxyScript}, folder.GetPath(), kMostMemory};
        if (RunProgram(program, std::min(kLongest, GetTimeLeft() / 2), request_.stop) !=
            ProgramEnd::kFinished)
            return {};
        std::istringstream answer(ReadFile(folder.GetPath() / "proxy").value_or(""));
        std::string proxy;  // the first of those that it allows
        answer >> proxy;
        return proxy == "direct://" ? "" : proxy;
    }
    // libcurl reads one file. Where that holds the system's authorities, it would do without them.
    void SetAuthorities() {
        char const* systemFile = nullptr;
        curl_.easyGetinfo(easy_, CURLINFO_CAINFO, &systemFile);
        std::string all = ReadFile(systemFile ? systemFile : "").value_or("") + '\n' +
                          ReadFile(request_.authoritiesFile).value_or("");
        curl_blob const certificates{all.data(), all.size(), CURL_BLOB_COPY};
        Set(CURLOPT_CAINFO_BLOB, &certificates);
    }
    void AddHeader(std::string const& line) {
        curl_slist* const longer = curl_.slistAppend(headers_, line.c_str());
        isPrepared_ = isPrepared_ && longer && line.find_first_of(std::string_view("\r\n\0", 3)) == line.npos;
        if (longer) headers_ = longer;
    }

    bool Prepare() {
        std::string const url = SetUrl();
        Set(CURLOPT_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_REDIR_PROTOCOLS_STR, request_.isSecure ? "https" : "http,https");
        Set(CURLOPT_FOLLOWLOCATION, 1L);
        Set(CURLOPT_MAXREDIRS, long{kMostRedirections});
        Set(CURLOPT_HTTP_VERSION, long{CURL_HTTP_VERSION_1_1});
        SetProxy(url);
        Set(CURLOPT_SUPPRESS_CONNECT_HEADERS, 1L);
        if (!request_.authoritiesFile.empty()) SetAuthorities();

        if (request_.body) {
            Set(CURLOPT_POST, 1L);
            Set(CURLOPT_POSTFIELDS,
                request_.body->empty() ? static_cast<void const*>("") : request_.body->data());
            Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request_.body->size()));
        }
        if (request_.user && request_.password) {
            Set(CURLOPT_HTTPAUTH, CURLAUTH_BASIC);
            Set(CURLOPT_USERNAME, request_.user->c_str());
            Set(CURLOPT_PASSWORD, request_.password->c_str());
        }
        Set(CURLOPT_USERAGENT, request_.agent.c_str());
        // Lines without a value keep libcurl from sending its own.
        for (char const* line : {"Accept:", "Content-Type:", "Expect:"}) AddHeader(line);
        for (auto const& line : request_.headers) AddHeader(line);
        Set(CURLOPT_HTTPHEADER, headers_);

        // The first of several addresses of a host gets half of this time, the next half of what is left.
        Set(CURLOPT_CONNECTTIMEOUT_MS, std::clamp(GetTimeLeft(), kShortestTime, kLongestConnect).count());
        Set(CURLOPT_LOW_SPEED_TIME, long{kLongestSilence.count()});
        Set(CURLOPT_LOW_SPEED_LIMIT, 1L);
        Set(CURLOPT_NOSIGNAL, 1L);
        // Don't wait for the look-up of a host name that was given up. Newer versions want to be told twice,
        // older ones refuse the second.
        Set(CURLOPT_QUICK_EXIT, 1L);
        curl_.multiSetopt(multi_, kMultiQuickExit, 1L);
        Set(CURLOPT_BUFFERSIZE, long{kPieceSize});
        Set(CURLOPT_ERRORBUFFER, reason_);
        Set(CURLOPT_OPENSOCKETFUNCTION, &Exchange::Open);
        Set(CURLOPT_HEADERFUNCTION, &Exchange::TakeHeader);
        Set(CURLOPT_HEADERDATA, this);
        Set(CURLOPT_WRITEFUNCTION, &Exchange::TakeBody);
        Set(CURLOPT_WRITEDATA, this);
        return isPrepared_;
    }

    // libcurl's own sockets go on to programs that the host starts, and keep the connection open there.
    static curl_socket_t Open(void*, curlsocktype, curl_sockaddr* to) {
        return OpenSocket(to->family, to->socktype, to->protocol);
    }
    // These two answer the number of bytes they were given; any other number ends the request.
    static std::size_t TakeHeader(char* bytes, std::size_t, std::size_t count, void* exchange) {
        auto& self = *static_cast<Exchange*>(exchange);
        return self.Ask([&] { return self.TakesHeader({bytes, count}); }) ? count : 0;
    }
    static std::size_t TakeBody(char* bytes, std::size_t, std::size_t count, void* exchange) {
        auto& self = *static_cast<Exchange*>(exchange);
        curl_off_t length = -1;
        self.curl_.easyGetinfo(self.easy_, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
        std::span const piece(reinterpret_cast<std::uint8_t const*>(bytes), count);
        return self.Ask([&] { return self.TakesReply() && self.receiver_.TakesBody(piece, length); })
                   ? count
                   : count + 1;
    }

    bool TakesHeader(std::string_view line) {
        constexpr std::string_view kLocation = "Location:";
        if (line.starts_with("HTTP/")) hasAllHeaders_ = leadsElsewhere_ = false;
        if (line.size() > kLocation.size() &&
            strncasecmp(line.data(), kLocation.data(), kLocation.size()) == 0)
            leadsElsewhere_ = true;
        bool const isReply =
            GetStatus() >= 200 && !(GetStatus() >= 300 && GetStatus() < 400 && leadsElsewhere_);
        bool const isEnd = line.find_first_not_of("\r\n") == line.npos;
        if (isEnd) hasAllHeaders_ = true;
        return !isEnd || !isReply || TakesReply();
    }

    // Asks the receiver, once, for the reply that no other follows. A redirection that leads nowhere is one
    // too, which shows by its body or at its end.
    bool TakesReply() { return std::exchange(hasReply_, true) || receiver_.TakesReply(GetStatus()); }

    int GetStatus() const {
        long status = 0;
        curl_.easyGetinfo(easy_, CURLINFO_RESPONSE_CODE, &status);
        return static_cast<int>(status);
    }

    // No exception may pass through libcurl.
    template <class Question>
    bool Ask(Question const& question) noexcept {
        try {
            isWanted_ = question();
        } catch (...) {
            isWanted_ = false;
            thrown_ = std::current_exception();
        }
        return isWanted_;
    }

    HttpResult GetResult() {
        int ignored;
        CURLMsg const* const message = curl_.multiInfoRead(multi_, &ignored);
        CURLcode const code = message ? message->data.result : CURLE_FAILED_INIT;
        // For libcurl a reply that ends within its headers has no body.
        if (code == CURLE_OK && !hasAllHeaders_) return {.reason = "The reply ends within its headers."};
        if (code == CURLE_OK) Ask([this] { return TakesReply(); });
        if (thrown_) std::rethrow_exception(thrown_);
        if (!isWanted_) return {HttpResult::kNotWanted, "The reply isn't wanted."};
        if (code == CURLE_OK) return {HttpResult::kComplete};

        long systemError = 0, verification = 0, proxyStatus = 0;
        curl_.easyGetinfo(easy_, CURLINFO_OS_ERRNO, &systemError);
        curl_.easyGetinfo(easy_, CURLINFO_SSL_VERIFYRESULT, &verification);
        curl_.easyGetinfo(easy_, CURLINFO_HTTP_CONNECTCODE, &proxyStatus);
        HttpResult result{code == CURLE_OPERATION_TIMEDOUT ? HttpResult::kTimedOut : HttpResult::kFailed,
                          *reason_ ? reason_ : curl_.easyStrerror(code),
                          ErrorFromErrno(static_cast<int>(systemError)), SecureFailure(code, verification)};
        if (code == CURLE_COULDNT_RESOLVE_HOST || code == CURLE_COULDNT_RESOLVE_PROXY)
            result.systemError = kHostNotFound;
        if (result.secureFailure) result.systemError = kHostNotTrusted;
        if (proxyStatus == kProxyAuthenticationRequired) {
            result.systemError = kProxyWantsSignIn;
            result.reason = "The proxy wants a sign-in.";
        }
        return result;
    }

    Curl const& curl_;
    HttpRequest const& request_;
    HttpReceiver& receiver_;
    CURL* const easy_ = curl_.easyInit();
    CURLM* const multi_ = curl_.multiInit();
    curl_slist* headers_ = nullptr;
    bool isPrepared_ = true;
    bool hasAllHeaders_ = false;   // of the latest reply
    bool leadsElsewhere_ = false;  // its headers have a Location
    bool hasReply_ = false;
    bool isWanted_ = true;
    std::exception_ptr thrown_;
    char reason_[CURL_ERROR_SIZE] = "";
};

}  // namespace

HttpResult SendHttpRequest(HttpRequest const& request, HttpReceiver& receiver) {
    Curl const* const curl = Curl::Get();
    if (!curl) return {.reason = "libcurl.so.4 is missing."};
    return Exchange(*curl, request, receiver).Run();
}

}  // namespace platform
}  // namespace drv
