#include "base/sharedptr.h"

namespace drv {

namespace {

// The thread's own pool, or the process-wide one once the thread has ended its storage.
FixedBlockSizeMemoryPool& Pool() {
    auto* const data = GetUtilitiesDllTlsData();
    return data ? data->sharedPtrPool : UtilitiesDllPerThreadStorage::GetSharedPtrMemoryPool();
}

}  // namespace

SharedPtrInfoStruct* NewSharedPtrInfo(void* object, void (*destroy)(void*), bool owns) {
    void* const block = Pool().AllocateFromPool(sizeof(SharedPtrInfoStruct));
    return new (block) SharedPtrInfoStruct{object, destroy, 1, owns};
}

void FreeSharedPtrInfo(SharedPtrInfoStruct* info) noexcept {
    Pool().ReturnToPool(info, sizeof(SharedPtrInfoStruct));
}

}  // namespace drv
