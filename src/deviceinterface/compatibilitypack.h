// A compatibility pack brings the description of one product (see base/product.h) to where a driver lacks it
// or has an older one. It is a cabinet, named after the product, the platform that it is for, and its
// version:
//   EC20_3.8_1.2.3.4.cab
#pragma once

#include <string>
#include <string_view>

namespace drv {

struct PackName {
    explicit PackName(std::string_view location);  // a path or a URL; all is empty when it names no pack

    std::string product;
    std::string platform;
    std::string version;
};

// Versions have four numbers. A newer one is less in none of them: 2.0.0.0 isn't newer than 1.2.3.4.
bool IsVersionNewer(std::string_view version, std::string_view than);

// Replaces the product's description. A pack that is damaged, describes nothing, or has files for other
// folders changes nothing.
bool InstallPack(std::string const& product, std::string_view cabinet);
void DeleteUnfinishedPacks();  // that were being unpacked when their process was killed

}  // namespace drv
