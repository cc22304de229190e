/*
 * Checks the nodes that answer questions about a single setting: its ranges, options, resolutions,
 * text limits or member features. A test states capabilities through Support and the Add calls,
 * builds nodes with Get, then asks them. That order matters, because a node keeps what it found
 * when it was built. Answers about constraints come from the States stub when Get is given one;
 * without it a setting reads as not disabled.
 */
#include "datamodel/featureref/capabilitiesnode.h"

#include "base/exception.h"
#include "constraintengine/engine/stateinfomanager.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/capabilitiesmodel.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kResolution = FeatureNamed("printer-resolution");
constexpr tagFeatureEnum kTrimWidth = FeatureNamed("booklet-trim-width");
constexpr tagFeatureEnum kSheets = FeatureNamed("media-order-count");
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagFeatureEnum kKpifPrint = FeatureNamed("kdrv-print-kpif");
constexpr tagFeatureEnum kRotation = FeatureNamed("page-rotation");  // only read from job tickets
constexpr tagFeatureEnum kHost = FeatureNamed("host-address");       // only written to them
constexpr tagValueEnum kOneSided = ValueNamed(kSides, "one-sided");

// Constraints that disable the setting and its second value.
struct States final : IStateInfoManager {
    // Each kind of state carries its own text, so a node that mixed up the two calls would show
    // the wrong message.
    InterpretedState GetInterpretedState(FeatureIdWithContext const&) const override {
        return {true, "why", {}};
    }
    InterpretedState GetUnspecifiedInterpretedState(FeatureIdWithContext const&) const override {
        return {false, "unless", {}};
    }
    void GetOptionInterpretedStates(FeatureIdWithContext const&, std::vector<ValueId> const& values,
                                    std::vector<InterpretedState>& states, bool, CKString& infoBtnMsg,
                                    CKString& cbrBtnMsg) const override {
        // One state is appended per value, in the order of the values, so states and values pair
        // up by index. Two values give enabled, disabled; a single value gives no disabled state
        // at all.
        for (std::size_t i = 0; i < values.size(); ++i) states.emplace_back(i == 1, "", "");
        infoBtnMsg = "info";
        cbrBtnMsg = "request";
    }
    void AddOptionConstrAlias(FeatureIdWithContext const&, ValueId const&, FeatureIdWithContext const&,
                              ValueId const&) override {}
};

class CapabilitiesNodes : public CapabilitiesModel {
protected:
    // Builds the node from the capabilities as they are at this moment, so everything it should
    // see must be stated before the call. The pointer to the states is passed on as it is, null
    // included.
    template <class Node>
    Node Get(FeatureIdWithContext const& setting, IStateInfoManager const* states = nullptr) const {
        return Node(setting, capabilities, capabilities, states);
    }
};

}  // namespace

TEST_F(CapabilitiesNodes, TellTheWidestChoiceWhenThePrinterSaysNothing) {
    auto const copies = Get<RangeCapability>(Path(kCopies));
    EXPECT_EQ(copies.GetNumberOfValues(), 1u);
    // The lower bound is written as a subtraction because 2147483648 doesn't fit a 32-bit int, so
    // negating that literal wouldn't give an int.
    EXPECT_EQ(copies.GetRangeValueByIndex(0), RangeOfInteger(-2147483647 - 1, 2147483647));
    EXPECT_THROW(copies.GetRangeValueByIndex(1), ExceptionIndexOutOfBounds);

    auto const name = Get<StringCapability>(Path(kJobName));
    EXPECT_EQ(name.GetMinCharacters(), 0);
    EXPECT_EQ(name.GetMaxCharacters(), 1024);
    EXPECT_TRUE(name.GetSupportedCharacters().IsEmpty());

    auto const sides = Get<OptionCapability>(Path(kSides));
    // Unlike a number, an option has no widest choice to fall back on, so the list is empty and
    // even index 0 is out of bounds.
    EXPECT_EQ(sides.GetNumberOfValues(), 0u);
    EXPECT_THROW(sides.GetOptionWithState(0), ExceptionIndexOutOfBounds);
    EXPECT_EQ(Get<ResolutionCapability>(Path(kResolution)).GetNumberOfValues(), 0u);
    EXPECT_FALSE(sides.IsRequired() || sides.IsReadOnly() || sides.IsStateOnlyFeature());
    EXPECT_FALSE(sides.GetInterpretedState().IsDisabled());
}

TEST_F(CapabilitiesNodes, AreSnapshotsOfWhatThePrinterOffers) {
    Support({}, {kCopies, kSides, kJobName, kResolution, kTrimWidth, kSheets});
    capabilities.AddRequiredFeature({}, kTrimWidth, kMergeItems);
    // The ranges are out of order on purpose. The overall range must take the smallest lower
    // bound, min(5, -1) = -1, and the largest upper bound, max(9, 2) = 9; the first lower and last
    // upper bound would give 5 to 2.
    capabilities.AddListOfRangesCapability(Path(kSheets), {{5, 9}, {-1, 2}}, kReplaceItems);
    // For text the integer range limits the number of characters, so 40 comes back as the maximum
    // length.
    capabilities.AddIntegerRangeCapability(Path(kJobName), {1, 40});
    capabilities.AddSupportedCharactersCapability(Path(kJobName), "abc");
    capabilities.AddResolutionsCapability(Path(kResolution), {{600, 300, UNITS_DPI}}, kReplaceItems);
    Dimension const trim(3, kMillimetre);
    // Both bounds are the same length, which leaves one choice and makes the setting read-only
    // further down.
    capabilities.AddDimensionRangeCapability(Path(kTrimWidth), {trim, trim});

    auto const ranges = Get<RangeCapability>(Path(kSheets));
    auto const name = Get<StringCapability>(Path(kJobName));
    auto const resolutions = Get<ResolutionCapability>(Path(kResolution));
    auto const trimWidth = Get<RangeOfDimensionCapability>(Path(kTrimWidth));
    // Replaces the ranges after the nodes were built. A node that looked them up on demand would
    // now report one range, 1 to 1, instead of the two it was built with.
    capabilities.AddListOfRangesCapability(Path(kSheets), {{1, 1}}, kReplaceItems);

    EXPECT_EQ(ranges.GetNumberOfValues(), 2u);
    EXPECT_EQ(ranges.GetLargestAndSmallestRangeValues(), RangeOfInteger(-1, 9));
    Dimension lower, upper;
    ranges.GetDimensionRangeValues(lower, upper);
    // The overall range of -1 to 9 is read as lengths here, with its plain numbers taken as
    // micrometres.
    EXPECT_EQ(upper, Dimension(9, kMicrometre));
    EXPECT_EQ(name.GetSupportedCharacters(), "abc");
    EXPECT_EQ(name.GetMaxCharacters(), 40);
    EXPECT_EQ(resolutions.GetResolutionByIndex(0), Resolution(600, 300, UNITS_DPI));
    trimWidth.GetRangeValues(lower, upper);
    EXPECT_EQ(lower, trim);
    EXPECT_TRUE(trimWidth.IsRequired());
    EXPECT_TRUE(trimWidth.IsReadOnly());  // there is one choice
}

TEST_F(CapabilitiesNodes, TellWhichValuesConstraintsDisable) {
    Support({}, {kSides, kFinishings});
    capabilities.AddOptionsCapability(Path(kSides), {kOneSided, kTwoSided}, kReplaceItems);
    capabilities.AddOptionsCapability(Path(kFinishings), {kStaple, kPunch}, kReplaceItems);
    // The nodes receive only a pointer to this object, so it is a local that outlives both of
    // them.
    States const states;

    auto const sides = Get<OptionCapability>(Path(kSides), &states);
    // An ASSERT, since the lines after it index into the values and would throw on a shorter list.
    ASSERT_EQ(sides.GetNumberOfValues(), 2u);
    EXPECT_EQ(sides.GetOptionWithState(1).GetValueId(), ValueId(kTwoSided));
    EXPECT_FALSE(sides.GetOptionWithState(0).GetInterpretedState().IsDisabled());
    EXPECT_TRUE(sides.GetOptionWithState(1).GetInterpretedState().IsDisabled());
    // Being disabled by a constraint doesn't make a value unsupported: this is the very value
    // whose state was disabled just above. A value of another setting isn't supported.
    EXPECT_TRUE(sides.ValueIsSupported(kTwoSided));
    EXPECT_FALSE(sides.ValueIsSupported(kStaple));
    EXPECT_EQ(sides.GetCombinedOptionInfoButtonMsg(), "info");
    EXPECT_EQ(sides.GetInterpretedState().GetInfoBtnMsg(), "why");
    EXPECT_EQ(sides.GetUnspecifiedInterpretedState().GetInfoBtnMsg(), "unless");

    // The values of a list have no states of their own.
    auto const finishings = Get<OptionCapability>(Path(kFinishings), &states);
    ASSERT_EQ(finishings.GetNumberOfValues(), 2u);
    // Index 1 is the one the stub disables, as it did for the sides, so this would fail if the
    // node took the stub's states for a list.
    EXPECT_FALSE(finishings.GetOptionWithState(1).GetInterpretedState().IsDisabled());
}

TEST_F(CapabilitiesNodes, TellWhatJobTicketsHaveOfACollection) {
    Support({}, {kSides, kCopies, kMediaCollection});
    Support(Path(kMediaCollection), {kMediaType});
    auto const without = Get<ListOfFeaturesCapability>({});
    // The media type was stated inside the media collection, so it doesn't count at the top level,
    // which has three members.
    EXPECT_EQ(without.GetNumberOfFeatures(), 3u);
    EXPECT_EQ(without.GetFeatureId(0), FeatureId(kCopies));  // in the order of their numbers
    EXPECT_THROW(without.GetFeatureId(3), ExceptionIndexOutOfBounds);
    EXPECT_TRUE(without.IsSupported(kSides));
    EXPECT_FALSE(without.IsSupported(kMediaType));
    // Nothing about job tickets has been stated yet, so even a supported setting is neither loaded
    // nor saved.
    EXPECT_FALSE(without.IsLoadedFromKpif(kSides) || without.IsSavedInKpif(kSides));

    Support({}, {kKpifPrint, kRotation, kHost});
    // Only the sides are listed as printed from a ticket. The copies are therefore saved in one
    // but not printed, which keeps the two answers apart.
    capabilities.AddListOfFeaturesSupportedCapability(Path(kKpifPrint), {kSides}, kReplaceItems);
    auto const job = Get<ListOfFeaturesCapability>({});
    EXPECT_TRUE(job.IsLoadedFromKpif(kSides) && job.IsSavedInKpif(kSides) && job.IsPrintedInKpif(kSides));
    EXPECT_TRUE(job.IsSavedInKpif(kCopies));
    EXPECT_FALSE(job.IsPrintedInKpif(kCopies));
    // Loading and saving are decided separately: the rotation goes only one way and the host only
    // the other.
    EXPECT_TRUE(job.IsLoadedFromKpif(kRotation) && !job.IsSavedInKpif(kRotation));
    EXPECT_TRUE(job.IsSavedInKpif(kHost) && !job.IsLoadedFromKpif(kHost));
}

}  // namespace drv
