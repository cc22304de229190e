// An XML document as a stream: its elements come one after the other. For documents that take effect as they
// are read, also when they are damaged further on; xml.h has whole documents.
#pragma once

#include <cstddef>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

namespace drv {

// All texts are UTF-8 and good until the reader returns. An exception ends the stream and reaches its caller.
class XmlStreamHandler {
public:
    using Attributes = std::vector<std::pair<std::string_view, std::string_view>>;

    // The offset is that of the name in the document.
    virtual void StartElement(std::string_view name, Attributes const& attributes, std::size_t offset) = 0;
    virtual void EndElement(std::string_view name) = 0;
    virtual void Text(std::string_view piece) = 0;  // one text may come in several; blank ones may be missing

protected:
    ~XmlStreamHandler() = default;
};

struct XmlFault {
    std::size_t offset;  // in bytes
};

// Answers where the document breaks the rules of XML, has a document type, or is nested deeper than any that
// the system knows. What came before that place has been handed over. A document that is cut off has no
// fault.
std::optional<XmlFault> ReadXmlStream(std::string_view document, XmlStreamHandler& handler);

}  // namespace drv
