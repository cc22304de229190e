#include "datamodel/transactions/transactor.h"

#include <atomic>

#include "datamodel/attributes/attributeid.h"

inline namespace drv {

namespace {

std::atomic<std::uint32_t> s_uiLastTransactorId{0};

CKString DescribeId(Transactor const* transactor) {
    auto const* const id = transactor ? transactor->GetAttributeIdPtr() : nullptr;
    return id ? id->GetDumpDisplayString(true) : CKString("NULL");
}

}  // namespace

Transactor::Transactor() noexcept : id_(++s_uiLastTransactorId) {}

bool Transactor::ProcessParentTransactorChange(Transactor* parent) {
    if (!parent && !parent_) return false;
    auto const transactable = parent ? parent->transactable_ : Transactable::kNo;
    bool const isChanged = parent != parent_ || transactable != transactable_;
    parent_ = parent;
    transactable_ = transactable;
    return isChanged;
}

void Transactor::ProcessParentTransactorChangeOnNewTransaction(Transactor* parent) {
    parent_ = parent;
    transactable_ = Transactable::kNo;
}

CKString Transactor::GetDumpDisplayString() const {
    return KelvoUtilities::SafeFormatString(
        "Transactor(0x%lx) (%s) - Parent Transactor: 0x%lx (%s), Transactable enum: %ld, # of previous "
        "versions stored: %ld, SettingIdWithContext: %s, Parent's SettingIdWithContext: %s ",
        id_, DescribeId(this), parent_ ? parent_->id_ : 0, DescribeId(parent_), transactable_, 0, "NULL",
        "NULL");
}

}  // namespace drv
