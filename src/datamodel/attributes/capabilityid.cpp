// What a capability's numbers stand for.
#include "datamodel/attributes/attributeid.h"
#include "datamodel/datamodeldll/identifiers/perthreadstorage.h"

namespace drv {

// Fetched from the per-thread storage on each call, so what an id resolves to depends on the
// thread that asks.
CapabilityDictionary& CapabilityId::GetCapabilityDictionaryInstance() {
    return CoreDllPerThreadStorage::GetCoreDllPerThreadStorageObject().GetCapabilityDictionary();
}

CapabilityDictionaryEntry const& CapabilityId::GetEntry() const {
    return *GetCapabilityDictionaryInstance().GetEntry(feature_, type_);
}

CapabilityId::CapabilityId(CKString const& featureName, CKString const& typeKeyword)
    : CapabilityId(FeatureId(featureName).GetFeatureEnum(), GetCapabilityTypeFromString(typeKeyword)) {}

// The default constructor makes a complete object first; the body then replaces it as a whole with
// the id stored in the entry of that name.
CapabilityId::CapabilityId(CKString const& uniqueName) : CapabilityId() {
    *this = GetCapabilityDictionaryInstance().GetEntry(uniqueName)->GetCapabilityId();
}

AttributeId const& CapabilityId::GetAttributeId() const { return GetEntry().id.GetEffectiveId(); }
AttributeValueEnum CapabilityId::GetSyntax() const { return GetEntry().syntax; }
NestedAttributeId const& CapabilityId::GetNestedAttributeId() const { return GetEntry().id; }
CKString CapabilityId::GetUniqueName() const { return GetEntry().GetUniqueName(); }
// Holds the entry once because both the nested id and the syntax are needed; two getters would
// search the dictionary twice.
AttributeValueEnum CapabilityId::GetUniqueSyntax() const {
    auto const& entry = GetEntry();
    return entry.id.GetUniqueSyntax(entry.syntax);
}
VraxDefinedFlagEnum CapabilityId::GetVraxDefinedFlagEnum() const { return GetEntry().vraxDefined; }
VraxSyntax CapabilityId::GetVraxSyntax() const { return GetEntry().vraxSyntax; }

bool CapabilityId::DoesCapabilityIdExist(FeatureId const& feature, CapabilityTypeEnum type) {
    return GetCapabilityDictionaryInstance().Exists(feature.GetFeatureEnum(), type);
}
bool CapabilityId::DoesCapabilityIdExist(CKString const& uniqueName) {
    return GetCapabilityDictionaryInstance().Exists(uniqueName);
}
// Tries the row table first, which takes the view as it is. Only a name without a row is turned
// into a CKString and sought in the dictionary. The existence test comes before the constructor
// that takes a name, so an unknown name gives an empty result.
std::optional<CapabilityId> CapabilityId::Find(std::string_view uniqueName) {
    if (auto const* const row = FindCapabilityRow(uniqueName)) return CapabilityId(row->feature, row->type);
    CKString const name(uniqueName);
    return DoesCapabilityIdExist(name) ? std::optional<CapabilityId>(name) : std::nullopt;
}
// The dictionary call demands a vector to write to; whatever it puts there is dropped on return.
void CapabilityId::EnsureCapabilityIdsExistForFeature(FeatureId const& feature) {
    std::vector<CKString> unused;
    GetCapabilityDictionaryInstance().EnsureCapabilityIdsExistForFeature(feature, true, unused);
}
std::vector<CapabilityTypeEnum> CapabilityId::GetCapabilityTypes(tagFeatureEnum feature) {
    return GetCapabilityDictionaryInstance().GetTypes(feature);
}

}  // namespace drv
