#include "platform/library.h"

#include <dlfcn.h>

namespace drv {
namespace platform {

LoadedLibrary::LoadedLibrary(char const* name) noexcept
    : handle_(dlopen(name, RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE)), isUsable_(handle_ != nullptr) {}

LoadedLibrary::Symbol LoadedLibrary::Find(char const* name) noexcept {
    void* const address = handle_ ? dlsym(handle_, name) : nullptr;
    isUsable_ = isUsable_ && address;
    return {address};
}

}  // namespace platform
}  // namespace drv
