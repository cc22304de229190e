/*
 * Tests how rules written in XML become constraint definitions, and what is reported when they are
 * wrong or have no effect. Small helpers build the XML text, one of two readers imports it through
 * XmlConstraintServices, and a recording engine keeps what arrives so that conditions, options and
 * counts can be compared. Most tests run a table of cases, often through both readers, because
 * they differ in what they accept and in what survives an error. Later tests pass rule text to two
 * checking functions that add nothing to an engine and return messages for the writer, each
 * beginning with a line number.
 */
#include "base/product.h"
#include "constraintengine/xml/xmlconstraintservices.h"

#include <gtest/gtest.h>

#include "constraintengine/conditions/compoundconditions.h"
#include "constraintengine/stating/constraintsintegrator.h"
#include "constraintengine/xml/rulecheck.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/paths.h"
#include "support/testdata.h"

namespace drv {

namespace {

// Features and values are looked up by the same names that the XML below uses, and at compile
// time, so the expected conditions and the parsed ones rest on one vocabulary.
constexpr tagFeatureEnum kSides = FeatureNamed("sides");
constexpr tagFeatureEnum kCopies = FeatureNamed("copies");
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings");
// A value is looked up within its feature, so the feature constants have to be declared before
// these.
constexpr tagValueEnum kOneSided = ValueNamed(kSides, "one-sided");
constexpr tagValueEnum kLabels = ValueNamed(kMediaType, "labels");

// Stands in for the constraint engine and only records. The shared pointers keep each definition
// alive after the services that delivered it are gone, and the vectors keep the order of arrival,
// which tests rely on when they index them.
struct Engine final : IConstraintsIntegratorMkII {
    std::vector<SharedPtr<ConstraintMkIIDefinition>> added, removed;
    void AddConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const& definition) override {
        added.push_back(definition);
    }
    void RemoveConstraintDefinition(SharedPtr<ConstraintMkIIDefinition> const& definition) override {
        removed.push_back(definition);
    }
    // Has to be defined for the class to be concrete; the tests here don't look at message
    // generators, so they are dropped.
    void RegisterMsgGenerator(SharedPtr<IConstraintMsgGenerator> const&) override {}
};

// Selects the import path in Read: kDocument hands over a byte buffer, kStream goes through
// ImportXmlStream. Failure messages print it as a number, 0 for the document and 1 for the stream.
enum Reader { kDocument, kStream };

// Wraps content in a rule without an id, which is why messages about such a rule name it "". The
// content is inserted as it is, so callers can pass broken markup on purpose.
std::string Relationship(std::string const& content, std::string const& type = "restriction") {
    return "<inter-attribute-relationship relationship-type='" + type + "'>" + content +
           "</inter-attribute-relationship>";
}
// Gives an attribute and the operation on it with no line break between them, which matters where
// tests expect line numbers. The value is raw markup: a value element, another attribute to
// compare with, or nothing for tests such as "present".
std::string Tested(std::string const& feature, std::string const& operation, std::string const& value) {
    return "<attribute attribute-name='" + feature + "'/><operation test-value='" + operation + "'>" + value +
           "</operation>";
}
// A valid second half for rules whose trigger is under test. Tests that look at the target expect
// sides equal to one-sided because of it.
std::string const kThen =
    "<then>" + Tested("sides", "equal-to", "<value syntax='keyword'>one-sided</value>") + "</then>";

// Holds the engine by value so that a test can inspect the definitions after Read has returned and
// its services are destroyed.
struct Result {
    Engine engine;
    bool isRead;
};
// Imports the relationships inside a root element with one reader and a fresh engine. Passing an
// empty end leaves the root open, which is how a file that breaks off is imitated.
Result Read(Reader reader, std::string const& relationships,
            std::string const& end = "</inter-attribute-relationships>") {
    Result result;
    std::string const text = "<inter-attribute-relationships version='1'>" + relationships + end;
    // The services refer to the engine inside result, so result is declared first and outlives
    // them.
    XmlConstraintServices const services({.engine = result.engine});
    // Only the stream's answer tells success here: the tests expect false from the buffer import
    // even when it added everything, so for documents the number of added constraints is what
    // counts.
    result.isRead = reader == kStream ? services.ImportXmlStream(text)
                                      : services.ImportXmlConstraints(ByteBuffer(text.data(), text.size()));
    return result;
}

}  // namespace

// Imports each test as the trigger of a complete rule and compares the outcome with a condition
// built directly in code. Both readers must give the same result.
TEST(XmlConstraints, EachKindOfTestBecomesTheConditionThatCodeWouldState) {
    ConstrainableFeature const sides(kSides), copies(kCopies);
    struct Case {
        char const *feature, *operation, *value;
        Condition expected;
    };
    // The form of the value decides the condition. "absent-or-equal-to" adds kUnspecified to a set
    // for a keyword, but sets a flag for an integer. The finishing 20 is a keyword found by name,
    // not a number. Lengths count hundredths of a millimetre: 21000 / 100 = 210 mm. The blank
    // between two CDATA sections belongs to the text, giving "a b".
    for (auto const& c : {
             Case{"sides",
                  "equal-to",
                  "<value syntax='keyword'>one-sided</value>",
                  {sides, EQUAL_TO, kOneSided}},
             Case{"sides",
                  "absent-or-equal-to",
                  "<value syntax='keyword'>one-sided</value>",
                  {sides, EQUAL_TO, ValSet{kOneSided, kUnspecified}}},
             Case{"sides", "present", "", {sides, NOT_EQUAL_TO, kUnspecified}},
             Case{"copies",
                  "absent-or-equal-to",
                  "<value syntax='integer'>3</value>",
                  {copies, EQUAL_TO, 3, OR_VALUE_IS_UNSPECIFIED}},
             Case{"copies",
                  "equal-to",
                  "<value "
                  "syntax='rangeOfInteger'><lower-bound>2</lower-bound><upper-bound>9</upper-bound></value>",
                  {copies, EQUAL_TO, RangeOfInteger(2, 9)}},
             Case{"finishings",
                  "contains",
                  "<value syntax='keyword'>20</value>",
                  {ConstrainableFeature(kFinishings), CONTAINS, ValSet{ValueNamed(kFinishings, "20")}}},
             Case{"x-dimension",
                  "equal-to",
                  "<value syntax='integer'>21000</value>",
                  {ConstrainableFeature(FeatureNamed("x-dimension")), EQUAL_TO, Dimension(210, kMillimetre)}},
             Case{"job-name",
                  "equal-to",
                  "<value syntax='text'><![CDATA[a]]> <![CDATA[b]]></value>",
                  {ConstrainableFeature(FeatureNamed("job-name")), EQUAL_TO, CKString("a b")}},
             Case{"copies", "equal-to", "<attribute attribute-name='sides'/>", {copies, EQUAL_TO, sides}},
         })
        for (Reader const reader : {kDocument, kStream}) {
            auto const result = Read(
                reader, Relationship("<if>" + Tested(c.feature, c.operation, c.value) + "</if>" + kThen));
            // Asserts instead of expecting, because the next lines access element 0 and would read
            // outside an empty vector.
            ASSERT_EQ(result.engine.added.size(), 1u) << c.feature << ' ' << c.operation << ' ' << c.value;
            EXPECT_EQ(result.engine.added[0]->GetTriggerCondition(), c.expected)
                << c.feature << ' ' << c.operation;
            EXPECT_EQ(result.engine.added[0]->GetTargetCondition(), Condition(sides, EQUAL_TO, kOneSided));
        }
}

// Imports one file twice, as a buffer and by its path, and requires equal content in both engines.
// The expectations depend on the order of the rules in constraints.xml, so moving or adding one
// there means changing the indexes and counts here.
TEST(XmlConstraints, ContextsOptionsAndTypesComeFromTheFile) {
    std::string const text = ReadTestData("constraints.xml");
    Engine engine;
    XmlConstraintServices({.engine = engine}).ImportXmlConstraints(ByteBuffer(text.data(), text.size()));
    Engine streamed;
    EXPECT_TRUE(XmlConstraintServices({.engine = streamed})
                    .ImportXmlConstraints(CKString(GetTestDataPath("constraints.xml"))));

    // One attribute can be given several places. They arrive as a single condition with a set of
    // contexts, not as one constraint for each place.
    ContextSet pages;
    pages.Add(Path(FeatureNamed("cover-front"), kMediaCollection));
    pages.Add(Path(FeatureNamed("cover-back"), kMediaCollection));
    // Goes through pointers so that the two engines are checked where they are, without copying
    // their vectors.
    for (Engine const* const each : {&engine, &streamed}) {
        ASSERT_EQ(each->added.size(), 2u);
        auto const& first = *each->added[0];
        EXPECT_EQ(first.GetTriggerCondition(),
                  Condition(ConstrainableFeature(kMediaType, pages), EQUAL_TO, kLabels));
        // The options are compared as one combined value, so an option too many fails the test
        // just as a missing one does.
        EXPECT_EQ(first.GetConstraintOptions(),
                  ConstraintMkIIOptions(CT_INTERATTRIBUTE_PREFERENCE) |
                      ConstraintMkIIOptions(OBSERVER_PRIORITY_CONSTRAINTS_PRIVILEGED) |
                      ConstraintMkIIOptions(RB_PREVENT_ROLLBACK));
        auto const& second = *each->added[1];
        EXPECT_EQ(second.GetTargetCondition()->GetDerivedClassEnum(), IConditionMkII::kDisable);
        EXPECT_EQ(second.GetConstraintOptions(), ConstraintMkIIOptions(DBE_DISABLE_CONTROLS_AND_HIDE));
        // A file can also withdraw a constraint; that goes to the engine's other method and
        // doesn't count among the two added.
        ASSERT_EQ(each->removed.size(), 1u);
    }
}

// An error ends the import at that point but doesn't undo it: rules before the faulty one stay,
// while the faulty one and those after it are lost.
TEST(XmlConstraints, WhatIsWrongCostsWhatComesBehindIt) {
    std::string const good = Relationship("<always/>" + kThen);
    struct Case {
        char const* what;
        std::string relationship;
        // Kept apart because neither reader is simply the stricter one. The stream refuses
        // "less-than" and a unit on a value, which documents accept; documents refuse comments,
        // prefixes, stray text and unknown contexts, which the stream passes over.
        bool failsDocument, failsStream;
    };
    // The case with stray text also puts the <then> before the <always/>, so its success in the
    // stream shows that the two halves may come in either order.
    for (Case const& c : {
             Case{"an unknown element", Relationship("<when/>" + kThen), true, true},
             Case{"no type", "<inter-attribute-relationship/>", true, true},
             Case{"an unknown syntax",
                  Relationship("<if>" + Tested("copies", "equal-to", "<value syntax='odd'/>") + "</if>" +
                               kThen),
                  true, true},
             Case{"a yes/no value in capitals",
                  Relationship("<if>" + Tested("copies", "equal-to", "<value syntax='boolean'>TRUE</value>") +
                               "</if>" + kThen),
                  true, true},
             Case{"an order, which only documents know",
                  Relationship("<if>" + Tested("copies", "less-than", "<value syntax='integer'>3</value>") +
                               "</if>" + kThen),
                  false, true},
             Case{"an attribute that values don't have",
                  Relationship("<if>" +
                               Tested("copies", "equal-to", "<value syntax='integer' unit='mm'>3</value>") +
                               "</if>" + kThen),
                  false, true},
             Case{"a comment in a condition",
                  Relationship("<if><!-- why -->" + Tested("copies", "present", "") + "</if>" + kThen), true,
                  false},
             Case{"a tag with a prefix", Relationship("<x:always/>" + kThen), true, false},
             Case{"stray text", Relationship("always" + kThen + "<always/>"), true, false},
             Case{"a processing instruction", Relationship("<?go on?><always/>" + kThen), true, false},
             Case{"a bad option",
                  Relationship("<always/>" + kThen + "<relationship-options rollback='allow'/>"), true,
                  false},
             Case{"a context that names nothing",
                  Relationship("<if><attribute "
                               "attribute-name='sides'><context>no-such-place</context></"
                               "attribute><operation test-value='present'/></if>" +
                               kThen),
                  true, false},
         })
        for (Reader const reader : {kDocument, kStream}) {
            bool const fails = reader == kDocument ? c.failsDocument : c.failsStream;
            // The good rules on both sides tell the outcomes apart: 3 added means that the middle
            // one was accepted, 1 means that reading stopped there. A result of 2 would mean that
            // it was skipped and reading went on, which neither reader may do.
            auto const result = Read(reader, good + c.relationship + good);
            EXPECT_EQ(result.engine.added.size(), fails ? 1u : 3u) << c.what << " in reader " << reader;
            EXPECT_EQ(result.isRead, reader == kStream && !fails) << c.what;
        }
}

// Checks the exact message that the stream import gives for a mistake. The rule is named only if
// the mistake lies inside one, as the last two cases show.
TEST(XmlConstraints, AMistakeIsToldWithItsLineItsRuleAndTheUnknownWord) {
    struct Case {
        std::string relationships, mistake;
    };
    std::string const rule = "\n<inter-attribute-relationship id='odd' relationship-type='restriction'>\n";
    std::string const end = kThen + "</inter-attribute-relationship>\n";
    // Only the first entry names its type; the braced ones after it are converted to the same
    // type. This holds for the other tables of this form too.
    for (auto const& c :
         {Case{rule + "<when/>" + end, "3: the element \"when\" isn't known in the rule \"odd\""},
          {rule + "<if>\n" + Tested("copies", "equals", "") + "</if>" + end,
           "4: the test-value \"equals\" isn't known in the rule \"odd\""},
          {rule + "<if>" + Tested("copies", "equal-to", "\n<value syntax='keyword'>two</value>") + "</if>" +
               end,
           "4: the value \"two\" isn't known in the rule \"odd\""},
          {rule + "<if><attribute/></if>" + end,
           "3: there is no attribute \"attribute-name\" in the rule \"odd\""},
          {"\n<rule/>", "2: the element \"rule\" isn't known"},
          {"\n\n</oops>", "3: from here on this is no XML"}}) {
        std::string const text = "<inter-attribute-relationships version='1'>" + c.relationships +
                                 "</inter-attribute-relationships>";
        Engine engine;
        // Filled by the import through the pointer passed as its second argument.
        CKString mistake;
        EXPECT_FALSE(XmlConstraintServices({.engine = engine}).ImportXmlStream(text, &mistake));
        EXPECT_EQ(mistake, CKString(c.mistake));
    }
}

// Covers rules that are read without trouble but would do nothing, or something other than they
// seem to say. An empty expectation matters as much as a message: it guards against complaints
// about rules that work.
TEST(XmlConstraints, WhatHasNoEffectIsToldToTheWriter) {
    auto const make = [](std::string const& feature, std::string const& value,
                         std::string const& place = "") {
        return "<attribute attribute-name='" + feature + "'>" + place + "</attribute>\n" +
               "<operation test-value='equal-to'><value syntax='keyword'>" + value + "</value></operation>";
    };
    // Supplies the texts that info-msg numbers refer to: with this product's data 4401 is found
    // and 1 is not.
    ProductStringLoader const texts{ProductData()};
    std::string const inMedia = "<context>media-col</context>";
    // Used in both orders below. With the tray as trigger the rule is fine; with the colour as
    // trigger it never acts, since the tray comes earlier in the order of settings.
    std::string const color = make("media-color", "yellow", inMedia),
                      tray = make("input-tray", "bypass-tray", inMedia);
    struct Case {
        std::string trigger, target, options, told;
    };
    // Several cases come in pairs, one reported and one not, that differ in a single point. Text
    // 4401 is reported when the target sets a finishing, but not when the target restricts
    // finishings through its ui-state.
    for (auto const& c :
         {Case{tray, color, "info-msg='4401'", ""},
          {color, tray, "",
           "1: the rule \"odd\" never acts, as media-col/input-tray comes before media-col/media-color in "
           "the order "
           "of settings: state it the other way round"},
          {make("color", "yellow"), tray, "", "1: there is no setting color"},
          {make("sides", "both"), make("toner-saver", "none"), "", "2: sides has no value both"},
          {make("sides", "one-sided", "<context>page</context>"), make("toner-saver", "none"), "",
           "1: there is no collection page"},
          {make("media-color", "yellow"), make("toner-saver", "none"), "",
           "1: media-color needs its place: <context>media-col</context>"},
          {make("media-color", "yellow", "<context>insert-sheet</context>"), make("toner-saver", "none"), "",
           "1: media-color isn't in insert-sheet, but in a media-col"},
          {Tested("finishings", "contains", "<value syntax='integer'>20</value>"),
           make("toner-saver", "none"), "", "1: finishings has values with the syntax \"keyword\""},
          {make("sides", "one-sided"), Tested("finishings", "not-equal-to", "<value>20</value>"), "",
           "2: finishings can have several values, and then \"not-equal-to\" compares none of them: write "
           "\"does-not-contain\""},
          {make("job-offset", "offset-set"), make("toner-saver", "none"), "",
           "2: job-offset can have several values, and then \"equal-to\" compares none of them: write "
           "\"contains\""},
          {Tested("sides", "contains", "<value>one-sided</value>"), make("toner-saver", "none"), "",
           "1: sides has one value, and then \"contains\" always holds: write \"equal-to\""},
          {"<attribute attribute-name='copies'/>" + make("sides", "one-sided"), make("toner-saver", "none"),
           "", "1: of several attributes the last counts: write an <if> for each"},
          {Tested("finishings", "not-equal-to", "<value>unspecified</value>"), make("toner-saver", "none"),
           "info-msg='4401'", ""},
          {make("sides", "one-sided"), make("finishings", "3"), "info-msg='4401'",
           "3: nobody sees the text 4401, as no rule switches off single values of finishings"},
          {make("sides", "one-sided"),
           "<attribute attribute-name='finishings'/><operation test-ui-state='restricted'><ui-state>"
           "disable-controls</ui-state></operation>",
           "info-msg='4401'", ""},
          {Tested("sides", "equal-to", ""), make("toner-saver", "none"), "",
           "1: the condition lacks a value"},
          {"", make("toner-saver", "none"), "", "1: the condition lacks an attribute"},
          {Tested("sides", "present", ""), make("toner-saver", "none"), "", ""},
          {tray, color, "info-msg='1'", "3: there is no text 1"},
          {tray, color, "rollback='allow'", "3: there is no option rollback=\"allow\""}}) {
        std::string const text =
            "<inter-attribute-relationships version='1'><inter-attribute-relationship id='odd' "
            "relationship-type='restriction'><if>" +
            c.trigger + "</if><then>" + c.target + "</then><relationship-options " + c.options +
            "/></inter-attribute-relationship></inter-attribute-relationships>";
        // Compares the whole list, so a case fails on a second message as well as on a wrong one.
        // An empty told stands for no messages, not for one empty message.
        auto const expected = c.told.empty() ? std::vector<std::string>() : std::vector{c.told};
        EXPECT_EQ(FindIdleConstraints(text, texts), expected);
    }
    std::string const always = "<always/>";
    // These faults concern the rule as a whole, not one of its conditions: a missing half, a
    // repeated <then> and an unknown type. Everything is on one line, hence the 1 in each message.
    for (auto const& [rule, told] :
         {std::pair{Relationship(always), "1: the rule \"\" has no <then>"},
          {Relationship(kThen), "1: the rule \"\" has no <if>"},
          {Relationship(always + kThen + kThen),
           "1: of several <then> the last counts: write a rule for each"},
          {Relationship(always + kThen, "restrict"), "1: there is no relationship-type restrict"}})
        EXPECT_EQ(FindIdleConstraints("<inter-attribute-relationships version='1'>" + rule +
                                          "</inter-attribute-relationships>",
                                      texts),
                  std::vector<std::string>{told});
}

// Checks rules against the settings that a model offers. A setting counts as there if at least one
// of its places exists, so a rule for several places isn't reported just because one of them is
// missing.
TEST(XmlConstraints, ThoseOnSettingsThatThePrinterLacksAreToldToTheWriter) {
    // The model has sides and media-col at the top and media-type inside media-col. It has no
    // cover-front, so a media-type placed only there is expected to be missing.
    DataModel model([](SourceDataIntegratorInterfaces& integrator) {
        Capabilities(integrator).Add(kSides).Add(kMediaCollection);
        Capabilities(integrator, Path(kMediaCollection)).Add(kMediaType);
    });
    std::string const inCover = "<context>cover-front/media-col</context>";
    // The first entry spells out std::string() because the tuple type is deduced from it; with a
    // plain "" the second member would be a char pointer and couldn't take the joined strings
    // below.
    for (auto const& [setting, places, isThere] :
         {std::tuple{"sides", std::string(), true},
          {"kdrv-booklet", "", false},
          {"media-type", inCover, false},
          {"media-type", inCover + "<context>media-col</context>", true}}) {
        // The rule starts after one line break, hence the 2 in the message. It has no operation
        // and no <then>, and still gives no other message: this check looks at whether the
        // settings exist, not at whether the rule is complete.
        std::string const rule =
            "<inter-attribute-relationships version='1'>\n"
            "<inter-attribute-relationship id='odd' relationship-type='restriction'><if>"
            "<attribute attribute-name='" +
            std::string(setting) + "'>" + places +
            "</attribute></if></inter-attribute-relationship></inter-attribute-relationships>";
        std::vector<std::string> told;
        if (!isThere)
            told = {"2: the printer has no " + std::string(setting) + ", so the rule \"odd\" does nothing"};
        EXPECT_EQ(FindConstraintsWithoutSettings(rule, model.services), told);
    }
}

// A rule lacking its trigger, its target or the attribute in its condition is left out, but unlike
// an error it doesn't stop the document reader. The count of 1 shows both: the half rule wasn't
// added and the good one behind it was.
TEST(XmlConstraints, HalfARelationshipIsNone) {
    std::string const good = Relationship("<always/>" + kThen);
    for (auto const& half : {Relationship("<always/>"), Relationship(kThen),
                             Relationship("<if><operation test-value='present'/></if>" + kThen)})
        EXPECT_EQ(Read(kDocument, half + good).engine.added.size(), 1u) << half;
}

// Cuts the text at every possible length. For the stream a premature end is no error, and each
// rule completed by then counts; a document needs its closing root tag and otherwise gives
// nothing.
TEST(XmlConstraints, OfAFileThatIsCutOffTheWholeConstraintsCount) {
    std::string const good = Relationship("<if>" + Tested("copies", "present", "") + "</if>" + kThen);
    // The upper bound is included so that the last step holds both rules whole. The integer
    // division gives the expected number: 0 below good.size(), 1 from there up to one character
    // short of twice that, and 2 at the full length.
    for (std::size_t size = 0; size <= 2 * good.size(); ++size) {
        auto const cut = Read(kStream, (good + good).substr(0, size), "");
        EXPECT_TRUE(cut.isRead) << size;
        EXPECT_EQ(cut.engine.added.size(), size / good.size()) << size;
        // Stays at 0 even when both rules are whole, since the root element is still open.
        EXPECT_EQ(Read(kDocument, (good + good).substr(0, size), "").engine.added.size(), 0u) << size;
    }
}

// In contrast to a text that merely ends early, malformed XML makes the stream import return
// false. The rules before the damage are kept all the same.
TEST(XmlConstraints, WhatIsNoXmlCostsWhatComesBehindIt) {
    std::string const good = Relationship("<always/>" + kThen);
    std::string many;  // in a file that is read in several parts
    for (int i = 0; i < 400; ++i) many += good;
    // Imports the long text undamaged first, so that a later count of 400 can be put down to the
    // damage and not to a limit on size.
    auto const whole = Read(kStream, many);
    EXPECT_TRUE(whole.isRead);
    EXPECT_EQ(whole.engine.added.size(), 400u);
    // The kinds of damage include a closing tag for an element that isn't open, faulty attributes,
    // constructs left unclosed that swallow the rules behind them, a control character that XML
    // 1.0 forbids and a byte that never occurs in UTF-8.
    for (std::string const damage : {"<", "</if>", "<if", "<if a='1' 2>", "<if a=1/>", "<if a='/>",
                                     "<!-- <if>", "<![CDATA[ <if>", "<?if <a>", "\x01", "\xff"}) {
        auto const result = Read(kStream, good + damage + good);
        EXPECT_FALSE(result.isRead) << damage;
        EXPECT_EQ(result.engine.added.size(), 1u) << damage;
        // Repeats the damage far into the text. All 400 rules before it must arrive and none of
        // the 400 after it, wherever the boundaries between the parts fall.
        auto const late = Read(kStream, many + damage + many);
        EXPECT_FALSE(late.isRead) << damage;
        EXPECT_EQ(late.engine.added.size(), 400u) << damage;
    }
}

// Here nothing may reach the engine or be reported as read. The first text holds a valid rule and
// would succeed without its DOCTYPE, so it shows that a document type declaration alone is enough
// for refusal.
TEST(XmlConstraints, FilesThatHoldNoneAreRefused) {
    Engine engine;
    std::string const text = "<!DOCTYPE a [<!ENTITY e 'x'>]><inter-attribute-relationships version='1'>" +
                             Relationship("<always/>" + kThen) + "</inter-attribute-relationships>";
    EXPECT_FALSE(XmlConstraintServices({.engine = engine}).ImportXmlStream(text));
    // Checked right after the first import, where a rule could have got through; the other two
    // inputs contain none.
    EXPECT_TRUE(engine.added.empty());
    EXPECT_FALSE(XmlConstraintServices({.engine = engine}).ImportXmlStream("hello"));
    EXPECT_FALSE(XmlConstraintServices({.engine = engine}).ImportXmlConstraints(CKString("/no/such/file")));
}

}  // namespace drv
