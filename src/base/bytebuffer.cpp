/*
 * Keeps a run of bytes and turns it into numbers, UTF-16 text and hexadecimal digits, and back.
 * Buffers can also be packed one after the other into a longer one: persistToByteStream appends a
 * length and the bytes, and initializeFromByteStream takes them out again, moving a position on so
 * that repeated calls give the blocks in the order of writing. Numbers, lengths and text units are
 * copied as they lie in memory, so their byte order is the machine's.
 */
#include "base/bytebuffer.h"

#include <cstring>

namespace drv {

namespace {

int HexDigit(char16_t unit) {
    if (unit >= u'0' && unit <= u'9') return unit - u'0';
    if (unit >= u'a' && unit <= u'f') return unit - u'a' + 10;
    if (unit >= u'A' && unit <= u'F') return unit - u'A' + 10;
    return -1;
}

}  // namespace

ByteBuffer::ByteBuffer(void const* bytes, std::size_t size)
    : bytes_(static_cast<std::uint8_t const*>(bytes), static_cast<std::uint8_t const*>(bytes) + size) {}

ByteBuffer::ByteBuffer(CKString const& text)
    : ByteBuffer(text.c_str(), text.View().size() * sizeof(char16_t)) {}

ByteBuffer ByteBuffer::createFromIntValue(std::int32_t value) { return {&value, sizeof value}; }

void ByteBuffer::append(void const* bytes, std::size_t size) {
    auto const* first = static_cast<std::uint8_t const*>(bytes);
    bytes_.insert(bytes_.end(), first, first + size);
}

void ByteBuffer::ReplaceAllOccurrencesOfAnsiStringAndAppend(std::string_view bytes, std::string_view from,
                                                            std::string_view to) {
    // An empty text is found at once everywhere, so the loop below would not come to an end.
    if (from.empty()) return append(bytes);
    // The search goes on behind each match and doesn't look at what was put in: replacing "aa" in
    // "aaa" leaves the last "a".
    for (std::size_t at; (at = bytes.find(from)) != bytes.npos; bytes.remove_prefix(at + from.size())) {
        append(bytes.substr(0, at));
        append(to);
    }
    append(bytes);
}

// Fewer than four bytes give 0; of more, the first four count.
std::int32_t ByteBuffer::getAsIntValue() const noexcept {
    std::int32_t value = 0;
    if (size() >= sizeof value) std::memcpy(&value, getLpbyte(), sizeof value);
    return value;
}

CKString ByteBuffer::getAsStringValue() const {
    std::u16string text(size() / sizeof(char16_t), u'\0');
    if (!text.empty()) std::memcpy(text.data(), getLpbyte(), text.size() * sizeof(char16_t));
    return CKString(std::move(text));
}

CKString ByteBuffer::getAsStringValueFromAnsiBuffer() const {
    return CKString(View().substr(0, View().find('\0')));
}

void ByteBuffer::persistToByteStream(ByteBuffer& stream) const {
    std::uint64_t const length = size();
    stream.append(&length, sizeof length);
    stream.append(getLpbyte(), size());
}

// On failure neither the position nor this buffer changes.
bool ByteBuffer::initializeFromByteStream(ByteBuffer const& stream, std::size_t& position) {
    std::uint64_t length;
    if (position > stream.size() || stream.size() - position < sizeof length) return false;
    std::memcpy(&length, stream.getLpbyte() + position, sizeof length);
    std::size_t const start = position + sizeof length;
    // Compared with what is left, since adding a damaged length to the start could overflow.
    if (length > stream.size() - start) return false;
    *this = ByteBuffer(stream.getLpbyte() + start, length);
    position = start + length;
    return true;
}

CKString ByteBuffer::ConvertByteBufferToHexBinaryString(ByteBuffer const& buffer) {
    static constexpr char16_t kDigits[] = u"0123456789ABCDEF";
    std::u16string text;
    text.reserve(buffer.size() * 2);
    for (std::uint8_t const byte : buffer.bytes_) {
        text += kDigits[byte >> 4];
        text += kDigits[byte & 15];
    }
    return CKString(std::move(text));
}

// Digits are gathered aside, so a wrong one leaves the buffer untouched even with `replace`. "1F"
// gives 1 << 4 | 15 = 31.
bool ByteBuffer::ConvertHexBinaryStringToByteBuffer(CKString const& text, ByteBuffer& buffer, bool replace) {
    auto const digits = text.View();
    if (digits.size() % 2) return false;
    ByteBuffer read;
    read.bytes_.reserve(digits.size() / 2);
    for (std::size_t at = 0; at < digits.size(); at += 2) {
        int const high = HexDigit(digits[at]);
        int const low = HexDigit(digits[at + 1]);
        if (high < 0 || low < 0) return false;
        read.bytes_.push_back(static_cast<std::uint8_t>(high << 4 | low));
    }
    if (replace) buffer.clear();
    buffer.append(read.View());
    return true;
}

}  // namespace drv
