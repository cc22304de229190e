// The questions about policies, asked of built-in features whose rows differ in what is asked.
#include <gtest/gtest.h>

#include "datamodel/attributes/newfeature.h"
#include "datamodel/datamodeldll/identifiers/settingidwithcontext.h"
#include "drvmodel/support/policies.h"

namespace drv {

namespace {

// Names of features from the outermost to the one that is judged.
using Names = std::vector<char const*>;

// The first name becomes the outermost feature and the last the innermost, the one a question
// judges. An empty list gives an empty path, which the cases below use as a question of its own. A
// misspelt name ends the test with an exception, since FeatureId refuses names it cannot find.
FeatureIdWithContext At(Names const& names) {
    FeatureIdWithContext path;
    for (char const* const name : names) path.PushFeature(FeatureId(CKString(name)));
    return path;
}

using Question = bool (FeaturePolicies::*)(SettingIdWithContext const&) const;
using QuestionForMode = bool (FeaturePolicies::*)(SettingIdWithContext const&, DataModelModeEnum) const;

}  // namespace

// Each row asks one question of two paths, one that must be answered with yes and one with no.
// Media-col before tray-level is a status, while the same two names the other way round are not,
// so the order within a path counts and not just which names occur in it.
TEST(FeaturePolicies, AnswerFromThePoliciesOfTheLastFeature) {
    using P = FeaturePolicies;
    Policies const policies;
    struct Case {
        Question question;
        // Either side may be an empty path: it counts as a context parent and as transactable.
        Names yes, no;
    };
    // clang-format off
    Case const cases[] = {
        {&P::IsStateOnlyFeature,                                    {"kdrv-use-1st-gen-constraint-engine"}, {"media-col"}},
        {&P::IsStatusFeature,                                       {"media-col", "tray-level"},            {"tray-level", "media-col"}},
        {&P::IsManagedParent,                                       {"media-size"},                         {"kdrv-job"}},
        {&P::IsContextParent,                                       {},                                     {"media-size-context"}},
        {&P::IsContextParent,                                       {"media-size"},                         {"media-type"}},
        {&P::IsExportKpifCapable,                                   {"creator-name-attributes"},            {"page-rotation"}},
        {&P::IsExportKpifCapable,                                   {"media-key"},                          {"job-accounting-data"}},
        {&P::IsImportKpifCapable,                                   {"page-rotation"},                      {"creator-name-attributes"}},
        {&P::IsPrintedKpifCapable_ThisDoesNotConsiderCapabilities,  {"job-accounting-data"},                {"media-key"}},
        {&P::IsSavedInDevMode,                                      {"kdrv-driver-pdl"},                    {"kdrv-ui-display-color-access-pin"}},
        {&P::IsLoadedFromDevMode,                                   {"kdrv-ui-display-color-access-pin"},   {"kdrv-driver-pdl"}},
        {&P::IsSavedInDeviceDefaults,                               {"tray-level"},                         {"kdrv-driver-pdl"}},
        {&P::IsLoadedFromDeviceDefaults,                            {"tray-level"},                         {"kdrv-driver-pdl"}},
        {&P::IsAllValidationDenied,                                 {"tray-level"},                         {"media-col"}},
        {&P::IsSupportForFeatureValidated,                          {"forms-x-image-shift"},                {"kdrv-personal-saved-jobs"}},
        {&P::AreValuesForFeatureValidated,                          {"kdrv-personal-saved-jobs"},           {"forms-x-image-shift"}},
        {&P::IsTransactable,                                        {},                                     {"tray-level"}},
        {&P::IsTransactable,                                        {"media-col"},                          {"kdrv-watermark-type"}},
        {&P::IsTransactable,                                        {"media-type"},                         {"kdrv-use-1st-gen-constraint-engine"}},
    };
    // clang-format on
    for (Case const& c : cases) {
        // The parentheses around the member access are needed because a call binds tighter than
        // the pointer-to-member operator. The message is the index of the row, as a pointer to a
        // member has no readable name to print.
        EXPECT_TRUE((policies.*c.question)(At(c.yes))) << &c - cases;
        EXPECT_FALSE((policies.*c.question)(At(c.no))) << &c - cases;
    }
    // The last row of the table finds media-type transactable as a feature. A capability of the
    // same feature is not, so the answer depends on the kind of setting id and not only on the
    // policies of its feature.
    CapabilityIdWithContext const capability(At({"media-type"}), CAPTYPE_SUPPORTED_VALUES);
    EXPECT_FALSE(policies.IsTransactable(capability));
    EXPECT_TRUE(policies.IsSavedInDeviceCapabilties(capability));
    EXPECT_FALSE(policies.IsLoadedFromDeviceCapabilties(FeatureId(CKString("tray-level")))) << "a status";
}

// Saving and loading are separate policies: kdrv-unidrv-changecolormodeondoc is loaded from the
// saved settings in document mode but is saved there in no mode. A change to one direction must
// therefore not be derived from the other.
TEST(FeaturePolicies, StoresKeepWhatBelongsToTheirMode) {
    using P = FeaturePolicies;
    Policies const policies;
    struct Case {
        // The mode is an argument here, so one Policies object can answer for all three modes.
        QuestionForMode question;
        char const* feature;
        // The expected answers for document mode, device mode and both together. The last cannot
        // be computed from the first two: driver defaults affect
        // job-accounting-user-passcode-encryption in neither single mode, yet do so in the
        // combined one.
        bool document, device, both;
    };
    // clang-format off
    Case const cases[] = {
        {&P::IsSavedInSavedSettings,      "media-col",                              true,  false, true},
        {&P::IsSavedInSavedSettings,      "kdrv-job-notification-deprecated",       false, true,  true},
        {&P::IsSavedInSavedSettings,      "job-accounting-user-passcode-encryption", true, true,  true},
        {&P::IsAffectedByDriverDefaults,  "job-accounting-user-passcode-encryption", false, false, true},
        {&P::IsAffectedByDriverDefaults,  "media-col",                              true,  false, true},
        {&P::IsAffectedByDriverDefaults,  "kdrv-effective-col",                     false, false, false},
        {&P::IsLoadedFromSavedSettings,   "kdrv-unidrv-changecolormodeondoc",       true,  false, true},
        {&P::IsSavedInSavedSettings,      "kdrv-unidrv-changecolormodeondoc",       false, false, false},
        {&P::IsLoadedFromDefaultSettings, "kdrv-ui-offset",                         true,  false, true},
        {&P::IsSavedInDefaultSettings,    "kdrv-ui-offset",                         false, false, false},
        // The record of the driver is written into every store, and read back only by its policy.
        {&P::IsSavedInSavedSettings,      "creator-name-pdl",                       true,  true,  true},
        {&P::IsSavedInDefaultSettings,    "creator-name-pdl",                       true,  true,  true},
        {&P::IsLoadedFromSavedSettings,   "creator-name-pdl",                       false, false, false},
        {&P::IsLoadedFromDefaultSettings, "creator-name-pdl",                       false, false, false},
    };
    // clang-format on
    for (Case const& c : cases) {
        FeatureIdWithContext const path = At({c.feature});
        // The index follows the name directly, because the same feature stands in several rows and
        // the name alone would not tell which one failed.
        EXPECT_EQ((policies.*c.question)(path, DM_MODE_DOCUMENT), c.document) << c.feature << &c - cases;
        EXPECT_EQ((policies.*c.question)(path, DM_MODE_DEVICE), c.device) << c.feature << &c - cases;
        EXPECT_EQ((policies.*c.question)(path, DM_MODE_DOC_AND_DEVICE), c.both) << c.feature << &c - cases;
    }
}

// The parent settles what the feature leaves open. On its own ldap-primary-host belongs to neither
// mode exclusively, under media-col it is for documents only, and under color-supported it is for
// devices only.
TEST(FeaturePolicies, AFeatureOfBothModesBelongsToTheModeOfItsParent) {
    // These questions take no mode, so it is fixed when the object is made, and each path is put
    // to one object per mode.
    Policies const inDocument(DM_MODE_DOCUMENT), inDevice(DM_MODE_DEVICE);
    struct Case {
        Names path;
        // At most one of the two is true in a row. Both are false only for the feature of both
        // modes without a parent; the empty path counts as document only.
        bool documentOnly, deviceOnly;
    };
    char const* const ofBoth = "ldap-primary-host";  // may be changed only where it belongs
    for (Case const& c :
         {Case{{}, true, false}, Case{{"media-col"}, true, false}, Case{{"color-supported"}, false, true},
          Case{{ofBoth}, false, false}, Case{{"media-col", ofBoth}, true, false},
          Case{{"color-supported", ofBoth}, false, true}}) {
        auto const path = At(c.path);
        std::string const text = path.GetDumpDisplayString(true).ToUtf8();
        EXPECT_EQ(inDocument.IsDocumentOnly(path), c.documentOnly) << text;
        EXPECT_EQ(inDocument.IsDeviceOnly(path), c.deviceOnly) << text;
        // This is more than asking for device features: a lone ldap-primary-host is a non-document
        // feature here, while the next question, for device-only features, answers no for it.
        EXPECT_EQ(inDocument.IsNonDocumentFeatureInDocumentMode(path), !c.documentOnly) << text;
        EXPECT_EQ(inDocument.IsDeviceOnlyFeatureInDocumentMode(path), c.deviceOnly) << text;
        // The question includes the mode of the object, so in document mode the answer is no for
        // each path, whatever it belongs to.
        EXPECT_FALSE(inDocument.IsNonDeviceFeatureInDeviceMode(path)) << text;
        EXPECT_EQ(inDevice.IsNonDeviceFeatureInDeviceMode(path), !c.deviceOnly) << text;
        // Only what is purely for documents is shut out. A lone ldap-primary-host may take part in
        // constraints, although the question before counts it as a non-device feature.
        EXPECT_EQ(inDevice.AreConstraintsInvolvingFeatureAllowed(path), !c.documentOnly) << text;
        EXPECT_EQ(inDevice.IsLoadedFromDeviceSettings(path), c.deviceOnly) << text;
    }
    // What belongs to the other mode cannot be changed. The same feature is immutable under a
    // device parent in document mode and changeable under a document parent, and device mode turns
    // this round.
    EXPECT_TRUE(inDocument.IsImmutable(At({"color-supported", ofBoth})));
    EXPECT_FALSE(inDocument.IsImmutable(At({"media-col", ofBoth})));
    EXPECT_TRUE(inDevice.IsImmutable(At({"media-col", ofBoth})));
    // A status is exempt: it stays changeable in device mode even below media-col, where
    // ldap-primary-host is immutable.
    EXPECT_FALSE(inDevice.IsImmutable(At({"media-col", "kdrv-saved-job-disk-avail"}))) << "a status";
}

// The record of the driver is written to the device settings but not read back from them, just as
// with the stores above.
TEST(FeaturePolicies, DeviceSettingsHaveNoPrivateFeatures) {
    Policies const policies(DM_MODE_DEVICE);
    FeatureIdWithContext const driver = At({"kdrv-driver-pdl"});
    EXPECT_TRUE(policies.IsSavedInDeviceSettings(driver));
    EXPECT_FALSE(policies.IsLoadedFromDeviceSettings(driver));
    FeatureIdWithContext own = At({"color-supported"});
    // This must be asked before the push below, which extends the same path in place.
    EXPECT_TRUE(policies.IsSavedInDeviceSettings(own));
    // The new feature takes the policies of a job setting with E_NOT_VRAX_DEFINED named on top.
    // Pushed below a parent that is saved, it turns the answer into no, so a saved parent does not
    // carry its children along.
    own.PushFeature(FeatureId::CreateNewFeature(
        {.name = "private", .policies = With(vocabulary::kJobSetting, E_NOT_VRAX_DEFINED)}));
    EXPECT_FALSE(policies.IsSavedInDeviceSettings(own));
}

// Media-key alone is in neither list. Below kdrv-user-paper-col it joins the list of the user, and
// below media-col-database that of the printer, even with media-size in between. The parent does
// not admit everything, though: sides stays out below media-col-database.
TEST(FeaturePolicies, PaperStocksKeepSomeFeaturesOnlyWithTheirParent) {
    Policies const policies;
    struct Case {
        Names path;
        // Whether the path takes part in the list of user stocks and in that of printer stocks.
        // The two are independent, and media-info is in both.
        bool user, printer;
    };
    for (Case const& c :
         {Case{{}, true, true}, Case{{"sides"}, false, false}, Case{{"media-info"}, true, true},
          Case{{"kdrv-user-paper-col"}, true, false}, Case{{"media-key"}, false, false},
          Case{{"kdrv-user-paper-col", "media-key"}, true, false}, Case{{"media-col-database"}, false, true},
          Case{{"media-col-database", "media-size", "media-key"}, false, true},
          Case{{"media-col-database", "sides"}, false, false}}) {
        auto const path = At(c.path);
        std::string const text = path.GetDumpDisplayString(true).ToUtf8();
        EXPECT_EQ(policies.IsParticipatingInStockList(path, E_STOCK_LIST_USER_ONLY), c.user) << text;
        EXPECT_EQ(policies.IsParticipatingInStockList(path, E_STOCK_LIST_PRINTER_ONLY), c.printer) << text;
    }
}

// The place in the path decides: media-type belongs only below context-based-restrictions, and
// printer-uri only at the top, not below media-col. Below web-link-user-restrictions even
// media-type is left out, although that record itself is kept.
TEST(FeaturePolicies, RestrictionsAreKeptWithTheirRecord) {
    Policies const policies;
    // The paths that belong are asked about saving and the others about loading, so a path added
    // to one list is checked in that one direction only.
    for (Names const& yes : {Names{"context-based-restrictions", "media-type"},
                             Names{"web-link-user-restrictions"}, Names{"context"}, Names{"printer-uri"}})
        EXPECT_TRUE(policies.IsSavedInCbrs(At(yes))) << yes.back();
    // One of these paths is empty, so the message dumps the path instead of taking its last name,
    // which an empty list doesn't have.
    for (Names const& no : {Names{}, Names{"media-type"}, Names{"media-col", "printer-uri"},
                            Names{"web-link-user-restrictions", "media-type"}, Names{"save-context"}})
        EXPECT_FALSE(policies.IsLoadedFromCbrs(At(no))) << At(no).GetDumpDisplayString(true).ToUtf8();
}

TEST(FeaturePolicies, ValidateSomeFeaturesOnlyAmongTheEffectiveSettings) {
    Policies const policies;
    // Created once, ahead of the loop, so that both rounds judge the same feature and differ only
    // in its parent.
    FeatureId const feature = FeatureId::CreateNewFeature(
        {.name = "effective",
         .policies = With(vocabulary::kJobSetting, E_CAPABILITIES_FULLY_VALIDATED_IF_IN_EFFECTIVE_COL)});
    for (bool const isEffective : {false, true}) {
        FeatureIdWithContext path = At({isEffective ? "kdrv-effective-col" : "media-col"});
        path.PushFeature(feature);
        // Support and values are both validated below kdrv-effective-col, and neither is below
        // media-col.
        EXPECT_EQ(policies.IsSupportForFeatureValidated(path), isEffective);
        EXPECT_EQ(policies.AreValuesForFeatureValidated(path), isEffective);
    }
}

}  // namespace drv
