// A device that speaks SNMP version 1, for tests: a map of values, and the faults that real devices and
// networks show. It answers from the address that it was asked at, on a thread of its own.
#pragma once

#include <netinet/in.h>

#include <chrono>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

namespace drv {

struct SnmpValue {
    int tag = 5;           // NULL
    std::string contents;  // as encoded

    static SnmpValue Integer(std::int64_t number, int tag = 2);
    static SnmpValue Text(std::string bytes) { return {4, std::move(bytes)}; }
    static SnmpValue Identifier(std::string const& dotted);
};

struct SnmpMessage {
    int kind = 0;  // GET 0xa0, GETNEXT 0xa1, reply 0xa2, SET 0xa3
    std::string community = "public";
    std::int32_t requestId = 0;
    int errorStatus = 0;
    std::vector<std::pair<std::string, SnmpValue>> items;  // identifiers as dotted text
    int version = 0;

    std::string Encode() const;
    static SnmpMessage Decode(std::string_view bytes);  // well formed; of other versions only the number
};

struct IdentifierOrder {  // number by number
    bool operator()(std::string const& left, std::string const& right) const;
};

using SnmpValues = std::map<std::string, SnmpValue, IdentifierOrder>;  // by dotted identifier

// Reads a table as tests/data/printer.txt, which says how it is written.
SnmpValues ReadSnmpValues(std::string const& table);

class SnmpDevice {
public:
    enum Fault {
        kNone,
        kSilent,
        kLate,  // after `delay`
        kTwice,
        kForeignId,
        kForeignSender,   // 127.0.0.9
        kAfterAStranger,  // who has sent more than any answer may have
        kCutShort,
        kSameIdentifier,  // GETNEXT gives the object that it was asked from
    };
    using Clock = std::chrono::steady_clock;

    explicit SnmpDevice(std::string const& address = "0.0.0.0", std::uint16_t port = 161);
    ~SnmpDevice();

    // Set these before the first request.
    SnmpValues values;
    std::string community;     // others are not answered; empty: all are
    bool hasVersion3 = false;  // says who it is; those who know that hear that their clock is wrong
    std::function<Fault(SnmpMessage const&)> fault = [](SnmpMessage const&) { return kNone; };
    std::chrono::milliseconds delay{100};

    std::vector<SnmpMessage> Requests() const;  // all that have arrived, oldest first
    std::uint16_t Port() const { return port_; }

private:
    struct Answer {
        std::string bytes;
        in_addr from;
        sockaddr_in to;
    };

    void Run();
    void Receive();
    SnmpMessage AnswerTo(SnmpMessage request, bool staysInPlace);
    void Send(Answer const& answer) const;

    int socket_;
    int stop_;
    std::uint16_t port_;
    mutable std::mutex mutex_;
    std::vector<SnmpMessage> requests_;
    std::multimap<Clock::time_point, Answer> due_;
    std::thread thread_;
};

}  // namespace drv
