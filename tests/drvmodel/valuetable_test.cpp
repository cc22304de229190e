#include "datamodel/dictionaries/valuetable.h"

#include <gtest/gtest.h>

#include "base/ckstring.h"
#include "datamodel/dictionaries/featuretable.h"

namespace drv {

TEST(ValueTable, IsWhole) {
    std::set<int> numbers;
    std::set<std::pair<int, std::u16string_view>> names;
    for (auto const& row : ValueRows()) {
        EXPECT_TRUE(numbers.insert(row.number).second) << row.number << " stands twice";
        EXPECT_EQ(FindValueRow(row.number), &row);
        for (auto owner : row.GetOwners()) {
            EXPECT_TRUE(names.insert({owner, row.name.View()}).second) << row.number << " of " << owner;
            EXPECT_EQ(FindValueRow(owner, row.name.View()), &row) << row.number << " of " << owner;
            EXPECT_TRUE(owner == kAnyFeature || FindFeatureRow(owner)) << owner;
        }
    }
    EXPECT_EQ(numbers.size(), 2984u);
    EXPECT_EQ(names.size(), 13241u);
    EXPECT_EQ(ValueRows().front().number, kUnspecified);
}

TEST(ValueTable, FindsAValueUnderEachOfItsOwnersOnly) {
    struct Case {
        int owner;
        std::u16string_view name;
        int number;  // 0: no value
    };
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
    for (int number : {-1, 0, 5000, 6286, 11208, 1 << 30})
        EXPECT_FALSE(FindValueRow(tagValueEnum{number})) << number;
}

TEST(ValueTable, ListsTheValuesOfAFeatureInOrder) {
    std::vector<int> numbers;
    for (auto const& row : ValueRowsOf(tagFeatureEnum{755})) numbers.push_back(row.number);
    EXPECT_EQ(numbers, (std::vector<int>{9690, 9692, 9691}));
    EXPECT_EQ(ValueRowsOf(tagFeatureEnum{803}).size(), 664u);
    EXPECT_TRUE(ValueRowsOf(tagFeatureEnum{121}).empty());
}

TEST(ValueTable, NamesTheFeaturesThatShareTheirValues) {
    std::set<std::vector<int>> groups;
    int sharing = 0;
    for (auto const& feature : FeatureRows()) {
        auto const same = FeaturesWithSameValues(feature.number);
        if (same.size() < 2) continue;
        ++sharing;
        groups.insert(std::vector<int>(same.begin(), same.end()));
        EXPECT_EQ(std::count(same.begin(), same.end(), feature.number), 1) << feature.number;
    }
    EXPECT_EQ(sharing, 139);
    EXPECT_EQ(groups.size(), 41u);
    EXPECT_TRUE(groups.contains({168, 732, 747, 947, 980, 374, 999}));
    EXPECT_TRUE(groups.contains({146, 979})) << "features that share values, of which none are built in";
}

}  // namespace drv
