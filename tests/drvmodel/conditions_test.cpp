// Conditions that are bound to the settings of a model in memory.
#include "constraintengine/conditions/calculatedcondition.h"
#include "constraintengine/conditions/compoundconditions.h"
#include "constraintengine/conditions/valueconditions.h"

#include <gtest/gtest.h>

#include "datamodel/dictionaries/vocabulary.h"
#include "support/memoryhost.h"
#include "support/paths.h"

namespace drv {

namespace {

// In the order of their strength.
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type"), kFinishings = FeatureNamed("finishings"),
                         kJobName = FeatureNamed("job-name");
// These continue the order above, so kScale is stronger than kCopies and kCopies is stronger than
// kTrayLevel. Many expectations below rest on the weaker setting being the one that moves.
constexpr tagFeatureEnum kScale = FeatureNamed("kdrv-ms-scale"), kCopies = FeatureNamed("copies"),
                         kTrayLevel = FeatureNamed("tray-level");
// The fixture supports kA and kB for the media type but not kC, which therefore serves as the
// unsupported value.
constexpr tagValueEnum kA{5010}, kB{5011}, kC{5012};

FeatureInfo::Value Option(tagValueEnum value) { return MakeShared<OptionValue>(ValueId(value)); }
FeatureInfo::Value Options(std::initializer_list<tagValueEnum> values) {
    return ValSet(values).MakeListOfValues();
}
// GetNumber returns this for a setting without a value. It lies outside the numbers that the tests
// expect, so the two can't be confused.
constexpr std::int32_t kNoNumber = -9999;
FeatureInfo::Value Integer(std::int32_t value) { return MakeShared<IntegerValue>(value); }

struct ConditionTest : testing::Test {
    // The host must come before the engine, which is built from it.
    SharedPtr<MemoryHost> host{new MemoryHost};
    ConstraintEngineMkII engine{host};
    // Bind returns references to constraints, and these pointers keep them alive until the end of
    // the test. When the vector grows, only the pointers move.
    std::vector<SharedPtr<ConstraintMkII>> constraints;
    RectifyObstacle obstacle;

    ConditionTest() {
        std::vector<FeatureIdWithContext> order;
        for (tagFeatureEnum const feature : {kMediaType, kFinishings, kJobName, kScale, kCopies, kTrayLevel})
            order.emplace_back(feature);
        // The order is handed over before Initialize, and it is the strength of the settings from
        // strongest to weakest.
        engine.SetFeatureOrder(order);
        engine.Initialize();
        (*host)[kMediaType] = {.value = Option(kA), .supportedValues = {kA, kB}};
        (*host)[kFinishings] = {.value = Options({kA, kB}), .supportedValues = {kA, kB, kC}};
        (*host)[kJobName] = {.value = MakeShared<StringValue>(ValueId(kB).GetDisplayString())};
        // Values that are written straight into the host, as here, are not reported as changes.
        // SetByUser is the way to make a setting count as chosen by the user.
        for (tagFeatureEnum const feature : {kScale, kCopies, kTrayLevel})
            (*host)[feature].value = Integer(1);
    }

    ConstraintMkII& Bind(Condition const& condition, ConstraintMkIIOptions const& options = {}) {
        // The same condition is trigger and target, as tests with one condition look only at the
        // trigger.
        return Bind(condition, condition, options);
    }
    ConstraintMkII& Bind(Condition const& trigger, Condition const& target,
                         ConstraintMkIIOptions const& options) {
        // A condition is first only a pattern. The definition collects the features that it
        // represents, and the constraint made from these is bound to actual settings of the host.
        ConstraintMkIIDefinition definition(trigger, target, options);
        definition.Initialize(&engine);
        RepresentedFeatures represented(*host);
        FeatureInfoLists lists;
        definition.GetRepresentedFeatures(represented, lists);
        FeatureInfos features;
        // Each list holds the settings that one represented feature can stand for. Taking the
        // first requires that no list is empty.
        for (FeatureInfos const* each : lists) features.push_back((*each)[0]);
        constraints.push_back(MakeShared<ConstraintMkII>(engine, definition, features));
        return *constraints.back();
    }
    ConditionStateEnum Evaluate(Condition const& condition) {
        // Each call binds anew, so a condition can be evaluated several times without remembering
        // anything from before.
        return Bind(condition).GetTriggerCondition().EvaluateCondition();
    }
    auto Rectify(ConstraintMkII& constraint, ConditionStateEnum desired) {
        // The constraint is passed along with its own condition, so that a change can be told
        // apart from one by another constraint and can be released later with CONDITION_CLEAR.
        return constraint.GetTriggerCondition().AttemptToRectifyCondition(desired, &constraint, false,
                                                                          RECTIFY_ATTEMPT, obstacle);
    }
    void SetByUser(tagFeatureEnum feature, FeatureInfo::Value const& value) {
        (*host)[feature].value = value;
        FeatureIdWithContext const path(feature);
        // Reporting the setting is what makes this a choice of the user. It counts even if the
        // value is the one that was there before, which several tests make use of.
        host->AddFeatureInfosForSettings({path});
    }
    // From now on, settings remember what they were before constraints changed them.
    void EndChangesByUser() {
        // What was remembered is dropped first, then the waiting notifications are worked off.
        // After that the present values are those that a release has to bring back.
        host->ClearPrevious();
        host->ProcessMkIINotifierChange(OBSERVER_PRIORITY_DELAYED);
    }
    std::int32_t GetNumber(tagFeatureEnum feature) {
        FeatureInfo::Value const& value = (*host)[feature].value;
        // The cast is unchecked, so this is only for settings that hold integers, and the value
        // must not be null.
        return value->IsSpecified() ? static_cast<IntegerValue const&>(*value).GetValue() : kNoNumber;
    }
};

}  // namespace

TEST_F(ConditionTest, HoldsWhenTheSettingFitsTheTest) {
    ConstrainableFeature const unset(FeatureNamed("input-tray"));
    (*host)[FeatureNamed("input-tray")] = {.value = MakeShared<OptionValue>(), .supportedValues = {kA}};
    struct Case {
        Condition condition;
        ConditionStateEnum state;
    };
    // Nothing can equal an empty set, so that result is fixed and not just false for now. A
    // setting without a value fails EQUAL_TO and passes NOT_EQUAL_TO unless an option turns this
    // round. CONTAINS looks for one item, while EQUAL_TO compares the whole list, so {kA, kB}
    // contains kA but doesn't equal {kA}. In the last case the first operand holds and the second
    // doesn't, and the result is false: the operator | joins conditions that must all hold.
    std::vector<Case> const cases{
        {{kMediaType, EQUAL_TO, kA}, CONDITION_TRUE},
        {{kMediaType, EQUAL_TO, kB}, CONDITION_FALSE},
        {{kMediaType, NOT_EQUAL_TO, kB}, CONDITION_TRUE},
        {{kMediaType, EQUAL_TO, ValSet{kA, kB}}, CONDITION_TRUE},
        {{kMediaType, NOT_EQUAL_TO, ValSet{kA, kB}}, CONDITION_FALSE},
        {{kMediaType, EQUAL_TO, ValSet{}}, CONDITION_FALSE_AND_FIXED},
        {{kMediaType, NOT_EQUAL_TO, ValSet{}}, CONDITION_TRUE_AND_FIXED},
        {{unset, EQUAL_TO, ValSet{kA}}, CONDITION_FALSE},
        {{unset, EQUAL_TO, ValSet{kA}, OR_VALUE_IS_UNSPECIFIED}, CONDITION_TRUE},
        {{unset, NOT_EQUAL_TO, ValSet{kA}}, CONDITION_TRUE},
        {{unset, NOT_EQUAL_TO, ValSet{kA}, AND_VALUE_IS_NOT_UNSPECIFIED}, CONDITION_FALSE},
        {{kFinishings, CONTAINS, ValSet{kA}}, CONDITION_TRUE},
        {{kFinishings, EQUAL_TO, ValSet{kA}}, CONDITION_FALSE},
        {{kFinishings, EQUAL_TO, ValSet{kA, kB}}, CONDITION_TRUE},
        {{kJobName, EQUAL_TO, ValSet{kA, kB}}, CONDITION_TRUE},  // by the name that people read
        {{kJobName, NOT_EQUAL_TO, ValSet{kA, kB}}, CONDITION_FALSE},
        {{kJobName, NOT_EQUAL_TO, ValSet{kA, kC}}, CONDITION_TRUE},
        {{kCopies, EQUAL_TO, ValSet{kA}}, CONDITION_TRUE},  // a number can't be in a set of options
        {{kCopies, EQUAL_TO, kScale}, CONDITION_TRUE},
        {{kCopies, LESS_THAN, kScale}, CONDITION_FALSE},
        {{kCopies, EQUAL_TO, RangeOfInteger(0, 5)}, CONDITION_TRUE},
        {Condition(kCopies, EQUAL_TO, 1) | Condition(kMediaType, EQUAL_TO, kB), CONDITION_FALSE},
    };
    // The distance from the first element is the index of the case, which tells apart the cases
    // when one fails.
    for (Case const& c : cases) EXPECT_EQ(Evaluate(c.condition), c.state) << &c - cases.data();
}

TEST_F(ConditionTest, OptionsSayWhatIsDoneWithoutSupport) {
    using enum IConditionMkII::ConditionExecutableStateEnum;
    constexpr tagFeatureEnum kMissing = FeatureNamed("input-tray");
    (*host)[kMissing].isSupported = false;
    struct Case {
        Condition condition;
        IConditionMkII::ConditionExecutableStateEnum executable;
        ConditionStateEnum state;
    };
    // Without an option, a missing feature or value makes the condition unusable; with one, the
    // result is fixed as the option says. One supported value is enough: {kB, kC} is executable
    // although kC is not supported. Excluding kUnspecified, kA and kB leaves no supported value,
    // so this counts as unsupported as well. A text isn't bound to a list of supported values, so
    // kC is fine for the job name.
    std::vector<Case> const cases{
        {{kMediaType, EQUAL_TO, kB}, kExecutable, CONDITION_FALSE},
        {{kMissing, EQUAL_TO, kB}, kFeatureUnsupported, {}},
        {{kMissing, EQUAL_TO, kB, CONDITION_TRUE_IF_FEATURE_UNSUPPORTED},
         kFixedAsFeatureUnsupported,
         CONDITION_TRUE_AND_FIXED},
        {{kMissing, EQUAL_TO, kB, CONDITION_FALSE_IF_FEATURE_UNSUPPORTED},
         kFixedAsFeatureUnsupported,
         CONDITION_FALSE_AND_FIXED},
        {{kMediaType, EQUAL_TO, kMissing}, kFeatureUnsupported, {}},
        {{kMediaType, EQUAL_TO, kMissing, CONDITION_TRUE_IF_FEATURE_UNSUPPORTED},
         kFixedAsFeatureUnsupported,
         CONDITION_TRUE_AND_FIXED},
        {{kMediaType, EQUAL_TO, kC}, kOnlyUnsupportedValues, {}},
        {{kMediaType, EQUAL_TO, kC, CONDITION_TRUE_IF_ALL_VALUES_UNSUPPORTED},
         kExecutable,
         CONDITION_TRUE_AND_FIXED},
        {{kMediaType, EQUAL_TO, ValSet{kC}}, kOnlyUnsupportedValues, {}},
        {{kMediaType, EQUAL_TO, ValSet{kB, kC}}, kExecutable, CONDITION_FALSE},
        {{kMediaType, EQUAL_TO, ValSet{kC}, CONDITION_FALSE_IF_ALL_VALUES_UNSUPPORTED},
         kFixedAsValuesUnsupported,
         CONDITION_FALSE_AND_FIXED},
        {{kMediaType, NOT_EQUAL_TO, ValSet{kUnspecified, kA, kB}}, kOnlyUnsupportedValues, {}},
        {{kJobName, EQUAL_TO, ValSet{kC}}, kExecutable, CONDITION_FALSE},
    };
    for (Case const& c : cases) {
        IConditionMkII& condition = Bind(c.condition).GetTriggerCondition();
        EXPECT_EQ(condition.GetConditionExecutableState(), c.executable) << &c - cases.data();
        // This relies on the order of the enum: the states before kFeatureUnsupported can be
        // evaluated. For the others the state in the table is a blank and must not be compared.
        if (c.executable < kFeatureUnsupported) {
            EXPECT_EQ(condition.EvaluateCondition(), c.state) << &c - cases.data();
        }
        // Only an unsupported feature makes this true. A condition with nothing but unsupported
        // values is told by its executable state instead.
        EXPECT_EQ(condition.IsConditionInvalidDueToUnsupportedFeatures(),
                  c.executable == kFeatureUnsupported);
    }
}

TEST_F(ConditionTest, TheTestSaysHowToTreatASettingWithoutAValue) {
    struct Case {
        Condition condition;
        TreatmentOfUnspecifiedEnum treatment;
    };
    // The treatment follows from whether a setting without a value would pass the test. Unset is
    // not kA, so NOT_EQUAL_TO kA lets it pass; once kUnspecified is among the excluded values, it
    // no longer does. A treatment that is stated, as in the last case, is kept.
    std::vector<Case> const cases{
        {{kMediaType, EQUAL_TO, kA}, AND_VALUE_IS_NOT_UNSPECIFIED},
        {{kMediaType, EQUAL_TO, kUnspecified}, OR_VALUE_IS_UNSPECIFIED},
        {{kMediaType, NOT_EQUAL_TO, kA}, OR_VALUE_IS_UNSPECIFIED},
        {{kMediaType, NOT_EQUAL_TO, ValSet{kA, kUnspecified}}, AND_VALUE_IS_NOT_UNSPECIFIED},
        {{kFinishings, CONTAINS, ValSet{kA}}, AND_VALUE_IS_NOT_UNSPECIFIED},
        {{kMediaType, EQUAL_TO, kA, OR_VALUE_IS_UNSPECIFIED}, OR_VALUE_IS_UNSPECIFIED},
    };
    for (Case const& c : cases) {
        // The casts are unchecked and hold because each case is a single comparison, not a
        // conjunction.
        auto const& bound = static_cast<SimpleCondition const&>(Bind(c.condition).GetTriggerCondition());
        EXPECT_EQ(bound.GetConditionOptions().GetTreatmentOfUnspecified(), c.treatment) << &c - cases.data();
        auto const& stated = static_cast<SimpleCondition const&>(*c.condition.Get());
        // For all cases but the last the right side is true, so the pattern must have no
        // treatment; for the last it is false, so the pattern must have one. This shows that
        // binding fills in the treatment on a copy.
        EXPECT_NE(stated.GetConditionOptions().GetTreatmentOfUnspecified().has_value(), &c < &cases.back())
            << "the pattern stays as it was stated";
    }
}

TEST_F(ConditionTest, ARestrictionForGoodChangesTheCapabilities) {
    struct Case {
        Condition condition;
        ConditionStateEnum desired;
        std::string call;
    };
    // If a setting must be without a value for good, the feature as such can go, so it is removed.
    // If that must be false for good, the setting needs a value, so it becomes required. A set
    // that holds only kUnspecified acts like the single value.
    for (Case const& c :
         {Case{{kMediaType, EQUAL_TO, kUnspecified}, CONDITION_TRUE_AND_FIXED, "remove media-type"},
          Case{{kMediaType, EQUAL_TO, kUnspecified}, CONDITION_FALSE_AND_FIXED, "require media-type"},
          Case{{kFinishings, EQUAL_TO, ValSet{kUnspecified}}, CONDITION_TRUE_AND_FIXED, "remove finishings"},
          Case{{kFinishings, EQUAL_TO, ValSet{kUnspecified}},
               CONDITION_FALSE_AND_FIXED,
               "require finishings"}}) {
        // The cases share one host, so what the case before removed or required is undone and
        // announced. The commas make all three steps the body of the loop.
        for (tagFeatureEnum const feature : {kMediaType, kFinishings})
            (*host)[feature].isSupported = true, (*host)[feature].isRequired = false,
            host->ProcessFeatureChange(Path(feature));
        // Resetting may have left calls behind, and calls[0] below has to be the first one of the
        // restriction.
        host->calls.clear();
        EXPECT_EQ(Rectify(Bind(c.condition), c.desired), IConditionMkII::kRectified);
        ASSERT_FALSE(host->calls.empty()) << c.call;
        EXPECT_EQ(host->calls[0], c.call);
        host->calls.clear();
        // The option holds back both kinds of calls, so the same restriction must leave the
        // capabilities alone.
        Rectify(Bind(c.condition, CRE_PREVENT_CAPABILITY_REMOVAL), c.desired);
        EXPECT_TRUE(std::find(host->calls.begin(), host->calls.end(), c.call) == host->calls.end());
    }
}

TEST_F(ConditionTest, OneOfTwoRelatedSettingsFollowsTheOther) {
    constexpr auto kLowest = FEATURE_RELATION_SET_LOWEST_PRIORITY_FEATURE;
    constexpr auto kPreferLeft = FEATURE_RELATION_PREFER_SET_LEFT_FEATURE;
    constexpr auto kOnlyLeft = FEATURE_RELATION_ONLY_SET_LEFT_FEATURE;
    struct Case {
        tagFeatureEnum left, right;  // kScale is stronger than kCopies
        FeatureRelationBehaviorEnum behavior;
        bool isLeftChanged, isRightChanged, doesRightFollow;
    };
    // Left is 1 and right is 2, so both end at 1 if the right one follows and at 2 if the left one
    // does. With kLowest the weaker setting follows, unless it alone was just changed: in the
    // fourth case kCopies was, so the stronger kScale follows it. kPreferLeft moves the left one
    // unless only that was changed, and kOnlyLeft moves it even then.
    for (auto const& c : {Case{kScale, kCopies, kLowest, false, false, true},
                          Case{kCopies, kScale, kLowest, false, false, false},
                          Case{kCopies, kScale, kLowest, true, true, false},
                          Case{kCopies, kScale, kLowest, true, false, true},
                          Case{kScale, kCopies, kLowest, false, true, false},
                          Case{kScale, kCopies, kPreferLeft, false, false, false},
                          Case{kScale, kCopies, kPreferLeft, true, false, true},
                          Case{kScale, kCopies, kPreferLeft, true, true, false},
                          Case{kScale, kCopies, kOnlyLeft, true, false, false}}) {
        host->ProcessMkIINotifierAtReadOnlyPriority();
        ConstraintMkII& constraint = Bind({c.left, EQUAL_TO, c.right, c.behavior});
        (*host)[c.left].value = Integer(1);
        (*host)[c.right].value = Integer(2);
        for (tagFeatureEnum const feature : {kScale, kCopies}) SetByUser(feature, (*host)[feature].value);
        // Setting both start values has counted as a change by the user. Working off the
        // notifications ends that, so that only the choices made next are seen as fresh.
        host->ProcessMkIINotifierAtReadOnlyPriority();
        // The value is the same as before; being reported is all that matters here, and the
        // expected numbers stay the same for each case.
        if (c.isLeftChanged) SetByUser(c.left, Integer(1));
        if (c.isRightChanged) SetByUser(c.right, Integer(2));

        EXPECT_EQ(Rectify(constraint, CONDITION_TRUE), IConditionMkII::kRectified);
        int const expected = c.doesRightFollow ? 1 : 2;
        EXPECT_EQ(GetNumber(c.left), expected) << c.behavior << c.isLeftChanged << c.isRightChanged;
        EXPECT_EQ(GetNumber(c.right), expected) << c.behavior << c.isLeftChanged << c.isRightChanged;
    }
}

TEST_F(ConditionTest, APreferenceLeavesAloneWhatTheUserHasJustChosen) {
    // Only kScale may be set, and the user has just set it. An ordinary constraint would overrule
    // the user, as the last case of the test before shows, but a preference gives up and leaves 7
    // and 1 as they are.
    ConstraintMkII& constraint = Bind({kScale, EQUAL_TO, kCopies, FEATURE_RELATION_ONLY_SET_LEFT_FEATURE},
                                      CT_INTERATTRIBUTE_PREFERENCE);
    SetByUser(kScale, Integer(7));
    EXPECT_EQ(Rectify(constraint, CONDITION_TRUE), IConditionMkII::kNotRectified);
    EXPECT_EQ(GetNumber(kScale), 7);
    EXPECT_EQ(GetNumber(kCopies), 1);
}

TEST_F(ConditionTest, AfterwardsRelatedSettingsCompareAsDesired) {
    // The right setting is 0 and the left one runs from -1 to 1, which covers less, equal and
    // greater for each comparison. Both orders are tried so that the weaker setting is once on
    // either side.
    for (auto comparison : {EQUAL_TO, NOT_EQUAL_TO, LESS_THAN, GREATER_THAN, LESS_THAN_OR_EQUAL_TO,
                            GREATER_THAN_OR_EQUAL_TO, EQUAL_TO_INVERSE_OF, NOT_EQUAL_TO_INVERSE_OF})
        for (auto [left, right] : {std::pair(kScale, kCopies), {kCopies, kScale}})
            for (auto desired : {CONDITION_TRUE, CONDITION_FALSE})
                for (int value = -1; value <= 1; ++value) {
                    ConstraintMkII& constraint = Bind({left, comparison, right});
                    SetByUser(left, Integer(value));
                    SetByUser(right, Integer(0));
                    // The notifications are worked off before the remembered values are cleared,
                    // so neither setting counts as freshly chosen and the start values are what a
                    // release restores.
                    host->ProcessMkIINotifierAtReadOnlyPriority();
                    EndChangesByUser();
                    // A condition that already has the desired state needs no change, so there
                    // would be nothing to check.
                    if (constraint.GetTriggerCondition().EvaluateCondition() == desired) continue;
                    EXPECT_EQ(Rectify(constraint, desired), IConditionMkII::kRectified);
                    EXPECT_EQ(constraint.GetTriggerCondition().EvaluateCondition(), desired)
                        << SimpleCondition::GetDebugDisplayStringForComparisonEnum(comparison).ToUtf8()
                        << ": " << GetNumber(left) << " and " << GetNumber(right);
                    if (desired == CONDITION_FALSE) continue;  // that is final
                    // Clearing takes back what the constraint did, so both settings have the
                    // user's numbers again, whichever of them was moved.
                    Rectify(constraint, CONDITION_CLEAR);
                    EXPECT_EQ(std::pair(GetNumber(left), GetNumber(right)), std::pair(value, 0))
                        << "released from "
                        << SimpleCondition::GetDebugDisplayStringForComparisonEnum(comparison).ToUtf8();
                }
}

TEST_F(ConditionTest, TwoSettingsWithoutAValueAreEqual) {
    for (tagFeatureEnum const feature : {kScale, kCopies})
        (*host)[feature].value = MakeShared<IntegerValue>();
    // Both values are integers without a number, and this counts as equal. Below, 0 is compared
    // with no value, and that must not be equal.
    EXPECT_EQ(Evaluate({kScale, EQUAL_TO, kCopies}), CONDITION_TRUE);
    (*host)[kTrayLevel].value = Integer(0);
    EXPECT_EQ(Evaluate({kTrayLevel, EQUAL_TO, kCopies}), CONDITION_FALSE);
    (*host)[kMediaType].value = nullptr;
    (*host)[kFinishings].value = Options({});
    // A null pointer and an empty list are both taken as no value, even though one setting holds
    // an option and the other a list.
    EXPECT_EQ(Evaluate({kMediaType, EQUAL_TO, kFinishings}), CONDITION_TRUE);
}

TEST_F(ConditionTest, AnOptionFollowsTheListThatMustContainIt) {
    // Each comparison starts with the option that breaks it for the list {kA, kB}: kC isn't in it,
    // and kA is.
    for (auto const& [comparison, before] : {std::pair(CONTAINS, kC), {DOES_NOT_CONTAIN, kA}}) {
        ConstraintMkII& constraint = Bind({kFinishings, comparison, kMediaType});
        (*host)[kMediaType].supportedValues = {kA, kC};
        // The option is set before the notifications are worked off and the list after, so only
        // the list counts as fresh. With kA and kC supported, just one option fits each
        // comparison: kA for CONTAINS and kC for DOES_NOT_CONTAIN.
        SetByUser(kMediaType, Option(before));
        host->ProcessMkIINotifierAtReadOnlyPriority();
        SetByUser(kFinishings, Options({kA, kB}));
        IConditionMkII const& condition = constraint.GetTriggerCondition();
        EXPECT_EQ(condition.EvaluateCondition(), CONDITION_FALSE);
        EXPECT_EQ(Rectify(constraint, CONDITION_TRUE), IConditionMkII::kRectified);
        EXPECT_EQ(condition.EvaluateCondition(), CONDITION_TRUE);
    }
}

TEST_F(ConditionTest, CalculatesWithWholeNumbers) {
    using enum Expression::OperatorEnum;
    struct Case {
        int left;
        Expression::OperatorEnum operation;
        int right;
        std::optional<int> result;
    };
    constexpr int kMost = std::numeric_limits<int>::max();
    // Quotients are rounded to the nearest whole number, and a half goes down: 7 / 2 is 3.5 and
    // gives 3, 8 / 3 is 2.67 and also gives 3. The percentage is that of the left number in the
    // right one, so 50 of 200 is 25. Dividing by zero gives no value. Results that are too large
    // stop at the ends of the int range and don't wrap around.
    for (auto const& c :
         {Case{50, OPERATOR_PERCENT, 200, 25}, Case{7, OPERATOR_DIVIDE, 2, 3}, Case{8, OPERATOR_DIVIDE, 3, 3},
          Case{7, OPERATOR_DIVIDE, 0, {}}, Case{7, OPERATOR_PERCENT, 0, {}},
          Case{7, OPERATOR_SUBTRACT, 9, -2}, Case{kMost, OPERATOR_ADD, 1, kMost},
          Case{kMost, OPERATOR_MULTIPLY, -2, -kMost - 1}}) {
        SetByUser(kScale, Integer(c.left));
        SetByUser(kCopies, Integer(c.right));
        Expression const expression(kScale, c.operation, kCopies);
        auto const result = expression.EvaluateExpression(*host->GetFeatureInfo(Path(kScale), true),
                                                          *host->GetFeatureInfo(Path(kCopies), true));
        ASSERT_EQ(result->IsSpecified(), c.result.has_value());
        // An empty expected result ends the check early, so the optional is read only if it holds
        // a number.
        EXPECT_TRUE(!c.result || result->IsEqual(IntegerValue(*c.result))) << c.left << " " << c.operation;
    }
}

TEST_F(ConditionTest, AfterwardsTheCalculationComparesAsDesired) {
    using enum Expression::OperatorEnum;
    for (auto operation : {OPERATOR_ADD, OPERATOR_SUBTRACT, OPERATOR_MULTIPLY})
        for (auto comparison : {EQUAL_TO, NOT_EQUAL_TO, LESS_THAN, GREATER_THAN_OR_EQUAL_TO,
                                EQUAL_TO_INVERSE_OF, NOT_EQUAL_TO_INVERSE_OF})
            for (auto desired : {CONDITION_TRUE, CONDITION_FALSE})
                for (tagFeatureEnum const changed : {kTrayLevel, kScale, kCopies})
                    for (int value : {-6, 1, 4, 5, 6}) {
                        // The tray level is compared with the result of scale and copies, so three
                        // settings can move to reach the desired state.
                        CalculatedCondition const stated(kTrayLevel, comparison,
                                                         Expression(kScale, operation, kCopies), {});
                        ConstraintMkII& constraint = Bind(Condition(stated));
                        // The numbers start at 12, 3 and -2, a sum of 1 and a product of -6, so
                        // one changed number makes some of the comparisons true and leaves others
                        // false.
                        for (auto const& [feature, number] :
                             {std::pair(kTrayLevel, 12), {kScale, 3}, {kCopies, -2}})
                            SetByUser(feature, Integer(number));
                        host->ProcessMkIINotifierAtReadOnlyPriority();
                        // Only this setting counts as chosen by the user, because the start values
                        // were worked off one line earlier.
                        SetByUser(changed, Integer(value));
                        EndChangesByUser();
                        auto const getNumbers = [this] {
                            return std::vector{GetNumber(kTrayLevel), GetNumber(kScale), GetNumber(kCopies)};
                        };
                        // The numbers are taken after the user's change, since a release must
                        // restore that state and not the start values.
                        auto const before = getNumbers();
                        IConditionMkII const& condition = constraint.GetTriggerCondition();
                        if (condition.EvaluateCondition() == desired) continue;
                        EXPECT_EQ(Rectify(constraint, desired), IConditionMkII::kRectified);
                        // What the user has just chosen stays, if whole numbers allow it.
                        if (changed == kTrayLevel && operation != OPERATOR_MULTIPLY) {
                            // A sum or a difference can reach any small number by moving one
                            // operand. A product can't: 5 is no whole multiple of 3 or of -2, so
                            // with OPERATOR_MULTIPLY the tray level may have to move.
                            EXPECT_EQ(GetNumber(kTrayLevel), value);
                        }
                        EXPECT_EQ(condition.EvaluateCondition(), desired)
                            << GetNumber(kTrayLevel) << " "
                            << SimpleCondition::GetDebugDisplayStringForComparisonEnum(comparison).ToUtf8()
                            << " " << GetNumber(kScale) << " "
                            << Expression::GetDebugDisplayStringForOperatorEnum(operation).ToUtf8() << " "
                            << GetNumber(kCopies);
                        if (desired == CONDITION_FALSE) continue;  // that is final
                        Rectify(constraint, CONDITION_CLEAR);
                        // More than one setting may have been moved, so all three are compared
                        // after the release.
                        EXPECT_EQ(getNumbers(), before) << "released from " << operation << comparison;
                    }
}

TEST_F(ConditionTest, OneOperandOfACalculationFollowsTheUsersChoice) {
    for (tagFeatureEnum const feature : {kTrayLevel, kScale, kCopies}) (*host)[feature].isRequired = true;
    using enum Expression::OperatorEnum;
    struct Case {
        Expression::OperatorEnum operation;
        tagComparisonEnum comparison;
        int tray, scale, copies;  // the user has chosen the tray, and sometimes the copies
        bool areCopiesChosen;
        int newScale, newCopies;
    };
    // The copies are weaker than the scale and move first: 12 = 3 * 4. If the user has chosen
    // them, the scale moves instead: 12 = 6 * 2. Inequalities move it no further than needed. For
    // 1 < scale / 3 a scale of 4 gives 1.33, which counts as 1, so 5 is the first that fits. For 2
    // > scale / 3, 5 still counts as 2, so it falls from 9 to 4. As a percentage of 3, 1 is 33 and
    // 2 is 67, so 2 is the first to reach 50.
    for (auto const& c : {Case{OPERATOR_MULTIPLY, EQUAL_TO, 12, 3, 1, false, 3, 4},
                          Case{OPERATOR_MULTIPLY, EQUAL_TO, 12, 3, 2, true, 6, 2},
                          Case{OPERATOR_SUBTRACT, EQUAL_TO, 4, 3, 2, false, 3, -1},
                          Case{OPERATOR_SUBTRACT, EQUAL_TO, 4, 3, 2, true, 6, 2},
                          Case{OPERATOR_DIVIDE, LESS_THAN, 1, 3, 3, true, 5, 3},  // 5 / 3 counts as 2
                          Case{OPERATOR_DIVIDE, GREATER_THAN, 2, 9, 3, true, 4, 3},
                          Case{OPERATOR_PERCENT, LESS_THAN_OR_EQUAL_TO, 50, 1, 3, true, 2, 3}}) {
        CalculatedCondition const stated(kTrayLevel, c.comparison, Expression(kScale, c.operation, kCopies),
                                         {});
        ConstraintMkII& constraint = Bind(Condition(stated));
        SetByUser(kScale, Integer(c.scale));
        SetByUser(kCopies, Integer(c.copies));
        host->ProcessMkIINotifierAtReadOnlyPriority();
        SetByUser(kTrayLevel, Integer(c.tray));
        // The copies get the number they already have, which marks them as the user's choice
        // without changing the calculation.
        if (c.areCopiesChosen) SetByUser(kCopies, Integer(c.copies));
        EXPECT_EQ(Rectify(constraint, CONDITION_TRUE), IConditionMkII::kRectified);
        EXPECT_EQ((std::vector{GetNumber(kTrayLevel), GetNumber(kScale), GetNumber(kCopies)}),
                  (std::vector{c.tray, c.newScale, c.newCopies}))
            << Expression::GetDebugDisplayStringForOperatorEnum(c.operation).ToUtf8();
        EXPECT_EQ(constraint.GetTriggerCondition().EvaluateCondition(), CONDITION_TRUE);
    }
}

TEST_F(ConditionTest, DisablesValuesOrTheWholeSetting) {
    struct Case {
        ValSet values;
        tagSetIncludeOrExcludeEnum includeOrExclude;
        ConstraintMkIIOptions options;
        DisableBehaviorEnum disables;
    };
    // An empty set means the setting as a whole, and without an option this disables its controls.
    // Of the supported kA and kB, excluding kUnspecified and kA leaves kB, so the last case
    // disables the same value as the one before it.
    for (auto const& c :
         {Case{{}, SET_INCLUDE, {}, DBE_DISABLE_CONTROLS},
          Case{{}, SET_INCLUDE, DBE_DISABLE_CONTROLS_AND_HIDE, DBE_DISABLE_CONTROLS_AND_HIDE},
          Case{{kB}, SET_INCLUDE, DBE_DISABLE_VALUES_ONLY, DBE_DISABLE_VALUES_ONLY},
          Case{{kUnspecified, kA}, SET_EXCLUDE, DBE_DISABLE_VALUES_ONLY, DBE_DISABLE_VALUES_ONLY}}) {
        // Here trigger and target differ, unlike in the other tests. The trigger only completes
        // the constraint; the target is driven by hand below.
        ConstraintMkII& constraint =
            Bind(Condition{kCopies, EQUAL_TO, 1},
                 Condition(DisableCondition(kMediaType, c.includeOrExclude, c.values)), c.options);
        EXPECT_EQ(constraint.GetConstraintOptions().GetDisableBehaviorEnum(), c.disables);
        IConditionMkII& target = constraint.GetTargetCondition();
        // The target's state tells whether the disabling is in force. Clearing comes first to show
        // that nothing is disabled at the start, and again at the end to show that it can be
        // undone.
        for (auto const& [desired, state] : {std::pair(CONDITION_CLEAR, CONDITION_FALSE),
                                             {CONDITION_TRUE, CONDITION_TRUE},
                                             {CONDITION_CLEAR, CONDITION_FALSE}}) {
            target.AttemptToRectifyCondition(desired, &constraint, false, RECTIFY_ATTEMPT, obstacle);
            EXPECT_EQ(target.EvaluateCondition(), state) << c.disables << " " << desired;
        }
    }
}

}  // namespace drv
