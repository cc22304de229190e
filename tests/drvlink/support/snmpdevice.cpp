/*
 * Plays an SNMP device on a UDP socket, with its own small encoder and decoder for the nested
 * tag-length-contents items of the protocol. One thread runs the device: Run waits for datagrams
 * and due answers, Receive decodes and records a request and picks the fault, AnswerTo looks up or
 * changes the values, and Send writes the answer with a chosen source address. Only that thread
 * touches the queue of due answers, so it needs no lock; the recorded requests are read by the
 * test's threads too and have one.
 */
#include "drvlink/support/snmpdevice.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstring>
#include <iomanip>
#include <sstream>
#include <stdexcept>

namespace drv {

namespace {

// Up to 127 the length is a single byte. Above that come 0x82 and two bytes, high one first: 200
// bytes of contents give 82 00 C8. Contents must stay below 65536 bytes.
std::string Item(int tag, std::string const& contents) {
    std::string item(1, static_cast<char>(tag));
    if (contents.size() > 0x7f) item += {static_cast<char>(0x82), static_cast<char>(contents.size() >> 8)};
    return item + static_cast<char>(contents.size()) + contents;
}

// Takes the first item off the bytes.
SnmpValue TakeItem(std::string_view& bytes) {
    // The bytes must hold a whole item, as nothing here checks the length against them. The
    // contents are copied, and the view moves on to the next item, so calls in a row read
    // neighbours in order.
    int const tag = static_cast<unsigned char>(bytes[0]);
    std::size_t length = static_cast<unsigned char>(bytes[1]), start = 2;
    if (length & 0x80) {
        // The low seven bits count the length bytes that follow: 82 01 2C is a length of 300, and
        // the contents start at byte 4.
        std::size_t const lengthBytes = length & 0x7f;
        for (length = 0; start < 2 + lengthBytes; ++start)
            length = length << 8 | static_cast<unsigned char>(bytes[start]);
    }
    SnmpValue item{tag, std::string(bytes.substr(start, length))};
    bytes.remove_prefix(start + length);
    return item;
}

// The first byte is read as signed and brings the sign, the others are shifted in below it: FF 7F
// gives -1, then -129. There must be at least one byte; of more than four, the last four count.
std::int32_t Number(SnmpValue const& integer) {
    std::int32_t number = static_cast<signed char>(integer.contents[0]);
    for (std::size_t i = 1; i < integer.contents.size(); ++i)
        number = static_cast<std::int32_t>(static_cast<std::uint32_t>(number) << 8 |
                                           static_cast<unsigned char>(integer.contents[i]));
    return number;
}

// After each number `at` lands on the dot, which the loop's own step then skips. An empty text
// gives no numbers; a part that doesn't start with a number makes stoul throw.
std::vector<std::uint32_t> Numbers(std::string const& dotted) {
    std::vector<std::uint32_t> numbers;
    for (std::size_t at = 0; at < dotted.size(); ++at) {
        std::size_t digits;
        numbers.push_back(static_cast<std::uint32_t>(std::stoul(dotted.substr(at), &digits)));
        at += digits;
    }
    return numbers;
}

// Each byte brings seven bits, and a set high bit says that the number goes on. 2B 82 37 becomes
// 43 and 2 * 128 + 55 = 311, and as 43 splits into 1 and 3, the text is "1.3.311".
std::string Dotted(std::string const& encoded) {
    std::string dotted;
    std::uint32_t number = 0;
    for (unsigned char byte : encoded) {
        number = number << 7 | (byte & 0x7f);
        if (byte & 0x80) continue;
        if (dotted.empty()) {  // the first two numbers share one
            dotted = std::to_string(number / 40);
            number %= 40;
        }
        dotted += '.';
        dotted += std::to_string(number);
        number = 0;
    }
    return dotted;
}

std::string IntegerItem(std::int64_t number) { return Item(2, SnmpValue::Integer(number).contents); }

// Refuses a request of version 3: for one in clear the asker has to know the device's engine, for an
// encrypted one the time there.
std::string Report(std::string_view request) {
    // `whole` and `header` are named strings because `rest` only looks into them; a view of a
    // temporary would dangle. The items are taken in the order of the message, and some only to
    // get past them.
    std::string const whole = TakeItem(request).contents;
    std::string_view rest = whole;
    TakeItem(rest);
    std::string const header = TakeItem(rest).contents;
    TakeItem(rest);
    // What is left starts with a sequence if the request is in clear, and with a string of bytes
    // if it is encrypted.
    bool const isClear = rest[0] == 0x30;
    rest = header;
    std::string const id = TakeItem(rest).contents;
    std::string const zero = IntegerItem(0), one = IntegerItem(1), empty = Item(4, "");
    std::string const engine = Item(4, "\x80 a fake engine");
    std::string const reason =
        SnmpValue::Identifier(isClear ? "1.3.6.1.6.3.15.1.1.4.0" : "1.3.6.1.6.3.15.1.1.2.0").contents;
    std::string const reasons = Item(0x30, Item(0x30, Item(6, reason) + Item(0x41, "\x01")));
    return Item(0x30, IntegerItem(3) +
                          Item(0x30, Item(2, id) + IntegerItem(2048) + Item(4, {'\0'}) + IntegerItem(3)) +
                          Item(4, Item(0x30, engine + one + one + empty + empty + empty)) +
                          Item(0x30, engine + empty + Item(0xa8, zero + zero + zero + reasons)));
}

in_addr AddressOf(std::string const& text) {
    in_addr address;
    if (inet_pton(AF_INET, text.c_str(), &address) != 1) throw std::runtime_error("no address: " + text);
    return address;
}

}  // namespace

// Writes the shortest two's complement form, lowest byte first and each further one in front. It
// stops when the rest is nothing but the sign of the top byte: 128 needs a second round and gives
// 00 80, since 80 alone would be -128. Zero still gives one byte.
SnmpValue SnmpValue::Integer(std::int64_t number, int tag) {
    std::string contents;
    do {
        contents.insert(contents.begin(), static_cast<char>(number));
        number >>= 8;
    } while (number != (contents[0] & 0x80 ? -1 : 0));
    return {tag, contents};
}

// The reverse of Dotted, for identifiers of at least two numbers: 1.3 merges into 43. Leading
// groups of zeros are left out, but the last group is written even for 0. So 311 becomes 82 37.
SnmpValue SnmpValue::Identifier(std::string const& dotted) {
    auto numbers = Numbers(dotted);
    numbers[1] += 40 * numbers[0];
    std::string contents;
    for (std::size_t i = 1; i < numbers.size(); ++i)
        for (int shift = 28; shift >= 0; shift -= 7)
            if (shift == 0 || numbers[i] >> shift)
                contents += static_cast<char>((numbers[i] >> shift & 0x7f) | (shift ? 0x80 : 0));
    return {6, contents};
}

// Built from the inside out, because each item's length stands before its contents.
std::string SnmpMessage::Encode() const {
    std::string list;
    for (auto const& [identifier, value] : items)
        list +=
            Item(0x30, Item(6, SnmpValue::Identifier(identifier).contents) + Item(value.tag, value.contents));
    return Item(0x30, IntegerItem(version) + Item(4, community) +
                          Item(kind, IntegerItem(requestId) + IntegerItem(errorStatus) +
                                         IntegerItem(errorStatus ? 1 : 0) + Item(0x30, list)));
}

SnmpMessage SnmpMessage::Decode(std::string_view bytes) {
    SnmpMessage message;
    auto const whole = TakeItem(bytes);
    std::string_view rest = whole.contents;
    message.version = Number(TakeItem(rest));
    // The rest of another version is laid out differently, so the other fields keep their
    // defaults.
    if (message.version != 0) return message;
    message.community = TakeItem(rest).contents;
    auto const pdu = TakeItem(rest);
    message.kind = pdu.tag;
    rest = pdu.contents;
    message.requestId = Number(TakeItem(rest));
    // Error status and error index say nothing in a request and are dropped.
    TakeItem(rest);
    TakeItem(rest);
    auto const list = TakeItem(rest);
    for (rest = list.contents; !rest.empty();) {
        auto const varbind = TakeItem(rest);
        std::string_view parts = varbind.contents;
        auto const identifier = Dotted(TakeItem(parts).contents);
        message.items.emplace_back(identifier, TakeItem(parts));
    }
    return message;
}

// The n-th word of a line belongs to row n, which takes the place of the star: "1.2.* 5 - x0aff"
// sets 1.2.1 to the number 5, leaves 1.2.2 out and sets 1.2.3 to the bytes 0A FF. Without a star
// all words go to one name, and the last one stays.
SnmpValues ReadSnmpValues(std::string const& table) {
    SnmpValues values;
    std::istringstream lines(table);
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string identifier, word;
        words >> identifier;
        if (identifier.empty() || identifier[0] == '#') continue;
        for (int row = 1; words >> std::ws && words.peek() != EOF; ++row) {
            auto const star = identifier.find('*');
            auto const name =
                identifier.substr(0, star) + (star == identifier.npos ? "" : std::to_string(row));
            if (words.peek() == '"') {
                words >> std::quoted(word);
                values[name] = SnmpValue::Text(word);
                continue;
            }
            words >> word;
            if (word == "-") continue;
            if (word[0] != 'x') {
                values[name] = SnmpValue::Integer(std::stoll(word));
                continue;
            }
            std::string bytes;
            for (std::size_t i = 1; i < word.size(); i += 2)
                bytes += static_cast<char>(std::stoi(word.substr(i, 2), nullptr, 16));
            values[name] = SnmpValue::Text(bytes);
        }
    }
    return values;
}

SnmpDevice::SnmpDevice(std::string const& address, std::uint16_t port)
    : socket_(socket(AF_INET, SOCK_DGRAM, 0)), stop_(eventfd(0, 0)) {
    int const on = 1;
    setsockopt(socket_, IPPROTO_IP, IP_PKTINFO, &on, sizeof on);
    sockaddr_in own{};
    own.sin_family = AF_INET;
    own.sin_port = htons(port);
    own.sin_addr = AddressOf(address);
    socklen_t size = sizeof own;
    if (bind(socket_, reinterpret_cast<sockaddr*>(&own), size) != 0)
        throw std::runtime_error("the port of the device is taken");
    // For port 0 the system has picked one, and Port() has to name it.
    getsockname(socket_, reinterpret_cast<sockaddr*>(&own), &size);
    port_ = ntohs(own.sin_port);
    thread_ = std::thread([this] { Run(); });
}

// The thread uses both descriptors, so they are closed after it has ended. Answers that are still
// due are dropped.
SnmpDevice::~SnmpDevice() {
    eventfd_write(stop_, 1);
    thread_.join();
    close(stop_);
    close(socket_);
}

std::vector<SnmpMessage> SnmpDevice::Requests() const {
    std::lock_guard const hold(mutex_);
    return requests_;
}

void SnmpDevice::Run() {
    for (;;) {
        int wait = -1;
        if (!due_.empty()) {
            auto const left = due_.begin()->first - Clock::now();
            // Rounded up, so that poll doesn't wake just before the time and spin with a wait of
            // 0. An answer that is overdue gives 0, not a negative number, which would mean
            // forever.
            wait = std::max(0, static_cast<int>(std::chrono::ceil<std::chrono::milliseconds>(left).count()));
        }
        pollfd watched[] = {{stop_, POLLIN, 0}, {socket_, POLLIN, 0}};
        poll(watched, 2, wait);
        if (watched[0].revents) return;
        while (!due_.empty() && due_.begin()->first <= Clock::now()) {
            Send(due_.begin()->second);
            due_.erase(due_.begin());
        }
        if (watched[1].revents) Receive();
    }
}

void SnmpDevice::Receive() {
    char bytes[2048], control[256];
    sockaddr_in asker;
    iovec part{bytes, sizeof bytes};
    msghdr datagram{&asker, sizeof asker, &part, 1, control, sizeof control, 0};
    auto const length = recvmsg(socket_, &datagram, 0);
    if (length <= 0) return;
    Answer answer;
    answer.to = asker;
    for (cmsghdr* header = CMSG_FIRSTHDR(&datagram); header; header = CMSG_NXTHDR(&datagram, header))
        if (header->cmsg_type == IP_PKTINFO)
            answer.from = reinterpret_cast<in_pktinfo*>(CMSG_DATA(header))->ipi_spec_dst;
    std::string_view const message(bytes, static_cast<std::size_t>(length));
    auto const request = SnmpMessage::Decode(message);
    {
        // Recorded before any answer goes out, so a test that has its answer also finds the
        // request. Those that stay unanswered are recorded as well.
        std::lock_guard const hold(mutex_);
        requests_.push_back(request);
    }
    Fault const chosen = fault(request);
    // A report goes out at once, and nothing follows it, because `isKnown` is false for version 3.
    if (request.version == 3 && hasVersion3 && chosen != kSilent) {
        answer.bytes = Report(message);
        Send(answer);
    }
    bool const isKnown = request.version == 0 && (community.empty() || request.community == community);
    if (chosen == kSilent || !isKnown) return;
    SnmpMessage reply = AnswerTo(request, chosen == kSameIdentifier);
    if (chosen == kForeignId) reply.requestId ^= 1;
    if (chosen == kForeignSender) answer.from = AddressOf("127.0.0.9");
    answer.bytes = reply.Encode();
    if (chosen == kCutShort) answer.bytes.resize(answer.bytes.size() / 2);
    if (chosen == kTwice) Send(answer);
    if (chosen == kAfterAStranger) Send({std::string(2000, 'x'), AddressOf("127.0.0.9"), asker});
    // Even an answer without delay goes through the queue, and Run sends it in its next round. A
    // late one thus doesn't hold up requests that come meanwhile.
    due_.emplace(Clock::now() + (chosen == kLate ? delay : delay.zero()), std::move(answer));
}

// The request itself is turned into the reply and so keeps its id, version and community. A SET
// stores the value first and then finds it like a GET. The first item without an object ends the
// work with an error, which is also how a walk by GETNEXT learns of the end.
SnmpMessage SnmpDevice::AnswerTo(SnmpMessage reply, bool staysInPlace) {
    constexpr int kGetNext = 0xa1, kReply = 0xa2, kSet = 0xa3, kNoSuchName = 2;
    for (auto& [identifier, value] : reply.items) {
        if (reply.kind == kSet) values[identifier] = value;
        auto found = values.find(identifier);
        // Gives the first object behind the identifier, which needn't be in the map itself: with
        // 1.3.1 and 1.3.10 there, 1.3.2 leads to 1.3.10.
        if (reply.kind == kGetNext && !staysInPlace) found = values.upper_bound(identifier);
        if (found == values.end()) {
            reply.errorStatus = kNoSuchName;
            break;
        }
        std::tie(identifier, value) = *found;
    }
    reply.kind = kReply;
    return reply;
}

// The control message sets the source address, so one socket can answer as any address of this
// machine. The result of sendmsg isn't looked at.
void SnmpDevice::Send(Answer const& answer) const {
    iovec part{const_cast<char*>(answer.bytes.data()), answer.bytes.size()};
    alignas(cmsghdr) char control[CMSG_SPACE(sizeof(in_pktinfo))] = {};
    msghdr datagram{
        const_cast<sockaddr_in*>(&answer.to), sizeof answer.to, &part, 1, control, sizeof control, 0};
    cmsghdr* const header = CMSG_FIRSTHDR(&datagram);
    header->cmsg_level = IPPROTO_IP;
    header->cmsg_type = IP_PKTINFO;
    header->cmsg_len = CMSG_LEN(sizeof(in_pktinfo));
    reinterpret_cast<in_pktinfo*>(CMSG_DATA(header))->ipi_spec_dst = answer.from;
    sendmsg(socket_, &datagram, 0);
}

// Compared as text, 1.3.10 would come before 1.3.2, and GETNEXT would walk in the wrong order. A
// shorter identifier comes before those that extend it.
bool IdentifierOrder::operator()(std::string const& left, std::string const& right) const {
    return Numbers(left) < Numbers(right);
}

}  // namespace drv
