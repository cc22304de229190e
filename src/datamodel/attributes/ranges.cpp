/*
 * Places ranges relative to each other and writes them as text for dumps. Integer ranges are
 * compared as they are; ranges of lengths first pass through InMicrometres, so IsInRange, Compare
 * and the order all see the same rounded numbers. Intersect works on the lengths themselves.
 */
#include "datamodel/attributes/ranges.h"

#include <utility>

namespace drv {

namespace {

std::pair<double, double> InMicrometres(RangeOfDimension const& range) {
    return {range.GetLowerBound().GetDoubleValue(kMicrometre, 0),
            range.GetUpperBound().GetDoubleValue(kMicrometre, 0)};
}

template <class Bound>
RangeCompareEnum CompareBounds(std::pair<Bound, Bound> const& range, std::pair<Bound, Bound> const& other) {
    // Expects the lower bound first in both pairs. Against (2, 5), (3, 4) is INSIDE, (1, 9)
    // CONTAINS, (3, 9) HIGHER and (1, 4) LOWER; the last two don't mean that the ranges lie apart.
    if (range == other) return RANGE_EQUAL;
    if (range.first > other.first) return range.second > other.second ? RANGE_HIGHER : RANGE_INSIDE;
    return range.second < other.second ? RANGE_LOWER : RANGE_CONTAINS;
}

}  // namespace

RangeCompareEnum RangeOfInteger::Compare(RangeOfInteger const& other) const noexcept {
    return CompareBounds(std::pair(lower_, upper_), std::pair(other.lower_, other.upper_));
}

CKString RangeOfInteger::GetDumpDisplayString(bool) const {
    return KelvoUtilities::SafeFormatString("(%ld, %ld)", lower_, upper_);
}

bool RangeOfDimension::IsInRange(Dimension const& value) const noexcept {
    auto const [lower, upper] = InMicrometres(*this);
    double const length = value.GetDoubleValue(kMicrometre, 0);
    return lower <= length && length <= upper;
}

RangeCompareEnum RangeOfDimension::Compare(RangeOfDimension const& other) const noexcept {
    return CompareBounds(InMicrometres(*this), InMicrometres(other));
}

RangeOfDimension RangeOfDimension::Intersect(RangeOfDimension const& other) const noexcept {
    // 0 to 10 and 5 to 20 give 5 to 10. 0 to 5 and 8 to 12 give 8 and 5, which the constructor
    // turns into the gap 5 to 8; the result alone doesn't tell the two cases apart.
    return {std::max(lower_, other.lower_), std::min(upper_, other.upper_)};
}

bool RangeOfDimension::operator<(RangeOfDimension const& other) const noexcept {
    // The lower bound decides, and the upper bound only between equal lower ones.
    return InMicrometres(*this) < InMicrometres(other);
}

CKString RangeOfDimension::GetDumpDisplayString(bool verbose) const {
    return KelvoUtilities::SafeFormatString("(%s, %s)", lower_.GetDumpDisplayString(verbose),
                                            upper_.GetDumpDisplayString(verbose));
}

CKString Resolution::GetDumpDisplayString(bool) const {
    return KelvoUtilities::SafeFormatString(
        "Resolution Values: Cross Feed=%ld, Feed Direction=%ld, units=%hs", crossFeed_, feed_,
        GetUnitsName(units_));
}

}  // namespace drv
