#include "base/xmlstream.h"

#include <pugixml.hpp>

#include "platform/text.h"

namespace drv {

namespace {

constexpr int kDeepest = 200;
constexpr unsigned kOptions = pugi::parse_full | pugi::parse_ws_pcdata_single | pugi::parse_fragment;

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
    int found = 0;  // mostly there is none, and the compiler makes this loop fast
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
        auto const result = tree.load_buffer(marked.data(), marked.size(), kOptions, pugi::encoding_utf8);
        auto const last = GetLastNode(tree);
        if (GetOffset(last) == good.size() + 1) return last;
        // The nearest "<" may belong to a text that has no end. That text is what was read last, then.
        bool const isFirst = good.size() == document.size();
        std::size_t const fault = isFirst ? static_cast<std::size_t>(result.offset) : GetOffset(last);
        std::size_t const tag = good.substr(0, fault).rfind('<');
        good = good.substr(0, tag == good.npos ? 0 : tag);
    }
}

class Stream {
public:
    Stream(XmlStreamHandler& handler, pugi::xml_node const& end) : handler_(handler), end_(end) {}

    // Throws XmlFault where it can't go on.
    void Forward(pugi::xml_document const& document) {
        bool hasRoot = false;
        for (auto const& node : document.children()) {
            bool const isRoot = node.type() == pugi::node_element && !hasRoot;
            if (isRoot)
                Forward(node, 0);
            else if (node.type() != pugi::node_comment && node.type() != pugi::node_pi &&
                     node.type() != pugi::node_declaration)
                throw XmlFault{GetOffset(node)};
            hasRoot |= isRoot;
        }
    }

private:
    void Forward(pugi::xml_node const& element, int depth) {
        if (element == end_ || depth == kDeepest) throw XmlFault{GetOffset(element)};
        attributes_.clear();
        for (auto attribute = element.first_attribute(); attribute; attribute = attribute.next_attribute())
            attributes_.emplace_back(attribute.name(), attribute.value());
        handler_.StartElement(element.name(), attributes_, GetOffset(element));
        for (auto child = element.first_child(); child; child = child.next_sibling()) {
            if (child.type() == pugi::node_element)
                Forward(child, depth + 1);
            else if (child.type() == pugi::node_pcdata || child.type() == pugi::node_cdata)
                handler_.Text(child.value());
        }
        handler_.EndElement(element.name());
    }

    XmlStreamHandler& handler_;
    pugi::xml_node const end_;
    XmlStreamHandler::Attributes attributes_;  // of the last element
};

}  // namespace

std::optional<XmlFault> ReadXmlStream(std::string_view document, XmlStreamHandler& handler) {
    pugi::xml_document tree;
    pugi::xml_node end;
    auto const result = tree.load_buffer(document.data(), document.size(), kOptions);
    bool const isUtf8 = result.encoding == pugi::encoding_utf8;
    std::size_t const size = isUtf8 ? FindForbiddenByte(document) : document.size();
    if (!result || size < document.size()) {
        if (!isUtf8) return XmlFault{};
        end = LoadGoodPart(document.substr(0, size), tree);
    }
    try {
        Stream(handler, end).Forward(tree);
        return {};
    } catch (XmlFault const& fault) {
        bool const isCutOff = size == document.size() && document.find('>', fault.offset) == document.npos;
        return isCutOff ? std::nullopt : std::optional(fault);
    }
}

}  // namespace drv
