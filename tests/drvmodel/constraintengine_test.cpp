// The constraint engine at work on a small model.
#include "constraintengine/engine/constraintengine.h"

#include <random>

#include "constraintengine/conditions/compoundconditions.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "support/paths.h"
#include "support/smallmodel.h"

namespace drv {

namespace {

// Used in one place, where WhatCannotBeConstrainedAddsNothing asks for a setting that no test here
// sets or constrains.
constexpr tagFeatureEnum kMediaCol = FeatureNamed("media-col");

using ConstraintEngineTest = SmallModel;

// Settings of which each brings the next: where one is B, that is, too.
std::vector<FeatureIdWithContext> StateChain(SmallModel& model, int links) {
    std::vector<FeatureIdWithContext> chain;
    for (int i = 0; i < links; ++i) {
        std::string const name = "link-" + std::to_string(i);
        FeatureId const link = FeatureId::CreateNewFeature({.name = name.c_str()});
        // Each link is a copy of the weak setting as it is at the time of the call, so whatever a
        // test has altered in that one before goes into all the links.
        model.Setting(link) = model.Setting(model.weak);
        // The first link has nothing before it, so 50 links are held together by 49 constraints.
        // Each of them runs from a link to its follower, so going back up the chain means that
        // triggers give way.
        if (i > 0) model.State({chain.back().GetFeatureId(), EQUAL_TO, kB}, {link, EQUAL_TO, kB});
        chain.emplace_back(link);
    }
    // The order is handed over from front to back, so each trigger comes before its target. The
    // callers still have to call Initialize, after any further State.
    model.engine.SetFeatureOrder(chain);
    return chain;
}

}  // namespace

// Two rules in one run: a restriction gives back the user's value when its trigger ends, and the
// user's latest choice wins even over a setting that otherwise ranks higher. In the second half
// strong therefore goes from B to A, and weak keeps B.
TEST_F(ConstraintEngineTest, ARestrictionHoldsTheWeakerSettingWhileItsTriggerHolds) {
    State({strong, EQUAL_TO, kB}, {weak, EQUAL_TO, kC});
    engine.Initialize();
    // B and not the initial A, so that the later return shows the user's own value coming back and
    // not merely the starting one.
    Change(weak, kB);
    Change(strong, kB);
    EXPECT_EQ(Get(weak), kC);
    Change(strong, kA);
    EXPECT_EQ(Get(weak), kB) << "as the user left it";
    Change(strong, kB);
    Change(weak, kB);
    EXPECT_EQ(Get(weak), kB) << "the latest choice is the stronger one";
    EXPECT_EQ(Get(strong), kA);
}

// With strong fixed at B, A is ruled out for weak for good, and being required it can't be empty
// either, so it moves to B. When middle then forces C and lets go again, weak has to return to
// that B: going back to A would break the first constraint, and staying at C would keep what
// nothing asks for any more.
TEST_F(ConstraintEngineTest, WhatCanNeverComeBackLeavesThatToTheNextValue) {
    Setting(weak).isRequired = true;
    Setting(strong).isImmutable = true;
    State({strong, EQUAL_TO, kB}, {weak, NOT_EQUAL_TO, kA});
    State({middle, EQUAL_TO, kB}, {weak, EQUAL_TO, kC});
    engine.Initialize();
    Change(strong, kB);
    for (tagValueEnum const value : {kB, kA}) {
        Change(middle, value);
        EXPECT_EQ(Get(weak), value == kB ? kC : kB);
    }
}

// The same constraint as in the first test but for the flag. There weak goes back when strong
// leaves B; here the C that was forced stays, with nothing left that asks for it.
TEST_F(ConstraintEngineTest, WithoutRollbackTheSettingStaysWhereItWasPut) {
    State({strong, EQUAL_TO, kB}, {weak, EQUAL_TO, kC}, RB_PREVENT_ROLLBACK);
    engine.Initialize();
    Change(strong, kB);
    Change(strong, kA);
    EXPECT_EQ(Get(weak), kC);
}

// The expected end breaks the constraint as it is stated: weak is B, yet strong stays at A and not
// C. A trigger moves only settings that rank below it, also when it is the latest choice.
TEST_F(ConstraintEngineTest, ASettingThatOutranksTheTriggerIsLeftAlone) {
    State({weak, EQUAL_TO, kB}, {strong, EQUAL_TO, kC});
    engine.Initialize();
    Change(weak, kB);
    EXPECT_EQ(GetAll(), (Values{kA, kA, kB}));
}

// The last one gives way first; what had put the others where they were must not put them back.
TEST_F(ConstraintEngineTest, AChainOfRestrictionsGivesWayToTheUsersChoiceAtItsEnd) {
    State({strong, EQUAL_TO, kB}, {middle, EQUAL_TO, kB});
    State({middle, EQUAL_TO, kB}, {weak, EQUAL_TO, kB});
    engine.Initialize();
    Change(strong, kB);
    EXPECT_EQ(GetAll(), (Values{kB, kB, kB}));
    // Middle at B asks for weak at B, so middle has to go back to A. Then strong at B asks for
    // middle at B, so strong goes back as well. If the first constraint ran while strong was still
    // B, it would put middle back to B and undo the step.
    Change(weak, kC);
    EXPECT_EQ(GetAll(), (Values{kA, kA, kC}));
}

TEST_F(ConstraintEngineTest, ALongChainGivesWayAsWell) {
    auto const chain = StateChain(*this, 50);
    engine.Initialize();
    Change(chain.front().GetFeatureId(), kB);
    EXPECT_EQ(GetAll(chain), Values(50, kB));
    // The change enters at the far end, so it has to pass all 49 constraints from back to front,
    // one trigger giving way after the other, before the first link is A again.
    Change(chain.back().GetFeatureId(), kA);
    EXPECT_EQ(GetAll(chain), Values(50, kA));
}

TEST_F(ConstraintEngineTest, AChoiceThatALongChainRulesOutGoesBack) {
    auto const chain = StateChain(*this, 16);
    // This closes the chain into a contradiction. With the first link at B, the 15 constraints of
    // the chain ask for the last to be B, and this one asks for anything else, so the first can't
    // stay at B.
    State({chain.front().GetFeatureId(), EQUAL_TO, kB}, {chain.back().GetFeatureId(), NOT_EQUAL_TO, kB});
    engine.Initialize();
    Change(chain.front().GetFeatureId(), kB);
    // All links have to be back, not just the first: a link left at B in the middle would show
    // that the retreat had stopped halfway.
    EXPECT_EQ(GetAll(chain), Values(16, kA));
}

// Usually the latest choice makes the trigger give way. Here neither trigger can become false, so
// the choice itself has to be undone: strong supports nothing but A, and copies can't go below 1.
TEST_F(ConstraintEngineTest, ATriggerThatHasNoOtherValueIsFollowed) {
    FeatureId const copies = FeatureId::CreateNewFeature({.name = "copies-here", .syntax = AVTE_INTEGER});
    FeatureId const weakest = FeatureId::CreateNewFeature({.name = "weakest"});
    engine.SetFeatureOrder({FeatureIdWithContext(copies), FeatureIdWithContext(weakest)});
    // The range starts at 1 and a value is required, so the condition of at least 1 holds for
    // every number that copies can take.
    Setting(copies) = {.value = MakeShared<IntegerValue>(1), .ranges = {{1, 99}}, .isRequired = true};
    Setting(weakest) = Setting(weak);
    Setting(strong).supportedValues = {kA};
    Setting(strong).isRequired = true;
    State({strong, EQUAL_TO, kA}, {weak, EQUAL_TO, kA});
    State({copies, GREATER_THAN_OR_EQUAL_TO, 1}, {weakest, EQUAL_TO, kA});
    engine.Initialize();
    for (FeatureId const& feature : {weak, weakest}) {
        Change(feature, kB);
        EXPECT_EQ(Get(feature), kA);
    }
}

// Each constraint alone leaves weak two values, but the three together rule out A, B and C, and as
// a required setting it can't be left empty. So the new choice of strong goes back, and weak ends
// where it was.
TEST_F(ConstraintEngineTest, ATriggerThatLeavesNoValueToItsTargetGivesWay) {
    Setting(weak).isRequired = true;
    for (tagValueEnum const value : {kA, kB, kC}) State({strong, EQUAL_TO, kB}, {weak, NOT_EQUAL_TO, value});
    engine.Initialize();
    Change(strong, kB);
    EXPECT_EQ(GetAll(), (Values{kA, kA, kA}));
}

TEST_F(ConstraintEngineTest, ATriggerGivesWayWhenItsTargetHasNoNumberThatFits) {
    FeatureId const copies = FeatureId::CreateNewFeature({.name = "copies-here", .syntax = AVTE_INTEGER});
    FeatureId const most = FeatureId::CreateNewFeature({.name = "most-copies", .syntax = AVTE_INTEGER});
    for (FeatureId const& feature : {copies, most})
        Setting(feature) = {.value = MakeShared<IntegerValue>(1), .ranges = {{1, 99}}, .isRequired = true};
    // Most is 1 and the range of copies begins at 1, so no number is left for copies below it.
    // Raising most to 2 would satisfy the relation too, but with this flag it is strong that is
    // expected to go.
    State({strong, EQUAL_TO, kB}, {copies, LESS_THAN, most, FEATURE_RELATION_ONLY_SET_LEFT_FEATURE});
    engine.Initialize();
    Change(strong, kB);
    EXPECT_EQ(Get(strong), kA);
}

// Else each of two constraints would put it back where the other one can't have it.
TEST_F(ConstraintEngineTest, ATriggerThatGivesWayTwiceFindsAValueThatSuitsBothTargets) {
    FeatureId const fixed = FeatureId::CreateNewFeature({.name = "fixed"});
    Setting(fixed) = {.value = Option(kA), .supportedValues = {kA}, .isImmutable = true};
    Setting(strong).isRequired = true;
    // As fixed can't change, middle is held at B from here on. That turns the next constraint into
    // a ban on A for strong, though nothing says so directly.
    State({fixed, EQUAL_TO, kA}, {middle, EQUAL_TO, kB});
    State({strong, EQUAL_TO, kA}, {middle, NOT_EQUAL_TO, kB});
    State({strong, EQUAL_TO, kC}, {weak, NOT_EQUAL_TO, kC});
    engine.Initialize();
    Change(middle, kB);
    Change(strong, kC);
    // Strong has to leave C for this choice, and it is required, so A and B are left. A would ask
    // for middle to be something else than B, which fixed doesn't allow; so B is the one value
    // that suits both targets.
    Change(weak, kC);
    EXPECT_EQ(GetAll(), (Values{kB, kB, kC}));
}

// The two triggers want opposite things of weak, B and anything but B, so one of them has to give
// way. When both arrive together, rank decides and middle goes back to A. When middle is chosen
// again later, it counts as the stronger one, and strong goes back.
TEST_F(ConstraintEngineTest, OfTwoRestrictionsTheOneWithTheStrongerTriggerWins) {
    State({strong, EQUAL_TO, kB}, {weak, NOT_EQUAL_TO, kB});
    State({middle, EQUAL_TO, kB}, {weak, EQUAL_TO, kB});
    engine.Initialize();
    // Both changes are made before Settle, so the engine meets the two triggers in one burst.
    // Settling in between would make the second one the latest choice and test something else.
    for (FeatureId const& feature : {middle, strong}) host->Change(FeatureIdWithContext(feature), Option(kB));
    host->Settle();
    EXPECT_EQ(GetAll(), (Values{kB, kA, kA}));
    Change(middle, kB);
    EXPECT_EQ(GetAll(), (Values{kA, kB, kB})) << "the user's latest choice is the stronger trigger";
}

// The three constraints take one value each from weakest, so with all triggers at B nothing is
// left and one trigger must go. Weak was chosen last and so counts as strong; of the other two
// middle ranks lower. Giving it up frees C, which weakest then takes.
TEST_F(ConstraintEngineTest, WhatIsForcedBreaksTheConstraintWithTheWeakestTrigger) {
    FeatureId const weakest = FeatureId::CreateNewFeature({.name = "weakest"});
    Setting(weakest) = Setting(weak);
    Setting(weakest).isRequired = true;
    State({strong, EQUAL_TO, kB}, {weakest, NOT_EQUAL_TO, kB});
    State({middle, EQUAL_TO, kB}, {weakest, NOT_EQUAL_TO, kC});
    State({weak, EQUAL_TO, kB}, {weakest, NOT_EQUAL_TO, kA});
    engine.Initialize();
    for (FeatureId const& feature : {strong, middle, weak}) Change(feature, kB);
    EXPECT_EQ(Get(weakest), kC);
    EXPECT_EQ(GetAll(), (Values{kB, kA, kB}));
}

// Without a finisher the staple goes again, whatever it was chosen against.
TEST_F(ConstraintEngineTest, AChoiceThatCannotStandTakesNothingWithIt) {
    // Strong can't change, so its constraint rules out B for weak whatever else happens.
    Setting(strong).isImmutable = true;
    State(Condition(middle, EQUAL_TO, kB), Condition(weak, NOT_EQUAL_TO, kB));
    State(Condition(strong, EQUAL_TO, kA), Condition(weak, NOT_EQUAL_TO, kB));
    engine.Initialize();
    Change(middle, kB);
    // On its own the first constraint would make middle give way to this later choice. But B can't
    // stand anyway because of strong, so middle must keep its B and only weak goes back. Were the
    // triggers handled one at a time without looking at the outcome, middle would be lost for
    // nothing.
    Change(weak, kB);
    EXPECT_EQ(GetAll(), (Values{kA, kB, kA}));
}

TEST_F(ConstraintEngineTest, TheStrongestSettingComesFirst) {
    FeatureId const weakest = FeatureId::CreateNewFeature({.name = "weakest"});
    Setting(weakest) = Setting(weak);
    // Stated first, yet expected to run second: the rank of the trigger decides the order and not
    // the order of the statements.
    State({middle, EQUAL_TO, kB}, {weak, EQUAL_TO, kB});
    State({strong, EQUAL_TO, kB}, {weakest, EQUAL_TO, kB});
    engine.Initialize();
    for (FeatureId const& feature : {strong, middle}) host->Change(FeatureIdWithContext(feature), Option(kB));
    host->Settle();
    // An assertion that stops the test, since the next line reads the first entry of the list. Two
    // entries are one write for each constraint; the user's own two changes are not among them.
    ASSERT_EQ(host->calls.size(), 2u);
    EXPECT_NE(host->calls[0].find("weakest"), std::string::npos) << host->calls[0];
}

// A default restriction moves weak when its trigger comes, but it doesn't make the user's choice
// fail: weak goes to B and strong stays at B, where an ordinary restriction would have cost strong
// its value.
TEST_F(ConstraintEngineTest, ADefaultRestrictionGivesWayToEverythingElse) {
    State({strong, EQUAL_TO, kB}, {weak, EQUAL_TO, kC}, CT_INTERATTRIBUTE_DEFAULT_RESTRICTION);
    State({middle, EQUAL_TO, kB}, {weak, NOT_EQUAL_TO, kC});
    engine.Initialize();
    Change(strong, kB);
    EXPECT_EQ(GetAll(), (Values{kB, kA, kC}));
    Change(weak, kB);
    EXPECT_EQ(GetAll(), (Values{kB, kA, kB})) << "the user's choice";
    // Weak is already at B, so nothing has to move now. The constraint matters two lines on, when
    // strong returns to B and its default C is refused because middle still rules it out.
    Change(middle, kB);
    Change(strong, kA);
    Change(strong, kB);
    EXPECT_EQ(GetAll(), (Values{kB, kB, kB})) << "the restriction";
}

// What a default restriction yields to makes a difference. After another constraint has gone, the
// restriction takes effect again and moves weak from A to B. After a choice of the user it
// doesn't, even if another constraint comes and goes in the meantime.
TEST_F(ConstraintEngineTest, ADefaultRestrictionHoldsAgainWhenWhatItGaveWayToHasGone) {
    Setting(weak).isRequired = true;
    State({strong, EQUAL_TO, kB}, {weak, NOT_EQUAL_TO, kA}, CT_INTERATTRIBUTE_DEFAULT_RESTRICTION);
    State({middle, EQUAL_TO, kB}, {weak, EQUAL_TO, kA});
    engine.Initialize();
    Change(strong, kB);
    EXPECT_EQ(GetAll(), (Values{kB, kA, kB}));
    Change(middle, kB);
    EXPECT_EQ(GetAll(), (Values{kB, kB, kA}));
    Change(middle, kA);
    EXPECT_EQ(GetAll(), (Values{kB, kA, kB}));
    // Weak is chosen as A in each round, then middle goes to B and back to A. In the first round
    // middle asks for the A that is there already, so its going in the second must not be taken as
    // a reason to move weak.
    for (tagValueEnum const value : {kB, kA}) {
        Change(weak, kA);
        Change(middle, value);
        EXPECT_EQ(GetAll(), (Values{kB, value, kA})) << "the user's choice";
    }
}

// Following the default restriction would put weak at B, and that would ask for weakest at B,
// while middle at A asks for weakest at A. So the restriction has to give way to a conflict that
// shows only one constraint further on.
TEST_F(ConstraintEngineTest, ADefaultRestrictionGivesWayAlsoAfterAReset) {
    FeatureId const weakest = FeatureId::CreateNewFeature({.name = "weakest"});
    Setting(weakest) = Setting(weak);
    State({strong, EQUAL_TO, kA}, {weak, EQUAL_TO, kB}, CT_INTERATTRIBUTE_DEFAULT_RESTRICTION);
    State({weak, EQUAL_TO, kB}, {weakest, EQUAL_TO, kB});
    State({middle, EQUAL_TO, kA}, {weakest, EQUAL_TO, kA});
    engine.Initialize();
    // The reset is announced before the changes, and all four settings are then set in one burst,
    // although they have A already.
    host->PrepareReset();
    for (FeatureId const& feature : {strong, middle, weak, weakest})
        host->Change(FeatureIdWithContext(feature), Option(kA));
    host->Settle();
    EXPECT_EQ(Get(weak), kA);
    EXPECT_EQ(Get(weakest), kA);
}

// Such as one on the usual quality, when the chosen one doesn't go with the new paper.
TEST_F(ConstraintEngineTest, ADefaultRestrictionIsFollowedByWhatAnotherOneHasTakenFromTheUser) {
    State({strong, EQUAL_TO, kB}, {weak, NOT_EQUAL_TO, kB});
    State({middle, EQUAL_TO, kB}, {weak, EQUAL_TO, kB});
    State({strong, EQUAL_TO, kB}, {middle, EQUAL_TO, kC}, CT_INTERATTRIBUTE_DEFAULT_RESTRICTION);
    engine.Initialize();
    Change(middle, kB);
    // Strong rules out B for weak, so middle, which asks for it, has to leave B. The user's choice
    // is lost in any case, so the default restriction decides what takes its place: C, not the A
    // from which middle started.
    Change(strong, kB);
    EXPECT_EQ(GetAll(), (Values{kB, kC, kA}));
}

// Saved settings may bring what it had given way to.
TEST_F(ConstraintEngineTest, ADefaultRestrictionThatAlwaysHoldsDoesSoAgainWhateverTheUserHad) {
    // Without this an empty value would satisfy the restriction as well, and B would not be the
    // one to expect.
    Setting(weak).isRequired = true;
    Setting(strong).isImmutable = true;
    State({strong, EQUAL_TO, kB}, {weak, NOT_EQUAL_TO, kA}, CT_INTERATTRIBUTE_DEFAULT_RESTRICTION);
    State({middle, EQUAL_TO, kB}, {weak, EQUAL_TO, kA});
    engine.Initialize();
    Change(strong, kB);
    Change(middle, kB);
    EXPECT_EQ(Get(weak), kA);
    // B is expected after this too, so the restriction has to bring it about by itself and can't
    // depend on what was noted before.
    host->ClearPrevious();
    Change(middle, kA);
    EXPECT_EQ(Get(weak), kB);
}

// A preference acts once when its trigger comes, and then doesn't hold the user back: A stays
// although strong is still B. It isn't forgotten, though. When middle rules out A, weak has B and
// C to go to, and the preference picks C over B, which comes first.
TEST_F(ConstraintEngineTest, APreferenceIsFollowedUntilTheUserChooses) {
    State({strong, EQUAL_TO, kB}, {weak, EQUAL_TO, kC}, CT_INTERATTRIBUTE_PREFERENCE);
    State({middle, EQUAL_TO, kB}, {weak, NOT_EQUAL_TO, kA});
    engine.Initialize();
    Change(strong, kB);
    EXPECT_EQ(Get(weak), kC);
    Change(weak, kA);
    EXPECT_EQ(GetAll(), (Values{kB, kA, kA}));
    Change(middle, kB);
    EXPECT_EQ(Get(weak), kC) << "when the setting has to change, it takes what is preferred";
}

// With two preferred values the first one is taken, B before C, both when the preference itself
// moves weak and when another constraint makes it leave A.
TEST_F(ConstraintEngineTest, APreferenceCanLeaveAChoice) {
    State({strong, EQUAL_TO, kB}, {weak, EQUAL_TO, ValSet{kB, kC}}, CT_INTERATTRIBUTE_PREFERENCE);
    State({middle, EQUAL_TO, kB}, {weak, NOT_EQUAL_TO, kA});
    engine.Initialize();
    Change(strong, kB);
    EXPECT_EQ(Get(weak), kB);
    Change(weak, kA);
    Change(middle, kB);
    EXPECT_EQ(Get(weak), kB) << "also when another constraint has it change";
}

// Strong goes to C and not back to A, which shows that it is enough for the trigger to fail. Weak
// then returns to the A it had before.
TEST_F(ConstraintEngineTest, APreferenceIsWithdrawnWithItsTrigger) {
    State({strong, EQUAL_TO, kB}, {weak, EQUAL_TO, kC}, CT_INTERATTRIBUTE_PREFERENCE);
    engine.Initialize();
    Change(strong, kB);
    Change(strong, kC);
    EXPECT_EQ(Get(weak), kA);
}

TEST_F(ConstraintEngineTest, ASynchronisationForcesItsTarget) {
    // The trigger compares two settings with each other, so it holds from the start, when both are
    // A, and ends when one of them changes alone.
    State({strong, EQUAL_TO, weak}, {middle, EQUAL_TO, kC}, CT_INTERATTRIBUTE_SYNCHRONIZATION);
    engine.Initialize();
    EXPECT_EQ(GetAll(), (Values{kA, kA, kA})) << "nothing has changed yet";
    // For a synchronisation the latest choice doesn't count: neither strong nor weak gives way,
    // and middle goes to C at once. Only when weak has left A, so that the two differ, does middle
    // keep its B.
    Change(middle, kB);
    EXPECT_EQ(GetAll(), (Values{kA, kC, kA}));
    Change(weak, kB);
    Change(middle, kB);
    EXPECT_EQ(GetAll(), (Values{kA, kB, kB}));
}

TEST_F(ConstraintEngineTest, AConjunctionChangesItsWeakestSettingToFail) {
    // The operator joins two conditions that must both hold, as the end of the test shows: with
    // strong at B and middle at A, weak is free to be C. So one of them has to fail to end the
    // trigger, and middle is changed as the weaker one.
    State(Condition(strong, EQUAL_TO, kB) | Condition(middle, EQUAL_TO, kB), {weak, EQUAL_TO, kB});
    engine.Initialize();
    Change(strong, kB);
    Change(middle, kB);
    EXPECT_EQ(GetAll(), (Values{kB, kB, kB}));
    Change(weak, kC);
    EXPECT_EQ(GetAll(), (Values{kB, kA, kC}));
}

// A constraint whose trigger can't end says something about the settings themselves. If weak may
// only be empty, it isn't supported; if middle may be anything but empty, it is required.
TEST_F(ConstraintEngineTest, WhatAlwaysHoldsChangesTheCapabilities) {
    Setting(strong).isImmutable = true;
    Setting(strong).value = Option(kB);
    State({strong, EQUAL_TO, kB}, {weak, EQUAL_TO, kUnspecified});
    State({strong, EQUAL_TO, kB}, {middle, NOT_EQUAL_TO, kUnspecified});
    engine.Initialize();
    // The value is B already, but constraints run on changes, so without this nothing would have
    // been worked out.
    Change(strong, kB);
    EXPECT_FALSE(Setting(weak).isSupported);
    EXPECT_TRUE(Setting(middle).isRequired);
}

// Immutable means that the engine doesn't change strong to make a constraint hold; its value can
// still change from outside. So what it forces must be withdrawn like any other restriction, and
// weak goes to C and back to A.
TEST_F(ConstraintEngineTest, WhatAFixedSettingForcesReturnsWhenTheModelChangesIt) {
    Setting(strong).isImmutable = true;
    State({strong, EQUAL_TO, kB}, {weak, EQUAL_TO, kC});
    engine.Initialize();
    for (tagValueEnum const value : {kB, kA}) {
        Change(strong, value);
        EXPECT_EQ(Get(weak), value == kB ? kC : kA);
    }
}

// The number starts at 5. Middle wants less than 4 and gets 3, the closest that fits; strong then
// wants more than 7 and gets 8. As 3 and 8 can't both be right, middle as the weaker trigger goes
// back to A.
TEST_F(ConstraintEngineTest, ANumberIsForcedBeyondWhatAWeakerRestrictionAllows) {
    FeatureId const number = FeatureId::CreateNewFeature({.name = "number", .syntax = AVTE_INTEGER});
    Setting(number) = {.value = MakeShared<IntegerValue>(5), .ranges = {{1, 99}}, .isRequired = true};
    State({strong, EQUAL_TO, kB}, {number, GREATER_THAN, 7});
    State({middle, EQUAL_TO, kB}, {number, LESS_THAN, 4});
    engine.Initialize();
    for (auto const& [feature, forced] : {std::pair(middle, 3), {strong, 8}}) {
        Change(feature, kB);
        EXPECT_TRUE(Setting(number).value->IsEqual(IntegerValue(forced)));
    }
    EXPECT_EQ(Get(middle), kA);
}

// The setting stands at 200 before each round, above both ranges. From 60 to 120 the default of 80
// fits and is taken; from 90 to 120 it doesn't, so 90 is. The closest number would have been 120
// each time. A preference chooses like a restriction.
TEST_F(ConstraintEngineTest, OfARangeASettingTakesItsDefaultAndElseTheLowestNumber) {
    FeatureId const number = FeatureId::CreateNewFeature({.name = "number", .syntax = AVTE_INTEGER});
    Setting(number) = {
        .defaultValue = MakeShared<IntegerValue>(80), .ranges = {{1, 300}}, .isRequired = true};
    State({strong, EQUAL_TO, kB}, {number, EQUAL_TO, RangeOfInteger(60, 120)});
    State({strong, EQUAL_TO, kC}, {number, EQUAL_TO, RangeOfInteger(90, 120)});
    State({middle, EQUAL_TO, kB}, {number, EQUAL_TO, RangeOfInteger(60, 120)}, CT_INTERATTRIBUTE_PREFERENCE);
    engine.Initialize();
    for (auto const& [feature, value, taken] :
         {std::tuple(strong, kB, 80), {strong, kC, 90}, {middle, kB, 80}}) {
        // Set again in every round, as the previous one may have left a number that fits already,
        // and then nothing would have to move.
        host->Change(FeatureIdWithContext(number), MakeShared<IntegerValue>(200));
        host->Settle();
        Change(feature, value);
        EXPECT_TRUE(Setting(number).value->IsEqual(IntegerValue(taken))) << taken;
        // The trigger is taken back before the next round, so that no two of the constraints act
        // on the number at once.
        Change(feature, kA);
    }
}

// Taking A out of the list would leave it empty, and this one must have a value. So B, the other
// supported value, comes in its place.
TEST_F(ConstraintEngineTest, AListThatMustHaveAValueTakesAnotherThanTheRefusedOne) {
    constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings");
    (*host)[kFinishings] = {
        .value = ValSet{kA}.MakeListOfValues(), .supportedValues = {kA, kB}, .isRequired = true};
    State({strong, EQUAL_TO, kB}, {kFinishings, DOES_NOT_CONTAIN, ValSet{kA}});
    engine.Initialize();
    Change(strong, kB);
    EXPECT_TRUE((*host)[kFinishings].value->IsEqual(*ValSet{kB}.MakeListOfValues()));
}

// The fixed strong makes weak a required setting. That must not raise or lower what the user
// chooses for weak later: the choice of B still makes middle give way, as it would without the
// first constraint.
TEST_F(ConstraintEngineTest, WhatAlwaysHoldsLeavesTheUsersChoiceItsWeight) {
    Setting(strong).isImmutable = true;
    Setting(strong).value = Option(kB);
    State({strong, EQUAL_TO, kB}, {weak, NOT_EQUAL_TO, kUnspecified});
    State({middle, EQUAL_TO, kB}, {weak, EQUAL_TO, kC});
    engine.Initialize();
    for (FeatureId const& feature : {strong, middle}) Change(feature, kB);
    EXPECT_EQ(GetAll(), (Values{kB, kB, kC}));
    Change(weak, kB);
    EXPECT_EQ(GetAll(), (Values{kB, kA, kB}));
}

// The same fixed trigger as in WhatAlwaysHoldsChangesTheCapabilities, but marked as status. The
// constraint still empties weak, while weak remains supported, so it can have a value again when
// the status changes.
TEST_F(ConstraintEngineTest, StatusNeverChangesTheCapabilities) {
    Setting(strong).isImmutable = true;
    Setting(strong).value = Option(kB);
    Setting(strong).isStatus = true;
    State({strong, EQUAL_TO, kB}, {weak, EQUAL_TO, kUnspecified});
    engine.Initialize();
    Change(strong, kB);
    EXPECT_TRUE(Setting(weak).isSupported);
    EXPECT_EQ(Get(weak), kUnspecified);
}

// A trigger that isn't supported doesn't hold, whatever its value is. Strong is B all the time
// here; weak goes from A to C and back just because support comes and goes.
TEST_F(ConstraintEngineTest, FollowsTheCapabilities) {
    State({strong, EQUAL_TO, kB}, {weak, EQUAL_TO, kC});
    Setting(strong).isSupported = false;
    engine.Initialize();
    Change(strong, kB);
    EXPECT_EQ(Get(weak), kA) << "not supported";
    for (bool const isSupported : {true, false}) {
        Setting(strong).isSupported = isSupported;
        // Writing to the setting changes the model alone. The engine learns of it by this call and
        // acts on it in Settle.
        host->ChangeCapabilities(FeatureIdWithContext(strong));
        host->Settle();
        EXPECT_EQ(Get(weak), isSupported ? kC : kA);
    }
}

TEST_F(ConstraintEngineTest, NothingStaysDisabledForATriggerThatIsNotSupportedAnyMore) {
    State({strong, EQUAL_TO, kB, CONDITION_FALSE_IF_FEATURE_UNSUPPORTED},
          Condition(DisableCondition(weak, SET_INCLUDE, {})));
    engine.Initialize();
    Change(strong, kB);
    auto const feature = host->GetFeatureInfo(FeatureIdWithContext(weak), false);
    // Three rounds, so that the release in the second is followed by a new start. The same info
    // object is asked each time, so it has to be kept up to date and not replaced.
    for (bool const isSupported : {true, false, true}) {
        Setting(strong).isSupported = isSupported;
        host->ChangeCapabilities(FeatureIdWithContext(strong));
        host->Settle();
        EXPECT_EQ(feature->IsDisabled(), isSupported);
    }
}

// Both have the same trigger and ask for different values, so each one undoes the work of the
// other and there is no state that suits both. A limit on the runs of each constraint ends it,
// after 50 writes by either.
TEST_F(ConstraintEngineTest, ConstraintsThatSetEachOtherOffComeToAnEnd) {
    State({strong, EQUAL_TO, kB}, {weak, EQUAL_TO, kB}, CT_INTERATTRIBUTE_SYNCHRONIZATION);
    State({strong, EQUAL_TO, kB}, {weak, EQUAL_TO, kC}, CT_INTERATTRIBUTE_SYNCHRONIZATION);
    engine.Initialize();
    for (int burst = 0; burst < 2; ++burst) {
        // Cleared for each burst, so the second 100 shows that the count starts afresh and that
        // the constraints are not switched off for good.
        host->calls.clear();
        Change(strong, kB);
        EXPECT_EQ(host->calls.size(), 100u) << "50 for each, in every burst of changes";
    }
}

TEST_F(ConstraintEngineTest, XmlConstraintsCanBeWithdrawnBeforeTheStart) {
    Condition const trigger{strong, EQUAL_TO, kB};
    Condition const target(DisableCondition(weak, SET_INCLUDE, {}));
    auto const add = [&](bool isXml) {
        auto const definition = MakeShared<ConstraintMkIIDefinition>(trigger, target);
        if (isXml) definition->SetIsXmlConstraint();
        engine.AddConstraintDefinition(definition);
    };
    add(false);
    add(true);
    add(true);
    // A new object with the same trigger and target, so a definition is found by what it says and
    // not by which object it is.
    auto const removal = MakeShared<ConstraintMkIIDefinition>(trigger, target);
    // The three requests together take away one definition: the same removal given twice doesn't
    // take two, and the one with trigger and target exchanged matches nothing.
    for (auto const& each : {removal, removal, MakeShared<ConstraintMkIIDefinition>(target, trigger)})
        engine.RemoveConstraintDefinition(each);
    engine.Initialize();
    add(true);
    Change(strong, kB);
    auto const feature = host->GetFeatureInfo(FeatureIdWithContext(weak), false);
    EXPECT_EQ(feature->GetDisablingConstraints().size(), 2u)
        << "one of three has gone, and a fourth came too late";
}

// Definitions that can't be used are passed over without an error, and they leave nothing behind:
// not even the good half of such a pair, strong, has a constraint afterwards.
TEST_F(ConstraintEngineTest, WhatCannotBeConstrainedAddsNothing) {
    constexpr tagFeatureEnum kUnknown{9999}, kPrinterResolution = FeatureNamed("printer-resolution");
    Condition const good{strong, EQUAL_TO, kB};
    engine.AddConstraintDefinition(nullptr);
    engine.RemoveConstraintDefinition(nullptr);
    engine.RemoveConstraintDefinition(MakeShared<ConstraintMkIIDefinition>());
    for (Condition const& bad :
         {Condition(), Condition(kUnknown, EQUAL_TO, kB), Condition(kPrinterResolution, EQUAL_TO, kB)}) {
        // Each unusable condition is tried on both sides, as target and as trigger, beside one
        // that is fine by itself.
        State(good, bad);
        State(bad, good);
    }
    engine.Initialize();
    Change(strong, kB);
    // Not only the constraints but also changes of such a setting have to pass without harm, here
    // with no value at all, and by both ways in which the engine hears of them.
    host->Change(kPrinterResolution, nullptr);
    host->Settle();
    host->ClearPrevious();
    host->ProcessFeatureChange(Path(kPrinterResolution));
    EXPECT_TRUE(
        host->GetFeatureInfo(FeatureIdWithContext(strong), true)->GetParticipatingConstraints().empty());
    EXPECT_FALSE(host->GetFeatureInfo(Path(kMediaCol), false)) << "only asked for";
}

// The model fails at its first call, then at its second and so on, until a round gets through
// without a failure. So each point at which the model is called is tried once. After each failure
// the engine must be able to go back to the start and then do the whole work.
TEST_F(ConstraintEngineTest, GoesOnAfterTheModelHasFailed) {
    State({strong, EQUAL_TO, kB}, {middle, EQUAL_TO, kB});
    State({middle, EQUAL_TO, kB}, {weak, EQUAL_TO, kC}, CT_INTERATTRIBUTE_PREFERENCE);
    State({strong, EQUAL_TO, kB}, Condition(DisableCondition(weak, SET_INCLUDE, {kA})),
          DBE_DISABLE_VALUES_ONLY);
    engine.Initialize();
    bool hasFailed = true;
    for (int call = 1; hasFailed; ++call) {
        // Set anew in every round. Zero afterwards lets the model work normally again, which the
        // checks that follow need.
        host->callsUntilFailure = call;
        hasFailed = false;
        try {
            Change(strong, kB);
        } catch (std::runtime_error const&) {
            hasFailed = true;
        }
        host->callsUntilFailure = 0;
        for (FeatureId const& feature : {strong, middle, weak}) Change(feature, kA);
        ASSERT_EQ(GetAll(), (Values{kA, kA, kA})) << "after call " << call;
        auto const& disabled = host->GetFeatureInfo(FeatureIdWithContext(weak), true);
        // The values alone wouldn't show a constraint that stopped halfway and still disables A,
        // so this is asked for separately.
        ASSERT_TRUE(disabled->GetConstraintsAgainst(*Option(kA)).empty()) << "after call " << call;
        Change(strong, kB);
        ASSERT_EQ(GetAll(), (Values{kB, kB, kC})) << "after call " << call;
        for (FeatureId const& feature : {strong, middle, weak}) Change(feature, kA);
    }
}

// Two constraints have the same trigger, so one can still be waiting when the observer throws. The
// exception reaches the caller, and the next Settle brings both targets to C.
TEST_F(ConstraintEngineTest, AnObserverThatFailsKeepsNoConstraintFromRunning) {
    for (FeatureId const& target : {middle, weak}) State({strong, EQUAL_TO, kB}, {target, EQUAL_TO, kC});
    engine.Initialize();
    host->onMassSet = [] { throw std::runtime_error("an observer fails"); };
    EXPECT_THROW(Change(strong, kB), std::runtime_error);
    host->Settle();
    EXPECT_EQ(GetAll(), (Values{kB, kC, kC}));
}

TEST_F(ConstraintEngineTest, SpecialPagesFollowTheJobWhileTheyHaveNoValue) {
    constexpr tagFeatureEnum kCoverFront = FeatureNamed("cover-front");
    FeatureIdWithContext const cover(kCoverFront);
    FeatureIdWithContext const strongOfCover(cover, strong), weakOfCover(cover, weak);
    (*host)[cover].value = MakeShared<BooleanValue>(true);
    (*host)[strongOfCover] = {.value = MakeShared<OptionValue>(), .supportedValues = {kA, kB, kC}};
    (*host)[weakOfCover] = {.value = Option(kA), .supportedValues = {kA, kB, kC}};
    State({ConstrainableFeature(strongOfCover), EQUAL_TO, kB},
          {ConstrainableFeature(weakOfCover), EQUAL_TO, kC});
    State({middle, EQUAL_TO, kB}, {ConstrainableFeature(weakOfCover), EQUAL_TO, kUnspecified});
    engine.Initialize();
    // The job is changed, and the constraint on the cover answers, because strong of the cover has
    // nothing of its own. Weak of the job has no part in it and stays at A.
    Change(strong, kB);
    EXPECT_EQ(Get(weakOfCover), kC);
    EXPECT_EQ(Get(weak), kA);
    Change(strong, kA);
    EXPECT_EQ(Get(weakOfCover), kA);
    Change(middle, kB);
    EXPECT_EQ(Get(weakOfCover), kUnspecified) << "though the job has a value";
    Change(middle, kA);
    EXPECT_EQ(Get(weakOfCover), kA);

    // From here weak of the cover is empty and follows the job as well. When strong lets go, it
    // must become empty again and not take the C that the job has by then, or it would no longer
    // follow later changes.
    host->Change(weakOfCover, MakeShared<OptionValue>());
    host->Settle();
    Change(strong, kB);
    EXPECT_EQ(Get(weakOfCover), kC);
    Change(weak, kC);
    Change(strong, kA);
    EXPECT_EQ(Get(weakOfCover), kUnspecified) << "it follows the job again";

    Change(strong, kB);
    host->calls.clear();
    // An empty value for the cover itself takes the cover away, so its constraints must not write
    // any more, though strong goes on changing.
    host->Change(cover, MakeShared<BooleanValue>());
    host->Settle();
    Change(strong, kA);
    Change(strong, kB);
    EXPECT_TRUE(host->calls.empty()) << "nothing is written to a cover that the job doesn't have";
}

TEST_F(ConstraintEngineTest, ASpecialPageThatCannotFollowTheJobTakesItsDefault) {
    FeatureIdWithContext const weakOfCover(FeatureNamed("cover-front"), weak);
    (*host)[FeatureNamed("cover-front")].value = MakeShared<BooleanValue>(true);
    constexpr tagValueEnum kMixedSizes = ValueNamed(FeatureNamed("kdrv-media-size-option"), "Mixed_Sizes");
    (*host)[weakOfCover] = {.value = MakeShared<OptionValue>(), .supportedValues = {kA, kB, kC, kMixedSizes}};
    State({strong, EQUAL_TO, kB}, {ConstrainableFeature(weakOfCover), NOT_EQUAL_TO, kC});
    engine.Initialize();
    // The job has to be at C, the one value the constraint refuses to the cover. With another one
    // the empty cover could go on following the job, and nothing would be written.
    Change(weak, kC);
    // The default of the job is tried first, and B is fine. The mixed size is among the supported
    // values of the cover, but a single page can't have it, so the cover gets A, the first that it
    // supports.
    for (auto const& [byDefault, taken] : {std::pair(kB, kB), {kMixedSizes, kA}}) {
        Setting(weak).defaultValue = Option(byDefault);
        Change(strong, kB);
        EXPECT_EQ(Get(weakOfCover), taken) << "no page has several sizes";
        Change(strong, kA);
    }
}

TEST_F(ConstraintEngineTest, OnlyListsOfCollectionsHaveMembersWithStates) {
    constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings");
    State({strong, EQUAL_TO, kB}, {kFinishings, CONTAINS, ValSet{kB}});
    (*host)[kFinishings].supportedValues = {kA, kB, kC};
    engine.Initialize();
    ListOfValuesItemId const first(0), second(1);
    // The items of this list are plain values, so neither an exchange nor a deletion has
    // constraints to move. The constraint on the list as a whole must still run afterwards, with
    // one write.
    host->ProcessListItemMoves(kFinishings, ListOfValues::Renumberings{{first, second}, {second, first}});
    host->ProcessListItemMoves(kFinishings, std::vector{first});
    Change(strong, kB);
    EXPECT_EQ(host->calls.size(), 1u);
}

// A list of exception pages, each with its own strong and weak setting, and one constraint between them.
struct ConstraintEnginePagesTest : SmallModel {
    static constexpr tagFeatureEnum kPages = FeatureNamed("page-overrides");

    // Each test of this fixture starts with this constraint: strong at B brings weak at C on the
    // same page. Tests that state more of them add to it.
    ConstraintEnginePagesTest() {
        (*host)[kPages] = {.value = MakeShared<BooleanValue>(true)};
        State(OnPages(strong, EQUAL_TO, kB), OnPages(weak, EQUAL_TO, kC));
    }

    // The context names the list without an item, so one statement covers each page there is or
    // will be. OnPage in contrast gives the path of a single page, counted from 0.
    static Condition OnPages(FeatureId const& feature, tagComparisonEnum comparison, tagValueEnum value) {
        ContextSet pages;
        pages.Add(kPages);
        return {ConstrainableFeature(feature, pages), comparison, value};
    }
    FeatureIdWithContext OnPage(unsigned page, FeatureId const& feature) {
        return Path(kPages, Item{page}, feature.GetFeatureEnum());
    }
    // The model's part of a change of the list: the pages that there are from now on, by their values.
    void SetPages(std::vector<Values> const& pages) {
        // A reference, so it gives the old number of pages until it is assigned below, and that
        // assignment changes the model. Nothing is announced here: the caller goes on with
        // MoveItems, ProcessListItemMoves or a change of the list.
        unsigned& count = (*host)[kPages].items;
        // Entries stay in the model when the list shrinks, so from three pages to one, pages 1 and
        // 2 lose their values here. It must be done before the new count replaces the old one.
        for (unsigned i = pages.size(); i < count; ++i) {
            (*host)[Path(kPages, Item{i})].value = nullptr;
            for (FeatureId const& feature : {strong, weak}) (*host)[OnPage(i, feature)].value = nullptr;
        }
        count = pages.size();
        for (unsigned i = 0; i < count; ++i) {
            (*host)[Path(kPages, Item{i})].value = MakeShared<BooleanValue>(true);
            // A page is given as strong first and weak second, as GetPages returns it. The whole
            // entry is replaced, so support that a test has withdrawn comes back with the next
            // call.
            for (int j : {0, 1})
                (*host)[OnPage(i, j == 0 ? strong : weak)] = {.value = Option(pages[i][j]),
                                                              .defaultValue = Option(kA),
                                                              .supportedValues = {kA, kB, kC}};
        }
    }
    // The page must exist. The model is changed first and the engine told after, with the number
    // that the page had before. Nothing is settled yet; a test that needs that calls NotifyOfPages
    // next.
    void DeletePage(unsigned page) {
        std::vector<Values> pages = GetPages();
        pages.erase(pages.begin() + page);
        SetPages(pages);
        host->MoveItems(kPages, std::vector{ListOfValuesItemId(page)});
    }
    // The list gets the value that it has already. What counts is the change itself, upon which
    // the engine looks at the pages again.
    void NotifyOfPages() {
        host->Change(kPages, MakeShared<BooleanValue>(true));
        host->Settle();
    }
    void ChangeOnPage(unsigned page, FeatureId const& feature, tagValueEnum value) {
        host->Change(OnPage(page, feature), Option(value));
        host->Settle();
    }
    std::vector<Values> GetPages() {
        std::vector<Values> pages;
        for (unsigned i = 0; i < (*host)[kPages].items; ++i)
            pages.push_back({Get(OnPage(i, strong)), Get(OnPage(i, weak))});
        return pages;
    }
    // Counted at the weak setting, so constraints that don't mention it are left out. With the one
    // from the constructor, 1 is right, and 2 would mean that a page was set up twice.
    std::size_t CountConstraints(unsigned page) {
        return host->GetFeatureInfo(OnPage(page, weak), true)->GetParticipatingConstraints().size();
    }
};
using Pages = std::vector<Values>;

TEST_F(ConstraintEnginePagesTest, NewPagesGetTheirConstraintsOnce) {
    SetPages({{kA, kA}, {kA, kA}});
    engine.Initialize();
    ChangeOnPage(1, strong, kB);
    EXPECT_EQ(GetPages(), (Pages{{kA, kA}, {kB, kC}}));
    // The third page arrives with strong at B and weak at A, so its constraint has work to do as
    // soon as it exists.
    SetPages({{kA, kA}, {kB, kC}, {kB, kA}, {kA, kA}});
    NotifyOfPages();
    // Told twice with the same four pages: the second time nothing must be added, which the count
    // at the end shows.
    NotifyOfPages();
    EXPECT_EQ(GetPages(), (Pages{{kA, kA}, {kB, kC}, {kB, kC}, {kA, kA}}));
    for (unsigned page = 0; page < 4; ++page) EXPECT_EQ(CountConstraints(page), 1u) << page;
}

// However many there are.
TEST_F(ConstraintEnginePagesTest, EqualPagesEndEqual) {
    // Together with the one from the constructor, no page can keep weak at B: strong at B asks for
    // C, and strong at anything else rules B out. So the user's B first pushes strong to B, and
    // then weak has to go on to C. Each page ends at B and C.
    State(OnPages(strong, NOT_EQUAL_TO, kB), OnPages(weak, NOT_EQUAL_TO, kB));
    constexpr unsigned kCount = 1000;
    SetPages(Pages(kCount, {kA, kA}));
    engine.Initialize();
    for (unsigned page = 0; page < kCount; ++page) host->Change(OnPage(page, weak), Option(kB));
    host->Settle();
    EXPECT_EQ(GetPages(), Pages(kCount, {kB, kC}));
}

TEST_F(ConstraintEnginePagesTest, ConstraintsStayWithTheirPages) {
    SetPages({{kB, kC}, {kA, kA}, {kB, kC}, {kA, kB}});
    engine.Initialize();
    NotifyOfPages();

    SetPages({{kA, kA}, {kA, kB}});
    // The numbers are those from before the deletion, the higher one first. Old pages 1 and 3
    // become 0 and 1, which is the list that the model has by now.
    host->ProcessListItemMoves(kPages, std::vector{ListOfValuesItemId(2), ListOfValuesItemId(0)});
    NotifyOfPages();
    host->calls.clear();
    ChangeOnPage(1, strong, kB);
    EXPECT_EQ(GetPages(), (Pages{{kA, kA}, {kB, kC}}));
    EXPECT_EQ(host->calls.size(), 1u) << "nothing is written to pages that have gone";

    SetPages({{kB, kC}, {kA, kA}});
    ListOfValuesItemId const first(0), second(1);
    // An exchange has to give both directions in one call, as each number is the old place of one
    // page and the new place of the other.
    host->ProcessListItemMoves(kPages, ListOfValues::Renumberings{{first, second}, {second, first}});
    // The B that comes back was chosen for this page when it stood fourth. Since then it has moved
    // to the second place and then to the first, and what was noted for it must have gone along.
    ChangeOnPage(0, strong, kA);
    EXPECT_EQ(GetPages(), (Pages{{kA, kB}, {kA, kA}})) << "the user's value moved with the page";

    SetPages({{kA, kB}, {kA, kA}, {kB, kA}});
    NotifyOfPages();
    EXPECT_EQ(GetPages()[2], (Values{kB, kC}));
    for (unsigned page = 0; page < 3; ++page) EXPECT_EQ(CountConstraints(page), 1u) << page;
}

TEST_F(ConstraintEnginePagesTest, TheListCanBecomeEmptyAndGrowAgain) {
    SetPages({{kB, kC}, {kB, kC}});
    engine.Initialize();
    NotifyOfPages();
    for (int round = 0; round < 2; ++round) {
        SetPages({});
        host->ProcessListItemMoves(kPages, std::vector{ListOfValuesItemId(0), ListOfValuesItemId(1)});
        host->calls.clear();
        NotifyOfPages();
        // The message is built only if the check fails, so there is a first entry to read when it
        // is needed.
        EXPECT_TRUE(host->calls.empty()) << host->calls[0];
        // New pages take the places of the old ones and must not inherit anything: the first keeps
        // the B it came with, and the second is put to C by its own constraint.
        SetPages({{kA, kB}, {kB, kA}});
        NotifyOfPages();
        EXPECT_EQ(GetPages(), (Pages{{kA, kB}, {kB, kC}}));
        for (unsigned page = 0; page < 2; ++page) EXPECT_EQ(CountConstraints(page), 1u) << page;
    }
}

TEST_F(ConstraintEnginePagesTest, WhatAPageDisablesIsFreeWhenItHasGone) {
    State(OnPages(strong, EQUAL_TO, kB), Condition(DisableCondition(middle, SET_INCLUDE, {})));
    SetPages({{kA, kA}, {kB, kC}});
    engine.Initialize();
    NotifyOfPages();
    FeatureInfo const& job = *host->GetFeatureInfo(FeatureIdWithContext(middle), false);
    EXPECT_TRUE(job.IsDisabled());
    host->notifications.clear();
    // The deletion alone has to free the setting of the job; there is no NotifyOfPages here that
    // could do it later.
    DeletePage(1);
    EXPECT_FALSE(job.IsDisabled());
    EXPECT_GT(host->notifications[FEAT_CHANGE_STATE_CHANGED], 0) << "observers hear of it";
}

// Strong goes to B and back to A on the first page, and in between something happens to the list.
// The user's B for weak must return each time. The cases run one after another on the same list,
// each from where the last one left it.
TEST_F(ConstraintEnginePagesTest, OtherPagesCostTheUserNoValues) {
    SetPages({{kA, kB}, {kA, kA}});
    engine.Initialize();
    NotifyOfPages();
    ListOfValuesItemId const first(0), second(1);
    struct Case {
        char const* name;
        std::function<void()> change;
        unsigned page;  // where the first one stands then
    };
    for (Case const& c : {Case{"one comes", [&] { SetPages({{kB, kC}, {kA, kA}, {kB, kA}}); }, 0},
                          Case{"one goes", [&] { DeletePage(1); }, 0},
                          Case{"they change places",
                               [&] {
                                   // By now both pages are at B and C, so their values don't tell
                                   // them apart. Only the renumbering says that they have changed
                                   // places, and the B has to come back on page 1.
                                   SetPages({{kB, kC}, {kB, kC}});
                                   host->MoveItems(
                                       kPages, ListOfValues::Renumberings{{first, second}, {second, first}});
                               },
                               1}}) {
        ChangeOnPage(0, strong, kB);
        EXPECT_EQ(GetPages()[0], (Values{kB, kC})) << c.name;
        c.change();
        NotifyOfPages();
        ChangeOnPage(c.page, strong, kA);
        EXPECT_EQ(GetPages()[c.page], (Values{kA, kB})) << c.name;
    }
}

TEST_F(ConstraintEnginePagesTest, OfAReplacedPageOnlyOtherValuesAreTheUsersLatest) {
    SetPages({{kA, kB}});
    engine.Initialize();
    NotifyOfPages();
    // The item itself is changed, as when a page is edited as a whole. From that alone the engine
    // can't tell which of its values are new, so it has to compare.
    auto const replace = [this](Values const& page) {
        SetPages({page});
        host->Change(Path(kPages, Item{0}), MakeShared<BooleanValue>(true));
        host->Settle();
    };
    ChangeOnPage(0, strong, kB);
    // The same values as the engine left, so C isn't taken for a choice of the user, and the
    // earlier B still comes back.
    replace({kB, kC});
    ChangeOnPage(0, strong, kA);
    EXPECT_EQ(GetPages()[0], (Values{kA, kB})) << "what it was before the constraint";
    ChangeOnPage(0, strong, kB);
    // Weak differs from the C that was there, so its A counts as the latest choice and strong
    // gives way to it.
    replace({kB, kA});
    EXPECT_EQ(GetPages()[0], (Values{kA, kA})) << "the latest choice is the stronger one";
}

// The page is tried as the only one, then with one and with two before it. Each time its
// constraint moves the setting of the job from B to C, and B must return although the trigger
// didn't change but went away with its page.
TEST_F(ConstraintEnginePagesTest, WhatAPageChangedReturnsWhenItHasGone) {
    State(OnPages(strong, EQUAL_TO, kB), {middle, EQUAL_TO, kC});
    engine.Initialize();
    for (unsigned page = 0; page < 3; ++page) {
        SetPages(Pages(page + 1, {kA, kA}));
        NotifyOfPages();
        Change(middle, kB);
        ChangeOnPage(page, strong, kB);
        EXPECT_EQ(Get(middle), kC);
        DeletePage(page);
        NotifyOfPages();
        EXPECT_EQ(Get(middle), kB) << "after page " << page;
    }
}

// The C in middle comes from the preference, and no page ever has strong at B. So when a page
// goes, there is nothing of its doing to withdraw, and middle must not fall back to A.
TEST_F(ConstraintEnginePagesTest, APageThatChangedNothingTakesNothingBack) {
    State(OnPages(strong, EQUAL_TO, kB), {middle, NOT_EQUAL_TO, kA});
    State({weak, EQUAL_TO, kB}, {middle, EQUAL_TO, kC}, CT_INTERATTRIBUTE_PREFERENCE);
    SetPages({{kA, kA}, {kA, kA}});
    engine.Initialize();
    NotifyOfPages();
    Change(weak, kB);
    // From back to front, so that both numbers are still right when their turn comes.
    for (unsigned page : {1, 0}) {
        DeletePage(page);
        NotifyOfPages();
        EXPECT_EQ(Get(middle), kC) << "after page " << page;
    }
}

// The counterpart of the two tests before: a synchronisation isn't withdrawn, so the C outlives
// the page that brought it.
TEST_F(ConstraintEnginePagesTest, WhatWasSynchronisedWithAPageStaysWhenItHasGone) {
    State(OnPages(strong, EQUAL_TO, kB), {middle, EQUAL_TO, kC}, CT_INTERATTRIBUTE_SYNCHRONIZATION);
    SetPages({{kA, kA}, {kA, kA}});
    engine.Initialize();
    NotifyOfPages();
    ChangeOnPage(1, strong, kB);
    DeletePage(1);
    NotifyOfPages();
    EXPECT_EQ(Get(middle), kC);
}

TEST_F(ConstraintEnginePagesTest, PagesCanGoWhileTheirConstraintsRun) {
    State(OnPages(strong, EQUAL_TO, kB), {middle, EQUAL_TO, kC});
    SetPages({{kA, kA}, {kA, kA}});
    engine.Initialize();
    NotifyOfPages();
    // The page is deleted from within the write that its own constraint makes, so the engine comes
    // back to work on something that no longer exists. The effect on middle has to be withdrawn
    // all the same.
    host->onMassSet = [this] {
        DeletePage(1);
        NotifyOfPages();
    };
    ChangeOnPage(1, strong, kB);
    EXPECT_EQ(GetPages(), (Pages{{kA, kA}}));
    EXPECT_EQ(Get(middle), kA);
}

// Pages come, go and change places, often before the engine has heard of what happened before.
TEST_F(ConstraintEnginePagesTest, FollowTheirConstraintsWhateverHappensToTheList) {
    State(OnPages(strong, EQUAL_TO, kC), {middle, NOT_EQUAL_TO, kA});
    // One page and then none: the entries of a first page exist in the model, while the list is
    // empty when the engine starts.
    for (Pages const& pages : {Pages{{kA, kA}}, Pages{}})
        SetPages(pages);  // so the model knows their settings
    engine.Initialize();
    // Without a seed of its own the generator gives the same numbers in each run, so a step named
    // in a failure can be reached again.
    std::minstd_rand random;
    // The count must not be zero. The branches below see to that: a page is picked only if there
    // is one, and two only if there are at least two.
    auto const pick = [&random](std::size_t count) { return static_cast<unsigned>(random() % count); };
    auto const any = [&pick] { return Values{kA, kB, kC}[pick(3)]; };
    FeatureIdWithContext const list(kPages);
    for (int step = 0; step < 5000; ++step) {
        Pages pages = GetPages();
        std::string what;
        // Of eight actions, 0 deletes all pages and 1 each with an even chance; both may add up to
        // three. 2 exchanges two pages, 3 changes the job, and the rest change a page. Where the
        // list is too short for one, a later branch takes it over.
        if (int const action = pick(8); action < 2) {
            what = "deleting some, adding others";
            std::vector<ListOfValuesItemId> deleted;
            Pages left;
            // Deleted pages are noted by their old numbers, and the others close up in order: if 0
            // and 2 of three go, the old 1 becomes 0. New pages come at the end, with values that
            // may break a constraint from the start.
            for (unsigned i = 0; i < pages.size(); ++i)
                if (action == 0 || pick(2) == 0)
                    deleted.emplace_back(i);
                else
                    left.push_back(pages[i]);
            for (unsigned added = pick(4); added > 0; --added) left.push_back({any(), any()});
            SetPages(left);
            host->MoveItems(list, deleted);
            host->Change(list, MakeShared<BooleanValue>(true));
        } else if (action == 2 && pages.size() > 1) {
            what = "exchanging two";
            // Picked from all but the last, so the two are never the same page.
            unsigned const a = pick(pages.size() - 1), b = pages.size() - 1;
            std::swap(pages[a], pages[b]);
            SetPages(pages);
            ListOfValuesItemId const first(a), second(b);
            host->MoveItems(list, ListOfValues::Renumberings{{first, second}, {second, first}});
            host->Change(list, MakeShared<BooleanValue>(true));
        } else if (action == 3 || pages.empty()) {
            what = "a change of the job";
            host->Change(FeatureIdWithContext(middle), Option(any()));
        } else {
            what = "a change of a page";
            host->Change(OnPage(pick(pages.size()), pick(2) == 0 ? strong : weak), Option(any()));
        }
        // About one step in three isn't settled, so the next change of the list meets work that is
        // still waiting. The checks hold only after Settle and are skipped as well.
        if (pick(3) == 0) continue;
        host->Settle();
        pages = GetPages();
        for (unsigned i = 0; i < pages.size(); ++i) {
            // Both constraints of the page are checked by their meaning, whatever way led there,
            // and the count shows that none was lost or doubled while the pages moved.
            ASSERT_TRUE(pages[i][0] != kB || pages[i][1] == kC) << "step " << step << ", " << what;
            ASSERT_TRUE(pages[i][0] != kC || Get(middle) != kA) << "step " << step << ", " << what;
            ASSERT_EQ(CountConstraints(i), 1u) << "step " << step << ", " << what;
        }
    }
}

TEST_F(ConstraintEnginePagesTest, AListInAPageCanLoseItsFirstItem) {
    constexpr tagFeatureEnum kInserts = FeatureNamed("insert-sheet");
    auto const insertOnPage = [](unsigned page, unsigned insert) {
        return Path(kPages, Item{page}, kInserts, Item{insert});
    };
    for (unsigned page : {0, 1}) {
        (*host)[Path(kPages, Item{page}, kInserts)].items = 2;
        for (unsigned insert : {0, 1})
            (*host)[FeatureIdWithContext(insertOnPage(page, insert), weak)].value = Option(kA);
    }
    engine.Initialize();
    // The last insert of the last page, as far as possible from the one that is deleted below, and
    // held by reference through the deletion.
    FeatureInfo& other = *host->GetFeatureInfo(FeatureIdWithContext(insertOnPage(1, 1), weak), true);
    EXPECT_TRUE(other.IsSupported());
    // The path names the list within page 0, so it is the first item of that one list that goes.
    // The inserts of page 1 must not notice.
    host->ProcessListItemMoves(Path(kPages, Item{0}, kInserts), std::vector{ListOfValuesItemId(0)});
    host->ProcessFeatureChange(other.GetFeatureIdWithContext());
    EXPECT_TRUE(other.IsSupported()) << "it shares the answers for the first item of all";
}

TEST_F(ConstraintEnginePagesTest, AllPagesFollowTheCapabilitiesOfTheFirst) {
    SetPages({{kA, kA}, {kA, kA}});
    engine.Initialize();
    ChangeOnPage(1, strong, kB);
    (*host)[OnPage(0, strong)].isSupported = false;
    host->ChangeCapabilities(OnPage(0, strong));
    host->Settle();
    EXPECT_EQ(GetPages(), (Pages{{kA, kA}, {kB, kA}}));
}

TEST_F(ConstraintEnginePagesTest, GrowAlsoAfterTheModelHasFailed) {
    SetPages({{kA, kA}});
    engine.Initialize();
    bool hasFailed = true;
    for (unsigned call = 1; hasFailed; ++call) {
        // Each round adds one page, so the page numbered call is the new last one, and its setup
        // is what the failure interrupts.
        SetPages(Pages(call + 1, {kA, kA}));
        host->callsUntilFailure = static_cast<int>(call);
        hasFailed = false;
        try {
            NotifyOfPages();
        } catch (std::runtime_error const&) {
            hasFailed = true;
        }
        host->callsUntilFailure = 0;
        // Told again with the same pages: what the failed round left out has to be made up for
        // now, without spoiling what was done already.
        NotifyOfPages();
        ChangeOnPage(call, strong, kB);
        ASSERT_EQ(GetPages().back(), (Values{kB, kC})) << "after call " << call;
    }
}

TEST_F(ConstraintEnginePagesTest, CanGoAlsoWhenTheModelFails) {
    State(OnPages(strong, EQUAL_TO, kB), Condition(DisableCondition(middle, SET_INCLUDE, {})));
    engine.Initialize();
    FeatureInfo const& job = *host->GetFeatureInfo(FeatureIdWithContext(middle), false);
    bool hasFailed = true;
    for (int call = 1; hasFailed; ++call) {
        // Three pages again in each round, the middle one with its trigger at B, so that there is
        // something disabled to be freed.
        SetPages({{kA, kA}, {kB, kC}, {kA, kA}});
        NotifyOfPages();
        ASSERT_TRUE(job.IsDisabled());
        host->callsUntilFailure = call;
        hasFailed = false;
        try {
            DeletePage(1);
        } catch (std::runtime_error const&) {
            hasFailed = true;
        }
        host->callsUntilFailure = 0;
        // Checked before anything else is told to the engine: even a deletion that ended in an
        // exception must have freed the setting of the job.
        ASSERT_FALSE(job.IsDisabled()) << "after call " << call;
        // This is the former third page, which has moved up. Its constraint must have come along
        // in spite of the failure.
        ChangeOnPage(1, strong, kB);
        ASSERT_EQ(GetPages(), (Pages{{kA, kA}, {kB, kC}})) << "after call " << call;
    }
}

}  // namespace drv
