#include "deviceinterface/printerattributes.h"

#include "base/exception.h"
#include "communications/commdll/devicememory.h"
#include "communications/commdll/http/dataservice.h"
#include "communications/commdll/lasterror.h"

namespace drv {

bool AskWhileAHostWaits(CKString const& address, platform::Event const& stop,
                        std::function<bool(KHttp& service)> const& ask) {
    constexpr std::uint32_t kLongestMs = 3000;  // by https, then by http
    DeviceMemory failures(u"LastFailedDataService");
    if (failures.HasFailedRecently(address)) return false;
    KHttp service(&stop, kLongestMs, 0);
    auto& errors = CErrorMap::GetInstance();
    errors.SetErrorCode(0);
    if (ask(service)) return true;
    // A service may also begin an answer and never end it.
    bool const isSilent = service.GetStatusCode() == 0 || errors.HasTimedOut();
    if (isSilent && !stop.IsSet()) failures.KeepFailure(address);
    return false;
}

bool AskForAttributes(KHttp& service, CKString const& address, CKString const& names, ByteBuffer& answer,
                      MicrosoftXmlParser& document) try {
    if (!AskDataService(service, address, "get-printer-attributes", "requested-attributes", names, answer))
        return false;
    document.parse(answer.getLpbyte(), answer.size());
    auto const root = document.getDocument().GetDocumentElement();
    return root.Exists() && root.GetName().CompareNoCase("html") != 0;
} catch (ExceptionXml const&) {
    return false;
}

}  // namespace drv
