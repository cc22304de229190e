#include "communications/commdll/services/faxaddressbook.h"

#include "base/exception.h"
#include "base/number.h"
#include "communications/commdll/http/khttp.h"
#include "communications/commdll/settings.h"

namespace drv {

namespace {

constexpr std::size_t kMostRecipients = 200;
constexpr std::size_t kKeySize = 7;
constexpr std::size_t kScramblerSize = 4;

constexpr char const* kEntities[][2] = {
    {"&", "&amp;"}, {"<", "&lt;"}, {">", "&gt;"}, {"\"", "&quot;"}, {"'", "&apos;"}};

// Empty when the setting isn't that many bytes in hexadecimal digits.
std::string ReadSecret(char const* setting, std::size_t size) {
    ByteBuffer bytes;
    ByteBuffer::ConvertHexBinaryStringToByteBuffer(CKString(GetCommSetting(setting)), bytes);
    return bytes.size() == size ? std::string(bytes.View()) : std::string();
}

template <std::size_t kSize>
bool CopyText(CKString const& text, char16_t (&field)[kSize]) {  // whether all of it fits
    return text.View().copy(field, kSize - 1) == text.View().size();
}

}  // namespace

KFernhollow::KFernhollow(CKString const& address, bool encrypted, std::uint32_t timeoutMs)
    : address_(address),
      isEncrypted_(encrypted),
      timeoutMs_(timeoutMs),
      secret_(encrypted ? ReadSecret("fax-key", kKeySize)
                        : ReadSecret("fax-passcode-scrambler", kScramblerSize)) {}

void KFernhollow::SetPassword(CKString const& passcode) {
    auto number = static_cast<std::uint32_t>(Number(passcode).GetInt64Value());
    if (!isEncrypted_)
        for (std::size_t i = 0; i < secret_.size(); ++i)
            number ^= static_cast<std::uint32_t>(static_cast<std::uint8_t>(secret_[i])) << (24 - 8 * i);
    passcode_ = number;
}

bool KFernhollow::IsPasswordRequired() {
    auto const reply = Ask(kIsPasscodeRequired, 0, {});
    return reply.IsGood() ? reply.IsPasscodeRequired() : reply.HasCommand();
}

bool KFernhollow::IsPasswordValid(CKString const& passcode) {
    SetPassword(passcode);
    Ask(kHowManyEntries, 0, passcode_);
    passcode_.reset();
    return status_ == E_STATUS_SUCCESS;
}

KFernhollow::E_STATUS KFernhollow::GetDeviceFaxAddressBook(
    std::vector<SharedPtr<FAX_RECIPIENT>>& recipients) {
    recipients.clear();
    if (!IsReady()) return status_;
    auto const count = Ask(kHowManyEntries, 0, passcode_);
    if (!count.IsGood()) return status_;
    auto const reply = Ask(kWhichEntries, count.GetNumberOfEntries(), passcode_);
    if (!reply.IsGood()) return status_;
    for (auto& entry : reply.GetEntries(kMostRecipients)) {
        auto recipient = MakeShared<FAX_RECIPIENT>();
        recipient->identifier = entry.identifier;
        CopyText(entry.name, recipient->name);
        entry.number.Replace("-", ",");
        // A part of a number is somebody else's.
        if (CopyText(entry.number, recipient->number)) recipients.push_back(std::move(recipient));
    }
    return status_;
}

FaxReply KFernhollow::Ask(FaxQuestion const& question, std::uint16_t entries,
                          std::optional<std::uint32_t> passcode) {
    BlowFish const cipher(secret_);
    BlowFish const* const usedCipher = isEncrypted_ ? &cipher : nullptr;
    bool const needsSecret = isEncrypted_ || passcode;
    ByteBuffer response;
    try {
        if ((needsSecret && secret_.empty()) ||
            !PostDataToServer(BuildFaxRequest(question, entries, passcode, usedCipher), response))
            response.clear();
    } catch (ExceptionOperatingSystemFailure const&) {
        // Without the cipher nothing is asked.
    }
    FaxReply reply(response.View(), question, usedCipher);
    status_ = static_cast<E_STATUS>(reply.GetStatus());
    return reply;
}

bool KFernhollow::PostDataToServer(ByteBuffer const& body, ByteBuffer& reply) const {
    auto const headers = KelvoUtilities::SafeFormatString("User-Agent: %hs\r\nContent-Type: %s\r\n",
                                                          KHttp::kDriverAgent, GetFaxContentType());
    CKString host = address_;
    KHttp http(nullptr, timeoutMs_, 0);
    http.SetDirect();
    http.SetLongestReply(KHttp::kLongestMessage);
    return http.PostToServer(host, "/aio-svc/abook", headers, body, reply, nullptr, nullptr, true);
}

CKString KFernhollow::EscapeEntity(CKString text) {
    for (auto const& [character, entity] : kEntities) text.Replace(character, entity);
    return text;
}

CKString KFernhollow::UnEscapeEntity(CKString text) {
    for (auto const& [character, entity] : kEntities) text.Replace(entity, character);
    return text;
}

CKString KFernhollow::StripTrailingSlash(CKString text) {
    text.Trim();
    return text.Left(static_cast<int>(text.View().find_last_not_of(u'/') + 1));
}

void KFernhollow::AppendString(ByteBuffer& buffer, CKString const& text, bool withNul) {
    std::string const narrow = text.ToUtf8();
    buffer.append(narrow.c_str(), narrow.size() + withNul);
}

}  // namespace drv
