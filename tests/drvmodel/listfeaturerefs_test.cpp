/*
 * Checks the references through which settings are read and changed: which kind is given out for a
 * feature, to which path it leads, and how it edits lists. Each test gets a model of its own from
 * the fixture and starts at `job`, the reference to all settings. Writes go through references,
 * while most results are read back as the text of the manager's current settings, so a change must
 * have arrived there. A reference may name something that isn't in the settings yet.
 */
#include "datamodel/featureref/listfeaturerefs.h"

#include "base/exception.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "drvmodel/support/datamodel.h"
#include "drvmodel/support/settingstree.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagFeatureEnum kWidth = FeatureNamed("x-dimension");

// `services` and `job` come from `model`, so it has to stay the first member. The empty function
// adds no capabilities or defaults, which is why the tests start with empty settings.
struct ListFeatureRefs : testing::Test {
    DataModel model{[](SourceDataIntegratorInterfaces&) {}, DataModel::kWithoutHandlers};
    FeatureServices& services = model.services;
    ListOfFeaturesRef job = services.GetFeatures();

    // Asks the manager anew at every call instead of reading through the references under test.
    std::string Text() { return ToText(model.manager.GetCurrentSettingsRef().GetListOfAttributes()); }
};

}  // namespace

TEST_F(ListFeatureRefs, GiveTheHandleThatFitsAMember) {
    struct Case {
        tagFeatureEnum feature;
        FeatureRefEnum kind;
    };
    for (auto const& c :
         {Case{kCopies, FEATURE_REF_INTEGER_FEATURE}, Case{kSides, FEATURE_REF_OPTION_FEATURE},
          Case{kFinishings, FEATURE_REF_LIST_OF_VALUES}, Case{kMediaCollection, FEATURE_REF_LIST_OF_FEATURES},
          Case{kAnyFeature, FEATURE_REF_OPTION_FEATURE}})
        EXPECT_EQ(job.GetFeature(c.feature)->GetFeatureRefType(), c.kind) << c.feature;
    // The kind depends on the place as well as the feature: finishings are a list of values, an
    // item in them is an option, and an item of the inserts is a list of features. None of these
    // items exists yet.
    EXPECT_EQ(job.GetFeature(Path(kFinishings, Item{3}))->GetFeatureRefType(), FEATURE_REF_OPTION_FEATURE);
    EXPECT_EQ(job.GetListOfValues(kInserts).GetFeature(3)->GetFeatureRefType(), FEATURE_REF_LIST_OF_FEATURES);
    EXPECT_THROW(job.GetBooleanFeature(kJobName), ExceptionFeatureIsOfADifferentType);
    // The path leads to an item, which is an option, though the feature itself is a list.
    EXPECT_THROW(job.GetListOfValues(Path(kFinishings, Item{0})), ExceptionFeatureIsOfADifferentType);
}

// A bare member of the media collection is looked up inside it, from `job` as well as from an
// insert. A feature wrapped in a `Path` is taken literally and stays at the top.
TEST_F(ListFeatureRefs, FindMembersOfTheMediaCollectionInIt) {
    auto const pathOf = [](std::unique_ptr<FeatureRef> const& ref) {
        return ref->GetFeatureIdWithContextRef();
    };
    auto const media = job.GetListOfFeatures(kMediaCollection);
    EXPECT_EQ(pathOf(job.GetFeature(kMediaType)), Path(kMediaCollection, kMediaType));
    EXPECT_EQ(pathOf(media.GetFeature(kMediaType)), Path(kMediaCollection, kMediaType));
    EXPECT_EQ(pathOf(job.GetFeature(Path(kMediaType))), Path(kMediaType));
    EXPECT_EQ(pathOf(job.GetListOfValues(kInserts).GetListOfFeatures(1).GetFeature(kMediaType)),
              Path(kInserts, Item{1}, kMediaCollection, kMediaType));
    EXPECT_EQ(pathOf(services.GetFeature(kMediaType)), Path(kMediaCollection, kMediaType));
    EXPECT_EQ(services.GetDimensionFeature({kMediaSize, kWidth}).GetFeatureIdWithContextRef(),
              Path(kMediaCollection, kMediaSize, kWidth));
}

TEST_F(ListFeatureRefs, ChangeListsItemByItem) {
    auto inserts = job.GetListOfValues(kInserts);
    auto const page = [&](unsigned insert) {
        return inserts.GetListOfFeatures(insert).GetIntegerFeature(kAfterPage);
    };
    auto const append = [&](int afterPage) {
        // The item comes into being when a value is written through the reference, not when the
        // reference is created.
        inserts.CreateListOfFeatures().GetIntegerFeature(kAfterPage).SetValue(afterPage);
    };
    inserts.CreateListOfFeatures();
    EXPECT_EQ(inserts.GetNumItems(), 0u) << "nothing was written";
    for (int i = 0; i < 6; ++i) append(i);
    EXPECT_EQ(Text(),
              "{insert-sheet=[{insert-after-page-number=0} {insert-after-page-number=1} "
              "{insert-after-page-number=2} {insert-after-page-number=3} {insert-after-page-number=4} "
              "{insert-after-page-number=5}]}");
    // The numbers are places before the deletion, in any order. From 0 to 5 the places 1, 2 and 4
    // go, which leaves 0, 3 and 5; place 9 doesn't exist and is ignored.
    inserts.DeleteSpecificItems({1, 4, 2, 9});
    EXPECT_EQ(Text(),
              "{insert-sheet=[{insert-after-page-number=0} {insert-after-page-number=3} "
              "{insert-after-page-number=5}]}");
    // The swap turns 0, 3, 5 into 5, 3, 0, and deleting place 1 then leaves 5, 0.
    inserts.SwapItems(ListOfValuesItemId(0), ListOfValuesItemId(2));
    inserts.DeleteItem(1);
    EXPECT_EQ(Text(), "{insert-sheet=[{insert-after-page-number=5} {insert-after-page-number=0}]}");
    inserts.DeleteItem(page(0));  // which is no item
    // The reference to the item itself does delete it, so the 5 goes and the 0 stays.
    inserts.DeleteItem(inserts.GetListOfFeatures(0));
    EXPECT_EQ(Text(), "{insert-sheet=[{insert-after-page-number=0}]}");
    inserts.DeleteAllItems();
    EXPECT_EQ(inserts.GetNumItems(), 0u);
}

// Both lists are empty, so the kind of their items can't come from an item.
TEST_F(ListFeatureRefs, SayWhatAListHolds) {
    EXPECT_EQ(job.GetListOfValues(kInserts).GetContainedFeatureRefType(), FEATURE_REF_LIST_OF_FEATURES);
    EXPECT_EQ(job.GetListOfValues(kPages).GetContainedFeatureRefType(), FEATURE_REF_RANGE_FEATURE);
}

TEST_F(ListFeatureRefs, StartWithTheirDefaultsOrEmpty) {
    auto const defaults = model.manager.GetDefaultSettings();
    auto media = job.GetListOfFeatures(kMediaCollection);
    // Gives the collection a current value, so that the checks below can tell it from the default,
    // which is still empty.
    media.GetListOfFeatures(kMediaSize).GetDimensionFeature(FeatureNamed("x-dimension")).SetValue({});
    EXPECT_EQ(ToText(*media.GetDefaultAttributeValue()), "{}");
    EXPECT_EQ(ToText(*job.GetListOfValues(kFinishings).GetDefaultAttributeValue()), "[]");
    defaults.GetListOfFeatures(kMediaCollection)
        .GetOptionFeature(kMediaType)
        .SetValue(ValueNamed(kMediaType, "stationery"));
    // `media` was made before this default was set and still finds it.
    EXPECT_EQ(ToText(*media.GetDefaultAttributeValue()), "{media-type=stationery}");
    // Replaces the whole collection: the size written above is gone afterwards.
    media.RestoreToDefaultValue();
    EXPECT_EQ(Text(), "{media-col={media-type=stationery}}");
}

}  // namespace drv
