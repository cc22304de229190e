// The sanitizers must really be in the build that is named after them.
#include <gtest/gtest.h>

#ifdef DRV_SANITIZED
TEST(SanitizedBuild, StopsAtBadMemoryAndUndefinedBehaviour) {
    EXPECT_DEATH(
        {
            int volatile* numbers = new int[4];
            delete[] numbers;
            static_cast<void>(numbers[0]);
        },
        "heap-use-after-free");
    EXPECT_DEATH(
        {
            int volatile largest = 0x7fffffff;
            largest = largest + 1;
        },
        "signed integer overflow");
}
#endif
