#include "platform/library.h"

#include <dlfcn.h>
#include <openssl/crypto.h>

namespace drv {
namespace platform {

LoadedLibrary::LoadedLibrary(char const* name) noexcept
    : handle_(dlopen(name, RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE)), isUsable_(handle_ != nullptr) {
    // Many of them bring OpenSSL, which frees all that it has when the process ends. A thread that is in it
    // then would crash the host.
    auto const startOpenSsl =
        handle_ ? reinterpret_cast<decltype(&OPENSSL_init_crypto)>(dlsym(handle_, "OPENSSL_init_crypto"))
                : nullptr;
    if (startOpenSsl) startOpenSsl(OPENSSL_INIT_NO_ATEXIT, nullptr);
}

LoadedLibrary::Symbol LoadedLibrary::Find(char const* name) noexcept {
    void* const address = handle_ ? dlsym(handle_, name) : nullptr;
    isUsable_ = isUsable_ && address;
    return {address};
}

}  // namespace platform
}  // namespace drv
