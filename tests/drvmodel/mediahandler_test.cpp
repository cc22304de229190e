/*
 * Checks how the driver's model keeps a paper and its effective media type in step. The first two
 * tests call the plain functions that turn a description of type, weight and coating into an
 * effective type. The others build a DataModel from a callback that lists what a printer offers,
 * set a feature on one side and read what became of the other. Where a MassSet is open, several
 * settings form one batch and the results are read after Close. Some tests then run the validation
 * of the capabilities, which must not undo what was chosen.
 */
#include <gtest/gtest.h>

#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/handlers/effectivemediatype.h"
#include "datamodel/translators/attributebyteslisttranslator.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paths.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagFeatureEnum kWeight = FeatureNamed("media-weight-metric");
constexpr tagFeatureEnum kCoating = FeatureNamed("media-front-coating");
constexpr tagFeatureEnum kSizeOption = FeatureNamed("kdrv-media-size-option");
constexpr tagFeatureEnum kEffectiveCol = FeatureNamed("kdrv-effective-col");
constexpr tagFeatureEnum kApplicationCol = FeatureNamed("kdrv-application-col");
constexpr tagValueEnum kStationery = ValueNamed(kMediaType, "stationery");
constexpr tagValueEnum kHeavy = ValueNamed(kMediaType, "stationery-heavyweight");
constexpr tagValueEnum kCardstock = ValueNamed(kMediaType, "cardstock");
constexpr tagValueEnum kGlossyCardstock = ValueNamed(kMediaType, "cardstock-glossy");
constexpr tagValueEnum kTransparency = ValueNamed(kMediaType, "transparency");
constexpr tagValueEnum kGlossy = ValueNamed(kCoating, "glossy");
constexpr tagValueEnum kSatin = ValueNamed(kCoating, "satin");

// References to the features that the tests set and read, for use as Paper{model}. The
// initializers run in the order of declaration and use model, so model has to stay the first
// member. It is held by reference and must outlive the Paper. The effective type has the same path
// as the type, but below kEffectiveCol.
struct Paper {
    DataModel& model;
    OptionFeatureRef type = model.services.GetOptionFeature(Path(kMediaCollection, kMediaType));
    OptionFeatureRef coating = model.services.GetOptionFeature(Path(kMediaCollection, kCoating));
    IntegerFeatureRef weight = model.services.GetIntegerFeature(Path(kMediaCollection, kWeight));
    OptionFeatureRef effectiveType =
        model.services.GetOptionFeature(Path(kEffectiveCol, kMediaCollection, kMediaType));

    // Gives 0 where no weight is specified, so an expected 0 means that the weight was cleared.
    // StatePrinter's range starts at 60, which keeps 0 apart from the weights it offers.
    int GetWeight() const {
        std::int32_t grams = 0;
        return weight.GetValue(grams) ? grams : 0;
    }
};

// The printer that most tests start from. Callbacks with other needs call it first and then add to
// its capabilities or replace them. The lists matter to the expected values: it has no heavyweight
// cardstock, for example, though its weights go up to 300.
void StatePrinter(SourceDataIntegratorInterfaces& integrator) {
    Capabilities(integrator).Add(kMediaCollection);
    Capabilities(integrator, Path(kMediaCollection))
        .Add(kMediaType, {kStationery, kHeavy, kCardstock, kGlossyCardstock, kTransparency})
        .Add(kWeight, RangeOfInteger(60, 300))
        .Add(kCoating, {kGlossy, kSatin});
    // Weight and coating get no default here, so a fresh model has plain stationery as its
    // effective type too.
    integrator.GetDefaultSettings()
        .GetOptionFeature(Path(kMediaCollection, kMediaType))
        .SetValue(ValueId(kStationery));
}

}  // namespace

// A round trip through the vocabulary: a type is turned into a description, and the description
// must lead back to the same number. A type whose description is the same as another's would come
// back as that other one and fail here.
TEST(EffectiveMediaType, SaysTheSameAsWhatDescribesIt) {
    int count = 0;
    for (auto const& group : vocabulary::kValueGroups) {
        // A group can have several owners. The first one decides here whether its values are media
        // types.
        if (*group.owners.begin() != kMediaType) continue;
        for (auto const& value : group.values) {
            MediaDescription media = DescribeEffectiveMediaType(tagValueEnum{value.number});
            // The count of sheets in a set is filled in apart from the description, and the way
            // back is tested with it in place.
            media.orderCount = GetUsualOrderCount(tagValueEnum{value.number});
            EXPECT_EQ(GetEffectiveMediaType(media), value.number) << value.name;
            ++count;
        }
    }
    // Without this, the test would pass even if the filter above skipped all groups.
    EXPECT_GT(count, 100);
}

// The weights stand at the edges where the answer changes, with and without a gloss coating. At 89
// the paper is stationery, at 90 it is heavyweight stationery, and at 301 it is stationery again.
TEST(EffectiveMediaType, FollowsFromWeightAndCoating) {
    struct Case {
        int weight;
        char const *plain, *glossy;
    };
    // The first element names Case so that the braces after it convert to the same type. Coating
    // tells nothing at 89, 90 and 105, but splits the types from 177 on. With a weight of 0, gloss
    // alone is enough for cardstock-lightweight-glossy.
    for (auto const& c : {Case{0, "stationery", "cardstock-lightweight-glossy"},
                          {89, "stationery", "stationery"},
                          {90, "stationery-heavyweight", "stationery-heavyweight"},
                          {105, "cardstock-lightweight", "cardstock-lightweight"},
                          {177, "cardstock", "cardstock-glossy"},
                          {221, "cardstock-heavyweight", "cardstock-heavyweight-glossy"},
                          {300, "cardstock-heavyweight", "cardstock-heavyweight-glossy"},
                          {301, "stationery", "stationery"}}) {
        // The one description serves both checks, so the plain one has to come before the coating
        // is set.
        MediaDescription media{.type = kStationery, .weight = c.weight};
        EXPECT_EQ(ValueId(GetEffectiveMediaType(media)).GetValueName(), c.plain) << c.weight;
        media.frontCoating = kGlossy;
        EXPECT_EQ(ValueId(GetEffectiveMediaType(media)).GetValueName(), c.glossy) << c.weight;
    }
}

// Follows one paper through a chain of changes in both directions. The steps build on each other:
// the weight of 219 from the first choice is still there when the coating changes.
TEST(MediaHandler, KeepsThePaperAndItsEffectiveTypeInStep) {
    DataModel model(StatePrinter);
    Paper paper{model};
    EXPECT_EQ(paper.effectiveType.GetValue(), ValueId(kStationery));

    // The printer offers glossy cardstock as a type, yet the paper's own type stays stationery,
    // because weight and coating say the rest. 219 lies between 177, which counts as cardstock,
    // and 221, which counts as heavyweight.
    paper.effectiveType.SetValue(ValueId(kGlossyCardstock));
    EXPECT_EQ(paper.type.GetValue(), ValueId(kStationery));
    EXPECT_EQ(paper.coating.GetValue(), ValueId(kGlossy));
    EXPECT_EQ(paper.GetWeight(), 219);

    // With 219 still set, satin leads to plain cardstock, not to the glossy one.
    paper.coating.SetValue(ValueId(kSatin));
    EXPECT_EQ(paper.effectiveType.GetValue(), ValueId(kCardstock));
    // By the table in FollowsFromWeightAndCoating, 250 would be cardstock-heavyweight, which is
    // missing from StatePrinter's list. The effective type falls back to stationery, while the
    // user's weight is left alone.
    paper.weight.SetValue(250);  // there is no type for it, but it stays
    EXPECT_EQ(paper.effectiveType.GetValue(), ValueId(kStationery));
    EXPECT_EQ(paper.GetWeight(), 250);

    // A transparency can't be told by weight and coating, so here the paper's type itself changes.
    // The satin and the 250 belonged to the paper before and are cleared.
    paper.effectiveType.SetValue(ValueId(kTransparency));
    EXPECT_EQ(paper.type.GetValue(), ValueId(kTransparency));
    EXPECT_FALSE(paper.coating.IsSpecified());
    EXPECT_EQ(paper.GetWeight(), 0);
}

// Chosen alone, a transparency clears the coating, as the test above shows. Within one batch the
// satin is a choice of its own and has to survive.
TEST(MediaHandler, ATypeAndACoatingCanBeChosenAtOnce) {
    DataModel model(StatePrinter);
    Paper paper{model};
    MassSet massSet(model.services);
    paper.coating.SetValue(ValueId(kSatin));
    paper.effectiveType.SetValue(ValueId(kTransparency));
    // The batch ends here, so the expectations must come after it.
    massSet.Close();
    EXPECT_EQ(paper.effectiveType.GetValue(), ValueId(kTransparency));
    EXPECT_EQ(paper.coating.GetValue(), ValueId(kSatin));
}

// Within a batch the order of the two settings must not matter, so the cases run both ways round.
TEST(MediaHandler, ATypeAndAWeightCanBeChosenAtOnce) {
    struct Case {
        tagValueEnum chosen;
        int weight;
        tagValueEnum effectiveType;
        int keptWeight;
    };
    // Stationery of 100 becomes heavyweight stationery, since 100 lies between the edges at 90 and
    // 105. A transparency says nothing of weight and keeps the 100. Glossy cardstock stands for a
    // weight of its own, so its 219 wins over the 100.
    for (auto const& c : {Case{kStationery, 100, kHeavy, 100},
                          {kTransparency, 100, kTransparency, 100},
                          {kGlossyCardstock, 100, kGlossyCardstock, 219}})
        for (bool const isWeightFirst : {true, false}) {
            DataModel model(StatePrinter);
            Paper paper{model};
            // Stationery is the default, so choosing it on a fresh model would change nothing.
            // Starting from cardstock makes all three choices real changes.
            paper.effectiveType.SetValue(ValueId(kCardstock));
            MassSet massSet(model.services);
            if (isWeightFirst) paper.weight.SetValue(c.weight);
            paper.effectiveType.SetValue(ValueId(c.chosen));
            if (!isWeightFirst) paper.weight.SetValue(c.weight);
            massSet.Close();
            EXPECT_EQ(paper.effectiveType.GetValue(), ValueId(c.effectiveType));
            EXPECT_EQ(paper.GetWeight(), c.keptWeight);
        }
}

// Not that of the paper before, which a validation would bring back.
TEST(MediaHandler, PaperThatMustHaveAWeightAndACoatingHasTheUsualOnes) {
    // Require makes the validation fill in a weight and a coating where a choice has cleared them.
    // The defaults set below, 80 and satin, are what it should fill in.
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        Capabilities(integrator, Path(kMediaCollection)).Require(kWeight).Require(kCoating);
        ListOfFeaturesRef const media =
            integrator.GetDefaultSettings().GetListOfFeatures(FeatureId(kMediaCollection));
        // 80 is below the edge at 90, so stationery remains stationery once the weight is filled
        // in.
        media.GetIntegerFeature(FeatureId(kWeight)).SetValue(80);
        media.GetOptionFeature(FeatureId(kCoating)).SetValue(ValueId(kSatin));
    });
    Paper paper{model};
    // Leaves 219 and glossy behind. Both differ from the defaults, so a value that came back from
    // this paper would show.
    paper.effectiveType.SetValue(ValueId(kGlossyCardstock));
    for (tagValueEnum const type : {kStationery, kTransparency}) {
        paper.effectiveType.SetValue(ValueId(type));
        // The order matters: the choice clears, then the validation fills in. The type must come
        // through unchanged, so what is filled in may not lead to another effective type.
        model.services.ExecuteCapabilitiesValidationOnCurrentSettings(
            ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
        EXPECT_EQ(paper.effectiveType.GetValue(), ValueId(type));
        EXPECT_EQ(paper.GetWeight(), 80);
        EXPECT_EQ(paper.coating.GetValue(), ValueId(kSatin));
    }
}

// All these features are required and have a default that is not plain. A transparency tells
// nothing of them, and they must end up plain instead of returning to that default.
TEST(MediaHandler, WhatATypeDoesntSayOfThePaperIsPlain) {
    struct Attribute {
        tagFeatureEnum feature;
        char const *usual, *plain;
    };
    // The first text is what the printer has as its default, the second is what is expected once a
    // transparency is chosen.
    auto const attributes = {Attribute{kCoating, "glossy", "none"},
                             {FeatureNamed("media-back-coating"), "glossy", "none"},
                             {FeatureNamed("media-hole-count"), "3", "0"},
                             {FeatureNamed("media-pre-printed"), "letter-head", "blank"},
                             {FeatureNamed("media-recycled"), "standard", "none"}};
    DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        Capabilities media(integrator, Path(kMediaCollection));
        // The list is given anew because it needs pre-punched stationery, a type that tells of
        // holes. Glossy cardstock tells of a coating.
        media.Add(kMediaType, {kStationery, kTransparency, ValueNamed(kMediaType, "stationery-pre-punched"),
                               kGlossyCardstock});
        // Both values are offered, so that the plain one is a valid result, and the special one
        // becomes the default that must not win.
        for (auto const& [feature, usual, plain] : attributes) {
            ValueId const special(feature, CKString(usual)), none(feature, CKString(plain));
            media.Add(feature, {special.GetValueEnum(), none.GetValueEnum()}).Require(feature);
            integrator.GetDefaultSettings()
                .GetOptionFeature(Path(kMediaCollection, feature))
                .SetValue(special);
        }
    });
    // The Paper lasts for this statement alone. The choice stays in the model, where the loop
    // below reads it.
    Paper{model}.effectiveType.SetValue(ValueId(kTransparency));
    for (auto const& [feature, usual, plain] : attributes)
        EXPECT_EQ(model.services.GetOptionFeature(Path(kMediaCollection, feature)).GetValue().GetValueName(),
                  plain);
}

// The required weight has a default of 200, which counts as cardstock. If the validation filled in
// that 200 after stationery was chosen, the effective type would turn back into cardstock, so a
// light 80 is expected instead.
TEST(MediaHandler, StationeryIsLightWhereCardstockIsUsual) {
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        Capabilities(integrator, Path(kMediaCollection)).Require(kWeight);
        integrator.GetDefaultSettings().GetIntegerFeature(Path(kMediaCollection, kWeight)).SetValue(200);
    });
    Paper paper{model};
    // Nothing has been set yet. The default weight of 200 lies between 177 and 221 and makes the
    // default stationery cardstock.
    EXPECT_EQ(paper.effectiveType.GetValue(), ValueId(kCardstock));
    paper.effectiveType.SetValue(ValueId(kStationery));
    model.services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
    EXPECT_EQ(paper.effectiveType.GetValue(), ValueId(kStationery));
    EXPECT_EQ(paper.GetWeight(), 80);
}

// Where no type tells of coatings, users choose them apart from it.
TEST(MediaHandler, AnotherPaperHasNoCoatingOfTheLast) {
    constexpr tagFeatureEnum kBackCoating = FeatureNamed("media-back-coating");
    // In the first round the printer has glossy cardstock, a type that tells of a coating, so
    // another type clears the coatings. In the second round no such type is offered and both
    // coatings stay as the user set them.
    for (bool const isToldByType : {true, false}) {
        DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
            StatePrinter(integrator);
            Capabilities media(integrator, Path(kMediaCollection));
            media.Add(kBackCoating, {kGlossy});
            // The shorter list leaves out kGlossyCardstock, the one type of StatePrinter that
            // names a coating.
            if (!isToldByType) media.Add(kMediaType, {kStationery, kTransparency});
        });
        Paper paper{model};
        OptionFeatureRef back = model.services.GetOptionFeature(Path(kMediaCollection, kBackCoating));
        paper.coating.SetValue(ValueId(kGlossy));
        back.SetValue(ValueId(kGlossy));
        paper.effectiveType.SetValue(ValueId(kTransparency));
        // An empty ValueId is what a cleared feature gives, so one comparison serves both rounds.
        ValueId const kept = isToldByType ? ValueId() : ValueId(kGlossy);
        EXPECT_EQ(paper.coating.GetValue(), kept);
        EXPECT_EQ(back.GetValue(), kept);
    }
}

// Here the whole collection is no longer specified when the effective type is set. The choice must
// make the type count again, not just store a value in a collection that is put aside.
TEST(MediaHandler, ATypeThatIsChosenAfterThePaperWasPutAsideCounts) {
    DataModel model(StatePrinter);
    Paper paper{model};
    model.services.GetListOfFeatures(Path(kMediaCollection)).SetIsSpecified(false);
    paper.effectiveType.SetValue(ValueId(kTransparency));
    EXPECT_TRUE(paper.type.IsSpecified());
    EXPECT_EQ(paper.type.GetValue(), ValueId(kTransparency));
}

// StatePrinter doesn't offer bond, so the validation has to replace the type. The weight of 200 is
// within the range from 60 to 300 and stays, and together with the default stationery it gives
// cardstock.
TEST(MediaHandler, PaperOfAnotherPrinterKeepsItsWeight) {
    constexpr tagValueEnum kBond = ValueNamed(kMediaType, "bond");
    DataModel model(StatePrinter);
    Paper paper{model};
    // Type, weight and effective type arrive together. Without the batch, setting the effective
    // type last could clear the weight set just before it.
    MassSet massSet(model.services);  // as a load
    paper.type.SetValue(ValueId(kBond));
    paper.weight.SetValue(200);
    paper.effectiveType.SetValue(ValueId(kBond));
    massSet.Close();
    model.services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
    EXPECT_EQ(paper.type.GetValue(), ValueId(kStationery));
    EXPECT_EQ(paper.GetWeight(), 200);
    EXPECT_EQ(paper.effectiveType.GetValue(), ValueId(kCardstock));
}

// Where all that it takes is too light, the type stands for itself.
TEST(MediaHandler, HeavyPaperIsAsHeavyAsThePrinterTakesIt) {
    // Cardstock starts at 177. A printer that goes up to 200 can express it as stationery of 200,
    // while one that stops at 160 can't, so there the paper's type itself becomes cardstock. In
    // both cases the weight is the heaviest that the printer takes.
    for (auto const& [heaviest, type] : {std::pair(200, kStationery), {160, kCardstock}}) {
        DataModel model([&, heaviest = heaviest](SourceDataIntegratorInterfaces& integrator) {
            StatePrinter(integrator);
            // Replacing the items matters: merged with StatePrinter's range, the weights would
            // still go up to 300.
            integrator.GetCapabilitiesIntegrator().AddListOfRangesCapability(Path(kMediaCollection, kWeight),
                                                                             {{60, heaviest}}, kReplaceItems);
        });
        Paper paper{model};
        paper.effectiveType.SetValue(ValueId(kCardstock));
        model.services.ExecuteCapabilitiesValidationOnCurrentSettings(
            ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
        EXPECT_EQ(paper.effectiveType.GetValue(), ValueId(kCardstock));
        EXPECT_EQ(paper.type.GetValue(), ValueId(type));
        EXPECT_EQ(paper.GetWeight(), heaviest);
    }
}

// They say the same as another type, a weight or a print, which this printer doesn't offer.
TEST(MediaHandler, TypesStayWhereThePrinterOffersNothingElseOfThem) {
    // Cardstock could be told as stationery with a weight, but this printer has no stationery.
    // Letterhead could be told by its print, but that feature is added below without values. So
    // the types have to stand for themselves and outlast the validation.
    for (char const* const type : {"cardstock", "stationery-letterhead"}) {
        DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
            Capabilities(integrator).Add(kMediaCollection);
            Capabilities(integrator, Path(kMediaCollection))
                .Add(kMediaType, {kTransparency, ValueId(kMediaType, CKString(type)).GetValueEnum()})
                .Add(kWeight, RangeOfInteger(60, 300))
                .Add(FeatureNamed("media-pre-printed"));
        });
        Paper paper{model};
        paper.effectiveType.SetValue(CKString(type));
        model.services.ExecuteCapabilitiesValidationOnCurrentSettings(
            ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
        EXPECT_EQ(paper.effectiveType.GetValue().GetValueName(), type);
    }
}

// A count of sheets is kept only for paper that comes in sets. The same 4 is set twice: on
// stationery it doesn't stay specified, on letterhead it does.
TEST(MediaHandler, LetterheadCanComeInSets) {
    constexpr tagFeatureEnum kOrderCount = FeatureNamed("media-order-count");
    constexpr tagFeatureEnum kPrePrinted = FeatureNamed("media-pre-printed");
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        Capabilities(integrator, Path(kMediaCollection))
            .Add(kPrePrinted, {ValueNamed(kPrePrinted, "letter-head")})
            .Add(kOrderCount, RangeOfInteger(1, 20));
    });
    Paper paper{model};
    auto sheets = model.services.GetIntegerFeature(Path(kMediaCollection, kOrderCount));
    sheets.SetValue(4);
    EXPECT_FALSE(sheets.IsSpecified()) << "stationery";
    // After this the count must be set again, because the first attempt left nothing behind.
    paper.effectiveType.SetValue(CKString("stationery-letterhead"));
    sheets.SetValue(4);
    EXPECT_TRUE(sheets.IsSpecified());
}

// Ordered stock would normally be a type like others. On a paper type that the user has named, it
// may add a count of sheets but must not replace the name.
TEST(MediaHandler, PaperThatTheUserHasDefinedStaysWhenItComesInSets) {
    constexpr tagFeatureEnum kOrderCount = FeatureNamed("media-order-count");
    constexpr tagValueEnum kOrderedStock = ValueNamed(kMediaType, "kdrv-ordered-stock");
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        StatePrinter(integrator);
        // Merging keeps the types that StatePrinter has listed and allows new names beside them.
        integrator.GetCapabilitiesIntegrator().AddUserDefinableFeature(Path(kMediaCollection), kMediaType,
                                                                       kMergeItems);
        Capabilities(integrator, Path(kMediaCollection)).Add(kOrderCount, RangeOfInteger(1, 20));
    });
    Paper paper{model};
    // Setting a name that isn't in the list gives back the id of the new value, which is needed
    // for the comparison below.
    ValueId const tickets = paper.type.SetValue(CKString("Tickets"));
    paper.effectiveType.SetValue(ValueId(kOrderedStock));
    EXPECT_EQ(paper.type.GetValue(), tickets);
    // No count was set here, so the 5 must come from choosing ordered stock. It lies within the
    // range from 1 to 20 that the printer offers.
    std::int32_t sheets = 0;
    EXPECT_TRUE(model.services.GetIntegerFeature(Path(kMediaCollection, kOrderCount)).GetValue(sheets));
    EXPECT_EQ(sheets, 5);
    EXPECT_EQ(paper.effectiveType.GetValue(), ValueId(kOrderedStock));
}

// Two models of the same printer stand for the time before and after storing. What one exports,
// the other imports, so the result can't come from values left in memory.
TEST(MediaHandler, PaperComesBackAsItWasStored) {
    auto const getTranslator = [](DataModel& model) {
        return model.services.GetAttributeBytesListTranslator(FPE_ALL_FEATURES, IOECONTEXT_INCLUSIVE,
                                                              IOEFE_INCLUSIVE);
    };
    DataModel writer(StatePrinter), reader(StatePrinter);
    Paper const stored{writer}, loaded{reader};
    // The Paper is const, so the value is set through a copy of the reference, which leads to the
    // same feature.
    IntegerFeatureRef(stored.weight).SetValue(100);
    // Stops here if 100 doesn't give heavyweight stationery, as the comparison after the import
    // would then mean nothing.
    ASSERT_EQ(stored.effectiveType.GetValue(), ValueId(kHeavy));
    getTranslator(reader)->ImportSettings(getTranslator(writer)->ExportSettings(),
                                          E_INTERNAL_DATA_CURRENT_VERSION, E_ACTION_REPLACE);
    EXPECT_EQ(loaded.effectiveType.GetValue(), ValueId(kHeavy));
    EXPECT_EQ(loaded.GetWeight(), 100);
}

TEST(MediaHandler, OffersTheUsersOwnSizesAndReturnsToThatOfTheApplication) {
    // Stands in for the application and offers one dictionary of page sizes, to which the test
    // adds a size of its own. It is declared before the model, which gets a pointer to it, and so
    // outlives it.
    struct Host final : ApplicationFeatureServicesBase {
        PageSizeDictionary sizes{nullptr, true};
        PageSizeDictionary& GetPageSizeDictionary() override { return sizes; }
    } host;
    host.sizes.AddCustomSize("Poster", Dimension(400, kMillimetre), Dimension(600, kMillimetre), kMillimetres,
                             0);
    DataModel model(
        [](SourceDataIntegratorInterfaces& integrator) {
            StatePrinter(integrator);
            Capabilities(integrator, Path(kMediaCollection))
                .Add(kSizeOption, {ValueNamed(kSizeOption, "iso-a4")});
        },
        &host);
    // The printer lists A4 alone. The user's size and the one for mixed sizes are added to it, in
    // this order, and sizes[1] is used again below.
    std::vector<ValueId> sizes;
    model.manager.GetCapabilitiesIntegrator().GetSupportedValueIds(Path(kMediaCollection, kSizeOption),
                                                                   sizes);
    ASSERT_EQ(sizes.size(), 3u);
    EXPECT_EQ(sizes[1].GetValueName(), "custom_size[Poster]");
    EXPECT_EQ(sizes[2].GetValueName(), "Mixed_Sizes");

    auto application = model.services.GetOptionFeature(Path(kApplicationCol, kMediaCollection, kSizeOption));
    auto output = model.services.GetOptionFeature(Path(kEffectiveCol, kMediaCollection, kSizeOption));
    EXPECT_EQ(output.GetValue(), application.GetValue());
    // The application's size is changed to the user's own, then the event for driver defaults must
    // bring the output back to it. Comparing with the application's value also shows that a custom
    // size can be taken over.
    application.SetValue(sizes[1]);
    model.services.ProcessEvent(EventNotification(EVENT_DRIVER_DEFAULT_ALL));
    EXPECT_EQ(output.GetValue(), application.GetValue());
}

}  // namespace drv
