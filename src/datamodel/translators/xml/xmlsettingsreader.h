// Hands the settings of a document to an import, each element as the setting whose name it has; see
// xmlsettingswriter.h. What this version doesn't know, or can't read, is passed over.
#pragma once

#include <span>

#include "base/xml.h"
#include "datamodel/translators/importstate.h"
#include "datamodel/translators/xml/xmlvocabulary.h"

namespace drv {

class XmlSettingsReader {
public:
    // `categories`: the elements that only group settings. All must outlive the reader. A mixed document has
    // settings and capabilities side by side, and only those of one kind are read.
    XmlSettingsReader(SingleSettingsImportState& import, std::span<std::string_view const> categories,
                      VraxContextConversionBehaviorEnum contexts, bool isMixed = false)
        : import_(import), categories_(categories), contexts_(contexts), isMixed_(isMixed) {}
    // Of the top level, only what this admits is read.
    void LimitTopLevel(std::function<bool(SettingId const&)> admits) { isOnTopLevel_ = std::move(admits); }

    void ImportDomTree(XmlDomNode const& parent);  // all settings that stand in it

private:
    using IdHandle = Attribute::IdHandle;

    IdHandle ConvertToAttributeId(std::string_view name) const;  // or null
    void ImportItem(ListOfValuesItemId const& item, VraxSyntax const& syntax, XmlDomNode const& element);
    void ImportSetting(IdHandle const& id, VraxSyntax const& syntax, XmlDomNode const& element);
    void ImportList(IdHandle const& id, AttributeValueEnum syntax, XmlDomNode const& element);
    void ImportValue(IdHandle const& id, std::unique_ptr<AttributeValue> value) {
        if (value) import_.ImportNewAttribute(id, std::move(value));
    }

    SingleSettingsImportState& import_;
    std::span<std::string_view const> const categories_;
    VraxContextConversionBehaviorEnum const contexts_;
    bool const isMixed_;
    IdHandle const plainItem_{new ListOfValuesItemId};  // any: the list numbers its plain values itself
    std::function<bool(SettingId const&)> isOnTopLevel_ = [](auto&) { return true; };
};

}  // namespace drv
