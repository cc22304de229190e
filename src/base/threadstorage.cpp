#include "base/threadstorage.h"

#include "platform/threadslot.h"

namespace drv {

namespace {

enum class State : char { kUnused, kAlive, kGone };
constinit thread_local State state = State::kUnused;
constinit thread_local UtilitiesDllPerThreadStorage* current = nullptr;

void End(void* storage) {
    current = nullptr;
    state = State::kGone;
    delete static_cast<UtilitiesDllPerThreadStorage*>(storage);
}

}  // namespace

UtilitiesDllPerThreadStorage::UtilitiesDllPerThreadStorage() : sharedPtrPool("SharedPtrInfoStruct", 2000) {}

UtilitiesDllPerThreadStorage* GetUtilitiesDllTlsData() {
    // Every handle comes here, and each look at data of the thread is a call.
    if (auto* const storage = current) return storage;
    if (state == State::kUnused) {
        // An object with a destructor, in its place, would end the process where there is no memory.
        static platform::ThreadSlot const slot(End);
        current = new UtilitiesDllPerThreadStorage;
        state = State::kAlive;
        slot.Set(current);
    }
    return current;
}

ExecutionContextStack& UtilitiesDllPerThreadStorage::GetExecutionContextStack() {
    if (auto* data = GetUtilitiesDllTlsData()) return data->contexts;
    // Only destructors of a thread that has ended its own storage get here. Nothing comes after them that
    // could free this one.
    thread_local auto* const late = new ExecutionContextStack;
    return *late;
}

FixedBlockSizeMemoryPool& UtilitiesDllPerThreadStorage::GetSharedPtrMemoryPool() {
    static auto* const pool = new FixedBlockSizeMemoryPool("SharedPtrInfoStruct", 2000, true, true);
    return *pool;
}

}  // namespace drv
