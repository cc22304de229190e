#include "platform/debugger.h"

#include <signal.h>

#include <fstream>

namespace drv {
namespace platform {

void BreakIntoDebugger() {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);)
        if (line.starts_with("TracerPid:") && std::stol(line.substr(10)) != 0) raise(SIGTRAP);
}

}  // namespace platform
}  // namespace drv
