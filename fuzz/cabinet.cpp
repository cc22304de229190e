// The packs in which descriptions of printers come, and their names.
#include <cstdint>

#include "base/cabinet.h"
#include "deviceinterface/compatibilitypack.h"

using namespace drv;

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    std::string_view const bytes(reinterpret_cast<char const*>(data), size);
    ReadCabinet(bytes);
    PackName const name(bytes);
    IsVersionNewer(name.version, bytes);
    return 0;
}
