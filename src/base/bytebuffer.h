// Bytes by value: documents, replies of devices, cache records.
//
// A cache record is a row of items. Each item is a buffer of its own, appended with persistToByteStream and
// read back in the same order with initializeFromByteStream.
#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <string_view>
#include <vector>

#include "base/ckstring.h"

namespace drv {

class ByteBuffer {
public:
    ByteBuffer() = default;
    ByteBuffer(void const* bytes, std::size_t size);
    explicit ByteBuffer(CKString const& text);  // read back with getAsStringValue
    static ByteBuffer createFromIntValue(std::int32_t value);

    std::uint8_t* getLpbyte() noexcept { return bytes_.data(); }
    std::uint8_t const* getLpbyte() const noexcept { return bytes_.data(); }
    std::size_t size() const noexcept { return bytes_.size(); }
    bool empty() const noexcept { return bytes_.empty(); }
    std::string_view View() const noexcept { return {reinterpret_cast<char const*>(bytes_.data()), size()}; }

    void clear() noexcept { bytes_.clear(); }
    void resize(std::size_t size) { bytes_.resize(size); }  // new bytes are 0
    void append(void const* bytes, std::size_t size);
    void append(std::string_view bytes) { append(bytes.data(), bytes.size()); }
    // Appends the bytes with each occurrence of `from` replaced by `to`.
    void ReplaceAllOccurrencesOfAnsiStringAndAppend(std::string_view bytes, std::string_view from,
                                                    std::string_view to);

    std::int32_t getAsIntValue() const noexcept;      // 0 when there are fewer bytes than an integer has
    CKString getAsStringValue() const;                // of a buffer that was made from a text
    CKString getAsStringValueFromAnsiBuffer() const;  // of narrow text; a zero byte ends it

    void persistToByteStream(ByteBuffer& stream) const;
    // Takes the item at `position` and moves behind it. False, with nothing changed, when no whole item is
    // left there.
    bool initializeFromByteStream(ByteBuffer const& stream, std::size_t& position);

    static CKString ConvertByteBufferToHexBinaryString(ByteBuffer const& buffer);
    // False, with nothing changed, when the text is anything but pairs of hexadecimal digits. The bytes
    // replace what the buffer holds, or are appended to it.
    static bool ConvertHexBinaryStringToByteBuffer(CKString const& text, ByteBuffer& buffer,
                                                   bool replace = true);

    // By unsigned bytes, a shorter buffer before a longer one that begins with it.
    friend auto operator<=>(ByteBuffer const&, ByteBuffer const&) = default;

private:
    std::vector<std::uint8_t> bytes_;
};

}  // namespace drv
