#include "platform/text.h"

#include <locale.h>
#include <wctype.h>

#include <algorithm>

namespace drv {
namespace platform {

namespace {

constexpr char32_t kReplacement = 0xfffd;

// Case rules of all of Unicode, whatever locale the host has set; of ASCII where they aren't installed.
locale_t UnicodeLocale() {
    static locale_t const unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    static locale_t const locale = unicode ? unicode : newlocale(LC_CTYPE_MASK, "C", nullptr);
    return locale;
}

bool IsSurrogate(char16_t unit) { return unit >= 0xd800 && unit <= 0xdfff; }

void Append(std::u16string& out, char32_t point) {
    if (point < 0x10000) {
        out += static_cast<char16_t>(point);
    } else {
        out += static_cast<char16_t>(0xd7c0 + (point >> 10));
        out += static_cast<char16_t>(0xdc00 + (point & 0x3ff));
    }
}

void Append(std::string& out, char32_t point) {
    if (point < 0x80) {
        out += static_cast<char>(point);
    } else if (point < 0x800) {
        out += static_cast<char>(0xc0 | (point >> 6));
        out += static_cast<char>(0x80 | (point & 0x3f));
    } else if (point < 0x10000) {
        out += static_cast<char>(0xe0 | (point >> 12));
        out += static_cast<char>(0x80 | ((point >> 6) & 0x3f));
        out += static_cast<char>(0x80 | (point & 0x3f));
    } else {
        out += static_cast<char>(0xf0 | (point >> 18));
        out += static_cast<char>(0x80 | ((point >> 12) & 0x3f));
        out += static_cast<char>(0x80 | ((point >> 6) & 0x3f));
        out += static_cast<char>(0x80 | (point & 0x3f));
    }
}

// Reads one code point and moves `at` behind it; a byte that starts none counts alone.
char32_t NextPoint(std::string_view text, std::size_t& at) {
    unsigned char const lead = text[at++];
    if (lead < 0x80) return lead;
    int const following = lead >= 0xf0 && lead < 0xf5 ? 3 : lead >= 0xe0 ? 2 : lead >= 0xc2 ? 1 : 0;
    if (!following || lead >= 0xf5 || at + following > text.size()) return kReplacement;
    char32_t point = lead & (0x3f >> following);
    for (int i = 0; i < following; ++i) {
        unsigned char const next = text[at + i];
        if ((next & 0xc0) != 0x80) return kReplacement;
        point = (point << 6) | (next & 0x3f);
    }
    static constexpr char32_t kSmallest[] = {0, 0x80, 0x800, 0x10000};
    if (point < kSmallest[following] || point > 0x10ffff || (point >= 0xd800 && point <= 0xdfff))
        return kReplacement;
    at += following;
    return point;
}

// Mostly all of a text is. The compiler makes this loop fast, as it has no other end.
template <class Unit>
bool IsAscii(std::basic_string_view<Unit> text) {
    std::make_unsigned_t<Unit> units = 0;
    for (Unit const unit : text) units |= unit;
    return units < 0x80;
}

}  // namespace

std::u16string Utf16FromUtf8(std::string_view text) {
    if (IsAscii(text)) return {text.begin(), text.end()};
    std::u16string out;
    out.reserve(text.size());
    for (std::size_t at = 0; at < text.size();) Append(out, NextPoint(text, at));
    return out;
}

std::string Utf8FromUtf16(std::u16string_view text) {
    if (IsAscii(text)) return {text.begin(), text.end()};
    std::string out;
    out.reserve(text.size());
    for (std::size_t at = 0; at < text.size(); ++at) {
        char16_t const unit = text[at];
        if (!IsSurrogate(unit)) {
            Append(out, unit);
        } else if (unit < 0xdc00 && at + 1 < text.size() && text[at + 1] >= 0xdc00 &&
                   text[at + 1] <= 0xdfff) {
            Append(out, 0x10000 + ((unit - 0xd800) << 10) + (text[++at] - 0xdc00));
        } else {
            Append(out, kReplacement);
        }
    }
    return out;
}

char16_t ToLower(char16_t unit) noexcept {
    if (unit < 0x80) return unit >= u'A' && unit <= u'Z' ? unit + 32 : unit;
    return IsSurrogate(unit) ? unit : static_cast<char16_t>(towlower_l(unit, UnicodeLocale()));
}

int CompareNoCase(std::u16string_view left, std::u16string_view right) noexcept {
    for (std::size_t i = 0; i < left.size() && i < right.size(); ++i)
        if (int const difference = ToLower(left[i]) - ToLower(right[i])) return difference;
    return left.size() == right.size() ? 0 : left.size() < right.size() ? -1 : 1;
}

}  // namespace platform
}  // namespace drv
