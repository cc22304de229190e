// Thrown when a document of settings can't be read or written. The message says what is wrong with it.
#pragma once

#include "base/exception.h"

namespace drv {

class KpifParseException final : public KelvoException {
public:
    enum ErrorCode : std::int32_t {
        kUnreadable = 2,
        kUnwritable = 6,
        kNoDocumentElement = 25,
    };

    KpifParseException(ErrorCode code, char const* function, CKString const& message,
                       std::source_location where = std::source_location::current())
        : KelvoException(message, where.file_name(), where.line(), function, CurrentContextStack()),
          code_(code) {
        TraceThrow(GetExceptionName(), message);
    }

    char const* GetExceptionName() const noexcept override { return "KpifParseException"; }
    ErrorCode GetErrorCode() const noexcept { return code_; }

private:
    ErrorCode code_;
};

}  // namespace drv
