// The data service of a device: its web server answers questions with documents of settings.
#pragma once

#include "communications/commdll/http/khttp.h"

namespace drv {

// The value belongs to the parameter, as "sys-obj-id" to "requested-attributes" of the operation
// "get-printer-attributes". It may be any text. False, with nothing in the reply, when there is no answer.
bool AskDataService(KHttp& http, CKString const& address, CKString const& operation,
                    CKString const& parameter, CKString value, ByteBuffer& reply);

}  // namespace drv
