// The registry's file with changed bytes. Of each three bytes of input two name a place and one the bits that
// change there. Whatever changed, the file stays usable, and what is written to it reads back.
#include <cstdlib>

#include "platform/files.h"
#include "platform/store.h"

namespace {

using namespace drv::platform;

std::filesystem::path File() { return StateFolder() / "examples.db"; }
std::u16string Key(int value) {
    return u"\\Software\\" + std::u16string(1, static_cast<char16_t>(u'a' + value % 4));
}
std::u16string Name(int value) { return std::u16string(3, static_cast<char16_t>(u'a' + value)); }

void WriteValues(std::uint32_t type) {
    Store store(File());
    for (int value = 0; value < 20; value += static_cast<int>(type))
        store.Write(Key(value), Name(value), type,
                    std::vector<std::uint8_t>(static_cast<std::size_t>(value), 1));
}

std::string WholeFile() {
    WriteValues(1);
    return ReadFile(File()).value();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size) {
    static std::string const whole = WholeFile();
    std::string bytes = whole;
    for (; size >= 3; data += 3, size -= 3)
        bytes[static_cast<std::size_t>(data[0] << 8 | data[1]) % bytes.size()] ^= static_cast<char>(data[2]);
    // Here stands the file's version. Files of later ones are left as they are.
    constexpr std::size_t kVersion = 60, kLength = 4;
    bytes.replace(kVersion, kLength, whole, kVersion, kLength);
    WriteFile(File(), bytes);

    WriteValues(7);
    Store store(File());
    for (int value = 0; value < 20; value += 7) {
        auto const read = store.Read(Key(value), Name(value));
        if (!read || read->type != 7 || read->bytes.size() != static_cast<std::size_t>(value)) std::abort();
    }
    std::filesystem::remove(File() += ".damaged1");
    return 0;
}
