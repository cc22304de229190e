// One change on a live data model, with all that follows from it: the transaction, the constraints, the
// observers. Pages of the job follow it, each with constraints of its own.
#include "livemodel.h"

#include <benchmark/benchmark.h>

namespace drv {

namespace {

constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");

void ChangeOneSettingOfALiveModel(benchmark::State& state) {
    auto const options = static_cast<int>(state.range(0));
    LiveModel model(options, {{kInserts}, options});
    auto inserts = model.GetManager().GetListOfValues(Path(kInserts));
    for (std::int64_t i = 0; i < state.range(1); ++i) inserts.CreateListOfFeatures().SetIsSpecified(true);
    std::int64_t broken = 0;
    for (auto _ : state) broken += model.ChangeOne();
    state.counters["broken"] =
        benchmark::Counter(static_cast<double>(broken), benchmark::Counter::kAvgIterations);
}
BENCHMARK(ChangeOneSettingOfALiveModel)->ArgNames({"options", "pages"})->ArgsProduct({{150, 1400}, {0, 3}});

}  // namespace

}  // namespace drv
