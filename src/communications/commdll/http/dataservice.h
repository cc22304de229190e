// The data service of a device: its web server answers questions with documents of settings.
#pragma once

#include <functional>

#include "communications/commdll/http/khttp.h"

namespace drv {

// The value belongs to the parameter, as "sys-obj-id" to "requested-attributes" of the operation
// "get-printer-attributes". It may be any text. False, with nothing in the reply, when there is no answer.
bool AskDataService(KHttp& http, CKString const& address, CKString const& operation,
                    CKString const& parameter, CKString value, ByteBuffer& reply);

// The subject in DeviceMemory of those that have let a host wait in vain.
inline constexpr char16_t const* kSilentDataServices = u"LastFailedDataService";

// For a question that a host may wait for: a service that has let it wait in vain, here or in another
// process, isn't asked for ten minutes. stop: ends the question. May be null. longestMs: by https, then by
// http.
bool AskWhileAHostWaits(CKString const& address, platform::Event const* stop,
                        std::function<bool(KHttp& service)> const& ask, std::uint32_t longestMs = 3000);
bool HasLetAHostWait(CKString const& address);  // in vain, within these ten minutes

}  // namespace drv
