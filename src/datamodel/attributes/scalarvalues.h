// The values that hold plain data. Made without an argument they are not specified; made with a value, or set
// to one, they are. Text that can't be read gives 0, false or nothing. Lengths are written in hundredths of a
// millimetre.
#pragma once

#include <algorithm>
#include <concepts>
#include <utility>

#include "base/bytebuffer.h"
#include "base/dimension.h"
#include "base/time.h"
#include "datamodel/attributes/attributevalue.h"
#include "datamodel/attributes/ranges.h"

namespace drv {

// What they have in common. Content compares with == and <.
template <class Derived, class Content, AttributeValueEnum kType>
class ScalarValue : public AttributeValue {
public:
    // The same tag guards each downcast below, so no two classes may share one: their values would
    // pass the check and be cast into each other.
    static constexpr AttributeValueEnum kSyntax = kType;

    ScalarValue() : AttributeValue(kType, false) {}
    explicit ScalarValue(Content content) : AttributeValue(kType, true), content_(std::move(content)) {}
    ScalarValue(ScalarValue const&) = default;
    // The qualified call bypasses virtual dispatch, so assigning between values of one class runs
    // the Assign of this template even where a derived class overrides it.
    ScalarValue& operator=(ScalarValue const& other) {
        ScalarValue::Assign(other);
        return *this;
    }

    Content const& GetValue() const noexcept { return content_; }
    // The change opens before the content moves, so the node hears of it while the old value is
    // still in place, and closes only once the value counts as specified. Setting equal content
    // opens a change too.
    void SetValue(Content content) {
        TransactorChange const change(GetTransactor());
        content_ = std::move(content);
        SetIsSpecified(true);
    }

    std::unique_ptr<AttributeValue> Clone() const final {
        return std::make_unique<Derived>(static_cast<Derived const&>(*this));
    }
    // The type is compared first because Cast doesn't check it. An integer and a length are never
    // equal, whatever they hold.
    bool IsEqual(AttributeValue const& other) const final {
        return other.GetAttributeValueType() == kType && AttributeValue::operator==(other) &&
               content_ == Cast(other).content_;
    }
    // Between values of one kind only the content counts. An unspecified integer holds 0, so
    // neither it nor a specified 0 is less than the other.
    bool LessThan(AttributeValue const& other) const final {
        return other.GetAttributeValueType() == kType ? content_ < Cast(other).content_
                                                      : AttributeValue::operator<(other);
    }
    // Another kind of value is refused before a change opens, so this value and its node stay
    // untouched.
    bool Assign(AttributeValue const& other) override {
        if (other.GetAttributeValueType() != kType) return false;
        TransactorChange const change(GetTransactor());
        CopyFrom(Cast(other));
        return true;
    }
    // DescribeContent isn't virtual: it is found through Derived when compiled, so each class
    // needs an accessible one that takes a bool.
    CKString GetDumpDisplayString(bool verbose) const final {
        return AttributeValue::GetDumpDisplayString(verbose) + ": " +
               static_cast<Derived const&>(*this).DescribeContent(verbose);
    }

protected:
    static ScalarValue const& Cast(AttributeValue const& value) noexcept {
        return static_cast<ScalarValue const&>(value);
    }
    // Opens no change of its own. Assign does that around it, so an override that calls this
    // directly decides whether the node is told.
    void CopyFrom(ScalarValue const& other) {
        AttributeValue::operator=(other);
        content_ = other.content_;
    }

private:
    // The braces zero plain numbers and bool, so GetValue has a defined result on a value that was
    // never set.
    Content content_{};
};

class IntegerValue final : public ScalarValue<IntegerValue, std::int32_t, AVTE_INTEGER>,
                           public Pooled<PoolId::kIntegerValue> {
public:
    using ScalarValue::ScalarValue;
    explicit IntegerValue(CKString const& text);
    CKString GetAsVraxString() const override;
    CKString DescribeContent(bool) const { return GetAsVraxString(); }
};

class DimensionValue final : public ScalarValue<DimensionValue, Dimension, AVTE_DIMENSION>,
                             public Pooled<PoolId::kDimensionValue> {
public:
    using ScalarValue::ScalarValue;
    DimensionValue(CKString const& text, UnitsEnum units) : ScalarValue(Dimension(text, units)) {}
    CKString GetAsVraxString() const override;
    CKString DescribeContent(bool verbose) const { return GetValue().GetDumpDisplayString(verbose); }
};

class StringValue final : public ScalarValue<StringValue, CKString, AVTE_STRING>,
                          public Pooled<PoolId::kStringValue> {
public:
    using ScalarValue::ScalarValue;
    CKString GetAsVraxString() const override { return GetValue(); }
    CKString DescribeContent(bool) const { return "'" + GetValue() + "'"; }
};

class BooleanValue final : public ScalarValue<BooleanValue, bool, AVTE_BOOLEAN>,
                           public Pooled<PoolId::kBooleanValue> {
public:
    BooleanValue() = default;
    explicit BooleanValue(std::same_as<bool> auto value) : ScalarValue(value) {}  // takes no pointer for true
    explicit BooleanValue(CKString const& text);  // "true", "TRUE", "1" and "yes" are true, all else is false
    CKString GetAsVraxString() const override { return GetValue() ? "true" : "false"; }
    CKString DescribeContent(bool) const { return GetAsVraxString(); }
};

// The bounds of a range are kept in order.
class RangeOfIntegerValue final
    : public ScalarValue<RangeOfIntegerValue, std::pair<std::int32_t, std::int32_t>, AVTE_RANGEOFINTEGER>,
      public Pooled<PoolId::kRangeOfIntegerValue> {
public:
    // The base constructors aren't inherited here: the one that takes a finished pair would let
    // unsorted bounds in.
    RangeOfIntegerValue() = default;
    // The braces choose the form of minmax that returns a pair of values instead of references.
    // Bounds given as 9 and 3 are kept as 3 and 9.
    RangeOfIntegerValue(std::int32_t lower, std::int32_t upper) : ScalarValue(std::minmax({lower, upper})) {}
    RangeOfIntegerValue(CKString const& lower, CKString const& upper);
    // Hides the SetValue of the base, which takes a finished pair, so a plain call on this class
    // sorts the bounds first.
    void SetValue(std::int32_t lower, std::int32_t upper) {
        ScalarValue::SetValue(std::minmax({lower, upper}));
    }
    std::int32_t GetLowerBound() const noexcept { return GetValue().first; }
    std::int32_t GetUpperBound() const noexcept { return GetValue().second; }
    CKString GetAsVraxString() const override;
    CKString GetUpperBoundAsVraxString() const;
    CKString DescribeContent(bool) const;
};

class RangeOfDimensionValue final
    : public ScalarValue<RangeOfDimensionValue, std::pair<Dimension, Dimension>, AVTE_RANGEOFDIMENSION>,
      public Pooled<PoolId::kRangeOfDimensionValue> {
public:
    RangeOfDimensionValue() = default;
    RangeOfDimensionValue(Dimension const& lower, Dimension const& upper)
        : ScalarValue(std::minmax({lower, upper})) {}
    // Both texts become lengths before they are sorted, so "10" and "9" in the same units give 9
    // to 10, although as texts "10" would come first.
    RangeOfDimensionValue(CKString const& lower, CKString const& upper, UnitsEnum units)
        : RangeOfDimensionValue(Dimension(lower, units), Dimension(upper, units)) {}
    void SetValue(Dimension const& lower, Dimension const& upper) {
        ScalarValue::SetValue(std::minmax({lower, upper}));
    }
    Dimension GetLowerBound() const noexcept { return GetValue().first; }
    Dimension GetUpperBound() const noexcept { return GetValue().second; }
    CKString GetAsVraxString() const override;
    CKString GetUpperBoundAsVraxString() const;
    CKString DescribeContent(bool verbose) const;
};

// Width and length.
class PageSizeValue final
    : public ScalarValue<PageSizeValue, std::pair<Dimension, Dimension>, AVTE_PAGESIZE> {
public:
    using ScalarValue::ScalarValue;
    // Unlike the bounds of a range, the two lengths stay as given, so a page wider than it is long
    // keeps its orientation. LessThan compares widths first and lengths only when widths are
    // equal: 21000 by 29700 comes before 29700 by 21000.
    Dimension GetWidth() const noexcept { return GetValue().first; }
    Dimension GetLength() const noexcept { return GetValue().second; }
    bool Assign(AttributeValue const& other) override;  // its node isn't told
    CKString GetAsVraxString() const override;
    CKString DescribeContent(bool) const;
};

struct ResolutionContent {
    std::int32_t crossFeed = 0;
    std::int32_t feed = 0;
    std::int32_t units = UNITS_DPI;

    // Equality counts the units, while < leaves them out. 600 by 600 in two different units are
    // unequal, yet neither is less, so don't take that for equality when sorting or searching.
    bool operator==(ResolutionContent const&) const = default;
    bool operator<(ResolutionContent const& other) const {  // whatever the units
        return std::pair(crossFeed, feed) < std::pair(other.crossFeed, other.feed);
    }
};

class ResolutionValue final : public ScalarValue<ResolutionValue, ResolutionContent, AVTE_RESOLUTION> {
public:
    ResolutionValue() = default;
    ResolutionValue(std::int32_t crossFeed, std::int32_t feed, std::int32_t units)
        : ScalarValue({crossFeed, feed, units}) {}
    ResolutionValue(CKString const& crossFeed, CKString const& feed, CKString const& units);
    std::int32_t GetCrossFeedValue() const noexcept { return GetValue().crossFeed; }
    std::int32_t GetFeedValue() const noexcept { return GetValue().feed; }
    std::int32_t GetUnits() const noexcept { return GetValue().units; }
    CKString GetAsVraxString() const override;
    CKString GetCrossFeedValueAsVraxString() const;
    CKString GetFeedValueAsVraxString() const;
    CKString GetUnitsAsVraxString() const;
    CKString DescribeContent(bool) const;
};

class BytesValue final : public ScalarValue<BytesValue, ByteBuffer, AVTE_BYTES> {
public:
    using ScalarValue::ScalarValue;
    explicit BytesValue(CKString const& hexadecimalText);
    CKString GetAsVraxString() const override;
    CKString DescribeContent(bool) const { return "'" + GetAsVraxString() + "'"; }
};

class DateTimeValue final : public ScalarValue<DateTimeValue, UtcTime, AVTE_DATETIME> {
public:
    using ScalarValue::ScalarValue;
    // The base starts out unspecified here, and SetWithIso8601String settles the rest. The text
    // constructor of DimensionValue differs: it passes content on and so is specified at once.
    explicit DateTimeValue(CKString const& iso8601Text) { SetWithIso8601String(iso8601Text); }
    void SetWithIso8601String(CKString const& text);
    CKString GetAsVraxString() const override { return GetValue().GetAsIso8601String(); }
    CKString DescribeContent(bool verbose) const {
        return "'" + GetValue().GetDumpDisplayString(verbose) + "'";
    }
};

}  // namespace drv
