// The capabilities of all features as one thread sees them: the built-in ones, and those of features that the
// thread has created itself.
#pragma once

#include "datamodel/attributes/nestedattributeid.h"
#include "datamodel/dictionaries/featuretable.h"
#include "datamodel/dictionaries/rowentries.h"
#include "utilities/dictionary/dictionaryindexwithduplicate.h"
#include "utilities/dictionary/dictionaryindexwithunique.h"

namespace drv {

struct CapabilityDictionaryEntry {
    NestedAttributeId id;
    CKString name;              // "value" for a list-valued capability, else the unique name
    AttributeValueEnum syntax;  // of an element, for a list-valued capability
    VraxSyntax vraxSyntax;
    VraxDefinedFlagEnum vraxDefined;

    CapabilityId const& GetCapabilityId() const {
        return static_cast<CapabilityId const&>(id.GetEffectiveId());
    }
    CKString const& GetUniqueName() const { return id.GetUniqueName(name); }

    friend bool operator==(CapabilityDictionaryEntry const&, CapabilityDictionaryEntry const&) = default;
};

// Keys hold the feature's number in the upper half and the type's in the lower one.
struct CapabilityKeyHashTraits : DictionaryHashTraits<std::int64_t> {
    static CKString GetKeyAsString(std::int64_t key) {
        return KelvoUtilities::SafeFormatString("%.5d%.5d", key >> 32, key);
    }
};

class CapabilityEnumAndTypeIndex final
    : public DictionaryIndexWithUnique<std::int64_t, CapabilityDictionaryEntry, CapabilityKeyHashTraits> {
public:
    static std::int64_t MakeKey(tagFeatureEnum feature, CapabilityTypeEnum type) {
        return std::int64_t{feature} << 32 | static_cast<std::uint32_t>(type);
    }
    std::int64_t GetKey(CapabilityDictionaryEntry const& entry, int keyNumber, bool& more) const override;
};

class CapabilityNameIndex final
    : public DictionaryIndexWithUnique<CKString, CapabilityDictionaryEntry, CKStringHashTraits> {
public:
    CKString GetKey(CapabilityDictionaryEntry const& entry, int keyNumber, bool& more) const override;
};

class CapabilityEnumIndex final
    : public DictionaryIndexWithDuplicate<tagFeatureEnum, CapabilityDictionaryEntry> {
public:
    tagFeatureEnum GetKey(CapabilityDictionaryEntry const& entry, int keyNumber, bool& more) const override;
};

class CapabilityDictionary {
public:
    CapabilityDictionary();

    bool Exists(tagFeatureEnum feature, CapabilityTypeEnum type) const;
    bool Exists(CKString const& name) const;

    // Pointers to entries stay good. These throw ExceptionUnknownKeyRequest when there is no such capability.
    CapabilityDictionaryEntry const* GetEntry(tagFeatureEnum feature, CapabilityTypeEnum type);
    CapabilityDictionaryEntry const* GetEntry(CKString const& name);

    std::vector<CapabilityTypeEnum> GetTypes(tagFeatureEnum feature) const;  // in the order of adding

    // Adds the capabilities that a feature of this syntax has and the dictionary lacks. With `create` clear
    // nothing is added; each then gives a line of source text.
    void EnsureCapabilityIdsExistForFeature(FeatureId const& feature, bool create,
                                            std::vector<CKString>& lines);

private:
    RowEntries<CapabilityRow, CapabilityDictionaryEntry> builtIn_;
    Dictionary<CapabilityDictionaryEntry> created_;
    CapabilityEnumAndTypeIndex* byFeatureAndType_;
    CapabilityNameIndex* byName_;
    CapabilityEnumIndex* byFeature_;
};

}  // namespace drv
