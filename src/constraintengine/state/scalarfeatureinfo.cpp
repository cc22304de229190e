/*
 * Works out which numbers, lengths, booleans, strings and bytes pass a constraint's test, and
 * proposes values for a setting that has to follow one. Integers and lengths are both turned into
 * closed ranges of whole numbers, so that tests, capabilities and wishes can be intersected alike.
 * The search in FindValue first asks GetValueThatFollows for the one value a test names, and goes
 * through GetCandidate with rising indexes only when a choice is left. The other kinds know just
 * equality, and offer a short fixed list of candidates.
 */
#include "constraintengine/state/scalarfeatureinfo.h"

#include <limits>

#include "constraintengine/engine/constraintengine.h"
#include "datamodel/attributes/scalarvalues.h"

namespace drv {

namespace {

// Far outside all settings, and far from an overflow.
constexpr std::int64_t kHighest = std::int64_t{1} << 60;
constexpr std::int64_t kLowest = -kHighest;

// Whole hundredths let lengths share the integer arithmetic: LESS_THAN 210 mm becomes at most
// 20999. The cast drops a fraction that is left.
std::int64_t CountHundredthMillimetres(Dimension const& length) {
    return static_cast<std::int64_t>(length.GetDoubleValue(kHundredthMillimetre, 0));
}

using Limits = std::numeric_limits<std::int32_t>;

bool IsOption(AttributeValue const& value) {
    return value.IsSpecified() && value.GetAttributeValueType() == AVTE_OPTION;
}

}  // namespace

// Read at the first call and then kept, even when the result has no ranges.
NumberFeatureInfo::Ranges const& NumberFeatureInfo::GetSupportedRanges() {
    if (!supportedRanges_) supportedRanges_ = ReadSupportedRanges();
    return *supportedRanges_;
}
// Of a range that a single number is tested with, one number will do.
bool NumberFeatureInfo::IsValueSupported(AttributeValue const& value) {
    // A setting that holds ranges needs the whole range within one supported range. A setting with
    // single numbers needs only an overlap: 10 to 20 passes where 15 to 30 is supported.
    auto const range = GetRange(value);
    Ranges const& supported = GetSupportedRanges();
    return range && std::any_of(supported.begin(), supported.end(), [&](Range const& each) {
               return each.Contains(*range) ||
                      (each.lower <= range->upper && range->lower <= each.upper &&
                       value.GetAttributeValueType() != GetFeatureIdWithContext().GetSetting().GetSyntax());
           });
}

// A value without a range, such as an unspecified one, passes. A range must lie within a single
// fitting range, so 3 to 7 fails NOT_EQUAL_TO 5, which leaves up to 4 and from 6.
bool NumberFeatureInfo::Fits(AttributeValue const& value, ValueTest const& test) {
    auto const range = GetRange(value);
    if (!range) return true;
    Ranges const fitting = GetFittingRanges(test);
    return std::any_of(fitting.begin(), fitting.end(),
                       [&](Range const& each) { return each.Contains(*range); });
}

// The numbers that pass the test. What can't be compared passes, and nothing is smaller or greater than a
// range.
NumberFeatureInfo::Ranges NumberFeatureInfo::GetFittingRanges(ValueTest const& test) const {
    Ranges fitting;
    auto const add = [&fitting](std::int64_t lower, std::int64_t upper) {
        fitting.push_back({lower, upper});
    };
    auto const range = GetRange(*test.value);
    if (!range || (range->lower < range->upper && !test.IsPositive() && !test.IsNegative())) {
        add(kLowest, kHighest);
        return fitting;
    }
    bool const isInteger = GetKind() == kInteger;  // lengths have no inverse
    auto const [lower, upper] = *range;
    switch (test.comparison) {
        case EQUAL_TO:
            add(lower, upper);
            break;
        case NOT_EQUAL_TO:
            // Bounds are inclusive, hence the steps by one. These two ranges stay apart and in
            // rising order, which decides ties in GetCandidate.
            add(kLowest, lower - 1);
            add(upper + 1, kHighest);
            break;
        case LESS_THAN:
            add(kLowest, lower - 1);
            break;
        case GREATER_THAN:
            add(lower + 1, kHighest);
            break;
        case LESS_THAN_OR_EQUAL_TO:
            add(kLowest, lower);
            break;
        case GREATER_THAN_OR_EQUAL_TO:
            add(lower, kHighest);
            break;
        case EQUAL_TO_INVERSE_OF:
            // EQUAL_TO_INVERSE_OF 3 leaves just -3. For lengths nothing is added, and with no
            // fitting range every length fails.
            if (isInteger) add(-lower, -lower);
            break;
        case NOT_EQUAL_TO_INVERSE_OF:
            if (isInteger) add(kLowest, -lower - 1);
            if (isInteger) add(-lower + 1, kHighest);
            break;
        default:
            add(kLowest, kHighest);
    }
    return fitting;
}

// Pairs without a common number are dropped, so lower never exceeds upper in the result, as
// std::clamp in GetCandidate requires. An empty side gives an empty result.
NumberFeatureInfo::Ranges NumberFeatureInfo::Intersect(Ranges const& left, Ranges const& right) {
    Ranges common;
    for (Range const& a : left)
        for (Range const& b : right)
            if (std::max(a.lower, b.lower) <= std::min(a.upper, b.upper))
                common.push_back({std::max(a.lower, b.lower), std::min(a.upper, b.upper)});
    return common;
}

FeatureInfo::Value NumberFeatureInfo::GetValueThatFollows(ValueTest const& test) {
    auto const range = GetRange(*test.value);
    if (!range) return nullptr;
    // A test value of the setting's own type is taken as it is, without a look at the
    // capabilities.
    if (test.value->GetAttributeValueType() == GetFeatureIdWithContext().GetSetting().GetSyntax())
        return Value(test.value->Clone());
    Value const lower = MakeValue(range->lower);
    // A single number is returned even if unsupported, but the low end of a real range only if
    // supported. For 10 to 20 with 15 to 30 supported, 10 fails, and null sends the search on to
    // GetCandidate, which finds 15 to 20.
    return range->lower == range->upper || IsValueSupported(*lower) ? lower : nullptr;
}

// The numbers at the near ends of the ranges that the test leaves, the nearest first: first those that no
// constraint rules out, then those that no restriction does, then all.
FeatureInfo::Value NumberFeatureInfo::GetCandidate(std::size_t index, ValueTest const& test) {
    // Distance is measured from the current number, or from 0 when there is none. Of a current
    // range, the lower end counts.
    auto const current = IsCurrentSpecified() ? GetRange(*GetCurrentValue()) : std::nullopt;
    std::int64_t const wanted = current ? current->lower : 0;
    // Level 0 heeds all restrictions, level 1 leaves out the default ones, level 2 heeds none.
    // Later levels can repeat earlier numbers, and their blocked values still matter, since
    // Consider keeps them as a fallback.
    for (int level = 0; level < 3; ++level) {
        Ranges ranges = Intersect(GetSupportedRanges(), GetFittingRanges(test));
        for (Wish const& wish : GetWishes()) {
            bool const isDefault = wish.constraint->IsDefaultRestriction();
            if (wish.constraint->IsRestriction() && level < (isDefault ? 1 : 2))
                ranges = Intersect(ranges, GetFittingRanges(wish.test));
        }
        // The index runs on through the levels: with one range at level 0 and two at level 1,
        // index 2 means the second number of level 1.
        if (index >= ranges.size()) {
            index -= ranges.size();
            continue;
        }
        SmallVector<std::int64_t, 4> numbers;
        for (Range const& range : ranges) numbers.push_back(std::clamp(wanted, range.lower, range.upper));
        // With 10 as the current number and NOT_EQUAL_TO 10, the numbers are 9 and 11, equally
        // near. The stable sort keeps 9 first, so the same index gives the same number at each
        // call.
        std::stable_sort(numbers.begin(), numbers.end(), [wanted](std::int64_t left, std::int64_t right) {
            return std::abs(left - wanted) < std::abs(right - wanted);
        });
        return MakeValue(numbers[index]);
    }
    return nullptr;
}

std::optional<NumberFeatureInfo::Range> IntegerFeatureInfo::GetRange(AttributeValue const& value) const {
    if (!value.IsSpecified()) return std::nullopt;
    if (value.GetAttributeValueType() == AVTE_INTEGER) {
        std::int64_t const number = static_cast<IntegerValue const&>(value).GetValue();
        return Range{number, number};
    }
    if (value.GetAttributeValueType() != AVTE_RANGEOFINTEGER) return std::nullopt;
    auto const& range = static_cast<RangeOfIntegerValue const&>(value);
    return Range{range.GetLowerBound(), range.GetUpperBound()};
}
FeatureInfo::Value IntegerFeatureInfo::MakeValue(std::int64_t number) const {
    // Clamping has to come before the cast: the inverse of the lowest 32-bit number is one above
    // the highest, and would not fit.
    auto const value =
        static_cast<std::int32_t>(std::clamp<std::int64_t>(number, Limits::min(), Limits::max()));
    if (GetFeatureIdWithContext().GetSetting().GetSyntax() == AVTE_RANGEOFINTEGER)
        return MakeShared<RangeOfIntegerValue>(value, value);
    return MakeShared<IntegerValue>(value);
}
NumberFeatureInfo::Ranges IntegerFeatureInfo::ReadSupportedRanges() const {
    std::vector<RangeOfInteger> supported = GetHost().GetIntegerRanges(GetFeatureIdWithContext());
    // No ranges from the host means no limit. Left empty, the list would make every number
    // unsupported.
    if (supported.empty()) supported.emplace_back(Limits::min(), Limits::max());
    Ranges ranges;
    for (RangeOfInteger const& range : supported)
        ranges.push_back({range.GetLowerBound(), range.GetUpperBound()});
    return ranges;
}
// Several ranges count as a choice. The current value must also be the supported one: with 5 set
// and only 3 supported, the answer is false, as a change is still possible.
bool IntegerFeatureInfo::HasOnlyOneValue() {
    Ranges const& supported = GetSupportedRanges();
    return supported.size() == 1 && supported[0].lower == supported[0].upper && IsCurrentSpecified() &&
           IsValueSupported(*GetCurrentValue());
}

std::optional<NumberFeatureInfo::Range> DimensionFeatureInfo::GetRange(AttributeValue const& value) const {
    if (!value.IsSpecified()) return std::nullopt;
    if (value.GetAttributeValueType() == AVTE_DIMENSION) {
        std::int64_t const length =
            CountHundredthMillimetres(static_cast<DimensionValue const&>(value).GetValue());
        return Range{length, length};
    }
    if (value.GetAttributeValueType() != AVTE_RANGEOFDIMENSION) return std::nullopt;
    auto const& range = static_cast<RangeOfDimensionValue const&>(value);
    return Range{CountHundredthMillimetres(range.GetLowerBound()),
                 CountHundredthMillimetres(range.GetUpperBound())};
}
// Undoes CountHundredthMillimetres: 21000 becomes 210 mm. A setting that holds ranges gets one
// with equal ends.
FeatureInfo::Value DimensionFeatureInfo::MakeValue(std::int64_t number) const {
    Dimension const length(static_cast<double>(number), kHundredthMillimetre);
    if (GetFeatureIdWithContext().GetSetting().GetSyntax() == AVTE_RANGEOFDIMENSION)
        return MakeShared<RangeOfDimensionValue>(length, length);
    return MakeShared<DimensionValue>(length);
}
NumberFeatureInfo::Ranges DimensionFeatureInfo::ReadSupportedRanges() const {
    RangeOfDimension const range = GetHost().GetDimensionRange(GetFeatureIdWithContext());
    Ranges ranges;
    ranges.push_back(
        {CountHundredthMillimetres(range.GetLowerBound()), CountHundredthMillimetres(range.GetUpperBound())});
    return ranges;
}

bool SimpleValueBaseFeatureInfo::Fits(AttributeValue const& value, ValueTest const& test) {
    switch (test.comparison) {
        case EQUAL_TO:
            return value.IsEqual(*test.value);
        case NOT_EQUAL_TO:
            return !value.IsEqual(*test.value);
        // These values have no order here, so any comparison but the two above passes.
        default:
            return true;
    }
}
FeatureInfo::Value SimpleValueBaseFeatureInfo::GetValueThatFollows(ValueTest const& test) {
    // Null for another type leaves the choice to GetCandidate instead of storing a value the
    // setting can't hold.
    if (test.value->GetAttributeValueType() != syntax_) return nullptr;
    return Value(test.value->Clone());
}

FeatureInfo::Value BooleanFeatureInfo::GetCandidate(std::size_t index, ValueTest const&) {
    // True comes before false, whatever the test. The caller drops what doesn't satisfy it, so
    // NOT_EQUAL_TO true ends up with false, and null at index 2 stops its loop.
    return index < 2 ? MakeShared<BooleanValue>(index == 0) : nullptr;
}

FeatureInfo::CompareResultEnum StringFeatureInfo::CompareValue(tagComparisonEnum comparison,
                                                               AttributeValue const& test,
                                                               ConditionOptions const& options) {
    // Options are compared by their text. An unspecified one isn't converted and takes the
    // ordinary path.
    if (!IsOption(test)) return FeatureInfo::CompareValue(comparison, test, options);
    return FeatureInfo::CompareValue(comparison, StringValue(test.GetAsVraxString()), options);
}
bool StringFeatureInfo::RectifyValue(RectifyRequest const& request, Value const& test,
                                     FeaturePriority& blocking) {
    if (!IsOption(*test)) return FeatureInfo::RectifyValue(request, test, blocking);
    // The same conversion as in CompareValue, so that both judge a test alike, and so that the
    // value to follow is a string rather than an option.
    return FeatureInfo::RectifyValue(request, MakeShared<StringValue>(test->GetAsVraxString()), blocking);
}
FeatureInfo::Value StringFeatureInfo::GetCandidate(std::size_t index, ValueTest const&) {
    return index == 0 ? MakeShared<StringValue>(CKString()) : nullptr;
}
FeatureInfo::Value BytesFeatureInfo::GetCandidate(std::size_t index, ValueTest const&) {
    // One candidate only, without content. When it fails the test or is ruled out, the null at
    // index 1 ends the search.
    return index == 0 ? MakeShared<BytesValue>(ByteBuffer()) : nullptr;
}

}  // namespace drv
