/*
 * Checks the views that read lists out of a settings tree, and the indexed sets of feature ids
 * that such a view can be extended with. The view tests write a list into the tree, fill a view
 * from it and compare the view's answers with what was written. The set tests need no tree: they
 * cover which sets are shared, which are copied, and how sets are united, intersected and ordered.
 */
#include "datamodel/datamodeldll/settings/listsettingsreferences.h"

#include "base/exception.h"
#include "datamodel/attributes/optionvalue.h"
#include "drvmodel/support/settingstree.h"

namespace drv {

namespace {

class ListViews : public SettingsTree {
protected:
    CapabilityIdWithContext const members{FeatureIdWithContext(), CAPTYPE_SUPPORTED_FEATURES};
};

SharedFeatureIdSet Set(std::initializer_list<int> numbers) {
    SharedFeatureIdSet set;
    for (int number : numbers) set.GetFeatures().insert(MakeShared<FeatureId const>(tagFeatureEnum{number}));
    return set;
}

}  // namespace

TEST_F(ListViews, WithoutAListAreEmpty) {
    ListOfFeaturesSettingsReference const features(tree, members);
    // The vector starts with an entry because the call has to replace what it is given, not append
    // to it.
    std::vector<FeatureId> listed{kCopies};
    features.GetVectorOfFeatures(listed);
    EXPECT_TRUE(listed.empty());
    EXPECT_TRUE(features.IsEmpty());
    EXPECT_FALSE(features.IsFeatureIdInList(kCopies));
    ListOfValuesSettingsReference const values;
    EXPECT_FALSE(values.IsValid(values.GetIterator()));
    EXPECT_TRUE(values.GetSharedVectorOfValues()->empty());
}

TEST_F(ListViews, OfFeaturesAnswerFromTheirSets) {
    tree.SetFeatureIds(members, std::vector<FeatureId>{kSides, kCopies});
    ListOfFeaturesSettingsReference features(tree, members);
    EXPECT_EQ(tree.GetListOfFeaturesSettingsReference(members, features), kReadSpecified);
    ListOfFeaturesSettingsReference const before = features;
    std::vector<FeatureId> listed;
    features.GetVectorOfFeatures(listed);
    EXPECT_EQ(listed, (std::vector<FeatureId>{kSides, kCopies})) << "as they stand in the list";

    // Set 0 is what came from the tree, set 1 is new. kPages is added last but joins set 0, so it
    // is listed before kJobName.
    features.AddFeaturesAtSpecificIndex(Set({kJobName}), 1);
    features.AddFeaturesAtSpecificIndex(Set({kPages}), 0);
    features.GetVectorOfFeatures(listed);
    EXPECT_EQ(listed, (std::vector<FeatureId>{kCopies, kSides, kPages, kJobName})) << "set by set";
    EXPECT_EQ(features.GetSize(), 2u);
    EXPECT_TRUE(features.IsFeatureIdInList(kPages));
    EXPECT_FALSE(before.IsFeatureIdInList(kPages)) << "the settings know nothing of it";
    EXPECT_TRUE(features.HasAtLeastOneFeatureInCommon(before));
    // A view that is merely constructed has read nothing from the tree, though the list is there.
    EXPECT_FALSE(features.HasAtLeastOneFeatureInCommon(ListOfFeaturesSettingsReference(tree, members)));
}

TEST_F(ListViews, OfValuesWalkThroughThem) {
    tree.SetOptionValues(Path(kFinishings), {kFold, kUnspecified, kStaple});
    ListOfValuesSettingsReference values;
    EXPECT_EQ(tree.GetListOfValuesSettingsReference(Path(kFinishings), values), kReadSpecified);
    std::vector<ValueId> walked;
    for (auto next = values.GetIterator(); values.IsValid(next); values.Increment(next))
        walked.push_back(values.GetValue(next));
    EXPECT_EQ(walked, (std::vector<ValueId>{kFold, kUnspecified, kStaple}));
    EXPECT_EQ(walked, *values.GetSharedVectorOfValues());
    // An unspecified value keeps its place in the text but leaves it blank.
    EXPECT_EQ(values.GetVraxDisplayStringForValueList(), "13, , 3");
    EXPECT_TRUE(values.IsValueIdInList(kStaple));
    EXPECT_FALSE(values.IsValueIdInList(kPunch));

    tree.SetFeatureIds(members, std::vector<FeatureId>{kSides});
    tree.GetListOfValuesSettingsReference(members, values);
    EXPECT_THROW(values.IsValueIdInList(kStaple), ExceptionAttributeValueTypeMismatch);
}

TEST(FeatureIdSets, AreSharedUntilTheyAreCopied) {
    SharedFeatureIdIndexedSets sets;
    SharedFeatureIdSet first = Set({3, 4});
    // Setting index 3 first makes room for 0 to 2 as well, so there are four sets.
    sets.SetSharedFeatureIdSet(Set({5}), 3);
    sets.SetSharedFeatureIdSet(first, 0);
    EXPECT_EQ(sets.GetNumSharedFeatureIdSets(), 4u);
    auto const copy = SharedFeatureIdIndexedSets::CreateDeepCopy(sets);
    // sets shares this set at index 0, so clearing it leaves just the 5 there. The deep copy was
    // taken before and keeps 3, 4 and 5.
    first.GetFeatures().clear();
    EXPECT_EQ(sets.GetTotalSize(), 1u);
    EXPECT_EQ(copy.GetTotalSize(), 3u);
    EXPECT_TRUE(copy.GetSharedFeatureIdSetRef(9) == Set({3, 4})) << "set 0 stands for those that are missing";
    EXPECT_FALSE(SharedFeatureIdIndexedSets::CreateDeepCopy({}).IsVectorMemberInitialized());
    // The argument is taken from the same container that the call makes longer. Afterwards indexes
    // 3 to 8 hold one id apiece, which makes 6.
    for (std::size_t index = 4; index < 9; ++index)
        sets.SetSharedFeatureIdSet(sets.GetSharedFeatureIdSetRef(3), index);
    EXPECT_EQ(sets.GetTotalSize(), 6u);
}

TEST(FeatureIdSets, MeetInWhatTheirUnionsShare) {
    SharedFeatureIdIndexedSets left(Set({3, 4})), right(Set({4, 5}));
    left.SetSharedFeatureIdSet(Set({5}), 1);
    EXPECT_TRUE(left.GetIntersection(right) == Set({4, 5}));
    EXPECT_TRUE(left.GetIntersection({}).IsEmpty());
    EXPECT_TRUE(Set({3}) < Set({3, 4}));
    // The first difference decides, not the number of ids: 3 is less than 4.
    EXPECT_TRUE(Set({3, 9}) < Set({4}));
    EXPECT_FALSE(Set({3, 4}) < Set({3, 4}));
}

}  // namespace drv
