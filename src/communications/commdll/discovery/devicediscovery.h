// Finds printers in the background and reports each address once. The object belongs to the program that
// searches; its callback runs on threads of the search, one call at a time. The destructor ends the search
// and waits for its threads, so it must not run inside the callback.
#pragma once

#include <deque>
#include <functional>
#include <list>
#include <memory>
#include <set>
#include <thread>

#include "communications/commdll/discovery/modelstodiscover.h"
#include "communications/commdll/networkinterfaces.h"
#include "platform/sync.h"

namespace drv {

class DeviceDiscovery {
public:
    enum DiscoveryCallbackType : std::int32_t {
        DISCOVERY_DEVICE_FOUND = 0,
        DISCOVERY_COMPLETE = 1,        // without a device
        DISCOVERY_WALKUP_INSTALL = 2,  // a user asked for it at the printer
    };
    // The receiver owns the device and gives it back to ReleaseObject.
    using DiscoveryCallback = void (*)(DiscoveryCallbackType type, PrintingDevice* device, void* context);

    DeviceDiscovery() = default;
    virtual ~DeviceDiscovery();
    DeviceDiscovery(DeviceDiscovery const&) = delete;
    DeviceDiscovery& operator=(DeviceDiscovery const&) = delete;

    // Says what to search for; starts nothing, and isn't called while a search runs. An empty community
    // stands for the usual one.
    void Initialize(void* context, DiscoveryCallback callback,
                    std::vector<PrintingDevice::DiscoveryTypes> const& kinds, ModelsToDiscover const& models,
                    CKString const& community, PrintingDevice::PDLs language);

    void DiscoverLocalDevices();
    // Sweep the networks of the printers that are installed already, or a given one, if sweeps are wanted.
    bool ExtendSearchAutomatically();  // false when no network was found
    void ExtendSearchToNetwork(CKString const& mask, CKString const& address);

    // Answers printers at which a user asks for this computer, until one is to be installed.
    void StartListeningForWalkup();
    void StopListeningForWalkup();

    void ShutDown();  // for good: nothing is reported any more
    static void ReleaseObject(PrintingDevice* device) { delete device; }

protected:
    // Reads addresses from a file on a removable drive until the search is shut down. Nothing here starts it.
    void DiscoverThumbDriveContent();

private:
    using Networks = std::vector<_NetworkAttributes>;
    using Work = std::function<void()>;

    struct Search {
        Work work;
        bool owesCompletion;
        bool done = false;
        std::thread thread = {};
    };

    int Start(std::vector<Work> const& works, bool oweCompletion = true);  // how many have a thread
    void ForgetEndedSearches();
    void Run(Search& search);
    void SendCompletionNotification(Search& search);
    void SendNotificationsToCallback(DiscoveryCallbackType type, PrintingDevice const& device,
                                     platform::Event const& stop);

    void DiscoverUsb();
    void DiscoverSNMPBroadcast(Networks const& networks);
    void DiscoverUsingNetworkSweep(Networks const& networks);
    void SweepIfWanted(Networks const& networks);
    void ListenForWalkup(platform::Event const& stop);

    // Leaves the devices of wanted models whose address is new.
    void ReconcileDiscoveredPrinters(std::vector<PrintingDevice>& devices);
    bool ValidateNetworkPrinter(PrintingDevice& device, platform::Event const& stop) const;
    // Has them checked side by side: one that answers late or never shall not hide the others.
    void ReportNewPrinters(std::vector<PrintingDevice>& devices);
    void CheckDevices();

    CKString community_;
    ModelsToDiscover models_;
    std::vector<PrintingDevice::DiscoveryTypes> kinds_;
    PrintingDevice::PDLs language_ = PrintingDevice::kAnyPdl;
    DiscoveryCallback callback_ = nullptr;
    void* context_ = nullptr;

    platform::ReentrantMutex lock_;  // held during callbacks, which may start and stop searches
    platform::Event stop_;
    std::set<CKString> reported_;  // addresses
    std::deque<PrintingDevice> unchecked_;
    int checkers_ = 0;  // searches that take devices from there
    std::list<Search> searches_;
    bool completionIsDue_ = false;
    std::shared_ptr<platform::Event> listenerStop_;  // of the newest listener; each has its own
};

}  // namespace drv
