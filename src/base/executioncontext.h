// What a thread is doing, for the record that every exception carries: long operations push a context for
// as long as they run. A context is a few words on the stack; the texts are literals and are not copied.
#pragma once

#include <cstddef>
#include <cstdint>
#include <source_location>
#include <vector>

#include "base/ckstring.h"

namespace drv {

// Makes the place where it stands part of a context or an exception:
//   BasicExecutionContext context{31553, "TransactionManager::UndoLastTransaction"};
struct BasicExecutionContext {
    BasicExecutionContext(std::uint32_t id, char const* name,
                          std::source_location where = std::source_location::current())
        : id(id), name(name), file(where.file_name()), line(where.line()) {}

    std::uint32_t id;
    char const* name;
    char const* file;
    std::uint32_t line;
};

class ExecutionContextStack {
public:
    void Push(BasicExecutionContext const& context) { contexts_.push_back(context); }
    void Pop() noexcept { contexts_.pop_back(); }
    // Outermost first.
    std::vector<BasicExecutionContext> const& GetContexts() const noexcept { return contexts_; }
    CKString GetDumpDisplayString() const;  // one line for each context, innermost first

private:
    std::vector<BasicExecutionContext> contexts_;
};

// Holds a context on the calling thread's stack, or on the one given, until its scope ends.
class ExecutionContextLifetime {
public:
    explicit ExecutionContextLifetime(BasicExecutionContext const& context);
    ExecutionContextLifetime(ExecutionContextStack& stack, BasicExecutionContext const& context)
        : stack_(stack) {
        stack_.Push(context);
    }
    ~ExecutionContextLifetime() { stack_.Pop(); }
    ExecutionContextLifetime(ExecutionContextLifetime const&) = delete;
    ExecutionContextLifetime& operator=(ExecutionContextLifetime const&) = delete;

private:
    ExecutionContextStack& stack_;
};

}  // namespace drv
