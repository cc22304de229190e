#include "datamodel/transactions/transactionmanager.h"

#include "base/executioncontext.h"
#include "datamodel/datamodeldll/settings/settings.h"
#include "utilities/firstexception.h"

namespace drv {

void TransactionStatus::EndTransaction(bool keep) noexcept {
    if (openCount_ == 0) return;
    --openCount_;
    keepChanges_ = keepChanges_ && keep;
}

CKString TransactionStatus::GetDumpDisplayString() const {
    return KelvoUtilities::SafeFormatString(
        "TransactionStatus(0x%lx): Transaction is %s with %ld BeginTransaction calls still in play. "
        "Expecting to %s changes",
        reinterpret_cast<std::uintptr_t>(this), IsOpen() ? "OPEN" : "CLOSED", openCount_,
        keepChanges_ ? "KEEP" : "UNDO");
}

TransactionManager::TransactionManager(Settings& settings, EventObserverManager& events,
                                       std::uint32_t keptTransactions, std::function<void()> prepareUndo)
    : settings_(settings),
      events_(events),
      keptTransactions_(keptTransactions),
      prepareUndo_(std::move(prepareUndo)) {
    settings_.SetParentTransactor(&root_);
}

FeaturePolicies const& TransactionManager::GetFeaturePoliciesRef() const noexcept {
    return settings_.GetFeaturePolicies();
}

void TransactionManager::RecordTransactions() {
    if (!levels_.empty()) return;
    AddLevel();
    isRecording_ = true;
}

TransactionManager::TransactionLevel& TransactionManager::AddLevel() {
    TransactionLevel& level = levels_.emplace_back();
    level.number = ++lastLevel_;
    return level;
}

std::uint64_t TransactionManager::OpenTransaction() {
    if (!isRecording_) return 0;
    std::uint64_t const level = levels_.back().number;
    Open(levels_.back());
    UpdateUndoState();
    return level;
}

void TransactionManager::Open(TransactionLevel& level) {
    if (!level.status.IsOpen()) level.transactions.emplace_back();
    level.status.BeginTransaction();
}

void TransactionManager::CloseTransaction(std::uint64_t openedIn, bool keep) {
    auto const level = std::find_if(levels_.rbegin(), levels_.rend(),
                                    [=](auto const& each) { return each.number <= openedIn; });
    if (level == levels_.rend()) return;
    if (level == levels_.rbegin()) return CloseInLastLevel(keep);
    // What began later is still open, as when the device's news close a dialog.
    if (!level->status.IsOutermost()) level->status.EndTransaction(keep);
}

void TransactionManager::CloseTransaction(bool keep) {
    auto const level = std::find_if(levels_.rbegin(), levels_.rend(), [](auto const& each) {
        return !each.isOfDevice || !each.status.IsOutermost();  // else only the device's own is open there
    });
    if (level != levels_.rend()) CloseTransaction(level->number, keep);
}

void TransactionManager::CloseInLastLevel(bool keep) {
    if (!isRecording_ || !levels_.back().status.IsOpen()) return;
    auto& transactions = levels_.back().transactions;
    TransactionStatus& status = levels_.back().status;
    status.EndTransaction(keep);
    if (status.IsOpen()) return;

    bool const isUndoRequested = !status.KeepChanges();
    status.Reset();
    if (!transactions.back().HasChanges(GetFeaturePoliciesRef())) {
        transactions.pop_back();
    } else if (isUndoRequested) {
        UndoLastTransaction();
    } else if (levels_.size() == 1) {
        if (transactions.size() > keptTransactions_) transactions.pop_front();
    } else if (transactions.size() > keptTransactions_ + 1) {
        auto const second = std::next(transactions.begin());
        transactions.front().Merge(*second);
        transactions.erase(second);
    }
    UpdateUndoState();
}

void TransactionManager::OpenDeviceTransaction() {
    if (!isRecording_) return;
    Open(levels_.back());  // nothing there is undone before this one ends
    AddLevel().isOfDevice = true;
    Open(levels_.back());
    UpdateUndoState();
}

void TransactionManager::CloseDeviceTransaction(bool keep) {
    if (!isRecording_ || !levels_.back().isOfDevice) return;
    FirstException failure;
    levels_.back().status.EndTransaction(keep);
    if (!levels_.back().status.KeepChanges()) failure.Try([this] { TakeBackLastTransaction(); });
    bool hasChanges = false;
    failure.Try([&] {
        for (Transaction& transaction : levels_.back().transactions) {
            hasChanges |= transaction.HasChanges(GetFeaturePoliciesRef());
            transaction.Predate(GetFeaturePoliciesRef());
        }
    });
    TransactionStatus stillOpen = levels_.back().status;
    levels_.pop_back();
    if (hasChanges)
        for (TransactionLevel& level : levels_)
            for (Transaction& transaction : level.transactions) transaction.NoteOtherChanges();
    failure.Try([this] { CloseInLastLevel(true); });
    // Such as that of a dialog which the news has opened.
    for (; stillOpen.IsOpen(); stillOpen.EndTransaction(true)) OpenTransaction();
    failure.Close();
}

bool TransactionManager::IsDeviceTransactionOpen() const noexcept {
    return std::any_of(levels_.begin(), levels_.end(), [](auto const& level) { return level.isOfDevice; });
}

void TransactionManager::OpenGroupTransaction() {
    if (!isRecording_) return;
    AddLevel();
    UpdateUndoState();
}

void TransactionManager::CloseGroupTransaction(bool keep) {
    if (!isRecording_ || levels_.size() < 2 || levels_.back().status.IsOpen()) return;
    auto group = std::move(levels_.back().transactions);
    levels_.pop_back();
    Open(levels_.back());
    for (Transaction& transaction : group) levels_.back().transactions.back().Merge(transaction);
    CloseInLastLevel(keep);
    UpdateUndoState();
}

bool TransactionManager::CanUndo() const noexcept {
    if (!isRecording_ || levels_.back().isOfDevice) return false;
    return !levels_.back().transactions.empty() && !levels_.back().status.IsOpen();
}

void TransactionManager::UndoLastTransaction() {
    if (CanUndo()) TakeBackLastTransaction();
}

void TransactionManager::TakeBackLastTransaction() {
    ExecutionContextLifetime const context({31553, "TransactionManager::UndoLastTransaction"});
    // What the device has had the last word on is no longer there to be put back.
    if (levels_.back().transactions.back().HasChanges(GetFeaturePoliciesRef())) prepareUndo_();
    // Whatever an observer throws, the transaction is gone and recording goes on.
    struct End {
        TransactionManager& manager;
        ~End() {
            manager.isRecording_ = true;
            manager.areSettingsPutBack_ = false;
            manager.UpdateUndoState();
        }
    } const end{*this};
    auto& transactions = levels_.back().transactions;
    std::list<Transaction> undone;
    undone.splice(undone.end(), transactions, std::prev(transactions.end()));
    isRecording_ = false;
    undone.back().Undo(settings_, areSettingsPutBack_);
}

void TransactionManager::RecordTransactor(Transactor& transactor) {
    if (areSettingsPutBack_ && transactor.CanBeTransacted()) areSettingsPutBack_ = false;
    if (!isRecording_) return;
    auto const level = std::find_if(levels_.rbegin(), levels_.rend(),
                                    [](auto const& each) { return !each.transactions.empty(); });
    if (level != levels_.rend()) level->transactions.back().Record(transactor);
}

void TransactionManager::UpdateUndoState() noexcept {
    if (CanUndo() == reportedCanUndo_) return;
    reportedCanUndo_ = !reportedCanUndo_;
    try {
        events_.SendNotification(EventNotification(EVENT_SETTINGS_UNDO_STATE_CHANGED));
    } catch (...) {
        // The change of a setting must not fail because a button could not be updated.
    }
}

TransactionRef::TransactionRef(TransactionManager& manager, TransactionKind kind)
    : manager_(manager), kind_(kind) {
    if (kind_ == TransactionKind::kGroup)
        manager_.OpenGroupTransaction();
    else if (kind_ == TransactionKind::kOfTheDevice)
        manager_.OpenDeviceTransaction();
    else
        level_ = manager_.OpenTransaction();
}

TransactionRef::~TransactionRef() {
    try {
        Close(true);
    } catch (...) {
        // An observer has failed that was told of an undo. The undo is complete.
    }
}

void TransactionRef::Close(bool keep) {
    if (std::exchange(isClosed_, true)) return;
    if (kind_ == TransactionKind::kGroup)
        manager_.CloseGroupTransaction(keep);
    else if (kind_ == TransactionKind::kOfTheDevice)
        manager_.CloseDeviceTransaction(keep);
    else
        manager_.CloseTransaction(level_, keep);
}

}  // namespace drv
