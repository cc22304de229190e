// The file in which people say what a printer offers: what becomes of it, and how its mistakes are told.
#include <algorithm>
#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>

#include "base/product.h"
#include "datamodel/attributes/attributeid.h"
#include "deviceinterface/devcapinterface.h"
#include "platform/files.h"

namespace drv {

namespace {

// Mistakes are compared with EXPECT and not ASSERT, because a fatal assertion of gtest can't stand
// in a function that returns a value. A line with mistakes thus fails the test, and its document
// is compared all the same. The text is copied into a string of its own, since settings ends with
// this function.
std::string Document(std::string const& text) {
    auto const settings = ReadDescribedSettings(text, "settings.ini");
    EXPECT_EQ(settings.mistakes, std::vector<std::string>{});
    return std::string(settings.document.View());
}

bool Contains(std::string const& text, std::string const& part) { return text.find(part) != text.npos; }

}  // namespace

// Each row looks for two fragments in the document, so it fixes the nesting and syntax it names
// and leaves the rest open. An empty fragment is found in any text: rows with "" check one half
// only, as job-name does with its default.
TEST(DescribedSettings, BecomeCapabilitiesAndDefaults) {
    struct Case {
        char const *line, *capability, *defaultValue;
    };
    // The first value is the default and also opens the list of supported ones. A number may be
    // followed by ranges: 0, -100..100 gives the default 0 with the bounds -100 and 100, two
    // ranges give a 1setOf of rangeOfInteger, and copies=3 alone is bounded by 3 and 3. Quotes
    // keep a comma or a blank inside one value, while job-name takes its whole line, commas
    // included, with < and & escaped. The byte fc is no valid UTF-8 there and comes out as ef bf
    // bd, which is U+FFFD.
    for (auto const& c :
         {Case{"sides = one-sided, two-sided-long-edge",
               "<sides-supported syntax=\"1setOf\"><value syntax=\"keyword\">one-sided</value>"
               "<value syntax=\"keyword\">two-sided-long-edge</value></sides-supported>",
               "<sides syntax=\"keyword\">one-sided</sides>"},
          {"adjust-contrast = 0, -100..100",
           "<lower-bound syntax=\"integer\">-100</lower-bound><upper-bound "
           "syntax=\"integer\">100</upper-bound>",
           "<adjust-contrast syntax=\"integer\">0</adjust-contrast>"},
          {"copies=3", "<lower-bound syntax=\"integer\">3</lower-bound><upper-bound syntax=\"integer\">3<",
           "<copies syntax=\"integer\">3</copies>"},
          {"media-col/media-weight-metric = 80, 60..105, 106..220",
           "<media-weight-metric-supported syntax=\"1setOf\"><value syntax=\"rangeOfInteger\">",
           "<media-col syntax=\"collection\"><media-weight-metric syntax=\"integer\">80<"},
          {"media-col/media-size/x-dimension = 21000, 9800..29700",
           "<media-col-context syntax=\"collection\"><media-size-context "
           "syntax=\"collection\"><x-dimension-supported "
           "syntax=\"rangeOfInteger\">",
           "<media-size syntax=\"collection\"><x-dimension syntax=\"integer\">21000<"},
          {"finishings = 3, 20",
           "<finishings-supported syntax=\"1setOf\"><value syntax=\"enum\">3</value><value "
           "syntax=\"enum\">20<",
           "<finishings syntax=\"1setOf\"><value syntax=\"enum\">3</value></finishings>"},
          {"media-col/media-type = labels, \"felt, thick\"",
           "<value syntax=\"keyword\">labels</value><value syntax=\"keyword\">felt, thick</value>",
           "<media-type syntax=\"keyword\">labels</media-type>"},
          {"media-col/kdrv-media-size-option = \"16 K\"  19500x27000, iso-a3 29700x42000\n"
           "cover-front?/media-col/kdrv-media-size-option = \"16 K\"",
           "<value syntax=\"keyword\">16 K</value><value syntax=\"keyword\">iso-a3</value>",
           "<kdrv-media-size-option syntax=\"keyword\">16 K</kdrv-media-size-option>"},
          {"media-col/media-type = \"Fl\xfcs\"", "<value syntax=\"keyword\">Fl\xef\xbf\xbds</value>", ""},
          {"printer-resolution = 600x1200", "<feed-direction syntax=\"integer\">1200</feed-direction>",
           "<printer-resolution syntax=\"resolution\"><cross-feed syntax=\"integer\">600<"},
          {"job-name = A, <b> & c", "", ">A, &lt;b&gt; &amp; c</job-name>"},
          {"job-name = B\xfcro", "", ">B\xef\xbf\xbdro</job-name>"},
          {"color-supported = true", "", "<color-supported syntax=\"boolean\">true</color-supported>"}}) {
        auto const document = Document(c.line);
        EXPECT_TRUE(Contains(document, c.capability)) << document;
        EXPECT_TRUE(Contains(document, c.defaultValue)) << document;
    }
    // Comment lines and blank lines alone give an empty text, not a document with empty elements.
    EXPECT_EQ(Document("# nothing\n\n"), "");
}

// A question mark after a name makes the setting optional. output-bin and media-color are
// therefore listed among the supported names but not under attributes-required, while media-col
// and media-type stand in both lists.
TEST(DescribedSettings, ListTheMembersOfACollectionBesideItAndTheRequiredOnesInIt) {
    auto const document =
        Document("output-bin? = main\nmedia-col/media-type = labels\nmedia-col/media-color? = blue\n");
    // One tag directly behind the other shows that both lines went into the same context of
    // media-col, in the order of their lines.
    EXPECT_TRUE(Contains(document, "</media-type-supported><media-color-supported")) << document;
    // These fragments reach from the opening tag to the closing one, so a name too many or another
    // order fails as well as a missing name.
    for (char const* list :
         {"<job-creation-attributes-supported syntax=\"1setOf\"><value syntax=\"keyword\">output-bin</value>"
          "<value syntax=\"keyword\">media-col</value></job-creation-attributes-supported>",
          "<attributes-required syntax=\"1setOf\"><value "
          "syntax=\"keyword\">media-col</value></attributes-required>",
          "<media-col-supported syntax=\"1setOf\"><value syntax=\"keyword\">media-type</value>"
          "<value syntax=\"keyword\">media-color</value></media-col-supported>",
          "<attributes-required syntax=\"1setOf\"><value syntax=\"keyword\">media-type</value>"
          "</attributes-required></media-col-context>"})
        EXPECT_TRUE(Contains(document, list)) << list << "\n" << document;
}

// A job may be without a cover; and pages with settings of their own print as the job does in all others.
TEST(DescribedSettings, RequireWhatACollectionMustHave) {
    // Names in required must open a list of attributes-required; the other names of the loop below
    // must not.
    struct Case {
        char const* line;
        std::vector<std::string> required;
    };
    for (auto const& c : {Case{"cover-front?/media-col/media-color = blue", {"media-col", "media-color"}},
                          {"page-overrides/media-col/media-color = blue", {}}}) {
        auto const document = Document(c.line);
        // Comparing two truth values checks both directions. Within cover-front, media-col and
        // media-color are required, but cover-front itself is not; under page-overrides nothing
        // is. The fragment ends behind the first value of a list, which is enough because each
        // collection here has a single member.
        for (std::string const name : {"cover-front", "page-overrides", "media-col", "media-color"})
            EXPECT_EQ(Contains(document, "<attributes-required syntax=\"1setOf\"><value syntax=\"keyword\">" +
                                             name + "</value>"),
                      std::ranges::count(c.required, name) != 0)
                << name << "\n"
                << document;
    }
}

// An empty place before the first comma means that there is no default. The values behind it are
// still offered, but the setting is neither required nor among the default settings.
TEST(DescribedSettings, HaveNoDefaultWhereTheFirstValueIsEmpty) {
    for (std::string const line : {"sides = , one-sided", "copies = , 1..999", "finishings = , 20",
                                   "printer-resolution = , 600x600", "output-bin? = , main"}) {
        auto const document = Document(line);
        EXPECT_TRUE(Contains(document, "-supported syntax=\"1setOf\"><value")) << document;
        // The element is written even without a value in it, so the test looks for the empty pair
        // of tags and not for its absence.
        EXPECT_TRUE(Contains(document, "<attributes-required syntax=\"1setOf\"></attributes-required>"))
            << document;
        EXPECT_TRUE(Contains(document, "<default-settings-attributes></default-settings-attributes>"))
            << document;
    }
}

TEST(DescribedSettings, LoseOnlyTheChoiceThatIsAMistake) {
    // The comma and the blank at the end belong to the text, so that the choice can follow
    // directly.
    std::string const sizes = "media-col/kdrv-media-size-option = iso-a4, ";
    struct Case {
        std::string before, choice, after, mistake;
    };
    // iso-a4 and iso-a3 go without sides, whereas a quoted name has to bring its own. 0x900 is
    // refused for its zero, and Mixed_Sizes because it can't have sides at all.
    for (auto const& c :
         {Case{"sides = one-sided, ", "booth", ", two-sided-long-edge", "sides has no value booth"},
          {sizes, "iso-a9 3700x5200", ", iso-a3", "kdrv-media-size-option has no value iso-a9"},
          {sizes, "\"card\"", ", iso-a3", "\"card\" has no sides: write \"card\" 21000x29700"},
          {sizes, "\"card\" 0x900", ", iso-a3", "\"card\" can't have the sides 0x900"},
          {sizes, "Mixed_Sizes 100x200", ", iso-a3", "Mixed_Sizes can't have the sides 100x200"}}) {
        auto const settings = ReadDescribedSettings(c.before + c.choice + c.after, "a");
        EXPECT_EQ(settings.mistakes, std::vector<std::string>{"a:1: " + c.mistake});
        // A refused size must not leave its measures behind here either.
        EXPECT_TRUE(settings.pageSizes.empty());
        // Cuts at the last comma, so that "sides = one-sided, " and ", two-sided-long-edge" join
        // to "sides = one-sided, two-sided-long-edge". The document must equal the one of this
        // line, as if the wrong choice had never been written.
        std::string const rest = c.before.substr(0, c.before.rfind(',')) + c.after;
        EXPECT_EQ(settings.document, ReadDescribedSettings(rest, "").document);
    }
}

// For these names nothing behind the equals sign is no mistake, as it is for sides. They get no
// list of supported values and are entered under user-defined-values-supported instead.
TEST(DescribedSettings, HaveNoValuesWhereUsersNameThem) {
    for (std::string const name : {"media", "media-key"}) {
        auto const papers = Document((name == "media" ? "" : "media-col/") + name + " =");
        // For media the fragment is media-supported, which media-col-supported doesn't contain, so
        // the collection can't be taken for the setting.
        EXPECT_FALSE(Contains(papers, name + "-supported")) << papers;
        EXPECT_TRUE(Contains(
            papers,
            "<user-defined-values-supported syntax=\"1setOf\"><value syntax=\"keyword\">" + name + "<"))
            << papers;
    }
    // finishing-template is known as a member of its collection, but has no list of values and
    // isn't required, since the description gives it none.
    auto const document = Document("finishings-col/finishing-template =\n");
    EXPECT_TRUE(Contains(document,
                         "<finishings-col-supported syntax=\"1setOf\"><value syntax=\"keyword\">"
                         "finishing-template</value></finishings-col-supported>"))
        << document;
    EXPECT_FALSE(Contains(document, "finishing-template-supported")) << document;
    EXPECT_FALSE(Contains(document,
                          "<attributes-required syntax=\"1setOf\"><value syntax=\"keyword\">"
                          "finishing-template"))
        << document;
}

// input-trays-col is a list. Its context tells which names a tray may have, but tray-1 doesn't
// become a default as the first value of media-col/media-type does: the list has no items yet.
TEST(DescribedSettings, BeginListsOfCollectionsEmpty) {
    auto const document = Document("input-trays-col/tray-name = tray-1\n");
    EXPECT_TRUE(Contains(document, "<input-trays-col-context syntax=\"collection\"><tray-name-supported"));
    EXPECT_TRUE(Contains(document, "<default-settings-attributes></default-settings-attributes>"))
        << document;
}

TEST(DescribedSettings, TellEachMistakeWithItsLineAndKeepTheRest) {
    // Five thousand levels must end as an ordinary mistake on their line. The expected message
    // repeats the path up to the first blank, without the value.
    std::string const deep = [] {
        std::string path;
        for (int i = 0; i < 5000; ++i) path += "media-col/";
        return path + "media-type = labels";
    }();
    struct Case {
        std::string line, mistake;
    };
    // Each line gives exactly one mistake. "copies = 5" is wrong only because copies = 1 is put
    // before every row, and for "copies = ," the missing range is told, not the repetition.
    // 99999999999 doesn't fit into 32 bits, 9..5 runs backwards, and 1 lies outside of 2..5.
    for (auto const& c :
         {Case{"sidez = one-sided", "there is no setting sidez"},
          {"sides = booth", "sides has no value booth"},
          {"copies = ,", "copies has the range , but must have one as 1..999"},
          {"sides =", "sides has no value "},
          {"media-col/kdrv-media-size-option = \"card\"",
           "\"card\" has no sides: write \"card\" 21000x29700"},
          {"sides", "sides has no value: write sides = ..."},
          {"sides/media-type = labels", "sides is no collection"},
          {"media-col-context/media-type = labels", "media-col-context is no collection"},
          {"media-col = labels", "media-col is a collection: write media-col/... = ..."},
          {"kdrv-ms-copies = 1", "kdrv-ms-copies is a setting of the driver, not of the printer"},
          {"adjust-contrast = many", "adjust-contrast is many, but must begin with a whole number"},
          {"adjust-contrast = 1, 5", "adjust-contrast has the range 5, but must have one as 1..999"},
          {"adjust-contrast = 1, 9..5", "adjust-contrast has the range 9..5, but must have one as 1..999"},
          {"adjust-contrast = 1, 2..5", "adjust-contrast is 1, which is outside of its range"},
          {"adjust-contrast = 1, 1..5, 7..9", "adjust-contrast can have one range only"},
          {"adjust-contrast = 99999999999",
           "adjust-contrast is 99999999999, but must begin with a whole number"},
          {"color-supported = yes", "color-supported is yes, but must be true or false"},
          {"printer-resolution = 600", "printer-resolution is 600, but must be a resolution as 600x600"},
          {"page-overrides/pages = 1..2", "pages can't be described here"},
          {"printer-resolution = 0x600", "printer-resolution is 0x600, but must be a resolution as 600x600"},
          {"media-type = labels", "media-type stands in a media-col: write media-col/media-type = ..."},
          {"cover-type = print-none",
           "job tickets have cover-type only in a collection: write .../cover-type = ..."},
          {"copies = 5", "copies stands there twice"},
          {deep, deep.substr(0, deep.find(' ')) + " is nested too deeply"}}) {
        // The wrong line stands between two good ones: it gets the number 2, and toner-saver
        // behind it shows that reading goes on.
        auto const settings =
            ReadDescribedSettings("copies = 1\n" + c.line + "\ntoner-saver = none\n", "a/settings.ini");
        EXPECT_EQ(settings.mistakes, std::vector{"a/settings.ini:2: " + c.mistake});
        EXPECT_EQ(settings.document, ReadDescribedSettings("copies = 1\ntoner-saver = none\n", "").document)
            << c.line;
    }
}

TEST(ProductData, HasTheNumbersOfTheVocabulary) {
    auto const folder = platform::StateFolder() / "products" / "EC20";
    std::filesystem::create_directories(folder);
    // The stream is a temporary and closes at the end of its statement, so the file is complete
    // before ProductData reads it. Each call replaces the line of the one before.
    auto const describe = [&](std::string const& line) {
        std::ofstream(folder / "product.ini") << line;
        return ProductData(folder);
    };
    // A family stands in product.ini under its whole name from the vocabulary. The expected number
    // is looked up by that name, so the test holds no numbers of its own that could go stale.
    for (char const* family :
         {"kdrv-quillon", "kdrv-brackwell", "kdrv-ravmon", "kdrv-pellam", "kdrv-ombrel", "kdrv-sarrow"})
        EXPECT_EQ(describe(std::string("family = ") + family).GetControllerFamily(),
                  ValueId(FeatureId("kdrv-printer-controller-family"), family).GetValueEnum());
    // A company is written without the prefix that its value has in the vocabulary: kelvo stands
    // for kdrv-printer-company-name-kelvo.
    for (char const* company : {"kelvo", "norvkelvo", "brix", "malven"})
        EXPECT_EQ(describe(std::string("company = ") + company).GetCompanyName(),
                  ValueId(FeatureId("kdrv-printer-company-name"),
                          std::string("kdrv-printer-company-name-") + company)
                      .GetValueEnum());
}

}  // namespace drv
