#include "datamodel/dictionaries/valuedictionary.h"

#include <tuple>

namespace drv {

namespace {

// The entry's feature for a key of that number.
tagFeatureEnum FeatureOfKey(ValueDictionaryEntry const& entry, int keyNumber, bool& more) {
    auto const index = static_cast<std::size_t>(keyNumber);
    more = index + 1 < entry.features.GetNumberOfFeatures();
    return entry.features.GetFeature(index).GetFeatureEnum();
}

}  // namespace

bool operator==(ValueDictionaryEntry const& left, ValueDictionaryEntry const& right) {
    auto const fields = [](ValueDictionaryEntry const& entry) {
        return std::tie(entry.number, entry.features, entry.syntax, entry.name, entry.displayString);
    };
    return fields(left) == fields(right);
}

tagValueEnum ValueEnumIndex::GetKey(ValueDictionaryEntry const& entry, int, bool& more) const {
    more = false;
    return entry.number;
}

NameOfFeaturesValue ValueNameIndex::GetKey(ValueDictionaryEntry const& entry, int keyNumber,
                                           bool& more) const {
    return {FeatureOfKey(entry, keyNumber, more), entry.name};
}

tagFeatureEnum ValueFeatureEnumIndex::GetKey(ValueDictionaryEntry const& entry, int keyNumber,
                                             bool& more) const {
    return FeatureOfKey(entry, keyNumber, more);
}

ValueDictionary::ValueDictionary()
    : byNumber_(entries_.AddIndex(std::make_unique<ValueEnumIndex>())),
      byName_(entries_.AddIndex(std::make_unique<ValueNameIndex>())),
      byFeature_(entries_.AddIndex(std::make_unique<ValueFeatureEnumIndex>())) {}

bool ValueDictionary::Exists(tagFeatureEnum feature, CKString const& name) const {
    return FindValueRow(feature, name.View()) || byName_->Exists(NameOfFeaturesValue{feature, name});
}

tagValueEnum ValueDictionary::GetNumber(tagFeatureEnum feature, CKString const& name) const {
    auto const* const row = FindValueRow(feature, name.View());
    return row ? row->number : byName_->GetEntryRef(NameOfFeaturesValue{feature, name})->number;
}

ValueDictionaryEntry const* ValueDictionary::GetEntry(tagValueEnum number) {
    if (auto const* entry = byNumber_->Find(number)) return entry;
    auto const* const row = FindValueRow(number);
    if (!row) return byNumber_->GetEntryRef(number);

    FeatureIdList owners;
    for (auto owner : row->GetOwners()) owners.AddFeature(owner);
    CKString const name(row->name.View());
    return entries_.AddEntry(std::make_unique<ValueDictionaryEntry>(number, owners, AVTE_OPTION, name, name),
                             {byName_, byFeature_});
}

std::vector<ValueDictionaryEntry const*> ValueDictionary::GetEntries(tagFeatureEnum feature) {
    std::vector<ValueDictionaryEntry const*> entries;
    for (auto const& row : ValueRowsOf(feature)) entries.push_back(GetEntry(row.number));
    auto const others = byFeature_->GetEntryRefs(feature, false);
    entries.insert(entries.end(), others.begin(), others.end());
    return entries;
}

void ValueDictionary::SetDisplayString(ValueDictionaryEntry const& entry, CKString const& displayString) {
    auto changed = entry;
    changed.displayString = displayString;
    entries_.UpdateEntry(entry, changed);
}

void ValueDictionary::AddFeature(ValueDictionaryEntry const& entry, FeatureId const& feature) {
    if (Exists(feature.GetFeatureEnum(), entry.name)) return;
    auto changed = entry;
    changed.features.AddFeature(feature);
    auto* const stored = entries_.UpdateEntry(entry, changed);
    int const key = static_cast<int>(stored->features.GetNumberOfFeatures()) - 1;
    bool more;
    byName_->AddIndexEntry(stored, key, more);
    byFeature_->AddIndexEntry(stored, key, more);
}

}  // namespace drv
