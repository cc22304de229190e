#include "datamodel/attributes/valuehash.h"

#include <algorithm>

#include "datamodel/attributes/optionvalue.h"

namespace drv {

// Whatever the order of members is.
std::uint32_t GetHash(AttributeValue const& value, ListValue::Ids const& ignored) {
    constexpr std::uint32_t kSpread = 0x9E3779B1;  // 2^32 divided by the golden ratio
    if (value.GetAttributeValueType() == AVTE_OPTION)
        return static_cast<OptionValue const&>(value).GetValue().GetValueForChecksum();
    if (value.GetAttributeValueType() == AVTE_DATETIME) return 0;  // each time zone has its own text
    if (!value.IsList()) return value.GetAsVraxString().GetHashValue();
    if (!value.IsSpecified()) return 0;
    ListValue const& list = value.GetListValue();
    bool const isCollection = value.GetAttributeValueType() == AVTE_LISTOFATTRIBUTES;
    std::uint32_t hash = 1;
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        Attribute const& member = *list.GetAttribute(i);
        AttributeId const& id = *member.GetAttributeIdPtr();
        AttributeValue const& held = *member.GetAttributeValuePtr();
        if (!isCollection)
            hash += GetHash(held) * kSpread;
        else if (held.IsSpecified() &&  // else it is as good as missing
                 std::ranges::none_of(ignored, [&](auto const& one) { return one->IsEqual(id); }))
            hash += (GetHash(held) + 1) * (id.GetValueForChecksum() * kSpread | 1);
    }
    return hash;
}

}  // namespace drv
