// Visits the objects below an identifier, such as the rows in a column of a table:
//   SnmpWalk walk(transaction, address, u"1.3.6.1.2.1.25.3.2.1.2");
//   while (SimpleOID const* row = walk.Next()) ...
#pragma once

#include "communications/commdll/snmp/transaction.h"

inline namespace drv {

class SnmpWalk {
public:
    // The transaction is lent for as long as the walk lasts.
    SnmpWalk(CSNMPTransaction& transaction, CKString const& address, std::u16string_view root)
        : transaction_(transaction), address_(address), root_(root), item_(root) {}

    // Null behind the last object, when the device doesn't answer, when it goes round in circles, and when
    // the walk has taken half a minute: some devices invent objects without an end.
    SimpleOID const* Next();

private:
    CSNMPTransaction& transaction_;
    CKString address_;
    std::u16string root_;
    SimpleOID item_;
    std::chrono::steady_clock::time_point end_ = std::chrono::steady_clock::now() + std::chrono::seconds(30);
};

}  // namespace drv
