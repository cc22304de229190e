/*
 * Checks how exceptions, inserts and covers fit into a whole data model, beyond what their own
 * lists do. Each model is built from a short statement of capabilities and defaults. The tests
 * then act through the services, or write settings and notify observers, and read the results from
 * the option, the flags, the lists and the settings themselves. Validation, import, reset and
 * upgrade each get their turn, since each of them could lose special pages or bring back unwanted
 * ones.
 */
#include "datamodel/specialpages/specialpagesdatasource.h"

#include "base/driverversion.h"
#include "datamodel/specialpages/specialpagesservices.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/settingstree.h"
#include "support/testdata.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kExceptions = FeatureNamed("page-overrides");
constexpr tagFeatureEnum kHasExceptions = FeatureNamed("kdrv-one-or-more-exceptions");
constexpr tagFeatureEnum kHasInserts = FeatureNamed("kdrv-one-or-more-inserts");
constexpr tagFeatureEnum kHasInsertsBeforePageOne = FeatureNamed("kdrv-insert-Before-one");
constexpr tagFeatureEnum kPlaces = FeatureNamed("kdrv-page-inserts-pages-col");
constexpr tagFeatureEnum kFront = FeatureNamed("cover-front");
constexpr tagFeatureEnum kCoverOption = FeatureNamed("kdrv-cover-options");

// Leaves out on purpose what must be added without being asked for: the cover option, the places
// of inserts, the flags and the pages of exceptions. There is no back cover either.
void StateSpecialPages(SourceDataIntegratorInterfaces& integrator) {
    Capabilities(integrator).Add(kExceptions).Add(kInserts).Add(kFront);
    Capabilities(integrator, Path(kExceptions)).Add(kMediaCollection);
    Capabilities(integrator, Path(kExceptions, kMediaCollection)).Add(kMediaWeight, RangeOfInteger(1, 400));
    integrator.GetDefaultSettings().GetListOfFeatures(kFront).SetIsSpecified(true);  // what covers start with
}

struct SpecialPagesOfAPrinter : testing::Test {
    DataModel model{StateSpecialPages};
    Settings& settings = model.manager.GetCurrentSettingsRef();

    // Starts from true, so that a flag which can't be read doesn't pass for one that is off.
    // Reading must also succeed.
    bool IsSet(tagFeatureEnum flag) {
        bool isSet = true;
        EXPECT_TRUE(model.services.GetBooleanFeature(Path(flag)).GetValue(isSet));
        return isSet;
    }
};

}  // namespace

TEST_F(SpecialPagesOfAPrinter, BringWhatBelongsToThem) {
    auto const& capabilities = model.manager.GetCapabilitiesIntegrator();
    std::vector<ValueId> options;
    capabilities.GetSupportedValueIds(Path(kCoverOption), options);
    // Only the choices that the stated covers allow are offered, so nothing that needs a back
    // cover is among them.
    EXPECT_EQ(options, (std::vector<ValueId>{ValueNamed(kCoverOption, "cover-none"),
                                             ValueNamed(kCoverOption, "cover-front-only")}));
    EXPECT_TRUE(capabilities.IsSupported(Path(kInserts, kPlaces, kAfterPage)));
    EXPECT_EQ(settings.GetNumberOfListItems(Path(kInserts)), 0u);
    for (tagFeatureEnum const flag : {kHasExceptions, kHasInserts, kHasInsertsBeforePageOne})
        EXPECT_FALSE(IsSet(flag));
}

// This printer has no back cover.
TEST_F(SpecialPagesOfAPrinter, AreTheCoverThatItHas) {
    Covers& covers = model.manager.GetSpecialPagesServices().GetCovers();
    OptionFeatureRef option = model.services.GetOptionFeature(Path(kCoverOption));
    // The defaults specify the front cover, but a new job must still start without one.
    EXPECT_FALSE(settings.IsSpecified(Path(kFront)));
    for (auto const& [choice, hasCover] : {std::pair("cover-front-only", true), {"cover-none", false}}) {
        // Setting the option through the services reaches the covers at once. The direct write to
        // the settings further down needs a notification to do so.
        option.SetValue(CKString(choice));
        EXPECT_EQ(settings.IsSpecified(Path(kFront)), hasCover) << choice;
        EXPECT_EQ(covers.IsAFrontCover(), hasCover) << choice;
    }
    settings.SetIsSpecified(Path(kFront), true);
    model.manager.NotifyObservers();
    EXPECT_EQ(option.GetValue().GetValueName(), "cover-front-only");
}

TEST_F(SpecialPagesOfAPrinter, AreToldByFlags) {
    SpecialPagesServices& pages = model.manager.GetSpecialPagesServices();
    pages.AddExceptions({{1, 2}}, 10);
    EXPECT_TRUE(IsSet(kHasExceptions));
    pages.AddInserts({3}, 10);
    // Page 3 sets the flag for inserts in general, but not the one for inserts before page one.
    // Moving the insert to page 0 below sets that too.
    EXPECT_TRUE(IsSet(kHasInserts));
    EXPECT_FALSE(IsSet(kHasInsertsBeforePageOne));
    SpecialPagesSummaryItemList summary;
    summary.PopulateFromSpecialPages({&pages.GetInserts()});
    SelectedSpecialPageItems selected;
    selected.AddSelectedItem(summary.GetNextItem());
    pages.EditAndCreateInserts(selected, {0}, 10);
    EXPECT_TRUE(IsSet(kHasInsertsBeforePageOne));
    pages.DeleteAllItems();
    for (tagFeatureEnum const flag : {kHasExceptions, kHasInserts, kHasInsertsBeforePageOne})
        EXPECT_FALSE(IsSet(flag));

    // Also when the printer no longer takes them.
    pages.AddExceptions({{1, 2}}, 10);
    // Page 0 makes sure that all three flags are on before support is withdrawn; otherwise their
    // being off at the end would prove nothing.
    pages.AddInserts({0}, 10);
    for (tagFeatureEnum const list : {kExceptions, kInserts})
        model.manager.GetCapabilitiesIntegrator().RemoveFeatureCapability(list);
    // Removing the capabilities leaves the settings to be dealt with here, so the validation has
    // to come after it.
    model.services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
    for (tagFeatureEnum const flag : {kHasExceptions, kHasInserts, kHasInsertsBeforePageOne})
        EXPECT_FALSE(IsSet(flag));
}

TEST_F(SpecialPagesOfAPrinter, AreStillThereAfterAValidation) {
    SpecialPagesServices& pages = model.manager.GetSpecialPagesServices();
    pages.AddExceptions({{2, 4}}, 10);
    pages.AddInserts({3}, 10);
    // The stated capabilities name no pages for exceptions and no places for inserts. If these
    // were not supported all the same, a validation could take them away.
    model.services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
    EXPECT_EQ(pages.GetExceptions().GetTotalPageRanges(), 1u);
    EXPECT_EQ(pages.GetInserts().GetTotalInserts(), 1u);
    std::vector<RangeOfInteger> ranges;
    // The settings are read as well, because the list alone could still show what it had loaded
    // earlier.
    settings.GetRangeOfIntegerValues(Path(kExceptions, Item{0}, kPages), ranges);
    EXPECT_EQ(ranges, (std::vector<RangeOfInteger>{{2, 4}}));
}

// That version had nowhere said that exceptions have pages.
TEST_F(SpecialPagesOfAPrinter, AreStillThereInAJobThatAnOlderVersionSaved) {
    SpecialPagesServices& pages = model.manager.GetSpecialPagesServices();
    std::string const state = ReadTestData("older.state");  // with an exception for the pages 2 to 4
    model.manager.ImportDataModelState({state.data(), state.size()}, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION,
                                       E_ACTION_REPLACE);
    // Added after the import, which replaces everything. Page 7 doesn't touch 2-4, so a total of 2
    // shows that the imported pages outlived both this call and the validation.
    pages.AddExceptions({{7, 7}}, 10);
    model.services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
    EXPECT_EQ(pages.GetExceptions().GetTotalPageRanges(), 2u);
}

// Also where they have defaults of their own.
TEST(Covers, AreAfterAResetAsTheyAreByDefault) {
    constexpr tagFeatureEnum kBack = FeatureNamed("cover-back");
    constexpr tagValueEnum kNone = ValueNamed(kCoverOption, "cover-none"),
                           kFrontOnly = ValueNamed(kCoverOption, "cover-front-only"),
                           kBoth = ValueNamed(kCoverOption, "cover-both-different");
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kFront).Add(kBack);
        for (tagFeatureEnum const cover : {kFront, kBack}) {
            // Gives each cover a default inside it, which must not be taken to mean that the job
            // has that cover by default.
            Capabilities(integrator, Path(cover)).Add(kSides, {kTwoSided});
            integrator.GetDefaultSettings().GetOptionFeature(Path(cover, kSides)).SetValue(kTwoSided);
        }
    });
    model.manager.GetDefaultSettingsRef()
        .GetSettings(DEFAULT_SETTINGS_STANDARD)
        .SetIsSpecified(Path(kFront), true);  // as a state of an older version says
    model.manager.ImportDataModelState(model.manager.ExportDataModelState(),
                                       E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
    OptionFeatureRef option = model.services.GetOptionFeature(Path(kCoverOption));
    // The first round uses the defaults as imported, where no cover is expected although the front
    // one was marked as specified. The second makes a job with a front cover the default.
    for (tagValueEnum const byDefault : {kNone, kFrontOnly}) {
        if (byDefault != kNone) {
            option.SetValue(byDefault);
            model.manager.GetDefaultSettingsRef().MakeCurrentSettingsTheActiveDefaults(FPE_ALL_FEATURES);
        }
        // Starting from none and from both, a reset to front only has to add the front cover in
        // one case and remove the back one in the other.
        for (tagValueEnum const before : {kNone, kBoth}) {
            option.SetValue(before);
            SetOfSettingIds settings;
            for (tagFeatureEnum const setting : {kFront, kBack, kCoverOption})
                settings.InsertSetting(Path(setting));
            model.services.SetToDefaultValues(settings, FPE_ALL_FEATURES, IOECONTEXT_INCLUSIVE,
                                              IOEFE_INCLUSIVE);
            EXPECT_EQ(option.GetValue(), ValueId(byDefault));
            // The same again without naming the option: resetting the covers one by one has to
            // bring it along.
            option.SetValue(before);
            model.services.GetListOfFeatures(Path(kFront)).SetToDefaultValue();
            model.services.GetListOfFeatures(Path(kBack)).SetToDefaultValue();
            EXPECT_EQ(option.GetValue(), ValueId(byDefault));
        }
    }
}

// As where a missing unit rules them out for good.
TEST(Covers, AreNotShownOnceARuleHasTakenThemAway) {
    constexpr tagFeatureEnum kBack = FeatureNamed("cover-back");
    constexpr tagFeatureEnum kFixed = FeatureNamed("kdrv-cbr-time-restricted");  // no rule can change it
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kFront).Add(kBack);
        // One rule for each cover: when the fixed feature is false, the cover has to be
        // unspecified.
        for (tagFeatureEnum const cover : {kFront, kBack})
            integrator.GetConstraintsIntegrator().AddConstraintDefinition(
                MakeShared<ConstraintMkIIDefinition>(Condition(kFixed, EQUAL_TO, false),
                                                     Condition(cover, EQUAL_TO, kUnspecified)));
    });
    OptionFeatureRef covers = model.services.GetOptionFeature(Path(kCoverOption));
    covers.SetValue(CKString("cover-both-different"));
    // This makes both rules apply to a job that already has its covers. The option has to follow
    // the covers, or it would go on showing both.
    model.services.GetBooleanFeature(Path(kFixed)).SetValue(false);
    EXPECT_EQ(covers.GetValue().GetValueName(), "cover-none");
}

TEST(DraftsOfSpecialPages, HaveWhatTheirPagesHaveAndWhatDialogsKeepThere) {
    constexpr tagFeatureEnum kDraft = FeatureNamed("kdrv-ui-page-overrides-temp-col");
    constexpr tagFeatureEnum kButton = FeatureNamed("kdrv-priv-ui-tray");
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kExceptions);
        Capabilities(integrator, Path(kExceptions)).Add(kSides);
        Capabilities(integrator, Path(kDraft)).Add(kButton);
    });
    // The draft takes over sides from the exceptions and keeps the button that was stated for it
    // alone. Pages are not taken over.
    EXPECT_TRUE(model.services.IsFeatureSupported(Path(kDraft, kSides)));
    EXPECT_TRUE(model.services.IsFeatureSupported(Path(kDraft, kButton)));
    EXPECT_FALSE(model.services.IsFeatureSupported(Path(kDraft, kPages)));
    // The draft follows its model when something is withdrawn there, but its own button must not
    // be lost in the process.
    model.manager.GetCapabilitiesIntegrator().RemoveFeatureCapability(Path(kExceptions, kSides));
    EXPECT_FALSE(model.services.IsFeatureSupported(Path(kDraft, kSides)));
    EXPECT_TRUE(model.services.IsFeatureSupported(Path(kDraft, kButton)));
}

// The job has a type beside that.
TEST(NewInserts, HaveOnlyWhatThePrinterOffersForTheirPaper) {
    constexpr tagFeatureEnum kColor = FeatureNamed("media-color"), kType = FeatureNamed("media-type");
    constexpr tagValueEnum kWhite = ValueNamed(kColor, "white"), kLabels = ValueNamed(kType, "labels");
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kMediaCollection).Add(kInserts);
        Capabilities(integrator, Path(kMediaCollection)).Add(kColor, {kWhite}).Add(kType, {kLabels});
        Capabilities(integrator, Path(kInserts)).Add(kMediaCollection).Require(kMediaCollection);
        // Inserts support a color but no type for their paper, while the job's paper has both.
        integrator.GetCapabilitiesIntegrator().AddSupportedFeature(Path(kInserts, kMediaCollection), kColor,
                                                                   kReplaceItems);
        integrator.GetDefaultSettings().GetOptionFeature(Path(kMediaCollection, kColor)).SetValue(kWhite);
        integrator.GetDefaultSettings().GetOptionFeature(Path(kMediaCollection, kType)).SetValue(kLabels);
    });
    SpecialPagesServices& pages = model.manager.GetSpecialPagesServices();
    // Nothing is selected, so the draft is prepared for a new insert. Only the job's paper was
    // given a color here, so white comes from there; the type labels is left out.
    pages.InitializeTempInsertCollectionForAddOrEdit({});
    pages.AddInserts({3}, 10);
    auto const paper =
        model.manager.GetCurrentSettingsRef().CloneAttributeValue(Path(kInserts, Item{0}, kMediaCollection));
    // Has to stop the test when there is no paper, as the next line dereferences it.
    ASSERT_TRUE(paper);
    EXPECT_EQ(ToText(*paper), "{media-color=white}");
}

// Whoever writes an exception himself may say later for which pages it is.
TEST_F(SpecialPagesOfAPrinter, AreThoseThatAHostAddsOneByOne) {
    // Without pages the exception stands in the settings but not in the list. It must not be
    // removed for that, since its pages are written to Item{0} below; with them it appears in the
    // list without further calls.
    ListOfFeaturesRef exception = model.services.GetListOfValues(kExceptions).CreateListOfFeatures();
    exception.GetIntegerFeature({kMediaCollection, kMediaWeight}).SetValue(80);
    ExceptionList const& exceptions = model.manager.GetSpecialPagesServices().GetExceptions();
    EXPECT_EQ(exceptions.GetSize(), 0u);
    model.services.GetListOfValues(Path(kExceptions, Item{0}, kPages)).CreateRangeFeature().SetValue(2, 4);
    EXPECT_EQ(exceptions.GetTotalPageRanges(), 1u);
}

TEST_F(SpecialPagesOfAPrinter, AreUpgradedWhenOlderVersionsWroteThem) {
    // Two exceptions for pages 1 and 2 that don't differ otherwise. They stay two until the
    // upgrade is announced for their path and its observers are notified; then one for 1-2 is
    // left.
    for (unsigned item : {0u, 1u})
        settings.SetRangeOfIntegerValues(Path(kExceptions, Item{item}, kPages),
                                         {{static_cast<int>(item) + 1, static_cast<int>(item) + 1}});
    TranslatorUpgradeServices& upgrades = model.manager.GetUpgradeServices();
    upgrades.AddUpgradeNotification(SETTINGS_CURRENT, {SharedPath(kExceptions)});
    upgrades.NotifyUpgradeObservers();
    EXPECT_EQ(settings.GetNumberOfListItems(Path(kExceptions)), 1u);
    std::vector<RangeOfInteger> pages;
    settings.GetRangeOfIntegerValues(Path(kExceptions, Item{0}, kPages), pages);
    EXPECT_EQ(pages, (std::vector<RangeOfInteger>{{1, 2}}));

    struct Case {
        DriverVersion version;
        bool isCurrent;
    };
    // This is no comparison with a single limit: 5125.300.0.5 is current, the higher 5126.0.0.0 is
    // not, and 5130.0.0.0 is again. A change has to keep all three answers.
    for (auto const& c : {Case{{5125, 200, 0, 0}, false}, Case{{5125, 300, 0, 0}, false},
                          Case{{5125, 300, 0, 5}, true}, Case{{5126, 0, 0, 0}, false},
                          Case{{5130, 0, 0, 0}, true}, Case{gkoCurrentBuildDriverVersion, true}})
        EXPECT_EQ(SpecialPagesDataSource::IsCurrentVersion(c.version), c.isCurrent)
            << c.version.GetVersionDisplayString().ToUtf8();
}

}  // namespace drv
