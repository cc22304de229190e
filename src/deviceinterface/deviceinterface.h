// One printer, for as long as a data model is alive. It finds out which printer that is, brings what its
// description says into the model, has the printer asked for the rest in the background, and sees to the
// settings that concern the device.
//
//   DeviceInterface device("Office", "10.0.0.5", handle, DeviceInterface::kFullBidi, 2, product, "public");
//   std::vector<DataSource*> sources{&device};  // others may follow
//   model.PopulateFromSourceData(sources, true);
//
// The host owns it and uses it on the model's thread only. It comes before the model's texts, as it may find
// another description, and may go before the model or after it. When it goes, it waits for its readers. Once
// the model has gone, the host pumps no messages before this has gone, too: they would reach the model.
#pragma once

#include "base/observer.h"
#include "deviceinterface/autoconfig.h"
#include "deviceinterface/dataservicereaders.h"
#include "deviceinterface/devcapinterface.h"
#include "deviceinterface/devicestatus.h"
#include "deviceinterface/lanfaxpasscodehandler.h"

namespace drv {

class EventNotification;
class FeatureIdWithContext;
class ListOfFeaturesRef;

class DeviceInterface final : public IObserver, public DataSource {
public:
    // How much the printer is asked.
    enum BidiFlag : std::int32_t {
        kNoBidi = 0,
        kFullBidi = 1,
        kLimitedBidi = 2,  // the model starts with what is known, and nobody follows the printer's state
    };

    // Waits until the printer has said who it is: some seconds where nobody answers, but once in ten minutes
    // only. The handle is that of an installed printer, or null. queryMask: see DeviceStatus. When the
    // printer turns out to be of another model, the product describes that one from now on. It must outlive
    // this.
    DeviceInterface(CKString printerName, CKString port, void* printerHandle, BidiFlag bidi,
                    std::uint64_t queryMask, ProductData& product, CKString readCommunity);

    CKString const& GetPort() const noexcept { return port_; }
    CKString const& GetName() const noexcept { return printerName_; }
    CKString const& GetModelName() const noexcept { return modelName_; }  // that the printer has told
    bool IsValid() const noexcept { return device_ == Device::kAttached; }
    bool DoesPrinterTrackJobs() const { return IsValid() && product_.DoesPrinterTrackJobs(); }

    // How often the printer is asked for its state. Answers what held before.
    std::chrono::milliseconds SetRefreshInterval(std::chrono::milliseconds interval);
    // Now. The model gets everything again, also what it has heard before: a host that has loaded a state,
    // which brings back an older one of the printer, calls this then.
    void ForcedRefreshDeviceStatus();
    // Sets again what the printer has told of its installed options, after a host has reset them.
    void UpdateDataModelWithAutoConfigInfo();
    // Has the printer's paper library written to the file, and waits for that. Otherwise the file stays as it
    // was.
    bool GetStockLibraryDataFromDevice(CKString const& path);

    void ProvideAdditionalDataSourceObjects(std::vector<DataSource*>& sources) override;
    void RegisterForIntegrateSourceDataChanges(DataModelObserverInterfaces& observers) override;
    void SaveSourceDataIntegratorInterfacesReferenceForUpgradeHandling(
        SourceDataIntegratorInterfaces& integrator) override {
        integrator_ = &integrator;
    }
    void IntegrateSourceData(SourceDataIntegratorInterfaces& integrator) override;
    void RegisterForCurrentSettingsChanges(DataModelObserverInterfaces& observers) override;
    void SaveFeatureServicesReferenceForUpgradeHandling(FeatureServices& services) override {
        services_ = &services;
    }
    void UpdateCurrentSettings(FeatureServices& services) override;

    void ProcessNotification(INotification const& notification, unsigned priority) override;

private:
    using Clock = std::chrono::steady_clock;

    enum class Device {
        kAttached,
        kOfUnknownModel,  // nothing describes it
        kNotFound,        // or not looked for
    };

    // It is asked, and hasn't said who it is.
    bool IsSilent() const { return device_ == Device::kNotFound && bidi_ != kNoBidi && !port_.IsBlank(); }

    void FindDevice();
    void StartReaders();
    void StartRestrictions();

    // currentsettings.cpp
    void SetWebLinks();
    void SetConnection();
    void SetDeviceRecord();
    void SetTrimming();

    void SetAddress();  // stocklibrary.cpp

    // events.cpp
    void ProcessEvent(EventNotification const& event);
    void ProcessAnswer();
    void ProcessChange(tagFeatureEnum setting);
    void ProcessChangeOfDefaults(tagFeatureEnum setting);
    void CopyInstallableOption(ListOfFeaturesRef const& settings, tagFeatureEnum option) const;
    void InitializeDriverColorFeatures();
    void SetRefreshRate();
    void SetColorPrivilege();
    void SetTabMargin();
    void UpdateLANFaxRegistryInfo();

    bool IsSupported(FeatureIdWithContext const& setting) const;

    CKString const printerName_;
    CKString const port_;
    void* const printerHandle_;
    BidiFlag const bidi_;
    std::uint64_t const queryMask_;
    ProductData& product_;
    CKString const readCommunity_;

    Clock::time_point const start_ = Clock::now();
    Device device_ = Device::kNotFound;
    CKString modelName_;
    CKString sysObjectId_;
    std::chrono::milliseconds refreshInterval_ = std::chrono::seconds(3);

    DataModelObserverInterfaces* observers_ = nullptr;  // while the model starts, as the next
    SourceDataIntegratorInterfaces* integrator_ = nullptr;
    FeatureServices* services_ = nullptr;

    DevCapInterface capabilities_;
    AutoConfig autoConfig_;
    AutoConfigKBDS autoConfigKbds_;
    DeviceCapabilitiesKBDS capabilitiesKbds_;
    ContextBasedRestrictions restrictions_;
    bool areRestrictionsStarted_ = false;
    std::unique_ptr<DeviceStatus> status_;  // null when nobody follows the printer's state
    std::unique_ptr<LanFaxPasscodeHandler> faxPasscode_;
};

}  // namespace drv
