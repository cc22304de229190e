// Runs the tests of one library with a state folder of their own.
#include <gtest/gtest.h>

#include "support/statefolder.h"

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    OwnStateFolder const folder;
    return RUN_ALL_TESTS();
}
