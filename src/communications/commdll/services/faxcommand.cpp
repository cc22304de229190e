#include "communications/commdll/services/faxcommand.h"

#include <algorithm>

#include "communications/commdll/devicetext.h"
#include "communications/commdll/settings.h"

namespace drv {

namespace {

// A command, in requests and replies:
//    0  0, 0xD0, encrypted (2; in a reply the status), length of what follows (4)
//    8  length of what follows (4)
//   12  1 (2), 1, 0, 2 with a passcode (2), passcode (4), 0 (4)
//   26  group, command, 0 (2), number of entries (2)
//   32  the answer
constexpr std::size_t kStatus = 2, kPayloadLength = 4, kPayload = 8, kQuestion = 26, kEntryCount = 30,
                      kAnswer = 32;
constexpr std::uint32_t kRequestLength = 20;  // behind the second length
constexpr std::uint32_t kShortAnswer = 24;    // the same of a reply with an answer of 4 bytes

// An entry: identifier (2), name (34), number (54). Texts end at a zero or with their field.
constexpr std::size_t kEntrySize = 90, kNameSize = 34;

constexpr char const* kBoundary = "==KlvTJNGoodLifeBadFood==";
constexpr std::string_view kEnvelopeHeader =
    "\r\nContent-Type: application/xop+xml; charset=utf-8; type=\"application/soap+xml\"";

void Append(ByteBuffer& bytes, std::uint32_t number, int size) {
    while (size-- > 0) {
        auto const byte = static_cast<std::uint8_t>(number >> (8 * size));
        bytes.append(&byte, 1);
    }
}

std::uint32_t Read(ByteBuffer const& bytes, std::size_t at, int size) {
    std::uint32_t number = 0;
    while (size-- > 0) number = number << 8 | bytes.getLpbyte()[at++];
    return number;
}

std::string Envelope() {
    auto const& schemas = GetCommSetting("device-schemas");
    return "\r\n<?xml version=\"1.0\" encoding=\"UTF-8\"?>"
           "<soap-env:Envelope xmlns:soap-env=\"http://www.w3.org/2003/05/soap-envelope\""
           " xmlns:SOAP-ENC=\"http://www.w3.org/2003/05/soap-encoding\""
           " xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\""
           " xmlns:xsd=\"http://www.w3.org/2001/XMLSchema\""
           " xmlns:xop=\"http://www.w3.org/2004/08/xop/include\""
           " xmlns:xmime4=\"http://www.w3.org/2004/11/xmlmime\""
           " xmlns:ns2=\"" +
           schemas +
           "/2009/09/aio-svc/AioCmdBin\""
           " xmlns:ns1=\"" +
           schemas +
           "/2009/09/aio-svc\">"
           "<soap-env:Body><ns1:AioCmdBin><ns1:Data xmime4:contentType=\"application/octet-stream\">"
           "<xop:Include href=\"cid:id3\"/></ns1:Data></ns1:AioCmdBin></soap-env:Body></soap-env:Envelope>";
}

// The binary part of a reply; empty when there is none.
std::string_view FindCommand(std::string_view response) {
    constexpr std::size_t kLongestDelimiter = 72;  // of any message with parts
    auto const envelope = response.find(kEnvelopeHeader);
    if (envelope == response.npos || envelope == 0) return {};
    auto delimiter = response.substr(0, envelope);
    delimiter.remove_prefix(delimiter.rfind('\n') + 1);  // a message may have lines before its first part
    if (delimiter.size() > kLongestDelimiter) return {};

    constexpr std::string_view kElement = "AioCmdBinResponse", kReference = "Include href=\"cid:";
    auto const element = response.find(kElement, envelope + kEnvelopeHeader.size());
    if (element == response.npos) return {};
    auto const reference = response.find(kReference, element + kElement.size());
    if (reference == response.npos) return {};
    std::string const header =
        "Content-Id: <" + std::string(response.substr(reference + kReference.size(), 4)) + ">\r\n\r\n";

    // A zero stands for any byte.
    auto const found = std::search(response.begin(), response.end(), header.begin(), header.end(),
                                   [](char byte, char wanted) { return wanted == 0 || byte == wanted; });
    if (found == response.end()) return {};
    auto const start = static_cast<std::size_t>(found - response.begin()) + header.size();
    auto const end = response.rfind(delimiter);
    return end > start ? response.substr(start, end - start - 1) : std::string_view();
}

CKString TextIn(std::string_view field) { return TextFromDevice(field.substr(0, field.find('\0'))); }

}  // namespace

ByteBuffer BuildFaxRequest(FaxQuestion const& question, std::uint16_t entries,
                           std::optional<std::uint32_t> passcode, BlowFish const* cipher) {
    ByteBuffer command;
    Append(command, 0x00d0, 2);
    Append(command, cipher != nullptr, 2);
    Append(command, kRequestLength + 4, 4);
    Append(command, kRequestLength, 4);
    Append(command, 0x00010100, 4);
    Append(command, passcode ? 2 : 0, 2);
    Append(command, passcode.value_or(0), 4);
    Append(command, 0, 4);
    Append(command, question.group, 1);
    Append(command, question.command, 1);
    Append(command, 0, 2);
    Append(command, entries, 2);
    if (cipher) cipher->Encrypt(std::span(command.getLpbyte(), command.size()).subspan(kPayload));

    // Devices expect each character of this, odd as some are.
    std::string const delimiter = std::string("--") + kBoundary;
    ByteBuffer body;
    body.append(delimiter);
    body.append(kEnvelopeHeader);
    body.append("\r\nContent_Transfer-Encoding: binary\r\nContent-ID: <soap-env:Envelope>\r\n");
    body.append(Envelope());
    body.append(delimiter);
    body.append(
        "\r\nContent-Type: application/octet-stream\r\nContent-Transfer-Encoding: binary\r\n"
        "Content-ID: <id3>\r\n\r\n");
    body.append(command.View());
    body.append("\r\n" + delimiter + "--");
    return body;
}

CKString GetFaxContentType() {
    return KelvoUtilities::SafeFormatString(
        "multipart/related; charset=utf-8; boundary=\"%s\"; type=\"application/xop+xml\"; "
        "start=\"<soap-env:Envelope>\"; start-info=\"application/soap+xml\"",
        kBoundary);
}

FaxReply::FaxReply(std::string_view response, FaxQuestion const& question, BlowFish const* cipher) {
    command_.append(FindCommand(response));
    isGood_ = Check(question, cipher);
}

bool FaxReply::Check(FaxQuestion const& question, BlowFish const* cipher) {
    if (command_.size() < kPayload) return false;
    status_ = static_cast<std::uint16_t>(Read(command_, kStatus, 2));
    if (status_ != 0) return false;

    bool const isList = question.group == kWhichEntries.group && question.command == kWhichEntries.command;
    std::size_t const announced = Read(command_, kPayloadLength, 4);
    std::size_t const shortest = kAnswer - kPayload + (isList ? 0 : 4);
    auto const payload = std::span(command_.getLpbyte(), command_.size()).subspan(kPayload);
    if (announced < shortest || payload.size() < shortest) return false;
    // The cipher takes whole blocks of 8 bytes, so the last one may reach beyond what was announced.
    if (cipher) cipher->Decrypt(payload.first(std::min(payload.size(), announced + 7)));

    if (Read(command_, kQuestion, 1) != question.group ||
        Read(command_, kQuestion + 1, 1) != question.command)
        return false;
    std::uint32_t const length = Read(command_, kPayload, 4);
    if (!isList) return length == kShortAnswer;
    return length > kRequestLength && length >= kRequestLength + Read(command_, kEntryCount, 2) * kEntrySize;
}

std::uint16_t FaxReply::GetNumberOfEntries() const {
    return static_cast<std::uint16_t>(Read(command_, kAnswer, 2));
}

bool FaxReply::IsPasscodeRequired() const { return Read(command_, kAnswer + 1, 1) == 1; }

std::vector<FaxEntry> FaxReply::GetEntries(std::size_t most) const {
    // A device may announce more than it sends.
    std::size_t const count = std::min(
        {most, std::size_t{Read(command_, kEntryCount, 2)}, (command_.size() - kAnswer) / kEntrySize});
    std::vector<FaxEntry> entries;
    for (std::size_t i = 0; i < count; ++i) {
        std::size_t const at = kAnswer + i * kEntrySize;
        auto const entry = command_.View().substr(at, kEntrySize);
        entries.push_back({static_cast<std::uint16_t>(Read(command_, at, 2)),
                           TextIn(entry.substr(2, kNameSize)), TextIn(entry.substr(2 + kNameSize))});
    }
    return entries;
}

}  // namespace drv
