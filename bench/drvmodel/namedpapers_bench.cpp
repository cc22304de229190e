// The first use of named papers: a file with 200 of them comes into a model with all its handlers, and the
// list is made.
#include <benchmark/benchmark.h>

#include <chrono>

#include "datamodel/namedpaper/namedpaperservices.h"
#include "datamodel/namedpaper/paperfeatures.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paperfile.h"
#include "drvmodel/support/paths.h"
#include "support/statefolder.h"

namespace drv {

namespace {

// Made before main runs and kept until the process ends, so it is there before a benchmark writes
// its paper file.
OwnStateFolder const folder;

// Gives the model a page size dictionary by reference, so the host must outlive the model.
struct Host final : ApplicationFeatureServicesBase {
    PageSizeDictionary sizes{nullptr, true};
    PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
};

// Writes papers that differ in name and weight and alternate between white and blue.
void WriteUserPapers(int count) {
    std::vector<PaperInFile> papers;
    // Multiplying by 7919 mixes the names, so they are not in the file in sorted order. Each
    // number still occurs once as long as the count is no multiple of 7919: with 200 papers the
    // names begin with 0, 119, 38, 157.
    for (int i = 0; i < count; ++i)
        papers.push_back({"Paper " + std::to_string(i * 7919 % count),
                          {{"media-color", i % 2 ? "blue" : "white"},
                           {"media-type", "stationery"},
                           {"media-weight-metric", std::to_string(60 + i)},
                           {"media-hole-count", "0"},
                           {"media-front-coating", "none"},
                           {"media-back-coating", "none"},
                           {"media-tooth", "fine"},
                           {"media-grain", "x-grain"},
                           {"media-recycled", "none"},
                           {"media-pre-printed", "blank"},
                           {"x-dimension", "21000"},
                           {"y-dimension", "29700"}}});
    WritePaperFile(GetUserPaperFile(), MakePaperDocument(PaperOwner::kUser, papers));
}

void LoadNamedPapers(benchmark::State& state) {
    // Written once before the loop; each pass then starts with a new host and a new model, so the
    // list is made for the first time again.
    WriteUserPapers(static_cast<int>(state.range(0)));
    for (auto _ : state) {
        Host host;
        DataModel model(
            [](SourceDataIntegratorInterfaces& integrator) {
                // The printer offers only white stationery, while every second paper in the file
                // is blue. The check below still expects all papers in the list.
                Capabilities(integrator).Add(paper::kMedia).Add(kMediaCollection);
                Capabilities(integrator, Path(kMediaCollection))
                    .Add(paper::kType, {ValueNamed(paper::kType, "stationery")})
                    .Add(paper::kColor, {ValueNamed(paper::kColor, "white")});
            },
            &host);
        model.services.RecordTransactions();
        // The user's list is chosen before the clock starts.
        model.manager.GetCurrentSettingsRef().SetOptionValue(Path(paper::kActiveList), paper::kUserList);
        NamedPaperServices& papers = model.manager.GetNamedPaperServices();
        auto const start = std::chrono::steady_clock::now();
        // This call is what is timed. The size check makes a run fail that would otherwise look
        // fast because papers were left out.
        if (papers.GetNamedPaperItemList().GetSize() != static_cast<std::size_t>(state.range(0)))
            state.SkipWithError("not all papers are there");
        state.SetIterationTime(
            std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
}
BENCHMARK(LoadNamedPapers)
    ->ArgName("papers")
    ->Arg(20)
    ->Arg(200)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace drv
