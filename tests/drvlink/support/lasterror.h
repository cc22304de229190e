#pragma once

#include "communications/commdll/lasterror.h"

namespace drv {

// The code that this thread's last failure has left; 0 without one and at the next call.
inline std::uint32_t TakeLastError() {
    std::uint32_t code;
    CErrorMap::GetInstance().GetErrorCode(code);
    return code;
}

}  // namespace drv
