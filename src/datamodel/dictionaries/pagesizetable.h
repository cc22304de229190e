// The built-in page sizes. A dictionary always holds the first two, and the others when it is asked for all.
#pragma once

#include <span>

#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

// The units in which a size is shown.
inline constexpr tagValueEnum kMillimetres = ValueNamed(FeatureNamed("kdrv-units"), "drv-units-millimeters");
inline constexpr tagValueEnum kInches = ValueNamed(FeatureNamed("kdrv-units"), "drv-units-inches");

struct PageSides {
    int width, length;  // micrometres
    tagValueEnum displayUnits;
};

struct PageSizeRow {
    tagValueEnum value;  // among those of "kdrv-media-size-option"
    PageSides sides;
    PageSizeTypeEnum type;
    char const* adobeName;
    char const* msOptionName;  // among the page media sizes of print schemas
    bool isPredefinedMsOptionName;
    int msId;  // the number of the system's form, 0 when it has none
};

inline constexpr std::size_t kSmallestPageSizeTable = 2;
std::span<PageSizeRow const> PageSizeRows() noexcept;

}  // namespace drv
