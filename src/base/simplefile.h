// A file that is read or written whole, as the bytes it holds. Failures throw
// ExceptionOperatingSystemFailure with the system's reason.
#pragma once

#include "base/bytebuffer.h"
#include "base/ckstring.h"

namespace drv {

class SimpleFile {
public:
    explicit SimpleFile(CKString path) : path_(std::move(path)) {}

    void ReadTheFile(ByteBuffer& content) const;         // replaces what the buffer holds
    void WriteTheFile(ByteBuffer const& content) const;  // replaces the file in one step

private:
    CKString path_;
};

}  // namespace drv
