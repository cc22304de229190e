#include "base/memorypool.h"

inline namespace drv {

FixedBlockSizeMemoryPool::FixedBlockSizeMemoryPool(char const* label, std::size_t blockSize,
                                                   std::size_t blockCount, bool keepsBlocks, bool isLocked)
    : label_(label),
      blockSize_(std::max(blockSize, sizeof(FreeBlock))),
#ifdef DRV_SANITIZED
      mostKept_(0),
#else
      mostKept_(keepsBlocks ? blockCount : 0),
#endif
      isLocked_(isLocked) {
    static_cast<void>(keepsBlocks);
    static_cast<void>(blockCount);
}

FixedBlockSizeMemoryPool::~FixedBlockSizeMemoryPool() {
    while (free_) ::operator delete(Pop());
}

void* FixedBlockSizeMemoryPool::AllocateLocked(std::size_t size) {
    std::lock_guard const hold(mutex_);
    if (!free_ || size > blockSize_) return ::operator new(std::max(size, blockSize_));
    return Pop();
}

void FixedBlockSizeMemoryPool::ReturnLocked(void* block, std::size_t size) noexcept {
    std::lock_guard const hold(mutex_);
    if (size > blockSize_ || kept_ >= mostKept_) return ::operator delete(block);
    Push(block);
}

}  // namespace drv
