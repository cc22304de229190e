// How a printer's state becomes settings.
#pragma once

namespace drv {

class FeatureServices;
class SourceDataIntegratorInterfaces;
struct PrinterStatus;

// Lists that other sources may fill, too. Whoever does knows more of toner and trays than a status.
struct StatusLists {
    bool toner = false, trays = false;
};
StatusLists FindEmptyLists(FeatureServices& services);

void WriteConnection(bool isConnected, FeatureServices& services);
// The status's own lists follow it; others with items get no more. What it doesn't tell stays.
// The integrator knows what the printer offers, and the host its sizes of paper.
void WriteStatus(PrinterStatus const& status, FeatureServices& services,
                 SourceDataIntegratorInterfaces& integrator, StatusLists const& own = {});

}  // namespace drv
