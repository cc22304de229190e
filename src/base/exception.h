// The exceptions of the print-settings model. All derive from KelvoException and are thrown by Throw:
//   Throw<ExceptionUnknownKeyRequest>("DictionaryIndexWithUnique::GetEntryRef");
// The message is mostly empty: function, place and context say what failed.
#pragma once

#include <exception>
#include <source_location>
#include <string>

#include "base/ckstring.h"
#include "base/executioncontext.h"

namespace drv {

class KelvoException : public std::exception {
public:
    KelvoException(CKString message, char const* file, std::uint32_t line, char const* function,
                   ExecutionContextStack const& contexts);

    virtual char const* GetExceptionName() const noexcept = 0;
    char const* what() const noexcept override;  // name, message, function and place, as UTF-8

    CKString const& GetMessage() const noexcept { return message_; }
    char const* GetFile() const noexcept { return file_; }
    std::uint32_t GetLine() const noexcept { return line_; }
    char const* GetFunction() const noexcept { return function_; }
    ExecutionContextStack const& GetContextStack() const noexcept { return contexts_; }

    // For thread procedures and entry points that catch everything: writes the exception, and what it means
    // to the user, to the standard error stream and lets the program go on.
    void DisplayExceptionMessage(char const* note = "") const noexcept;

    // Every throw offers its trace line here first. True asks for a break into the debugger.
    static bool AllowForExceptionDebug(CKString const& trace);
    static void SetExceptionDebug(bool breakOnThrow) noexcept;  // off at the start

private:
    CKString message_;
    char const* file_;
    std::uint32_t line_;
    char const* function_;
    ExecutionContextStack contexts_;
    mutable std::string what_;
};

#define DRV_EXCEPTION(Name)                                                      \
    class Name final : public KelvoException {                                   \
    public:                                                                      \
        using KelvoException::KelvoException;                                    \
        static constexpr char const* kName = #Name;                              \
        char const* GetExceptionName() const noexcept override { return kName; } \
    }

DRV_EXCEPTION(ExceptionAttributeValueTypeMismatch);
DRV_EXCEPTION(ExceptionDataCacheFailure);
DRV_EXCEPTION(ExceptionDelayLoadDllLoadFailure);
DRV_EXCEPTION(ExceptionDuplicateAttributeId);
DRV_EXCEPTION(ExceptionDuplicateDictionaryIndexEntry);
DRV_EXCEPTION(ExceptionFeatureIsOfADifferentType);
DRV_EXCEPTION(ExceptionFeatureNotFound);
DRV_EXCEPTION(ExceptionFromGreaterThanToRange);
DRV_EXCEPTION(ExceptionHTTP);
DRV_EXCEPTION(ExceptionInappropriateAttributeId);
DRV_EXCEPTION(ExceptionIndexOutOfBounds);
DRV_EXCEPTION(ExceptionInvalidAttributeOperationParamter);
DRV_EXCEPTION(ExceptionIteratorOutOfBounds);
DRV_EXCEPTION(ExceptionMaximumSpecialPageItemsExceeded);
DRV_EXCEPTION(ExceptionNotAKlvCustomSize);
DRV_EXCEPTION(ExceptionOperatingSystemFailure);
DRV_EXCEPTION(ExceptionOutOfMemory);
DRV_EXCEPTION(ExceptionRegistryRequest);
DRV_EXCEPTION(ExceptionUnhandledSyntax);
DRV_EXCEPTION(ExceptionUnknownKeyRequest);
DRV_EXCEPTION(ExceptionUserFailure);
DRV_EXCEPTION(ExceptionXMLConstraintFileParseFailed);
DRV_EXCEPTION(ExceptionXMLConstraintVersionMismatch);
DRV_EXCEPTION(ExceptionXml);

#undef DRV_EXCEPTION

// The factory of each class; its result is thrown.
template <class Exception>
Exception GetException(CKString const& message, char const* file, std::uint32_t line, char const* function,
                       ExecutionContextStack const& contexts) {
    return Exception(message, file, line, function, contexts);
}

// Offers the trace line to AllowForExceptionDebug and breaks into a debugger when it asks for that.
void TraceThrow(char const* exceptionName, CKString const& message);
ExecutionContextStack const& CurrentContextStack();

template <class Exception>
[[noreturn]] void Throw(char const* function, CKString const& message = {},
                        std::source_location where = std::source_location::current()) {
    TraceThrow(Exception::kName, message);
    throw GetException<Exception>(message, where.file_name(), where.line(), function, CurrentContextStack());
}

}  // namespace drv
