// Files, and the folder in which the system keeps its state. What fails says why in LastSystemError() of
// platform/errors.h.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace drv {
namespace platform {

// The folder that DRV_ROOT names at the first call, else one in the user's state folder. Whoever writes the
// first file makes it with MakeFolder.
std::filesystem::path const& StateFolder();

// Makes a folder and those above it, for the user alone. False when there is none afterwards.
bool MakeFolder(std::filesystem::path const& folder);

// The path that a text of the settings model names: these join the parts with backslashes.
std::filesystem::path PathFromText(std::u16string_view text);

// What stands in the folder, in the order of the names. Unlike the iterators of the standard library, it
// doesn't end the process where there is no memory.
using Paths = std::vector<std::filesystem::path>;
std::optional<Paths> ListFolder(std::filesystem::path const& folder);

std::optional<std::string> ReadFile(std::filesystem::path const& file);

// Replaces the file in one step: whatever happens, it holds the old bytes or the new ones. A device or a pipe
// stays and gets the bytes, unless they are for the user only.
enum class FileAccess { kAsUsual, kUserOnly };
bool WriteFile(std::filesystem::path const& file, std::string_view bytes,
               FileAccess access = FileAccess::kAsUsual);

// Puts the first folder in the place of the second, which need not exist, and deletes what was there. It
// happens in one step where the file system can do that.
bool ReplaceFolder(std::filesystem::path const& from, std::filesystem::path const& to);

// Ends the names of files that WriteFile has begun, and of folders that are to become another one.
inline constexpr char const* kUnfinished = ".new";
// Deletes those that processes have left in the folder when they were killed. What is younger than a day may
// still be in work.
void DeleteUnfinished(std::filesystem::path const& folder);

std::filesystem::path ProgramFile();    // of the running program
std::filesystem::path LibraryFolder();  // of this library, where an installation puts what belongs to it

}  // namespace platform
}  // namespace drv
