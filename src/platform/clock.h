// The clock, and calendar time in the user's time zone.
#pragma once

#include <chrono>
#include <ctime>
#include <optional>
#include <string>

namespace drv {
namespace platform {

using Time = std::chrono::sys_seconds;

Time Now() noexcept;
void FixNow(std::optional<Time> time) noexcept;  // Now() stands still for tests; nothing lets it run again

std::tm LocalCalendar(Time time) noexcept;
Time FromLocalCalendar(std::tm calendar) noexcept;         // finds out itself whether summer time holds
std::chrono::seconds LocalZoneOffset(Time time) noexcept;  // east of Greenwich is above 0

// By the codes of strftime; a "#" after the "%" drops leading zeros. The words are English in every locale.
std::string FormatCalendar(std::string pattern, std::tm const& calendar);

}  // namespace platform
}  // namespace drv
