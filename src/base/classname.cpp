#include "base/classname.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>

namespace drv {

CKString GetClassName(std::type_info const& type) {
    int status = 0;
    std::unique_ptr<char, decltype(&std::free)> const name(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), &std::free);
    return name ? name.get() : type.name();
}

}  // namespace drv
