// 1,400 settings written as attribute bytes and read back.
#include <benchmark/benchmark.h>

#include <optional>

#include "datamodel/translators/attributebyteslisttranslator.h"
#include "fulltree.h"

namespace drv {
namespace {

// The translator gets a filter that lets all features through, and works on the very settings that
// are passed in.
AttributeBytesListTranslator MakeTranslator(Model& model, Settings& settings) {
    return {model.MakeFilter(), settings};
}

void ExportSettings(benchmark::State& state) {
    Model model;
    Settings settings = model.MakeFullTree();
    auto const translator = MakeTranslator(model, settings);
    // Each round makes the whole list and its bytes again; DoNotOptimize keeps the unused result
    // from being dropped.
    for (auto _ : state)
        benchmark::DoNotOptimize(translator.ExportSettings().GetAttributeBytesRawListState());
}
BENCHMARK(ExportSettings)->Unit(benchmark::kMicrosecond);

// The bytes come from the same tree that they are read into, so every round replaces settings that
// exist already, with equal values.
void ImportSettings(benchmark::State& state) {
    Model model;
    Settings settings = model.MakeFullTree();
    auto translator = MakeTranslator(model, settings);
    ByteBuffer const stored = translator.ExportSettings().GetAttributeBytesRawListState();
    for (auto _ : state)
        translator.ImportSettings(AttributeBytesRawList(stored), E_EXTERNAL_DATA_MAY_BE_OLD_VERSION,
                                  E_ACTION_REPLACE);
}
BENCHMARK(ImportSettings)->Unit(benchmark::kMicrosecond);

void ImportSettingsIntoAnEmptyTree(benchmark::State& state) {
    Model model;
    Settings settings = model.MakeFullTree();
    ByteBuffer const stored =
        MakeTranslator(model, settings).ExportSettings().GetAttributeBytesRawListState();
    // Emplacing destroys the tree of the last round and makes a new one in the same place, both
    // while the clock stands still.
    std::optional<Settings> empty;
    for (auto _ : state) {
        state.PauseTiming();
        empty.emplace(model.MakeTree());
        state.ResumeTiming();
        // The translator is bound to one tree, so it has to be made anew for each, within the
        // timed part.
        MakeTranslator(model, *empty)
            .ImportSettings(AttributeBytesRawList(stored), E_EXTERNAL_DATA_MAY_BE_OLD_VERSION,
                            E_ACTION_REPLACE);
    }
}
BENCHMARK(ImportSettingsIntoAnEmptyTree)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace drv
