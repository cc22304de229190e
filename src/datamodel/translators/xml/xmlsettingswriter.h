// Writes settings into a document. Each becomes an element that is named like it and tells its syntax:
//
//   <copies syntax="integer">2</copies>
//   <finishings syntax="1setOf">
//     <value syntax="enum">3</value>
//   </finishings>
//   <media-col syntax="collection">
//     <media-size syntax="collection"> ...
#pragma once

#include <functional>

#include "base/xml.h"
#include "datamodel/translators/filters/attributefilter.h"
#include "datamodel/translators/memberpaths.h"
#include "datamodel/translators/xml/xmlvocabulary.h"

namespace drv {

class SpecialPagesServices;

class XmlSettingsWriter {
public:
    struct Options {
        VraxContextConversionBehaviorEnum contexts = E_NO_SPECIAL_XXX_CONTEXT_CONVERSIONS;
        // Else lists without members, and texts without a character, are left out; but never a cover.
        bool hasEmptyLists = true;
        bool hasEmptyTexts = true;
        // With these, exceptions and inserts are written page by page; see expandedspecialpages.h.
        SpecialPagesServices const* specialPages = nullptr;
    };
    // The element for a setting of the top level.
    using GetParentNode = std::function<XmlDomElement(SettingId const&)>;

    // All must outlive the writer.
    XmlSettingsWriter(Settings const& settings, AttributeFilter const& filter, XmlDomDocument document,
                      Options const& options)
        : settings_(settings), filter_(filter), document_(document), options_(options) {}

    void ExportSettings(GetParentNode const& getParentNode) {
        ExportAttributeList(settings_.GetListOfAttributes(), FeatureIdWithContext(), getParentNode);
    }

private:
    struct Member {
        Attribute::IdHandle id;
        AttributeValue const* value;
    };

    bool IsWritten(AttributeValue const& value) const { return value.IsSpecified() || filter_.AdmitsAll(); }
    std::vector<Attribute const*> GetMembers(ListValue const& list, SettingIdWithContext const& path) const;
    Member ConvertContext(Attribute const& member) const;
    void ExportAttributeList(ListValue const& list, SettingIdWithContext const& path,
                             GetParentNode const& getParentNode);
    XmlDomElement ExportAttributeInstance(Member const& member, SettingIdWithContext const& path);

    Settings const& settings_;
    AttributeFilter const& filter_;
    XmlDomDocument document_;
    Options const options_;
};

}  // namespace drv
