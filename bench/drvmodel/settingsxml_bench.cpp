// 1,400 settings written as an XML document and read back.
#include <benchmark/benchmark.h>

#include <optional>

#include "datamodel/translators/xml/attributetranslatorforxml.h"
#include "fulltree.h"

namespace drv {
namespace {

constexpr XmlDocumentKind kSettings{.driverData = DriverVersionAttributes::KODD_KSDF,
                                    .emptyDocument = "<settings/>"};

// The translator and its filter are made anew on each call, so ExportXml times them too. The
// import benchmark calls this once, before its loop, for the document that it reads.
ByteBuffer Export(Model& model, Settings& settings) {
    ByteBuffer document;
    AttributeTranslatorForXml(model.MakeFilter(), settings, kSettings)
        .ExportToBuffer(document, AttributeTranslatorForXml::E_RAW_XML_OUTPUT, true);
    return document;
}

void ExportXml(benchmark::State& state) {
    Model model;
    Settings settings = model.MakeFullTree();
    for (auto _ : state) benchmark::DoNotOptimize(Export(model, settings));
}
BENCHMARK(ExportXml)->Unit(benchmark::kMicrosecond);

void ImportXmlIntoAnEmptyTree(benchmark::State& state) {
    Model model;
    Settings settings = model.MakeFullTree();
    ByteBuffer const document = Export(model, settings);
    // Optional, so that each round can destroy the old tree and put a new one in its place.
    std::optional<Settings> empty;
    for (auto _ : state) {
        state.PauseTiming();
        // Done while the clock stands still. Without a new tree, the second round would import
        // into one that the first had filled.
        empty.emplace(model.MakeTree());
        state.ResumeTiming();
        AttributeTranslatorForXml(model.MakeFilter(), *empty, kSettings)
            .ImportFromBuffer(document, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    }
}
BENCHMARK(ImportXmlIntoAnEmptyTree)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace drv
