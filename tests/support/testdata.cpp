#include "support/testdata.h"

#include <fstream>
#include <iterator>
#include <stdexcept>

std::string GetTestDataPath(std::string const& name) { return TEST_DATA "/" + name; }

std::string ReadTestData(std::string const& name) {
    std::ifstream file(GetTestDataPath(name), std::ios::binary);
    if (!file) throw std::runtime_error("tests/data has no " + name);
    return {std::istreambuf_iterator<char>(file), {}};
}
