// Handles on settings with plain values, one class for each kind of value.
#pragma once

#include "base/bytebuffer.h"
#include "base/time.h"
#include "datamodel/featureref/capabilitiesnode.h"
#include "datamodel/featureref/featureref.h"

namespace drv {

class BooleanValue;
class BytesValue;
class DateTimeValue;
class DimensionValue;
class IntegerValue;
class OptionValue;
class RangeOfDimensionValue;
class RangeOfIntegerValue;
class ResolutionValue;
class StringValue;

// What they have in common. `Value` is what the setting holds, and `Parts` what that consists of; `Node` says
// what it may be.
template <class Ref, class Value, class Node, class... Parts>
class ValueFeatureRef : public FeatureRef {
public:
    ValueFeatureRef(FeatureRefComponents const& components, FeatureIdWithContext const& path);

    // Whether the setting is specified. If it isn't, the value is the one that is stored all the same, and
    // the default of a setting that doesn't exist.
    bool GetValue(Parts&... value) const;
    // Whether the default is specified. Without a default, the value is the first one that the printer
    // offers, and nothing, 0 or false if it offers none.
    bool GetDefaultValue(Parts&... value) const;
    void SetValue(Parts const&... value);

    FeatureRefEnum GetFeatureRefType() const final;
    std::unique_ptr<CapabilitiesNode> GetCapabilities() const final {
        return std::make_unique<Node>(MakeNode());
    }
    std::unique_ptr<AttributeValue> GetDefaultAttributeValue() const final;
    std::unique_ptr<FeatureRef> Clone() const final {
        return std::make_unique<Ref>(static_cast<Ref const&>(*this));
    }

protected:
    enum Default { kNone, kOfOtherKind, kUnspecifiedDefault, kSpecifiedDefault };
    Default FindDefault(Parts&... value) const;  // which is left alone when there is none of the right kind
    Node MakeNode() const;
};

class BooleanFeatureRef final
    : public ValueFeatureRef<BooleanFeatureRef, BooleanValue, BooleanCapability, bool> {
public:
    using ValueFeatureRef::ValueFeatureRef;
    BooleanCapability GetBooleanCapabilities() const { return MakeNode(); }
};

class BytesFeatureRef final
    : public ValueFeatureRef<BytesFeatureRef, BytesValue, StringCapability, ByteBuffer> {
public:
    using ValueFeatureRef::ValueFeatureRef;
    StringCapability GetStringCapabilities() const { return MakeNode(); }
};

class DateTimeFeatureRef final
    : public ValueFeatureRef<DateTimeFeatureRef, DateTimeValue, BooleanCapability, UtcTime> {
public:
    using ValueFeatureRef::ValueFeatureRef;
    BooleanCapability GetBooleanCapabilities() const { return MakeNode(); }
};

class DimensionFeatureRef final
    : public ValueFeatureRef<DimensionFeatureRef, DimensionValue, RangeOfDimensionCapability, Dimension> {
public:
    using ValueFeatureRef::ValueFeatureRef;
    RangeOfDimensionCapability GetRangeOfDimensionCapabilities() const { return MakeNode(); }
};

class IntegerFeatureRef final
    : public ValueFeatureRef<IntegerFeatureRef, IntegerValue, RangeCapability, std::int32_t> {
public:
    using ValueFeatureRef::ValueFeatureRef;
    RangeCapability GetRangeCapabilities() const { return MakeNode(); }

    // For settings that hold a length in micrometres.
    bool GetDimensionValue(Dimension& value) const;
    bool GetDefaultDimensionValue(Dimension& value) const;
    void SetDimensionValue(Dimension const& value);
};

class OptionFeatureRef final
    : public ValueFeatureRef<OptionFeatureRef, OptionValue, OptionCapability, ValueId> {
public:
    using ValueFeatureRef::ValueFeatureRef;
    OptionCapability GetOptionCapabilities() const { return MakeNode(); }

    using ValueFeatureRef::GetDefaultValue;
    using ValueFeatureRef::GetValue;
    ValueId GetValue() const;         // the unspecified value unless the setting is specified
    ValueId GetDefaultValue() const;  // the unspecified value without a default, whatever the printer offers
    void SetValue(ValueId const& value, bool isSpecified = true);
    // The setting's value of that name, which is made if the setting takes new ones.
    ValueId SetValue(CKString const& name, bool isSpecified = true);
};

class RangeFeatureRef final : public ValueFeatureRef<RangeFeatureRef, RangeOfIntegerValue, RangeCapability,
                                                     std::int32_t, std::int32_t> {
public:
    using ValueFeatureRef::ValueFeatureRef;
    RangeCapability GetRangeCapabilities() const { return MakeNode(); }
};

class RangeOfDimensionFeatureRef final
    : public ValueFeatureRef<RangeOfDimensionFeatureRef, RangeOfDimensionValue, RangeOfDimensionCapability,
                             Dimension, Dimension> {
public:
    using ValueFeatureRef::ValueFeatureRef;
    RangeOfDimensionCapability GetRangeOfDimensionCapabilities() const { return MakeNode(); }
};

class ResolutionFeatureRef final
    : public ValueFeatureRef<ResolutionFeatureRef, ResolutionValue, ResolutionCapability, std::int32_t,
                             std::int32_t, std::int32_t> {  // cross-feed, feed, units
public:
    using ValueFeatureRef::ValueFeatureRef;
    ResolutionCapability GetResolutionCapabilities() const { return MakeNode(); }

    using ValueFeatureRef::GetDefaultValue;
    using ValueFeatureRef::GetValue;
    using ValueFeatureRef::SetValue;
    bool GetValue(Resolution& value) const;
    bool GetDefaultValue(Resolution& value) const;
    void SetValue(Resolution const& value);
};

class StringFeatureRef final
    : public ValueFeatureRef<StringFeatureRef, StringValue, StringCapability, CKString> {
public:
    using ValueFeatureRef::ValueFeatureRef;
    StringCapability GetStringCapabilities() const { return MakeNode(); }
};

}  // namespace drv
