// Cabinets: the files of a folder, packed into one as Windows programs do it. Any thread may read one.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace drv {

struct PackedFile {
    std::string name;  // as it stands there: it may hold folders, and lead anywhere
    std::string bytes;
};

// All files, in their order. Nothing when one of them is damaged, or when they are larger than any
// description of a printer.
std::optional<std::vector<PackedFile>> ReadCabinet(std::string_view bytes);

}  // namespace drv
