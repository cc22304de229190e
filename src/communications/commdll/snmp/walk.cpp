#include "communications/commdll/snmp/walk.h"

namespace drv {

SimpleOID const* SnmpWalk::Next() {
    if (Clock::now() >= end_) return nullptr;
    std::u16string const previous = item_.identifier;
    if (!transaction_.ExecuteGetNextOID(address_, nullptr, &item_)) return nullptr;
    bool const hasMovedOn = CompareIdentifiers(item_.identifier, previous) > 0;
    return hasMovedOn && IsBelow(root_, item_.identifier) ? &item_ : nullptr;
}

}  // namespace drv
