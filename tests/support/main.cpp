// Runs the tests of one library with an empty state folder, removed afterwards.
#include <cstdlib>
#include <filesystem>

#include <gtest/gtest.h>

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    auto pattern = (std::filesystem::temp_directory_path() / "drvtest.XXXXXX").string();
    if (!mkdtemp(pattern.data())) return 1;
    setenv("DRV_ROOT", pattern.c_str(), 1);
    int const result = RUN_ALL_TESTS();
    std::error_code ignored;
    std::filesystem::remove_all(pattern, ignored);
    return result;
}
