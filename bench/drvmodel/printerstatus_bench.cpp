// A printer's new state reaches a live data model: 40 settings of trays and alerts change, and the handlers
// see to them. The limit is 1 ms.
#include <benchmark/benchmark.h>

#include "datamodel/dictionaries/vocabulary.h"
#include "deviceinterface/printerstatus.h"
#include "deviceinterface/statussettings.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paths.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kTrays = FeatureNamed("input-trays-col");
constexpr tagFeatureEnum kMediaCol = FeatureNamed("media-col");
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagFeatureEnum kTrayStatus = FeatureNamed("tray-status");
constexpr tagFeatureEnum kSeverity = FeatureNamed("alert-severity-level");

// Makes one of two opposite states. Apart from the tray ids, each value set here differs between
// them, so that going from one to the other leaves no tray, alert or location as it was.
PrinterStatus MakeStatus(bool isEmpty) {
    PrinterStatus status;
    for (int i = 0; i < 6; ++i) {
        TrayState& tray = status.trays.emplace_back();
        // The six ids are the number of "tray-1" plus 0 to 5. This needs a vocabulary that numbers
        // the trays without gaps.
        tray.trayId = tagValueEnum{ValueNamed(FeatureNamed("tray-name"), "tray-1") + i};
        tray.trayStatus = isEmpty ? ValueNamed(kTrayStatus, "empty") : ValueNamed(kTrayStatus, "ready");
        tray.level = isEmpty ? 0 : 50;
        tray.mediaType = isEmpty ? ValueNamed(kMediaType, "labels") : ValueNamed(kMediaType, "stationery");
        tray.crossFeedDimension = isEmpty ? 148000 : 210000;
        tray.feedDimension = isEmpty ? 210000 : 297000;
        status.alerts.push_back({isEmpty ? ValueNamed(kSeverity, "critical") : ValueNamed(kSeverity, "info"),
                                 isEmpty ? "No paper" : "Ready",
                                 {}});
    }
    status.location = isEmpty ? "Hall" : "2nd floor";
    return status;
}

void ApplyChangedPrinterStatus(benchmark::State& state) {
    // Declared before the model, which gets its address, and so destroyed after it.
    struct Host final : ApplicationFeatureServicesBase {
        PageSizeDictionary sizes{nullptr, true};
        PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
    } host;
    DataModel model(
        [](SourceDataIntegratorInterfaces& integrator) {
            Capabilities(integrator).Add(kTrays).Add(kMediaCol);
            Capabilities(integrator, Path(kMediaCol))
                .Add(kMediaType, {ValueNamed(kMediaType, "stationery"), ValueNamed(kMediaType, "labels")});
            Capabilities(integrator, Path(kTrays)).Add(kMediaCol);
        },
        &host);
    // Comes before the first write, so that the timed writes run with recording switched on.
    model.services.RecordTransactions();
    PrinterStatus const states[] = {MakeStatus(false), MakeStatus(true)};
    // The loop begins with states[0]. Writing the other one first makes even the first timed write
    // a real change.
    WriteStatus(states[1], model.services, model.manager);
    std::size_t next = 0;
    // The index goes 0, 1, 0, 1, so no write repeats the state that the model already has.
    for (auto _ : state) WriteStatus(states[next++ % 2], model.services, model.manager);
}
BENCHMARK(ApplyChangedPrinterStatus)->Unit(benchmark::kMicrosecond);

}  // namespace

}  // namespace drv
