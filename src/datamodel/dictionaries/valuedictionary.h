// The values of option settings as one thread sees them: the built-in ones, and those that the thread has
// created itself.
#pragma once

#include "datamodel/attributes/featureidlist.h"
#include "datamodel/dictionaries/rowentries.h"
#include "datamodel/dictionaries/valuetable.h"
#include "utilities/dictionary/dictionaryindexwithduplicate.h"
#include "utilities/dictionary/dictionaryindexwithunique.h"
#include "utilities/pooled.h"

namespace drv {

struct ValueDictionaryEntry final : Pooled<PoolId::kValueDictionaryEntry> {
    ValueDictionaryEntry(tagValueEnum number, FeatureIdList const& features, AttributeValueEnum syntax,
                         CKString const& name, CKString const& displayString)
        : number(number), features(features), syntax(syntax), name(name), displayString(displayString) {}

    tagValueEnum number;
    FeatureIdList features;  // that offer the value; the wildcard feature stands for all
    AttributeValueEnum syntax;
    CKString name;  // unique among the values of a feature
    CKString displayString;

    friend bool operator==(ValueDictionaryEntry const& left, ValueDictionaryEntry const& right);
};

class ValueEnumIndex final : public DictionaryIndexWithUnique<tagValueEnum, ValueDictionaryEntry> {
public:
    tagValueEnum GetKey(ValueDictionaryEntry const& entry, int keyNumber, bool& more) const override;
};

// A value's name means nothing without a feature that offers the value.
struct NameOfFeaturesValue {
    tagFeatureEnum feature;
    CKString name;

    friend bool operator==(NameOfFeaturesValue const&, NameOfFeaturesValue const&) = default;
};

struct NameOfFeaturesValueHashTraits {
    struct Hash {
        std::size_t operator()(NameOfFeaturesValue const& key) const {
            return key.name.GetHashValue() +
                   std::size_t{0x9e3779b1} * static_cast<std::uint32_t>(key.feature);
        }
    };
    using Equal = std::equal_to<NameOfFeaturesValue>;
    static CKString GetKeyAsString(NameOfFeaturesValue const& key) {
        return KelvoUtilities::SafeFormatString("%.5d%s", key.feature, key.name);
    }
};

// One key for each feature that offers the value.
class ValueNameIndex final : public DictionaryIndexWithUnique<NameOfFeaturesValue, ValueDictionaryEntry,
                                                              NameOfFeaturesValueHashTraits> {
public:
    NameOfFeaturesValue GetKey(ValueDictionaryEntry const& entry, int keyNumber, bool& more) const override;
};

// One key for each feature that offers the value.
class ValueFeatureEnumIndex final
    : public DictionaryIndexWithDuplicate<tagFeatureEnum, ValueDictionaryEntry> {
public:
    tagFeatureEnum GetKey(ValueDictionaryEntry const& entry, int keyNumber, bool& more) const override;
};

class ValueDictionary {
public:
    ValueDictionary();

    bool Exists(tagValueEnum number) const { return FindValueRow(number) || byNumber_->Exists(number); }
    bool Exists(tagFeatureEnum feature, CKString const& name) const {
        return FindNumber(feature, name).has_value();
    }
    std::optional<tagValueEnum> FindNumber(tagFeatureEnum feature, CKString const& name) const;
    std::optional<tagValueEnum> FindNumber(tagFeatureEnum feature, std::string_view name) const;

    // These throw ExceptionUnknownKeyRequest when there is no such value. Pointers to entries stay good.
    tagValueEnum GetNumber(tagFeatureEnum feature, CKString const& name) const;
    ValueDictionaryEntry const* GetEntry(tagValueEnum number) { return Find(number); }
    std::vector<ValueDictionaryEntry const*> GetEntries(tagFeatureEnum feature);

    // The number, and the name among the values of each of the features, must be free.
    void AddEntry(std::unique_ptr<ValueDictionaryEntry> entry) { created_.AddEntry(std::move(entry)); }
    void SetDisplayString(ValueDictionaryEntry const& entry, CKString const& displayString);
    // Does nothing when the feature has a value of that name.
    void AddFeature(ValueDictionaryEntry const& entry, FeatureId const& feature);

private:
    ValueDictionaryEntry* Find(tagValueEnum number);

    RowEntries<ValueRow, ValueDictionaryEntry> builtIn_;
    Dictionary<ValueDictionaryEntry> created_;
    ValueEnumIndex* byNumber_;
    // These also hold built-in values that other features have joined, under those features.
    ValueNameIndex* byName_;
    ValueFeatureEnumIndex* byFeature_;
};

}  // namespace drv
