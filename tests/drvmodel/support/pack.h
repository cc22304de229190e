// Packs with descriptions of printers, as tests need them.
#pragma once

#include <string>
#include <vector>

namespace drv {

// A cabinet that isn't compressed.
inline std::string MakeCabinet(std::vector<std::pair<std::string, std::string>> const& files) {
    // Writes the lowest byte first, as the format wants it: 300 in two bytes becomes 0x2C, 0x01.
    auto const number = [](std::size_t value, int size) {
        std::string bytes;
        for (int i = 0; i < size; ++i) bytes += static_cast<char>(value >> 8 * i);
        return bytes;
    };
    constexpr std::size_t kHeaderSize = 36, kFolderSize = 8, kAnyTime = 0x60005a21;
    std::string list, content;
    for (auto const& [name, bytes] : files) {
        // The second number is the file's offset in the joined content, so it must be read before
        // the bytes are appended. The first file starts at 0, the second at the length of the
        // first.
        list += number(bytes.size(), 4) + number(content.size(), 4) + number(0, 2) + number(kAnyTime, 4) +
                number(0x20, 2) + name + '\0';
        content += bytes;
    }
    // Everything goes into one data block. Its packed and unpacked sizes are equal, and with two
    // bytes each they can't express more than 65535.
    std::string const block = number(0, 4) + number(content.size(), 2) + number(content.size(), 2) + content;
    std::size_t const listAt = kHeaderSize + kFolderSize, blockAt = listAt + list.size();
    return "MSCF" + number(0, 4) + number(blockAt + block.size(), 4) + number(0, 4) + number(listAt, 4) +
           number(0, 4) + number(0x103, 2) + number(1, 2) + number(files.size(), 2) + number(0, 6) +
           number(blockAt, 4) + number(1, 2) + number(0, 2) + list + block;
}

inline std::string MakePack(std::string const& version) {
    return MakeCabinet({{"product.ini", "pack-version = " + version + "\n"}, {"settings.ini", "copies = 1"}});
}

}  // namespace drv
