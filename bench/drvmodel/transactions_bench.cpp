/*
 * Times what it costs to record changes to settings: a change that is undone, changes that follow
 * each other, and many additions in one transaction. The manager in Tree records from construction
 * on, and a TransactionRef keeps a transaction open for as long as it lives, so the braces around
 * it decide what belongs together. SetCopies writes straight into the stored value, past the
 * tree's own setters.
 */
#include <benchmark/benchmark.h>

#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/datamodeldll/settings/settings.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/transactions/transactionmanager.h"
#include "drvmodel/support/policies.h"

namespace drv {
namespace {

constexpr tagFeatureEnum kCopies = FeatureNamed("copies");

struct Tree {
    Tree() { manager.RecordTransactions(); }
    void SetCopies(int copies) {
        // Nothing is checked here: the attribute must have been added before, and with an
        // IntegerValue.
        static_cast<IntegerValue&>(*settings.GetAttribute(FeatureId(kCopies))->GetAttributeValuePtr())
            .SetValue(copies);
    }

    EventObserverManager events{"events"};
    FeatureChangeObserverManager changes{"changes"};
    Policies policies;
    Settings tree{
        SettingsContext(SETTINGS_CURRENT, {.changes = changes, .policies = policies}, IOECONTEXT_EXCLUSIVE)};
    ListOfAttributes& settings = tree.GetListOfAttributes();
    // Last, as it is made from the tree and the events, and must go before they do.
    TransactionManager manager{tree, events, 1};
};

void RecordAndUndoOneChange(benchmark::State& state) {
    Tree tree;
    for (int i = 3; i < 1403; ++i)
        tree.settings.AddAttribute(Attribute(FeatureId(tagFeatureEnum{i}), IntegerValue(i)));
    for (auto _ : state) {
        {
            // The inner block closes the transaction before it is undone. The undo also brings the
            // old number back, so that setting 2 is a change again in the next round.
            TransactionRef const transaction(tree.manager, false);
            tree.SetCopies(2);
        }
        tree.manager.UndoLastTransaction();
    }
}
BENCHMARK(RecordAndUndoOneChange);

// One transaction after the other, each of which drops the one before.
void RecordChanges(benchmark::State& state) {
    Tree tree;
    tree.settings.AddAttribute(Attribute(FeatureId(kCopies), IntegerValue(1)));
    int copies = 0;
    for (auto _ : state) {
        TransactionRef const transaction(tree.manager, false);
        // Counts up, so that no round writes the number that is already there.
        tree.SetCopies(++copies);
    }
}
BENCHMARK(RecordChanges);

// All in one transaction: no addition may cost more than the one before.
void AddSettingsInOneTransaction(benchmark::State& state) {
    for (auto _ : state) {
        Tree tree;
        TransactionRef const transaction(tree.manager, false);
        for (int i = 0; i < state.range(0); ++i)
            tree.settings.AddAttribute(Attribute(FeatureId(tagFeatureEnum{i + 3}), IntegerValue(i)));
    }
    // Counted per addition, so that the runs with 100 and 10,000 can be compared directly.
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(AddSettingsInOneTransaction)->Arg(100)->Arg(10000)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace drv
