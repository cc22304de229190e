// The debugger of whoever looks for a fault.
#pragma once

namespace drv {
namespace platform {

void BreakIntoDebugger();  // does nothing when none is attached: the host must live on

}  // namespace platform
}  // namespace drv
