#include "deviceinterface/devicestatussnmp.h"

#include "base/product.h"
#include "communications/commdll/discovery/printingdevice.h"
#include "deviceinterface/snmpquestions.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kSpace = FeatureNamed("kdrv-saved-job-disk-avail");

tagValueEnum GetFamily(ProductData const& product) {
    tagValueEnum const family{product.GetControllerFamily()};
    return family == kPellam ? kBrackwell : family;
}

// Space for jobs that are saved on the printer. Without an answer, what was known stays.
void AskForSavedJobSpace(SnmpPrinter& printer, CKString const& sysObjectId, tagValueEnum& space) {
    if (printer.GetFamily() == kQuillon) {
        space = ValueNamed(kSpace, "disk-space-ample");
        return;
    }
    bool const isPellam = tagValueEnum{printer.GetProduct().GetControllerFamily()} == kPellam;
    // Printers of others haven't got the object. One that was silent when the model started may have it.
    bool const isOfOtherMaker = !sysObjectId.IsBlank() && !PrintingDevice::IsKelvoDevice(sysObjectId);
    if (printer.GetFamily() == kRavmon || isPellam || isOfOtherMaker) {
        space = kUnspecified;
        return;
    }
    SimpleOID level(u"1.3.6.1.4.1.32473.8.74.6.2.1.7.22.600.348.1");
    if (!printer.Ask({&level, 1})) return;
    if (level.type == kSnmpNull) {
        if (space == PrinterStatus::kNotTold) space = kUnspecified;
        return;
    }
    auto const left = static_cast<std::uint32_t>(level.number);
    space = left <= 1   ? ValueNamed(kSpace, "disk-space-too-low")
            : left <= 3 ? ValueNamed(kSpace, "disk-space-warning")
                        : ValueNamed(kSpace, "disk-space-ample");
}

void AskForLocation(SnmpPrinter& printer, CKString& location) {
    SimpleOID answer(u"1.3.6.1.2.1.1.6.0");
    if (printer.Ask({&answer, 1}) && answer.type != kSnmpNull) location = answer.text;
}

constexpr bool (*kTables[])(SnmpPrinter&, PrinterStatus&) = {
    [](SnmpPrinter& printer, PrinterStatus& status) { return AskForAlerts(printer, status.alerts); },
    [](SnmpPrinter& printer, PrinterStatus& status) { return AskForToner(printer, status.toner); },
    [](SnmpPrinter& printer, PrinterStatus& status) { return AskForTrays(printer, status.trays); },
};

}  // namespace

DeviceStatusSNMP::DeviceStatusSNMP(CKString sysObjectId, CKString readCommunity, std::uint64_t queryMask)
    : DeviceStatus(queryMask, !sysObjectId.IsBlank()),
      sysObjectId_(std::move(sysObjectId)),
      readCommunity_(std::move(readCommunity)) {}

bool DeviceStatusSNMP::Update(PrinterStatus& status) {
    CKString const product = GetProduct().GetPrinterProductUniqueId();
    for (char const* const silent : {"EM7", "EM7R", "OSIL", "ARFO", "PUNO"})
        if (product == silent) return false;
    SnmpPrinter printer(GetPort(), readCommunity_, GetProduct(), GetFamily(GetProduct()), GetStopEvent());
    printer.SetWhileSilent([&] { TellSoFar(status); });
    bool isComplete = true;
    for (auto const& ask : kTables) {
        if (!QueriesStatus()) break;
        bool isAnswered = ask(printer, status);
        if (!isAnswered) {  // a question may have got lost, together with its repetition
            if (!printer.IsThere()) return false;
            isAnswered = ask(printer, status);
        }
        if (isAnswered) status.kbdsReply.clear();  // which is older
        isComplete = isComplete && isAnswered;
    }
    if (QueriesStatus() && printer.GetFamily() != kQuillon && printer.GetFamily() != kRavmon)
        AskForLocation(printer, status.location);
    AskForSavedJobSpace(printer, sysObjectId_, status.savedJobDiskSpace);
    return isComplete;
}

}  // namespace drv
