// The printer's live state: what its answers mean, what the settings get of them, and what happens when it
// doesn't answer as it should.
#include <fstream>
#include <random>

#include <gtest/gtest.h>

#include "datamodel/attributes/newfeature.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "deviceinterface/devicestatuskbds.h"
#include "deviceinterface/devicestatussnmp.h"
#include "deviceinterface/snmpnames.h"
#include "drvlink/support/httpserver.h"
#include "drvlink/support/network.h"
#include "drvlink/support/snmpdevice.h"
#include "drvlink/support/stopwatch.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/longrun.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/testobserver.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/spooler.h"
#include "support/testdata.h"

namespace drv {

namespace {

// The names are looked up at compile time, since FeatureNamed initialises constexpr constants
// here, so the tests compare plain enum values afterwards.
constexpr tagFeatureEnum kTrays = FeatureNamed("input-trays-col");
constexpr tagFeatureEnum kTrayName = FeatureNamed("tray-name");
constexpr tagFeatureEnum kMediaCol = FeatureNamed("media-col");
// GetTrays reads paper type and size from this collection, but colour and weight from the tray's
// own media-col. A change to where the readers write either one shows up in the expected strings
// below.
constexpr tagFeatureEnum kEffectiveCol = FeatureNamed("kdrv-effective-col");
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagFeatureEnum kColorants = FeatureNamed("colorant-housing-col");
constexpr tagFeatureEnum kColorant = FeatureNamed("colorant");
constexpr tagFeatureEnum kAlerts = FeatureNamed("alert-status-col");
constexpr tagFeatureEnum kConnection = FeatureNamed("kdrv-device-connection");
constexpr tagFeatureEnum kColor = FeatureNamed("color-effects-type");
constexpr tagFeatureEnum kOptions = FeatureNamed("installable-options-actual-col");
constexpr tagFeatureEnum kJobStorage = FeatureNamed("installable-job-storage-actual");
constexpr tagFeatureEnum kSavedJobSpace = FeatureNamed("kdrv-saved-job-disk-avail");

using Texts = std::vector<std::string>;

// Lends the model its page size dictionary. The model gets a pointer to it, so the host has to
// live at least as long as the model.
struct PaperHost final : ApplicationFeatureServicesBase {
    PageSizeDictionary sizes{nullptr, true};
    PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
};

}  // namespace

// Joins a simulated printer, a product description and a settings model. A test edits `values`,
// restarts the device so that it answers with them, lets a reader ask it and then compares the
// settings as short strings. The readers come and go, while the model stays for the whole test;
// that is how the tests can tell what survives a reader.
class DeviceStatusTest : public PrivateNetwork {
protected:
    void SetUp() override {
        PrivateNetwork::SetUp();
        // A skip inside the base SetUp ends just that function, so it has to be checked here
        // before a device is started on a network that isn't there.
        if (IsSkipped()) return;
        StartDevice();
        SetProduct("EC20", "family = kdrv-ombrel\ntoner-order = ColorKCMY_Order\n");
    }

    // Puts a new device in place of the old one: what a device answers doesn't change while it is at work.
    void StartDevice(std::function<SnmpDevice::Fault(SnmpMessage const&)> fault = {}) {
        device.reset();
        device.emplace();
        // The device works on its own copy. Changing `values` has no effect on a running device; a
        // test edits the map first and calls StartDevice afterwards, and may restore the map at
        // once.
        device->values = values;
        device->delay = std::chrono::milliseconds(5);
        // Without a function the device keeps the behaviour it was made with, so a plain
        // StartDevice() also ends the faults of an earlier call.
        if (fault) device->fault = std::move(fault);
    }
    // A product that no printer is installed with: nothing is kept between two readers.
    void SetProduct(std::string const& code, std::string const& description) {
        auto const folder = platform::StateFolder() / "products" / code;
        std::filesystem::create_directories(folder);
        // The temporary stream is closed at the end of this statement, so the description is on
        // disk before ProductData reads it. Opening truncates the file, which lets a loop describe
        // the same code differently in every round.
        std::ofstream(folder / "product.ini") << description;
        product = ProductData(folder);
    }
    // From now on answers are kept.
    void InstallPrinter() {
        std::filesystem::create_directories(platform::StateFolder() / "printers");
        // The printer refers to its product by code, so the EC20 folder has to exist already;
        // SetUp writes it. SetProduct replaces `product` again with one that has no printer.
        std::ofstream(platform::StateFolder() / "printers/a.ini") << "name = Office\nproduct = EC20\n";
        product = ProductData(platform::OpenPrinter("Office"));
    }

    // These three calls belong together in this order: the reader is tied to the model, then told
    // how and whom to ask, then made to write what it knows into the settings. With kOnceAndWait a
    // test can look at the model right after the call. The same reader may be passed again, and
    // then it compares with what it found before.
    void Ask(DeviceStatus& reader) {
        reader.IntegrateSourceData(model.manager);
        reader.Initialize(ThreadedBidi::kOnceAndWait, "127.0.0.1", product);
        reader.UpdateDataModel(model.services);
    }
    // Whether the printer has told everything.
    bool Ask(std::uint64_t queryMask = 2) {
        // A fresh reader for every call, gone on return, so what the model holds afterwards
        // doesn't depend on a living reader. The mask 2 brings trays, toner and alerts; with 0 the
        // tests see no tray questions at all.
        DeviceStatusSNMP reader("1.3.6.1.4.1.32473.2.3", "public", queryMask);
        Ask(reader);
        return reader.HasSucceeded();
    }

    std::string Option(auto... path) {
        // An option without a value gives an empty string, which appears in the expected texts as
        // two or more spaces in a row.
        return model.services.GetOptionFeature(Path(path...)).GetValue().GetAsVraxString().ToUtf8();
    }
    std::string Number(auto... path) {
        std::int32_t number = 0;
        // An unspecified number becomes "-" so that it can't be mistaken for a level of 0, which
        // means empty.
        bool const isSpecified = model.services.GetIntegerFeature(Path(path...)).GetValue(number);
        return isSpecified ? std::to_string(number) : "-";
    }
    // Name, status, level, paper, its size, colour and weight.
    Texts GetTrays() {
        Texts trays;
        for (unsigned i = 0; i < model.services.GetListOfValues(Path(kTrays)).GetNumItems(); ++i) {
            auto const tray = Item{i};
            // The parts are joined by single spaces even when one is empty. "bypass-tray ready -3
            // Plain Paper   -" therefore reads: name, status, level -3, type "Plain Paper", no
            // size, no colour, and no weight. Counting the spaces matters when an expected string
            // is edited.
            trays.push_back(
                Option(kTrays, tray, kTrayName) + " " + Option(kTrays, tray, FeatureNamed("tray-status")) +
                " " + Number(kTrays, tray, FeatureNamed("tray-level")) + " " +
                Option(kTrays, tray, kEffectiveCol, kMediaCol, kMediaType) + " " +
                Option(kTrays, tray, kEffectiveCol, kMediaCol, FeatureNamed("kdrv-media-size-option")) + " " +
                Option(kTrays, tray, kMediaCol, FeatureNamed("media-color")) + " " +
                Number(kTrays, tray, kMediaCol, FeatureNamed("media-weight-metric")));
        }
        return trays;
    }
    Texts GetColorants() {
        Texts colorants;
        for (unsigned i = 0; i < model.services.GetListOfValues(Path(kColorants)).GetNumItems(); ++i)
            colorants.push_back(Option(kColorants, Item{i}, kColorant) + " " +
                                Number(kColorants, Item{i}, FeatureNamed("colorant-level")));
        return colorants;
    }
    Texts GetAlerts() {
        Texts alerts;
        for (unsigned i = 0; i < model.services.GetListOfValues(Path(kAlerts)).GetNumItems(); ++i) {
            CKString text;
            model.services.GetStringFeature(Path(kAlerts, Item{i}, FeatureNamed("alert-text-detailed")))
                .GetValue(text);
            // Severity and text are joined by a space, so an alert without text ends in a space
            // and one without severity begins with it.
            alerts.push_back(Option(kAlerts, Item{i}, FeatureNamed("alert-severity-level")) + " " +
                             text.ToUtf8());
        }
        return alerts;
    }

    // Read anew for every test, because GoogleTest builds a new fixture object each time. A test
    // may therefore erase or change entries without putting them back.
    SnmpValues values = ReadSnmpValues(ReadTestData("printer.txt"));
    // Optional so that a test can take the printer off the network with reset() and see what is
    // left without it.
    std::optional<SnmpDevice> device;
    ProductData product;
    PaperHost host;
    // Declared after `host`, whose address it takes: members are built in this order and destroyed
    // in the reverse one, so the host outlives the model.
    DataModel model{
        [](SourceDataIntegratorInterfaces& integrator) {
            // Just enough features for the status to land in. The tray names list nothing but
            // tray-2, yet the tests expect tray-1 and bypass-tray in the model, so what a printer
            // reports isn't limited to the values offered here. tray-2 is what a test sets by
            // hand.
            Capabilities(integrator)
                .Add(kTrays)
                .Add(kMediaCol)
                .Add(kOptions)
                .Add(kColor, {ValueNamed(kColor, "color"), ValueNamed(kColor, "monochrome-grayscale")})
                .Require(kColor);
            Capabilities(integrator, Path(kMediaCol))
                .Add(kMediaType, {ValueNamed(kMediaType, "stationery"), ValueNamed(kMediaType, "labels")});
            Capabilities(integrator, Path(kTrays))
                .Add(kMediaCol)
                .Add(kTrayName, {ValueNamed(kTrayName, "tray-2")});
            Capabilities(integrator, Path(kOptions))
                .Add(kJobStorage,
                     {ValueNamed(kJobStorage, "installed"), ValueNamed(kJobStorage, "not-installed")});
            // The starting value for the space for saved jobs. It has to differ from what the
            // printer's answers lead to, so that a test can tell "not answered" from "answered".
            integrator.GetDefaultSettings()
                .GetOptionFeature(FeatureId(kSavedJobSpace))
                .SetValue(ValueId(ValueNamed(kSavedJobSpace, "disk-space-ample")));
        },
        &host};
};

// The user's change comes before the printer's answers while transactions are recorded. If those
// answers were recorded too, the undo further down would take back the trays and leave the colour
// in monochrome.
TEST_F(DeviceStatusTest, ReachesTheSettingsAndNoUndo) {
    model.services.RecordTransactions();
    auto color = model.services.GetOptionFeature(Path(kColor));
    color.SetValue("monochrome-grayscale");

    EXPECT_TRUE(Ask());
    Texts const trays = {"tray-1 ready 50 stationery iso-a4 white -", "tray-2 empty 0 labels na-letter  -",
                         "bypass-tray ready -3 Plain Paper   -"};
    EXPECT_EQ(GetTrays(), trays);
    EXPECT_EQ(Option(kTrays, Item{0}, kMediaCol, FeatureNamed("kdrv-media-size-option")), "iso-a4")
        << "where a data service tells it";
    // The negative level -3 is passed on as it is and not turned into a percentage. Cyan comes
    // first although black has the first row of the supplies table under ColorKCMY_Order.
    EXPECT_EQ(GetColorants(), (Texts{"cyan 100", "magenta -3", "yellow 0", "black 25"}));
    EXPECT_EQ(GetAlerts(), (Texts{"warning No paper", "info Asleep"}));
    EXPECT_EQ(Option(kConnection), "device-connection-connected-with-data");
    EXPECT_EQ(Option(kOptions, kJobStorage), "installed");
    CKString location;
    model.services.GetStringFeature(Path(FeatureNamed("printer-location"))).GetValue(location);
    EXPECT_EQ(location, "2nd floor");

    model.services.UndoLastTransaction();
    EXPECT_EQ(color.GetValue(), ValueNamed(kColor, "color")) << "the user's last change";
    EXPECT_EQ(GetTrays(), trays);
}

// A first complete round gives the trays and alerts to compare with. After that one question goes
// wrong every time it is put, so no repetition can help, and the reader has to report the loss of
// the connection without touching what it told before.
TEST_F(DeviceStatusTest, StaysAsItWasWhenAnAnswerIsAlwaysLostOrDamaged) {
    // This is the standard sysObjectID, set to the identifier that the reader is made with, so
    // that the printer is recognisable as the same one in every round.
    values["1.3.6.1.2.1.1.2.0"] = SnmpValue::Identifier("1.3.6.1.4.1.32473.2.3");
    StartDevice();
    DeviceStatusSNMP reader("1.3.6.1.4.1.32473.2.3", "public", 2);
    Ask(reader);
    auto const trays = GetTrays(), alerts = GetAlerts();
    struct Case {
        SnmpDevice::Fault fault;
        char const* identifier;
    };
    // The identifiers hit the level and the state of the second tray and the first alert. Losing a
    // whole answer, cutting it short and answering with a wrong identifier are thus tried in
    // different tables, some after others have already been read.
    for (auto const& c : {Case{SnmpDevice::kSilent, "1.3.6.1.2.1.43.8.2.1.10.1.2"},
                          {SnmpDevice::kCutShort, "1.3.6.1.2.1.43.8.2.1.11.1.2"},
                          {SnmpDevice::kSameIdentifier, "1.3.6.1.2.1.43.18.1.1.2.1.1"},
                          {SnmpDevice::kSilent, "1.3.6.1.2.1.43.18.1.1.2.1.1"}}) {
        // Taken by copy, because the device outlives the list that the loop runs over. The first
        // item is enough to recognise a request; an empty request never counts as a hit.
        StartDevice([c](SnmpMessage const& request) {
            bool const isHit = !request.items.empty() && request.items[0].first == c.identifier;
            return isHit ? c.fault : SnmpDevice::kNone;
        });
        // The same reader as before, so it still has its earlier state and could wrongly replace
        // it by a half-read one.
        Ask(reader);
        EXPECT_FALSE(reader.HasSucceeded());
        EXPECT_EQ(Option(kConnection), "device-connection-disconnected");
        EXPECT_EQ(GetTrays(), trays) << c.identifier;
        EXPECT_EQ(GetAlerts(), alerts) << c.identifier;
    }
}

TEST_F(DeviceStatusTest, IsAskedOnceMoreWhenAQuestionIsLostTogetherWithItsRepetition) {
    values["1.3.6.1.2.1.1.2.0"] = SnmpValue::Identifier("1.3.6.1.4.1.32473.2.3");
    // Two silent answers cover the question and its repetition; the third attempt gets through.
    // The counter runs 0, 1, 2 and rises just for hits, because && doesn't evaluate its right side
    // for other requests.
    StartDevice([lost = 0](SnmpMessage const& request) mutable {
        bool const isHit = !request.items.empty() && request.items[0].first == "1.3.6.1.2.1.43.8.2.1.10.1.2";
        return isHit && lost++ < 2 ? SnmpDevice::kSilent : SnmpDevice::kNone;
    });
    EXPECT_TRUE(Ask());
    EXPECT_EQ(GetTrays().size(), 3u);
}

// Toner can be read at once, while questions about trays never get an answer. What has been
// learned so far must reach the settings before the round is over, and must also be in the record
// for the next reader.
TEST_F(DeviceStatusTest, IsToldAndKeptAsFarAsItHasComeFromASlowPrinter) {
    InstallPrinter();
    StartDevice([](SnmpMessage const& request) {
        bool const isHit = !request.items.empty() && request.items[0].first.starts_with("1.3.6.1.2.1.43.8.");
        return isHit ? SnmpDevice::kSilent : SnmpDevice::kNone;
    });
    Texts const colorants{"cyan 100", "magenta -3", "yellow 0", "black 25"};
    {
        DeviceStatusSNMP reader("1.3.6.1.4.1.32473.2.3", "public", 2);
        reader.IntegrateSourceData(model.manager);
        // Asking repeatedly works in the background, so the test has to pump messages until the
        // toner shows up in the model. A wait of twenty seconds without any message fails the test
        // and keeps it from hanging.
        reader.Initialize(ThreadedBidi::kRepeatedly, "127.0.0.1", product);
        reader.UpdateDataModel(model.services);
        while (GetColorants() != colorants) ASSERT_TRUE(platform::PumpMessage(std::chrono::seconds(20)));
        EXPECT_FALSE(reader.HasSucceeded()) << "it is still asked for its trays";
        EXPECT_NE(Option(kConnection), "device-connection-connected-with-data");
    }
    // With the list emptied and the device gone, the kept record is the one place from which the
    // next reader can get these colours. The result of Ask isn't looked at, as the printer can't
    // answer.
    model.services.GetListOfValues(Path(kColorants)).DeleteAllItems();
    device.reset();
    Ask();
    EXPECT_EQ(GetColorants(), colorants);
}

// Observers may do costly work when they are told, so an unchanged status must not raise any
// event. The three rounds are: all new, the same, and one tray level changed.
TEST_F(DeviceStatusTest, CostsNothingWhileItIsTheSame) {
    TestObserver observer;
    for (EventEnum const event :
         {EVENT_DEVICE_DATA_MODEL_UPDATE_COMPLETE, EVENT_UPDATE_DATA_MODEL_WITH_STATUS})
        model.services.RegisterObserver(observer, event, OBSERVER_PRIORITY_EVENT_DEFAULT);
    DeviceStatusSNMP reader("1.3.6.1.4.1.32473.2.3", "public", 2);
    // Every round starts with an empty list and ends when no message is waiting, so that a late
    // event isn't counted in the next round. Merging removes neighbouring repeats and leaves the
    // order of different events visible.
    auto const askAgain = [&] {
        observer.told.clear();
        Ask(reader);
        while (platform::PumpMessage(std::chrono::milliseconds(0))) continue;
        // A printer that takes its time is told of in parts.
        auto const repeated = std::ranges::unique(observer.told);
        observer.told.erase(repeated.begin(), repeated.end());
        return observer.told;
    };
    EXPECT_EQ(askAgain(),
              (Told{"EVENT_DEVICE_DATA_MODEL_UPDATE_COMPLETE", "EVENT_UPDATE_DATA_MODEL_WITH_STATUS"}));
    EXPECT_EQ(askAgain(), Told{});
    // The level goes down to 100, which is read as 20 percent and fits a capacity of 500. Nothing
    // else differs, so a single number is enough to be news.
    values["1.3.6.1.2.1.43.8.2.1.10.1.1"] = SnmpValue::Integer(100);
    StartDevice();
    EXPECT_EQ(askAgain(),
              (Told{"EVENT_DEVICE_DATA_MODEL_UPDATE_COMPLETE", "EVENT_UPDATE_DATA_MODEL_WITH_STATUS"}));
    EXPECT_EQ(GetTrays().at(0), "tray-1 ready 20 stationery iso-a4 white -");
}

// The record fills the model before the printer has answered, and then the answer is equal to it.
// Comparing alone would find no news, but observers of a new session still have to hear once that
// the device's data is complete.
TEST_F(DeviceStatusTest, IsToldOnceInEverySessionThoughItIsAsItWasKept) {
    InstallPrinter();
    Ask();
    // Shared with the function inside the device, which is a member of the fixture and lives
    // longer than this test's local variables.
    auto const hasObserver = std::make_shared<platform::Event>();
    StartDevice([hasObserver](SnmpMessage const&) {
        // Holds back the answers until the observer is registered; otherwise the event could pass
        // before anybody listens. The limit keeps a failed test from blocking the device for good.
        hasObserver->Wait(std::chrono::seconds(10));
        return SnmpDevice::kNone;
    });
    DeviceStatusSNMP reader("1.3.6.1.4.1.32473.2.3", "public", 2);
    reader.IntegrateSourceData(model.manager);
    reader.Initialize(ThreadedBidi::kRepeatedly, "127.0.0.1", product);
    reader.UpdateDataModel(model.services);
    TestObserver observer;
    model.services.RegisterObserver(observer, EVENT_DEVICE_DATA_MODEL_UPDATE_COMPLETE,
                                    OBSERVER_PRIORITY_EVENT_DEFAULT);
    hasObserver->Set();
    while (observer.told.empty()) ASSERT_TRUE(platform::PumpMessage(std::chrono::seconds(10)));
    EXPECT_TRUE(reader.HasSucceeded());
}

// The first telling throws, the second succeeds and the third round has nothing new: three rounds,
// two events. If the reader took the status as delivered before the observers had returned, the
// second event would be missing.
TEST_F(DeviceStatusTest, IsToldAgainAfterAnObserverHasFailed) {
    TestObserver observer;
    observer.answer = [&] {
        // Takes itself out before throwing, so just the first event fails.
        observer.answer = {};
        throw std::runtime_error("no memory left");
    };
    model.services.RegisterObserver(observer, EVENT_DEVICE_DATA_MODEL_UPDATE_COMPLETE,
                                    OBSERVER_PRIORITY_EVENT_DEFAULT);
    DeviceStatusSNMP reader("1.3.6.1.4.1.32473.2.3", "public", 2);
    // As the reader is asked in waiting mode, the observer's exception comes out of Ask and isn't
    // swallowed on the way.
    EXPECT_THROW(Ask(reader), std::runtime_error);
    for (int i = 0; i < 2; ++i) Ask(reader);
    EXPECT_EQ(observer.told,
              (Told{"EVENT_DEVICE_DATA_MODEL_UPDATE_COMPLETE", "EVENT_DEVICE_DATA_MODEL_UPDATE_COMPLETE"}));
}

TEST_F(DeviceStatusTest, IsDisconnectedWhenItsReaderFailsInAnyWay) {
    // Throws a string literal, which no handler for std::exception catches; only a catch-all does.
    // An exception that left a thread function would end the whole program.
    struct Broken final : DeviceStatus {
        Broken() : DeviceStatus(2, true) {}
        // The threads have to end here. Once this destructor is done the object is just a
        // DeviceStatus, and a thread still calling Update would no longer reach this override.
        ~Broken() override { ShutDownThreads(); }
        bool Update(PrinterStatus&) override { throw "no exception that anybody knows"; }
    };
    Broken reader;
    Ask(reader);
    EXPECT_EQ(Option(kConnection), "device-connection-disconnected");
}

TEST_F(DeviceStatusTest, DropsTraysThatHaveGoneAndTypesThatNobodyNames) {
    ASSERT_TRUE(Ask());
    // Takes the media type from the third tray. Its "Plain Paper" from the first round must not
    // stay, so all three paper fields are empty in the result.
    values.erase("1.3.6.1.2.1.43.8.2.1.21.1.3");
    // The first row now bears the name that the second one had. The result must be the first row's
    // own paper, iso-a4 and white, and not the labels that tray-2 held before.
    values["1.3.6.1.2.1.43.8.2.1.13.1.1"] = SnmpValue::Text("Tray 2");
    // Removes row 2 from all columns of the tray table; the remaining rows 1 and 3 aren't
    // consecutive, so rows can't be found by counting up to a gap.
    std::erase_if(values, [](auto const& value) {
        return value.first.starts_with("1.3.6.1.2.1.43.8.2.1.") && value.first.ends_with(".2");
    });
    StartDevice();
    EXPECT_TRUE(Ask());
    EXPECT_EQ(GetTrays(), (Texts{"tray-2 ready 50 stationery iso-a4 white -", "bypass-tray ready -3    -"}));
}

// A setting that has become unspecified is no longer there for the rest of the session.
TEST_F(DeviceStatusTest, KnowsTheSpaceForSavedJobsOnceThePrinterHasToldIt) {
    struct Case {
        char const* sysObjectId;
        std::int32_t answer;
        SnmpDevice::Fault fault;
        char const* space;
    };
    // The order matters: silence comes first and leaves the default, and the case that ends
    // without a value comes last, since no later one could set it again. In between, the answer 1
    // becomes too-low and 2 becomes warning. The last reader is made with another identifier and
    // gets the answer 4, which leaves no value.
    for (auto const& c : {Case{"1.3.6.1.4.1.32473.2.3", 1, SnmpDevice::kSilent, "disk-space-ample"},
                          {"1.3.6.1.4.1.32473.2.3", 1, SnmpDevice::kNone, "disk-space-too-low"},
                          {"", 2, SnmpDevice::kNone, "disk-space-warning"},
                          {"1.3.6.1.4.1.9999.1", 4, SnmpDevice::kNone, ""}}) {
        constexpr char const* kSpace = "1.3.6.1.4.1.32473.8.74.6.2.1.7.22.600.348.1";
        values[kSpace] = SnmpValue::Integer(c.answer);
        StartDevice([&c](SnmpMessage const& request) {
            bool const isHit = !request.items.empty() && request.items[0].first == kSpace;
            return isHit ? c.fault : SnmpDevice::kNone;
        });
        // The mask 0 leaves the space for saved jobs as the one question, so the fault meets
        // exactly that.
        DeviceStatusSNMP reader(c.sysObjectId, "public", 0);
        Ask(reader);
        EXPECT_EQ(Option(kSavedJobSpace), c.space) << c.sysObjectId << ", " << c.answer;
    }
}

// A reader that isn't asked for trays knows none. That must not be taken for a printer without
// trays, or the list would be emptied.
TEST_F(DeviceStatusTest, KeepsItsTraysWhileNobodyAsksForThem) {
    ASSERT_TRUE(Ask());
    auto const trays = GetTrays();
    EXPECT_TRUE(Ask(0));
    EXPECT_EQ(GetTrays(), trays);
}

// Three of ten answers are late, damaged, somebody else's or don't come.
TEST_F(DeviceStatusTest, EndsAtOnceAndLosesNothingHoweverThePrinterAnswers) {
    ASSERT_TRUE(Ask());
    auto const trays = GetTrays();
    // Six of the twenty remainders become faults. The generator has its default seed, so the
    // sequence of numbers is the same in every run, though the moment at which a reader is stopped
    // still varies.
    StartDevice([random = std::mt19937()](SnmpMessage const&) mutable {
        auto const fault = random() % 20;
        return fault > SnmpDevice::kNone && fault <= 6 ? SnmpDevice::Fault(fault) : SnmpDevice::kNone;
    });
    for (int i = 0; i < ChangesToTry(50); ++i) {
        DeviceStatusSNMP reader("1.3.6.1.4.1.32473.2.3", "public", 2);
        // With a refresh every millisecond the reader is likely to be in the middle of a question,
        // or waiting for a lost answer, when it is stopped twenty milliseconds later. Stopping
        // must not wait for such an answer to time out.
        reader.SetRefreshRate(std::chrono::milliseconds(1));
        reader.IntegrateSourceData(model.manager);
        reader.Initialize(ThreadedBidi::kRepeatedly, "127.0.0.1", product);
        reader.UpdateDataModel(model.services);
        // The result doesn't matter: whether a message has come in this time is left to chance,
        // and the trays have to be right in both cases.
        platform::PumpMessage(std::chrono::milliseconds(20));
        Stopwatch const stopwatch;
        reader.ShutDownThreads();
        EXPECT_LT(stopwatch.Elapsed(), kAtOnce);
        EXPECT_EQ(GetTrays(), trays);
    }
}

TEST_F(DeviceStatusTest, IsKeptForTheNextStart) {
    auto const now = platform::Now();
    // The clock stands still, so the age of the record is exact however long the test takes.
    platform::FixNow(now);
    InstallPrinter();
    ASSERT_TRUE(Ask());
    auto const trays = GetTrays();
    device.reset();
    // The record fills the emptied list at both ages, although the printer is gone. The connection
    // is checked after the older round: eleven minutes are too many to rely on the record alone,
    // so the printer is asked again, and its silence shows as disconnected.
    for (auto const age : {std::chrono::minutes(1), std::chrono::minutes(11)}) {
        platform::FixNow(now + age);
        model.services.GetListOfValues(Path(kTrays)).DeleteAllItems();
        Ask();
        EXPECT_EQ(GetTrays(), trays) << age.count() << " min";
    }
    EXPECT_EQ(Option(kConnection), "device-connection-disconnected") << "it was asked again";
}

// Two rounds with the same new answers. First the lists are empty, so the record fills them and
// the printer's answers then replace them. Then somebody else has filled them, and the reader must
// leave their items in place.
TEST_F(DeviceStatusTest, GivesWayToWhatThePrinterSaysNow) {
    InstallPrinter();
    ASSERT_TRUE(Ask());
    ListOfValuesRef trays = model.services.GetListOfValues(Path(kTrays));
    ListOfValuesRef colorants = model.services.GetListOfValues(Path(kColorants));
    for (bool const isFilledBySomebodyElse : {false, true}) {
        trays.DeleteAllItems();
        colorants.DeleteAllItems();
        if (isFilledBySomebodyElse) {
            trays.CreateListOfFeatures().GetOptionFeature(FeatureId(kTrayName)).SetValue("tray-2");
            colorants.CreateListOfFeatures().GetOptionFeature(FeatureId(kColorant)).SetValue("black");
        }
        // Without a device, what the model shows right after UpdateDataModel can't be an answer;
        // it is either the record or what somebody else put there.
        device.reset();
        DeviceStatusSNMP reader("1.3.6.1.4.1.32473.2.3", "public", 2);
        reader.SetRefreshRate(std::chrono::milliseconds(10));
        reader.IntegrateSourceData(model.manager);
        reader.Initialize(ThreadedBidi::kRepeatedly, "127.0.0.1", product);
        reader.UpdateDataModel(model.services);
        EXPECT_EQ(trays.GetNumItems(), isFilledBySomebodyElse ? 1u : 3u) << "as the last session left them";

        // The original answers are kept so that the second round starts from them again.
        auto const before = values;
        values["1.3.6.1.2.1.43.8.2.1.13.1.1"] = SnmpValue::Text("Tray 4");
        values["1.3.6.1.2.1.43.11.1.1.9.1.1"] = SnmpValue::Integer(200);
        // A different floor in each round. The loop below waits for this text, so it can't be
        // satisfied by the location that the previous round left in the model.
        values["1.3.6.1.2.1.1.6.0"] = SnmpValue::Text(isFilledBySomebodyElse ? "4th floor" : "3rd floor");
        StartDevice();
        // One step does two things: it puts the original map back and reads the location from the
        // changed one that exchange returns. The device already has its copy and isn't affected.
        auto const location = std::exchange(values, before)["1.3.6.1.2.1.1.6.0"].contents;
        auto const getLocation = [this] {
            CKString text;
            model.services.GetStringFeature(Path(FeatureNamed("printer-location"))).GetValue(text);
            return text;
        };
        while (getLocation() != location) ASSERT_TRUE(platform::PumpMessage(std::chrono::seconds(20)));
        if (isFilledBySomebodyElse) {
            // The list keeps its single item. The tray gets the state and paper that the printer
            // tells for tray-2, matched by name, whereas the colorant stays without a level, shown
            // as "-".
            EXPECT_EQ(GetTrays(), Texts{"tray-2 empty 0 labels na-letter  -"});
            EXPECT_EQ(GetColorants(), Texts{"black -"});
        } else {
            // The renamed first row replaces tray-1 and isn't added as a fourth tray; the two
            // others keep their order.
            EXPECT_EQ(GetTrays(),
                      (Texts{"tray-4 ready 50 stationery iso-a4 white -",
                             "tray-2 empty 0 labels na-letter  -", "bypass-tray ready -3 Plain Paper   -"}));
            EXPECT_EQ(GetColorants(), (Texts{"cyan 100", "magenta -3", "yellow 0", "black 1"}));
        }
    }
}

// Nothing is emptied between the rounds, unlike in the test before: the reader finds the lists
// that it filled itself and has to update them.
TEST_F(DeviceStatusTest, FollowsTonerAndTraysWhileTheModelIsAlive) {
    DeviceStatusSNMP reader("1.3.6.1.4.1.32473.2.3", "public", 2);
    Ask(reader);
    values["1.3.6.1.2.1.43.8.2.1.13.1.1"] = SnmpValue::Text("Tray 4");
    values["1.3.6.1.2.1.43.11.1.1.9.1.1"] = SnmpValue::Integer(200);
    StartDevice();
    Ask(reader);
    EXPECT_EQ(GetTrays().at(0), "tray-4 ready 50 stationery iso-a4 white -");
    EXPECT_EQ(GetColorants(), (Texts{"cyan 100", "magenta -3", "yellow 0", "black 1"}));
}

// Cyan disappears, returns and disappears again with the others. On its return it has to stand
// first again; appending what is new would put it after black.
TEST_F(DeviceStatusTest, ListsTheColoursThatThePrinterHasNowInTheirOrder) {
    DeviceStatusSNMP reader("1.3.6.1.4.1.32473.2.3", "public", 2);
    auto const all = values;
    values.erase("1.3.6.1.2.1.43.11.1.1.9.1.2");  // of cyan
    StartDevice();
    Ask(reader);
    EXPECT_EQ(GetColorants(), (Texts{"magenta -3", "yellow 0", "black 25"}));
    values = all;
    StartDevice();
    Ask(reader);
    EXPECT_EQ(GetColorants(), (Texts{"cyan 100", "magenta -3", "yellow 0", "black 25"}));
    // The same reader is now set up for a product with black alone. The first supplies row is
    // black in both orders, so its 25 stays while the other colours have to go.
    SetProduct("EC21", "family = kdrv-ombrel\ntoner-order = MonoSingleBlack\n");
    Ask(reader);
    EXPECT_EQ(GetColorants(), Texts{"black 25"}) << "another printer has its address now";
}

TEST_F(DeviceStatusTest, TellsTonerAsTheProductOrdersIt) {
    // `supplies` is a small table: 8.1 is the column of capacities and 9.1 that of levels,
    // followed by the values of rows 1, 2, 3 and so on. A "-" leaves a row out, so "- - 100 100"
    // fills rows 3 and 4, where the double black has its cartridges.
    struct Case {
        char const *order, *supplies;
        Texts colorants;
    };
    // A level is a percentage of the capacity: 50 of 200 gives 25. A capacity of 0 gives no
    // colour, so nothing is divided by it. 30000000 times 100 is 3000000000, more than a signed
    // 32-bit number holds, yet the result has to be 100. Two blacks make one value: 40 and 60 of
    // 100 each give 50, and when one has no usable capacity the other decides. ColorOnOff needs no
    // capacities: 0 and -3 pass through, and 40 becomes 5001.
    for (auto const& c : {
             Case{"MonoSingleBlack", "8.1.* 200\n9.1.* 50", {"black 25"}},
             {"MonoSingleBlack", "8.1.* 0\n9.1.* 50", {}},
             {"MonoSingleBlack", "8.1.* 30000000\n9.1.* 30000000", {"black 100"}},
             {"MonoSingleBlack", "8.1.* -2\n9.1.* -2", {"black 0"}},
             {"SpecialCaseMonoDoubleBlack", "8.1.* - - 100 100\n9.1.* - - 40 60", {"black 50"}},
             {"MonoSingleBlack", "8.1.* -2\n9.1.* 0", {"black 0"}},
             {"SpecialCaseMonoDoubleBlack", "8.1.* - - 100\n9.1.* - - 40", {"black 40"}},
             {"SpecialCaseMonoDoubleBlack", "8.1.* - - -2 100\n9.1.* - - -2 40", {"black 40"}},
             {"SpecialCaseMonoDoubleBlack", "8.1.* - - -2 100\n9.1.* - - 0 40", {"black 40"}},
             {"SpecialCaseMonoDoubleBlack", "8.1.* - - 100 -2\n9.1.* - - 0 -3", {"black -3"}},
             {"SpecialCaseMonoDoubleBlack", "8.1.* - - -2 100\n9.1.* - - -3 0", {"black -3"}},
             {"ColorKKCMY_Order",
              "8.1.* 100 100 10 10 10\n9.1.* 0 0 1 2 3",
              {"cyan 10", "magenta 20", "yellow 30", "black 0"}},
             {"ColorCMYK _Order",
              "8.1.* 10 10 10 10\n9.1.* 1 2 3 4",
              {"cyan 10", "magenta 20", "yellow 30", "black 40"}},
             {"ColorOnOff", "9.1.* 40 0 -3 -3", {"cyan 0", "magenta -3", "yellow -3", "black 5001"}},
             {"StatusButNoToner", "9.1.* 40", {}},
         }) {
        SetProduct("EC20", std::string("family = kdrv-ombrel\ntoner-order = ") + c.order + "\n");
        // The whole supplies table has to go first: merge doesn't overwrite a key that exists, so
        // the values of the previous case would win otherwise.
        std::erase_if(values,
                      [](auto const& value) { return value.first.starts_with("1.3.6.1.2.1.43.11."); });
        std::istringstream lines(c.supplies);
        for (std::string line; std::getline(lines, line);)
            values.merge(ReadSnmpValues("1.3.6.1.2.1.43.11.1.1." + line));
        StartDevice();
        // Starts from an empty list, so that a case that expects no colours can't be confused by
        // the previous one, nor can a level be left over.
        model.services.GetListOfValues(Path(kColorants)).DeleteAllItems();
        EXPECT_TRUE(Ask());
        EXPECT_EQ(GetColorants(), c.colorants) << c.order << ": " << c.supplies;
    }
}

// The same kinds of answers mean different things to different families. A first tray with 50 left
// is "low -5" for kdrv-quillon and "low 10" for kdrv-ravmon; the expected values belong to the
// family and mustn't be unified.
TEST_F(DeviceStatusTest, IsAskedAsTheControllerUnderstandsIt) {
    SetProduct("EC20", "family = kdrv-quillon\nplatform = 3.2\ntoner-order = QuillonBW\n");
    // Black is taken from this object and not from the supplies table, whose black would be 25 in
    // the other tests.
    values["1.3.6.1.4.1.32473.8.53.13.2.1.6.1.251.5210"] = SnmpValue::Integer(33);
    values["1.3.6.1.2.1.43.8.2.1.10.1.1"] = SnmpValue::Integer(50);
    StartDevice();
    EXPECT_TRUE(Ask());
    EXPECT_EQ(GetColorants(), Texts{"black 33"});
    EXPECT_EQ(GetTrays(), (Texts{"tray-1 low -5 stationery iso-a4  -", "tray-2 empty 0 labels na-letter  -",
                                 "bypass-tray not-ready -3 stationery   -"}));

    SetProduct("EC21", "family = kdrv-ravmon\ntoner-order = StatusButNoToner\n");
    // Without the alert table there are no texts to show. The alerts that are still expected have
    // a severity and an empty text, hence the space at the end of each.
    std::erase_if(values, [](auto const& value) { return value.first.starts_with("1.3.6.1.2.1.43.18."); });
    StartDevice();
    EXPECT_TRUE(Ask());
    EXPECT_EQ(GetTrays().at(0), "tray-1 low 10 stationery iso-a4 white 80");
    EXPECT_EQ(GetAlerts(), (Texts{"info ", "warning ", "critical ", "warning "}))
        << "no paper, offline, no tray";
}

// The shares count for platform 3.2 when all four are there and not all are 0. Otherwise the
// supplies table is used, as it is for 3.1 with or without shares.
TEST_F(DeviceStatusTest, TellsTonerOfTheFamilyThatHasSharesReady) {
    struct Case {
        char const *platform, *order, *shares;  // of cyan, magenta, yellow, black
        Texts colorants;
    };
    // From the supplies set below, in the order cyan, magenta, yellow, black: 5 of 50 is 10, -3
    // stays, -2 of -2 is 0, and 20 of 50 is 40. With QuillonBW the first row belongs to black, so
    // the same 5 of 50 becomes "black 10".
    Texts const ofSupplies{"cyan 10", "magenta -3", "yellow 0", "black 40"};
    for (auto const& c :
         {Case{"3.2", "ColorCMYK _Order", "1 2 3 4", {"cyan 1", "magenta 2", "yellow 3", "black 4"}},
          {"3.2", "ColorCMYK _Order", "0 0 0 0", ofSupplies},
          {"3.2", "ColorCMYK _Order", "1 2 3 -", ofSupplies},
          {"3.1", "ColorCMYK _Order", "1 2 3 4", ofSupplies},
          {"3.1", "QuillonBW", "1 2 3 4", {"black 10"}},
          {"3.1", "StatusButNoToner", "1 2 3 4", {}}}) {
        SetProduct("EC20", std::string("family = kdrv-quillon\nplatform = ") + c.platform +
                               "\ntoner-order = " + c.order + "\n");
        // Both sources are cleared, so that no share or supply of an earlier case takes part in
        // this one.
        std::erase_if(values, [](auto const& value) {
            return value.first.starts_with("1.3.6.1.2.1.43.11.") ||
                   value.first.starts_with("1.3.6.1.4.1.32473.8.53.");
        });
        values.merge(
            ReadSnmpValues("1.3.6.1.2.1.43.11.1.1.8.1.* 50 50 -2 50\n"
                           "1.3.6.1.2.1.43.11.1.1.9.1.* 5 -3 -2 20\n"));
        std::istringstream shares(c.shares);
        std::string share;
        // The objects 5207 to 5210 stand for cyan, magenta, yellow and black. The number goes up
        // even for "-", so a share that is left out doesn't shift the ones after it.
        for (int object = 5207; shares >> share; ++object)
            if (share != "-")
                values["1.3.6.1.4.1.32473.8.53.13.2.1.6.1.251." + std::to_string(object)] =
                    SnmpValue::Integer(std::stoi(share));
        StartDevice();
        model.services.GetListOfValues(Path(kColorants)).DeleteAllItems();
        EXPECT_TRUE(Ask());
        EXPECT_EQ(GetColorants(), c.colorants) << c.platform << ", " << c.order << ", " << c.shares;
    }
}

TEST_F(DeviceStatusTest, TellsWhichTraysAreOutOfOrder) {
    struct Case {
        char const* family;
        std::vector<int> outOfOrder, good;  // states as the controllers number them
    };
    // The numbers sit at the edges where a family's meaning changes. For kdrv-quillon 7 is good, 8
    // to 31 are tried at both ends and in between, and 32 is good again; kdrv-brackwell has two
    // such ranges, 16 to 31 and 48 to 63. The state 16 is out of order for three families and good
    // for kdrv-ombrel.
    for (auto const& c : {Case{"kdrv-quillon", {8, 15, 16, 31}, {0, 7, 32}},
                          {"kdrv-brackwell", {16, 31, 48, 63}, {0, 15, 32, 47, 64}},
                          {"kdrv-pellam", {16}, {0}},
                          {"kdrv-ravmon", {2, 3, 4}, {0, 1, 5}},
                          {"kdrv-ombrel", {}, {0, 16}}}) {
        SetProduct("EC20", std::string("toner-order = StatusButNoToner\nfamily = ") + c.family + "\n");
        // The trays are built from nothing, with a state and a name alone, so no level or paper
        // can influence the status.
        std::erase_if(values, [](auto const& value) { return value.first.starts_with("1.3.6.1.2.1.43.8."); });
        Texts expected, states;
        // Adds the expectation first, so its new size is the row number, beginning with 1. The
        // call order thus fixes which item of the model belongs to which state.
        auto const add = [&](int state, char const* shown) {
            expected.push_back(std::to_string(state) + " " + shown);
            std::string const tray = std::to_string(expected.size());
            values["1.3.6.1.2.1.43.8.2.1.11.1." + tray] = SnmpValue::Integer(state);
            values["1.3.6.1.2.1.43.8.2.1.13.1." + tray] = SnmpValue::Text("Tray " + tray);
        };
        for (int const state : c.outOfOrder) add(state, "not-ready");
        for (int const state : c.good) add(state, "ready");
        StartDevice();
        model.services.GetListOfValues(Path(kTrays)).DeleteAllItems();
        EXPECT_TRUE(Ask());
        // The number of the state is put before the status that was found, so a failure shows
        // which state was misread.
        for (unsigned i = 0; i < expected.size(); ++i)
            states.push_back(expected[i].substr(0, expected[i].find(' ') + 1) +
                             Option(kTrays, Item{i}, FeatureNamed("tray-status")));
        EXPECT_EQ(states, expected) << c.family;
    }
}

// A column that is missing from every row costs two questions in all and isn't asked for again in
// the remaining rows. A column that some rows have must still be asked for in each of the three.
TEST_F(DeviceStatusTest, IsAskedOnceForColumnsThatThePrinterLacks) {
    std::string const columns = "1.3.6.1.2.1.43.8.2.1.";
    std::erase_if(values, [&](auto const& value) {
        return value.first.starts_with(columns + "18.") || value.first.starts_with(columns + "20.");
    });
    StartDevice();
    EXPECT_TRUE(Ask());
    EXPECT_EQ(GetTrays().size(), 3u);
    std::map<std::string, int> questions;  // by column
    // Cuts each identifier after its column, so 1.3.6.1.2.1.43.8.2.1.18.1.2 counts as
    // 1.3.6.1.2.1.43.8.2.1.18. Identifiers from other tables may be cut elsewhere, but they can't
    // get one of the keys looked at below.
    for (auto const& request : device->Requests())
        for (auto const& [identifier, value] : request.items)
            ++questions[identifier.substr(0, identifier.find('.', columns.size()))];
    EXPECT_EQ(questions[columns + "18"], 2) << "with the others, and alone";
    EXPECT_EQ(questions[columns + "20"], 2);
    EXPECT_GE(questions[columns + "22"], 3) << "some rows have it";
}

TEST_F(DeviceStatusTest, AsksOnlyWhatIsWanted) {
    EXPECT_TRUE(Ask(0));
    ASSERT_EQ(device->Requests().size(), 1u);
    EXPECT_EQ(device->Requests()[0].items[0].first, "1.3.6.1.4.1.32473.8.74.6.2.1.7.22.600.348.1");
    // For this family there is nothing to ask with mask 0. Having nothing to ask counts as a
    // success.
    SetProduct("EC21", "family = kdrv-pellam\n");
    EXPECT_TRUE(Ask(0));
    // The SNMP reader sends this product nothing even when trays are wanted, and that is no
    // success. The device has still seen one request, the very first.
    SetProduct("OSIL", "family = kdrv-ombrel\n");
    EXPECT_FALSE(Ask());
    EXPECT_EQ(device->Requests().size(), 1u);
}

TEST_F(DeviceStatusTest, ComesFromTheDataServiceWhereThereIsOne) {
    SetProduct("OSIL", "data-service = 1\n");  // nobody asks it by SNMP
    std::string reply = R"(<ksdf vrax-version="2.07" version="3.0">
        <input-trays-col syntax="1setOf"><value syntax="collection">
          <tray-name syntax="keyword">tray-2</tray-name><tray-level syntax="integer">70</tray-level>
        </value></input-trays-col>
        <printer-location syntax="text">Hall</printer-location>
        <ldap-col syntax="collection">
          <ldap-primary-host syntax="name">ldap.kelvo</ldap-primary-host>
          <ldap-primary-ipv4 syntax="name">0.0.0.0</ldap-primary-ipv4>
          <ldap-primary-port syntax="integer">389</ldap-primary-port>
          <ldap-server-type syntax="keyword">domino</ldap-server-type>
          <ldap-email-address syntax="name">rfc822</ldap-email-address>
        </ldap-col></ksdf>)";
    // The server reads `reply` through a reference, so assigning to it changes the next answer
    // without a new server.
    HttpServer const server("127.0.0.1", [&](HttpMessage const&) { return Reply(200, reply); });
    TestObserver observer;
    model.services.RegisterObserver(observer, EVENT_DEVICE_DATA_MODEL_UPDATE_COMPLETE,
                                    OBSERVER_PRIORITY_EVENT_DEFAULT);
    DeviceStatusKBDS reader("1.3.6.1.4.1.32473.2.3", "public", 2);
    // Both rounds get the same document; one event in total shows that the reader compares what it
    // receives.
    for (int i = 0; i < 2; ++i) Ask(reader);
    EXPECT_TRUE(reader.HasSucceeded());
    EXPECT_EQ(observer.told, Told{"EVENT_DEVICE_DATA_MODEL_UPDATE_COMPLETE"})
        << "the second answer is the same";
    auto const getLevel = [this] {
        return Option(kTrays, Item{0}, kTrayName) + " " + Number(kTrays, Item{0}, FeatureNamed("tray-level"));
    };
    EXPECT_EQ(getLevel(), "tray-2 70");

    ASSERT_TRUE(reader.GetLDAPServerData());
    LDAPServerInfo expected;
    expected.serverFlag = 1;
    expected.primaryHostName = "ldap.kelvo";
    expected.primaryPort = 389;
    expected.serverType = 2;
    expected.nameAttribute = "cn";
    expected.emailAttribute = "rfc822";
    expected.faxAttribute = "facsimileTelephoneNumber";
    EXPECT_EQ(reader.GetLDAPServerInfo(), expected);

    // This document is well formed, but 101 trays are more than the reader accepts. It refuses the
    // answer as a whole and doesn't take the first part of the list.
    std::string tooManyTrays = "<ksdf><input-trays-col syntax='1setOf'>";
    for (int i = 0; i < 101; ++i) tooManyTrays += "<value syntax='collection'/>";
    for (std::string const& damaged :
         {std::string("<html>Busy<br>"), tooManyTrays + "</input-trays-col></ksdf>"}) {
        reply = damaged;
        Ask(reader);
        EXPECT_FALSE(reader.HasSucceeded());
        EXPECT_EQ(Option(kConnection), "device-connection-disconnected");
        EXPECT_EQ(getLevel(), "tray-2 70");
    }
    reply = "<html>Busy<br>";
    // The settings of the LDAP server are fetched by a request of their own. When that fails the
    // earlier ones have to stay complete.
    EXPECT_FALSE(reader.GetLDAPServerData());
    EXPECT_EQ(reader.GetLDAPServerInfo(), expected);

    // The data service still answers with the broken page, but this product may be asked by SNMP
    // too, so the reader gets its status there. The location is removed from the SNMP answers
    // first; what is found in the model afterwards must come from the earlier reply.
    SetProduct("EC30", "data-service = 1\n");
    values.erase("1.3.6.1.2.1.1.6.0");
    StartDevice();
    Ask(reader);
    EXPECT_EQ(Option(kConnection), "device-connection-connected-with-data") << "by SNMP";
    EXPECT_EQ(GetTrays().size(), 3u);
    CKString location;
    model.services.GetStringFeature(Path(FeatureNamed("printer-location"))).GetValue(location);
    EXPECT_EQ(location, "Hall") << "which SNMP doesn't tell";
}

// Whoever answers for it could tell anything. Alerts are over when they aren't named, all else stays.
TEST_F(DeviceStatusTest, TakesFromADataServiceOnlyWhatItWasAskedFor) {
    SetProduct("OSIL", "data-service = 1\n");
    // Left without its closing tag, which the server adds, so that trays and alerts can be
    // appended. The colour comes along without being listed as requested and must not change the
    // user's setting.
    std::string reply =
        "<ksdf><requested-attributes syntax='1setOf'><value syntax='keyword'>input-trays-col</value>"
        "</requested-attributes><color-effects-type syntax='keyword'>color</color-effects-type>";
    std::string const trays =
        "<input-trays-col syntax='1setOf'><value syntax='collection'>"
        "<tray-name syntax='keyword'>tray-2</tray-name></value></input-trays-col>";
    std::string const alerts =
        "<alert-status-col syntax='1setOf'><value syntax='collection'>"
        "<alert-text-detailed syntax='text'>Jam</alert-text-detailed></value></alert-status-col>";
    HttpServer const server("127.0.0.1", [&](HttpMessage const&) { return Reply(200, reply + "</ksdf>"); });
    auto color = model.services.GetOptionFeature(Path(kColor));
    color.SetValue("monochrome-grayscale");
    DeviceStatusKBDS reader("1.3.6.1.4.1.32473.2.3", "public", 2);
    // The new text is put together before the exchange, and `question` gets the short reply that
    // was there. It serves as the second answer, which names neither trays nor alerts.
    std::string const question = std::exchange(reply, reply + trays + alerts);
    Ask(reader);
    EXPECT_EQ(GetAlerts(), Texts{" Jam"});
    reply = question;
    Ask(reader);
    EXPECT_EQ(GetAlerts(), Texts{});
    EXPECT_EQ(GetTrays().size(), 1u);
    EXPECT_EQ(color.GetValue().GetAsVraxString(), "monochrome-grayscale");
}

TEST(PrinterStatus, IsReadBackFromItsRecordOnlyWhenThatIsWhole) {
    PrinterStatus status;
    status.alerts = {{tagValueEnum{9940}, "Jam", "http://10.0.0.5/jam"}};
    status.toner = {1, 2, 3, 4};
    status.trays.resize(2);
    status.trays[1].mediaName = "Plain";
    status.location = "2nd floor";
    LDAPServerInfo server;
    server.loginNameAttribute = "uid";
    server.directoryRoot = "dc=kelvo";
    auto const record = PackStatus(status, server);
    std::vector<ByteBuffer> damaged;
    // Cuts the record after every possible number of bytes, from none to all but one. Any of these
    // must be refused, so reading has to check what is left before each field.
    for (std::size_t size = 0; size < record.size(); ++size) damaged.emplace_back(record.getLpbyte(), size);
    damaged.emplace_back();
    ByteBuffer::createFromIntValue(3).persistToByteStream(damaged.back());  // a kind that doesn't exist
    for (auto const& bytes : damaged) {
        PrinterStatus unpacked;
        LDAPServerInfo unpackedServer;
        EXPECT_FALSE(UnpackStatus(bytes, unpacked, unpackedServer)) << bytes.size();
        // A refused record leaves the results as they were, even when its first fields could be
        // read. A caller may pass its current status without losing it to a damaged file.
        EXPECT_TRUE(unpacked.IsSameForSettings(PrinterStatus()));
        EXPECT_EQ(unpackedServer, LDAPServerInfo());
    }
    PrinterStatus unpacked;
    LDAPServerInfo unpackedServer;
    ASSERT_TRUE(UnpackStatus(record, unpacked, unpackedServer));
    // This comparison passes over mediaName, so it proves nothing about whether the paper's name
    // survives the record.
    EXPECT_TRUE(unpacked.IsSameForSettings(status));
    EXPECT_EQ(unpackedServer, server);
    // Packed without a server, the record leaves the caller's server data alone and replaces just
    // the status.
    ASSERT_TRUE(UnpackStatus(PackStatus(status, {}), unpacked, unpackedServer));
    EXPECT_EQ(unpackedServer, server) << "the record doesn't have it";
}

TEST(PrinterStatus, IsNewsWhenAnythingHasChangedThatReachesASetting) {
    // Each case changes a single field. A field that is added to the status and reaches a setting
    // needs a case here; if the comparison forgets it, its changes never get to the settings.
    struct Case {
        char const* what;
        void (*change)(PrinterStatus&);
    };
    // One alert and one tray, so that the cases have something to change and clearing a list makes
    // a difference.
    PrinterStatus status;
    status.alerts.resize(1);
    status.trays.resize(1);
    for (auto const& [what, change] : std::initializer_list<Case>{
             {"alerts.severity", [](auto& s) { s.alerts[0].severity = tagValueEnum{9940}; }},
             {"alerts.text", [](auto& s) { s.alerts[0].text = "Jam"; }},
             {"alerts.uri", [](auto& s) { s.alerts[0].uri = "http://10.0.0.5/jam"; }},
             {"alerts.clear", [](auto& s) { s.alerts.clear(); }},
             {"savedJobDiskSpace", [](auto& s) { s.savedJobDiskSpace = tagValueEnum{8320}; }},
             {"toner.cyan", [](auto& s) { s.toner.cyan = 1; }},
             {"toner.magenta", [](auto& s) { s.toner.magenta = 1; }},
             {"toner.yellow", [](auto& s) { s.toner.yellow = 1; }},
             {"toner.black", [](auto& s) { s.toner.black = 1; }},
             {"trays.mediaTypeName", [](auto& s) { s.trays[0].mediaTypeName = "Bond"; }},
             {"trays.trayId", [](auto& s) { s.trays[0].trayId = tagValueEnum{7153}; }},
             {"trays.trayStatus", [](auto& s) { s.trays[0].trayStatus = tagValueEnum{7561}; }},
             {"trays.mediaSize", [](auto& s) { s.trays[0].mediaSize = kUnspecified; }},
             {"trays.mediaType", [](auto& s) { s.trays[0].mediaType = tagValueEnum{6808}; }},
             {"trays.mediaColor", [](auto& s) { s.trays[0].mediaColor = tagValueEnum{6751}; }},
             {"trays.crossFeedDimension", [](auto& s) { s.trays[0].crossFeedDimension = 1; }},
             {"trays.feedDimension", [](auto& s) { s.trays[0].feedDimension = 1; }},
             {"trays.dimensionUnits", [](auto& s) { s.trays[0].dimensionUnits = TrayState::kUnusable; }},
             {"trays.level", [](auto& s) { s.trays[0].level = 1; }},
             {"trays.mediaWeight", [](auto& s) { s.trays[0].mediaWeight = 80; }},
             {"trays.clear", [](auto& s) { s.trays.clear(); }},
             {"location", [](auto& s) { s.location = "2nd floor"; }},
             {"kbdsReply", [](auto& s) { s.kbdsReply = ByteBuffer("<ksdf/>", 7); }}}) {
        PrinterStatus changed = status;
        change(changed);
        EXPECT_FALSE(changed.IsSameForSettings(status)) << what;
    }
    PrinterStatus renamed = status;
    // The name of the paper reaches no setting, so a change of it alone mustn't tell the observers
    // anything.
    renamed.trays[0].mediaName = "Bond, white";
    EXPECT_TRUE(renamed.IsSameForSettings(status));
}

TEST(SnmpNames, StandForValues) {
    struct Case {
        char const *name, *value;
    };
    // Case and spaces between word and number don't matter: "TRAY 4" and "Feeder3" are understood.
    // A bypass is recognised before its number, so "Tray 4 (Bypass)" isn't tray-4, and a feeder or
    // finisher together with a tray number gives a combined name.
    for (auto const& [name, value] : {Case{"Feeder 2, Tray3", "kdrv-tray3-feed2"},
                                      {"feeder 5", "feeder-5"},
                                      {"Inserter B Tray", "kdrv-inserter-b"},
                                      {"Finisher A tray1", "kdrv-tray1-finisher-a"},
                                      {"Tray 4 (Bypass)", "bypass-tray"},
                                      {"TRAY 4", "tray-4"},
                                      {"Feeder3", "feeder-3"},
                                      {"Tray A1-2", "kdrv-tray-a1-2"}})
        EXPECT_EQ(ValueId(ConvertSNMPTrayIdToTrayId(name)).GetValueName(), value) << name;
    // An unknown name gives kUnspecified and no guess. Part of a known name isn't enough either:
    // "photo paper" is a type, "photo" alone is none.
    EXPECT_EQ(ConvertSNMPTrayIdToTrayId("Drawer"), kUnspecified);
    EXPECT_EQ(ConvertSNMPTypeToTrayType("photo paper"), ValueNamed(kMediaType, "photographic"));
    EXPECT_EQ(ConvertSNMPTypeToTrayType("photo"), kUnspecified);
    EXPECT_EQ(ConvertSNMPColorToTrayColor("Clear"), ValueNamed(FeatureNamed("media-color"), "no-color"));
}

}  // namespace drv
