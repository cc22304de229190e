// What a printer and the computers around it say to each other when a user asks at the printer to install it.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace drv {

constexpr std::uint16_t kWalkupPort = 1204;  // of both sides

enum WalkupType : std::uint32_t {
    kWalkupProbe = 0,    // who is there? A computer answers with its user's name
    kWalkupInstall = 2,  // this computer shall install the printer
};

// What the datagram of a printer asks for; nothing when it asks for neither.
std::optional<WalkupType> ReadWalkupType(std::string_view datagram);
std::string WalkupAnswer(std::string const& userName);

}  // namespace drv
