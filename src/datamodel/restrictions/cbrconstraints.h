// Makes constraints of restrictions. Those that aren't in effect make none, and tell nobody.
#pragma once

#include "datamodel/restrictions/cbrinstance.h"

namespace drv {

class IConstraintsIntegratorMkII;

void StateConstraints(CbrList const& restrictions, IConstraintsIntegratorMkII& constraints);

// What those are told who offer colour, both sides or proof prints apart from the settings themselves.
std::vector<EventEnum> GetEvents(CbrInstance const& instance);

}  // namespace drv
