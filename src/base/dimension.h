// A length. It is held as a whole number of 10 nanometres, which every unit is a multiple of: equality and
// order are exact, and a length reads back as it was written.
#pragma once

#include "base/number.h"

namespace drv {

enum UnitsEnum : std::int32_t {
    kInch = 0,
    kTenthInch = 1,
    kHundredthInch = 2,
    kThousandthInch = 3,
    kTenThousandthInch = 4,
    kMillimetre = 5,
    kTenthMillimetre = 6,
    kHundredthMillimetre = 7,
    kMicrometre = 8,
};

class Dimension {
public:
    constexpr Dimension() noexcept = default;  // 0
    // A length that is too great becomes the greatest; one in an unknown unit is 0.
    Dimension(double value, UnitsEnum units) noexcept;
    Dimension(Number const& value, UnitsEnum units) noexcept : Dimension(value.GetDoubleValue(), units) {}
    Dimension(CKString const& text, UnitsEnum units) : Dimension(Number(text), units) {}

    static constexpr Dimension FromCount(std::int64_t count) noexcept {  // of 10 nanometres
        Dimension dimension;
        dimension.count_ = count;
        return dimension;
    }
    constexpr std::int64_t GetCount() const noexcept { return count_; }

    void SetDoubleValue(double value, UnitsEnum units) noexcept { *this = Dimension(value, units); }

    double GetDoubleValue(UnitsEnum units) const noexcept;  // 0 in an unknown unit
    double GetDoubleValue(UnitsEnum units, int decimals, double rounding = kRounding) const noexcept;
    CKString GetStringValue(UnitsEnum units, int decimals = 0, double rounding = kRounding,
                            bool dropTrailingZeros = false, bool localised = false) const;
    CKString GetDumpDisplayString(bool verbose) const;  // in millimetres; verbose adds inches

    // Whether both are the same when rounded to that many decimals of the unit.
    bool IsEquivalent(Dimension const& other, UnitsEnum units, int decimals = 0,
                      double rounding = kRounding) const noexcept;

    friend constexpr auto operator<=>(Dimension const&, Dimension const&) noexcept = default;

private:
    std::int64_t count_ = 0;  // of 10 nanometres
};

}  // namespace drv
