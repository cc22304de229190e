#include "base/simplefile.h"

#include "base/exception.h"
#include "platform/errors.h"
#include "platform/files.h"

namespace drv {

namespace {

[[noreturn]] void Fail(char const* function, CKString const& path) {
    Throw<ExceptionOperatingSystemFailure>(
        function, path + ": " + platform::SystemErrorText(platform::LastSystemError()));
}

}  // namespace

void SimpleFile::ReadTheFile(ByteBuffer& content) const {
    auto const bytes = platform::ReadFile(platform::PathFromText(path_.View()));
    if (!bytes) Fail("SimpleFile::ReadTheFile", path_);
    content = ByteBuffer(bytes->data(), bytes->size());
}

void SimpleFile::WriteTheFile(ByteBuffer const& content) const {
    if (!platform::WriteFile(platform::PathFromText(path_.View()), content.View()))
        Fail("SimpleFile::WriteTheFile", path_);
}

}  // namespace drv
