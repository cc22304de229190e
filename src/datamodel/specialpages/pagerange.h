// A run of pages, such as 3 to 7. Pages count from 1.
#pragma once

#include <algorithm>
#include <compare>

#include "base/exception.h"
#include "base/format.h"

namespace drv {

class PageRange {
public:
    PageRange() noexcept = default;  // 0 to 0
    // These throw ExceptionFromGreaterThanToRange for a range that ends before it begins.
    PageRange(std::uint32_t from, std::uint32_t to) { SetRange(from, to); }
    void SetRange(std::uint32_t from, std::uint32_t to) {
        if (from > to) Throw<ExceptionFromGreaterThanToRange>("PageRange::SetRange");
        from_ = from;
        to_ = to;
    }
    void SetFrom(std::uint32_t from) { SetRange(from, to_); }
    void SetTo(std::uint32_t to) { SetRange(from_, to); }

    std::uint32_t GetFrom() const noexcept { return from_; }
    std::uint32_t GetTo() const noexcept { return to_; }
    void GetRange(std::uint32_t& from, std::uint32_t& to) const noexcept {
        from = from_;
        to = to_;
    }
    CKString GetRange() const {  // "4", "2-7"
        return from_ == to_ ? KelvoUtilities::SafeFormatString("%lu", from_)
                            : KelvoUtilities::SafeFormatString("%lu-%lu", from_, to_);
    }

    bool Overlaps(PageRange const& other) const noexcept { return from_ <= other.to_ && other.from_ <= to_; }
    // From the first page of both to the last one, with all that lies between them.
    PageRange Combine(PageRange const& other) const {
        return {std::min(from_, other.from_), std::max(to_, other.to_)};
    }
    void Dump() const {}

    friend auto operator<=>(PageRange const&, PageRange const&) noexcept = default;

private:
    std::uint32_t from_ = 0;
    std::uint32_t to_ = 0;
};

}  // namespace drv
