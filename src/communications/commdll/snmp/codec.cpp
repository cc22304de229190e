#include "communications/commdll/snmp/codec.h"

#include <charconv>
#include <cstring>

#include "communications/commdll/snmp/simpleoid.h"

namespace drv {

namespace {

constexpr std::uint8_t kSequence = 0x30, kGetRequest = 0xa0, kGetNextRequest = 0xa1, kGetResponse = 0xa2,
                       kSetRequest = 0xa3;

struct Varbind {
    std::string_view identifier;
    std::int32_t type = kSnmpNull;
    std::int32_t number = 0;
    std::string_view bytes = {};
};

// Writes from the last byte to the first: what an item holds is there before its length is due.
class BackwardWriter {
public:
    explicit BackwardWriter(std::span<std::uint8_t> out) : out_(out), left_(out.size()) {}

    std::size_t Position() const noexcept { return left_; }

    void Byte(std::uint32_t value) {
        if (left_ == 0)
            fits_ = false;
        else
            out_[--left_] = static_cast<std::uint8_t>(value);
    }

    // Closes the item that ends where the writer stood at `end`.
    void Header(std::int32_t tag, std::size_t end) {
        auto length = static_cast<std::uint32_t>(end - left_);
        if (length < 0x80) {
            Byte(length);
        } else {
            std::uint32_t lengthBytes = 0;
            for (; length; length >>= 8, ++lengthBytes) Byte(length);
            Byte(0x80 | lengthBytes);
        }
        Byte(static_cast<std::uint32_t>(tag));
    }

    void Integer(std::int32_t value) {
        std::size_t const end = left_;
        std::int32_t last;
        do {
            last = value & 0xff;
            Byte(static_cast<std::uint32_t>(last));
            value >>= 8;
        } while (value != ((last & 0x80) ? -1 : 0));
        Header(kSnmpInteger, end);
    }

    void Bytes(std::int32_t tag, std::string_view bytes) {
        std::size_t const end = left_;
        if (bytes.size() > left_) {
            fits_ = false;
        } else {
            left_ -= bytes.size();
            std::copy(bytes.begin(), bytes.end(), out_.begin() + static_cast<std::ptrdiff_t>(left_));
        }
        Header(tag, end);
    }

    void Identifier(std::string_view dotted) {
        std::size_t const end = left_;
        // The first two numbers share one sub-identifier.
        std::size_t const firstDot = std::min(dotted.find('.'), dotted.size());
        std::size_t const secondDot = std::min(dotted.find('.', firstDot + 1), dotted.size());
        while (dotted.size() > secondDot) {
            std::size_t const dot = dotted.rfind('.');
            SubIdentifier(Number(dotted.substr(dot + 1)));
            dotted = dotted.substr(0, dot);
        }
        std::uint32_t const second = firstDot < dotted.size() ? Number(dotted.substr(firstDot + 1)) : 0;
        SubIdentifier(40 * Number(dotted.substr(0, firstDot)) + second);
        Header(kSnmpObjectIdentifier, end);
    }

    bool Item(Varbind const& varbind) {
        std::size_t const end = left_;
        switch (varbind.type) {
            case kSnmpInteger:
                Integer(varbind.number);
                break;
            case kSnmpOctetString:
                Bytes(kSnmpOctetString, varbind.bytes);
                break;
            case kSnmpNull:
                Bytes(kSnmpNull, {});
                break;
            case kSnmpObjectIdentifier:
                Identifier(varbind.bytes);
                break;
            default:
                return false;
        }
        Identifier(varbind.identifier);
        Header(kSequence, end);
        return true;
    }

    // Moves the message to the front. Its length, or -1 when there was no room for all of it.
    std::int32_t Finish() {
        if (!fits_) return -1;
        auto const message = out_.subspan(left_);
        std::memmove(out_.data(), message.data(), message.size());
        return static_cast<std::int32_t>(message.size());
    }

private:
    static std::uint32_t Number(std::string_view digits) {
        std::uint32_t number = 0;
        for (char digit : digits) number = number * 10 + static_cast<std::uint32_t>(digit - '0');
        return number;
    }

    void SubIdentifier(std::uint32_t value) {
        Byte(value & 0x7f);
        while (value >>= 7) Byte(0x80 | (value & 0x7f));
    }

    std::span<std::uint8_t> out_;
    std::size_t left_;  // bytes free at the front
    bool fits_ = true;
};

// varbindAt(i) gives the i-th of `count` items.
template <class VarbindAt>
std::int32_t Build(std::span<std::uint8_t> out, std::uint8_t pdu, char const* community,
                   std::int32_t requestId, std::size_t count, VarbindAt const& varbindAt) {
    BackwardWriter writer(out);
    std::size_t const end = writer.Position();
    while (count-- > 0)
        if (!writer.Item(varbindAt(count))) return -1;
    writer.Header(kSequence, end);
    writer.Integer(0);  // error index
    writer.Integer(0);  // error status
    writer.Integer(requestId);
    writer.Header(pdu, end);
    writer.Bytes(kSnmpOctetString, community);
    writer.Integer(0);  // version 1
    writer.Header(kSequence, end);
    return writer.Finish();
}

std::int32_t BuildWithoutValues(std::span<std::uint8_t> out, std::uint8_t pdu, char const* community,
                                char const* const* oidTexts, std::int32_t requestId) {
    std::size_t count = 0;
    while (oidTexts[count]) ++count;
    return Build(out, pdu, community, requestId, count,
                 [oidTexts](std::size_t index) { return Varbind{oidTexts[index]}; });
}

CSNMPAttributes AttributesFrom(char const* oid, std::uint8_t type, void const* value, std::int32_t length) {
    CSNMPAttributes attributes{oid, type};
    auto const* bytes = static_cast<char const*>(value);
    if (type == kSnmpInteger)
        attributes.number = static_cast<std::int32_t>(reinterpret_cast<std::intptr_t>(value));
    else if (type == kSnmpOctetString && length >= 0)
        attributes.bytes.assign(bytes, static_cast<std::size_t>(length));
    else if (type != kSnmpNull && bytes)
        attributes.bytes = bytes;
    return attributes;
}

// Takes items from the front of a container and never looks past its end.
class Reader {
public:
    struct Item {
        std::int32_t tag;
        std::string_view contents;
    };

    explicit Reader(std::string_view bytes) : bytes_(bytes) {}

    std::string_view Rest() const noexcept { return bytes_; }

    std::optional<Item> Next() {
        auto const tag = Byte();
        if (!tag) return {};
        if ((*tag & 0x1f) == 0x1f) {  // the tag's number follows, seven bits a byte
            std::optional<std::uint8_t> part;
            do part = Byte();
            while (part && (*part & 0x80));
        }
        auto const first = Byte();
        if (!first) return {};
        std::size_t length = *first;
        if (length & 0x80) {
            std::size_t const lengthBytes = length & 0x7f;
            if (lengthBytes == 0) return {};  // no message has an open end
            length = 0;
            for (std::size_t i = 0; i < lengthBytes; ++i) {
                auto const byte = Byte();
                if (!byte || length > bytes_.size()) return {};
                length = length << 8 | *byte;
            }
        }
        if (length > bytes_.size()) return {};
        Item const item{*tag, bytes_.substr(0, length)};
        bytes_.remove_prefix(length);
        return item;
    }

    // The contents of the next item, which must have the tag.
    std::optional<std::string_view> Next(std::int32_t tag) {
        auto const item = Next();
        if (!item || item->tag != tag) return {};
        return item->contents;
    }

    std::optional<std::int32_t> NextInteger() {
        auto const contents = Next(kSnmpInteger);
        if (!contents) return {};
        std::int32_t value;
        CSNMPWrapper::ParseBase256(contents->data(), static_cast<std::uint32_t>(contents->size()), &value);
        return value;
    }

private:
    std::optional<std::uint8_t> Byte() {
        if (bytes_.empty()) return {};
        auto const byte = static_cast<std::uint8_t>(bytes_.front());
        bytes_.remove_prefix(1);
        return byte;
    }

    std::string_view bytes_;
};

std::optional<Reader::Item> OpenPdu(std::string_view message) {
    auto const whole = Reader(message).Next(kSequence);
    if (!whole) return {};
    Reader reader(*whole);
    if (reader.NextInteger() != 0 || !reader.Next()) return {};  // version 1, any community
    return reader.Next();
}

// Writes the dotted text as far as whole numbers of it fit, and answers its length. -1 when the last number
// has no end or one of them needs more than 32 bits.
std::int32_t WriteIdentifier(std::string_view contents, char* out, std::size_t size) {
    if (size == 0) return -1;
    char* at = out;
    char* const end = out + size - 1;
    auto const append = [&](std::uint32_t number) {
        char* digits = at;
        if (at != out && at != end) *digits++ = '.';
        auto const written = std::to_chars(digits, end, number);
        if (written.ec != std::errc()) return false;
        at = written.ptr;
        return true;
    };
    std::uint64_t number = 0;
    bool isFirst = true, fits = true, isWhole = true;
    for (char byte : contents) {
        number = number << 7 | (byte & 0x7f);
        if (number > 0xffffffff) return -1;
        isWhole = !(byte & 0x80);
        if (!isWhole) continue;
        auto const value = static_cast<std::uint32_t>(number);
        if (isFirst) {
            std::uint32_t const top = std::min(value / 40, 2u);
            fits = append(top) && append(value - 40 * top);
        } else {
            fits = fits && append(value);
        }
        isFirst = false;
        number = 0;
    }
    *at = 0;
    return isWhole ? static_cast<std::int32_t>(at - out) : -1;
}

// 1 when the reply has a value at the index, 0 when it has fewer, -1 when it is not to be used.
std::int32_t MoveTo(std::uint32_t index, SnmpReply& reply) {
    for (bool isThere = true; reply.IsGood() && isThere; --index) {
        isThere = reply.Next();
        if (isThere && index == 0) return 1;
    }
    return reply.IsGood() ? 0 : -1;
}

}  // namespace

SnmpReply::SnmpReply(std::string_view message) {
    auto const pdu = OpenPdu(message);
    if (!pdu || pdu->tag != kGetResponse) return;
    Reader reader(pdu->contents);
    auto const requestId = reader.NextInteger();
    auto const errorStatus = reader.NextInteger(), errorIndex = reader.NextInteger();
    errorStatus_ = errorStatus.value_or(0);
    if (!requestId || errorStatus != 0 || errorIndex != 0) return;
    auto const items = reader.Next(kSequence);
    if (!items) return;
    isGood_ = true;
    requestId_ = *requestId;
    rest_ = *items;
}

bool SnmpReply::Next() {
    if (rest_.empty()) return false;
    isGood_ = false;
    Reader items(rest_);
    auto const item = items.Next(kSequence);
    if (!item) return false;
    Reader parts(*item);
    auto const identifier = parts.Next(kSnmpObjectIdentifier);
    auto const value = parts.Next();
    if (!identifier || !value) return false;
    isGood_ = true;
    rest_ = items.Rest();
    identifier_ = *identifier;
    type_ = value->tag;
    value_ = value->contents;
    return true;
}

std::int32_t SnmpReply::CopyIdentifier(char* out, std::size_t size) const {
    return WriteIdentifier(identifier_, out, size);
}

std::int32_t SnmpReply::CopyValue(void* out, std::size_t size) const {
    auto* const text = static_cast<char*>(out);
    switch (type_) {
        case kSnmpInteger:
        case kSnmpCounter32:
        case kSnmpGauge32:
        case kSnmpTimeTicks: {
            std::int32_t number;
            if (size < sizeof number) return -1;
            CSNMPWrapper::ParseBase256(value_.data(), static_cast<std::uint32_t>(value_.size()), &number);
            std::memcpy(out, &number, sizeof number);
            return number;
        }
        case kSnmpOctetString: {
            if (size == 0) return -1;
            std::size_t const copied = value_.copy(text, size - 1);
            text[copied] = 0;
            return static_cast<std::int32_t>(copied);
        }
        case kSnmpObjectIdentifier:
            return WriteIdentifier(value_, text, size);
        default:
            return -1;
    }
}

void CSNMPWrapper::Keep(char const* name, std::string& community) {
    if (!name) return;
    constexpr std::size_t kMostBytes = 639;
    community = std::string_view(name).substr(0, kMostBytes);
}

std::int32_t CSNMPWrapper::BuildGetRequest(Out out, char const* community, char const* oid,
                                           std::int32_t requestId) {
    char const* const oidTexts[] = {oid, nullptr};
    return BuildGetRequestMulti(out, community, oidTexts, requestId);
}

std::int32_t CSNMPWrapper::BuildGetNextRequest(Out out, char const* community, char const* oid,
                                               std::int32_t requestId) {
    char const* const oidTexts[] = {oid, nullptr};
    return BuildGetNextRequestMulti(out, community, oidTexts, requestId);
}

std::int32_t CSNMPWrapper::BuildGetRequestMulti(Out out, char const* community, char const* const* oidTexts,
                                                std::int32_t requestId) {
    return BuildWithoutValues(out, kGetRequest, community, oidTexts, requestId);
}

std::int32_t CSNMPWrapper::BuildGetNextRequestMulti(Out out, char const* community,
                                                    char const* const* oidTexts, std::int32_t requestId) {
    return BuildWithoutValues(out, kGetNextRequest, community, oidTexts, requestId);
}

std::int32_t CSNMPWrapper::BuildSetRequest(Out out, char const* community, char const* oid, std::uint8_t type,
                                           void const* value, std::int32_t length, std::int32_t requestId) {
    return BuildSetRequestMulti(out, community, {AttributesFrom(oid, type, value, length)}, requestId);
}

std::int32_t CSNMPWrapper::BuildSetRequestMulti(Out out, char const* community, char const* const* oidTexts,
                                                std::uint8_t const* types, void const* const* values,
                                                std::int32_t const* lengths, std::int32_t requestId) {
    CSNMPAttributesArray attributes;
    for (std::size_t i = 0; oidTexts[i]; ++i)
        attributes.push_back(AttributesFrom(oidTexts[i], types[i], values[i], lengths[i]));
    return BuildSetRequestMulti(out, community, attributes, requestId);
}

std::int32_t CSNMPWrapper::BuildSetRequestMulti(Out out, char const* community,
                                                CSNMPAttributesArray const& attributes,
                                                std::int32_t requestId) {
    return Build(out, kSetRequest, community, requestId, attributes.size(), [&](std::size_t index) {
        auto const& [identifier, type, number, bytes] = attributes[index];
        return Varbind{identifier, type, number, bytes};
    });
}

std::int32_t CSNMPWrapper::ResponseType(std::string_view message, std::uint32_t index,
                                        std::int32_t* requestId, char* oidText, std::uint32_t oidTextSize) {
    SnmpReply reply(message);
    std::int32_t const found = MoveTo(index, reply);
    if (requestId && found >= 0) *requestId = reply.GetRequestId();
    if (found <= 0) return found;
    if (oidText && reply.CopyIdentifier(oidText, oidTextSize) < 0) return -1;
    return reply.GetType();
}

std::int32_t CSNMPWrapper::ResponseData(std::string_view message, std::uint32_t index, void* out,
                                        std::uint32_t outSize) {
    SnmpReply reply(message);
    std::int32_t const found = MoveTo(index, reply);
    return found > 0 ? reply.CopyValue(out, outSize) : found;
}

std::optional<std::int32_t> CSNMPWrapper::RequestId(std::string_view message) {
    auto const pdu = OpenPdu(message);
    if (!pdu) return {};
    return Reader(pdu->contents).NextInteger();
}

std::uint32_t CSNMPWrapper::ParseBase256(char const* bytes, std::uint32_t count, std::int32_t* out) {
    std::uint32_t value = count && (bytes[0] & 0x80) ? 0xffffffff : 0;
    for (std::uint32_t i = 0; i < count; ++i) value = value << 8 | static_cast<std::uint8_t>(bytes[i]);
    *out = static_cast<std::int32_t>(value);
    return count;
}

}  // namespace drv
