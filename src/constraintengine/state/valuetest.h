// What is asked of the value of a setting: that it compares with another value, or with a set of options.
#pragma once

#include "constraintengine/conditions/conditionoptions.h"
#include "constraintengine/constraintids.h"

namespace drv {

class ConstraintMkII;

// Refers to what it compares with, so it is good only as long as that is.
struct ValueTest {
    ValueTest(tagComparisonEnum comparison, AttributeValue const& value, ConditionOptions const& options)
        : ValueTest(comparison, &value, nullptr, !value.IsSpecified(), options) {}
    ValueTest(tagComparisonEnum comparison, ValSet const& choices, ConditionOptions const& options)
        : ValueTest(comparison, nullptr, &choices, choices.GetSize() == 1 && choices.Contains(kUnspecified),
                    options) {}

    bool IsPositive() const noexcept { return comparison == EQUAL_TO || comparison == CONTAINS; }
    bool IsNegative() const noexcept { return comparison == NOT_EQUAL_TO || comparison == DOES_NOT_CONTAIN; }
    ValueTest operator!() const;  // holds where this one doesn't

    tagComparisonEnum comparison;
    AttributeValue const* value;  // null when there is a set
    ValSet const* choices;        // only for settings with options
    bool asksForUnspecified;      // whether there is a value at all, not which
    bool holdsForUnspecified;
    bool usesJobLevelValue;  // a special page without a value is tested with the job's

private:
    ValueTest(tagComparisonEnum comparison, AttributeValue const* value, ValSet const* choices,
              bool asksForUnspecified, ConditionOptions const& options);
};

// A test that a constraint wants to hold from now on, with copies of what it compares with.
struct Wish {
    Wish(ConstraintMkII const& constraint, ValueTest const& test);
    bool IsFor(ValueTest const& other) const;

    ConstraintMkII const* constraint;
    std::unique_ptr<AttributeValue const> value;
    std::unique_ptr<ValSet const> choices;
    ValueTest test;
    bool rulesOutUnspecified = false;  // as observers were last told
};

}  // namespace drv
