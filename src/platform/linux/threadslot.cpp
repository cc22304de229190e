#include "platform/threadslot.h"

#include <pthread.h>

namespace drv {
namespace platform {

ThreadSlot::ThreadSlot(void (*end)(void* object)) noexcept : isValid_(pthread_key_create(&key_, end) == 0) {}

void ThreadSlot::Set(void* object) const noexcept {
    if (isValid_) pthread_setspecific(key_, object);
}

}  // namespace platform
}  // namespace drv
