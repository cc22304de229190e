// What a model gets from the description of its printer: settings with their choices and defaults, and rules.
#include <fstream>

#include <gtest/gtest.h>

#include "datamodel/dictionaries/vocabulary.h"
#include "deviceinterface/devcapinterface.h"
#include "deviceinterface/productintegration.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/ticket.h"
#include "drvmodel/support/treetext.h"
#include "platform/files.h"
#include "platform/spooler.h"

namespace drv {

namespace {

// Splits the names at each slash and pushes them from the outermost inwards:
// "media-col/media-size" becomes a path of two features. An empty text gives an empty path.
FeatureIdWithContext PathOf(std::string const& names) {
    FeatureIdWithContext path;
    std::istringstream members(names);
    for (std::string name; std::getline(members, name, '/');) path.PushFeature(FeatureId(CKString(name)));
    return path;
}

// Replaces whatever the file held. The stream is a temporary that closes at the end of its
// statement, so the text is on disk before the caller goes on to read it.
void WriteFile(std::filesystem::path const& file, std::string const& text) {
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file) << text;
}

// `code` names the product's folder; `product` and `settings` are the full texts of its two files,
// where an empty text gives an empty file.
struct Description {
    std::string code, product, settings;
};

// Writes both files and loads the product from them, failing the test if the loader reports a
// mistake in the text. The folder depends on the code alone, so a second description with the same
// code overwrites the first one's files. Other files in that folder, such as rules that a test has
// added, are left in place.
ProductData Describe(Description const& description) {
    auto const folder = platform::StateFolder() / "products" / description.code;
    WriteFile(folder / "product.ini", description.product);
    WriteFile(folder / "settings.ini", description.settings);
    ProductData product(folder);
    EXPECT_EQ(product.GetMistakes(), std::vector<std::string>{});
    return product;
}

// `more` comes from other sources, which state what only the driver knows.
DataModel::Integrate Integrate(ProductData const* product, DataModel::Integrate const& more = [](auto&) {}) {
    // The returned function holds a copy of the pointer, not of the product, so the product must
    // outlive each call to it. `more` is copied. It runs after the description, so it can add to
    // or replace what the description has stated.
    return [=](SourceDataIntegratorInterfaces& integrator) {
        DevCapInterface offers;
        // Without a product the offers stay as constructed, and the null pointer is still passed
        // on, so the integration has to cope with both.
        if (product) offers.Initialize(*product);
        IntegrateProductDescription(integrator, product, offers);
        more(integrator);
    };
}

// Returns "none" if the model has no default for the setting, which differs from an empty text:
// that is a default without any characters.
std::string GetDefault(DataModel& model, std::string const& setting) {
    auto const value =
        model.manager.GetAdvancedDefaultSettingsInterface().GetDefaultAttributeValue(PathOf(setting));
    return value ? ToText(*value) : "none";
}

// Of the job's paper.
std::string GetSides(std::string const& ticket) {
    // Takes the text between the first '>' after the name and the next '<', so an element holding
    // 21000 gives "21000". Only the first occurrence of the name counts, which makes the result
    // depend on the order in which the ticket is written.
    auto const getSide = [&](char const* name) {
        std::size_t const begin = ticket.find('>', ticket.find(name)) + 1;
        return ticket.substr(begin, ticket.find('<', begin) - begin);
    };
    return getSide("x-dimension") + " " + getSide("y-dimension");
}

// Gives a model the product and a page size dictionary of its own. It keeps only a reference to
// the product, so the product must live longer. Two hosts share no sizes, which lets a test see
// whether a size really travels from one model to another.
struct Host final : ApplicationFeatureServicesBase {
    explicit Host(ProductData const& product) : product(product) {}
    PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
    ProductData const* GetProductData() const override { return &product; }

    ProductData const& product;
    PageSizeDictionary sizes{nullptr, true};
};

}  // namespace

TEST(ProductDescription, SaysWhatADriverSettingIsAndWhatItCanBe) {
    Description const plain{"EC20", "", "copies = 1"};
    // Offering a standard job sheet is what adds the banner sheet to the job identifications
    // below, and normally makes it the default.
    Description const banner{"EC20", "", "job-sheets = none, standard"};
    struct Case {
        Description description;
        char const *setting, *value, *choices;
    };
    // Each case names a setting, the default expected for it and its choices in order. "none"
    // stands for no default and an empty last text for no choices. Several cases come in pairs
    // that differ in one condition: product 7390 with a job sheet defaults to the banner sheet,
    // but with driver-bits 0x200 it loses that choice and has no default. Likewise, driver-bits
    // 0x80 moves the default print quality from enhanced to standard only together with the family
    // named in the first BAQU case.
    for (auto const& c : {
             Case{plain, "kdrv-printpreview", "kdrv-printpreview-on",
                  "kdrv-printpreview-on, kdrv-printpreview-off"},
             {plain, "kdrv-printer-product-uid", "EC20", ""},
             {{"EC20", "model = Kelvo C20", ""}, "kdrv-printer-model-id", "Kelvo C20", ""},
             {{"EC20", "model-version = 7", ""}, "kdrv-printer-model-version", "7", ""},
             {plain, "kdrv-printer-company-name", "kdrv-printer-company-name-kelvo",
              "kdrv-printer-company-name-kelvo"},
             {{"EC20", "company = malven", ""},
              "kdrv-printer-company-name",
              "kdrv-printer-company-name-malven",
              "kdrv-printer-company-name-malven"},
             {{"EC20", "family = kdrv-sarrow", ""},
              "kdrv-printer-controller-family",
              "kdrv-sarrow",
              "kdrv-sarrow"},

             {plain, "kdrv-job-notification", "none", ""},
             {{"EC20", "flags = tracks-jobs", ""},
              "kdrv-job-notification",
              "kdrv-notification-on",
              "kdrv-notification-off, kdrv-notification-on"},
             {plain, "kdrv-finishing-binding-edge", "none", ""},
             {{"EC20", "ticket-level = 1", ""},
              "kdrv-finishing-binding-edge",
              "bind-automatic",
              "bind-automatic, bind-on-long-edge, bind-on-short-edge"},
             {plain, "kdrv-true-gray-graphics", "none", ""},
             {{"ZILF", "", ""}, "kdrv-true-gray-graphics", "Enabled", "Disabled, Enabled"},

             {plain, "kdrv-job-identification", "none", "print-id-first-page, print-id-all-pages"},
             {banner, "kdrv-job-identification", "print-id-banner-sheet",
              "print-id-banner-sheet, print-id-first-page, print-id-all-pages"},
             {{"7390", "", banner.settings},
              "kdrv-job-identification",
              "print-id-banner-sheet",
              "print-id-banner-sheet, print-id-first-page, print-id-all-pages"},
             {{"7390", "driver-bits = 0x200", banner.settings},
              "kdrv-job-identification",
              "none",
              "print-id-first-page, print-id-all-pages"},
             {{"EC20", "", "job-sheets-col/job-sheet-count = 1, 1..9"},
              "kdrv-job-identification",
              "none",
              "print-id-first-page, print-id-all-pages, custom-banner-sheet"},

             {{"BAQU", "family = kdrv-quillon\ndriver-bits = 0x80",
               "print-quality-level = enhanced, standard"},
              "print-quality-level",
              "standard",
              "enhanced, standard"},
             {{"BAQU", "driver-bits = 0x80", "print-quality-level = enhanced, standard"},
              "print-quality-level",
              "enhanced",
              "enhanced, standard"},
             {{"TPIL", "driver-bits = 0x400", "print-quality-level = enhanced, standard"},
              "print-quality-level",
              "standard",
              "enhanced, standard"},

             {{"EC20", "",
               "installable-options-actual-col/installable-job-accounting-system-actual = none, network"},
              "installable-options-actual-col/kdrv-dev-job-accounting-system-selection",
              "none",
              "none, network"},
             {{"EC20", "",
               "installable-options-actual-col/installable-two-sided-trimmer-actual = not-installed\n"
               "finishings-col/booklet-making/booklet-trim-width = 0, 0..500\n"},
              "finishings-col/booklet-making/kdrv-enable-booklet-trim-top-bottom",
              "()",
              "kdrv-trim-top-bottom"},
         }) {
        // Many cases share the code EC20 and so the same folder; each one rewrites both files
        // before its model is built, so nothing carries over from the case before.
        ProductData const product = Describe(c.description);
        DataModel model(Integrate(&product));
        // Names the product text too, since the code alone does not tell the cases apart.
        std::string const what = c.description.code + " " + c.description.product + " " + c.setting;
        EXPECT_EQ(GetDefault(model, c.setting), c.value) << what;
        EXPECT_EQ(GetSupportedNames(model, PathOf(c.setting)), c.choices) << what;
    }
}

TEST(ProductDescription, OffersTabsWhereTheBypassTrayTakesThem) {
    constexpr tagFeatureEnum kBypassType = FeatureNamed("kdrv-bypass-tray-media-type");
    constexpr tagFeatureEnum kShift = FeatureNamed("kdrv-tab-image-margin-shift");
    ProductData const product = Describe({"EC20", "", ""});
    for (bool const hasTabs : {false, true}) {
        DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
            // Added before the description is integrated, because the tab settings depend on it:
            // they must find the tray's media type already among the capabilities.
            if (hasTabs) Capabilities(integrator).Add(kBypassType);
            Integrate (&product)(integrator);
        });
        EXPECT_EQ(model.services.IsFeatureSupported(Path(kShift)), hasTabs);
        // The count has a default only along with the tabs; without them GetDefault finds no value
        // and returns "none".
        EXPECT_EQ(GetDefault(model, "kdrv-tab-media-order-count"), hasTabs ? "3" : "none");
        if (!hasTabs) continue;
        RangeOfDimension range;
        // The shift may go from nothing to 15 millimetres, both ends included in the range that is
        // compared.
        model.manager.GetCapabilitiesIntegrator().GetDimensionRange(Path(kShift), range);
        EXPECT_EQ(range, RangeOfDimension(Dimension(), Dimension(15, kMillimetre)));
    }
}

// Inches or millimetres; a process asks only once.
using UnitsOfTabs = testing::TestWithParam<char const*>;

TEST_P(UnitsOfTabs, AreThoseOfTheCountry) {
    // Must be written before the model is built, as the units are asked for during its making.
    // Since the answer is kept for the whole process, the two parameters give reliable results
    // only when each runs in a process of its own.
    WriteFile(platform::StateFolder() / "session.ini", std::string("paper-units = ") + GetParam() + "\n");
    ProductData const product = Describe({"EC20", "", ""});
    DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(FeatureNamed("kdrv-bypass-tray-media-type"));
        Integrate (&product)(integrator);
    });
    // The parameter serves twice: it is the word in the session file and the ending of the
    // expected value, so "inches" must lead to "drv-units-inches".
    EXPECT_EQ(GetDefault(model, "kdrv-tab-image-shift-units"), std::string("drv-units-") + GetParam());
}

INSTANTIATE_TEST_SUITE_P(Are, UnitsOfTabs, testing::Values("inches", "millimeters"));

// A size of its own, one that other printers have in other sides, and one whose sides an envelope has, too.
TEST(ProductDescription, SaysWhichSidesPageSizesHave) {
    // Sides are in hundredths of a millimetre. The large photo is described as 30000x20000 but
    // expected as 20000 by 30000, with the short side first. The folio has 21000 by 33000, which
    // is 210 by 330 mm or 8.27 by 13 inches, and that is how it is shown.
    ProductData const product = Describe({"EC20", "",
                                          "media-col/kdrv-media-size-option = iso-a4, \"large photo\" "
                                          "30000x20000, folio 21000x33000, iso-b5"});
    struct Case {
        char const *size, *sides, *shown;
    };
    for (auto const& c : {Case{"large photo", "20000 30000", "large photo"},
                          {"folio", "21000 33000", "8.27 x 13"},
                          {"iso-b5", "17600 25000", "176 x 250 mm"}}) {
        // Made anew for each case, so that sizes registered for one case are not found by the
        // next. It is declared before the model because the model uses it until it is destroyed.
        Host host(product);
        DataModel model(Integrate(&product), &host);
        auto option = model.services.GetOptionFeature(PathOf("media-col/kdrv-media-size-option"));
        option.SetValue(CKString(c.size));
        // The entry is looked up in the host's dictionary, the one the model was given, and the
        // PageSize built from it refers to the same dictionary.
        auto const& size = host.sizes.GetPageSizeEntryRef(option.GetValue());
        EXPECT_EQ(PageSize(host.sizes, &size).GetDisplayString().ToUtf8(), c.shown);

        std::string const ticket = WriteTicket(model.services);
        EXPECT_EQ(GetSides(ticket), c.sides) << ticket;

        // A second model with an empty-handed host: it knows the product's description but not the
        // choice made above, so the size it ends up with can come only from the ticket.
        Host otherHost(product);
        DataModel other(Integrate(&product), &otherHost);
        ReadTicket(other.services, ticket);
        // Reading a ticket only sets values; the validation then brings dependent settings into
        // line. The name is compared afterwards, so it must survive that step and not just the
        // reading.
        other.services.ExecuteCapabilitiesValidationOnCurrentSettings(
            ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
        // Proves that the sides in the ticket lead back to the name the size was chosen by, also
        // for a size whose sides are not unique.
        EXPECT_EQ(
            other.services.GetOptionFeature(option.GetFeatureIdWithContextRef()).GetValue().GetValueName(),
            c.size);
    }
}

TEST(ProductDescription, LetsJobsFollowTheirDocumentAlsoWherePaperIsDescribedByItsSides) {
    // Letter is the default here, 215.9 by 279.4 mm, and the ranges reach up to 297 by 432 mm, so
    // A4 and A3 both fit.
    std::string const letter =
        "media-col/media-size/x-dimension = 21590, 9800..29700\n"
        "media-col/media-size/y-dimension = 27940, 14800..43200\n";
    struct Case {
        std::string paper;
        char const* size;  // in a region of A4
    };
    // In the first three cases the letter default gives way to A4, the usual size of the region,
    // whether or not size names are offered beside the sides. In the last two, A4 is wider than
    // the 10500 allowed, so the described sides stay. The last one is wider than high and keeps
    // its sides in that order: 10000 by 7000.
    for (auto const& c : {Case{letter, "21000 29700"},
                          {letter + "media-col/kdrv-media-size-option? = na-letter, iso-a4", "21000 29700"},
                          {letter + "media-col/kdrv-media-size-option? = , na-letter", "21000 29700"},
                          {"media-col/media-size/x-dimension = 10500, 5000..10500\n"
                           "media-col/media-size/y-dimension = 14800, 5000..99900",
                           "10500 14800"},
                          {"media-col/media-size/x-dimension = 10000, 5000..10500\n"
                           "media-col/media-size/y-dimension = 7000, 5000..99900",
                           "10000 7000"}}) {
        SCOPED_TRACE(c.paper);
        ProductData const product = Describe({"EC20", "", c.paper});
        Host host(product);
        DataModel model(Integrate(&product), &host);
        // Checked before the application has asked for anything, so this is the size the model
        // starts with.
        EXPECT_EQ(GetSides(WriteTicket(model.services)), c.size);
        // The application's wish has its own branch of settings. The job's own paper is not
        // touched here; it has to follow when the validation runs.
        model.services.GetOptionFeature(PathOf("kdrv-application-col/media-col/kdrv-media-size-option"))
            .SetValue("iso-a3");
        model.services.ExecuteCapabilitiesValidationOnCurrentSettings(
            ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
        // A3 is expected in all cases, even where the printer's width ends at 10500: the wish of
        // the document is not held to the described ranges.
        EXPECT_EQ(GetSides(WriteTicket(model.services)), "29700 42000");
        // Going back to the driver's defaults does not drop the document's size: the application's
        // setting stays and the job follows it again.
        model.services.ProcessEvent(EventNotification(EVENT_DRIVER_DEFAULT_ALL));
        EXPECT_EQ(GetSides(WriteTicket(model.services)), "29700 42000");
    }
}

TEST(ProductDescription, LeavesPagesOnTheSizeOfTheJobUnlessTheyCanHaveOneOnly) {
    struct Case {
        // Appended to the path of the front cover's paper, so "kdrv-media-size-option = iso-a4"
        // describes what sizes that cover can have.
        char const* cover;
        bool hasSize;
    };
    // Only the last case leaves a single size, which can be filled in without asking. A range of
    // widths or a list of two names leaves a choice, even if a default such as 21000 is given with
    // it, and then the cover states no width and stays with the job's size.
    for (auto const& c : {Case{"media-size/x-dimension? = , 10000..29700", false},
                          {"media-size/x-dimension = 21000, 10000..29700", false},
                          {"kdrv-media-size-option = iso-a4, na-letter", false},
                          {"kdrv-media-size-option = iso-a4", true}}) {
        ProductData const product =
            Describe({"EC20", "",
                      std::string("media-col/kdrv-media-size-option = iso-a4, na-letter\n"
                                  "cover-front?/media-col/media-type = stationery\ncover-front?/media-col/") +
                          c.cover});
        Host host(product);
        DataModel model(Integrate(&product), &host);
        // The cover has to be asked for first; the test is about what its paper gets when it comes
        // into use.
        model.services.GetOptionFeature(PathOf("kdrv-cover-options")).SetValue("cover-front-only");
        Dimension width;
        // The result tells whether the width has a value at all. The width itself is not compared.
        bool const hasSize =
            model.services.GetDimensionFeature(PathOf("cover-front/media-col/media-size/x-dimension"))
                .GetValue(width);
        EXPECT_EQ(hasSize, c.hasSize) << c.cover;
    }
}

TEST(ProductDescription, StartsAModelWithoutAnyDescription) {
    // No product at all, as opposed to one with empty files. The product's identifier is then an
    // empty text rather than missing, and the company falls back to the usual one, which is also
    // its only choice.
    DataModel model(Integrate(nullptr));
    EXPECT_EQ(GetDefault(model, "kdrv-printer-product-uid"), "");
    EXPECT_EQ(GetSupportedNames(model, PathOf("kdrv-printer-company-name")),
              "kdrv-printer-company-name-kelvo");
}

// The reasons of its rules are texts of its own or the system's.
TEST(ProductDescription, SaysWhyAChoiceIsOff) {
    // While jobs are printed on both sides along the long edge, the output bin must not be main.
    // The placeholder receives the number of the message that explains this, which each pass fills
    // in differently.
    constexpr char kRule[] =
        "<inter-attribute-relationships version='1.0'><inter-attribute-relationship "
        "relationship-type='restriction'><if><attribute attribute-name='sides'/><operation "
        "test-value='equal-to'><value syntax='keyword'>two-sided-long-edge</value></operation></if><then>"
        "<attribute attribute-name='output-bin'/><operation test-value='not-equal-to'><value syntax="
        "'keyword'>main</value></operation></then><relationship-options info-msg='%s'/>"
        "</inter-attribute-relationship></inter-attribute-relationships>";
    // The first choice listed is the default, so two-sided-long-edge holds from the start and the
    // rule applies without any further change. The bin starts as automatic, which leaves main as
    // the choice that is ruled out.
    ProductData const product =
        Describe({"EC20", "", "sides = two-sided-long-edge, one-sided\noutput-bin = automatic, main"});
    // Covers two of the three numbers used below. 4173 is left out on purpose of the comparison:
    // its text has to come from the system's messages, while 1 and 564 must be answered by this
    // file.
    WriteFile(product.GetFolder() / "rule-texts.ini", "1 = The bin is too small.\n564 = Not this one.\n");
    for (auto const& [number, reason] :
         {std::pair("1", "The bin is too small."), {"564", "Not this one."}, {"4173", "Public"}}) {
        // The product was loaded before this file existed, and the same product object serves all
        // passes. Each pass therefore gets its own reason only because the rules are read when the
        // model is populated.
        WriteFile(product.GetFolder() / "constraints.xml",
                  KelvoUtilities::SafeFormatString(kRule, CKString(number)).ToUtf8());
        ProductStringLoader const texts(product);
        TestPrinter printer;
        printer.integrate = Integrate(&product);
        // The manager is made directly instead of through DataModel, since it has to be given the
        // loader of the product's texts. The loader, the printer and the product must stay alive
        // while it is in use.
        DataModelManager model(DM_MODE_DOCUMENT, {}, texts, nullptr, false, false);
        std::vector<DataSource*> sources{&printer};
        model.PopulateFromSourceData(sources, true);
        // The message is asked of the whole setting, which combines the reasons of the choices
        // that are off. Only main is off, so exactly one text is expected.
        EXPECT_EQ(model.GetFeatureServices()
                      .GetOptionFeature(PathOf("output-bin"))
                      .GetOptionCapabilities()
                      .GetCombinedOptionInfoButtonMsg(),
                  reason);
    }
}

// Each case states the rule's settings, makes one change, and tells what has followed.
TEST(DeviceConstraints, HoldForTheirPrinters) {
    constexpr char kColorSettings[] =
        "color-supported = true\ncolor-effects-type = color, monochrome-grayscale\n";
    constexpr char kGraySettings[] =
        "color-supported = false\ncolor-effects-type = color, monochrome-grayscale\n";
    struct Case {
        Description description;
        char const *setting, *value;  // empty: what holds from the start
        char const *follower, *expected;
    };
    // The cases show when a rule applies and which printers are exempt. On EC20 with color,
    // choosing monochrome-grayscale pulls kdrv-ms-color-mode along, but on BAQU or in the family
    // of the third case it stays color. A gray printer gets the gray mode from the start. For
    // sides, neither the code ZC90 nor the fallback model is enough: only both together change the
    // default from two-sided-long-edge to one-sided.
    for (auto const& c : {
             Case{{"EC20", "", kColorSettings},
                  "color-effects-type",
                  "monochrome-grayscale",
                  "kdrv-ms-color-mode",
                  "monochrome-grayscale"},
             {{"BAQU", "", kColorSettings},
              "color-effects-type",
              "monochrome-grayscale",
              "kdrv-ms-color-mode",
              "color"},
             {{"EC20", "family = kdrv-ravmon", kColorSettings},
              "color-effects-type",
              "monochrome-grayscale",
              "kdrv-ms-color-mode",
              "color"},
             {{"EC20", "", kGraySettings}, "", "", "kdrv-ms-color-mode", "monochrome-grayscale"},
             {{"EC20", "", kColorSettings}, "", "", "kdrv-ms-uni-halftone", "ms-normal"},
             {{"EC20", "model = kdrv-upd-family_d", kColorSettings},
              "",
              "",
              "kdrv-ms-uni-halftone",
              "ms-hi-contrast"},
             {{"EC20", "model = kdrv-upd-fallback-kcpt", "sides = two-sided-long-edge, one-sided"},
              "",
              "",
              "sides",
              "two-sided-long-edge"},
             {{"ZC90", "model = kdrv-upd-fallback-kcpt", "sides = two-sided-long-edge, one-sided"},
              "",
              "",
              "sides",
              "one-sided"},
             {{"ZC90", "model = Kelvo C20", "sides = two-sided-long-edge, one-sided"},
              "",
              "",
              "sides",
              "two-sided-long-edge"},
         }) {
        ProductData const product = Describe(c.description);
        DataModel model(Integrate(&product, [](SourceDataIntegratorInterfaces& integrator) {
            constexpr tagFeatureEnum kColorMode = FeatureNamed("kdrv-ms-color-mode");
            constexpr tagFeatureEnum kHalftone = FeatureNamed("kdrv-ms-uni-halftone");
            constexpr tagFeatureEnum kPdl = FeatureNamed("kdrv-driver-pdl");
            constexpr tagValueEnum kColor = ValueNamed(kColorMode, "color");
            constexpr tagValueEnum kHighContrast = ValueNamed(kHalftone, "ms-hi-contrast");
            constexpr tagValueEnum kPclXl = ValueNamed(kPdl, "pdl-pclxl");
            // These settings belong to the driver and are not in the printer's description, so
            // they are added by the second source. A rule has nothing to act on unless both its
            // settings and the values it sets are supported.
            Capabilities(integrator)
                .Add(kColorMode, {kColor, ValueNamed(kColorMode, "monochrome-grayscale")})
                .Add(kHalftone, {ValueNamed(kHalftone, "ms-normal"), kHighContrast})
                .Add(kPdl, {kPclXl});
            // The defaults are chosen so that a rule's effect shows: the mode starts as color and
            // the halftone as ms-hi-contrast, so monochrome-grayscale or ms-normal in a result
            // must have been set by a rule.
            auto const defaults = integrator.GetDefaultSettings();
            defaults.GetOptionFeature(FeatureId(kColorMode)).SetValue(ValueId(kColor));
            defaults.GetOptionFeature(FeatureId(kHalftone)).SetValue(ValueId(kHighContrast));
            defaults.GetOptionFeature(FeatureId(kPdl)).SetValue(ValueId(kPclXl));
        }));
        // With an empty setting no change is made, and the follower is read just as the model's
        // start has left it.
        if (*c.setting) model.services.GetOptionFeature(PathOf(c.setting)).SetValue(CKString(c.value));
        EXPECT_EQ(model.services.GetOptionFeature(PathOf(c.follower)).GetValue().GetValueName(), c.expected)
            << c.description.code << " " << c.description.product << " " << c.follower;
    }
}

// The color choices are the same in both passes; only color-supported differs, so the hiding
// depends on that flag and not on what is offered.
TEST(DeviceConstraints, HideTheColorsOfAGrayPrinter) {
    for (bool const isGray : {false, true}) {
        ProductData const product =
            Describe({"EC20", "",
                      "color-effects-type = color, monochrome-grayscale\ncolor-supported = " +
                          std::string(isGray ? "false" : "true")});
        DataModel model(Integrate(&product));
        auto const color = model.services.GetOptionFeature(PathOf("color-effects-type"));
        // Asks for the state of the setting as a whole after all rules have been taken into
        // account, not for the state of one of its choices.
        EXPECT_EQ(color.GetOptionCapabilities().GetInterpretedState().IsHidden(), isGray);
    }
}

TEST(DeviceConstraints, LetColorsChangeWithinADocumentWhereTheProductCan) {
    constexpr tagFeatureEnum kChange = FeatureNamed("kdrv-unidrv-changecolormodeondoc");
    for (bool const can : {false, true}) {
        ProductData const product = Describe({"EC20", can ? "flags = color-change-on-doc" : "", ""});
        DataModel model(Integrate(&product));
        // Starts as the opposite of what is expected, so a call that leaves the variable untouched
        // fails the comparison below.
        bool changes = !can;
        EXPECT_TRUE(model.services.GetBooleanFeature(Path(kChange)).GetValue(changes));
        EXPECT_EQ(changes, can);
    }
}

TEST(DeviceConstraints, KeepSavedJobsInColor) {
    constexpr tagFeatureEnum kJobType = FeatureNamed("kdrv-job-type");
    constexpr tagFeatureEnum kSaving = FeatureNamed("job-save-disposition");
    constexpr tagFeatureEnum kSaveInfo = FeatureNamed("save-info");
    constexpr tagFeatureEnum kForcedColor = FeatureNamed("force-color-pdl");
    constexpr tagValueEnum kNormal = ValueNamed(kJobType, "normal-print");
    constexpr tagValueEnum kSaved = ValueNamed(kJobType, "saved-print");
    constexpr tagValueEnum kColor = ValueNamed(kForcedColor, "color");
    constexpr tagValueEnum kGray = ValueNamed(kForcedColor, "monochrome-grayscale");
    // Gray is listed before color for saved jobs, so color in the result does not simply come from
    // the order of the choices.
    ProductData const product =
        Describe({"EC20", "",
                  "color-supported = true\ncolor-effects-type = color, monochrome-grayscale\n"
                  "job-save-disposition/save-info/force-color-pdl? = monochrome-grayscale, color\n"
                  "job-save-disposition/save-info/save-name? =\n"});
    // The job type is added by the second source, with normal printing as the default, so that
    // saving a job is a change made during the test. The function is used for two models, each of
    // which starts from the same state.
    auto const integrate = Integrate(&product, [&](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kJobType, {kNormal, kSaved});
        integrator.GetDefaultSettings().GetOptionFeature(FeatureId(kJobType)).SetValue(ValueId(kNormal));
    });
    DataModel model(integrate, DataModel::kWithoutHandlers);
    // Works on the list's features directly and sets the value there. The later check reads the
    // same setting through its full path from the job.
    auto forcedColor = model.services.GetListOfValues(Path(kSaving, kSaveInfo))
                           .CreateListOfFeatures()
                           .GetOptionFeature(FeatureId(kForcedColor));
    forcedColor.SetValue(ValueId(kGray));
    // Makes sure that gray was accepted while the job is a normal print. Otherwise the color seen
    // after the next change would prove nothing.
    EXPECT_EQ(forcedColor.GetValue(), ValueId(kGray));
    model.services.GetOptionFeature(Path(kJobType)).SetValue(ValueId(kSaved));
    EXPECT_EQ(model.services.GetOptionFeature(Path(kSaving, kSaveInfo, kForcedColor)).GetValue(),
              ValueId(kColor));

    // Who gives the job a name has chosen nothing else with it.
    DataModel named(integrate, DataModel::kWithoutHandlers);
    // The type is set before the name, the order in which a user would do it. Giving the name must
    // then leave both the type and the job's color as they are.
    named.services.GetOptionFeature(Path(kJobType)).SetValue(ValueId(kSaved));
    named.services.GetStringFeature(Path(kSaving, kSaveInfo, FeatureNamed("save-name"))).SetValue("Report");
    EXPECT_EQ(named.services.GetOptionFeature(Path(kJobType)).GetValue(), ValueId(kSaved));
    EXPECT_EQ(named.services.GetOptionFeature(PathOf("color-effects-type")).GetValue().GetValueName(),
              "color");
}

// By its object identifier, compared as a whole.
TEST(DeviceConstraints, KnowTheDeviceThatWasFound) {
    // Both identifiers begin with the product's, so both find EC20; they differ only in a further
    // ".1" at the end. The shorter one is the device the rule is for, and skip-blank-page loses
    // its value. A comparison of beginnings would catch the longer one as well, but there the
    // setting has to stay.
    for (auto const& [id, skips] : {std::pair("1.3.6.1.4.1.32473.8.62.1.30.2.7.1.1", false),
                                    std::pair("1.3.6.1.4.1.32473.8.62.1.30.2.7.1.1.1", true)}) {
        // Only the files matter, so the returned product is dropped. The product used below is
        // found by the device's identifier instead of by its folder.
        Describe({"EC20", "object-ids = 1.3.6.1.4.1.32473.8.62.1.30.2", "skip-blank-page = all, none"});
        ProductData product;
        ASSERT_TRUE(product.Initialize(nullptr, id, kModelOfTheAttachedDevice));
        DataModel model(Integrate(&product));
        EXPECT_EQ(model.services.GetOptionFeature(PathOf("skip-blank-page")).IsSpecified(), skips) << id;
    }
}

// Its printer is described as the device that is attached to it, and stays one of the universal driver.
TEST(DeviceConstraints, KeepTheUniversalDriverFromWritingAConfigurationFile) {
    constexpr tagFeatureEnum kFile = FeatureNamed("kdrv-dev-configuration-file");
    Describe({"YRAL", "", ""});
    // The described identifier is a beginning of the device's 1.3.6.1.4.1, which is enough for
    // this product to be found.
    Describe({"EC20", "object-ids = 1.3.6.1.4", ""});
    // The two passes differ only in the product the printer was installed with. The attached
    // device is EC20 both times, so a rule that looked at the device alone could not tell them
    // apart.
    for (std::string const installed : {"YRAL", "EC20"}) {
        WriteFile(platform::StateFolder() / "printers" / "office.ini",
                  "name = Office\nproduct = " + installed + "\n");
        auto const handle = platform::OpenPrinter("Office");
        ProductData product;
        ASSERT_TRUE(product.Initialize(handle, "1.3.6.1.4.1", kModelOfTheAttachedDevice));
        // Closed before the model is built, so whatever is needed about the installed printer must
        // already be held by the product.
        platform::ClosePrinter(handle);
        // Without this check the test could pass for the wrong reason, by describing the printer
        // as the universal one.
        ASSERT_EQ(product.GetPrinterProductUniqueId(), "EC20");
        // The file is switched on by default, so a missing value afterwards means that it was
        // taken away, which is expected only for the printer installed as YRAL.
        DataModel model(Integrate(&product, [](SourceDataIntegratorInterfaces& integrator) {
            Capabilities(integrator).Add(kFile);
            integrator.GetDefaultSettings().GetBooleanFeature(FeatureId(kFile)).SetValue(true);
        }));
        EXPECT_EQ(model.services.GetBooleanFeature(Path(kFile)).IsSpecified(), installed != "YRAL");
    }
}

TEST(Brivant5310DefaultLumenoModelHandler, CorrectsWhatThreeModelsHaveInstalled) {
    // The first choice of each line is the default the description states: "dn" and "2-trays". Any
    // other value in the cases below is a correction by model name.
    constexpr char kInstalled[] =
        "installable-options-actual-col/installable-lumeno-module-actual = dn, x, xf, R418 Series\n"
        "installable-options-actual-col/installable-input-paper-trays-actual = 2-trays, "
        "5-trays-high-capacity\n";
    struct Case {
        char const *model, *module, *trays;
    };
    // The first model keeps both described defaults. The second has only its module corrected, the
    // third and fourth also their trays. The fourth is written with a small "series" in the model
    // but is expected to give the choice "R418 Series", so the result is the spelling of the
    // choice and not that of the model.
    for (auto const& c : {Case{"Kelvo Brivant 5310", "dn", "2-trays"},
                          {"Kelvo Brivant 5310S", "x", "2-trays"},
                          {"Kelvo Brivant 5310SF", "xf", "5-trays-high-capacity"},
                          {"MALVEN R418 series", "R418 Series", "5-trays-high-capacity"}}) {
        ProductData const product = Describe({"EC20", std::string("model = ") + c.model, kInstalled});
        Host host(product);
        DataModel model(Integrate(&product), &host);
        EXPECT_EQ(GetDefault(model, "installable-options-actual-col/installable-lumeno-module-actual"),
                  c.module)
            << c.model;
        EXPECT_EQ(GetDefault(model, "installable-options-actual-col/installable-input-paper-trays-actual"),
                  c.trays)
            << c.model;
    }
}

namespace {

// Of a printer that saves toner.
struct DrawingDriver {
    static constexpr tagFeatureEnum kPdl = FeatureNamed("kdrv-driver-pdl");
    // The two languages the cases compare. Each driver supports just one of them, which is also
    // its default.
    static constexpr tagValueEnum kPcl5 = ValueNamed(kPdl, "pdl-pcl5"), kPs = ValueNamed(kPdl, "pdl-ps");

    // The members are initialised in the order of their declaration: the host refers to the
    // product, and the model uses both. Changing that order would hand the model objects that do
    // not exist yet. The language is captured by value, so the function does not depend on the
    // constructor's argument.
    DrawingDriver(std::string const& flags, tagValueEnum language)
        : product(Describe({"EC20", "flags = " + flags, "toner-saver = none, standard"})),
          host(product),
          model(Integrate(&product,
                          [language](SourceDataIntegratorInterfaces& integrator) {
                              Capabilities(integrator).Add(kPdl, {language});
                              integrator.GetDefaultSettings()
                                  .GetOptionFeature(FeatureId(kPdl))
                                  .SetValue(ValueId(language));
                          }),
                &host) {}

    // Sets the value as a user's choice would, so whatever reacts to a change of the setting has
    // run when this returns.
    void Choose(char const* setting, char const* value) {
        model.services.GetOptionFeature(PathOf(setting)).SetValue(CKString(value));
    }
    // Joins the three values in the order graphics mode, font download, print optimisation, each
    // followed by a space. The expected texts therefore end in a space, and a setting without a
    // value reads "unspecified".
    std::string GetDrawing() {
        std::string drawing;
        for (char const* setting :
             {"kdrv-ms-uni-graphics-mode", "kdrv-ms-uni-true-type-dl-option", "kdrv-ms-uni-print-opt"})
            drawing +=
                model.services.GetOptionFeature(PathOf(setting)).GetValue().GetValueName().ToUtf8() + " ";
        return drawing;
    }

    ProductData product;
    Host host;
    DataModel model;
};

}  // namespace

TEST(TonerSaverHandler, HasTheDriverDrawPagesThatSaveToner) {
    constexpr tagValueEnum kPcl5 = DrawingDriver::kPcl5, kPs = DrawingDriver::kPs;
    struct Case {
        char const* flags;
        tagValueEnum language;
        char const *saving, *usual;
    };
    // The drawing changes only if the product has the flag and the language is PCL 5. If either is
    // missing, the three settings never get a value, whether toner is saved or not.
    for (auto const& c :
         {Case{"pcl5-halftoning", kPcl5, "ms-raster ms-none ms-off ", "ms-vector ms-true-type ms-on "},
          {"pcl5-halftoning", kPs, "unspecified unspecified unspecified ",
           "unspecified unspecified unspecified "},
          {"", kPcl5, "unspecified unspecified unspecified ", "unspecified unspecified unspecified "}}) {
        DrawingDriver driver(c.flags, c.language);
        // Saving comes first, then none on the same driver, so the second comparison also shows
        // that the usual drawing is restored and not merely left as it was.
        for (auto const& [value, expected] : {std::pair("standard", c.saving), {"none", c.usual}}) {
            driver.Choose("toner-saver", value);
            EXPECT_EQ(driver.GetDrawing(), expected) << c.flags << " " << c.language << " " << value;
        }
    }
}

TEST(TonerSaverHandler, LeavesTheDrawingAloneThatComesBackWithIt) {
    DrawingDriver driver("pcl5-halftoning", DrawingDriver::kPcl5);
    // Has to come before the choices, as the undo further down needs the last of them recorded.
    driver.model.services.RecordTransactions();
    driver.Choose("toner-saver", "standard");
    // Saving has just set ms-raster; this overrides one of its three values. The drawing kept in
    // `chosen` is thus neither the saving one nor the usual one, and would be lost if the saver
    // were applied afresh.
    driver.Choose("kdrv-ms-uni-graphics-mode", "ms-vector");
    std::string const chosen = driver.GetDrawing();
    ByteBuffer const saved = driver.model.manager.ExportDataModelState();
    driver.Choose("toner-saver", "none");
    EXPECT_NE(driver.GetDrawing(), chosen);
    // Undoing brings toner-saver back to standard, which is a change of the setting but not a
    // choice by the user. If it were handled like one, the graphics mode would be ms-raster
    // instead of the ms-vector that is restored with it.
    driver.model.services.UndoLastTransaction();
    EXPECT_EQ(driver.GetDrawing(), chosen);

    driver.Choose("toner-saver", "none");
    // The second way back: the saved state replaces the current one as a whole, and again the
    // values that come with it must win over those the saver would set.
    driver.model.manager.ImportDataModelState(saved, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    EXPECT_EQ(driver.GetDrawing(), chosen);
    // Shows that restoring has not switched the reaction off for good: a direct choice after the
    // import changes the drawing as before.
    driver.Choose("toner-saver", "none");  // a choice again
    EXPECT_NE(driver.GetDrawing(), chosen);
}

}  // namespace drv
