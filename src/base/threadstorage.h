// What the utility library keeps for each thread. It is made on the thread's first use and dies with the
// thread; what is released later still, by static objects, finds the process-wide pool.
#pragma once

#include "base/executioncontext.h"
#include "base/memorypool.h"

namespace drv {

class UtilitiesDllPerThreadStorage {
public:
    UtilitiesDllPerThreadStorage();

    static ExecutionContextStack& GetExecutionContextStack();
    static FixedBlockSizeMemoryPool& GetSharedPtrMemoryPool();  // the process-wide one; takes a lock

    FixedBlockSizeMemoryPool sharedPtrPool;
    ExecutionContextStack contexts;
};

// The calling thread's storage, or null when the thread's end has already taken it.
UtilitiesDllPerThreadStorage* GetUtilitiesDllTlsData();

}  // namespace drv
