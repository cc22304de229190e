/*
 * Looks up the values of option settings in two places: the constant table of built-in rows, and
 * the entries that this thread has created. Lookups by name or number try the table first and turn
 * to the indexes over created_ only when no row matches. An entry for a built-in row is made when
 * a caller asks for the entry itself, so a lookup that needs just the number makes none. Each
 * index derives its keys through GetKey, which answers for one key number and reports whether
 * another follows. A built-in entry enters the name and feature indexes only when AddFeature gives
 * it a further feature.
 */
#include "datamodel/dictionaries/valuedictionary.h"

#include <tuple>

namespace drv {

namespace {

// The entry's feature for a key of that number.
tagFeatureEnum FeatureOfKey(ValueDictionaryEntry const& entry, int keyNumber, bool& more) {
    // The key number is a position in the entry's feature list, so it must be at least 0 and below
    // the number of features.
    auto const index = static_cast<std::size_t>(keyNumber);
    // For an entry with two features, key 0 sets more to true and key 1 sets it to false. Adding
    // one to the index, instead of taking one from the count, also gives false for an empty list,
    // where a subtraction could wrap around.
    more = index + 1 < entry.features.GetNumberOfFeatures();
    return entry.features.GetFeature(index).GetFeatureEnum();
}

// RowEntries calls this through a function pointer the first time a row's entry is asked for. The
// entry copies what it needs from the row, so later changes to its features or display string stay
// within this thread and leave the table as it is.
std::unique_ptr<ValueDictionaryEntry> MakeEntry(ValueRow const& row) {
    FeatureIdList owners;
    // The owners keep the table's order, so their positions in the entry's list follow the order
    // of the row's group.
    for (auto owner : row.GetOwners()) owners.AddFeature(owner);
    CKString const name(row.name.View());
    // The name is passed twice because a built-in value is displayed under its own name until
    // SetDisplayString changes that. Built-in values all get the syntax AVTE_OPTION.
    return std::make_unique<ValueDictionaryEntry>(row.number, owners, AVTE_OPTION, name, name);
}

}  // namespace

// Compares the entry's own five fields and leaves its pool base out. The display string counts
// too, so two entries for the same value differ once one of them has been given another display
// string.
bool operator==(ValueDictionaryEntry const& left, ValueDictionaryEntry const& right) {
    auto const fields = [](ValueDictionaryEntry const& entry) {
        // std::tie builds a tuple of references, so nothing is copied. They refer to the entry
        // that the caller holds, not to anything local to the lambda, and so are still valid when
        // the tuples are compared. A field added to the entry has to be added here to take part.
        return std::tie(entry.number, entry.features, entry.syntax, entry.name, entry.displayString);
    };
    return fields(left) == fields(right);
}

// An entry has one number however many features it has, so there is a single key and the key
// number is ignored.
tagValueEnum ValueEnumIndex::GetKey(ValueDictionaryEntry const& entry, int, bool& more) const {
    more = false;
    return entry.number;
}

NameOfFeaturesValue ValueNameIndex::GetKey(ValueDictionaryEntry const& entry, int keyNumber,
                                           bool& more) const {
    // The feature changes with the key number while the name stays the same. A value named "on"
    // with two features therefore gets two keys, one for each pair of feature and name, and can be
    // found through either feature.
    return {FeatureOfKey(entry, keyNumber, more), entry.name};
}

// Many values can share a feature, which is why this index allows duplicates while the other two
// demand unique keys.
tagFeatureEnum ValueFeatureEnumIndex::GetKey(ValueDictionaryEntry const& entry, int keyNumber,
                                             bool& more) const {
    return FeatureOfKey(entry, keyNumber, more);
}

// created_ is declared before the three index pointers, so it already exists when they are set
// from AddIndex; moving it below them in the class would break this. Ownership of the indexes goes
// to created_ with the unique_ptr, and the members only point at them. builtIn_ starts with one
// empty slot for each row, and no entry is made here.
ValueDictionary::ValueDictionary()
    : builtIn_(ValueRows(), MakeEntry),
      byNumber_(created_.AddIndex(std::make_unique<ValueEnumIndex>())),
      byName_(created_.AddIndex(std::make_unique<ValueNameIndex>())),
      byFeature_(created_.AddIndex(std::make_unique<ValueFeatureEnumIndex>())) {}

// Gives an empty optional for an unknown name, where GetNumber throws. Both search in the same
// order and must stay in step.
std::optional<tagValueEnum> ValueDictionary::FindNumber(tagFeatureEnum feature, CKString const& name) const {
    if (auto const* const row = FindValueRow(feature, name.View())) return row->number;
    // A miss in the table does not mean that the value is not built in: a built-in value that
    // joined this feature through AddFeature is found here, under the new feature.
    auto const* const created = byName_->Find(NameOfFeaturesValue{feature, name});
    return created ? std::optional(created->number) : std::nullopt;
}
// Searches the table with the view as it is, so a built-in name is found without building a
// CKString. Only a miss pays for the conversion; the other overload then repeats the table search
// before it tries the index.
std::optional<tagValueEnum> ValueDictionary::FindNumber(tagFeatureEnum feature, std::string_view name) const {
    auto const* const row = FindValueRow(feature, name);
    return row ? row->number : FindNumber(feature, CKString(name));
}

tagValueEnum ValueDictionary::GetNumber(tagFeatureEnum feature, CKString const& name) const {
    if (auto const* const row = FindValueRow(feature, name.View())) return row->number;
    if (auto const* const created = byName_->Find(NameOfFeaturesValue{feature, name})) return created->number;
    // Throw does not come back, so no return follows it. The message names both the feature and
    // the value, since the name alone does not identify a value.
    Throw<ExceptionUnknownKeyRequest>("ValueDictionary::GetNumber",
                                      FeatureId(feature).GetUniqueName() + " has no value " + name);
}

// The one way to a changeable entry; GetEntry hands the same pointer out as const. The table is
// asked first because byNumber_ knows only the entries added through AddEntry: AddFeature does not
// put built-in entries there.
ValueDictionaryEntry* ValueDictionary::Find(tagValueEnum number) {
    auto const* const row = FindValueRow(number);
    return row ? builtIn_.Get(*row) : byNumber_->GetNonConstEntryRef(number);
}

// Lists the table's rows for the feature first, in table order, and then the values that this
// thread has put under it. Entries are made on the way for rows not asked for before, which is why
// the method is not const.
std::vector<ValueDictionaryEntry const*> ValueDictionary::GetEntries(tagFeatureEnum feature) {
    std::vector<ValueDictionaryEntry const*> entries;
    for (auto const& row : ValueRowsOf(feature)) entries.push_back(builtIn_.Get(row));
    // These are the created values of the feature and the built-in ones that joined it later. No
    // value appears twice, because AddFeature refuses a feature under which the value's name
    // already exists.
    auto const others = byFeature_->GetEntryRefs(feature, false);
    entries.insert(entries.end(), others.begin(), others.end());
    return entries;
}

void ValueDictionary::SetDisplayString(ValueDictionaryEntry const& entry, CKString const& displayString) {
    // The entry is looked up again by its number because the caller holds it as const. The display
    // string can be changed in place since no index takes a key from it; changing the name or
    // number this way would leave entries filed under old keys.
    Find(entry.number)->displayString = displayString;
}

// Works for built-in and created values alike: the stored entry gains the feature, and the two
// indexes that have a key for each feature gain one key. The number stays the same, so byNumber_
// needs nothing.
void ValueDictionary::AddFeature(ValueDictionaryEntry const& entry, FeatureId const& feature) {
    // Keeps names unique within a feature, which byName_ relies on. It also makes a repeated call
    // harmless: the second time, the value itself is found under the feature. The check must come
    // before the list is changed, or the list would hold a feature without a key.
    if (Exists(feature.GetFeatureEnum(), entry.name)) return;
    // For a built-in value this is the entry owned by builtIn_, not by created_. The indexes may
    // keep a pointer to it because its address does not change while the dictionary lives.
    auto* const stored = Find(entry.number);
    stored->features.AddFeature(feature);
    // The new feature is the last in the list, so its position is also its key number. With two
    // features before the call the count is now three, and the key is 2. This must be worked out
    // after the feature is added.
    int const key = static_cast<int>(stored->features.GetNumberOfFeatures()) - 1;
    // The calls below need somewhere to report whether more keys follow. The answer is not used,
    // as only the last key is being added.
    bool more;
    // Only the new key goes in. The earlier keys of a created value were entered when it was added
    // or joined a feature, and the original features of a built-in value are answered by the
    // table.
    byName_->AddIndexEntry(stored, key, more);
    byFeature_->AddIndexEntry(stored, key, more);
}

}  // namespace drv
