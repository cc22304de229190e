// Through this, whoever states constraints hands them to the engine. Null pointers are ignored.
#pragma once

#include "constraintengine/stating/constraintmkiidefinition.h"

namespace drv {

class IConstraintsIntegratorMkII {
public:
    virtual ~IConstraintsIntegratorMkII() = default;
    virtual void AddConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const& definition) = 0;
    // Cancels an equal constraint that came from an XML file.
    virtual void RemoveConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const& definition) = 0;
    virtual void RegisterMsgGenerator(SharedPtr<IConstraintMsgGenerator> const& generator) = 0;
};

}  // namespace drv
