// Paper sizes of a live model: their names and sides, the three sizes of a job, its scale, sizes of the user.
#include <gtest/gtest.h>

#include "base/exception.h"
#include "constraintengine/stating/constraintsintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/translators/attributebyteslisttranslator.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/testobserver.h"
#include "drvmodel/support/ticket.h"
#include "drvmodel/support/treetext.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kOption = FeatureNamed("kdrv-media-size-option");
constexpr tagFeatureEnum kSize = FeatureNamed("media-size");
constexpr tagFeatureEnum kX = FeatureNamed("x-dimension");
constexpr tagFeatureEnum kY = FeatureNamed("y-dimension");
constexpr tagFeatureEnum kOutput = FeatureNamed("kdrv-effective-col");
constexpr tagFeatureEnum kApplication = FeatureNamed("kdrv-application-col");
constexpr tagFeatureEnum kCover = FeatureNamed("cover-front");
constexpr tagFeatureEnum kBackCover = FeatureNamed("cover-back");
constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
constexpr tagFeatureEnum kSheet = FeatureNamed("job-sheets-col");  // its paper has no size
constexpr tagFeatureEnum kNamedPapers = FeatureNamed("media-col-database");
constexpr tagFeatureEnum kHonor = FeatureNamed("kdrv-honor-output-size");
constexpr tagFeatureEnum kScaling = FeatureNamed("kdrv-fit-force-to-page");
constexpr tagFeatureEnum kFitToNewSize = FeatureNamed("kdrv-fit-to-new-size");
constexpr tagFeatureEnum kName = FeatureNamed("kdrv-media-size-custom-name");
constexpr tagFeatureEnum kCustomWidth = FeatureNamed("kdrv-media-size-custom-width");
constexpr tagFeatureEnum kCustomLength = FeatureNamed("kdrv-media-size-custom-length");
constexpr tagFeatureEnum kCustomUnits = FeatureNamed("kdrv-media-size-custom-units");
constexpr tagValueEnum kLetter = ValueNamed(kOption, "na-letter");
constexpr tagValueEnum kLegal = ValueNamed(kOption, "na-legal");
constexpr tagValueEnum kA3 = ValueNamed(kOption, "iso-a3");
constexpr tagValueEnum kA4 = ValueNamed(kOption, "iso-a4");

// Gives the models a dictionary with the whole table, including A3, which the printers below don't
// list at first. Models hold on to a pointer to the host, so it has to outlive them; where two
// models share one, they share its sizes too.
struct Host final : ApplicationFeatureServicesBase {
    PageSizeDictionary sizes{nullptr, true};
    PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
};

// States a printer that offers letter, legal and A4 for the job, both covers and the first named
// paper. The features for application, output and honouring aren't stated here, though the tests
// use them: the model brings them along itself. Nothing is required, so the job's own media
// collection may stay empty.
void StatePrinter(SourceDataIntegratorInterfaces& integrator) {
    // Adds paper to one place: the collection, in it the name and the sides, and in the sides x
    // and y. An empty path means the job itself.
    auto const addMedia = [&](FeatureIdWithContext const& place) {
        Capabilities(integrator, place).Add(kMediaCollection);
        FeatureIdWithContext const media(place, kMediaCollection);
        Capabilities(integrator, media).Add(kSize).Add(kOption, {kLetter, kLegal, kA4});
        Capabilities(integrator, {media, kSize}).Add(kX).Add(kY);
    };
    Capabilities(integrator)
        .Add(kCover)
        .Add(kBackCover)
        .Add(kSheet)
        .Add(kNamedPapers)
        .Add(kScaling, {ValueNamed(kScaling, "no-scale"), ValueNamed(kScaling, "auto-scale")});
    Capabilities(integrator, Path(kSheet)).Add(kMediaCollection);
    Capabilities(integrator, Path(kSheet, kMediaCollection)).Add(FeatureNamed("media-type"));
    addMedia({});
    addMedia(Path(kCover));
    addMedia(Path(kBackCover));
    addMedia(Path(kNamedPapers, Item{0}));
}

// As most do.
void StatePrinterThatNeedsASize(SourceDataIntegratorInterfaces& integrator) {
    // Only the job's own paper becomes required; covers keep theirs optional. With this printer
    // the job's media collection shows the output size also where it equals that of the
    // application, which the other printer leaves unsaid.
    StatePrinter(integrator);
    Capabilities(integrator).Require(kMediaCollection);
    Capabilities(integrator, Path(kMediaCollection)).Require(kOption).Require(kSize);
}

// Holds one host and one live model, and reads and changes paper by its place. The helpers take
// the path to the place in front of the media collection; without arguments they mean the job's
// own paper.
class PaperSizes : public testing::Test {
protected:
    // Derived fixtures pass another description of the printer. The model is built here, so the
    // description has to be complete before a test begins.
    explicit PaperSizes(DataModel::Integrate statePrinter = StatePrinter)
        : model(std::move(statePrinter), &host) {}

    OptionFeatureRef Option(auto... path) { return model.services.GetOptionFeature(Path(path...)); }
    void Choose(char const* value, auto... path) { Option(path...).SetValue(CKString(value)); }
    // "iso-a4 210 x 297", or "- -" when nothing is said.
    std::string GetSize(auto... place) {
        // The name is read apart from the sides, since one can be there without the other:
        // "Mixed_Sizes -" has no sides and "- 210 x 297" no name.
        auto const media = model.services.GetListOfFeatures(Path(place..., kMediaCollection));
        ValueId const name = media.GetOptionFeature(FeatureId(kOption)).GetValue();
        Dimension x, y;
        // A size that is switched off can still hold its sides, as the end of the test of the
        // scale shows. It therefore has to be asked first whether it is specified.
        bool const hasSides = media.GetListOfFeatures(FeatureId(kSize)).IsSpecified() &&
                              media.GetDimensionFeature(Path(kSize, kX)).GetValue(x) &&
                              media.GetDimensionFeature(Path(kSize, kY)).GetValue(y);
        // Sides are written in whole millimetres: letter, 215.9 x 279.4 mm, becomes "216 x 279".
        auto const write = [](Dimension side) { return side.GetStringValue(kMillimetre).ToUtf8(); };
        return (name == ValueId() ? "-" : name.GetValueName().ToUtf8()) + ' ' +
               (hasSides ? write(x) + " x " + write(y) : "-");
    }
    void SetSides(double x, double y, auto... place) {
        // Both sides are changed as one step. Otherwise the model would react to a size that is
        // half old: from legal to A4 it would see 210 x 356 before 210 x 297, and judge the name
        // by that.
        MassSet massSet(model.services);
        model.services.GetDimensionFeature(Path(place..., kMediaCollection, kSize, kX))
            .SetValue(Dimension(x, kMillimetre));
        model.services.GetDimensionFeature(Path(place..., kMediaCollection, kSize, kY))
            .SetValue(Dimension(y, kMillimetre));
        // Sides in a collection that isn't specified don't count, so it is switched on before the
        // group is closed.
        model.services.GetListOfFeatures(Path(place..., kMediaCollection, kSize)).SetIsSpecified(true);
        massSet.Close();
    }
    std::string GetOffered(DataModel& offering) {
        std::vector<ValueId> values;
        // The capabilities are asked for the job's paper, not for that of the output or a cover. A
        // space follows each name, so a test can append "iso-a3 " to an earlier list to get the
        // expected one.
        offering.manager.GetCapabilitiesIntegrator().GetSupportedValueIds(Path(kMediaCollection, kOption),
                                                                          values);
        std::string names;
        for (ValueId const& value : values) names += value.GetValueName().ToUtf8() + ' ';
        return names;
    }

    // Declared before the model, and so made before it and destroyed after it. The model keeps the
    // address that the constructor hands over.
    Host host;
    DataModel model;
};

// The same tests' helpers, with a printer that has to be told a size.
class RequiredPaperSizes : public PaperSizes {
protected:
    RequiredPaperSizes() : PaperSizes(StatePrinterThatNeedsASize) {}
};

}  // namespace

TEST_F(PaperSizes, NameAndSidesFollowEachOther) {
    // A name brings its sides along: legal is 8.5 x 14 inches, or 215.9 x 355.6 mm.
    Choose("na-legal", kCover, kMediaCollection, kOption);
    EXPECT_EQ(GetSize(kCover), "na-legal 216 x 356");
    SetSides(210, 297, kCover);
    EXPECT_EQ(GetSize(kCover), "iso-a4 210 x 297");
    SetSides(123, 234, kCover);  // no size has these
    // When no size fits, the last name is kept and the sides are what was set, so a name alone
    // doesn't tell how large the paper is.
    EXPECT_EQ(GetSize(kCover), "iso-a4 123 x 234");

    // Two sizes are 176 x 250 mm: the one that is chosen stays.
    for (char const* const name : {"iso-b5", "iso-b5-envelope-b5"}) {
        Choose(name, kCover, kMediaCollection, kOption);
        // 176.1 still counts as 176 mm. Both B5 sizes fit, so a search that took the first match
        // would rename one of them.
        SetSides(176.1, 250, kCover);
        EXPECT_EQ(GetSize(kCover), std::string(name) + " 176 x 250");
    }

    Choose("Mixed_Sizes", kCover, kMediaCollection, kOption);
    EXPECT_EQ(GetSize(kCover), "Mixed_Sizes -");
    SetSides(210, 297, kCover);
    // Without its sides the paper of a cover loses the name as well, while the output below falls
    // back to mixed sizes and keeps a name.
    model.services.GetListOfFeatures(Path(kCover, kMediaCollection, kSize)).SetIsSpecified(false);
    EXPECT_EQ(GetSize(kCover), "- -");
    // The output has to have a size.
    model.services.GetListOfFeatures(Path(kOutput, kMediaCollection, kSize)).SetIsSpecified(false);
    EXPECT_EQ(GetSize(kOutput), "Mixed_Sizes -");

    Choose("iso-a4", kNamedPapers, Item{0}, kMediaCollection, kOption);
    // The papers in the database aren't kept in step: choosing a name there gives no sides.
    EXPECT_EQ(GetSize(kNamedPapers, Item{0}), "iso-a4 -");
    // The printer states no size for this paper, so A4's sides don't lead to a name.
    SetSides(210, 297, kSheet);
    EXPECT_EQ(GetSize(kSheet), "- 210 x 297");

    // Paper without a name keeps having none.
    Choose("KelvoCustom", kCover, kMediaCollection, kOption);
    // These are the sides of A4, but the paper without a name was chosen on purpose and isn't
    // renamed.
    SetSides(210, 297, kCover);
    EXPECT_EQ(GetSize(kCover), "KelvoCustom 210 x 297");
}

TEST_F(PaperSizes, APageIsPrintedOnWhatADialogShows) {
    // A cover has an output collection of its own within it. The size is set there and read from
    // the cover's paper, and further down the other way round, so both directions are covered.
    Choose("na-legal", kCover, kOutput, kMediaCollection, kOption);
    EXPECT_EQ(GetSize(kCover), "na-legal 216 x 356");
    std::string const ticket = WriteTicket(model.services);
    Choose("iso-a4", kCover, kMediaCollection, kOption);
    EXPECT_EQ(GetSize(kCover, kOutput), "iso-a4 210 x 297");
    // The cover is taken away before the ticket is read, so the legal size can only come from the
    // ticket, and has to reach both collections.
    Choose("cover-none", FeatureNamed("kdrv-cover-options"));
    ReadTicket(model.services, ticket);
    EXPECT_EQ(GetSize(kCover), "na-legal 216 x 356");
    EXPECT_EQ(GetSize(kCover, kOutput), "na-legal 216 x 356");
}

TEST_F(PaperSizes, AnApplicationMayUseSizesThatThePrinterDoesNotList) {
    // Read before the choice, to show that A3 is added behind the sizes that were offered already.
    std::string const offered = GetOffered(model);
    Choose("iso-a3", kApplication, kMediaCollection, kOption);
    EXPECT_EQ(GetSize(kOutput), "iso-a3 297 x 420");
    EXPECT_EQ(GetOffered(model), offered + "iso-a3 ");
    // The choice also reaches the dictionary of the host, where the type tells such a size from
    // those that the printer lists itself.
    EXPECT_EQ(host.sizes.GetPageSizeEntryRef(kA3).GetType(), PAGE_SIZE_TYPE_TRANSIENT);
}

// Walks one model through a series of changes. The rows build on each other: each begins with the
// sizes that the row before has left, so a row can't be moved or left out without working out
// those after it again.
TEST_F(PaperSizes, TheThreeSizesOfAJobStayConsistent) {
    // What is changed, and then the sizes of application, output and media collection, and whether the output
    // keeps its size.
    struct Case {
        // A key of the settings below, and the value it gets. An empty value switches the setting
        // off instead.
        char const* changed;
        char const* value;
        // The expected sizes; an empty one means that nothing is specified there.
        char const *application, *output, *plain;
        bool isHonored;
    };
    std::map<std::string, FeatureIdWithContext> const settings{
        {"application", Path(kApplication, kMediaCollection, kOption)},
        {"output", Path(kOutput, kMediaCollection, kOption)},
        {"plain", Path(kMediaCollection, kOption)},
        {"honor", Path(kHonor)},
        {"scaling", Path(kScaling)}};
    auto const get = [&](char const* name) {
        return model.services.GetOptionFeature(settings.at(name)).GetValue();
    };
    for (auto const& c : {
             // The output follows the application unless it is honoured, and the plain size is
             // left out while both are equal and nothing is scaled. In the second row legal is
             // chosen for the output, so the printer is told legal and the application keeps A4.
             // In the seventh the output is honoured and stays A4 when the application turns to
             // legal. Taking the plain size away in the eighth gives the output back to the
             // application and ends the honouring. With scaling on, the plain size is said even
             // where it is equal.
             Case{"application", "iso-a4", "iso-a4", "iso-a4", "", false},
             {"output", "na-legal", "iso-a4", "na-legal", "na-legal", false},
             {"application", "KelvoCustom", "KelvoCustom", "KelvoCustom", "KelvoCustom", false},
             {"application", "na-letter", "na-letter", "na-letter", "", false},
             {"plain", "iso-a4", "na-letter", "iso-a4", "iso-a4", false},
             {"honor", "honor-last-output-size-true", "na-letter", "iso-a4", "iso-a4", true},
             {"application", "na-legal", "na-legal", "iso-a4", "iso-a4", true},
             {"plain", "", "na-legal", "na-legal", "", false},
             {"scaling", "auto-scale", "na-legal", "na-legal", "na-legal", false},
             {"output", "na-letter", "na-legal", "na-letter", "na-letter", false},
             {"output", "na-legal", "na-legal", "na-legal", "na-legal", false},
             {"plain", "", "na-legal", "na-legal", "na-legal", false},
             {"honor", "honor-last-output-size-true", "na-legal", "na-legal", "na-legal", true},
             {"scaling", "no-scale", "na-legal", "na-legal", "na-legal", true},
             {"application", "iso-a4", "iso-a4", "na-legal", "na-legal", true},
             {"honor", "honor-last-output-size-false", "iso-a4", "na-legal", "na-legal", false},
             {"application", "na-letter", "na-letter", "na-letter", "", false},
             {"scaling", "auto-scale", "na-letter", "na-letter", "na-letter", false},
             {"output", "Mixed_Sizes", "Mixed_Sizes", "Mixed_Sizes", "Mixed_Sizes", false},
         }) {
        // Names the change in the report, as a failure in a later row may stem from an earlier
        // one.
        SCOPED_TRACE(testing::Message() << c.changed << " becomes " << c.value);
        OptionFeatureRef changed = model.services.GetOptionFeature(settings.at(c.changed));
        if (*c.value)
            changed.SetValue(CKString(c.value));
        else
            changed.SetIsSpecified(false);
        for (auto const& [name, size] :
             {std::pair("application", c.application), {"output", c.output}, {"plain", c.plain}})
            EXPECT_EQ(get(name), *size ? ValueId(kOption, size) : ValueId()) << name;
        // A setting without a value counts as not honoured too, since only the one value is
        // compared.
        EXPECT_EQ(get("honor") == ValueId(ValueNamed(kHonor, "honor-last-output-size-true")), c.isHonored);
    }
}

TEST_F(PaperSizes, ObserversHearOfThePaperThatANewCoverStartsWith) {
    TestObserver observer;
    // The observer is registered for a path that has no value yet: the cover gets its output paper
    // only by the choice below.
    model.services.RegisterObserver(observer, SETTINGS_CURRENT,
                                    Path(kCover, kOutput, kMediaCollection, kOption),
                                    FEAT_CHANGE_VALUE_CHANGED, OBSERVER_PRIORITY_FEATURE_DEFAULT);
    Choose("na-legal", kCover, kMediaCollection, kOption);
    EXPECT_TRUE(Option(kCover, kOutput, kMediaCollection, kOption).IsSpecified());
    // One call, not one for a size the cover starts with and a second for legal.
    EXPECT_EQ(observer.told.size(), 1u);
}

TEST_F(PaperSizes, OneUndoGivesBackAllThatFollowedFromAChoice) {
    // The whole of the current settings is compared as text, so a side effect that undo forgets
    // shows wherever it is.
    auto const getText = [&] { return ToText(model.manager.GetCurrentSettingsRef().GetListOfAttributes()); };
    // Recording has to be on before the first choice, or there would be no transaction to take
    // back.
    model.services.RecordTransactions();
    // Makes one choice and takes it back with a single undo. The check in between makes sure that
    // the choice did change something; otherwise an undo that does nothing would pass.
    auto const chooseAndUndo = [&](tagFeatureEnum place) {
        std::string const before = getText();
        Choose("na-legal", place, kMediaCollection, kOption);
        EXPECT_NE(getText(), before);
        model.services.UndoLastTransaction();
        EXPECT_EQ(getText(), before);
    };
    for (tagFeatureEnum const place : {kOutput, kApplication, kCover}) chooseAndUndo(place);

    // The application has chosen one size since the output sizes were mixed.
    Choose("Mixed_Sizes", kOutput, kMediaCollection, kOption);
    Choose("honor-last-output-size-true", kHonor);
    Choose("na-letter", kApplication, kMediaCollection, kOption);
    // The output has been mixed and the application has letter by now, so undo has to bring back
    // two different sizes.
    chooseAndUndo(kOutput);

    // An output size that is to stay, and is the application's now.
    Choose("na-letter", kOutput, kMediaCollection, kOption);
    Choose("honor-last-output-size-true", kHonor);
    for (tagFeatureEnum const place : {kOutput, kApplication}) chooseAndUndo(place);
}

TEST_F(PaperSizes, ComeBackAsTheyWereStored) {
    auto const getTranslator = [](DataModel& translated) {
        return translated.services.GetAttributeBytesListTranslator(FPE_ALL_FEATURES, IOECONTEXT_INCLUSIVE,
                                                                   IOEFE_INCLUSIVE);
    };
    // Sets up what a plain replay of choices would lose: an output that differs from the
    // application and is to stay, and a cover called A4 that measures 123 x 234.
    Choose("honor-last-output-size-true", kHonor);
    Choose("na-legal", kOutput, kMediaCollection, kOption);
    Choose("iso-a4", kCover, kMediaCollection, kOption);
    SetSides(123, 234, kCover);
    std::string const output = GetSize(kOutput), plain = GetSize(), cover = GetSize(kCover);
    auto const stored = getTranslator(model)->ExportSettings();
    // Changes all three before the import, so that nothing passes just because it was left alone.
    Choose("honor-last-output-size-false", kHonor);
    Choose("iso-a4", kApplication, kMediaCollection, kOption);
    Choose("na-letter", kCover, kMediaCollection, kOption);
    getTranslator(model)->ImportSettings(stored, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    EXPECT_EQ(GetSize(kOutput), output);
    EXPECT_EQ(GetSize(), plain);
    EXPECT_EQ(GetSize(kCover), cover);

    // Also a size that is to stay whatever the application does, and is the application's now.
    Choose("na-legal", kApplication, kMediaCollection, kOption);
    // Output and application are both legal now. While settings are replaced one by one, equal
    // sizes must not be taken for a reason to end the honouring.
    Choose("honor-last-output-size-true", kHonor);
    getTranslator(model)->ImportSettings(getTranslator(model)->ExportSettings(),
                                         E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    EXPECT_EQ(Option(kHonor).GetValue(), ValueId(ValueNamed(kHonor, "honor-last-output-size-true")));
}

TEST_F(PaperSizes, SavedSettingsPrintOnTheSizeOfTheApplication) {
    MassSet massSet(model.services);  // as an import that has not told its changes yet
    // The application comes first, as its choice would otherwise take the output along.
    Choose("na-legal", kApplication, kMediaCollection, kOption);
    Choose("iso-a4", kOutput, kMediaCollection, kOption);
    model.services.ProcessEvent(EventNotification(EVENT_POST_IMPORT_SAVED_SETTINGS_PRE_NOTIFICATION));
    // The name has to be right at once, within the open group. The sides are checked only after it
    // is closed, when the changes have been told.
    EXPECT_EQ(Option(kOutput, kMediaCollection, kOption).GetValue(), ValueId(kLegal));
    massSet.Close();
    EXPECT_EQ(GetSize(kOutput), "na-legal 216 x 356");
}

// The ticket gives sides only, and the name has to be found from them. The model is reused, so
// each ticket meets the size of the one before.
TEST_F(RequiredPaperSizes, ComeFromATicketAlsoWithoutAName) {
    struct Case {
        int width, length;  // mm
        char const* size;
    };
    // 210 x 200 has the width of A4 but not its length, and must stay without a name. The last
    // case changes only the length and becomes A4.
    for (auto const& c : {Case{150, 200, "KelvoCustom 150 x 200"},
                          {210, 200, "KelvoCustom 210 x 200"},
                          {210, 297, "iso-a4 210 x 297"}}) {
        std::string const ticket =
            "<kpif version='1.0' vrax-version='2.07'><job-template-attributes><media-col syntax='collection'>"
            "<media-size syntax='collection'><x-dimension syntax='integer'>" +
            std::to_string(c.width * 100) + "</x-dimension><y-dimension syntax='integer'>" +
            std::to_string(c.length * 100) +
            "</y-dimension></media-size></media-col></job-template-attributes></kpif>";
        ReadTicket(model.services, ticket);
        EXPECT_EQ(GetSize(kOutput), c.size);
    }
}

// A preset that was made for a document of another size.
TEST_F(RequiredPaperSizes, FollowTheApplicationAfterALoadAndAReset) {
    for (char const* const name : {"iso-a4", "na-legal", "Mixed_Sizes"}) {
        SCOPED_TRACE(name);
        // A second model plays the one that has made the preset. It is new in each round, so the
        // size under test is the only choice in it.
        DataModel saved(StatePrinterThatNeedsASize, &host);
        auto const getTranslator = [](DataModel& translated) {
            return translated.services.GetAttributeBytesListTranslator(FPE_SAVED_SETTINGS_DOCUMENT_FEATURES,
                                                                       IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE);
        };
        auto const expectLetter = [&] {
            EXPECT_EQ(GetSize(), "na-letter 216 x 279");
            EXPECT_EQ(GetSize(kOutput), "na-letter 216 x 279");
        };
        saved.services.GetOptionFeature(Path(kOutput, kMediaCollection, kOption)).SetValue(CKString(name));
        // The document's size is there before the preset is loaded, and is what has to win.
        Choose("na-letter", kApplication, kMediaCollection, kOption);
        MassSet massSet(model.services);
        getTranslator(model)->ImportSettings(getTranslator(saved)->ExportSettings(),
                                             E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
        // Sent after the import and before the group is closed: at this point the output is put
        // back to the application's size, before anything is told of the preset's.
        model.services.ProcessEvent(EventNotification(EVENT_POST_IMPORT_SAVED_SETTINGS_PRE_NOTIFICATION));
        massSet.Close();
        expectLetter();

        // The same for a reset, starting from an output that was chosen in this model. Mixed sizes
        // change the application as well, so there letter has to be brought back first.
        Choose(name, kOutput, kMediaCollection, kOption);
        model.services.ProcessEvent(EventNotification(EVENT_DRIVER_DEFAULT_ALL));
        expectLetter();
    }
}

TEST_F(RequiredPaperSizes, FollowADocumentWhoseSizeHasNoName) {
    model.services.RecordTransactions();
    // Has the same sides as the document in the first round. A document that says it has no name
    // has to keep saying so, even when a size in the dictionary fits.
    host.sizes.AddCustomSize("Card", Dimension(200, kMillimetre), Dimension(300, kMillimetre), kMillimetres,
                             0);
    auto const chooseCard = [&] { Choose("custom_size[Card]", kOutput, kMediaCollection, kOption); };
    chooseCard();
    // 200 equals the card, 180 and 190 fit nothing that the test has added. From 190 on the
    // document is mixed first, and the second time its sides are the very ones it had before.
    for (int const width : {200, 180, 190, 190}) {  // the last one also has the sides from before mixed sizes
        if (width == 190) Choose("Mixed_Sizes", kApplication, kMediaCollection, kOption);
        // A document states name and sides together, so they are set in one group and the model
        // sees only the finished size.
        MassSet massSet(model.services);
        Choose("KelvoCustom", kApplication, kMediaCollection, kOption);
        for (auto const& [side, length] : {std::pair(kX, width), {kY, 300}})
            model.services.GetDimensionFeature(Path(kApplication, kMediaCollection, kSize, side))
                .SetValue(Dimension(length, kMillimetre));
        massSet.Close();
        std::string const size = "KelvoCustom " + std::to_string(width) + " x 300";
        EXPECT_EQ(GetSize(kOutput), size);
        EXPECT_EQ(GetSize(), size);
        chooseCard();
        // Undo has to give back sides as well as the missing name, since "KelvoCustom" alone
        // doesn't tell them.
        model.services.UndoLastTransaction();
        EXPECT_EQ(GetSize(kOutput), size);
        // Makes output and document differ again, so that the next round shows the output
        // following and not just staying.
        Choose("iso-a4", kOutput, kMediaCollection, kOption);  // for this document alone
    }
}

// As while the job has its paper by name.
TEST_F(RequiredPaperSizes, FollowTheApplicationAlsoWhilePaperIsPutAside) {
    // Switches the paper of the job and of the output off or on together. As they are in one
    // group, the model doesn't react to a state in which only one of them is gone.
    auto const putAside = [&](bool isAside) {
        MassSet massSet(model.services);
        for (FeatureIdWithContext const& media : {Path(kMediaCollection), Path(kOutput, kMediaCollection)})
            model.services.GetListOfFeatures(media).SetIsSpecified(!isAside);
        massSet.Close();
    };
    constexpr char const *kKept = "honor-last-output-size-true", *kFollowing = "honor-last-output-size-false";
    struct Case {
        char const *honor, *application, *printed, *honorAfterwards;
    };
    // While the paper is away the application changes, and the return has to catch up. A following
    // output takes letter or mixed sizes, an honoured one keeps legal. In the third case the
    // application has arrived at legal itself: nothing is left to be kept, and the honouring ends.
    for (auto const& c : {Case{kFollowing, "na-letter", "na-letter 216 x 279", kFollowing},
                          {kKept, "na-letter", "na-legal 216 x 356", kKept},
                          {kKept, "na-legal", "na-legal 216 x 356", kFollowing},
                          {kFollowing, "Mixed_Sizes", "Mixed_Sizes -", kFollowing}}) {
        SCOPED_TRACE(testing::Message() << c.honor << ", " << c.application);
        // The order matters: an output that follows would lose legal again if the application were
        // set after it.
        Choose("iso-a4", kApplication, kMediaCollection, kOption);
        Choose("na-legal", kOutput, kMediaCollection, kOption);
        Choose(c.honor, kHonor);
        putAside(true);
        Choose(c.application, kApplication, kMediaCollection, kOption);
        putAside(false);
        EXPECT_EQ(GetSize(kOutput), c.printed);
        EXPECT_EQ(GetSize(), c.printed);
        EXPECT_EQ(Option(kHonor).GetValue(), ValueId(kHonor, c.honorAfterwards));
    }
}

// The ticket says something else, such as how many copies.
TEST_F(RequiredPaperSizes, FollowTheApplicationAfterATicketWithoutASize) {
    // A ticket without a media collection and one with an empty collection have to lead to the
    // same result.
    for (char const* const media : {"", "<media-col syntax='collection'/>"}) {
        Choose("na-letter", kApplication, kMediaCollection, kOption);
        Choose("na-legal", kOutput, kMediaCollection, kOption);
        Choose("honor-last-output-size-true", kHonor);
        ReadTicket(model.services,
                   std::string("<kpif version='1.0' vrax-version='2.07'><job-template-attributes>") + media +
                       "</job-template-attributes></kpif>");
        // Fills in what the printer requires and the ticket didn't say. The size that comes in
        // here has to be the document's letter, not the legal that was honoured before, and the
        // honouring ends with it.
        model.services.ExecuteCapabilitiesValidationOnCurrentSettings(
            ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
        EXPECT_EQ(GetSize(), "na-letter 216 x 279");
        EXPECT_EQ(GetSize(kOutput), "na-letter 216 x 279");
        EXPECT_EQ(Option(kHonor).GetValue(), ValueId(kHonor, "honor-last-output-size-false"));
    }
}

// Who is printed on it already, gives way no less.
TEST(RulesOnASize, HoldForTheSizeOfATicketAlsoWhereTheJobHasIt) {
    constexpr tagFeatureEnum kBin = FeatureNamed("output-bin");
    constexpr tagValueEnum kAutomatic = ValueNamed(kBin, "automatic"), kMain = ValueNamed(kBin, "main");
    Host host;
    // With A4 the ticket changes the output, with A3 it changes nothing about the size. The rule
    // has to be applied in both cases.
    for (char const* const before : {"iso-a4", "iso-a3"}) {
        DataModel model(
            [&](SourceDataIntegratorInterfaces& integrator) {
                StatePrinterThatNeedsASize(integrator);
                Capabilities(integrator).Add(kBin, {kAutomatic, kMain});
                // The common description doesn't list A3, so it is added for the rule to be about
                // an offered size.
                Capabilities(integrator, Path(kMediaCollection)).Add(kOption, {kA3});
                integrator.GetDefaultSettings()
                    .GetOptionFeature(FeatureId(kBin))
                    .SetValue(ValueId(kAutomatic));
                // When the output is A3 the bin may not be "main". The ticket asks for both, so
                // one has to give way: the size stays and the bin goes to "automatic", the only
                // other value.
                integrator.GetConstraintsIntegrator().AddConstraintDefinition(
                    MakeShared<ConstraintMkIIDefinition>(
                        Condition(ConstrainableFeature(kOption, Path(kOutput, kMediaCollection)), EQUAL_TO,
                                  kA3),
                        Condition(ConstrainableFeature(kBin), NOT_EQUAL_TO, kMain), ConstraintMkIIOptions()));
            },
            &host);
        auto const get = [&](auto... path) {
            return model.services.GetOptionFeature(Path(path...)).GetValue();
        };
        model.services.GetOptionFeature(Path(kApplication, kMediaCollection, kOption))
            .SetValue(CKString(before));
        ValueId const kept(ValueNamed(kHonor, "honor-last-output-size-true"));
        model.services.GetOptionFeature(Path(kHonor)).SetValue(kept);
        // The sides are in hundredths of a millimetre: 29700 x 42000 is A3. The size comes before
        // the bin in the ticket.
        ReadTicket(model.services,
                   "<kpif version='1.0' vrax-version='2.07'><job-template-attributes><media-col "
                   "syntax='collection'><media-size syntax='collection'><x-dimension syntax='integer'>29700"
                   "</x-dimension><y-dimension syntax='integer'>42000</y-dimension></media-size></media-col>"
                   "<output-bin syntax='keyword'>main</output-bin></job-template-attributes></kpif>");
        EXPECT_EQ(get(kOutput, kMediaCollection, kOption), ValueId(kA3)) << before;
        EXPECT_EQ(get(kBin), ValueId(kAutomatic)) << before;
        EXPECT_EQ(get(kHonor), kept) << before;
    }
}

TEST_F(RequiredPaperSizes, FollowTheSidesOfTheOutputUntilAReset) {
    Choose("iso-a4", kApplication, kMediaCollection, kOption);
    // Neither a paper without a name nor A4 is renamed when its sides are changed to some that no
    // size has.
    for (std::string const name : {"KelvoCustom", "iso-a4"}) {
        Choose(name.c_str(), kOutput, kMediaCollection, kOption);
        // The sides are set one after the other without a group, so the model also goes through a
        // size with only the new width.
        for (auto const& [side, length] : {std::pair(kX, 130), {kY, 200}})
            model.services.GetDimensionFeature(Path(kOutput, kMediaCollection, kSize, side))
                .SetValue(Dimension(length, kMillimetre));
        EXPECT_EQ(GetSize(kOutput), name + " 130 x 200");
        EXPECT_EQ(GetSize(), name + " 130 x 200");
        // The reset drops the sides too: even where the name was A4 all along, the output has to
        // measure 210 x 297 again.
        model.services.ProcessEvent(EventNotification(EVENT_DRIVER_DEFAULT_ALL));
        EXPECT_EQ(GetSize(kOutput), "iso-a4 210 x 297");
    }
}

// The document's size still has the same name.
TEST_F(PaperSizes, PrintersThatNeedNoneAreToldOneWithOtherSides) {
    Choose("iso-a4", kApplication, kMediaCollection, kOption);
    // Only the width is set and the length stays 297. A comparison by name alone would find output
    // and document equal and leave the plain size out.
    model.services.GetDimensionFeature(Path(kOutput, kMediaCollection, kSize, kX))
        .SetValue(Dimension(130, kMillimetre));
    EXPECT_EQ(GetSize(kOutput), "iso-a4 130 x 297");
    EXPECT_EQ(GetSize(), "iso-a4 130 x 297");
}

// Mixed sizes that the document itself has said are a fact about the document, so a reset doesn't
// touch them. The next test has them chosen for the output instead.
TEST_F(PaperSizes, AResetLeavesADocumentOfMixedSizes) {
    Choose("Mixed_Sizes", kApplication, kMediaCollection, kOption);
    model.services.ProcessEvent(EventNotification(EVENT_DRIVER_DEFAULT_ALL));
    EXPECT_EQ(GetSize(kApplication), "Mixed_Sizes -");
    EXPECT_EQ(GetSize(kOutput), "Mixed_Sizes -");
}

TEST_F(PaperSizes, AResetTakesBackMixedSizes) {
    std::string const sizes = GetSize(kOutput) + GetSize(kApplication);
    // This choice also makes the application mixed. The model has to remember what the application
    // had before, or the reset could not bring it back.
    Choose("Mixed_Sizes", kOutput, kMediaCollection, kOption);
    EXPECT_EQ(GetSize(kApplication), "Mixed_Sizes -");
    model.services.ProcessEvent(EventNotification(EVENT_DRIVER_DEFAULT_ALL));
    EXPECT_EQ(GetSize(kOutput) + GetSize(kApplication), sizes);
}

// Also where they were taken back, and where the document's size has no name.
TEST_F(PaperSizes, AResetAfterMixedSizesPrintsOnTheSizeOfTheDocument) {
    for (auto const& [name, size] :
         {std::pair("na-legal", "na-legal 216 x 356"), {"KelvoCustom", "KelvoCustom 180 x 300"}})
        for (char const* const next : {"Mixed_Sizes", "iso-a4"}) {
            Choose(name, kApplication, kMediaCollection, kOption);
            // This value has no sides of its own, so the document gets 180 x 300, which must
            // survive being mixed. The comparison goes through a string because two char pointers
            // would be compared by address.
            if (name == std::string("KelvoCustom")) SetSides(180, 300, kApplication);
            Choose("Mixed_Sizes", kOutput, kMediaCollection, kOption);
            EXPECT_EQ(GetSize(kApplication), "Mixed_Sizes -");
            Choose(next, kOutput, kMediaCollection, kOption);
            model.services.ProcessEvent(EventNotification(EVENT_DRIVER_DEFAULT_ALL));
            // Both are checked with name and sides: the reset has to restore the application first
            // and then let the output follow it.
            EXPECT_EQ(GetSize(kApplication), size) << next;
            EXPECT_EQ(GetSize(kOutput), size) << next;
        }
}

// Descriptions are made for all regions, and say one usual size.
TEST(PaperOfANewJob, HasTheSizeOfTheDocument) {
    struct Case {
        char const* offered;
        std::vector<ValueId> sizes;
        char const* size;  // in a region of A4
    };
    // The defaults say letter both times. Where A4 is offered the job starts with A4, the usual
    // size of the region; where it isn't, the offered letter stays.
    for (auto const& c : {Case{"both", {ValueId(kLetter), ValueId(kA4)}, "iso-a4"},
                          Case{"the other region's", {ValueId(kLetter)}, "na-letter"}}) {
        SCOPED_TRACE(c.offered);
        Host host;
        DataModel model(
            [&](SourceDataIntegratorInterfaces& integrator) {
                StatePrinterThatNeedsASize(integrator);
                // Replaces the list of the common description. If the sizes were merged, A4 would
                // be offered in the second case too.
                integrator.GetCapabilitiesIntegrator().AddOptionsCapability(Path(kMediaCollection, kOption),
                                                                            c.sizes, kReplaceItems);
                auto const paper = integrator.GetDefaultSettings().GetListOfFeatures(kMediaCollection);
                // States name and sides alike, as a description does, so the sides have to give
                // way to those of A4 together with the name.
                paper.GetOptionFeature(kOption).SetValue(ValueId(kLetter));
                paper.GetDimensionFeature(Path(kSize, kX)).SetValue(Dimension(8.5, kInch));
                paper.GetDimensionFeature(Path(kSize, kY)).SetValue(Dimension(11, kInch));
            },
            &host);
        auto const get = [&](auto... path) {
            return model.services.GetOptionFeature(Path(path..., kMediaCollection, kOption))
                .GetValue()
                .GetValueName()
                .ToUtf8();
        };
        EXPECT_EQ(get(kApplication), c.size);
        EXPECT_EQ(get(kOutput), c.size);
        EXPECT_EQ(get(), c.size);
    }
}

// The scale is the smaller of the two ratios between output and application, in percent, so that
// the page fits both ways. Letter on A4 gives 210 / 215.9 = 0.973 and 297 / 279.4 = 1.063, hence
// 97.
TEST_F(PaperSizes, TheScaleIsThatOfTheSmallerSide) {
    auto scale = model.services.GetIntegerFeature(Path(FeatureNamed("kdrv-scaling-fit-to")));
    // Keeps the output from following the application while the cases change one after the other.
    Choose("honor-last-output-size-true", kHonor);
    Choose("auto-scale", kScaling);
    host.sizes.AddCustomSize("Nothing", Dimension(), Dimension(), kMillimetres, 0);
    struct Case {
        char const *application, *output;
        int percent;
    };
    // A4 on letter is held back by the length, 279.4 / 297 = 0.94, and A4 on A3 gives 141 by both
    // sides. A size without sides must not lead to a scale of nothing and gives 100. It is
    // followed by letter on A4 again, so that the 97 kept for mixed sizes is known.
    for (auto const& c : {Case{"na-letter", "iso-a4", 97},
                          {"iso-a4", "na-letter", 94},
                          {"iso-a4", "iso-a3", 141},
                          {"iso-a4", "custom_size[Nothing]", 100},
                          {"na-letter", "iso-a4", 97},
                          {"na-letter", "Mixed_Sizes", 97}}) {  // stays
        Choose(c.application, kApplication, kMediaCollection, kOption);
        Choose(c.output, kOutput, kMediaCollection, kOption);
        // Starts at 0, which no case expects, so a scale without a value fails.
        std::int32_t percent = 0;
        scale.GetValue(percent);
        EXPECT_EQ(percent, c.percent) << c.application << " on " << c.output;
    }

    // An application size that comes back has the sides that it had.
    auto application = model.services.GetListOfFeatures(Path(kApplication, kMediaCollection, kSize));
    // Switched off while the output becomes A3, then on again. The result is 297 / 215.9 = 1.376,
    // so letter's sides were still there, although the mixed output had made the application mixed
    // as well.
    application.SetIsSpecified(false);
    Choose("iso-a3", kOutput, kMediaCollection, kOption);
    application.SetIsSpecified(true);
    std::int32_t percent = 0;
    scale.GetValue(percent);
    EXPECT_EQ(percent, 138);
}

// Follows the choice of a new size through its life: which printers have it, how it and the output
// size move each other, what clears it, and what resets and tickets do to it.
TEST(FitToNewSize, IsTheOutputSizeOfPrintersThatLayOutPages) {
    Host host;
    // Layout, booklet and outlines are what this printer has beyond the common description, and
    // with them the model offers the choice.
    auto const state = [](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        Capabilities(integrator)
            .Add(FeatureNamed("kdrv-page-layout"))
            .Add(FeatureNamed("kdrv-booklet"))
            .Add(FeatureNamed("kdrv-page-layout-outlines"));
    };
    DataModel without(StatePrinter, &host), model(state, &host);
    EXPECT_FALSE(without.services.IsFeatureSupported(Path(kFitToNewSize)));
    auto choice = model.services.GetOptionFeature(Path(kFitToNewSize));
    auto output = model.services.GetOptionFeature(Path(kOutput, kMediaCollection, kOption));
    std::vector<ValueId> values;
    model.manager.GetCapabilitiesIntegrator().GetSupportedValueIds(Path(kFitToNewSize), values);
    EXPECT_NE(std::ranges::find(values, ValueId(kLegal)), values.end());

    // One choice sets three things: itself, the output size, and scaling, since pages laid out for
    // another size have to be fitted.
    choice.SetValue(ValueId(kLegal));
    EXPECT_EQ(output.GetValue(), ValueId(kLegal));
    EXPECT_EQ(model.services.GetOptionFeature(Path(kScaling)).GetValue(),
              ValueId(ValueNamed(kScaling, "auto-scale")));
    // The other direction: while there is a choice, it follows the output.
    output.SetValue(ValueId(kA4));
    EXPECT_EQ(choice.GetValue(), ValueId(kA4));
    for (char const* const noChoice : {"Mixed_Sizes", "KelvoCustom"}) {
        // The choice is set again in each round, as the round before has cleared it and an empty
        // one would prove nothing.
        choice.SetValue(ValueId(kA4));
        output.SetValue(CKString(noChoice));
        EXPECT_EQ(choice.GetValue(), ValueId()) << noChoice;
    }
    // Once cleared, the choice isn't brought back by an ordinary size of the output.
    output.SetValue(ValueId(kLegal));
    EXPECT_EQ(choice.GetValue(), ValueId());
    choice.SetValue(CKString("Mixed_Sizes"));  // are no new size
    EXPECT_EQ(choice.GetValue(), ValueId());
    // Paper that is chosen by its name takes no size until it is described again.
    auto paper = model.services.GetListOfFeatures(Path(kOutput, kMediaCollection));
    // Gives the paper sides that differ from legal, so that it can be seen below which ones it
    // comes back with.
    for (auto const& [side, length] : {std::pair(kX, 130), {kY, 200}})
        paper.GetDimensionFeature(Path(kSize, side)).SetValue(Dimension(length, kMillimetre));
    paper.SetIsSpecified(false);
    // While the paper is aside the choice stays empty, but legal isn't lost: when the paper
    // returns it has legal's length and not the 200 mm from before.
    choice.SetValue(ValueId(kLegal));
    EXPECT_EQ(choice.GetValue(), ValueId());
    paper.SetIsSpecified(true);
    Dimension length;
    EXPECT_TRUE(paper.GetDimensionFeature(Path(kSize, kY)).GetValue(length));
    EXPECT_EQ(length, host.sizes.GetPageSizeEntryRef(kLegal).GetLength());

    // An administrator may have chosen one for all new jobs.
    DataModel like(state, &host);
    like.services.GetOptionFeature(Path(kFitToNewSize)).SetValue(ValueId(kLegal));
    // Turns the settings as they are now, with the choice of legal, into the defaults that the
    // resets below go back to.
    like.manager.GetDefaultSettingsRef().MakeCurrentSettingsTheActiveDefaults(
        FPE_DEFAULT_SETTINGS_DOCUMENT_FEATURES);
    auto likeSize = like.services.GetOptionFeature(Path(kOutput, kMediaCollection, kOption));
    // The output starts as the default size, another one and mixed. After mixed sizes the
    // application has to be restored too, and in no case may it take over legal.
    for (char const* const before : {"na-legal", "na-letter", "Mixed_Sizes"}) {
        likeSize.SetValue(CKString(before));
        like.services.ProcessEvent(EventNotification(EVENT_DRIVER_DEFAULT_ALL));
        auto const get = [&](auto... path) {
            return like.services.GetOptionFeature(Path(path...)).GetValue();
        };
        EXPECT_EQ(get(kFitToNewSize), ValueId(kLegal)) << before;
        EXPECT_EQ(get(kOutput, kMediaCollection, kOption), ValueId(kLegal)) << before;
        EXPECT_EQ(get(kMediaCollection, kOption), ValueId(kLegal)) << before;
        EXPECT_EQ(get(kApplication, kMediaCollection, kOption), ValueId(kA4)) << before;
    }

    // Documents are printed on their own size again after a ticket without one.
    DataModel job(state, &host);
    auto const get = [&](auto... path) { return job.services.GetOptionFeature(Path(path...)); };
    get(kFitToNewSize).SetValue(ValueId(kLegal));
    // The ticket says nothing at all, yet it replaces the choice. The output then follows the
    // application to letter, which it wouldn't do if legal were still chosen.
    ReadTicket(job.services, "<kpif version='1.0' vrax-version='2.07'/>");
    get(kApplication, kMediaCollection, kOption).SetValue(ValueId(kLetter));
    EXPECT_EQ(get(kOutput, kMediaCollection, kOption).GetValue(), ValueId(kLetter));
}

namespace {

// The dialog for sizes of the user's own.
class CustomSizeDialog : public PaperSizes {
protected:
    using PaperSizes::PaperSizes;

    // Sends an event of the dialog together with the option it was opened for. The model changes
    // the size that is chosen there, and puts a saved one there.
    void Send(EventEnum event, auto... option) {
        model.services.ProcessEvent(EventWithFeatureNotification(event, Path(option...)));
    }
    // Fills in the fields as a user would. They belong to the job, whatever place the dialog was
    // opened for; the covers have their own fields for the sides.
    void Fill(char const* name, double width, double length) {
        model.services.GetStringFeature(Path(kName)).SetValue(name);
        model.services.GetDimensionFeature(Path(kCustomWidth)).SetValue(Dimension(width, kMillimetre));
        model.services.GetDimensionFeature(Path(kCustomLength)).SetValue(Dimension(length, kMillimetre));
        model.services.GetOptionFeature(Path(kCustomUnits)).SetValue(ValueId(kMillimetres));
    }
    // Opening comes before filling, as it puts proposals into the fields that would overwrite what
    // was entered. Saving also chooses the new size for the output.
    void Add(char const* name, double width, double length) {
        Send(EVENT_DRIVER_UI_CUSTOM_SIZE_ADD_INIT, kOutput, kMediaCollection, kOption);
        Fill(name, width, length);
        Send(EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_NEW, kOutput, kMediaCollection, kOption);
    }
    // Changes the size that the output has at this moment, so a test has to choose that size
    // first. A different name renames it.
    void Edit(char const* name, double width, double length) {
        Send(EVENT_DRIVER_UI_CUSTOM_SIZE_EDIT_INIT, kOutput, kMediaCollection, kOption);
        Fill(name, width, length);
        Send(EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_MODIFIED, kOutput, kMediaCollection, kOption);
    }
    // Returns what is in the name field, which after opening is the proposal or the name of the
    // edited size.
    CKString GetName() {
        CKString name;
        model.services.GetStringFeature(Path(kName)).GetValue(name);
        return name;
    }
    // As the next start finds them: "Poster 400 x 600, ..."
    static std::string GetStored() {
        std::string result;
        // A new dictionary reads the registry again, so the text shows what was stored and not
        // what the host of the test has in memory.
        PageSizeDictionary const sizes(nullptr, false);
        for (auto const* const size : sizes.GetPageSizeEntryRefs(PAGE_SIZE_TYPE_KELVO_CUSTOM))
            result += (result.empty() ? "" : ", ") + size->GetOverrideDisplayString().ToUtf8() + ' ' +
                      size->GetDefaultDisplayString().ToUtf8();
        return result;
    }
};

}  // namespace

TEST_F(CustomSizeDialog, KeepsNewAndChangedSizesForTheNextStart) {
    Send(EVENT_DRIVER_UI_CUSTOM_SIZE_ADD_INIT, kOutput, kMediaCollection, kOption);
    CKString const first = GetName();
    EXPECT_EQ(first.Right(2), " 1");
    // An empty name field saves the size under the proposed name, and the next proposal counts on
    // from there.
    Add("", 100, 200);
    EXPECT_EQ(GetSize(kOutput), "custom_size[" + first.ToUtf8() + "] 100 x 200");
    Send(EVENT_DRIVER_UI_CUSTOM_SIZE_ADD_INIT, kOutput, kMediaCollection, kOption);
    EXPECT_EQ(GetName().Right(2), " 2");
    Add("Poster", 400, 600);
    EXPECT_EQ(GetStored(), first.ToUtf8() + " 100 x 200 mm, Poster 400 x 600 mm");

    // Changed from the cover, it changes everywhere.
    Choose("custom_size[Poster]", kCover, kMediaCollection, kOption);
    // Opened for the output, which has had the poster since it was saved.
    Send(EVENT_DRIVER_UI_CUSTOM_SIZE_EDIT_INIT, kOutput, kMediaCollection, kOption);
    EXPECT_EQ(GetName(), "Poster");
    Edit("Placard", 500, 700);
    EXPECT_EQ(GetSize(kOutput), "custom_size[Placard] 500 x 700");
    // The cover wasn't touched by the dialog, but it uses the same size and has to get both the
    // new name and the new sides.
    EXPECT_EQ(GetSize(kCover), "custom_size[Placard] 500 x 700");
    EXPECT_EQ(GetStored(), first.ToUtf8() + " 100 x 200 mm, Placard 500 x 700 mm");

    Add("PLACARD", 510, 710);  // the registry tells no letters apart
    // A name that differs only in its letters' case replaces the size, which keeps its old
    // spelling and gets the new sides.
    EXPECT_EQ(GetSize(kOutput), "custom_size[Placard] 510 x 710");
    EXPECT_EQ(GetStored(), first.ToUtf8() + " 100 x 200 mm, Placard 510 x 710 mm");
    EXPECT_EQ(GetOffered(model).find("Poster"), std::string::npos);
    // A model made later with the same host has to offer the renamed size and must not know the
    // old name.
    DataModel next(StatePrinter, &host);
    EXPECT_EQ(GetOffered(next).find("Poster"), std::string::npos);
    EXPECT_NE(GetOffered(next).find("Placard"), std::string::npos);
}

// Also when the host knows one that fits better.
TEST(HostServices, FindTheBestSizeAmongThoseOffered) {
    Host host;
    auto const& letter = host.sizes.GetPageSizeEntryRef(kLetter);
    // Letter fits the wanted sides exactly but isn't among the offered ones, so the nearer of the
    // two, A4, has to be returned.
    PageSizeDictionary::Entries const offered{&host.sizes.GetPageSizeEntryRef(kA3),
                                              &host.sizes.GetPageSizeEntryRef(kA4)};
    EXPECT_EQ(host.GetBestMatchPageSize(letter.GetWidth(), letter.GetLength(), {}, offered), offered[1]);
    // An empty list doesn't mean that nothing is offered: the search then goes through the whole
    // dictionary and finds letter itself.
    EXPECT_EQ(host.GetBestMatchPageSize(letter.GetWidth(), letter.GetLength(), {}, {}), &letter);
}

TEST_F(CustomSizeDialog, CoversThatAreTheSameBothTakeASizeThatReplacesAnother) {
    Add("Card", 100, 200);
    Choose("cover-both-same", FeatureNamed("kdrv-cover-options"));
    Choose("custom_size[Card]", kCover, kOutput, kMediaCollection, kOption);
    // The front cover leaves the card before it is replaced, so the new sides can't arrive just
    // because the size was in use.
    Choose("iso-a4", kCover, kMediaCollection, kOption);
    Send(EVENT_DRIVER_UI_CUSTOM_SIZE_ADD_INIT, kBackCover, kMediaCollection, kOption);
    model.services.GetStringFeature(Path(kName)).SetValue("Card");
    // Name and sides are taken from different places: the name has one field for the job, while
    // width and length are those of the back cover.
    model.services.GetDimensionFeature(Path(kBackCover, kCustomWidth)).SetValue(Dimension(110, kMillimetre));
    model.services.GetDimensionFeature(Path(kBackCover, kCustomLength)).SetValue(Dimension(200, kMillimetre));
    // The name is taken, so the size is replaced instead of added. The dialog was open for the
    // back cover, and the front has to follow because both are to be the same.
    Send(EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_NEW, kBackCover, kMediaCollection, kOption);
    for (tagFeatureEnum const cover : {kCover, kBackCover})
        EXPECT_EQ(GetSize(cover), "custom_size[Card] 110 x 200") << cover;
}

TEST_F(CustomSizeDialog, NamesASizeOnlyWhereItIsEdited) {
    Choose("KelvoCustom", kCover, kMediaCollection, kOption);
    SetSides(100, 150, kCover);
    Choose("KelvoCustom", kOutput, kMediaCollection, kOption);
    // "KelvoCustom" isn't one size that several places share. Only the output, for which the
    // dialog was open, gets the name; the cover keeps its own sides.
    Edit("Poster", 400, 600);
    EXPECT_EQ(GetSize(kOutput), "custom_size[Poster] 400 x 600");
    EXPECT_EQ(GetSize(kCover), "KelvoCustom 100 x 150");
}

TEST_F(CustomSizeDialog, PaperThatWasPutAsideHasTheNewSides) {
    Add("Card", 100, 200);
    Choose("custom_size[Card]", kCover, kMediaCollection, kOption);
    // The cover is put aside as a whole, the others only with their paper.
    std::vector const places{Path(kMediaCollection), Path(kOutput, kMediaCollection), Path(kCover)};
    Choose("custom_size[Card]", kApplication, kMediaCollection, kOption);
    Choose("honor-last-output-size-true", kHonor);
    for (auto const& place : places) model.services.GetListOfFeatures(place).SetIsSpecified(false);
    // The first round keeps the name and changes the sides, the second changes the name. What is
    // put aside has to follow both, or it would come back with a size that is gone.
    for (char const* const name : {"Card", "Strip"}) {
        Send(EVENT_DRIVER_UI_CUSTOM_SIZE_EDIT_INIT, kApplication, kMediaCollection, kOption);
        Fill(name, 110, 210);
        Send(EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_MODIFIED, kApplication, kMediaCollection, kOption);
    }
    // Nothing is chosen between the edits and this point, so name and sides must have been brought
    // up to date while the paper was away.
    for (auto const& place : places) model.services.GetListOfFeatures(place).SetIsSpecified(true);
    EXPECT_EQ(GetSize(kOutput), "custom_size[Strip] 110 x 210");
    EXPECT_EQ(GetSize(kCover), "custom_size[Strip] 110 x 210");
}

TEST_F(CustomSizeDialog, ADeletedSizeIsUsedNowhere) {
    Add("Poster", 400, 600);
    Choose("custom_size[Poster]", kCover, kMediaCollection, kOption);
    // The defaults use the poster too. They have to be cleared as well, or a fallback to the
    // default would bring the deleted size back.
    model.manager.GetDefaultSettings()
        .GetOptionFeature(Path(kOutput, kMediaCollection, kOption))
        .SetValue(CKString("custom_size[Poster]"));
    Send(EVENT_DRIVER_UI_CUSTOM_SIZE_DELETE, kOutput, kMediaCollection, kOption);
    EXPECT_EQ(GetSize(kOutput), "na-letter 216 x 279");
    EXPECT_EQ(GetSize(kCover).find("Poster"), std::string::npos);
    EXPECT_EQ(GetOffered(model).find("Poster"), std::string::npos);
    EXPECT_EQ(GetStored(), "");
    EXPECT_FALSE(host.sizes.AnyExist(CKString("Poster")));
    // The search by sides has to forget the size as well. Nothing else in the dictionary counts as
    // a match for 400 x 600.
    EXPECT_EQ(host.GetBestMatchPageSize(Dimension(400, kMillimetre), Dimension(600, kMillimetre), {}, {}),
              nullptr);
    // Setting the old sides by hand must not find the old name again.
    SetSides(400, 600, kCover);
    EXPECT_EQ(GetSize(kCover).find("Poster"), std::string::npos);

    // A size of the printer's is refused, and the model speaks on.
    EXPECT_THROW(Send(EVENT_DRIVER_UI_CUSTOM_SIZE_DELETE, kOutput, kMediaCollection, kOption),
                 ExceptionNotAKlvCustomSize);
    Choose("na-legal", kOutput, kMediaCollection, kOption);
    EXPECT_EQ(GetSize(kOutput), "na-legal 216 x 356");
}

TEST_F(CustomSizeDialog, PaperWithoutANameIsStillOfferedWhenTheUserHasNamedASize) {
    // Merged into the list, so the printer itself offers paper without a name. Naming the size in
    // use must not take that offer away.
    model.manager.GetCapabilitiesIntegrator().AddOptionsCapability(
        Path(kMediaCollection, kOption), {ValueId(kOption, "KelvoCustom")}, kMergeItems);
    Choose("KelvoCustom", kOutput, kMediaCollection, kOption);
    Edit("Poster", 400, 600);
    EXPECT_EQ(GetSize(kOutput), "custom_size[Poster] 400 x 600");
    EXPECT_NE(GetOffered(model).find("KelvoCustom"), std::string::npos);
}

TEST_F(CustomSizeDialog, NewSidesReachAllObserversThoughOneFails) {
    TestObserver failing, other;
    // Fails when it is told. Its priority is the immediate one, and the other observer must still
    // hear of the change.
    failing.answer = [] { throw std::runtime_error("no"); };
    auto const observe = [&](TestObserver& observer, ObserverPriorityEnum priority) {
        model.services.RegisterObserver(observer, SETTINGS_CAPABILITIES, Path(kMediaCollection, kOption),
                                        FEAT_CHANGE_VALUE_CHANGED, priority);
    };
    observe(failing, OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    observe(other, OBSERVER_PRIORITY_FEATURE_DEFAULT);
    // The exception does reach the caller, but only once the others have been told.
    EXPECT_ANY_THROW(model.manager.GetCapabilitiesIntegrator().ReportNewMeaningOfValues(kOption));
    EXPECT_EQ(other.told.size(), 1u);
}

TEST_F(CustomSizeDialog, ASavedJobKeepsThePaperButNotTheNameOfAChangedOrDeletedSize) {
    Add("Poster", 400, 600);
    // Taken while the poster measures 400 x 600. The state holds both the name and the sides, and
    // the two drift apart below.
    ByteBuffer const saved = model.manager.ExportDataModelState();
    Edit("Poster", 500, 700);
    model.manager.ImportDataModelState(saved, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    // The name now stands for 500 x 700, so it can't be used for the saved paper. The sides win,
    // and the name is dropped.
    EXPECT_EQ(GetSize(kOutput), "KelvoCustom 400 x 600");
    Choose("custom_size[Poster]", kOutput, kMediaCollection, kOption);
    Send(EVENT_DRIVER_UI_CUSTOM_SIZE_DELETE, kOutput, kMediaCollection, kOption);
    Add("Card", 100, 200);
    // Made after the changes, so that its dictionary reads the card but no poster from the
    // registry.
    Host nextHost;
    DataModel next(StatePrinter, &nextHost);
    // The saved state also lists sizes that were offered then. What is offered after loading has
    // to be today's: the card, which is newer than the state, and not the poster, in the model
    // that deleted it and in one that never had it.
    for (DataModel* const loading : {&model, &next}) {
        loading->manager.ImportDataModelState(saved, E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
        EXPECT_EQ(GetOffered(*loading).find("Poster"), std::string::npos);
        EXPECT_NE(GetOffered(*loading).find("Card"), std::string::npos);
        EXPECT_EQ(loading->services.GetOptionFeature(Path(kOutput, kMediaCollection, kOption)).GetValue(),
                  ValueId(kOption, "KelvoCustom"));
    }
    EXPECT_EQ(GetSize(kOutput), "KelvoCustom 400 x 600");
}

TEST_F(CustomSizeDialog, UndoTakesBackChoicesButNotSizes) {
    model.services.RecordTransactions();
    std::string const cover = GetSize(kCover), output = GetSize(kOutput);
    Choose("na-legal", kCover, kMediaCollection, kOption);
    Send(EVENT_DRIVER_UI_CUSTOM_SIZE_ADD_INIT, kOutput, kMediaCollection, kOption);
    // Opening the dialog makes no transaction, so the last one is still the choice of legal for
    // the cover.
    model.services.UndoLastTransaction();
    EXPECT_EQ(GetSize(kCover), cover) << "to open the dialog changes nothing";

    Add("Poster", 400, 600);
    // Takes back that the output uses the poster, not the poster itself, which can be chosen right
    // afterwards.
    model.services.UndoLastTransaction();
    EXPECT_EQ(GetSize(kOutput), output);
    Choose("custom_size[Poster]", kOutput, kMediaCollection, kOption);
    Edit("Poster", 500, 700);
    model.services.UndoLastTransaction();
    // An undo that restored the old 400 x 600 would leave paper that disagrees with the stored
    // size of that name.
    EXPECT_EQ(GetSize(kOutput), "custom_size[Poster] 500 x 700");

    // The same for a size that is replaced by a new one under its name.
    Add("Poster", 510, 710);
    model.services.UndoLastTransaction();
    EXPECT_EQ(GetSize(kOutput), "custom_size[Poster] 510 x 710");

    Send(EVENT_DRIVER_UI_CUSTOM_SIZE_DELETE, kOutput, kMediaCollection, kOption);
    // Must not put a deleted size back into the output, where it would name nothing.
    model.services.UndoLastTransaction();
    EXPECT_EQ(GetSize(kOutput).find("Poster"), std::string::npos);
}

TEST(CustomSizes, AreOfferedNowhereOnceTheyAreDeleted) {
    constexpr tagFeatureEnum kSizesToRotate = FeatureNamed("kdrv-sizes-to-rotate");
    Host host;
    // Saved before the model is made, because the description of the printer lists its value among
    // the sizes to rotate.
    auto const& poster = host.sizes.SaveCustomSize("Poster", Dimension(400, kMillimetre),
                                                   Dimension(600, kMillimetre), kMillimetres, nullptr);
    DataModel model(
        [&](SourceDataIntegratorInterfaces& integrator) {
            StatePrinter(integrator);
            Capabilities(integrator)
                .Add(FeatureNamed("kdrv-page-layout"))
                .Add(FeatureNamed("kdrv-booklet"))
                .Add(FeatureNamed("kdrv-page-layout-outlines"))
                .Add(kSizesToRotate, {kA4, poster.GetValueId().GetValueEnum()});
        },
        &host);
    // The first choice also makes the poster the output size, which is what the event below is
    // sent for.
    for (tagFeatureEnum const choice : {kFitToNewSize, kSizesToRotate}) {
        EXPECT_NE(GetSupportedNames(model, Path(choice)).find("Poster"), std::string::npos);
        model.services.GetOptionFeature(Path(choice)).SetValue(poster.GetValueId());
    }
    model.services.ProcessEvent(EventWithFeatureNotification(EVENT_DRIVER_UI_CUSTOM_SIZE_DELETE,
                                                             Path(kOutput, kMediaCollection, kOption)));
    for (tagFeatureEnum const choice : {kFitToNewSize, kSizesToRotate}) {
        // Both the list and the current value have to be clear, also for an option that the
        // printer itself has stated with this size.
        EXPECT_EQ(GetSupportedNames(model, Path(choice)).find("Poster"), std::string::npos) << choice;
        EXPECT_NE(model.services.GetOptionFeature(Path(choice)).GetValue(), poster.GetValueId()) << choice;
    }
}

// A dialog may stay open when its insert is deleted.
TEST(CustomSizes, AreNotChosenForAnInsertThatHasGone) {
    Host host;
    DataModel model(
        [](SourceDataIntegratorInterfaces& integrator) {
            StatePrinter(integrator);
            Capabilities(integrator).Add(kInserts);
            Capabilities(integrator, Path(kInserts, Item{0})).Add(kMediaCollection);
            Capabilities(integrator, Path(kInserts, Item{0}, kMediaCollection)).Add(kOption, {kA4});
        },
        &host);
    auto inserts = model.services.GetListOfValues(Path(kInserts));
    // Makes item 0. The events below are for item 1, which isn't there.
    inserts.CreateListOfFeatures().SetIsSpecified(true);
    for (EventEnum const event : {EVENT_DRIVER_UI_CUSTOM_SIZE_ADD_INIT, EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_NEW,
                                  EVENT_DRIVER_UI_CUSTOM_SIZE_SAVE_MODIFIED})
        model.services.ProcessEvent(
            EventWithFeatureNotification(event, Path(kInserts, Item{1}, kMediaCollection, kOption)));
    // Asking for a path could create the missing item on the way, so the list must still have one.
    EXPECT_EQ(inserts.GetNumItems(), 1u);
}

namespace {

// Small paper is printed on one side, wherever in the job it is.
constexpr tagFeatureEnum kSides = FeatureNamed("sides");
constexpr tagFeatureEnum kExceptions = FeatureNamed("page-overrides");

// Runs a rule about small paper for different places in the job. The parameter is the place whose
// paper the rule looks at, and the dialog's helpers change the size that is used there.
class RulesOnPaper : public CustomSizeDialog, public testing::WithParamInterface<tagFeatureEnum> {
protected:
    // The description is a static function because it is handed to the base class, which builds
    // the model before this object is complete. GetParam is static as well and can be used that
    // early.
    RulesOnPaper() : CustomSizeDialog(StateRule) {}

    static FeatureIdWithContext GetMedia() {
        // Inserts and page exceptions are lists, so the rule is put on the paper of their first
        // item; the other places hold their paper directly.
        bool const isList = GetParam() == kInserts || GetParam() == kExceptions;
        return isList ? Path(GetParam(), Item{0}, kMediaCollection) : Path(GetParam(), kMediaCollection);
    }
    static void StateRule(SourceDataIntegratorInterfaces& integrator) {
        constexpr tagValueEnum kOneSided = ValueNamed(kSides, "one-sided");
        constexpr tagValueEnum kTwoSided = ValueNamed(kSides, "two-sided-long-edge");
        StatePrinter(integrator);
        Capabilities(integrator).Add(kSides, {kOneSided, kTwoSided}).Add(kInserts).Add(kExceptions);
        for (tagFeatureEnum const page : {kInserts, kExceptions}) {
            Capabilities(integrator, Path(page, Item{0})).Add(kMediaCollection);
            Capabilities(integrator, Path(page, Item{0}, kMediaCollection)).Add(kOption, {kA4});
        }
        // Two-sided is the default, so a test can see the rule take hold and also let go again.
        integrator.GetDefaultSettings().GetOptionFeature(FeatureId(kSides)).SetValue(ValueId(kTwoSided));
        // One side may be 50 to 250 mm and the other 50 to 150 mm. 100 x 200 and 110 x 210 are
        // within this, 400 x 600 is not.
        MediaSizeRangeCondition::Limits const small{
            {50, kMillimetre}, {250, kMillimetre}, {50, kMillimetre}, {150, kMillimetre}};
        // When the paper of the place is within the limits, the job has to be one-sided.
        integrator.GetConstraintsIntegrator().AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(
            Condition(MediaSizeRangeCondition(ConstrainableFeature(kOption, GetMedia()), EQUAL_TO, small,
                                              *integrator.GetMediaSizeRangeConditionHandler())),
            Condition(ConstrainableFeature(kSides), EQUAL_TO, kOneSided), ConstraintMkIIOptions()));
    }
    bool IsOneSided() { return Option(kSides).GetValue() == ValueId(kSides, "one-sided"); }
};

}  // namespace

TEST_P(RulesOnPaper, GoByTheSidesThatTheUserHasGivenASizeLast) {
    Add("Card", 100, 200);
    // Adding has chosen the card for the output only, so it is chosen for the place under test as
    // well.
    model.services.GetOptionFeature({GetMedia(), kOption}).SetValue(CKString("custom_size[Card]"));
    EXPECT_TRUE(IsOneSided());
    // The place keeps the same value and only its meaning changes. A rule that was worked out
    // again only for a new value would still see 100 x 200.
    Edit("Card", 400, 600);
    EXPECT_FALSE(IsOneSided());
    Edit("Card", 110, 210);
    EXPECT_TRUE(IsOneSided());
    Add("Card", 400, 600);  // in its place
    EXPECT_FALSE(IsOneSided());
    Edit("Ticket", 100, 200);
    EXPECT_TRUE(IsOneSided());
    // With the size gone, the place no longer has small paper and the default comes back.
    Send(EVENT_DRIVER_UI_CUSTOM_SIZE_DELETE, kOutput, kMediaCollection, kOption);
    EXPECT_FALSE(IsOneSided());
}

INSTANTIATE_TEST_SUITE_P(Of, RulesOnPaper,
                         testing::Values(kJobFeature, kOutput, kApplication, kCover, kInserts, kExceptions));

TEST_F(CustomSizeDialog, TheScaleFollowsTheSides) {
    auto const getScale = [&] {
        std::int32_t percent = 0;
        model.services.GetIntegerFeature(Path(FeatureNamed("kdrv-scaling-fit-to"))).GetValue(percent);
        return percent;
    };
    Choose("iso-a4", kApplication, kMediaCollection, kOption);
    Choose("auto-scale", kScaling);
    // Half of A4 in both directions, hence 50.
    Add("Page", 105, 148.5);
    EXPECT_EQ(getScale(), 50);
    // Twice A4, hence 200. The name stays "Page", so the scale has to react to the sides alone.
    Edit("Page", 420, 594);
    EXPECT_EQ(getScale(), 200);
    Choose("KelvoCustom", kOutput, kMediaCollection, kOption);  // one without a name
    // A quarter of A4 per side. Both are set in one group, as there is no name to bring them
    // along.
    SetSides(52.5, 74.25, kOutput);
    EXPECT_EQ(getScale(), 25);
}

TEST_F(CustomSizeDialog, TheFieldsFollowTheUnits) {
    auto const getWidth = [&] {
        Dimension width;
        model.services.GetDimensionFeature(Path(kCustomWidth)).GetValue(width);
        return width.GetDoubleValue(kMillimetre, 1);
    };
    constexpr tagFeatureEnum kUnits = FeatureNamed("kdrv-media-size-units");
    Choose("drv-units-inches", kMediaCollection, kUnits);
    // With inches the dialog proposes letter's width, 8.5 inches or 215.9 mm, and with millimetres
    // that of A4.
    EXPECT_EQ(getWidth(), 215.9);
    Choose("drv-units-millimeters", kMediaCollection, kUnits);
    EXPECT_EQ(getWidth(), 210);

    Fill("Strip", 160, 320);
    // Checking the settings must not put the proposals back over what the user has entered.
    model.services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
    EXPECT_EQ(getWidth(), 160);
}

TEST(PaperSizesWithoutHost, StayAsTheyAre) {
    // Without a host there is no dictionary, so a name can't be turned into sides and there are no
    // custom sizes to delete.
    DataModel model(StatePrinter);
    auto option = model.services.GetOptionFeature(Path(kMediaCollection, kOption));
    option.SetValue(ValueId(kA4));
    // Has to pass without an exception and leave the name, although A4 isn't a size of the user's.
    model.services.ProcessEvent(
        EventWithFeatureNotification(EVENT_DRIVER_UI_CUSTOM_SIZE_DELETE, Path(kMediaCollection, kOption)));
    EXPECT_EQ(option.GetValue(), ValueId(kA4));
    EXPECT_FALSE(model.services.GetListOfFeatures(Path(kMediaCollection, kSize)).IsSpecified());
}

}  // namespace drv
