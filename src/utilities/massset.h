// Whoever changes many settings at once holds the notices back, so that observers hear of all changes
// together and find all of them made.
#pragma once

#include "utilities/firstexception.h"

namespace drv {

// Holds notices back on request. Mass sets nest: the end of the outermost one delivers.
class IMassSets {
public:
    virtual void BeginMassSet() = 0;
    virtual void EndMassSet() = 0;  // delivers, and may throw what an observer throws
    // Ends a mass set that failed. What waits is delivered with the next notices.
    virtual void AbandonMassSet() noexcept = 0;

protected:
    ~IMassSets() = default;
};

// A mass set for a scope. Close it when all is changed; a scope that ends early only lets go of it.
class MassSet {
public:
    explicit MassSet(IMassSets& notices) : notices_(&notices) { notices.BeginMassSet(); }
    ~MassSet() {
        if (notices_) notices_->AbandonMassSet();
    }
    MassSet(MassSet const&) = delete;
    MassSet& operator=(MassSet const&) = delete;

    void Close() { std::exchange(notices_, nullptr)->EndMassSet(); }

private:
    IMassSets* notices_;
};

// Makes a change in a mass set that closes even if the change fails half way: what has changed by then is
// told before the exception goes on.
template <class Change>
void ChangeInMassSet(IMassSets& notices, Change const& change) {
    FirstException failure;
    MassSet massSet(notices);
    failure.Try(change);
    failure.Try([&] { massSet.Close(); });
    failure.Close();
}

}  // namespace drv
