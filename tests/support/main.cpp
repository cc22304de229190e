// Runs tests of one library with a state folder of their own, in UTC and without a language. Each test needs
// a process of its own, as ctest gives it: many remember things for the rest of the process, as a driver
// does. So start one at a time:
//
//   build/release/bin/drvmodel_tests --gtest_filter=FeatureId.SeesAListValuedFeatureFromOutside
#include <gtest/gtest.h>

#include <cstdlib>

#include "support/statefolder.h"

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    setenv("TZ", "UTC", 1);
    setenv("LC_ALL", "C", 1);
    OwnStateFolder const folder;
    return RUN_ALL_TESTS();
}
