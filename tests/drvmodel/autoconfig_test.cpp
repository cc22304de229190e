// Which options a printer has: what its answers mean, and what becomes of them.
#include "deviceinterface/autoconfig.h"

#include <atomic>
#include <fstream>

#include <gtest/gtest.h>

#include "communications/commdll/snmp/simpleoid.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "deviceinterface/autoconfigmapping.h"
#include "drvlink/support/network.h"
#include "drvlink/support/snmpdevice.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paths.h"
#include "platform/files.h"
#include "platform/spooler.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kColor = FeatureNamed("color-effects-type");
constexpr tagFeatureEnum kOptions = FeatureNamed("installable-options-actual-col");
constexpr tagFeatureEnum kDuplex = FeatureNamed("installable-duplex-unit-actual");
constexpr tagFeatureEnum kFinisher = FeatureNamed("installable-output-delivery-unit-actual");

// The text is taken with its length, so an answer may hold zero bytes, as the one that is matched
// by 41 00 FF does.
SimpleOID Answer(std::string_view text, std::u16string_view identifier = u"1.3.6") {
    SimpleOID answer(identifier);
    answer.type = kSnmpOctetString;
    answer.SetTextFromBytes(text);
    return answer;
}

SimpleOID Answer(std::int32_t number) {
    SimpleOID answer(u"1.3.6");
    answer.type = kSnmpInteger;
    answer.number = number;
    return answer;
}

}  // namespace

TEST(AutoConfigMapping, TellsWhatAnswersMean) {
    // lines are the entries between the first line of a mapping and its end, answers what a device
    // says, in that order, and result what the record holds after the last answer.
    struct Case {
        char const *type, *lines;
        std::vector<SimpleOID> answers;
        char const* result;
    };
    using namespace std::string_view_literals;
    for (auto const& c : {
             Case{"ACF_VALUE_EQUALS_MAP",
                  "default;none\n9;nine\n15;fifteen\n5;five\n",
                  {Answer(15)},
                  "fifteen"},
             {"ACF_VALUE_CONTAINS_MAP", "default;none\n9;nine\n", {Answer(15)}, "none"},
             {"ACF_VALUE_CONTAINS_MAP", "default;none\nStapler;\nStap;two\n", {Answer("a Stapler")}, "none"},
             {"ACF_VALUE_CONTAINS_MAP", "41 00 FF;bytes\n", {Answer("A\0\xff"sv)}, "bytes"},
             {"ACF_SEQUENCE_CONTAINS", "a;one\nb;two\n", {Answer("a"), Answer("b"), Answer("c")}, "two"},
             {"ACF_SEQUENCE_CONTAINS_PRIORITY_MATCH",
              "a;one\nb;two\nc;three\n",
              {Answer("b"), Answer("c"), Answer("a")},
              "one"},
             {"ACF_SEQUENCE_CONTAINS_OID",
              "6.7;seven\n",
              {Answer("6.7", u"1.3.6.8"), Answer("", u"1.3.6.7")},
              "seven"},
             {"ACF_SEQUENCE_EQUALS",
              "here;ACF_GET_INDEX\n",
              {Answer("there"), Answer("x here", u"1.3.6.41")},
              "41"},
             {"ACF_SEQUENCE_EQUALS",
              "default;ACF_GET_INDEX\nx;seven\n",
              {Answer("there", u"1.3.6.41"), Answer("there", u"1.3.6.42")},
              "41"},
         }) {
        // What surrounds the entry must leave no trace: the comment, the blank line and the
        // unknown question give no record, and the spaces after 1.3.6 and f are cut off.
        auto records = ReadAutoConfigMapping("comment;of the file\n\nACF_UNKNOWN;1;2;\n" +
                                                 std::string(c.type) + ";1.3.6 ;f ;\n" + c.lines + "end\n",
                                             "");
        ASSERT_EQ(records.size(), 1u);
        EXPECT_EQ(records[0].identifier, "1.3.6");
        EXPECT_EQ(records[0].feature, "f");
        for (auto const& answer : c.answers) records[0].Match(answer);
        EXPECT_EQ(records[0].result, c.result) << c.type;
    }
}

TEST(AutoConfigMapping, HasDefaultsForSingleModels) {
    // The second entry has no end and is dropped, so one record is left. A model-default counts
    // for the model that it names; without a model the general default does.
    std::string const text =
        "ACF_VALUE_EQUALS_MAP;1;f;\ndefault;any\nmodel-default;C20;ours\nmodel-default;C30;theirs\nend\n"
        "ACF_VALUE_EQUALS_MAP;1;g;\ndefault;never ends\n";
    EXPECT_EQ(ReadAutoConfigMapping(text, "C20").at(0).result, "ours");
    EXPECT_EQ(ReadAutoConfigMapping(text, "").at(0).result, "any");
    EXPECT_EQ(ReadAutoConfigMapping(text, "").size(), 1u);
    // Here the default is an index, which has to come from an answer, so there is no result before
    // the first Match.
    std::string const ofAnswers = "ACF_SEQUENCE_EQUALS;1;f;\ndefault;ACF_GET_INDEX\nend\n";
    EXPECT_FALSE(ReadAutoConfigMapping(ofAnswers, "").at(0).HasResult()) << "without an answer";
}

TEST(AutoConfigMapping, IsCheckedForItsWriter) {
    std::string const begin =
        "comment;of the file\nACF_VALUE_CONTAINS_MAP;1.3;installable-duplex-unit-actual;\n";
    struct Case {
        std::string text, mistake;
    };
    // An entry may have an empty value, and values for a setting named by a placeholder such as
    // *VARTray* aren't checked. A boolean setting takes BOOLEAN_TRUE and not yes.
    for (auto const& c :
         {Case{begin + "default;not-installed\n1;installed\n2;\nend\n", ""},
          {"ACF_SEQUENCE_EQUALS;1.3;*VARTray*;\n1;anything\nend\n", ""},
          {"ACF_VALUE_EQUALS_MAP;1.3;color-supported;\n1;BOOLEAN_TRUE\nend\n", ""},
          {begin + "1;instaled\nend\n", "a.txt:3: installable-duplex-unit-actual has no value instaled"},
          {begin + "model-default;C20;yes\nend\n",
           "a.txt:3: installable-duplex-unit-actual has no value yes"},
          {"ACF_VALUE_EQUALS_MAP;1.3;color-supported;\n1;yes\nend\n",
           "a.txt:2: color-supported has no value yes"},
          {"ACF_VALUE_EQUALS_MAP;1.3;duplex;\n1;yes\nend\n", "a.txt:1: there is no setting duplex"},
          {"ACF_VALUE_EQUALS_MAP;1.x;color-supported;\nend\n", "a.txt:1: \"1.x\" is no object identifier"},
          {"ACF_VALUE_EQUALS_MAP;1.3.*VARTray*;color-supported;\nend\n", ""},
          {"ACF_VALUE;1.3;duplex;\n", "a.txt:1: there is no question ACF_VALUE"},
          {begin + "1;installed", "a.txt:3: the last entry has no end"}}) {
        // The whole list is compared, so a faulty text must give exactly its one mistake. An
        // unknown setting, for instance, must not lead to a second complaint about its value yes.
        auto const expected = c.mistake.empty() ? std::vector<std::string>() : std::vector{c.mistake};
        EXPECT_EQ(FindMistakesInAutoConfigMapping(c.text, "a.txt"), expected) << c.text;
    }
}

// Gives the tests a printer named Office, a mapping for its product and a data model with the
// options that the mapping sets. model is built with the fixture, but product is filled at the end
// of SetUp, because the printer has to be written to disk first.
class AutoConfigTest : public PrivateNetwork {
protected:
    void SetUp() override {
        PrivateNetwork::SetUp();
        auto const root = platform::StateFolder();
        std::filesystem::create_directories(root / "printers");
        std::filesystem::create_directories(root / "products" / "EC20");
        std::ofstream(root / "printers/a.ini") << "name = Office\nproduct = EC20\n";
        // The second question finds a row for the third: Finisher at 9.2.4 makes *VARUnit* 4, so
        // the third asks for 9.3.4, where 7 means office-finisher. The last entry names a setting
        // that the model lacks and must not disturb the others.
        std::ofstream(root / "products/EC20/autoconfig.txt")
            << "ACF_VALUE_EQUALS_MAP;1.3.6.1.4.1.32473.9.1.0;installable-duplex-unit-actual;\n"
               "default;not-installed\n1;installed\nend\n"
               "ACF_SEQUENCE_CONTAINS;1.3.6.1.4.1.32473.9.2;*VARUnit*;\n"
               "default;UNSPECIFIED\nFinisher;ACF_GET_INDEX\nend\n"
               "ACF_VALUE_EQUALS_MAP;1.3.6.1.4.1.32473.9.3.*VARUnit*;installable-output-delivery-unit-actual;"
               "\n"
               "default;not-installed\n7;office-finisher\nend\n"
               "ACF_VALUE_EQUALS_MAP;1.3.6.1.4.1.32473.9.1.0;color-supported;\ndefault;BOOLEAN_TRUE\nend\n"
               "ACF_VALUE_EQUALS_MAP;1.3.6.1.4.1.32473.9.1.0;no-such-feature;\ndefault;x\nend\n";
        product = ProductData(platform::OpenPrinter("Office"));
    }

    std::string Installed(tagFeatureEnum option) {
        return model.services.GetOptionFeature(Path(kOptions, option)).GetValue().GetAsVraxString().ToUtf8();
    }
    // Starts the driver once.
    void Start(ThreadedBidi::TerminationMode mode = ThreadedBidi::kOnceAndWait,
               char const* port = "127.0.0.1") {
        // A new reader for each start holds nothing from the one before, so whatever a later start
        // still knows has been kept elsewhere. The answers reach the model in UpdateDataModel,
        // which therefore comes last.
        AutoConfig reader("public");
        reader.Initialize(mode, port, product);
        reader.UpdateDataModel(model.services);
    }

    ProductData product;
    DataModel model{[](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator)
            .Add(kOptions)
            .Add(FeatureNamed("color-supported"))
            .Add(kColor, {ValueNamed(kColor, "color"), ValueNamed(kColor, "monochrome-grayscale")})
            .Require(kColor);
        Capabilities(integrator, Path(kOptions))
            .Add(kDuplex, {ValueNamed(kDuplex, "installed"), ValueNamed(kDuplex, "not-installed")})
            .Add(kFinisher,
                 {ValueNamed(kFinisher, "not-installed"), ValueNamed(kFinisher, "office-finisher")});
    }};
};

TEST_F(AutoConfigTest, SetsWhatThePrinterTellsAndKeepsItWhileThePrinterIsSilent) {
    {
        // Lives in this block alone; after it nobody answers at the printer's address.
        SnmpDevice device;
        device.values["1.3.6.1.2.1.1.2.0"] = SnmpValue::Identifier("1.3.6.1.4.1.32473.2.3");
        device.values["1.3.6.1.4.1.32473.9.1.0"] = SnmpValue::Integer(1);
        device.values["1.3.6.1.4.1.32473.9.2.1"] = SnmpValue::Text("Scanner");
        device.values["1.3.6.1.4.1.32473.9.2.4"] = SnmpValue::Text("Finisher");
        device.values["1.3.6.1.4.1.32473.9.3.4"] = SnmpValue::Integer(7);
        // Recording begins before the user's change so that it can be undone. What the start sets
        // afterwards is no transaction of the user's: undoing the last one brings back the colour
        // and leaves the duplex unit installed.
        model.services.RecordTransactions();
        auto color = model.services.GetOptionFeature(Path(kColor));
        color.SetValue("monochrome-grayscale");
        Start();
        EXPECT_EQ(Installed(kDuplex), "installed");
        EXPECT_EQ(Installed(kFinisher), "office-finisher");
        bool hasColor = false;
        model.services.GetBooleanFeature(Path(FeatureNamed("color-supported"))).GetValue(hasColor);
        EXPECT_TRUE(hasColor);

        model.services.UndoLastTransaction();
        EXPECT_EQ(color.GetValue(), ValueNamed(kColor, "color")) << "the user's last change";
        EXPECT_EQ(Installed(kDuplex), "installed");
    }
    // Silence isn't an answer, so the mapping's default must not replace what was found.
    Start();
    EXPECT_EQ(Installed(kFinisher), "office-finisher");

    model.services.GetOptionFeature(Path(kOptions, kFinisher)).SetValue("not-installed");
    // With kCacheFirst the stored answer is used although no device is there, and it overrides the
    // value just set.
    Start(ThreadedBidi::kCacheFirst);
    EXPECT_EQ(Installed(kFinisher), "office-finisher") << "as the printer told last";
}

TEST_F(AutoConfigTest, AQuestionThatStaysUnansweredKeepsTheLastAnswer) {
    SnmpDevice device;
    device.values["1.3.6.1.2.1.1.2.0"] = SnmpValue::Identifier("1.3.6.1.4.1.32473.2.3");
    device.values["1.3.6.1.4.1.32473.9.2.4"] = SnmpValue::Text("Finisher");
    device.values["1.3.6.1.4.1.32473.9.3.4"] = SnmpValue::Integer(7);
    std::atomic<bool> isLost = true;
    // Drops the SNMPv1 request (version 0) that goes on from row 4. The row itself can be read,
    // but the list stays unfinished, and an unfinished list counts as unanswered.
    device.fault = [&isLost](SnmpMessage const& request) {
        bool const asksWhereItIs =  // whether there are more rows
            request.version == 0 && request.items[0].first == "1.3.6.1.4.1.32473.9.2.4";
        return isLost && asksWhereItIs ? SnmpDevice::kSilent : SnmpDevice::kNone;
    };
    auto finisher = model.services.GetOptionFeature(Path(kOptions, kFinisher));
    // With no earlier answer the default is set once. The next start learns nothing new and must
    // leave the user's value alone.
    Start();
    EXPECT_EQ(Installed(kFinisher), "not-installed") << "as usual in a new printer";
    finisher.SetValue("office-finisher");
    Start();
    EXPECT_EQ(Installed(kFinisher), "office-finisher") << "as the user says";
    isLost = false;
    // This start hears the whole list and keeps the answer, so the one after it can put it back
    // over the user's not-installed.
    Start();
    isLost = true;
    finisher.SetValue("not-installed");
    Start();
    EXPECT_EQ(Installed(kFinisher), "office-finisher") << "as the printer told last";
}

TEST_F(AutoConfigTest, StopsAskingAPrinterThatDropsQuestions) {
    {
        // Appended, so these questions follow the ones from SetUp. They have no lines and set
        // nothing themselves.
        std::ofstream mapping(platform::StateFolder() / "products/EC20/autoconfig.txt", std::ios::app);
        for (int i = 0; i < 20; ++i)
            mapping << "ACF_VALUE_EQUALS_MAP;1.3.6.1.4.1.32473.9.4." << i << ";color-supported;\nend\n";
    }
    SnmpDevice device;
    device.values["1.3.6.1.2.1.1.2.0"] = SnmpValue::Identifier("1.3.6.1.4.1.32473.2.3");
    device.values["1.3.6.1.4.1.32473.9.1.0"] = SnmpValue::Integer(1);
    device.fault = [](SnmpMessage const& request) {
        bool const isDropped =
            request.version == 0 && request.items[0].first.starts_with("1.3.6.1.4.1.32473.9.4.");
        return isDropped ? SnmpDevice::kSilent : SnmpDevice::kNone;
    };
    Start();
    EXPECT_EQ(Installed(kDuplex), "installed");
    std::set<std::int32_t> dropped;  // each question may come more than once
    for (auto const& request : device.Requests())
        if (device.fault(request) == SnmpDevice::kSilent) dropped.insert(request.requestId);
    // Two questions go unanswered, and the other 18 are not sent at all.
    EXPECT_EQ(dropped.size(), 2u);
}

TEST_F(AutoConfigTest, SetsTheDefaultsOfAPrinterOnceWhenNobodyCanBeAsked) {
    // With an empty port there is no address to ask, and the first start sets the defaults of the
    // mapping. The second must not, or it would undo what the user has set since.
    Start(ThreadedBidi::kOnceAndWait, "");
    EXPECT_EQ(Installed(kDuplex), "not-installed");
    model.services.GetOptionFeature(Path(kOptions, kDuplex)).SetValue("installed");
    Start(ThreadedBidi::kOnceAndWait, "");
    EXPECT_EQ(Installed(kDuplex), "installed");
}

}  // namespace drv
