#include "base/xmlentries.h"

#include <algorithm>

#include <pugixml.hpp>

#include <algorithm>

#include "base/xml.h"
#include "platform/text.h"

namespace drv {

namespace {

constexpr int kDeepest = 200;
// With all kinds of nodes: of a damaged document the last one shows where it can't be read.
// Blank text mostly lays out the elements. All of it counts where there are CDATA sections, which end in "]":
// it may stand between them.
unsigned GetOptions(std::string_view document) {
    return pugi::parse_full | pugi::parse_fragment |
           (document.find(']') == document.npos ? pugi::parse_ws_pcdata_single : pugi::parse_ws_pcdata);
}

std::size_t GetOffset(pugi::xml_node const& node) { return static_cast<std::size_t>(node.offset_debug()); }

pugi::xml_node GetLastNode(pugi::xml_node node) {
    while (auto const last = node.last_child()) node = last;
    return node;
}

// Where a byte stands that no document may have: a control character, or one that isn't UTF-8.
std::size_t FindForbiddenByte(std::string_view document) {
    auto const isControlOrNotAscii = [](signed char byte) {
        return (byte < ' ') & (byte != '\t') & (byte != '\n') & (byte != '\r');
    };
    signed char found = 0;  // mostly there is none, and the compiler makes this loop fast
    for (char const byte : document) found |= isControlOrNotAscii(byte);
    if (!found) return document.size();
    auto const utf8 = platform::Utf8FromUtf16(platform::Utf16FromUtf8(document));
    auto const notUtf8 = std::ranges::mismatch(document, utf8).in1;
    return static_cast<std::size_t>(
        std::find_if(document.begin(), notUtf8,
                     [&](unsigned char byte) { return byte < 0x80 && isControlOrNotAscii(byte); }) -
        document.begin());
}

// Loads what comes before the tag, comment or text that can't be read. Answers the node behind it, whose
// place shows which elements are open there.
pugi::xml_node LoadGoodPart(std::string_view const document, pugi::xml_document& tree) {
    for (std::string_view good = document;;) {
        std::string const marked = std::string(good) + "<end/>";
        auto const result =
            tree.load_buffer(marked.data(), marked.size(), GetOptions(document), pugi::encoding_utf8);
        auto const last = GetLastNode(tree);
        if (GetOffset(last) == good.size() + 1) return last;
        // The nearest "<" may belong to a text that has no end. That text is what was read last, then.
        bool const isFirst = good.size() == document.size();
        std::size_t const fault = isFirst ? static_cast<std::size_t>(result.offset) : GetOffset(last);
        std::size_t const tag = good.substr(0, fault).rfind('<');
        good = good.substr(0, tag == good.npos ? 0 : tag);
    }
}

// What may stand beside the root.
pugi::xml_node SkipRemarks(pugi::xml_node node) {
    while (node.type() == pugi::node_declaration || node.type() == pugi::node_comment ||
           node.type() == pugi::node_pi ||
           (node.type() == pugi::node_pcdata &&
            std::string_view(node.value()).find_first_not_of(" \t\n") == std::string_view::npos))
        node = node.next_sibling();
    return node;
}

bool IsTooDeep(pugi::xml_node entry) {
    struct DepthLimit : pugi::xml_tree_walker {
        bool for_each(pugi::xml_node&) override { return depth() < kDeepest; }
    } limit;
    return !entry.traverse(limit);
}

pugi::xml_node SkipTexts(pugi::xml_node node) {
    auto const isTaken = [](pugi::xml_node_type type) {
        return type == pugi::node_element || type == pugi::node_comment || type == pugi::node_null;
    };
    while (!isTaken(node.type())) node = node.next_sibling();
    return node;
}

}  // namespace

XmlAttributeView::XmlAttributeView(pugi::xml_attribute_struct* attribute) : attribute_(attribute) {}
std::string_view XmlAttributeView::GetName() const { return pugi::xml_attribute(attribute_).name(); }
std::string_view XmlAttributeView::GetValue() const { return pugi::xml_attribute(attribute_).value(); }
XmlAttributeView XmlAttributeView::GetNext() const {
    return XmlAttributeView(pugi::xml_attribute(attribute_).next_attribute().internal_object());
}

XmlElementView::XmlElementView(XmlDomNode const& node) : XmlElementView(node.node_) {}
XmlElementView::XmlElementView(pugi::xml_node_struct* node)
    : node_(node),
      name_(pugi::xml_node(node).type() == pugi::node_comment ? kComment : pugi::xml_node(node).name()) {
    name_.remove_prefix(name_.find(':') + 1);
}

XmlElementView XmlElementView::GetNext() const {
    return XmlElementView(SkipTexts(pugi::xml_node(node_).next_sibling()).internal_object());
}
std::string XmlElementView::GetText() const {
    std::string text;
    for (auto node = pugi::xml_node(node_).first_child(); node; node = node.next_sibling())
        if (node.type() == pugi::node_pcdata || node.type() == pugi::node_cdata) text += node.value();
    return text;
}
std::size_t XmlElementView::GetOffset() const { return drv::GetOffset(pugi::xml_node(node_)); }
std::optional<std::string_view> XmlElementView::FindAttribute(std::string_view name) const {
    for (auto each = pugi::xml_node(node_).first_attribute(); each; each = each.next_attribute())
        if (each.name() == name) return each.value();
    return {};
}
XmlSiblings<XmlAttributeView> XmlElementView::GetAttributes() const {
    return XmlSiblings(XmlAttributeView(pugi::xml_node(node_).first_attribute().internal_object()));
}
XmlSiblings<XmlElementView> XmlElementView::GetChildren() const {
    return XmlSiblings(XmlElementView(SkipTexts(pugi::xml_node(node_).first_child()).internal_object()));
}

int GetLineNumber(std::string_view document, std::size_t offset) {
    return 1 + static_cast<int>(std::ranges::count(document.substr(0, offset), '\n'));
}

XmlEntries::XmlEntries(std::string_view document) : tree_(std::make_unique<pugi::xml_document>()) {
    auto const result = tree_->load_buffer(document.data(), document.size(), GetOptions(document));
    bool const isUtf8 = result.encoding == pugi::encoding_utf8;
    std::size_t const size = isUtf8 ? FindForbiddenByte(document) : document.size();
    pugi::xml_node end;  // there when something can't be read
    if (!result || size < document.size()) {
        if (!isUtf8) {
            fault_ = Fault{0};
            return;
        }
        end = LoadGoodPart(document.substr(0, size), *tree_);
    }
    pugi::xml_node broken = end;  // the entry that the end stands in
    while (broken.parent().parent().parent()) broken = broken.parent();

    pugi::xml_node stop = SkipRemarks(tree_->first_child());
    if (auto const root = stop; root.type() == pugi::node_element && root != broken) {
        rootName_ = XmlElementView(root.internal_object()).GetName();
        for (stop = root.first_child(); stop && stop != broken && !IsTooDeep(stop);
             stop = stop.next_sibling())
            if (stop.type() == pugi::node_element) entries_.emplace_back(stop.internal_object());
        if (!stop) stop = SkipRemarks(root.next_sibling());
    }
    if (!stop) return;
    std::size_t const offset = GetOffset(stop == broken ? end : stop);
    bool const isCutOff = size == document.size() && document.find('>', offset) == document.npos;
    if (!isCutOff) fault_ = Fault{offset};
}

XmlEntries::~XmlEntries() = default;

}  // namespace drv
