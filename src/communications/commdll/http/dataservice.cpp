#include "communications/commdll/http/dataservice.h"

#include "base/format.h"
#include "communications/commdll/devicememory.h"
#include "communications/commdll/lasterror.h"

namespace drv {

bool AskDataService(KHttp& http, CKString const& address, CKString const& operation,
                    CKString const& parameter, CKString value, ByteBuffer& reply) {
    CKString format = "application/octet-stream";
    KHttp::UnderscoreEncodeStringForUseAsUrlParameter(format);
    value.Replace(u"%", u"%25");  // which stays as it is in a path
    KHttp::UnderscoreEncodeStringForUseAsUrlParameter(value);
    auto const path = KelvoUtilities::SafeFormatString(
        "%s?attributes-charset=utf-8&attributes-natural-language=en-us&document-format=%s&%s=%s", operation,
        format, parameter, value);
    http.SetLongestReply(KHttp::kLongestMessage);
    reply.clear();
    return http.DownloadHttpContent(address, path, reply, true, nullptr, nullptr) == HTTP_REQ_OK &&
           !reply.empty();
}

bool AskWhileAHostWaits(CKString const& address, platform::Event const* stop,
                        std::function<bool(KHttp& service)> const& ask, std::uint32_t longestMs) {
    if (HasLetAHostWait(address)) return false;
    KHttp service(stop, longestMs, 0);
    if (ask(service)) return true;
    // A service may also begin an answer and never end it.
    bool const isSilent = service.GetStatusCode() == 0 || CErrorMap::GetInstance().HasTimedOut();
    if (isSilent && !(stop && stop->IsSet())) DeviceMemory(kSilentDataServices).KeepFailure(address);
    return false;
}

bool HasLetAHostWait(CKString const& address) {
    return DeviceMemory(kSilentDataServices).HasFailedRecently(address);
}

}  // namespace drv
