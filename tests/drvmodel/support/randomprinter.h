// Printers made at random: which settings there are, which of them must have a value, which value is the
// usual one, and three to ten rules between them. The usual values never break a rule.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace drv {

// Each is a line of "settings.ini", or a rule. Any of them may be left out: rules without their settings do
// nothing.
using PrinterLines = std::vector<std::string>;

PrinterLines MakeRandomPrinter(unsigned seed);
// Writes the description of the printer, with what every printer has.
void WritePrinter(std::filesystem::path const& folder, PrinterLines const& lines);

}  // namespace drv
