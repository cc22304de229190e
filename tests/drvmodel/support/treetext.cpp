#include "drvmodel/support/treetext.h"

#include <map>

#include "datamodel/attributes/listvalue.h"

namespace drv {

namespace {

std::string ListText(ListValue const& list, SettingsInText which, std::set<std::uint32_t> const& without) {
    bool const isCollection = list.GetAttributeValueType() == AVTE_LISTOFATTRIBUTES;
    std::map<std::uint32_t, std::string> members;
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        Attribute const& member = *list.GetAttribute(i);
        std::uint32_t const number = member.GetAttributeIdPtr()->GetValueForChecksum();
        if (isCollection && without.contains(number)) continue;
        std::string const value = ToText(*member.GetAttributeValuePtr(), which, without);
        if (which == kSpecifiedOnly &&
            (value == "[]" || (isCollection && value == "{}") || value.starts_with('(')))
            continue;
        members[number] = (isCollection ? std::to_string(number) + '=' : "") + value;
    }
    std::string text;
    for (auto const& [number, member] : members) text += (text.empty() ? "" : " ") + member;
    return isCollection ? '{' + text + '}' : '[' + text + ']';
}

}  // namespace

std::string ToText(AttributeValue const& value, SettingsInText which,
                   std::set<std::uint32_t> const& without) {
    std::string const text =
        value.IsList() ? ListText(value.GetListValue(), which, without) : value.GetAsVraxString().ToUtf8();
    return value.IsSpecified() ? text : '(' + text + ')';
}

}  // namespace drv
