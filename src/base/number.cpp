#include "base/number.h"

#include <algorithm>
#include <cmath>

#include "platform/session.h"

namespace drv {

namespace {

constexpr int kMostDecimals = 9;

std::int64_t PowerOfTen(int decimals) {
    std::int64_t power = 1;
    for (int i = 0; i < std::min(decimals, kMostDecimals); ++i) power *= 10;
    return power;
}

bool IsDigit(char16_t unit) { return unit >= u'0' && unit <= u'9'; }

double Read(std::u16string_view text, char16_t decimalMark) {
    constexpr double kSmallestPart = 1e15;  // further decimals are beyond what a double holds
    auto at = text.begin();
    while (at != text.end() && *at <= u' ') ++at;
    bool const negative = at != text.end() && *at == u'-';
    if (negative || (at != text.end() && *at == u'+')) ++at;
    double digits = 0;
    double parts = 1;
    for (; at != text.end() && IsDigit(*at); ++at) digits = digits * 10 + (*at - u'0');
    if (at != text.end() && *at == decimalMark) {
        for (++at; at != text.end() && IsDigit(*at) && parts < kSmallestPart; ++at) {
            digits = digits * 10 + (*at - u'0');
            parts *= 10;
        }
    }
    return (negative ? -digits : digits) / parts;
}

}  // namespace

std::optional<std::uint32_t> WholeNumberFromText(CKString const& text) noexcept {
    if (!text.IsContainNumericCharsOnly()) return std::nullopt;
    std::uint64_t number = 0;
    for (char16_t const digit : text.View()) {
        number = number * 10 + (digit - u'0');
        if (number > UINT32_MAX) return std::nullopt;
    }
    return static_cast<std::uint32_t>(number);
}

Number::Number(double value) : value_(std::isnan(value) ? 0 : value) {}
Number::Number(CKString const& text, bool localised)
    : value_(Read(text.View(), localised ? platform::Session::Current().decimalMark : u'.')) {}

std::optional<Number> Number::Parse(CKString const& text) {
    std::u16string_view digits = text.View();
    if (digits.starts_with(u'-') || digits.starts_with(u'+')) digits.remove_prefix(1);
    bool const isNumber = std::any_of(digits.begin(), digits.end(), IsDigit) &&
                          std::count(digits.begin(), digits.end(), u'.') <= 1 &&
                          digits.find_first_not_of(u"0123456789.") == digits.npos;
    return isNumber ? std::optional(Number(text)) : std::nullopt;
}

double Number::GetDoubleValue(int decimals, double rounding) const noexcept {
    auto const power = static_cast<double>(PowerOfTen(decimals));
    return std::copysign(std::trunc(std::abs(value_) * power + rounding) / power, value_);
}

std::int32_t Number::GetIntValue(double rounding) const noexcept {
    return static_cast<std::int32_t>(std::clamp<std::int64_t>(GetInt64Value(rounding), INT32_MIN, INT32_MAX));
}

std::int64_t Number::GetInt64Value(double rounding) const noexcept {
    double const whole = std::trunc(std::abs(value_) + rounding);
    std::int64_t const size = whole < 0x1p63 ? static_cast<std::int64_t>(whole) : INT64_MAX;
    return value_ < 0 ? -size : size;
}

CKString Number::GetStringValue(int decimals, double rounding, bool, bool dropTrailingZeros,
                                bool localised) const {
    std::int64_t const power = PowerOfTen(decimals);
    std::int64_t const count = Number(value_ * static_cast<double>(power)).GetInt64Value(rounding);
    std::string digits = std::to_string(std::abs(count));
    std::size_t const decimalDigits = std::to_string(power).size() - 1;
    if (digits.size() <= decimalDigits) digits.insert(0, decimalDigits + 1 - digits.size(), '0');
    std::string fraction = digits.substr(digits.size() - decimalDigits);
    digits.resize(digits.size() - decimalDigits);
    if (dropTrailingZeros) fraction.erase(fraction.find_last_not_of('0') + 1);

    CKString text((count < 0 ? "-" : "") + digits);
    if (!fraction.empty())
        (text += localised ? platform::Session::Current().decimalMark : u'.') += CKString(fraction);
    return text;
}

}  // namespace drv
