#include "base/datacache.h"

#include <cstring>

#include "base/exception.h"
#include "base/names.h"
#include "platform/clock.h"
#include "platform/files.h"

namespace drv {

namespace {

// A value begins with the time at which it was stored, in seconds since 1970.
using Seconds = std::int64_t;

}  // namespace

DataCache::DataCache(CKString const& printerName, CKString const& port)
    : store_(platform::StateFolder() / "cache.db"),
      key_(KelvoUtilities::ConvertPrinterNameToRegistryKey(printerName) + u'\\' +
           KelvoUtilities::ConvertPrinterNameToRegistryKey(port)) {}

void DataCache::SetCachedValue(CKString const& name, ByteBuffer const& bytes) try {
    Seconds const now = platform::Now().time_since_epoch().count();
    ByteBuffer value(&now, sizeof now);
    value.append(bytes.View());
    store_.Write(key_.View(), name.View(), 0, {value.getLpbyte(), value.size()});
} catch (platform::StoreFailure const& failure) {
    Throw<ExceptionDataCacheFailure>("DataCache::SetCachedValue", failure.what());
}

std::optional<DataCache::Value> DataCache::GetCachedBytesValue(CKString const& name) try {
    auto const stored = store_.Read(key_.View(), name.View());
    Seconds time;
    if (!stored || stored->bytes.size() < sizeof time) return {};
    std::memcpy(&time, stored->bytes.data(), sizeof time);
    if (time < 0) return {};
    return Value{ByteBuffer(stored->bytes.data() + sizeof time, stored->bytes.size() - sizeof time),
                 platform::Now().time_since_epoch() - std::chrono::seconds(time)};
} catch (platform::StoreFailure const& failure) {
    Throw<ExceptionDataCacheFailure>("DataCache::GetCachedBytesValue", failure.what());
}

}  // namespace drv
