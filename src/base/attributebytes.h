// Settings in the compact form in which they are stored and handed on: lists of attributes, each an
// identifier and a value. A list holds its attributes encoded, in the order in which they were added.
//
// What comes back from a store may be damaged. A list tells so, and gives what can still be read of it.
#pragma once

#include <optional>
#include <variant>

#include "base/bytebuffer.h"
#include "base/dimension.h"
#include "base/time.h"

namespace drv {

struct AttributeBytes;

class AttributeBytesRawList {
public:
    AttributeBytesRawList() = default;
    explicit AttributeBytesRawList(ByteBuffer const& state);

    bool IsEmpty() const noexcept { return bytes_.empty(); }
    bool IsDamaged() const noexcept { return isDamaged_; }  // since it was stored
    void AddAttributeBytes(AttributeBytes attribute);
    // Reads the attribute at `position`, which begins at 0, and moves on to the next. False at the end. What
    // this version doesn't know is passed over.
    bool Read(std::size_t& position, AttributeBytes& attribute) const;

    ByteBuffer GetAttributeBytesRawListState() const;  // for a store; empty when the list is
    void Dump(bool) const {}

private:
    friend class AttributeBytesIndexedList;
    friend class AttributeBytesNameSpaces;
    class Writer;
    class Reader;

    Reader Next(std::size_t& position) const;
    ByteBuffer GetWithChecksum() const;

    std::vector<std::uint8_t> bytes_;
    bool isDamaged_ = false;
};

// Identifiers. What the vocabulary has is named by its number, what was created at run time by its name. The
// order is that of the kinds 2 to 8 in the encoding.
struct AttributeBytesFeatureId {
    std::int32_t feature;
};
struct AttributeBytesNewFeatureId {
    CKString feature;
};
struct AttributeBytesValueId {
    std::int32_t value;
};
struct AttributeBytesNewValueId {
    CKString value;
};
struct AttributeBytesListOfValuesItemId {
    std::uint32_t index;
};
struct AttributeBytesCapabilityId {
    std::int32_t feature;
    std::int16_t type;
};
struct AttributeBytesNewCapabilityId {
    CKString feature;
    std::int16_t type;
};
using AttributeBytesId =
    std::variant<AttributeBytesFeatureId, AttributeBytesNewFeatureId, AttributeBytesValueId,
                 AttributeBytesNewValueId, AttributeBytesListOfValuesItemId, AttributeBytesCapabilityId,
                 AttributeBytesNewCapabilityId>;

// Values. The order is that of the kinds 2 to 12 in the encoding.
struct AttributeBytesOptionValue {
    AttributeBytesId id;
};
using AttributeBytesIntegerValue = std::int32_t;
using AttributeBytesStringValue = CKString;
using AttributeBytesBooleanValue = bool;
struct AttributeBytesRangeValue {
    std::int32_t lower, upper;
};
struct AttributeBytesRangeOfDimensionValue {
    Dimension lower, upper;
};
using AttributeBytesDimensionValue = Dimension;
struct AttributeBytesResolutionValue {
    std::int32_t crossFeed, feed;
    std::int16_t units;
};
using AttributeBytesDataBlobValue = ByteBuffer;
struct AttributeBytesListValue {
    bool isListOfAttributes;  // else a list of values
    AttributeBytesRawList members;
};
using AttributeBytesDateTimeValue = UtcTime;
using AttributeBytesValue =
    std::variant<AttributeBytesOptionValue, AttributeBytesIntegerValue, AttributeBytesStringValue,
                 AttributeBytesBooleanValue, AttributeBytesRangeValue, AttributeBytesRangeOfDimensionValue,
                 AttributeBytesDimensionValue, AttributeBytesResolutionValue, AttributeBytesDataBlobValue,
                 AttributeBytesListValue, AttributeBytesDateTimeValue>;

struct AttributeBytes {
    AttributeBytesId id;
    AttributeBytesValue value;
    bool isSpecified = true;
};

// Finds features in a list by their numbers. Of several with the same number the last one counts.
class AttributeBytesIndexedList {
public:
    // The list must outlive this one.
    explicit AttributeBytesIndexedList(AttributeBytesRawList const& list);

    // Nothing when the list has no such feature with a specified value of that kind.
    template <class Value>
    std::optional<Value> GetValue(AttributeBytesFeatureId id) const {
        AttributeBytes attribute;
        if (!Find(id, attribute) || !attribute.isSpecified) return {};
        auto* const value = std::get_if<Value>(&attribute.value);
        return value ? std::optional<Value>(std::move(*value)) : std::nullopt;
    }

private:
    static constexpr auto kNone = static_cast<std::size_t>(-1);

    bool Find(AttributeBytesFeatureId id, AttributeBytes& attribute) const;

    AttributeBytesRawList const& list_;
    std::vector<std::size_t> positions_;  // by the feature's number
};

// Several lists, each under a number of its own. They keep the order in which they came.
class AttributeBytesNameSpaces {
public:
    AttributeBytesNameSpaces() = default;
    explicit AttributeBytesNameSpaces(ByteBuffer const& state);

    bool IsDamaged() const noexcept { return isDamaged_; }  // the state, or one of its lists
    bool Exists(std::int32_t id) const { return Find(id) != nullptr; }
    AttributeBytesRawList GetNameSpaceAttributes(std::int32_t id) const;  // empty when there is none
    void SetNameSpaceAttributes(std::int32_t id, AttributeBytesRawList attributes);

    ByteBuffer GetAttributeBytesNameSpacesState() const;

private:
    void ReadOldState(ByteBuffer const& state);
    AttributeBytesRawList const* Find(std::int32_t id) const noexcept;

    std::vector<std::pair<std::int32_t, AttributeBytesRawList>> nameSpaces_;
    bool isDamaged_ = false;
};

using PersistentAttributes = AttributeBytesNameSpaces;  // as the settings block of a document carries them

}  // namespace drv
