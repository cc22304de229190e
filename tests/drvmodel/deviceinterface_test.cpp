// A printer in a data model: who it is, what it brings into the settings, and what happens when it is silent.
#include "deviceinterface/deviceinterface.h"

#include <fstream>

#include <gtest/gtest.h>

#include "base/registrykey.h"
#include "datamodel/datamodeldll/settings/translatorupgradeservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/namedpaper/namedpaperservices.h"
#include "datamodel/notifications/eventwithtextnotification.h"
#include "drvlink/support/faxdevice.h"
#include "drvlink/support/network.h"
#include "drvlink/support/snmpdevice.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/pack.h"
#include "drvmodel/support/paperfile.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/testobserver.h"
#include "examples/host.h"
#include "platform/files.h"
#include "platform/spooler.h"
#include "platform/store.h"
#include "support/testdata.h"

namespace drv {

namespace {

using namespace std::chrono_literals;

// These are constant expressions, resolved while compiling, so that further constants can be built
// from them, as ValueNamed(kTabUnits, ...) is below.
constexpr tagFeatureEnum kSides = FeatureNamed("sides");
constexpr tagFeatureEnum kOptions = FeatureNamed("installable-options-actual-col");
constexpr tagFeatureEnum kDuplex = FeatureNamed("installable-duplex-unit-actual");
constexpr tagFeatureEnum kFinisher = FeatureNamed("installable-output-delivery-unit-actual");
constexpr tagFeatureEnum kTrays = FeatureNamed("input-trays-col");
constexpr tagFeatureEnum kTrayName = FeatureNamed("tray-name");
constexpr tagFeatureEnum kConnection = FeatureNamed("kdrv-device-connection");
constexpr tagFeatureEnum kWebLink = FeatureNamed("web-link-system");
constexpr tagFeatureEnum kRefreshRate = FeatureNamed("kdrv-device-bidi-refresh-rate");
constexpr tagFeatureEnum kTabShift = FeatureNamed("kdrv-tab-image-margin-shift");
constexpr tagFeatureEnum kTabUnits = FeatureNamed("kdrv-tab-image-shift-units");
constexpr tagFeatureEnum kColorAccess = FeatureNamed("kdrv-ad-color-access-control");
constexpr tagFeatureEnum kColorGroups = FeatureNamed("kdrv-ad-color-group-list");
constexpr tagFeatureEnum kColorPrivilege = FeatureNamed("kdrv-privileged-color-print");
constexpr tagFeatureEnum kAddress = FeatureNamed("kdrv-device-bidi-ip-address");
// Printer gives this identifier unless told otherwise, and SetUp writes it into product.ini under
// object-ids. Both must agree, or the driver meets a printer that it doesn't know, as some tests
// want it.
constexpr char const* kModelId = "1.3.6.1.4.1.32473.2.3";

// Replaces the whole file and creates its folders. An absolute path takes the place of the state
// folder, because operator/ drops its left side then; OfferPack hands in whole paths.
void Write(std::filesystem::path const& file, std::string_view text) {
    auto const path = platform::StateFolder() / file;
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path) << text;
}

// Stands in for Java. The client's arguments are the script's: $5 is the printer, ${10} the file to write.
std::filesystem::path WritePaperClient(std::string const& script) {
    // The script is created without the right to be executed. A test has to grant it with
    // permissions(), and one leaves it out first to have a Java that can't be started. drvlink.ini
    // is replaced, so lines written there earlier are gone.
    auto const java = platform::StateFolder() / "java";
    Write("java", "#!/bin/sh\n" + script);
    Write("drvlink.ini", "paper-client = Client\njava = " + java.string() + "\n");
    return java;
}

// A printer with a duplex unit and three trays.
class Printer : public SnmpDevice {
public:
    // Starts from the recorded answers in printer.txt and overrides those that the tests depend
    // on. values stays open, so a test can change an answer before it creates its Driver.
    explicit Printer(char const* modelId = kModelId) {
        values = ReadSnmpValues(ReadTestData("printer.txt"));
        values["1.3.6.1.2.1.1.2.0"] = SnmpValue::Identifier(modelId);
        values["1.3.6.1.2.1.1.4.0"] = SnmpValue::Text("");
        values["1.3.6.1.2.1.1.5.0"] = SnmpValue::Text("office");
        // The name behind which a semicolon follows: StartsWithoutAnyDescription expects "Kelvo
        // C20" of it, without the rest.
        values["1.3.6.1.2.1.25.3.2.1.3.1"] = SnmpValue::Text("Kelvo C20; with all");
        // The autoconfig.txt of SetUp maps a 1 under this identifier to an installed duplex unit.
        values["1.3.6.1.4.1.32473.9.1.0"] = SnmpValue::Integer(1);
    }
};

}  // namespace

class DeviceInterfaceTest : public PrivateNetwork {
protected:
    void SetUp() override {
        PrivateNetwork::SetUp();
        Write("printers/a.ini",
              "name = Office\nproduct = EC20\naddress = 10.0.0.7\nseparator = /x/page.ps\n");
        // object-ids ties this description to the identifier with which Printer answers.
        Write("products/EC20/product.ini",
              std::string("model = Kelvo C20\nfamily = kdrv-brackwell\nspeed = 30\nobject-ids = ") +
                  kModelId + "\n");
        // tray-4 is offered here, yet the tests expect only tray-1, tray-2 and bypass-tray once
        // the printer has answered. The first value of each option is its default, so an installed
        // duplex unit can't come from this file.
        Write("products/EC20/settings.ini",
              "sides = one-sided, two-sided-long-edge\n"
              "color-effects-type = color, monochrome-grayscale\n"
              "input-trays-col/tray-name = tray-1, tray-2, tray-4, bypass-tray\n"
              "installable-options-actual-col/installable-duplex-unit-actual = not-installed, installed\n"
              "installable-options-actual-col/installable-output-delivery-unit-actual = not-installed, "
              "main-tray, office-finisher\n"
              "installable-options-actual-col/installable-job-storage-actual = not-installed, installed\n"
              "web-link-system =\n");
        // An answer of 1 gives installed, and another one falls to the default. The identifier has
        // to be the one that Printer sets to 1.
        Write("products/EC20/autoconfig.txt",
              "ACF_VALUE_EQUALS_MAP;1.3.6.1.4.1.32473.9.1.0;installable-duplex-unit-actual;\n"
              "default;not-installed\n1;installed\nend\n");
    }
};

namespace {

// A driver at work. As in most hosts, the model goes before its printer.
struct Driver {
    // Populating the model happens in here, so whatever a driver is to find at its start, files,
    // printers and services, must exist before it is constructed. A test that checks a setting
    // directly afterwards checks the start itself.
    explicit Driver(
        DeviceInterface::BidiFlag bidi = DeviceInterface::kFullBidi,
        DataModel::Integrate integrate = [](auto&) {})
        : device("Office", "127.0.0.1", handle, bidi, 2, product, "public") {
        // Has to be set before the model is populated, for that is when the sources bring in their
        // capabilities and defaults.
        source.integrate = std::move(integrate);
        // Registered before the model is populated, so that the events of the start are counted
        // too, such as EVENT_BIDI_ATTEMPTS_FAILED for a printer that is off.
        model.RegisterObserver(observer, EVENT_ANY, OBSERVER_PRIORITY_EVENT_DEFAULT);
        // Short, so that a test notices within moments that a printer came or went.
        device.SetRefreshInterval(50ms);
        model.PopulateFromSourceData(sources, true);
        // Only now, so that nothing from the start can be undone and the first transaction is one
        // of the test.
        services.RecordTransactions();
    }

    std::string Option(FeatureIdWithContext const& path) {
        return services.GetOptionFeature(path).GetValue().GetAsVraxString().ToUtf8();
    }
    std::string Text(tagFeatureEnum feature) {
        CKString text;
        services.GetStringFeature(Path(feature)).GetValue(text);
        return text.ToUtf8();
    }
    // Reads the number of items first and then each name through its index, in the order of the
    // list.
    std::vector<std::string> Trays() {
        std::vector<std::string> names;
        auto const trays = services.GetListOfValues(Path(kTrays));
        for (unsigned i = 0; i < trays.GetNumItems(); ++i)
            names.push_back(Option(Path(kTrays, Item{i}, kTrayName)));
        return names;
    }
    // As a host does it in the printer's properties.
    void SetDriverDefaults() {
        // The event must really take the duplex unit away. Without the check in between, a reset
        // without effect would look like one after which everything was brought back.
        services.ProcessEvent(EventNotification(EVENT_DRIVER_DEFAULT_ALL));
        EXPECT_NE(Option(Path(kOptions, kDuplex)), "installed");
        device.UpdateDataModelWithAutoConfigInfo();
    }
    // Pumps messages until the setting has the value.
    void WaitFor(FeatureIdWithContext const& path, std::string const& value) {
        // The end is fixed once, so messages without the wanted value can't prolong the 20
        // seconds. ASSERT_EQ leaves only this function: after a failure the test that called it
        // goes on.
        auto const end = std::chrono::steady_clock::now() + 20s;
        while (Option(path) != value && std::chrono::steady_clock::now() < end) platform::PumpMessage(100ms);
        ASSERT_EQ(Option(path), value);
    }

    // Members are built in this order and destroyed in the reverse one. product needs handle,
    // device needs both, texts needs product, and model takes texts; moved elsewhere, one of them
    // would be handed on before it exists.
    void* const handle = platform::OpenPrinter("Office");
    ProductData product{handle};
    DeviceInterface device;
    ProductStringLoader texts{product};
    TestPrinter source;
    TestObserver observer;
    DataModelManager model{DM_MODE_DOC_AND_DEVICE, {}, texts, nullptr, false, false};
    FeatureServices& services = model.GetFeatureServices();
    // The device comes before the test's own source. PutsUpWithSourcesThatStartBeforeIt tries the
    // other order.
    std::vector<DataSource*> sources{&device, &source};
};

}  // namespace

// The printer is first on, then goes off under a running driver, and is still off for a second
// driver. That one can have the trays and the installed duplex unit only from what was kept of the
// first.
TEST_F(DeviceInterfaceTest, APrinterThatIsSwitchedOffLosesNothingAndCostsNobodyAnUndo) {
    std::vector<std::string> const trays{"tray-1", "tray-2", "bypass-tray"};
    {
        auto printer = std::make_unique<Printer>();
        Driver driver;
        EXPECT_TRUE(driver.device.IsValid());
        EXPECT_EQ(driver.device.GetModelName(), "Kelvo C20");
        // Checked before any message is pumped: the options must be there as soon as the model is
        // populated.
        EXPECT_EQ(driver.Option(Path(kOptions, kDuplex)), "installed");
        driver.WaitFor(Path(kConnection), "device-connection-connected-with-data");
        EXPECT_EQ(driver.Trays(), trays);
        EXPECT_EQ(std::ranges::count(driver.observer.told, "EVENT_BIDI_ATTEMPTS_FAILED"), 0);

        // The user's change is made before the printer goes off. Had the loss of the connection
        // become a transaction, the undo below would take that back and leave sides at
        // two-sided-long-edge.
        driver.services.GetOptionFeature(Path(kSides)).SetValue("two-sided-long-edge");
        // Destroys the printer, so from here on nobody answers.
        printer.reset();
        driver.WaitFor(Path(kConnection), "device-connection-disconnected");
        EXPECT_EQ(driver.Trays(), trays);
        EXPECT_EQ(driver.Option(Path(kOptions, kDuplex)), "installed");
        driver.services.UndoLastTransaction();
        EXPECT_EQ(driver.Option(Path(kSides)), "one-sided");
        EXPECT_EQ(driver.Trays(), trays);
    }
    Driver driver;
    EXPECT_FALSE(driver.device.IsValid());
    // Told during the start, and once only, however often the printer was asked in vain.
    EXPECT_EQ(std::ranges::count(driver.observer.told, "EVENT_BIDI_ATTEMPTS_FAILED"), 1);
    EXPECT_EQ(driver.Option(Path(kConnection)), "device-connection-disconnected");
    EXPECT_EQ(driver.Option(Path(kOptions, kDuplex)), "installed");
    EXPECT_EQ(driver.Trays(), trays);
}

// The same printer is seen three times: not yet there, there for a running driver, and there for a
// new one. As long as it is silent the user's word counts, afterwards the printer's.
TEST_F(DeviceInterfaceTest, ANewPrinterIsAsTheUserSaysUntilItIsSwitchedOnAndAnswers) {
    constexpr char const* kAsked = "EVENT_UPDATE_DATA_MODEL_WITH_STATUS";
    Driver driver;
    EXPECT_EQ(driver.Option(Path(kConnection)), "device-connection-disconnected");
    auto duplex = driver.services.GetOptionFeature(Path(kOptions, kDuplex));
    // No Printer exists yet, so this is the first value from settings.ini.
    EXPECT_EQ(duplex.GetValue().GetAsVraxString(), "not-installed");
    duplex.SetValue("installed");
    while (std::ranges::count(driver.observer.told, kAsked) == 0) ASSERT_TRUE(platform::PumpMessage(20s));
    // Taking up the result of a question that nobody answered must leave the user's choice alone.
    driver.device.UpdateDataModelWithAutoConfigInfo();
    EXPECT_EQ(duplex.GetValue().GetAsVraxString(), "installed");

    // Now the user says the opposite of what the printer will tell, so installed can only be the
    // printer's answer.
    duplex.SetValue("not-installed");
    Printer const printer;
    driver.WaitFor(Path(kConnection), "device-connection-connected-with-data");
    driver.WaitFor(Path(kOptions, kDuplex), "installed");
    EXPECT_TRUE(Driver().device.IsValid()) << "nobody remembers that it was off";
}

TEST_F(DeviceInterfaceTest, IsKnownAgainAfterItWasOffAlsoWhenTheDiskIsSlow) {
    constexpr tagFeatureEnum kLocation = FeatureNamed("printer-location");
    auto printer = std::make_unique<Printer>();
    // The first driver gets to know the printer, and the next one finds it off. The third must not
    // go by that.
    Driver().WaitFor(Path(kConnection), "device-connection-connected-with-data");
    printer.reset();
    EXPECT_FALSE(Driver().device.IsValid());

    printer = std::make_unique<Printer>();
    // A text that wasn't there before, so that the new answer can be told from what was kept of
    // the old one.
    printer->values["1.3.6.1.2.1.1.6.0"] = SnmpValue::Text("floor 5");
    // An optional, because the driver is built inside the change of the store and has to outlive
    // it.
    std::optional<Driver> driver;
    // The driver starts while this change of cache.db is still open, so what it wants to keep
    // there has to wait. The answer must reach the model nevertheless.
    platform::Store(platform::StateFolder() / "cache.db").ChangeTogether([&] {
        driver.emplace();
        // The model takes the answer while it is being kept.
        auto const end = std::chrono::steady_clock::now() + 20s;
        // Asks the device directly and pumps no messages, so the event is still outstanding when
        // the change ends.
        while (driver->Text(kLocation) != "floor 5" && std::chrono::steady_clock::now() < end)
            driver->device.UpdateDataModelWithAutoConfigInfo();
    });
    // The event comes only now. After it, a new driver must find the printer valid, although the
    // last thing noted before was that it is off.
    while (std::ranges::count(driver->observer.told, "EVENT_UPDATE_DATA_MODEL_WITH_STATUS") == 0)
        ASSERT_TRUE(platform::PumpMessage(20s));
    EXPECT_TRUE(Driver().device.IsValid());
}

TEST_F(DeviceInterfaceTest, ShowsThePaperInTheTraysFromTheBeginningOfTheSecondStart) {
    // Appended before the first Driver, which reads the description in its constructor. The trays
    // need a line of their own, for the papers of a job say nothing about those in a tray.
    std::ofstream(platform::StateFolder() / "products/EC20/settings.ini", std::ios::app)
        << "media-col/media-type = stationery, labels\n"
           "input-trays-col/media-col/media-type = stationery, labels\n";
    // Takes the types in the order of the trays, one for each, so they can be compared as a whole.
    auto const getPaper = [](Driver& driver) {
        std::vector<std::string> types;
        for (unsigned i = 0; i < driver.Trays().size(); ++i)
            types.push_back(driver.Option(Path(kTrays, Item{i}, FeatureNamed("kdrv-effective-col"),
                                               FeatureNamed("media-col"), FeatureNamed("media-type"))));
        return types;
    };
    // "Plain Paper" is none of the described types and is shown all the same.
    std::vector<std::string> const papers{"stationery", "labels", "Plain Paper"};
    Printer const printer;
    {
        Driver driver;
        driver.WaitFor(Path(kConnection), "device-connection-connected-with-data");
        EXPECT_EQ(getPaper(driver), papers);
    }
    Driver driver;
    // Nothing is waited for here, unlike in the first start, so the papers must be there once the
    // model is populated.
    EXPECT_EQ(getPaper(driver), papers);
}

TEST_F(DeviceInterfaceTest, AsksThePrinterAsMuchAsItMay) {
    struct Case {
        DeviceInterface::BidiFlag bidi;
        bool isValid, isFollowed;
        char const *model, *link, *connection;
    };
    // Without bidi the printer is unknown and the link comes from the queue's address; with full
    // bidi it comes from the address that the driver talks to. Limited bidi knows the model but
    // leaves the link empty and reports a connection without data.
    for (auto const& c :
         {Case{DeviceInterface::kNoBidi, false, false, "", "http://10.0.0.7", "device-connection-none"},
          {DeviceInterface::kLimitedBidi, true, false, "Kelvo C20", "", "device-connection-connected"},
          {DeviceInterface::kFullBidi, true, true, "Kelvo C20", "http://127.0.0.1",
           "device-connection-connected-with-data"}}) {
        // Each row has a printer of its own, so its list of requests begins empty.
        Printer printer;
        Driver driver(c.bidi);
        EXPECT_EQ(driver.device.IsValid(), c.isValid) << c.bidi;
        EXPECT_EQ(driver.device.GetModelName(), c.model) << c.bidi;
        EXPECT_EQ(driver.Text(kWebLink), c.link) << c.bidi;
        driver.WaitFor(Path(kConnection), c.connection);
        // Both sides are truth values: with kNoBidi not a single request may arrive, and otherwise
        // there must be at least one.
        EXPECT_EQ(printer.Requests().empty(), c.bidi == DeviceInterface::kNoBidi);
        // Begins as false, so true must have been read. It holds for every row, also for the one
        // in which the printer isn't asked.
        bool hasSeparator = false;
        driver.services.GetBooleanFeature(Path(FeatureNamed("kdrv-ms-separator"))).GetValue(hasSeparator);
        EXPECT_TRUE(hasSeparator);
    }
}

TEST_F(DeviceInterfaceTest, KeepsNoHostWaitingForAllAnswersOfASlowPrinter) {
    // At 400 ms each, twenty questions asked one after the other would keep a host for 8 seconds.
    constexpr int kQuestions = 20;
    std::string mapping;
    // Every entry has an identifier of its own, with endings from 0 to 19, so the number of
    // different ones shows how far the driver got before it gave up.
    for (int i = 0; i < kQuestions; ++i)
        mapping += "ACF_VALUE_EQUALS_MAP;1.3.6.1.4.1.32473.9.4." + std::to_string(i) +
                   ";installable-duplex-unit-actual;\nend\n";
    Write("products/EC20/autoconfig.txt", mapping);
    Printer printer;
    printer.delay = 400ms;
    printer.fault = [](auto&) { return SnmpDevice::kLate; };
    Driver const driver;
    std::set<std::string> asked;
    // Version 0 is SNMPv1 in the protocol's own counting. The set counts a question once, however
    // often it was repeated.
    for (auto const& request : printer.Requests())
        if (request.version == 0) asked.insert(request.items[0].first);
    EXPECT_LT(asked.size(), kQuestions);
}

TEST_F(DeviceInterfaceTest, BringsBackWhatIsInstalledAfterAReset) {
    Printer const printer;
    Driver driver;
    // autoconfig.txt has no entry for the job storage, so this option is learnt in another way
    // than the duplex unit. Both must come back after the reset.
    constexpr tagFeatureEnum kJobStorage = FeatureNamed("installable-job-storage-actual");
    driver.WaitFor(Path(kOptions, kJobStorage), "installed");
    driver.SetDriverDefaults();
    EXPECT_EQ(driver.Option(Path(kOptions, kDuplex)), "installed");
    EXPECT_EQ(driver.Option(Path(kOptions, kJobStorage)), "installed");
}

// As the examples do it, from which hosts are copied.
TEST_F(DeviceInterfaceTest, AHostStartsWithWhatTheUserHasSaidOfThePrinterAndHearsWhatThatTells) {
    constexpr tagFeatureEnum kBin = FeatureNamed("output-bin");
    auto const folder = platform::StateFolder() / "products/EC20";
    std::ofstream(folder / "settings.ini", std::ios::app) << "output-bin? = automatic, main\n";
    // The rule takes output-bin away as long as no finisher is installed. Whether the bin is
    // supported therefore shows whether the finisher was known when the rules were applied.
    Write("products/EC20/constraints.xml",
          "<inter-attribute-relationships version='1.0'><inter-attribute-relationship "
          "relationship-type='restriction'><if><attribute "
          "attribute-name='installable-output-delivery-unit-actual'><context>installable-options-actual-col"
          "</context></attribute><operation test-value='equal-to'><value syntax='keyword'>not-installed"
          "</value></operation></if><then><attribute attribute-name='output-bin'/><operation "
          "test-value='absent'/></then></inter-attribute-relationship></inter-attribute-relationships>");
    ByteBuffer properties;
    {
        Host host(folder);
        // The finisher starts as not-installed, the first value in settings.ini, so the rule is in
        // force.
        EXPECT_FALSE(host.services.IsFeatureSupported(Path(kBin)));
        host.services.GetOptionFeature(Path(kOptions, kFinisher)).SetValue("office-finisher");
        // These properties hold what the user said of the finisher. They are all that the next two
        // hosts get from this one.
        properties = Save(host.services, kProperties);
    }
    {
        // The address must be the one with which this host is started, and not what the loaded
        // properties know of another start.
        Host const host(folder, "127.0.0.2", {}, properties);  // switched off
        CKString address;
        host.services.GetStringFeature(Path(kAddress)).GetValue(address);
        EXPECT_EQ(address, "127.0.0.2");
    }
    Printer const printer;  // which tells of its duplex unit alone
    Host host(folder, "127.0.0.1", {}, properties);
    // Needs both: the saved finisher must be loaded, and the rule must be applied again
    // afterwards. The printer says nothing of a finisher and must not set it back, while its
    // duplex unit is added.
    EXPECT_TRUE(host.services.IsFeatureSupported(Path(kBin)));
    EXPECT_EQ(host.Get(Path(kOptions, kFinisher)), "office-finisher");
    EXPECT_EQ(host.Get(Path(kOptions, kDuplex)), "installed");
}

TEST_F(DeviceInterfaceTest, AHostLoadsNobodyElsesAccount) {
    auto const folder = platform::StateFolder() / "products/EC20";
    std::ofstream(folder / "settings.ini", std::ios::app) << "job-account-id? =\n";
    // Both hosts start from the same description, and only one gets an account. What the colleague
    // saves has none, and loading it must neither empty nor replace "Sales".
    Host colleague(folder), host(folder);
    auto account = host.services.GetStringFeature(Path(FeatureNamed("job-account-id")));
    account.SetValue("Sales");
    Load(host.services, FPE_SAVED_SETTINGS_DOCUMENT_FEATURES,
         Save(colleague.services, FPE_SAVED_SETTINGS_DOCUMENT_FEATURES));
    CKString text;
    EXPECT_TRUE(account.GetValue(text));
    EXPECT_EQ(text, "Sales");
}

TEST_F(DeviceInterfaceTest, TellsAHostThatHasLoadedAnOldStateHowThePrinterIsNow) {
    constexpr tagFeatureEnum kLocation = FeatureNamed("printer-location");
    std::ofstream(platform::StateFolder() / "products/EC20/product.ini", std::ios::app)
        << "toner-order = MonoSingleBlack\n";
    // Puts three kinds of news into one text, such as "floor 2, 2, tray-2", so that one comparison
    // shows whether all of them are of the same age.
    auto const getStatus = [](Driver& driver) {
        std::int32_t toner = 0;
        driver.services
            .GetIntegerFeature(
                Path(FeatureNamed("colorant-housing-col"), Item{0}, FeatureNamed("colorant-level")))
            .GetValue(toner);
        return driver.Text(kLocation) + ", " + std::to_string(toner) + ", " + driver.Trays().at(0);
    };
    // Filled in the first round and loaded in the second, when the printer says something else.
    // Being empty tells the first round from the second.
    ByteBuffer state;
    for (std::string const floor : {"2", "4"}) {
        Printer printer;
        printer.values["1.3.6.1.2.1.1.6.0"] = SnmpValue::Text("floor " + floor);
        // The printer's 400 is to be shown as level 2 and its 800 as level 4, so the number of the
        // floor serves for the toner too.
        printer.values["1.3.6.1.2.1.43.11.1.1.9.1.1"] = SnmpValue::Integer(200 * std::stoi(floor));
        printer.values["1.3.6.1.2.1.43.8.2.1.13.1.1"] = SnmpValue::Text("tray " + floor);
        Driver driver;
        while (driver.Text(kLocation) != "floor " + floor) ASSERT_TRUE(platform::PumpMessage(20s));
        std::string const status = "floor " + floor + ", " + floor + ", tray-" + floor;
        EXPECT_EQ(getStatus(driver), status);
        if (state.empty()) {
            state = driver.model.ExportDataModelState();
            continue;
        }
        // Replaces the whole state, also what the printer has told: the driver shows floor 2
        // although the printer says floor 4.
        driver.model.ImportDataModelState(state, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
        EXPECT_EQ(getStatus(driver), "floor 2, 2, tray-2");
        // The printer has nothing new to say since the driver last heard it. If only changes were
        // passed on, the old floor would stay, so the refresh has to be forced.
        driver.device.ForcedRefreshDeviceStatus();
        while (driver.Text(kLocation) != "floor " + floor) ASSERT_TRUE(platform::PumpMessage(2s));
        EXPECT_EQ(getStatus(driver), status);
    }
}

TEST_F(DeviceInterfaceTest, AsksWhetherTheFaxNeedsAPasscode) {
    constexpr tagFeatureEnum kPasscode = FeatureNamed("kdrv-ui-installable-fax-passcode");
    constexpr tagValueEnum kYes = ValueNamed(kPasscode, "kdrv-ui-fax-passcode-enable");
    constexpr tagValueEnum kNo = ValueNamed(kPasscode, "kdrv-ui-fax-passcode-disable");
    // Replaces the printer that SetUp wrote, so that the queue stands for this product.
    Write("printers/a.ini", "name = Office\nproduct = VAQE\n");
    Write("products/VAQE/product.ini", std::string("model = Kelvo C25\nobject-ids = ") + kModelId + "\n");
    // Secrets, printer and fax must be ready before the driver. The value is checked without
    // pumping a message, so it has to be asked for during the start.
    FaxDevice::StoreSecrets();
    Printer const printer;
    FaxDevice const fax(true);
    // Disabled is made the default, so enabled can come only from the answer of the fax.
    Driver driver(DeviceInterface::kFullBidi, [&](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kPasscode, {kYes, kNo});
        integrator.GetDefaultSettings().GetOptionFeature(FeatureId(kPasscode)).SetValue(ValueId(kNo));
    });
    EXPECT_EQ(driver.Option(Path(kPasscode)), "kdrv-ui-fax-passcode-enable");
}

TEST_F(DeviceInterfaceTest, StartsFromTheDescriptionWhenNobodyKnowsThePrinter) {
    // This identifier stands in no product.ini, so the answers of the printer can't be matched
    // with a description.
    Printer const printer("1.3.6.1.4.1.9999.1");
    Driver driver;
    EXPECT_FALSE(driver.device.IsValid());
    // The device takes the name from the printer's answer, while the product keeps that of the
    // installed one. Here both happen to be equal.
    EXPECT_EQ(driver.device.GetModelName(), "Kelvo C20");
    EXPECT_EQ(driver.product.GetModelName(), "Kelvo C20") << "of the installed printer";
    // The printer answers 1 for its duplex unit here too, but without a description that knows it
    // the default remains.
    EXPECT_EQ(driver.Option(Path(kOptions, kDuplex)), "not-installed");
}

namespace {

// Differs from kModelId, so no description written by SetUp fits it. It appears in the pack and in
// the mapping alone.
constexpr char kNewModel[] = "1.3.6.1.4.1.32473.2.77";

// An administrator's folder that has a pack for printers of the new model.
void OfferPack(std::string const& file) {
    // The blanks in the name are there on purpose: the path goes through the registry and must
    // come back whole.
    auto const folder = platform::StateFolder() / "packs of the office";
    // Maps the identifier to the product AB12, with which the names of the cabinets in the tests
    // begin.
    Write(folder / "Kelvo_Product_Mapping.xml",
          std::string("<Products><Product productId='AB12'><SystemObjectId>") + kNewModel +
              "</SystemObjectId></Product></Products>");
    // Takes the files of EC20, so a pack offers the same settings under another model. They must
    // have been written by SetUp, for value() throws when there is nothing to return.
    auto const read = [](char const* name) {
        return platform::ReadFile(platform::StateFolder() / "products/EC20" / name).value();
    };
    Write(folder / file, MakeCabinet({{"product.ini", std::string("model = New\nobject-ids = ") + kNewModel},
                                      {"settings.ini", read("settings.ini")},
                                      {"autoconfig.txt", read("autoconfig.txt")}}));
    // The driver finds the folder through this value of the registry, so OfferPack has to be
    // called before a device is created.
    RegistryKey(RegistryKey(RegistryRoot::kLocalMachine),
                "Software\\Kelvo\\PrinterDriver\\V5.0\\DeviceCompatibilityPack")
        .SetStringValue("RepositoryUNCPath", CKString(folder.string()));
}

}  // namespace

TEST_F(DeviceInterfaceTest, GetsADescriptionForTheDeviceThatTheUniversalDriverMeets) {
    OfferPack("AB12_3.8_1.2.3.4.cab");
    Printer const printer(kNewModel);
    // YRAL has no folder below products. The name "New" and the sides checked below can therefore
    // come only from the pack.
    Write("printers/a.ini", "name = Office\nproduct = YRAL\naddress = 10.0.0.7\n");
    Driver driver;
    EXPECT_TRUE(driver.device.IsValid());
    EXPECT_EQ(driver.product.GetModelName(), "New");
    EXPECT_EQ(driver.Option(Path(kSides)), "one-sided");
}

TEST_F(DeviceInterfaceTest, KnowsANewPrinterFromItsPackAlsoWhenOthersTakeTooLong) {
    // The cabinet is named in small letters while the mapping says AB12: case must not matter when
    // the two are matched.
    OfferPack("ab12_3.8_1.2.3.4.cab");
    Printer const printer(kNewModel);
    Write("printers/a.ini", "name = Office\nproduct = AB12\naddress = 10.0.0.7\n");
    auto const handle = platform::OpenPrinter("Office");
    ProductData product(handle);
    // An optional, because the device is constructed inside the change of the store and is needed
    // after it.
    std::optional<DeviceInterface> device;
    // Nobody can note that packs were installed.
    platform::Store(platform::StateFolder() / "machine.db").ChangeTogether([&] {
        device.emplace("Office", "127.0.0.1", handle, DeviceInterface::kFullBidi, 2, product, "public");
    });
    EXPECT_TRUE(device->IsValid());
    ProductStringLoader const texts(product);
    // Built by hand without the test's own source, so everything in this model comes from the
    // device and the pack's description.
    DataModelManager model(DM_MODE_DOCUMENT, {}, texts, nullptr, false, false);
    std::vector<DataSource*> sources{&*device};
    model.PopulateFromSourceData(sources, true);
    auto const duplex = model.GetFeatureServices().GetOptionFeature(Path(kOptions, kDuplex));
    // The pack's autoconfig.txt has turned the printer's 1 into installed, so the pack served for
    // this start although it couldn't be noted.
    EXPECT_EQ(duplex.GetValue().GetAsVraxString(), "installed");
}

TEST_F(DeviceInterfaceTest, StartsWithoutAnyDescription) {
    Printer const printer;
    // Removed after SetUp has written them and before the driver starts. The model's name can then
    // come only from the printer's own answer, cut at its semicolon.
    std::filesystem::remove_all(platform::StateFolder() / "products");
    Driver driver;
    EXPECT_FALSE(driver.device.IsValid());
    EXPECT_EQ(driver.device.GetModelName(), "Kelvo C20");
}

TEST_F(DeviceInterfaceTest, PutsUpWithSourcesThatStartBeforeIt) {
    ProductStringLoader const texts{ProductData()};
    ProductData product(platform::StateFolder() / "products/EC20");
    DataModelManager model(DM_MODE_DOC_AND_DEVICE, {}, texts, nullptr, false, false);
    // No name, no address, no handle and no bidi: the device has the product alone to go by, and
    // must still offer its settings.
    DeviceInterface device("", "", nullptr, DeviceInterface::kNoBidi, 2, product, "");
    TestPrinter first;  // brings an option from where old settings have it
    // Adds the notice and sends it at once, as loading old settings would do. The path is that of
    // the option at the top and not in its collection.
    auto const tellOfImport = [](TranslatorUpgradeServices& upgrades, SettingsInstanceId const& settings) {
        upgrades.AddUpgradeNotification(settings, {SharedPath(kDuplex)});
        upgrades.NotifyUpgradeObservers();
    };
    // Runs while the capabilities are gathered, before the device has had its turn, and already
    // tells of an import.
    first.integrate = [&](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kDuplex);
        tellOfImport(integrator.GetUpgradeServices(), SETTINGS_DEFAULT);
    };
    // Sets the old option and sends events to which a device reacts at work. It must take them
    // although its own update is still to come.
    first.update = [&](FeatureServices& services) {
        services.GetOptionFeature(Path(kDuplex)).SetValue("installed");
        tellOfImport(services.GetUpgradeServicesRef(), SETTINGS_CURRENT);
        for (EventEnum const event : {EVENT_UPDATE_DATAMODEL_WITH_BIDI_STATUS_DURING_DATAMODEL_INIT,
                                      EVENT_OBTAIN_LANFAX_REGISTRY_VALUES})
            services.ProcessEvent(EventNotification(event));
    };
    // The order is the point of this test: the device is second, whereas Driver has it first.
    std::vector<DataSource*> sources{&first, &device};
    model.PopulateFromSourceData(sources, true);
    FeatureServices& services = model.GetFeatureServices();
    EXPECT_TRUE(services.IsFeatureSupported(Path(kSides)));
    // The value was set at the top before the device was updated, and must still have found its
    // way into the collection.
    EXPECT_EQ(services.GetOptionFeature(Path(kOptions, kDuplex)).GetValue().GetAsVraxString(), "installed");
}

TEST_F(DeviceInterfaceTest, TakesTheFirstRefreshRateThatMakesSense) {
    Driver driver(DeviceInterface::kNoBidi, [](auto& integrator) {
        Capabilities(integrator).Add(kRefreshRate, RangeOfInteger(-9, 9));
    });
    struct Case {
        std::int32_t rate;
        std::chrono::milliseconds interval;
    };
    auto rate = driver.services.GetIntegerFeature(Path(kRefreshRate));
    // The rows build on each other. 0 and -5 make no sense and leave the 50 ms; INT32_MAX is the
    // first rate that is taken, cut to 24 hours; the 1 comes too late to change that.
    for (auto const& c : {Case{0, 50ms}, {-5, 50ms}, {INT32_MAX, 24h}, {1, 24h}}) {
        rate.SetValue(c.rate);
        auto const interval = driver.device.SetRefreshInterval(50ms);
        EXPECT_EQ(interval, c.interval) << c.rate;
        // Puts back what the call before returned. Without it the next row would start from the 50
        // ms that were set only to read the interval.
        driver.device.SetRefreshInterval(interval);
    }
}

TEST_F(DeviceInterfaceTest, FollowsTheApplicationIntoBlackAndWhite) {
    constexpr tagFeatureEnum kFollows = FeatureNamed("kdrv-sync-app-and-driver-black-and-white");
    constexpr tagFeatureEnum kMode = FeatureNamed("kdrv-ms-color-mode");
    constexpr tagFeatureEnum kEffects = FeatureNamed("color-effects-type");
    // Both files are extended before the first driver of the loop is constructed, for later lines
    // wouldn't reach its product.
    std::ofstream(platform::StateFolder() / "products/EC20/product.ini", std::ios::app)
        << "ticket-level = 1\n";
    std::ofstream(platform::StateFolder() / "products/EC20/settings.ini", std::ios::app)
        << "color-supported = true\n";
    for (bool const follows : {true, false}) {
        Driver driver(DeviceInterface::kNoBidi, [&](SourceDataIntegratorInterfaces& integrator) {
            constexpr tagValueEnum kOn = ValueNamed(kFollows, "sync-bw-on");
            constexpr tagValueEnum kOff = ValueNamed(kFollows, "sync-bw-off");
            Capabilities(integrator)
                .Add(kFollows, {kOn, kOff})
                .Add(kMode, {ValueNamed(kMode, "color"), ValueNamed(kMode, "monochrome-grayscale")});
            // Whether the driver follows is decided by a default from the source, so it holds from
            // the start and isn't a choice of the user.
            integrator.GetDefaultSettings()
                .GetOptionFeature(FeatureId(kFollows))
                .SetValue(ValueId(follows ? kOn : kOff));
        });
        // Sets one setting and returns another: what the application says goes into kMode, and
        // what becomes of the printing is read from kEffects.
        auto const choose = [&](tagFeatureEnum setting, char const* value) {
            driver.services.GetOptionFeature(Path(setting)).SetValue(value);
            return driver.Option(Path(kEffects));
        };
        // Begins with colour, so that black and white is a change in both rounds.
        choose(kMode, "color");
        EXPECT_EQ(choose(kMode, "monochrome-grayscale"), follows ? "monochrome-grayscale" : "color");
        // The way back has to work as well; without following, the colour was never left.
        EXPECT_EQ(choose(kMode, "color"), "color");
    }
}

TEST_F(DeviceInterfaceTest, NamesTheUsualShiftOfTabs) {
    constexpr tagFeatureEnum kMargin = FeatureNamed("kdrv-priv-ui-bypass-tab-margin");
    constexpr tagValueEnum kInches = ValueNamed(kTabUnits, "drv-units-inches");
    constexpr tagValueEnum kMillimetres = ValueNamed(kTabUnits, "drv-units-millimeters");
    struct Case {
        Dimension shift;
        tagValueEnum units;
        char const* margin;
    };
    // 0.5 inches and 12.7 mm are the same length, so it is the unit that decides between "inches"
    // and "mm". 0.49 inches and 12 mm are near but count as custom, and no shift at all is "none".
    for (auto const& c : {Case{Dimension(0.5, kInch), kInches, "inches"},
                          {Dimension(12.7, kMillimetre), kMillimetres, "mm"},
                          {Dimension(0.49, kInch), kInches, "custom"},
                          {Dimension(12, kMillimetre), kMillimetres, "custom"},
                          {Dimension(), kInches, "none"}}) {
        // The lambda refers to c, which outlives the driver, since both belong to the same round
        // of the loop.
        Driver driver(DeviceInterface::kNoBidi, [&c](SourceDataIntegratorInterfaces& integrator) {
            Capabilities(integrator)
                .Add(kTabShift)
                .Add(kTabUnits, {kInches, kMillimetres})
                .Add(kMargin, {ValueNamed(kMargin, "kdrv-priv-ui-bypass-tab-margin-none"),
                               ValueNamed(kMargin, "kdrv-priv-ui-bypass-tab-margin-inches"),
                               ValueNamed(kMargin, "kdrv-priv-ui-bypass-tab-margin-mm"),
                               ValueNamed(kMargin, "kdrv-priv-ui-bypass-tab-margin-custom")});
            auto const defaults = integrator.GetDefaultSettings();
            defaults.GetDimensionFeature(FeatureId(kTabShift)).SetValue(c.shift);
            defaults.GetOptionFeature(FeatureId(kTabUnits)).SetValue(ValueId(c.units));
        });
        std::string const prefix = "kdrv-priv-ui-bypass-tab-margin-";
        EXPECT_EQ(driver.Option(Path(kMargin)), prefix + c.margin);

        // From here on the margin must follow each change of the shift, not only the defaults at
        // the start.
        auto shift = driver.services.GetDimensionFeature(Path(kTabShift));
        shift.SetValue(Dimension(1, kMillimetre));
        EXPECT_EQ(driver.Option(Path(kMargin)), prefix + "custom");
        shift.SetValue(c.shift);
        EXPECT_EQ(driver.Option(Path(kMargin)), prefix + c.margin) << "also after the start";
        // The user picks custom although the shift has its usual length. Undoing the next change
        // restores that shift, and the margin must be restored with it: worked out anew from 0.5
        // inches it would say "inches" instead.
        driver.services.GetOptionFeature(Path(kMargin)).SetValue(CKString(prefix + "custom"));
        shift.SetValue(Dimension(1, kMillimetre));
        driver.services.UndoLastTransaction();
        EXPECT_EQ(driver.Option(Path(kMargin)), prefix + "custom") << "as the user had it";
    }
}

TEST_F(DeviceInterfaceTest, LetsOnlyTheGroupsPrintInColourThatMay) {
    // The groups of the session, one of them with its domain. It must be written before the
    // driver, which learns from it who is printing.
    Write("session.ini", "groups = Staff;HOME\\Print shop\n");
    Driver driver(DeviceInterface::kNoBidi, [](auto& integrator) {
        Capabilities(integrator)
            .Add(kColorGroups)
            .Add(kColorAccess, {ValueNamed(kColorAccess, "Enabled"), ValueNamed(kColorAccess, "Disabled")})
            .Add(kColorPrivilege, {ValueNamed(kColorPrivilege, "Yes"), ValueNamed(kColorPrivilege, "No")});
    });
    struct Case {
        char const *access, *groups, *mayPrint;
    };
    // Semicolons part the groups, with blanks around them ignored and case not regarded, so
    // "home\print shop" fits. A comma parts nothing: "Sales,print shop" fits no group. An empty
    // list keeps nobody out, and the row after the No shows that it is taken back.
    for (auto const& c : {Case{"Enabled", "Sales; home\\print shop", "Yes"},
                          {"Disabled", "Sales", "Yes"},
                          {"Enabled", "Sales,print shop", "No"},
                          {"Disabled", "Sales", "Yes"},
                          {"Enabled", "", "Yes"}}) {
        // The privilege is looked at after both settings, so only the pair counts and not the
        // state between them.
        driver.services.GetStringFeature(Path(kColorGroups)).SetValue(c.groups);
        driver.services.GetOptionFeature(Path(kColorAccess)).SetValue(c.access);
        EXPECT_EQ(driver.Option(Path(kColorPrivilege)), c.mayPrint) << c.access << ", " << c.groups;
    }
}

TEST_F(DeviceInterfaceTest, BringsOptionsOfOldSettingsIntoTheirCollectionOnce) {
    constexpr tagFeatureEnum kOldMemory = FeatureNamed("kdrv-device-optional-memory");
    constexpr tagFeatureEnum kMemory = FeatureNamed("installable-memory-actual");
    constexpr tagFeatureEnum kPasscode = FeatureNamed("kdrv-ui-installable-fax-passcode");
    // old stands at the top and option in the collection, under the same name or another one.
    // staysInPlace tells whether the old one keeps its value after it was taken over.
    struct Case {
        tagFeatureEnum old, option;
        char const *value, *newValue;
        bool staysInPlace;
    };
    for (auto const& c :
         {Case{kDuplex, kDuplex, "installed", "not-installed", false},
          {kOldMemory, kMemory, "64", "128", false},
          {kPasscode, kPasscode, "kdrv-ui-fax-passcode-enable", "kdrv-ui-fax-passcode-enable", true}}) {
        Driver driver(DeviceInterface::kNoBidi, [&c](auto& integrator) {
            Capabilities(integrator).Add(c.old);
            Capabilities(integrator, Path(kOptions)).Add(c.option);
        });
        // Does what loading old settings would: it reports the path of the old option and has the
        // observers told. The result is read from the collection.
        auto const load = [&] {
            auto& upgrades = driver.services.GetUpgradeServicesRef();
            upgrades.AddUpgradeNotification(SETTINGS_CURRENT, {SharedPath(c.old)});
            upgrades.NotifyUpgradeObservers();
            return driver.Option(Path(kOptions, c.option));
        };
        driver.services.GetOptionFeature(Path(c.old)).SetValue(c.value);
        EXPECT_EQ(load(), c.value);
        // The second load must not bring the old value back. With the duplex unit, installed was
        // taken over first, then the user chose not-installed, and that has to stay.
        driver.services.GetOptionFeature(Path(kOptions, c.option)).SetValue(c.newValue);
        EXPECT_EQ(load(), c.newValue) << "what the user has chosen since";
        EXPECT_EQ(driver.services.GetOptionFeature(Path(c.old)).IsSpecified(), c.staysInPlace);
    }
}

// Adds a service that answers over HTTP to the printer that answers by SNMP. Tests set its answers
// by attribute, and by holding the mutex they keep it silent.
class DataServiceTest : public DeviceInterfaceTest {
protected:
    void SetUp() override {
        DeviceInterfaceTest::SetUp();
        // A skip leaves only the function in which it happens, so this one has to ask before it
        // starts any server.
        if (IsSkipped()) return;
        std::ofstream(platform::StateFolder() / "products/EC20/product.ini", std::ios::app)
            << "data-service = 1\ntoner-order = MonoSingleBlack\n";
        printer.emplace();
        // Takes the mutex before it looks at anything, so a test that holds the mutex lets
        // requests arrive but gets no answer out. An attribute without an answer gets 404, also
        // while the printer is booting.
        service.emplace("127.0.0.1", [this](HttpMessage const& request) {
            std::lock_guard const hold(mutex);
            for (auto const& [attribute, answer] : answers) {
                if (request.head.find(attribute) == std::string::npos) continue;
                if (isBooting) return Reply(503, "");
                // Promises nine bytes and sends none of them, so the reader is left waiting for
                // the rest.
                return answer.empty() ? HttpAnswer{"HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\n", true}
                                      : Reply(200, answer);
            }
            return Reply(404, "");
        });
    }
    // An empty answer begins well and never ends.
    void Answer(std::string const& attribute, std::string const& answer) {
        // The service may be reading the answers at the same moment. A test that already holds the
        // mutex must not call this, for it can't be locked twice, and writes into answers itself.
        std::lock_guard const hold(mutex);
        answers[attribute] = answer;
    }

    // The blank in "office -finisher" is deliberate: the value has to be recognised as
    // office-finisher.
    std::string const kInstalled =
        "<kcap><installable-options-actual-col syntax='collection'>"
        "<installable-duplex-unit-actual syntax='keyword'>installed</installable-duplex-unit-actual>"
        "<installable-output-delivery-unit-actual syntax='keyword'>office -finisher"
        "</installable-output-delivery-unit-actual></installable-options-actual-col></kcap>";
    // These stand before the service and so outlive it, as its handler uses them up to the end.
    // isBooting is atomic because tests change it without the mutex.
    std::mutex mutex;
    std::atomic<bool> isBooting = false;  // and refuses all questions
    std::map<std::string, std::string> answers;
    std::optional<Printer> printer;
    std::optional<HttpServer> service;
};

TEST_F(DataServiceTest, TellsTheInstalledOptions) {
    Answer("installable-options-actual-col", kInstalled);
    // The second start must give the same as the first, and in each the options must survive a
    // reset to the defaults.
    for (char const* const start : {"first", "second"}) {
        Driver driver;
        for (bool const isReset : {false, true}) {
            if (isReset) driver.SetDriverDefaults();
            EXPECT_EQ(driver.Option(Path(kOptions, kDuplex)), "installed") << start << isReset;
            EXPECT_EQ(driver.Option(Path(kOptions, kFinisher)), "office-finisher") << start << isReset;
        }
    }
    // A web page instead of the expected document is no news. The finisher comes from no other
    // source in this test, so what was said last must have been kept.
    Answer("installable-options-actual-col", "<html><body>Who are you?</body></html>");
    Driver driver;
    EXPECT_EQ(driver.Option(Path(kOptions, kFinisher)), "office-finisher") << "as it said last";
}

TEST_F(DataServiceTest, IsAskedAgainWhenItHasRefusedWhileThePrinterWasBooting) {
    // The printer tells of its duplex unit by SNMP in both rounds, so not-installed can come only
    // from the service, whose word has to prevail.
    for (char const* const state : {"installed", "not-installed"}) {
        Answer("installable-options-actual-col",
               std::string("<kcap><installable-options-actual-col syntax='collection'>"
                           "<installable-duplex-unit-actual syntax='keyword'>") +
                   state + "</installable-duplex-unit-actual></installable-options-actual-col></kcap>");
        // On before the driver starts and off directly after, so the questions of the start were
        // refused with 503. Such a refusal must not count as an answer.
        isBooting = true;
        Driver driver;
        isBooting = false;
        // News of the printer. Those of the start may have come while it still refused.
        driver.services.ProcessEvent(EventNotification(EVENT_UPDATE_DATA_MODEL_WITH_STATUS));
        driver.WaitFor(Path(kOptions, kDuplex), state);
    }
}

TEST_F(DataServiceTest, KeepsAHostWaitingOnceAndIsHeardWhenItAnswers) {
    Answer("installable-options-actual-col", kInstalled);
    // Keeps the handler from answering. As a local lock it is also released when an assertion ends
    // the test early, so the service isn't left waiting when the fixture is taken down.
    std::unique_lock silence(mutex);
    {
        Driver const waitsInVain;
    }
    Driver driver;
    driver.WaitFor(Path(kConnection), "device-connection-connected-with-data");
    // The trays come from the printer and must not wait for the service, which is still silent.
    EXPECT_EQ(driver.Trays().size(), 3u) << "by SNMP";
    // From here on the pending questions are answered, and the driver that is already running must
    // take up what they bring.
    silence.unlock();
    driver.WaitFor(Path(kOptions, kDuplex), "installed");
}

TEST_F(DataServiceTest, IsAskedForRestrictionsAtEveryStart) {
    Write("drvlink.ini", "restrictions-request = get-restrictions\n");
    // Both answers begin and never end, so whatever waits for one of them waits in vain.
    for (char const* const attribute : {"installable-options-actual-col", "ldap-col"}) Answer(attribute, "");
    // Counts over all starts, since the service belongs to the fixture and keeps its requests.
    // After the second start there must be two and not one.
    auto const count = [&](char const* what) {
        return std::ranges::count_if(service->GetRequests(), [&](HttpMessage const& request) {
            return request.head.find(what) != std::string::npos;
        });
    };
    for (int start = 1; start <= 2; ++start) {
        Driver driver;
        driver.services.ProcessEvent(EventNotification(EVENT_OBTAIN_LANFAX_REGISTRY_VALUES));
        auto const end = std::chrono::steady_clock::now() + 20s;
        // Waits for the number to be reached; the comparison behind it also fails if a start asked
        // more than once.
        while (count("get-restrictions") < start && std::chrono::steady_clock::now() < end)
            platform::PumpMessage(10ms);
        EXPECT_EQ(count("get-restrictions"), start) << "in the background";
    }
    // The same event makes the driver ask for ldap-col in TellsTheFaxPhoneBookItsServer. Here,
    // where the service has already kept it waiting, it must not ask.
    EXPECT_EQ(count("ldap-col"), 0) << "which a host waits for";
}

TEST_F(DataServiceTest, CostsNobodyAnUndoWhenItAnswersLate) {
    std::unique_lock silence(mutex);
    // Written directly, because Answer would lock the mutex that this test already holds.
    answers["installable-options-actual-col"] = kInstalled;
    Driver driver(DeviceInterface::kLimitedBidi);
    // Made while the answer is outstanding, so the options arrive after the user's change. The
    // undo must still hit the sides and leave the duplex unit installed.
    driver.services.GetOptionFeature(Path(kSides)).SetValue("two-sided-long-edge");
    silence.unlock();
    driver.WaitFor(Path(kOptions, kDuplex), "installed");
    driver.services.UndoLastTransaction();
    EXPECT_EQ(driver.Option(Path(kSides)), "one-sided");
    EXPECT_EQ(driver.Option(Path(kOptions, kDuplex)), "installed");
}

TEST_F(DataServiceTest, TellsWhatThePrinterOffersForJobs) {
    // The order counts: the first answer narrows the sides to one, and the two behind it, a web
    // page and a document that breaks off, must leave that as it is.
    for (char const* const answer :
         {"<kcap><sides-supported syntax='1setOf'><value syntax='keyword'>one-sided</value>"
          "</sides-supported></kcap>",
          "<html><body>Who are you?</body></html>", "<kcap>"}) {
        Answer("job-template", answer);
        Driver driver;
        auto const sides = driver.services.GetOptionFeature(Path(kSides)).GetOptionCapabilities();
        // settings.ini offers two values, so a single one shows that the service's word was taken.
        // It is an ASSERT because the next line reads the first value.
        ASSERT_EQ(sides.GetNumberOfValues(), 1u) << answer;
        EXPECT_EQ(sides.GetOptionWithState(0).GetValueId().GetAsVraxString(), "one-sided");
        EXPECT_TRUE(driver.services.IsFeatureSupported(Path(kOptions, kDuplex)))
            << "of which it said nothing";
    }
}

TEST_F(DataServiceTest, TellsTheFaxPhoneBookItsServer) {
    Answer("ldap-col",
           "<kcap><ldap-col><ldap-primary-host>people.example</ldap-primary-host>"
           "<ldap-primary-port>389</ldap-primary-port></ldap-col></kcap>");
    Driver driver;
    driver.services.ProcessEvent(EventNotification(EVENT_OBTAIN_LANFAX_REGISTRY_VALUES));
    // The server is passed on through the registry, below the queue's data and under the address
    // of the port, and not through a setting.
    RegistryKey const key(OpenPrinterData("Office"), "Ports\\127.0.0.1\\LanFax");
    EXPECT_EQ(key.GetStringValue("KLDAPPriHostName", ""), "people.example");
    EXPECT_EQ(key.GetLongValue("KLDAPPriPort", 0), 389);
}

TEST_F(DeviceInterfaceTest, HoldsTheUserToTheRestrictionsThatThePrinterToldLast) {
    constexpr tagFeatureEnum kColor = FeatureNamed("color-effects-type");
    Write("drvlink.ini", "restrictions-request = get-restrictions\n");
    // The name has two characters that mean something in a query: & becomes %26 and % becomes %25,
    // which gives jane%265%25.
    Write("session.ini", "user-name = jane&5%\n");
    {
        // Printer and service live in this block only. The second driver has neither and must go
        // by the restrictions that were kept.
        Printer const printer;
        HttpServer const service("127.0.0.1", [](HttpMessage const&) {
            return Reply(200,
                         "<GetPrintContextBasedRestrictionsResponse version='2.0'>"
                         "<context-based-restrictions syntax='1setOf'><value syntax='collection'>"
                         "<context syntax='collection'><user-name syntax='name'>jane</user-name></context>"
                         "<restricted syntax='collection'><color-effects-type-supported syntax='1setOf'>"
                         "<value syntax='keyword'>color</value></color-effects-type-supported></restricted>"
                         "</value></context-based-restrictions></GetPrintContextBasedRestrictionsResponse>");
        });
        Driver driver;
        // The restrictions are fetched in the background, so the first driver has to live until
        // their event has come.
        while (std::ranges::count(driver.observer.told, "EVENT_UPDATE_WSD_DATA") == 0)
            ASSERT_TRUE(platform::PumpMessage(20s));
        EXPECT_EQ(service.GetRequests().at(0).head.find("GET /get-restrictions?"), 0u);
        // The blank at the end belongs to the fragment: it ends the address in the request line,
        // so nothing may follow the name.
        EXPECT_NE(service.GetRequests().at(0).head.find("requesting-user-name=jane%265%25 "),
                  std::string::npos);
    }
    Driver driver;
    driver.services.GetOptionFeature(Path(kColor)).SetValue("color");
    // The choice of colour isn't kept; the value falls to the other one that settings.ini offers.
    EXPECT_EQ(driver.Option(Path(kColor)), "monochrome-grayscale");
}

TEST_F(DeviceInterfaceTest, ReplacesThePaperLibraryOnlyByANewOne) {
    auto const file = platform::StateFolder() / "papers.kcp";
    // The script writes only when it gets ten arguments with 999 as the fourth, and then puts down
    // the third and the fifth. A call of another form leaves the file as it was.
    auto const java =
        WritePaperClient("[ $# = 10 ] && [ \"$4\" = 999 ] && printf '%s %s' \"$3\" \"$5\" > \"${10}\"\n");
    Driver driver(DeviceInterface::kNoBidi);
    auto const load = [&] {
        driver.services.ProcessEvent(
            EventWithTextNotification(EVENT_LOAD_NAMED_PAPER_FROM_DEVICE, file.string()));
        return platform::ReadFile(file);
    };
    driver.services.GetStringFeature(Path(kAddress)).SetValue("fe80::1");
    Write("papers.kcp", "old");
    // The script has no right to be executed yet, so the call fails, and the library that was
    // there must survive it.
    EXPECT_EQ(load(), "old") << "Java can't be started";
    EXPECT_EQ(std::ranges::count(driver.observer.told, "EVENT_JAVA_VIRTUAL_MACHINE_NOT_INSTALLED"), 1);
    std::filesystem::permissions(java, std::filesystem::perms::owner_all);
    EXPECT_EQ(load(), "Client http://[fe80::1]");
}

TEST_F(DeviceInterfaceTest, IsAskedForItsOwnPapersAlsoAfterAResetAndWithTheStateOfAnotherPrinter) {
    std::ofstream(platform::StateFolder() / "products/EC20/settings.ini", std::ios::app)
        << "media = letterhead\n";
    // Each printer has one paper, which is called after it.
    std::filesystem::permissions(
        WritePaperClient("printf \"" + MakePaperDocument(PaperOwner::kPrinter, {{"%s", {}}}) +
                         "\" \"$5\" > \"${10}\"\n"),
        std::filesystem::perms::owner_all);
    // Both drivers stand for the same queue. The second gets another address and link, and its
    // exported state then plays the one of another printer.
    Driver driver(DeviceInterface::kNoBidi), other(DeviceInterface::kNoBidi);
    other.services.GetStringFeature(Path(kAddress)).SetValue("10.1.2.3");
    other.services.GetStringFeature(Path(kWebLink)).SetValue("http://10.1.2.3");
    ByteBuffer const state = other.model.ExportDataModelState();
    NamedPaperServices& papers = driver.model.GetNamedPaperServices();
    // Fetches the papers anew and returns the name of the first. As the script names the paper
    // after its fifth argument, this is the address that was asked.
    auto const refresh = [&] {
        driver.services.ProcessEvent(EventNotification(EVENT_DRIVER_UI_NAMED_PAPER_REFRESH));
        auto const& items = papers.GetNamedPaperItemList().GetItems();
        return items.empty() ? "" : items[0]->GetName().GetDisplayString().ToUtf8();
    };
    EXPECT_EQ(refresh(), "http://127.0.0.1");
    driver.services.ProcessEvent(EventNotification(EVENT_DRIVER_DEFAULT_ALL));
    EXPECT_EQ(refresh(), "http://127.0.0.1");
    // Both ways of updating must lead back to the driver's own printer, so the same steps are run
    // with each.
    for (auto const update :
         {&DeviceInterface::ForcedRefreshDeviceStatus, &DeviceInterface::UpdateDataModelWithAutoConfigInfo}) {
        driver.services.GetOptionFeature(Path(kSides)).SetValue("two-sided-long-edge");
        // Brings the other printer's address along with its settings, as the next line shows: its
        // papers are asked for until the device is updated.
        driver.model.ImportDataModelState(state, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
        EXPECT_EQ(refresh(), "http://10.1.2.3");
        (driver.device.*update)();
        EXPECT_EQ(refresh(), "http://127.0.0.1");
        EXPECT_EQ(driver.Text(kWebLink), "http://10.0.0.7") << "as the print queue has it";
        // Must take back the loaded state and not the correction of the address. The sides return
        // to the user's choice, while the papers still come from the driver's own printer.
        driver.services.UndoLastTransaction();
        EXPECT_EQ(driver.Option(Path(kSides)), "two-sided-long-edge") << "as before the state";
        EXPECT_EQ(refresh(), "http://127.0.0.1");
    }

    // Older versions had no such setting.
    other.model.GetCapabilitiesIntegrator().RemoveFeatureCapability(Path(kAddress));
    // The state has no address at all now. Neither the loading nor the validation that enforces
    // required settings may leave the address empty or wrong after the refresh.
    driver.model.ImportDataModelState(other.model.ExportDataModelState(), E_EXTERNAL_DATA_MAY_BE_OLD_VERSION,
                                      E_ACTION_REPLACE);
    driver.device.ForcedRefreshDeviceStatus();
    driver.services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_AT_ONCE);
    EXPECT_EQ(driver.Text(kAddress), "127.0.0.1");
}

}  // namespace drv
