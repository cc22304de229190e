// A node of a settings tree, as far as changes are concerned: it knows the node that holds it, and it is told
// when a change of itself or of its value begins and ends. Attribute is the node; the values in it report
// their changes to it.
//
// Above the root of the current settings stands the root transactor of the TransactionManager, which records
// what changes below it. Other trees have none above them, and nothing is recorded. The source stands beside
// the manager's, in datamodel/transactions.
#pragma once

#include <cstdint>
#include <memory>

#include "base/ckstring.h"

namespace drv {

class AttributeId;
class SettingIdWithContext;
class TransactionManager;
struct PreviousVersion;

class Transactor {
public:
    Transactor() noexcept;
    Transactor(Transactor const&) noexcept : Transactor() {}  // a copy stands alone and has its own number
    Transactor& operator=(Transactor const&) = delete;
    virtual ~Transactor() {
        if (latestVersion_) LeavePreviousVersions();
    }

    virtual AttributeId const* GetAttributeIdPtr() const { return nullptr; }
    // The one that records the tree, or null.
    virtual TransactionManager* GetTransactionManagerPtr() const {
        return parent_ ? parent_->GetTransactionManagerPtr() : nullptr;
    }

    // The node joins another one or (null) leaves.
    void ProcessParentTransactorChange(Transactor* parent) noexcept { parent_ = parent; }

    // Around every change; changes may nest. See TransactorChange.
    virtual void BeginChange();
    virtual void EndChange() {
        if (changeDepth_ > 0) --changeDepth_;
    }

    // The same value was written again. What the device confirms stays, as does what it changes.
    void ConfirmValue();

    // Whether changes are recorded: a manager stands above, and policies allow it for every setting on the
    // way.
    bool CanBeTransacted() const;
    std::unique_ptr<SettingIdWithContext> GetSettingIdWithContext()
        const;  // null when it can't be transacted

    virtual CKString GetDumpDisplayString() const;
    void Dump() const {}

    Transactor* GetParentTransactorPtr() const noexcept { return parent_; }
    std::uint32_t GetTransactorId() const noexcept { return id_; }  // counts up from 1 in each process
    std::uint32_t GetNumberOfPreviousVersionsRecorded() const noexcept;

private:
    friend class Transaction;

    void LeavePreviousVersions() noexcept;
    void AppendTo(SettingIdWithContext& path) const;

    Transactor* parent_ = nullptr;
    PreviousVersion* latestVersion_ = nullptr;  // its transaction owns it
    std::uint32_t changeDepth_ = 0;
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
