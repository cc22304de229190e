#include "base/xml.h"

#include <algorithm>

#include <pugixml.hpp>

#include "base/exception.h"
#include "base/number.h"
#include "base/simplefile.h"

namespace drv {

namespace {

// Documents of printers and settings are far below these. In memory a document takes up to 25 times its size,
// and whoever reads one calls itself for each level.
constexpr std::size_t kGreatestDocument = 16 << 20;
constexpr int kDeepestLevel = 200;

// Line ends stay as they are, so that what was written is read again.
constexpr unsigned kKeepEverything =
    (pugi::parse_full & ~pugi::parse_eol) | pugi::parse_ws_pcdata | pugi::parse_fragment;

// New nodes live in an element of no name, the first of the document, until they are appended somewhere.
pugi::xml_node NewNodes(pugi::xml_node const& document) { return document.first_child(); }

bool IsName(std::string const& name) {
    auto const isLetter = [](unsigned char c) {
        return std::isalpha(c) || c == '_' || c == ':' || c >= 0x80;
    };
    auto const isOther = [&](unsigned char c) {
        return isLetter(c) || std::isdigit(c) || c == '-' || c == '.';
    };
    return !name.empty() && isLetter(name[0]) && std::all_of(name.begin(), name.end(), isOther);
}

// What can't be added for want of memory must not be missing in a file later.
template <class Part>
Part Added(Part const& part) {
    if (!part) throw std::bad_alloc();
    return part;
}

pugi::xml_node AppendElement(pugi::xml_node parent, CKString const& name) {
    std::string const narrow = name.ToUtf8();
    if (!IsName(narrow))
        Throw<ExceptionXml>("XmlDomDocument::CreateElement", "no name for an element: " + name);
    return Added(parent.append_child(narrow.c_str()));
}

// Without the characters that no document may have, not even as references: a printer would refuse all of it,
// and a document that has them all the same doesn't bring them in.
CKString WithoutForbiddenCharacters(CKString text) {
    auto const isForbidden = [](char16_t unit) {
        return (unit < u' ' && unit != u'\t' && unit != u'\n' && unit != u'\r') || unit >= 0xfffe;
    };
    if (std::ranges::none_of(text.View(), isForbidden)) return text;
    std::u16string units(text.View());
    std::erase_if(units, isForbidden);
    return units;
}
std::string WritableText(CKString const& text) { return WithoutForbiddenCharacters(text).ToUtf8(); }

bool IsText(pugi::xml_node const& node) {
    return node.type() == pugi::node_pcdata || node.type() == pugi::node_cdata;
}

auto ElementNamed(CKString const& name) {
    return [narrow = name.ToUtf8()](pugi::xml_node const& node) {
        return node.type() == pugi::node_element && node.name() == narrow;
    };
}

bool IsDeclaration(pugi::xml_node const& node) {
    return std::ranges::all_of(node.attributes(), [](pugi::xml_attribute const& attribute) {
        std::string_view const name = attribute.name();
        return name == "version" || name == "encoding" || name == "standalone";
    });
}

// Says what is wrong with the document as a whole, or nothing.
char const* FindFault(pugi::xml_document& document) {
    struct DepthLimit : pugi::xml_tree_walker {
        bool for_each(pugi::xml_node&) override { return depth() < kDeepestLevel; }
    } limit;
    if (!document.traverse(limit)) return "Nested too deeply";
    int elements = 0;
    for (auto const& node : document.children()) {
        if (IsText(node) && !CKString(node.value()).IsBlank()) return "Text outside of the document element";
        if (node.type() == pugi::node_element && ++elements > 1) return "More than one document element";
        if (node.type() == pugi::node_declaration && !IsDeclaration(node)) return "A damaged declaration";
    }
    return nullptr;
}

}  // namespace

XmlDomNode::XmlDomNode(pugi::xml_node const& node) : node_(node.internal_object()) {}
pugi::xml_node XmlDomNode::Node() const { return pugi::xml_node(node_); }

bool XmlDomNode::IsElement() const { return Node().type() == pugi::node_element; }
bool XmlDomNode::IsTextNode() const { return Node().type() == pugi::node_pcdata; }

std::string_view XmlDomNode::GetElementName() const { return IsElement() ? Node().name() : ""; }
std::optional<std::string_view> XmlDomNode::FindAttribute(char const* name) const {
    auto const attribute = Node().attribute(name);
    return attribute ? std::optional<std::string_view>(attribute.value()) : std::nullopt;
}

CKString XmlDomNode::GetName() const {
    switch (Node().type()) {
        case pugi::node_pcdata:
            return "#text";
        case pugi::node_cdata:
            return "#cdata-section";
        case pugi::node_comment:
            return "#comment";
        default:
            return Node().name();
    }
}

CKString XmlDomNode::GetValue() const { return WithoutForbiddenCharacters(Node().value()); }
void XmlDomNode::SetValue(CKString const& value) { Added(Node().set_value(WritableText(value).c_str())); }

int XmlDomNode::GetNumberOfChildNodes() const {
    auto const children = Node().children();
    return static_cast<int>(std::distance(children.begin(), children.end()));
}
XmlDomNode XmlDomNode::GetFirstChild() const { return XmlDomNode(Node().first_child()); }
XmlDomNode XmlDomNode::GetNextSibling() const {
    bool const isNew = Node().parent() == NewNodes(Node().root());
    return isNew ? XmlDomNode() : XmlDomNode(Node().next_sibling());
}

bool XmlDomNode::GetAttribute(char const* name, CKString& value) const {
    auto const attribute = Node().attribute(name);
    if (attribute) value = WithoutForbiddenCharacters(attribute.value());
    return !attribute.empty();
}

std::vector<std::pair<CKString, CKString>> XmlDomNode::GetAttributes() const {
    std::vector<std::pair<CKString, CKString>> attributes;
    for (auto const& attribute : Node().attributes())
        attributes.emplace_back(attribute.name(), WithoutForbiddenCharacters(attribute.value()));
    return attributes;
}

CKString XmlDomNode::GetTextValue() const {
    if (IsText(Node())) return GetValue();
    pugi::xml_node const first = Node().first_child();
    if (IsText(first) && !first.next_sibling()) return XmlDomNode(first).GetValue();
    std::string text;
    for (auto const& child : Node().children())
        if (IsText(child)) text += child.value();
    return WithoutForbiddenCharacters(text);
}

std::int32_t XmlDomNode::GetLongValue() const { return Number(GetTextValue()).GetLongValue(); }

int XmlDomNode::GetNumberOfElementNodes(CKString const& name) const {
    auto const children = Node().children();
    return static_cast<int>(std::count_if(children.begin(), children.end(), ElementNamed(name)));
}

XmlDomNode XmlDomNode::FindNamedChildElementNode(CKString const& name) const {
    return XmlDomNode(Node().find_child(ElementNamed(name)));
}

XmlDomNode XmlDomNode::FindNamedChildElementNodeRecursive(CKString const& name, int index) const {
    return XmlDomNode(Node().find_node([isNamed = ElementNamed(name), index](auto const& node) mutable {
        return isNamed(node) && index-- == 0;
    }));
}

void XmlDomNode::AppendChild(XmlDomNode const& child) {
    if (!Node().append_move(child.Node()))
        Throw<ExceptionXml>("XmlDomNode::AppendChild", "the node can't stand there");
}

XmlDomNode XmlDomNode::Clone() const { return XmlDomNode(NewNodes(Node().root()).append_copy(Node())); }

void XmlDomNode::insertNodeBetweenThisAndItsChildren(XmlDomNode const& node) {
    pugi::xml_node const between = node.Node();
    for (auto child = Node().first_child(); child;) {
        auto const next = child.next_sibling();
        if (child != between) XmlDomNode(between).AppendChild(XmlDomNode(child));
        child = next;
    }
    AppendChild(node);
}

void XmlDomElement::SetAttribute(CKString const& name, CKString const& value) {
    std::string const narrow = name.ToUtf8();
    if (!IsName(narrow))
        Throw<ExceptionXml>("XmlDomElement::SetAttribute", "no name for an attribute: " + name);
    auto attribute = Node().attribute(narrow.c_str());
    if (!attribute) attribute = Added(Node().append_attribute(narrow.c_str()));
    Added(attribute.set_value(WritableText(value).c_str()));
}

void XmlDomElement::AppendTextNode(CKString const& text) {
    Added(Added(Node().append_child(pugi::node_pcdata)).set_value(WritableText(text).c_str()));
}

XmlDomElement XmlDomElement::AppendChildElement(CKString const& name) {
    return XmlDomElement(AppendElement(Node(), name));
}

XmlDomElement XmlDomDocument::GetDocumentElement() const {
    auto node = NewNodes(*document_).next_sibling();
    while (node && node.type() != pugi::node_element) node = node.next_sibling();
    return XmlDomElement(node);
}

bool XmlDomDocument::HasDocumentType() const {
    auto const nodes = document_->children();
    return std::any_of(nodes.begin(), nodes.end(),
                       [](pugi::xml_node const& node) { return node.type() == pugi::node_doctype; });
}

XmlDomElement XmlDomDocument::CreateElement(CKString const& name) {
    return XmlDomElement(AppendElement(NewNodes(*document_), name));
}

XmlDomNode XmlDomDocument::CreateTextNode(CKString const& text) {
    XmlDomNode node(Added(NewNodes(*document_).append_child(pugi::node_pcdata)));
    node.SetValue(text);
    return node;
}

MicrosoftXmlParser::MicrosoftXmlParser(CKString const& name, bool validate)
    : name_(name), document_(std::make_unique<pugi::xml_document>()) {
    if (validate) Throw<ExceptionXml>("MicrosoftXmlParser", "documents can't be validated: " + name);
    document_->append_child(pugi::node_element);
}

MicrosoftXmlParser::~MicrosoftXmlParser() = default;

void MicrosoftXmlParser::parse(void const* bytes, std::size_t length) {
    auto const fail = [&](char const* fault, std::ptrdiff_t at) {
        Throw<ExceptionXml>("MicrosoftXmlParser::parse",
                            KelvoUtilities::SafeFormatString("%s: %hs at byte %lld", name_, fault, at));
    };
    if (length > kGreatestDocument) fail("Larger than any document", kGreatestDocument);
    auto document = std::make_unique<pugi::xml_document>();
    auto const result = document->load_buffer(bytes, length, kKeepEverything);
    if (result.status == pugi::status_out_of_memory) throw std::bad_alloc();  // the document may be good
    if (!result) fail(result.description(), result.offset);
    if (char const* fault = FindFault(*document)) fail(fault, 0);

    // Whatever its encoding was, it is written in this one.
    for (auto const& node : document->children())
        if (node.type() == pugi::node_declaration) {
            auto encoding = node.attribute("encoding");
            if (CKString("utf-8").CompareNoCase(encoding.value()) != 0) encoding.set_value("UTF-8");
        }
    document->prepend_child(pugi::node_element);
    document_ = std::move(document);
}

bool MicrosoftXmlParser::parse(CKString const& path) {
    try {
        ByteBuffer content;
        SimpleFile(path).ReadTheFile(content);
        parse(content.getLpbyte(), content.size());
        return true;
    } catch (KelvoException const&) {
        return false;
    }
}

void MicrosoftXmlParser::convertToXmlStream(XmlOutputCallback& output) const {
    struct Writer : pugi::xml_writer {
        explicit Writer(XmlOutputCallback& output) : output(output) {}
        void write(void const* data, std::size_t size) override {
            output.Write(static_cast<char const*>(data), size);
        }
        XmlOutputCallback& output;
    } writer(output);
    for (auto node = NewNodes(*document_).next_sibling(); node; node = node.next_sibling())
        node.print(writer, "", pugi::format_raw | pugi::format_no_declaration, pugi::encoding_utf8);
    output.DoProcessingAtEndOfXmlOutput();
}

bool MicrosoftXmlParser::SaveXmlToFile(CKString const& path) const {
    struct : XmlOutputCallback {
        void Write(char const* bytes, std::size_t length) override { content.append(bytes, length); }
        ByteBuffer content;
    } output;
    convertToXmlStream(output);
    try {
        SimpleFile(path).WriteTheFile(output.content);
        return true;
    } catch (KelvoException const&) {
        return false;
    }
}

}  // namespace drv
