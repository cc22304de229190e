// The features as one thread sees them: the built-in ones, and those that the thread has created itself.
#pragma once

#include "datamodel/attributes/featureidlist.h"
#include "datamodel/attributes/nestedattributeid.h"
#include "datamodel/dictionaries/featuretable.h"
#include "datamodel/dictionaries/rowentries.h"
#include "utilities/dictionary/dictionaryindexwithunique.h"

namespace drv {

struct FeatureDictionaryEntry {
    NestedAttributeId id;
    AttributeValueEnum syntax;  // of an element, for a list-valued feature
    FeaturePolicySet policies;
    VraxSyntax vraxSyntax;
    FeatureIdList featuresWithSameValues;
    CKString leafName;  // "value" for a list-valued feature, else the unique name
    CKString displayString;

    tagFeatureEnum GetFeatureEnum() const;
    CKString const& GetUniqueName() const { return id.GetUniqueName(leafName); }
    CKString GetUniqueNameForDefaults() const;
};

class FeatureEnumIndex final : public DictionaryIndexWithUnique<tagFeatureEnum, FeatureDictionaryEntry> {
public:
    tagFeatureEnum GetKey(FeatureDictionaryEntry const& entry, int keyNumber, bool& more) const override;
};

// The unique name, and the name for defaults where a feature has one.
class FeatureNameIndex final
    : public DictionaryIndexWithUnique<CKString, FeatureDictionaryEntry, CKStringHashTraits> {
public:
    CKString GetKey(FeatureDictionaryEntry const& entry, int keyNumber, bool& more) const override;
};

class FeatureDictionary {
public:
    FeatureDictionary();

    bool Exists(tagFeatureEnum number) const { return FindFeatureRow(number) || byNumber_->Exists(number); }
    bool Exists(CKString const& name) const { return FindFeatureRow(name.View()) || byName_->Exists(name); }

    std::optional<tagFeatureEnum> FindNumber(CKString const& name) const;  // also of "...-default"
    std::optional<tagFeatureEnum> FindNumber(std::string_view name) const;

    // These throw ExceptionUnknownKeyRequest when there is no such feature. Pointers to entries stay good.
    tagFeatureEnum GetNumber(CKString const& name) const;
    FeatureDictionaryEntry const* GetEntry(tagFeatureEnum number) { return Find(number); }

    // The number and the names must be free.
    void AddEntry(FeatureDictionaryEntry entry);
    // Says of a feature that another one has the same values.
    void AddFeatureWithSameValues(tagFeatureEnum feature, tagFeatureEnum other);

private:
    FeatureDictionaryEntry* Find(tagFeatureEnum number);

    RowEntries<FeatureRow, FeatureDictionaryEntry> builtIn_;
    Dictionary<FeatureDictionaryEntry> created_;
    FeatureEnumIndex* byNumber_;
    FeatureNameIndex* byName_;
};

}  // namespace drv
