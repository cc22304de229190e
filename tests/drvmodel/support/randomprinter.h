// Printers made at random: which settings there are, which of them must have a value, which value is the
// usual one, and three to ten rules on values that don't go together. The usual values break none.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace drv {

struct Exclusion {
    std::string path, value, otherPath, otherValue;
};

// Any line and any exclusion may be left out: without its settings, a rule does nothing.
struct RandomPrinter {
    std::string types;                  // of paper, the usual one first
    std::vector<std::string> settings;  // lines of "settings.ini"
    std::vector<Exclusion> exclusions;

    explicit RandomPrinter(unsigned seed);
    // The description of the printer, with what every printer has.
    void Write(std::filesystem::path const& folder) const;
    std::string GetText() const;
};

}  // namespace drv
