#include "base/exception.h"

#include <atomic>
#include <cstdio>

#include "base/threadstorage.h"
#include "platform/debugger.h"

namespace drv {

namespace {
std::atomic<bool> breakOnThrow = false;
}

KelvoException::KelvoException(CKString message, char const* file, std::uint32_t line, char const* function,
                               ExecutionContextStack const& contexts)
    : message_(std::move(message)), file_(file), line_(line), function_(function), contexts_(contexts) {}

char const* KelvoException::what() const noexcept try {
    if (what_.empty()) {
        what_ = GetExceptionName();
        if (!message_.IsEmpty()) what_ += ": " + message_.ToUtf8();
        what_ += std::string(" in ") + function_ + " (" + file_ + ":" + std::to_string(line_) + ")";
    }
    return what_.c_str();
} catch (...) {
    return GetExceptionName();
}

void KelvoException::DisplayExceptionMessage(char const* note) const noexcept try {
    std::fprintf(stderr, "%s\n%s%s%s", what(), contexts_.GetDumpDisplayString().ToUtf8().c_str(), note,
                 *note ? "\n" : "");
} catch (...) {
    std::fprintf(stderr, "%s\n", what());
}

bool KelvoException::AllowForExceptionDebug(CKString const& trace) {
    if (!breakOnThrow) return false;
    std::fprintf(stderr, "%s\n", trace.ToUtf8().c_str());
    return true;
}

void KelvoException::SetExceptionDebug(bool value) noexcept { breakOnThrow = value; }

void TraceThrow(char const* exceptionName, CKString const& message) {
    if (breakOnThrow && KelvoException::AllowForExceptionDebug(
                            KelvoUtilities::SafeFormatString("*Throwing* %hs: %s", exceptionName, message)))
        platform::BreakIntoDebugger();
}

ExecutionContextStack const& CurrentContextStack() {
    return UtilitiesDllPerThreadStorage::GetExecutionContextStack();
}

ExecutionContextLifetime::ExecutionContextLifetime(BasicExecutionContext const& context)
    : ExecutionContextLifetime(UtilitiesDllPerThreadStorage::GetExecutionContextStack(), context) {}

CKString ExecutionContextStack::GetDumpDisplayString() const {
    CKString text;
    for (auto context = contexts_.rbegin(); context != contexts_.rend(); ++context)
        text += KelvoUtilities::SafeFormatString("%u %hs (%hs:%u)\n", context->id, context->name,
                                                 context->file, context->line);
    return text;
}

}  // namespace drv
