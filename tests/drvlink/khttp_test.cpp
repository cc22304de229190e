/*
 * Runs KHttp against HttpServer instances inside the PrivateNetwork fixture. A handler makes each
 * server's replies, often from a captured variable that the test changes between requests, and the
 * server's list of requests shows what really arrived. Proxies, trusted authorities and name
 * servers are set through the environment and files, before the request they are meant to affect.
 * Where a test leaves the protocol open, KHttp chooses between https and http itself, and which
 * server was asked shows its choice.
 */
#include "communications/commdll/http/khttp.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <netinet/in.h>

#include <fstream>

#include "base/exception.h"
#include "base/user.h"
#include "communications/commdll/socket.h"
#include "drvlink/support/httpserver.h"
#include "drvlink/support/network.h"
#include "drvlink/support/stopwatch.h"
#include "platform/files.h"

namespace drv {

namespace {

using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

constexpr milliseconds kSoon{4000};  // also on a busy machine; a look-up alone would take ten seconds
constexpr char const* kPrinter = "127.0.0.1";

// Goes direct, without credentials and starting with plain http, so that the tests using it depend
// neither on proxy settings nor on the choice of protocol.
HTTP_REQ_STATUS Get(KHttp& http, ByteBuffer& content, CKString const& path = "status.xml",
                    CKString const& host = kPrinter) {
    return http.DownloadHttpContent(host, path, content, true, nullptr, nullptr, HTTP_PROTOCOL_HTTP);
}

milliseconds Since(Clock::time_point start) {
    return std::chrono::duration_cast<milliseconds>(Clock::now() - start);
}

std::string FirstLine(HttpServer const& server) {
    // Works on one copy, so that the check for emptiness and the access to the last request see
    // the same list.
    auto const requests = server.GetRequests();
    return requests.empty() ? "" : requests.back().head.substr(0, requests.back().head.find("\r\n"));
}

}  // namespace

using Http = PrivateNetwork;

TEST_F(Http, TakesTheBodyOfGoodRepliesOnly) {
    // Declared before the server, whose handler refers to it, so that it outlives the server.
    HttpAnswer answer;
    HttpServer const server(kPrinter, [&](HttpMessage const&) { return answer; });
    struct Case {
        HttpAnswer answer;
        HTTP_REQ_STATUS status;
        std::uint32_t code;
        char const* content;
    };
    // Announces 100 bytes but brings 9. Its first 30 characters end within the name of the
    // Content-Length header, so that variant has no complete head and leaves the status code at 0.
    std::string const cutShort = "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nonly this";
    // The code and the result are separate: a reply cut short fails although its code is 200, and
    // 204 fails while an empty 200 is fine.
    for (auto const& c :
         {Case{Reply(200, "page"), HTTP_REQ_OK, 200, "before page"},
          Case{Reply(200, ""), HTTP_REQ_OK, 200, "before "},
          Case{Reply(204, ""), HTTP_REQ_FAILED, 204, "before "},
          Case{Reply(401, "who?"), HTTP_REQ_UNAUTHORIZED, 401, "before "},
          Case{Reply(404, "nothing"), HTTP_REQ_FAILED, 404, "before "},
          Case{{Reply(500, "").bytes, true}, HTTP_REQ_FAILED, 500, "before "},
          Case{{cutShort}, HTTP_REQ_FAILED, 200, "before "},
          Case{{cutShort.substr(0, 30)}, HTTP_REQ_FAILED, 0, "before "},
          Case{{"no http"}, HTTP_REQ_FAILED, 0, "before "}, Case{{""}, HTTP_REQ_FAILED, 0, "before "}}) {
        answer = c.answer;
        KHttp http;
        // The text already there shows that a good body is appended, and that a failed request
        // adds nothing, not even the part that came.
        ByteBuffer content("before ", 7);
        EXPECT_EQ(Get(http, content), c.status) << c.answer.bytes;
        EXPECT_EQ(http.GetStatusCode(), c.code) << c.answer.bytes;
        EXPECT_EQ(content.View(), c.content) << c.answer.bytes;
    }
    answer = Reply(404, "nothing");
    KHttp http;
    ByteBuffer content;
    http.SetIgnoreHTTPErrors(true);
    EXPECT_EQ(Get(http, content), HTTP_REQ_OK);
    EXPECT_EQ(http.GetStatusCode(), 404u);
    EXPECT_EQ(content.View(), "nothing");
    // The body "nothing" has 7 bytes, one more than allowed, so the second request fails and
    // leaves the content of the first alone.
    http.SetLongestReply(6);
    EXPECT_EQ(Get(http, content), HTTP_REQ_FAILED);
    EXPECT_EQ(content.View(), "nothing") << "it came once";
}

TEST_F(Http, SendsPathsThatServersUnderstandAndNothingMore) {
    HttpServer const server(kPrinter, [](HttpMessage const&) { return Reply(200, ""); });
    CKString parameter("user_name&x=1");
    // Each of _, & and = gets "__x" put before it, which makes three changes here. When the path
    // is sent the marks are resolved: __x_ turns into a plain underscore, __x& into %26 and __x=
    // into %3D, so the value cannot be mistaken for further parameters.
    EXPECT_EQ(KHttp::UnderscoreEncodeStringForUseAsUrlParameter(parameter), 3);
    EXPECT_EQ(parameter, "user__x_name__x&x__x=1");
    struct Case {
        CKString path;
        char const* sent;
    };
    KHttp http;
    ByteBuffer content;
    // A leading slash is added where it is missing, and an escape such as %41 is kept and not
    // escaped again. Line breaks become %0D%0A, so the text after them stays within the request
    // line and does not become a header.
    for (auto const& c :
         {Case{"", "/"}, Case{"/a/b", "/a/b"}, Case{"get?user=" + parameter, "/get?user=user_name%26x%3D1"},
          Case{"a b/\xc3\xa4?c d", "/a%20b/%C3%A4?c%20d"},
          Case{"%41#{b}?c=\"[1]\"", "/%41%23%7Bb%7D?c=%22%5B1%5D%22"},
          Case{"a\r\nX-Own: 1\r\n\r\n", "/a%0D%0AX-Own:%201%0D%0A%0D%0A"}}) {
        EXPECT_EQ(Get(http, content, c.path), HTTP_REQ_OK);
        EXPECT_EQ(FirstLine(server), std::string("GET ") + c.sent + " HTTP/1.1");
    }
    auto const before = server.GetRequests().size();
    // The host must be a bare name or address. A path, port, user or line break in it fails before
    // anything is sent, which the unchanged number of requests shows.
    for (char const* host : {"127.0.0.1/x", "127.0.0.1:80", "me@127.0.0.1", "127.0.0.1\r\n", ""})
        EXPECT_EQ(Get(http, content, "", host), HTTP_REQ_FAILED) << host;
    EXPECT_EQ(server.GetRequests().size(), before);
}

TEST_F(Http, PostsWithHeadersAndCredentials) {
    HttpServer const server("::1", [](HttpMessage const&) { return Reply(201, "made"); });
    // Nobody listens there, so the post arrives only if the last argument, true, makes it ignore
    // this proxy.
    setenv("http_proxy", "http://127.0.0.9:1", 1);
    KHttp http;
    CKString host("::1"), path("jobs"), headers("Content-Type: text/plain\r\nUser-Agent: Own/1\r\n");
    // The length is given because the body starts with a zero byte, at which a C string would end.
    ByteBuffer body("\0binary\r\n", 9), response;
    // The result is false for a 201, so callers need GetStatusCode and IsBodySent to learn that
    // the server did take the body.
    EXPECT_FALSE(
        http.PostToServer(host, path, headers, body, response, u"me", u"secret", HTTP_PROTOCOL_HTTP, true));
    EXPECT_EQ(http.GetStatusCode(), 201u);
    EXPECT_TRUE(http.IsBodySent());
    // PostToServer changes the caller's host in place, adding the brackets that URLs and the Host
    // header need for IPv6.
    EXPECT_EQ(host, "[::1]");
    ASSERT_EQ(server.GetRequests().size(), 1u);
    auto const request = server.GetRequests()[0];
    EXPECT_EQ(request.body, std::string("\0binary\r\n", 9));
    for (char const* line :
         {"POST /jobs HTTP/1.1\r\n", "Host: [::1]\r\n", "Authorization: Basic bWU6c2VjcmV0\r\n",
          "Content-Type: text/plain\r\n", "User-Agent: Own/1\r\n", "Pragma: no-cache\r\n"})
        EXPECT_NE(request.head.find(line), std::string::npos) << line << "in\n" << request.head;
    // Also covers names that merely begin so, such as Accept-Encoding: no such header may go out
    // that the caller did not give.
    EXPECT_EQ(request.head.find("Accept"), std::string::npos);

    host = "127.0.0.8";
    http.PostToServer(host, path, "", ByteBuffer(), response, nullptr, nullptr, HTTP_PROTOCOL_HTTP, true);
    // The same object sent a body before, so each post has to reset this.
    EXPECT_FALSE(http.IsBodySent()) << "nobody is there";
}

TEST_F(Http, EndsWhenItIsToldOrItsTimeIsOver) {
    HttpAnswer answer;
    HttpServer const server(kPrinter, [&](HttpMessage const&) { return answer; });
    ByteBuffer content;
    // The first server says nothing at all, the second stalls within the body; the time limit and
    // the stop event have to work in both states.
    for (std::string const bytes : {"", "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nonly this"}) {
        // With true the connection stays open after these bytes. Otherwise the request would fail
        // at once and not by its time limit.
        answer = {bytes, true};
        KHttp impatient(nullptr, 300, 0);
        auto start = Clock::now();
        Stopwatch const watch;
        EXPECT_EQ(Get(impatient, content), HTTP_REQ_FAILED);
        // The lower bound shows that the limit of 300 ms was really used, with 10 ms of tolerance;
        // the upper one that nothing waited much longer.
        EXPECT_GE(Since(start), milliseconds(290));
        EXPECT_LT(watch.Elapsed(), kSoon);
        SKError error;
        // The status says only that it failed; the reason is found in the error that CErrorMap
        // keeps.
        CErrorMap::GetInstance().GetErrorObj(error);
        EXPECT_EQ(error.code, COMM_ERROR_TIMEOUT);

        platform::Event stop;
        std::jthread const stopper([&] {
            std::this_thread::sleep_for(milliseconds(200));
            // Taken anew just before the event is set, so that only the reaction is measured and
            // not the 200 ms before it.
            start = Clock::now();
            stop.Set();
        });
        KHttp stoppable(&stop);
        Stopwatch const stoppedWatch;
        EXPECT_EQ(Get(stoppable, content), HTTP_REQ_FAILED);
        EXPECT_LT(stoppedWatch.ElapsedSince(start), kSoon);
        auto const requests = server.GetRequests().size();
        // The event is still set, so this request must end before it reaches the server.
        EXPECT_EQ(Get(stoppable, content), HTTP_REQ_FAILED);
        EXPECT_EQ(server.GetRequests().size(), requests) << "stopped before it began";
    }
    CKSocket silent;  // connections come about, but no secure channel
    silent.Initialize(platform::kIPv4, platform::kStreamSocket, 0);
    ASSERT_EQ(silent.Bind(kPrinter, 443), 0);
    // The kernel completes connections to a listening socket even if nobody accepts them. The
    // client therefore gets as far as the TLS handshake and waits there, which the time limit has
    // to cover too.
    silent.Listen(5);
    Stopwatch const watch;
    EXPECT_EQ(KHttp(nullptr, 300, 0)
                  .DownloadHttpContent(kPrinter, "", content, true, nullptr, nullptr, HTTP_PROTOCOL_HTTPS),
              HTTP_REQ_FAILED);
    EXPECT_LT(watch.Elapsed(), kSoon);
    EXPECT_TRUE(content.empty());
}

TEST_F(Http, TellsItsWindowHowFarItIs) {
    HttpAnswer answer = Reply(200, std::string(100000, 'x'));
    HttpServer const server(kPrinter, [&](HttpMessage const&) { return answer; });
    std::vector<std::uint64_t> reported;
    platform::MessageWindow const window(
        [&](std::uint32_t message, std::uint64_t percentage, std::uint64_t one) {
            EXPECT_EQ(message, 0x8000u + 201);
            EXPECT_EQ(one, 1u);
            reported.push_back(percentage);
        });
    KHttp http(nullptr, window.GetNumber());
    ByteBuffer content;
    EXPECT_EQ(Get(http, content), HTTP_REQ_OK);
    EXPECT_EQ(reported.back(), 100u);
    // With less_equal two equal neighbours count as unsorted, so the percentages must rise
    // strictly: 50, 51 passes and 50, 50 does not.
    EXPECT_TRUE(std::is_sorted(reported.begin(), reported.end(), std::less_equal())) << "none twice";
    reported.clear();
    answer = Reply(200, "");
    EXPECT_EQ(Get(http, content), HTTP_REQ_OK);
    // An empty body has no percentage to report, not even a final 100.
    EXPECT_TRUE(reported.empty());
}

TEST_F(Http, UsesTheProxyOfTheUser) {
    // The temporary stream closes at the end of this statement, so the file is complete before
    // KHttp reads it.
    std::ofstream(std::string(std::getenv("DRV_ROOT")) + "/session.ini")
        << "proxy = 127.0.0.5:80\nproxy-bypass = other.example;127.0.0.1\n";
    HttpServer const proxy("127.0.0.5", [](HttpMessage const&) { return Reply(200, ""); });
    HttpServer const server(kPrinter, [](HttpMessage const&) { return Reply(200, ""); });
    KHttp http;
    ByteBuffer content;
    CKString host(kPrinter);
    // With false as last argument the proxy is asked although proxy-bypass lists this host; with
    // true the host is asked directly.
    EXPECT_TRUE(http.GetFromServer(host, "a", "", content, nullptr, nullptr, HTTP_PROTOCOL_HTTP, false));
    // A proxy is sent the whole URL and a server only the path, so the request line itself tells
    // which way was taken.
    EXPECT_EQ(FirstLine(proxy), "GET http://127.0.0.1/a HTTP/1.1");
    EXPECT_TRUE(http.GetFromServer(host, "b", "", content, nullptr, nullptr, HTTP_PROTOCOL_HTTP, true));
    EXPECT_EQ(FirstLine(server), "GET /b HTTP/1.1");
    EXPECT_EQ(Get(http, content, "c"), HTTP_REQ_OK);
    EXPECT_EQ(FirstLine(server), "GET /c HTTP/1.1");
}

TEST_F(Http, UsesTheProxyOfTheEnvironmentWhereTheUserHasNone) {
    setenv("http_proxy", "http://127.0.0.5:80", 1);
    setenv("no_proxy", "10.0.0.8", 1);
    auto const answer = [](char const* who) { return [who](HttpMessage const&) { return Reply(200, who); }; };
    HttpServer const proxy("127.0.0.5", answer("proxy")), printer("10.0.0.7", answer("printer")),
        neighbour("10.0.0.8", answer("neighbour")), own(kPrinter, answer("own"));
    KHttp http;
    struct Case {
        char const* host;
        bool direct;
        char const* who;
    };
    for (auto const& c : {Case{"10.0.0.7", false, "proxy"}, Case{"10.0.0.7", true, "printer"},
                          Case{"10.0.0.8", false, "neighbour"}, Case{kPrinter, false, "own"}}) {
        ByteBuffer content;
        http.DownloadHttpContent(c.host, "", content, c.direct, nullptr, nullptr, HTTP_PROTOCOL_HTTP);
        EXPECT_EQ(content.View(), c.who) << c.host;
    }
}

TEST_F(Http, AsksTheUsersScriptForTheProxy) {
    // Both the fixed proxy here and the one in the environment lead to a port where nobody
    // listens, so a request that used either instead of the script's answer would bring no
    // content.
    std::ofstream(std::string(std::getenv("DRV_ROOT")) + "/session.ini")
        << "proxy-configuration-url = http://127.0.0.6/proxy.pac\nproxy = 127.0.0.9:1\n";
    setenv("http_proxy", "http://127.0.0.9:1", 1);
    HttpAnswer script;
    HttpServer const scripts("127.0.0.6", [&](HttpMessage const&) { return script; });
    HttpServer const proxy("127.0.0.5", [](HttpMessage const&) { return Reply(200, "proxy"); });
    HttpServer const server("10.0.0.7", [](HttpMessage const&) { return Reply(200, "server"); });
    auto const ask = [](KHttp http) {
        ByteBuffer content;
        http.DownloadHttpContent("10.0.0.7", "a?b=1", content, false, nullptr, nullptr, HTTP_PROTOCOL_HTTP);
        return std::string(content.View());
    };
    auto const get = [&](std::string const& body, KHttp const& http) {
        script = Reply(200, "function FindProxyForURL(url, host) {" + body + "}");
        return ask(http);
    };
    // The first run also loads many libraries from the disk, which may take longer than a script has.
    script = Reply(200, "function FindProxyForURL(url, host) { return 'PROXY 127.0.0.5:80; DIRECT'; }");
    // A status other than 0 means that grep did not find the proxy's address in the output, so
    // scripts cannot be run here and the test is skipped.
    if (std::system(
            "echo http://a | env -i http_proxy=pac+http://127.0.0.6/a stdbuf -oL proxy | grep -q 127.0.0.5"))
        GTEST_SKIP() << "Scripts are run by the packages libproxy-tools and libproxy1-plugin-webkit.";
    EXPECT_EQ(ask(KHttp()), "proxy");
    std::vector<std::jthread> callers;
    for (int i = 0; i < 8; ++i)
        callers.emplace_back([&] {
            for (int j = 0; j < 2; ++j) EXPECT_EQ(ask(KHttp()), "proxy") << "with many at once";
        });
    // Joins the threads before get() assigns a new script, because the server's handler reads that
    // variable for their requests.
    callers.clear();
    EXPECT_EQ(get("return 'PROXY 127.0.0.5';", KHttp()), "proxy") << "at port 80";
    // The script must see the full URL including the query; if any part were missing it would name
    // the proxy.
    EXPECT_EQ(get("return url == 'http://10.0.0.7/a?b=1' ? 'DIRECT' : 'PROXY 127.0.0.5:80';", KHttp()),
              "server");
    // A script that cannot be parsed leads to a direct connection, not to the fixed proxy of the
    // settings.
    EXPECT_EQ(get("no script", KHttp()), "server");
    // An endless script may use up about 1000 of the 2000 ms; the rest must suffice to ask the
    // server directly.
    EXPECT_EQ(get("for (;;);", KHttp(nullptr, 2000, 0)), "server") << "half of the time is left";
    platform::Event stop;
    std::jthread const stopper([&] {
        std::this_thread::sleep_for(milliseconds(200));
        stop.Set();
    });
    Stopwatch const watch;
    EXPECT_EQ(get("for (;;);", KHttp(&stop)), "");
    EXPECT_LT(watch.Elapsed(), kSoon);
    // The three are the script that chose DIRECT, the broken one and the endless one with a time
    // limit.
    EXPECT_EQ(server.GetRequests().size(), 3u) << "nothing is sent once it was stopped";
}

TEST_F(Http, SurvivesServersThatHangUp) {
    TestAuthority const authority;
    authority.BecomeTrusted();
    auto const hangUp = [](HttpMessage const&) { return HttpAnswer(); };
    HttpServer secure(kPrinter, authority.Certify(kPrinter), hangUp), plain(kPrinter, hangUp);
    // The servers hang up without reading, and 10 MB is more than socket buffers usually hold, so
    // the client is still writing when the connection goes. Such a write can raise SIGPIPE, which
    // by default ends the whole process.
    secure.readsBodies = plain.readsBodies = false;
    ByteBuffer body, response;
    body.resize(10'000'000);
    CKString host(kPrinter);
    for (int i = 0; i < 10; ++i)
        EXPECT_FALSE(KHttp().PostToServer(host, "jobs", "", body, response, nullptr, nullptr, true));
    // No protocol is named, so each of the ten posts tries both https and http.
    EXPECT_EQ(secure.GetRequests().size(), 10u);
    EXPECT_EQ(plain.GetRequests().size(), 10u);

    // A reply that comes while the body is still being sent, and goes where that stands.
    HttpServer early("127.0.0.2", [](HttpMessage const&) { return Reply(200, std::string(5'000'000, 'r')); });
    early.readsBodies = false;
    host = "127.0.0.2";
    // The same buffer is the body to send and the place for the reply.
    KHttp().PostToServer(host, "jobs", "", body, body, nullptr, nullptr, HTTP_PROTOCOL_HTTP, true);
    // The result of the post is left open; what counts is that the reply was put behind the body
    // and did not overwrite or displace it.
    EXPECT_TRUE(body.View().starts_with(std::string(10'000'000, '\0')));
}

TEST_F(Http, ServesManyThreadsAtOnce) {
    // Sends back the head of the request, so that each thread can tell whether it got the reply to
    // its own.
    HttpServer const server(kPrinter, [](HttpMessage const& request) { return Reply(200, request.head); });
    std::vector<std::jthread> callers;
    for (int i = 0; i < 16; ++i)
        callers.emplace_back([path = std::to_string(i) + "/"] {
            for (int j = 0; j < 10; ++j) {
                KHttp http;
                ByteBuffer content;
                EXPECT_EQ(Get(http, content, CKString(path)), HTTP_REQ_OK);
                EXPECT_TRUE(content.View().starts_with("GET /" + path));
            }
        });
}

TEST_F(Http, DoesNotWaitForTheLookUpOfAHostName) {
    Run("cd \"$DRV_ROOT\" && echo nameserver 127.0.0.1 > resolv.conf && "
        "mount --bind resolv.conf /etc/resolv.conf");
    CKSocket silent;
    // Takes the queries and does not answer. With nothing bound to the port they would be refused
    // and the look-up could fail at once, without testing the time limit.
    silent.Initialize(platform::kIPv4, platform::kDatagramSocket, 0);
    ASSERT_EQ(silent.Bind("127.0.0.1", 53), 0);
    KHttp http(nullptr, 200, 0);
    ByteBuffer content;
    auto const start = Clock::now();
    Stopwatch const watch;
    EXPECT_EQ(Get(http, content, "", "printer.example"), HTTP_REQ_FAILED);
    EXPECT_GE(Since(start), milliseconds(190));
    EXPECT_LT(watch.Elapsed(), kSoon);
}

TEST_F(Http, ReachesAHostWhoseFirstAddressIsDead) {
    NameNeighbourTwice();
    // Lives outside the lambda, so that the server made on the neighbour's side is still there
    // when the request is sent.
    std::unique_ptr<HttpServer> server;
    OnNeighbour([&] {
        server = std::make_unique<HttpServer>("10.0.0.7", [](HttpMessage const&) { return Reply(200, ""); });
    });
    // The limit must leave time to give up the dead address and then try the other one.
    KHttp http(nullptr, 6000, 0);
    ByteBuffer content;
    EXPECT_EQ(Get(http, content, "", "printer"), HTTP_REQ_OK);
}

TEST_F(Http, AsksAPrinterWithItsOwnCertificateInClear) {
    // Is not made trusted, so the certificate it signs is refused and the secure server's handler
    // must not see a request.
    TestAuthority const stranger;
    HttpServer const secure(kPrinter, stranger.Certify(kPrinter),
                            [](HttpMessage const&) { return Reply(200, "secret"); });
    HttpServer const plain(kPrinter, [](HttpMessage const&) { return Reply(200, "in clear"); });
    KHttp http;
    ByteBuffer content;
    EXPECT_EQ(http.DownloadHttpContent(kPrinter, "a", content, true, nullptr, nullptr), HTTP_REQ_OK);
    EXPECT_EQ(content.View(), "in clear");
    EXPECT_TRUE(secure.GetRequests().empty());
    // The 7 passed in differs from the expected 0, so a call that merely gave it back would fail
    // here.
    EXPECT_EQ(User("PrinterDriver").GetUserDataLongFromRegistry("HTTP_DOWNLOAD_PROTOCOLS", kPrinter, 7), 0);

    content.clear();
    // The scheme in the URL, in whatever case, outweighs the protocol argument. The plain server
    // would have answered, as the same call with http shows below.
    EXPECT_FALSE(http.DownloadHttpContentToByteBufferUsingFullURL("HTTPS://127.0.0.1/a", true, nullptr,
                                                                  nullptr, HTTP_PROTOCOL_HTTP, content));
    EXPECT_TRUE(content.empty()) << "what was asked for securely never comes in clear";
    EXPECT_TRUE(http.DownloadHttpContentToByteBufferUsingFullURL("http://127.0.0.1/a", true, nullptr, nullptr,
                                                                 HTTP_PROTOCOL_HTTP, content));
}

TEST_F(Http, SendsNoPasswordInClear) {
    TestAuthority const authority;
    authority.BecomeTrusted();
    HttpServer const plain(kPrinter, [](HttpMessage const&) { return Reply(200, ""); });
    KHttp http;
    ByteBuffer content;
    CKString host(kPrinter), path("a");
    EXPECT_EQ(http.DownloadHttpContent(host, path, content, true, nullptr, nullptr), HTTP_REQ_OK);
    EXPECT_TRUE(http.PostToServer(host, path, "", content, content, nullptr, nullptr, true));
    EXPECT_EQ(plain.GetRequests().size(), 2u) << "http is remembered";
    // With credentials and no protocol named, the request fails when only the plain server is
    // there, although http has just worked for this host.
    EXPECT_EQ(http.DownloadHttpContent(host, path, content, true, u"me", u"secret"), HTTP_REQ_FAILED);
    EXPECT_FALSE(http.PostToServer(host, path, "", content, content, u"me", u"secret", true));
    // Naming HTTP in both the URL and the protocol does not lift this for a download by full URL.
    EXPECT_FALSE(http.DownloadHttpContentToByteBufferUsingFullURL("http://127.0.0.1/a", true, u"me",
                                                                  u"secret", HTTP_PROTOCOL_HTTP, content));
    EXPECT_EQ(plain.GetRequests().size(), 2u);

    HttpServer const secure(kPrinter, authority.Certify(kPrinter),
                            [](HttpMessage const&) { return Reply(200, ""); });
    // The secure server starts only now; that http was remembered must not keep the credentials
    // from going there. The assertion stops the test before the next line reads a first request
    // that may not exist.
    ASSERT_EQ(http.DownloadHttpContent(host, path, content, true, u"me", u"secret"), HTTP_REQ_OK);
    EXPECT_NE(secure.GetRequests()[0].head.find("Authorization: Basic "), std::string::npos);
}

TEST_F(Http, TrustsAuthoritiesOfTheSettingsBesideTheSystems) {
    TestAuthority const systems;
    HttpServer const known(kPrinter, systems.Certify(kPrinter),
                           [](HttpMessage const&) { return Reply(200, ""); });
    // Replaces the directory of curl's default bundle by an empty one that holds just this
    // authority. The copy is made while it is the only authority created, so authority.pem is its
    // certificate.
    Run("bundle=$(curl-config --ca) && mount -t tmpfs none $(dirname $bundle) && "
        "cp \"$DRV_ROOT/authority.pem\" $bundle");
    TestAuthority const companys;
    companys.BecomeTrusted();
    HttpServer const own("127.0.0.2", companys.Certify("127.0.0.2"),
                         [](HttpMessage const&) { return Reply(200, ""); });
    KHttp http;
    ByteBuffer content;
    // Only https is allowed, so neither host can succeed through plain http, and both sources of
    // trust have to work together.
    for (char const* host : {kPrinter, "127.0.0.2"})
        EXPECT_EQ(http.DownloadHttpContent(host, "", content, true, nullptr, nullptr, HTTP_PROTOCOL_HTTPS),
                  HTTP_REQ_OK)
            << host;
}

TEST_F(Http, WritesAFileOnlyWhenItHasAll) {
    HttpServer const server(kPrinter, [](HttpMessage const& request) {
        return request.head.starts_with("GET /good") ? Reply(200, "content") : Reply(500, "reason");
    });
    auto const download = [](char const* name) {
        std::string const file = std::string(std::getenv("DRV_ROOT")) + "/" + name;
        bool const isDone = KHttp().DownloadHttpContentToFileUsingFullURL(
            std::string("http://127.0.0.1/") + name, file, true, nullptr, nullptr, HTTP_PROTOCOL_HTTP);
        return std::pair(isDone, platform::ReadFile(file));
    };
    EXPECT_EQ(download("good"), std::pair(true, std::optional<std::string>("content")));
    // An empty optional differs from one that holds an empty string, so a failed download must
    // leave neither the text of the error page nor an empty file.
    EXPECT_EQ(download("bad"), std::pair(false, std::optional<std::string>()));
}

TEST_F(Http, KeepsItsConnectionFromProgramsThatTheHostStarts) {
    // Starts at -1, so the expected 0 also proves that the handler ran.
    int inherited = -1;
    HttpServer const server(kPrinter, [&](HttpMessage const&) {
        inherited = 0;
        for (int socket = 0; socket < 100; ++socket) {
            sockaddr_in peer{};
            socklen_t size = sizeof peer;
            // Client and server share this process while the handler runs. Only the client's end
            // has port 80 as its peer; it counts if it lacks FD_CLOEXEC, since a program started
            // now would then inherit it.
            bool const isClient = getpeername(socket, reinterpret_cast<sockaddr*>(&peer), &size) == 0 &&
                                  peer.sin_port == htons(80);
            inherited += isClient && !(fcntl(socket, F_GETFD) & FD_CLOEXEC);
        }
        return Reply(200, "page");
    });
    KHttp http;
    ByteBuffer content;
    EXPECT_EQ(Get(http, content), HTTP_REQ_OK);
    EXPECT_EQ(inherited, 0);
}

TEST_F(Http, WorksWithoutTheRegistry) {
    // A directory in the place of the database file makes it impossible to open.
    std::filesystem::create_directory(std::string(std::getenv("DRV_ROOT")) + "/user.db");
    HttpServer const server(kPrinter, [](HttpMessage const&) { return Reply(200, ""); });
    ByteBuffer content;
    testing::internal::CaptureStderr();
    // Leaving the protocol open makes KHttp look up the last valid one. That this fails may cost a
    // note on stderr, but not the download.
    EXPECT_EQ(KHttp().DownloadHttpContent(kPrinter, "", content, true, nullptr, nullptr), HTTP_REQ_OK);
    auto const note = testing::internal::GetCapturedStderr();
    EXPECT_NE(note.find("KHttp::DownloadHttpContent"), std::string::npos) << note;
    EXPECT_NE(
        note.find("Note: Failure to read the last valid protocol for HTTP downloads will at worst affect "
                  "performance, and is not a critical error.\n"),
        std::string::npos);
}

TEST_F(Http, StaysSecureOnceItIs) {
    TestAuthority const authority;
    authority.BecomeTrusted();
    HttpAnswer answer = Reply(200, "secret");
    HttpServer const secure(kPrinter, authority.Certify(kPrinter),
                            [&](HttpMessage const&) { return answer; });
    // The authority is trusted but the certificate names another address, so the name alone is the
    // reason for the refusal below.
    HttpServer const misnamed("127.0.0.2", authority.Certify("127.0.0.3"),
                              [&](HttpMessage const&) { return answer; });
    HttpServer const plain(kPrinter, [](HttpMessage const&) {
        return Reply(302, "", "Location: https://127.0.0.1/elsewhere\r\n");
    });
    KHttp http;
    ByteBuffer content;
    EXPECT_EQ(http.DownloadHttpContent(kPrinter, "a", content, true, nullptr, nullptr), HTTP_REQ_OK);
    EXPECT_EQ(content.View(), "secret");
    // Secure transfer is tried first, and as it works the plain server is not asked.
    EXPECT_TRUE(plain.GetRequests().empty());

    content.clear();
    EXPECT_EQ(Get(http, content), HTTP_REQ_OK) << "a redirection may lead to https";
    EXPECT_EQ(FirstLine(secure), "GET /elsewhere HTTP/1.1");
    answer = Reply(302, "", "Location: http://127.0.0.1/\r\n");
    EXPECT_EQ(http.DownloadHttpContent(kPrinter, "a", content, true, nullptr, nullptr, HTTP_PROTOCOL_HTTPS),
              HTTP_REQ_FAILED)
        << "but not away from it";
    // The one request is the redirected one from before; following the redirection away from https
    // would have made it two.
    EXPECT_EQ(plain.GetRequests().size(), 1u);

    testing::internal::CaptureStderr();
    // Makes exceptions show up on stderr, where the exact reason for the refusal can be compared;
    // the status alone would be the same for other failures.
    KelvoException::SetExceptionDebug(true);
    EXPECT_EQ(
        http.DownloadHttpContent("127.0.0.2", "a", content, true, nullptr, nullptr, HTTP_PROTOCOL_HTTPS),
        HTTP_REQ_FAILED);
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "*Throwing* ExceptionHTTP: WinHTTP: WINHTTP_CALLBACK_STATUS_SECURE_FAILURE flag = 16 (0x10) - "
              "WINHTTP_CALLBACK_STATUS_FLAG_CERT_CN_INVALID for request a\n");
}

}  // namespace drv
