// Ranges of plain numbers and lengths, both bounds included, as settings and capabilities exchange them.
// Bounds that are given the wrong way round change places.
#pragma once

#include <algorithm>
#include <compare>

#include "base/dimension.h"

inline namespace drv {

class RangeOfInteger {
public:
    constexpr RangeOfInteger() noexcept = default;  // 0 to 0
    constexpr RangeOfInteger(std::int32_t lower, std::int32_t upper) noexcept
        : lower_(std::min(lower, upper)), upper_(std::max(lower, upper)) {}
    void SetValue(std::int32_t lower, std::int32_t upper) noexcept { *this = {lower, upper}; }

    constexpr std::int32_t GetLowerBound() const noexcept { return lower_; }
    constexpr std::int32_t GetUpperBound() const noexcept { return upper_; }
    constexpr bool IsInRange(std::int32_t value) const noexcept { return lower_ <= value && value <= upper_; }

    friend constexpr auto operator<=>(RangeOfInteger const&, RangeOfInteger const&) noexcept = default;

private:
    std::int32_t lower_ = 0;
    std::int32_t upper_ = 0;
};

class RangeOfDimension {
public:
    RangeOfDimension() noexcept = default;  // 0 to 0
    RangeOfDimension(Dimension const& lower, Dimension const& upper) noexcept
        : lower_(std::min(lower, upper)), upper_(std::max(lower, upper)) {}
    void SetValue(Dimension const& lower, Dimension const& upper) noexcept { *this = {lower, upper}; }

    Dimension const& GetLowerBound() const noexcept { return lower_; }
    Dimension const& GetUpperBound() const noexcept { return upper_; }

private:
    Dimension lower_;
    Dimension upper_;
};

}  // namespace drv
