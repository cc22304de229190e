// The names of everything in the settings model. An identifier is a small value that holds only numbers:
//
//   FeatureId           a setting, such as media size
//   CapabilityId        what is said about a setting: its supported values, its range ...
//   ValueId             one choice of a setting
//   ListOfValuesItemId  the position of one element in a list-valued setting
//
// Everything else about them (names, syntaxes, policies) stands in the dictionaries of the thread that asks
// for it, so an identifier can be handed to another thread. What a thread has created itself is known to no
// other.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "base/ckstring.h"
#include "base/sharedptr.h"
#include "datamodel/attributes/datamodelids.h"
#include "datamodel/attributes/vraxsyntax.h"
#include "utilities/pooled.h"

namespace drv {

class CapabilityDictionary;
class FeatureDictionary;
class FeatureIdList;
class ListOfValuesItemId;
class NestedAttributeId;
class ValueDictionary;
struct CapabilityDictionaryEntry;
struct FeatureDictionaryEntry;
struct NewFeature;
struct ValueDictionaryEntry;

// Base of the identifiers. The kind, fixed at construction, tells which derived class stands
// behind a reference, so comparisons can cast down without run-time type information. Clone,
// IsEqual and LessThan are virtual, so that handles and containers can hold mixed kinds without
// knowing the derived classes.
class AttributeId {
public:
    // The numbers set the order between kinds: features stand before capabilities, then list
    // items, then values. Renumbering them changes the order of sorted containers that mix kinds.
    enum AttributeIdEnum : std::int32_t { kFeature = 1, kCapability, kListOfValuesItem, kValue };

    virtual ~AttributeId() = default;
    virtual bool IsDynamicallyGeneratedAttributeId() const = 0;
    // True when the identifier as a whole is a wildcard, while ContainsWildcard is content with
    // one part. The two differ for capabilities: for a given feature with CAPTYPE_ANY the first
    // says false and the second true.
    virtual bool IsWildcard() const = 0;
    virtual bool ContainsWildcard() const = 0;
    // Not unique across kinds: feature 5 and value 5 both give 5. Who has to tell them apart must
    // add the kind.
    virtual std::uint32_t GetValueForChecksum() const = 0;
    virtual CKString GetAsVraxString() const = 0;
    virtual std::unique_ptr<AttributeId> Clone() const = 0;
    virtual bool IsEqual(AttributeId const& other) const = 0;
    // A wildcard on either side matches. IsEqualWithWildcardsOnlyOnRight accepts one in the
    // argument alone, so swapping the operands can change its answer. Both need equal kinds: the
    // wildcard feature doesn't match a capability.
    virtual bool IsEqualWithWildcards(AttributeId const& other) const = 0;
    virtual bool IsEqualWithWildcardsOnlyOnRight(AttributeId const& other) const = 0;
    virtual bool LessThan(AttributeId const& other) const = 0;  // by kind, then by number
    virtual CKString GetDumpDisplayString(bool verbose) const;
    void Dump() const {}

    AttributeIdEnum GetAttributeIdType() const noexcept { return kind_; }
    // Compares the kinds alone: through base references features 5 and 7 are equal here, and
    // IsEqual is what looks at the numbers. The derived identifiers hide this operator with their
    // own, and the static type decides which one is taken.
    bool operator==(AttributeId const& other) const noexcept { return kind_ == other.kind_; }
    // Two features are equivalent here whatever their numbers, so a sorted container of base
    // pointers needs LessThan, as in the comparators below.
    bool operator<(AttributeId const& other) const noexcept { return kind_ < other.kind_; }

    static CKString GetDebugDisplayString(AttributeIdEnum kind);
    CKString GetTypeDebugDisplayString() const { return GetDebugDisplayString(kind_); }

    // A copy of this identifier; for a list item, the item held by `item` instead, which is then emptied:
    // one item number replaces only the first list item that it is offered to.
    std::unique_ptr<AttributeId> ResolveToSpecificAttributeId(SharedPtr<ListOfValuesItemId>& item) const;

protected:
    explicit AttributeId(AttributeIdEnum kind) noexcept : kind_(kind) {}
    AttributeId(AttributeId const&) = default;
    // Written out because the const kind_ would otherwise delete assignment for the derived
    // classes. Between two objects of one final class the kinds agree, so there is nothing to
    // copy.
    AttributeId& operator=(AttributeId const&) noexcept { return *this; }  // an identifier keeps its kind

private:
    AttributeIdEnum const kind_;
};

// Orders and compares handles by what IsEqual and LessThan of the identifiers say.
struct AttributeIdCompare {
    // Goes through the virtual functions, so two clones of one identifier are equal although their
    // addresses differ.
    static bool Equal(AttributeId const& left, AttributeId const& right) { return left.IsEqual(right); }
    static bool Less(AttributeId const& left, AttributeId const& right) { return left.LessThan(right); }
};
// For containers of bare pointers: the order is that of the identifiers pointed to, so a set keeps
// one of two pointers to equal identifiers. The pointers must not be null, and an identifier must
// not change its number while such a container holds it.
struct AttributeIdPointerLessThanComparator {
    bool operator()(AttributeId const* left, AttributeId const* right) const {
        return left->LessThan(*right);
    }
};
// Fits the comparator above: where neither of two identifiers is less than the other, this one
// calls them equal. It needs non-null pointers as well.
struct AttributeIdPointerEqualToComparator {
    bool operator()(AttributeId const* left, AttributeId const* right) const { return left->IsEqual(*right); }
};

// What names a setting: a feature or one of its capabilities.
class SettingId : public AttributeId {
public:
    // A capability answers with the feature that it describes, so a setting leads to its feature
    // without a cast.
    virtual tagFeatureEnum GetFeatureEnum() const = 0;
    // The identifier in the dictionary's entry: of the container, if there is one.
    virtual AttributeId const& GetAttributeId() const = 0;
    virtual AttributeValueEnum GetSyntax() const = 0;  // of one element, for a list-valued setting
    virtual NestedAttributeId const& GetNestedAttributeId() const = 0;
    virtual CKString GetUniqueName() const = 0;
    virtual AttributeValueEnum GetUniqueSyntax() const = 0;  // of the setting as a whole
    virtual VraxDefinedFlagEnum GetVraxDefinedFlagEnum() const = 0;
    virtual VraxSyntax GetVraxSyntax() const = 0;
    // Keeps the static type, so the copy can be used as a setting without a cast. Clone builds on
    // it.
    virtual std::unique_ptr<SettingId> CloneSettingId() const = 0;

    // Final, so a derived setting supplies CloneSettingId alone and the two ways of copying can't
    // differ. The pointer converts to the base, whose virtual destructor deletes the whole object.
    std::unique_ptr<AttributeId> Clone() const final { return CloneSettingId(); }
    // The text of a setting is its unique name. That is read from the dictionary, so a setting
    // without an entry throws here.
    CKString GetAsVraxString() const final { return GetUniqueName(); }
    // Tests the syntax of an element, not of the whole: for a list of attribute lists
    // AVTE_LISTOFVALUES is refused and AVTE_LISTOFATTRIBUTES accepted.
    bool IsValidSyntax(AttributeValueEnum syntax) const { return GetSyntax() == syntax; }
    // Needs both answers: the outer syntax tells that there is a list, the inner one what its
    // elements are. A list of simple values passes the first test and fails the second.
    bool IsListOfValuesOfListOfAttributes() const {
        return GetUniqueSyntax() == AVTE_LISTOFVALUES && GetSyntax() == AVTE_LISTOFATTRIBUTES;
    }

protected:
    using AttributeId::AttributeId;
};

// Making one from a number checks nothing, so a FeatureId can exist without an entry in the
// dictionary. DoesFeatureIdExist tells beforehand whether this thread has one.
class FeatureId final : public SettingId, public Pooled<PoolId::kFeatureId> {
public:
    // Makes the wildcard, not an empty identifier: a default FeatureId matches whatever feature it
    // is compared with when wildcards count.
    FeatureId() noexcept : FeatureId(kAnyFeature) {}
    // Implicit, so a bare feature number can stand where a FeatureId is wanted;
    // CapabilityId::GetFeatureId relies on it to return its number.
    FeatureId(tagFeatureEnum feature) noexcept : SettingId(kFeature), feature_(feature) {}
    explicit FeatureId(CKString const& uniqueName);  // also "...-default"; throws ExceptionUnknownKeyRequest
    FeatureId(FeatureId const&) = default;
    FeatureId& operator=(FeatureId const& other) noexcept {
        feature_ = other.feature_;
        return *this;
    }

    bool operator==(FeatureId const& other) const noexcept { return feature_ == other.feature_; }
    bool operator<(FeatureId const& other) const noexcept { return feature_ < other.feature_; }

    bool IsDynamicallyGeneratedAttributeId() const override;
    bool IsWildcard() const override { return feature_ == kAnyFeature; }
    bool ContainsWildcard() const override { return feature_ == kAnyFeature; }
    std::uint32_t GetValueForChecksum() const override { return static_cast<std::uint32_t>(feature_); }
    bool IsEqual(AttributeId const& other) const override;
    bool IsEqualWithWildcards(AttributeId const& other) const override;
    bool IsEqualWithWildcardsOnlyOnRight(AttributeId const& other) const override;
    bool LessThan(AttributeId const& other) const override;
    CKString GetDumpDisplayString(bool verbose) const override;

    tagFeatureEnum GetFeatureEnum() const override { return feature_; }

    // All that follows up to the statics reads the dictionary's entry, and throws
    // ExceptionUnknownKeyRequest when there is none.
    AttributeId const& GetAttributeId() const override;
    AttributeValueEnum GetSyntax() const override;
    NestedAttributeId const& GetNestedAttributeId() const override;
    CKString GetUniqueName() const override;
    AttributeValueEnum GetUniqueSyntax() const override;
    VraxDefinedFlagEnum GetVraxDefinedFlagEnum() const override;
    VraxSyntax GetVraxSyntax() const override;
    std::unique_ptr<SettingId> CloneSettingId() const override { return std::make_unique<FeatureId>(*this); }

    CKString GetUniqueNameForDefaults() const;
    CKString GetFeatureLeafName() const;
    CKString GetDisplayString() const;
    FeatureIdList const& GetFeaturesWithSameValues() const;

    DataModelModeEnum GetMode() const;
    CapabilitySourceEnum GetCapabilitySourceEnum() const;
    RequiredPolicyEnum GetRequiredPolicyEnum() const;
    ImmutablePolicyEnum GetImmutablePolicyEnum() const;
    StatusFlagEnum GetStatusFlagEnum() const;
    KpifParticipationEnum GetKpifParticipationEnum() const;
    CodeDrivenFlagEnum GetCodeDrivenFlagEnum() const;
    DevmodeParticipationEnum GetDevmodeParticipationEnum() const;
    SavedSettingsParticipationEnum GetSavedSettingsParticipationEnum() const;
    DefaultSettingsParticipationEnum GetDefaultSettingsParticipationEnum() const;
    DriverDefaultsParticipationEnum GetDriverDefaultsParticipationEnum() const;
    StockListParticipateEnum GetStockListParticipateEnum() const;
    CapabilitiesValidationPolicyEnum GetCapabilitiesValidationPolicyEnum() const;
    StateOnlyFlagEnum GetStateOnlyFlagEnum() const;
    ParentTypeEnum GetParentTypeEnum() const;
    XxxDefaultFlagEnum GetXxxDefaultFlagEnum() const;

    bool AreDynamicallyGeneratedValuesAllowed() const;
    // For a list-valued feature this is the syntax of one element, since GetSyntax looks inside
    // the list.
    AttributeValueEnum GetDynamicallyGeneratedValueSyntax() const { return GetSyntax(); }
    // Whatever differs from E_NOT_A_PARENT counts, so a Vrax context feature is a parent here too;
    // IsVraxContextFeature sets it apart.
    bool IsParentFeature() const { return GetParentTypeEnum() != E_NOT_A_PARENT; }
    bool IsContextParentFeature() const { return IsParentFeature(); }
    bool IsVraxContextFeature() const { return GetParentTypeEnum() == E_VRAX_XXX_CONTEXT_PARENT; }

    // A parent feature may have a companion, the context feature, named like it with "-context" behind.
    CKString GetUniqueNameForVraxContextFeatureCorrespondingToThisFeature() const;
    CKString GetUniqueNameForFeatureCorrespondingToThisVraxContextFeature() const;
    std::unique_ptr<FeatureId> TryToGetCorrespondingContextFeature() const;                     // or null
    std::unique_ptr<FeatureId> TryToGetParentFeatureCorrespondingToThisContextFeature() const;  // or null

    // One object per thread, for the numbers that CoreDllPerThreadStorage lists. For every other number it
    // answers the job feature: make such a FeatureId by value.
    static FeatureId const& GetConstantFeatureId(tagFeatureEnum feature);
    // An unknown name gives an empty optional here and an exception in the constructor that takes
    // a name, so this one suits names that may not exist.
    static std::optional<FeatureId> Find(CKString const& uniqueName);  // nothing for an unknown name
    static std::optional<FeatureId> Find(std::string_view uniqueName);
    static bool DoesFeatureIdExist(CKString const& uniqueName);
    static bool DoesFeatureIdExist(tagFeatureEnum feature);
    static bool IsDeprecatedFeature(tagFeatureEnum feature);
    static CKString GetVraxContextFeatureSuffix() { return "-context"; }
    static CKString GetFeatureEnumDumpString(tagFeatureEnum, bool) { return {}; }
    static CKString GetVraxDisplayStringForFeatureList(std::vector<FeatureId> const& features);
    static CKString GetVectorOfFeaturesDumpDisplayString(std::vector<FeatureId> const& features);

    // Adds a feature to this thread's dictionary; a parent feature brings its context feature with it. A name
    // or number that exists throws ExceptionDuplicateDictionaryIndexEntry, and nothing is added.
    static FeatureId CreateNewFeature(NewFeature const& feature);

    // The enumerators' own names, or "UNKNOWN!".
    static CKString GetDebugDisplayStringForMode(DataModelModeEnum value) { return GetDebugName(value); }
    static CKString GetDebugDisplayStringForCapabilitySource(CapabilitySourceEnum value) {
        return GetDebugName(value);
    }
    static CKString GetDebugDisplayStringForVraxDefinedFlag(VraxDefinedFlagEnum value) {
        return GetDebugName(value);
    }
    static CKString GetDebugDisplayStringForRequired(RequiredPolicyEnum value) { return GetDebugName(value); }
    static CKString GetDebugDisplayStringForMutability(ImmutablePolicyEnum value) {
        return GetDebugName(value);
    }
    static CKString GetDebugDisplayStringForStatus(StatusFlagEnum value) { return GetDebugName(value); }
    static CKString GetDebugDisplayStringForKpifCapable(KpifParticipationEnum value) {
        return GetDebugName(value);
    }
    static CKString GetDebugDisplayStringForCodeDriven(CodeDrivenFlagEnum value) {
        return GetDebugName(value);
    }
    static CKString GetDebugDisplayStringForDevModeParticipation(DevmodeParticipationEnum value) {
        return GetDebugName(value);
    }
    static CKString GetDebugDisplayStringForSavedSettingsParticipation(SavedSettingsParticipationEnum value) {
        return GetDebugName(value);
    }
    static CKString GetDebugDisplayStringForDefaultSettingsParticipation(
        DefaultSettingsParticipationEnum value) {
        return GetDebugName(value);
    }
    static CKString GetDebugDisplayStringForDriverDefaults(DriverDefaultsParticipationEnum value) {
        return GetDebugName(value);
    }
    static CKString GetDebugDisplayStringForStockListParticipate(StockListParticipateEnum value) {
        return GetDebugName(value);
    }
    static CKString GetDebugDisplayStringForValidateCapabilities(CapabilitiesValidationPolicyEnum value) {
        return GetDebugName(value);
    }
    static CKString GetDebugDisplayStringForKindOfFeature(StateOnlyFlagEnum value) {
        return GetDebugName(value);
    }
    static CKString GetDebugDisplayStringForParentType(ParentTypeEnum value) { return GetDebugName(value); }
    static CKString GetDebugDisplayStringForDefaultName(XxxDefaultFlagEnum value) {
        return GetDebugName(value);
    }

private:
    friend class CapabilityDictionary;
    friend class ValueId;

    static FeatureDictionary& GetFeatureDictionaryInstance();
    static tagFeatureEnum GenerateUniqueFeatureEnum(bool isPrivate);
    void ShareValuesWithANewFeature(FeatureId const& newFeature) const;
    FeatureDictionaryEntry const& GetEntry() const;

    // Holds kAnyFeature for the wildcard and kJobFeature for the job level. Other numbers need an
    // entry in the dictionary before a name or a policy can be read.
    tagFeatureEnum feature_;
};

// A feature number together with a capability type, either of which can be a wildcard by itself.
// Name, syntax and the rest belong to the pair: a feature may exist without having a given
// capability, and then the calls that read the entry throw.
class CapabilityId final : public SettingId, public Pooled<PoolId::kCapabilityId> {
public:
    CapabilityId() noexcept : CapabilityId(kAnyFeature, CAPTYPE_ANY) {}
    CapabilityId(tagFeatureEnum feature, CapabilityTypeEnum type) noexcept
        : SettingId(kCapability), feature_(feature), type_(type) {}
    CapabilityId(CKString const& featureName, CKString const& typeKeyword);
    explicit CapabilityId(CKString const& uniqueName);
    CapabilityId(CapabilityId const&) = default;
    CapabilityId& operator=(CapabilityId const& other) noexcept {
        feature_ = other.feature_;
        type_ = other.type_;
        return *this;
    }

    bool operator==(CapabilityId const& other) const noexcept {
        return feature_ == other.feature_ && type_ == other.type_;
    }
    bool operator<(CapabilityId const& other) const noexcept {
        // The feature decides first, so the capabilities of one feature stand together: feature 5
        // with type 9 comes before feature 6 with type 1.
        return feature_ != other.feature_ ? feature_ < other.feature_ : type_ < other.type_;
    }

    bool IsDynamicallyGeneratedAttributeId() const override {
        // Asks the feature: a capability counts as made at run time when its feature was, whatever
        // its type.
        return GetFeatureId().IsDynamicallyGeneratedAttributeId();
    }
    bool IsWildcard() const override { return feature_ == kAnyFeature && type_ == CAPTYPE_ANY; }
    bool ContainsWildcard() const override { return feature_ == kAnyFeature || type_ == CAPTYPE_ANY; }
    std::uint32_t GetValueForChecksum() const override {
        // Puts the type above the lower 16 bits: type 2 of feature 5 gives 131072 + 5 = 131077. A
        // feature number above 65535 reaches into the bits of the type, so the result serves a
        // checksum and is no unique key.
        return (static_cast<std::uint32_t>(type_) << 16) + static_cast<std::uint32_t>(feature_);
    }
    bool IsEqual(AttributeId const& other) const override;
    bool IsEqualWithWildcards(AttributeId const& other) const override;
    bool IsEqualWithWildcardsOnlyOnRight(AttributeId const& other) const override;
    bool LessThan(AttributeId const& other) const override;
    CKString GetDumpDisplayString(bool verbose) const override;

    tagFeatureEnum GetFeatureEnum() const override { return feature_; }
    // Made from the number on the spot and returned by value, so it stays valid after the
    // capability is gone.
    FeatureId GetFeatureId() const noexcept { return feature_; }
    CapabilityTypeEnum GetCapabilityTypeEnum() const noexcept { return type_; }
    CKString GetCapabilityTypeString() const;  // the schema's keyword, or "UNKNOWN!"
    static CKString GetCapTypeDebugDisplayString(CapabilityTypeEnum type) { return GetDebugName(type); }

    // These read the dictionary's entry, and throw ExceptionUnknownKeyRequest when there is none.
    AttributeId const& GetAttributeId() const override;
    AttributeValueEnum GetSyntax() const override;
    NestedAttributeId const& GetNestedAttributeId() const override;
    CKString GetUniqueName() const override;
    AttributeValueEnum GetUniqueSyntax() const override;
    VraxDefinedFlagEnum GetVraxDefinedFlagEnum() const override;
    VraxSyntax GetVraxSyntax() const override;
    std::unique_ptr<SettingId> CloneSettingId() const override {
        return std::make_unique<CapabilityId>(*this);
    }

    // As FeatureId::GetConstantFeatureId: only for the pairs that CoreDllPerThreadStorage lists.
    static CapabilityId const& GetConstantCapabilityId(tagFeatureEnum feature, CapabilityTypeEnum type);
    static bool DoesCapabilityIdExist(FeatureId const& feature, CapabilityTypeEnum type);
    static bool DoesCapabilityIdExist(CKString const& uniqueName);
    static std::optional<CapabilityId> Find(std::string_view uniqueName);  // nothing for an unknown name
    static void EnsureCapabilityIdsExistForFeature(FeatureId const& feature);
    static std::vector<CapabilityTypeEnum> GetCapabilityTypes(tagFeatureEnum feature);

private:
    static CapabilityDictionary& GetCapabilityDictionaryInstance();
    static CapabilityTypeEnum GetCapabilityTypeFromString(CKString const& keyword);
    CapabilityDictionaryEntry const& GetEntry() const;

    tagFeatureEnum feature_;
    CapabilityTypeEnum type_;
};

// One choice of a setting, held as a number. The number doesn't tell the feature; which features
// have the value stands in the dictionary, and several may share it. That is why a lookup by name
// needs a feature as well, while a lookup by number doesn't.
class ValueId final : public AttributeId, public Pooled<PoolId::kValueId> {
public:
    // kUnspecified is the wildcard of values: a default ValueId matches whatever value it meets
    // when wildcards count, yet under IsEqual it equals just another unspecified one.
    ValueId() noexcept : ValueId(kUnspecified) {}
    ValueId(tagValueEnum value) noexcept : AttributeId(kValue), value_(value) {}
    ValueId(FeatureId const& feature, CKString const& valueName);  // throws ExceptionUnknownKeyRequest
    ValueId(ValueId const&) = default;
    ValueId& operator=(ValueId const& other) noexcept {
        value_ = other.value_;
        return *this;
    }

    bool operator==(ValueId const& other) const noexcept { return value_ == other.value_; }
    // Orders by number, not by name or display text, so the place of a value made at run time
    // depends on the number it got.
    bool operator<(ValueId const& other) const noexcept { return value_ < other.value_; }

    bool IsDynamicallyGeneratedAttributeId() const override;
    bool IsWildcard() const override { return value_ == kUnspecified; }
    bool ContainsWildcard() const override { return value_ == kUnspecified; }
    std::uint32_t GetValueForChecksum() const override { return static_cast<std::uint32_t>(value_); }
    CKString GetAsVraxString() const override;  // empty for the unspecified value
    std::unique_ptr<AttributeId> Clone() const override { return std::make_unique<ValueId>(*this); }
    bool IsEqual(AttributeId const& other) const override;
    bool IsEqualWithWildcards(AttributeId const& other) const override;
    bool IsEqualWithWildcardsOnlyOnRight(AttributeId const& other) const override;
    bool LessThan(AttributeId const& other) const override;
    CKString GetDumpDisplayString(bool verbose) const override;

    tagValueEnum GetValueEnum() const noexcept { return value_; }

    // These read the dictionary's entry, and throw ExceptionUnknownKeyRequest when there is none.
    AttributeValueEnum GetSyntax() const;
    CKString GetValueName() const;
    CKString GetDisplayString() const;
    FeatureIdList const& GetAssociatedFeatures() const;
    bool IsAssociatedWithThisFeature(FeatureId const& feature) const;
    bool IsAssociatedWithAnyFeature() const;  // the value belongs to every feature
    // Const because the text belongs to the dictionary's entry. The identifier holds just its
    // number, so equal ValueIds in one thread share the text.
    void ChangeAssociatedDisplayString(CKString const& displayString) const;

    static std::optional<ValueId> Find(FeatureId const& feature, CKString const& valueName);  // as above
    static std::optional<ValueId> Find(FeatureId const& feature, std::string_view valueName);
    static bool DoesValueIdExist(FeatureId const& feature, CKString const& valueName);
    static bool DoesValueIdExist(tagValueEnum value);
    static CKString GetValueEnumDumpString(tagValueEnum) { return {}; }
    static CKString GetVraxDisplayStringForValueList(std::vector<ValueId> const& values);
    static CKString GetVectorOfValuesDumpDisplayString(std::vector<ValueId> const& values);

    // Adds a value to this thread's dictionary. `number` kUnspecified asks for a new number. A name that the
    // feature has, or a number that exists, throws ExceptionDuplicateDictionaryIndexEntry.
    static ValueId CreateNewValue(FeatureId const& feature, CKString const& valueName,
                                  tagValueEnum number = kUnspecified);
    static ValueId CreateNewValue(FeatureId const& feature, CKString const& valueName,
                                  CKString const& displayString, tagValueEnum number = kUnspecified);
    // The feature's value of that name; made when it is missing and the feature takes new values.
    static ValueId GetValueIdForStringValue(FeatureId const& feature, CKString const& valueName);
    static ValueId GetValueIdForStringValue(FeatureId const& feature, CKString const& valueName,
                                            CKString const& displayString);
    static void ShareValuesBetweenTheseFeatures(FeatureId const& first, FeatureId const& second);

private:
    friend class FeatureId;

    static ValueDictionary& GetValueDictionaryInstance();
    static tagValueEnum GenerateUniqueValueEnum();
    static ValueId CreateNewValueHelper(FeatureId const& feature, CKString const& valueName,
                                        CKString const* displayString, tagValueEnum number);
    static ValueId GetValueIdForStringValueHelper(FeatureId const& feature, CKString const& valueName,
                                                  CKString const* displayString);
    ValueDictionaryEntry const& GetEntry() const;

    // kUnspecified has two roles: it is the wildcard, and in CreateNewValue it asks for a new
    // number. So it can't be used there to request an entry under that very number.
    tagValueEnum value_;
};

// The position of one element in a list. It needs no dictionary, since text, checksum and
// comparisons are made from what stands here. No index is a wildcard, so both comparisons with
// wildcards come down to plain equality.
class ListOfValuesItemId final : public AttributeId, public Pooled<PoolId::kListOfValuesItemId> {
public:
    // Explicit, so a plain number isn't taken for a position unasked, whereas FeatureId and
    // ValueId do convert from their enumerations.
    explicit ListOfValuesItemId(std::uint32_t index = 0) noexcept
        : AttributeId(kListOfValuesItem), index_(index) {}
    ListOfValuesItemId(ListOfValuesItemId const&) = default;
    ListOfValuesItemId& operator=(ListOfValuesItemId const& other) noexcept {
        index_ = other.index_;
        return *this;
    }

    std::uint32_t GetItemIndex() const noexcept { return index_; }
    // Changes this object in place, which shows through every handle that shares it and can upset
    // a container sorted by it. Attribute::SetItemIndex therefore puts a clone into its node and
    // leaves the old identifier alone.
    void SetItemIndex(std::uint32_t index) noexcept { index_ = index; }
    bool operator==(ListOfValuesItemId const& other) const noexcept { return index_ == other.index_; }
    bool operator<(ListOfValuesItemId const& other) const noexcept { return index_ < other.index_; }

    bool IsDynamicallyGeneratedAttributeId() const override { return false; }
    bool IsWildcard() const override { return false; }
    bool ContainsWildcard() const override { return false; }
    // Leaves the lowest 12 bits zero: index 3 gives 12288. Bits shifted beyond the 32nd are
    // dropped, so index 1048576 gives 0, as index 0 does.
    std::uint32_t GetValueForChecksum() const override { return index_ << 12; }
    // The same word for each position, so the elements of a list can't be told apart by this text.
    CKString GetAsVraxString() const override { return "value"; }
    std::unique_ptr<AttributeId> Clone() const override {
        return std::make_unique<ListOfValuesItemId>(*this);
    }
    bool IsEqual(AttributeId const& other) const override;
    bool IsEqualWithWildcards(AttributeId const& other) const override { return IsEqual(other); }
    bool IsEqualWithWildcardsOnlyOnRight(AttributeId const& other) const override { return IsEqual(other); }
    bool LessThan(AttributeId const& other) const override;
    CKString GetDumpDisplayString(bool verbose) const override;

private:
    std::uint32_t index_;
};

}  // namespace drv
