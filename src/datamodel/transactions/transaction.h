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
    Transaction const* transaction;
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

    // Whether there is anything to undo. A collection that has only got members which report the state of the
    // device is as it was.
    bool HasChanges(FeaturePolicies const& policies) const;

    // For a node that is about to change. What it was before the first change is enough.
    void Record(Transactor& transactor);
    void Merge(Transaction& next);  // leaves the next one empty

    void Undo(Settings& settings);  // puts back what was recorded, then reports it

    void Dump() const {}

private:
    std::list<PreviousVersion> versions_;  // in the order of recording
};

}  // namespace drv
