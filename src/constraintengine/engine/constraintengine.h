// The constraints of one data model, and the order of its features that decides which setting gives way.
#pragma once

#include "constraintengine/engine/constraintmkii.h"
#include "constraintengine/stating/constraintsintegrator.h"

inline namespace drv {

class IConstraintEngineMkIIHost;

class ConstraintEngineMkII final : public IConstraintsIntegratorMkII {
public:
    explicit ConstraintEngineMkII(SharedPtr<IConstraintEngineMkIIHost> const& host);

    void AddConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const& definition) override;
    void RemoveConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const& definition) override;
    void RegisterMsgGenerator(SharedPtr<IConstraintMsgGenerator> const& generator) override;

    void Initialize();  // makes the constraints of all definitions; later ones are ignored
    void AddConstraint(SharedPtr<ConstraintMkII> const& constraint);  // called by the definitions

    IConstraintEngineMkIIHost& GetHost() const noexcept { return *host_; }

private:
    SharedPtr<IConstraintEngineMkIIHost> host_;
};

}  // namespace drv
