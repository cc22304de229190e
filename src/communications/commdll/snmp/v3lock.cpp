#include "communications/commdll/snmp/v3lock.h"

#include <condition_variable>

namespace drv {

namespace {

class ProcessLock {
public:
    static ProcessLock& Get() {
        static auto* const lock = new ProcessLock;  // never destroyed: threads may outlive it
        return *lock;
    }

    bool Take(std::chrono::milliseconds timeout) {
        std::unique_lock hold(mutex_);
        if (!freed_.wait_for(hold, timeout, [this] { return !isTaken_; })) return false;
        isTaken_ = true;
        return true;
    }
    void Free() {
        std::lock_guard const hold(mutex_);
        isTaken_ = false;
        freed_.notify_one();
    }

private:
    platform::Mutex mutex_;
    std::condition_variable freed_;
    bool isTaken_ = false;
};

}  // namespace

Version3Lock::Version3Lock(platform::Event const* stopEvent) {
    constexpr std::chrono::milliseconds kWait{10};  // after two of them at most, a set event is seen
    constexpr int kMostWaits = 1010;
    for (int waits = 0; waits < kMostWaits && !isOwned_ && !(stopEvent && stopEvent->IsSet()); ++waits) {
        if (!holdsProcess_) holdsProcess_ = ProcessLock::Get().Take(kWait);
        // Where there can't be a lock between processes, the one inside this process is enough.
        if (holdsProcess_) isOwned_ = others_.Lock(kWait) != platform::LockResult::kTimedOut;
    }
}

Version3Lock::~Version3Lock() {
    others_.Unlock();
    if (holdsProcess_) ProcessLock::Get().Free();
}

}  // namespace drv
