// 1,000 constraints from a file, as a data model reads them when it starts.
#include "constraintengine/xml/xmlconstraintservices.h"

#include <benchmark/benchmark.h>

#include <optional>

#include "base/simplefile.h"
#include "drvmodel/support/memoryhost.h"
#include "support/statefolder.h"

namespace drv {
namespace {

constexpr int kConstraints = 1000;

// Each with another number of copies; half of them are for covers only. That makes some 500 bytes each, like
// in tests/data/constraints.xml.
std::string MakeFile() {
    std::string text =
        "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<inter-attribute-relationships version=\"1.0\">\n";
    for (int i = 1; i <= kConstraints; ++i) {
        // Odd numbers get no contexts and even ones get two. Number 2 thus says: with 2 copies,
        // the media type of the front and back covers must not be labels. Number 3 says the same
        // for 3 copies, without naming a cover.
        std::string const contexts = i % 2 ? "" : R"(
        <context>cover-front/media-col</context>
        <context>cover-back/media-col</context>)";
        text += R"(  <inter-attribute-relationship relationship-type="restriction" id="paper-)" +
                std::to_string(i) +
                R"(">
    <if>
      <attribute attribute-name="copies"/>
      <operation test-value="equal-to"><value syntax="integer">)" +
                std::to_string(i) + R"(</value></operation>
    </if>
    <then>
      <attribute attribute-name="media-type">)" +
                contexts + R"(
      </attribute>
      <operation test-value="not-equal-to"><value syntax="keyword">labels</value></operation>
    </then>
    <relationship-options priority="low"/>
  </inter-attribute-relationship>
)";
    }
    return text + "</inter-attribute-relationships>\n";
}

enum Source { kFile, kMemory };

void ReadConstraints(benchmark::State& state, Source source) {
    // Stays until the benchmark ends, as the file lies under the root that is read next.
    OwnStateFolder const folder;
    // DRV_ROOT has to be set by now, because a null pointer can't be joined to a string.
    CKString const path(std::getenv("DRV_ROOT") + std::string("/constraints.xml"));
    std::string const text = MakeFile();
    ByteBuffer const document(text.data(), text.size());
    // Written for both sources, so that they differ only in the import itself. The text comes from
    // the same buffer, and the difference between the two times is what the file costs.
    SimpleFile(path).WriteTheFile(document);
    std::optional<ConstraintEngineMkII> engine;
    for (auto _ : state) {
        state.PauseTiming();
        // A new engine for each round, made while the clock stands still. In the old one the
        // constraints of the round before would still be present.
        engine.emplace(SharedPtr<IConstraintEngineMkIIHost>(new MemoryHost));
        state.ResumeTiming();
        // Inside the timed part, so making the services counts as part of reading.
        XmlConstraintServices const services({.engine = *engine});
        if (source == kFile)
            services.ImportXmlConstraints(path);
        else
            services.ImportXmlConstraints(document);
    }
}
BENCHMARK_CAPTURE(ReadConstraints, FromAFile, kFile)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(ReadConstraints, FromMemory, kMemory)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace drv
