#include "communications/commdll/devicememory.h"

#include <cstring>

#include "base/environment.h"
#include "base/exception.h"
#include "platform/clock.h"

namespace drv {

DeviceMemory::DeviceMemory(CKString const& subject, RegistryRoot root)
    : key_(RegistryKey(root), u"Software\\Kelvo\\utility\\" + subject) {}

RegistryRoot DeviceMemory::OwnRoot() {
    return DriverLoadedContext::IsSpoolerContext() ? RegistryRoot::kLocalMachine : RegistryRoot::kCurrentUser;
}

std::optional<std::int32_t> DeviceMemory::Recall(CKString const& address) const try {
    std::int32_t number;
    auto const bytes = key_.GetBytesValue(address, {});
    if (bytes.size() != sizeof number) return {};
    std::memcpy(&number, bytes.getLpbyte(), sizeof number);
    return number;
} catch (ExceptionRegistryRequest const&) {
    return {};
}

void DeviceMemory::Keep(CKString const& address, std::int32_t number, Format format) try {
    if (format == kNumber)
        key_.SetLongValue(address, number);
    else
        key_.SetBytesValue(address, ByteBuffer(&number, sizeof number));
} catch (ExceptionRegistryRequest const&) {
}

void DeviceMemory::Forget(CKString const& address) try {
    key_.DeleteValue(address);
} catch (ExceptionRegistryRequest const&) {
}

void DeviceMemory::KeepFailure(CKString const& address) {
    Keep(address, static_cast<std::int32_t>(platform::Now().time_since_epoch().count()), kNumber);
}

bool DeviceMemory::HasFailedRecently(CKString const& address) {
    constexpr std::int64_t kPause = 600;  // seconds
    auto const failed = Recall(address);
    if (!failed) return false;
    std::int64_t const passed =
        platform::Now().time_since_epoch().count() - static_cast<std::uint32_t>(*failed);
    if (passed >= 0 && passed <= kPause) return true;  // the clock may have been set back since
    Forget(address);
    return false;
}

}  // namespace drv
