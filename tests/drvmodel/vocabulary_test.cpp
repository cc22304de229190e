/*
 * Checks that names turned into numbers by the vocabulary give the same identifiers as the names
 * looked up by FeatureId and ValueId, and that FeaturesNamed keeps the order of its arguments.
 */
#include "datamodel/dictionaries/vocabulary.h"

#include <gtest/gtest.h>

#include "datamodel/attributes/attributeid.h"

namespace drv {

TEST(Vocabulary, NamesFeaturesAndValuesAsTheDictionariesDo) {
    constexpr tagFeatureEnum kSides = FeatureNamed("sides"), kSize = FeatureNamed("kdrv-media-size-option");
    EXPECT_EQ(FeatureId(kSides), FeatureId(CKString("sides")));
    EXPECT_EQ(ValueId(ValueNamed(kSides, "one-sided")), ValueId(kSides, "one-sided"));
    EXPECT_EQ(ValueId(ValueNamed(kSize, "iso-a4")), ValueId(kSize, "iso-a4")) << "one of several owners";
    constexpr auto kBoth = FeaturesNamed("kdrv-media-size-option", "sides");
    EXPECT_EQ(kBoth, (std::array{kSize, kSides}));
}

}  // namespace drv
