// The values that a condition tests or disables: each once, ordered by number. Copies are independent.
#pragma once

#include <initializer_list>
#include <memory>
#include <vector>

#include "datamodel/attributes/attributeid.h"
#include "utilities/smallvector.h"

namespace drv {

class ListOfValues;
class ValSetIterator;

// Lookups, comparisons and inclusion tests rest on values_ being sorted without duplicates. Add
// and Insert see to that, and begin and end give const pointers, so that callers can't upset the
// order.
class ValSet {
public:
    ValSet() noexcept = default;
    ValSet(std::initializer_list<tagValueEnum> values) {
        for (tagValueEnum const value : values) Add(value);
    }
    explicit ValSet(std::vector<ValueId> const& values);
    explicit ValSet(ListOfValues const& options);  // a list of option values

    void Add(tagValueEnum value) {
        // Values that come in rising order need no search. Of 3, 7, 5 and 7, the first two are
        // appended; 5 goes to Insert, which puts it between them, and the second 7 goes there too
        // and is dropped.
        if (IsEmpty() || values_.back() < value)
            values_.push_back(value);
        else
            Insert(value);
    }
    void Add(ValueId const& value) { Add(value.GetValueEnum()); }
    // Returns the set itself so that calls can be chained; it hands over no ownership.
    ValSet* Push(ValueId const& value) {
        Add(value);
        return this;
    }
    void AddSet(ValSet const& other);
    void Remove(ValueId const& value);
    void RemoveSet(ValSet const& other);
    void Clear() noexcept { values_.clear(); }

    std::size_t GetSize() const noexcept { return values_.size(); }
    bool IsEmpty() const noexcept { return values_.empty(); }
    bool Contains(tagValueEnum value) const noexcept {
        return std::binary_search(values_.begin(), values_.end(), value);
    }
    bool Contains(ValueId const& value) const noexcept { return Contains(value.GetValueEnum()); }
    bool Contains(ValSet const& other) const noexcept;  // all of its members
    bool AreAnyValuesCommon(ValSet const& other) const noexcept;

    ValSetIterator GetIterator() const noexcept;
    tagValueEnum const* begin() const noexcept { return values_.begin(); }
    tagValueEnum const* end() const noexcept { return values_.end(); }
    SharedPtr<std::vector<ValueId>> GetValuesAsVectorOfValueId() const;
    SharedPtr<ListOfValues> MakeListOfValues() const;

    CKString GetDumpDisplayString(bool verbose) const;
    void Dump() const {}

    // A set has just one sorted form, so equal vectors mean equal sets, in whatever order values
    // were added.
    friend bool operator==(ValSet const&, ValSet const&) = default;
    bool operator<(ValSet const& other) const noexcept { return values_ < other.values_; }

private:
    void Insert(tagValueEnum value);  // in its place

    SmallVector<tagValueEnum, 6> values_;
};

// Good until the set changes.
class ValSetIterator {
public:
    // Both pointers lead into the set's own storage, so the set must outlive the iterator.
    explicit ValSetIterator(ValSet const& set) noexcept : next_(set.begin()), end_(set.end()) {}

    bool MoreItems() const noexcept { return next_ != end_; }
    ValueId GetItemThenIncrement();  // throws ExceptionIteratorOutOfBounds at the end

private:
    tagValueEnum const* next_;
    tagValueEnum const* end_;
};

// Defined down here because it needs the complete ValSetIterator, which is only declared ahead of
// ValSet.
inline ValSetIterator ValSet::GetIterator() const noexcept { return ValSetIterator(*this); }

}  // namespace drv
