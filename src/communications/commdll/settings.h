// What this library is told by its installation and not by its code: secrets that devices share with it,
// hosts of services, certificate authorities. They stand in drvlink.ini beside the library, and the one in
// the state folder goes before it; share/drvlink.ini names and explains them all. No text for people, log or
// exception may hold their values.
#pragma once

#include <string>
#include <string_view>

namespace drv {

// Empty when there is no such setting. The file is read once in a process, and any thread may ask.
std::string const& GetCommSetting(std::string_view name);

}  // namespace drv
