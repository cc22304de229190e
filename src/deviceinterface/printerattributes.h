// Asks the data service of a device for attributes of the printer.
#pragma once

#include "base/xml.h"
#include "communications/commdll/http/dataservice.h"

namespace drv {

// The names have commas between them. False when the answer is no document of attributes: a device that is
// busy, or wants a password, answers with something else.
bool AskForAttributes(KHttp& service, CKString const& address, CKString const& names, ByteBuffer& answer,
                      MicrosoftXmlParser& document);

}  // namespace drv
