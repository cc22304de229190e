/*
 * Checks the built-in tables of features and capabilities, which are searched by number or by
 * name. A search gives a pointer to the row in the table itself, or null if there is none. Two
 * tests walk through all rows and find each one again, and the others pin down chosen rows, names
 * that must not be found, and the order of capabilities.
 */
#include "datamodel/dictionaries/featuretable.h"

#include "datamodel/dictionaries/featurerows.h"

#include <gtest/gtest.h>

namespace drv {

TEST(FeatureTable, IsWhole) {
    for (auto const& row : FeatureRows()) {
        auto const name = row.name.View();
        // Addresses are compared and not contents, so two rows with the same number or name would
        // fail: the search can give only one of them.
        EXPECT_EQ(FindFeatureRow(row.number), &row);
        EXPECT_EQ(FindFeatureRow(name), &row) << row.number;
        if (row.policies.parentType == E_VRAX_XXX_CONTEXT_PARENT) {
            // Asserted, because the next line cuts off the 8 characters of this ending:
            // media-size-context leaves media-size.
            ASSERT_TRUE(name.ends_with(u"-context")) << row.number;
            auto const* collection = FindFeatureRow(name.substr(0, name.size() - 8));
            ASSERT_TRUE(collection) << row.number << " is the context of nothing";
            EXPECT_NE(collection->policies.parentType, E_NOT_A_PARENT) << collection->number;
        }
    }
}

// The ending -default is accepted once and not for every feature: adjust-contrast has it, while
// kdrv-units is found only without it. Upper and lower case count, as kdrv-insert-Before-one
// shows.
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
    // Negative numbers and those past the highest feature must give null too, so a number needs
    // checking before it serves as an index.
    for (int number : {-1, 0, 1, 7, 2062, vocabulary::kHighestFeature + 1, 1 << 30})
        EXPECT_FALSE(FindFeatureRow(tagFeatureEnum{number})) << number;
}

TEST(FeatureTable, ChangesOnlyTheNamedPoliciesOfASet) {
    // The row is used without a check, so this name has to stay in the table.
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

// A capability is identified by its feature and type together, and just as well by its unique
// name, so neither may occur twice.
TEST(CapabilityTable, IsWhole) {
    for (auto const& row : CapabilityRows()) {
        EXPECT_EQ(FindCapabilityRow(row.feature, row.type), &row) << row.feature << " " << row.type;
        EXPECT_EQ(FindCapabilityRow(row.GetUniqueName().View()), &row) << row.feature << " " << row.type;
    }
}

// Names don't follow from the type alone: an integer range ends in -length for feature 151 and in
// -range for 187. The flag belongs to the single capability, as the two rows of 187 differ in it.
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
        // Stops the test on a missing row, since the lines below read from it.
        ASSERT_TRUE(row) << c.name;
        EXPECT_EQ(row->GetUniqueName(), c.name);
        EXPECT_EQ(row->vraxDefined, c.flag) << c.name;
    }
    // These names look like regular ones, but no row has them, so a search must not put a
    // capability together from the parts of a name.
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
    // Features 404 and 1052 have the same three types in opposite order, so the order is that of
    // the table and must not be replaced by sorting.
    EXPECT_EQ(typesOf(404),
              (std::vector<int>{CAPTYPE_INT_RANGE, CAPTYPE_SUPPORTED_CHARS, CAPTYPE_IS_SUPPORTED}));
    EXPECT_EQ(typesOf(1052),
              (std::vector<int>{CAPTYPE_IS_SUPPORTED, CAPTYPE_SUPPORTED_CHARS, CAPTYPE_INT_RANGE}));
    EXPECT_EQ(typesOf(724), std::vector<int>());
    // There is no feature with number 1, and asking for its capabilities gives an empty list and
    // no error.
    EXPECT_EQ(typesOf(1), std::vector<int>());
}

}  // namespace drv
