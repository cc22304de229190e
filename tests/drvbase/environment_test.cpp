// The session, texts, installed printers with their descriptions, and whole files.
#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>

#include "base/environment.h"
#include "base/exception.h"
#include "base/names.h"
#include "base/product.h"
#include "base/simplefile.h"
#include "base/textresources.h"
#include "base/user.h"
#include "platform/files.h"
#include "platform/session.h"
#include "platform/spooler.h"

namespace drv {

namespace {

void Write(std::filesystem::path const& file, std::string const& text) {
    auto const path = platform::StateFolder() / file;
    std::filesystem::create_directories(path.parent_path());
    // The stream is a temporary, so the file is closed and complete when the statement ends. A
    // file that exists is replaced.
    std::ofstream(path) << text;
}

}  // namespace

TEST(Session, ComesFromItsFile) {
    // Each line tries a rule of the format: a comment may contain an equals sign, a carriage
    // return and blanks around names and values are dropped, a line without an equals sign is
    // passed over, the later of two equal names counts, and the last line needs no line end.
    Write("session.ini",
          "# a comment = nothing\n"
          "language = pt-BR\r\n"
          "paper-units=inches\n"
          "clock = 12-hour\n"
          "no value\n"
          " domain =  the domain \n"
          "print-spooler = no\nprint-spooler = yes");
    EXPECT_TRUE(OperatingSystem::UseEnglishPaperSizes());
    EXPECT_FALSE(OperatingSystem::Uses24HourClock());
    EXPECT_TRUE(DriverLoadedContext::IsSpoolerContext());
    EXPECT_EQ(User::GetCurrentUsersDomain(), "the domain");
    EXPECT_EQ(TextResourceLoader::GetCurrentUserUILanguage(), "pt-BR");
    // Text 4099 differs with the language, so it shows which texts were chosen.
    EXPECT_EQ(TextResourceLoader::LoadStringW(4099), "PTB");
}

TEST(Session, AsksTheSystemForTheRest) {
    // Has to come before the session is asked for. Of this value the encoding and the modifier are
    // dropped and the underscore becomes a hyphen, which leaves kok-IN.
    setenv("LC_ALL", "kok_IN.UTF-8@old", 1);
    auto const& session = platform::Session::Current();
    EXPECT_EQ(session.language, "kok-IN");
    // There are no texts in that language, so the English ones are used.
    EXPECT_EQ(TextResourceLoader::LoadStringW(4099), "ENU");
    EXPECT_FALSE(session.isPrintSpooler);
    EXPECT_FALSE(session.domain.empty());
    EXPECT_TRUE(session.proxy.empty());
    // The name of the running test program; renaming that program breaks this line.
    EXPECT_EQ(Application::GetCallingApplicationFilenameWithoutExtension(), "drvbase_tests");
}

TEST(TextResourceLoader, HasEveryTextAndItsPlaceholders) {
    struct Case {
        std::uint32_t number;
        char const* format;
    };
    // The format says which placeholders a text must have: "a b" for both, "a" for the first
    // alone.
    for (auto const& c : {Case{1838, "a b"}, {1859, "a b"}, {3287, "a b"}, {1687, "a"}, {2565, "a"}}) {
        auto const text =
            KelvoUtilities::SafeFormatString(TextResourceLoader::LoadStringW(c.number), "<a>", "<b>");
        EXPECT_NE(text.Find("<a>"), CKString::kNotFound) << c.number;
        // The second character of the format is a blank for "a b" and the terminating zero for
        // "a". So a text for one value fails if it takes a second one, too.
        EXPECT_EQ(text.Find("<b>") != CKString::kNotFound, c.format[1] != 0) << c.number;
    }
    for (std::uint32_t number : {564,  713,  771,  982,  988,  1015, 1021, 1151, 1177, 1231, 1399, 1721,
                                 2044, 2064, 2505, 2842, 2872, 2879, 2959, 2976, 3878, 4099, 4173, 4355})
        EXPECT_FALSE(TextResourceLoader::LoadStringW(number).IsBlank()) << number;
    // A number without a text gives an empty one and no error.
    EXPECT_TRUE(TextResourceLoader::LoadStringW(1).IsEmpty());
}

TEST(ProductData, DescribesThePrinterOfAHandle) {
    Write("printers/b.ini", "name = Office\nproduct = VAQE\n");
    // Of a product with a path only the last part counts, so this one gets the same folder as
    // Office, while ".." in the next file gives none.
    Write("printers/a.ini", "name = Outside\nproduct = ../VAQE\naddress = 10.0.0.5\n");
    Write("printers/c.ini", "name = Above\nproduct = ..\n");
    Write("printers/other.txt", "name = None\n");
    // The mark at the start of the file must not become part of the first number. It's a literal
    // of its own, as the digits would otherwise continue the last hexadecimal escape.
    Write("products/VAQE/value-texts.ini",
          "\xEF\xBB\xBF"
          "6430 = Letter – 8½ x 11\n");
    // The .txt file doesn't count. The order is that of the file names, so a.ini is first although
    // it was written second; the check is fatal because the next line needs an element.
    ASSERT_EQ(platform::ListPrinters().size(), 3u);
    EXPECT_EQ(platform::ListPrinters()[0].address, "10.0.0.5");

    auto const handle = platform::OpenPrinter("Office");
    ProductData const product(handle);
    EXPECT_EQ(product.GetPrinterName(), "Office");
    EXPECT_EQ(ProductStringLoader(product).GetStringForValue(6430), "Letter – 8½ x 11");
    EXPECT_EQ(ProductStringLoader(product).GetStringForValue(6431), "");
    EXPECT_EQ(ProductData(platform::OpenPrinter("Outside")).GetFolder(), product.GetFolder());
    EXPECT_EQ(ProductData(platform::OpenPrinter("Above")).GetFolder(), "");

    platform::ClosePrinter(handle);
    EXPECT_EQ(platform::OpenPrinter("None"), nullptr);
    // A closed handle, a null one and one that was never given out: each must give empty answers,
    // so a handle can't simply be followed as a pointer.
    for (void* unknown : {handle, static_cast<void*>(nullptr), reinterpret_cast<void*>(-1)}) {
        EXPECT_EQ(ProductData(unknown).GetPrinterName(), "");
        EXPECT_EQ(ProductStringLoader(ProductData(unknown)).GetStringForValue(6430), "");
    }
}

TEST(ProductData, AnswersFromItsFile) {
    Write("products/EC20/product.ini",
          "# the example\n"
          "model = Kelvo Example C20\n"
          "family = kdrv-brackwell\n"
          "company = brix\n"
          "platform = 3.8\n"
          "ticket-level = 0.9\n"
          "ticket-attributes = covers-inserts-exceptions\n"
          "driver-bits = 0x280\n"
          "flags = tracks-jobs wayfarer\n");
    ProductData const product(platform::StateFolder() / "products" / "EC20");
    EXPECT_TRUE(product.IsInitialized());
    EXPECT_TRUE(product.GetMistakes().empty());
    // Comes from the name of the folder, not from an entry.
    EXPECT_EQ(product.GetPrinterProductUniqueId(), "EC20");
    EXPECT_EQ(product.GetModelName(), "Kelvo Example C20");
    EXPECT_EQ(product.GetControllerFamily(), 8431);
    EXPECT_EQ(product.GetCompanyName(), 8727);
    EXPECT_EQ(product.GetPlatformVersion(), 3.8);
    EXPECT_TRUE(product.IsKCPTSupported());
    // 0.9 is below the level asked for.
    EXPECT_FALSE(product.IsAcceptableMinimumKCPTLevel(1));
    EXPECT_EQ(ProductData::GetPrintKcptAttributesType(product.GetInfo(kTicketAttributes)), 3);
    // The bits of 0x280 all lie within 0x807C0, so they come back unchanged.
    EXPECT_EQ(product.GetDriverCapability(0x807C0), 0x280u);
    EXPECT_TRUE(product.DoesPrinterTrackJobs());
    EXPECT_FALSE(product.AllowColorChangeOnDoc());

    // No product at all, a null handle, and a folder that has no product.ini. They must answer
    // alike, with the defaults and not with an error.
    for (auto const& empty :
         {ProductData(), ProductData(nullptr), ProductData(platform::StateFolder() / "products")}) {
        EXPECT_EQ(empty.GetControllerFamily(), 5001);
        EXPECT_EQ(empty.GetCompanyName(), 5001);
        EXPECT_EQ(empty.GetInfo(kTonerOrder), "StatusButNoToner");
        EXPECT_FALSE(empty.IsKCPTSupported());
        EXPECT_EQ(empty.GetRatedSpeed(), 0);
        EXPECT_EQ(empty.GetPath(kConstraintsFile), "");
    }
}

TEST(ProductData, TellsEachMistakeWithItsLineAndKeepsTheRest) {
    Write("products/EC20/product.ini",
          "modell = Kelvo\n"
          "speed = fast\n"
          "\n"
          "family\n"
          "company = kelvin\n"
          "object-ids = 1.3.6 x\n"
          "flags = tracks-jobs tracks\n"
          "driver-bits = 280\n"
          "model = Kelvo\n");
    ProductData const product(platform::StateFolder() / "products" / "EC20");
    auto const file = (product.GetFolder() / "product.ini").string();
    // The mistakes are expected in the order of the lines, each with the full path in front. A
    // single unknown word makes a mistake of the whole flags entry.
    EXPECT_EQ(
        product.GetMistakes(),
        (std::vector<std::string>{
            file + ":1: there is no entry modell",
            file + ":2: speed is fast, but must be a number",
            file + ":4: family has no value: write family = ...",
            file + ":5: company is kelvin, but must be one of kelvo, norvkelvo, brix, malven",
            file + ":6: object-ids is 1.3.6 x, but must be object identifiers as 1.3.6.1.4.1.32473.2, "
                   "with blanks between them",
            file + ":7: flags is tracks-jobs tracks, but must be some of color-change-on-doc, tracks-jobs, "
                   "pcl5-halftoning, wayfarer",
            file + ":8: driver-bits is 280, but must be a number as 0x280",
        }));
    EXPECT_EQ(product.GetModelName(), "Kelvo");
    // An entry with a mistake leaves the default, here 0.
    EXPECT_EQ(product.GetRatedSpeed(), 0);
}

TEST(ProductData, TellsWhichFilesOfItsFolderAreMissingOrNeverRead) {
    Write("products/EC20/product.ini", "model = Kelvo\n");
    Write("products/EC20/setting.ini", "copies = 1\n");
    // An empty file under a known name is no mistake; setting.ini above is one, as its name isn't
    // known.
    Write("products/EC20/autoconfig.txt", "");
    Write("products/EC20/value-texts.ini", "6430 = Letter\niso-a4 = A4\n");
    Write("products/EC20/setting-texts.ini", "46 = Sides\nsides = Sides\n");
    Write("products/EC20/rule-texts.ini", "1 = No\n2\n3 = \xC3\xA9t\xC3\xA9\n4 = \xE9t\xE9\n");
    // Not const, so that data() gives a char*. That converts to void* more readily than to a path,
    // but must be taken for a folder here and not for the handle of a printer.
    std::string argument = (platform::StateFolder() / "products" / "EC20").string();
    ProductData const product(argument.data());
    auto const folder = product.GetFolder().string();
    EXPECT_EQ(product.FindMistakesInFolder(),
              (std::vector<std::string>{
                  folder + "/settings.ini: there is no such file",
                  folder + "/setting.ini: descriptions have no such file",
                  folder + "/value-texts.ini:2: this isn't a number with its text",
                  folder + "/setting-texts.ini:2: this isn't a number with its text",
                  folder + "/rule-texts.ini:2: this isn't a number with its text",
                  folder + "/rule-texts.ini:4: this text isn't UTF-8",
              }));
}

TEST(ProductData, IsFoundByTheDevicesIdentifier) {
    Write("printers/a.ini", "name = Office\nproduct = OWN\n");
    Write("products/ALL/product.ini", "object-ids = 1.3.6.1.4.1.32473\n");
    Write("products/NEAR/product.ini", "object-ids = 1.3.6.1.4.1.32473.9 1.3.6.1.4.1.32473.8.62\n");
    Write("products/OWN/product.ini", "object-ids = 1.3.6.1.4.1.32473.8.62\n");
    auto const handle = platform::OpenPrinter("Office");
    struct Case {
        void* printer;
        char const *identifier, *product;
    };
    // The longest matching identifier wins: .9 gives NEAR although ALL matches too, and .90 gives
    // ALL, since it isn't below .9. NEAR and OWN match .8.62.1 equally well; there the product of
    // the printer decides, and without a printer it is NEAR. An identifier below none of them, or
    // an empty one, finds nothing.
    for (auto const& c : {Case{nullptr, "1.3.6.1.4.1.32473.8.62.1", "NEAR"},
                          {handle, "1.3.6.1.4.1.32473.8.62.1", "OWN"},
                          {handle, "1.3.6.1.4.1.32473.9", "NEAR"},
                          {handle, "1.3.6.1.4.1.32473.90", "ALL"},
                          {handle, "1.3.6.1.4.1.9", ""},
                          {handle, "", ""}}) {
        ProductData product;
        EXPECT_EQ(product.Initialize(c.printer, c.identifier, kModelOfADevice), *c.product != 0)
            << c.identifier;
        EXPECT_EQ(product.GetPrinterProductUniqueId(), c.product) << c.identifier;
    }
    ProductData product;
    // The same identifier gave NEAR above. In this mode the product of the installed printer
    // counts instead.
    EXPECT_TRUE(product.Initialize(handle, "1.3.6.1.4.1.32473.9", kModelOfTheInstalledPrinter));
    EXPECT_EQ(product.GetPrinterProductUniqueId(), "OWN");
    EXPECT_EQ(product.GetPrinterName(), "Office");
}

TEST(MappingData, MatchesTheModelOrAnIdentifierBelowItsOwn) {
    // The model has a comma itself, so the identifier is what follows the last one.
    MappingData const mapping("Kelvo R418, Series,1.3.6.1.4.1.32473.2");
    EXPECT_TRUE(mapping.MatchesModel("KELVO R418, series"));
    // The beginning of a model isn't enough, though case doesn't matter.
    EXPECT_FALSE(mapping.MatchesModel("Kelvo R41"));
    EXPECT_FALSE(mapping.MatchesModel(""));
    EXPECT_TRUE(mapping.MatchesSysObjectId("1.3.6.1.4.1.32473.2"));
    EXPECT_TRUE(mapping.MatchesSysObjectId("1.3.6.1.4.1.32473.2.7"));
    // Begins with the same characters, but 21 is another number than 2; only a dot may follow the
    // own identifier.
    EXPECT_FALSE(mapping.MatchesSysObjectId("1.3.6.1.4.1.32473.21"));
    EXPECT_FALSE(mapping.MatchesSysObjectId(""));
    // Both parts are empty here. They must match nothing, though an empty text is the beginning of
    // any other.
    EXPECT_FALSE(MappingData(",").MatchesSysObjectId("1.3"));
    EXPECT_FALSE(MappingData(",").MatchesModel(""));
}

TEST(KelvoUtilities, MakesNamesSafeForKeysAndAddresses) {
    EXPECT_EQ(KelvoUtilities::ConvertPrinterNameToRegistryKey("\\\\server\\Office 2"), ",,server,Office 2");
    // Letters, digits and - _ . ~ stay. The rest is written byte by byte in UTF-8, so é becomes
    // two escapes, and the slash is escaped as well.
    EXPECT_EQ(KelvoUtilities::EncodeURI("A-z_0.9~ <&>/é"), "A-z_0.9~%20%3C%26%3E%2F%C3%A9");
}

TEST(SimpleFile, ReadsAndReplacesWholeFiles) {
    auto const folder = platform::StateFolder() / "folder";
    std::filesystem::create_directory(folder);
    // The backslash separates folders here, as the count of files in the folder confirms further
    // down.
    auto const path = CKString(folder.string()) + "\\a file";
    ByteBuffer const bytes("a\0\r\n\xff", 5);
    // 20 bytes, then 5 in their place: if the file weren't replaced as a whole, the end of the
    // first text would remain.
    SimpleFile(path).WriteTheFile(ByteBuffer("longer than the next", 20));
    SimpleFile(path).WriteTheFile(bytes);
    EXPECT_TRUE(OperatingSystem::FileExists(path));

    ByteBuffer read("old", 3);
    SimpleFile(path).ReadTheFile(read);
    EXPECT_EQ(read, bytes);
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 1) << "nothing else is left";

    EXPECT_THROW(SimpleFile(path + "2").ReadTheFile(read), ExceptionOperatingSystemFailure);
    // In turn a file in the place of a folder, and a folder in the place of the file.
    EXPECT_THROW(SimpleFile(path + "\\below").WriteTheFile(bytes), ExceptionOperatingSystemFailure);
    EXPECT_THROW(SimpleFile(folder.string()).WriteTheFile(bytes), ExceptionOperatingSystemFailure);
    // The failed read above has left the buffer as it was.
    EXPECT_EQ(read, bytes);
}

}  // namespace drv
