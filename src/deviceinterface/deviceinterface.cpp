// Which printer it is, who asks it, and what the model gets from its description.
#include "deviceinterface/deviceinterface.h"

#include "base/executioncontext.h"
#include "communications/commdll/devicememory.h"
#include "communications/commdll/discovery/printingdevice.h"
#include "datamodel/datamodeldll/capabilities/icapabilitiesintegrator.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/datamodeldll/services/sourcedataintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "deviceinterface/devicestatuskbds.h"
#include "deviceinterface/devicestatussnmp.h"
#include "deviceinterface/mpkupdatehandler.h"
#include "deviceinterface/productcodes.h"
#include "deviceinterface/productintegration.h"

namespace drv {

DeviceInterface::DeviceInterface(CKString printerName, CKString port, void* printerHandle, BidiFlag bidi,
                                 std::uint64_t queryMask, ProductData& product, CKString readCommunity)
    : printerName_(std::move(printerName)),
      port_(std::move(port)),
      printerHandle_(printerHandle),
      bidi_(bidi),
      queryMask_(queryMask),
      product_(product),
      readCommunity_(std::move(readCommunity)),
      autoConfig_(readCommunity_) {
    ExecutionContextLifetime const context({31518, "DeviceInterface::DeviceInterface"});
    if (bidi_ != kNoBidi && !port_.IsBlank()) FindDevice();
    // Packs for all products may bring a newer description of this one, too.
    if (!IsValid() && MPKUpdateHandler("", product_).CheckForAndInstallMPKUpdates(false, nullptr)) {
        if (printerHandle_) product_.Initialize(printerHandle_, "", kModelOfTheInstalledPrinter);
        ProductData found;
        if (device_ == Device::kOfUnknownModel &&
            found.Initialize(printerHandle_, sysObjectId_, kModelOfTheAttachedDevice)) {
            device_ = Device::kAttached;
            product_ = std::move(found);
        }
    }
    capabilities_.Initialize(product_);
    StartReaders();
    faxPasscode_ = std::make_unique<LanFaxPasscodeHandler>(product_, IsValid() ? port_ : CKString());
}

void DeviceInterface::FindDevice() {
    PrintingDevice device;
    if (!device.GetIdentification(port_, false, false, true, readCommunity_)) return;
    modelName_ = device.model;
    sysObjectId_ = device.objectId;
    ProductData found;
    auto const describe = [&] {
        return found.Initialize(printerHandle_, sysObjectId_, kModelOfTheAttachedDevice);
    };
    bool isDescribed = describe();
    // The universal driver gets descriptions for the devices that it meets, the others newer ones.
    bool const mayGetPack =
        isDescribed || (device.IsKelvoDevice() &&
                        ProductData(printerHandle_).GetInstalledProductUniqueId() == kUniversalDriver);
    if (mayGetPack && MPKUpdateHandler(sysObjectId_, isDescribed ? product_ : found)
                          .CheckForAndInstallMPKUpdates(false, nullptr))
        isDescribed = describe();
    device_ = isDescribed ? Device::kAttached : Device::kOfUnknownModel;
    if (isDescribed) product_ = std::move(found);
}

// A printer that is there is asked before the model starts, unless little is to be asked. For one that
// doesn't answer, its last answers stand in. A host waits for a slow one once in ten minutes; otherwise the
// answers reach the model when they come. To find it and its description may have taken all the time.
void DeviceInterface::StartReaders() {
    constexpr std::chrono::milliseconds kLongestStart{5500}, kSlow{1500};
    if (!product_.IsInitialized()) return;  // nobody knows what to ask
    if (!IsValid() && !IsSilent()) {
        // What the description takes for installed. Only this model is asked all the same.
        bool const isAsked = product_.GetModelName() == "kdrv-upd-family_m";
        return autoConfig_.Initialize(ThreadedBidi::kCacheFirst, isAsked ? port_ : CKString(), product_);
    }
    StartRestrictions();
    DeviceMemory slowPrinters(u"LastSlowAnswers");
    bool const waits = IsValid() && bidi_ == kFullBidi && !slowPrinters.HasFailedRecently(port_);
    auto const begin = Clock::now(), end = std::max(start_ + kLongestStart, begin + kSlow);
    for (ThreadedBidi* const reader :
         std::initializer_list<ThreadedBidi*>{&autoConfigKbds_, &capabilitiesKbds_, &autoConfig_}) {
        auto const left = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now());
        reader->Initialize(waits ? ThreadedBidi::kOnceAndWait : ThreadedBidi::kCacheFirst, port_, product_,
                           std::max(left, left.zero()));
    }
    if (waits && Clock::now() - begin > kSlow) slowPrinters.KeepFailure(port_);

    CKString const code = product_.GetPrinterProductUniqueId();
    if (bidi_ != kFullBidi || code == "VIZA" || code == "FEMO") return;
    if (product_.GetInfo(kDataService).IsBlank())
        status_ = std::make_unique<DeviceStatusSNMP>(sysObjectId_, readCommunity_, queryMask_);
    else
        status_ = std::make_unique<DeviceStatusKBDS>(sysObjectId_, readCommunity_, queryMask_);
    status_->SetRefreshRate(refreshInterval_);
    status_->Initialize(ThreadedBidi::kRepeatedly, port_, product_);
}

// They hold also for those who have their printer asked for nothing else.
void DeviceInterface::StartRestrictions() {
    if (!std::exchange(areRestrictionsStarted_, true))
        restrictions_.Initialize(ThreadedBidi::kCacheFirst, port_, product_);
}

std::chrono::milliseconds DeviceInterface::SetRefreshInterval(std::chrono::milliseconds interval) {
    if (status_) status_->SetRefreshRate(interval);
    return std::exchange(refreshInterval_, interval);
}

void DeviceInterface::ForcedRefreshDeviceStatus() {
    SetAddress();
    if (!status_) return;
    status_->UpdateDataModelAgain();
    status_->UpdateImmediately();
}

void DeviceInterface::UpdateDataModelWithAutoConfigInfo() {
    SetAddress();
    autoConfig_.UpdateDataModelAgain();
    autoConfigKbds_.UpdateDataModelAgain();
    if (status_) status_->UpdateDataModelAgain();  // which tells of the storage for jobs
}

void DeviceInterface::ProvideAdditionalDataSourceObjects(std::vector<DataSource*>& sources) {
    sources.insert(sources.end(), {&autoConfigKbds_, &capabilitiesKbds_, &restrictions_, faxPasscode_.get()});
    if (status_) sources.push_back(status_.get());
}

void DeviceInterface::IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) {
    IntegrateProductDescription(integrator, &product_, capabilities_);
}

bool DeviceInterface::IsSupported(FeatureIdWithContext const& setting) const {
    return services_->IsFeatureSupported(setting);
}

}  // namespace drv
