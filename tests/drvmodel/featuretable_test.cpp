#include "datamodel/dictionaries/featuretable.h"

#include <gtest/gtest.h>

namespace drv {

TEST(FeatureTable, IsWhole) {
    std::set<int> numbers;
    std::set<std::u16string_view> names;
    std::map<ParentTypeEnum, int> parents;
    int lists = 0, withDefault = 0;
    for (auto const& row : FeatureRows()) {
        auto const name = row.name.View();
        EXPECT_TRUE(numbers.insert(row.number).second) << row.number << " stands twice";
        EXPECT_TRUE(names.insert(name).second) << row.number << " has the name of another feature";
        EXPECT_FALSE(name.ends_with(u"-default")) << row.number;
        lists += row.IsList();
        withDefault += row.policies.xxxDefault == E_HAS_XXX_DEFAULT;
        ++parents[row.policies.parentType];
        if (row.policies.parentType == E_VRAX_XXX_CONTEXT_PARENT) {
            ASSERT_TRUE(name.ends_with(u"-context")) << row.number;
            auto const* collection = FindFeatureRow(name.substr(0, name.size() - 8));
            ASSERT_TRUE(collection) << row.number << " is the context of nothing";
            EXPECT_NE(collection->policies.parentType, E_NOT_A_PARENT) << collection->number;
        }
    }
    EXPECT_EQ(numbers.size(), 1374u);
    EXPECT_EQ(lists, 51);
    EXPECT_EQ(withDefault, 131);
    EXPECT_EQ(parents[E_VRAX_XXX_CONTEXT_PARENT], 80);
    EXPECT_EQ(parents[E_UNMANAGED_CONTEXT_PARENT], 66);
    EXPECT_EQ(parents[E_MANAGED_CONTEXT_PARENT], 15);
}

TEST(FeatureTable, FindsFeaturesByExactNameAndByTheNameOfTheirDefault) {
    struct Case {
        std::u16string_view name;
        int number;  // 0: no feature
    };
    for (auto const& c :
         {Case{u"adjust-contrast", 121}, Case{u"adjust-contrast-default", 121}, Case{u"kdrv-units", 237},
          Case{u"kdrv-units-default", 0}, Case{u"trc", 207}, Case{u"kdrv-insert-Before-one", 935},
          Case{u"kdrv-insert-before-one", 0}, Case{u"adjust-contrast-default-default", 0},
          Case{u"adjust-contras", 0}, Case{u"-default", 0}, Case{u"value", 0}, Case{u"", 0}}) {
        auto const* row = FindFeatureRow(c.name);
        EXPECT_EQ(row ? row->number : 0, c.number) << CKString(c.name).ToUtf8();
    }
    for (int number : {-1, 0, 1, 2062, 2446, 1 << 30})
        EXPECT_FALSE(FindFeatureRow(tagFeatureEnum{number})) << number;
}

TEST(FeatureTable, ChangesOnlyTheNamedPoliciesOfASet) {
    auto const& row = *FindFeatureRow(u"host-address-col");
    EXPECT_EQ(row.syntax, AVTE_LISTOFATTRIBUTES);
    EXPECT_EQ(row.vraxSyntax, EVRAX_COLLECTION);
    auto const& policies = row.policies;
    EXPECT_EQ(policies.mode, DM_MODE_DOC_AND_DEVICE);
    EXPECT_EQ(policies.capabilitySource, E_CAPSOURCE_DEVICE);
    EXPECT_EQ(policies.required, E_REQUIRED_MAYBE);
    EXPECT_EQ(policies.kpif, E_KPIF_PRINT_AND_EXPORT_ONLY);
    EXPECT_EQ(policies.devmode, E_DEVMODE_SAVE_ONLY);
    EXPECT_EQ(policies.savedSettings, E_SAVED_SETTINGS_NO_PARTICIPATION);
    EXPECT_EQ(policies.parentType, E_UNMANAGED_CONTEXT_PARENT);
}

TEST(CapabilityTable, IsWhole) {
    std::set<std::pair<int, int>> keys;
    std::set<CKString> names;
    std::map<std::pair<CapabilityTypeEnum, VraxSyntaxEnum>, int> kinds;
    int lists = 0, vraxDefined = 0;
    for (auto const& row : CapabilityRows()) {
        EXPECT_TRUE(keys.insert({row.feature, row.type}).second) << row.feature << " " << row.type;
        EXPECT_TRUE(names.insert(row.GetUniqueName()).second) << row.feature << " " << row.type;
        EXPECT_EQ(FindCapabilityRow(row.feature, row.type), &row);
        EXPECT_EQ(FindCapabilityRow(row.GetUniqueName().View()), &row);
        ++kinds[{row.type, row.vraxSyntax}];
        lists += row.IsList();
        vraxDefined += row.vraxDefined == E_IS_VRAX_DEFINED;
    }
    EXPECT_EQ(keys.size(), 1419u);
    EXPECT_EQ(lists, 599);
    EXPECT_EQ(vraxDefined, 714);

    decltype(kinds) const expected = {
        {{CAPTYPE_INT_RANGE, EVRAX_RANGE}, 246 + 178},
        {{CAPTYPE_SUPPORTED_CHARS, EVRAX_TEXT}, 277},
        {{CAPTYPE_IS_SUPPORTED, EVRAX_BOOLEAN}, 82},
        {{CAPTYPE_DIMENSION_RANGE, EVRAX_RANGEOFDIMENSION}, 37},
        {{CAPTYPE_SUPPORTED_VALUES, EVRAX_1SETOF_KEYWORD}, 411},
        {{CAPTYPE_SUPPORTED_VALUES, EVRAX_1SETOF_KEYWORD_OR_NAME}, 66},
        {{CAPTYPE_SUPPORTED_VALUES, EVRAX_1SETOF_NAME}, 17},
        {{CAPTYPE_SUPPORTED_VALUES, EVRAX_1SETOF_ENUM}, 6},
        {{CAPTYPE_SUPPORTED_VALUES, EVRAX_1SETOF_MIMEMEDIA}, 4},
        {{CAPTYPE_SUPPORTED_VALUES, EVRAX_1SETOF_URI}, 4},
        {{CAPTYPE_SUPPORTED_VALUES, EVRAX_1SETOF_RANGE}, 2},
        {{CAPTYPE_SUPPORTED_VALUES, EVRAX_1SETOF_INTEGER}, 1},
        {{CAPTYPE_SUPPORTED_VALUES, EVRAX_1SETOF_RESOLUTION}, 1},
        {{CAPTYPE_SUPPORTED_FEATURES, EVRAX_1SETOF_KEYWORD}, 82},
        {{CAPTYPE_LIST_OF_RANGES, EVRAX_1SETOF_RANGE}, 3},
        {{CAPTYPE_REQUIRED_FEATURES, EVRAX_1SETOF_KEYWORD}, 1},
        {{CAPTYPE_USER_DEFINABLE, EVRAX_1SETOF_KEYWORD}, 1},
    };
    EXPECT_EQ(kinds, expected);
}

TEST(CapabilityTable, NamesAndFlagsCapabilities) {
    struct Case {
        int feature;
        CapabilityTypeEnum type;
        char const* name;
        VraxDefinedFlagEnum flag;
    };
    // clang-format off
    for (auto const& c : {
             Case{151,  CAPTYPE_INT_RANGE,          "adjust-bw-darkness-mode-length",             E_IS_VRAX_DEFINED},
             Case{151,  CAPTYPE_SUPPORTED_VALUES,   "adjust-bw-darkness-mode-supported",          E_IS_VRAX_DEFINED},
             Case{151,  CAPTYPE_SUPPORTED_CHARS,    "adjust-bw-darkness-mode-characters-supported", E_IS_VRAX_DEFINED},
             Case{187,  CAPTYPE_INT_RANGE,          "input-documents-range",                      E_NOT_VRAX_DEFINED},
             Case{187,  CAPTYPE_IS_SUPPORTED,       "input-documents-supported",                  E_IS_VRAX_DEFINED},
             Case{1069, CAPTYPE_SUPPORTED_VALUES,   "installable-document-encryption-possible",   E_IS_VRAX_DEFINED},
             Case{539,  CAPTYPE_SUPPORTED_VALUES,   "media-weight-depiction-supported",           E_IS_VRAX_DEFINED},
             Case{237,  CAPTYPE_SUPPORTED_VALUES,   "kdrv-units-supported",                       E_NOT_VRAX_DEFINED},
             Case{2,    CAPTYPE_REQUIRED_FEATURES,  "attributes-required",                        E_IS_VRAX_DEFINED}}) {
        // clang-format on
        auto const* row = FindCapabilityRow(tagFeatureEnum{c.feature}, c.type);
        ASSERT_TRUE(row) << c.name;
        EXPECT_EQ(row->GetUniqueName(), c.name);
        EXPECT_EQ(row->vraxDefined, c.flag) << c.name;
    }
    EXPECT_FALSE(FindCapabilityRow(u"kdrv-job-supported"));
    EXPECT_FALSE(FindCapabilityRow(u"installable-document-encryption-actual-supported"));
    EXPECT_FALSE(FindCapabilityRow(tagFeatureEnum{1}, CAPTYPE_SUPPORTED_VALUES));
}

TEST(CapabilityTable, ListsTheCapabilitiesOfAFeatureInOrder) {
    auto const typesOf = [](int feature) {
        std::vector<int> types;
        for (auto const& row : CapabilityRowsOf(tagFeatureEnum{feature})) types.push_back(row.type);
        return types;
    };
    EXPECT_EQ(typesOf(404),
              (std::vector<int>{CAPTYPE_INT_RANGE, CAPTYPE_SUPPORTED_CHARS, CAPTYPE_IS_SUPPORTED}));
    EXPECT_EQ(typesOf(1052),
              (std::vector<int>{CAPTYPE_IS_SUPPORTED, CAPTYPE_SUPPORTED_CHARS, CAPTYPE_INT_RANGE}));
    EXPECT_EQ(typesOf(724), std::vector<int>());
    EXPECT_EQ(typesOf(1), std::vector<int>());
}

}  // namespace drv
