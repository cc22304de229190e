// Undo. Between opening and closing a transaction, the nodes of the current settings record what they were;
// undoing it puts that back. Transactions nest: the outermost one counts, and one request to undo inside it
// undoes it all. A group makes one transaction of all that are closed while it is open; until it
// closes, the last of them can be undone alone.
//
// What comes from the device stays, whatever the user takes back: its transactions are always of their own,
// also when they are opened inside another one.
//
// They may be closed in any order. One that is closed while others are open inside it ends with the last of
// them. Only the device's end at once.
//
// The data model has one manager for its current settings, on its thread. Nothing is recorded before
// RecordTransactions. Calls that make no sense, such as closing what isn't open, do nothing.
#pragma once

#include <functional>
#include <optional>

#include "datamodel/transactions/transaction.h"

namespace drv {

class EventObserverManager;

class TransactionStatus {
public:
    bool IsOpen() const noexcept { return openCount_ > 0; }
    bool IsOutermost() const noexcept { return openCount_ == 1; }
    bool KeepChanges() const noexcept { return keepChanges_; }

    void BeginTransaction() noexcept { ++openCount_; }
    void EndTransaction(bool keep) noexcept;
    void Join(TransactionStatus const& other) noexcept;
    void Reset() noexcept { *this = {}; }

    CKString GetDumpDisplayString() const;
    void Dump() const {}

private:
    std::uint32_t openCount_ = 0;
    bool keepChanges_ = true;
};

class TransactionManager {
public:
    // Records the changes of a settings tree, which must not change any more once the manager is gone. Keeps
    // so many closed transactions, of which the last one can be undone. `prepareUndo` is called before
    // anything is put back.
    TransactionManager(
        Settings& settings, EventObserverManager& events, std::uint32_t keptTransactions,
        std::function<void()> prepareUndo = [] {});
    TransactionManager(TransactionManager const&) = delete;
    TransactionManager& operator=(TransactionManager const&) = delete;

    FeaturePolicies const& GetFeaturePoliciesRef() const noexcept;

    void RecordTransactions();
    // Answers the level that it is opened in. Who closes it by that closes the right one, also when groups
    // and the device's transactions begin or end meanwhile.
    std::uint64_t OpenTransaction();
    std::uint64_t ReopenTransaction();  // goes on with the last one, if there is one
    void CloseTransaction(std::uint64_t openedIn, bool keep);
    void CloseTransaction(bool keep);  // the one opened last
    // These make a level of their own, and answer its number, which closes them.
    std::uint64_t OpenGroupTransaction() { return OpenLevel(kGroup); }
    std::uint64_t OpenMassSet() { return OpenLevel(kMassSet); }  // a group that offers no undo before its end
    std::uint64_t OpenDeviceTransaction() { return OpenLevel(kDevice); }
    void CloseLevel(std::uint64_t number, bool keep);
    void CloseGroupTransaction(bool keep);  // the one opened last
    bool IsDeviceTransactionOpen() const noexcept;

    bool HasTransactions() const noexcept;  // open or closed
    bool CanUndo() const noexcept;
    void UndoLastTransaction();

    // What changes between transactions belongs to the last one, if there is one. In a group that has none
    // yet, that is the one which the group becomes.
    void RecordTransactor(Transactor& transactor);

    void Dump() const {}

private:
    class RootTransactor final : public Transactor {
    public:
        explicit RootTransactor(TransactionManager& manager) noexcept : manager_(manager) {}
        TransactionManager* GetTransactionManagerPtr() const override { return &manager_; }

    private:
        TransactionManager& manager_;
    };

    enum LevelKind { kGroup, kMassSet, kDevice };
    struct TransactionLevel {
        std::list<Transaction> transactions;  // oldest first
        TransactionStatus status;             // of the last one; a level above holds it open
        std::uint64_t number = 0;             // grows; what is still open when a level ends goes on below it
        LevelKind kind = kGroup;        // the device's has a first one for what the device writes itself
        std::optional<bool> keepAtEnd;  // once its end was asked for
    };

    TransactionLevel& AddLevel();
    std::uint64_t OpenLevel(LevelKind kind);
    TransactionLevel* FindLevel(std::uint64_t openedIn) noexcept;
    bool HasOpenTransaction(TransactionLevel const& level) const noexcept;
    static void Open(TransactionLevel& level);
    void End(TransactionLevel& level, bool keep);
    void EndLevels();  // all that can end now
    void EndGroup();
    void EndDeviceLevel(std::vector<TransactionLevel>::iterator device);
    void TakeBackLastTransaction();
    void TakeBack(std::list<Transaction> transaction);
    void UpdateUndoState() noexcept;

    Settings& settings_;
    EventObserverManager& events_;
    std::uint32_t const keptTransactions_;
    std::function<void()> const prepareUndo_;
    RootTransactor root_{*this};
    std::vector<TransactionLevel> levels_;  // the base, then one for each open group, or the device
    std::uint64_t lastLevel_ = 0;
    bool isRecording_ = false;  // off while a transaction is undone
    bool reportedCanUndo_ = false;
};

enum class TransactionKind {
    kOfTheUser,
    kOfTheLastChange,  // what puts it in order; without a last one, nobody takes that back
    kGroup,
    kOfTheDevice,  // what the printer reports: undo passes it over, and still takes back the user's change
};

// Opens a transaction, or joins the one that is open. Without Close it closes at the end and keeps the
// changes.
class TransactionRef {
public:
    TransactionRef(TransactionManager& manager, TransactionKind kind);
    TransactionRef(TransactionManager& manager, bool group)
        : TransactionRef(manager, group ? TransactionKind::kGroup : TransactionKind::kOfTheUser) {}
    ~TransactionRef();
    TransactionRef(TransactionRef const&) = delete;
    TransactionRef& operator=(TransactionRef const&) = delete;

    void Close(bool keep);
    void Dump() const {}

private:
    TransactionManager& manager_;
    TransactionKind const kind_;
    std::uint64_t const level_;
    bool isClosed_ = false;
};

}  // namespace drv
