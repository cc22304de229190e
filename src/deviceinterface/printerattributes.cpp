#include "deviceinterface/printerattributes.h"

#include "base/exception.h"

namespace drv {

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
