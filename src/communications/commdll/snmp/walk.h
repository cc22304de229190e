// Visits the objects below an identifier, such as the rows in a column of a table:
//   SnmpWalk walk(transaction, address, u"1.3.6.1.2.1.25.3.2.1.2");
//   while (SimpleOID const* row = walk.Next()) ...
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

    // Null behind the last object, when the device doesn't answer, when it goes round in circles, and when
    // the time is over.
    SimpleOID const* Next();

private:
    CSNMPTransaction& transaction_;
    CKString address_;
    std::u16string root_;
    SimpleOID item_;
    Clock::time_point end_;
};

}  // namespace drv
