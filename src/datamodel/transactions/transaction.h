// What undo puts back: for each node of a settings tree that a transaction has changed, what it was before.
#pragma once

#include <list>

#include "datamodel/attributes/attribute.h"

namespace drv {

class FeaturePolicies;
class Settings;
class Transaction;

// A node before a transaction first changed it. The node knows its versions, the latest first.
struct PreviousVersion {
    Transaction* transaction;
    Attribute* node;  // null once the node is gone
    Attribute::IdHandle id;
    Attribute::ValueHandle value;  // a list has the very members that it had
    PreviousVersion* older;
};

class Transaction {
public:
    Transaction() = default;
    ~Transaction();
    Transaction(Transaction const&) = delete;
    Transaction& operator=(Transaction const&) = delete;

    // Whether there is anything to undo. What was changed and changed back is as it was, and so is a
    // collection that has only got members which report the state of the device. Some changes are put back on
    // request, but a transaction of nothing else isn't kept for the user to undo: those of drafts, in which
    // his dialogs prepare exceptions, inserts and papers, and new members that hold nothing, as dialogs leave
    // them that clear what was never set.
    enum Scope { kAll, kWorthKeeping };
    bool HasChanges(FeaturePolicies const& policies, Scope scope = kAll) const;

    // For a node that is about to change. What it was before the first change is enough.
    void Record(Transactor& transactor);
    void Merge(Transaction& next);  // leaves the next one empty
    // Undoing an older transaction doesn't take back these changes, as if they had been made before it:
    // members and items of collections that have come or gone, whether a collection counts, and values of the
    // device's own settings. What else both have changed gets the older value back. Settings that belong
    // together, such as the name and the sides of a paper size, would otherwise be torn apart.
    void Predate(FeaturePolicies const& policies);
    // Such as those: undoing this one won't bring back all settings as they were.
    void NoteOtherChanges() noexcept { isAlone_ = false; }

    // Puts back what was recorded, then reports it: as an undo only if all settings are as they were.
    void Undo(Settings& settings);

    void Dump() const {}

private:
    std::list<PreviousVersion> versions_;  // in the order of recording
    bool isAlone_ = true;                  // nobody else has changed settings since it began
};

}  // namespace drv
