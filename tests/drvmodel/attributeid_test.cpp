// Identifiers as numbers: how they compare and what is written for them.
#include "datamodel/attributes/attributeid.h"

#include <gtest/gtest.h>

#include "base/exception.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kMediaSize = FeatureNamed("media-size"), kMediaColor = FeatureNamed("media-color"),
                         kPrintQuality = FeatureNamed("print-quality-level");

}  // namespace

// The place in the vector is the expected order, so the loops test all 81 pairs against left <
// right and left == right. A new identifier has to go in at its sorted place. The kind counts
// before the number: a capability of feature 5 stands after feature 6.
TEST(AttributeId, ComparesWithinItsKindAndStandsBeforeLaterKinds) {
    std::vector<std::unique_ptr<AttributeId>> ascending;
    ascending.push_back(std::make_unique<FeatureId>(tagFeatureEnum{5}));
    ascending.push_back(std::make_unique<FeatureId>(tagFeatureEnum{6}));
    ascending.push_back(std::make_unique<CapabilityId>(tagFeatureEnum{5}, CAPTYPE_SUPPORTED_VALUES));
    ascending.push_back(std::make_unique<CapabilityId>(tagFeatureEnum{5}, CAPTYPE_SUPPORTED_CHARS));
    // The feature is compared before the type of capability. CAPTYPE_ANY is 24001 and
    // CAPTYPE_SUPPORTED_VALUES 24005, yet feature 6 with the smaller type stands after feature 5
    // with the larger one.
    ascending.push_back(std::make_unique<CapabilityId>(tagFeatureEnum{6}, CAPTYPE_ANY));
    ascending.push_back(std::make_unique<ListOfValuesItemId>(5));
    // Item numbers compare as unsigned. Read as a signed 32-bit number this one would be negative
    // and stand before 5.
    ascending.push_back(std::make_unique<ListOfValuesItemId>(0x80000000));
    ascending.push_back(std::make_unique<ValueId>(tagValueEnum{5}));
    ascending.push_back(std::make_unique<ValueId>(tagValueEnum{6}));
    for (std::size_t left = 0; left < ascending.size(); ++left)
        for (std::size_t right = 0; right < ascending.size(); ++right) {
            EXPECT_EQ(ascending[left]->LessThan(*ascending[right]), left < right) << left << " " << right;
            EXPECT_EQ(ascending[left]->IsEqual(*ascending[right]), left == right) << left << " " << right;
            // Clone is called through the base class, so the copy must keep its kind as well as
            // its number to equal just its original.
            EXPECT_EQ(ascending[left]->Clone()->IsEqual(*ascending[right]), left == right);
        }
}

TEST(AttributeId, WildcardsStandForAnyNumber) {
    FeatureId const any, feature(kMediaSize);
    CapabilityId const anyCapability, anyValues(kAnyFeature, CAPTYPE_SUPPORTED_VALUES),
        values(kMediaSize, CAPTYPE_SUPPORTED_VALUES), chars(kMediaSize, CAPTYPE_SUPPORTED_CHARS);
    ValueId const unspecified, value(tagValueEnum{6436});
    ListOfValuesItemId const item(1), other(2);
    struct Case {
        AttributeId const &left, &right;
        // match is the answer when a wildcard on either side counts, matchOnRight the one when
        // only the right side's does. So {any, feature} gives true and false, while {feature, any}
        // gives true twice. A wildcard doesn't reach across kinds: an unspecified value and any
        // feature don't match.
        bool match, matchOnRight;
    };
    for (auto const& c : {Case{any, feature, true, false}, Case{feature, any, true, true},
                          Case{feature, feature, true, true}, Case{feature, values, false, false},
                          Case{anyCapability, chars, true, false}, Case{chars, anyCapability, true, true},
                          Case{values, anyValues, true, true}, Case{anyValues, values, true, false},
                          Case{chars, anyValues, false, false}, Case{unspecified, value, true, false},
                          Case{value, unspecified, true, true}, Case{unspecified, any, false, false},
                          Case{item, other, false, false}, Case{item, item, true, true}}) {
        auto const name =
            (c.left.GetDumpDisplayString(false) + " and " + c.right.GetDumpDisplayString(false)).ToUtf8();
        EXPECT_EQ(c.left.IsEqualWithWildcards(c.right), c.match) << name;
        EXPECT_EQ(c.left.IsEqualWithWildcardsOnlyOnRight(c.right), c.matchOnRight) << name;
    }
    EXPECT_TRUE(any.IsWildcard() && anyCapability.IsWildcard() && unspecified.IsWildcard());
    // anyValues leaves its feature open but fixes its type, so it contains a wildcard without
    // being one as a whole.
    EXPECT_TRUE(anyValues.ContainsWildcard() && !anyValues.IsWildcard());
    EXPECT_FALSE(item.ContainsWildcard() || values.ContainsWildcard());
}

TEST(AttributeId, GivesTheNumbersThatPathsAreHashedBy) {
    EXPECT_EQ(FeatureId(tagFeatureEnum{168}).GetValueForChecksum(), 168u);
    // The type stands above the lower 16 bits and the feature in them: 24005 * 65536 + 168 =
    // 1573191848. Items are shifted by 12 bits, 3 * 4096 = 12288, whereas features and values give
    // their bare numbers.
    EXPECT_EQ(CapabilityId(tagFeatureEnum{168}, CAPTYPE_SUPPORTED_VALUES).GetValueForChecksum(), 1573191848u);
    EXPECT_EQ(ListOfValuesItemId(3).GetValueForChecksum(), 12288u);
    EXPECT_EQ(ValueId(tagValueEnum{6436}).GetValueForChecksum(), 6436u);
}

TEST(AttributeId, KnowsNumbersGivenAtRunTime) {
    // The first dynamic number itself counts as dynamic. Having a name in the vocabulary doesn't
    // rule that out, as the third feature shows.
    for (auto const& [feature, isDynamic] : {std::pair{kMediaSize, false},
                                             {kFirstDynamicFeature, true},
                                             {FeatureNamed("kdrv-priv-ui-recipient-col-context"), true}}) {
        EXPECT_EQ(FeatureId(feature).IsDynamicallyGeneratedAttributeId(), isDynamic);
        EXPECT_EQ(CapabilityId(feature, CAPTYPE_ANY).IsDynamicallyGeneratedAttributeId(), isDynamic);
    }
    EXPECT_FALSE(ValueId(tagValueEnum{kFirstDynamicValue - 1}).IsDynamicallyGeneratedAttributeId());
    EXPECT_TRUE(ValueId(kFirstDynamicValue).IsDynamicallyGeneratedAttributeId());
}

TEST(AttributeId, ASpecificItemReplacesOnlyTheFirstOneThatItIsOfferedTo) {
    SharedPtr<ListOfValuesItemId> specific(new ListOfValuesItemId(7));
    ListOfValuesItemId const item(0);
    FeatureId const feature(kMediaSize);
    EXPECT_TRUE(feature.ResolveToSpecificAttributeId(specific)->IsEqual(feature));
    EXPECT_TRUE(specific);
    // The item takes the offered one and empties the caller's pointer, so the next item finds
    // nothing there and answers with itself. The feature above has left the pointer alone.
    EXPECT_TRUE(item.ResolveToSpecificAttributeId(specific)->IsEqual(ListOfValuesItemId(7)));
    EXPECT_FALSE(specific);
    EXPECT_TRUE(item.ResolveToSpecificAttributeId(specific)->IsEqual(item));
}

TEST(AttributeId, WritesTextsForPeople) {
    ValueId const letter(tagValueEnum{6430}), made(kFirstDynamicValue);
    struct Case {
        AttributeId const& id;
        // brief leaves out the vocabulary's name, verbose adds it, and schema is a name that may
        // differ from it: the job is 'job-level' in one and kdrv-job in the other.
        char const *brief, *verbose, *schema;
    };
    for (auto const& c :
         {Case{FeatureId(kMediaSize), "Feat=164 (0xa4)", "Feat='media-size' 164 (0xa4)", "media-size"},
          Case{FeatureId(kJobFeature), "Feat=2 (0x2)", "Feat='job-level' 2 (0x2)", "kdrv-job"},
          Case{CapabilityId(kMediaColor, CAPTYPE_SUPPORTED_VALUES),
               "Cap=174 (0xae) & CAPTYPE_SUPPORTED_VALUES (24005 / 0x5dc5)",
               "Cap='media-color-supported' 174 (0xae) & CAPTYPE_SUPPORTED_VALUES (24005 / 0x5dc5)",
               "media-color-supported"},
          Case{ValueId(), "5001 (0x1389)", "'unspecified' 5001 (0x1389)", ""},
          Case{letter, "6430 (0x191e)", "'na-letter' 6430 (0x191e)", "na-letter"},
          Case{ListOfValuesItemId(3), "ListOfValuesItemId 3", "ListOfValuesItemId 3", "value"}}) {
        EXPECT_EQ(c.id.GetDumpDisplayString(false), c.brief);
        EXPECT_EQ(c.id.GetDumpDisplayString(true), c.verbose);
        EXPECT_EQ(c.id.GetAsVraxString(), c.schema);
    }
    EXPECT_EQ(FeatureId().GetDumpDisplayString(true), "Feat='any' 1 (0x1)");
    // There is no name for this pair as there is for media-color-supported, so the feature's own
    // text stands after Cap= instead.
    EXPECT_EQ(CapabilityId(kJobFeature, CAPTYPE_ANY).GetDumpDisplayString(true),
              "Cap=Feat='job-level' 2 (0x2) & CAPTYPE_ANY (24001 / 0x5dc1)");

    CKString const number =
        KelvoUtilities::SafeFormatString("%ld (0x%lx)", kFirstDynamicValue, kFirstDynamicValue);
    // Without a name a placeholder is written. made was built before CreateNewValue and still
    // shows the new name after it, so the name isn't held in the identifier. A name given at run
    // time appears in the brief text too, where na-letter shows just its number.
    EXPECT_EQ(made.GetDumpDisplayString(true), "'<first dynamic enum>' <first dynamic enum> " + number);
    ValueId::CreateNewValue(kPrintQuality, "superb", kFirstDynamicValue);
    EXPECT_EQ(made.GetDumpDisplayString(false), "superb " + number);

    EXPECT_EQ(FeatureId::GetVraxDisplayStringForFeatureList({kMediaSize, kMediaColor}),
              "media-size, media-color");
    EXPECT_EQ(FeatureId::GetVectorOfFeaturesDumpDisplayString({kMediaSize}), "Feat=164 (0xa4)");
    EXPECT_EQ(ValueId::GetVectorOfValuesDumpDisplayString({letter, ValueId()}),
              "6430 (0x191e), 5001 (0x1389)");
    EXPECT_EQ(AttributeId::GetDebugDisplayString(AttributeId::AttributeIdEnum{9}), "UNKNOWN!");
}

}  // namespace drv
