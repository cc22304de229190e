// The text of every interface: UTF-16 units held by value. Positions and lengths count units.
// Narrow text that comes in or goes out is UTF-8.
#pragma once

#include <compare>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <vector>

namespace drv {

// A 32-bit hash that is equal for equal texts. It is not stored and may differ between versions.
std::uint32_t HashText(std::u16string_view text) noexcept;

// Looks at whole words; the comparison of the standard library goes unit by unit.
inline bool IsEqualText(std::u16string_view left, std::u16string_view right) noexcept {
    return left.size() == right.size() &&
           (left.empty() || std::memcmp(left.data(), right.data(), left.size() * sizeof(char16_t)) == 0);
}

class CKString {
public:
    static constexpr int kNotFound = -1;

    CKString() = default;
    CKString(char const* utf8);  // a null pointer gives an empty text, as in the wide form
    CKString(char16_t const* text);
    CKString(std::string const& utf8);
    CKString(std::u16string text) noexcept : text_(std::move(text)) {}
    explicit CKString(std::string_view utf8);
    explicit CKString(std::u16string_view text) : text_(text) {}
    explicit CKString(char16_t unit) : text_(1, unit) {}

    std::string ToUtf8() const;  // a lone surrogate becomes U+FFFD
    std::u16string_view View() const noexcept { return text_; }
    char16_t const* c_str() const noexcept { return text_.c_str(); }

    int GetLength() const noexcept { return static_cast<int>(text_.size()); }
    bool IsEmpty() const noexcept { return text_.empty(); }
    bool IsBlank() const noexcept;                    // empty, or white space only
    bool IsContainNumericCharsOnly() const noexcept;  // at least one unit, all of them 0 to 9
    char16_t operator[](int index) const noexcept { return text_[static_cast<std::size_t>(index)]; }

    int Compare(CKString const& other) const noexcept;  // ordinal: below 0, 0 or above 0
    int CompareNoCase(CKString const& other) const noexcept;
    std::uint32_t GetHashValue() const noexcept { return HashText(text_); }

    int Find(CKString const& part, int start = 0) const noexcept;  // position or kNotFound
    int Find(char16_t unit, int start = 0) const noexcept;
    int ReverseFind(char16_t unit) const noexcept;
    int ReverseFind(CKString const& part) const noexcept;
    bool StartsWith(std::u16string_view prefix) const noexcept { return View().starts_with(prefix); }
    bool EndsWith(std::u16string_view suffix) const noexcept { return View().ends_with(suffix); }

    // Parts of the text. A count beyond the end, or below 0, is cut to what is there.
    CKString Left(int count) const;
    CKString Right(int count) const;
    CKString Mid(int first) const;
    CKString Mid(int first, int count) const;
    std::vector<CKString> Tokenize(char16_t separator) const;  // keeps empty tokens; at least one

    int Replace(CKString const& from, CKString const& to);  // the number of places replaced
    CKString& TrimLeft();
    CKString& TrimRight();
    CKString& Trim() { return TrimRight().TrimLeft(); }
    CKString& MakeLower();

    template <class... Arguments>
    void Format(CKString const& format, Arguments const&... arguments);  // see base/format.h

    CKString& operator+=(CKString const& other);
    CKString& operator+=(char16_t unit);

    friend CKString operator+(CKString left, CKString const& right) { return left += right; }
    friend CKString operator+(CKString left, char16_t right) { return left += right; }
    friend bool operator==(CKString const& left, CKString const& right) noexcept {
        return IsEqualText(left.View(), right.View());
    }
    friend bool operator==(CKString const& left, char const* utf8);  // mostly without a copy
    friend std::strong_ordering operator<=>(CKString const& left, CKString const& right) noexcept {
        return left.Compare(right) <=> 0;
    }

private:
    std::u16string text_;
};

// For containers that are searched without making a CKString. The hash is not noexcept on purpose: then
// the standard containers keep it with each element instead of computing it again.
struct TextHash {
    using is_transparent = void;
    std::size_t operator()(std::u16string_view text) const { return HashText(text); }
    std::size_t operator()(CKString const& text) const { return text.GetHashValue(); }
};
struct TextEqual {
    using is_transparent = void;
    bool operator()(std::u16string_view left, std::u16string_view right) const noexcept {
        return IsEqualText(left, right);
    }
    bool operator()(CKString const& left, CKString const& right) const noexcept { return left == right; }
    bool operator()(std::u16string_view left, CKString const& right) const noexcept {
        return IsEqualText(left, right.View());
    }
    bool operator()(CKString const& left, std::u16string_view right) const noexcept {
        return IsEqualText(left.View(), right);
    }
};

}  // namespace drv

#include "base/format.h"
