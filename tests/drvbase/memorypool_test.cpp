/*
 * Fills a pool that may keep two blocks and checks which requests take one out and which returns
 * put one back, for both values of the last constructor argument.
 */
#include "base/memorypool.h"

#include <gtest/gtest.h>

#ifndef DRV_SANITIZED  // which keeps no blocks

namespace drv {

TEST(FixedBlockSizeMemoryPool, KeepsAFewBlocksAndGivesThemToThoseWhoFitIn) {
    for (bool const isLocked : {false, true}) {
        FixedBlockSizeMemoryPool pool("test", 2, true, isLocked);
        void* blocks[3];
        for (void*& block : blocks) block = pool.AllocateFromPool(32);
        for (void* block : blocks) pool.ReturnToPool(block, 32);
        EXPECT_EQ(pool.GetNumberOfKeptBlocks(), 2u);

        void* const large = pool.AllocateFromPool(33);
        EXPECT_EQ(pool.GetNumberOfKeptBlocks(), 2u) << "they are too small";
        void* const small = pool.AllocateFromPool(8);
        EXPECT_EQ(pool.GetNumberOfKeptBlocks(), 1u);
        // There is room for another block, yet this one isn't kept. The block returned as 8 bytes
        // is.
        pool.ReturnToPool(large, 33);
        EXPECT_EQ(pool.GetNumberOfKeptBlocks(), 1u);
        pool.ReturnToPool(small, 8);
        EXPECT_EQ(pool.GetNumberOfKeptBlocks(), 2u);
    }
}

}  // namespace drv

#endif
