#include "communications/commdll/devicetext.h"

namespace drv {

CKString TextFromDevice(std::string_view bytes) {
    CKString const decoded(bytes);
    if (decoded.Find(u'\xfffd') == CKString::kNotFound) return decoded;
    std::u16string text;
    for (unsigned char const byte : bytes) text += static_cast<char16_t>(byte);
    return text;
}

}  // namespace drv
