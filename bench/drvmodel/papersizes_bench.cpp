// Choosing another page size: of all changes, the one that most follows from.
#include <benchmark/benchmark.h>

#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paths.h"

namespace drv {

namespace {

// These constants are worked out at compile time, so finding the features by name costs nothing
// while the benchmark runs.
constexpr tagFeatureEnum kOption = FeatureNamed("kdrv-media-size-option");
constexpr tagFeatureEnum kSize = FeatureNamed("media-size");
constexpr tagFeatureEnum kOutput = FeatureNamed("kdrv-effective-col");
constexpr tagFeatureEnum kApplication = FeatureNamed("kdrv-application-col");

// Owns the dictionary from which StatePrinter takes the sizes and which the model asks for, so
// both see the same entries.
struct Host final : ApplicationFeatureServicesBase {
    PageSizeDictionary sizes{nullptr, true};
    PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
};

// A printer that takes every size and lays out pages.
void StatePrinter(SourceDataIntegratorInterfaces& integrator, PageSizeDictionary const& sizes) {
    constexpr tagFeatureEnum kScaling = FeatureNamed("kdrv-fit-force-to-page");
    Capabilities(integrator)
        .Add(kMediaCollection)
        .Add(FeatureNamed("kdrv-page-layout"))
        .Add(FeatureNamed("kdrv-booklet"))
        .Add(FeatureNamed("kdrv-page-layout-outlines"))
        .Add(kScaling, {ValueNamed(kScaling, "no-scale"), ValueNamed(kScaling, "auto-scale")});
    // Built from the outside in: the job has the media collection, the collection has the size and
    // its option, and the size has the two dimensions.
    Capabilities(integrator, Path(kMediaCollection)).Add(kSize).Add(kOption);
    Capabilities(integrator, Path(kMediaCollection, kSize))
        .Add(FeatureNamed("x-dimension"))
        .Add(FeatureNamed("y-dimension"));
    std::vector<ValueId> values;
    // Collects the value ids of all standard sizes and then of all envelopes, and offers them as
    // one list for the option.
    for (PageSizeTypeEnum const type : {PAGE_SIZE_TYPE_KELVO_STANDARD, PAGE_SIZE_TYPE_KELVO_ENVELOPE})
        for (auto const* const size : sizes.GetPageSizeEntryRefs(type)) values.push_back(size->GetValueId());
    integrator.GetCapabilitiesIntegrator().AddOptionsCapability(Path(kMediaCollection, kOption), values,
                                                                kReplaceItems);
}

// 0: by the application, 1: by the user.
void ChooseAnotherPageSize(benchmark::State& state) {
    // Declared before the model, which keeps its address and is destroyed first.
    Host host;
    DataModel model([&](SourceDataIntegratorInterfaces& i) { StatePrinter(i, host.sizes); }, &host);
    model.services.RecordTransactions();
    // The argument changes only the root of the path; the collection and the option below it are
    // the same.
    auto size = model.services.GetOptionFeature(
        Path(state.range(0) == 0 ? kApplication : kOutput, kMediaCollection, kOption));
    // The value ids are looked up before the loop, so that only SetValue and what follows from it
    // is timed.
    ValueId const sizes[]{ValueNamed(kOption, "na-legal"), ValueNamed(kOption, "iso-a4"),
                          ValueNamed(kOption, "iso-a3")};
    // Takes legal, A4, A3 and then legal again, so each choice differs from the one before and
    // none sets the size that is already chosen by this path.
    for (std::size_t i = 0; auto _ : state) size.SetValue(sizes[i++ % std::size(sizes)]);
}
BENCHMARK(ChooseAnotherPageSize)->ArgName("by")->Arg(0)->Arg(1);

}  // namespace

}  // namespace drv
