// Settings files: each name and value stands in its own line.
#include "platform/inifile.h"

#include <cstdlib>

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    std::string_view const text(reinterpret_cast<char const*>(data), size);
    int last = 0;
    for (auto const& line : drv::platform::ReadIniLines(text)) {
        if (line.number <= last || (line.name + line.value.value_or("")).find('\n') != std::string::npos)
            std::abort();
        last = line.number;
    }
    return 0;
}
