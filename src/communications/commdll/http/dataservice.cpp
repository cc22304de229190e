#include "communications/commdll/http/dataservice.h"

#include "base/format.h"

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

}  // namespace drv
