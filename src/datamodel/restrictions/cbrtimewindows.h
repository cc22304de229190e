// The hours of a week in which a restriction holds. Printers state them as windows of days and times, which
// may overlap. Here each day has its hours, so windows merge by themselves. Plain values, for any thread.
#pragma once

#include <array>
#include <ctime>
#include <vector>

#include "datamodel/attributes/ranges.h"

namespace drv {

struct CbrTimeWindows {
    // Seconds since midnight. Both ends belong to a period; those of one day are in order and don't touch.
    using Periods = std::vector<RangeOfInteger>;
    static constexpr std::int32_t kMidnight = 24 * 60 * 60;  // at the end of the day
    static constexpr RangeOfInteger kWholeDay{0, kMidnight};

    std::array<Periods, 7> days;  // Sunday is the first, as in std::tm

    bool Contain(std::tm const& moment) const;
    bool operator==(CbrTimeWindows const&) const = default;
};

// From periods in any order, which may meet.
CbrTimeWindows Merge(std::array<CbrTimeWindows::Periods, 7> days);

// What a clock shows in these hours that is so many seconds ahead. It may have another date: only the time of
// day counts.
CbrTimeWindows Shift(CbrTimeWindows const& windows, std::int64_t seconds);

// Clocks that are nearly whole hours apart show the time of two zones.
std::int64_t RoundClockDifference(std::int64_t seconds);

// Days in a row with the same hours. A run may go on from Saturday to Sunday.
struct CbrDays {
    std::size_t first;
    std::size_t count;
    CbrTimeWindows::Periods periods;
    bool operator==(CbrDays const&) const = default;
};
// As people would say it: first what holds every day, then the rest of each day, from the weekend on.
std::vector<CbrDays> GetDaysWithSameHours(CbrTimeWindows windows);

}  // namespace drv
