#include "base/criticalresource.h"

#include <unordered_map>

namespace drv {

CriticalResource::CriticalResource(CKString const& name) {
    struct Locks {
        platform::Mutex mutex;
        std::unordered_map<CKString, std::weak_ptr<platform::ReentrantMutex>, TextHash> byName;
    };
    static auto* const locks = new Locks;  // never destroyed: other libraries' statics may outlive ours
    std::lock_guard const hold(locks->mutex);
    auto& known = locks->byName[name];
    lock_ = known.lock();
    if (!lock_) known = lock_ = std::make_shared<platform::ReentrantMutex>();
}

}  // namespace drv
