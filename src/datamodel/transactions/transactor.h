// A node of a settings tree, as far as changes are concerned: it knows the node that holds it, and it is told
// when a change of itself or of its value begins and ends. Attribute is the node; the values in it report
// their changes to it.
#pragma once

#include <cstdint>

#include "base/ckstring.h"

inline namespace drv {

class AttributeId;

class Transactor {
public:
    Transactor() noexcept;
    Transactor(Transactor const&) noexcept : Transactor() {}  // a copy stands alone and has its own number
    Transactor& operator=(Transactor const&) = delete;
    virtual ~Transactor() = default;

    virtual AttributeId const* GetAttributeIdPtr() const { return nullptr; }

    // The node joins another one, changes its place below it, or (null) leaves. True when that concerns the
    // nodes below this one too.
    virtual bool ProcessParentTransactorChange(Transactor* parent);
    // The same for a node that has just been made.
    virtual void ProcessParentTransactorChangeOnNewTransaction(Transactor* parent);

    // Around every change; changes may nest. See TransactorChange.
    virtual void BeginChange() {}
    virtual void EndChange() {}

    virtual CKString GetDumpDisplayString() const;
    void Dump() const {}

    Transactor* GetParentTransactorPtr() const noexcept { return parent_; }
    std::uint32_t GetTransactorId() const noexcept { return id_; }  // counts up from 1 in each process

protected:
    virtual void AttributeIdChanged() {
        ProcessParentTransactorChange(parent_);
    }  // its place has another name

private:
    enum class Transactable : std::int32_t { kUndecided = 1, kNo };

    Transactor* parent_ = nullptr;
    Transactable transactable_ = Transactable::kUndecided;
    std::uint32_t const id_;
};

// Keeps a change of a node open until its scope ends. Values that no node holds have none to tell.
class TransactorChange {
public:
    explicit TransactorChange(Transactor* transactor) : transactor_(transactor) {
        if (transactor_) transactor_->BeginChange();
    }
    ~TransactorChange() {
        if (transactor_) transactor_->EndChange();
    }
    TransactorChange(TransactorChange const&) = delete;
    TransactorChange& operator=(TransactorChange const&) = delete;

private:
    Transactor* const transactor_;
};

}  // namespace drv
