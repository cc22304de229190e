#include "constraintengine/contexts/constrainablefeature.h"
#include "constraintengine/contexts/valset.h"

#include <gtest/gtest.h>

#include "base/exception.h"
#include "datamodel/attributes/listofvalues.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "support/paths.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kCoverFront = FeatureNamed("cover-front");
constexpr tagFeatureEnum kPageOverrides = FeatureNamed("page-overrides");
constexpr tagFeatureEnum kMediaCol = FeatureNamed("media-col");
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagValueEnum kA{5002}, kB{5003}, kC{5004};

}  // namespace

TEST(ValSet, HoldsEachValueOnceInTheOrderOfNumbers) {
    ValSet set{kB, kA, kB};
    EXPECT_EQ(std::vector<tagValueEnum>(set.begin(), set.end()), (std::vector{kA, kB}));
    set.Push(kC)->Remove(kA);
    EXPECT_EQ(set, (ValSet{kB, kC}));
    set.RemoveSet(set);
    EXPECT_EQ(set, ValSet{});
    set.AddSet({kC, kA});

    ListOfValues options(AVTE_OPTION);
    options.AddAttributeValue(OptionValue(ValueId(kC)));
    options.AddAttributeValue(OptionValue(ValueId(kA)));
    EXPECT_EQ(set, ValSet(options));
    EXPECT_EQ(*ValSet(options).GetValuesAsVectorOfValueId(), (std::vector<ValueId>{kA, kC}));
}

TEST(ValSet, ComparesWithOtherSets) {
    struct Case {
        ValSet set, other;
        bool containsOther, sharesValues, isLess;
    };
    for (auto const& c :
         {Case{{}, {}, true, false, false}, Case{{kA, kB}, {}, true, false, false},
          Case{{}, {kA}, false, false, true}, Case{{kA, kB, kC}, {kA, kC}, true, true, true},
          Case{{kA, kB}, {kB, kC}, false, true, true}, Case{{kC}, {kA, kB}, false, false, false}}) {
        EXPECT_EQ(c.set.Contains(c.other), c.containsOther);
        EXPECT_EQ(c.set.AreAnyValuesCommon(c.other), c.sharesValues);
        EXPECT_EQ(c.set < c.other, c.isLess);
    }
}

TEST(ValSet, WritesValuesMadeAtRunTimeByName) {
    FeatureId const mediaType(kMediaType);
    ValueId const bark = ValueId::CreateNewValue(mediaType, "bark", "Birch bark");
    EXPECT_EQ(ValSet{}.GetDumpDisplayString(true), "{}");
    EXPECT_EQ((ValSet{kA, bark.GetValueEnum()}.GetDumpDisplayString(true)), "{, Birch bark}");
}

TEST(Iterators, ThrowBehindTheLastElement) {
    ValSet const values{kA};
    ValSetIterator value = values.GetIterator();
    EXPECT_EQ(value.GetItemThenIncrement(), ValueId(kA));
    EXPECT_FALSE(value.MoreItems());
    EXPECT_THROW(value.GetItemThenIncrement(), ExceptionIteratorOutOfBounds);

    ContextSetIterator context = ContextSet::FrontCover().GetIterator();
    EXPECT_EQ(context.GetItemThenIncrement(), Path(kCoverFront));
    EXPECT_FALSE(context.MoreItems());
    EXPECT_THROW(context.GetItemThenIncrement(), ExceptionIteratorOutOfBounds);
}

TEST(ContextSet, ContainsAPlaceWhateverItemOfAListItIsIn) {
    auto const mediaOfPage3 = Path(kPageOverrides, Item{3}, kMediaCol);
    EXPECT_TRUE(ContextSet::AnyJobOrExceptionMediaCol().Contains(mediaOfPage3));
    EXPECT_FALSE(ContextSet::AnyException().Contains(mediaOfPage3));
    EXPECT_TRUE(ContextSet::Job().Contains({}));
    EXPECT_FALSE(ContextSet::Job().Contains(Path(kMediaCol)));
    EXPECT_FALSE(ContextSet::JobEffectiveMediaCol().Contains(Path(kMediaCol)));
    EXPECT_TRUE(ContextSet::AnyJobOrCoverMediaCol().Contains(Path(kMediaCol)));
    EXPECT_FALSE(ContextSet().Contains({}));
}

TEST(ContextSet, OnceItHeldAWildcardItGoesOnLookingForThem) {
    ContextSet set;
    set.Add(Path(kAnyFeature, kMediaCol));
    EXPECT_TRUE(set.Contains(Path(kPageOverrides, Item{2}, kMediaCol)));
    EXPECT_FALSE(set.Contains(Path(kPageOverrides)));
    set.Clear();
    set.Add(Path(kMediaCol));
    EXPECT_TRUE(set.Contains(Path(kAnyFeature, kMediaCol)));
}

TEST(ContextSet, KeepsOrderAndDuplicates) {
    ContextSet const cover = ContextSet::FrontCover();
    ContextSet const job = ContextSet::Job();
    ContextSet set = cover | job | cover;
    EXPECT_EQ(set.GetSize(), 3u);
    set.Erase(Path(kCoverFront));
    EXPECT_EQ(set, job | cover);
    set.Erase(Path(kMediaCol));
    EXPECT_FALSE(set == (cover | job));
    EXPECT_NE(set < (cover | job), (cover | job) < set);
    EXPECT_TRUE(job < set) << "a part of it that stands in front";

    set.Add(cover);
    EXPECT_EQ(set, cover) << "adding a set takes its places instead";
    set.Add(Path(kMediaCol));
    EXPECT_EQ(cover, ContextSet::FrontCover()) << "a copy has places of its own as soon as it changes";
}

TEST(ContextSet, NamedSetsAreMadeOnceAndDiffer) {
    EXPECT_EQ(&ContextSet::AnyCover(), &ContextSet::AnyCover());
    EXPECT_EQ(ContextSet::AnyEditableMediaColParent().GetSize(), 14u);
    EXPECT_EQ(ContextSet::AnyEditableMediaColParentExceptInputTraysCol().GetSize(), 13u);

    std::set<std::string> sets;
    std::size_t places = 0;
    for (int index = 0; index < 52; ++index) {
        std::string text;
        for (auto const& context : ContextSet::Named(index)) {
            text += context->GetDumpDisplayString(false).ToUtf8() + "\n";
            ++places;
        }
        EXPECT_TRUE(sets.insert(text).second) << index << " is there twice: " << text;
    }
    EXPECT_EQ(places, 256u);
}

TEST(ConstrainableFeature, StandsForTheFeatureInItsPlacesOrInAllOthers) {
    ConstrainableFeature const onPages(kMediaType, ContextSet::AnyJobOrExceptionMediaCol());
    ConstrainableFeature const elsewhere(kMediaType, ContextSet::AnyJobOrExceptionMediaCol(), SET_EXCLUDE);
    auto const ofJob = Path(kMediaCol, kMediaType);
    auto const ofPage = Path(kPageOverrides, Item{1}, kMediaCol, kMediaType);
    auto const ofCover = Path(kCoverFront, kMediaCol, kMediaType);
    for (auto const& [path, isOnPages] : {std::pair(ofJob, true), {ofPage, true}, {ofCover, false}}) {
        EXPECT_EQ(onPages.IsRepresented(path), isOnPages);
        EXPECT_EQ(elsewhere.IsRepresented(path), !isOnPages);
    }
    EXPECT_FALSE(onPages.IsRepresented(Path(kMediaCol, kMediaCol))) << "another feature";
    EXPECT_TRUE(ConstrainableFeature(ofPage).IsRepresented(ofPage)) << "stated with the item it stands in";

    EXPECT_TRUE(onPages.IsContextInvolved(Path(kPageOverrides)));
    EXPECT_FALSE(onPages.IsContextInvolved(Path(kCoverFront)));
    EXPECT_TRUE(elsewhere.IsContextInvolved(Path(kPageOverrides)));

    EXPECT_EQ(ConstrainableFeature(ofCover), ConstrainableFeature(kMediaType, Path(kCoverFront, kMediaCol)));
    EXPECT_EQ(ConstrainableFeature(kMediaType), ConstrainableFeature(kMediaType, ContextSet::Job()));
    EXPECT_TRUE(onPages < elsewhere && !(elsewhere < onPages) && !(onPages < onPages));
}

}  // namespace drv
