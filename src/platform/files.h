// Where the system keeps its state.
#pragma once

#include <filesystem>

inline namespace drv {
namespace platform {

// The folder that DRV_ROOT names at the first call, else one in the user's state folder. Whoever writes the
// first file makes it with MakeFolder.
std::filesystem::path const& StateFolder();

// Makes a folder and those above it, for the user alone. False when there is none afterwards.
bool MakeFolder(std::filesystem::path const& folder);

}  // namespace platform
}  // namespace drv
