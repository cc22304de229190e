/*
 * Checks what the model adds by itself to the capabilities that a printer states: the effective
 * media collection, which sums up the paper, and the choice of coated sides and coating. Each test
 * builds a model from a function that states a small printer, then asks the capabilities
 * integrator what is offered. One changes the stated types afterwards, to see that the derived
 * ones follow. Another saves settings with an insert as defaults and goes back to the standard
 * ones, which must have no insert.
 */
#include <gtest/gtest.h>

#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paths.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kEffectiveCol = FeatureNamed("kdrv-effective-col");
constexpr tagFeatureEnum kCover = FeatureNamed("cover-front");
constexpr tagFeatureEnum kMediaSize = FeatureNamed("media-size");
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagValueEnum kLabels = ValueNamed(kMediaType, "labels");
constexpr tagValueEnum kStationery = ValueNamed(kMediaType, "stationery");
constexpr tagValueEnum kStationery2 = ValueNamed(kMediaType, "stationery2");

// A space follows each name, the last one too, so the expected texts end with one. An empty text
// says that no value is offered.
std::string GetChoices(DataModel& model, FeatureIdWithContext const& setting) {
    std::vector<ValueId> values;
    model.manager.GetCapabilitiesIntegrator().GetSupportedValueIds(setting, values);
    std::string names;
    for (ValueId const& value : values) names += value.GetValueName().ToUtf8() + ' ';
    return names;
}

}  // namespace

TEST(EffectiveMedia, OffersWhatTheMediaCollectionBesideItDoes) {
    constexpr tagFeatureEnum kPrePrinted = FeatureNamed("media-pre-printed");
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kMediaCollection).Add(kCover);
        Capabilities(integrator, Path(kMediaCollection))
            .Add(kMediaSize)
            .Add(kMediaType, {kStationery, kStationery2, kLabels})
            .Add(kPrePrinted, {ValueNamed(kPrePrinted, "letter-head")})
            .Add(FeatureNamed("media-recycled"));
        Capabilities(integrator, Path(kCover)).Add(kMediaCollection);
        integrator.GetCapabilitiesIntegrator().AddSupportedFeature(
            Path(kCover, kMediaCollection), FeatureNamed("media-color"), kReplaceItems);
        integrator.GetDefaultSettings()
            .GetOptionFeature(Path(kMediaCollection, kMediaType))
            .SetValue(ValueId(kLabels));
    });
    auto& capabilities = model.manager.GetCapabilitiesIntegrator();
    // Two more types than were stated: the letterhead and the recycled form of stationery, which
    // go with the two settings added after the type.
    EXPECT_EQ(GetChoices(model, Path(kMediaCollection, kMediaType)),
              "stationery stationery2 labels stationery-letterhead stationery-recycled ");
    // The collection itself offers stationery2, but the effective one leaves it out.
    EXPECT_EQ(GetChoices(model, Path(kEffectiveCol, kMediaCollection, kMediaType)),
              "stationery labels stationery-letterhead stationery-recycled ");
    EXPECT_TRUE(capabilities.IsSupported(
        Path(kEffectiveCol, kMediaCollection, kMediaSize, FeatureNamed("x-dimension"))));
    EXPECT_EQ(model.services.GetOptionFeature(Path(kEffectiveCol, kMediaCollection, kMediaType)).GetValue(),
              ValueId(kLabels));
    EXPECT_FALSE(capabilities.IsSupported(Path(kCover, kEffectiveCol)));  // neither size nor type

    // The effective types are worked out again from the new list. stationery2 is left out once
    // more, and the letterhead and recycled forms have gone with stationery, so labels alone
    // remains.
    capabilities.AddOptionsCapability(Path(kMediaCollection, kMediaType), {kLabels, kStationery2},
                                      kReplaceItems);
    EXPECT_EQ(GetChoices(model, Path(kEffectiveCol, kMediaCollection, kMediaType)), "labels ");
}

TEST(EffectiveMedia, OfSavedDefaultsMakesNoPagesInTheStandardOnes) {
    constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kInserts);
        Capabilities(integrator, Path(kInserts)).Add(kMediaCollection);
        Capabilities(integrator, Path(kInserts, kMediaCollection)).Add(kMediaType, {kStationery, kLabels});
    });
    DefaultSettings& defaults = model.manager.GetDefaultSettingsRef();
    // Writing to a setting of item 0 is what gives the job an insert here.
    model.services.GetOptionFeature(Path(kInserts, Item{0}, kMediaCollection, kMediaType))
        .SetValue(ValueId(kLabels));
    // Saving the defaults and going back to the standard ones happen in one mass set, so what
    // waits for its end finds the standard ones active already. The insert mustn't turn up in
    // them.
    MassSet massSet(model.services);
    defaults.MakeCurrentSettingsTheActiveDefaults(FPE_ALL_FEATURES);
    defaults.SetActiveDefaultSettings(DEFAULT_SETTINGS_STANDARD);
    massSet.Close();
    EXPECT_EQ(defaults.GetSettings(DEFAULT_SETTINGS_ACTIVE).GetNumberOfListItems(Path(kInserts)), 0u);
}

TEST(CoatingCapabilities, SumUpBothSides) {
    constexpr tagFeatureEnum kFront = FeatureNamed("media-front-coating");
    constexpr tagFeatureEnum kBack = FeatureNamed("media-back-coating");
    struct Case {
        bool hasFront, hasBack;
        char const *sides, *coatings;
    };
    // The choice hangs on the front: with the back alone nothing is offered. The front gives
    // uncoated and one-sided, and a back beside it adds two-sided. The coatings are the same with
    // and without a back.
    for (auto const& c : {Case{true, true, "uncoated one-sided two-sided ", "glossy matte "},
                          {true, false, "uncoated one-sided ", "glossy matte "},
                          {false, true, "", ""},
                          {false, false, "", ""}}) {
        DataModel model([&](SourceDataIntegratorInterfaces& integrator) {
            Capabilities(integrator).Add(kMediaCollection);
            Capabilities media(integrator, Path(kMediaCollection));
            media.Add(kMediaType);
            // The values are named by the front and serve for the back too.
            auto const coatings = {ValueNamed(kFront, "glossy"), ValueNamed(kFront, "matte")};
            if (c.hasFront) media.Add(kFront, coatings);
            if (c.hasBack) media.Add(kBack, coatings);
        });
        constexpr tagFeatureEnum kSides = FeatureNamed("kdrv-media-sides-coated");
        EXPECT_EQ(GetChoices(model, Path(kMediaCollection, kSides)), c.sides);
        EXPECT_EQ(GetChoices(model, Path(kMediaCollection, FeatureNamed("kdrv-media-coating"))), c.coatings);
        EXPECT_EQ(model.manager.GetCapabilitiesIntegrator().IsSupported(Path(kMediaCollection, kSides)),
                  c.hasFront);
    }
}

}  // namespace drv
