/*
 * Exercises a sorted set of shared setting paths: insertion and removal by value, sharing of path
 * objects between sets, and edits that change paths while they are members. An edit can change a
 * path's place in the order or make it equal to another member, and the path object may also be
 * held outside the set. The tests therefore compare the members by value, and look at addresses or
 * outside handles where ownership matters.
 */
#include "datamodel/datamodeldll/identifiers/setofsettingids.h"

#include <gtest/gtest.h>

#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/paths.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kCopies = FeatureNamed("copies");
constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");  // a list of collections
constexpr tagFeatureEnum kAfterPage = FeatureNamed("insert-after-page-number");

std::vector<FeatureIdWithContext> GetMembers(SetOfSettingIds const& set) {
    std::vector<FeatureIdWithContext> members;
    // Copies the paths themselves, so that the comparisons are by value and not by pointer.
    for (auto const& path : set) members.emplace_back(*path);
    return members;
}
using Members = std::vector<FeatureIdWithContext>;

}  // namespace

TEST(SetOfSettingIds, HoldsEachPathOnceInPathOrder) {
    SetOfSettingIds set;
    set.InsertSetting(Path(kInserts, Item{1}));
    set.InsertSetting(Path(kCopies));
    set.InsertSetting(SharedPath(kInserts));
    set.InsertSetting(SharedPath(kCopies));
    // Four insertions leave three members, because the second "copies" equals the first although
    // it is another object.
    EXPECT_EQ(GetMembers(set), (Members{Path(kCopies), Path(kInserts), Path(kInserts, Item{1})}));
    EXPECT_TRUE(set.Contains(Path(kInserts)));
    EXPECT_FALSE(set.Contains(Path(kInserts, Item{0})));
    EXPECT_TRUE(set.RemoveSetting(Path(kInserts)));
    EXPECT_FALSE(set.RemoveSetting(Path(kInserts)));
}

TEST(SetOfSettingIds, SharesPathsWithTheSourceWhenAsked) {
    SetOfSettingIds set;
    set.InsertSetting(Path(kCopies));
    SetOfSettingIds source;
    source.InsertSetting(Path(kCopies));
    source.InsertSetting(Path(kAfterPage));
    set.InsertSettingsAndSyncSource(source);
    // The const reference selects copy assignment, here from the set to itself, which must keep
    // both the members and the sharing.
    set = std::as_const(set);
    ASSERT_EQ(set.GetSize(), 2u);
    // Compares addresses: the equal "copies" paths began as two objects, and after the insertion
    // both sets hold the same one.
    EXPECT_EQ(set.begin()->Get(), source.begin()->Get());
    EXPECT_EQ(std::next(set.begin())->Get(), std::next(source.begin())->Get());

    SetOfSettingIds const copy = set;
    source = {};
    // With the source emptied, the set is the only holder of its paths. Had the copy above taken
    // the same handles, they would still count as shared and stay.
    set.RemoveUnsharedIds();
    EXPECT_TRUE(set.IsEmpty()) << "a copy has paths of its own";
    EXPECT_EQ(copy.GetSize(), 2u);
}

TEST(SetOfSettingIds, MovesTheRenumberedPathsAndLeavesThoseOfOthersAlone) {
    auto const shared = SharedPath(kInserts, Item{2}, kAfterPage);
    SetOfSettingIds set;
    set.InsertSetting(shared);
    set.InsertSetting(Path(kInserts));
    set.InsertSetting(Path(kCopies));
    SetOfSettingIds moved;
    SettingIdWithContextIndexChanger changer(Path(kInserts), 7);
    // Only the path with an item below insert-sheet changes, from 2 to 7, and it goes over to the
    // other set. The handle outside still reads 2, so a shared path is replaced and not edited in
    // place.
    set.ForEach(changer, moved);
    EXPECT_EQ(GetMembers(moved), Members{Path(kInserts, Item{7}, kAfterPage)});
    EXPECT_EQ(GetMembers(set), (Members{Path(kCopies), Path(kInserts)}));
    EXPECT_EQ(*shared, Path(kInserts, Item{2}, kAfterPage));

    SettingIdWithContextIndexChanger lastItemChanger(1);
    moved.ForEach(lastItemChanger, set);
    EXPECT_TRUE(set.Contains(Path(kInserts, Item{1}, kAfterPage)));
}

TEST(SetOfSettingIds, PutsMissingItemsIntoItsPaths) {
    auto const shared = SharedPath(kInserts, kAfterPage);
    SetOfSettingIds set;
    set.InsertSetting(shared);
    set.InsertSetting(Path(kInserts, Item{0}, kAfterPage));
    set.InsertSetting(Path(kCopies));
    // False means that something had to be inserted. The item 0 makes the first path equal to the
    // second, so three members become two, and a second call finds nothing to do.
    EXPECT_FALSE(set.EnsureParentListOfValuesHaveItemIds());
    EXPECT_EQ(GetMembers(set), (Members{Path(kCopies), Path(kInserts, Item{0}, kAfterPage)}));
    EXPECT_EQ(*shared, Path(kInserts, kAfterPage));
    EXPECT_TRUE(set.EnsureParentListOfValuesHaveItemIds());
}

}  // namespace drv
