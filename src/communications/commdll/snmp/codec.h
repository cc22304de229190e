// Writes the requests of SNMP version 1 and reads the replies. Reading needs no heap, and nothing is believed
// that a message says about its own lengths.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace drv {

// One value to set: a number for an INTEGER, bytes for an OCTET STRING, dotted text for an OBJECT IDENTIFIER.
struct CSNMPAttributes {
    std::string identifier;
    std::int32_t type;
    std::int32_t number = 0;
    std::string bytes = {};
};
using CSNMPAttributesArray = std::vector<CSNMPAttributes>;

// The values of a reply, one after the other. The message must live as long.
class SnmpReply {
public:
    explicit SnmpReply(std::string_view message);

    bool IsGood() const noexcept { return isGood_; }  // a reply that reports no error
    // The device hasn't got what was asked for. To a GETNEXT: it has no further object.
    bool IsNoSuchName() const noexcept { return errorStatus_ == 2; }
    std::int32_t GetRequestId() const noexcept { return requestId_; }

    // Moves to the first value, then to the next. False at the end, and where a value is damaged.
    bool Next();
    std::int32_t GetType() const noexcept { return type_; }
    // Dotted text with a final zero, as far as whole numbers fit. Its length, or -1 when it can't be read.
    std::int32_t CopyIdentifier(char* out, std::size_t size) const;
    // A number as 32 bits, which are the answer too; bytes and identifiers as a text with a final zero, the
    // answer being its length. -1 for all other types.
    std::int32_t CopyValue(void* out, std::size_t size) const;

private:
    bool isGood_ = false;
    std::int32_t errorStatus_ = 0;
    std::int32_t requestId_ = 0;
    std::string_view rest_;  // the items to come
    std::int32_t type_ = 0;
    std::string_view identifier_, value_;
};

// The codec of whole messages, and the names under which a device lets its objects be read and set.
class CSNMPWrapper {
public:
    using Out = std::span<std::uint8_t>;

    CSNMPWrapper() = default;  // with the names that devices have from the factory
    CSNMPWrapper(char const* publicCommunity, char const* privateCommunity) {
        setCommunityNames(publicCommunity, privateCommunity);
    }

    // At most 639 bytes of a name are kept.
    void setPublicCommunityName(char const* name) { Keep(name, public_); }
    void setPrivateCommunityName(char const* name) { Keep(name, private_); }
    void setCommunityNames(char const* publicCommunity, char const* privateCommunity) {
        setPublicCommunityName(publicCommunity);
        setPrivateCommunityName(privateCommunity);
    }
    char const* getPublicCommunityName() const noexcept { return public_.c_str(); }
    char const* getPrivateCommunityName() const noexcept { return private_.c_str(); }

    // Each writes a whole message to the front of `out` and answers its length, or -1 when it doesn't fit or
    // a value has a type that can't be sent. Arrays of identifiers end with a null pointer.
    static std::int32_t BuildGetRequest(Out out, char const* community, char const* oid,
                                        std::int32_t requestId);
    static std::int32_t BuildGetNextRequest(Out out, char const* community, char const* oid,
                                            std::int32_t requestId);
    static std::int32_t BuildGetRequestMulti(Out out, char const* community, char const* const* oidTexts,
                                             std::int32_t requestId);
    static std::int32_t BuildGetNextRequestMulti(Out out, char const* community, char const* const* oidTexts,
                                                 std::int32_t requestId);
    // The value of an INTEGER is the number itself in place of the pointer. A length of -1 means a text that
    // ends with a zero.
    static std::int32_t BuildSetRequest(Out out, char const* community, char const* oid, std::uint8_t type,
                                        void const* value, std::int32_t length, std::int32_t requestId);
    static std::int32_t BuildSetRequestMulti(Out out, char const* community, char const* const* oidTexts,
                                             std::uint8_t const* types, void const* const* values,
                                             std::int32_t const* lengths, std::int32_t requestId);
    static std::int32_t BuildSetRequestMulti(Out out, char const* community,
                                             CSNMPAttributesArray const& attributes, std::int32_t requestId);

    // The tag of the value that stands at `index` in a reply: 0 when there are fewer, -1 when the message is
    // no reply or reports an error. The pointers may be null.
    static std::int32_t ResponseType(std::string_view message, std::uint32_t index, std::int32_t* requestId,
                                     char* oidText, std::uint32_t oidTextSize);
    // Copies that value as SnmpReply::CopyValue does. 0 or -1 as above.
    static std::int32_t ResponseData(std::string_view message, std::uint32_t index, void* out,
                                     std::uint32_t outSize);
    // Of a request or a reply, also of one that reports an error. None when the message can't be read.
    static std::optional<std::int32_t> RequestId(std::string_view message);

    // The low 32 bits of a big-endian number in two's complement. Answers `count`.
    static std::uint32_t ParseBase256(char const* bytes, std::uint32_t count, std::int32_t* out);

private:
    static void Keep(char const* name, std::string& community);

    std::string public_ = "public", private_ = "private";
};

}  // namespace drv
