/*
 * Sends descriptions of a printer, answers from it and job tickets through the data model, and
 * checks which settings are left afterwards. A model is built from a function that states its
 * capabilities; descriptions then leave one model through the registry or a file and enter
 * another, while answers and tickets are given as text. The tests share the registry key
 * "Documents", its value "Printer" and files below DRV_ROOT, so each exports or writes what it
 * reads before it reads it. That variable must be set, because a path cannot be made from the null
 * that getenv returns otherwise.
 */
#include <gtest/gtest.h>

#include "base/registrykey.h"
#include "base/simplefile.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/translators/xml/kcaptranslator.h"
#include "datamodel/translators/xml/kpifparseexception.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paths.h"
#include "drvmodel/support/testobserver.h"
#include "drvmodel/support/ticket.h"

namespace drv {
namespace {

constexpr tagFeatureEnum kCopies = FeatureNamed("copies");
constexpr tagFeatureEnum kJobCopies = FeatureNamed("job-copies");
constexpr tagFeatureEnum kSides = FeatureNamed("sides");
constexpr tagValueEnum kTwoSided = ValueNamed(kSides, "two-sided-long-edge");

// The capabilities most of these models start with. The tests depend on the limits: 7 fits both
// ranges, 500 fits neither.
void StateCopies(SourceDataIntegratorInterfaces& integrator) {
    Capabilities(integrator).Add(kCopies, RangeOfInteger(1, 99)).Add(kJobCopies, RangeOfInteger(1, 100));
}

TEST(Documents, ADescriptionGoesThroughTheRegistryIntoAnotherModel) {
    RegistryKey key = RegistryKey::CreateRegistryKey(RegistryKey(RegistryRoot::kCurrentUser), "Documents");
    DataModel from(StateCopies);
    from.manager.ExportKcapXmlToRegistryKey(key, "Printer", EKCAP_DRIVER, DEFAULT_SETTINGS_STANDARD);

    // This model starts without capabilities, so the import turns copies from unsupported into
    // supported, which is the one change the observer is registered for.
    DataModel to([](auto&) {});
    EXPECT_FALSE(to.services.IsFeatureSupported(kCopies));
    TestObserver observer;
    to.services.RegisterObserver(observer, SETTINGS_CAPABILITIES, Path(kCopies),
                                 FEAT_CHANGE_SUPPORTED_CHANGED, OBSERVER_PRIORITY_FEATURE_DEFAULT);
    to.manager.ImportKcapXmlFromRegistryKey(key, "Printer", EKCAP_DRIVER, E_ACTION_REPLACE,
                                            DEFAULT_SETTINGS_STANDARD, EKCAP_FULLY_POPULATE_ON_IMPORT);
    EXPECT_TRUE(to.services.IsFeatureSupported(kCopies));
    EXPECT_EQ(observer.told.size(), 1u);
    EXPECT_THROW(
        to.manager.ImportKcapXmlFromRegistryKey(key, "Missing", EKCAP_DRIVER, E_ACTION_REPLACE,
                                                DEFAULT_SETTINGS_STANDARD, EKCAP_FULLY_POPULATE_ON_IMPORT),
        KpifParseException);
}

// In the registry only this driver reads them.
TEST(Documents, OnlyFilesHaveExceptionsPageByPage) {
    constexpr tagFeatureEnum kExceptions = FeatureNamed("page-overrides");
    DataModel model([](auto& integrator) { Capabilities(integrator).Add(kExceptions); });
    // Pages 1 to 2 and page 5 are two separate ranges, hence the two value elements expected in
    // the file.
    model.manager.GetDefaultSettingsRef()
        .GetSettings(DEFAULT_SETTINGS_STANDARD)
        .SetRangeOfIntegerValues(Path(kExceptions, Item{0}, FeatureNamed("pages")), {{1, 2}, {5, 5}});
    // Parses a document and counts the value elements directly under page-overrides. The file and
    // the registry value both come as bytes, so the same count serves for both.
    auto const countExceptions = [](ByteBuffer const& document) {
        MicrosoftXmlParser parser("document", false);
        parser.parse(document.getLpbyte(), document.size());
        return parser.getDocument()
            .GetDocumentElement()
            .FindNamedChildElementNodeRecursive("page-overrides", 0)
            .GetNumberOfElementNodes("value");
    };
    auto const path = (std::filesystem::path(std::getenv("DRV_ROOT")) / "printer.xml").string();
    model.manager.ExportKcapFile(path, EKCAP_DRIVER, DEFAULT_SETTINGS_STANDARD);
    ByteBuffer file;
    SimpleFile(path).ReadTheFile(file);
    EXPECT_EQ(countExceptions(file), 2);
    RegistryKey key = RegistryKey::CreateRegistryKey(RegistryKey(RegistryRoot::kCurrentUser), "Documents");
    model.manager.ExportKcapXmlToRegistryKey(key, "Printer", EKCAP_DRIVER, DEFAULT_SETTINGS_STANDARD);
    EXPECT_EQ(countExceptions(key.GetBytesValue("Printer", {})), 1);
}

// Starts from 0, which lies outside both ranges of StateCopies, so a call that fills in nothing
// can't pass for one of the expected values.
std::int32_t GetInteger(DataModel& model, tagFeatureEnum setting) {
    std::int32_t value = 0;
    model.services.GetIntegerFeature(FeatureIdWithContext(setting)).GetValue(value);
    return value;
}

// Hands over pointer and length, so the text needs no terminating null. Failures don't come out of
// here as exceptions: the tests with a failing observer and with a broken document go straight on
// to look at the settings.
void Import(DataModel& model, std::string_view answer) {
    model.manager.ImportKsdfDocument({answer.data(), answer.size()}, true, {"copies"}, {},
                                     E_EXTERNAL_DATA_MAY_BE_OLD_VERSION, E_ACTION_REPLACE);
}

TEST(Documents, AnAnswerOfThePrinterIsLaidOverTheSettings) {
    DataModel model(StateCopies);
    model.services.RecordTransactions();
    model.services.GetIntegerFeature(kCopies).SetValue(2);
    model.services.GetIntegerFeature(kJobCopies).SetValue(7);
    Import(model, R"(<kcap><copies syntax="integer">500</copies></kcap>)");
    // The 500 is outside 1 to 99. The setting ends at 1, so neither the answer's value nor the
    // earlier 2 is kept, while job-copies, which the answer doesn't mention, keeps its 7.
    EXPECT_EQ(GetInteger(model, kCopies), 1) << "the printer can't do 500";
    EXPECT_EQ(GetInteger(model, kJobCopies), 7);
}

// An observer fails that hears of the first setting at once.
TEST(Documents, AnAnswerThatFailsHalfWayChangesNothing) {
    DataModel model(StateCopies);
    model.services.RecordTransactions();
    model.services.GetIntegerFeature(kCopies).SetValue(2);
    TestObserver observer;
    observer.answer = [&] {
        // Fails just for the first notification. A later one, such as for the return from 7 to 2,
        // must get through, or the observer would disturb the very recovery that is tested.
        if (observer.told.size() == 1) Throw<ExceptionUserFailure>("Test");
    };
    model.services.RegisterObserver(observer, SETTINGS_CURRENT, Path(kCopies),
                                    OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION);
    Import(model, R"(<kcap><copies syntax="integer">7</copies></kcap>)");
    EXPECT_EQ(GetInteger(model, kCopies), 2);
}

TEST(Documents, AnAnswerThatCannotBeReadCostsNobodyHisChanges) {
    DataModel model(StateCopies);
    model.services.RecordTransactions();
    // This transaction belongs to the caller and is still open when the import fails. The import
    // must not roll it back along with its own work, or the 2 would be gone after Close.
    TransactionRef transaction = model.services.GetOpenTransactionRef();
    model.services.GetIntegerFeature(kCopies).SetValue(2);
    Import(model, "<kcap><copies");
    transaction.Close(true);
    EXPECT_EQ(GetInteger(model, kCopies), 2);
}

// As one that was made for another printer, or before this one had the setting.
TEST(Documents, WhatATicketDoesNotSayIsAsInANewJob) {
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        StateCopies(integrator);
        Capabilities(integrator).Add(kSides, {ValueNamed(kSides, "one-sided"), kTwoSided}).Require(kSides);
        integrator.GetDefaultSettings().GetOptionFeature(kSides).SetValue(CKString("one-sided"));
    });
    // Kept across the reading of the ticket and asked again at the end, so it has to show the
    // current value and not the one from the time it was fetched.
    auto sides = model.services.GetOptionFeature(kSides);
    sides.SetValue(ValueId(kTwoSided));
    ReadTicket(model.services,
               "<kpif><job-template-attributes><copies syntax='integer'>7</copies></job-template-attributes>"
               "</kpif>");
    // The result is looked at after this step, which enforces required features; sides was
    // declared as one with Require and has a default to go back to.
    model.services.ExecuteCapabilitiesValidationOnCurrentSettings(ENFORCE_REQUIRED_FEATURES_BY_NOTIFICATION);
    EXPECT_EQ(GetInteger(model, kCopies), 7);
    EXPECT_EQ(sides.GetValue().GetValueName(), CKString("one-sided"));
}

TEST(Documents, OnlyDescriptionsAreTakenForOne) {
    DataModel model(StateCopies);
    auto const path = (std::filesystem::path(std::getenv("DRV_ROOT")) / "page.xml").string();
    // Well-formed XML with a foreign root element, so it is the content that gets refused, not the
    // syntax. The 7 is the length of the text without its null.
    SimpleFile(path).WriteTheFile(ByteBuffer("<html/>", 7));
    EXPECT_THROW(model.manager.ImportKcapFile(path, EKCAP_DRIVER, E_ACTION_REPLACE, DEFAULT_SETTINGS_STANDARD,
                                              EKCAP_FULLY_POPULATE_ON_IMPORT),
                 KpifParseException);
}

TEST(Documents, UndoLeavesWhatADescriptionHasBrought) {
    RegistryKey key = RegistryKey::CreateRegistryKey(RegistryKey(RegistryRoot::kCurrentUser), "Documents");
    auto const path = (std::filesystem::path(std::getenv("DRV_ROOT")) / "printer.xml").string();
    DataModel from([](SourceDataIntegratorInterfaces& integrator) {
        // The range shrinks from 1 to 99 in the importing model to 1 to 9, so its observer on
        // copies hears of a change, while the value 2 stays allowed. Sides is new to that model.
        Capabilities(integrator).Add(kCopies, RangeOfInteger(1, 9)).Add(kSides, {kTwoSided});
    });
    from.manager.ExportKcapXmlToRegistryKey(key, "Printer", EKCAP_DRIVER, DEFAULT_SETTINGS_STANDARD);
    from.manager.ExportKcapFile(path, EKCAP_DRIVER, DEFAULT_SETTINGS_STANDARD);
    // Both ways of importing must behave alike, and each gets a fresh model so that the first
    // can't prepare the second.
    for (bool const isFile : {true, false}) {
        DataModel to(StateCopies);
        to.services.RecordTransactions();
        auto copies = to.services.GetIntegerFeature(kCopies);
        auto sides = to.services.GetOptionFeature(kSides);
        copies.SetValue(2);
        TestObserver observer;
        // Sets sides from within the import, as code reacting to new capabilities might.
        observer.answer = [&] { sides.SetValue(ValueId(kTwoSided)); };
        to.services.RegisterObserver(observer, SETTINGS_CAPABILITIES, Path(kCopies), FEAT_CHANGE_ANY,
                                     OBSERVER_PRIORITY_FEATURE_DEFAULT);
        if (isFile)
            to.manager.ImportKcapFile(path, EKCAP_DRIVER, E_ACTION_REPLACE, DEFAULT_SETTINGS_STANDARD,
                                      EKCAP_FULLY_POPULATE_ON_IMPORT);
        else
            to.manager.ImportKcapXmlFromRegistryKey(key, "Printer", EKCAP_DRIVER, E_ACTION_REPLACE,
                                                    DEFAULT_SETTINGS_STANDARD,
                                                    EKCAP_FULLY_POPULATE_ON_IMPORT);
        // Takes back the 2 that was set before the import. The value the observer set during the
        // import stays, so what happens there must not become the last step that can be undone.
        to.services.UndoLastTransaction();
        EXPECT_FALSE(copies.IsSpecified());
        EXPECT_TRUE(sides.IsSpecified());
    }
}

}  // namespace
}  // namespace drv
