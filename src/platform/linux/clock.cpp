#include "platform/clock.h"

#include <locale.h>
#include <time.h>

#include <atomic>
#include <limits>

namespace drv {
namespace platform {

namespace {

constexpr Time::rep kRunning = std::numeric_limits<Time::rep>::min();
std::atomic<Time::rep> fixedNow{kRunning};

}  // namespace

Time Now() noexcept {
    auto const fixed = fixedNow.load();
    if (fixed != kRunning) return Time(std::chrono::seconds(fixed));
    return std::chrono::floor<std::chrono::seconds>(std::chrono::system_clock::now());
}

void FixNow(std::optional<Time> time) noexcept {
    fixedNow = time ? time->time_since_epoch().count() : kRunning;
}

std::tm LocalCalendar(Time time) noexcept {
    std::time_t const seconds = time.time_since_epoch().count();
    std::tm calendar{};
    localtime_r(&seconds, &calendar);
    return calendar;
}

Time FromLocalCalendar(std::tm calendar) noexcept {
    calendar.tm_isdst = -1;
    return Time(std::chrono::seconds(mktime(&calendar)));
}

std::chrono::seconds LocalZoneOffset(Time time) noexcept {
    return std::chrono::seconds(LocalCalendar(time).tm_gmtoff);
}

std::string FormatCalendar(std::string pattern, std::tm const& calendar) {
    static locale_t const english = newlocale(LC_TIME_MASK, "C", nullptr);
    for (std::size_t at = pattern.find('%'); at < pattern.size() - 1; at = pattern.find('%', at + 2))
        if (pattern[at + 1] == '#') pattern[at + 1] = '-';
    pattern.insert(0, 1, ' ');  // so that an empty result differs from a buffer that is too small
    std::string text(64, '\0');
    std::size_t length;
    while (!(length = strftime_l(text.data(), text.size(), pattern.c_str(), &calendar, english)))
        text.resize(text.size() * 2);
    return text.substr(1, length - 1);
}

}  // namespace platform
}  // namespace drv
