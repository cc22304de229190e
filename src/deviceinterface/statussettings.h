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
// Says too that the printer is connected. Lists with items get no others, but for outdated ones. The
// integrator knows what the printer offers, and the host its sizes of paper.
void WriteStatus(PrinterStatus const& status, FeatureServices& services,
                 SourceDataIntegratorInterfaces& integrator, StatusLists const& outdated = {});

}  // namespace drv
