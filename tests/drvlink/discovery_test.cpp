/*
 * Checks the search for printers, from the filters and datagrams beneath it to whole searches
 * against simulated devices. Most tests run in a private network, start SNMP printers at chosen
 * addresses and let a Search turn each callback into a string that the test waits for. Sweep,
 * broadcast, model list and walk-up messages are also driven directly, without callbacks. Devices
 * have to answer before a search starts, and they are declared before it so that they outlive it.
 * What earlier questions left in DeviceMemory can matter too, so some tests fill or read it.
 */
#include "communications/commdll/discovery/devicediscovery.h"

#include <gtest/gtest.h>

#include <atomic>
#include <fstream>

#include "communications/commdll/devicememory.h"
#include "communications/commdll/discovery/networksearch.h"
#include "communications/commdll/discovery/walkup.h"
#include "drvlink/support/httpserver.h"
#include "drvlink/support/network.h"
#include "drvlink/support/snmpdevice.h"
#include "drvlink/support/stopwatch.h"
#include "platform/files.h"

namespace drv {

namespace {

using Kinds = std::vector<PrintingDevice::DiscoveryTypes>;
using namespace std::chrono_literals;

constexpr char kModelId[] = "1.3.6.1.4.1.32473.2.3";

struct Printer : SnmpDevice {
    explicit Printer(std::string const& address = "0.0.0.0") : SnmpDevice(address) {
        values = {{"1.3.6.1.2.1.1.2.0", SnmpValue::Identifier(kModelId)},
                  {"1.3.6.1.2.1.1.4.0", SnmpValue::Text("contact")},
                  {"1.3.6.1.2.1.1.5.0", SnmpValue::Text("name")},
                  {"1.3.6.1.2.1.1.6.0", SnmpValue::Text("location")},
                  {"1.3.6.1.2.1.25.3.2.1.3.1", SnmpValue::Text("Kelvo R418, 2 trays")},
                  {"1.3.6.1.2.1.43.5.1.1.1.1", SnmpValue::Integer(1)}};
    }
};

// A search, and what it has reported: the addresses, "complete" and "install <address>".
class Search : public DeviceDiscovery {
public:
    explicit Search(Kinds const& kinds, ModelsToDiscover const& models = {}, CKString const& community = "",
                    PrintingDevice::PDLs language = PrintingDevice::kAnyPdl) {
        Initialize(this, &Search::Report, kinds, models, community, language);
    }
    // Has to happen here and not only in the base class: the mutex, the condition and the list are
    // destroyed right after this body, and a late Report would still use them.
    ~Search() override { ShutDown(); }
    using DeviceDiscovery::DiscoverThumbDriveContent;

    // All reports, once this one has come so many times or the time is over.
    std::vector<std::string> WaitFor(std::string const& report, int times = 1) {
        // The count covers all reports since the search was made, not since this call, so a second
        // end is awaited with times = 2. When the time runs out the list is returned as it is, and
        // the caller's comparison fails and shows it.
        std::unique_lock hold(mutex_);
        changed_.wait_for(hold, 20s,
                          [&] { return std::count(reports_.begin(), reports_.end(), report) >= times; });
        return reports_;
    }
    // Zero occurrences are always reached, so this takes a copy under the lock without waiting.
    std::vector<std::string> Reports() { return WaitFor("", 0); }

private:
    // Gets the Search back through the context pointer, as the callback is a plain function. The
    // device belongs to the callback and is released here, after its address has been copied.
    static void Report(DiscoveryCallbackType type, PrintingDevice* device, void* context) {
        auto& search = *static_cast<Search*>(context);
        std::lock_guard const hold(search.mutex_);
        // The end is told apart first because it comes without a device, whose address must not be
        // read then.
        search.reports_.push_back(type == DISCOVERY_COMPLETE         ? "complete"
                                  : type == DISCOVERY_WALKUP_INSTALL ? "install " + device->address.ToUtf8()
                                                                     : device->address.ToUtf8());
        ReleaseObject(device);
        search.changed_.notify_all();
    }

    std::mutex mutex_;
    std::condition_variable changed_;
    std::vector<std::string> reports_;
};

}  // namespace

using Discovery = PrivateNetwork;

TEST(ModelsToDiscover, KeepsDevicesOfTheWantedModels) {
    ModelsToDiscover models;
    std::vector<PrintingDevice> devices(1);
    models.ValidateDiscoveredPrintingDevices(devices);
    EXPECT_EQ(devices.size(), 1u) << "no list wants all";

    // Only the first nine components of the object ID count, which here leaves
    // 1.3.6.1.4.1.32473.2.3. So a device ending in 2.3.1 fits although the list says 2.3.99, and
    // one ending in 2.4 doesn't.
    models.AddModelIfUnique({.modelName = "Kelvo R418",
                             .modelAttribute = "color",
                             .usbVendorId = "1A2B",
                             .usbProductId = "00ff",
                             .objectId = "1.3.6.1.4.1.32473.2.3.99",
                             .componentsToCompare = 9});
    struct Case {
        PrintingDevice::DiscoveryTypes foundBy;
        char const *vendor, *product, *model, *objectId;
        bool isWanted;
    };
    // By USB, vendor, product and model must all fit; hex digits may differ in case and the
    // maker's name may be absent. On the network a fitting object ID or name is enough. A device
    // with no known origin is dropped even if its name fits.
    for (auto const& c : {Case{PrintingDevice::kUsb, "1a2b", "00FF", "R418", "", true},
                          Case{PrintingDevice::kUsb, "1a2b", "00FF", "R420", "", false},
                          Case{PrintingDevice::kUsb, "1a2b", "0001", "R418", "", false},
                          Case{PrintingDevice::kNetworkSweep, "", "", "", "1.3.6.1.4.1.32473.2.3.1", true},
                          Case{PrintingDevice::kSnmpBroadcast, "", "", "kelvo r418", "", true},
                          Case{PrintingDevice::kWalkup, "", "", "", "1.3.6.1.4.1.32473.2.4", false},
                          Case{PrintingDevice::kNotSet, "", "", "Kelvo R418", "", false}}) {
        devices.assign(1, {});
        devices[0].foundBy = c.foundBy;
        devices[0].usbVendorId = c.vendor;
        devices[0].usbProductId = c.product;
        devices[0].model = c.model;
        devices[0].objectId = c.objectId;
        models.ValidateDiscoveredPrintingDevices(devices);
        // The bool serves as the expected size: 1 if the device stays, 0 if it is removed.
        EXPECT_EQ(devices.size(), c.isWanted) << c.foundBy << " " << c.model << " " << c.objectId;
        // A USB printer brings no object ID, so it gets the shortened one of the list entry, and
        // the attribute with it.
        if (c.isWanted && c.foundBy == PrintingDevice::kUsb) {
            EXPECT_EQ(devices[0].model, "R418") << "what the printer says of itself stays";
            EXPECT_EQ(devices[0].modelAttribute, "color");
            EXPECT_EQ(devices[0].objectId, "1.3.6.1.4.1.32473.2.3");
        }
    }
}

// A device from a sweep may have neither name nor object ID yet. Validation keeps it, and IsWanted
// decides once the name is known, filling in the attribute on a match.
TEST(ModelsToDiscover, KeepsWhatMayTurnOutToBeWantedByName) {
    ModelsToDiscover models;
    _ModelToDiscover wanted;
    wanted.modelName = "Kelvo R418";
    wanted.modelAttribute = "color";
    models.AddModelIfUnique(wanted);
    std::vector<PrintingDevice> devices(1);
    devices[0].foundBy = PrintingDevice::kNetworkSweep;
    models.ValidateDiscoveredPrintingDevices(devices);
    ASSERT_EQ(devices.size(), 1u) << "it hasn't been asked";
    devices[0].model = "Kelvo R420";
    EXPECT_FALSE(models.IsWanted(devices[0]));
    devices[0].model = "Kelvo R418";
    EXPECT_TRUE(models.IsWanted(devices[0]));
    EXPECT_EQ(devices[0].modelAttribute, "color");
}

TEST(DeviceDiscovery, ReportsTheEndOnceHoweverQuickItComes) {
    for (int i = 0; i < 200; ++i) {
        // Three kinds that end almost at once compete to be the last one. Only one of them may
        // report the end, and the 200 rounds give a wrong order many chances to show.
        Search search({PrintingDevice::kUsb, PrintingDevice::kUsb, PrintingDevice::kUsb});
        search.DiscoverLocalDevices();
        ASSERT_EQ(search.WaitFor("complete"), std::vector<std::string>{"complete"});
    }
}

TEST_F(Discovery, GoesOnAfterACallbackThatThrows) {
    Printer const printer("10.0.0.5"), other("10.0.0.6");
    struct Calls {
        std::atomic<int> devices = 0;
        platform::Event completed;
    } calls;
    auto const report = [](DeviceDiscovery::DiscoveryCallbackType, PrintingDevice* device, void* context) {
        auto& [devices, completed] = *static_cast<Calls*>(context);
        // A null device marks the end. Counting and signalling come before the throw, as nothing
        // after it runs.
        device ? static_cast<void>(++devices) : completed.Set();
        // Also before the throw, or the device would never be released.
        DeviceDiscovery::ReleaseObject(device);
        throw std::runtime_error("the host's own");
    };
    DeviceDiscovery discovery;
    discovery.Initialize(&calls, report, {PrintingDevice::kNetworkSweep}, {}, "", PrintingDevice::kAnyPdl);
    discovery.ExtendSearchToNetwork("255.255.255.248", "10.0.0.1");
    // The exception for the first device must stop neither the second device nor the end from
    // being reported.
    EXPECT_TRUE(calls.completed.Wait(60s));
    EXPECT_EQ(calls.devices, 2);
}

TEST_F(Discovery, ASlowDeviceHidesNoOther) {
    // A computer that says by SNMP what it is, and nothing to whoever asks for its web pages.
    SnmpDevice computer("10.0.0.2");
    computer.values["1.3.6.1.2.1.1.2.0"] = SnmpValue::Identifier("1.3.6.1.4.1.8072.3.2.10");
    HttpServer const silent("10.0.0.2", [](HttpMessage const&) { return HttpAnswer{"", true}; });
    Printer const printer("10.0.0.3");
    Search search({PrintingDevice::kNetworkSweep});
    search.ExtendSearchToNetwork("255.255.255.248", "10.0.0.1");
    // The printer is reported while the computer's web pages are still awaited, so one slow device
    // doesn't hold up the others.
    EXPECT_EQ(search.WaitFor("10.0.0.3"), std::vector<std::string>{"10.0.0.3"});
    EXPECT_FALSE(DeviceMemory(u"LastFailedGetIdentification").Recall("10.0.0.2"))
        << "it is still being asked";
    EXPECT_EQ(search.WaitFor("complete"), (std::vector<std::string>{"10.0.0.3", "complete"}));
    // By the end the question to the computer has failed and is remembered under its address. The
    // computer itself is never reported.
    EXPECT_TRUE(DeviceMemory(u"LastFailedGetIdentification").Recall("10.0.0.2"));
}

TEST_F(Discovery, SweepAsksEveryHost) {
    Run("ip route add broadcast 10.0.1.255 dev d0");  // of a smaller network within the large one
    Printer const printers;
    platform::Event const stop;
    NetworkSweep sweep({.address = "10.0.2.9", .mask = "255.255.252.0"}, "", stop);
    std::vector<std::string> found;
    // AskNextBatch returns false when no hosts are left. Nothing removes duplicates from the list,
    // so a device handed out in two batches would fail the comparison.
    for (std::vector<PrintingDevice> devices; sweep.AskNextBatch(devices);)
        for (auto const& device : devices) found.push_back(device.address.ToUtf8());
    std::vector<std::string> hosts;
    for (int i = 1; i < 4 * 256 - 1; ++i)
        if (i % 256 && i != 0x1FF)
            hosts.push_back("10.0." + std::to_string(i / 256) + "." + std::to_string(i % 256));
    std::sort(hosts.begin(), hosts.end());
    std::sort(found.begin(), found.end());
    EXPECT_EQ(found, hosts);
}

TEST_F(Discovery, SweepGoesOnWhileHostsAreLookedFor) {
    // A list, because the printer is made inside the neighbour's callback but has to live until
    // the test ends.
    std::list<Printer> printers;
    OnNeighbour([&printers] {
        Run("ip addr add 10.0.0.125/22 dev d1");
        printers.emplace_back();
    });
    platform::Event const stop;
    // Requests of this size fill the socket before all hosts are asked.
    NetworkSweep sweep({.address = "10.0.0.1", .mask = "255.255.255.128"}, CKString(std::string(639, 'c')),
                       stop);
    // The answers don't matter here; the test counts what has arrived at the neighbour.
    for (std::vector<PrintingDevice> answered; sweep.AskNextBatch(answered);) {
    }
    auto const isAsked = [&] { return printers.front().Requests().size() == 2; };
    // Requests may still be under way when the sweep has ended, so they get up to ten seconds.
    for (int i = 0; i < 100 && !isAsked(); ++i) std::this_thread::sleep_for(100ms);
    EXPECT_TRUE(isAsked()) << "at both of its addresses";
}

TEST_F(Discovery, SweepTakesNothingFromOneDeviceForAnother) {
    Printer const printer("10.0.0.5");
    Printer odd("10.0.0.6");
    // A number where an identifier belongs, and it comes late. It must yield an empty object ID,
    // not the one just read from the other printer.
    odd.values["1.3.6.1.2.1.1.2.0"] = SnmpValue::Integer(1);
    odd.fault = [](SnmpMessage const&) { return SnmpDevice::kLate; };
    platform::Event const stop;
    NetworkSweep sweep({.address = "10.0.0.5", .mask = "255.255.255.252"}, "", stop);
    std::vector<PrintingDevice> devices;
    ASSERT_TRUE(sweep.AskNextBatch(devices));
    ASSERT_EQ(devices.size(), 2u);
    EXPECT_EQ(devices[0].objectId, kModelId);
    EXPECT_EQ(devices[1].objectId, "");
}

TEST_F(Discovery, ReportsAPrinterOnceAndTheEndLast) {
    // DiscoverLocalDevices gets no network from the test, so the interface is given a small one.
    // The local route makes all its addresses the computer's own, so that the printers can answer
    // there.
    Run("ip addr flush dev d0 && ip addr add 10.0.0.1/29 brd + dev d0 && ip route add local 10.0.0.0/29 dev "
        "lo");
    Printer const printer("10.0.0.5"), other("10.0.0.6");
    // The sweep is asked for twice, yet each printer may be reported only once.
    Search search({PrintingDevice::kNetworkSweep, PrintingDevice::kNetworkSweep, PrintingDevice::kUsb});
    search.DiscoverLocalDevices();
    // The list is copied as soon as the end is in it. A printer reported after the end would most
    // likely be missing here, which the sorting below could not hide.
    auto reports = search.WaitFor("complete");
    std::sort(reports.begin(), reports.end());
    EXPECT_EQ(reports, (std::vector<std::string>{"10.0.0.5", "10.0.0.6", "complete"}));
}

TEST_F(Discovery, SearchesTheNetworkThatTheComputerHasChangedTo) {
    // A search on the old network comes first, so that anything remembered from it would lead the
    // second search astray.
    Search({}).DiscoverLocalDevices();
    Run("ip addr flush dev d0 && ip addr add 10.0.8.1/29 dev d0 && ip route add local 10.0.8.0/29 dev lo");
    Printer const printer("10.0.8.5");
    Search search({PrintingDevice::kNetworkSweep});
    search.DiscoverLocalDevices();
    EXPECT_EQ(search.WaitFor("10.0.8.5"), std::vector<std::string>{"10.0.8.5"});
}

TEST_F(Discovery, FindsAPrinterThatWasOffWhenADialogAskedForIt) {
    // Failures are on record for both questions, as if the printer had been asked while it was
    // off. The sweep has to ask it again regardless.
    for (auto const* const question : {u"LastFailedGetIdentification", u"LastFailedDataService"})
        DeviceMemory(question).KeepFailure("10.0.0.5");
    Printer printer("10.0.0.5");
    printer.values.erase("1.3.6.1.2.1.25.3.2.1.3.1");  // only its data service says more of it
    HttpServer const service("10.0.0.5", [](HttpMessage const&) { return Reply(200, "<r/>"); });
    Search search({PrintingDevice::kNetworkSweep});
    search.ExtendSearchToNetwork("255.255.255.248", "10.0.0.1");
    EXPECT_EQ(search.WaitFor("complete"), (std::vector<std::string>{"10.0.0.5", "complete"}));
}

TEST_F(Discovery, HearsThoseWhoAnswerABroadcast) {
    std::list<Printer> printers;
    OnNeighbour([&printers] { printers.emplace_back(); });
    platform::Event const stop;
    NetworkBroadcast broadcast({.address = "10.0.0.1", .mask = "255.255.252.0"}, "", stop);
    auto const devices = broadcast.Ask();
    ASSERT_EQ(devices.size(), 1u);
    EXPECT_EQ(devices[0].address, "10.0.0.7");
    // The printer has no value for its mask, so this is the mask of the network that was asked.
    EXPECT_EQ(devices[0].subnetMask, "255.255.252.0");
    EXPECT_EQ(devices[0].objectId, kModelId);
    EXPECT_TRUE(broadcast.Ask().empty()) << "it has answered before";
}

TEST_F(Discovery, ShutDownEndsASweepAtOnce) {
    Printer const printer("10.0.0.5");
    // This search is shut down in the middle of its sweep and must then stay silent, with neither
    // the printer nor the end reported.
    Search search({PrintingDevice::kNetworkSweep});
    search.DiscoverLocalDevices();
    std::this_thread::sleep_for(100ms);
    Stopwatch const watch;
    {
        // The second search is ended by its destructor. The time measured covers its 100 ms of
        // running and the shutdown, so staying below 1500 ms shows that the batch was cut short.
        Search ended({PrintingDevice::kNetworkSweep});
        ended.DiscoverLocalDevices();
        std::this_thread::sleep_for(100ms);
    }
    EXPECT_LT(watch.Elapsed(), 1200ms) << "a batch takes 1500";
    search.ShutDown();
    std::this_thread::sleep_for(100ms);
    EXPECT_TRUE(search.Reports().empty());
}

TEST_F(Discovery, LeavesOutWhatIsNotWanted) {
    Printer copier("10.0.0.2"), printer("10.0.0.3"), scanner("10.0.0.4");
    for (auto* device : {&copier, &printer, &scanner}) {
        // The devices answer to this community, and the search below has to be given the same one.
        device->community = "office";
        // The type of a printer in the Host Resources MIB. All three devices claim it, so the type
        // alone can't tell them apart.
        device->values["1.3.6.1.2.1.25.3.2.1.2.1"] = SnmpValue::Identifier("1.3.6.1.2.1.25.3.1.5");
    }
    copier.values["1.3.6.1.2.1.43.15.1.1.2.1.1"] = SnmpValue::Integer(3);   // PCL
    printer.values["1.3.6.1.2.1.43.15.1.1.2.1.1"] = SnmpValue::Integer(6);  // PostScript
    // Removes the Printer MIB and all that sorts after it. The scanner still calls itself a
    // printer but has none of a printer's values.
    scanner.values.erase(scanner.values.lower_bound("1.3.6.1.2.1.43"), scanner.values.end());

    Search search({PrintingDevice::kNetworkSweep}, {}, "office", PrintingDevice::kPostScript);
    search.ExtendSearchToNetwork("255.255.255.248", "10.0.0.1");
    EXPECT_EQ(search.WaitFor("complete"), (std::vector<std::string>{"10.0.0.3", "complete"}));
    auto const asked = copier.Requests().size();
    search.ExtendSearchToNetwork("255.255.255.248", "10.0.0.1");
    search.StartListeningForWalkup();
    for (int i = 0; i < 200 && copier.Requests().size() < asked + 2; ++i) std::this_thread::sleep_for(100ms);
    // The loop above stops at the expected count; this pause gives a question too many the time to
    // arrive.
    std::this_thread::sleep_for(2s);  // the second sweep ends 1500 ms after its questions
    EXPECT_EQ(copier.Requests().size(), asked + 2) << "only by the two sweeps: it was rejected before";
    // Still the printer and the first end: the second sweep neither repeats the printer nor
    // completes while the listener runs.
    EXPECT_EQ(search.Reports().size(), 2u) << "a listener holds the end back";
    search.StopListeningForWalkup();
    EXPECT_EQ(search.WaitFor("complete", 2), (std::vector<std::string>{"10.0.0.3", "complete", "complete"}));
}

TEST_F(Discovery, SweepsTheNetworksOfInstalledPrinters) {
    Printer installed("10.0.0.2"), other("10.0.0.5"), unconnected("10.0.0.6");
    installed.values["1.3.6.1.2.1.25.3.2.1.2.4"] = SnmpValue::Identifier("1.3.6.1.2.1.25.3.1.3");
    installed.values["1.3.6.1.4.1.32473.8.64.4.2.1.7.4.22440000"] = SnmpValue::Text("255.255.255.248");
    unconnected.values = installed.values;
    Search search({PrintingDevice::kNetworkSweep});
    // No printer is installed yet, so there is no network to add.
    EXPECT_FALSE(search.ExtendSearchAutomatically());
    auto const folder = platform::StateFolder() / "printers";
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "c.ini") << "name = C\nmonitor = TCPMON.DLL\naddress = 10.0.0.6\n";
    // The first two masks would make a sweep of all addresses or half of them, and the third is no
    // mask at all. Each is refused, and the method returns false as nothing was added.
    for (char const* mask : {"0.0.0.0", "128.0.0.0", "printer.example"}) {
        unconnected.values["1.3.6.1.4.1.32473.8.64.4.2.1.7.4.22440000"] = SnmpValue::Text(mask);
        EXPECT_FALSE(search.ExtendSearchAutomatically()) << mask << " is the mask of no network";
    }
    std::ofstream(folder / "a.ini") << "name = A\nmonitor = tcpmon.dll\naddress = 10.0.0.2\n";
    // Installed, but not through the TCP monitor, so its address leads to no network.
    std::ofstream(folder / "b.ini") << "name = B\nmonitor = USBMON.DLL\naddress = 10.0.0.5\n";
    EXPECT_TRUE(search.ExtendSearchAutomatically());
    auto reports = search.WaitFor("complete");
    std::sort(reports.begin(), reports.end());
    EXPECT_EQ(reports, (std::vector<std::string>{"10.0.0.2", "10.0.0.5", "10.0.0.6", "complete"}));
}

TEST_F(Discovery, ReadsAddressesFromARemovableDrive) {
    auto const file = platform::StateFolder() / "list.txt";
    std::ofstream(platform::StateFolder() / "drvlink.ini")
        << "discovery-files = /nowhere;" << file.string() << "\n";
    // One address is listed twice, with and without a space after the comma, and must be reported
    // once. The path before this one in the setting doesn't exist and has to be passed over.
    std::ofstream(file) << "10.0.0.2, 10.0.0.2,10.0.0.3\n";
    Printer const printer("10.0.0.2"), other("10.0.0.3");
    Search search({});
    std::jthread const reader([&search] { search.DiscoverThumbDriveContent(); });
    search.WaitFor("10.0.0.2");
    auto reports = search.WaitFor("10.0.0.3");
    std::sort(reports.begin(), reports.end());
    EXPECT_EQ(reports, (std::vector<std::string>{"10.0.0.2", "10.0.0.3"}));
    // The thread is declared after the search and so is joined before the search's destructor
    // runs. Without this call the join could wait for a reader that has not yet been told to stop.
    search.ShutDown();
}

TEST(Walkup, ReadsWhatAPrinterAsksFor) {
    struct Case {
        std::string_view datagram;
        std::optional<WalkupType> type;
    };
    // The number between the tags decides. Text that doesn't start with a digit, such as "new", "
    // 2" or "-2", counts as a probe, while an unknown number, one too large or an empty text gives
    // nothing. Nothing is read either if the byte after the name isn't 1, or if the tags are
    // missing or in the wrong order.
    for (auto const& c :
         {Case{"kelvo\x01<type>0</type>", kWalkupProbe},
          Case{"kelvo\x01\x03x<type>2</type><user>", kWalkupInstall},
          Case{"kelvo\x01<type>new</type>", kWalkupProbe}, Case{"kelvo\x01<type> 2</type>", kWalkupProbe},
          Case{"kelvo\x01<type>17</type>", {}}, Case{"kelvo\x01<type>-2</type>", kWalkupProbe},
          Case{"kelvo\x02<type>0</type>", {}}, Case{"kelvo\x01<type></type>", {}},
          Case{"kelvo\x01</type><type>0", {}}, Case{"kelvo\x01<type>0", {}},
          Case{"kelvo\x01<type>99999999999</type>", {}}, Case{"kelvo\x01<ty", {}}, Case{"", {}}})
        EXPECT_EQ(ReadWalkupType(c.datagram), c.type) << c.datagram;
    // The literal is split because a hex escape takes in every hex digit after it: \x03 followed
    // directly by 3 would become one character. The closing zero is part of the datagram and is
    // added separately, as a string made from a literal ends before it.
    EXPECT_EQ(WalkupAnswer("jo"), std::string("kelvo\x01\x03"
                                              "3<type>1</type><user>jo</user>") +
                                      '\0');
    // Without a user name a fixed one takes its place, so the field is never empty.
    EXPECT_EQ(WalkupAnswer(""), std::string("kelvo\x01\x03"
                                            "3<type>1</type><user>WalkupInstall</user>") +
                                    '\0');
}

TEST_F(Discovery, AnswersAPrinterUntilItIsToBeInstalled) {
    std::ofstream(platform::StateFolder() / "session.ini") << "user-name = jo\n";
    std::list<Printer> printers;
    CKSocket printer;
    OnNeighbour([&] {
        printers.emplace_back();
        printer.Initialize(platform::kIPv4, platform::kDatagramSocket, platform::kUdp);
        printer.Bind("0.0.0.0", kWalkupPort);
    });
    CIPAddress computer("10.0.0.1");
    computer.SetPortW(kWalkupPort);
    auto const say = [&](std::string const& text) {
        printer.SendTo(text.data(), static_cast<int>(text.size()), 0, computer.GetSockAddr());
    };
    // True only if a datagram arrives within a second and is exactly the answer for the session's
    // user.
    auto const answers = [&] {
        RecvFromInfo answer;
        return printer.SelectForRead(1s) > 0 && printer.RecvFrom(&answer) > 0 &&
               answer.Data() == WalkupAnswer("jo");
    };

    DeviceMemory(u"LastFailedGetIdentification").KeepFailure("10.0.0.7");  // it was off before
    Search search({});
    search.StartListeningForWalkup();
    search.StartListeningForWalkup();  // takes the port over
    bool isAnswered = false;
    // A probe sent before the listener has its port is lost, so it is repeated up to 20 times.
    for (int i = 0; i < 20 && !isAnswered; ++i) {
        say("kelvo\x01<type>0</type>");
        isAnswered = answers();
    }
    EXPECT_TRUE(isAnswered);
    say("kelvo\x01<type>2</type>");
    // The message holds no address; the one reported is that of the neighbour that sent it,
    // despite the failure on record for it.
    EXPECT_EQ(search.WaitFor("install 10.0.0.7"), std::vector<std::string>{"install 10.0.0.7"});
    // Several probes may have been sent, so late answers are cleared away first. One left over
    // would look like an answer to the next probe.
    for (RecvFromInfo late; printer.SelectForRead(0ms) > 0;) printer.RecvFrom(&late);
    say("kelvo\x01<type>0</type>");
    EXPECT_FALSE(answers()) << "it has ended";
    EXPECT_EQ(search.Reports().size(), 1u) << "a listener alone completes nothing";
}

}  // namespace drv
