// Ranges and resolutions as settings and capabilities exchange them. Both bounds belong to a range; bounds
// that are given the wrong way round change places. Lengths are compared in whole micrometres.
#pragma once

#include <algorithm>
#include <compare>

#include "base/dimension.h"
#include "datamodel/attributes/datamodelids.h"

namespace drv {

// Keeps lower_ at or below upper_, which IsInRange and Compare rely on. That is why both bounds
// are set together and there is no setter for a single one.
class RangeOfInteger {
public:
    constexpr RangeOfInteger() noexcept = default;  // 0 to 0
    constexpr RangeOfInteger(std::int32_t lower, std::int32_t upper) noexcept
        : lower_(std::min(lower, upper)), upper_(std::max(lower, upper)) {}
    // Goes through the constructor, so that 9 and 3 become 3 to 9 here too.
    void SetValue(std::int32_t lower, std::int32_t upper) noexcept { *this = {lower, upper}; }

    constexpr std::int32_t GetLowerBound() const noexcept { return lower_; }
    constexpr std::int32_t GetUpperBound() const noexcept { return upper_; }
    constexpr bool IsInRange(std::int32_t value) const noexcept { return lower_ <= value && value <= upper_; }
    RangeCompareEnum Compare(RangeOfInteger const& other) const noexcept;
    CKString GetDumpDisplayString(bool verbose) const;
    void Dump() const {}

    // Compares in the order in which the members are declared: lower_ first, then upper_, so 1 to
    // 9 sorts before 2 to 3. Swapping the two declarations would change the sort order.
    friend constexpr auto operator<=>(RangeOfInteger const&, RangeOfInteger const&) noexcept = default;

private:
    std::int32_t lower_ = 0;
    std::int32_t upper_ = 0;
};

// The constructor orders the bounds by Dimension's own comparison, while Compare, == and < look at
// whole micrometres. So two ranges can be equal though their bounds differ by a fraction of one.
class RangeOfDimension {
public:
    RangeOfDimension() noexcept = default;  // 0 to 0
    RangeOfDimension(Dimension const& lower, Dimension const& upper) noexcept
        : lower_(std::min(lower, upper)), upper_(std::max(lower, upper)) {}
    void SetValue(Dimension const& lower, Dimension const& upper) noexcept { *this = {lower, upper}; }

    Dimension const& GetLowerBound() const noexcept { return lower_; }
    Dimension const& GetUpperBound() const noexcept { return upper_; }
    bool IsInRange(Dimension const& value) const noexcept;
    RangeCompareEnum Compare(RangeOfDimension const& other) const noexcept;
    // What both have in common; of ranges that don't meet, the gap between them.
    RangeOfDimension Intersect(RangeOfDimension const& other) const noexcept;
    CKString GetDumpDisplayString(bool verbose) const;
    void Dump() const {}

    bool operator==(RangeOfDimension const& other) const noexcept { return Compare(other) == RANGE_EQUAL; }
    bool operator<(RangeOfDimension const& other) const noexcept;

private:
    Dimension lower_;
    Dimension upper_;
};

inline constexpr std::int32_t UNITS_DPI = 3;   // dots per inch
inline constexpr std::int32_t UNITS_DPCM = 4;  // dots per centimetre
// Other units give empty text, not null, so the result can go straight into a format.
constexpr char const* GetUnitsName(std::int32_t units) noexcept {
    return units == UNITS_DPI ? "UNITS_DPI" : units == UNITS_DPCM ? "UNITS_DPCM" : "";
}

// Dots in both directions with their unit, taken as given: no value is checked or converted.
class Resolution {
public:
    constexpr Resolution() noexcept = default;  // 0 by 0 dots per inch
    constexpr Resolution(std::int32_t crossFeed, std::int32_t feed, std::int32_t units) noexcept
        : crossFeed_(crossFeed), feed_(feed), units_(units) {}

    constexpr std::int32_t GetCrossFeedValue() const noexcept { return crossFeed_; }
    constexpr std::int32_t GetFeedValue() const noexcept { return feed_; }
    constexpr std::int32_t GetUnits() const noexcept { return units_; }
    CKString GetDumpDisplayString(bool verbose) const;
    void Dump() const {}

    // The unit counts last and nothing is converted: 118 dots per centimetre sort below 300 dots
    // per inch, though the density is nearly the same.
    friend constexpr auto operator<=>(Resolution const&, Resolution const&) noexcept = default;

private:
    std::int32_t crossFeed_ = 0;
    std::int32_t feed_ = 0;
    std::int32_t units_ = UNITS_DPI;
};

}  // namespace drv
