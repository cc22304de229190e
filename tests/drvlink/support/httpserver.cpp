/*
 * Runs a small HTTP or HTTPS server whose answers come from a script, and makes the certificates
 * for it with the openssl command. One thread accepts clients and starts another for each, which
 * reads a single request, records it, asks the script and writes the answer. The mutex guards the
 * recorded requests and the list of open sockets. Shutdown depends on order: stop accepting, wake
 * the blocked clients, join them, then close the listener.
 */
#include "drvlink/support/httpserver.h"

#include <gtest/gtest.h>
#include <openssl/ssl.h>
#include <poll.h>
#include <signal.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>

#include "platform/network.h"

namespace drv {

// Each line in headers must end with its own line break, since the blank line follows directly.
// Closing is announced because Serve handles one request per connection.
HttpAnswer Reply(int status, std::string const& body, std::string const& headers) {
    return {"HTTP/1.1 " + std::to_string(status) + " Scripted\r\nContent-Length: " +
            std::to_string(body.size()) + "\r\nConnection: close\r\n" + headers + "\r\n" + body};
}

TestAuthority::TestAuthority() : folder_(std::getenv("DRV_ROOT")), certificate_(folder_ + "/authority.pem") {
    char const* const command =
        "cd \"$DRV_ROOT\" && "
        "openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -days 2 "
        "-subj '/CN=Test authority' -keyout authority.key -out authority.pem 2>/dev/null";
    EXPECT_EQ(std::system(command), 0) << command;
}

// Appends, so that settings already in the file survive.
void TestAuthority::BecomeTrusted() const {
    std::ofstream(folder_ + "/drvlink.ini", std::ios::app)
        << "certificate-authorities = " << certificate_ << "\n";
}

// The resulting file holds the certificate followed by its key, because Connection loads both from
// one path. The address goes into subjectAltName, where clients look when they connect by IP.
std::string TestAuthority::Certify(std::string const& address) const {
    std::string const file = address + ".pem";
    std::string const command =
        "cd \"$DRV_ROOT\" && "
        "openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -days 2 "
        "-subj '/CN=Test server' -addext subjectAltName=IP:" +
        address + " -CA authority.pem -CAkey authority.key -keyout " + file + ".key -out " + file +
        " 2>/dev/null && cat " + file + ".key >> " + file;
    EXPECT_EQ(std::system(command.c_str()), 0) << command;
    return folder_ + "/" + file;
}

// A client's connection, in clear or secure.
class HttpServer::Connection {
public:
    // The socket stays the property of Serve, which closes it after this object is gone.
    Connection(int socket, std::string const& certificateFile) : socket_(socket) {
        if (certificateFile.empty()) return;
        context_ = SSL_CTX_new(TLS_server_method());
        SSL_CTX_use_certificate_chain_file(context_, certificateFile.c_str());
        SSL_CTX_use_PrivateKey_file(context_, certificateFile.c_str(), SSL_FILETYPE_PEM);
        secure_ = SSL_new(context_);
        SSL_set_fd(secure_, socket_);
        // After a failed handshake Read gives up at once, so such a client is never recorded.
        isOpen_ = SSL_accept(secure_) == 1;
    }
    ~Connection() {
        if (secure_ && isOpen_) SSL_shutdown(secure_);
        // Both calls accept null, which is what a connection in clear passes.
        SSL_free(secure_);
        SSL_CTX_free(context_);
    }

    bool Read(HttpMessage& request, bool withBody) {
        std::string bytes;
        while (bytes.find("\r\n\r\n") == bytes.npos)
            if (!ReadMore(bytes)) return false;
        auto const headEnd = bytes.find("\r\n\r\n") + 4;
        auto const field = bytes.find("Content-Length: ");
        // A missing field gives npos and one inside the body lies beyond headEnd; both count as
        // length 0.
        auto const length = field < headEnd ? std::stoul(bytes.substr(field + 16)) : 0;
        while (withBody && bytes.size() < headEnd + length)
            if (!ReadMore(bytes)) return false;
        // The head keeps the line break of its last line but not the blank line: of the 18 bytes
        // of a bare "GET / HTTP/1.1" request it keeps 16.
        request = {bytes.substr(0, headEnd - 2), bytes.substr(headEnd)};
        return true;
    }

    // Repeats because send may take only a part, and gives up quietly when the client has gone.
    void Write(std::string const& bytes) {
        for (std::size_t sent = 0; sent < bytes.size();) {
            auto const left = bytes.size() - sent;
            auto const count = secure_ ? SSL_write(secure_, bytes.data() + sent, static_cast<int>(left))
                                       : static_cast<int>(send(socket_, bytes.data() + sent, left, 0));
            if (count <= 0) return;
            sent += static_cast<std::size_t>(count);
        }
    }

private:
    bool ReadMore(std::string& bytes) {
        char piece[16384];
        if (!isOpen_) return false;
        auto const count = secure_ ? SSL_read(secure_, piece, sizeof piece)
                                   : static_cast<int>(recv(socket_, piece, sizeof piece, 0));
        if (count > 0) bytes.append(piece, static_cast<std::size_t>(count));
        return count > 0;
    }

    int const socket_;
    SSL_CTX* context_ = nullptr;
    SSL* secure_ = nullptr;
    bool isOpen_ = true;
};

HttpServer::HttpServer(std::string const& address, std::string const& certificateFile, Script script)
    : script_(std::move(script)), certificateFile_(certificateFile) {
    auto place = platform::AddressFromText(address).value();
    place.SetPort(certificateFile.empty() ? 80 : 443);
    listener_ = platform::OpenSocket(place.family, platform::kStreamSocket, 0);
    EXPECT_EQ(platform::BindSocket(listener_, place), 0) << address;
    platform::ListenOnSocket(listener_, 64);
    // Started last, when the script and the listener are ready. Clients can connect as soon as the
    // constructor returns.
    acceptor_ = std::jthread([this] { Accept(); });
}

HttpServer::~HttpServer() {
    // Wakes both the poll in Accept and any Serve that keeps silence. Once the acceptor is joined,
    // no further connection can appear.
    stop_.Set();
    acceptor_.join();
    {
        // Shutting down ends reads that would block forever. The lock must be released before the
        // threads are joined, because Serve needs it to finish.
        std::lock_guard const hold(mutex_);
        for (int const socket : sockets_) shutdown(socket, SHUT_RDWR);
    }
    connections_.clear();  // waits for them
    close(listener_);
}

std::vector<HttpMessage> HttpServer::GetRequests() const {
    std::lock_guard const hold(mutex_);
    return requests_;
}

void HttpServer::Accept() {
    sigset_t signals;  // a client that has gone away ends a connection of this server, not the process
    sigemptyset(&signals);
    sigaddset(&signals, SIGPIPE);
    // Threads inherit this mask, so it must be set before the first connection starts.
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);
    while (true) {
        pollfd waits[] = {{listener_, POLLIN, 0}, {stop_.GetDescriptor(), POLLIN, 0}};
        poll(waits, 2, -1);
        if (waits[1].revents) return;
        int const socket = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC);
        if (socket < 0) continue;
        std::lock_guard const hold(mutex_);
        // Listed before its thread starts, so that Serve finds it to erase.
        sockets_.push_back(socket);
        connections_.emplace_back([this, socket] { Serve(socket); });
    }
}

void HttpServer::Serve(int socket) {
    {
        std::unique_lock turn(turn_, std::defer_lock);
        // Held from the handshake to the end of the connection, so other clients wait even for
        // their handshake.
        if (servesOneAtATime) turn.lock();
        Connection connection(socket, certificateFile_);
        HttpMessage request;
        if (connection.Read(request, readsBodies)) {
            {
                std::lock_guard const hold(mutex_);
                requests_.push_back(request);
            }
            // Runs without the mutex, so scripts may run at the same time unless clients are
            // served one at a time. The request is already recorded, so a client that has its
            // answer finds it counted.
            auto const answer = script_(request);
            connection.Write(answer.bytes);
            if (answer.keepsSilence) stop_.Wait(std::chrono::milliseconds(-1));
        }
    }
    std::lock_guard const hold(mutex_);
    // Erased before closing and under the lock: the system may reuse the number at once, and the
    // destructor would shut down the wrong connection.
    std::erase(sockets_, socket);
    close(socket);
}

}  // namespace drv
