/*
 * Answers, for settings made of options and for collections, what the general logic of FeatureInfo
 * asks: whether a value fits a test, whether it is supported, and which values are worth trying.
 * Option values are turned into sets by GetOptions first, with kUnspecified standing for the lack
 * of a value, so that most questions become set comparisons. Supported values come from the host
 * and are kept after the first request. A collection has no options; a Boolean stands for its
 * being there.
 */
#include "constraintengine/state/optionfeatureinfo.h"

#include "constraintengine/engine/constraintengine.h"
#include "datamodel/attributes/listofvalues.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

constexpr tagValueEnum kMixedSizes = ValueNamed(FeatureNamed("kdrv-media-size-option"), "Mixed_Sizes");

// Takes a copy, so the test's own set stays as it is. A list that has a value never needs the
// unspecified mark: {A, unspecified} is compared as {A}.
ValSet WithoutUnspecified(ValSet options) {
    options.Remove(kUnspecified);
    return options;
}

}  // namespace

// An empty result means that the value isn't made of options at all. That differs from
// {kUnspecified}, which is a proper answer for a missing value.
ValSet OptionBaseFeatureInfo::GetOptions(AttributeValue const& value) {
    if (!value.IsSpecified()) return {kUnspecified};
    if (value.GetAttributeValueType() == AVTE_OPTION)
        return {static_cast<OptionValue const&>(value).GetValueIdValue().GetValueEnum()};
    if (value.GetAttributeValueType() != AVTE_LISTOFVALUES) return {};
    auto const& list = static_cast<ListOfValues const&>(value);
    return list.GetElementSyntax() == AVTE_OPTION ? ValSet(list) : ValSet();
}
ValSet OptionBaseFeatureInfo::GetCurrentOptions() {
    return IsCurrentSpecified() ? GetOptions(*GetCurrentValue()) : ValSet{kUnspecified};
}

// Returns a reference into the kept answer, so don't hold on to it across anything that resets
// supportedValues_.
ValSet const& OptionBaseFeatureInfo::GetSupportedValues() {
    if (!supportedValues_) supportedValues_ = GetHost().GetSupportedValues(GetFeatureIdWithContext());
    return *supportedValues_;
}
// Being without a value counts as one more option, which exists unless the setting is required.
bool OptionBaseFeatureInfo::HasOption(tagValueEnum value) {
    return value == kUnspecified ? !IsRequired() : GetSupportedValues().Contains(value);
}
// Values made at run time needn't be among those the host lists, so a setting that accepts such
// values lets them pass.
bool OptionBaseFeatureInfo::IsOptionSupported(ValueId const& value) {
    return HasOption(value.GetValueEnum()) ||
           (value.IsDynamicallyGeneratedAttributeId() && IsUserDefinable());
}
bool OptionBaseFeatureInfo::IsAnyValueSupported(ValSet const& values) {
    return std::any_of(values.begin(), values.end(),
                       [this](tagValueEnum value) { return IsOptionSupported(value); });
}
bool OptionBaseFeatureInfo::AreAllValuesSupported(ValSet const& values) {
    return std::all_of(values.begin(), values.end(),
                       [this](tagValueEnum value) { return IsOptionSupported(value); });
}
bool OptionBaseFeatureInfo::IsValueSupported(AttributeValue const& value) {
    ValSet const options = GetOptions(value);
    // The check for emptiness matters: all_of is true for an empty set, so a value of a foreign
    // type would otherwise count as supported.
    return !options.IsEmpty() && AreAllValuesSupported(options);
}

// A setting that can't change has only the option that it is set to.
bool OptionFeatureInfo::HasOption(tagValueEnum value) {
    return IsFixed() ? GetCurrentOptions().Contains(value) : OptionBaseFeatureInfo::HasOption(value);
}
// Whether the setting could have a value that the set lacks. With A and B supported and no value
// required, {A, B} still leaves the unspecified state outside; {A, B, unspecified} leaves nothing.
bool OptionFeatureInfo::HasOptionOutside(ValSet const& values) {
    if (IsFixed()) return !values.Contains(GetCurrentOptions());
    return !values.Contains(GetSupportedValues()) || (!IsRequired() && !values.Contains(kUnspecified));
}
bool OptionFeatureInfo::DoesSetCoverFeature(ValSet const& values) {
    if (HasOptionOutside(values)) return false;
    ValSet const current = GetCurrentOptions();
    bool const wasMadeAtRunTime = std::any_of(current.begin(), current.end(), [](tagValueEnum value) {
        return ValueId(value).IsDynamicallyGeneratedAttributeId();
    });
    // A setting that accepts values made at run time, and has one now, isn't limited to the
    // supported ones. No set is taken to cover it then.
    return !(wasMadeAtRunTime && IsUserDefinable());
}
bool OptionFeatureInfo::CanTakeValueSet(tagComparisonEnum comparison, ValSet const& values) {
    // To differ from the set, it needs a value outside it, and a user-definable setting can be
    // given one. Any other comparison needs an option from within the set, so an empty set can't
    // be met.
    if (comparison == NOT_EQUAL_TO) return IsUserDefinable() || HasOptionOutside(values);
    return std::any_of(values.begin(), values.end(), [this](tagValueEnum value) { return HasOption(value); });
}

bool OptionFeatureInfo::Fits(AttributeValue const& value, ValueTest const& test) {
    switch (test.comparison) {
        case EQUAL_TO:
            return test.choices->Contains(GetOptions(value));
        case NOT_EQUAL_TO:
            return !test.choices->Contains(GetOptions(value));
        default:
            return true;
    }
}
FeatureInfo::Value OptionFeatureInfo::GetValueThatFollows(ValueTest const& test) {
    // {A} leaves no choice and gives A. For {A, B} the answer is null, and GetCandidate offers the
    // options in turn.
    if (test.choices->GetSize() != 1) return nullptr;
    return MakeShared<OptionValue>(ValueId(*test.choices->begin()));
}
FeatureInfo::Value OptionFeatureInfo::GetCandidate(std::size_t index, ValueTest const& test) {
    ValSet const& options = test.IsPositive() ? *test.choices : GetSupportedValues();
    if (index >= options.GetSize()) return nullptr;
    // That pages differ in size tells how a job is. It is no way to keep a rule, so it is passed over.
    if (options.begin()[index] >= kMixedSizes && options.Contains(kMixedSizes)) ++index;
    // The step over Mixed_Sizes can lead past the end, hence the second check. For {A,
    // Mixed_Sizes, B}, index 0 gives A, 1 gives B and 2 gives null, which ends the search. This
    // relies on the set being in ascending order, as every option from Mixed_Sizes on is shifted
    // by one.
    return index < options.GetSize() ? MakeShared<OptionValue>(ValueId(options.begin()[index])) : nullptr;
}
// A job's pages can differ in size, but no page has several.
FeatureInfo::Value OptionFeatureInfo::GetJobLevelDefaultValue() const {
    Value value = FeatureInfo::GetJobLevelDefaultValue();
    return value && GetOptions(*value).Contains(kMixedSizes) ? nullptr : value;
}

bool OptionFeatureInfo::IsRuledOut(ValueId const& value) {
    return !GetConstraintsAgainst(OptionValue(value)).empty();
}
// True when the disabling is already in effect, that is, when constraints rule out each value
// concerned. With SET_INCLUDE, a listed value that the setting doesn't have makes the answer
// false.
bool OptionFeatureInfo::EvaluateDisable(ValSet const& values, tagSetIncludeOrExcludeEnum includeOrExclude) {
    if (includeOrExclude == SET_INCLUDE)
        return std::all_of(values.begin(), values.end(),
                           [this](tagValueEnum value) { return HasOption(value) && IsRuledOut(value); });
    // With A, B and C supported, no value required and the set {A}, the others are B, C and
    // unspecified. All three must be ruled out.
    ValSet others = IsFixed() ? GetCurrentOptions() : GetSupportedValues();
    if (HasOption(kUnspecified)) others.Add(kUnspecified);
    others.RemoveSet(values);
    return std::all_of(others.begin(), others.end(),
                       [this](tagValueEnum value) { return IsRuledOut(value); });
}
void OptionFeatureInfo::ApplyDisable(ConditionStateEnum desired, ConstraintMkII const* constraint,
                                     ValSet const& values, tagSetIncludeOrExcludeEnum includeOrExclude) {
    // Only the disabling of single values is handled here; the base class deals with the setting
    // as a whole.
    if (values.IsEmpty() ||
        constraint->GetConstraintOptions().GetDisableBehaviorEnum() != DBE_DISABLE_VALUES_ONLY)
        return FeatureInfo::ApplyDisable(desired, constraint, values, includeOrExclude);
    if (!IsTrue(desired)) return RemoveConstraintMarks(constraint, false);
    // Disabling the listed values is the wish to differ from them, and disabling all others is the
    // wish to be among them.
    ValueTest test(includeOrExclude == SET_INCLUDE ? NOT_EQUAL_TO : EQUAL_TO, values, USE_UNSPECIFIED);
    // Unspecified is treated like any other member. Disabling {A} leaves it acceptable, while
    // disabling everything except {A} doesn't.
    test.holdsForUnspecified = values.Contains(kUnspecified) == test.IsPositive();
    RecordWish(*constraint, test);
}

bool MultiOptionFeatureInfo::RectifyValue(RectifyRequest const& request, Value const& test,
                                          FeaturePriority& blocking) {
    // One real option can only be added to a list or taken out of it. With other comparisons the
    // call fails and leaves `blocking` as it was. Lists and the unspecified value pass with any
    // comparison.
    bool const isOption =
        test->GetAttributeValueType() == AVTE_OPTION && !GetOptions(*test).Contains(kUnspecified);
    return (!isOption || request.comparison == CONTAINS || request.comparison == DOES_NOT_CONTAIN) &&
           OptionBaseFeatureInfo::RectifyValue(request, test, blocking);
}
bool MultiOptionFeatureInfo::AreValuesAcceptable(tagComparisonEnum comparison, AttributeValue const& test) {
    // Negative tests are accepted without a look at the values. For the others, options are
    // checked one by one, not as a combination.
    if (comparison == NOT_EQUAL_TO || comparison == DOES_NOT_CONTAIN) return true;
    ValSet const values = GetOptions(test);
    return values.Contains(kUnspecified) ? !IsRequired() : AreAllValuesSupported(values);
}
bool MultiOptionFeatureInfo::DoesSetCoverFeature(ValSet const& values) {
    // The current options are checked too, since they may go beyond the supported ones. Without a
    // value they are {kUnspecified}, which the set must then contain.
    return values.Contains(GetSupportedValues()) && values.Contains(GetCurrentOptions());
}

bool MultiOptionFeatureInfo::Fits(AttributeValue const& value, ValueTest const& test) {
    ValSet const current = GetOptions(value);
    switch (test.comparison) {
        case EQUAL_TO:
            return current == WithoutUnspecified(*test.choices);
        case NOT_EQUAL_TO:
            return !(current == WithoutUnspecified(*test.choices));
        case CONTAINS:
            return current.Contains(WithoutUnspecified(*test.choices));
        case DOES_NOT_CONTAIN:
            // One missing option is enough: {A, C} passes for the test {A, B}.
            return !current.Contains(WithoutUnspecified(*test.choices));
        default:
            return true;
    }
}
FeatureInfo::Value MultiOptionFeatureInfo::GetValueThatFollows(ValueTest const& test) {
    ValSet options = *test.choices;
    // CONTAINS adds to what is there: with {A} set, a test for B gives {A, B}, where EQUAL_TO
    // gives {B} alone. If there was no value, the unspecified mark that comes along is dropped
    // below.
    if (test.comparison == CONTAINS) options.AddSet(GetCurrentOptions());
    return WithoutUnspecified(options).MakeListOfValues();
}
FeatureInfo::Value MultiOptionFeatureInfo::GetReducedValue(ValueTest const& test) {
    if (test.comparison != DOES_NOT_CONTAIN) return nullptr;
    ValSet options = GetCurrentOptions();
    options.RemoveSet(*test.choices);
    // Taking B from {A, B} leaves {A}. Taking it from {B} leaves nothing, and that has to become
    // the unspecified value, because an empty list doesn't count as one.
    return options.IsEmpty() ? GetUnspecifiedValue() : options.MakeListOfValues();
}
// Offers lists of one option each, never combinations. The test is ignored, so some may not fit
// it.
FeatureInfo::Value MultiOptionFeatureInfo::GetCandidate(std::size_t index, ValueTest const&) {
    ValSet const& options = GetSupportedValues();
    return index < options.GetSize() ? ValSet{options.begin()[index]}.MakeListOfValues() : nullptr;
}

bool MultiOptionFeatureInfo::KeepsChange(AttributeValue const& value, AttributeValue const* before) {
    ValSet const options = GetOptions(value), current = GetCurrentOptions();
    ValSet const former = IsSpecified(before) ? GetOptions(*before) : ValSet{kUnspecified};
    ValSet all = current;
    all.AddSet(former);
    return std::all_of(all.begin(), all.end(), [&](tagValueEnum option) {
        bool const isIn = current.Contains(option);
        // Only options that were added or removed matter, and the new value must agree with the
        // current one on them. From {A, B} to {A, C}, B went and C came: {C} keeps that change,
        // {A} loses it.
        return isIn == former.Contains(option) || isIn == options.Contains(option);
    });
}

// Zero also for a collection that isn't a list, so callers must check the path before they read it
// as an empty list.
unsigned ContextFeatureInfo::GetNumberOfItems() const {
    FeatureIdWithContext const& path = GetFeatureIdWithContext();
    return path.IsListOfValuesOfListOfAttributes() ? GetHost().GetNumberOfListItems(path) : 0;
}
FeatureInfo::Value ContextFeatureInfo::ReadCurrentValue() const {
    FeatureIdWithContext const& path = GetFeatureIdWithContext();
    // A list without items counts as missing even if the host calls it specified.
    if (!GetHost().IsSpecified(path) || (path.IsListOfValuesOfListOfAttributes() && GetNumberOfItems() == 0))
        return nullptr;
    return MakeShared<BooleanValue>(true);
}
bool ContextFeatureInfo::IsValueAllowed(AttributeValue const& value) {
    // The one value that can be allowed is none at all, and only where the collection may be
    // missing.
    return !value.IsSpecified() && !IsRequired();
}
bool ContextFeatureInfo::IsValueSupported(AttributeValue const& value) {
    return value.GetAttributeValueType() == AVTE_BOOLEAN;
}
FeatureInfo::Value ContextFeatureInfo::GetCandidate(std::size_t index, ValueTest const&) {
    // There is a single candidate, being there; the null for index 1 ends the search.
    return index == 0 ? MakeShared<BooleanValue>(true) : nullptr;
}
void ContextFeatureInfo::Store(Value const& value, std::uint32_t constraintNumber) {
    // Only whether there is a value reaches the host; what the Boolean says isn't looked at here.
    GetHost().SetIsSpecified(GetFeatureIdWithContext(), IsSpecified(value.Get()), constraintNumber, true);
}

}  // namespace drv
