#include "datamodel/dictionaries/featuredictionary.h"

#include "datamodel/dictionaries/valuetable.h"

namespace drv {

namespace {

std::unique_ptr<FeatureDictionaryEntry> MakeEntry(FeatureRow const& row) {
    CKString const name(row.name.View());
    FeatureIdList sharers;
    for (auto feature : FeaturesWithSameValues(row.number))
        if (feature != row.number) sharers.AddFeature(feature);
    FeatureDictionaryEntry entry{
        NestedAttributeId(row.number), row.syntax, row.policies, row.vraxSyntax, sharers, name, name};
    if (row.IsList()) {
        entry.id = NestedAttributeId(ListOfValuesItemId(0));
        entry.id.SetNestedAttributeId(row.number, name);
        entry.leafName = entry.id.GetBaseId().GetAsVraxString();
    }
    return std::make_unique<FeatureDictionaryEntry>(std::move(entry));
}

}  // namespace

tagFeatureEnum FeatureDictionaryEntry::GetFeatureEnum() const {
    return static_cast<SettingId const&>(id.GetEffectiveId()).GetFeatureEnum();
}

CKString FeatureDictionaryEntry::GetUniqueNameForDefaults() const {
    return policies.xxxDefault == E_HAS_XXX_DEFAULT ? GetUniqueName() + "-default" : GetUniqueName();
}

tagFeatureEnum FeatureEnumIndex::GetKey(FeatureDictionaryEntry const& entry, int, bool& more) const {
    more = false;
    return entry.GetFeatureEnum();
}

CKString FeatureNameIndex::GetKey(FeatureDictionaryEntry const& entry, int keyNumber, bool& more) const {
    more = keyNumber == 0 && entry.policies.xxxDefault == E_HAS_XXX_DEFAULT;
    return keyNumber == 0 ? entry.GetUniqueName() : entry.GetUniqueNameForDefaults();
}

FeatureDictionary::FeatureDictionary()
    : builtIn_(FeatureRows(), MakeEntry),
      byNumber_(created_.AddIndex(std::make_unique<FeatureEnumIndex>())),
      byName_(created_.AddIndex(std::make_unique<FeatureNameIndex>())) {}

std::optional<tagFeatureEnum> FeatureDictionary::FindNumber(CKString const& name) const {
    if (auto const* const row = FindFeatureRow(name.View())) return row->number;
    auto const* const created = byName_->Find(name);
    return created ? std::optional(created->GetFeatureEnum()) : std::nullopt;
}
std::optional<tagFeatureEnum> FeatureDictionary::FindNumber(std::string_view name) const {
    auto const* const row = FindFeatureRow(name);
    return row ? row->number : FindNumber(CKString(name));
}

tagFeatureEnum FeatureDictionary::GetNumber(CKString const& name) const {
    auto const* const row = FindFeatureRow(name.View());
    return row ? row->number : byName_->GetEntryRef(name)->GetFeatureEnum();
}

FeatureDictionaryEntry* FeatureDictionary::Find(tagFeatureEnum number) {
    auto const* const row = FindFeatureRow(number);
    return row ? builtIn_.Get(*row) : byNumber_->GetNonConstEntryRef(number);
}

void FeatureDictionary::AddEntry(FeatureDictionaryEntry entry) {
    created_.AddEntry(std::make_unique<FeatureDictionaryEntry>(std::move(entry)));
}

void FeatureDictionary::AddFeatureWithSameValues(tagFeatureEnum feature, tagFeatureEnum other) {
    Find(feature)->featuresWithSameValues.AddFeature(other);
}

}  // namespace drv
