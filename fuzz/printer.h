// The printer of the models that readers fill: small enough for thousands of runs.
#pragma once

#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paths.h"

namespace drv {

inline constexpr tagFeatureEnum kSpecialPages[] = {FeatureNamed("cover-front"), FeatureNamed("cover-back"),
                                                   FeatureNamed("insert-sheet"),
                                                   FeatureNamed("page-overrides")};

inline void StatePrinter(SourceDataIntegratorInterfaces& integrator) {
    constexpr tagFeatureEnum kTrays = FeatureNamed("input-trays-col");
    Capabilities(integrator)
        .Add(FeatureNamed("copies"), RangeOfInteger(1, 99))
        .Add(kMediaCollection)
        .Add(kTrays);
    Capabilities(integrator, FeatureIdWithContext(kTrays)).Add(FeatureNamed("tray-level"));
    for (tagFeatureEnum const page : kSpecialPages) {
        Capabilities(integrator).Add(page);
        Capabilities(integrator, FeatureIdWithContext(page)).Add(kMediaCollection);
    }
}

// One model serves all runs, as a start takes long. Each finds it as it was at first.
inline DataModelManager& GetModel() {
    static DataModel model(StatePrinter);
    static ByteBuffer const state = model.manager.ExportDataModelState();
    model.manager.ImportDataModelState(state, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    return model.manager;
}

}  // namespace drv
