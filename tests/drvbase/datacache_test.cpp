// What printers have answered, kept for later starts.
#include "base/datacache.h"

#include <filesystem>

#include <gtest/gtest.h>

#include "base/exception.h"
#include "platform/clock.h"
#include "platform/files.h"

namespace drv {

TEST(DataCache, KeepsBytesAndTheirAgeForEachPrinterAndPort) {
    using namespace std::chrono_literals;
    auto const now = platform::Now();
    // The clock stands still from here on, so the age below is exactly 90 seconds and doesn't
    // depend on how long the test runs.
    platform::FixNow(now);
    DataCache cache("\\\\server\\Office", "10.0.0.5");
    cache.SetCachedValue("status", ByteBuffer("old", 3));
    cache.SetCachedValue("status", ByteBuffer("a\0b", 3));
    cache.SetCachedValue("empty", ByteBuffer());
    platform::FixNow(now + 90s);
    // A second object reads what the first has written, so the values are kept outside the object.
    // It gets the later of the two values set for the key.
    auto const value = DataCache("\\\\server\\Office", "10.0.0.5").GetCachedBytesValue("status");
    ASSERT_TRUE(value);
    EXPECT_EQ(value->bytes, ByteBuffer("a\0b", 3));
    EXPECT_EQ(value->age, 90s);
    // An empty value was stored and is found, unlike a key that was never set.
    EXPECT_EQ(cache.GetCachedBytesValue("empty")->bytes, ByteBuffer());

    EXPECT_FALSE(cache.GetCachedBytesValue("other"));
    EXPECT_FALSE(DataCache("\\\\server\\Office", "10.0.0.6").GetCachedBytesValue("status"));
    EXPECT_FALSE(DataCache("Office", "").GetCachedBytesValue("status"));
}

TEST(DataCache, SaysWhenItCannotBeUsed) {
    // A folder in the place of the database file makes it impossible to open. Both calls must
    // throw then, as a missing value would tell the caller that the cache works.
    std::filesystem::create_directory(platform::StateFolder() / "cache.db");
    EXPECT_THROW(DataCache("Office", "").SetCachedValue("status", {}), ExceptionDataCacheFailure);
    EXPECT_THROW(DataCache("Office", "").GetCachedBytesValue("status"), ExceptionDataCacheFailure);
}

}  // namespace drv
