// Moments, to the second.
#pragma once

#include <compare>

#include "base/ckstring.h"
#include "platform/clock.h"

namespace drv {

// A moment, and the time zone of whoever wrote it down, so that his clock can be read again.
class UtcTime {
public:
    UtcTime() = default;   // the beginning of 1970
    static UtcTime Now();  // in the user's time zone

    // The calendar in the user's time zone.
    static UtcTime FromLocalTime(std::tm const& calendar);
    std::tm GetLocalTime() const;
    CKString FormatTimeInCurrentTimeZone(CKString const& pattern) const;  // see platform::FormatCalendar

    // Date and time, as in 2016-07-28T09:30:00+02:00. A text without a zone is in UTC; parts of a second are
    // cut off. False, with nothing changed, when the text is no such time. The writer's zone is kept, or UTC
    // stands for it.
    bool SetWithIso8601String(CKString const& text, bool keepZone = true);
    CKString GetAsIso8601String() const;  // in the writer's zone
    CKString GetDumpDisplayString(bool) const { return GetAsIso8601String(); }

    // The writer's zone, in minutes east of Greenwich. The moment stays. False for what no zone has, and when
    // the writer's year would have no four digits: such a time couldn't be read again.
    bool SetOriginalTimeZoneOffset(std::int32_t minutes);

    // Seconds from this moment to the other.
    std::int64_t GetDeltaInSecondsBetweenTwoClocksUsingUTC(UtcTime const& other) const;
    // Seconds from what the writer's clock showed here to what the other's showed there.
    std::int64_t GetDeltaInSecondsBetweenTwoClocks(UtcTime const& other) const;

    // Keeps the time of day of the user's zone and sets the date so that the moment comes within one day
    // after now. The minute that has begun is now, too: clocks in dialogs show no seconds. Whether that
    // changed anything.
    bool MoveWithinOneDayAfterNow();

    // Two times are equal when they are the same moment, whoever wrote them.
    friend bool operator==(UtcTime const& left, UtcTime const& right) { return left.time_ == right.time_; }
    friend auto operator<=>(UtcTime const& left, UtcTime const& right) { return left.time_ <=> right.time_; }

private:
    explicit UtcTime(platform::Time time);  // in the user's time zone
    platform::Time WritersClock() const { return time_ + zone_; }

    platform::Time time_{};
    std::chrono::minutes zone_{};
};

class KDateTime {
public:
    static std::tm GetTickCount();  // now, as the user's calendar and clock show it
};

}  // namespace drv
