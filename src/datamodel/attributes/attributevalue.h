// What a setting holds: an option, a number, a text, a list ... Every setting, default and capability of the
// model has a value. It belongs to one Attribute, the node that puts it under an identifier, and tells that
// node of every change. Values belong to the thread that made them.
//
// A value that is not specified is a place-holder: the setting exists, but nobody has set it.
#pragma once

#include <memory>

#include "base/ckstring.h"
#include "datamodel/attributes/datamodelids.h"
#include "datamodel/attributes/transactor.h"
#include "utilities/pooled.h"

namespace drv {

class ListValue;

class AttributeValue {
public:
    virtual ~AttributeValue() = default;
    virtual bool IsList() const { return false; }
    virtual CKString GetAsVraxString() const = 0;  // the text of the attribute schema; empty for lists
    // The node that holds the value, or null when it leaves one. The node is not owned.
    virtual void ProcessTransactorChange(Transactor* transactor) { transactor_ = transactor; }
    virtual std::unique_ptr<AttributeValue> Clone() const = 0;
    virtual std::unique_ptr<AttributeValue> ShallowClone() const { return Clone(); }  // see ListValue
    virtual bool IsEqual(AttributeValue const& other) const = 0;  // in kind, content and specified flag
    virtual bool Assign(AttributeValue const& other) = 0;         // false, with nothing changed: another kind
    virtual bool LessThan(AttributeValue const& other) const = 0;  // by kind, then by content
    virtual CKString GetDumpDisplayString(bool verbose) const;
    void Dump(bool) const {}
    virtual bool OkToSetToSpecified() const { return true; }

    AttributeValueEnum GetAttributeValueType() const noexcept { return type_; }
    bool IsSpecified() const noexcept { return isSpecified_; }
    void SetIsSpecified(bool isSpecified);  // does nothing when the value can't be specified
    Transactor* GetTransactor() const noexcept { return transactor_; }

    // Throws ExceptionAttributeValueTypeMismatch when this is no list.
    ListValue& GetListValue();
    ListValue const& GetListValue() const;

    static CKString GetDebugDisplayString(AttributeValueEnum type) { return GetDebugName(type); }
    CKString GetTypeDebugDisplayString() const { return GetDebugDisplayString(type_); }

protected:
    AttributeValue(AttributeValueEnum type, bool isSpecified) noexcept
        : type_(type), isSpecified_(isSpecified) {}
    AttributeValue(AttributeValue const& other) noexcept
        : AttributeValue(other.type_, other.isSpecified_) {}  // no node holds the copy
    AttributeValue& operator=(AttributeValue const& other) noexcept {
        isSpecified_ = other.isSpecified_;
        return *this;
    }
    bool operator==(AttributeValue const& other) const noexcept { return isSpecified_ == other.isSpecified_; }
    bool operator<(AttributeValue const& other) const noexcept { return type_ < other.type_; }

private:
    AttributeValueEnum const type_;
    bool isSpecified_;
    Transactor* transactor_ = nullptr;
};

// Orders values, or handles on them.
struct AttributeValueLessComparison {
    bool operator()(AttributeValue const& left, AttributeValue const& right) const {
        return left.LessThan(right);
    }
    template <class Handle>
        requires requires(Handle const& handle) { handle->LessThan(*handle); }
    bool operator()(Handle const& left, Handle const& right) const {
        return left->LessThan(*right);
    }
};

}  // namespace drv
