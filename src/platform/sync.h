// What threads wait for.
#pragma once

#include <mutex>

inline namespace drv {
namespace platform {

using Mutex = std::mutex;
using ReentrantMutex = std::recursive_mutex;

}  // namespace platform
}  // namespace drv
