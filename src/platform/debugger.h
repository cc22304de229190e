#pragma once

namespace drv {
namespace platform {

// Stops in the debugger. Does nothing when none is attached: the host must live on.
void BreakIntoDebugger();

}  // namespace platform
}  // namespace drv
