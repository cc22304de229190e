// The right to use net-snmp, which keeps state for the whole process: one thread has it at a time, and one
// process of those that share a state folder.
#pragma once

#include "platform/ipcmutex.h"
#include "platform/sync.h"

namespace drv {

class Version3Lock {
public:
    explicit Version3Lock(platform::Event const* stopEvent);  // waits up to ten seconds, or until the event
    ~Version3Lock();
    Version3Lock(Version3Lock const&) = delete;
    Version3Lock& operator=(Version3Lock const&) = delete;

    bool IsOwned() const noexcept { return isOwned_; }

private:
    bool holdsProcess_ = false;  // no other thread of this process has it
    platform::InterprocessMutex others_{"K_SNMPV3_MUTEX"};
    bool isOwned_ = false;
};

}  // namespace drv
