// What identifiers and the vocabulary cost.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <thread>

#include "datamodel/attributes/featureidlist.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "datamodel/dictionaries/featuretable.h"
#include "datamodel/dictionaries/valuetable.h"

namespace drv {

namespace {

// Copies the names out of the feature table, in table order, so that a benchmark that looks
// features up by name has its strings ready before the timed loop.
std::vector<CKString> FeatureNames() {
    std::vector<CKString> names;
    for (auto const& row : FeatureRows()) names.emplace_back(row.name.View());
    return names;
}

// Times `use` on a thread that has not used the model yet, and tells the memory that the thread keeps.
template <class Use>
void MeasureOnNewThreads(benchmark::State& state, Use use) {
    // Set before the first thread starts, because a thread that already had an arena of its own
    // would go on using it.
    mallopt(M_ARENA_MAX, 1);  // only this one is counted
    std::size_t memory = 0;
    for (auto _ : state)
        std::thread([&] {
            // Both readings are taken inside the thread. Starting it has allocated by now, and
            // what belongs to the thread is released when it ends, so a reading after the join
            // would miss it.
            std::size_t const before = mallinfo2().uordblks;
            auto const start = std::chrono::steady_clock::now();
            use();
            // Only the call of `use` is timed; starting and joining the thread stay out.
            // Benchmarks that call this function therefore need UseManualTime.
            state.SetIterationTime(
                std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
            // Overwritten in each iteration, so the counter shows the bytes of the last thread,
            // neither a sum nor an average.
            memory = mallinfo2().uordblks - before;
        }).join();
    state.counters["bytes"] = static_cast<double>(memory);
}

void FirstUseOfAllDictionaries(benchmark::State& state) {
    // One lookup each through a feature, a value and a capability id. The later lookups on the
    // same thread find whatever the earlier ones have set up.
    MeasureOnNewThreads(state, [] {
        benchmark::DoNotOptimize(FeatureId(tagFeatureEnum{164}).GetSyntax());
        benchmark::DoNotOptimize(ValueId(tagValueEnum{6436}).GetSyntax());
        benchmark::DoNotOptimize(CapabilityId(tagFeatureEnum{164}, CAPTYPE_SUPPORTED_FEATURES).GetSyntax());
    });
}
BENCHMARK(FirstUseOfAllDictionaries)->UseManualTime();

void FirstUseOfEveryEntry(benchmark::State& state) {
    MeasureOnNewThreads(state, [] {
        // Walks all three tables, so the cost grows with the vocabulary, unlike the three single
        // lookups above.
        for (auto const& row : FeatureRows()) FeatureId(row.number).GetSyntax();
        for (auto const& row : ValueRows()) ValueId(row.number).GetSyntax();
        for (auto const& row : CapabilityRows()) CapabilityId(row.feature, row.type).GetSyntax();
    });
}
BENCHMARK(FirstUseOfEveryEntry)->UseManualTime();

void FirstValueByName(benchmark::State& state) {
    MeasureOnNewThreads(
        state, [] { benchmark::DoNotOptimize(ValueId(tagFeatureEnum{168}, "iso-a4").GetValueEnum()); });
}
BENCHMARK(FirstValueByName)->UseManualTime();

void NameToFeature(benchmark::State& state) {
    auto const names = FeatureNames();
    std::size_t i = 0;
    for (auto _ : state) {
        // Goes through all names in turn instead of asking for one again and again. The table must
        // have a row, since names[0] is read before the index is compared with the size.
        benchmark::DoNotOptimize(FeatureId(names[i]).GetFeatureEnum());
        if (++i == names.size()) i = 0;
    }
}
BENCHMARK(NameToFeature);

void NameToValue(benchmark::State& state) {
    FeatureId const mediaType(tagFeatureEnum{803});
    std::vector<CKString> names;
    // The names are those of this feature's own values, because the lookup below takes the feature
    // together with the name.
    for (auto const& row : ValueRowsOf(mediaType.GetFeatureEnum())) names.emplace_back(row.name.View());
    std::size_t i = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(ValueId(mediaType, names[i]).GetValueEnum());
        if (++i == names.size()) i = 0;
    }
}
BENCHMARK(NameToValue);

void KnownFeatureToEntry(benchmark::State& state) {
    // The id is made once outside the loop, so only GetSyntax is timed. FeatureNumberToEntry makes
    // the id in each pass; the difference between the two is the cost of making and destroying it.
    FeatureId const feature(tagFeatureEnum{164});
    for (auto _ : state) benchmark::DoNotOptimize(feature.GetSyntax());
}
BENCHMARK(KnownFeatureToEntry);

void FeatureNumberToEntry(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(FeatureId(tagFeatureEnum{164}).GetSyntax());
}
BENCHMARK(FeatureNumberToEntry);

void CapabilityNumbersToEntry(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(CapabilityId(tagFeatureEnum{164}, CAPTYPE_SUPPORTED_FEATURES).GetSyntax());
}
BENCHMARK(CapabilityNumbersToEntry);

void ValueNumberToEntry(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(ValueId(tagValueEnum{6436}).GetSyntax());
}
BENCHMARK(ValueNumberToEntry);

void MakeCompareAndDestroyAFeatureId(benchmark::State& state) {
    FeatureId const other(tagFeatureEnum{164});
    for (auto _ : state) {
        // The id lives on the heap, so each pass also pays for an allocation and its release. Both
        // ids have the number 164, so equal ids are compared.
        auto const feature = std::make_unique<FeatureId>(tagFeatureEnum{164});
        benchmark::DoNotOptimize(feature->IsEqual(other));
    }
}
BENCHMARK(MakeCompareAndDestroyAFeatureId);

void CopyAPathOfThreeLevels(benchmark::State& state) {
    FeatureIdWithContext path;
    // The path is built once; the loop then copies it and destroys the copy.
    for (int const feature : {200, 210, 164}) path.PushFeature(tagFeatureEnum{feature});
    for (auto _ : state) benchmark::DoNotOptimize(FeatureIdWithContext(path));
}
BENCHMARK(CopyAPathOfThreeLevels);

}  // namespace

}  // namespace drv
