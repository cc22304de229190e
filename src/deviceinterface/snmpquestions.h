// What DeviceStatusSNMP asks a printer, with one source for each question. They run in the background and
// answer false when the printer hasn't told everything; then what was known stays.
#pragma once

#include <map>
#include <span>
#include <vector>

#include "communications/commdll/snmp/walk.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "deviceinterface/printerstatus.h"

namespace drv {

class ProductData;

// Values of "kdrv-printer-controller-family".
consteval tagValueEnum ControllerFamily(std::string_view name) {
    return ValueNamed(FeatureNamed("kdrv-printer-controller-family"), name);
}
inline constexpr tagValueEnum kQuillon = ControllerFamily("kdrv-quillon");
inline constexpr tagValueEnum kBrackwell = ControllerFamily("kdrv-brackwell");
inline constexpr tagValueEnum kRavmon = ControllerFamily("kdrv-ravmon");
inline constexpr tagValueEnum kPellam = ControllerFamily("kdrv-pellam");

// A printer, for one run of questions.
class SnmpPrinter {
public:
    // All of these must outlive it. An empty community stands for the usual one.
    SnmpPrinter(CKString const& address, CKString const& community, ProductData const& product,
                tagValueEnum family, platform::Event const& stop);

    // Asks for all objects together. Those that the printer lacks stay without a value, and cost one more
    // exchange for each object, but only once where all later rows lack them, too: ask for rare ones apart.
    // False when the printer doesn't answer as it should.
    bool Ask(std::span<SimpleOID> objects);
    // The action is called again and again while the printer leaves a question unanswered.
    void SetWhileSilent(std::function<void()> const& action) { transaction_.SetWhileSilent(action); }
    bool IsThere() { return transaction_.IsDeviceThere(address_); }
    SnmpWalk Walk(std::u16string_view column) { return SnmpWalk(transaction_, address_, column); }

    ProductData const& GetProduct() const noexcept { return product_; }
    tagValueEnum GetFamily() const noexcept { return family_; }

private:
    bool AskAlone(SimpleOID& object);

    CKString const& address_;
    ProductData const& product_;
    tagValueEnum const family_;
    CSNMPTransaction transaction_;
    std::map<CKString, std::int32_t> ends_;  // of columns, with the first row behind their last
};

// The format takes the numbers, as in "1.3.6.1.2.1.43.11.1.1.8.1.%d".
SimpleOID Object(char const* format, auto const&... numbers) {
    return SimpleOID(KelvoUtilities::SafeFormatString(format, numbers...).View());
}
// The last number of an identifier, which tells the row of a table.
std::int32_t GetRow(SimpleOID const& object);
// What is left, in per cent. Printers also tell -2 for an unknown amount and -3 for some: nothing comes of
// these, nor of a share of a capacity that nobody knows.
std::optional<std::int32_t> GetShare(std::int64_t level, std::int64_t capacity);

bool AskForAlerts(SnmpPrinter& printer, std::vector<AlertInfo>& alerts);
bool AskForToner(SnmpPrinter& printer, TonerLevels& toner);
bool AskForTrays(SnmpPrinter& printer, std::vector<TrayState>& trays);

}  // namespace drv
