// Whoever wants to hear of the changes in a data model derives from IObserver and registers with one of its
// observer managers. Managers keep references that know when their observer has gone. An observer, its
// references and the managers belong to one thread.
#pragma once

#include <vector>

#include "base/ckstring.h"
#include "base/sharedptr.h"

namespace drv {

class INotification;  // what the model tells
class IObserver;

// An observer and the priority under which it wants to hear. The smaller number hears first; observers of one
// priority hear in the order in which they were made.
class ObserverRef {
public:
    ObserverRef(IObserver& observer, unsigned priority) noexcept;

    unsigned GetObserverPriority() const noexcept { return priority_; }
    bool DoesObserverExist() const noexcept { return observer_ != nullptr; }
    void DeliverNotification(INotification const& notification) const;  // unless the observer has gone

    bool operator==(ObserverRef const& other) const noexcept {
        return priority_ == other.priority_ && observerId_ == other.observerId_;
    }
    bool operator<(ObserverRef const& other) const noexcept {
        return priority_ != other.priority_ ? priority_ < other.priority_ : observerId_ < other.observerId_;
    }

private:
    friend class IObserver;

    IObserver* observer_;
    unsigned const priority_;
    std::uint32_t const observerId_;
};

class IObserver {
public:
    IObserver() noexcept;
    IObserver(IObserver const&) noexcept : IObserver() {}  // a copy is an observer of its own
    IObserver& operator=(IObserver const&) noexcept { return *this; }
    virtual ~IObserver();

    std::uint32_t GetObserverId() const noexcept { return id_; }  // counts up from 1 in each process
    // Priority 0 brings each change by itself and at once, every other one brings bundles.
    virtual void ProcessNotification(INotification const& notification, unsigned priority) = 0;
    virtual CKString GetObserverClassNameHeirarchy() const;
    virtual CKString GetDumpDisplayString(bool verbose) const;
    void Dump(bool) const {}

    SharedPtr<ObserverRef> GetObserverRef(unsigned priority);

private:
    std::uint32_t const id_;
    std::vector<SharedPtr<ObserverRef>> refs_;  // one for each priority asked for
};

}  // namespace drv
