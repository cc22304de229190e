#include "base/format.h"

#include <algorithm>

namespace drv {

namespace {

struct Conversion {
    bool leftAligned = false;
    bool zeroPadded = false;
    int width = 0;
    int precision = -1;
    bool is64Bit = false;
    char16_t letter = 0;
};

constexpr int kMostPadding = 4096;  // a damaged format from a text resource must not ask for gigabytes

std::u16string Digits(std::uint64_t number, unsigned base, bool upperCase) {
    std::u16string digits;
    do {
        unsigned const digit = number % base;
        digits += static_cast<char16_t>(digit < 10 ? u'0' + digit : (upperCase ? u'A' : u'a') + digit - 10);
        number /= base;
    } while (number);
    std::reverse(digits.begin(), digits.end());
    return digits;
}

void Pad(std::u16string& out, Conversion const& conversion, std::u16string_view sign,
         std::u16string_view body) {
    std::size_t const width = static_cast<std::size_t>(conversion.width);
    std::size_t const used = sign.size() + body.size();
    std::size_t const missing = width > used ? width - used : 0;
    if (!conversion.leftAligned && !conversion.zeroPadded) out.append(missing, u' ');
    out += sign;
    if (!conversion.leftAligned && conversion.zeroPadded) out.append(missing, u'0');
    out += body;
    if (conversion.leftAligned) out.append(missing, u' ');
}

}  // namespace

class Formatter {
public:
    Formatter(std::u16string_view format, std::initializer_list<FormatArgument> arguments)
        : format_(format), next_(arguments.begin()), end_(arguments.end()) {}

    std::u16string Run() {
        while (at_ < format_.size()) {
            char16_t const unit = format_[at_++];
            if (unit != u'%') {
                out_ += unit;
            } else if (at_ < format_.size() && format_[at_] == u'%') {
                out_ += format_[at_++];
            } else {
                Write(ReadConversion());
            }
        }
        return std::move(out_);
    }

private:
    bool Take(char16_t wanted) {
        bool const found = at_ < format_.size() && format_[at_] == wanted;
        if (found) ++at_;
        return found;
    }

    int ReadNumber() {
        int number = 0;
        for (; at_ < format_.size() && format_[at_] >= u'0' && format_[at_] <= u'9'; ++at_)
            number = std::min(number * 10 + (format_[at_] - u'0'), kMostPadding);
        return number;
    }

    Conversion ReadConversion() {
        Conversion conversion;
        for (;;) {
            if (Take(u'-'))
                conversion.leftAligned = true;
            else if (Take(u'0'))
                conversion.zeroPadded = true;
            else if (!Take(u'+') && !Take(u' ') && !Take(u'#'))
                break;
        }
        conversion.width = ReadNumber();
        if (Take(u'.')) conversion.precision = ReadNumber();
        for (int longs = 0; at_ < format_.size(); ++at_) {
            if (format_[at_] == u'l') {
                conversion.is64Bit = ++longs == 2;
            } else if (format_[at_] != u'h') {
                break;
            }
        }
        if (at_ < format_.size()) conversion.letter = format_[at_++];
        return conversion;
    }

    void Write(Conversion conversion) {
        if (next_ == end_) return;
        FormatArgument const& argument = *next_++;
        switch (conversion.letter) {
            case u's':
                return WriteText(conversion, argument);
            case u'c':
                if (argument.kind_ != FormatArgument::Kind::kNumber) return WriteText(conversion, argument);
                conversion.zeroPadded = false;
                return Pad(out_, conversion, {}, std::u16string(1, static_cast<char16_t>(argument.number_)));
            case u'd':
            case u'i':
            case u'u':
            case u'x':
            case u'X':
                return WriteNumber(conversion, argument);
            default:
                return;
        }
    }

    void WriteText(Conversion conversion, FormatArgument const& argument) {
        conversion.zeroPadded = false;
        if (argument.kind_ == FormatArgument::Kind::kNumber) return;
        CKString const narrow(argument.narrow_);
        auto text = argument.kind_ == FormatArgument::Kind::kWide ? argument.wide_ : narrow.View();
        if (conversion.precision >= 0) text = text.substr(0, static_cast<std::size_t>(conversion.precision));
        Pad(out_, conversion, {}, text);
    }

    void WriteNumber(Conversion conversion, FormatArgument const& argument) {
        if (argument.kind_ != FormatArgument::Kind::kNumber) return;
        std::uint64_t number = argument.number_;
        bool negative = false;
        if (conversion.letter == u'd' || conversion.letter == u'i') {
            auto const value = conversion.is64Bit
                                   ? static_cast<std::int64_t>(number)
                                   : static_cast<std::int32_t>(static_cast<std::uint32_t>(number));
            negative = value < 0;
            number = negative ? 0 - static_cast<std::uint64_t>(value) : static_cast<std::uint64_t>(value);
        } else if (!conversion.is64Bit) {
            number = static_cast<std::uint32_t>(number);
        }
        bool const hexadecimal = conversion.letter == u'x' || conversion.letter == u'X';
        auto digits = Digits(number, hexadecimal ? 16 : 10, conversion.letter == u'X');
        if (conversion.precision >= 0) {
            conversion.zeroPadded = false;
            auto const wanted = static_cast<std::size_t>(conversion.precision);
            if (digits.size() < wanted) digits.insert(0, wanted - digits.size(), u'0');
        }
        Pad(out_, conversion, negative ? u"-" : u"", digits);
    }

    std::u16string_view format_;
    std::size_t at_ = 0;
    FormatArgument const* next_;
    FormatArgument const* end_;
    std::u16string out_;
};

CKString FormatText(CKString const& format, std::initializer_list<FormatArgument> arguments) {
    return CKString(Formatter(format.View(), arguments).Run());
}

}  // namespace drv
