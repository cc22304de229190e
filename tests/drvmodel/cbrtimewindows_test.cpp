/*
 * Opening hours of a week are built from plain triples of day, start and end in seconds, then
 * merged, shifted to another clock, asked about a moment and grouped into runs of days. Make puts
 * the triples into seven lists and passes them to Merge, so they may come in any order and may
 * overlap. Expected windows go through Make as well, which lets two results be compared with ==.
 * Days count from Sunday as 0, as tm_wday does, and the week is a ring: Saturday is followed by
 * Sunday.
 */
#include "datamodel/restrictions/cbrtimewindows.h"

#include <gtest/gtest.h>

namespace drv {
namespace {

constexpr std::int32_t kHour = 3600;
constexpr std::size_t kSunday = 0, kMonday = 1, kTuesday = 2, kFriday = 5, kSaturday = 6;

struct Window {
    std::size_t day;
    std::int32_t start, end;
};
CbrTimeWindows Make(std::vector<Window> const& windows) {
    std::array<CbrTimeWindows::Periods, 7> days;
    // The day is used as an index without a check, so it must be 0 to 6.
    for (auto const& [day, start, end] : windows) days[day].emplace_back(start, end);
    return Merge(days);
}

TEST(CbrTimeWindows, MergeSoThatTheWholeDayWins) {
    EXPECT_EQ(Make({{kMonday, 9 * kHour, 17 * kHour}, {kMonday, 0, 24 * kHour}}),
              Make({{kMonday, 0, 24 * kHour}}));
    // Periods that only touch are joined as well: 12 to 13 and 9 to 12 become 9 to 13, while 0 to
    // 1 stays apart. The input is out of order on purpose, because the result has to be sorted.
    EXPECT_EQ(
        Make({{kMonday, 12 * kHour, 13 * kHour}, {kMonday, 9 * kHour, 12 * kHour}, {kMonday, 0, kHour}}),
        Make({{kMonday, 0, kHour}, {kMonday, 9 * kHour, 13 * kHour}}));
}

TEST(CbrTimeWindows, FollowTheDifferenceOfClocksIntoOtherDays) {
    struct Case {
        Window window;
        std::int64_t difference;
        std::vector<Window> shifted;
    };
    // A window is moved and then cut at midnight. Saturday 22 to 23 plus two hours would be 24 to
    // 25, which is Sunday 0 to 1 with nothing left on Saturday. Of 49 hours, 48 are two whole days
    // and are dropped, so the window moves by one hour and stays on Monday.
    for (auto const& [window, difference, shifted] : {
             Case{{kMonday, 9 * kHour, 17 * kHour}, 0, {{kMonday, 9 * kHour, 17 * kHour}}},
             Case{{kMonday, 9 * kHour, 17 * kHour}, kHour, {{kMonday, 10 * kHour, 18 * kHour}}},
             Case{{kSaturday, 22 * kHour, 23 * kHour}, 2 * kHour, {{kSunday, 0, kHour}}},
             Case{{kSaturday, 23 * kHour, 24 * kHour},
                  kHour / 2,
                  {{kSaturday, 23 * kHour + kHour / 2, 24 * kHour}, {kSunday, 0, kHour / 2}}},
             Case{{kSunday, kHour, 2 * kHour}, -2 * kHour, {{kSaturday, 23 * kHour, 24 * kHour}}},
             Case{{kMonday, 0, 24 * kHour},
                  -kHour,
                  {{kSunday, 23 * kHour, 24 * kHour}, {kMonday, 0, 23 * kHour}}},
             // Whole days are wrong dates.
             Case{{kMonday, 9 * kHour, 10 * kHour}, 49 * kHour, {{kMonday, 10 * kHour, 11 * kHour}}},
         })
        EXPECT_EQ(Shift(Make({window}), difference), Make(shifted)) << window.start << " by " << difference;
}

TEST(CbrTimeWindows, ContainBothEnds) {
    CbrTimeWindows const windows = Make({{kMonday, 9 * kHour, 17 * kHour}});
    struct Case {
        int day, hour, minute, second;
        bool isContained;
    };
    // The end belongs to the window to the second: 17:00:00 is inside, 17:00:01 is not.
    for (auto const& [day, hour, minute, second, isContained] : {Case{1, 9, 0, 0, true},
                                                                 {1, 8, 59, 59, false},
                                                                 {1, 17, 0, 0, true},
                                                                 {1, 17, 0, 1, false},
                                                                 {2, 12, 0, 0, false}}) {
        // The fields that aren't set stay zero, so the answer rests on the weekday and the time of
        // day alone.
        std::tm moment{};
        moment.tm_wday = day;
        moment.tm_hour = hour;
        moment.tm_min = minute;
        moment.tm_sec = second;
        EXPECT_EQ(windows.Contain(moment), isContained)
            << day << " " << hour << ":" << minute << ":" << second;
    }
}

TEST(CbrTimeWindows, AreToldByRunsOfDays) {
    std::int32_t const nine = 9 * kHour, five = 17 * kHour;
    using Runs = std::vector<CbrDays>;
    // The run goes over the end of the week: it starts at Friday, 5, and its three days are 5, 6
    // and 0.
    EXPECT_EQ(
        GetDaysWithSameHours(Make({{kFriday, nine, five}, {kSaturday, nine, five}, {kSunday, nine, five}})),
        (Runs{{kFriday, 3, {{nine, five}}}}));
    // Runs are compared in order, and Saturday comes before Monday here although its index is
    // higher.
    EXPECT_EQ(GetDaysWithSameHours(Make({{kMonday, nine, five}, {kSaturday, nine, five}})),
              (Runs{{kSaturday, 1, {{nine, five}}}, {kMonday, 1, {{nine, five}}}}));
    CbrTimeWindows daily;
    for (auto& periods : daily.days) periods = {{nine, five}};
    // The extra evening must not break up the week: the hours that all days share stay one run of
    // seven, and the evening becomes a run of its own for Tuesday.
    daily.days[kTuesday].emplace_back(20 * kHour, 21 * kHour);
    EXPECT_EQ(GetDaysWithSameHours(daily),
              (Runs{{0, 7, {{nine, five}}}, {kTuesday, 1, {{20 * kHour, 21 * kHour}}}}));
    EXPECT_EQ(GetDaysWithSameHours({}), Runs());
}

TEST(CbrTimeWindows, TakeClocksOfTwoZonesForRight) {
    // A difference less than 210 seconds away from a full hour is taken for that hour: 3391 is 209
    // short of 3600 and is rounded, 3390 is 210 short and stays. The same holds around zero and
    // for negative differences.
    for (auto const& [seconds, rounded] : {std::pair{0, 0},
                                           {209, 0},
                                           {210, 210},
                                           {-209, 0},
                                           {-210, -210},
                                           {3390, 3390},
                                           {3391, 3600},
                                           {3605, 3600},
                                           {3810, 3810},
                                           {-7195, -7200}})
        EXPECT_EQ(RoundClockDifference(seconds), rounded) << seconds;
}

}  // namespace
}  // namespace drv
