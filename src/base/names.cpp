#include "base/names.h"

namespace drv {

CKString KelvoUtilities::ConvertPrinterNameToRegistryKey(CKString const& printerName) {
    CKString key = printerName;
    key.Replace("\\", ",");
    return key;
}

CKString KelvoUtilities::EncodeURI(CKString const& text, std::string_view others) {
    constexpr std::string_view kPlain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
    CKString encoded;
    for (unsigned char const byte : text.ToUtf8()) {
        auto const character = static_cast<char>(byte);
        if (kPlain.find(character) != kPlain.npos || others.find(character) != others.npos)
            encoded += static_cast<char16_t>(byte);
        else
            encoded += SafeFormatString("%%%02X", byte);
    }
    return encoded;
}

}  // namespace drv
