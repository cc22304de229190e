// Text conversions, and letters in lower case without regard to the process's locale.
#pragma once

#include <string>
#include <string_view>

namespace drv {
namespace platform {

std::u16string Utf16FromUtf8(std::string_view text);  // bytes that are not UTF-8 become U+FFFD
std::string Utf8FromUtf16(std::u16string_view text);  // lone surrogates become U+FFFD

char16_t ToLower(char16_t unit) noexcept;  // surrogates stay

int CompareNoCase(std::u16string_view left, std::u16string_view right) noexcept;  // by lower-case units

}  // namespace platform
}  // namespace drv
