// The fax address book that a multifunction device keeps, which may be protected with a numeric passcode.
// A client belongs to one thread; its questions block that thread, each for at most twice the time limit.
#pragma once

#include "base/sharedptr.h"
#include "communications/commdll/services/faxcommand.h"

namespace drv {

struct FAX_RECIPIENT {
    std::uint32_t identifier = 0;
    char16_t name[32] = {};    // ended by a zero, as the number is
    char16_t number[47] = {};  // with commas, where a dialling device pauses
    char16_t others[169] = {};
    std::uint32_t source = 10645;  // the device's address book
};
static_assert(sizeof(FAX_RECIPIENT) == 504);

class KFernhollow {
public:
    // Anything else is the device's own status.
    enum E_STATUS : std::uint16_t { E_STATUS_SUCCESS = 0, E_STATUS_NO_REPLY = FaxReply::kNoStatus };

    // Devices of one kind talk encrypted, the others in clear with a scrambled passcode. The settings have
    // the key and the scrambler: without them the first are asked nothing, the others nothing with a
    // passcode.
    KFernhollow(CKString const& address, bool encrypted, std::uint32_t timeoutMs = 30000);

    bool IsReady() const { return !address_.IsBlank(); }
    E_STATUS GetStatus() const { return status_; }  // of the last question

    void SetPassword(CKString const& passcode);  // sent with all questions that follow but IsPasswordRequired
    bool IsPasswordRequired();                   // also when a device answers, but not what was asked
    bool IsPasswordValid(CKString const& passcode);  // forgets the passcode

    // Of the first 200 recipients, in the device's order, those whose numbers have room in the record.
    E_STATUS GetDeviceFaxAddressBook(std::vector<SharedPtr<FAX_RECIPIENT>>& recipients);

    // Texts of XML messages, for other services too.
    static CKString EscapeEntity(CKString text);
    static CKString UnEscapeEntity(CKString text);      // "&amp;lt;" becomes "<", as services expect
    static CKString StripTrailingSlash(CKString text);  // and blanks at both ends
    static void AppendString(ByteBuffer& buffer, CKString const& text, bool withNul);

private:
    FaxReply Ask(FaxQuestion const& question, std::uint16_t entries, std::optional<std::uint32_t> passcode);
    bool PostDataToServer(ByteBuffer const& body, ByteBuffer& reply) const;

    CKString address_;
    bool isEncrypted_;
    std::uint32_t timeoutMs_;
    std::string secret_;  // key of the cipher, or what a passcode is scrambled with; empty when not known
    std::optional<std::uint32_t> passcode_;
    E_STATUS status_ = E_STATUS_NO_REPLY;
};

}  // namespace drv
