// What printers have answered, kept for later starts: bytes with the time at which they came, for each
// printer, port and name. Any thread may make one and use it.
#pragma once

#include <chrono>
#include <optional>

#include "base/bytebuffer.h"
#include "platform/store.h"

namespace drv {

class DataCache {
public:
    DataCache(CKString const& printerName, CKString const& port);

    // These throw ExceptionDataCacheFailure when the cache can't be used.
    void SetCachedValue(CKString const& name, ByteBuffer const& bytes);
    struct Value {
        ByteBuffer bytes;
        std::chrono::seconds age;  // below 0 when the clock has been set back
    };
    std::optional<Value> GetCachedBytesValue(CKString const& name);

private:
    platform::Store store_;
    CKString key_;
};

}  // namespace drv
