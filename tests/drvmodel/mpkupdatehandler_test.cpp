// Packs with descriptions of printers: which are found, and what becomes of the description that was there.
#include <sys/stat.h>

#include <fstream>
#include <future>
#include <thread>

#include <gtest/gtest.h>

#include "base/registrykey.h"
#include "base/textresources.h"
#include "deviceinterface/compatibilitypack.h"
#include "deviceinterface/mpkupdatehandler.h"
#include "drvlink/support/httpserver.h"
#include "drvlink/support/network.h"
#include "drvmodel/support/pack.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/spooler.h"
#include "support/testdata.h"

namespace drv {

namespace {

using namespace std::chrono_literals;

// The folder that all paths of these tests start from. Some tests compare its whole content, so
// files left there by something else would make them fail.
std::filesystem::path const& Root() { return platform::StateFolder(); }

// Creates missing folders and replaces a file that exists. The stream is a temporary, so the file
// is closed and complete when this returns.
void Write(std::filesystem::path const& file, std::string const& bytes) {
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << bytes;
}

// Reads the description anew at each call, so it shows what is on disk now. A product without a
// description gives an empty text, which some tests use to show that nothing was installed.
std::string GetVersion(std::string const& product) {
    return ProductData(Root() / "products" / product).GetInfo(kPackVersion).ToUtf8();
}

// Lists regular files with their full paths. Empty folders don't show, so a comparison tells
// nothing about those.
std::set<std::string> ListFiles() {
    std::set<std::string> files;
    for (auto const& entry : std::filesystem::recursive_directory_iterator(Root()))
        if (entry.is_regular_file()) files.insert(entry.path());
    return files;
}

// The id of the printer in these tests. It lies below AB12's id, which ends one number earlier, so
// AB12's description applies to it.
constexpr char kDevice[] = "1.3.6.1.4.1.32473.1.2";
// CD34's id ends in 20 and the device's in 2. Compared as mere text, one would be the beginning of
// the other, so ids have to be compared by whole numbers. The line break and the spaces around the
// first id must be ignored.
constexpr char kProducts[] =
    "<Products><Product productId='AB12'><SystemObjectId>\n 1.3.6.1.4.1.32473.1 </SystemObjectId></Product>"
    "<Product productId='CD34'><SystemObjectId>1.3.6.1.4.1.32473.1.20</SystemObjectId></Product></Products>";

// Keeps what the user would be told, in one list and in order, whether it was progress, a message
// or a question. Titles are dropped, and questions are answered with yes.
struct Window final : MPKUpdateWindow {
    void ShowProgress(CKString const& text) override { said.push_back(text); }
    void ShowMessage(CKString const&, CKString const& text) override { said.push_back(text); }
    bool Ask(CKString const&, CKString const& question) override {
        said.push_back(question);
        return true;
    }
    std::vector<CKString> said;
};

// Looks texts up by their numbers, so that the expectations depend on which text is shown and not
// on its wording.
std::vector<CKString> Texts(std::initializer_list<std::uint32_t> numbers) {
    std::vector<CKString> texts;
    for (auto const number : numbers) texts.push_back(TextResourceLoader::LoadStringW(number));
    return texts;
}

}  // namespace

TEST(PackName, TellsProductPlatformAndVersion) {
    struct Case {
        char const *location, *product, *platform, *version;
    };
    // Only the part after the last slash or backslash counts, so the underscore in a_b splits
    // nothing. The ending may be in capitals, and platform and version may be missing. A product
    // named by two dots would lead to a parent folder, so such a name gives nothing at all, like
    // one with another ending.
    for (auto const& c : {Case{"AB12_3.8_1.2.3.4.cab", "AB12", "3.8", "1.2.3.4"},
                          {"https://example.com/a_b/AB12_3.8_1.2.3.4.CAB", "AB12", "3.8", "1.2.3.4"},
                          {"sub\\AB12.cab", "AB12", "", ""},
                          {"https://example.com/..\\.._3.8_1.cab", "", "", ""},
                          {"AB12_3.8_1.2.3.4.zip", "", "", ""},
                          {"cab", "", "", ""}}) {
        PackName const name(c.location);
        EXPECT_EQ(name.product, c.product) << c.location;
        EXPECT_EQ(name.platform, c.platform) << c.location;
        EXPECT_EQ(name.version, c.version) << c.location;
    }
}

TEST(PackVersion, IsNewerWhenNoneOfItsNumbersIsLess) {
    struct Case {
        char const *version, *than;
        bool isNewer;
    };
    for (auto const& c : {Case{"1.2.3.5", "1.2.3.4", true},
                          {"1.2.3.4", "1.2.3.4", false},
                          {"2.0.0.0", "1.2.3.4", false},
                          {"1.10.0.0", "1.9.0.0", true},
                          {"1.2", "1.2.0.0", false},
                          {"", "1.2.3.4", false},
                          {"1.2.3.4", "", false}})
        EXPECT_EQ(IsVersionNewer(c.version, c.than), c.isNewer) << c.version << " " << c.than;
}

// A pack takes the place of a description as a whole or leaves no trace. The file list taken
// before the failed attempts is what they are measured against.
TEST(CompatibilityPack, ReplacesTheDescriptionOrChangesNothing) {
    Write(Root() / "products/AB12/product.ini", "pack-version = 1\n");
    // A file that the good pack doesn't contain. It has to be gone after the installation, which
    // shows that the old folder was replaced and not merely written over.
    Write(Root() / "products/AB12/value-texts.ini", "");
    auto const before = ListFiles();
    std::string const good = MakePack("2");
    // First come packs that can't be read: empty, one byte short, or nothing but the signature of
    // a cabinet. Then come those that lack product.ini or settings.ini, or have an empty
    // settings.ini. The last four are complete but carry one more name that leads out of the
    // product's folder, by slash, backslash, full path or two dots.
    for (std::string const& bad :
         {std::string(), good.substr(0, good.size() - 1), std::string("MSCF"),
          MakeCabinet({{"settings.ini", "a"}}), MakeCabinet({{"product.ini", "a"}}),
          MakeCabinet({{"product.ini", "a"}, {"settings.ini", ""}}),
          MakeCabinet({{"product.ini", "a"}, {"settings.ini", "a"}, {"../CD34/product.ini", ""}}),
          MakeCabinet({{"product.ini", "a"}, {"settings.ini", "a"}, {"..\\outside.ini", ""}}),
          MakeCabinet({{"product.ini", "a"}, {"settings.ini", "a"}, {(Root() / "outside.ini").string(), ""}}),
          MakeCabinet({{"product.ini", "a"}, {"settings.ini", "a"}, {"..", ""}})}) {
        EXPECT_FALSE(InstallPack("AB12", bad)) << bad;
        EXPECT_EQ(GetVersion("AB12"), "1");
        // The list covers the whole root, so it would also show an outside.ini or a half unpacked
        // folder.
        EXPECT_EQ(ListFiles(), before) << bad;
    }
    // The product becomes part of a path as well, so a name with a path in it is refused even with
    // a good pack.
    EXPECT_FALSE(InstallPack("../AB12", good));

    // The first replaces a description, the second creates one where there was none.
    EXPECT_TRUE(InstallPack("AB12", good));
    EXPECT_TRUE(InstallPack("CD34", good));
    std::set<std::string> expected;
    for (char const* const product : {"AB12", "CD34"})
        for (char const* const file : {"product.ini", "settings.ini"})
            expected.insert(Root() / "products" / product / file);
    EXPECT_EQ(ListFiles(), expected);
    EXPECT_EQ(GetVersion("AB12"), "2");

    // This cabinet is read from the test data, so the reader is also tried on one that the helpers
    // here didn't build.
    EXPECT_TRUE(InstallPack("EF56", ReadTestData("compressed_pack.cab")));
    EXPECT_EQ(GetVersion("EF56"), "1.2.3.4");
}

// Folders ending in .new are packs that were not completely unpacked. A check removes those older
// than a day and leaves younger ones, which another program may still be writing.
TEST(CompatibilityPack, ThatWasNeverWholeGoesAfterADay) {
    for (char const* const pack : {"old.new", "young.new"})
        Write(Root() / "packs" / pack / "product.ini", "");
    auto const before = std::filesystem::file_time_type::clock::now() - 25h;
    // Must come after the files are written, because creating a file in a folder renews the
    // folder's time.
    std::filesystem::last_write_time(Root() / "packs/old.new", before);
    // There is nothing to install here. The clearing happens as part of an ordinary check.
    MPKUpdateHandler(kDevice, ProductData()).CheckForAndInstallMPKUpdates(false, nullptr);
    EXPECT_EQ(ListFiles(), std::set<std::string>{Root() / "packs/young.new/product.ini"});
}

// Goes through the life of one folder: no match, first installation, a repeated check, one that is
// asked for, nothing new, and a damaged pack.
TEST(MPKUpdateHandler, InstallsTheNewestPackForTheDevice) {
    auto const folder = Root() / "packs of the office";
    Write(folder / "Kelvo_Product_Mapping.xml", kProducts);
    Write(folder / "AB12_3.8_1.2.3.3.cab", MakePack("1.2.3.3"));
    // The pack to be found lies in a subfolder and has a name in small letters with its ending in
    // capitals. The others are an older version, a higher version for another platform, 3.7, and a
    // pack for another product.
    Write(folder / "deeper/ab12_3.8_1.2.3.4.CAB", MakePack("1.2.3.4"));
    Write(folder / "AB12_3.7_1.2.3.9.cab", MakePack("1.2.3.9"));
    Write(folder / "CD34_3.8_1.2.3.4.cab", MakePack("1.2.3.4"));
    ProductData const nothing;

    // The mapping names no product for this id, so nothing is installed although packs are there.
    EXPECT_FALSE(
        MPKUpdateHandler("1.3.6.1.4.1.9", nothing, folder).CheckForAndInstallMPKUpdates(false, nullptr));
    EXPECT_TRUE(MPKUpdateHandler(kDevice, nothing, folder).CheckForAndInstallMPKUpdates(false, nullptr));
    EXPECT_EQ(GetVersion("AB12"), "1.2.3.4");
    EXPECT_EQ(GetVersion("CD34"), "");

    // Once for each printer and user, unless somebody asks for it.
    Write(folder / "AB12_3.8_1.2.3.5.cab", MakePack("1.2.3.5"));
    // A new handler still knows of the earlier check, so that knowledge is kept outside the
    // object. With true as the first argument the check is made anyway.
    MPKUpdateHandler again(kDevice, nothing, folder);
    EXPECT_FALSE(again.CheckForAndInstallMPKUpdates(false, nullptr));
    Window window;
    EXPECT_TRUE(again.CheckForAndInstallMPKUpdates(true, &window));
    EXPECT_EQ(window.said, Texts({988, 2505}));
    EXPECT_EQ(GetVersion("AB12"), "1.2.3.5");

    window.said.clear();
    EXPECT_FALSE(again.CheckForAndInstallMPKUpdates(true, &window));
    EXPECT_EQ(window.said, Texts({988, 1015}));

    window.said.clear();
    Write(folder / "AB12_3.8_1.2.3.6.cab", "damaged");
    EXPECT_FALSE(again.CheckForAndInstallMPKUpdates(true, &window));
    EXPECT_EQ(window.said, Texts({988, 2505, 2044}));
    EXPECT_EQ(GetVersion("AB12"), "1.2.3.5");
}

TEST(MPKUpdateHandler, TakesTheNewestPackThatIsWhole) {
    Write(Root() / "packs/AB12_3.8_1.2.3.4.cab", MakePack("1.2.3.4"));
    Write(Root() / "packs/AB12_3.8_1.2.3.3.cab", MakePack("1.2.3.3"));
    Write(Root() / "packs/AB12_3.8_1.2.3.5.cab", "damaged");
    Write(Root() / "packs/CD34_3.8_1.2.3.5.cab", MakePack("1.2.3.5"));
    ProductData const nothing;
    Window window;
    EXPECT_TRUE(MPKUpdateHandler("", nothing, Root() / "packs").CheckForAndInstallMPKUpdates(true, &window));
    EXPECT_EQ(GetVersion("AB12"), "1.2.3.4");
    EXPECT_EQ(GetVersion("CD34"), "1.2.3.5");
    // The damaged pack is passed over without a text of its own, since an older one could be
    // installed in its place.
    EXPECT_EQ(window.said, Texts({988, 2505}));
}

// An administrator can name the folder for all. Without a device, packs of all products count.
TEST(MPKUpdateHandler, KnowsTheFolderFromTheRegistryAndTheVersionsOfThePrinter) {
    Write(Root() / "repository/AB12_3.8_1.2.3.4.cab", MakePack("1.2.3.4"));
    Write(Root() / "repository/CD34_3.8_1.2.3.4.cab", MakePack("1.2.3.4"));
    // Two printers share a product, and neither pack is for it. The second printer is there for
    // the message that is checked below.
    Write(Root() / "printers/office.ini", "name = Office\nproduct = XY99\n");
    Write(Root() / "printers/lab.ini", "name = Lab\nproduct = XY99\n");
    // The handle is closed before product is used, so ProductData must have read what it needs
    // from the printer by then.
    auto const handle = platform::OpenPrinter("Office");
    ProductData const product(handle);
    platform::ClosePrinter(handle);
    EXPECT_FALSE(MPKUpdateHandler("", product).CheckForAndInstallMPKUpdates(false, nullptr))
        << "there is nowhere to look";

    // This value gives the folder where the handler was given none. The check before had nowhere
    // to look, and it doesn't keep the next one from running, even though that isn't asked for.
    RegistryKey(RegistryKey(RegistryRoot::kLocalMachine),
                "Software\\Kelvo\\PrinterDriver\\V5.0\\DeviceCompatibilityPack")
        .SetStringValue("RepositoryUNCPath", CKString((Root() / "repository").string()));
    Window window;
    EXPECT_TRUE(MPKUpdateHandler("", product).CheckForAndInstallMPKUpdates(false, &window));
    EXPECT_EQ(GetVersion("AB12"), "1.2.3.4");
    EXPECT_EQ(GetVersion("CD34"), "1.2.3.4");
    // Guards the call of back() below. The last text has to name Lab, the other printer with the
    // same product.
    ASSERT_EQ(window.said.size(), 3u);
    EXPECT_NE(window.said.back().Find("Lab"), CKString::kNotFound);
    // The versions were recorded with the printer, so even a check that is asked for installs
    // nothing the second time.
    EXPECT_FALSE(MPKUpdateHandler("", product).CheckForAndInstallMPKUpdates(true, nullptr));

    // What can't be read there counts as nothing.
    RegistryKey printer = OpenPrinterData("Office");
    // The record as it was written by the installation. It serves as the source of the damaged
    // copies and as what must be there again after them.
    ByteBuffer const good = printer.GetBytesValue("KMPKVersionData", {});
    ASSERT_FALSE(good.empty());
    ByteBuffer otherFormat = good, tooMany = good;
    // Each of the two copies differs from the good record in one byte, and the third record in the
    // loop is a single byte long.
    otherFormat.getLpbyte()[0] = 101;
    tooMany.getLpbyte()[7] = 0x7f;
    for (auto const& bytes : {otherFormat, tooMany, ByteBuffer("x", 1)}) {
        printer.SetBytesValue("KMPKVersionData", bytes);
        // With a record that can't be read, the same packs count as new again. They are installed
        // once more and the record is written as it was.
        EXPECT_TRUE(MPKUpdateHandler("", product).CheckForAndInstallMPKUpdates(true, nullptr));
        EXPECT_EQ(printer.GetBytesValue("KMPKVersionData", {}), good);
    }

    // Nor does it know of what others have brought.
    printer.DeleteValue("KMPKVersionData");
    ASSERT_TRUE(InstallPack("AB12", MakePack("1.2.3.5")));
    MPKUpdateHandler("", product).CheckForAndInstallMPKUpdates(true, nullptr);
    EXPECT_EQ(GetVersion("AB12"), "1.2.3.5");
}

// Without a description a printer is worth another try, but a share that doesn't answer should not
// be asked at each start. A new handler is made for each check, so the time of the last try has to
// be kept outside it.
TEST(MPKUpdateHandler, TriesAgainAfterTenMinutesForAPrinterThatNothingDescribes) {
    auto const now = platform::Now();
    auto const folder = Root() / "share";
    ProductData const nothing;
    auto const check = [&](std::chrono::minutes later) {
        // Times are counted from one fixed start, so the checks don't depend on how long the test
        // runs.
        platform::FixNow(now + later);
        return MPKUpdateHandler(kDevice, nothing, folder).CheckForAndInstallMPKUpdates(false, nullptr);
    };
    EXPECT_FALSE(check(0min)) << "there is no share";
    Write(folder / "Kelvo_Product_Mapping.xml", kProducts);
    Write(folder / "AB12_3.8_1.2.3.4.cab", "damaged");
    // Eleven minutes after the first try the share is read again, but the pack is damaged. This
    // try starts the ten minutes anew.
    EXPECT_FALSE(check(11min));
    Write(folder / "AB12_3.8_1.2.3.4.cab", MakePack("1.2.3.4"));
    // The pack is good now, but only a minute has passed since the last try. At 22 minutes it is
    // eleven, and the pack is installed.
    EXPECT_FALSE(check(12min));
    EXPECT_TRUE(check(22min));
}

// The wait of ten minutes belongs to the printer together with its product. The printer is called
// Office throughout while its product changes, and a new product must be looked for at once.
TEST(MPKUpdateHandler, LooksForTheInstalledPrintersPackUntilItHasCome) {
    auto const now = platform::Now();
    auto const folder = Root() / "share";
    auto const check = [&](char const* installed, std::chrono::minutes later) {
        platform::FixNow(now + later);
        // Replaces the one printer file, so the name stays and the product changes.
        Write(Root() / "printers/a.ini", std::string("name = Office\nproduct = ") + installed);
        auto const handle = platform::OpenPrinter("Office");
        MPKUpdateHandler("", ProductData(handle), folder).CheckForAndInstallMPKUpdates(false, nullptr);
        platform::ClosePrinter(handle);
        return GetVersion(installed);
    };
    std::filesystem::create_directory(folder);
    EXPECT_EQ(check("GH78", 0min), "") << "it has none yet";
    Write(folder / "CD34_3.8_1.2.3.4.cab", MakePack("1.2.3.4"));
    // One minute after the first try the share isn't looked at, although it has a pack now. CD34
    // is checked because, without a device, packs of all products would have been installed.
    check("GH78", 1min);
    EXPECT_EQ(GetVersion("CD34"), "") << "no host waits for it more than once in ten minutes";
    // The same minute, but another product, so the wait doesn't apply.
    EXPECT_EQ(check("CD34", 1min), "1.2.3.4") << "another printer had this name";
    Write(folder / "ab12_3.8_1.2.3.4.cab", "damaged");
    // This try comes at 2 minutes and finds a damaged pack. The next one, at 13, is eleven minutes
    // later and finds it whole.
    EXPECT_EQ(check("AB12", 2min), "");
    Write(folder / "ab12_3.8_1.2.3.4.cab", MakePack("1.2.3.4"));
    EXPECT_EQ(check("AB12", 13min), "1.2.3.4");
}

// Opening a pipe takes until somebody writes to it.
TEST(MPKUpdateHandler, InstallsAPackThatComesWhenTheHostNoLongerWaits) {
    // The mapping will be a pipe, which stands for a share that is slow to answer.
    auto const products = Root() / "share/Kelvo_Product_Mapping.xml";
    // Has to come before mkfifo, because it also creates the folder that the pipe lies in.
    Write(Root() / "share/AB12_3.8_1.2.3.4.cab", MakePack("1.2.3.4"));
    ASSERT_EQ(mkfifo(products.c_str(), 0600), 0);
    // Gives false because the wait ended, not because the search did. The handler is a temporary
    // and gone after this statement, while the work goes on without it.
    EXPECT_FALSE(MPKUpdateHandler(kDevice, ProductData(), Root() / "share")
                     .CheckForAndInstallMPKUpdates(false, nullptr));
    // Opening the pipe lets the waiting reader go on, and closing it at the end of the statement
    // tells the reader that the text is complete. The loop below then waits for the value that
    // shows the work is done.
    std::ofstream(products) << kProducts;
    while (!OpenPrinterData("").DoesValueExist("MPK_Updates_Present")) std::this_thread::sleep_for(10ms);
    EXPECT_EQ(GetVersion("AB12"), "1.2.3.4");
}

using PackServer = PrivateNetwork;

// With no folder given and a host named in drvlink.ini, the manifest comes from that host over
// HTTPS. It names the packs by their addresses, and the file names tell product, platform and
// version.
TEST_F(PackServer, GivesTheManifestAndThePacksThatItNames) {
    constexpr char kServer[] = "127.0.0.1";
    Write(Root() / "drvlink.ini", std::string("pack-host = ") + kServer + "\n");
    // The server's certificate comes from this authority, which has to be trusted before the first
    // request or the connection would fail.
    TestAuthority const authority;
    authority.BecomeTrusted();
    // The first address has line breaks around it, which must not become part of the request. CD34
    // is listed too, but its id doesn't fit the device.
    std::string const manifest =
        "<Products><Product productId='AB12'><SystemObjectId>1.3.6.1.4.1.32473.1</SystemObjectId>"
        "<Content version='1.2.3.4'><FileURL>\nhttps://127.0.0.1/a/AB12_3.8_1.2.3.4.cab\n</FileURL></Content>"
        "</Product><Product productId='CD34'><SystemObjectId>1.3.6.1.4.1.32473.1.20</SystemObjectId>"
        "<Content version='1.2.3.4'><FileURL>https://127.0.0.1/a/CD34_3.8_1.2.3.4.cab</FileURL></Content>"
        "</Product></Products>";
    // Switches the server between a manifest without packs and a complete offer. The callback
    // holds it by reference, so it is declared before the server.
    bool hasPacks = false;
    HttpServer const server(kServer, authority.Certify(kServer), [&](HttpMessage const& request) {
        if (request.head.starts_with("GET /pub/drivers/TOLVANSUITE/mpk/win7/en/3.8_manifest.xml "))
            return Reply(200, manifest);
        bool const isPack = hasPacks && request.head.starts_with("GET /a/AB12_3.8_1.2.3.4.cab ");
        return isPack ? Reply(200, MakePack("1.2.3.4")) : Reply(404, "");
    });
    ProductData const nothing;
    MPKUpdateHandler handler(kDevice, nothing);
    Window window;
    // The manifest arrives, but the pack it names gives 404. The user gets a third text and
    // nothing is installed.
    EXPECT_FALSE(handler.CheckForAndInstallMPKUpdates(true, &window));
    EXPECT_EQ(window.said, Texts({988, 2064, 4355}));

    hasPacks = true;
    // The same handler tries again although nobody asks for it, so the failed download doesn't
    // count as the one check.
    EXPECT_TRUE(handler.CheckForAndInstallMPKUpdates(false, nullptr));
    EXPECT_EQ(GetVersion("AB12"), "1.2.3.4");
    EXPECT_EQ(GetVersion("CD34"), "");

    // There may be no time for all.
    Write(Root() / "printers/a.ini", "name = Office\nproduct = CD34\n");
    // Requests are counted from here, so those of the checks above don't matter.
    auto const before = server.GetRequests().size();
    MPKUpdateHandler("", ProductData(platform::OpenPrinter("Office")))
        .CheckForAndInstallMPKUpdates(true, nullptr);
    auto const requests = server.GetRequests();
    // The first new request is the manifest and the next two are packs. The assertion also
    // protects the index below. CD34 stands second in the manifest, so its place ahead of the
    // others comes from being the printer's product.
    ASSERT_EQ(requests.size(), before + 3);
    EXPECT_TRUE(requests[before + 1].head.starts_with("GET /a/CD34")) << "the printer's own comes first";
}

// The second run starts while the first is still waiting for its pack, so both are at work on the
// same product. Neither may fail because of the other.
TEST_F(PackServer, ServesTwoProgramsThatStartAtOnce) {
    Write(Root() / "drvlink.ini", "pack-host = 127.0.0.1\n");
    TestAuthority const authority;
    authority.BecomeTrusted();
    auto const start = [] {
        Window window;  // where a user watches, requests may take a minute
        return MPKUpdateHandler(kDevice, ProductData()).CheckForAndInstallMPKUpdates(false, &window);
    };
    // Declared before the server, whose callback assigns it, so that it outlives the callback.
    std::future<bool> second;
    HttpServer const server("127.0.0.1", authority.Certify("127.0.0.1"), [&](HttpMessage const& request) {
        if (request.head.find("manifest") != request.head.npos)
            return Reply(200,
                         "<Products><Product productId='AB12'><SystemObjectId>1.3.6.1.4.1.32473.1"
                         "</SystemObjectId><Content version='1'><FileURL>https://127.0.0.1/AB12_3.8_1.cab"
                         "</FileURL></Content></Product></Products>");
        // Runs within the answer to the pack's request. Holding back the reply for up to 200
        // milliseconds gives the second run time to get under way before the first can install.
        second = std::async(std::launch::async, start);
        second.wait_for(200ms);
        // The object id in product.ini covers kDevice, so the installed description can be found
        // for the device and not just by the product's name.
        return Reply(200, MakeCabinet({{"product.ini", "object-ids = 1.3.6.1.4.1.32473.1\npack-version = 1"},
                                       {"settings.ini", "copies = 1"}}));
    });
    // The first run can't succeed without the pack, and the reply with the pack is sent after
    // second was assigned. So second is ready to be asked once this returns.
    EXPECT_TRUE(start());
    EXPECT_TRUE(second.get()) << "there is a description now";
}

}  // namespace drv
