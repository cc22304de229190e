// Numbers and lengths as text, rounded, and in every unit.
#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <fstream>
#include <limits>

#include "base/dimension.h"

namespace drv {

TEST(Number, ReadsTheDecimalNumberAtTheBeginningOfAText) {
    struct Case {
        char const* text;
        double value;
    };
    // Leading white space and a sign are accepted, and reading stops at the first character that
    // doesn't belong to the number, so "1,000" is 1. Text that doesn't start with a number gives
    // 0, and so does a digit of another script.
    for (auto const& c :
         {Case{"21000", 21000}, Case{"-0.5", -0.5}, Case{"+7 mm", 7}, Case{"\r\n  12.25\t", 12.25},
          Case{"0.1", 0.1}, Case{"2147483647", 2147483647}, Case{".5", 0.5}, Case{"1,000", 1}, Case{"", 0},
          Case{"letter", 0}, Case{"-", 0}, Case{"nan", 0}, Case{"٣", 0}})
        EXPECT_EQ(Number(c.text).GetDoubleValue(), c.value) << c.text;
    EXPECT_EQ(Number(CKString("0." + std::string(500, '3'))).GetStringValue(3), "0.333");
}

TEST(Number, RoundsAHalfTowardsZeroAndClamps) {
    struct Case {
        double value;
        int whole;
    };
    // The results are those of adding 0.499999 to the magnitude and cutting off: 2.5 becomes
    // 2.999999 and gives 2, while 2.51 becomes 3.009999 and gives 3.
    for (auto const& c : {Case{2.5, 2}, Case{2.51, 3}, Case{-3, -3}, Case{-2.5, -2}, Case{-2.6, -3},
                          Case{1e300, INT32_MAX}, Case{-1e10, INT32_MIN}, Case{std::nan(""), 0}})
        EXPECT_EQ(Number(c.value).GetIntValue(0.499999), c.whole) << c.value;
    // Four hundred digits are more than a double can hold, and this too must end at the limit.
    EXPECT_EQ(Number(CKString("-" + std::string(400, '9'))).GetIntValue(), INT32_MIN);
    EXPECT_EQ(Number("7.9").GetIntValue(0), 7) << "no rounding cuts off";
}

TEST(Number, WritesDecimals) {
    struct Case {
        double value;
        int decimals;
        bool dropZeros;
        char const* text;
    };
    // Dropping zeros concerns those behind the decimal mark, so 100 keeps its own. What rounds to
    // zero loses its minus sign, and infinity is written as the largest 64-bit integer.
    for (auto const& c : {Case{-2147483648.0, 0, false, "-2147483648"}, Case{8.5, 2, false, "8.50"},
                          Case{8.5, 2, true, "8.5"}, Case{11, 2, true, "11"}, Case{100, 0, true, "100"},
                          Case{-0.05, 2, false, "-0.05"}, Case{-0.2, 0, false, "0"},
                          Case{5'000'000'000, 0, false, "5000000000"},
                          Case{std::numeric_limits<double>::infinity(), 0, false, "9223372036854775807"}})
        EXPECT_EQ(Number(c.value).GetStringValue(c.decimals, 0.499999, false, c.dropZeros, false), c.text);
}

TEST(Number, HasTheUsersDecimalMarkInLocalisedTextOnly) {
    // The mark is read from session.ini in the folder that DRV_ROOT names. It counts where the
    // last argument of GetStringValue, or the second of the constructor, is true.
    std::ofstream(std::filesystem::path(getenv("DRV_ROOT")) / "session.ini") << "decimal-mark = ,\n";
    EXPECT_EQ(Number(8.5).GetStringValue(2, kRounding, false, true, true), "8,5");
    EXPECT_EQ(Number(8.5).GetStringValue(2, kRounding, false, true, false), "8.5");
    EXPECT_EQ(Number("8,5", true), Number("8.5"));
}

TEST(Dimension, ReadsBackWhatItWritesInEveryUnit) {
    // Relies on the units being numbered without gaps from kInch to kMicrometre. A new unit
    // outside that range would not be tested.
    for (int code = kInch; code <= kMicrometre; ++code) {
        auto const units = static_cast<UnitsEnum>(code);
        for (char const* text : {"0", "1", "-3", "21590", "1219200"})
            EXPECT_EQ(Dimension(text, units).GetStringValue(units), text) << "unit " << code;
    }
}

TEST(Dimension, IsTheSameLengthInAllItsUnits) {
    struct Case {
        double value;
        UnitsEnum units;
    };
    for (auto const& c :
         {Case{11, kInch}, Case{110, kTenthInch}, Case{1100, kHundredthInch}, Case{11000, kThousandthInch},
          Case{110000, kTenThousandthInch}, Case{279.4, kMillimetre}, Case{2794, kTenthMillimetre},
          Case{27940, kHundredthMillimetre}, Case{279400, kMicrometre}}) {
        // Both directions are compared exactly, without a tolerance: 11 inches are 11 * 25.4 =
        // 279.4 mm.
        EXPECT_EQ(Dimension(c.value, c.units), Dimension(11, kInch)) << c.units;
        EXPECT_EQ(Dimension(11, kInch).GetDoubleValue(c.units), c.value) << c.units;
    }
    // A thousandth of a millimetre less must still make a shorter length.
    EXPECT_LT(Dimension(279.399, kMillimetre), Dimension(11, kInch));
}

TEST(Dimension, IsEquivalentWhenBothRoundToTheSame) {
    Dimension const a(304.8, kMillimetre);
    // In whole millimetres 304.8 and 305.4 both round to 305, but 304.4 rounds to 304. With 1 as
    // the last argument the first pair differs, as it does at one decimal.
    EXPECT_TRUE(a.IsEquivalent(Dimension(305.4, kMillimetre), kMillimetre));
    EXPECT_FALSE(a.IsEquivalent(Dimension(304.4, kMillimetre), kMillimetre));
    EXPECT_FALSE(a.IsEquivalent(Dimension(305.4, kMillimetre), kMillimetre, 1));
}

TEST(Dimension, AnswersForWhatNoLengthHas) {
    auto const unknown = static_cast<UnitsEnum>(9);
    EXPECT_EQ(Dimension(5, unknown), Dimension());
    EXPECT_EQ(Dimension(5, kInch).GetDoubleValue(unknown), 0);
    EXPECT_EQ(Dimension("no number", kInch), Dimension());
    // Lengths that are too large end at one common limit whatever their unit, and that limit lies
    // above a million inches.
    EXPECT_EQ(Dimension(1e300, kInch), Dimension(1e200, kMicrometre));
    EXPECT_GT(Dimension(1e300, kInch), Dimension(1e6, kInch));
}

TEST(Number, WholeNumbersAreTakenWholeOrNotAtAll) {
    struct Case {
        char const* text;
        std::optional<std::uint32_t> number;
    };
    // Unlike Number, this neither stops at a strange character nor clamps: 4294967296 is one more
    // than 32 bits hold and gives no number. Leading zeros do no harm.
    for (auto const& c :
         {Case{"0", 0}, Case{"007", 7}, Case{"4294967295", UINT32_MAX}, Case{"4294967296", {}},
          Case{"99999999999999999999999", {}}, Case{"", {}}, Case{"-1", {}}, Case{"1x", {}}})
        EXPECT_EQ(WholeNumberFromText(c.text), c.number) << c.text;
}

}  // namespace drv
