/*
 * Checks what PrintingDevice finds out about a printer, against simulated devices and HTTP servers
 * in a private network. GetIdentification can get its answer by SNMP or from a data service over
 * HTTP, and what it remembers of an address decides whom it asks next time. Several tests
 * therefore call it more than once on the same printer_, and count the requests that arrive to see
 * which way was taken.
 */
#include "communications/commdll/discovery/printingdevice.h"

#include <fstream>

#include "base/encryption.h"
#include "base/user.h"
#include "communications/commdll/devicememory.h"
#include "communications/commdll/services/cloudprint.h"
#include "communications/commdll/snmp/mediator.h"
#include "drvlink/support/httpserver.h"
#include "drvlink/support/network.h"
#include "drvlink/support/snmpdevice.h"
#include "drvlink/support/stopwatch.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/spooler.h"

namespace drv {

namespace {

constexpr char kAddress[] = "127.0.0.1";
constexpr char kMask[] = "1.3.6.1.4.1.32473.8.64.4.2.1.7.2.22440000";
constexpr platform::Time kToday{std::chrono::seconds(1'700'000'000)};

// A device with a processor (2) and a printer (3).
std::map<std::string, SnmpValue, IdentifierOrder> Printer() {
    return {
        {"1.3.6.1.2.1.1.2.0", SnmpValue::Identifier("1.3.6.1.4.1.32473.2.3")},
        {"1.3.6.1.2.1.1.4.0", SnmpValue::Text("Ada")},
        {"1.3.6.1.2.1.1.5.0", SnmpValue::Text("office")},
        {"1.3.6.1.2.1.1.6.0", SnmpValue::Text("Floor 2")},
        {"1.3.6.1.2.1.25.3.2.1.2.2", SnmpValue::Identifier("1.3.6.1.2.1.25.3.1.3")},
        {"1.3.6.1.2.1.25.3.2.1.2.3", SnmpValue::Identifier("1.3.6.1.2.1.25.3.1.5")},
        {"1.3.6.1.2.1.25.3.2.1.3.1", SnmpValue::Text("Kelvo R418; v1, 2 trays")},
        {"1.3.6.1.2.1.43.12.1.1.4.1.1", SnmpValue::Text("black")},
        {"1.3.6.1.2.1.43.13.4.1.9.3.1", SnmpValue::Integer(2)},
        {"1.3.6.1.2.1.43.13.4.1.9.30.1", SnmpValue::Integer(4)},  // of another printer, 30
        {"1.3.6.1.2.1.43.15.1.1.2.3.1", SnmpValue::Integer(3)},
        {kMask, SnmpValue::Text("255.255.252.0")},
    };
}

}  // namespace

class PrinterIdentification : public PrivateNetwork {
protected:
    bool Identify(bool retryKbds = false, platform::Event const* stop = nullptr) {
        return printer_.GetIdentification(kAddress, false, false, retryKbds, "", stop);
    }

    PrintingDevice printer_;
};

TEST_F(PrinterIdentification, AsksBySnmp) {
    SnmpDevice device;
    device.values = Printer();
    device.community = "readers";
    ASSERT_TRUE(printer_.GetIdentification(kAddress, true, true, false, "readers"));
    EXPECT_EQ(printer_.objectId, "1.3.6.1.4.1.32473.2.3");
    EXPECT_EQ(printer_.name, "office");
    // The text is cut at the semicolon: of "Kelvo R418; v1, 2 trays" only the part before it is
    // the model.
    EXPECT_EQ(printer_.model, "Kelvo R418");
    EXPECT_EQ(printer_.location, "Floor 2");
    EXPECT_EQ(printer_.contact, "Ada");
    EXPECT_EQ(printer_.subnetMask, "255.255.252.0");
    EXPECT_TRUE(printer_.IsKelvoDevice());

    device.values["1.3.6.1.2.1.25.3.2.1.3.1"] = SnmpValue::Text("");
    device.values[kMask] = SnmpValue::Text("255.0.0.0");
    // This overload takes no address and goes on with the one from the call above. An empty model
    // makes it fail, but the new mask is stored regardless.
    EXPECT_FALSE(printer_.GetIdentification(false, true, false, "readers")) << "no model";
    EXPECT_EQ(printer_.subnetMask, "255.0.0.0") << "read all the same";
}

TEST_F(PrinterIdentification, RemembersWhoAnswersTheDataService) {
    SnmpDevice device;  // has no objects
    std::string reply =
        "<r><a><sys-obj-id>1.3.6.1.4.1.32473.9</sys-obj-id></a><printer-name>office</printer-name></r>";
    // The handler reads reply by reference, so the assignments below change what the server says:
    // a text goes out with status 200, an empty one as a 500.
    HttpServer const server(kAddress,
                            [&](HttpMessage const&) { return Reply(reply.empty() ? 500 : 200, reply); });
    printer_.model = "as before";
    ASSERT_TRUE(Identify(true));
    EXPECT_EQ(printer_.objectId, "1.3.6.1.4.1.32473.9");
    EXPECT_EQ(printer_.name, "office");
    EXPECT_EQ(printer_.model, "as before");
    EXPECT_TRUE(server.GetRequests()[0].head.starts_with(
        "GET /get-printer-attributes?attributes-charset=utf-8&attributes-natural-language=en-us"
        "&document-format=application%2Foctet-stream&requested-attributes=sys-obj-id HTTP"));

    auto const asked = device.Requests().size();
    // This call makes the second HTTP request. The two in the loop add only a third: the first of
    // them fails there, SNMP takes over, and the next one asks by SNMP alone.
    reply = "<nothing/>";
    EXPECT_TRUE(Identify(true));
    EXPECT_EQ(device.Requests().size(), asked) << "the service comes first now";
    reply = "";
    device.values = Printer();
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(Identify(true));
    EXPECT_EQ(server.GetRequests().size(), 3u) << "no longer, as it fails and the device answers by SNMP";

    // Without SNMP the service is asked a fourth time and remembered again. The last call asks it
    // a fifth time, fails, and doesn't return to it when SNMP has failed too.
    device.values.clear();
    reply = "<nothing/>";
    EXPECT_TRUE(Identify(true));
    reply = "";
    EXPECT_FALSE(Identify(true));
    EXPECT_EQ(server.GetRequests().size(), 5u) << "it is asked once";
}

TEST_F(PrinterIdentification, WaitsOnceForADataServiceThatHangs) {
    SnmpDevice device;
    device.values = Printer();
    HttpServer const server(kAddress, [](HttpMessage const&) {
        // The header promises 100 bytes and only 9 come, so the client waits for the rest.
        return HttpAnswer{"HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nonly this", true};
    });
    DeviceMemory services(u"KBDS_Supported");
    for (char const* const start : {"first", "second"}) {
        // Sets the record to 1 again, yet the second round sends no request: that the service hung
        // must be remembered apart from this record.
        services.Keep(kAddress, 1);  // also when another process has had an answer meanwhile
        EXPECT_TRUE(Identify(true)) << start;
        EXPECT_EQ(server.GetRequests().size(), 1u) << start;
    }
}

TEST_F(PrinterIdentification, FindsTheDataServiceAtAnyAddressOfAName) {
    SetHosts("::1 printer\n127.0.0.1 printer\n");
    HttpServer const server(kAddress, [](HttpMessage const&) { return Reply(200, "<r/>"); });
    EXPECT_TRUE(printer_.GetIdentification("printer", false, false, true, ""));
}

TEST_F(PrinterIdentification, PingsAllAddressesOfAName) {
    NameNeighbourTwice();
    std::unique_ptr<SnmpDevice> device;
    OnNeighbour([&] { device = std::make_unique<SnmpDevice>(); });
    device->values = Printer();
    EXPECT_TRUE(printer_.GetIdentification("printer", true, false, false, ""));
}

TEST_F(PrinterIdentification, AsksADataServiceThatServesOneConnectionAtATime) {
    HttpServer server(kAddress, [](HttpMessage const&) { return Reply(200, "<r/>"); });
    server.servesOneAtATime = true;
    EXPECT_TRUE(Identify(true));
}

TEST_F(PrinterIdentification, TakesADeviceWithAMalformedPageForNoPrinter) {
    // Neither element is closed, so this isn't well-formed XML. Status 200 alone isn't enough for
    // a printer, and nothing is remembered for the address.
    HttpServer const server(kAddress, [](HttpMessage const&) { return Reply(200, "<html><br>"); });
    EXPECT_FALSE(Identify(true));
    EXPECT_EQ(server.GetRequests().size(), 1u);
    EXPECT_FALSE(DeviceMemory(u"KBDS_Supported").Recall(kAddress));
}

TEST_F(PrinterIdentification, SoonGivesUpOneThatIsSwitchedOff) {
    OnNeighbour([] {});
    // With a fixed hardware address the kernel sends the packets off. Without it the address
    // lookup would fail and report the host as unreachable, which would end the wait early.
    Run("ip neigh add 10.0.0.9 lladdr 02:00:00:00:00:09 dev d0");  // what is sent there is lost without a
                                                                   // word
    Stopwatch const watch;
    EXPECT_FALSE(printer_.GetIdentification("10.0.0.9", false, true, true, ""));
    EXPECT_LT(watch.Elapsed(), 3 * CSNMPMediator::kReplyTime) << "it is asked in all ways at the same time";
}

TEST_F(PrinterIdentification, LeavesAFailedAddressAloneForTenMinutes) {
    using std::chrono::seconds;
    SnmpDevice device;
    platform::FixNow(kToday);
    EXPECT_FALSE(Identify());
    device.values = Printer();
    auto const asked = device.Requests().size();
    // 600 seconds after the failure the address is still left alone, and the unchanged count shows
    // that nothing was sent; one second later it is asked again.
    platform::FixNow(kToday + seconds(600));
    EXPECT_FALSE(Identify());
    EXPECT_EQ(device.Requests().size(), asked);
    platform::FixNow(kToday + seconds(601));
    EXPECT_TRUE(Identify());

    device.values.clear();
    EXPECT_FALSE(Identify());
    device.values = Printer();
    // The failure above was noted at kToday + 601. With the clock 601 seconds earlier, the pause
    // must not stretch to 601 + 600 = 1201 seconds.
    platform::FixNow(kToday);
    EXPECT_TRUE(Identify()) << "the clock was set back";
}

TEST_F(PrinterIdentification, AStoppedOneIsNoFailure) {
    platform::Event stop;  // outlives the device, which sets it
    SnmpDevice device;
    device.values = Printer();
    // The first request sets the event and gets no answer; later ones are answered. So the second
    // call can succeed only if the stopped one hasn't begun the pause of ten minutes.
    device.fault = [&stop](SnmpMessage const&) {
        if (stop.IsSet()) return SnmpDevice::kNone;
        stop.Set();
        return SnmpDevice::kSilent;
    };
    EXPECT_FALSE(Identify(true, &stop));
    EXPECT_TRUE(Identify());
}

TEST_F(PrinterIdentification, TellsWhatAPrinterCanDo) {
    SnmpDevice device;
    device.values = Printer();
    printer_.address = kAddress;
    EXPECT_TRUE(printer_.IsPrinter(""));
    // Path 1 of device 3 has type 2, which isn't duplex; the 4 belongs to device 30, whose number
    // merely begins with the same digit. The path of type 3 added below changes the result.
    EXPECT_FALSE(printer_.CanDuplex("")) << "printer 30 is no part of this device";
    EXPECT_FALSE(printer_.SupportsPDL(PrintingDevice::kPostScript, ""));
    EXPECT_TRUE(printer_.SupportsPDL(PrintingDevice::kPcl, ""));
    EXPECT_TRUE(printer_.SupportsPDL(PrintingDevice::kPclXl, ""));
    EXPECT_FALSE(printer_.SupportsPDL(PrintingDevice::kAnyPdl, ""));
    EXPECT_EQ(printer_.color, PrintingDevice::kNotTested);
    EXPECT_FALSE(printer_.SupportsColorPrinting(""));
    EXPECT_EQ(printer_.color, PrintingDevice::kNoColor);

    device.values["1.3.6.1.2.1.43.13.4.1.9.3.2"] = SnmpValue::Integer(3);
    device.values["1.3.6.1.2.1.43.12.1.1.4.1.2"] = SnmpValue::Text("CYAN");
    EXPECT_TRUE(printer_.CanDuplex(""));
    EXPECT_TRUE(printer_.SupportsColorPrinting(""));
    EXPECT_EQ(printer_.color, PrintingDevice::kColor);
    device.values = {{"1.3.6.1.2.1.1.2.0", SnmpValue::Integer(1)}};
    EXPECT_FALSE(printer_.IsPrinter(""));
}

TEST(PrintingDevice, KnowsTheMakersDevices) {
    EXPECT_TRUE(PrintingDevice::IsKelvoDevice("1.3.6.1.4.1.32473.2.3"));
    // 3247 is only the beginning of 32473 as a text; the numbers have to be compared whole.
    EXPECT_FALSE(PrintingDevice::IsKelvoDevice("1.3.6.1.4.1.3247"));
    EXPECT_FALSE(PrintingDevice().IsKelvoDevice());
}

TEST(PrintingDevice, KnowsWhetherTheUserHasSignedInToTheCloudService) {
    platform::MakeFolder(platform::StateFolder() / "printers");
    std::ofstream(platform::StateFolder() / "printers/office.ini") << "name = Office\n";
    auto* const printer = platform::OpenPrinter("Office");
    ASSERT_TRUE(printer);
    EXPECT_FALSE(PrintingDevice::IsCloudAuthenticated(printer));

    KCloudUserToken token;
    token.SetPrimaryURL("https://127.0.0.2");
    token.SetUserToken("token");
    token.SetExpirationTime("2999-01-01T00:00:00Z");
    // The fields end in zero bytes, so the length is given: 4 + 6 + 15 = 25. The token's own data
    // follows them.
    ByteBuffer data("1.1\0email\0me@example.com\0", 25);
    data.append(token.GetUserTokenDataBlob().View());
    auto const path = User("PrinterDriver").GetUserBasePathFromRegistry() + "\\Walkup\\Preferences";
    RegistryKey(RegistryKey(RegistryRoot::kCurrentUser), path)
        .SetBytesValue("CloudUserTokenData", DataEncrypter::EncryptBytes(data));
    EXPECT_TRUE(PrintingDevice::IsCloudAuthenticated(printer));
    EXPECT_FALSE(PrintingDevice::IsCloudAuthenticated(nullptr));
    EXPECT_FALSE(PrintingDevice::IsCloudAuthenticated(reinterpret_cast<void*>(-1)));
    platform::ClosePrinter(printer);
}

}  // namespace drv
