/*
 * Settles at construction how a test treats a setting without a value, turns tests into their
 * opposite, and lets a Wish outlive the values it was made from.
 */
#include "constraintengine/state/valuetest.h"

#include "constraintengine/conditions/simplecondition.h"

namespace drv {

// IsNegative reads `comparison`, which is declared first and so is already set. "Equals
// unspecified" holds without a value, "not equal to unspecified" doesn't.
ValueTest::ValueTest(tagComparisonEnum comparison, AttributeValue const* value, ValSet const* choices,
                     bool asksForUnspecified, ConditionOptions const& options)
    : comparison(comparison),
      value(value),
      choices(choices),
      asksForUnspecified(asksForUnspecified),
      holdsForUnspecified(asksForUnspecified
                              ? !IsNegative()
                              : options.GetInterpretedTreatmentOfUnspecified() == OR_VALUE_IS_UNSPECIFIED),
      usesJobLevelValue(options.GetInterpretedTreatmentOfUnspecifiedInSpecialPages() == USE_JOB_LEVEL_VALUE) {
}

ValueTest ValueTest::operator!() const {
    ValueTest inverse = *this;
    inverse.comparison = SimpleCondition::GetInverseComparisonEnum(comparison);
    // Flipped too, or a setting without a value would get the same answer from a test and its
    // inverse.
    inverse.holdsForUnspecified = !holdsForUnspecified;
    return inverse;
}

Wish::Wish(ConstraintMkII const& constraint, ValueTest const& test)
    : constraint(&constraint),
      value(test.value ? test.value->Clone() : nullptr),
      choices(test.choices ? std::make_unique<ValSet const>(*test.choices) : nullptr),
      test(test) {
    // The copied test still points at the caller's objects. The clones live on the heap, so the
    // new pointers stay good when a Wish is moved.
    this->test.value = value.get();
    this->test.choices = choices.get();
}

bool Wish::IsFor(ValueTest const& other) const {
    return test.comparison == other.comparison && test.holdsForUnspecified == other.holdsForUnspecified &&
           test.usesJobLevelValue == other.usesJobLevelValue &&
           (choices ? *choices == *other.choices : value->IsEqual(*other.value));
}

}  // namespace drv
