#include "communications/commdll/discovery/devicediscovery.h"

#include <fstream>
#include <utility>

#include "communications/commdll/devicememory.h"
#include "communications/commdll/discovery/networksearch.h"
#include "communications/commdll/settings.h"
#include "communications/commdll/usb/usbdiscovery.h"
#include "platform/spooler.h"

namespace drv {

using platform::Event;

namespace {

// What goes wrong, in the host's callback too, ends this step and neither the search nor the host.
template <class Step>
void Contain(Step const& step) {
    try {
        step();
    } catch (...) {
    }
}

}  // namespace

void DeviceDiscovery::Initialize(void* context, DiscoveryCallback callback,
                                 std::vector<PrintingDevice::DiscoveryTypes> const& kinds,
                                 ModelsToDiscover const& models, CKString const& community,
                                 PrintingDevice::PDLs language) {
    context_ = context;
    callback_ = callback;
    kinds_ = kinds;
    models_ = models;
    community_ = community;
    language_ = language;
}

void DeviceDiscovery::ShutDown() {
    std::lock_guard const hold(lock_);
    stop_.Set();
    if (listenerStop_) listenerStop_->Set();
}

DeviceDiscovery::~DeviceDiscovery() {
    ShutDown();
    for (auto& search : searches_)
        if (search.thread.joinable()) search.thread.join();
}

// What is searched, and where

void DeviceDiscovery::DiscoverLocalDevices() {
    auto const networks = NetworkInterfaces::Refresh();  // the computer may have moved since the last search
    std::vector<Work> works;
    for (auto const kind : kinds_) {
        if (kind == PrintingDevice::kUsb) works.push_back([this] { DiscoverUsb(); });
        if (kind == PrintingDevice::kSnmpBroadcast)
            works.push_back([this, networks] { DiscoverSNMPBroadcast(networks); });
        if (kind == PrintingDevice::kNetworkSweep)
            works.push_back([this, networks] { DiscoverUsingNetworkSweep(networks); });
    }
    Start(works);
}

// One sweep for each time that the kind was asked for.
void DeviceDiscovery::SweepIfWanted(Networks const& networks) {
    auto const count = std::count(kinds_.begin(), kinds_.end(), PrintingDevice::kNetworkSweep);
    std::vector<Work> const sweeps(static_cast<std::size_t>(count),
                                   [this, networks] { DiscoverUsingNetworkSweep(networks); });
    Start(sweeps);
}

void DeviceDiscovery::ExtendSearchToNetwork(CKString const& mask, CKString const& address) {
    SweepIfWanted({{.address = address, .mask = mask}});
}

bool DeviceDiscovery::ExtendSearchAutomatically() {
    Networks networks;
    std::set<CKString> known;  // by their broadcast addresses
    for (auto const& printer : platform::ListPrinters()) {
        if (CKString(printer.monitor).CompareNoCase("TCPMON.DLL") != 0) continue;
        if (stop_.IsSet()) return false;
        PrintingDevice device;
        if (!device.GetIdentification(printer.address, true, true, false, community_, &stop_)) continue;
        // A part of the printer that isn't connected has the mask 0.0.0.0: the whole Internet. No network
        // has one that leaves more than 24 bits open.
        if (!CIPAddress::ValidateIPFormat(device.subnetMask, IP_VERSION_4, true) ||
            !device.subnetMask.StartsWith(u"255."))
            continue;
        if (known.insert(CIPAddress::CreateBroadcastOrMulticast(device.address, device.subnetMask)).second)
            networks.push_back({.address = device.address, .mask = device.subnetMask});
    }
    if (networks.empty()) return false;
    SweepIfWanted(networks);
    return true;
}

// Threads and their reports

// All are recorded before the first one starts: a quick one must not take itself for the last.
int DeviceDiscovery::Start(std::vector<Work> const& works, bool oweCompletion) {
    std::lock_guard const hold(lock_);
    ForgetEndedSearches();
    std::vector<Search*> added;
    for (auto const& work : works) added.push_back(&searches_.emplace_back(Search{work, oweCompletion}));
    int started = 0;
    for (auto* search : added) {
        try {
            search->thread = std::thread([this, search] { Run(*search); });
            ++started;
        } catch (std::system_error const&) {  // there is no thread left: this search finds nothing
            SendCompletionNotification(*search);
        }
    }
    return started;
}

void DeviceDiscovery::ForgetEndedSearches() {
    for (auto search = searches_.begin(); search != searches_.end();) {
        // One that is done has nothing left to do but to return, unless it is calling from its last callback.
        bool const isOver = search->done && search->thread.get_id() != std::this_thread::get_id();
        if (isOver && search->thread.joinable()) search->thread.join();
        search = isOver ? searches_.erase(search) : std::next(search);
    }
}

void DeviceDiscovery::Run(Search& search) {
    Contain(search.work);
    Contain([&] { SendCompletionNotification(search); });
}

void DeviceDiscovery::SendCompletionNotification(Search& search) {
    std::lock_guard const hold(lock_);
    search.done = true;
    completionIsDue_ |= search.owesCompletion;
    auto const done = [](Search const& one) { return one.done; };
    if (!std::all_of(searches_.begin(), searches_.end(), done) || !std::exchange(completionIsDue_, false))
        return;
    if (callback_ && !stop_.IsSet()) callback_(DISCOVERY_COMPLETE, nullptr, context_);
}

void DeviceDiscovery::SendNotificationsToCallback(DiscoveryCallbackType type, PrintingDevice const& device,
                                                  Event const& stop) {
    std::lock_guard const hold(lock_);
    if (callback_ && !stop.IsSet()) callback_(type, new PrintingDevice(device), context_);
}

void DeviceDiscovery::ReconcileDiscoveredPrinters(std::vector<PrintingDevice>& devices) {
    std::lock_guard const hold(lock_);
    models_.ValidateDiscoveredPrintingDevices(devices);
    std::erase_if(devices, [this](PrintingDevice const& device) {
        return !device.address.IsEmpty() && !reported_.insert(device.address).second;
    });
}

bool DeviceDiscovery::ValidateNetworkPrinter(PrintingDevice& device, Event const& stop) const {
    return device.GetIdentification(false, false, true, community_, &stop) && !stop.IsSet() &&
           device.IsPrinter(community_, &stop) && !stop.IsSet() &&
           (language_ == PrintingDevice::kAnyPdl || device.SupportsPDL(language_, community_, &stop));
}

void DeviceDiscovery::ReportNewPrinters(std::vector<PrintingDevice>& devices) {
    constexpr int kMostCheckers = 64;
    std::lock_guard const hold(lock_);
    if (stop_.IsSet()) return;  // the destructor may be waiting for the threads that there are
    ReconcileDiscoveredPrinters(devices);
    std::move(devices.begin(), devices.end(), std::back_inserter(unchecked_));
    auto const wanted = std::min(unchecked_.size(), static_cast<std::size_t>(kMostCheckers - checkers_));
    checkers_ += Start(std::vector<Work>(wanted, [this] { CheckDevices(); }), false);
}

void DeviceDiscovery::CheckDevices() {
    DeviceMemory::Together const writes;
    while (true) {
        PrintingDevice device;
        {
            std::lock_guard const hold(lock_);
            if (unchecked_.empty() || stop_.IsSet()) {
                --checkers_;
                return;
            }
            device = std::move(unchecked_.front());
            unchecked_.pop_front();
        }
        Contain([&] {
            PrintingDevice::ForgetFailure(device.address);  // it has just answered, or somebody has listed it
            if (ValidateNetworkPrinter(device, stop_) && models_.IsWanted(device))
                SendNotificationsToCallback(DISCOVERY_DEVICE_FOUND, device, stop_);
        });
    }
}

// How each kind finds devices

void DeviceDiscovery::DiscoverUsb() {
    std::vector<PrintingDevice> devices;
    USBDiscovery().DiscoverDevices(devices);
    ReconcileDiscoveredPrinters(devices);
    for (auto const& device : devices)
        Contain([&] { SendNotificationsToCallback(DISCOVERY_DEVICE_FOUND, device, stop_); });
}

void DeviceDiscovery::DiscoverSNMPBroadcast(Networks const& networks) {
    for (auto const& network : networks) {
        NetworkBroadcast broadcast(network, community_, stop_);
        for (int pass = 0; pass < 3 && !stop_.IsSet(); ++pass) {
            auto devices = broadcast.Ask();
            ReportNewPrinters(devices);
        }
    }
}

void DeviceDiscovery::DiscoverUsingNetworkSweep(Networks const& networks) {
    // The second pass finds printers that were asleep in the first.
    for (int pass = 0; pass < 2; ++pass) {
        for (auto const& network : networks) {
            NetworkSweep sweep(network, community_, stop_);
            for (std::vector<PrintingDevice> devices; sweep.AskNextBatch(devices);)
                ReportNewPrinters(devices);
        }
    }
}

void DeviceDiscovery::DiscoverThumbDriveContent() {
    constexpr std::size_t kLargestFile = 1024 * 1024;
    auto const files = CKString(GetCommSetting("discovery-files")).Tokenize(u';');
    do {
        for (auto file : files) {
            std::ifstream stream(file.Trim().ToUtf8());
            if (!stream) continue;
            std::string addresses(kLargestFile, '\0');
            stream.read(addresses.data(), kLargestFile);
            addresses.resize(static_cast<std::size_t>(stream.gcount()));
            std::vector<PrintingDevice> devices;
            for (auto address : CKString(addresses).Tokenize(u','))
                devices.emplace_back().address = address.Trim();
            ReportNewPrinters(devices);
            break;
        }
    } while (!stop_.Wait(std::chrono::seconds(1)));
}

}  // namespace drv
