/*
 * Checks how a setting path moves between root collections such as "cover-front" and
 * "insert-sheet", how a relative path is resolved against the place it is used from, and where
 * paths stand in the global feature order. The paths come from vocabulary names, so the expected
 * results depend on that dictionary.
 */
#include "datamodel/datamodeldll/enginehost/rootcollections.h"

#include <gtest/gtest.h>

#include "datamodel/datamodeldll/enginehost/featureorder.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/paths.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kFrontCover = FeatureNamed("cover-front");
constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");

}  // namespace

TEST(RootCollections, ASettingMovesFromOneToAnotherWithItsItemNumbers) {
    FeatureIdWithContext const inserts(kInserts, ListOfValuesItemId(3));
    FeatureIdWithContext expected = inserts;
    expected.PushFeature(kMediaCollection).PushFeature(kMediaType);
    // The source's own root is cut off and the new one put in front:
    // cover-front/media-col/media-type becomes insert-sheet/3/media-col/media-type. The next call
    // starts from a path without a root and must give the same.
    EXPECT_EQ(GetPathBelowRootCollection(inserts, Path(kFrontCover, kMediaCollection, kMediaType)), expected);
    EXPECT_EQ(GetPathBelowRootCollection(inserts, Path(kMediaCollection, kMediaType)), expected);
    EXPECT_EQ(GetRootCollectionPath(expected), inserts);
    EXPECT_EQ(GetRootCollectionPath(Path(kFrontCover)), FeatureIdWithContext());
}

TEST(RootCollections, ASettingIsFoundInTheNearestOne) {
    // The collection is looked up from inside cover-front, so that one is found, not the one at
    // job level.
    auto const found =
        ResolveRootPath(Path(kFrontCover, kMediaCollection, kMediaType), Path(kMediaCollection), nullptr);
    ASSERT_TRUE(found.path);
    EXPECT_EQ(*found.path, Path(kFrontCover, kMediaCollection));
}

TEST(FeatureOrder, HasAllPathsOfTheVocabularyInTheirOrder) {
    auto const order = GetFeatureOrder();
    EXPECT_EQ(order.front(), Path(FeatureNamed("kdrv-driver-pdl")));
    auto const covers = std::find(order.begin(), order.end(),
                                  Path(FeatureNamed("cover-back"), FeatureNamed("kdrv-effective-col"),
                                       kMediaCollection, FeatureNamed("kdrv-media-size-option")));
    // Stops here if nothing was found, because the lines below index relative to the iterator.
    ASSERT_NE(covers, order.end());
    EXPECT_EQ(covers[-1], Path(kMediaCollection, FeatureNamed("kdrv-media-size-option")));
    EXPECT_EQ(covers[1].StartsWith(Path(kFrontCover)), true);
}

}  // namespace drv
