#include "base/memorypool.h"

namespace drv {

FixedBlockSizeMemoryPool::FixedBlockSizeMemoryPool(char const* label, std::size_t blockCount,
                                                   bool keepsBlocks, bool isLocked)
    : label_(label),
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

void* FixedBlockSizeMemoryPool::MakeBlock(std::size_t size) {
    if (blockSize_ == 0) blockSize_ = std::max(size, sizeof(FreeBlock));
    return ::operator new(std::max(size, blockSize_));
}

void* FixedBlockSizeMemoryPool::AllocateLocked(std::size_t size) {
    std::lock_guard const hold(mutex_);
    return free_ && size <= blockSize_ ? Pop() : MakeBlock(size);
}

void FixedBlockSizeMemoryPool::ReturnLocked(void* block, std::size_t size) noexcept {
    std::lock_guard const hold(mutex_);
    if (size > blockSize_ || kept_ >= mostKept_) return ::operator delete(block);
    Push(block);
}

}  // namespace drv
