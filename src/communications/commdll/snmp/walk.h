// Visits the objects below an identifier, such as the rows in a column of a table:
//   SnmpWalk walk(transaction, address, u"1.3.6.1.2.1.25.3.2.1.2");
//   while (SimpleOID const* row = walk.Next()) ...
//   if (walk.HasFailed()) ...  // these weren't all
// Values of kinds that a SimpleOID can't hold are passed over.
#pragma once

#include "communications/commdll/snmp/transaction.h"

namespace drv {

class SnmpWalk {
public:
    using Clock = std::chrono::steady_clock;
    static constexpr std::chrono::seconds kLongest{30};  // some devices invent objects without an end

    // The transaction is lent for as long as the walk lasts. Walks for one purpose may share their time.
    SnmpWalk(CSNMPTransaction& transaction, CKString const& address, std::u16string_view root,
             Clock::time_point end = Clock::now() + kLongest)
        : transaction_(transaction), address_(address), root_(root), item_(root), end_(end) {}

    // Null behind the last object, and when the walk has failed.
    SimpleOID const* Next();
    // The device doesn't answer or goes round in circles, or the time is over. The thread's last error says
    // why; it is 0 behind the last object.
    bool HasFailed() const noexcept { return hasFailed_; }

private:
    CSNMPTransaction& transaction_;
    CKString address_;
    std::u16string root_;
    SimpleOID item_;
    Clock::time_point end_;
    bool hasFailed_ = false;
};

}  // namespace drv
