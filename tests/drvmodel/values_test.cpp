/*
 * Checks the values that attributes hold: their text, their dumps, their order, what the factory
 * makes for each type, and what a node hears while its value changes. Values of different kinds go
 * through the same tests as clones behind an AttributeValue pointer, so the virtual methods are
 * what is called. The last tests look at OptionValue alone, whose specified flag depends on the
 * identifier in it.
 */
#include <gtest/gtest.h>

#include "base/exception.h"
#include "datamodel/attributes/attributevaluefactory.h"
#include "datamodel/attributes/listvalue.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {
namespace {

constexpr tagValueEnum kPortrait{5010};
constexpr tagFeatureEnum kMediaSize = FeatureNamed("media-size");

Dimension Millimetres(double count) { return Dimension(count, kMillimetre); }

TEST(Values, AreWrittenAsTheSchemaWritesThem) {
    PageSizeValue const a4({Millimetres(210), Millimetres(297)});
    struct Case {
        // Owning a pointer makes a Case movable but not copyable, and the elements of an
        // initializer list are const, so the loop has to take them by reference.
        std::unique_ptr<AttributeValue> value;
        char const* text;
    };
    for (auto const& c : {
             // Numbers are read from text as far as they go: "2.5" gives 2, "none" gives 0, and
             // what is too large for an int stops at 2147483647. The ends of a range are put in
             // order after that, so "7" and "many" become 0x7. Lengths are written in hundredths
             // of a millimetre, 210 mm as 21000. A boolean is true for "yes" and "1" but not for
             // "True", an unknown resolution unit becomes 3, and bytes with a character that is no
             // hex digit come out empty.
             Case{IntegerValue(-12).Clone(), "-12"},
             Case{IntegerValue("2.5").Clone(), "2"},
             Case{IntegerValue("99999999999").Clone(), "2147483647"},
             Case{IntegerValue("none").Clone(), "0"},
             Case{DimensionValue(Millimetres(210)).Clone(), "21000"},
             Case{DimensionValue("21000", kHundredthMillimetre).Clone(), "21000"},
             Case{StringValue("a b").Clone(), "a b"},
             Case{BooleanValue().Clone(), "false"},
             Case{BooleanValue(true).Clone(), "true"},
             Case{BooleanValue("yes").Clone(), "true"},
             Case{BooleanValue("1").Clone(), "true"},
             Case{BooleanValue("True").Clone(), "false"},
             Case{RangeOfIntegerValue(10, 5).Clone(), "5x10"},
             Case{RangeOfIntegerValue("7", "many").Clone(), "0x7"},
             Case{RangeOfIntegerValue("+3.9 mm", "99999999999").Clone(), "3x2147483647"},
             Case{RangeOfDimensionValue(Millimetres(2), Millimetres(1)).Clone(), "100x200"},
             Case{RangeOfDimensionValue("300", "100", kHundredthMillimetre).Clone(), "100x300"},
             Case{a4.Clone(), "21000x29700"},
             Case{ResolutionValue("600", "1200", "4").Clone(), "600x1200x4"},
             Case{ResolutionValue("600", "600", "dots").Clone(), "600x600x3"},
             Case{BytesValue("00ff7A").Clone(), "00FF7A"},
             Case{BytesValue("0g").Clone(), ""},
             Case{DateTimeValue("2016-07-28T09:30:00+02:00").Clone(), "2016-07-28T09:30:00+02:00"},
             Case{OptionValue().Clone(), ""},
         })
        EXPECT_EQ(c.value->GetAsVraxString().ToUtf8(), c.text)
            << c.value->GetDumpDisplayString(true).ToUtf8();
}

// A dump can differ from the written text: the resolution 600, 1200 has its second number first
// here, but is written 600x1200x4. A unit without a name, such as 9, leaves its place empty
// instead of failing.
TEST(Values, DescribeThemselves) {
    PageSizeValue const a4({Millimetres(210), Millimetres(297)});
    struct Case {
        std::unique_ptr<AttributeValue> value;
        char const* text;
    };
    for (auto const& c : {
             Case{IntegerValue().Clone(), "AVTE_INTEGER is Unspecified: 0"},
             Case{StringValue("a").Clone(), "AVTE_STRING is Specified: 'a'"},
             Case{RangeOfIntegerValue(1, 2).Clone(), "AVTE_RANGEOFINTEGER is Specified: (1, 2)"},
             Case{a4.Clone(), "AVTE_PAGESIZE is Specified: (210.00,297.00) in millimeters"},
             Case{ResolutionValue(600, 1200, 4).Clone(),
                  "AVTE_RESOLUTION is Specified: (1200, 600, UNITS_DPCM)"},
             Case{ResolutionValue(600, 600, 9).Clone(), "AVTE_RESOLUTION is Specified: (600, 600, )"},
             Case{BytesValue("0A").Clone(), "AVTE_BYTES is Specified: '0A'"},
         })
        EXPECT_EQ(c.value->GetDumpDisplayString(false).ToUtf8(), c.text);
}

// LessThan is asked both ways round, so three times false means neither equal nor ordered, as for
// two resolutions that differ in their unit. Between kinds the content doesn't count: the integer
// 9 comes before the string "1". Bytes compare as unsigned, 7F before 80, and a beginning comes
// before the longer value.
TEST(Values, CompareByKindThenByContent) {
    // Holds 0 as well, so the flag alone keeps it from being equal to IntegerValue(0).
    IntegerValue const unspecified;
    struct Case {
        std::unique_ptr<AttributeValue> left, right;
        bool isEqual, isLess, isGreater;
    };
    for (auto const& c : {
             Case{IntegerValue(3).Clone(), IntegerValue(3).Clone(), true, false, false},
             Case{IntegerValue(3).Clone(), IntegerValue(4).Clone(), false, true, false},
             Case{IntegerValue(0).Clone(), unspecified.Clone(), false, false, false},
             Case{IntegerValue(9).Clone(), StringValue("1").Clone(), false, true, false},
             Case{ResolutionValue(600, 600, 3).Clone(), ResolutionValue(600, 600, 4).Clone(), false, false,
                  false},
             Case{RangeOfIntegerValue(1, 5).Clone(), RangeOfIntegerValue(1, 6).Clone(), false, true, false},
             Case{BytesValue("7F").Clone(), BytesValue("80").Clone(), false, true, false},
             Case{BytesValue("8001").Clone(), BytesValue("80").Clone(), false, false, true},
             Case{OptionValue(ValueId(kPortrait)).Clone(), OptionValue(ValueId(kPortrait)).Clone(), true,
                  false, false},
             Case{OptionValue(FeatureId(kMediaSize)).Clone(), OptionValue(ValueId(kPortrait)).Clone(), false,
                  true, false},
         }) {
        auto const names =
            (c.left->GetDumpDisplayString(false) + " and " + c.right->GetDumpDisplayString(false));
        EXPECT_EQ(c.left->IsEqual(*c.right), c.isEqual) << names.ToUtf8();
        EXPECT_EQ(c.left->LessThan(*c.right), c.isLess) << names.ToUtf8();
        EXPECT_EQ(c.right->LessThan(*c.left), c.isGreater) << names.ToUtf8();
    }
}

TEST(Values, OfEveryKindAreMadeClonedAndAssigned) {
    for (int type = AVTE_OPTION; type <= AVTE_DATETIME; ++type) {
        auto const value = AttributeValueFactory::CreateAttributeValue(AttributeValueEnum(type));
        EXPECT_EQ(value->GetAttributeValueType(), type);
        // A new list counts as specified, while a new value of another kind doesn't.
        EXPECT_EQ(value->IsSpecified(), value->IsList()) << type;
        auto const clone = value->Clone();
        EXPECT_TRUE(clone->IsEqual(*value)) << type;
        EXPECT_TRUE(clone->Assign(*value)) << type;
        IntegerValue const integer(1);
        StringValue const string("1");
        // A value of another kind must be refused and leave the target as it was. The integer
        // serves as the stranger, except for the integer type itself, which gets the string.
        EXPECT_FALSE(
            clone->Assign(type == AVTE_INTEGER ? static_cast<AttributeValue const&>(string) : integer));
        EXPECT_TRUE(clone->IsEqual(*value)) << type;
        if (value->IsList()) continue;
        EXPECT_THROW(value->GetListValue(), ExceptionAttributeValueTypeMismatch) << type;
    }
    // The factory throws for a number that is no type, so its callers don't get a null pointer.
    for (int type : {0, 1, 15})
        EXPECT_THROW(AttributeValueFactory::CreateAttributeValue(AttributeValueEnum(type)),
                     ExceptionUnhandledSyntax);
}

TEST(Values, TellTheirNodeOfEveryChange) {
    struct Node : Transactor {
        AttributeValue const* value = nullptr;
        int depth = 0;
        std::string seen;  // what the value was when an outermost change began, and when it ended
        void BeginChange() override {
            // Changes may be nested, so the value is noted when the depth leaves 0 and again when
            // it is back at 0.
            if (depth++ == 0) seen += value->GetAsVraxString().ToUtf8() + ">";
        }
        void EndChange() override {
            if (--depth == 0) seen += value->GetAsVraxString().ToUtf8() + " ";
        }
    } node;
    IntegerValue value(1);
    node.value = &value;
    // Leaves no trace in seen, because the node is not attached yet.
    value.SetValue(2);
    value.ProcessTransactorChange(&node);
    value.SetValue(3);
    // Setting the same value is still told, as 3>3. So is taking away the specified flag, which
    // keeps the 3 and gives the third entry.
    value.SetValue(3);
    value.SetIsSpecified(false);
    value.Assign(IntegerValue(4));
    value = IntegerValue(5);
    // A clone belongs to no node, so a change to it isn't told to the node of the original.
    EXPECT_EQ(value.Clone()->GetTransactor(), nullptr);
    EXPECT_EQ(node.seen, "2>3 3>3 3>3 3>4 4>5 ");
    EXPECT_EQ(node.depth, 0);
}

TEST(OptionValue, IsNeverSpecifiedWithTheUnspecifiedValue) {
    OptionValue option;
    EXPECT_TRUE(option.GetValue().IsEqual(ValueId(kUnspecified)));
    // Has no effect while the option holds kUnspecified.
    option.SetIsSpecified(true);
    EXPECT_FALSE(option.IsSpecified());
    option.SetValue(std::make_unique<ValueId>(kPortrait));
    EXPECT_TRUE(option.IsSpecified());
    option.SetIsSpecified(false);
    // The identifier outlives the flag: this getter still gives it, while the next one answers
    // kUnspecified as long as the flag is off.
    EXPECT_EQ(option.GetValueIdValue(), ValueId(kPortrait));
    EXPECT_EQ(option.GetValueIdValueIncludeUnspecified(), ValueId(kUnspecified));
    option.SetIsSpecified(true);
    // A default ValueId is the unspecified one, so setting it also clears the flag that was raised
    // just before.
    option.SetValue(std::make_unique<ValueId>());
    EXPECT_FALSE(option.IsSpecified());
}

TEST(OptionValue, GivesItsIdentifierOnlyAsWhatItIs) {
    auto const feature = MakeShared<FeatureId const>(kMediaSize);
    OptionValue const option(feature);
    EXPECT_EQ(&option.GetFeatureIdValue(), feature.Get());  // shared
    EXPECT_EQ(option.GetFeatureIdValueAsSharedPtr().Get(), feature.Get());
    EXPECT_THROW(option.GetValueIdValue(), ExceptionAttributeValueTypeMismatch);
    EXPECT_THROW(option.GetValueIdValueIncludeUnspecified(), ExceptionAttributeValueTypeMismatch);
    EXPECT_THROW(option.GetValueIdValueAsSharedPtr(), ExceptionAttributeValueTypeMismatch);
    // An empty option holds a ValueId, the unspecified one, and so has no feature to give.
    EXPECT_THROW(OptionValue().GetFeatureIdValue(), ExceptionAttributeValueTypeMismatch);
}

}  // namespace
}  // namespace drv
