#include "base/time.h"

#include "base/format.h"

namespace drv {

namespace {

using namespace std::chrono;

constexpr minutes kGreatestZone = hours(14);

// Takes one part after the other from the beginning of a text.
class Reader {
public:
    explicit Reader(std::u16string_view text) : rest_(text) {}

    bool AtEnd() const { return rest_.empty(); }
    bool Take(char16_t unit) {
        bool const found = rest_.starts_with(unit);
        if (found) rest_.remove_prefix(1);
        return found;
    }
    bool TakeDigit(int& digit) {
        if (rest_.empty() || rest_[0] < u'0' || rest_[0] > u'9') return false;
        digit = rest_[0] - u'0';
        rest_.remove_prefix(1);
        return true;
    }
    bool TakeNumber(int digits, int greatest, int& number) {
        number = 0;
        for (int digit; digits; --digits, number = number * 10 + digit)
            if (!TakeDigit(digit)) return false;
        return number <= greatest;
    }

private:
    std::u16string_view rest_;
};

std::optional<sys_days> ReadDate(Reader& reader) {
    int year, month, day;
    if (!reader.TakeNumber(4, 9999, year) || !reader.Take(u'-') || !reader.TakeNumber(2, 12, month) ||
        !reader.Take(u'-') || !reader.TakeNumber(2, 31, day))
        return {};
    year_month_day const date{std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)};
    if (!date.ok()) return {};
    return date;
}

// The time of day: 24:00 ends the day, and the 60th second is a leap second.
std::optional<seconds> ReadTimeOfDay(Reader& reader) {
    int hour, minute, second = 0;
    if (!reader.TakeNumber(2, 24, hour) || !reader.Take(u':') || !reader.TakeNumber(2, 59, minute)) return {};
    if (reader.Take(u':')) {
        if (!reader.TakeNumber(2, 60, second)) return {};
        if (reader.Take(u'.') || reader.Take(u',')) {
            int digit;
            if (!reader.TakeDigit(digit)) return {};
            while (reader.TakeDigit(digit)) continue;
        }
    }
    if (hour == 24 && (minute || second)) return {};
    return hours(hour) + minutes(minute) + seconds(second);
}

std::optional<minutes> ReadZone(Reader& reader) {
    if (reader.AtEnd() || reader.Take(u'Z')) return minutes(0);
    bool const west = reader.Take(u'-');
    int hour, minute = 0;
    if ((!west && !reader.Take(u'+')) || !reader.TakeNumber(2, 14, hour)) return {};
    if ((reader.Take(u':') || !reader.AtEnd()) && !reader.TakeNumber(2, 59, minute)) return {};
    minutes const zone = hours(hour) + minutes(minute);
    if (zone > kGreatestZone) return {};
    return west ? -zone : zone;
}

}  // namespace

UtcTime::UtcTime(platform::Time time)
    : time_(time), zone_(duration_cast<minutes>(platform::LocalZoneOffset(time))) {}

UtcTime UtcTime::Now() { return UtcTime(platform::Now()); }

UtcTime UtcTime::FromLocalTime(std::tm const& calendar) {
    return UtcTime(platform::FromLocalCalendar(calendar));
}

std::tm UtcTime::GetLocalTime() const { return platform::LocalCalendar(time_); }

CKString UtcTime::FormatTimeInCurrentTimeZone(CKString const& pattern) const {
    return platform::FormatCalendar(pattern.ToUtf8(), GetLocalTime());
}

bool UtcTime::SetWithIso8601String(CKString const& text, bool keepZone) {
    Reader reader(text.View());
    auto const date = ReadDate(reader);
    if (!date || !reader.Take(u'T')) return false;
    auto const timeOfDay = ReadTimeOfDay(reader);
    if (!timeOfDay) return false;
    auto const zone = ReadZone(reader);
    if (!zone || !reader.AtEnd()) return false;
    UtcTime read;
    read.time_ = *date + *timeOfDay - *zone;
    // Some moments at the end of the calendar couldn't be written again.
    if (!read.SetOriginalTimeZoneOffset(keepZone ? static_cast<std::int32_t>(zone->count()) : 0))
        return false;
    *this = read;
    return true;
}

CKString UtcTime::GetAsIso8601String() const {
    auto const day = floor<days>(WritersClock());
    year_month_day const date(day);
    hh_mm_ss const time(WritersClock() - day);
    auto const text = KelvoUtilities::SafeFormatString(
        "%04d-%02u-%02uT%02d:%02d:%02d", static_cast<int>(date.year()), static_cast<unsigned>(date.month()),
        static_cast<unsigned>(date.day()), time.hours().count(), time.minutes().count(),
        time.seconds().count());
    if (zone_ == minutes(0)) return text + u'Z';
    hh_mm_ss const zone(zone_);
    return text + KelvoUtilities::SafeFormatString("%c%02d:%02d", zone.is_negative() ? u'-' : u'+',
                                                   zone.hours().count(), zone.minutes().count());
}

bool UtcTime::SetOriginalTimeZoneOffset(std::int32_t offset) {
    if (offset < -kGreatestZone.count() || offset > kGreatestZone.count()) return false;
    year const yearThere = year_month_day(floor<days>(time_ + minutes(offset))).year();
    if (yearThere < year(0) || yearThere > year(9999)) return false;
    zone_ = minutes(offset);
    return true;
}

std::int64_t UtcTime::GetDeltaInSecondsBetweenTwoClocksUsingUTC(UtcTime const& other) const {
    return (other.time_ - time_).count();
}

std::int64_t UtcTime::GetDeltaInSecondsBetweenTwoClocks(UtcTime const& other) const {
    return (other.WritersClock() - WritersClock()).count();
}

bool UtcTime::MoveWithinOneDayAfterNow() {
    auto const now = platform::Now();
    // Who wants a later moment doesn't mean this minute: a day may have 25 hours.
    auto const earliest = time_ < now ? floor<minutes>(now) : now;
    if (time_ >= earliest && time_ < now + days(1)) return false;
    std::tm const timeOfDay = GetLocalTime();
    std::tm calendar = platform::LocalCalendar(now);
    calendar.tm_hour = timeOfDay.tm_hour;
    calendar.tm_min = timeOfDay.tm_min;
    calendar.tm_sec = timeOfDay.tm_sec;
    UtcTime moved = FromLocalTime(calendar);
    if (moved.time_ < earliest) {
        ++calendar.tm_mday;
        moved = FromLocalTime(calendar);
    }
    if (moved == *this) return false;
    *this = moved;
    return true;
}

std::tm KDateTime::GetTickCount() { return platform::LocalCalendar(platform::Now()); }

}  // namespace drv
