// Moments as text, on calendars and on two clocks. The user lives in a zone with summer time.
#include <gtest/gtest.h>

#include "base/time.h"

namespace drv {

class Time : public testing::Test {
protected:
    Time() {
        // In a POSIX zone the sign is reversed: CET-1 is one hour east of Greenwich. Summer time
        // runs from the last Sunday of March to the last Sunday of October, when it ends at 3
        // o'clock. tzset makes the C library take this over.
        setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
        tzset();
    }

    static UtcTime At(char const* text) {
        UtcTime time;
        EXPECT_TRUE(time.SetWithIso8601String(text, true)) << text;
        return time;
    }

    // Stops the clock at the given moment. A default UtcTime is the beginning of 1970, so the
    // difference from it is the number of seconds that platform::Time needs.
    static void FixNow(char const* text) {
        platform::FixNow(platform::Time(
            std::chrono::seconds(UtcTime().GetDeltaInSecondsBetweenTwoClocksUsingUTC(At(text)))));
    }
};

TEST_F(Time, IsIso8601TextBothWaysInTheWritersZone) {
    struct Case {
        char const* text;
        char const* written;
        std::int64_t seconds;
    };
    // Fractions of a second are dropped, text without a zone is UTC, and 24:00 and second 60 run
    // on into the next day. The zone of the text is kept for writing, but the seconds count in
    // UTC: 09:30 at -03:30 is 13:00 there.
    for (auto const& c : {Case{"1970-01-01T00:00:00Z", "1970-01-01T00:00:00Z", 0},
                          Case{"2016-07-28T09:30:00+02:00", "2016-07-28T09:30:00+02:00", 1469691000},
                          Case{"2016-07-28T09:30:00.999-0330", "2016-07-28T09:30:00-03:30", 1469710800},
                          Case{"2016-02-29T24:00", "2016-03-01T00:00:00Z", 1456790400},
                          Case{"2016-12-31T23:59:60Z", "2017-01-01T00:00:00Z", 1483228800},
                          Case{"1960-01-01T00:00:00+14", "1960-01-01T00:00:00+14:00", -315669600}}) {
        EXPECT_EQ(At(c.text).GetAsIso8601String(), c.written);
        EXPECT_EQ(UtcTime().GetDeltaInSecondsBetweenTwoClocksUsingUTC(At(c.text)), c.seconds) << c.text;
    }
    // Equality and order go by the moment, so the same moment written in two zones is equal.
    EXPECT_EQ(At("2016-07-28T09:30:00+02:00"), At("2016-07-28T07:30:00Z"));
    EXPECT_LT(At("2016-07-28T09:30:00+02:00"), At("2016-07-28T08:00:00Z"));
}

TEST_F(Time, RefusesTextThatIsNoTimeAndStaysAsItWas) {
    UtcTime time = At("2016-07-28T09:30:00Z");
    // 24 is an hour only at exactly midnight, and even then not where it would lead into the year
    // 10000. Offsets end at 14 hours. Text that goes on after a complete time is refused as a
    // whole.
    for (char const* bad :
         {"", "2016", "2016-07-28", "2016-07-28 09:30:00", "2015-02-29T00:00:00Z", "2016-13-01T00:00:00Z",
          "2016-07-28T25:00:00Z", "2016-07-28T24:00:01Z", "2016-07-28T09:60:00Z", "2016-07-28T09:30:00.Z",
          "2016-07-28T09:30:001Z", "2016-07-28T09:30:00+15:00",
          "2016-07-28T09:30:00+02:", "2016-07-28T09:30:00Zulu", "+016-07-28T09:30:00Z",
          "99999999999999999999-01-01T00:00:00Z", "9999-12-31T24:00:00Z"}) {
        EXPECT_FALSE(time.SetWithIso8601String(bad, true)) << bad;
        EXPECT_EQ(time.GetAsIso8601String(), "2016-07-28T09:30:00Z") << bad;
    }
}

TEST_F(Time, ComparesClocksOrMoments) {
    UtcTime printer = At("2016-07-28T07:30:00Z");
    // Offsets are in minutes, and 15 hours are beyond the limit of 14. A refused offset must leave
    // the time as it was.
    EXPECT_FALSE(printer.SetOriginalTimeZoneOffset(15 * 60));
    EXPECT_FALSE(At("9999-12-31T23:59:59Z").SetOriginalTimeZoneOffset(60)) << "in the year 10000 there";
    EXPECT_TRUE(printer.SetOriginalTimeZoneOffset(-60));
    FixNow("2016-07-28T07:30:05Z");
    // Between the moments lie 5 seconds. Between what the two clocks show lie three hours more,
    // because the user is at +02:00 and the printer at -01:00.
    EXPECT_EQ(printer.GetDeltaInSecondsBetweenTwoClocksUsingUTC(UtcTime::Now()), 5);
    EXPECT_EQ(printer.GetDeltaInSecondsBetweenTwoClocks(UtcTime::Now()), 3 * 3600 + 5)
        << "09:30:05 here, 06:30 there";
}

TEST_F(Time, IsOnTheUsersCalendar) {
    FixNow("2016-07-28T22:05:09Z");
    // 22:05 UTC is already 00:05 on the next day in summer time, which was a Friday.
    std::tm calendar = KDateTime::GetTickCount();
    EXPECT_EQ(calendar.tm_mday, 29);
    EXPECT_EQ(calendar.tm_hour, 0);
    EXPECT_EQ(calendar.tm_wday, 5);
    EXPECT_EQ(calendar.tm_isdst, 1);
    calendar.tm_hour = 13;
    UtcTime const afternoon = UtcTime::FromLocalTime(calendar);
    EXPECT_EQ(afternoon.GetAsIso8601String(), "2016-07-29T13:05:09+02:00");
    // The # takes away leading zeros, so month 07 becomes 7 and hour 01 becomes 1.
    EXPECT_EQ(afternoon.FormatTimeInCurrentTimeZone("%#Y-%#m-%#d %#I:%M:%S %p"), "2016-7-29 1:05:09 PM");
    // The two percent signs are taken together first, so the #d behind them is plain text and no
    // conversion.
    EXPECT_EQ(afternoon.FormatTimeInCurrentTimeZone("100%%#d"), "100%#d");
    EXPECT_EQ(afternoon.FormatTimeInCurrentTimeZone(""), "");
}

TEST_F(Time, MovesWithinOneDayAfterNow) {
    struct Case {
        char const* now;
        char const* time;
        char const* moved;
    };
    // A time may stay if it lies between the start of the present minute and the same clock time
    // tomorrow, which is itself excluded. Otherwise its date is replaced by today's or tomorrow's,
    // whichever fits. The clock time is kept and not the moment: 09:00 at +01:00 in January
    // becomes 09:00 at +02:00 in August.
    for (auto const& c : {
             Case{"2016-07-28T10:00:00+02:00", "2016-07-28T10:00:00+02:00", nullptr},
             Case{"2016-07-28T10:00:00+02:00", "2016-07-29T09:59:59+02:00", nullptr},
             Case{"2016-07-28T10:00:00+02:00", "2016-07-29T10:00:00+02:00", "2016-07-28T10:00:00+02:00"},
             Case{"2016-07-28T10:00:00+02:00", "2016-07-28T09:00:00+02:00", "2016-07-29T09:00:00+02:00"},
             Case{"2016-07-31T10:00:00+02:00", "2010-01-01T09:00:00+01:00", "2016-08-01T09:00:00+02:00"},
             // Who chooses a minute has no seconds to choose.
             Case{"2016-07-28T10:00:59+02:00", "2016-07-28T10:00:00+02:00", nullptr},
             Case{"2016-07-28T10:00:59+02:00", "2010-01-01T10:00:00+01:00", "2016-07-28T10:00:00+02:00"},
             Case{"2016-07-28T10:00:59+02:00", "2016-07-29T10:00:00+02:00", nullptr},
             Case{"2016-07-28T10:01:00+02:00", "2016-07-28T10:00:59+02:00", "2016-07-29T10:00:59+02:00"},
             // The day on which summer time ends has 25 hours.
             Case{"2016-10-29T10:00:00+02:00", "2016-10-29T09:59:00+02:00", "2016-10-30T09:59:00+01:00"},
             Case{"2016-10-29T10:00:00+02:00", "2016-10-30T09:59:00+01:00", nullptr},
             Case{"2016-10-29T10:00:59+02:00", "2016-10-30T10:00:00+01:00", nullptr},
         }) {
        FixNow(c.now);
        UtcTime time = At(c.time);
        // The result says whether the time was moved. One that fits already must keep its text
        // unchanged.
        EXPECT_EQ(time.MoveWithinOneDayAfterNow(), c.moved != nullptr) << c.time;
        EXPECT_EQ(time.GetAsIso8601String(), c.moved ? c.moved : c.time);
    }
}

}  // namespace drv
