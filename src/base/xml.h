// XML documents in memory: read, changed, built and written.
//
// A MicrosoftXmlParser owns one document. Documents, nodes and elements are small handles to it that may be
// copied, and that must not be used once the parser is gone. A missing node is a handle too, one that doesn't
// exist: it has no name, no value and no children.
//
// Blank text, comments, the declaration and the document type are part of a document and are written as they
// were read. Names are compared exactly. Control characters, which XML can't hold, are left out of texts.
#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "base/ckstring.h"

namespace pugi {
class xml_document;
class xml_node;
struct xml_node_struct;
}  // namespace pugi

namespace drv {

class XmlDomNode {
public:
    XmlDomNode() = default;  // a missing node

    bool Exists() const noexcept { return node_ != nullptr; }
    bool IsElement() const;
    bool IsTextNode() const;

    // In UTF-8, and good as long as the document. Nodes that are no elements have no name here.
    std::string_view GetElementName() const;
    std::optional<std::string_view> FindAttribute(char const* name) const;

    CKString GetName() const;   // "#text", "#comment" or "#cdata-section" where a node has no name of its own
    CKString GetValue() const;  // the text of a node that is no element
    void SetValue(CKString const& value);

    int GetNumberOfChildNodes() const;
    XmlDomNode GetFirstChild() const;
    XmlDomNode GetNextSibling() const;

    bool GetAttribute(char const* name, CKString& value) const;        // a missing one leaves the value alone
    std::vector<std::pair<CKString, CKString>> GetAttributes() const;  // names and values, in their order
    CKString GetTextValue() const;  // the text that stands directly in an element
    std::int32_t GetLongValue() const;
    int GetNumberOfElementNodes(CKString const& name) const;  // among the children
    XmlDomNode FindNamedChildElementNode(CKString const& name) const;
    // The index counts the elements of that name at any depth, in the order of the document.
    XmlDomNode FindNamedChildElementNodeRecursive(CKString const& name, int index) const;

    void AppendChild(XmlDomNode const& child);  // takes it from where it was
    XmlDomNode Clone() const;                   // with all that is in it; belongs to no parent yet
    // The given node takes over all children of this one and becomes its only child.
    void insertNodeBetweenThisAndItsChildren(XmlDomNode const& node);

protected:
    friend class XmlDomDocument;
    friend class XmlElementView;
    explicit XmlDomNode(pugi::xml_node const& node);
    pugi::xml_node Node() const;

private:
    pugi::xml_node_struct* node_ = nullptr;
};

class XmlDomElement : public XmlDomNode {
public:
    XmlDomElement() = default;

    void SetAttribute(CKString const& name, CKString const& value);
    void AppendTextNode(CKString const& text);
    XmlDomElement AppendChildElement(CKString const& name);

private:
    friend class XmlDomDocument;
    explicit XmlDomElement(pugi::xml_node const& node) : XmlDomNode(node) {}
};

class XmlDomDocument {
public:
    XmlDomElement GetDocumentElement() const;  // may be missing
    bool HasDocumentType() const;
    // New nodes are written once they are appended to a node of the document.
    XmlDomElement CreateElement(CKString const& name);
    XmlDomNode CreateTextNode(CKString const& text);

private:
    friend class MicrosoftXmlParser;
    explicit XmlDomDocument(pugi::xml_document& document) : document_(&document) {}

    pugi::xml_document* document_;
};

// Takes a document that is written, in pieces that may begin and end anywhere.
class XmlOutputCallback {
public:
    virtual ~XmlOutputCallback() = default;
    virtual void Write(char const* bytes, std::size_t length) = 0;
    virtual void DoProcessingAtEndOfXmlOutput() {}
};

// Throws ExceptionXml for a document that can't be read, or that is larger or nested deeper than any that the
// system knows.
class MicrosoftXmlParser {
public:
    // The name says in messages which document is meant. There is no validation: asking for it throws.
    MicrosoftXmlParser(CKString const& name, bool validate);
    ~MicrosoftXmlParser();

    void parse(void const* bytes, std::size_t length);
    bool parse(CKString const& path);  // false in place of throwing, also when there is no such file
    XmlDomDocument getDocument() { return XmlDomDocument(*document_); }
    void convertToXmlStream(XmlOutputCallback& output) const;  // in UTF-8
    bool SaveXmlToFile(CKString const& path) const;

private:
    CKString name_;
    std::unique_ptr<pugi::xml_document> document_;
};

}  // namespace drv
