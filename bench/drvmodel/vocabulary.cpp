// Finding the vocabulary's rows: every name once, in an order that nothing can foresee.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>

#include "datamodel/dictionaries/featuretable.h"
#include "datamodel/dictionaries/valuetable.h"

namespace drv {

// Takes the keys by value, since it shuffles them. The seed is fixed, so that runs of the same
// build search in the same order and their times can be compared.
template <class Key>
void FindAll(benchmark::State& state, std::vector<Key> keys, auto find) {
    std::shuffle(keys.begin(), keys.end(), std::mt19937(1));
    for (auto _ : state)
        for (auto const& key : keys) benchmark::DoNotOptimize(find(key));
    // One iteration looks up all keys, so its time grows with the table. The items give the rate
    // for single lookups.
    state.SetItemsProcessed(state.iterations() * static_cast<std::int64_t>(keys.size()));
}

void FeatureByName(benchmark::State& state) {
    std::vector<CKString> names;
    for (auto const& row : FeatureRows()) names.emplace_back(row.name.View());
    // The strings are built before the clock starts; the lookup gets only a view of them.
    FindAll(state, names, [](CKString const& name) { return FindFeatureRow(name.View()); });
}
BENCHMARK(FeatureByName);

void ValueByOwnerAndName(benchmark::State& state) {
    std::vector<std::pair<tagFeatureEnum, CKString>> names;
    // A value can have several owners. It is searched under the first alone, so each row needs at
    // least one.
    for (auto const& row : ValueRows()) names.emplace_back(row.GetOwners().front(), row.name.View());
    FindAll(state, names, [](auto const& name) { return FindValueRow(name.first, name.second.View()); });
}
BENCHMARK(ValueByOwnerAndName);

void CapabilityByName(benchmark::State& state) {
    std::vector<CKString> names;
    for (auto const& row : CapabilityRows()) names.push_back(row.GetUniqueName());
    FindAll(state, names, [](CKString const& name) { return FindCapabilityRow(name.View()); });
}
BENCHMARK(CapabilityByName);

}  // namespace drv
