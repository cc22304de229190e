// Settings of paper that say the same in two forms: the name and the description, the coating of each side
// and the user's choice.
#include <gtest/gtest.h>

#include "datamodel/datamodeldll/services/hostservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/specialpages/specialpagesservices.h"
#include "datamodel/translators/attributebyteslisttranslator.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/fullprinter.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/testobserver.h"
#include "drvmodel/support/ticket.h"
#include "drvmodel/support/treetext.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kMedia = FeatureNamed("media");
constexpr tagFeatureEnum kKey = FeatureNamed("media-key");
constexpr tagFeatureEnum kColor = FeatureNamed("media-color");
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagFeatureEnum kWeight = FeatureNamed("media-weight-metric");
constexpr tagFeatureEnum kUseByName = FeatureNamed("kdrv-use-media-by-name");
constexpr tagFeatureEnum kName = FeatureNamed("kdrv-media-or-media-key-name");
constexpr tagFeatureEnum kOrigin = FeatureNamed("kdrv-named-paper-list-origin");
constexpr tagFeatureEnum kSides = FeatureNamed("kdrv-media-sides-coated");
constexpr tagFeatureEnum kCoating = FeatureNamed("kdrv-media-coating");
constexpr tagFeatureEnum kFront = FeatureNamed("media-front-coating");
constexpr tagFeatureEnum kBack = FeatureNamed("media-back-coating");
constexpr tagFeatureEnum kEffectiveCol = FeatureNamed("kdrv-effective-col");
constexpr tagFeatureEnum kCover = FeatureNamed("cover-front");
constexpr tagFeatureEnum kSize = FeatureNamed("media-size");
constexpr tagFeatureEnum kWidth = FeatureNamed("x-dimension");
constexpr tagFeatureEnum kSizeOption = FeatureNamed("kdrv-media-size-option");
constexpr tagFeatureEnum kFax = FeatureNamed("fax-out-col");
constexpr tagFeatureEnum kInstalled = FeatureNamed("installable-options-actual-col");

constexpr tagValueEnum kStationery = ValueNamed(kMediaType, "stationery");
constexpr tagValueEnum kGlossyCardstock = ValueNamed(kMediaType, "cardstock-glossy");

// States paper at one place in both of its forms: the name in kMedia and the description in
// kMediaCollection. StatePrinter passes an empty place, which is the job.
void StatePaper(SourceDataIntegratorInterfaces& integrator, FeatureIdWithContext const& place) {
    auto& capabilities = integrator.GetCapabilitiesIntegrator();
    Capabilities(integrator, place).Add(kMedia).Add(kMediaCollection);
    // Names needn't be in a list of the printer's, so the tests can choose Letterhead or Draft
    // without stating them.
    capabilities.AddUserDefinableFeature(place, kMedia, kMergeItems);
    // One list serves both sides, though its values are named by the front.
    auto const coatings = {ValueNamed(kFront, "none"), ValueNamed(kFront, "glossy"),
                           ValueNamed(kFront, "satin")};
    Capabilities(integrator, {place, kMediaCollection})
        .Add(kKey)
        .Add(kColor, {ValueNamed(kColor, "white"), ValueNamed(kColor, "yellow")})
        .Add(kMediaType, {kStationery, kGlossyCardstock})
        .Add(kWeight, RangeOfInteger(60, 300))
        .Add(kSize)
        .Add(kSizeOption, {ValueNamed(kSizeOption, "iso-a4"), ValueNamed(kSizeOption, "iso-a5")})
        .Add(kFront, coatings)
        .Add(kBack, coatings);
}

void StatePrinter(SourceDataIntegratorInterfaces& integrator) {
    StatePaper(integrator, {});
    // The defaults say stationery with no coating on either side, so a new model begins with a
    // description and without a name. The first checks in the tests of MediaChoices rely on that.
    ListOfFeaturesRef const media =
        integrator.GetDefaultSettings().GetListOfFeatures(FeatureId(kMediaCollection));
    media.GetOptionFeature(FeatureId(kMediaType)).SetValue(ValueId(kStationery));
    for (tagFeatureEnum const side : {kFront, kBack})
        media.GetOptionFeature(FeatureId(side)).SetValue(CKString("none"));
}

// Takes all features along, so that a model that imports what another has exported can be compared
// with it as a whole text.
std::unique_ptr<AttributeBytesListTranslator> GetTranslator(DataModel& model) {
    return model.services.GetAttributeBytesListTranslator(FPE_ALL_FEATURES, IOECONTEXT_INCLUSIVE,
                                                          IOEFE_INCLUSIVE);
}
std::string GetText(DataModel& model) {
    return ToText(model.manager.GetCurrentSettingsRef().GetListOfAttributes());
}

// A host that supplies page sizes and overrides nothing else. It owns the dictionary that it hands
// out by reference, so it must outlive the models that use it.
struct PaperHost final : ApplicationFeatureServicesBase {
    PageSizeDictionary sizes{nullptr, true};
    PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
};

class MediaChoices : public testing::Test {
protected:
    // The arguments are the steps of the path: Option(kMediaCollection, kColor) is the colour of
    // the described paper.
    OptionFeatureRef Option(auto... path) { return model.services.GetOptionFeature(Path(path...)); }
    std::string Get(auto... path) {
        // No value gives an empty text, by which the tests see that a setting has been emptied.
        ValueId const value = Option(path...).GetValue();
        return value == ValueId() ? "" : value.GetValueName().ToUtf8();
    }
    bool IsByName() {
        bool isByName = false;
        model.services.GetBooleanFeature(Path(kUseByName)).GetValue(isByName);
        return isByName;
    }
    bool IsDescribed() { return model.services.GetListOfFeatures(Path(kMediaCollection)).IsSpecified(); }
    // First the user's choice, then what the front and the back have, as in "one-sided satin =
    // satin none".
    std::string GetCoatings() {
        return Get(kMediaCollection, kSides) + ' ' + Get(kMediaCollection, kCoating) + " = " +
               Get(kMediaCollection, kFront) + ' ' + Get(kMediaCollection, kBack);
    }

    // Stands before the model, which gets a pointer to it and must be destroyed first.
    PaperHost host;
    DataModel model{StatePrinter, &host};
};

}  // namespace

// The name and the description exclude each other here, and kUseByName says which one holds. kName
// goes with the one that holds: it stands for kMedia, or for the key in the description.
TEST_F(MediaChoices, PaperIsChosenByNameOrDescribed) {
    EXPECT_FALSE(IsByName());
    EXPECT_TRUE(IsDescribed());
    Option(kMediaCollection, kColor).SetValue(CKString("yellow"));
    Option(kMediaCollection, kKey).SetValue(CKString("Sunny"));
    EXPECT_EQ(Get(kName), "Sunny");

    // Writing a name is enough to switch over. The description is no longer specified, and the
    // effective collection has no type to show.
    Option(kMedia).SetValue(CKString("Letterhead"));
    EXPECT_TRUE(IsByName());
    EXPECT_FALSE(IsDescribed());
    EXPECT_EQ(Get(kEffectiveCol, kMediaCollection, kMediaType), "");
    EXPECT_EQ(Get(kName), "Letterhead");
    // While the paper is named, kName stands for kMedia, so what is written to it arrives there.
    Option(kName).SetValue(CKString("Draft"));
    EXPECT_EQ(Get(kMedia), "Draft");

    // Switching the description on goes the other way: kMedia is emptied, and the colour and the
    // key are those chosen before the name was.
    model.services.GetListOfFeatures(Path(kMediaCollection)).SetIsSpecified(true);
    EXPECT_FALSE(IsByName());
    EXPECT_EQ(Get(kMedia), "");
    EXPECT_EQ(Get(kName), "Sunny");
    EXPECT_EQ(Get(kMediaCollection, kColor), "yellow");
    EXPECT_EQ(Get(kEffectiveCol, kMediaCollection, kMediaType), "stationery");

    auto useByName = model.services.GetBooleanFeature(Path(kUseByName));
    // Draft had gone from kMedia and yet comes back, so the form that was left must have been kept
    // for the next switch. The same holds for the description one switch later.
    useByName.SetValue(true);
    EXPECT_EQ(Get(kName), "Draft");
    EXPECT_FALSE(IsDescribed());
    useByName.SetValue(false);
    EXPECT_EQ(Get(kName), "Sunny");
    EXPECT_EQ(Get(kMediaCollection, kColor), "yellow");
    // The description holds again, so the same setting now writes to the key.
    Option(kName).SetValue(CKString("Rainy"));
    EXPECT_EQ(Get(kMediaCollection, kKey), "Rainy");
}

// The user's choice and the values of the two sides say one thing in two ways, and a change to
// either is carried over to the other.
TEST_F(MediaChoices, CoatingsFollowTheChoiceAndTheOtherWayRound) {
    // Glossy stands as the coating although nothing is coated yet. It is what the first switch to
    // two-sided puts on both sides.
    EXPECT_EQ(GetCoatings(), "uncoated glossy = none none");
    struct Case {
        tagFeatureEnum changed;
        char const *value, *result;
    };
    // Each case starts from what the one before has left, so their order matters. One-sided clears
    // the back and keeps the satin in front. Satin on the back of a glossy front makes it
    // two-sided, with the coating still that of the front. A front of none counts as uncoated even
    // while the back has satin, and one-sided then puts glossy in front and clears the back.
    for (auto const& c : {
             Case{kSides, "two-sided", "two-sided glossy = glossy glossy"},
             {kCoating, "satin", "two-sided satin = satin satin"},
             {kSides, "one-sided", "one-sided satin = satin none"},
             {kFront, "glossy", "one-sided glossy = glossy none"},
             {kBack, "satin", "two-sided glossy = glossy satin"},
             {kFront, "none", "uncoated glossy = none satin"},
             {kSides, "one-sided", "one-sided glossy = glossy none"},
             {kCoating, "none", "uncoated none = none none"},
             {kSides, "two-sided", "two-sided glossy = glossy glossy"},
             {kSides, "uncoated", "uncoated glossy = none none"},
         }) {
        Option(kMediaCollection, c.changed).SetValue(CKString(c.value));
        EXPECT_EQ(GetCoatings(), c.result) << c.value;
    }
}

// Whatever a printer says of paper outside the collection.
TEST(PaperChoice, MakesNoDescriptionThatThePrinterLacks) {
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        // The name and the key stand on the job itself, each with a default, and no media
        // collection is stated. If the names were carried over to a description as usual, the key
        // would bring a collection that this printer doesn't know.
        for (tagFeatureEnum const setting : {kMedia, kName, kKey}) {
            ValueId const name = ValueId::GetValueIdForStringValue(setting, "Letterhead");
            Capabilities(integrator).Add(setting, {name.GetValueEnum()});
            integrator.GetDefaultSettings().GetOptionFeature(FeatureId(setting)).SetValue(name);
        }
    });
    EXPECT_FALSE(model.manager.GetCurrentSettingsRef().Exists(Path(kMediaCollection)));
}

// A printer may lack the coating of the back.
TEST(CoatingChoice, IsLeftAloneWhereItCantFollow) {
    for (bool const hasBack : {true, false}) {
        DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
            Capabilities(integrator).Add(kMediaCollection);
            Capabilities media(integrator, Path(kMediaCollection));
            // The stated coatings are glossy alone; the none that the front gets below comes from
            // the choice of uncoated.
            media.Add(kMediaType, {kStationery}).Add(kFront, {ValueNamed(kFront, "glossy")});
            if (hasBack) media.Add(kBack, {ValueNamed(kBack, "glossy")});
            integrator.GetDefaultSettings()
                .GetOptionFeature(Path(kMediaCollection, kMediaType))
                .SetValue(ValueId(kStationery));
        });
        // With both sides there, a glossy front is carried over to the choice, and uncoated clears
        // the front. Without a back the choice stays open, and uncoated, though written, leaves
        // the front glossy.
        auto sides = model.services.GetOptionFeature(Path(kMediaCollection, kSides));
        auto front = model.services.GetOptionFeature(Path(kMediaCollection, kFront));
        front.SetValue(CKString("glossy"));
        EXPECT_EQ(sides.IsSpecified(), hasBack);
        sides.SetValue(CKString("uncoated"));
        EXPECT_EQ(front.GetValue().GetValueName(), hasBack ? "none" : "glossy");
    }
}

TEST_F(MediaChoices, ThePreviousTypeIsRemembered) {
    constexpr tagFeatureEnum kPreviousType = FeatureNamed("kdrv-prev_media-type");
    EXPECT_EQ(Get(kPreviousType), "");
    // The type is changed through the effective collection, and the one that it replaces is kept
    // in kPreviousType.
    auto type = Option(kEffectiveCol, kMediaCollection, kMediaType);
    type.SetValue(ValueId(kGlossyCardstock));
    EXPECT_EQ(Get(kPreviousType), "stationery");

    type.SetValue(ValueId(kStationery));
    Option(kPreviousType).SetIsSpecified(false);  // as a reset does
    // Recording begins here, after the remembered type was cleared. The undo has to take back the
    // new type together with what was remembered because of it, so that kPreviousType is open
    // again and not left at stationery.
    model.services.RecordTransactions();
    type.SetValue(ValueId(kGlossyCardstock));
    EXPECT_EQ(Get(kPreviousType), "stationery");
    model.services.UndoLastTransaction();
    EXPECT_FALSE(Option(kPreviousType).IsSpecified());
}

TEST_F(MediaChoices, ATicketThatNamesItsPaperReplacesADescription) {
    // Without this setting, both may stand beside each other.
    model.manager.GetCapabilitiesIntegrator().RemoveFeatureCapability(Path(kUseByName));
    // Outside of a ticket, the name leaves the description beside it as it is.
    Option(kMedia).SetValue(CKString("Letterhead"));
    EXPECT_TRUE(IsDescribed());
    // While this object lives, changes count as coming from a job ticket. The same kind of write
    // then ends the description.
    ChangesFrom const ticket(ChangeOrigin::kJobTicket, model.manager.GetFeatureChangeObserverManagerRef());
    Option(kMedia).SetValue(CKString("Draft"));
    EXPECT_FALSE(IsDescribed());
}

// Whatever was chosen: stored and loaded, or changed and taken back, it is the same.
TEST_F(MediaChoices, BothFormsComeBackAsTheyWere) {
    model.services.RecordTransactions();
    auto const weight = [this] { return model.services.GetIntegerFeature(Path(kMediaCollection, kWeight)); };
    // The changes are made one after the other on the same model, so each meets what those before
    // it have left: the step back from the name, for one, finds the key, the weight and the
    // coatings chosen earlier.
    std::vector<std::function<void()>> const changes{
        [&] { Option(kMediaCollection, kSides).SetValue(CKString("two-sided")); },
        [&] { Option(kMediaCollection, kBack).SetValue(CKString("satin")); },
        [&] { Option(kMediaCollection, kKey).SetValue(CKString("Sunny")); },
        [&] { weight().SetValue(250); },  // there is no type for it
        [&] { Option(kMedia).SetValue(CKString("Letterhead")); },
        [&] { model.services.GetBooleanFeature(Path(kUseByName)).SetValue(false); },
        [&] { Option(kEffectiveCol, kMediaCollection, kMediaType).SetValue(ValueId(kGlossyCardstock)); },
        [&] { Option(kMediaCollection, kFront).SetIsSpecified(false); },
        [&] { model.services.GetBooleanFeature(Path(kUseByName)).SetValue(true); },
    };
    DataModel reader(StatePrinter, &host);
    for (std::size_t i = 0; i < changes.size(); ++i) {
        std::string const before = GetText(model);
        changes[i]();
        std::string const after = GetText(model);
        // A change without effect would leave nothing to undo, and the undo below might then hit
        // the one before it.
        EXPECT_NE(after, before) << i;
        model.services.UndoLastTransaction();
        EXPECT_EQ(GetText(model), before) << i;
        // Made again after the undo, since the next change builds on it. The result must also be
        // the same as the first time.
        changes[i]();
        EXPECT_EQ(GetText(model), after) << i;

        // The reader still has what it imported in the rounds before, so settings that are gone
        // from the model must go from it too. The fresh model has no such past and must come to
        // the same text.
        GetTranslator(reader)->ImportSettings(GetTranslator(model)->ExportSettings(),
                                              E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
        EXPECT_EQ(GetText(reader), after) << i;
        DataModel fresh(StatePrinter, &host);
        GetTranslator(fresh)->ImportSettings(GetTranslator(model)->ExportSettings(),
                                             E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
        EXPECT_EQ(GetText(fresh), after) << i;
    }
}

// Nor does a validation add anything to it, or a new start.
TEST(PaperOfAJob, StaysAsItWasChosenWherePaperMustHaveATypeAndASize) {
    full::Host host;
    auto const statePrinter = [](SourceDataIntegratorInterfaces& integrator) {
        full::StatePrinter(integrator);
        // Required settings are what a validation may fill in where they are missing, so they put
        // paper to the test that is named, or described in part.
        Capabilities(integrator, Path(kMediaCollection))
            .Require(kMediaType)
            .Require(kSizeOption)
            .Require(kSize);
        // Names of paper are the printer's; users make up none.
        integrator.GetCapabilitiesIntegrator().AddListOfFeaturesSupportingUserDefinedValuesCapability(
            {}, {}, kReplaceItems);
        // As users can't make up names here, Letterhead has to be a value of the printer's before
        // it can be chosen.
        ValueId const letterhead = ValueId::GetValueIdForStringValue(kMedia, "Letterhead");
        Capabilities(integrator).Add(kMedia, {letterhead.GetValueEnum()});
    };
    FeatureIdWithContext const type = Path(kEffectiveCol, kMediaCollection, kMediaType);
    FeatureIdWithContext const size = Path(kEffectiveCol, kMediaCollection, kSizeOption);
    FeatureIdWithContext const honor = Path(FeatureNamed("kdrv-honor-output-size"));
    // isInTickets says whether the value is looked for after a ticket. Where it is false, the case
    // still covers the validation and the taking over of the state.
    struct Case {
        FeatureIdWithContext setting;
        char const* value;
        bool isInTickets;
    };
    for (auto const& c : {Case{type, "stationery-letterhead", true},
                          {type, "stationery-pre-printed", true},
                          {type, "cardstock-glossy", true},
                          {size, "na-legal", true},
                          {size, "Mixed_Sizes", false},
                          {Path(kMedia), "Letterhead", true},
                          {honor, "honor-last-output-size-true", false}}) {
        SCOPED_TRACE(c.value);
        // Three models of the same printer: the first gets the choice, the second takes over its
        // state, and the third reads its ticket.
        DataModel model(statePrinter, &host), next(statePrinter, &host), reader(statePrinter, &host);
        model.services.GetOptionFeature(c.setting).SetValue(CKString(c.value));
        std::string const chosen = GetText(model);
        next.manager.ImportDataModelState(model.manager.ExportDataModelState(),
                                          E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
        // Both ways of enforcing run on each of the two models, one after the other, and after
        // each run the text must be the one taken right after the choice.
        for (DataModel* const each : {&model, &next})
            for (auto const enforcement :
                 {ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION, ENFORCE_REQUIRED_FEATURES_AT_ONCE}) {
                each->services.ExecuteCapabilitiesValidationOnCurrentSettings(enforcement);
                EXPECT_EQ(GetText(*each), chosen);
            }
        if (!c.isInTickets) continue;
        ReadTicket(reader.services, WriteTicket(model.services));
        EXPECT_EQ(reader.services.GetOptionFeature(c.setting).GetValue().GetValueName(), c.value);
    }
}

// Though paper must have a name, and the job was on a named one.
TEST(PaperOfAJob, IsDescribedWhereItsTicketDescribesIt) {
    full::Host host;
    DataModel model(
        [](SourceDataIntegratorInterfaces& integrator) {
            full::StatePrinter(integrator);
            ValueId const draft = ValueId::GetValueIdForStringValue(kMedia, "Draft");
            // Draft is stated and the name is required, so a validation has a value at hand that
            // it could put in.
            Capabilities(integrator).Add(kMedia, {draft.GetValueEnum()}).Require(kMedia);
        },
        &host);
    OptionFeatureRef type =
        model.services.GetOptionFeature(Path(kEffectiveCol, kMediaCollection, kMediaType));
    type.SetValue(CKString("transparency"));
    // Written while the paper is described, and read after a name was chosen. Reading has to bring
    // the description back, and the validation mustn't answer with the required name, which would
    // end it again.
    std::string const ticket = WriteTicket(model.services);
    model.services.GetOptionFeature(kMedia).SetValue(CKString("Draft"));
    ReadTicket(model.services, ticket);
    model.services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
    EXPECT_EQ(type.GetValue().GetValueName(), "transparency");
}

TEST(PaperOfAJob, IsTheUsualOneWhereAResetOrATicketTakesTheNameAway) {
    full::Host host;
    DataModel model(
        [](SourceDataIntegratorInterfaces& integrator) {
            full::StatePrinter(integrator);
            Capabilities(integrator).Require(kMediaCollection);
            Capabilities(integrator, Path(kMediaCollection)).Require(kMediaType);
        },
        &host);
    OptionFeatureRef type =
        model.services.GetOptionFeature(Path(kEffectiveCol, kMediaCollection, kMediaType));
    // Read before a choice is made, as the measure for both rounds.
    ValueId const usual = type.GetValue();
    for (bool const isReset : {true, false}) {
        type.SetValue(CKString("transparency"));
        model.services.GetOptionFeature(Path(kMedia)).SetValue(CKString("Letterhead"));
        // The transparency was chosen before the name and went out of use with it. A reset and a
        // ticket without attributes both take the name away. The required type must then be the
        // usual one, not the transparency from before.
        if (isReset)
            model.services.ProcessEvent(EventNotification(EVENT_DRIVER_DEFAULT_ALL));
        else
            ReadTicket(model.services, "<kpif version='1.0' vrax-version='2.07'/>");
        model.services.ExecuteCapabilitiesValidationOnCurrentSettings(
            ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
        EXPECT_EQ(type.GetValue(), usual) << isReset;
    }
}

// Where the printer has no names in descriptions, presets and tickets don't say it.
TEST_F(MediaChoices, ANameGoesWhenOtherPaperComes) {
    model.manager.GetCapabilitiesIntegrator().RemoveFeatureCapability(Path(kMediaCollection, kKey));
    model.services.RecordTransactions();
    auto const getPresets = [this] {
        return model.services.GetAttributeBytesListTranslator(FPE_SAVED_SETTINGS_DOCUMENT_FEATURES,
                                                              IOECONTEXT_INCLUSIVE, IOEFE_INCLUSIVE);
    };
    // The preset and the first ticket are written before the colour is changed, the second ticket
    // after it. By the colour they can be told apart from the paper called Ash.
    auto const preset = getPresets()->ExportSettings();
    std::string const white = WriteTicket(model.services);
    auto const chooseAsh = [this] {
        Option(kMediaCollection, kColor).SetValue(CKString("yellow"));
        Option(kName).SetValue(CKString("Ash"));
    };
    chooseAsh();
    std::string const ash = WriteTicket(model.services);
    struct Case {
        char const* what;
        std::function<void()> happen;
        char const* name;
    };
    // A name goes with the paper that it was given to. The first three bring back paper without
    // the yellow, and the name goes. The job's own ticket describes the same yellow paper, so Ash
    // can stay, though the ticket doesn't say it.
    for (auto const& c :
         {Case{"reset", [&] { model.services.ProcessEvent(EventNotification(EVENT_DRIVER_DEFAULT_ALL)); },
               ""},
          {"preset",
           [&] {
               // The import and the event that follows it share one mass set, so that they come as
               // one change, which the single undo below has to take back.
               MassSet massSet(model.services);
               getPresets()->ImportSettings(preset, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
               model.services.ProcessEvent(
                   EventNotification(EVENT_POST_IMPORT_SAVED_SETTINGS_PRE_NOTIFICATION));
               massSet.Close();
           },
           ""},
          {"ticket", [&] { ReadTicket(model.services, white); }, ""},
          {"the job's own ticket", [&] { ReadTicket(model.services, ash); }, "Ash"}}) {
        // Each case starts from Ash. The undo has to bring the name back as well, which can't come
        // from the ticket or the preset.
        chooseAsh();
        c.happen();
        EXPECT_EQ(Get(kName), c.name) << c.what;
        model.services.UndoLastTransaction();
        EXPECT_EQ(Get(kName), "Ash") << c.what;
    }
}

// The name alone would lose it when the settings are loaded.
TEST(PaperOfAJob, HasTheUsualTypeWhenItIsNoLetterheadAnyMore) {
    full::Host host;
    auto const statePrinter = [](SourceDataIntegratorInterfaces& integrator) {
        full::StatePrinter(integrator);
        Capabilities(integrator, Path(kMediaCollection)).Require(kMediaType);
    };
    DataModel model(statePrinter, &host);
    OptionFeatureRef type =
        model.services.GetOptionFeature(Path(kEffectiveCol, kMediaCollection, kMediaType));
    OptionFeatureRef prePrinted =
        model.services.GetOptionFeature(Path(kMediaCollection, FeatureNamed("media-pre-printed")));
    ValueId const usual = type.GetValue();
    // Two ways to be letterhead no more: the print is said to be blank, or nothing is said of it.
    // The effective type takes the print into account, so it has to change along with it.
    for (bool const isBlank : {true, false}) {
        type.SetValue(CKString("stationery-letterhead"));
        if (isBlank)
            prePrinted.SetValue(CKString("blank"));
        else
            prePrinted.SetIsSpecified(false);
        EXPECT_EQ(type.GetValue(), usual);
        // Showing the usual type isn't enough; it must also count as specified.
        EXPECT_TRUE(type.IsSpecified());
    }
}

TEST(PaperOfAPage, IsDescribedOnceMoreIsSaidThanItsName) {
    full::Host host;
    DataModel model(full::StatePrinter, &host);
    SpecialPagesServices& pages = model.services.GetSpecialPagesServices();
    // The draft is set up before AddInserts, which makes the insert from it.
    pages.InitializeTempInsertCollectionForAddOrEdit({});
    pages.AddInserts({2}, 1);
    FeatureIdWithContext const insert = Path(full::kInserts, Item{0});
    auto media = model.services.GetOptionFeature({insert, kMedia});
    auto const description = model.services.GetListOfFeatures({insert, kMediaCollection});
    // An insert can be on named paper, and it then has no description beside the name.
    media.SetValue(CKString("Letterhead"));
    EXPECT_TRUE(media.IsSpecified());
    EXPECT_FALSE(description.IsSpecified());
    // The size alone is said, and through the effective collection. That is enough to make the
    // paper a described one: the name goes, and the size arrives in the description of the insert.
    model.services
        .GetOptionFeature(Path(full::kInserts, Item{0}, kEffectiveCol, kMediaCollection, kSizeOption))
        .SetValue(CKString("na-letter"));
    EXPECT_FALSE(media.IsSpecified());
    EXPECT_TRUE(description.IsSpecified());
    EXPECT_EQ(description.GetOptionFeature(FeatureId(kSizeOption)).GetValue().GetValueName(), "na-letter");
}

TEST(PaperOfAPage, IsTheNamedOneOfACoverThatWasOff) {
    full::Host host;
    DataModel model(full::StatePrinter, &host);
    OptionFeatureRef covers = model.services.GetOptionFeature(FeatureNamed("kdrv-cover-options"));
    // The cover is switched on before it gets its name, so that the name belongs to one that is
    // there.
    covers.SetValue(CKString("cover-front-only"));
    OptionFeatureRef media = model.services.GetOptionFeature(Path(full::kFrontCover, kMedia));
    media.SetValue(CKString("Letterhead"));
    // Switches the cover off and on again. The name has to last through the time in which there is
    // no cover.
    for (char const* const choice : {"cover-none", "cover-front-only"}) covers.SetValue(CKString(choice));
    EXPECT_TRUE(media.IsSpecified());
    EXPECT_EQ(media.GetValue().GetValueName(), "Letterhead");
}

TEST(PaperOfAPage, IsDescribedWithoutItsNameWhereItMustBe) {
    for (bool const isRequired : {true, false}) {
        full::Host host;
        DataModel model(
            [&](SourceDataIntegratorInterfaces& integrator) {
                full::StatePrinter(integrator);
                if (isRequired) Capabilities(integrator, Path(full::kFrontCover)).Require(kMediaCollection);
            },
            &host);
        OptionFeatureRef media = model.services.GetOptionFeature(Path(full::kFrontCover, kMedia));
        media.SetValue(CKString("Letterhead"));
        // While there is a name, the description stays open even where it is required. When the
        // name is taken away, the requirement decides: either the description takes its place, or
        // the paper is left open.
        ListOfFeaturesRef const description =
            model.services.GetListOfFeatures(Path(full::kFrontCover, kMediaCollection));
        EXPECT_FALSE(description.IsSpecified());
        media.SetIsSpecified(false);
        EXPECT_EQ(description.IsSpecified(), isRequired);
    }
}

// A page that is new begins with the usual paper, which nobody has chosen.
TEST(PaperOfAPage, IsWhatIsSaidOfItFirst) {
    constexpr tagFeatureEnum kPrePrinted = FeatureNamed("media-pre-printed");
    // type is what the description itself says, effectiveType what follows from the whole of it. A
    // weight of 200 leaves the type at stationery but makes the effective one cardstock. A
    // letterhead print leaves the type unspecified, while the effective one is
    // stationery-letterhead.
    struct Case {
        FeatureIdWithContext setting;  // of the page
        char const* value;
        char const *type, *effectiveType;
    };
    FeatureIdWithContext const effectiveType = Path(kEffectiveCol, kMediaCollection, kMediaType);
    for (auto const& c :
         {Case{Path(kMediaCollection, kMediaType), "transparency", "transparency", "transparency"},
          {Path(kMediaCollection, kWeight), "200", "stationery", "cardstock"},
          {Path(kMediaCollection, kPrePrinted), "letter-head", "unspecified", "stationery-letterhead"},
          {effectiveType, "transparency", "transparency", "transparency"},
          {effectiveType, "stationery", "stationery", "stationery"}})
        for (auto const& page :
             {Path(full::kFrontCover), Path(full::kExceptions, Item{0}), Path(full::kInserts, Item{0})}) {
            // A new model for each pair of setting and page, since the setting has to be the first
            // thing said of the page. The write itself brings the page about; nothing is added
            // before.
            full::Host host;
            DataModel model(full::StatePrinter, &host);
            // The job's paper differs from all the results expected below, so it would show if a
            // page took it over.
            model.services.GetOptionFeature(Path(kMediaCollection, kMediaType))
                .SetValue(CKString("pre-cut-tabs"));
            // Puts the path of a setting below that of the page: kMediaCollection and kMediaType
            // below the front cover give the type of the cover's paper.
            auto const get = [&](FeatureIdWithContext const& setting) {
                FeatureIdWithContext path = page;
                path.PushSettingIdWithContext(setting);
                return path;
            };
            SCOPED_TRACE(get(c.setting).GetDumpDisplayString(true).ToUtf8() + ": " + c.value);
            // atoi gives 0 for text that isn't a number, so 200 goes to the integer setting and
            // the other values to an option.
            if (std::int32_t weight = std::atoi(c.value)) {
                model.services.GetIntegerFeature(get(c.setting)).SetValue(weight);
                std::int32_t kept = 0;
                EXPECT_TRUE(model.services.GetIntegerFeature(get(c.setting)).GetValue(kept));
                EXPECT_EQ(kept, weight);
            } else {
                model.services.GetOptionFeature(get(c.setting)).SetValue(CKString(c.value));
                EXPECT_EQ(model.services.GetOptionFeature(get(c.setting)).GetValue().GetValueName(), c.value);
            }
            EXPECT_EQ(model.services.GetOptionFeature(get(Path(kMediaCollection, kMediaType)))
                          .GetValue()
                          .GetValueName(),
                      c.type);
            EXPECT_EQ(model.services.GetOptionFeature(get(effectiveType)).GetValue().GetValueName(),
                      c.effectiveType);
        }
}

// A dialog describes it before the page is made.
TEST(PaperOfAPage, KeepsWeightAndCoating) {
    constexpr tagFeatureEnum kDraft = FeatureNamed("kdrv-ui-page-overrides-temp-col");
    // A weight of 0 says that the case sets none.
    struct Case {
        int weight;
        tagFeatureEnum option;
        char const *value, *paper;
    };
    // A colour with a weight brings stationery along as the type. A coating alone, or a letterhead
    // print with a weight, gets no type added.
    for (auto const& c :
         {Case{180, kColor, "yellow", "{media-color=yellow media-type=stationery media-weight-metric=180}"},
          {0, kFront, "satin", "{media-front-coating=satin}"},
          {90, FeatureNamed("media-pre-printed"), "letter-head",
           "{media-pre-printed=letter-head media-weight-metric=90}"}}) {
        full::Host host;
        DataModel model(full::StatePrinter, &host);
        SpecialPagesServices& pages = model.services.GetSpecialPagesServices();
        pages.InitializeTempExceptionCollectionForAddOrEdit({});
        // The weight and the other setting come as one change, so that the draft is judged by both
        // of them together.
        MassSet massSet(model.services);
        if (c.weight != 0)
            model.services.GetIntegerFeature(Path(kDraft, kMediaCollection, kWeight)).SetValue(c.weight);
        model.services.GetOptionFeature(Path(kDraft, kMediaCollection, c.option)).SetValue(CKString(c.value));
        massSet.Close();
        // The draft becomes the exception here, and what was said of its paper has to arrive in
        // full.
        pages.AddExceptions({{2, 2}}, 1);
        // The user's form of the coating is left out of the text, since it follows from the two
        // sides and would only repeat them.
        EXPECT_EQ(ToText(*model.manager.GetCurrentSettingsRef().CloneAttributeValue(
                             Path(full::kExceptions, Item{0}, kMediaCollection)),
                         kSpecifiedOnly, {kSides, kCoating}),
                  c.paper);
    }
}

TEST(PaperOfAPage, StaysWhenItsSizeIsChosenAtOnce) {
    for (bool const isSizeFirst : {true, false}) {
        full::Host host;
        DataModel model(full::StatePrinter, &host);
        auto const type = [&] {
            return model.services.GetOptionFeature(Path(full::kFrontCover, kMediaCollection, kMediaType));
        };
        MassSet massSet(model.services);
        // The type is given before the size in one round and after it in the other. Paper of a new
        // page begins with the usual values once something is said of it, and this beginning
        // mustn't replace the type in either order.
        if (!isSizeFirst) type().SetValue(CKString("transparency"));
        model.services.GetOptionFeature(Path(full::kFrontCover, kEffectiveCol, kMediaCollection, kSizeOption))
            .SetValue(CKString("na-letter"));
        if (isSizeFirst) type().SetValue(CKString("transparency"));
        massSet.Close();
        EXPECT_EQ(type().GetValue().GetValueName(), "transparency") << isSizeFirst;
    }
}

// The type is the job's usual one, and covers have none of their own.
TEST(PaperOfAPage, CanBeTheUsualOneOnACoverThatIsNotThereYet) {
    for (bool const isAtOnce : {true, false}) {
        full::Host host;
        DataModel model(
            [](SourceDataIntegratorInterfaces& integrator) {
                full::StatePrinter(integrator);
                // The default cover has a colour but no type. It is switched off after the colour
                // is written, so that the write can't leave it switched on.
                auto cover = integrator.GetDefaultSettings().GetListOfFeatures(Path(full::kFrontCover));
                cover.GetOptionFeature(Path(kMediaCollection, kColor)).SetValue(CKString("white"));
                cover.SetIsSpecified(false);
            },
            &host);
        FeatureIdWithContext const type = Path(kEffectiveCol, kMediaCollection, kMediaType);
        // The job gets another type, so that the stationery expected on the cover can't simply be
        // taken from the job as it is now.
        model.services.GetOptionFeature(type).SetValue(CKString("transparency"));
        OptionFeatureRef covers = model.services.GetOptionFeature(FeatureNamed("kdrv-cover-options"));
        // Switched on and off once, so that the cover is off but has been there before.
        for (char const* const choice : {"cover-front-only", "cover-none"}) covers.SetValue(CKString(choice));
        std::optional<MassSet> massSet;
        // In a mass set, the type and the cover arrive as one change. Without it, the type is
        // written to a cover that is still off, and has to be kept until the cover is switched on.
        if (isAtOnce) massSet.emplace(model.services);
        model.services.GetOptionFeature(Path(full::kFrontCover, kEffectiveCol, kMediaCollection, kMediaType))
            .SetValue(CKString("stationery"));
        covers.SetValue(CKString("cover-front-only"));
        if (isAtOnce) massSet->Close();
        EXPECT_EQ(model.services.GetOptionFeature(Path(full::kFrontCover, kMediaCollection, kMediaType))
                      .GetValue()
                      .GetValueName(),
                  "stationery")
            << isAtOnce;
    }
}

// Other types were chosen for it while it was on, and while it was off.
TEST(PaperOfAPage, IsThatOfTheTicketAfterAnotherCoverWasRemoved) {
    for (bool const hasSize : {true, false}) {
        full::Host host;
        auto const statePrinter = [&](SourceDataIntegratorInterfaces& integrator) {
            full::StatePrinter(integrator);
            // The second round takes both forms of the size from the cover's paper, so the result
            // can't hang on a size being there.
            for (tagFeatureEnum const member : {kSizeOption, kSize})
                if (!hasSize)
                    integrator.GetCapabilitiesIntegrator().RemoveFeatureCapability(
                        Path(full::kFrontCover, kMediaCollection, member));
        };
        DataModel from(statePrinter, &host), to(statePrinter, &host);
        auto const choose = [](DataModel& model, tagFeatureEnum attribute, char const* value) {
            model.services.GetOptionFeature(Path(full::kFrontCover, kMediaCollection, attribute))
                .SetValue(CKString(value));
        };
        // Three things in the second model have to give way to the ticket: transparency and
        // two-sided from the time when the cover was on, and cardstock, which is written after it
        // was switched off.
        choose(from, kMediaType, "stationery");
        choose(from, kBack, "satin");
        choose(to, kMediaType, "transparency");
        choose(to, kSides, "two-sided");
        to.services.GetOptionFeature(FeatureNamed("kdrv-cover-options")).SetValue(CKString("cover-none"));
        OptionFeatureRef type = to.services.GetOptionFeature(
            Path(full::kFrontCover, kEffectiveCol, kMediaCollection, kMediaType));
        type.SetValue(CKString("cardstock"));
        ReadTicket(to.services, WriteTicket(from.services));
        // The choice of sides isn't left out of this text, so a two-sided that outlived the ticket
        // would show.
        EXPECT_EQ(ToText(*to.manager.GetCurrentSettingsRef().CloneAttributeValue(
                             Path(full::kFrontCover, kMediaCollection)),
                         kSpecifiedOnly, {kCoating}),
                  "{media-back-coating=satin media-type=stationery}");
        // The effective type must agree with the ticket too, and no longer with the cardstock
        // written to it before.
        EXPECT_EQ(type.GetValue().GetValueName(), "stationery");
    }
}

// Though covers usually have a size, and this one had a type before.
TEST(PaperOfAPage, IsOpenWhereAJobTicketLeavesItOpen) {
    full::Host host;
    auto const statePrinter = [](SourceDataIntegratorInterfaces& integrator) {
        full::StatePrinter(integrator);
        // Gives the cover something to say besides its paper, for the ticket that leaves the paper
        // open.
        full::AddOptions(integrator, Path(full::kFrontCover), FeatureNamed("cover-type"), {"print-front"});
        auto cover = integrator.GetDefaultSettings().GetListOfFeatures(Path(full::kFrontCover));
        // A usual size stands in the defaults, and each case chooses stationery for the cover
        // before the ticket comes. Neither may be found in the result, as the tickets say nothing
        // of them.
        cover.GetOptionFeature(Path(kMediaCollection, kSizeOption)).SetValue(CKString("iso-a4"));
        cover.SetIsSpecified(false);
    };
    struct Case {
        char const *cover, *paper;
    };
    // The first ticket says the type and nothing else of the paper, the second doesn't mention the
    // paper at all. The result must hold no more than that.
    for (auto const& c : {Case{"<media-col syntax='collection'><media-type syntax='keyword'>transparency"
                               "</media-type></media-col>",
                               "{media-type=transparency}"},
                          {"<cover-type syntax='keyword'>print-front</cover-type>", "({})"}}) {
        DataModel model(statePrinter, &host);
        auto cover = model.services.GetListOfFeatures(Path(full::kFrontCover));
        cover.GetOptionFeature(Path(kEffectiveCol, kMediaCollection, kMediaType))
            .SetValue(CKString("stationery"));
        cover.SetIsSpecified(false);
        std::string const ticket = std::string(
                                       "<kpif version='1.0' vrax-version='2.07'><job-template-attributes>"
                                       "<cover-front syntax='collection'>") +
                                   c.cover + "</cover-front></job-template-attributes></kpif>";
        // The second reading meets a cover that the first one has already filled, and has to come
        // to the same result.
        for (int i = 0; i < 2; ++i) {
            ReadTicket(model.services, ticket);
            EXPECT_EQ(ToText(*model.manager.GetCurrentSettingsRef().CloneAttributeValue(
                                 Path(full::kFrontCover, kMediaCollection)),
                             kSpecifiedOnly),
                      c.paper);
        }
    }
}

TEST(PaperOfAPage, ComesBackFromAJobTicket) {
    constexpr tagFeatureEnum kInsertDraft = FeatureNamed("kdrv-ui-insert-sheet-temp-col");
    constexpr tagFeatureEnum kExceptionDraft = FeatureNamed("kdrv-ui-page-overrides-temp-col");
    // With Letterhead, the name chosen for the pages is also the job's default. It must still come
    // back as the pages' own.
    for (char const* const usualPaper : {"House", "Letterhead"}) {
        full::Host host;
        auto const statePrinter = [&](SourceDataIntegratorInterfaces& integrator) {
            full::StatePrinter(integrator);
            integrator.GetDefaultSettings()
                .GetOptionFeature(FeatureId(kMedia))
                .SetValue(CKString(usualPaper));
        };
        DataModel from(statePrinter, &host), to(statePrinter, &host);
        auto const option = [](DataModel& model, FeatureIdWithContext const& path) {
            return model.services.GetOptionFeature(path);
        };
        option(from, Path(full::kFrontCover, kMediaCollection, kMediaType))
            .SetValue(CKString("transparency"));
        option(from, Path(full::kBackCover, kMedia)).SetValue(CKString("Letterhead"));
        SpecialPagesServices& pages = from.services.GetSpecialPagesServices();
        // The draft is set up, then its paper is named, then the page is made from it. Setting up
        // has to come first, since it begins a draft anew, and the name has to be there when the
        // page is added. The exception goes the same way.
        pages.InitializeTempInsertCollectionForAddOrEdit({});
        option(from, Path(kInsertDraft, kMedia)).SetValue(CKString("Letterhead"));
        pages.AddInserts({2}, 3);
        pages.InitializeTempExceptionCollectionForAddOrEdit({});
        option(from, Path(kExceptionDraft, kMedia)).SetValue(CKString("Letterhead"));
        pages.AddExceptions({{1, 1}}, 3);

        ReadTicket(to.services, WriteTicket(from.services));
        EXPECT_EQ(option(to, Path(full::kFrontCover, kMediaCollection, kMediaType)).GetValue().GetValueName(),
                  "transparency");
        for (auto const& page :
             {Path(full::kBackCover), Path(full::kExceptions, Item{0}), Path(full::kInserts, Item{0})}) {
            SCOPED_TRACE(page.GetDumpDisplayString(true).ToUtf8());
            // Both settings of the name have to agree on each of the pages, and no description may
            // appear beside them.
            for (tagFeatureEnum const name : {kMedia, kName})
                EXPECT_EQ(option(to, {page, name}).GetValue().GetValueName(), "Letterhead");
            EXPECT_FALSE(to.services.GetListOfFeatures({page, kMediaCollection}).IsSpecified());
        }
    }
}

// They don't listen while they write.
TEST(PaperHandlers, KeepSettingsInStepAfterAnObserverHasFailed) {
    struct Case {
        FeatureIdWithContext chosen, following;
        char const *first, *second;
    };
    // In each case a write to the first path makes a handler write to the second: the effective
    // type is carried over to the plain one, and the size option to the width.
    for (auto const& c : {Case{Path(kEffectiveCol, kMediaCollection, kMediaType),
                               Path(kMediaCollection, kMediaType), "transparency", "stationery"},
                          {Path(kCover, kMediaCollection, kSizeOption),
                           Path(kCover, kMediaCollection, kSize, kWidth), "iso-a4", "na-letter"}}) {
        full::Host host;
        DataModel model(full::StatePrinter, &host);
        TestObserver observer;
        // Told at once, so that the observer throws while the handler is still writing, and the
        // exception comes out of SetValue.
        model.services.RegisterObserver(observer, SETTINGS_CURRENT, c.following, FEAT_CHANGE_VALUE_CHANGED,
                                        OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
        auto chosen = model.services.GetOptionFeature(c.chosen);
        observer.answer = [] { throw std::runtime_error("an observer fails"); };
        EXPECT_THROW(chosen.SetValue(CKString(c.first)), std::runtime_error);
        // From here on the observer lets the writes pass. What it has been told so far is cleared,
        // so that whatever it holds at the end stems from the second value.
        observer.answer = nullptr;
        observer.told.clear();
        // Differs from the first value, so that there is something to follow. A handler that had
        // stayed deaf after the exception would write nothing, and the observer would hear
        // nothing.
        chosen.SetValue(CKString(c.second));
        EXPECT_FALSE(observer.told.empty()) << c.second;
    }
}

TEST(MediaCapabilities, PagesOfferTheSizesOfTheJob) {
    constexpr tagValueEnum kA4 = ValueNamed(kSizeOption, "iso-a4"), kA5 = ValueNamed(kSizeOption, "iso-a5");
    DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kMediaCollection).Add(kCover).Add(kFax);
        Capabilities(integrator, Path(kMediaCollection)).Add(kSizeOption, {kA4, kA5}).Add(kSize);
        Capabilities(integrator, Path(kMediaCollection, kSize)).Add(kWidth);
        integrator.GetCapabilitiesIntegrator().AddDimensionRangeCapability(
            Path(kMediaCollection, kSize, kWidth),
            {Dimension(100, kMillimetre), Dimension(300, kMillimetre)});
        // The cover and the fax state the same: A5 alone, and a width without a range. Whatever
        // they offer beyond that comes from the job.
        for (tagFeatureEnum const place : {kCover, kFax}) {
            Capabilities(integrator, Path(place)).Add(kMediaCollection);
            Capabilities(integrator, Path(place, kMediaCollection)).Add(kSizeOption, {kA5}).Add(kSize);
            Capabilities(integrator, Path(place, kMediaCollection, kSize)).Add(kWidth);
        }
    });
    auto& capabilities = model.manager.GetCapabilitiesIntegrator();
    auto const getNumberOfSizes = [&](tagFeatureEnum place) {
        std::vector<ValueId> sizes;
        capabilities.GetSupportedValueIds(Path(place, kMediaCollection, kSizeOption), sizes);
        return sizes.size();
    };
    // The cover takes the two sizes of the job in place of its own one, while the fax keeps the
    // single size that it stated.
    EXPECT_EQ(getNumberOfSizes(kCover), 2u);
    EXPECT_EQ(getNumberOfSizes(kFax), 1u);
    RangeOfDimension widths;
    // No range was stated for the cover, so the upper bound of 300 is the job's.
    EXPECT_TRUE(capabilities.GetDimensionRange(Path(kCover, kMediaCollection, kSize, kWidth), widths));
    EXPECT_EQ(widths.GetUpperBound(), Dimension(300, kMillimetre));

    // Replaced after the model was built: the cover has to follow a later change too, and goes
    // from two sizes to one.
    capabilities.AddOptionsCapability(Path(kMediaCollection, kSizeOption), {kA4}, kReplaceItems);
    EXPECT_EQ(getNumberOfSizes(kCover), 1u);
}

TEST(MediaCapabilities, NamesArePartOfThePlacesThatHaveMedia) {
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        // The cover gets paper that can be described but no kMedia. So the settings that belong to
        // names are there for the job and not for the cover.
        Capabilities(integrator).Add(kCover);
        integrator.GetCapabilitiesIntegrator().AddSupportedFeature(Path(kCover), kMediaCollection,
                                                                   kReplaceItems);
    });
    auto& capabilities = model.manager.GetCapabilitiesIntegrator();
    for (tagFeatureEnum const member : {kUseByName, kName, kOrigin}) {
        EXPECT_TRUE(capabilities.IsSupported(Path(member)));
        EXPECT_FALSE(capabilities.IsSupported(Path(kCover, member)));
    }
    // kName takes free text because kMedia does, and it goes when kMedia is removed.
    EXPECT_TRUE(capabilities.IsSupportingUserDefinedValues(Path(kName)));
    capabilities.RemoveFeatureCapability(Path(kMedia));
    EXPECT_FALSE(capabilities.IsSupported(Path(kName)));
}

TEST(MediaCapabilities, EffectivePaperMustSayWhatPaperMust) {
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        // The requirement is stated for the type in the collection alone, and has to hold for the
        // effective one as well.
        Capabilities(integrator, Path(kMediaCollection)).Require(kMediaType);
    });
    auto& capabilities = model.manager.GetCapabilitiesIntegrator();
    EXPECT_TRUE(capabilities.IsRequired(Path(kEffectiveCol, kMediaCollection, kMediaType)));
}

TEST(MediaCapabilities, FollowFromWhatIsInstalled) {
    constexpr tagFeatureEnum kOutputUnit = FeatureNamed("installable-output-delivery-unit-actual");
    constexpr tagFeatureEnum kPack = FeatureNamed("installable-productivity-pack-actual");
    constexpr tagFeatureEnum kEngine = FeatureNamed("installable-print-engine-actual");
    struct Case {
        tagFeatureEnum option;
        char const* value;
        bool hasNames, hasCoatings;
        int width;
    };
    // Without the pack, the name and the key are gone. With either of the two mff units, the
    // coatings are gone. A single engine lowers the widest paper from the stated 600 to 470. The
    // other values leave what the printer states.
    for (auto const& c : {Case{kPack, "installed", true, true, 600},
                          {kPack, "not-installed", false, true, 600},
                          {kOutputUnit, "hcs", true, true, 600},
                          {kOutputUnit, "professional-mff", true, false, 600},
                          {kOutputUnit, "professional-plus-mff", true, false, 600},
                          {kEngine, "single", true, true, 470},
                          {kEngine, "dual", true, true, 600}}) {
        DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
            StatePrinter(integrator);
            Capabilities(integrator).Add(kInstalled);
            Capabilities(integrator, Path(kMediaCollection)).Add(kSize);
            Capabilities(integrator, Path(kMediaCollection, kSize)).Add(kWidth);
            integrator.GetCapabilitiesIntegrator().AddDimensionRangeCapability(
                Path(kMediaCollection, kSize, kWidth),
                {Dimension(100, kMillimetre), Dimension(600, kMillimetre)});
            Capabilities(integrator, Path(kInstalled))
                .Add(kOutputUnit,
                     {ValueNamed(kOutputUnit, "hcs"), ValueNamed(kOutputUnit, "professional-mff"),
                      ValueNamed(kOutputUnit, "professional-plus-mff")})
                .Add(kPack, {ValueNamed(kPack, "installed"), ValueNamed(kPack, "not-installed")})
                .Add(kEngine, {ValueNamed(kEngine, "single"), ValueNamed(kEngine, "dual")});
            ListOfFeaturesRef const installed =
                integrator.GetDefaultSettings().GetListOfFeatures(FeatureId(kInstalled));
            // The pack is installed first, so that names are there in the cases about the other
            // options. In the cases about the pack itself, the next line writes over it.
            installed.GetOptionFeature(FeatureId(kPack)).SetValue(CKString("installed"));
            installed.GetOptionFeature(FeatureId(c.option)).SetValue(CKString(c.value));
        });
        auto& capabilities = model.manager.GetCapabilitiesIntegrator();
        EXPECT_EQ(capabilities.IsSupported(Path(kName)), c.hasNames) << c.value;
        EXPECT_EQ(capabilities.IsSupported(Path(kMediaCollection, kKey)), c.hasNames) << c.value;
        // The coatings come and go as a whole: the user's form along with both sides.
        for (tagFeatureEnum const member : {kSides, kCoating, kFront, kBack})
            EXPECT_EQ(capabilities.IsSupported(Path(kMediaCollection, member)), c.hasCoatings) << c.value;
        RangeOfDimension widths;
        EXPECT_TRUE(capabilities.GetDimensionRange(Path(kMediaCollection, kSize, kWidth), widths));
        EXPECT_EQ(widths.GetUpperBound(), Dimension(c.width, kMillimetre)) << c.value;
    }
}

}  // namespace drv
