// A document of settings while it is built: the elements that group its settings, and its layout.
#pragma once

#include <map>

#include "base/xml.h"

namespace drv {

class KelvoDomDocument {
public:
    // Begins with the elements that every document of its kind has.
    explicit KelvoDomDocument(std::string_view emptyDocument);

    XmlDomDocument GetXmlDomDocument() { return parser_.getDocument(); }
    XmlDomElement GetDocumentElement() { return GetXmlDomDocument().GetDocumentElement(); }
    // The element of that name, made in the given one when it is first asked for.
    XmlDomElement GetOrCreateParentElement(XmlDomElement parent, CKString const& name);

    // Puts every element on a line of its own. Texts stay as they are.
    void Indent(CKString const& unit);
    void Write(XmlOutputCallback& output) const { parser_.convertToXmlStream(output); }

private:
    void IndentChildren(XmlDomNode& parent, CKString const& lineStart, CKString const& unit);

    MicrosoftXmlParser parser_{"settings", false};
    std::map<CKString, XmlDomElement> parents_;
};

}  // namespace drv
