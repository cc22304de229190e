#include "datamodel/translators/xml/xmloutputcallbacks.h"

namespace drv {

void XmlOutputEscapedKcptBufferCallback::Write(char const* bytes, std::size_t length) {
    for (std::string_view rest(bytes, length); !rest.empty();) {
        if (isAtLineStart_) buffer_.append("@PJL KCPT ");
        std::size_t const lineFeed = rest.find('\n');
        isAtLineStart_ = lineFeed != rest.npos;
        std::string_view const line = rest.substr(0, isAtLineStart_ ? lineFeed + 1 : rest.npos);
        buffer_.append(line);
        rest.remove_prefix(line.size());
    }
}

void XmlOutputEscapedKcptBufferCallback::DoProcessingAtEndOfXmlOutput() {
    if (!isAtLineStart_) buffer_.append("\r\n");
}

}  // namespace drv
