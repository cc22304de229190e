/*
 * Checks the built-in table of values against its own lookups: by number, by owner and name, by
 * owner alone, and by features with the same values. The numbers in the tests are fixed entries of
 * that table, so a change to the table may have to be repeated here.
 */
#include "datamodel/dictionaries/valuetable.h"

#include <gtest/gtest.h>

#include "base/ckstring.h"
#include "datamodel/dictionaries/featuretable.h"

namespace drv {

TEST(ValueTable, IsWhole) {
    for (auto const& row : ValueRows()) {
        // Compares addresses: the lookup must give the row in the table itself, and a second row
        // with the same number would be noticed.
        EXPECT_EQ(FindValueRow(row.number), &row);
        for (auto owner : row.GetOwners()) {
            EXPECT_EQ(FindValueRow(owner, row.name.View()), &row) << row.number << " of " << owner;
            EXPECT_TRUE(owner == kAnyFeature || FindFeatureRow(owner)) << owner;
        }
    }
    EXPECT_EQ(ValueRows().front().number, kUnspecified);
}

TEST(ValueTable, FindsAValueUnderEachOfItsOwnersOnly) {
    struct Case {
        int owner;
        std::u16string_view name;
        int number;  // 0: no value
    };
    // One name stands for different numbers under different owners: "none" is 5591 for 87 and 6110
    // for 132. Case counts, and a value of kAnyFeature isn't found under another feature.
    for (auto const& c :
         {Case{87, u"none", 5591}, Case{132, u"none", 6110}, Case{151, u"none", 0},
          Case{168, u"iso-a4", 6436}, Case{162, u"iso-a4", 9170}, Case{2335, u"iso-a4", 9170},
          Case{144, u"3", 6250}, Case{186, u"3", 0}, Case{691, u"Enabled", 9560}, Case{691, u"enabled", 0},
          Case{175, u"custom-media-type-150", 10799}, Case{1, u"unspecified", 5001},
          Case{87, u"unspecified", 0}, Case{87, u"", 0}, Case{146, u"none", 0}, Case{0, u"none", 0},
          Case{-1, u"none", 0}, Case{1 << 30, u"none", 0}}) {
        auto const* row = FindValueRow(tagFeatureEnum{c.owner}, c.name);
        EXPECT_EQ(row ? row->number : 0, c.number) << c.owner << " " << CKString(c.name).ToUtf8();
    }
    for (int number : {-1, 0, 5000, 6286, int{kFirstDynamicValue}, 1 << 30})
        EXPECT_FALSE(FindValueRow(tagValueEnum{number})) << number;
}

TEST(ValueTable, ListsTheValuesOfAFeatureInOrder) {
    std::vector<int> numbers;
    for (auto const& row : ValueRowsOf(tagFeatureEnum{755})) numbers.push_back(row.number);
    // The order is that of the table, not of the numbers.
    EXPECT_EQ(numbers, (std::vector<int>{9690, 9692, 9691}));
    EXPECT_EQ(ValueRowsOf(tagFeatureEnum{803}).size(), 664u);
    EXPECT_TRUE(ValueRowsOf(tagFeatureEnum{121}).empty());
}

TEST(ValueTable, NamesTheFeaturesThatShareTheirValues) {
    auto const share = [](int one, int other) {
        auto const same = FeaturesWithSameValues(tagFeatureEnum{one});
        // Exactly one, so a partner that is listed twice fails as well.
        return std::count(same.begin(), same.end(), tagFeatureEnum{other}) == 1;
    };
    for (auto const& feature : FeatureRows())
        for (auto partner : FeaturesWithSameValues(feature.number))
            EXPECT_TRUE(share(partner, feature.number)) << partner << " " << feature.number;
    EXPECT_TRUE(share(168, 732) && share(732, 168));
    EXPECT_TRUE(share(146, 979)) << "also when none of the values are built in";
    EXPECT_FALSE(share(168, 146) || share(121, 121));
}

}  // namespace drv
