#include "drvmodel/support/treetext.h"

#include <map>

#include "datamodel/attributes/listvalue.h"

namespace drv {

namespace {

std::string ListText(ListValue const& list, SettingsInText which) {
    bool const isCollection = list.GetAttributeValueType() == AVTE_LISTOFATTRIBUTES;
    std::map<std::uint32_t, std::string> members;
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        Attribute const& member = *list.GetAttribute(i);
        std::uint32_t const number = member.GetAttributeIdPtr()->GetValueForChecksum();
        std::string const value = ToText(*member.GetAttributeValuePtr(), which);
        if (which == kSpecifiedOnly && (value == "[]" || value.starts_with('('))) continue;
        members[number] = (isCollection ? std::to_string(number) + '=' : "") + value;
    }
    std::string text;
    for (auto const& [number, member] : members) text += (text.empty() ? "" : " ") + member;
    return isCollection ? '{' + text + '}' : '[' + text + ']';
}

}  // namespace

std::string ToText(AttributeValue const& value, SettingsInText which) {
    std::string const text =
        value.IsList() ? ListText(value.GetListValue(), which) : value.GetAsVraxString().ToUtf8();
    return value.IsSpecified() ? text : '(' + text + ')';
}

}  // namespace drv
