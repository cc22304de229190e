#include "datamodel/dictionaries/capabilitydictionary.h"

namespace drv {

namespace {

struct Capability {
    CapabilityTypeEnum type;
    AttributeValueEnum syntax;  // of an element, for a list
    VraxSyntaxEnum vraxSyntax;
    bool hasStandardName = true;
};

constexpr Capability kRange{CAPTYPE_INT_RANGE, AVTE_RANGEOFINTEGER, EVRAX_RANGE};
constexpr Capability kDimensions{CAPTYPE_DIMENSION_RANGE, AVTE_RANGEOFDIMENSION, EVRAX_RANGEOFDIMENSION};
constexpr Capability kResolutions{CAPTYPE_SUPPORTED_VALUES, AVTE_RESOLUTION, EVRAX_1SETOF_RESOLUTION};
constexpr Capability kMembers{CAPTYPE_SUPPORTED_FEATURES, AVTE_OPTION, EVRAX_1SETOF_KEYWORD};
constexpr Capability kIsSupported{CAPTYPE_IS_SUPPORTED, AVTE_BOOLEAN, EVRAX_BOOLEAN};
constexpr Capability kCharacters{CAPTYPE_SUPPORTED_CHARS, AVTE_STRING, EVRAX_TEXT, false};
constexpr Capability kLength{CAPTYPE_INT_RANGE, AVTE_RANGEOFINTEGER, EVRAX_RANGE, false};
constexpr Capability Values(VraxSyntaxEnum vraxSyntax) {
    return {CAPTYPE_SUPPORTED_VALUES, AVTE_OPTION, vraxSyntax};
}

// What can be said about a feature, by the schema syntax and the kind of its values.
constexpr struct {
    VraxSyntaxEnum vraxSyntax;
    AttributeValueEnum syntax;
    std::initializer_list<Capability> capabilities;
} kCapabilities[] = {
    // clang-format off
    {EVRAX_INTEGER,          AVTE_OPTION,           {Values(EVRAX_1SETOF_RANGE)}},
    {EVRAX_INTEGER,          AVTE_INTEGER,          {kRange}},
    {EVRAX_INTEGER,          AVTE_DIMENSION,        {kDimensions}},
    {EVRAX_KEYWORD,          AVTE_OPTION,           {Values(EVRAX_1SETOF_KEYWORD)}},
    {EVRAX_ENUM,             AVTE_OPTION,           {Values(EVRAX_1SETOF_ENUM)}},
    {EVRAX_MIMEMEDIA,        AVTE_OPTION,           {Values(EVRAX_1SETOF_MIMEMEDIA)}},
    {EVRAX_NAME,             AVTE_OPTION,           {Values(EVRAX_1SETOF_NAME), kCharacters, kLength}},
    {EVRAX_URI,              AVTE_OPTION,           {Values(EVRAX_1SETOF_URI), kLength}},
    {EVRAX_RANGE,            AVTE_RANGEOFINTEGER,   {kRange}},
    {EVRAX_RANGE,            AVTE_RANGEOFDIMENSION, {kDimensions}},
    {EVRAX_RESOLUTION,       AVTE_RESOLUTION,       {kResolutions}},
    {EVRAX_OCTETSTRING,      AVTE_BYTES,            {kCharacters, kLength}},
    {EVRAX_DATETIME,         AVTE_DATETIME,         {kRange}},
    {EVRAX_DIMENSION,        AVTE_DIMENSION,        {kDimensions}},
    {EVRAX_RANGEOFDIMENSION, AVTE_RANGEOFDIMENSION, {kDimensions}},
    {EVRAX_COLLECTION,       AVTE_LISTOFATTRIBUTES, {kMembers}},
    // clang-format on
};

std::vector<Capability> CapabilitiesOf(FeatureId const& feature) {
    auto const vraxSyntax = feature.GetVraxSyntax().GetLeafSyntax().GetSyntaxEnum();
    auto const syntax = feature.GetSyntax();

    if (vraxSyntax == EVRAX_KEYWORD_OR_NAME)
        return {Values(EVRAX_1SETOF_KEYWORD_OR_NAME), kCharacters, kLength};
    bool const isText = vraxSyntax == EVRAX_TEXT || vraxSyntax == EVRAX_NAME || vraxSyntax == EVRAX_URI ||
                        vraxSyntax == EVRAX_KEYWORD || vraxSyntax == EVRAX_ENUM ||
                        vraxSyntax == EVRAX_MIMEMEDIA;
    if (isText && syntax == AVTE_STRING) {
        if (feature.GetVraxDefinedFlagEnum() == E_IS_VRAX_DEFINED)
            return {kIsSupported, kCharacters, kLength};
        return {kCharacters, kRange};
    }
    bool const isOrdinaryCollection = feature.IsParentFeature() && !feature.IsVraxContextFeature();
    if (vraxSyntax == EVRAX_COLLECTION && !isOrdinaryCollection) return {};
    // Some built-in numbers have a list of ranges in place of one.
    if (FindCapabilityRow(feature.GetFeatureEnum(), CAPTYPE_LIST_OF_RANGES)) return {};

    for (auto const& known : kCapabilities)
        if (known.vraxSyntax == vraxSyntax && known.syntax == syntax) return known.capabilities;
    return {};
}

std::unique_ptr<CapabilityDictionaryEntry> MakeEntry(CapabilityId const& id, CKString const& uniqueName,
                                                     AttributeValueEnum syntax, VraxSyntaxEnum vraxSyntax,
                                                     VraxDefinedFlagEnum vraxDefined) {
    auto entry = std::make_unique<CapabilityDictionaryEntry>(
        CapabilityDictionaryEntry{NestedAttributeId(id), uniqueName, syntax, vraxSyntax, vraxDefined});
    if (vraxSyntax >= EVRAX_1SETOF) {
        entry->id = NestedAttributeId(ListOfValuesItemId(0));
        entry->id.SetNestedAttributeId(id, uniqueName);
        entry->name = entry->id.GetBaseId().GetAsVraxString();
    }
    return entry;
}

std::unique_ptr<CapabilityDictionaryEntry> MakeEntryOfRow(CapabilityRow const& row) {
    return MakeEntry(CapabilityId(row.feature, row.type), row.GetUniqueName(), row.syntax, row.vraxSyntax,
                     row.vraxDefined);
}

// A row of the form in which capabilities can be listed in source code.
CKString MakeLine(FeatureId const& feature, Capability const& capability, CKString const& name,
                  VraxDefinedFlagEnum vraxDefined) {
    CKString const macro = capability.vraxSyntax >= EVRAX_1SETOF ? "    ADD_LIST_OF_VALUES_CAP_ENTRY"
                                                                 : "             ADD_BASIC_CAP_ENTRY";
    CKString const number = FeatureId::GetFeatureEnumDumpString(feature.GetFeatureEnum(), false);
    return KelvoUtilities::SafeFormatString(
        "%s( %-33s %-27s \"%-46s %-23s %-30s %s );", macro, number + ",",
        CapabilityId::GetCapTypeDebugDisplayString(capability.type) + ",", name + "\",",
        CKString(GetDebugName(capability.syntax)) + ",",
        VraxSyntax(capability.vraxSyntax).GetDumpDisplayString(true) + ",", GetDebugName(vraxDefined));
}

}  // namespace

std::int64_t CapabilityEnumAndTypeIndex::GetKey(CapabilityDictionaryEntry const& entry, int,
                                                bool& more) const {
    more = false;
    return MakeKey(entry.GetCapabilityId().GetFeatureEnum(), entry.GetCapabilityId().GetCapabilityTypeEnum());
}

CKString CapabilityNameIndex::GetKey(CapabilityDictionaryEntry const& entry, int, bool& more) const {
    more = false;
    return entry.GetUniqueName();
}

tagFeatureEnum CapabilityEnumIndex::GetKey(CapabilityDictionaryEntry const& entry, int, bool& more) const {
    more = false;
    return entry.GetCapabilityId().GetFeatureEnum();
}

CapabilityDictionary::CapabilityDictionary()
    : builtIn_(CapabilityRows(), MakeEntryOfRow),
      byFeatureAndType_(created_.AddIndex(std::make_unique<CapabilityEnumAndTypeIndex>())),
      byName_(created_.AddIndex(std::make_unique<CapabilityNameIndex>())),
      byFeature_(created_.AddIndex(std::make_unique<CapabilityEnumIndex>())) {}

bool CapabilityDictionary::Exists(tagFeatureEnum feature, CapabilityTypeEnum type) const {
    return FindCapabilityRow(feature, type) ||
           byFeatureAndType_->Exists(CapabilityEnumAndTypeIndex::MakeKey(feature, type));
}

bool CapabilityDictionary::Exists(CKString const& name) const {
    return FindCapabilityRow(name.View()) || byName_->Exists(name);
}

CapabilityDictionaryEntry const* CapabilityDictionary::GetEntry(tagFeatureEnum feature,
                                                                CapabilityTypeEnum type) {
    if (auto const* row = FindCapabilityRow(feature, type)) return builtIn_.Get(*row);
    if (auto const* created = byFeatureAndType_->Find(CapabilityEnumAndTypeIndex::MakeKey(feature, type)))
        return created;
    Throw<ExceptionUnknownKeyRequest>(
        "CapabilityDictionary::GetEntry",
        KelvoUtilities::SafeFormatString("%s has no capability of type %d",
                                         FeatureId(feature).GetUniqueName(), type));
}

CapabilityDictionaryEntry const* CapabilityDictionary::GetEntry(CKString const& name) {
    if (auto const* row = FindCapabilityRow(name.View())) return builtIn_.Get(*row);
    return byName_->GetEntryRef(name);
}

std::vector<CapabilityTypeEnum> CapabilityDictionary::GetTypes(tagFeatureEnum feature) const {
    std::vector<CapabilityTypeEnum> types;
    for (auto const& row : CapabilityRowsOf(feature)) types.push_back(row.type);
    for (auto const* entry : byFeature_->GetEntryRefs(feature, false))
        types.push_back(entry->GetCapabilityId().GetCapabilityTypeEnum());
    return types;
}

void CapabilityDictionary::EnsureCapabilityIdsExistForFeature(FeatureId const& feature, bool create,
                                                              std::vector<CKString>& lines) {
    CKString const featureName = feature.GetUniqueName();
    if (feature == kJobFeature || featureName.EndsWith(u"-supported")) return;

    auto const vraxDefined = feature.GetVraxDefinedFlagEnum();
    for (auto const& capability : CapabilitiesOf(feature)) {
        if (Exists(feature.GetFeatureEnum(), capability.type)) continue;
        CKString const name =
            featureName +
            CKString(GetCapabilitySuffix(capability.type, capability.hasStandardName, feature.GetSyntax()));
        if (!create) {
            lines.push_back(MakeLine(feature, capability, name, vraxDefined));
            continue;
        }
        // Another feature's capability may have this name, and keeps it.
        using Indexes = Dictionary<CapabilityDictionaryEntry>::Indexes;
        created_.AddEntry(MakeEntry(CapabilityId(feature.GetFeatureEnum(), capability.type), name,
                                    capability.syntax, capability.vraxSyntax, vraxDefined),
                          Exists(name) ? Indexes{byName_} : Indexes{});
    }
}

}  // namespace drv
