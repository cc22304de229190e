// Texts that devices send. They don't say how they are encoded: newer ones use UTF-8, older ones Latin-1.
#pragma once

#include "base/ckstring.h"

namespace drv {

CKString TextFromDevice(std::string_view bytes);

}  // namespace drv
