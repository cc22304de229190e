/*
 * Holds one shared identifier and keeps the specified flag in step with it: the constructor and
 * SetValue derive the flag from the identifier, and assignment copies both. The checked getters
 * run CheckKind and then use the unchecked ones from the header, so a cast is reached only when
 * the kind fits.
 */
#include "datamodel/attributes/optionvalue.h"

#include "base/exception.h"

namespace drv {

// The base is initialised first, so the flag is read from value before it is moved into value_.
// The handle must not be null.
OptionValue::OptionValue(Handle value)
    : AttributeValue(AVTE_OPTION, !IsValUnspecified(*value)), value_(std::move(value)) {}

OptionValue& OptionValue::operator=(OptionValue const& other) {
    if (this == &other) return *this;
    TransactorChange const change(GetTransactor());
    AttributeValue::operator=(other);
    value_ = other.value_;
    return *this;
}

void OptionValue::SetValue(Handle value) {
    TransactorChange const change(GetTransactor());
    value_ = std::move(value);
    // Reads the new value_, so it has to come after the move.
    SetIsSpecified(!IsValUnspecified(*value_));
}

ValueId const& OptionValue::GetValueIdValue() const {
    CheckKind(AttributeId::kValue, "OptionValue::GetValueIdValue");
    return GetValueIdValueStaticCast();
}

ValueId OptionValue::GetValueIdValueIncludeUnspecified() const {
    CheckKind(AttributeId::kValue, "OptionValue::GetValueIdValueIncludeUnspecified");
    // Goes by the flag, not by what is held. The answer is a copy, since the unspecified value is
    // a temporary.
    return IsSpecified() ? GetValueIdValueStaticCast() : ValueId();
}

FeatureId const& OptionValue::GetFeatureIdValue() const {
    CheckKind(AttributeId::kFeature, "OptionValue::GetFeatureIdValue");
    return GetFeatureIdValueStaticCast();
}

SharedPtr<ValueId const> OptionValue::GetValueIdValueAsSharedPtr() const {
    CheckKind(AttributeId::kValue, "OptionValue::GetValueIdValueAsSharedPtr");
    return GetValueIdValueAsSharedPtr(SHARED_PTR_STATIC_CAST);
}

SharedPtr<FeatureId const> OptionValue::GetFeatureIdValueAsSharedPtr() const {
    CheckKind(AttributeId::kFeature, "OptionValue::GetFeatureIdValueAsSharedPtr");
    return GetFeatureIdValueAsSharedPtr(SHARED_PTR_STATIC_CAST);
}

bool OptionValue::IsEqual(AttributeValue const& other) const {
    return other.GetAttributeValueType() == AVTE_OPTION && AttributeValue::operator==(other) &&
           value_ == static_cast<OptionValue const&>(other).value_;
}

bool OptionValue::Assign(AttributeValue const& other) {
    // Nothing has changed when this answers false.
    if (other.GetAttributeValueType() != AVTE_OPTION) return false;
    *this = static_cast<OptionValue const&>(other);
    return true;
}

bool OptionValue::LessThan(AttributeValue const& other) const {
    return other.GetAttributeValueType() == AVTE_OPTION ? *this < static_cast<OptionValue const&>(other)
                                                        : AttributeValue::operator<(other);
}

CKString OptionValue::GetDumpDisplayString(bool verbose) const {
    return AttributeValue::GetDumpDisplayString(verbose) + ": " + value_->GetDumpDisplayString(verbose);
}

bool OptionValue::IsValUnspecified(AttributeId const& value) noexcept {
    // Wildcards of other kinds count as a choice: an option that holds the wildcard feature is
    // specified.
    return value.GetAttributeIdType() == AttributeId::kValue && value.IsWildcard();
}

void OptionValue::CheckKind(AttributeId::AttributeIdEnum kind, char const* function) const {
    if (value_->GetAttributeIdType() != kind) Throw<ExceptionAttributeValueTypeMismatch>(function);
}

}  // namespace drv
