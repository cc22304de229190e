// How a condition is stated: "the media type equals transparency". A value; copies share what they hold.
#pragma once

#include "constraintengine/conditions/conditionmkii.h"
#include "constraintengine/conditions/conditionoptions.h"
#include "constraintengine/contexts/constrainablefeature.h"
#include "datamodel/attributes/ranges.h"
#include "datamodel/attributes/scalarvalues.h"

namespace drv {

// A declaration is enough here, as this header only takes references to it.
class ComplexConditionOptions;

class Condition {
public:
    Condition() = default;  // holds nothing
    // Clones, so the caller keeps its object and may let it go at once.
    explicit Condition(IConditionMkII const& condition) : condition_(condition.Clone()) {}
    Condition(Condition const& first, Condition const& second, ComplexConditionOptions const& options);

    // Two settings compared with each other.
    Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison,
              ConstrainableFeature const& right, ConditionOptions const& options = {});
    // The enum type decides what the right side means: a tagFeatureEnum is another setting, a
    // tagValueEnum an option to compare with.
    Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison, tagFeatureEnum right,
              ConditionOptions const& options = {})
        : Condition(feature, comparison, ConstrainableFeature(right), options) {}
    // A setting compared with a value.
    Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison, tagValueEnum test,
              ConditionOptions const& options = {})
        : Condition(feature, comparison, ValueId(test), options) {}
    Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison, ValueId const& test,
              ConditionOptions const& options = {});
    Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison, ValSet const& test,
              ConditionOptions const& options = {});
    Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison, std::int32_t test,
              ConditionOptions const& options = {});
    Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison, RangeOfInteger const& test,
              ConditionOptions const& options = {});
    Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison, Dimension const& test,
              ConditionOptions const& options = {});
    Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison, RangeOfDimension const& test,
              ConditionOptions const& options = {});
    Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison, CKString const& test,
              ConditionOptions const& options = {});
    // Takes exactly bool. With a plain bool parameter, a text literal would land here, because the
    // built-in conversion from pointer to bool is preferred over building a CKString.
    Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison, std::same_as<bool> auto test,
              ConditionOptions const& options = {})
        : Condition(feature, comparison, BooleanValue(test), options) {}

    // Both hold. A condition that holds nothing adds nothing.
    Condition operator|(Condition const& other) const;
    bool operator==(Condition const& other) const;

    // To be asked before operator-> is used, which gives null for an empty condition.
    bool IsEmpty() const noexcept { return !condition_; }
    SharedPtr<IConditionMkII> const& Get() const noexcept { return condition_; }
    // Gives a non-const condition even from a const Condition. As copies share the object, a
    // change made through it, such as by Initialize, shows in all of them.
    IConditionMkII* operator->() const noexcept { return condition_.Get(); }

private:
    // Serves the public constructors that take numbers, lengths, ranges, texts and bools. The
    // value need only live during the call, since it is cloned.
    Condition(ConstrainableFeature const& feature, tagComparisonEnum comparison, AttributeValue const& test,
              ConditionOptions const& options);

    // Null when the condition is empty, as after the default constructor or after combining two
    // empty conditions.
    SharedPtr<IConditionMkII> condition_;
};

}  // namespace drv
