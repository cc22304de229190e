// Take a document that is written, and append it to a buffer.
#pragma once

#include "base/bytebuffer.h"
#include "base/xml.h"

namespace drv {

class XmlOutputBufferCallback final : public XmlOutputCallback {
public:
    explicit XmlOutputBufferCallback(ByteBuffer& buffer) : buffer_(buffer) {}
    void Write(char const* bytes, std::size_t length) override { buffer_.append(bytes, length); }

private:
    ByteBuffer& buffer_;
};

// For a document that stands among the commands of a print job: every line becomes a comment, whatever the
// texts of the document hold. Otherwise a line break in a user's text would let the rest run as a command.
class XmlOutputEscapedKcptBufferCallback final : public XmlOutputCallback {
public:
    explicit XmlOutputEscapedKcptBufferCallback(ByteBuffer& buffer) : buffer_(buffer) {}
    void Write(char const* bytes, std::size_t length) override;
    void DoProcessingAtEndOfXmlOutput() override;

private:
    ByteBuffer& buffer_;
    bool isAtLineStart_ = true;
};

}  // namespace drv
