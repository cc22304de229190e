#include "base/names.h"

namespace drv {

CKString KelvoUtilities::ConvertPrinterNameToRegistryKey(CKString const& printerName) {
    CKString key = printerName;
    key.Replace("\\", ",");
    return key;
}

CKString KelvoUtilities::EncodeURI(CKString const& text) {
    constexpr std::string_view kPlain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~";
    CKString encoded;
    for (unsigned char const byte : text.ToUtf8()) {
        if (kPlain.find(static_cast<char>(byte)) != kPlain.npos)
            encoded += static_cast<char16_t>(byte);
        else
            encoded += SafeFormatString("%%%02X", byte);
    }
    return encoded;
}

}  // namespace drv
