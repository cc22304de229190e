// What is wrong with a printer.
#include "deviceinterface/snmpquestions.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kSeverity = FeatureNamed("alert-severity-level");
constexpr tagValueEnum kCritical = ValueNamed(kSeverity, "critical");
constexpr tagValueEnum kWarning = ValueNamed(kSeverity, "warning");
constexpr tagValueEnum kInfo = ValueNamed(kSeverity, "info");

tagValueEnum GetSeverity(std::int32_t reported) {
    constexpr std::int32_t kReportedCritical = 3;
    if (reported == kReportedCritical) return kCritical;
    return reported > kReportedCritical ? kWarning : kInfo;
}

// As the standard MIB of hosts numbers the states of devices and of printers.
tagValueEnum GetSeverity(std::int32_t deviceState, std::int32_t printerState) {
    enum DeviceState { kUnknown = 1, kRunning, kReportsWarning, kTesting, kDown };
    bool const isAtWork = printerState >= 3 && printerState <= 5;  // idle, printing, warming up
    switch (deviceState) {
        case kUnknown:
            return printerState == 6 ? kCritical : kInfo;
        case kReportsWarning:
        case kTesting:
            return isAtWork ? kWarning : kInfo;
        case kDown:
            return kCritical;
        default:
            return kInfo;
    }
}

// The bits of the detected error state: bit 0 is the highest of the first byte.
enum ErrorBit {
    kNoPaper = 1,
    kNoToner = 3,
    kDoorOpen,
    kJammed,
    kOffline,
    kInputTrayMissing = 8,
    kOutputFull = 12,
    kInputTrayEmpty
};

struct ErrorAlert {
    std::initializer_list<ErrorBit> bits;
    tagValueEnum severity;
};

// A printer that lists nothing serious still says how it is.
bool AddSummary(SnmpPrinter& printer, std::vector<AlertInfo>& alerts) {
    SimpleOID objects[] = {SimpleOID(u"1.3.6.1.2.1.25.3.2.1.5.1"), SimpleOID(u"1.3.6.1.2.1.25.3.5.1.1.1"),
                           SimpleOID(u"1.3.6.1.2.1.25.3.5.1.2.1")};
    auto const& [deviceState, printerState, errors] = objects;
    if (!printer.Ask(objects)) return false;
    alerts.push_back({GetSeverity(deviceState.number, printerState.number), {}, {}});
    auto const hasError = [&](ErrorBit bit) { return (errors.text[bit / 8] & 0x80 >> bit % 8) != 0; };
    for (auto const& [bits, severity] : {ErrorAlert{{kNoPaper, kInputTrayEmpty}, kWarning},
                                         {{kOffline}, kCritical},
                                         {{kNoToner}, kWarning},
                                         {{kDoorOpen}, kCritical},
                                         {{kJammed}, kCritical},
                                         {{kInputTrayMissing}, kWarning},
                                         {{kOutputFull}, kCritical}})
        if (std::ranges::any_of(bits, hasError)) alerts.push_back({severity, {}, {}});
    return true;
}

}  // namespace

bool AskForAlerts(SnmpPrinter& printer, std::vector<AlertInfo>& alerts) {
    constexpr std::size_t kMost = 200;  // more than anybody reads
    std::vector<AlertInfo> found;
    SnmpWalk severities = printer.Walk(u"1.3.6.1.2.1.43.18.1.1.2.1");
    while (SimpleOID const* const severity = found.size() < kMost ? severities.Next() : nullptr) {
        SimpleOID description = Object("1.3.6.1.2.1.43.18.1.1.8.1.%d", GetRow(*severity));
        if (!printer.Ask({&description, 1})) return false;
        found.push_back({GetSeverity(severity->number), description.text, {}});
    }
    if (severities.HasFailed()) return false;
    auto const isSerious = [](AlertInfo const& alert) { return alert.severity != kInfo; };
    if (printer.GetFamily() != kQuillon && std::ranges::none_of(found, isSerious) &&
        !AddSummary(printer, found))
        return false;
    alerts = std::move(found);
    return true;
}

}  // namespace drv
