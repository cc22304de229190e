// Writes the requests of SNMP version 1 and reads the replies. Reading needs no heap, and nothing is believed
// that a message says about its own lengths.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

inline namespace drv {

// One value to set: a number for an INTEGER, bytes for an OCTET STRING, dotted text for an OBJECT IDENTIFIER.
struct CSNMPAttributes {
    std::string identifier;
    std::int32_t type;
    std::int32_t number = 0;
    std::string bytes = {};
};
using CSNMPAttributesArray = std::vector<CSNMPAttributes>;

class CSNMPWrapper {
public:
    using Out = std::span<std::uint8_t>;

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
    // Stores that value: a number as 32 bits, which are the answer too; bytes and identifiers as a text with
    // a final zero, the answer being its length. Else 0 or -1 as above.
    static std::int32_t ResponseData(std::string_view message, std::uint32_t index, void* out,
                                     std::uint32_t outSize);
    // Of a request or a reply, also of one that reports an error. None when the message can't be read.
    static std::optional<std::int32_t> RequestId(std::string_view message);

    // The low 32 bits of a big-endian number in two's complement. Answers `count`.
    static std::uint32_t ParseBase256(char const* bytes, std::uint32_t count, std::int32_t* out);
};

}  // namespace drv
