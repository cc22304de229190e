// Blocks of one size for a class whose objects come and go by the thousand. Every block is allocated by
// itself and the pool only keeps released ones for the next request, so a block may come back to another
// thread's pool or outlive the pool it came from. The first request tells the size of the blocks. Under the
// address sanitizer nothing is kept.
#pragma once

#include <cstddef>

#include "base/ckstring.h"
#include "platform/sync.h"

namespace drv {

class FixedBlockSizeMemoryPool {
public:
    // keepsBlocks: released blocks are kept, up to blockCount at a time. isLocked: several threads use it.
    FixedBlockSizeMemoryPool(char const* label, std::size_t blockCount, bool keepsBlocks = true,
                             bool isLocked = false);
    ~FixedBlockSizeMemoryPool();
    FixedBlockSizeMemoryPool(FixedBlockSizeMemoryPool const&) = delete;
    FixedBlockSizeMemoryPool& operator=(FixedBlockSizeMemoryPool const&) = delete;

    void* AllocateFromPool(std::size_t size) {
        if (isLocked_) return AllocateLocked(size);
        return free_ && size <= blockSize_ ? Pop() : MakeBlock(size);
    }
    void ReturnToPool(void* block, std::size_t size) noexcept {
        if (isLocked_) return ReturnLocked(block, size);
        if (size > blockSize_ || kept_ >= mostKept_) return ::operator delete(block);
        Push(block);
    }

    char const* GetLabel() const noexcept { return label_; }
    std::size_t GetNumberOfKeptBlocks() const noexcept { return kept_; }

private:
    struct FreeBlock {
        FreeBlock* next;
    };

    void* Pop() noexcept {
        FreeBlock* block = free_;
        free_ = block->next;
        --kept_;
        return block;
    }
    void Push(void* block) noexcept {
        if (!block) return;
        free_ = new (block) FreeBlock{free_};
        ++kept_;
    }
    void* MakeBlock(std::size_t size);
    void* AllocateLocked(std::size_t size);
    void ReturnLocked(void* block, std::size_t size) noexcept;

    char const* label_;
    std::size_t blockSize_ = 0;
    std::size_t mostKept_;
    bool isLocked_;
    FreeBlock* free_ = nullptr;
    std::size_t kept_ = 0;
    platform::Mutex mutex_;
};

}  // namespace drv
