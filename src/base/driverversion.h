// The version of a driver: four numbers of 16 bits. Settings carry the version that wrote them, in two
// halves.
#pragma once

#include <compare>

#include "base/ckstring.h"

namespace drv {

class DriverVersion {
public:
    constexpr DriverVersion(std::int32_t high, std::int32_t low) noexcept
        : high_(static_cast<std::uint32_t>(high)), low_(static_cast<std::uint32_t>(low)) {}
    constexpr DriverVersion(std::uint16_t major, std::uint16_t minor, std::uint16_t build,
                            std::uint16_t revision) noexcept
        : high_(std::uint32_t{major} << 16 | minor), low_(std::uint32_t{build} << 16 | revision) {}

    friend constexpr auto operator<=>(DriverVersion const&, DriverVersion const&) noexcept = default;

    // The halves as settings hold them.
    constexpr void GetLongComponents(std::int32_t& high, std::int32_t& low) const noexcept {
        high = static_cast<std::int32_t>(high_);
        low = static_cast<std::int32_t>(low_);
    }

    CKString GetVersionDisplayString() const {  // as in 5130.1.0.0
        return KelvoUtilities::SafeFormatString("%lu.%lu.%lu.%lu", high_ >> 16, high_ & 0xFFFF, low_ >> 16,
                                                low_ & 0xFFFF);
    }

private:
    std::uint32_t high_;
    std::uint32_t low_;
};

// The version of this build. Settings of versions before 5130.0.0.0 are upgraded when they are read.
inline constexpr DriverVersion gkoCurrentBuildDriverVersion{5130, 1, 0, 0};

}  // namespace drv
