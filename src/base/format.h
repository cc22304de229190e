// One typed formatter for every text that is built from a format, whether it stands in the code or in
// the text resources.
//
// %s takes a wide text, %hs a narrow one (either takes what it is given), %c one unit.
// %d %i %u %x %X with or without "l" print 32 bits, with "ll" 64: -1 as %lx is ffffffff.
// Width, precision, "-" and "0" act as in C. A conversion without a matching argument prints nothing.
#pragma once

#include <concepts>
#include <cstdint>
#include <initializer_list>

#include "base/ckstring.h"

namespace drv {

class FormatArgument {
public:
    template <std::integral Integer>
    FormatArgument(Integer number) : kind_(Kind::kNumber), number_(static_cast<std::uint64_t>(number)) {}
    template <class Enum>
        requires std::is_enum_v<Enum>
    FormatArgument(Enum number) : kind_(Kind::kNumber), number_(static_cast<std::uint64_t>(number)) {}
    FormatArgument(CKString const& text) : kind_(Kind::kWide), wide_(text.View()) {}
    FormatArgument(std::u16string_view text) : kind_(Kind::kWide), wide_(text) {}
    FormatArgument(char16_t const* text) : kind_(Kind::kWide), wide_(text ? text : u"") {}
    FormatArgument(std::string_view text) : kind_(Kind::kNarrow), narrow_(text) {}
    FormatArgument(std::string const& text) : kind_(Kind::kNarrow), narrow_(text) {}
    FormatArgument(char const* text) : kind_(Kind::kNarrow), narrow_(text ? text : "") {}
    FormatArgument(void const* address)
        : kind_(Kind::kNumber), number_(reinterpret_cast<std::uintptr_t>(address)) {}

private:
    friend class Formatter;
    enum class Kind { kNumber, kWide, kNarrow };

    Kind kind_;
    std::uint64_t number_ = 0;
    std::u16string_view wide_;
    std::string_view narrow_;
};

CKString FormatText(CKString const& format, std::initializer_list<FormatArgument> arguments);

namespace KelvoUtilities {

template <class... Arguments>
CKString SafeFormatString(CKString const& format, Arguments const&... arguments) {
    return FormatText(format, {FormatArgument(arguments)...});
}

template <class... Arguments>
CKString formatString(CKString const& format, Arguments const&... arguments) {
    return FormatText(format, {FormatArgument(arguments)...});
}

}  // namespace KelvoUtilities

template <class... Arguments>
void CKString::Format(CKString const& format, Arguments const&... arguments) {
    *this = FormatText(format, {FormatArgument(arguments)...});
}

}  // namespace drv
