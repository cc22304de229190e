#include <benchmark/benchmark.h>

#include "datamodel/attributes/listofattributes.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/observermanager/featurechangeobservermanager.h"
#include "datamodel/transactions/transactionmanager.h"
#include "drvmodel/support/policies.h"

namespace drv {
namespace {

constexpr tagFeatureEnum kCopies{43};

struct Tree {
    Tree() {
        root.ProcessParentTransactorChange(&manager.GetRootTransactor());
        manager.RecordTransactions();
    }
    void SetCopies(int copies) {
        auto& settings = root.GetAttributeValuePtr()->GetListValue();
        static_cast<IntegerValue&>(*settings.GetAttribute(FeatureId(kCopies))->GetAttributeValuePtr())
            .SetValue(copies);
    }

    EventObserverManager events{"events"};
    FeatureChangeObserverManager changes{"changes"};
    Policies policies;
    TransactionManager manager{events, changes, policies, 1};
    Attribute root{FeatureId(kJobFeature), ListOfAttributes()};
};

void RecordAndUndoOneChange(benchmark::State& state) {
    Tree tree;
    auto& settings = tree.root.GetAttributeValuePtr()->GetListValue();
    for (int i = 3; i < 1403; ++i)
        settings.AddAttribute(Attribute(FeatureId(tagFeatureEnum{i}), IntegerValue(i)));
    for (auto _ : state) {
        {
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
    tree.root.GetAttributeValuePtr()->GetListValue().AddAttribute(
        Attribute(FeatureId(kCopies), IntegerValue(1)));
    int copies = 0;
    for (auto _ : state) {
        TransactionRef const transaction(tree.manager, false);
        tree.SetCopies(++copies);
    }
}
BENCHMARK(RecordChanges);

// All in one transaction: no addition may cost more than the one before.
void AddSettingsInOneTransaction(benchmark::State& state) {
    for (auto _ : state) {
        Tree tree;
        auto& settings = tree.root.GetAttributeValuePtr()->GetListValue();
        TransactionRef const transaction(tree.manager, false);
        for (int i = 0; i < state.range(0); ++i)
            settings.AddAttribute(Attribute(FeatureId(tagFeatureEnum{i + 3}), IntegerValue(i)));
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(AddSettingsInOneTransaction)->Arg(100)->Arg(10000)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace drv
