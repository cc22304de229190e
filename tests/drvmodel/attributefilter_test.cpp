// What the filters admit, asked with built-in features whose policies differ.
#include <gtest/gtest.h>

#include "datamodel/translators/filters/attributefilterfactory.h"
#include "datamodel/translators/filters/featuresetfilters.h"
#include "drvmodel/support/policies.h"

namespace drv {

namespace {

// A path from text: "forms-col/0/form-name".
FeatureIdWithContext At(std::string const& text) {
    // An empty text gives an empty path. A part that starts with a digit becomes an item number,
    // so feature names used here must start with something else.
    FeatureIdWithContext path;
    std::istringstream parts(text);
    for (std::string part; std::getline(parts, part, '/');)
        if (std::isdigit(part[0]))
            path.PushListOfValuesItemId(ListOfValuesItemId(std::stoi(part)));
        else
            path.PushFeature(FeatureId(CKString(part.c_str())));
    return path;
}

// Takes the set as an int so that tests can also ask for sets by bare number. The choices default
// to inclusive for both features and contexts.
std::unique_ptr<AttributeFilter> Make(int set, IncludeOrExcludeFeaturesEnum features = IOEFE_INCLUSIVE,
                                      IncludeOrExcludeContextsEnum contexts = IOECONTEXT_INCLUSIVE) {
    // Static, so the policies outlive the filters made with them, and the tests share one copy.
    static Policies const policies(DM_MODE_DEVICE);
    return CreateAttributeFilter(policies, DM_MODE_DEVICE, FeaturesParticipatingInFormatEnum{set}, contexts,
                                 features);
}

// Builds a filter class directly, for tests that need setters which the AttributeFilter returned
// by the factory doesn't offer. Each class gets its own static policies.
template <class Filter>
Filter MakeFor(IncludeOrExcludeFeaturesEnum features, IncludeOrExcludeContextsEnum contexts) {
    static Policies const policies;
    return Filter(policies, contexts, features);
}

// 'x' on export, 'i' on import.
std::string Verdict(AttributeFilter const& filter, SettingIdWithContext const& path) {
    // The two directions are asked separately, because some settings are written but not read, or
    // the reverse. "xi" means both, and an empty text means neither.
    return std::string(filter.IsSettingIncludedOnExport(path) ? "x" : "") +
           (filter.IsSettingIncludedOnImport(path) ? "i" : "");
}

constexpr char const* kContext = "media-size-context";

}  // namespace

TEST(AttributeFilter, EverySetHasItsFeatures) {
    constexpr auto kSpecified = AttributeFilter::kSpecifiedOnly,
                   kParents = AttributeFilter::kSpecifiedWithParents, kAll = AttributeFilter::kAllValues;
    // One row per set, with the scope the factory gives it and a few settings that tell it from
    // its neighbours. In the DevMode row, kdrv-driver-pdl is "x": it is written but ignored when
    // read back.
    struct Case {
        FeaturesParticipatingInFormatEnum set;
        AttributeFilter::Scope scope;
        std::vector<std::pair<char const*, char const*>> verdicts;
    };
    // clang-format off
    Case const cases[] = {
        {FPE_ALL_FEATURES,                       kAll,       {{"media-col", "xi"}, {kContext, "xi"}}},
        {FPE_ALL_SAVED_SETTINGS_FEATURES,        kParents,   {{"media-col", "xi"}, {"kdrv-job-notification", "xi"}, {"creator-name-pdl", "x"}, {"kdrv-unidrv-changecolormodeondoc", "i"}}},
        {FPE_SAVED_SETTINGS_DOCUMENT_FEATURES,   kParents,   {{"media-col", "xi"}, {"kdrv-job-notification", ""}}},
        {FPE_SAVED_SETTINGS_DEVICE_FEATURES,     kParents,   {{"media-col", ""}, {"kdrv-job-notification", "xi"}}},
        {FPE_SAVED_SETTINGS_FEATURES,            kParents,   {{"media-col", ""}, {"kdrv-job-notification", "xi"}}},
        {FPE_ALL_DEFAULT_SETTINGS_FEATURES,      kAll,       {{"media-col", "xi"}, {"installable-booklet-module-actual", "xi"}, {"kdrv-driver-pdl", "x"}, {"kdrv-ui-offset", "i"}}},
        {FPE_DEFAULT_SETTINGS_DOCUMENT_FEATURES, kAll,       {{"media-col", "xi"}, {"installable-booklet-module-actual", ""}}},
        {FPE_DEFAULT_SETTINGS_DEVICE_FEATURES,   kAll,       {{"media-col", ""}, {"installable-booklet-module-actual", "xi"}}},
        {FPE_DEFAULT_SETTINGS_FEATURES,          kAll,       {{"media-col", ""}, {"installable-booklet-module-actual", "xi"}}},
        {FPE_ALL_DRIVER_DEFAULTS_FEATURES,       kParents,   {{"media-col", "xi"}, {"installable-booklet-module-actual", "xi"}, {"kdrv-driver-pdl", ""}}},
        {FPE_DRIVER_DEFAULTS_DOCUMENT_FEATURES,  kParents,   {{"media-col", "xi"}, {"installable-booklet-module-actual", ""}}},
        {FPE_DRIVER_DEFAULTS_DEVICE_FEATURES,    kParents,   {{"media-col", ""}, {"installable-booklet-module-actual", "xi"}}},
        {FPE_DRIVER_DEFAULTS_FEATURES,           kParents,   {{"media-col", ""}, {"installable-booklet-module-actual", "xi"}}},
        {FPE_DEVCAP_FEATURES,                    kParents,   {{"media-col", "xi"}, {"tray-level", ""}, {"kdrv-driver-pdl", ""}}},
        {FPE_DEVDEFAULTS_FEATURES,               kParents,   {{"media-col", "xi"}, {"tray-level", "xi"}, {"kdrv-driver-pdl", ""}}},
        {FPE_DEVMODE_FEATURES,                   kParents,   {{"media-col", "xi"}, {"kdrv-driver-pdl", "x"}, {"kdrv-ui-display-color-access-pin", "i"}, {"tray-level", ""}}},
        {FPE_KPIF_FILE_FEATURES,                 kSpecified, {{"media-col", "xi"}, {"creator-name-attributes", "x"}, {"page-rotation", "i"}, {"job-accounting-data", ""}}},
        {FPE_KPIF_PRINT_FEATURES,                kSpecified, {{"media-col", "xi"}, {"job-accounting-data", "xi"}, {"media-key", ""}}},
        {FPE_CBR_FEATURES,                       kSpecified, {{"context-based-restrictions/media-type", "xi"}, {"media-type", ""}}},
        {FPE_GET_JOBS_FEATURES,                  kSpecified, {{"", "xi"}, {"job-object-attributes", "xi"}, {"printer-uri", ""}}},
        {FPE_CUSTOM_FEATURES,                    kSpecified, {{"media-col", ""}}},
        {FPE_USER_PREFERENCE_FEATURES,           kAll,       {{"media-col", "xi"}, {kContext, "xi"}}},
        {FPE_DEVICE_FEATURES,                    kParents,   {{"color-supported", "xi"}, {"kdrv-driver-pdl", "x"}, {"media-col", ""}}},
        {FPE_USER_STOCK_LIST_FEATURES,           kParents,   {{"kdrv-user-paper-col", "xi"}, {"media-col-database", ""}}},
        {FPE_PRINTER_STOCK_LIST_FEATURES,        kParents,   {{"kdrv-user-paper-col", ""}, {"media-col-database", "xi"}}},
        {FPE_SETTINGS_VALIDATION_FEATURES,       kAll,       {{"media-col", "xi"}, {"tray-level", ""}}},
        {FPE_USED_BACKGROUND_FORM_FEATURES,      kSpecified, {{"", "xi"}, {"forms-col", "xi"}, {"forms-col/0/form-name", "xi"}, {"forms-col/1/form-name", ""}, {"form-name", ""}}},
        {FPE_FAX_PRINT_FEATURES,                 kSpecified, {{"recipients-col", "xi"}, {"adjust-contrast", ""}, {"printer-uri", ""}}},
        {FPE_DRIVER_VERSION_FEATURES,            kParents,   {{"kdrv-driver-pdl", "xi"}, {"context/user-name", "xi"}, {"media-col", ""}}},
    };
    // clang-format on
    for (Case const& c : cases) {
        // No scope is set here, so the comparison below tests the factory's own choice.
        auto const filter = Make(c.set);
        EXPECT_EQ(filter->GetScope(), c.scope) << c.set;
        for (auto const& [path, verdict] : c.verdicts)
            EXPECT_EQ(Verdict(*filter, At(path)), verdict) << c.set << " " << path;
    }
    // Guards the table itself: a row lost in editing would otherwise go unnoticed, as the loop
    // simply runs over what is there.
    EXPECT_EQ(std::size(cases), 29u);
}

TEST(AttributeFilter, AnExclusiveFilterRefusesItsSettingsUnlessTheyStandBelowAnother) {
    // The same set as in the DevMode row above, turned round. A setting is refused when it and its
    // parents all belong to the set; one parent outside the set is enough to let it through.
    auto const filter = Make(FPE_DEVMODE_FEATURES, IOEFE_EXCLUSIVE);
    EXPECT_EQ(Verdict(*filter, At("media-col")), "");
    EXPECT_EQ(Verdict(*filter, At("media-col/media-type")), "") << "every parent matches";
    // tray-level isn't in the set, so the exclusive filter admits it, and with it media-type
    // below, which would be refused below media-col.
    EXPECT_EQ(Verdict(*filter, At("tray-level")), "xi");
    EXPECT_EQ(Verdict(*filter, At("tray-level/media-type")), "xi") << "saved below what isn't";
    // Each direction is turned round by itself: the inclusive filter says "x" for this feature, so
    // the exclusive one says "i".
    EXPECT_EQ(Verdict(*filter, At("kdrv-driver-pdl")), "i");
}

TEST(AttributeFilter, ContextCompanionsTakePartOnlyWhenTheyAreIncluded) {
    // The same companion with three combinations of choices. Excluding contexts takes it out of
    // the set; if the filter is also exclusive for features, being outside the set is what admits
    // it.
    EXPECT_EQ(Verdict(*Make(FPE_DEVDEFAULTS_FEATURES), At(kContext)), "xi");
    EXPECT_EQ(Verdict(*Make(FPE_DEVDEFAULTS_FEATURES, IOEFE_INCLUSIVE, IOECONTEXT_EXCLUSIVE), At(kContext)),
              "");
    EXPECT_EQ(Verdict(*Make(FPE_DEVDEFAULTS_FEATURES, IOEFE_EXCLUSIVE, IOECONTEXT_EXCLUSIVE), At(kContext)),
              "xi");
    // For the set of all features, excluding contexts refuses the companion even with exclusive
    // features, while media-col is still admitted. An exclusive filter of this set doesn't simply
    // refuse everything.
    EXPECT_EQ(Verdict(*Make(FPE_ALL_FEATURES, IOEFE_EXCLUSIVE, IOECONTEXT_EXCLUSIVE), At(kContext)), "");
    EXPECT_EQ(Verdict(*Make(FPE_ALL_FEATURES, IOEFE_EXCLUSIVE, IOECONTEXT_EXCLUSIVE), At("media-col")), "xi");
}

TEST(AttributeFilter, OnlyAFilterOfEverythingNeedNotBeAsked) {
    // A true answer lets a caller skip the questions about single settings, so it may be given
    // only when nothing would be refused or left out by scope. The number 201 is tried with the
    // default choices alone.
    for (int const set : {200, 201, 222, 230}) EXPECT_TRUE(Make(set)->AdmitsAll()) << set;
    for (int const set : {200, 222, 230})  // whatever the caller chooses
        EXPECT_TRUE(Make(set, IOEFE_EXCLUSIVE, IOECONTEXT_EXCLUSIVE)->AdmitsAll()) << set;
    // Leaving out contexts is enough to lose the answer, because the companions then have to be
    // refused one by one.
    EXPECT_FALSE(Make(FPE_ALL_FEATURES, IOEFE_INCLUSIVE, IOECONTEXT_EXCLUSIVE)->AdmitsAll());
    EXPECT_FALSE(Make(FPE_DEFAULT_SETTINGS_FEATURES)->AdmitsAll());
    auto const filter = Make(FPE_ALL_FEATURES);
    // With a narrower scope, values that aren't specified are left out, so the answer has to
    // change even though the set still covers all features.
    filter->SetScope(AttributeFilter::kSpecifiedOnly);
    EXPECT_FALSE(filter->AdmitsAll());
}

TEST(AttributeFilter, CapabilitiesFollowTheMeaningOfTheFilterUnlessTheirFeatureIsAsked) {
    // The last two members are the expected answers of the inclusive and of the exclusive filter
    // for the same capability.
    struct Case {
        int set;
        char const* feature;
        bool inclusive, exclusive;
    };
    // For DevMode, the capability of tray-level is admitted although its setting isn't: there just
    // the inclusive or exclusive choice counts. Device capabilities ask the feature, so media-type
    // and tray-level get opposite answers. Validation refuses the capability either way, which
    // neither rule would give.
    for (Case const& c : {Case{FPE_DEVMODE_FEATURES, "tray-level", true, false},
                          Case{FPE_DEVCAP_FEATURES, "media-type", true, false},
                          Case{FPE_DEVCAP_FEATURES, "tray-level", false, true},
                          Case{FPE_CBR_FEATURES, "media-type", false, true},
                          Case{FPE_DRIVER_VERSION_FEATURES, "media-type", false, true},
                          Case{FPE_SETTINGS_VALIDATION_FEATURES, "media-type", false, false}}) {
        CapabilityIdWithContext const capability(At(c.feature), CAPTYPE_SUPPORTED_VALUES);
        // Both directions have to agree for capabilities, so the result is "xi" or nothing.
        EXPECT_EQ(Verdict(*Make(c.set), capability), c.inclusive ? "xi" : "") << c.set << c.feature;
        EXPECT_EQ(Verdict(*Make(c.set, IOEFE_EXCLUSIVE), capability), c.exclusive ? "xi" : "")
            << c.set << c.feature;
    }
}

TEST(AttributeFilter, DeviceCapabilitiesLeaveOutSingleFeaturesOfLists) {
    for (auto const features : {IOEFE_INCLUSIVE, IOEFE_EXCLUSIVE}) {
        auto const filter = Make(FPE_DEVCAP_FEATURES, features);
        bool const isInclusive = features == IOEFE_INCLUSIVE;
        // This question is about a feature that stands as a value in a list, such as a list of
        // supported features. The exclusive choice turns both answers round.
        EXPECT_EQ(filter->IsFeatureIdOptionValueIncluded(FeatureId("media-type")), isInclusive);
        EXPECT_EQ(filter->IsFeatureIdOptionValueIncluded(FeatureId("kdrv-driver-pdl")), !isInclusive);
    }
    // The DevMode filter lets the same feature stand in a list, so leaving it out is particular to
    // device capabilities.
    EXPECT_TRUE(Make(FPE_DEVMODE_FEATURES)->IsFeatureIdOptionValueIncluded(FeatureId("kdrv-driver-pdl")));
}

TEST(AttributeFilter, StocksAndValidationManageNoParents) {
    // media-col is a collection and counts as a managed parent; media-type, a single setting,
    // doesn't, although it is asked of the same filter. The sets in the loop refuse even the
    // collection.
    EXPECT_TRUE(Make(FPE_DEVMODE_FEATURES)->IsManagedParentIncluded(At("media-col")));
    EXPECT_FALSE(Make(FPE_DEVMODE_FEATURES)->IsManagedParentIncluded(At("media-type")));
    for (int const set :
         {FPE_USER_STOCK_LIST_FEATURES, FPE_PRINTER_STOCK_LIST_FEATURES, FPE_SETTINGS_VALIDATION_FEATURES})
        EXPECT_FALSE(Make(set)->IsManagedParentIncluded(At("media-col"))) << set;
}

TEST(AttributeFilter, ValidationAsksThePoliciesForSupportAndForValues) {
    auto const filter = Make(FPE_SETTINGS_VALIDATION_FEATURES);
    // The two features give opposite pairs of answers: one has its support checked but not its
    // values, the other its values but not its support. So neither answer can be derived from the
    // other.
    EXPECT_TRUE(filter->IsSupportValidated(At("forms-x-image-shift")));
    EXPECT_FALSE(filter->AreValuesValidated(At("forms-x-image-shift")));
    EXPECT_FALSE(filter->IsSupportValidated(At("kdrv-personal-saved-jobs")));
    EXPECT_TRUE(filter->AreValuesValidated(At("kdrv-personal-saved-jobs")));
}

TEST(AttributeFilter, StoresTellSomeSettingsApart) {
    struct Case {
        char const* feature;
        bool devMode, defaults, saved;
    };
    // Being in the fixed set is narrower than being admitted. The DevMode filter admits media-col
    // in both directions, as the table of sets shows, yet it doesn't count here. The first four
    // rows each show a different pattern across the three stores.
    for (Case const& c :
         {Case{"job-password", true, true, true}, Case{"kdrv-effective-col", false, true, false},
          Case{"kdrv-print-kpif", false, true, true}, Case{"kdrv-job-name-preference", true, false, false},
          Case{"media-col", false, false, false}}) {
        EXPECT_EQ(Make(FPE_DEVMODE_FEATURES)->IsInFixedFeatureSet(At(c.feature)), c.devMode) << c.feature;
        EXPECT_EQ(Make(FPE_DEFAULT_SETTINGS_FEATURES)->IsInFixedFeatureSet(At(c.feature)), c.defaults)
            << c.feature;
        EXPECT_EQ(Make(FPE_SAVED_SETTINGS_FEATURES)->IsInFixedFeatureSet(At(c.feature)), c.saved)
            << c.feature;
    }
}

TEST(CustomAttributeFilter, AdmitsWhatItsRulesName) {
    using Filter = CustomAttributeFilter;
    // One rule serves all cases: its two settings stay the same, while the loop changes how paths
    // are matched against them.
    CustomAttributeFilter::Rule rule;
    for (char const* const name : {"media-col", "kdrv-watermark"})
        rule.settings.insert(SettingIdWithContext::Element(new FeatureId(name)));
    struct Case {
        Filter::Match match;
        bool onlySchema;
        char const* path;
        bool inclusive, exclusive;
    };
    // kSetting looks at the last part of the path, so media-col matches below forms-col, but
    // media-type below media-col doesn't. kSettingOrParent is content with a matching parent. With
    // kSettingAndParents, forms-col/0/media-col is admitted both ways: the setting matches, which
    // satisfies the inclusive filter, but forms-col doesn't, which keeps the exclusive one from
    // refusing it. onlySchemaSettings leaves kdrv-watermark unmatched although the rule names it.
    for (Case const& c : {Case{Filter::kSetting, false, "media-col", true, false},
                          Case{Filter::kSetting, false, "media-col/media-type", false, true},
                          Case{Filter::kSetting, false, "forms-col/0/media-col", true, false},
                          Case{Filter::kSetting, false, "kdrv-watermark", true, false},
                          Case{Filter::kSetting, true, "kdrv-watermark", false, true},
                          Case{Filter::kSettingOrParent, false, "media-col/media-type", true, false},
                          Case{Filter::kSettingOrParent, false, "forms-col/0/form-name", false, true},
                          Case{Filter::kSettingAndParents, false, "forms-col/0/media-col", true, true},
                          Case{Filter::kSettingAndParents, false, "media-col", true, false}}) {
        rule.match = c.match;
        rule.onlySchemaSettings = c.onlySchema;
        for (auto const features : {IOEFE_INCLUSIVE, IOEFE_EXCLUSIVE}) {
            auto filter = MakeFor<Filter>(features, IOECONTEXT_INCLUSIVE);
            // Without a rule nothing matches, so an inclusive filter admits nothing and an
            // exclusive one everything.
            std::string const others = features == IOEFE_INCLUSIVE ? "" : "xi";
            bool const isAdmitted = features == IOEFE_INCLUSIVE ? c.inclusive : c.exclusive;
            filter.SetImportRule(rule);
            EXPECT_EQ(filter.IsSettingIncludedOnImport(At(c.path)), isAdmitted)
                << c.path << c.match << features;
            // An empty rule replaces the former one instead of adding to it. The export had no
            // rule yet, so both directions must now answer as for no match.
            filter.SetImportRule({});
            EXPECT_EQ(Verdict(filter, At(c.path)), others) << c.path;
            // Set while the import rule is empty, so the answer for export can't come from the
            // rule for import.
            filter.SetExportRule(rule);
            EXPECT_EQ(filter.IsSettingIncludedOnExport(At(c.path)), isAdmitted)
                << c.path << c.match << features;
        }
    }
}

TEST(GetJobsAttributeFilter, AdmitsFeaturesOfThePrinterAndOfEachJob) {
    // Printer features are admitted at the top of the tree and job features directly below an item
    // of job-object-attributes. The two lists don't stand in for each other: job-name at the top
    // and printer-uri inside a job are both refused.
    auto filter = MakeFor<GetJobsAttributeFilter>(IOEFE_INCLUSIVE, IOECONTEXT_INCLUSIVE);
    filter.SetPrinterFeatures({FeatureId("printer-uri")});
    // kdrv-watermark is named here and still refused below. media-col being named doesn't admit
    // media-type inside it either.
    filter.SetJobFeatures({FeatureId("job-name"), FeatureId("media-col"), FeatureId("kdrv-watermark")});
    for (char const* const yes :
         {"printer-uri", "job-object-attributes/3", "job-object-attributes/3/job-name"})
        EXPECT_EQ(Verdict(filter, At(yes)), "xi") << yes;
    for (char const* const no :
         {"job-name", "job-object-attributes/3/printer-uri", "job-object-attributes/3/kdrv-watermark",
          "job-object-attributes/3/media-col/media-type"})
        EXPECT_EQ(Verdict(filter, At(no)), "") << no;
    // Capabilities are refused even for a feature that was named and whose setting is admitted.
    EXPECT_EQ(Verdict(filter, CapabilityIdWithContext(At("printer-uri"), CAPTYPE_SUPPORTED_VALUES)), "");
}

TEST(DriverVersionAttributeFilter, GoesByTheKindOfData) {
    static Policies const policies;
    // The kind given here can be changed later on the same filter, and the answers follow at once:
    // printer-uri is refused for KODD_KPIF and admitted for KODD_CBR.
    DriverVersionAttributeFilter filter(policies, DriverVersionAttributes::KODD_KPIF, IOECONTEXT_INCLUSIVE,
                                        IOEFE_INCLUSIVE);
    EXPECT_EQ(Verdict(filter, At("printer-uri")), "");
    filter.SetKindOfDriverData(DriverVersionAttributes::KODD_CBR);
    EXPECT_EQ(Verdict(filter, At("printer-uri")), "xi");
}

}  // namespace drv
