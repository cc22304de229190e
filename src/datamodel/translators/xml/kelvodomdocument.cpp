/*
 * Builds a document from a template text, hands out its grouping elements by name and lays it out
 * by moving the children of each element.
 */
#include "datamodel/translators/xml/kelvodomdocument.h"

namespace drv {

KelvoDomDocument::KelvoDomDocument(std::string_view emptyDocument) {
    parser_.parse(emptyDocument.data(), emptyDocument.size());
}

XmlDomElement KelvoDomDocument::GetOrCreateParentElement(XmlDomElement parent, CKString const& name) {
    // The name alone is the key: a later call with another parent still gets the element made
    // first.
    auto const [place, isNew] = parents_.try_emplace(name);
    if (isNew) place->second = parent.AppendChildElement(name);
    return place->second;
}

void KelvoDomDocument::Indent(CKString const& unit) {
    XmlDomElement root = GetDocumentElement();
    IndentChildren(root, "\r\n", unit);
}

void KelvoDomDocument::IndentChildren(XmlDomNode& parent, CKString const& lineStart, CKString const& unit) {
    CKString const childLineStart = lineStart + unit;
    bool hasElements = false;
    // Counted before line breaks are added. After that many turns, each old child has moved once
    // from the front to the back, so their order is kept.
    int const children = parent.GetNumberOfChildNodes();
    for (int i = 0; i < children; ++i) {
        XmlDomNode child = parent.GetFirstChild();
        if (child.IsElement()) {
            hasElements = true;
            IndentChildren(child, childLineStart, unit);
            parent.AppendChild(GetXmlDomDocument().CreateTextNode(childLineStart));
        }
        parent.AppendChild(child);  // from the front to the back, behind its line break
    }
    // Puts the closing tag on its own line, one unit less deep than the children. Elements with
    // only text skip this.
    if (hasElements) parent.AppendChild(GetXmlDomDocument().CreateTextNode(lineStart));
}

}  // namespace drv
