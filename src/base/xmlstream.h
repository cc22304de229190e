// An XML document as a stream: its elements come one after the other, and nothing is kept. For documents that
// take effect as they are read; xml.h has whole documents.
#pragma once

#include <iosfwd>
#include <string_view>
#include <utility>
#include <vector>

namespace drv {

// All texts are UTF-8 and good during the call. An exception ends the stream and reaches the reader's caller.
class XmlStreamHandler {
public:
    using Attributes = std::vector<std::pair<std::string_view, std::string_view>>;

    virtual void StartElement(std::string_view name, Attributes const& attributes) = 0;
    virtual void EndElement(std::string_view name) = 0;
    virtual void Text(std::string_view piece) = 0;  // one text may come in several

protected:
    ~XmlStreamHandler() = default;
};

// False when the document breaks the rules of XML, has a document type, or is nested deeper than any that the
// system knows. What came before that place has been handed over. A document that is cut off is no failure.
bool ReadXmlStream(std::istream& document, XmlStreamHandler& handler);

}  // namespace drv
