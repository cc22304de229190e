/*
 * Times single reads and writes of integer settings in a tree that has a setting for each row of
 * the feature table. Both benchmarks use one static tree, which is built on first use and outside
 * the timed loops. They also share its position in the list of paths, and values that one writes
 * stay for the other.
 */
#include <benchmark/benchmark.h>

#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/datamodeldll/settings/settings.h"
#include "datamodel/dictionaries/featuretable.h"
#include "drvmodel/support/policies.h"

namespace drv {
namespace {

// A tree with every setting of the vocabulary, some 1,400, and the paths of those that hold an integer.
struct Tree {
    Tree() {
        for (auto const& row : FeatureRows()) {
            FeatureIdWithContext const path(row.number);
            settings.SetIsSpecified(path, true);
            if (FeatureId(row.number).GetUniqueSyntax() == AVTE_INTEGER) paths.push_back(path);
        }
    }
    // In an order that no prefetching helps with.
    FeatureIdWithContext const& NextPath() {
        // Goes 97 places on and wraps round: with 400 paths the indexes are 97, 194, 291, 388, 85.
        // As 97 is prime, each path gets its turn unless their number is a multiple of 97. An
        // empty list would divide by zero.
        index = (index + 97) % paths.size();
        return paths[index];
    }

    FeatureChangeObserverManager changes{"Changes"};
    Policies policies;
    Settings settings{
        SettingsContext(SETTINGS_CURRENT, {.changes = changes, .policies = policies}, IOECONTEXT_EXCLUSIVE)};
    std::vector<FeatureIdWithContext> paths;
    std::size_t index = 0;
};

Tree& GetTree() {
    static Tree tree;
    return tree;
}

void ReadSetting(benchmark::State& state) {
    Tree& tree = GetTree();
    std::int32_t value = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(tree.settings.GetIntegerValue(tree.NextPath(), value));
        benchmark::DoNotOptimize(value);
    }
}
BENCHMARK(ReadSetting);

void SetSettingThatNobodyObserves(benchmark::State& state) {
    Tree& tree = GetTree();
    std::int32_t value = 0;
    for (auto _ : state) tree.settings.SetIntegerValue(tree.NextPath(), ++value);
}
BENCHMARK(SetSettingThatNobodyObserves);

}  // namespace
}  // namespace drv
