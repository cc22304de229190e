/*
 * Ties each observer to the references that managers hold. An observer shares ownership of its
 * references and clears their pointer to itself when it is destroyed, so a reference that outlives
 * it stays valid and delivers nothing.
 */
#include "base/observer.h"

#include <atomic>
#include <typeinfo>

#include "base/classname.h"

namespace drv {

namespace {

std::atomic<std::uint32_t> lastObserverId = 0;

}  // namespace

ObserverRef::ObserverRef(IObserver& observer, unsigned priority) noexcept
    : observer_(&observer), priority_(priority), observerId_(observer.GetObserverId()) {}

void ObserverRef::DeliverNotification(INotification const& notification) const {
    if (observer_) observer_->ProcessNotification(notification, priority_);
}

IObserver::IObserver() noexcept : id_(++lastObserverId) {}

IObserver::~IObserver() {
    for (auto const& ref : refs_) ref->observer_ = nullptr;
}

SharedPtr<ObserverRef> IObserver::GetObserverRef(unsigned priority) {
    // Asking twice for one priority gives the same reference, so the destructor finds every one it
    // must clear.
    for (auto const& ref : refs_)
        if (ref->GetObserverPriority() == priority) return ref;
    return refs_.emplace_back(MakeShared<ObserverRef>(*this, priority));
}

CKString IObserver::GetObserverClassNameHeirarchy() const { return GetClassName(typeid(*this)); }

CKString IObserver::GetDumpDisplayString(bool) const {
    return KelvoUtilities::SafeFormatString("%s %lu", GetObserverClassNameHeirarchy(), id_);
}

}  // namespace drv
