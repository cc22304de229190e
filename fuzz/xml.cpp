// XML documents: what was read and written is read and written the same again. The first time, texts that
// control characters leave empty are still written.
#include <cstdlib>

#include "base/exception.h"
#include "base/xml.h"

namespace {

using namespace drv;

struct Written final : XmlOutputCallback {
    void Write(char const* bytes, std::size_t length) override { text.append(bytes, length); }
    std::string text;
};

std::string ReadAndWrite(void const* bytes, std::size_t length) {
    MicrosoftXmlParser parser("example", false);
    parser.parse(bytes, length);
    Written written;
    parser.convertToXmlStream(written);
    return written.text;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    std::string written;
    try {
        written = ReadAndWrite(data, size);
    } catch (ExceptionXml const&) {
        return 0;
    }
    std::string const again = ReadAndWrite(written.data(), written.size());
    if (again != written && ReadAndWrite(again.data(), again.size()) != again) std::abort();
    return 0;
}
