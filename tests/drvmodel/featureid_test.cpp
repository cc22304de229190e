// Features through the dictionary of the calling thread.
#include <gtest/gtest.h>

#include <thread>

#include "base/exception.h"
#include "datamodel/attributes/nestedattributeid.h"
#include "datamodel/attributes/newfeature.h"
#include "datamodel/dictionaries/featurerows.h"

namespace drv {

namespace {

std::vector<int> NumbersIn(FeatureIdList const& features) {
    std::vector<int> numbers;
    for (std::size_t i = 0; i < features.GetNumberOfFeatures(); ++i)
        numbers.push_back(features.GetFeature(i).GetFeatureEnum());
    return numbers;
}

// The number that features made at run time get after so many others.
constexpr tagFeatureEnum Dynamic(int others) { return tagFeatureEnum{kFirstDynamicFeature + others}; }

}  // namespace

TEST(FeatureId, KnowsWhatTheTableSaysAboutAPlainFeature) {
    FeatureId const shift(CKString("y-image-shift-default"));
    EXPECT_EQ(shift, FeatureId(tagFeatureEnum{100}));
    EXPECT_EQ(shift.GetUniqueName(), "y-image-shift");
    EXPECT_EQ(shift.GetUniqueNameForDefaults(), "y-image-shift-default");
    EXPECT_EQ(shift.GetFeatureLeafName(), "y-image-shift");
    EXPECT_EQ(shift.GetDisplayString(), "y-image-shift");
    EXPECT_EQ(shift.GetSyntax(), AVTE_INTEGER);
    EXPECT_EQ(shift.GetUniqueSyntax(), AVTE_INTEGER);
    EXPECT_EQ(shift.GetVraxSyntax(), EVRAX_INTEGER);
    EXPECT_EQ(shift.GetCapabilitiesValidationPolicyEnum(), E_CAPABILITIES_ALL_BUT_VALUE_VALIDATED);
    EXPECT_TRUE(shift.GetAttributeId().IsEqual(shift));
    EXPECT_FALSE(shift.AreDynamicallyGeneratedValuesAllowed());
    EXPECT_EQ(FeatureId(tagFeatureEnum{237}).GetUniqueNameForDefaults(), "kdrv-units");
}

TEST(FeatureId, SeesAListValuedFeatureFromOutside) {
    FeatureId const jobs(CKString("kdrv-shared-saved-jobs"));
    EXPECT_EQ(jobs.GetFeatureEnum(), 462);
    EXPECT_EQ(jobs.GetUniqueName(), "kdrv-shared-saved-jobs");
    EXPECT_EQ(jobs.GetFeatureLeafName(), "value");
    EXPECT_EQ(jobs.GetDisplayString(), "kdrv-shared-saved-jobs");
    EXPECT_EQ(jobs.GetSyntax(), AVTE_LISTOFATTRIBUTES);
    EXPECT_EQ(jobs.GetUniqueSyntax(), AVTE_LISTOFVALUES);
    EXPECT_TRUE(jobs.IsListOfValuesOfListOfAttributes());
    EXPECT_TRUE(jobs.GetAttributeId().IsEqual(jobs));
    EXPECT_TRUE(jobs.GetNestedAttributeId().GetBaseId().IsEqual(ListOfValuesItemId(0)));
    EXPECT_FALSE(FeatureId::DoesFeatureIdExist(CKString("value")));
}

TEST(FeatureId, ThrowsForWhatDoesNotExist) {
    EXPECT_FALSE(FeatureId::DoesFeatureIdExist(CKString("no-such-feature")));
    EXPECT_THROW(FeatureId(CKString("no-such-feature")), ExceptionUnknownKeyRequest);
    EXPECT_FALSE(FeatureId::DoesFeatureIdExist(kAnyFeature));
    EXPECT_THROW(FeatureId().GetMode(), ExceptionUnknownKeyRequest);
    EXPECT_THROW(FeatureId(tagFeatureEnum{-1}).GetUniqueName(), ExceptionUnknownKeyRequest);
}

TEST(FeatureId, OutlivesTheThreadThatAskedAboutIt) {
    FeatureId shift;
    CapabilityId range;
    std::thread([&] {
        shift = FeatureId(CKString("y-image-shift"));
        range = CapabilityId(CKString("y-image-shift-supported"));
        EXPECT_EQ(shift.GetSyntax(), AVTE_INTEGER);
        EXPECT_EQ(range.GetSyntax(), AVTE_RANGEOFINTEGER);
    }).join();
    EXPECT_EQ(shift.GetUniqueName(), "y-image-shift");
    EXPECT_EQ(range.GetUniqueName(), "y-image-shift-supported");
}

TEST(FeatureId, FindsTheContextOfACollectionAndBack) {
    FeatureId const media(CKString("media-col")), size(CKString("media-size-name")), job(kJobFeature);
    auto const context = media.TryToGetCorrespondingContextFeature();
    ASSERT_TRUE(context);
    EXPECT_EQ(context->GetUniqueName(), "media-col-context");
    EXPECT_TRUE(context->IsVraxContextFeature());
    EXPECT_FALSE(context->TryToGetCorrespondingContextFeature());
    EXPECT_EQ(*context->TryToGetParentFeatureCorrespondingToThisContextFeature(), media);
    EXPECT_FALSE(media.TryToGetParentFeatureCorrespondingToThisContextFeature());
    EXPECT_FALSE(size.TryToGetCorrespondingContextFeature()) << "no collection";
    EXPECT_FALSE(job.TryToGetCorrespondingContextFeature()) << "a collection without a context";
}

TEST(FeatureId, KnowsTheNumbersOfFormerFeatures) {
    for (int number : {1, 7, 303, 1025}) EXPECT_TRUE(FeatureId::IsDeprecatedFeature(tagFeatureEnum{number}));
    for (int number : {-5, 0, 164, int{kFirstDynamicFeature}, 2062, 3000})
        EXPECT_FALSE(FeatureId::IsDeprecatedFeature(tagFeatureEnum{number})) << number;
}

TEST(FeatureId, CreatesFeaturesWithNumbersThatNoThreadHas) {
    EXPECT_EQ(FeatureId::CreateNewFeature({.name = "first"}), kFirstDynamicFeature);
    FeatureId::CreateNewFeature({.name = "explicit", .number = Dynamic(2)});
    std::thread([] {
        EXPECT_FALSE(FeatureId::DoesFeatureIdExist(CKString("first")));
        EXPECT_EQ(FeatureId::CreateNewFeature({.name = "second"}), Dynamic(1));
    }).join();
    FeatureId const third = FeatureId::CreateNewFeature({.name = "third", .syntax = AVTE_DATETIME});
    EXPECT_EQ(third, Dynamic(3)) << "the number before is taken";
    EXPECT_EQ(third, FeatureId(CKString("third")));
    EXPECT_EQ(third.GetVraxSyntax(), EVRAX_DATETIME);
    EXPECT_EQ(third.GetDisplayString(), "third");
}

TEST(FeatureId, CreatingAnExistingNameOrNumberAddsNothing) {
    FeatureId::CreateNewFeature(
        {.name = "color-bias", .policies = With(vocabulary::kJobSetting, E_HAS_XXX_DEFAULT)});
    for (auto const& feature :
         {NewFeature{.name = "media-size"}, NewFeature{.name = "y-image-shift-default"},
          NewFeature{.name = "color-bias-default"}, NewFeature{.name = "free", .number = tagFeatureEnum{164}},
          NewFeature{.name = "free", .number = kFirstDynamicFeature},
          NewFeature{.name = "free", .sameValues = tagFeatureEnum{9999}}}) {
        EXPECT_ANY_THROW(FeatureId::CreateNewFeature(feature)) << feature.name.ToUtf8();
        EXPECT_FALSE(FeatureId::DoesFeatureIdExist(CKString("free")));
    }
    FeatureId::CreateNewFeature({.name = "saturation-default"});
    EXPECT_THROW((FeatureId::CreateNewFeature(
                     {.name = "saturation", .policies = With(vocabulary::kJobSetting, E_HAS_XXX_DEFAULT)})),
                 ExceptionDuplicateDictionaryIndexEntry);
    EXPECT_FALSE(FeatureId::DoesFeatureIdExist(CKString("saturation")));
    EXPECT_EQ(FeatureId::CreateNewFeature({.name = "next"}), Dynamic(2)) << "failures use up no numbers";
}

TEST(FeatureId, ANewCollectionBringsItsContext) {
    struct Case {
        char const* name;
        tagFeatureEnum wanted;
        FeatureId context;
        VraxDefinedFlagEnum vraxDefined;
        DefaultSettingsParticipationEnum defaultSettings;
    };
    for (auto const& c :
         {Case{"tray-col", kAnyFeature, Dynamic(1), E_IS_VRAX_DEFINED, E_DEFAULT_SETTINGS_SAVE_AND_LOAD},
          Case{"kdrv-tray-col", tagFeatureEnum{3000}, tagFeatureEnum{vocabulary::kHighestFeature + 1},
               E_NOT_VRAX_DEFINED, E_DEFAULT_SETTINGS_NO_PARTICIPATION}}) {
        FeatureId const collection =
            FeatureId::CreateNewFeature({.name = c.name,
                                         .syntax = AVTE_LISTOFATTRIBUTES,
                                         .policies = With(vocabulary::kJobSetting, E_MANAGED_CONTEXT_PARENT),
                                         .number = c.wanted});
        auto const context = collection.TryToGetCorrespondingContextFeature();
        ASSERT_TRUE(context);
        EXPECT_EQ(*context, c.context);
        EXPECT_EQ(context->GetParentTypeEnum(), E_VRAX_XXX_CONTEXT_PARENT);
        EXPECT_EQ(context->GetVraxDefinedFlagEnum(), c.vraxDefined);
        EXPECT_EQ(context->GetDefaultSettingsParticipationEnum(), c.defaultSettings);
    }
}

TEST(FeatureId, ANewFeatureJoinsTheOnesThatShareTheirValues) {
    FeatureId const size(tagFeatureEnum{168});
    auto const before = NumbersIn(size.GetFeaturesWithSameValues());
    auto const* const list = &size.GetFeaturesWithSameValues();
    AttributeId const& id = size.GetAttributeId();
    FeatureId const mine = FeatureId::CreateNewFeature({.name = "my-size", .sameValues = size});

    auto expected = before;
    expected.push_back(size.GetFeatureEnum());
    EXPECT_EQ(NumbersIn(mine.GetFeaturesWithSameValues()), expected);
    for (int number : expected) {
        FeatureId const sharer(tagFeatureEnum{number});
        EXPECT_TRUE(sharer.GetFeaturesWithSameValues().IsFeatureInList(mine)) << number;
    }
    EXPECT_EQ(list, &size.GetFeaturesWithSameValues()) << "entries change in place";
    EXPECT_EQ(&id, &size.GetAttributeId()) << "and so do references into them stay good";
    EXPECT_EQ(ValueId(mine, "iso-a4"), ValueId(size, "iso-a4"));
    EXPECT_TRUE(ValueId(size, "iso-a4").IsAssociatedWithThisFeature(mine));
}

}  // namespace drv
