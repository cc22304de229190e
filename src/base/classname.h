// The name of an object's class as it stands in the source, for texts that people read while they look for
// a fault.
#pragma once

#include <typeinfo>

#include "base/ckstring.h"

namespace drv {

CKString GetClassName(std::type_info const& type);

}  // namespace drv
