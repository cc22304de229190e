// The papers that a printer knows by name. A client of another maker, which is written in Java, asks it for
// them.
#include "base/format.h"
#include "communications/commdll/ipaddress.h"
#include "communications/commdll/settings.h"
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/featureref/valuefeaturerefs.h"
#include "datamodel/notifications/notification.h"
#include "datamodel/transactions/transactionmanager.h"
#include "deviceinterface/deviceinterface.h"
#include "platform/files.h"
#include "platform/process.h"
#include "platform/temporaryfolder.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kAddress = FeatureNamed("kdrv-device-bidi-ip-address");

}  // namespace

// The printer is asked by it, its file of papers named, and its web pages linked. A state may have brought
// another printer's, or come from a version that had none.
void DeviceInterface::SetAddress() {
    if (!services_) return;
    TransactionRef const transaction = services_->GetOpenDeviceTransactionRef();
    auto address = services_->GetStringFeature(kAddress);
    if (!port_.IsBlank()) {
        integrator_->GetCapabilitiesIntegrator().AddSupportedFeature({}, kAddress, kMergeItems);
        address.SetValue(port_);
    } else if (address.IsSpecified()) {
        address.SetIsSpecified(false);
    }
    SetWebLinks();
}

bool DeviceInterface::GetStockLibraryDataFromDevice(CKString const& path) {
    constexpr std::chrono::seconds kLongest(45);
    std::string const& client = GetCommSetting("paper-client");
    std::string const& java = GetCommSetting("java");
    CKString address;
    if (!services_ || client.empty()) return false;
    if (!services_->GetStringFeature(kAddress).GetValue(address) || address.IsBlank()) return false;
    CKString url = KelvoUtilities::SafeFormatString("http://%s", address);
    CIPAddress::WrapIPv6URLIfNeeded(&url);

    // Nobody else writes here, so what is here afterwards is this printer's answer.
    platform::TemporaryFolder const folder;
    if (folder.GetPath().empty()) return false;
    auto const answer = folder.GetPath() / "NGStockLibrary.kcp";
    auto const archives =
        platform::JoinPaths({".", "drvippa.jar", "drvippb.jar", "drvippc.jar", "drvippd.jar", "drvippe.jar"});
    auto const end = platform::RunProgram(
        {.file = java.empty() ? "java" : java,
         .arguments = {"-cp", archives, client, "999", url.ToUtf8(), "-l", "0", "-o", "2", answer.string()},
         .folder = platform::LibraryFolder()},
        kLongest);
    if (end == platform::ProgramEnd::kNotStarted)
        services_->ProcessEvent(EventNotification(EVENT_JAVA_VIRTUAL_MACHINE_NOT_INSTALLED));
    if (end != platform::ProgramEnd::kFinished) return false;
    auto const papers = platform::ReadFile(answer);
    return papers && !papers->empty() && platform::WriteFile(platform::PathFromText(path.View()), *papers);
}

}  // namespace drv
