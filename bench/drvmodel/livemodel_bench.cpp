// One change on a live data model, with all that follows from it: the transaction, the constraints, the
// observers. Pages of the job follow it, each with constraints of its own.
#include "livemodel.h"

#include <benchmark/benchmark.h>

#include "drvmodel/support/fullprinter.h"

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

// The same with all handlers, on a printer that has what they watch.
struct FullModel {
    full::Host host;
    LiveModel model{150, {}, DataModel::kWithHandlers, full::StatePrinter, &host};
};

void ChangeOneSettingWithAllHandlers(benchmark::State& state) {
    FullModel full;
    for (auto _ : state) full.model.ChangeOne();
}
BENCHMARK(ChangeOneSettingWithAllHandlers);

// Of all changes, the one that most follows from. 0: by the application, 1: by the user.
void ChooseAnotherPageSizeWithAllHandlers(benchmark::State& state) {
    FullModel full;
    auto size = full.model.GetManager().GetOptionFeature(
        Path(state.range(0) == 0 ? full::kApplication : full::kOutput, kMediaCollection, full::kSizeOption));
    ValueId const sizes[]{ValueNamed(full::kSizeOption, "na-legal"), ValueNamed(full::kSizeOption, "iso-a4"),
                          ValueNamed(full::kSizeOption, "iso-a3")};
    for (std::size_t i = 0; auto _ : state) size.SetValue(sizes[i++ % std::size(sizes)]);
}
BENCHMARK(ChooseAnotherPageSizeWithAllHandlers)->ArgName("by")->Arg(0)->Arg(1);

}  // namespace

}  // namespace drv
