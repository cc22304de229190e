// Values through the dictionary of the calling thread.
#include <gtest/gtest.h>

#include <thread>

#include "base/exception.h"
#include "datamodel/attributes/newfeature.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

FeatureId const kAntiAliasing(
    FeatureNamed("anti-aliasing"));  // an option with values of its own, one called "none"
FeatureId const kColorEmulation(FeatureNamed("color-emulation"));  // likewise
FeatureId const kContrast(FeatureNamed("adjust-contrast"));        // a number

}  // namespace

TEST(ValueId, BelongsToTheFeaturesThatOfferIt) {
    FeatureId const size(FeatureNamed("kdrv-media-size-option")), other(FeatureNamed("media-size-name"));
    ValueId const a4(size, "iso-a4");
    EXPECT_EQ(a4.GetValueEnum(), 6436);
    EXPECT_EQ(a4, ValueId(other, "iso-a4"));
    // A value knows all features that share it, not just the one it was looked up through.
    EXPECT_EQ(a4.GetAssociatedFeatures().GetNumberOfFeatures(), 7u);
    EXPECT_EQ(a4.GetAssociatedFeatures().GetFeature(1), other);
    EXPECT_EQ(a4.GetSyntax(), AVTE_OPTION);
    // This asks whether a value is bound to no feature in particular. One found through a feature
    // is bound, a default one isn't.
    EXPECT_FALSE(a4.IsAssociatedWithAnyFeature());
    EXPECT_TRUE(ValueId().IsAssociatedWithAnyFeature());

    EXPECT_FALSE(ValueId::DoesValueIdExist(kAntiAliasing, "iso-a4"));
    EXPECT_THROW(ValueId(kAntiAliasing, "iso-a4"), ExceptionUnknownKeyRequest);
    // Holds only as long as no value has been created in this thread's dictionary, because the
    // first one created gets this very number.
    EXPECT_FALSE(ValueId::DoesValueIdExist(kFirstDynamicValue));
    EXPECT_THROW(ValueId(kFirstDynamicValue).GetValueName(), ExceptionUnknownKeyRequest);
}

TEST(ValueId, ItsDisplayStringChangesForThisThreadOnly) {
    ValueId const none(kAntiAliasing, "none");
    none.ChangeAssociatedDisplayString("Off");
    EXPECT_EQ(none.GetDisplayString(), "Off");
    EXPECT_EQ(none.GetValueName(), "none");
    // The same id, asked on a thread whose dictionary has not been changed, still shows its old
    // text. Joining at once ends that thread before the text changes again.
    std::thread([&none] { EXPECT_EQ(none.GetDisplayString(), "none"); }).join();
    // The value exists already, so no new one is made, but the display string passed along
    // replaces "Off".
    EXPECT_EQ(ValueId::GetValueIdForStringValue(kAntiAliasing, "none", "No"), none);
    EXPECT_EQ(none.GetDisplayString(), "No");
}

TEST(ValueId, IsCreatedForAllFeaturesThatShareTheirValues) {
    FeatureId const size(FeatureNamed("kdrv-media-size-option")), other(FeatureNamed("media-size-name"));
    ValueId const mine = ValueId::CreateNewValue(size, "my-size", "My size");
    EXPECT_EQ(mine.GetValueEnum(), kFirstDynamicValue);
    EXPECT_EQ(mine, ValueId(other, "my-size"));
    EXPECT_EQ(mine.GetDisplayString(), "My size");
    constexpr tagValueEnum kTaken{kFirstDynamicValue + 1};
    // Here the third argument is a number, not a display string, so the name serves for display.
    EXPECT_EQ(ValueId::CreateNewValue(other, "taken", kTaken).GetDisplayString(), "taken");
    // Numbers given out automatically pass over those taken by hand: "my-size" has the first,
    // "taken" the first + 1, so "next" gets the first + 2.
    EXPECT_EQ(ValueId::CreateNewValue(size, "next").GetValueEnum(), kTaken + 1);

    // A name counts as taken for every feature that shares the values, whichever of them it was
    // created through.
    EXPECT_THROW(ValueId::CreateNewValue(other, "my-size"), ExceptionDuplicateDictionaryIndexEntry);
    EXPECT_THROW(ValueId::CreateNewValue(size, "iso-a4"), ExceptionDuplicateDictionaryIndexEntry);
    // Numbers are unique across features: the first belongs to a value of "sides", the second to
    // "my-size". The name "free" is no obstacle, so it is the number that is refused.
    for (tagValueEnum number : {ValueNamed(FeatureNamed("sides"), "one-sided"), kFirstDynamicValue})
        EXPECT_THROW(ValueId::CreateNewValue(size, "free", number), ExceptionDuplicateDictionaryIndexEntry);
    // A refused creation must not leave the name behind.
    EXPECT_FALSE(ValueId::DoesValueIdExist(size, "free"));
}

// Number and name run together give the same text for both: 12345 with "6-up" and 123456 with
// "-up" are each "123456-up". A lookup by such a key would find the value under the wrong feature.
TEST(ValueId, BelongsToItsFeatureHoweverLongTheNumbers) {
    FeatureId const shorter =
        FeatureId::CreateNewFeature({.name = "shorter", .number = tagFeatureEnum{12345}});
    FeatureId const longer =
        FeatureId::CreateNewFeature({.name = "longer", .number = tagFeatureEnum{123456}});
    ValueId::CreateNewValue(shorter, "6-up");
    EXPECT_FALSE(ValueId::DoesValueIdExist(longer, "-up"));
}

TEST(ValueId, IsMadeForATextOnlyWhereTheFeatureTakesNewValues) {
    ValueId const made = ValueId::GetValueIdForStringValue(kAntiAliasing, "best");
    // The first request made the value, the second must find it instead of making another.
    EXPECT_EQ(ValueId::GetValueIdForStringValue(kAntiAliasing, "best"), made);
    EXPECT_THROW(ValueId::GetValueIdForStringValue(kContrast, "best"), ExceptionUnknownKeyRequest);
}

TEST(ValueId, SharingKeepsTheValuesThatAFeatureHasUnderTheSameName) {
    ValueId const mine(kAntiAliasing, "none"), other(kColorEmulation, "none");
    ValueId::ShareValuesBetweenTheseFeatures(kAntiAliasing, kColorEmulation);
    // Both features had a "none" before, with ids of their own. Sharing replaces neither, so ids
    // handed out earlier stay valid.
    EXPECT_EQ(ValueId(kAntiAliasing, "none"), mine);
    EXPECT_EQ(ValueId(kColorEmulation, "none"), other);
    // For names that don't clash, either feature now leads to the same value.
    EXPECT_EQ(ValueId(kAntiAliasing, "swop"), ValueId(kColorEmulation, "swop"));
    EXPECT_EQ(ValueId(kColorEmulation, "high-res-black"), ValueId(kAntiAliasing, "high-res-black"));

    ValueId::ShareValuesBetweenTheseFeatures(kContrast, FeatureNamed("adjust-saturation"));
    // Sharing reaches just the two features named: the "none" of the pair above doesn't get here.
    EXPECT_FALSE(ValueId::DoesValueIdExist(kContrast, "none"));
}

}  // namespace drv
