// Named locks that a thread may take again while it holds them. Two resources of one name share one lock.
#pragma once

#include <memory>

#include "base/ckstring.h"
#include "platform/ipcmutex.h"
#include "platform/sync.h"

namespace drv {

using KMutex = platform::InterprocessMutex;  // the named lock between processes

class CriticalResource {
public:
    explicit CriticalResource(CKString const& name);

    void Own() { lock_->lock(); }
    void Release() noexcept { lock_->unlock(); }

private:
    std::shared_ptr<platform::ReentrantMutex> lock_;
};

// Holds a resource for a scope.
class OwnedCriticalResource {
public:
    explicit OwnedCriticalResource(CriticalResource& resource) : resource_(resource) { resource_.Own(); }
    ~OwnedCriticalResource() { resource_.Release(); }
    OwnedCriticalResource(OwnedCriticalResource const&) = delete;
    OwnedCriticalResource& operator=(OwnedCriticalResource const&) = delete;

private:
    CriticalResource& resource_;
};

}  // namespace drv
