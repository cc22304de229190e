// What people write about a printer: whatever it is, the document made of it can be read.
#include "base/xml.h"
#include "deviceinterface/devcapinterface.h"

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    std::string_view const text(reinterpret_cast<char const*>(data), size);
    auto const settings = drv::ReadDescribedSettings(text, "settings.ini");
    drv::MicrosoftXmlParser parser("settings.ini", false);
    if (!settings.document.empty()) parser.parse(settings.document.getLpbyte(), settings.document.size());
    return 0;
}
