/*
 * Writes attribute values as text that does not depend on the order in which they are stored, and
 * compares collections member by member. ToText() and ListText() call each other down the tree,
 * passing on which settings to show and which to leave out. Collections stand in braces, other
 * lists in brackets, and unspecified values in parentheses.
 */
#include "drvmodel/support/treetext.h"

#include <map>

#include "datamodel/attributes/listvalue.h"

namespace drv {

namespace {

std::string ListText(ListValue const& list, SettingsInText which, std::set<tagFeatureEnum> const& without) {
    bool const isCollection = list.GetAttributeValueType() == AVTE_LISTOFATTRIBUTES;
    // Members of a collection all have the number 0 and so sort by name; items of a list sort by
    // their number, with 2 before 10. Equal keys are kept side by side.
    std::multimap<std::pair<std::uint32_t, std::string>, std::string> members;  // by item, or by name
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        Attribute const& member = *list.GetAttribute(i);
        AttributeId const& id = *member.GetAttributeIdPtr();
        // Names are left out at every depth, but only from collections: the numbers of list items
        // are not features.
        if (isCollection && without.contains(tagFeatureEnum(id.GetValueForChecksum()))) continue;
        std::string const value = ToText(*member.GetAttributeValuePtr(), which, without);
        // Judged by the finished text, so a collection whose members were all left out goes too.
        // As an item of a list, "{}" stays, because the item itself still counts.
        if (which == kSpecifiedOnly &&
            (value == "[]" || (isCollection && value == "{}") || value.starts_with('(')))
            continue;
        if (isCollection) {
            std::string const name = id.GetAsVraxString().ToUtf8();
            members.emplace(std::pair(0, name), name + '=' + value);
        } else {
            members.emplace(std::pair(id.GetValueForChecksum(), ""), value);
        }
    }
    std::string text;
    for (auto const& [key, member] : members) text += (text.empty() ? "" : " ") + member;
    return isCollection ? '{' + text + '}' : '[' + text + ']';
}

}  // namespace

std::string ToText(AttributeValue const& value, SettingsInText which,
                   std::set<tagFeatureEnum> const& without) {
    std::string const text =
        value.IsList() ? ListText(value.GetListValue(), which, without) : value.GetAsVraxString().ToUtf8();
    // Applies to lists as a whole too: an unspecified empty list reads "([])".
    return value.IsSpecified() ? text : '(' + text + ')';
}

std::string ToText(FeatureIdSet const& features) {
    // Sorted by name, whatever order the given set has.
    std::set<std::string> names;
    for (auto const& feature : features) names.insert(feature->GetUniqueName().ToUtf8());
    std::string text;
    for (auto const& name : names) text += (text.empty() ? "" : " ") + name;
    return '[' + text + ']';
}

// The top level of a collection, split by member for Compare(); what lies below is one text each.
// Unlike in a nested collection, a member that reads "{}" stays even if only specified ones are
// wanted.
MemberTexts ToTexts(ListValue const& collection, SettingsInText which,
                    std::set<tagFeatureEnum> const& without) {
    MemberTexts texts;
    for (std::size_t i = 0; i < collection.GetSize(); ++i) {
        Attribute const& member = *collection.GetAttribute(i);
        FeatureId const feature{tagFeatureEnum(member.GetAttributeIdPtr()->GetValueForChecksum())};
        if (without.contains(feature.GetFeatureEnum())) continue;
        std::string const text = ToText(*member.GetAttributeValuePtr(), which, without);
        if (which == kAllSettings || (text != "[]" && !text.starts_with('(')))
            texts[feature.GetUniqueName().ToUtf8()] = text;
    }
    return texts;
}

// Empty if both are equal. A member with different values shows on both sides: copies of 1 and 2
// give "- copies = 1" and "+ copies = 2", with all lines of the left before those of the right.
std::string Compare(MemberTexts const& left, MemberTexts const& right) {
    std::string text;
    for (auto const& [name, value] : left)
        if (auto const other = right.find(name); other == right.end() || other->second != value)
            text += "\n- " + name + " = " + value;
    for (auto const& [name, value] : right)
        if (auto const other = left.find(name); other == left.end() || other->second != value)
            text += "\n+ " + name + " = " + value;
    return text;
}

}  // namespace drv
