/*
 * Checks how a range of integers or lengths stands to another and what two ranges of lengths have
 * in common, with 3 to 7 as the range under test. What they share is compared as display text.
 */
#include "datamodel/attributes/ranges.h"

#include <gtest/gtest.h>

namespace drv {

namespace {

Dimension Micrometres(double length) { return Dimension(length, kMicrometre); }

}  // namespace

TEST(Ranges, AreComparedByBothBounds) {
    struct Case {
        int lower, upper;
        RangeCompareEnum relation;
    };
    // The relation is that of 3 to 7 to the other range. A shared upper bound still counts as
    // inside (1 to 7), but a shared lower one makes it lower (3 to 9).
    for (auto const& c : {Case{3, 7, RANGE_EQUAL}, Case{4, 6, RANGE_CONTAINS}, Case{3, 5, RANGE_CONTAINS},
                          Case{1, 9, RANGE_INSIDE}, Case{1, 7, RANGE_INSIDE}, Case{3, 9, RANGE_LOWER},
                          Case{5, 9, RANGE_LOWER}, Case{1, 5, RANGE_HIGHER}}) {
        // The upper bound is given first, and the range must still be 3 to 7.
        EXPECT_EQ(RangeOfInteger(7, 3).Compare({c.lower, c.upper}), c.relation) << c.lower << " " << c.upper;
        // Less than half a micrometre more or less is no difference.
        EXPECT_EQ(RangeOfDimension(Micrometres(7.3), Micrometres(2.7))
                      .Compare({Micrometres(c.lower), Micrometres(c.upper)}),
                  c.relation)
            << c.lower << " " << c.upper;
    }
}

TEST(Ranges, OfLengthsMeetInWhatTheyShare) {
    auto const intersect = [](int lower, int upper) {
        return RangeOfDimension(Micrometres(3), Micrometres(7))
            .Intersect({Micrometres(lower), Micrometres(upper)})
            .GetDumpDisplayString(false);
    };
    auto const text = [](int lower, int upper) {
        return RangeOfDimension(Micrometres(lower), Micrometres(upper)).GetDumpDisplayString(false);
    };
    EXPECT_EQ(intersect(5, 9), text(5, 7));
    EXPECT_EQ(intersect(1, 5), text(3, 5));
    EXPECT_EQ(intersect(9, 12), text(7, 9));  // the gap
}

}  // namespace drv
