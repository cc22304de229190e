// How a printer's state becomes settings.
#pragma once

namespace drv {

class FeatureServices;
class SourceDataIntegratorInterfaces;
struct PrinterStatus;

void WriteConnection(bool isConnected, FeatureServices& services);
// Says too that the printer is connected. The integrator knows what the printer offers, and the host its
// sizes of paper.
void WriteStatus(PrinterStatus const& status, FeatureServices& services,
                 SourceDataIntegratorInterfaces& integrator);

}  // namespace drv
