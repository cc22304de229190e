// What settings answer to tests of their values, and the values that they take, against the rules in words.
#include "constraintengine/state/featureinfo.h"

#include <gtest/gtest.h>

#include "constraintengine/conditions/simplecondition.h"
#include "constraintengine/state/optionfeatureinfo.h"
#include "datamodel/attributes/newfeature.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "support/memoryhost.h"

namespace drv {

namespace {

constexpr tagComparisonEnum kComparisons[] = {EQUAL_TO,
                                              NOT_EQUAL_TO,
                                              LESS_THAN,
                                              GREATER_THAN,
                                              LESS_THAN_OR_EQUAL_TO,
                                              GREATER_THAN_OR_EQUAL_TO,
                                              EQUAL_TO_INVERSE_OF,
                                              NOT_EQUAL_TO_INVERSE_OF,
                                              CONTAINS,
                                              DOES_NOT_CONTAIN};

std::string Name(tagComparisonEnum comparison) {
    return SimpleCondition::GetDebugDisplayStringForComparisonEnum(comparison).ToUtf8();
}

// The meaning of a comparison; what isn't stated for a kind of value holds.
bool Holds(tagComparisonEnum comparison, int held, int tested) {
    switch (comparison) {
        case EQUAL_TO:
            return held == tested;
        case NOT_EQUAL_TO:
            return held != tested;
        case LESS_THAN:
            return held < tested;
        case GREATER_THAN:
            return held > tested;
        case LESS_THAN_OR_EQUAL_TO:
            return held <= tested;
        case GREATER_THAN_OR_EQUAL_TO:
            return held >= tested;
        case EQUAL_TO_INVERSE_OF:
            return held == -tested;
        case NOT_EQUAL_TO_INVERSE_OF:
            return held != -tested;
        default:
            return true;
    }
}
bool Holds(tagComparisonEnum comparison, std::set<int> const& held, std::set<int> const& tested) {
    bool const contains = std::includes(held.begin(), held.end(), tested.begin(), tested.end());
    switch (comparison) {
        case EQUAL_TO:
            return held == tested;
        case NOT_EQUAL_TO:
            return held != tested;
        case CONTAINS:
            return contains;
        case DOES_NOT_CONTAIN:
            return !contains;
        default:
            return true;
    }
}

struct Kind {
    char const* name;
    AttributeValueEnum syntax;
    FeatureInfo::Value (*make)(int);  // from -2 to 2; for yes and no, 0 and 1
    bool hasOrder = false;
    bool hasInverse = false;
};
Kind const kKinds[] = {
    {"integer", AVTE_INTEGER, [](int i) -> FeatureInfo::Value { return MakeShared<IntegerValue>(i); }, true,
     true},
    {"length", AVTE_DIMENSION,
     [](int i) -> FeatureInfo::Value { return MakeShared<DimensionValue>(Dimension(i, kMillimetre)); }, true},
    {"text", AVTE_STRING,
     [](int i) -> FeatureInfo::Value {
         return MakeShared<StringValue>(CKString(std::to_string(i).c_str()));
     }},
    {"yes or no", AVTE_BOOLEAN, [](int i) -> FeatureInfo::Value { return MakeShared<BooleanValue>(i == 1); }},
    {"option", AVTE_OPTION,
     [](int i) -> FeatureInfo::Value { return MakeShared<OptionValue>(ValueId(tagValueEnum{5012 + i})); }},
};

struct FeatureInfoTest : testing::Test {
    SharedPtr<MemoryHost> host{new MemoryHost};
    ConstraintEngineMkII engine{host};
    FeatureId const trigger = FeatureId::CreateNewFeature({.name = "trigger"});
    SharedPtr<FeatureInfo> feature;
    std::optional<ConstraintMkII> constraint;  // that has the feature as its target

    FeatureInfoTest() { engine.Initialize(); }

    void Make(char const* name, AttributeValueEnum syntax) {
        Make(FeatureId::CreateNewFeature({.name = name, .syntax = syntax}));
    }
    void Make(FeatureId const& id) {
        FeatureIdWithContext const path(id);
        (*host)[path] = {.supportedValues = {tagValueEnum{5010}, tagValueEnum{5011}, tagValueEnum{5012},
                                             tagValueEnum{5013}, tagValueEnum{5014}},
                         .ranges = {{-2, 2}},
                         .lengths = {Dimension(-2, kMillimetre), Dimension(2, kMillimetre)},
                         .isRequired = true};
        feature = host->GetFeatureInfo(path, true);
        ConstraintMkIIDefinition const definition(Condition(trigger, EQUAL_TO, tagValueEnum{5010}),
                                                  Condition(path.GetFeatureId(), EQUAL_TO, 0));
        FeatureInfos features;
        features.push_back(host->GetFeatureInfo(FeatureIdWithContext(trigger), true));
        features.push_back(feature);
        constraint.emplace(engine, definition, features);
    }
    void Hold(FeatureInfo::Value const& value) {
        (*host)[feature->GetFeatureIdWithContext()].value = value;
        host->AddFeatureInfosForSettings({feature->GetFeatureIdWithContext()});
        host->ProcessMkIINotifierAtReadOnlyPriority();  // the value isn't the user's latest choice any more
    }
    bool Rectify(bool desired, tagComparisonEnum comparison, FeatureInfo::Value const& test,
                 ConditionOptions const& options = {}) {
        FeaturePriority blocking;
        bool const isDone = feature->RectifyValue(
            {desired ? CONDITION_TRUE : CONDITION_FALSE, comparison, options, &*constraint}, test, blocking);
        feature->RemoveConstraintMarks(&*constraint, false);
        return isDone;
    }
};

}  // namespace

TEST_F(FeatureInfoTest, ComparesAndChangesValuesAsTheRuleSays) {
    for (Kind const& kind : kKinds) {
        Make(kind.name, kind.syntax);
        int const least = kind.syntax == AVTE_BOOLEAN ? 0 : -2;
        int const most = kind.syntax == AVTE_BOOLEAN ? 1 : 2;
        for (tagComparisonEnum const comparison : kComparisons) {
            bool const isInverse = comparison == EQUAL_TO_INVERSE_OF || comparison == NOT_EQUAL_TO_INVERSE_OF;
            bool const isKnown = comparison == EQUAL_TO || comparison == NOT_EQUAL_TO ||
                                 (kind.hasOrder && comparison < CONTAINS);
            auto const holds = [&](int held, int tested) {
                if (kind.hasOrder && !kind.hasInverse && isInverse) return false;
                return !isKnown || Holds(comparison, held, tested);
            };
            for (int tested = least; tested <= most; ++tested)
                for (int held = least; held <= most; ++held) {
                    SCOPED_TRACE(testing::Message()
                                 << kind.name << " " << held << " " << Name(comparison) << " " << tested);
                    auto const test = kind.make(tested);
                    bool const expected = holds(held, tested);
                    Hold(kind.make(held));
                    EXPECT_EQ(feature->CompareValue(comparison, *test, {}) != FeatureInfo::kNo, expected);

                    if (!isKnown) continue;
                    // A setting changes so that the opposite holds, if it has a value for that.
                    bool isPossible = false;
                    for (int value = least; value <= most; ++value)
                        isPossible = isPossible || holds(value, tested) != expected;
                    EXPECT_EQ(Rectify(!expected, comparison, test), isPossible);
                    EXPECT_EQ(feature->CompareValue(comparison, *test, {}) != FeatureInfo::kNo,
                              expected != isPossible);
                }
        }
    }
}

TEST_F(FeatureInfoTest, ComparesAndChangesSetsOfOptionsAsTheRuleSays) {
    constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings");
    Make(kFinishings);
    ASSERT_EQ(feature->GetKind(), FeatureInfo::kMultiOption);
    (*host)[kFinishings].isRequired = false;  // without a value it equals no set and contains none
    constexpr int kSets = 8;                  // of three options; bit i stands for option i
    auto const members = [](int set) {
        std::set<int> options;
        for (int i = 0; i < 3; ++i)
            if (set & 1 << i) options.insert(5010 + i);
        return options;
    };
    auto const makeSet = [&](int set) {
        ValSet options;
        for (int const option : members(set)) options.Add(tagValueEnum{option});
        return options;
    };
    for (tagComparisonEnum const comparison : {EQUAL_TO, NOT_EQUAL_TO, CONTAINS, DOES_NOT_CONTAIN}) {
        ConditionOptions const options = comparison == EQUAL_TO || comparison == CONTAINS
                                             ? AND_VALUE_IS_NOT_UNSPECIFIED
                                             : OR_VALUE_IS_UNSPECIFIED;
        for (int tested = 1; tested < kSets; ++tested)
            for (int held = 1; held < kSets; ++held) {
                SCOPED_TRACE(testing::Message() << held << " " << Name(comparison) << " " << tested);
                Hold(makeSet(held).MakeListOfValues());
                ValSet const test = makeSet(tested);
                bool const expected = Holds(comparison, members(held), members(tested));
                EXPECT_EQ(feature->CompareValueSet(comparison, test, options) != FeatureInfo::kNo, expected);

                FeaturePriority blocking;
                EXPECT_TRUE(feature->RectifyValueSet(
                    {expected ? CONDITION_FALSE : CONDITION_TRUE, comparison, options, &*constraint}, test,
                    blocking));
                EXPECT_EQ(feature->CompareValueSet(comparison, test, options) != FeatureInfo::kNo, !expected);
                feature->RemoveConstraintMarks(&*constraint, false);
            }
    }
}

TEST_F(FeatureInfoTest, WithoutAValueItFitsWhatTheTestSays) {
    OptionValue const none;
    for (Kind const& kind : kKinds) {
        Make(kind.name, kind.syntax);
        auto const one = kind.make(1);
        auto const fits = [&](tagComparisonEnum comparison, AttributeValue const& test,
                              ConditionOptions const& options) {
            return feature->CompareValue(comparison, test, options) != FeatureInfo::kNo;
        };
        for (auto const& value : {FeatureInfo::Value(), FeatureInfo::Value(new OptionValue)}) {
            Hold(value);
            EXPECT_TRUE(fits(EQUAL_TO, none, {})) << kind.name;
            EXPECT_FALSE(fits(NOT_EQUAL_TO, none, {})) << kind.name;
            for (tagComparisonEnum const comparison : {EQUAL_TO, NOT_EQUAL_TO}) {
                EXPECT_TRUE(fits(comparison, *one, OR_VALUE_IS_UNSPECIFIED)) << kind.name;
                EXPECT_FALSE(fits(comparison, *one, AND_VALUE_IS_NOT_UNSPECIFIED)) << kind.name;
            }
        }
        Hold(one);
        EXPECT_FALSE(fits(EQUAL_TO, none, {})) << kind.name;
        EXPECT_TRUE(fits(NOT_EQUAL_TO, none, {})) << kind.name;
    }
}

TEST_F(FeatureInfoTest, ASpecialPageWithoutAValueIsTestedWithTheJobs) {
    constexpr tagFeatureEnum kCoverFront = FeatureNamed("cover-front");
    Make("number", AVTE_INTEGER);
    SharedPtr<FeatureInfo> const job = feature;
    FeatureIdWithContext const path(kCoverFront, job->GetFeatureIdWithContext().GetFeatureId());
    (*host)[path].isSupported = true;
    FeatureInfo& page = *host->GetFeatureInfo(path, true);

    auto const none = FeatureInfo::Value(new OptionValue);
    auto const number = [](int value) { return FeatureInfo::Value(new IntegerValue(value)); };
    struct Case {
        FeatureInfo::Value onPage, ofJob;
        tagComparisonEnum comparison;
        FeatureInfo::Value test;
        ConditionOptions options;
        FeatureInfo::CompareResultEnum result;
    };
    for (auto const& c : {Case{none, number(1), EQUAL_TO, number(1), {}, FeatureInfo::kYesThroughJobLevel},
                          Case{none, number(2), EQUAL_TO, number(1), {}, FeatureInfo::kNo},
                          Case{none, number(1), EQUAL_TO, number(1), USE_UNSPECIFIED, FeatureInfo::kNo},
                          Case{number(2), number(1), EQUAL_TO, number(1), {}, FeatureInfo::kNo},
                          Case{number(1), number(2), EQUAL_TO, number(1), {}, FeatureInfo::kYes},
                          Case{none, none, EQUAL_TO, number(1), OR_VALUE_IS_UNSPECIFIED, FeatureInfo::kYes},
                          Case{none, none, EQUAL_TO, none, {}, FeatureInfo::kYesThroughJobLevel},
                          Case{none, number(1), EQUAL_TO, none, {}, FeatureInfo::kNo},
                          Case{none, number(1), EQUAL_TO, none, USE_UNSPECIFIED, FeatureInfo::kYes},
                          Case{none, number(1), NOT_EQUAL_TO, none, {}, FeatureInfo::kYesThroughJobLevel},
                          Case{none, number(1), NOT_EQUAL_TO, none, USE_UNSPECIFIED, FeatureInfo::kNo}}) {
        Hold(c.ofJob);
        (*host)[path].value = c.onPage;
        host->AddFeatureInfosForSettings({path});
        EXPECT_EQ(page.CompareValue(c.comparison, *c.test, c.options), c.result)
            << c.comparison << " with " << c.options.GetDumpDisplayString(true).ToUtf8();
    }
}

TEST_F(FeatureInfoTest, ASettingThatCannotChangeIsFixed) {
    Make("number", AVTE_INTEGER);
    Hold(FeatureInfo::Value(new IntegerValue(1)));
    EXPECT_EQ(feature->CompareValue(EQUAL_TO, IntegerValue(1), {}), FeatureInfo::kYes);
    EXPECT_EQ(feature->GetNaturalPriority()[0], 1u);

    auto& setting = (*host)[feature->GetFeatureIdWithContext()];
    setting.ranges = {{1, 1}};
    host->ProcessFeatureChange(feature->GetFeatureIdWithContext());
    EXPECT_EQ(feature->CompareValue(EQUAL_TO, IntegerValue(1), {}), FeatureInfo::kYesAndFixed)
        << "has one value";

    FeatureIdWithContext const path(FeatureId::CreateNewFeature({.name = "fixed"}));
    constexpr tagValueEnum kValue{5010};
    (*host)[path] = {.value = FeatureInfo::Value(new OptionValue(ValueId(kValue))), .isImmutable = true};
    FeatureInfo& fixed = *host->GetFeatureInfo(path, true);
    EXPECT_EQ(fixed.CompareValueSet(EQUAL_TO, {kValue}, {}), FeatureInfo::kYesAndFixed);
    EXPECT_EQ(fixed.GetNaturalPriority()[0], 0u) << "stronger than all that can change";
    EXPECT_TRUE(fixed.DoesSetCoverFeature({kValue}));
}

TEST_F(FeatureInfoTest, SaysWhichValuesItCanTake) {
    ValueId const madeAtRunTime = ValueId::CreateNewValue(trigger, "made-at-run-time");
    for (Kind const& kind : kKinds) {
        Make(kind.name, kind.syntax);
        auto& setting = (*host)[feature->GetFeatureIdWithContext()];
        for (Kind const& other : kKinds)
            EXPECT_EQ(feature->IsValueAllowed(*other.make(1)), &other == &kind)
                << kind.name << ", " << other.name;
        EXPECT_EQ(feature->IsValueAllowed(*kind.make(3)), !kind.hasOrder && kind.syntax != AVTE_OPTION)
            << kind.name;
        EXPECT_FALSE(feature->IsValueAllowed(OptionValue(madeAtRunTime)));

        Hold(kind.make(1));
        EXPECT_FALSE(feature->IsValueAllowed(OptionValue())) << "it is required";
        EXPECT_FALSE(Rectify(true, EQUAL_TO, MakeShared<OptionValue>()));
        EXPECT_TRUE(feature->IsCurrentSpecified());

        setting.isRequired = false;
        setting.isUserDefinable = true;
        setting.ranges = {};
        host->ProcessFeatureChange(feature->GetFeatureIdWithContext());
        EXPECT_TRUE(feature->IsValueAllowed(OptionValue()));
        EXPECT_EQ(feature->IsValueAllowed(OptionValue(madeAtRunTime)), kind.syntax == AVTE_OPTION);
        EXPECT_EQ(feature->IsValueAllowed(IntegerValue(2147483647)), kind.syntax == AVTE_INTEGER);
        EXPECT_TRUE(Rectify(true, EQUAL_TO, MakeShared<OptionValue>()));
        EXPECT_FALSE(feature->IsCurrentSpecified());
    }
    Make("range", AVTE_RANGEOFINTEGER);
    EXPECT_TRUE(feature->IsValueAllowed(RangeOfIntegerValue(-1, 2)));
    EXPECT_FALSE(feature->IsValueAllowed(RangeOfIntegerValue(-1, 3)));
}

TEST_F(FeatureInfoTest, SaysWhetherItHasAValueForATest) {
    constexpr tagValueEnum kA{5010}, kB{5011}, kC{5012};
    Make("option", AVTE_OPTION);
    auto& option = static_cast<OptionFeatureInfo&>(*feature);
    struct Case {
        tagComparisonEnum comparison;
        ValSet tested, supported;
        bool isRequired, hasValue;
    };
    for (auto const& c :
         {Case{EQUAL_TO, {kA, kC}, {kA, kB}, true, true}, Case{EQUAL_TO, {kC}, {kA, kB}, false, false},
          Case{EQUAL_TO, {kC, kUnspecified}, {kA, kB}, false, true},
          Case{EQUAL_TO, {kUnspecified}, {kA, kB}, true, false},
          Case{NOT_EQUAL_TO, {kA}, {kA, kB}, true, true}, Case{NOT_EQUAL_TO, {kA}, {kA}, true, false},
          Case{NOT_EQUAL_TO, {kA}, {kA}, false, true},
          Case{NOT_EQUAL_TO, {kA, kUnspecified}, {kA}, false, false},
          Case{NOT_EQUAL_TO, {kA}, {}, true, false}}) {
        auto& setting = (*host)[feature->GetFeatureIdWithContext()];
        setting.supportedValues = c.supported;
        setting.isRequired = c.isRequired;
        host->ProcessFeatureChange(feature->GetFeatureIdWithContext());
        EXPECT_EQ(option.CanTakeValueSet(c.comparison, c.tested), c.hasValue)
            << Name(c.comparison) << " " << c.tested.GetDumpDisplayString(true).ToUtf8();
    }

    constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings");
    Make(kFinishings);
    for (tagComparisonEnum const comparison : {EQUAL_TO, CONTAINS, NOT_EQUAL_TO, DOES_NOT_CONTAIN}) {
        bool const isNegative = comparison == NOT_EQUAL_TO || comparison == DOES_NOT_CONTAIN;
        EXPECT_TRUE(feature->AreValuesAcceptable(comparison, OptionValue(ValueId(kA))));
        EXPECT_EQ(feature->AreValuesAcceptable(comparison, OptionValue(ValueId(tagValueEnum{5020}))),
                  isNegative);
        EXPECT_EQ(feature->AreValuesAcceptable(comparison, OptionValue()), isNegative) << "it is required";
    }
}

}  // namespace drv
