// Small classes that are made and dropped by the thousand take their memory from pools of the current
// thread. Such a class names its pool as a base:
//   class FeatureId final : public SettingId, public Pooled<PoolId::kFeatureId> { ... };
// A block goes back to the pool of the thread that releases it.
#pragma once

#include <cstddef>

#include "base/memorypool.h"

namespace drv {

// One for each pooled class; perthreadstorage.cpp gives their labels, sizes and counts.
enum class PoolId {
    kConstraintMkIIOptions,
    kAttribute,
    kBooleanValue,
    kCapabilityId,
    kDimensionValue,
    kFeatureId,
    kIntegerValue,
    kListOfAttributes,
    kListOfValues,
    kListOfValuesItemId,
    kOptionValue,
    kRangeOfDimensionValue,
    kRangeOfIntegerValue,
    kStringValue,
    kValueId,
    kCapabilityIdWithContext,
    kFeatureChangeNotification,
    kFeatureChangeObserverSubject,
    kFeatureIdWithContext,
    kSetOfSettingIds,
    kValueDictionaryEntry,
    kNumberOfPools,
};

// The pools of one thread. They are the base of all that the data model keeps for it, and so the last to go.
class ThreadPools {
public:
    FixedBlockSizeMemoryPool& GetPool(PoolId id) noexcept { return pools_[static_cast<std::size_t>(id)]; }

    // The calling thread's, made at its first use.
    static ThreadPools& GetCurrent() { return current_ ? *current_ : MakeCurrent(); }
    static ThreadPools* FindCurrent() noexcept { return current_; }  // or null

protected:
    ThreadPools();
    ~ThreadPools() = default;

    static constinit thread_local ThreadPools* current_;

private:
    static ThreadPools& MakeCurrent();

    FixedBlockSizeMemoryPool pools_[static_cast<std::size_t>(PoolId::kNumberOfPools)];
};

template <PoolId id>
class Pooled {
public:
    static void* operator new(std::size_t size) {
        return ThreadPools::GetCurrent().GetPool(id).AllocateFromPool(size);
    }
    static void* operator new(std::size_t, void* place) noexcept { return place; }
    static void operator delete(void* block, std::size_t size) noexcept {
        if (auto* const pools = ThreadPools::FindCurrent())
            pools->GetPool(id).ReturnToPool(block, size);
        else
            ::operator delete(block);
    }

protected:
    Pooled() = default;
    ~Pooled() = default;
};

}  // namespace drv
