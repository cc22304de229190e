/*
 * Works on the hours of a week, kept as sorted periods for each day. Merge sets up the order that
 * GetDaysWithSameHours needs to group the days for display; Shift moves the hours to another clock
 * and merges them again. Contain looks up a single moment, and RoundClockDifference evens out a
 * difference between two clocks.
 */
#include "datamodel/restrictions/cbrtimewindows.h"

namespace drv {

namespace {

constexpr std::size_t kDays = 7, kSaturday = 6;

std::size_t GetNextDay(std::size_t day, std::size_t count = 1) { return (day + count) % kDays; }
// Six days on instead of one back, since an unsigned day can't go below 0: Sunday gives (0 + 6) %
// 7 = 6.
std::size_t GetDayBefore(std::size_t day) { return GetNextDay(day, kDays - 1); }

}  // namespace

CbrTimeWindows Merge(std::array<CbrTimeWindows::Periods, 7> days) {
    CbrTimeWindows merged;
    for (std::size_t day = 0; day < kDays; ++day) {
        // In order of their starts, a period can meet only the last one kept. A shared end is
        // enough to join them: 32400-43200 and 43200-61200 become 32400-61200.
        std::sort(days[day].begin(), days[day].end());
        auto& periods = merged.days[day];
        for (RangeOfInteger const& next : days[day])
            if (periods.empty() || periods.back().GetUpperBound() < next.GetLowerBound())
                periods.push_back(next);
            else if (periods.back().GetUpperBound() < next.GetUpperBound())
                periods.back().SetValue(periods.back().GetLowerBound(), next.GetUpperBound());
    }
    return merged;
}

bool CbrTimeWindows::Contain(std::tm const& moment) const {
    std::int32_t const time = (moment.tm_hour * 60 + moment.tm_min) * 60 + moment.tm_sec;
    Periods const& periods = days[static_cast<std::size_t>(moment.tm_wday)];
    return std::any_of(periods.begin(), periods.end(),
                       [=](RangeOfInteger const& period) { return period.IsInRange(time); });
}

CbrTimeWindows Shift(CbrTimeWindows const& windows, std::int64_t seconds) {
    constexpr std::int32_t kMidnight = CbrTimeWindows::kMidnight;
    // Whole days drop out. The rest is shorter than a day and keeps its sign, so a period reaches
    // no further than a neighbouring day.
    auto const shift = static_cast<std::int32_t>(seconds % kMidnight);
    if (shift == 0) return windows;
    std::array<CbrTimeWindows::Periods, kDays> shifted;
    for (std::size_t day = 0; day < kDays; ++day)
        for (RangeOfInteger const& period : windows.days[day]) {
            // What of the period comes before midnight, and what after it.
            auto const add = [&](std::size_t onDay, std::int32_t midnight) {
                // Here `midnight` is the start of onDay, counted from the start of `day`. One hour
                // ahead, Monday's 79200-86400 becomes 82800-90000: Monday keeps 82800-86400 and
                // Tuesday gets 0-3600.
                std::int32_t const start = std::max(period.GetLowerBound() + shift - midnight, 0);
                std::int32_t const end = std::min(period.GetUpperBound() + shift - midnight, kMidnight);
                // Leaves out days that the period doesn't reach or merely touches at midnight.
                if (start < end) shifted[onDay].emplace_back(start, end);
            };
            add(GetDayBefore(day), -kMidnight);
            add(day, 0);
            add(GetNextDay(day), kMidnight);
        }
    // Parts from neighbouring days come out of order and may touch.
    return Merge(std::move(shifted));
}

std::int64_t RoundClockDifference(std::int64_t seconds) {
    constexpr std::int64_t kHour = 60 * 60, kTolerance = 210;
    // The division cuts towards zero, so half an hour is added away from zero first: 3700 gives
    // 3600, and -3500 gives -3600. 5400 is too far from 7200 and stays as it is.
    std::int64_t const nearest = (seconds + (seconds < 0 ? -kHour : kHour) / 2) / kHour * kHour;
    return std::abs(seconds - nearest) < kTolerance ? nearest : seconds;
}

std::vector<CbrDays> GetDaysWithSameHours(CbrTimeWindows windows) {
    auto& days = windows.days;
    CbrTimeWindows::Periods daily = days[0];
    // Daily is what each day has with the very same ends. The search needs sorted periods, so the
    // windows must have been merged.
    std::erase_if(daily, [&](RangeOfInteger const& period) {
        return !std::all_of(days.begin(), days.end(), [&](auto const& periods) {
            return std::binary_search(periods.begin(), periods.end(), period);
        });
    });
    std::vector<CbrDays> runs;
    if (!daily.empty()) {
        runs.push_back({0, kDays, daily});
        for (auto& periods : days)
            std::erase_if(periods, [&](RangeOfInteger const& period) {
                return std::binary_search(daily.begin(), daily.end(), period);
            });
    }

    // Goes back from Saturday to the start of its run, so that the loop below doesn't cut that run
    // in two. It stops at Sunday, or days that are all alike would keep it going round.
    std::size_t first = kSaturday;
    while (days[first] == days[GetDayBefore(first)] && first != GetNextDay(kSaturday))
        first = GetDayBefore(first);
    for (std::size_t i = 0; i < kDays; ++i) {
        std::size_t const day = GetNextDay(first, i);
        if (days[day].empty()) continue;
        // Equal hours mean that the day before wasn't empty either, so the last run is the one it
        // belongs to and not the daily one.
        if (i > 0 && days[day] == days[GetDayBefore(day)])
            ++runs.back().count;
        else
            runs.push_back({day, 1, days[day]});
    }
    return runs;
}

}  // namespace drv
