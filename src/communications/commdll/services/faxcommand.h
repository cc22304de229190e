// What multifunction devices are asked about their fax address book and what they answer: binary commands of
// big-endian numbers, each carried as the binary part of a SOAP message.
#pragma once

#include <optional>
#include <vector>

#include "base/encryption.h"

namespace drv {

struct FaxQuestion {
    std::uint8_t group;
    std::uint8_t command;
};
inline constexpr FaxQuestion kHowManyEntries{0, 3};
inline constexpr FaxQuestion kWhichEntries{1, 3};
inline constexpr FaxQuestion kIsPasscodeRequired{1, 7};

// The body of the request. With a cipher the command is encrypted.
ByteBuffer BuildFaxRequest(FaxQuestion const& question, std::uint16_t entries,
                           std::optional<std::uint32_t> passcode, BlowFish const* cipher);
CKString GetFaxContentType();  // of that body

struct FaxEntry {
    std::uint16_t identifier;
    CKString name;
    CKString number;
};

class FaxReply {
public:
    static constexpr std::uint16_t kNoStatus = 0xff00;

    // Reads whatever the device sent back for the question.
    FaxReply(std::string_view response, FaxQuestion const& question, BlowFish const* cipher);

    bool HasCommand() const { return !command_.empty(); }  // there is a binary part, good or not
    std::uint16_t GetStatus() const { return status_; }    // the device's own, 0 for success
    bool IsGood() const { return isGood_; }                // it answers the question; only then read on

    std::uint16_t GetNumberOfEntries() const;
    bool IsPasscodeRequired() const;
    std::vector<FaxEntry> GetEntries(std::size_t most) const;

private:
    bool Check(FaxQuestion const& question, BlowFish const* cipher);

    ByteBuffer command_;
    std::uint16_t status_ = kNoStatus;
    bool isGood_ = false;
};

}  // namespace drv
