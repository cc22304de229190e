/*
 * A conjunction of conditions is tested with operands whose answers are set by hand. The fixture
 * and its ComplexCondition share the operands through pointers, so a test changes an operand's
 * fields and the next call on the conjunction works with them. For a change, the conjunction picks
 * an operand by priority and asks it; the operand notes the desired state and refuses as often as
 * its list of obstacles says. Tests then compare the joined answer, what each operand was asked
 * for and the obstacle that is reported. The notes grow with each attempt, so they are cleared
 * between attempts that are counted.
 */
#include <gtest/gtest.h>

#include "constraintengine/conditions/compoundconditions.h"

namespace drv {

namespace {

using Complex = ComplexCondition;
using Options = ComplexConditionOptions;

// An operand that answers what it is told and writes down what it is asked for.
class Operand final : public IConditionMkII {
public:
    ConditionStateEnum state = CONDITION_TRUE;
    ValueChangeEnum change = kUnchanged;
    ConditionExecutableStateEnum executable = kExecutable;
    // Of two priorities with the same first number, the one with the larger second number is
    // weaker, so {1, 3} gives way before {1, 2}.
    FeaturePriority priority{1, 3};
    std::vector<FeaturePriority> obstacles;  // of the coming attempts; then they succeed
    std::vector<ConditionStateEnum> asked;

    Operand() : IConditionMkII(kSingleValue) {}

    bool DoesFeatureParticipate(FeatureIdWithContext const&) const override { return false; }
    bool DoesContextParticipate(FeatureIdWithContext const&) const override { return false; }
    void GetParticipatingFeatureIds(std::vector<FeatureId>&) const override {}
    bool CanCapabilityConstraintIncludeThisCondition(ConstraintEngineMkII&) const override { return true; }
    void GetRepresentedFeatures(RepresentedFeatures&, FeatureInfoLists&) const override {}
    void Specialize(ConstraintMkII*, FeatureInfos const&, unsigned&, bool) override {}
    ConditionExecutableStateEnum GetConditionExecutableState() override { return executable; }
    bool IsConditionInvalidDueToUnsupportedFeatures() override { return false; }
    bool IsConditionInvalidDueToInvolvingOnlyUnsupportedValues() override { return false; }
    // This follows from the executable state, so that the two answers of an operand can't
    // contradict each other.
    bool DoesConditionReferenceUnsupportedFeatures() const override {
        return executable == kFeatureUnsupported;
    }
    bool AreFeaturesApplicable() const override { return true; }
    ValueChangeEnum IsValueChanged() const override { return change; }
    ConditionStateEnum EvaluateCondition() const override { return state; }
    RectifyConditionResultEnum AttemptToRectifyCondition(ConditionStateEnum desired, ConstraintMkII const*,
                                                         bool, RectifyConditionEnum mode,
                                                         RectifyObstacle& obstacle) override {
        // The fixture calls the conjunction with RECTIFY_FORCE, so this also checks that operands
        // are merely asked to try.
        EXPECT_EQ(mode, RECTIFY_ATTEMPT);
        asked.push_back(desired);
        // The request has been noted already, so the number of requests picks the obstacle: with
        // three obstacles, requests 1 to 3 fail with entries 0 to 2 and the fourth succeeds. Only
        // the priority is filled in here; the condition of the obstacle has to come from the
        // conjunction.
        if (asked.size() > obstacles.size()) return kRectified;
        obstacle.priority = obstacles[asked.size() - 1];
        return kNotRectified;
    }
    FeaturePriority GetLowestNaturalPriority() const override { return priority; }
    FeaturePriority GetLowestPriority() const override { return priority; }
    void ClearCachedFeatureAndValueStates(ConstraintMkII const*, bool) override {}
    SharedPtr<IConditionMkII> Clone() const override { return MakeShared<Operand>(*this); }
    SharedPtr<IConditionMkII> CloneToPreSpecializeState() const override { return Clone(); }
    // Equality is identity here, so a cloned operand would not equal its model. Tests that compare
    // conjunctions thereby show that the same operand objects are kept.
    bool IsEqual(IConditionMkII const& other) const override { return this == &other; }
};

struct ComplexConditionTest : testing::Test {
    // The operands must be declared before the condition, because members are initialised in this
    // order and the condition is built from them.
    SharedPtr<Operand> first{new Operand}, second{new Operand};
    Complex condition{first, second, {}};
    RectifyObstacle obstacle;

    auto Rectify(ConditionStateEnum desired) {
        return condition.AttemptToRectifyCondition(desired, nullptr, false, RECTIFY_FORCE, obstacle);
    }
};

}  // namespace

TEST_F(ComplexConditionTest, HoldsWhenAllOperandsHold) {
    // Against the rule in words: a fixed operand decides a conjunction that is false, all of them one that is
    // true.
    for (int left = CONDITION_FALSE; left <= CONDITION_CLEAR; ++left)
        for (int right = CONDITION_FALSE; right <= CONDITION_CLEAR; ++right) {
            // The loops run through the enum by number and try all pairs, so a state put between
            // the two ends is covered without a change here.
            first->state = ConditionStateEnum(left);
            second->state = ConditionStateEnum(right);
            auto const isAny = [&](ConditionStateEnum state) { return left == state || right == state; };
            // The order of these questions is the rule. A cleared operand outweighs everything,
            // then false outweighs true, and the fixed kind of false outweighs the plain one. For
            // true it is the reverse: CONDITION_TRUE_AND_FIXED is left only when both operands are
            // fixed.
            auto const expected = isAny(CONDITION_CLEAR)                    ? CONDITION_CLEAR
                                  : isAny(CONDITION_FALSE_AND_FIXED)        ? CONDITION_FALSE_AND_FIXED
                                  : isAny(CONDITION_FALSE)                  ? CONDITION_FALSE
                                  : isAny(CONDITION_TRUE_THROUGH_JOB_LEVEL) ? CONDITION_TRUE_THROUGH_JOB_LEVEL
                                  : isAny(CONDITION_TRUE)                   ? CONDITION_TRUE
                                                                            : CONDITION_TRUE_AND_FIXED;
            EXPECT_EQ(condition.EvaluateCondition(), expected) << left << " and " << right;
        }
}

TEST_F(ComplexConditionTest, JoinsWhatItsOperandsAnswer) {
    using enum IConditionMkII::ConditionExecutableStateEnum;
    // The graver answer wins on either side. An unsupported feature outweighs unsupported values,
    // and one fixed operand is enough to keep the whole from being plainly executable.
    for (auto const& [left, right, both] :
         {std::tuple(kExecutable, kExecutable, kExecutable),
          {kFixedAsValuesUnsupported, kExecutable, kFixedAsValuesUnsupported},
          {kFixedAsValuesUnsupported, kFixedAsFeatureUnsupported, kFixedAsFeatureUnsupported},
          {kFixedAsFeatureUnsupported, kFixedAsValuesUnsupported, kFixedAsFeatureUnsupported},
          {kExecutable, kOnlyUnsupportedValues, kOnlyUnsupportedValues},
          {kFeatureUnsupported, kOnlyUnsupportedValues, kFeatureUnsupported}}) {
        first->executable = left;
        second->executable = right;
        EXPECT_EQ(condition.GetConditionExecutableState(), both) << left << " and " << right;
    }

    using enum IConditionMkII::ValueChangeEnum;
    // The whole counts as changed only if both operands have changed. One changed operand next to
    // an unchanged one gives kPartlyChanged.
    for (auto const& [left, right, both] : {std::tuple(kUnchanged, kUnchanged, kUnchanged),
                                            {kChanged, kChanged, kChanged},
                                            {kChanged, kUnchanged, kPartlyChanged},
                                            {kChanged, kPartlyChanged, kPartlyChanged}}) {
        first->change = left;
        second->change = right;
        EXPECT_EQ(condition.IsValueChanged(), both) << left << " and " << right;
    }
}

TEST_F(ComplexConditionTest, TakesInTheOperandsOfAnotherConjunction) {
    SharedPtr<Operand> const third(new Operand);
    // The first argument is itself a conjunction of two, and its operands are taken over one by
    // one, which gives a flat list of three. Index 1 is still the object that second points to, so
    // Clone shares the operands.
    Complex const three(condition.Clone(), third, {});
    EXPECT_EQ(three.GetConditions().size(), 3u);
    EXPECT_EQ(three.GetConditions()[1].Get(), second.Get());
    // Grouping doesn't matter: (first, second), third equals first, (second, third).
    EXPECT_TRUE(three.IsEqual(Complex(first, Complex(second, third, {}).Clone(), {})));
    EXPECT_FALSE(three.IsEqual(condition));
    // The options are part of equality, even when the stated one is also the default that is
    // implied.
    EXPECT_FALSE(condition.IsEqual(Complex(first, second, Options::CHANGE_LOWEST_PRIORITY)));
}

TEST_F(ComplexConditionTest, TheWeakestOperandGivesWay) {
    struct Case {
        FeaturePriority first, second;
        bool isSecondWeaker;
    };
    // With equal priorities the first operand is asked. The same happens if either priority is
    // empty, since then there is nothing to compare: {1, 9} would be very weak, yet the empty one
    // before it is chosen.
    for (auto const& c : {Case{{1, 3}, {1, 2}, false}, Case{{1, 2}, {1, 3}, true},
                          Case{{1, 2}, {1, 2}, false}, Case{{}, {1, 9}, false}, Case{{1, 2}, {}, false}}) {
        first->priority = c.first;
        second->priority = c.second;
        first->asked.clear();
        second->asked.clear();
        EXPECT_EQ(Rectify(CONDITION_FALSE), IConditionMkII::kRectified);
        // The size is compared with a bool: the weaker operand is asked exactly once, the other
        // not at all.
        EXPECT_EQ(second->asked.size(), c.isSecondWeaker);
        EXPECT_EQ(first->asked.size(), !c.isSecondWeaker);
        EXPECT_EQ(condition.GetLowestPriority(), c.isSecondWeaker ? c.second : c.first);
        EXPECT_EQ(condition.GetLowestNaturalPriority(), condition.GetLowestPriority());
    }
    // The first operand still has {1, 2} from the last case and is weaker than {1, 1}, but an
    // operand whose feature is unsupported can't give way and is passed over.
    first->executable = IConditionMkII::kFeatureUnsupported;
    second->priority = {1, 1};
    EXPECT_EQ(condition.GetLowestPriority(), second->priority) << "the only one that can";
}

TEST_F(ComplexConditionTest, IsFalseForGoodOnlyWhenOneOperandAloneCanChange) {
    // Both operands could change, so the chosen one is asked for plain false only. It need not be
    // false for good, as the other could make the whole false later.
    Rectify(CONDITION_FALSE_AND_FIXED);
    EXPECT_EQ(first->asked, std::vector{CONDITION_FALSE});
    second->priority = {0, 3};  // fixed
    // Now nothing but the first operand can keep the whole false, so the request for good is
    // passed on to it unchanged.
    Rectify(CONDITION_FALSE_AND_FIXED);
    EXPECT_EQ(first->asked.back(), CONDITION_FALSE_AND_FIXED);
}

TEST_F(ComplexConditionTest, TellsWhatStandsInTheWayAfterRepeatedRefusals) {
    // Nine refusals are more than the conjunction accepts: it stops after the sixth, so success
    // can't come from the list running out.
    first->obstacles.assign(9, {1, 1});
    EXPECT_EQ(Rectify(CONDITION_FALSE), IConditionMkII::kNotRectified);
    EXPECT_EQ(first->asked.size(), 6u);
    EXPECT_EQ(obstacle.priority, (FeaturePriority{1, 1}));
    EXPECT_EQ(obstacle.condition, first.Get());

    // The size of asked is the index into the obstacles, so it has to start from zero again for
    // each new list.
    first->asked.clear();
    first->obstacles = {{1, 1}, {1, 4}, {1, 2}};
    EXPECT_EQ(Rectify(CONDITION_FALSE), IConditionMkII::kRectified);
    // Three refusals are followed by a success on the fourth request, and then no obstacle of the
    // earlier attempts may be left behind.
    EXPECT_TRUE(obstacle.priority.IsEmpty());

    first->asked.clear();
    first->obstacles.assign(9, {1, 1});
    // The weakest obstacle is met on the second attempt, and the later {1, 1} must not replace it.
    first->obstacles[1] = {1, 4};
    EXPECT_EQ(Rectify(CONDITION_FALSE), IConditionMkII::kNotRectified);
    EXPECT_EQ(obstacle.priority, (FeaturePriority{1, 4})) << "the weakest obstacle is the one to force";
    EXPECT_EQ(obstacle.condition, first.Get());
}

TEST_F(ComplexConditionTest, AsATargetItNeverGivesWay) {
    unsigned index = 0;
    // The last argument decides the role. With true the conjunction may be made false, with false
    // it is a target and refuses, though its operands would agree.
    condition.Specialize(nullptr, {}, index, true);
    EXPECT_EQ(Rectify(CONDITION_FALSE), IConditionMkII::kRectified);
    condition.Specialize(nullptr, {}, index, false);
    EXPECT_EQ(Rectify(CONDITION_FALSE), IConditionMkII::kNotRectified);

    // This is the behaviour that the conjunction above has by default, but here it is stated, and
    // only then does it apply to a target too. The fixture's Rectify works on its own condition,
    // so the call is written out.
    Complex weakest(first, second, Options::CHANGE_LOWEST_PRIORITY);
    weakest.Specialize(nullptr, {}, index, false);
    EXPECT_EQ(weakest.AttemptToRectifyCondition(CONDITION_FALSE, nullptr, false, RECTIFY_ATTEMPT, obstacle),
              IConditionMkII::kRectified)
        << "unless it was stated so";
}

TEST(ComplexConditionOptions, DescribeThePreference) {
    // An option that was not stated is shown only on request and is then marked as implicit. A
    // stated one is shown either way.
    EXPECT_EQ(Options().GetDumpDisplayString(false), "");
    EXPECT_EQ(Options().GetDumpDisplayString(true),
              "Complex Condition Options: CHANGE_LOWEST_PRIORITY (Implicit)");
    EXPECT_EQ(Options(Options::CHANGE_ALL).GetDumpDisplayString(false),
              "Complex Condition Options: CHANGE_ALL");
}

}  // namespace drv
