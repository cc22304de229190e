#include "base/xmlentries.h"

#include <algorithm>

#include <pugixml.hpp>

#include <algorithm>

#include "base/xml.h"
#include "platform/text.h"

namespace drv {

namespace {

constexpr int kDeepest = 200;
// What is read at a time, in bytes. A tree takes several times the memory of its text, and that of the next
// part takes it again.
constexpr std::size_t kPart = 32 << 10;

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
pugi::xml_node LoadGoodPart(std::string_view const document, unsigned options, pugi::xml_document& tree) {
    for (std::string_view good = document;;) {
        std::string const marked = std::string(good) + "<end/>";
        auto const result = tree.load_buffer(marked.data(), marked.size(), options, pugi::encoding_utf8);
        auto const last = GetLastNode(tree);
        if (GetOffset(last) == good.size() + 1) return last;
        // The nearest "<" may belong to a text that has no end. That text is what was read last, then.
        bool const isFirst = good.size() == document.size();
        std::size_t const fault = isFirst ? static_cast<std::size_t>(result.offset) : GetOffset(last);
        std::size_t const tag = good.substr(0, fault).rfind('<');
        good = good.substr(0, tag == good.npos ? 0 : tag);
    }
}

bool IsBlank(pugi::xml_node const& text) {
    return std::string_view(text.value()).find_first_not_of(" \t\r\n") == std::string_view::npos;
}

// What may stand beside the root.
pugi::xml_node SkipRemarks(pugi::xml_node node) {
    while (node.type() == pugi::node_declaration || node.type() == pugi::node_comment ||
           node.type() == pugi::node_pi || (node.type() == pugi::node_pcdata && IsBlank(node)))
        node = node.next_sibling();
    return node;
}

bool IsTooDeep(pugi::xml_node entry) {
    struct DepthLimit : pugi::xml_tree_walker {
        bool for_each(pugi::xml_node&) override { return depth() < kDeepest; }
    } limit;
    return !entry.traverse(limit);
}

std::string_view GetNodeName(pugi::xml_node const& node) {
    switch (node.type()) {
        case pugi::node_comment:
            return XmlElementView::kComment;
        case pugi::node_pcdata:
        case pugi::node_cdata:
            return "#text";
        default:
            return node.name();
    }
}

}  // namespace

XmlAttributeView::XmlAttributeView(pugi::xml_attribute_struct* attribute) : attribute_(attribute) {}
std::string_view XmlAttributeView::GetName() const { return pugi::xml_attribute(attribute_).name(); }
std::string_view XmlAttributeView::GetValue() const { return pugi::xml_attribute(attribute_).value(); }
XmlAttributeView XmlAttributeView::GetNext() const {
    return XmlAttributeView(pugi::xml_attribute(attribute_).next_attribute().internal_object());
}

XmlElementView::XmlElementView(XmlDomNode const& node) : XmlElementView(node.node_, 0, kDocument) {}
XmlElementView::XmlElementView(pugi::xml_node_struct* node, std::size_t start, Source source)
    : node_(node), start_(start), source_(source), name_(GetNodeName(pugi::xml_node(node))) {
    if (source == kFile) name_.remove_prefix(name_.find(':') + 1);
}

XmlElementView XmlElementView::FindFrom(pugi::xml_node_struct* first) const {
    pugi::xml_node node(first);
    auto const isChild = [&] {
        if (node.type() == pugi::node_element || node.type() == pugi::node_comment) return true;
        return source_ == kDocument && (node.type() == pugi::node_pi || !IsBlank(node));
    };
    while (node && !isChild()) node = node.next_sibling();
    return {node.internal_object(), start_, source_};
}
XmlElementView XmlElementView::GetNext() const {
    return FindFrom(pugi::xml_node(node_).next_sibling().internal_object());
}
std::string XmlElementView::GetText() const {
    std::string text = pugi::xml_node(node_).value();  // up to the first child
    for (auto node = pugi::xml_node(node_).first_child(); node; node = node.next_sibling())
        if (node.type() == pugi::node_pcdata || node.type() == pugi::node_cdata) text += node.value();
    return text;
}
std::size_t XmlElementView::GetOffset() const { return start_ + drv::GetOffset(pugi::xml_node(node_)); }
std::optional<std::string_view> XmlElementView::FindAttribute(std::string_view name) const {
    for (auto each = pugi::xml_node(node_).first_attribute(); each; each = each.next_attribute())
        if (each.name() == name) return each.value();
    return {};
}
XmlSiblings<XmlAttributeView> XmlElementView::GetAttributes() const {
    return XmlSiblings(XmlAttributeView(pugi::xml_node(node_).first_attribute().internal_object()));
}
XmlSiblings<XmlElementView> XmlElementView::GetChildren() const {
    return XmlSiblings(FindFrom(pugi::xml_node(node_).first_child().internal_object()));
}

int GetLineNumber(std::string_view document, std::size_t offset) {
    return 1 + static_cast<int>(std::ranges::count(document.substr(0, offset), '\n'));
}

class XmlEntries::Parts {
public:
    explicit Parts(std::string_view document)
        : document_(document),
          good_(document.substr(0, FindForbiddenByte(document))),
          options_(GetOptions(document)) {
        ReadNext();
    }

    std::string_view GetRootName() const noexcept { return rootName_; }
    std::optional<Fault> const& GetFault() const noexcept { return fault_; }
    XmlElementView const* GetEntry() const { return index_ < entries_.size() ? &entries_[index_] : nullptr; }
    void GoOn() {
        if (++index_ >= entries_.size()) ReadNext();
    }

private:
    void ReadNext() {
        entries_.clear();
        index_ = 0;
        if (!isAllRead_ && !ReadPart()) ReadRest();
    }

    // False when there is no whole part, or not two entries in it. The last one is left to the next part: it
    // may go on there, or have a fault.
    bool ReadPart() {
        std::string_view const part = good_.substr(next_, kPart);
        if (next_ + part.size() == good_.size()) return false;
        TakeText(part);
        auto const result =
            tree_.load_buffer_inplace(text_.data(), text_.size(), options_ | pugi::parse_embed_pcdata);
        if (result.encoding != pugi::encoding_utf8) return false;
        pugi::xml_node const root = SkipRemarks(tree_.first_child());
        AddEntries(root, {});
        if (entries_.size() < 2) return false;
        next_ = entries_.back().GetOffset() - 1;
        entries_.pop_back();
        SetRoot(root);
        return true;
    }

    void ReadRest() {
        isAllRead_ = true;
        entries_.clear();
        TakeText(document_.substr(next_));
        std::string_view const text = text_;
        auto const result = tree_.load_buffer(text.data(), text.size(), options_ | pugi::parse_embed_pcdata);
        bool const isUtf8 = result.encoding == pugi::encoding_utf8;
        std::size_t const size = text.size() - (isUtf8 ? document_.size() - good_.size() : 0);
        pugi::xml_node end;  // there when something can't be read
        if (!result || size < text.size()) {
            if (!isUtf8) {
                fault_ = Fault{0};
                return;
            }
            end = LoadGoodPart(text.substr(0, size), options_, tree_);
        }
        pugi::xml_node broken = end;  // the entry that the end stands in
        while (broken.parent().parent().parent()) broken = broken.parent();

        pugi::xml_node stop = SkipRemarks(tree_.first_child());
        if (auto const root = stop; root.type() == pugi::node_element && root != broken) {
            stop = AddEntries(root, broken);
            SetRoot(root);
            if (!stop) stop = SkipRemarks(root.next_sibling());
        }
        if (!stop) return;
        std::size_t const offset = GetOffset(stop == broken ? end : stop);
        bool const isCutOff =
            size == text.size() && stop.type() != pugi::node_pcdata && text.find('>', offset) == text.npos;
        if (!isCutOff) fault_ = Fault{start_ + offset};
    }

    void TakeText(std::string_view part) {
        start_ = next_ - openedRoot_.size();
        text_.assign(openedRoot_).append(part);
    }
    // Answers the node that isn't read any more.
    pugi::xml_node AddEntries(pugi::xml_node root, pugi::xml_node broken) {
        pugi::xml_node node = root.first_child();
        for (; node && node != broken && !IsTooDeep(node); node = node.next_sibling())
            if (node.type() == pugi::node_element) entries_.emplace_back(node.internal_object(), start_);
        return node;
    }
    void SetRoot(pugi::xml_node root) {
        openedRoot_ = '<' + std::string(root.name()) + '>';
        rootName_ = XmlElementView(root.internal_object(), 0).GetName();
    }

    std::string_view const document_, good_;  // the good part has only bytes that a document may have
    unsigned const options_;
    std::size_t next_ = 0, start_ = 0;  // where the next part starts, and the text that was read last
    std::string openedRoot_;            // stands before all parts but the first
    std::string rootName_;
    bool isAllRead_ = false;
    std::optional<Fault> fault_;

    std::string text_;
    pugi::xml_document tree_;
    std::vector<XmlElementView> entries_;
    std::size_t index_ = 0;
};

XmlEntries::XmlEntries(std::string_view document) : parts_(std::make_unique<Parts>(document)) {}
XmlEntries::~XmlEntries() = default;
std::string_view XmlEntries::GetRootName() const noexcept { return parts_->GetRootName(); }
std::optional<XmlEntries::Fault> const& XmlEntries::GetFault() const noexcept { return parts_->GetFault(); }
XmlEntries::Entries XmlEntries::GetEntries() const { return Entries(*parts_); }

bool XmlEntries::Entries::operator==(std::default_sentinel_t) const { return !parts_.GetEntry(); }
void XmlEntries::Entries::operator++() { parts_.GoOn(); }
XmlElementView const& XmlEntries::Entries::operator*() const { return *parts_.GetEntry(); }

}  // namespace drv
