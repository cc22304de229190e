#include "communications/commdll/snmp/walk.h"

namespace drv {

SimpleOID const* SnmpWalk::Next() {
    auto& errors = CErrorMap::GetInstance();
    while (Clock::now() < end_) {
        std::u16string const previous = item_.identifier;
        item_ = SimpleOID(previous);
        bool const hasValue = transaction_.ExecuteGetNextOID(address_, nullptr, &item_);
        bool const hasMovedOn = CompareIdentifiers(item_.identifier, previous) > 0;
        if (hasMovedOn && IsBelow(root_, item_.identifier)) {
            if (hasValue) return &item_;
            continue;  // a kind of value that no item can hold
        }
        bool const isEnd = hasMovedOn || (!hasValue && item_.type == kSnmpNull);
        hasFailed_ = !isEnd;
        if (isEnd) errors.SetErrorCode(0);
        if (hasFailed_ && hasValue) errors.SetErrorCode(COMM_ERROR_BAD_RESPONSE);  // for the second time
        return nullptr;
    }
    hasFailed_ = true;
    errors.SetErrorCode(COMM_ERROR_TIMEOUT);
    return nullptr;
}

}  // namespace drv
