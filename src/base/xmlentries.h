// XML documents that are only read, without a copy of their texts, which are UTF-8. XmlEntries reads long
// lists, also damaged ones, part by part. xml.h has documents that are changed and written.
#pragma once

#include <cstddef>
#include <iterator>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace pugi {
class xml_document;
struct xml_attribute_struct;
struct xml_node_struct;
}  // namespace pugi

namespace drv {

class XmlDomNode;

// For loops from the first one to its siblings.
template <class Item>
class XmlSiblings {
public:
    explicit XmlSiblings(Item const& first) : item_(first) {}

    XmlSiblings begin() const { return *this; }
    std::default_sentinel_t end() const { return {}; }
    bool operator==(std::default_sentinel_t) const { return !item_.Exists(); }
    void operator++() { item_ = item_.GetNext(); }
    Item const& operator*() const { return item_; }

private:
    Item item_;
};

// These are good as long as their document.
class XmlAttributeView {
public:
    explicit XmlAttributeView(pugi::xml_attribute_struct* attribute);

    bool Exists() const noexcept { return attribute_; }
    XmlAttributeView GetNext() const;
    std::string_view GetName() const;
    std::string_view GetValue() const;

private:
    pugi::xml_attribute_struct* attribute_;
};

class XmlElementView {
public:
    static constexpr std::string_view kComment = "#comment";
    // Of a file, names lose their prefixes, and texts and processing instructions are no children. Of a
    // document in memory all count.
    enum Source : bool { kFile, kDocument };

    explicit XmlElementView(XmlDomNode const& node);
    XmlElementView(pugi::xml_node_struct* node, std::size_t start, Source source = kFile);

    bool Exists() const noexcept { return node_; }
    XmlElementView GetNext() const;
    std::string_view GetName() const noexcept { return name_; }
    std::string GetText() const;    // what stands directly in it
    std::size_t GetOffset() const;  // of the name in the document, in bytes
    std::optional<std::string_view> FindAttribute(std::string_view name) const;
    XmlSiblings<XmlAttributeView> GetAttributes() const;
    XmlSiblings<XmlElementView> GetChildren() const;  // elements, and comments, which have the name above

private:
    XmlElementView FindFrom(pugi::xml_node_struct* node) const;

    pugi::xml_node_struct* node_;
    std::size_t start_;  // of the part that was read with it, in the document
    Source source_;
    std::string_view name_;
};

int GetLineNumber(std::string_view document, std::size_t offset);  // from 1

class XmlEntries {
public:
    struct Fault {
        std::size_t offset;  // in bytes
    };
    class Entries;

    explicit XmlEntries(std::string_view document);  // which must outlive this
    ~XmlEntries();

    std::string_view GetRootName() const noexcept;  // empty when there is none
    // The elements right below the root, for one loop; each is good until the next one comes. Of a damaged
    // document, which must be in UTF-8, those before the fault.
    Entries GetEntries() const;
    // Where the document breaks the rules of XML, has a document type, or is nested deeper than any that the
    // system knows. One that is cut off has no fault. It is known when the last entry has been read.
    std::optional<Fault> const& GetFault() const noexcept;

private:
    class Parts;
    std::unique_ptr<Parts> parts_;
};

class XmlEntries::Entries {
public:
    explicit Entries(Parts& parts) : parts_(parts) {}

    Entries begin() const { return *this; }
    std::default_sentinel_t end() const { return {}; }
    bool operator==(std::default_sentinel_t) const;
    void operator++();
    XmlElementView const& operator*() const;

private:
    Parts& parts_;
};

}  // namespace drv
