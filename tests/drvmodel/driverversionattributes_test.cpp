// The record of who produced a set of settings, and the services that keep it during an import.
#include "base/attributebytes.h"
#include "base/exception.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/datamodeldll/settings/translatorupgradeservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/settingstree.h"

namespace drv {

namespace {

using Data = DriverVersionAttributes;
using Names = std::vector<CKString>;

constexpr tagFeatureEnum kCreatorName = FeatureNamed("creator-name-attributes");
constexpr tagFeatureEnum kVersionHigh = FeatureNamed("kdrv-driver-version-high"),
                         kVersionLow = FeatureNamed("kdrv-driver-version-low");
constexpr tagFeatureEnum kContext = FeatureNamed("context"), kUserName = FeatureNamed("user-name"),
                         kApplications = FeatureNamed("applications");
constexpr tagFeatureEnum kPrinterName = FeatureNamed("printer-name");
constexpr tagFeatureEnum kJobPassword = FeatureNamed("job-password");
constexpr tagFeatureEnum kRequested = FeatureNamed("requested-attributes"),
                         kUnsupported = FeatureNamed("kdrv-unsupported-requested-attributes");

// Builds a list of text values in the given order. Callers pass on a clone, as the list itself
// ends with the expression.
ListOfValues Texts(std::initializer_list<char const*> texts) {
    ListOfValues list;
    for (char const* const text : texts) list.AddAttributeValue(StringValue(text));
    return list;
}

// Looks for a complete line, with a line break on both sides. The very first line of the text can
// therefore not be found, and a line with something added at its end doesn't match. A caller may
// put breaks inside the text to check neighbouring lines together.
bool Shows(Data const& record, Data::KindOfDriverDataEnum kind, char const* line) {
    std::string const text = record.GetMultiLineDisplayString(kind).ToUtf8();
    return text.find(std::string("\r\n") + line + "\r\n") != std::string::npos;
}

}  // namespace

TEST(DriverVersionAttributes, AreCarriedByTheKindsOfDataThatNameThem) {
    using Data = DriverVersionAttributes;
    struct Case {
        char const* feature;
        std::vector<int> kinds;
    };
    // Each row has a feature and the numbers of the kinds that carry it, in rising order, because
    // the loop below collects them that way. Limit, for example, must be accepted for 1 and 5 and
    // refused for 2, 3, 4 and 6. The last row is a feature that no kind carries.
    for (Case const& c : {Case{"creator-name-attributes", {1, 2, 3, 4, 5, 6}},
                          Case{"kdrv-driver-pdl", {1, 2, 6}}, Case{"host-address", {1, 2, 3, 6}},
                          Case{"printer-uri", {1, 2, 4, 5}}, Case{"status-code", {1, 4, 5}},
                          Case{"user-domain", {1, 4}}, Case{"limit", {1, 5}}, Case{"media-col", {}}}) {
        std::vector<int> kinds;
        for (int kind = 1; kind <= 6; ++kind)
            if (Data::IsDriverVersionAttributeFeature(FeatureId(CKString(c.feature)),
                                                      Data::KindOfDriverDataEnum{kind}))
                kinds.push_back(kind);
        EXPECT_EQ(kinds, c.kinds) << c.feature;
    }
    // The name alone isn't enough: the capability of a feature that is carried doesn't count, even
    // when the kind doesn't matter.
    EXPECT_FALSE(Data::IsDriverVersionAttributeFeature(
        CapabilityId(FeatureNamed("creator-name-attributes"), CAPTYPE_SUPPORTED_VALUES), Data::KODD_ANY));
    // A member counts through the collection that holds it, and still depends on the kind. An
    // empty path has no such parent and is refused.
    FeatureIdWithContext const user = Path(FeatureNamed("context"), FeatureNamed("user-name"));
    EXPECT_TRUE(Data::IsDriverVersionAttributeFeatureOrChildOfOne(user, Data::KODD_CBR));
    EXPECT_FALSE(Data::IsDriverVersionAttributeFeatureOrChildOfOne(user, Data::KODD_ATTRIBUTE_BYTES));
    EXPECT_FALSE(Data::IsDriverVersionAttributeFeatureOrChildOfOne(FeatureIdWithContext(), Data::KODD_ANY));
}

TEST_F(SettingsTree, GivesTheRecordOfWhoProducedIt) {
    // Two parts of the version share one integer: 5125 goes into the upper 16 bits and 300 into
    // the lower. The other integer holds the last two parts the same way, so 5 stands for 0 and 5,
    // and together they give 5125.300.0.5.
    tree.SetIntegerValue(Path(kVersionHigh), 5125 << 16 | 300);
    EXPECT_FALSE(Data(tree, Data::KODD_KSDF).GetDriverVersion()) << "half a version is none";
    tree.SetIntegerValue(Path(kVersionLow), 5);
    tree.SetOptionValue(Path(kCreatorName), ValueId(kCreatorName, "windows-ps-driver"));
    tree.SetStringValue(Path(kPrinterName), "Anna's");
    // The value is still in the tree but no longer specified, so the record must come out with an
    // empty printer name.
    tree.SetIsSpecified(Path(kPrinterName), false);
    tree.SetStringValue(Path(kContext, kUserName), "anna");
    tree.SetOptionValues(Path(kContext, kApplications), {ValueId::CreateNewValue(kApplications, "editor")});
    // The record is asked just whether a password was supplied, and its text shows <Specified> in
    // place of the content.
    tree.SetBytesValue(Path(kJobPassword), ByteBuffer("1234", 4));
    // The names "all" and "nothing" don't reach the list of strings, which leaves three. Sides is
    // also among the unsupported ones below, and the list of ids has two entries: media-col as a
    // feature and media-supported as a capability.
    tree.SetValue(Path(kRequested),
                  Texts({"all", "media-col", "nothing", "media-supported", "sides"}).Clone());
    tree.SetValue(Path(kUnsupported), Texts({"sides"}).Clone());

    // Made empty and assigned afterwards, so that assignment is covered too and has to bring the
    // kind along.
    Data record;
    record = Data(tree, Data::KODD_KSDF);
    EXPECT_EQ(record.GetKindOfDriverData(), Data::KODD_KSDF);
    EXPECT_EQ(record.GetDriverVersion(), DriverVersion(5125, 300, 0, 5));
    EXPECT_EQ(record.GetCreatorNameAttributes(), ValueId(kCreatorName, "windows-ps-driver"));
    EXPECT_EQ(record.GetPrinterName(), "");
    EXPECT_EQ(record.GetUserNameW(), "anna");
    EXPECT_EQ(record.GetCbrApplicationsAsStrings().size(), 1u);
    EXPECT_TRUE(record.GetJobPasswordSupplied());
    EXPECT_FALSE(record.GetJobLimitOpAttr());
    EXPECT_EQ(record.GetRequestedAttributesAsStrings(), (Names{"media-col", "media-supported", "sides"}));
    ASSERT_EQ(record.GetRequestedAttributes().size(), 2u);
    EXPECT_TRUE(record.GetRequestedAttributes()[0]->IsEqual(FeatureId(kMediaCollection)));
    EXPECT_EQ(record.GetRequestedAttributes()[1]->GetAttributeIdType(), AttributeId::kCapability);

    EXPECT_TRUE(Shows(record, Data::KODD_ANY, "\tDriver Version:\t5125.300.0.5"));
    EXPECT_TRUE(Shows(record, Data::KODD_ANY, "\tJob Password:\t<Specified> Encryption: <Unspecified>"));
    // With the break that Shows adds, the text must have an empty line after the last unsupported
    // name.
    EXPECT_TRUE(Shows(record, Data::KODD_ANY, "\tUnsupported Attributes (1 items)):\t\r\n\t\tsides\r\n"));
    EXPECT_TRUE(Shows(record, Data::KODD_CBR, "\t\tApplications (1 apps):\teditor"));
    EXPECT_TRUE(Shows(record, Data::KODD_CBR, "\t\tUser Name|Domain:\t\tanna @ <Unspecified>"));
    // A kind outside 1 to 6 gives an empty text and no exception.
    EXPECT_EQ(record.GetMultiLineDisplayString(Data::KindOfDriverDataEnum{9}), "");
}

TEST(DriverVersionAttributes, ShowWhatIsMissing) {
    std::string const text = Data().GetMultiLineDisplayString().ToUtf8();
    // An empty record still shows its lines, with a marker for each gap. A missing version counts
    // as different from the current one. The current version is written out here, so this text has
    // to change along with gkoCurrentBuildDriverVersion, as do the numbers in the next test.
    EXPECT_EQ(text,
              "AttributeBytes created by:\r\n"
              "\tDriver Version:\t<Unspecified>\r\n"
              "\t\t(Note: Importing into driver version 5130.1.0.0) <-- *DIFFERENT*\r\n"
              "\tModel ID:\t\t<Unspecified>\tProduct UID:\t<Unspecified>\r\n"
              "\tCompany:\t<Unspecified>\r\n"
              "\tPDL:\t\t<Unspecified>\r\n"
              "\tIn-Box:\t\t<Unspecified>\r\n"
              "\tRenderer:\t<Unspecified>\r\n"
              "\tController:\t<Unspecified>\r\n"
              "\tUnique Characters:\t<Unspecified>\r\n"
              "\tAttributes Creator:\t<Unspecified>\t\tVersion:\t<Unspecified>\r\n"
              "\tPDL Creator:\t<Unspecified>\t\tVersion:\t<Unspecified>\r\n"
              "\tPrint Rate:\t0 <Unspecified>\tModel Version:\t0 <Unspecified>\r\n"
              "\tPrinter Name:\t<Unspecified>\t\tURI:\t\t<Unspecified>\r\n"
              "\tJob Originating User|Domain:\t<Unspecified> @ <Unspecified>\r\n"
              "\tPrinter Make|Model:\t<Unspecified>\r\n");
}

TEST(DriverVersionAttributes, AreReadFromAttributeBytes) {
    constexpr std::int32_t kDriverPdl = 231, kInBox = 253, kModelId = 542, kPrintRate = 250;
    AttributeBytesRawList bytes;
    // The features go in by number and each value brings its own type, so a test can pair a
    // feature with a type that doesn't belong to it.
    auto const add = [&](std::int32_t feature, AttributeBytesValue value, bool isSpecified = true) {
        bytes.AddAttributeBytes({AttributeBytesFeatureId{feature}, std::move(value), isSpecified});
    };
    // Upper half 5130, lower half 1, and 0 for the other two parts: exactly the current version.
    add(kVersionHigh, 5130 << 16 | 1);
    add(kVersionLow, 0);
    // Neither an unknown value id nor a value of the wrong type may stop the reading; both leave
    // the field empty. A new value that comes with its name, as for the creator, is kept.
    add(kDriverPdl, AttributeBytesOptionValue{AttributeBytesValueId{999999}});  // of a later version
    add(kInBox, std::int32_t{7});                                               // of another kind
    add(kCreatorName, AttributeBytesOptionValue{AttributeBytesNewValueId{"their-driver"}});
    add(kModelId, CKString("X1"));
    // Has a value but is marked as not specified, so the record must not report the 50.
    add(kPrintRate, std::int32_t{50}, false);
    Data const record{AttributeBytesIndexedList(bytes)};
    EXPECT_EQ(record.GetKindOfDriverData(), Data::KODD_SAVED_ATTRIBUTE_BYTES);
    EXPECT_EQ(record.GetDriverVersion(), gkoCurrentBuildDriverVersion);
    EXPECT_EQ(record.GetDriverPdl(), ValueId());
    EXPECT_EQ(record.GetDriverInBox(), ValueId());
    EXPECT_EQ(record.GetCreatorNameAttributes().GetValueName(), "their-driver");
    EXPECT_EQ(record.GetPrinterModelId(), "X1");
    EXPECT_FALSE(record.GetDevCapabilityPrintRatePpm());
    // The versions are equal, so the line has to end right after the number. With the *DIFFERENT*
    // mark behind it, Shows would not find it.
    EXPECT_TRUE(Shows(record, Data::KODD_ANY, "\t\t(Note: Importing into driver version 5130.1.0.0)"));
}

TEST(TranslatorUpgradeServices, TellOfImportsWhenTheyAreComplete) {
    EventObserverManager events{"events"};
    TranslatorUpgradeServices services(events);
    TestObserver settings, event;
    services.RegisterUpgradeObserver(settings, SETTINGS_CAPABILITIES, Path(kCopies),
                                     OBSERVER_PRIORITY_FEATURE_DEFAULT);
    // The registration for capabilities doesn't count as an observer; the next one, for default
    // settings, does.
    EXPECT_FALSE(services.HasObservers());
    services.RegisterUpgradeObserver(settings, SETTINGS_DEFAULT, Path(kCopies),
                                     OBSERVER_PRIORITY_FEATURE_DEFAULT);
    services.RegisterForUpgradeEvent(event, OBSERVER_PRIORITY_EVENT_DEFAULT);
    EXPECT_TRUE(services.HasObservers());

    std::vector<int> kinds;  // of the record, when somebody is told
    // Both observers read the record while they are being told, so it has to last until the last
    // of them is through. The call without a kind gives something that may be empty, hence the
    // arrow.
    settings.answer = event.answer = [&] {
        kinds.push_back(services.GetImportedDriverVersionAttributes()->GetKindOfDriverData());
    };
    EXPECT_FALSE(services.GetImportedDriverVersionAttributes());
    // Asked with a kind, the services make a record if there is none. The second call finds the
    // first one's record and returns it unchanged, whatever kind it names; replacing it takes the
    // Set call.
    services.GetImportedDriverVersionAttributes(Data::KODD_KPIF);
    EXPECT_EQ(services.GetImportedDriverVersionAttributes(Data::KODD_CBR).GetKindOfDriverData(),
              Data::KODD_KPIF);
    services.SetImportedDriverVersionAttributes(Data(Data::KODD_KSDF));
    // This just collects. Nobody is told before NotifyUpgradeObservers, and of the two paths the
    // observer hears of copies, the one it registered for.
    services.AddUpgradeNotification(SETTINGS_DEFAULT, {SharedPath(kSides), SharedPath(kCopies)});
    EXPECT_TRUE(settings.told.empty());
    services.NotifyUpgradeObservers();
    EXPECT_EQ(settings.told, Told{"[imported:copies]"});
    EXPECT_EQ(event.told, Told{"EVENT_EXTERNAL_DATA_IMPORTED_AND_READY_FOR_UPGRADE"});
    EXPECT_EQ(kinds, (std::vector<int>{Data::KODD_KSDF, Data::KODD_KSDF}));
    // The record belongs to one import. It is dropped after the notification, so the next import
    // can't pick up an old producer.
    EXPECT_FALSE(services.GetImportedDriverVersionAttributes());

    // An observer's exception reaches the caller, but the record must be gone all the same, or it
    // would be taken for that of the next import.
    event.answer = [] { Throw<ExceptionUserFailure>("Upgrade"); };
    services.GetImportedDriverVersionAttributes(Data::KODD_KPIF);
    EXPECT_THROW(services.NotifyUpgradeObservers(), ExceptionUserFailure);
    EXPECT_FALSE(services.GetImportedDriverVersionAttributes());
    // Removal repeats the arguments of the registration. Afterwards a notification without
    // observers has to pass quietly.
    services.UnregisterForUpgradeEvent(event, OBSERVER_PRIORITY_EVENT_DEFAULT);
    services.UnregisterUpgradeObserver(settings, SETTINGS_DEFAULT, Path(kCopies),
                                       OBSERVER_PRIORITY_FEATURE_DEFAULT);
    services.NotifyUpgradeObservers();
    EXPECT_FALSE(services.HasObservers());
}

}  // namespace drv
