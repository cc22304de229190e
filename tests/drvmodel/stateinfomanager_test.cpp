/*
 * Checks which settings and options a constraint engine reports as disabled, cleared or hidden,
 * and with which messages. A test states its constraints and registers its message generators,
 * initializes the engine, changes settings so that conditions start or stop holding, and then asks
 * the state manager. Requests attached to constraints carry numbers that the generators print, so
 * a message shows which constraints contributed to it. The fixture's helpers ask about one setting
 * and turn the states of its three options into a short string.
 */
#include "constraintengine/engine/stateinfomanager.h"

#include "constraintengine/conditions/compoundconditions.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "support/smallmodel.h"

namespace drv {

namespace {

constexpr std::uint32_t kPrivate = 564, kPublic = 4173;  // texts with these words

class Request final : public IConstraintMsgRequest {
public:
    Request(int type, int id) : IConstraintMsgRequest(ConstraintMsgTypeEnum{type}), id(id) {}
    // Equality follows from the order by number, so two requests of different types with the same
    // number are equal.
    bool IsEqual(IConstraintMsgRequest const& other) const override {
        return !LessThan(other) && !other.LessThan(*this);
    }
    // The cast isn't checked: the other request must be a Request as well.
    bool LessThan(IConstraintMsgRequest const& other) const override {
        return id < static_cast<Request const&>(other).id;
    }
    int const id;
};

// Writes the numbers of the requests.
class Generator final : public IConstraintMsgGenerator {
public:
    Generator(int type, char const* prefix)
        : IConstraintMsgGenerator(ConstraintMsgTypeEnum{type}), prefix_(prefix) {}
    // Requests 1 and 3 with the prefix "cbr" give "cbr 1 3"; with no requests the bare prefix
    // comes back.
    CKString GenerateMessage(std::vector<SharedPtr<IConstraintMsgRequest>> const& requests) const override {
        CKString text = prefix_;
        for (auto const& request : requests)
            text += " " + CKString(std::to_string(static_cast<Request const&>(*request).id).c_str());
        return text;
    }
    // Generators are told apart by address, so two with the same type and prefix still differ.
    bool IsEqual(IConstraintMsgGenerator const& other) const override { return this == &other; }
    bool LessThan(IConstraintMsgGenerator const& other) const override { return this < &other; }

private:
    // Just the pointer is kept, so the text must outlive the generator, as string literals do.
    char const* const prefix_;
};

struct StateInfoManagerTest : SmallModel {
    // Changing strong to kB puts the constraints with this trigger in force, and changing it to kA
    // lifts them.
    Condition const trigger{strong, EQUAL_TO, kB};
    // With the empty set the setting itself reports disabled, even where the behavior is
    // DBE_DISABLE_VALUES_ONLY.
    Condition const wholeSetting{DisableCondition(weak, SET_INCLUDE, {})};
    FeatureIdWithContext const path{weak};

    // The type selects the generator that will write the request's text; the id is what that text
    // shows.
    static ConstraintMkIIOptions Ask(int type, int id) {
        return ConstraintMkIIOptions(ConstraintMkIIOptions::MsgRequest(new Request(type, id)));
    }
    static ConstraintMkIIOptions Tell(std::uint32_t message) { return ConstraintMkIIOptions(message); }

    InterpretedState GetState() { return engine.GetStateInfoManager()->GetInterpretedState(path); }
    // The states follow the order of the options asked for, so index 1 is kB. The texts for the
    // setting come back through info and cbr.
    std::vector<InterpretedState> GetOptionStates(CKString& info, CKString& cbr,
                                                  bool marksConstrained = true) {
        std::vector<InterpretedState> states;
        engine.GetStateInfoManager()->GetOptionInterpretedStates(path, {kA, kB, kC}, states, marksConstrained,
                                                                 info, cbr);
        return states;
    }
    // One character per option: "-x-" means that kB is disabled while kA and kC are free.
    std::string GetDisabledOptions() {
        CKString info, cbr;
        std::string options;
        for (InterpretedState const& state : GetOptionStates(info, cbr))
            options += state.IsDisabled() ? 'x' : '-';
        return options;
    }
};

}  // namespace

TEST_F(StateInfoManagerTest, AConstraintDisablesClearsOrHidesASetting) {
    struct Case {
        char const* name;
        DisableBehaviorEnum behavior;
        bool isDisabled, isCleared, isHidden;
    };
    Case const cases[] = {{"disabled", DBE_DISABLE_CONTROLS, true, false, false},
                          {"hidden", DBE_DISABLE_CONTROLS_AND_HIDE, true, false, true},
                          {"cleared", DBE_DISABLE_CONTROLS_AND_CLEAR, true, true, false},
                          {"without values", DBE_DISABLE_VALUES_ONLY, true, false, false},
                          {"free", DBE_DISABLE_NOTHING, false, false, false}};
    std::vector<FeatureIdWithContext> settings;
    for (Case const& c : cases) {
        FeatureId const feature = FeatureId::CreateNewFeature({.name = c.name});
        settings.emplace_back(feature);
        Setting(feature).value = Option(kA);
        State(trigger, Condition(DisableCondition(feature, SET_INCLUDE, {})), c.behavior);
    }
    engine.Initialize();
    // The second pass lifts the constraints again, so a state that outlives its trigger fails
    // here.
    for (bool const isInForce : {true, false}) {
        Change(strong, isInForce ? kB : kA);
        for (Case const& c : cases) {
            // c refers into the array, so its offset from the start is also the index of its
            // setting.
            InterpretedState const state =
                engine.GetStateInfoManager()->GetInterpretedState(settings[&c - cases]);
            EXPECT_EQ(state.IsDisabled(), isInForce && c.isDisabled) << c.name;
            EXPECT_EQ(state.IsCleared(), isInForce && c.isCleared) << c.name;
            EXPECT_EQ(state.IsHidden(), isInForce && c.isHidden) << c.name;
        }
    }
}

TEST_F(StateInfoManagerTest, WhatIsNotSupportedIsHidden) {
    engine.Initialize();
    EXPECT_FALSE(GetState().IsDisabled()) << "it takes part in no constraint";
    host->GetFeatureInfo(path, true);
    Setting(weak).isSupported = false;
    // No setting is changed between clearing the flag and asking, so the answer has to follow the
    // flag by itself.
    InterpretedState const state = GetState();
    EXPECT_TRUE(state.IsDisabled() && state.IsCleared() && state.IsHidden());
    // Having no value stays allowed even though the setting as a whole is disabled.
    EXPECT_FALSE(engine.GetStateInfoManager()->GetUnspecifiedInterpretedState(path).IsDisabled());
}

TEST_F(StateInfoManagerTest, TellsEachReasonOnce) {
    State(trigger, wholeSetting, Tell(kPublic) | Ask(0, 1));
    State(trigger, wholeSetting, Tell(kPublic) | Ask(7, 2));
    State(trigger, wholeSetting, Tell(kPrivate) | Ask(0, 3));
    State(trigger, wholeSetting, Ask(8, 4));
    // A null generator must not keep the later ones from being registered.
    engine.RegisterMsgGenerator(nullptr);
    engine.RegisterMsgGenerator(MakeShared<Generator>(0, "cbr"));
    // The first generator of a type stays: with this one in its place the text would start with
    // "too late".
    engine.RegisterMsgGenerator(MakeShared<Generator>(0, "too late"));
    engine.RegisterMsgGenerator(MakeShared<Generator>(7, "other"));
    engine.Initialize();
    Change(strong, kB);
    // Two constraints tell kPublic, yet it appears once. Request 2 has type 7 and joins the info
    // text, requests 1 and 3 have type 0 and go to the other message, and request 4 leaves nothing
    // because type 8 has no generator.
    EXPECT_EQ(GetState().GetInfoBtnMsg(), "Public\n\nPrivate\n\nother 2");
    EXPECT_EQ(GetState().GetCbrBtnMsg(), "cbr 1 3");
}

TEST_F(StateInfoManagerTest, ARestrictionDisablesTheValuesThatItRulesOut) {
    State(trigger, {weak, EQUAL_TO, ValSet{kA, kC}}, Tell(kPublic) | Ask(0, 1));
    // The set holds what stays allowed: while middle is kB, the options kB and kC of weak are
    // disabled, but kA and no value are not.
    State({middle, EQUAL_TO, kB}, Condition(DisableCondition(weak, SET_EXCLUDE, {kA, kUnspecified})),
          DBE_DISABLE_VALUES_ONLY);
    engine.RegisterMsgGenerator(MakeShared<Generator>(0, "cbr"));
    engine.Initialize();
    EXPECT_EQ(GetDisabledOptions(), "---");
    Change(strong, kB);
    EXPECT_EQ(GetDisabledOptions(), "-x-");
    EXPECT_FALSE(GetState().IsDisabled());
    // No value isn't in {kA, kC}, so it is ruled out along with kB, while the setting itself stays
    // free.
    EXPECT_TRUE(engine.GetStateInfoManager()->GetUnspecifiedInterpretedState(path).IsDisabled());

    // The old texts show that the call replaces what it is given instead of appending to it.
    CKString info = "an older text", cbr = info;
    auto const states = GetOptionStates(info, cbr);
    // A disabled option carries fixed texts; the constraint's own texts come back for the setting
    // in info and cbr.
    EXPECT_EQ(states[1].GetInfoBtnMsg(), "TESTING: INFO BTN MSG");
    EXPECT_EQ(states[1].GetCbrBtnMsg(), "TESTING: CBR MSG");
    EXPECT_FALSE(states[0].HasInfoBtnMsg() || states[0].HasCbrBtnMsg());
    EXPECT_EQ(info, "Public");
    EXPECT_EQ(cbr, "cbr 1");
    // Without marksConstrained kB counts as free although the constraint is still in force.
    EXPECT_FALSE(GetOptionStates(info, cbr, false)[1].IsDisabled());

    Change(middle, kB);
    EXPECT_EQ(GetDisabledOptions(), "-xx");
    // Now the second constraint alone rules out kB and kC, so the options look the same, but no
    // value becomes free again.
    Change(strong, kA);
    EXPECT_EQ(GetDisabledOptions(), "-xx");
    EXPECT_FALSE(engine.GetStateInfoManager()->GetUnspecifiedInterpretedState(path).IsDisabled());
    Change(middle, kA);
    EXPECT_EQ(GetDisabledOptions(), "---");
}

// Both constraints demand kA and so rule out having no value; the behavior alone makes the
// difference.
TEST_F(StateInfoManagerTest, NoValueStaysFreeWhereNothingIsToBeDisabled) {
    State(trigger, {weak, EQUAL_TO, kA}, DBE_DISABLE_NOTHING);
    State(trigger, {middle, EQUAL_TO, kA});
    engine.Initialize();
    Change(strong, kB);
    auto const isDisabled = [this](FeatureId const& feature) {
        return engine.GetStateInfoManager()
            ->GetUnspecifiedInterpretedState(FeatureIdWithContext(feature))
            .IsDisabled();
    };
    EXPECT_FALSE(isDisabled(weak));
    EXPECT_TRUE(isDisabled(middle));
}

TEST_F(StateInfoManagerTest, AnAliasIsRuledOutTogetherWithTheValueThatItStandsFor) {
    State(trigger, {middle, NOT_EQUAL_TO, kC});
    engine.Initialize();
    // No constraint mentions weak. Its option kB is disabled because it stands for kC of middle,
    // which the constraint forbids.
    engine.GetStateInfoManager()->AddOptionConstrAlias(FeatureIdWithContext(middle), kC, path, kB);
    EXPECT_EQ(GetDisabledOptions(), "---");
    Change(strong, kB);
    EXPECT_EQ(GetDisabledOptions(), "-x-");
}

TEST_F(StateInfoManagerTest, OnlySettingsWithOneOptionHaveStatesForTheirValues) {
    constexpr tagFeatureEnum kFinishings = FeatureNamed("finishings");
    engine.Initialize();
    host->GetFeatureInfo(Path(kFinishings), true);
    std::vector<InterpretedState> states;
    CKString info = "as it was", cbr;
    engine.GetStateInfoManager()->GetOptionInterpretedStates(kFinishings, {kA}, states, true, info, cbr);
    EXPECT_TRUE(states.empty());
    // The text is left alone here, unlike for a setting with one option, where it is overwritten.
    EXPECT_EQ(info, "as it was");
}

TEST_F(StateInfoManagerTest, ChangesOfStatesAreToldOnce) {
    State(trigger, {weak, NOT_EQUAL_TO, kB});
    State(trigger, {middle, NOT_EQUAL_TO, kB}, Ask(0, 1));
    engine.Initialize();
    Change(strong, kB);
    // A reference, so the later checks read the running count.
    int& told = host->notifications[FEAT_CHANGE_OPTIONS_STATE_CHANGED];
    // One notification each for weak and middle.
    EXPECT_EQ(told, 2);
    Change(weak, kC);
    EXPECT_EQ(told, 2) << "nothing new";
    Change(middle, kC);
    EXPECT_EQ(told, 3) << "its message may have changed";
    Change(strong, kA);
    // Lifting both constraints frees an option in each of the two settings: 3 + 2 = 5.
    EXPECT_EQ(told, 5);
}

// The relation still acts, as weak follows middle to kC, but it disables none of weak's options.
TEST_F(StateInfoManagerTest, ARelationRulesOutNoValues) {
    State(trigger, {middle, EQUAL_TO, weak});
    engine.Initialize();
    Change(strong, kB);
    Change(middle, kC);
    EXPECT_EQ(Get(weak), kC);
    EXPECT_EQ(GetDisabledOptions(), "---");
}

}  // namespace drv
