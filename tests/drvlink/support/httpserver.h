// Web servers on this computer that answer as the test tells them to, one request for each connection. They
// have the ports that printers and services use, so the test needs a network of its own (PrivateNetwork).
#pragma once

#include <atomic>
#include <functional>
#include <list>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "platform/sync.h"

namespace drv {

struct HttpMessage {
    std::string head;  // first line and headers, each ended by CR LF
    std::string body;
};

struct HttpAnswer {
    std::string bytes;          // everything, headers included
    bool keepsSilence = false;  // leave the connection open afterwards, for as long as the server lives
};

// A whole reply. Headers are given as "Name: value\r\n".
HttpAnswer Reply(int status, std::string const& body, std::string const& headers = "");

// Signs certificates for test servers.
class TestAuthority {
public:
    TestAuthority();

    void BecomeTrusted() const;  // by this process, from its first request on
    // Makes key and certificate of a server with this address and answers the file that holds both.
    std::string Certify(std::string const& address) const;

private:
    std::string folder_;
    std::string certificate_;
};

class HttpServer {
public:
    using Script = std::function<HttpAnswer(HttpMessage const& request)>;  // called by threads of the server

    HttpServer(std::string const& address, Script script) : HttpServer(address, "", std::move(script)) {}
    // With a certificate it speaks https.
    HttpServer(std::string const& address, std::string const& certificateFile, Script script);
    ~HttpServer();

    std::vector<HttpMessage> GetRequests() const;  // that came so far

    std::atomic<bool> readsBodies = true;        // or it answers, and hangs up, while the client still sends
    std::atomic<bool> servesOneAtATime = false;  // others wait until the client has hung up

private:
    class Connection;

    void Accept();
    void Serve(int socket);

    Script const script_;
    std::string const certificateFile_;
    int listener_;
    platform::Event stop_;
    std::mutex turn_;
    mutable std::mutex mutex_;
    std::vector<HttpMessage> requests_;
    std::vector<int> sockets_;  // of the open connections
    std::list<std::jthread> connections_;
    std::jthread acceptor_;
};

}  // namespace drv
