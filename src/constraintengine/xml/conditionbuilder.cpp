/*
 * Collects the feature, the operation and the values of one condition and turns them into a
 * Condition at the end. The variant value_ records which kind of value came last; keywords and the
 * other feature are only marked there and lie in members of their own. BuildCondition first
 * settles the operation, which may still change the keywords or options, and then picks the
 * constructor by the kind in value_. Without a value there it falls back on the conditions on
 * paper, which need a handler from the destination.
 */
#include "constraintengine/xml/conditionbuilder.h"

#include "constraintengine/conditions/compoundconditions.h"
#include "constraintengine/xml/vocabulary.h"

namespace drv {

namespace {

constexpr auto kUnit = kHundredthMillimetre;  // of the lengths in constraint files

RangeOfDimension ToLengths(RangeOfInteger const& range) {
    return {Dimension(range.GetLowerBound(), kUnit), Dimension(range.GetUpperBound(), kUnit)};
}

}  // namespace

ConstrainableFeature ConditionBuilder::Feature::Make() const {
    if (contexts.empty()) return ConstrainableFeature(id);
    ContextSet set;
    for (auto const& context : contexts) set.Add(context);
    return ConstrainableFeature(id, set);
}

bool ConditionBuilder::IsLength() const { return feature_.id.GetVraxSyntax() == EVRAX_DIMENSION; }
bool ConditionBuilder::HoldsSet() const {
    VraxSyntax const syntax = feature_.id.GetVraxSyntax();
    return syntax == EVRAX_1SETOF_KEYWORD || syntax == EVRAX_1SETOF_ENUM;
}

void ConditionBuilder::AddKeywordValue(std::string_view name) {
    // Names are looked up among the values of the feature, so one that comes before the feature is
    // dropped.
    if (!feature_.IsSet()) return;
    auto const known = name == "unspecified" ? ValueId() : ValueId::Find(feature_.id, name);
    keywords_.push_back(known ? *known : ValueId::GetValueIdForStringValue(feature_.id, CKString(name)));
    value_ = Keywords{};
}
void ConditionBuilder::SetIntegerValue(std::int32_t value) {
    if (!feature_.IsSet()) return;
    // The feature decides what the number means, so it has to be set first: 2100 is 21 mm for a
    // feature of lengths and the plain number for another.
    if (IsLength())
        value_ = Dimension(value, kUnit);
    else
        value_ = value;
}
void ConditionBuilder::SetRangeValue(RangeOfInteger const& value) {
    if (!feature_.IsSet()) return;
    if (IsLength())
        value_ = ToLengths(value);
    else
        value_ = value;
}
void ConditionBuilder::SetValueFeature(FeatureId const& feature) {
    right_.id = feature;
    value_ = OtherFeature{};
}
void ConditionBuilder::AddPageSizeType(PageSizeTypeEnum type) {
    for (PageSizeTypeEnum const each : MediaSizeTypeCondition::Expand(type)) pageSizeTypes_.push_back(each);
}
void ConditionBuilder::SetMediaSizeRange(RangeOfInteger const& x, RangeOfInteger const& y) {
    // Two default ranges count as no limits, which leaves the page size types and the tray kind
    // their turn in BuildPaperCondition.
    if (x == RangeOfInteger() && y == RangeOfInteger()) return;
    auto const process = ToLengths(x), crossProcess = ToLengths(y);
    limits_ = {process.GetLowerBound(), process.GetUpperBound(), crossProcess.GetLowerBound(),
               crossProcess.GetUpperBound()};
}

// An operation may also say what an unspecified setting counts as: one of several values says it by itself.
tagComparisonEnum ConditionBuilder::GetComparison() {
    bool const isAbsentIncluded = operation_ == "absent-or-equal-to";
    if (isAbsentIncluded || operation_ == "present-and-not-equal-to") {
        // Keywords A and B become the set A, B, unspecified. Each call adds another entry, one
        // more reason why a builder makes only one condition.
        if (std::holds_alternative<Keywords>(value_))
            keywords_.emplace_back();
        else
            MergeConditionOptions(isAbsentIncluded ? OR_VALUE_IS_UNSPECIFIED : AND_VALUE_IS_NOT_UNSPECIFIED);
    }
    return constraintwords::FindComparison(operation_).value_or(EQUAL_TO);
}

Condition ConditionBuilder::BuildCondition() {
    if (!feature_.IsSet()) return {};
    // Has to come before the visit, which reads the keywords and options that this call may
    // extend. With "absent-or-equal-to" a single keyword has become two by then, and so is
    // compared as a set.
    tagComparisonEnum const comparison = GetComparison();
    ConstrainableFeature const feature = feature_.Make();
    return std::visit(
        [&]<class Value>(Value const& value) -> Condition {
            if constexpr (std::is_same_v<Value, std::monostate>) {
                // Only these two operations are complete without a value; with another one the
                // value can only be one on paper.
                if (operation_ != "absent" && operation_ != "present") return BuildPaperCondition(comparison);
                if (HoldsSet()) return {feature, comparison, ValSet{kUnspecified}, options_};
                return {feature, comparison, kUnspecified, options_};
            } else if constexpr (std::is_same_v<Value, Keywords>) {
                if (keywords_.size() == 1 && !HoldsSet())
                    return {feature, comparison, keywords_.front(), options_};
                return {feature, comparison, ValSet(keywords_), options_};
            } else if constexpr (std::is_same_v<Value, OtherFeature>) {
                return {feature, comparison, right_.Make(), options_};
            } else {
                return {feature, comparison, value, options_};
            }
        },
        value_);
}

Condition ConditionBuilder::BuildPaperCondition(tagComparisonEnum comparison) {
    // The first kind that is there wins: limits hide page size types, and these hide the tray
    // kind.
    if (limits_) return Make<MediaSizeRangeCondition>(comparison, *limits_, destination_.sizeRanges);
    if (!pageSizeTypes_.empty())
        return Make<MediaSizeTypeCondition>(comparison, pageSizeTypes_, destination_.sizeTypes);
    if (trayType_) return Make<TrayTypeCondition>(comparison, *trayType_, destination_.trays);
    return {};
}

template <class Paper>
Condition ConditionBuilder::Make(tagComparisonEnum comparison, auto const& values, auto* handler) {
    // Remembered because an empty condition alone looks like one without a value.
    // RelationshipReader drops the whole rule on this flag; otherwise it could state the rule with
    // this trigger condition left out.
    isHandlerMissing_ = !handler;
    if (isHandlerMissing_) return {};
    return Condition(Paper(feature_.Make(), comparison, values, *handler, options_));
}

Condition ConditionBuilder::BuildDisableCondition() const {
    // The operation, values and options that were collected play no part here; the feature is
    // compared with an empty set.
    if (!feature_.IsSet()) return {};
    return Condition(DisableCondition(feature_.Make(), SET_INCLUDE, ValSet()));
}

}  // namespace drv
