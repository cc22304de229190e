#include "communications/commdll/devicetext.h"

namespace drv {

CKString TextFromDevice(std::string_view bytes) {
    // A text that the device has cut to its field may end within a letter, which has up to four bytes. Only
    // letters that are whole tell that it is UTF-8.
    for (std::size_t cut = 0; cut < 4 && cut <= bytes.size(); ++cut) {
        std::string_view const kept = bytes.substr(0, bytes.size() - cut);
        CKString const decoded(kept);
        bool const hasLetters = decoded.View().size() < kept.size();
        if (decoded.Find(u'\xfffd') == CKString::kNotFound && (cut == 0 || hasLetters)) return decoded;
    }
    std::u16string text;
    for (unsigned char const byte : bytes) text += static_cast<char16_t>(byte);
    return text;
}

}  // namespace drv
