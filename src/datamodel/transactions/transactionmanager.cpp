/*
 * Keeps what undo needs in a stack of levels. A node about to change comes in through
 * RecordTransactor and lands in the last transaction of the topmost level that has one. Opening a
 * level holds the transaction below it open, so a lower level's count can't reach zero while
 * another stands on it; End and EndGroup rely on that when they work on levels_.back(). Closing a
 * level only notes the wish in keepAtEnd; EndLevels then merges it downwards, the device's at
 * once, others when nothing in them is open. While isRecording_ is off, nothing is recorded and no
 * level ends.
 */
#include "datamodel/transactions/transactionmanager.h"

#include "base/executioncontext.h"
#include "datamodel/datamodeldll/settings/settings.h"
#include "utilities/firstexception.h"

namespace drv {

// A surplus call is ignored, so the count can't wrap below zero. One call with keep false is
// enough: later ones that keep don't lift it.
void TransactionStatus::EndTransaction(bool keep) noexcept {
    if (openCount_ == 0) return;
    --openCount_;
    keepChanges_ = keepChanges_ && keep;
}

// Takes over what is still open in a device level that ends. With 1 here, which held that level,
// and 2 there, this makes 3; EndDeviceLevel then ends the hold and 2 remain.
void TransactionStatus::Join(TransactionStatus const& other) noexcept {
    openCount_ += other.openCount_;
    keepChanges_ = keepChanges_ && other.keepChanges_;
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

// The base must exist before recording is on, because other methods then take levels_.back()
// without asking.
void TransactionManager::RecordTransactions() {
    if (!levels_.empty()) return;
    AddLevel();
    isRecording_ = true;
}

// Numbers start at 1, so the 0 that is answered while nothing is recorded leads FindLevel to no
// level. Adding one may move the vector, which ends references and iterators into it.
TransactionManager::TransactionLevel& TransactionManager::AddLevel() {
    TransactionLevel& level = levels_.emplace_back();
    level.number = ++lastLevel_;
    return level;
}

void TransactionManager::Open(TransactionLevel& level) {
    if (!level.status.IsOpen()) level.transactions.emplace_back();
    level.status.BeginTransaction();
}

std::uint64_t TransactionManager::OpenTransaction() {
    if (!isRecording_) return 0;
    std::uint64_t const level = levels_.back().number;
    Open(levels_.back());
    UpdateUndoState();
    return level;
}

std::uint64_t TransactionManager::ReopenTransaction() {
    if (!isRecording_) return 0;
    TransactionLevel& level = levels_.back();
    std::size_t const ofDevice = level.kind == kDevice ? 1 : 0;
    // If the level has a transaction of its own, only the count goes up and new changes join that
    // one: three closed ones are still three afterwards. The device's first one doesn't count
    // here.
    if (level.transactions.size() == ofDevice) return OpenTransaction();
    level.status.BeginTransaction();
    std::uint64_t const number = level.number;
    UpdateUndoState();
    return number;
}

std::uint64_t TransactionManager::OpenLevel(LevelKind kind) {
    if (!isRecording_) return 0;
    Open(levels_.back());  // nothing there is undone before this one ends
    TransactionLevel& level = AddLevel();
    level.kind = kind;
    if (kind == kDevice) level.transactions.emplace_back();
    std::uint64_t const number = level.number;
    UpdateUndoState();
    return number;
}

bool TransactionManager::HasOpenTransaction(TransactionLevel const& level) const noexcept {
    // One of those that are open in a level is that of the level above.
    return level.status.IsOpen() && (&level == &levels_.back() || !level.status.IsOutermost());
}

// Numbers grow from the bottom up, so the first match from the top is the level itself or, once it
// has ended, the nearest one below. With levels 1 and 4 left, 3 leads to 1.
TransactionManager::TransactionLevel* TransactionManager::FindLevel(std::uint64_t openedIn) noexcept {
    auto const level = std::find_if(levels_.rbegin(), levels_.rend(),
                                    [=](auto const& each) { return each.number <= openedIn; });
    return level == levels_.rend() ? nullptr : &*level;
}

void TransactionManager::CloseTransaction(std::uint64_t openedIn, bool keep) {
    TransactionLevel* const level = FindLevel(openedIn);
    if (!level || !HasOpenTransaction(*level)) return;
    FirstException failure;
    failure.Try([&] { End(*level, keep); });
    failure.Try([this] { EndLevels(); });
    failure.Close();
}

void TransactionManager::CloseTransaction(bool keep) {
    auto const level = std::find_if(levels_.rbegin(), levels_.rend(),
                                    [this](auto const& each) { return HasOpenTransaction(each); });
    if (level != levels_.rend()) CloseTransaction(level->number, keep);
}

// Ends one that is open in the level. With the last one, all that has changed becomes one transaction.
void TransactionManager::End(TransactionLevel& level, bool keep) {
    level.status.EndTransaction(keep);
    if (level.status.IsOpen()) return;

    bool const isUndoRequested = !level.status.KeepChanges();
    // Clears the request to undo, which would otherwise stick to the next transaction of this
    // level.
    level.status.Reset();
    auto& transactions = level.transactions;
    Transaction& last = transactions.back();
    if (!last.HasChanges(GetFeaturePoliciesRef())) {
        transactions.pop_back();
    } else if (isUndoRequested) {
        // The level is the top one here, since one above would still hold it open. So this takes
        // back the same transaction as `last`.
        TakeBackLastTransaction();
    } else if (!last.HasChanges(GetFeaturePoliciesRef(), Transaction::kWorthKeeping)) {
        if (levels_.size() > 1) {  // a group is put back with all that it has changed
            Transaction& before = transactions.size() > 1 ? *std::prev(transactions.end(), 2)
                                                          : std::prev(levels_.end(), 2)->transactions.back();
            before.Merge(last);
        }
        transactions.pop_back();
    } else if (levels_.size() == 1) {
        // The base drops its oldest for good: with 10 to keep, the 11th pushes out the 1st.
        if (transactions.size() > keptTransactions_) transactions.pop_front();
    } else if (transactions.size() > keptTransactions_ + 1) {
        // A group must still be able to put back everything, so the second is merged into the
        // first instead of dropping it. With 10 to keep, a 12th leaves 11, the first of which
        // stands for two.
        auto const second = std::next(transactions.begin());
        transactions.front().Merge(*second);
        transactions.erase(second);
    }
}

// A level must match exactly, since FindLevel may answer a lower one when this has ended. The base
// can't be closed, and the first call decides whether changes are kept.
void TransactionManager::CloseLevel(std::uint64_t number, bool keep) {
    TransactionLevel* const level = FindLevel(number);
    if (!level || level->number != number || level == &levels_.front() || level->keepAtEnd.has_value())
        return;
    level->keepAtEnd = keep;
    EndLevels();
}

// The base is of kind kGroup as well, so without an open group the search ends there, and
// CloseLevel leaves it alone. Mass sets are passed over.
void TransactionManager::CloseGroupTransaction(bool keep) {
    auto const group = std::find_if(levels_.rbegin(), levels_.rend(), [](auto const& each) {
        return each.kind == kGroup && !each.keepAtEnd.has_value();
    });
    if (group != levels_.rend()) CloseLevel(group->number, keep);
}

void TransactionManager::EndLevels() {
    if (!isRecording_) return;  // while something is undone
    FirstException failure;
    for (;;) {
        // Searched afresh in each round, because levels_ has changed and the level that went may
        // have been the last to hold the one below it.
        auto const level = std::find_if(levels_.begin(), levels_.end(), [](auto const& each) {
            return each.keepAtEnd.has_value() && (each.kind == kDevice || !each.status.IsOpen());
        });
        if (level == levels_.end()) break;
        failure.Try([&] { level->kind == kDevice ? EndDeviceLevel(level) : EndGroup(); });
    }
    UpdateUndoState();
    failure.Close();
}

// Merges the group's transactions, oldest first, into the one held open below, then ends that
// hold: three in the group become one. With keepAtEnd false, the undo covers all of the
// transaction below, also what it had before the group.
void TransactionManager::EndGroup() {
    TransactionLevel group = std::move(levels_.back());
    levels_.pop_back();
    for (Transaction& transaction : group.transactions) levels_.back().transactions.back().Merge(transaction);
    End(levels_.back(), *group.keepAtEnd);
}

// All that has changed until now is the device's, also by what the user still has open. That goes on below.
void TransactionManager::EndDeviceLevel(std::vector<TransactionLevel>::iterator device) {
    std::list<Transaction> changes;
    changes.splice(changes.end(), device->transactions, device->transactions.begin());
    for (auto level = device; level != levels_.end(); ++level) {
        for (Transaction& transaction : level->transactions) changes.back().Merge(transaction);
        // Merging has emptied them, but an open level still needs a last transaction to record
        // into, and a device level its first. An open group keeps 1, an open device level 2, a
        // closed group 0.
        std::size_t const needed = std::size_t{level->kind == kDevice} + std::size_t{level->status.IsOpen()};
        while (level->transactions.size() > needed) level->transactions.pop_front();
    }
    auto const below = std::prev(device);
    std::uint64_t const holding = below->number;
    below->status.Join(device->status);
    bool const isKept = *device->keepAtEnd;
    levels_.erase(device);

    FirstException failure;
    failure.Try([&] {
        if (!isKept) return TakeBack(std::move(changes));
        // Undoing an older transaction no longer brings back the state of its time, so those from
        // `holding` down are marked. Those above have just been emptied into `changes`.
        if (changes.back().HasChanges(GetFeaturePoliciesRef()))
            for (TransactionLevel& level : levels_)
                if (level.number <= holding)
                    for (Transaction& transaction : level.transactions) transaction.NoteOtherChanges();
        changes.back().Predate(GetFeaturePoliciesRef());
    });
    // Gives up the hold that OpenLevel took for the device. It passes true even if the device's
    // changes were undone, because the user's must not go with them.
    failure.Try([&] { End(*FindLevel(holding), true); });
    failure.Close();
}

bool TransactionManager::IsDeviceTransactionOpen() const noexcept {
    return std::any_of(levels_.begin(), levels_.end(),
                       [](auto const& level) { return level.kind == kDevice; });
}

bool TransactionManager::HasTransactions() const noexcept {
    return !levels_.empty() && !levels_.front().transactions.empty();
}

// isRecording_ is asked first: it is on only once there is a base, so levels_.back() exists.
bool TransactionManager::CanUndo() const noexcept {
    if (!isRecording_ || levels_.back().kind != kGroup) return false;
    return !levels_.back().transactions.empty() && !levels_.back().status.IsOpen();
}

void TransactionManager::UndoLastTransaction() {
    if (!CanUndo()) return;
    FirstException failure;
    failure.Try([this] { TakeBackLastTransaction(); });
    failure.Try([this] { EndLevels(); });  // whose end was asked for meanwhile
    failure.Close();
}

void TransactionManager::TakeBackLastTransaction() {
    auto& transactions = levels_.back().transactions;
    std::list<Transaction> last;
    last.splice(last.end(), transactions, std::prev(transactions.end()));
    TakeBack(std::move(last));
}

// prepareUndo_ runs while recording is still on. If it throws, nothing has been switched off and
// nothing is put back.
void TransactionManager::TakeBack(std::list<Transaction> transaction) {
    ExecutionContextLifetime const context({31553, "TransactionManager::UndoLastTransaction"});
    // What the device has had the last word on is no longer there to be put back.
    if (transaction.back().HasChanges(GetFeaturePoliciesRef())) prepareUndo_();
    // Whatever an observer throws, the transaction is gone and recording goes on.
    struct End {
        TransactionManager& manager;
        ~End() {
            manager.isRecording_ = true;
            manager.UpdateUndoState();
        }
    } const end{*this};
    // Switched off only once `end` exists, which turns it on again. What Undo writes must not be
    // recorded as new changes.
    isRecording_ = false;
    transaction.back().Undo(settings_);
}

void TransactionManager::RecordTransactor(Transactor& transactor) {
    if (!isRecording_) return;
    auto const level = std::find_if(levels_.rbegin(), levels_.rend(),
                                    [](auto const& each) { return !each.transactions.empty(); });
    if (level != levels_.rend()) level->transactions.back().Record(transactor);
}

void TransactionManager::UpdateUndoState() noexcept {
    if (CanUndo() == reportedCanUndo_) return;
    // Flipped before sending, so that a call which comes back here from a listener compares with
    // the new state.
    reportedCanUndo_ = !reportedCanUndo_;
    try {
        events_.SendNotification(EventNotification(EVENT_SETTINGS_UNDO_STATE_CHANGED));
    } catch (...) {
        // The change of a setting must not fail because a button could not be updated.
    }
}

namespace {

std::uint64_t Open(TransactionManager& manager, TransactionKind kind) {
    switch (kind) {
        case TransactionKind::kGroup:
            return manager.OpenGroupTransaction();
        case TransactionKind::kOfTheDevice:
            return manager.OpenDeviceTransaction();
        case TransactionKind::kOfTheLastChange:
            return manager.ReopenTransaction();
        default:
            return manager.OpenTransaction();
    }
}

}  // namespace

TransactionRef::TransactionRef(TransactionManager& manager, TransactionKind kind)
    : manager_(manager),
      kind_(kind == TransactionKind::kOfTheLastChange && !manager.HasTransactions()
                ? TransactionKind::kOfTheDevice
                : kind),
      level_(Open(manager, kind_)) {}

TransactionRef::~TransactionRef() {
    try {
        Close(true);
    } catch (...) {
        // An observer has failed that was told of an undo. The undo is complete.
    }
}

void TransactionRef::Close(bool keep) {
    // Marked as closed before anything can throw, so the destructor doesn't close it a second
    // time. For a group or the device, level_ is the number of their own level; for the others,
    // that of the level they were opened in.
    if (std::exchange(isClosed_, true)) return;
    if (kind_ == TransactionKind::kGroup || kind_ == TransactionKind::kOfTheDevice)
        manager_.CloseLevel(level_, keep);
    else
        manager_.CloseTransaction(level_, keep);
}

}  // namespace drv
