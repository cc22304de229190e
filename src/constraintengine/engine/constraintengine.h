// The constraints of one data model.
#pragma once

#include <vector>

#include "constraintengine/engine/constraintenginehost.h"
#include "constraintengine/engine/constraintmkii.h"

inline namespace drv {

class ConstraintEngineMkII {
public:
    explicit ConstraintEngineMkII(SharedPtr<IConstraintEngineMkIIHost> const& host) : host_(host) {}

    IConstraintEngineMkIIHost& GetHost() const noexcept { return *host_; }

    void AddConstraint(SharedPtr<ConstraintMkII> const& constraint) { constraints_.push_back(constraint); }
    std::vector<SharedPtr<ConstraintMkII>> const& GetConstraints() const noexcept { return constraints_; }

private:
    SharedPtr<IConstraintEngineMkIIHost> host_;
    std::vector<SharedPtr<ConstraintMkII>> constraints_;
};

}  // namespace drv
