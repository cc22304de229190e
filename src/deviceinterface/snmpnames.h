// What printers call their trays, papers and colours when they are asked by SNMP, as values of the
// vocabulary. All compare without regard to case, and answer the unspecified value for unknown names.
#pragma once

#include "base/ckstring.h"
#include "datamodel/attributes/datamodelids.h"

namespace drv {

tagValueEnum ConvertSNMPColorToTrayColor(CKString const& name);  // of "media-color"
tagValueEnum ConvertSNMPTrayIdToTrayId(CKString const& name);  // of "tray-name"; other words may stand around
tagValueEnum ConvertSNMPTypeToTrayType(CKString const& name);  // of "media-type"

}  // namespace drv
