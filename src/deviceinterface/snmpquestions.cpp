/*
 * Puts questions to one printer and copes with the objects that it lacks. Ask sends a whole list
 * at once; when that fails over a missing object, AskAlone goes through the list one by one and
 * notes in ends_ the row from which a column has nothing more. Later calls of Ask on the same
 * SnmpPrinter leave such rows out of the exchange.
 */
#include "deviceinterface/snmpquestions.h"

#include "base/number.h"

namespace drv {

namespace {

// The identifier without the row.
CKString GetColumn(SimpleOID const& object) {
    std::u16string_view const identifier = object.identifier;
    return CKString(identifier.substr(0, identifier.rfind(u'.')));
}

}  // namespace

SnmpPrinter::SnmpPrinter(CKString const& address, CKString const& community, ProductData const& product,
                         tagValueEnum family, platform::Event const& stop)
    : address_(address), product_(product), family_(family), transaction_(&stop, community) {}

bool SnmpPrinter::Ask(std::span<SimpleOID> objects) {
    CSimpleOIDList asked(false);
    for (auto& object : objects) {
        auto const end = ends_.find(GetColumn(object));
        if (end != ends_.end() && GetRow(object) >= end->second)
            object.type = kSnmpNull;
        else
            asked.AddItem(&object);
    }
    if (asked.GetSize() == 0 || transaction_.ExecuteMultOID(address_, &asked)) return true;
    if (asked[0]->type != kSnmpNull) return false;
    for (std::uint32_t i = 0; i < asked.GetSize() && asked.GetSize() > 1; ++i)
        if (!AskAlone(*asked[i])) return false;
    return true;
}

// What follows the row before is the object, or tells that no later row has one either.
bool SnmpPrinter::AskAlone(SimpleOID& object) {
    CKString const column = GetColumn(object);
    // For row 5 this asks what follows row 4. If row 5 comes back, it is the object; row 7 shows
    // that only this one is missing; an identifier outside the column puts 5 into ends_.
    SimpleOID next(KelvoUtilities::SafeFormatString("%s.%d", column, std::max(GetRow(object) - 1, 0)).View());
    bool const hasValue = transaction_.ExecuteGetNextOID(address_, nullptr, &next);
    if (CompareIdentifiers(next.identifier, object.identifier) == 0) {
        object = next;
        return hasValue;
    }
    object.type = kSnmpNull;
    if (next.type == kSnmpNull || !IsBelow(column.View(), next.identifier)) ends_[column] = GetRow(object);
    return next.type != kSnmpUnanswered;
}

std::int32_t GetRow(SimpleOID const& object) {
    std::u16string_view const identifier = object.identifier;
    return static_cast<std::int32_t>(
        WholeNumberFromText(CKString(identifier.substr(identifier.rfind(u'.') + 1))).value_or(0));
}

std::optional<std::int32_t> GetShare(std::int64_t level, std::int64_t capacity) {
    if (level == 0) return 0;
    if (level < 0 || capacity <= 0) return {};
    // Rounds down and stops at 100: 2500 of 3000 gives 83. The 64-bit product keeps large amounts
    // from overflowing.
    return static_cast<std::int32_t>(std::min<std::int64_t>(100 * level / capacity, 100));
}

}  // namespace drv
