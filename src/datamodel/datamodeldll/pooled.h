// Small classes that are made and dropped by the thousand take their memory from pools of the current
// thread. Such a class names its pool as a base:
//   class FeatureId final : public SettingId, public Pooled<PoolId::kFeatureId> { ... };
#pragma once

#include <cstddef>

#include "base/memorypool.h"

inline namespace drv {

// One for each pooled class; perthreadstorage.cpp gives their labels, sizes and counts.
enum class PoolId {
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
    kFeatureIdWithContext,
    kValueDictionaryEntry,
    kNumberOfPools,
};

// The calling thread's pool, or null once the thread has ended its storage.
FixedBlockSizeMemoryPool* FindPool(PoolId id);

template <PoolId id>
class Pooled {
public:
    static void* operator new(std::size_t size) {
        auto* const pool = FindPool(id);
        return pool ? pool->AllocateFromPool(size) : ::operator new(size);
    }
    static void* operator new(std::size_t, void* place) noexcept { return place; }
    static void operator delete(void* block) noexcept {
        if (auto* const pool = FindPool(id))
            pool->ReturnToPool(block, pool->GetBlockSize());
        else
            ::operator delete(block);
    }

protected:
    Pooled() = default;
    ~Pooled() = default;
};

}  // namespace drv
