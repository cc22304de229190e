// The files that tests read: those in tests/data/.
#pragma once

#include <string>

std::string GetTestDataPath(std::string const& name);
std::string ReadTestData(std::string const& name);  // fails loudly when there is no such file
