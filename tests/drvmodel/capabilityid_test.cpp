// Capabilities through the dictionary of the calling thread.
#include <gtest/gtest.h>

#include "base/exception.h"
#include "datamodel/attributes/newfeature.h"
#include "datamodel/dictionaries/capabilitydictionary.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

// The lookup by name is part of a constant expression, so it runs at compile time. This feature
// has three capabilities in the table, which leaves other types, such as CAPTYPE_IS_SUPPORTED, to
// stand for what doesn't exist.
constexpr tagFeatureEnum kDarkness = FeatureNamed("adjust-bw-darkness-mode");

}  // namespace

TEST(CapabilityId, KnowsWhatTheTableSays) {
    // The range of this feature is named "-length" because its list of values has the ending
    // "-supported". The feature "count" further down has no such list, and there the range is
    // "count-supported".
    CapabilityId const length(kDarkness, CAPTYPE_INT_RANGE);
    EXPECT_EQ(length.GetUniqueName(), "adjust-bw-darkness-mode-length");
    EXPECT_EQ(length.GetSyntax(), AVTE_RANGEOFINTEGER);
    EXPECT_EQ(length.GetUniqueSyntax(), AVTE_RANGEOFINTEGER);
    EXPECT_EQ(length.GetVraxSyntax(), EVRAX_RANGE);
    // A range has no items, so its nested id has no container. The list of values below differs:
    // the base of its nested id is the list item with index 0.
    EXPECT_FALSE(length.GetNestedAttributeId().HasContainer());

    CapabilityId const values(CKString("adjust-bw-darkness-mode-supported"));
    EXPECT_EQ(values, CapabilityId(kDarkness, CAPTYPE_SUPPORTED_VALUES));
    // One CKString is the whole unique name, while two strings are the name of the feature and a
    // keyword for the type. Both must lead to the same capability as the two enums do.
    EXPECT_EQ(values, CapabilityId("adjust-bw-darkness-mode", "values"));
    // For a list the two syntaxes differ: GetSyntax tells what one item is, GetUniqueSyntax what
    // the capability is as a whole. For the range above they agree.
    EXPECT_EQ(values.GetSyntax(), AVTE_OPTION);
    EXPECT_EQ(values.GetUniqueSyntax(), AVTE_LISTOFVALUES);
    EXPECT_TRUE(values.GetAttributeId().IsEqual(values));
    EXPECT_TRUE(values.GetNestedAttributeId().GetBaseId().IsEqual(ListOfValuesItemId(0)));

    EXPECT_EQ(CapabilityId::GetCapabilityTypes(kDarkness),
              (std::vector{CAPTYPE_INT_RANGE, CAPTYPE_SUPPORTED_VALUES, CAPTYPE_SUPPORTED_CHARS}))
        << "in the table's order, whichever was asked for first";
}

TEST(CapabilityId, ThrowsForWhatDoesNotExist) {
    EXPECT_FALSE(CapabilityId::DoesCapabilityIdExist(kDarkness, CAPTYPE_IS_SUPPORTED));
    // Making an id from two enums does not look it up, so the exception comes from GetSyntax;
    // further down, ids of types that this feature lacks are made without one. An id made from a
    // name must be found at once, so there the constructor itself throws.
    EXPECT_THROW(CapabilityId(kDarkness, CAPTYPE_IS_SUPPORTED).GetSyntax(), ExceptionUnknownKeyRequest);
    EXPECT_FALSE(CapabilityId::DoesCapabilityIdExist(CKString("value")));
    EXPECT_THROW(CapabilityId(CKString("value")), ExceptionUnknownKeyRequest);
    // A feature without capabilities gives an empty list and no exception, so callers can loop
    // over the result without asking first.
    EXPECT_TRUE(CapabilityId::GetCapabilityTypes(kAnyFeature).empty());
}

TEST(CapabilityDictionary, WritesKeysWithAllTheirDigits) {
    // A small feature number shows that the leading zeros are kept: the text has ten digits
    // although the feature is only 5.
    auto const key = CapabilityEnumAndTypeIndex::MakeKey(tagFeatureEnum{5}, CAPTYPE_INT_RANGE);
    EXPECT_EQ(CapabilityEnumAndTypeIndex().GetKeyAsString(key), "0000524002");
}

TEST(CapabilityId, ReadsKeywordsExactly) {
    // Case matters: "values" gave CAPTYPE_SUPPORTED_VALUES in the first test, while "Values" is
    // the keyword of CAPTYPE_SUPPORTED_FEATURES. A comparison that ignores case would mix up the
    // two.
    for (auto const& [keyword, type] : {std::pair{"any", CAPTYPE_ANY},
                                        {"is-supported", CAPTYPE_IS_SUPPORTED},
                                        {"Values", CAPTYPE_SUPPORTED_FEATURES}})
        EXPECT_EQ(CapabilityId("media-size", keyword).GetCapabilityTypeEnum(), type) << keyword;
    // The keyword depends on the type alone, so it can be had for a capability that the feature
    // lacks. A type without a keyword gives "UNKNOWN!" and doesn't throw.
    EXPECT_EQ(CapabilityId(kDarkness, CAPTYPE_LIST_OF_RANGES).GetCapabilityTypeString(), "list-of-ranges");
    EXPECT_EQ(CapabilityId(kDarkness, CAPTYPE_FEATURE_STATE).GetCapabilityTypeString(), "UNKNOWN!");
}

TEST(CapabilityDictionary, GivesANewFeatureWhatFeaturesOfItsSyntaxHave) {
    struct Case {
        char const* feature;
        AttributeValueEnum syntax;
        VraxSyntaxEnum vraxSyntax;
        VraxDefinedFlagEnum vraxDefined;
        // The order counts, because the types are compared as a vector with what
        // GetCapabilityTypes returns.
        std::vector<std::pair<CapabilityTypeEnum, char const*>> capabilities;
    };
    // The ending "-supported" goes to one capability of a feature. "text" gives it to
    // CAPTYPE_IS_SUPPORTED, so its range becomes "text-length"; "kdrv-text", which is not
    // vrax-defined, has no such capability, and its range takes "kdrv-text-supported". The last
    // case differs from "abc" in nothing but its name, and that alone leaves it without
    // capabilities.
    for (auto const& c : {Case{"abc",
                               AVTE_OPTION,
                               EVRAX_KEYWORD,
                               E_IS_VRAX_DEFINED,
                               {{CAPTYPE_SUPPORTED_VALUES, "abc-supported"}}},
                          Case{"named",
                               AVTE_OPTION,
                               EVRAX_1SETOF_NAME,
                               E_IS_VRAX_DEFINED,
                               {{CAPTYPE_SUPPORTED_VALUES, "named-supported"},
                                {CAPTYPE_SUPPORTED_CHARS, "named-characters-supported"},
                                {CAPTYPE_INT_RANGE, "named-length"}}},
                          Case{"text",
                               AVTE_STRING,
                               EVRAX_TEXT,
                               E_IS_VRAX_DEFINED,
                               {{CAPTYPE_IS_SUPPORTED, "text-supported"},
                                {CAPTYPE_SUPPORTED_CHARS, "text-characters-supported"},
                                {CAPTYPE_INT_RANGE, "text-length"}}},
                          Case{"kdrv-text",
                               AVTE_STRING,
                               EVRAX_TEXT,
                               E_NOT_VRAX_DEFINED,
                               {{CAPTYPE_SUPPORTED_CHARS, "kdrv-text-characters-supported"},
                                {CAPTYPE_INT_RANGE, "kdrv-text-supported"}}},
                          Case{"count",
                               AVTE_INTEGER,
                               EVRAX_INTEGER,
                               E_IS_VRAX_DEFINED,
                               {{CAPTYPE_INT_RANGE, "count-supported"}}},
                          Case{"x-col",
                               AVTE_LISTOFATTRIBUTES,
                               EVRAX_COLLECTION,
                               E_IS_VRAX_DEFINED,
                               {{CAPTYPE_SUPPORTED_FEATURES, "x-col-supported"}}},
                          Case{"flag", AVTE_BOOLEAN, EVRAX_BOOLEAN, E_IS_VRAX_DEFINED, {}},
                          Case{"abc-is-supported", AVTE_OPTION, EVRAX_KEYWORD, E_IS_VRAX_DEFINED, {}}}) {
        auto const parentType = c.syntax == AVTE_LISTOFATTRIBUTES ? E_MANAGED_CONTEXT_PARENT : E_NOT_A_PARENT;
        FeatureId const feature =
            FeatureId::CreateNewFeature({.name = c.feature,
                                         .syntax = c.syntax,
                                         .policies = With(vocabulary::kJobSetting, c.vraxDefined, parentType),
                                         .vraxSyntax = c.vraxSyntax});
        // The second call must find everything in place. If it added a capability again, the list
        // of types at the end would be too long.
        for (int twice = 0; twice < 2; ++twice) CapabilityId::EnsureCapabilityIdsExistForFeature(feature);
        std::vector<CapabilityTypeEnum> types;
        for (auto const& [type, name] : c.capabilities) {
            types.push_back(type);
            // Each capability is looked up in both directions, from type to name and from name
            // back to the id, so that the two indexes can't drift apart.
            CapabilityId const capability(feature.GetFeatureEnum(), type);
            EXPECT_EQ(capability.GetUniqueName(), name);
            EXPECT_EQ(CapabilityId(CKString(name)), capability);
            EXPECT_EQ(capability.GetVraxDefinedFlagEnum(), c.vraxDefined);
        }
        // For the cases without capabilities the loop above checks nothing, so this comparison
        // with an empty vector is their whole test.
        EXPECT_EQ(CapabilityId::GetCapabilityTypes(feature.GetFeatureEnum()), types) << c.feature;
    }
}

// Both features lead to "x-characters-supported": for "x" it names the supported characters, for
// "x-characters" the supported values. The order in the loop decides which of them is first.
TEST(CapabilityDictionary, LetsTheFirstCapabilityKeepAName) {
    FeatureId const text = FeatureId::CreateNewFeature({.name = "x", .syntax = AVTE_STRING});
    FeatureId const option = FeatureId::CreateNewFeature({.name = "x-characters"});
    for (auto const& feature : {text, option}) CapabilityId::EnsureCapabilityIdsExistForFeature(feature);
    // The name leads to the capability that was added first. The later one still exists and tells
    // the same name, but it can be reached only through its feature and type.
    EXPECT_EQ(CapabilityId(CKString("x-characters-supported")).GetFeatureId(), text);
    EXPECT_EQ(CapabilityId(option.GetFeatureEnum(), CAPTYPE_SUPPORTED_VALUES).GetUniqueName(),
              "x-characters-supported");
}

// This ties the tables of features and capabilities to the rules for new features.
TEST(CapabilityDictionary, LacksOnlyWhatStateOnlyNumbersWouldHave) {
    CapabilityDictionary dictionary;
    std::vector<CKString> lines;
    for (auto const& row : FeatureRows()) {
        // The call appends a line of source text for each capability that the rules demand and the
        // table lacks, so a larger size afterwards means that this row lacks something.
        auto const before = lines.size();
        dictionary.EnsureCapabilityIdsExistForFeature(row.number, false, lines);
        bool const isStateOnlyNumber =
            row.syntax == AVTE_INTEGER && row.policies.stateOnly == E_IS_STATE_ONLY;
        // This holds in one direction only: a state-only integer may lack its capability but need
        // not. A row of any other kind that adds a line makes the test fail and prints its number.
        EXPECT_TRUE(lines.size() == before || isStateOnlyNumber || row.number == 2417) << row.number;
    }
    // This guards the exception made for 2417 in the loop. Once the table gets this entry, the
    // check fails and shows that the exception has lost its reason.
    EXPECT_FALSE(dictionary.Exists(tagFeatureEnum{2417}, CAPTYPE_INT_RANGE));
}

TEST(CapabilityDictionary, WritesWhatIsMissingAsSourceText) {
    CapabilityDictionary dictionary;
    std::vector<CKString> lines;
    dictionary.EnsureCapabilityIdsExistForFeature(
        FeatureId::CreateNewFeature({.name = "abc", .vraxSyntax = EVRAX_NAME}), false, lines);
    // An assertion that ends the test is needed here, because lines[0] and lines[2] are read
    // below.
    ASSERT_EQ(lines.size(), 3u);
    // The feature was created with EVRAX_NAME, but its list of supported values is written as
    // EVRAX_1SETOF_NAME, because it can hold several names.
    EXPECT_EQ(lines[0],
              "    ADD_LIST_OF_VALUES_CAP_ENTRY( ,                                 "
              "CAPTYPE_SUPPORTED_VALUES,   "
              "\"abc-supported\",                                "
              "AVTE_OPTION,            "
              "EVRAX_1SETOF_NAME,             "
              "E_IS_VRAX_DEFINED );");
    // The shorter macro name is indented further so that the arguments line up: 13 blanks, 19
    // letters and "( " make 34 columns, as do 4, 28 and 2 in the first line.
    EXPECT_TRUE(lines[2].StartsWith(u"             ADD_BASIC_CAP_ENTRY( "));
}

}  // namespace drv
