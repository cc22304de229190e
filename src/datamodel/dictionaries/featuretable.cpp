#include "datamodel/dictionaries/featuretable.h"

#include <algorithm>
#include <iterator>

#include "datamodel/dictionaries/featurerows.h"

namespace drv {

using namespace vocabulary;

namespace {

constexpr auto kRows = [] {
    std::array<FeatureRow, std::size(kFeatures)> rows = {};
    for (std::size_t row = 0; row < rows.size(); ++row) {
        auto const& [number, name, syntax, vraxSyntax, capabilities, policies] = kFeatures[row];
        rows[row] = {tagFeatureEnum{number}, name, syntax, vraxSyntax, policies};
    }
    return rows;
}();

// clang-format off
constexpr struct {
    CapabilityCode code;
    CapabilityTypeEnum type;
    AttributeValueEnum syntax;  // of an element, for a list
    VraxSyntaxEnum vraxSyntax;
    bool hasStandardName;
} kCapabilityKinds[] = {
    {length,       CAPTYPE_INT_RANGE,          AVTE_RANGEOFINTEGER,   EVRAX_RANGE,                  false},
    {range,        CAPTYPE_INT_RANGE,          AVTE_RANGEOFINTEGER,   EVRAX_RANGE,                  true},
    {chars,        CAPTYPE_SUPPORTED_CHARS,    AVTE_STRING,           EVRAX_TEXT,                   false},
    {boolean,      CAPTYPE_IS_SUPPORTED,       AVTE_BOOLEAN,          EVRAX_BOOLEAN,                true},
    {dims,         CAPTYPE_DIMENSION_RANGE,    AVTE_RANGEOFDIMENSION, EVRAX_RANGEOFDIMENSION,       true},
    {values,       CAPTYPE_SUPPORTED_VALUES,   AVTE_OPTION,           EVRAX_1SETOF_KEYWORD,         true},
    {values_kn,    CAPTYPE_SUPPORTED_VALUES,   AVTE_OPTION,           EVRAX_1SETOF_KEYWORD_OR_NAME, true},
    {values_name,  CAPTYPE_SUPPORTED_VALUES,   AVTE_OPTION,           EVRAX_1SETOF_NAME,            true},
    {values_enum,  CAPTYPE_SUPPORTED_VALUES,   AVTE_OPTION,           EVRAX_1SETOF_ENUM,            true},
    {values_mime,  CAPTYPE_SUPPORTED_VALUES,   AVTE_OPTION,           EVRAX_1SETOF_MIMEMEDIA,       true},
    {values_uri,   CAPTYPE_SUPPORTED_VALUES,   AVTE_OPTION,           EVRAX_1SETOF_URI,             true},
    {values_range, CAPTYPE_SUPPORTED_VALUES,   AVTE_OPTION,           EVRAX_1SETOF_RANGE,           true},
    {values_int,   CAPTYPE_SUPPORTED_VALUES,   AVTE_OPTION,           EVRAX_1SETOF_INTEGER,         true},
    {values_res,   CAPTYPE_SUPPORTED_VALUES,   AVTE_RESOLUTION,       EVRAX_1SETOF_RESOLUTION,      true},
    {members,      CAPTYPE_SUPPORTED_FEATURES, AVTE_OPTION,           EVRAX_1SETOF_KEYWORD,         true},
    {ranges,       CAPTYPE_LIST_OF_RANGES,     AVTE_RANGEOFINTEGER,   EVRAX_1SETOF_RANGE,           true},
    {required,     CAPTYPE_REQUIRED_FEATURES,  AVTE_OPTION,           EVRAX_1SETOF_KEYWORD,         true},
    {definable,    CAPTYPE_USER_DEFINABLE,     AVTE_OPTION,           EVRAX_1SETOF_KEYWORD,         true},
};

// Capabilities whose names don't begin with their feature's. The schema defines all of them.
constexpr struct {
    int feature;
    CapabilityTypeEnum type;
    TableName<34> name;
} kOwnNames[] = {
    {2,   CAPTYPE_SUPPORTED_FEATURES, "job-creation-attributes-supported"},
    {2,   CAPTYPE_REQUIRED_FEATURES,  "attributes-required"},
    {2,   CAPTYPE_USER_DEFINABLE,     "user-defined-values-supported"},
    {539, CAPTYPE_SUPPORTED_VALUES,   "media-weight-depiction-supported"},
    {540, CAPTYPE_LIST_OF_RANGES,     "media-weight-groups-supported"},
};
// clang-format on

constexpr TableName<34> const* OwnNameOf(tagFeatureEnum feature, CapabilityTypeEnum type) {
    for (auto const& own : kOwnNames)
        if (own.feature == feature && own.type == type) return &own.name;
    return nullptr;
}

// In two parts, so that it needn't be put together to be compared.
struct CapabilityName {
    std::u16string_view stem, suffix;
};

constexpr CapabilityName NameOf(FeatureRow const& feature, CapabilityTypeEnum type, bool hasStandardName) {
    if (auto const* ownName = OwnNameOf(feature.number, type)) return {ownName->View(), u""};

    // What is installed, "installable-...-actual", is one of what can be: "installable-...-possible".
    constexpr std::u16string_view actual = u"-actual";
    auto const name = feature.name.View();
    if (name.starts_with(u"installable-") && name.ends_with(actual))
        return {name.substr(0, name.size() - actual.size()), u"-possible"};
    return {name, GetCapabilitySuffix(type, hasStandardName, feature.syntax)};
}

constexpr VraxDefinedFlagEnum FlagOf(FeatureRow const& feature, CapabilityTypeEnum type,
                                     bool hasStandardName) {
    if (OwnNameOf(feature.number, type)) return E_IS_VRAX_DEFINED;
    // The schema has no "...-range".
    if (GetCapabilitySuffix(type, hasStandardName, feature.syntax) == u"-range") return E_NOT_VRAX_DEFINED;
    return feature.policies.vraxDefined;
}

// For each feature row, the position of its first capability; at the end, their number.
constexpr auto kFirstCapabilities = [] {
    std::array<std::uint16_t, kRows.size() + 1> first = {};
    for (std::size_t row = 0; row < kRows.size(); ++row) {
        first[row + 1] = first[row];
        for (auto code : kFeatures[row].capabilities) first[row + 1] += code != none;
    }
    return first;
}();

constexpr auto kCapabilities = [] {
    std::array<CapabilityRow, kFirstCapabilities.back()> rows = {};
    auto next = rows.begin();
    for (std::size_t row = 0; row < kRows.size(); ++row)
        for (auto code : kFeatures[row].capabilities)
            for (auto const& kind : kCapabilityKinds)
                if (kind.code == code)
                    *next++ = {kRows[row].number,
                               kind.type,
                               kind.syntax,
                               kind.vraxSyntax,
                               FlagOf(kRows[row], kind.type, kind.hasStandardName),
                               kind.hasStandardName};
    return rows;
}();

constexpr auto kRowsByNumber = [] {
    std::array<std::uint16_t, kHighestFeature + 1> rows = {};  // position + 1, or 0 without a feature
    for (std::size_t row = 0; row < kRows.size(); ++row)
        rows[kRows[row].number] = static_cast<std::uint16_t>(row + 1);
    return rows;
}();

constexpr CapabilityName NameOf(CapabilityRow const& row) {
    return NameOf(kRows[kRowsByNumber[row.feature] - 1], row.type, row.hasStandardName);
}
constexpr TableName<80> WholeNameOf(CapabilityRow const& row) {
    auto const [stem, suffix] = NameOf(row);
    TableName<80> name;
    name += stem;
    name += suffix;
    return name;
}

constexpr NameIndex<4096> kFeaturesByName(
    kRows.size(), [](auto row) { return HashName(kRows[row].name.View()); },
    [](auto row, auto other) { return kRows[row].name.View() == kRows[other].name.View(); });
constexpr NameIndex<4096> kCapabilitiesByName(
    kCapabilities.size(), [](auto row) { return HashName(WholeNameOf(kCapabilities[row]).View()); },
    [](auto row, auto other) {
        return WholeNameOf(kCapabilities[row]).View() == WholeNameOf(kCapabilities[other]).View();
    });

constexpr int NumberOf(int row) { return row < 0 ? 0 : kRows[row].number; }
constexpr int FeatureOf(int capability) { return capability < 0 ? 0 : kCapabilities[capability].feature; }
constexpr int CountFeatures(int from, int to) {
    return static_cast<int>(std::count_if(kRows.begin(), kRows.end(),
                                          [&](auto& row) { return row.number >= from && row.number <= to; }));
}

// Where one of these fails, the compiler also says which number is meant.
static_assert(FindRepeated(kRows, &FeatureRow::number) == 0, "two features have this number");
static_assert(NumberOf(kFeaturesByName.GetRepeatedRow()) == 0, "this feature has the name of another one");
static_assert(FeatureOf(kCapabilitiesByName.GetRepeatedRow()) == 0,
              "a capability of this feature has the name of another one");
static_assert(CountFeatures(kAnyFeature, kFirstDynamicFeature - 1) ==
                      kFirstDynamicFeature - kAnyFeature - kFormerPublicFeatures &&
                  CountFeatures(kFirstDynamicFeature, kFirstPrivateFeature) == 0,
              "a new public feature has the number kFirstDynamicFeature, which then moves up by one");
static_assert(CountFeatures(kFirstPrivateFeature, kHighestFeature) ==
                  kHighestFeature - kFirstPrivateFeature - kFormerPrivateFeatures,
              "a new private feature has the number behind the highest");

}  // namespace

std::span<FeatureRow const> FeatureRows() noexcept { return kRows; }

FeatureRow const* FindFeatureRow(tagFeatureEnum number) noexcept {
    auto const index = static_cast<std::uint32_t>(number);
    return index < kRowsByNumber.size() && kRowsByNumber[index] ? &kRows[kRowsByNumber[index] - 1] : nullptr;
}

FeatureRow const* FindFeatureRow(std::u16string_view name) noexcept {
    constexpr std::u16string_view suffix = u"-default";  // no unique name ends so
    bool const isForDefaults = name.ends_with(suffix);
    if (isForDefaults) name.remove_suffix(suffix.size());

    int const row = kFeaturesByName.Find(HashName(name), [&](int row) { return kRows[row].name == name; });
    if (row < 0) return nullptr;
    auto const& feature = kRows[row];
    return isForDefaults && feature.policies.xxxDefault != E_HAS_XXX_DEFAULT ? nullptr : &feature;
}

FeatureRow const* FindFeatureRow(std::string_view name) noexcept {
    return FindFeatureRow(WideName(name).View());
}

std::span<CapabilityRow const> CapabilityRows() noexcept { return kCapabilities; }

std::span<CapabilityRow const> CapabilityRowsOf(tagFeatureEnum feature) noexcept {
    auto const* row = FindFeatureRow(feature);
    if (!row) return {};
    auto const* first = &kFirstCapabilities[static_cast<std::size_t>(row - kRows.data())];
    return CapabilityRows().subspan(first[0], first[1] - first[0]);
}

CapabilityRow const* FindCapabilityRow(tagFeatureEnum feature, CapabilityTypeEnum type) noexcept {
    for (auto const& row : CapabilityRowsOf(feature))
        if (row.type == type) return &row;
    return nullptr;
}

CapabilityRow const* FindCapabilityRow(std::u16string_view name) noexcept {
    int const row = kCapabilitiesByName.Find(HashName(name), [&](int row) {
        auto const [stem, suffix] = NameOf(kCapabilities[row]);
        return IsEqualText(name.substr(0, stem.size()), stem) &&
               IsEqualText(name.substr(stem.size()), suffix);
    });
    return row < 0 ? nullptr : &kCapabilities[row];
}

CapabilityRow const* FindCapabilityRow(std::string_view name) noexcept {
    return FindCapabilityRow(WideName(name).View());
}

CKString CapabilityRow::GetUniqueName() const {
    auto const [stem, suffix] = NameOf(*this);
    return CKString(stem) + CKString(suffix);
}

}  // namespace drv
