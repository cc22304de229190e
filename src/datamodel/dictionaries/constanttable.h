// What the constant tables of the vocabulary are made of: names, and finding a row by its name.
//
// The compiler makes all of it. A name's units stand in the row itself, since a pointer would have to be
// adjusted each time the library is loaded.
#pragma once

#include <cstdint>
#include <string_view>

#include "base/ckstring.h"

namespace drv {

template <std::size_t capacity>
class TableName {
public:
    constexpr TableName() = default;
    constexpr TableName(char const* ascii) { *this += std::string_view(ascii); }

    constexpr std::u16string_view View() const noexcept { return {units_, size_}; }

    template <class Text>
    constexpr TableName& operator+=(Text const& text) {
        for (auto unit : text) units_[size_++] = static_cast<char16_t>(unit);
        return *this;
    }

    friend bool operator==(TableName const& name, std::u16string_view text) noexcept {
        return IsEqualText(name.View(), text);
    }

private:
    char16_t units_[capacity] = {};
    std::uint16_t size_ = 0;
};

// Names differ most towards their ends: the length and the last 20 units tell them apart.
constexpr std::uint32_t HashName(std::u16string_view name) noexcept {
    constexpr std::uint64_t kFactors[] = {0xff51afd7ed558ccd, 0xc4ceb9fe1a85ec53, 0x9ddfea08eb382d69,
                                          0x87c37b91114253d5, 0x4cf5ad432745937f};
    std::uint64_t hash = name.size();
    if (name.size() < 4) {
        for (auto unit : name) hash = hash * kFactors[0] + unit;
    } else {
        auto const last = name.size() - 4;
        std::size_t back = 0;
        for (auto factor : kFactors) {
            auto const* four = name.data() + (back < last ? last - back : 0);
            hash += factor * (four[0] | std::uint64_t{four[1]} << 16 | std::uint64_t{four[2]} << 32 |
                              std::uint64_t{four[3]} << 48);
            back += 4;
        }
    }
    return static_cast<std::uint32_t>((hash ^ hash >> 32) * kFactors[0] >> 32);
}

// The positions of a table's rows, each in the first free place from its hash on.
template <std::size_t places>
class NameIndex {
public:
    static constexpr int kNotFound = -1;

    template <class HashOfRow>
    constexpr NameIndex(std::size_t rows, HashOfRow hashOfRow) {
        for (std::size_t row = 0; row < rows; ++row) {
            auto place = hashOfRow(row) % places;
            while (rows_[place]) place = (place + 1) % places;
            rows_[place] = static_cast<std::uint16_t>(row + 1);
        }
    }

    // The position of the row that isWanted accepts, which is asked of rows that may have this hash.
    template <class IsWanted>
    int Find(std::uint32_t hash, IsWanted isWanted) const {
        for (auto place = hash % places; rows_[place]; place = (place + 1) % places)
            if (isWanted(rows_[place] - 1)) return rows_[place] - 1;
        return kNotFound;
    }

private:
    std::uint16_t rows_[places] = {};  // position + 1, or 0 in a free place
};

}  // namespace drv
