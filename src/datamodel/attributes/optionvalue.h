// The choice of an option setting: a ValueId. In lists of features, a FeatureId.
#pragma once

#include "datamodel/attributes/attributeid.h"
#include "datamodel/attributes/attributevalue.h"

namespace drv {

enum SharedPtrStaticCastEnum { SHARED_PTR_STATIC_CAST };  // for callers that know the kind of what is held

// An option that holds the unspecified value is never specified. All other identifiers make it so.
class OptionValue final : public AttributeValue, public Pooled<PoolId::kOptionValue> {
public:
    static constexpr AttributeValueEnum kSyntax = AVTE_OPTION;
    using Handle = SharedPtr<AttributeId const, AttributeIdCompare>;

    OptionValue() : OptionValue(ValueId()) {}
    // Shares the identifier, or takes over one that comes in an owning pointer.
    explicit OptionValue(Handle value);
    explicit OptionValue(AttributeId const& value) : OptionValue(value.Clone()) {}
    OptionValue(OptionValue const&) = default;
    OptionValue& operator=(OptionValue const& other);

    void SetValue(Handle value);

    AttributeId const& GetValue() const noexcept { return *value_; }
    Handle GetValueAsSharedPtr() const noexcept { return value_; }

    // These throw ExceptionAttributeValueTypeMismatch when an identifier of another kind is held.
    ValueId const& GetValueIdValue() const;
    ValueId GetValueIdValueIncludeUnspecified() const;  // the unspecified value while this isn't specified
    FeatureId const& GetFeatureIdValue() const;
    SharedPtr<ValueId const> GetValueIdValueAsSharedPtr() const;
    SharedPtr<FeatureId const> GetFeatureIdValueAsSharedPtr() const;

    // These don't look.
    ValueId const& GetValueIdValueStaticCast() const noexcept { return static_cast<ValueId const&>(*value_); }
    FeatureId const& GetFeatureIdValueStaticCast() const noexcept {
        return static_cast<FeatureId const&>(*value_);
    }
    SharedPtr<ValueId const> GetValueIdValueAsSharedPtr(SharedPtrStaticCastEnum) const noexcept {
        return value_.StaticCast<ValueId const, SharedPtrCompare>();
    }
    SharedPtr<FeatureId const> GetFeatureIdValueAsSharedPtr(SharedPtrStaticCastEnum) const noexcept {
        return value_.StaticCast<FeatureId const, SharedPtrCompare>();
    }

    bool operator==(OptionValue const& other) const { return IsEqual(other); }
    bool operator<(OptionValue const& other) const { return value_ < other.value_; }

    CKString GetAsVraxString() const override { return value_->GetAsVraxString(); }
    std::unique_ptr<AttributeValue> Clone() const override { return std::make_unique<OptionValue>(*this); }
    bool IsEqual(AttributeValue const& other) const override;
    bool Assign(AttributeValue const& other) override;
    bool LessThan(AttributeValue const& other) const override;
    CKString GetDumpDisplayString(bool verbose) const override;
    bool OkToSetToSpecified() const override { return !IsValUnspecified(*value_); }

private:
    static bool IsValUnspecified(AttributeId const& value) noexcept;
    void CheckKind(AttributeId::AttributeIdEnum kind, char const* function) const;

    Handle value_;  // copies of an option share it: an identifier that is held never changes
};

}  // namespace drv
