#include "deviceinterface/snmpquestions.h"

#include "base/number.h"

namespace drv {

SnmpPrinter::SnmpPrinter(CKString const& address, CKString const& community, ProductData const& product,
                         tagValueEnum family, platform::Event const& stop)
    : address_(address), product_(product), family_(family), transaction_(&stop, community) {}

bool SnmpPrinter::Ask(std::span<SimpleOID> objects) {
    MultiSimpleObject all{objects.data(), static_cast<std::uint32_t>(objects.size())};
    if (transaction_.ExecuteMultOID(address_, &all)) return true;
    if (objects.front().type != kSnmpNull) return false;
    if (objects.size() == 1) return true;
    return std::ranges::all_of(objects, [this](SimpleOID& object) {
        object.type = kSnmpUnanswered;
        return Ask({&object, 1});
    });
}

std::int32_t GetRow(SimpleOID const& object) {
    std::u16string_view const identifier = object.identifier;
    return static_cast<std::int32_t>(
        WholeNumberFromText(CKString(identifier.substr(identifier.rfind(u'.') + 1))).value_or(0));
}

std::optional<std::int32_t> GetShare(std::int64_t level, std::int64_t capacity) {
    if (level == 0) return 0;
    if (level < 0 || capacity <= 0) return {};
    return static_cast<std::int32_t>(std::min<std::int64_t>(100 * level / capacity, 100));
}

}  // namespace drv
