#include "base/dimension.h"

#include <iterator>

namespace drv {

namespace {

// How many times 10 nanometres a unit is, in the order of UnitsEnum; 0 for an unknown one.
double CountOf(UnitsEnum units) {
    static constexpr double kCounts[] = {2'540'000, 254'000, 25'400, 2'540, 254, 100'000, 10'000, 1'000, 100};
    return units >= 0 && units < static_cast<int>(std::size(kCounts)) ? kCounts[units] : 0;
}

}  // namespace

Dimension::Dimension(double value, UnitsEnum units) noexcept
    : count_(Number(value * CountOf(units)).GetInt64Value()) {}

double Dimension::GetDoubleValue(UnitsEnum units) const noexcept {
    double const count = CountOf(units);
    return count == 0 ? 0 : static_cast<double>(count_) / count;
}

double Dimension::GetDoubleValue(UnitsEnum units, int decimals, double rounding) const noexcept {
    return Number(GetDoubleValue(units)).GetDoubleValue(decimals, rounding);
}

CKString Dimension::GetStringValue(UnitsEnum units, int decimals, double rounding, bool dropTrailingZeros,
                                   bool localised) const {
    return Number(GetDoubleValue(units))
        .GetStringValue(decimals, rounding, false, dropTrailingZeros, localised);
}

CKString Dimension::GetDumpDisplayString(bool verbose) const {
    return KelvoUtilities::SafeFormatString(verbose ? "%s mm (%s in)" : "%s mm",
                                            GetStringValue(kMillimetre, 2, kRounding, true),
                                            GetStringValue(kInch, 2, kRounding, true));
}

bool Dimension::IsEquivalent(Dimension const& other, UnitsEnum units, int decimals,
                             double rounding) const noexcept {
    return GetDoubleValue(units, decimals, rounding) == other.GetDoubleValue(units, decimals, rounding);
}

}  // namespace drv
