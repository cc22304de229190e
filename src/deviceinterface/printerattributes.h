// Asks the data service of a device for attributes of the printer.
#pragma once

#include <functional>

#include "base/bytebuffer.h"
#include "base/xml.h"
#include "platform/sync.h"

namespace drv {

class KHttp;

// For a question that a host may wait for: a service that has let it wait in vain, here or in another
// process, isn't asked for ten minutes.
bool AskWhileAHostWaits(CKString const& address, platform::Event const& stop,
                        std::function<bool(KHttp& service)> const& ask);

// The names have commas between them. False when the answer is no document of attributes: a device that is
// busy, or wants a password, answers with something else.
bool AskForAttributes(KHttp& service, CKString const& address, CKString const& names, ByteBuffer& answer,
                      MicrosoftXmlParser& document);

}  // namespace drv
