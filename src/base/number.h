// A number that came as text or goes out as one.
//
// Rounding adds kRounding to the absolute value and cuts off, so that a half goes towards zero: 2.5 gives
// 2 and -3 stays -3. What doesn't fit the type asked for becomes its nearest value.
#pragma once

#include <compare>
#include <cstdint>
#include <optional>

#include "base/ckstring.h"

namespace drv {

inline constexpr double kRounding = 0.499999;

// Nothing unless all of the text is digits and 32 bits hold the number.
std::optional<std::uint32_t> WholeNumberFromText(CKString const& text) noexcept;

class Number {
public:
    explicit Number(double value = 0);  // what is no number gives 0
    // Reads the decimal number at the beginning of the text and stops where it ends; 0 when there is none.
    // A localised text has the decimal mark of the user's language, any other a point.
    explicit Number(CKString const& text, bool localised = false);
    static std::optional<Number> Parse(CKString const& text);  // nothing when it is anything but a number

    double GetDoubleValue() const noexcept { return value_; }
    double GetDoubleValue(int decimals, double rounding = kRounding) const noexcept;
    std::int32_t GetIntValue(double rounding = kRounding) const noexcept;
    std::int32_t GetLongValue(double rounding = kRounding) const noexcept { return GetIntValue(rounding); }
    std::int64_t GetInt64Value(double rounding = kRounding) const noexcept;

    // Digits are never grouped. The third argument is reserved: pass false.
    CKString GetStringValue(int decimals = 0, double rounding = kRounding, bool reserved = false,
                            bool dropTrailingZeros = false, bool localised = false) const;

    friend auto operator<=>(Number const&, Number const&) noexcept = default;

private:
    double value_;
};

}  // namespace drv
