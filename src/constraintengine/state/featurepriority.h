// How strongly a setting holds on to its value when constraints pull at it. Priorities compare number by
// number, and the smaller one is the stronger. An empty priority is neither stronger nor weaker than any.
#pragma once

#include "utilities/smallvector.h"

namespace drv {

class FeaturePriority {
public:
    FeaturePriority() noexcept = default;
    FeaturePriority(std::initializer_list<std::uint32_t> numbers) {
        numbers_.Append(numbers.begin(), numbers.end());
    }

    bool HigherThan(FeaturePriority const& other) const noexcept {
        return !IsEmpty() && !other.IsEmpty() && numbers_ < other.numbers_;
    }

    bool IsEmpty() const noexcept { return numbers_.empty(); }
    std::size_t GetSize() const noexcept { return numbers_.size(); }
    std::uint32_t operator[](std::size_t index) const noexcept { return numbers_[index]; }  // below GetSize
    std::uint32_t& operator[](std::size_t index) noexcept { return numbers_[index]; }
    void Add(std::uint32_t number) { numbers_.push_back(number); }
    void Clear() noexcept { numbers_.clear(); }

    friend bool operator==(FeaturePriority const&, FeaturePriority const&) = default;

private:
    SmallVector<std::uint32_t, 8> numbers_;
};

// The one that gives way: `second`, unless it is the stronger.
inline FeaturePriority const& LowerOf(FeaturePriority const& first, FeaturePriority const& second) noexcept {
    return second.HigherThan(first) ? first : second;
}

}  // namespace drv
