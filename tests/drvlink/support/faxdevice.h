// A device with a fax address book, at an address of this computer. The test needs a network of its own.
#pragma once

#include <cstdlib>
#include <fstream>

#include "communications/commdll/services/faxcommand.h"
#include "drvlink/support/httpserver.h"

namespace drv {

inline constexpr char const* kDeviceAddress = "127.0.0.1";

// Puts the most significant byte first and drops whatever does not fit: BigEndian(258, 2) gives
// the bytes 1 and 2. The size must not exceed 4, the width of the number.
inline std::string BigEndian(std::uint32_t number, int size) {
    std::string bytes;
    while (size-- > 0) bytes += static_cast<char>(number >> (8 * size));
    return bytes;
}

// Cuts longer text and fills shorter text with zero bytes, so text of the full size has no
// terminator.
inline std::string Padded(std::string_view text, std::size_t size) {
    std::string padded(size, '\0');
    text.copy(padded.data(), size);
    return padded;
}

// What the service of a device answers, and what it was asked last.
class FaxDevice {
public:
    // For clients in this process.
    static void StoreSecrets() {
        // Replaces the whole file, so settings that others append must be written afterwards. The
        // key is the hexadecimal form of the bytes in Run; change both together.
        std::ofstream(std::string(std::getenv("DRV_ROOT")) + "/drvlink.ini")
            << "fax-key = 0123456789abcd\nfax-passcode-scrambler = 01020304\n";
    }

    explicit FaxDevice(bool isEncrypted)
        : isEncrypted_(isEncrypted),
          server_(kDeviceAddress, [this](HttpMessage const& m) { return Answer(m); }) {}

    // An entry takes 2 + 34 + 54 = 90 bytes. Add entries before the first question, since Answer
    // reads them on a server thread without a lock.
    void AddEntry(std::uint32_t identifier, std::string const& name, std::string const& number) {
        entries_.push_back(BigEndian(identifier, 2) + Padded(name, 34) + Padded(number, 54));
    }
    int GetNumberOfQuestions() const { return static_cast<int>(server_.GetRequests().size()); }

    std::uint32_t status = 0;
    char echoedCommand = 0;           // in place of the one that was asked
    std::size_t bytesKept = 1 << 20;  // of the binary answer
    std::string delimiter = "--b";
    std::string passcode;    // of the last question
    std::string head, body;  // of the last request

private:
    HttpAnswer Answer(HttpMessage const& request) {
        head = request.head;
        body = request.body;
        // The 32-byte command follows the last such part header, whose marker is 9 characters
        // long.
        auto command = body.substr(body.rfind("<id3>\r\n\r\n") + 9, 32);
        Run(&BlowFish::Decrypt, command);
        passcode = command.substr(16, 6);
        char const group = command[26], code = command[27];
        std::string answer = BigEndian(static_cast<std::uint32_t>(entries_.size()), 2) + "xx";
        std::uint32_t count = 0;
        // The explicit length is needed because the literal begins with a zero byte, which would
        // otherwise end it at once.
        if (code == 7) answer = std::string("\0\1xx", 4);
        if (code == 3 && group == 1) {
            // The casts prevent sign extension: bytes 1 and 144 make 256 + 144 = 400. This number
            // is echoed as asked, while the answer carries all entries.
            count = static_cast<std::uint8_t>(command[30]) << 8 | static_cast<std::uint8_t>(command[31]);
            answer.clear();
            for (auto const& entry : entries_) answer += entry;
        }
        // The length counts what follows its own four bytes: 14 + 1 + 1 + 2 + 2 = 20, plus the
        // answer, without the padding added next.
        std::string payload = BigEndian(static_cast<std::uint32_t>(20 + answer.size()), 4) + Padded("", 14) +
                              group + (echoedCommand ? echoedCommand : code) + BigEndian(0, 2) +
                              BigEndian(count, 2) + answer;
        // Blowfish works on blocks of 8 bytes. Two entries make 24 + 180 = 204 bytes, padded to
        // 208.
        payload.resize((payload.size() + 7) / 8 * 8);
        std::string reply = std::string("\0\xd0", 2) + BigEndian(status, 2) +
                            BigEndian(static_cast<std::uint32_t>(payload.size()), 4) + payload;
        Run(&BlowFish::Encrypt, reply);
        return Reply(
            200,
            (isEncrypted_ ? "\r\n" : "") + delimiter +  // both are good
                "\r\nContent-Type: application/xop+xml; charset=utf-8; type=\"application/soap+xml\"\r\n\r\n"
                "<ns1:AioCmdBinResponse><xop:Include href=\"cid:id42\"/></ns1:AioCmdBinResponse>\r\n" +
                delimiter + "\r\nContent-Id: <id42>\r\n\r\n" + reply.substr(0, bytesKept) + "\r\n" +
                delimiter + "--");
    }
    // Works in place and leaves the first 8 bytes, the header, in clear. Without encryption it
    // changes nothing, so Answer calls it either way.
    void Run(void (BlowFish::*direction)(std::span<std::uint8_t>) const, std::string& command) const {
        auto* const bytes = reinterpret_cast<std::uint8_t*>(command.data());
        if (isEncrypted_)
            (BlowFish("\x01\x23\x45\x67\x89\xab\xcd").*
             direction)(std::span(bytes, command.size()).subspan(8));
    }

    bool const isEncrypted_;
    std::vector<std::string> entries_;
    // Declared last so that the other members exist before a request can reach Answer, and outlive
    // the server's threads.
    HttpServer server_;
};

}  // namespace drv
