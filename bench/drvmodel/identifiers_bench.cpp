// What identifiers and the vocabulary cost.
#include <benchmark/benchmark.h>

#include <thread>

#include "datamodel/attributes/featureidlist.h"
#include "datamodel/dictionaries/featuretable.h"
#include "datamodel/dictionaries/valuetable.h"

namespace drv {

namespace {

std::vector<CKString> FeatureNames() {
    std::vector<CKString> names;
    for (auto const& row : FeatureRows()) names.emplace_back(row.name.View());
    return names;
}

// Times `use` on a thread that has not used the model yet.
template <class Use>
void MeasureOnNewThreads(benchmark::State& state, Use use) {
    for (auto _ : state)
        std::thread([&state, use] {
            auto const start = std::chrono::steady_clock::now();
            use();
            state.SetIterationTime(
                std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        }).join();
}

void FirstUseOfAllDictionaries(benchmark::State& state) {
    MeasureOnNewThreads(state, [] {
        benchmark::DoNotOptimize(FeatureId(tagFeatureEnum{164}).GetSyntax());
        benchmark::DoNotOptimize(ValueId(tagValueEnum{6436}).GetSyntax());
        benchmark::DoNotOptimize(CapabilityId(tagFeatureEnum{164}, CAPTYPE_SUPPORTED_FEATURES).GetSyntax());
    });
}
BENCHMARK(FirstUseOfAllDictionaries)->UseManualTime();

void FirstUseOfEveryEntry(benchmark::State& state) {
    MeasureOnNewThreads(state, [] {
        for (auto const& row : FeatureRows()) FeatureId(row.number).GetSyntax();
        for (auto const& row : ValueRows()) ValueId(row.number).GetSyntax();
        for (auto const& row : CapabilityRows()) CapabilityId(row.feature, row.type).GetSyntax();
    });
}
BENCHMARK(FirstUseOfEveryEntry)->UseManualTime();

void NameToFeature(benchmark::State& state) {
    auto const names = FeatureNames();
    std::size_t i = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(FeatureId(names[i]).GetFeatureEnum());
        if (++i == names.size()) i = 0;
    }
}
BENCHMARK(NameToFeature);

void NameToValue(benchmark::State& state) {
    FeatureId const mediaType(tagFeatureEnum{803});
    std::vector<CKString> names;
    for (auto const& row : ValueRowsOf(mediaType.GetFeatureEnum())) names.emplace_back(row.name.View());
    std::size_t i = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(ValueId(mediaType, names[i]).GetValueEnum());
        if (++i == names.size()) i = 0;
    }
}
BENCHMARK(NameToValue);

void KnownFeatureToEntry(benchmark::State& state) {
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
        auto const feature = std::make_unique<FeatureId>(tagFeatureEnum{164});
        benchmark::DoNotOptimize(feature->IsEqual(other));
    }
}
BENCHMARK(MakeCompareAndDestroyAFeatureId);

}  // namespace

}  // namespace drv
