// What a library keeps for each thread, and gets back when the thread ends.
#pragma once

#include <cstdint>

namespace drv {
namespace platform {

class ThreadSlot {
public:
    // `end` receives what the ending thread had set, after the destructors of that thread's thread_local
    // objects: they may still use it. What the main thread had set stays as long as the process.
    explicit ThreadSlot(void (*end)(void* object)) noexcept;

    void Set(void* object) const noexcept;

private:
    std::uint32_t key_ = 0;
    bool isValid_;  // without a slot, what threads leave behind stays
};

}  // namespace platform
}  // namespace drv
