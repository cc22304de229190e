// Other programs.
#pragma once

#include <chrono>
#include <filesystem>
#include <string>
#include <vector>

#include "platform/sync.h"

namespace drv {
namespace platform {

// The program is a path, or a name that is looked for where the system has its programs. Each argument comes
// to it as it stands: nothing in it is special.
struct Program {
    std::string file;
    std::vector<std::string> arguments;
    std::filesystem::path folder;  // where it works
    std::size_t mostMemory = 0;    // in bytes; 0 is no limit
};

enum class ProgramEnd {
    kNotStarted,
    kFinished,
    kTookTooLong,  // or too much memory, or was stopped: it was ended, with all that it had started
};

// Runs a program that nobody sees or talks to, and waits for it. The stop event may be null.
ProgramEnd RunProgram(Program const& program, std::chrono::milliseconds longest, Event const* stop = nullptr);

// Several paths as one argument, in the way that programs of this system expect it.
std::string JoinPaths(std::vector<std::string> const& paths);

}  // namespace platform
}  // namespace drv
