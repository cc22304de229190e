/*
 * Builds conditions from the operands that callers have at hand and combines them. The
 * constructors for numbers, lengths, ranges and texts wrap their operand in an attribute value and
 * pass it to the private constructor, which makes the SingleValueCondition. Sets of options and
 * pairs of settings get condition classes of their own. The result ends up in `condition_`, which
 * is shared, not cloned, when conditions are combined.
 */
#include "constraintengine/stating/condition.h"

#include "constraintengine/conditions/compoundconditions.h"
#include "constraintengine/conditions/valueconditions.h"

namespace drv {

Condition::Condition(Condition const& first, Condition const& second,
                     ComplexConditionOptions const& options) {
    // An empty side is left out, and the options with it: empty and A give A's own shared object,
    // two empty ones give an empty condition. Without this, ComplexCondition would be handed a
    // null pointer.
    if (first.IsEmpty() || second.IsEmpty())
        condition_ = first.IsEmpty() ? second.condition_ : first.condition_;
    else
        condition_ = MakeShared<ComplexCondition>(first.condition_, second.condition_, options);
}

Condition::Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison,
                     ConstrainableFeature const& right, ConditionOptions const& options)
    : condition_(new FeatureRelationCondition(feature, comparison, right, options)) {}
Condition::Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison, ValSet const& test,
                     ConditionOptions const& options)
    : condition_(new MultiValueCondition(feature, comparison, test, options)) {}

Condition::Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison, ValueId const& test,
                     ConditionOptions const& options)
    : condition_(new SingleValueCondition(feature, comparison, test, options)) {}
Condition::Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison, std::int32_t test,
                     ConditionOptions const& options)
    : Condition(feature, comparison, IntegerValue(test), options) {}
Condition::Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison,
                     RangeOfInteger const& test, ConditionOptions const& options)
    : Condition(feature, comparison, RangeOfIntegerValue(test.GetLowerBound(), test.GetUpperBound()),
                options) {}
Condition::Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison, Dimension const& test,
                     ConditionOptions const& options)
    : Condition(feature, comparison, DimensionValue(test), options) {}
Condition::Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison,
                     RangeOfDimension const& test, ConditionOptions const& options)
    : Condition(feature, comparison, RangeOfDimensionValue(test.GetLowerBound(), test.GetUpperBound()),
                options) {}
Condition::Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison, CKString const& test,
                     ConditionOptions const& options)
    : Condition(feature, comparison, StringValue(test), options) {}
// The value is cloned because the constructors that delegate here pass a temporary, which is gone
// once this one is done.
Condition::Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison,
                     AttributeValue const& test, ConditionOptions const& options)
    : condition_(new SingleValueCondition(feature, comparison, test.Clone(), options)) {}

Condition Condition::operator|(Condition const& other) const { return Condition(*this, other, {}); }

bool Condition::operator==(Condition const& other) const {
    // Two empty conditions are equal, an empty and a filled one are not. The check also keeps the
    // next line from dereferencing null.
    if (IsEmpty() || other.IsEmpty()) return IsEmpty() && other.IsEmpty();
    return condition_->IsEqual(*other.condition_);
}

// Works on a clone of this condition, so the result doesn't depend on how long the original lives.
Condition IConditionMkII::operator|(Condition const& other) const { return Condition(*this) | other; }

}  // namespace drv
