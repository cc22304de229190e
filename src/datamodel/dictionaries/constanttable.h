// What the constant tables of the vocabulary are made of: names, and finding a row by its name.
//
// The compiler makes all of it. A name's units stand in the row itself, since a pointer would have to be
// adjusted each time the library is loaded.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <iterator>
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

// A narrow text in the units of the tables, to be looked up there without memory from the heap. One that is
// longer than all names is empty.
class WideName {
public:
    explicit WideName(std::string_view text) noexcept : size_(text.size() <= kLongest ? text.size() : 0) {
        std::copy_n(text.begin(), size_, units_);
    }
    std::u16string_view View() const noexcept { return {units_, size_}; }

private:
    static constexpr std::size_t kLongest = 80;

    char16_t units_[kLongest];
    std::size_t size_;
};

// Odd numbers with all their bits in disorder.
inline constexpr auto kHashFactors = [] {
    std::array<std::uint64_t, 32> factors = {};
    std::uint64_t state = 0;
    for (auto& factor : factors) {
        state = (state ^ state >> 31) * 0x9e3779b97f4a7c15 + 0xd1342543de82ef95;
        factor = (state ^ state >> 29) | 1;
    }
    return factors;
}();

// Every unit counts. They are taken four at a time, the last four together, so some may count twice.
constexpr std::uint32_t HashName(std::u16string_view name) noexcept {
    std::uint64_t hash = name.size();
    auto const add = [&](std::size_t at, std::uint64_t factor) {
        auto const* four = name.data() + at;
        hash += factor * (four[0] | std::uint64_t{four[1]} << 16 | std::uint64_t{four[2]} << 32 |
                          std::uint64_t{four[3]} << 48);
    };
    if (name.size() < 4) {
        for (auto unit : name) hash = hash * kHashFactors[0] + unit;
    } else {
        for (std::size_t at = 0; at + 4 < name.size(); at += 4)
            add(at, kHashFactors[at / 4 % kHashFactors.size()]);
        add(name.size() - 4, kHashFactors.back());
    }
    return static_cast<std::uint32_t>((hash ^ hash >> 32) * kHashFactors[0] >> 32);
}

// The positions of a table's rows, each in the first free place from its hash on.
template <std::size_t places>
class NameIndex {
public:
    static constexpr int kNotFound = -1;

    // hashOfRow(row) and haveSameName(row, other) tell about the names.
    template <class HashOfRow, class HaveSameName>
    constexpr NameIndex(std::size_t rows, HashOfRow hashOfRow, HaveSameName haveSameName) {
        for (std::size_t row = 0; row < rows; ++row) {
            auto place = hashOfRow(row) % places;
            for (; rows_[place]; place = (place + 1) % places)
                if (haveSameName(row, rows_[place] - 1u)) repeated_ = static_cast<int>(row);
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

    // A row that has the name of another one, for the compiler to refuse.
    constexpr int GetRepeatedRow() const noexcept { return repeated_; }

private:
    std::uint16_t rows_[places] = {};  // position + 1, or 0 in a free place
    int repeated_ = kNotFound;
};

// The first number that several rows have, or 0.
template <class Table, class Number>
consteval int FindRepeated(Table const& table, Number numberOf) {
    // A checked vector of the debug mode of libstdc++ isn't for the compiler.
    std::array<int, sizeof(Table) / sizeof(*std::data(table))> numbers = {};
    std::transform(std::begin(table), std::end(table), numbers.begin(),
                   [&](auto const& row) { return std::invoke(numberOf, row); });
    std::sort(numbers.begin(), numbers.end());
    auto const found = std::adjacent_find(numbers.begin(), numbers.end());
    return found == numbers.end() ? 0 : *found;
}

}  // namespace drv
