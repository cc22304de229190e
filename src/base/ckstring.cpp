#include "base/ckstring.h"

#include <algorithm>
#include <cstring>

#include "platform/text.h"

namespace drv {

namespace {

bool IsSpace(char16_t unit) {
    return (unit >= 0x09 && unit <= 0x0d) || unit == u' ' || unit == 0x85 || unit == 0xa0 || unit == 0x1680 ||
           (unit >= 0x2000 && unit <= 0x200a) || unit == 0x2028 || unit == 0x2029 || unit == 0x202f ||
           unit == 0x205f || unit == 0x3000;
}

int Position(std::size_t found) {
    return found == std::u16string_view::npos ? CKString::kNotFound : static_cast<int>(found);
}

std::size_t AtLeastZero(int value) { return value < 0 ? 0 : static_cast<std::size_t>(value); }

}  // namespace

std::uint32_t HashText(std::u16string_view text) noexcept {
    char const* const bytes = reinterpret_cast<char const*>(text.data());
    std::size_t const size = text.size() * sizeof(char16_t);
    std::uint64_t hash = size;
    auto const add = [&hash](std::uint64_t first, std::uint64_t second) {
        hash = (hash ^ first) * 0x9e3779b97f4a7c15 ^ second * 0xbf58476d1ce4e5b9;
        hash ^= hash >> 32;
    };
    auto const read = [bytes]<class Word>(std::size_t at, Word word) {
        std::memcpy(&word, bytes + at, sizeof word);
        return word;
    };
    // The last two words may overlap what was read before: no loop for what is left over.
    if (size >= 16) {
        for (std::size_t at = 0; at < size - 16; at += 16)
            add(read(at, std::uint64_t()), read(at + 8, std::uint64_t()));
        add(read(size - 16, std::uint64_t()), read(size - 8, std::uint64_t()));
    } else if (size >= 8) {
        add(read(0, std::uint64_t()), read(size - 8, std::uint64_t()));
    } else if (size >= 4) {
        add(read(0, std::uint32_t()), read(size - 4, std::uint32_t()));
    } else if (size) {
        add(text[0], 0);
    }
    return static_cast<std::uint32_t>(hash * 0x9e3779b97f4a7c15 >> 32);
}

CKString::CKString(char const* utf8) : text_(utf8 ? platform::Utf16FromUtf8(utf8) : std::u16string()) {}
CKString::CKString(char16_t const* text) : text_(text ? text : u"") {}
CKString::CKString(std::string const& utf8) : text_(platform::Utf16FromUtf8(utf8)) {}
CKString::CKString(std::string_view utf8) : text_(platform::Utf16FromUtf8(utf8)) {}

bool operator==(CKString const& left, char const* utf8) {
    char const* next = utf8 ? utf8 : "";
    for (char16_t const unit : left.View()) {
        if (static_cast<unsigned char>(*next) >= 0x80) return left == CKString(utf8);
        if (!*next || unit != static_cast<char16_t>(*next++)) return false;
    }
    return !*next;
}

std::string CKString::ToUtf8() const { return platform::Utf8FromUtf16(text_); }

bool CKString::IsBlank() const noexcept { return std::all_of(text_.begin(), text_.end(), IsSpace); }

bool CKString::IsContainNumericCharsOnly() const noexcept {
    return !text_.empty() && std::all_of(text_.begin(), text_.end(),
                                         [](char16_t unit) { return unit >= u'0' && unit <= u'9'; });
}

int CKString::Compare(CKString const& other) const noexcept { return text_.compare(other.text_); }

int CKString::CompareNoCase(CKString const& other) const noexcept {
    return platform::CompareNoCase(text_, other.text_);
}

int CKString::Find(CKString const& part, int start) const noexcept {
    return Position(text_.find(part.text_, AtLeastZero(start)));
}
int CKString::Find(char16_t unit, int start) const noexcept {
    return Position(text_.find(unit, AtLeastZero(start)));
}
int CKString::ReverseFind(char16_t unit) const noexcept { return Position(text_.rfind(unit)); }
int CKString::ReverseFind(CKString const& part) const noexcept { return Position(text_.rfind(part.text_)); }

CKString CKString::Left(int count) const { return CKString(View().substr(0, AtLeastZero(count))); }
CKString CKString::Right(int count) const {
    std::size_t const wanted = std::min(AtLeastZero(count), text_.size());
    return CKString(View().substr(text_.size() - wanted));
}
CKString CKString::Mid(int first) const { return Mid(first, GetLength()); }
CKString CKString::Mid(int first, int count) const {
    std::size_t const start = std::min(AtLeastZero(first), text_.size());
    return CKString(View().substr(start, AtLeastZero(count)));
}

std::vector<CKString> CKString::Tokenize(char16_t separator) const {
    std::vector<CKString> tokens;
    tokens.reserve(1 + static_cast<std::size_t>(std::ranges::count(text_, separator)));
    std::size_t start = 0;
    for (std::size_t end; (end = text_.find(separator, start)) != std::u16string::npos; start = end + 1)
        tokens.emplace_back(View().substr(start, end - start));
    tokens.emplace_back(View().substr(start));
    return tokens;
}

int CKString::Replace(CKString const& from, CKString const& to) {
    if (from.IsEmpty()) return 0;
    int replaced = 0;
    std::u16string text;
    std::size_t start = 0;
    for (std::size_t at; (at = text_.find(from.text_, start)) != std::u16string::npos;
         start = at + from.text_.size()) {
        text.append(text_, start, at - start).append(to.text_);
        ++replaced;
    }
    if (replaced) text_.swap(text.append(text_, start));
    return replaced;
}

CKString& CKString::TrimLeft() {
    text_.erase(text_.begin(), std::find_if_not(text_.begin(), text_.end(), IsSpace));
    return *this;
}
CKString& CKString::TrimRight() {
    text_.erase(std::find_if_not(text_.rbegin(), text_.rend(), IsSpace).base(), text_.end());
    return *this;
}
CKString& CKString::MakeLower() {
    for (auto& unit : text_) unit = platform::ToLower(unit);
    return *this;
}

CKString& CKString::operator+=(CKString const& other) {
    text_ += other.text_;
    return *this;
}
CKString& CKString::operator+=(char16_t unit) {
    text_ += unit;
    return *this;
}

}  // namespace drv
