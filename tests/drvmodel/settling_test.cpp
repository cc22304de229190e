// Whatever the user changes, the settings come to agree with all restrictions, and then stay as they are.
#include <gtest/gtest.h>

#include <array>
#include <random>

#include "datamodel/attributes/newfeature.h"
#include "support/longrun.h"
#include "support/memoryhost.h"

namespace drv {

namespace {

// Builds random models of settings and constraints, changes one setting at a time and lets the
// engine settle. Values are plain numbers here: MakeValue turns them into attribute values for the
// host and GetValue turns them back. Each restriction given to the engine is also kept as two
// tables of fitting values, so the results are judged without asking the engine. Large models test
// that no restriction stays broken and that settled values stay put; small ones test that a choice
// isn't lost when some combination allows it.
constexpr int kNone = 5;        // the value of a setting that isn't specified; the others are 0 to 4
// Also the size of Fits, so one type of table serves lists, with 0 to 7, and other settings, with
// 0 to kNone.
constexpr int kListValues = 8;  // of three options, each a bit of the value
using Fits = std::array<bool, kListValues>;

// Settings of four kinds, and constraints that lead from stronger to weaker ones, or between the items of one
// list. No constraint is broken while all settings are 0.
//
// In a large model no constraint contradicts another: either every target allows 0, or no setting is the
// target of two, and long chains arise in which each one forces the next. In a small one they are as they
// come, and every combination of values can be tried.
class RandomModel {
public:
    enum Size { kSmall, kLarge };
    struct Choice {
        std::size_t setting;
        int value;
        int before;
        bool isList;
        // Of a list, whether it has what was added, and lacks what was removed.
        bool IsKeptBy(int now) const {
            // Looks just at the bits that the change touched. From 1 to 3 the user added bit 1; if
            // the list is 6 afterwards, (6 ^ 3) & (1 ^ 3) is 5 & 2, which is 0, so the choice is
            // kept although bit 0 was lost.
            return isList ? ((now ^ value) & (before ^ value)) == 0 : now == value;
        }
    };

    RandomModel(Size size, unsigned seed) : size_(size), seed_(seed), random_(seed) {
        host_->isLogging = false;
        std::vector<FeatureIdWithContext> order;
        // The path is copied at once, because the reference that AddSetting returns doesn't
        // outlive the next addition to the vector.
        for (int i = 0; i < (size == kLarge ? 60 : 5); ++i) order.push_back(AddSetting(i).path);
        engine_.SetFeatureOrder(order);
        int const rules = size == kLarge ? 400 : 12;  // tried; many are refused
        // Rules pick from the settings, so these must be there already, and the engine is
        // initialized once it has all definitions.
        for (int i = 0; i < rules; ++i) AddRule();
        engine_.Initialize();
    }

    Choice ChangeOne() {
        std::size_t const number = Pick(settings_.size());
        Setting const& setting = settings_[number];
        std::vector<int> const values = GetPossibleValues(setting);
        // Must be read before the change: IsKeptBy needs it to tell what the user added or
        // removed. The new value may happen to equal it.
        int const before = GetValue(setting);
        int const value = values[Pick(values.size())];
        host_->Change(setting.path, MakeValue(setting, value));
        host_->Settle();
        return {number, value, before, setting.syntax == AVTE_LISTOFVALUES};
    }
    // Reports every setting as changed without giving it a new value, then settles once. In a
    // settled model this must have no effect.
    void ChangeAllToWhatTheyAre() {
        for (Setting const& setting : settings_) host_->Change(setting.path, (*host_)[setting.path].value);
        host_->Settle();
    }

    std::vector<int> GetValues() {
        std::vector<int> values;
        for (Setting const& setting : settings_) values.push_back(GetValue(setting));
        return values;
    }
    std::string FindViolation() { return FindViolation(GetValues()); }
    // Whether the choice is part of any combination that breaks nothing.
    bool CanStand(Choice const& choice) {
        std::vector<int> values(settings_.size());
        return CanStand(choice, values, 0);
    }

private:
    bool CanStand(Choice const& choice, std::vector<int>& values, std::size_t next) {
        if (next >= settings_.size()) return FindViolation(values).empty();
        for (int const value : GetPossibleValues(settings_[next])) {
            // Each level overwrites its own entry before going deeper, so one vector serves the
            // whole search and needs no resetting.
            values[next] = value;
            if ((next != choice.setting || choice.IsKeptBy(value)) && CanStand(choice, values, next + 1))
                return true;
        }
        return false;
    }
    // Names the first broken rule, or returns an empty text if there is none. Preferences and
    // default restrictions aren't in the rules and so never count as broken.
    std::string FindViolation(std::vector<int> const& values) const {
        for (Rule const& rule : rules_)
            if (rule.trigger[values[rule.from]] && !rule.target[values[rule.to]])
                return "setting " + std::to_string(rule.to) + " doesn't follow " + std::to_string(rule.from);
        return {};
    }

    struct Setting {
        FeatureIdWithContext path;
        AttributeValueEnum syntax;
    };
    struct Rule {
        std::size_t from, to;
        Fits trigger, target;
    };

    // The count must not be 0. The numbers of mt19937 are laid down by the standard, so a seed
    // draws the same ones with any library.
    int Pick(std::size_t count) { return static_cast<int>(random_() % count); }

    Setting const& AddSetting(int number) {
        constexpr AttributeValueEnum kSyntaxes[] = {AVTE_OPTION, AVTE_OPTION, AVTE_INTEGER, AVTE_BOOLEAN};
        // Setting 2 is the list, so each model has exactly one. Options are named twice to make
        // them half of the others.
        AttributeValueEnum const syntax = number == 2 ? AVTE_LISTOFVALUES : kSyntaxes[Pick(4)];
        std::string const name = "setting-" + std::to_string(number) + "-of-" + std::to_string(seed_);
        FeatureId const feature = syntax == AVTE_LISTOFVALUES  // those can't be made at run time
                                      ? FeatureId(FeatureNamed("finishings"))
                                      : FeatureId::CreateNewFeature({.name = name.c_str(), .syntax = syntax});
        settings_.push_back({FeatureIdWithContext(feature), syntax});
        Setting const& setting = settings_.back();
        (*host_)[setting.path] = {
            .value = MakeValue(setting, 0),
            .defaultValue = MakeValue(setting, 0),
            .supportedValues = {MakeOption(0), MakeOption(1), MakeOption(2), MakeOption(3), MakeOption(4)},
            .ranges = {{0, kNone - 1}},
            .isRequired = syntax != AVTE_LISTOFVALUES && Pick(2) == 0};
        return setting;
    }

    static tagValueEnum MakeOption(int value) { return tagValueEnum{5002 + value}; }
    static FeatureInfo::Value MakeValue(Setting const& setting, int value) {
        if (setting.syntax == AVTE_LISTOFVALUES) {
            // Bit i stands for option i: 5 gives options 0 and 2.
            ValSet options;
            for (int i = 0; i < 3; ++i)
                if (value >> i & 1) options.Add(MakeOption(i));
            return options.MakeListOfValues();
        }
        // An option without a value stands for "not specified" whatever the syntax, so this test
        // must come before those for the syntax.
        if (value == kNone) return MakeShared<OptionValue>();
        if (setting.syntax == AVTE_INTEGER) return MakeShared<IntegerValue>(value);
        if (setting.syntax == AVTE_BOOLEAN) return MakeShared<BooleanValue>(value == 1);
        return MakeShared<OptionValue>(ValueId(MakeOption(value)));
    }
    std::vector<int> GetPossibleValues(Setting const& setting) {
        if (setting.syntax == AVTE_LISTOFVALUES) return {0, 1, 2, 3, 4, 5, 6, 7};
        std::vector<int> values{0, 1};
        if (setting.syntax != AVTE_BOOLEAN) values.insert(values.end(), {2, 3, 4});
        // Lists have no such value, since their empty set is already 0.
        if (!(*host_)[setting.path].isRequired) values.push_back(kNone);
        return values;
    }
    int GetValue(Setting const& setting) {
        AttributeValue const& value = *(*host_)[setting.path].value;
        bool const isList = setting.syntax == AVTE_LISTOFVALUES;
        if (!value.IsSpecified()) return isList ? 0 : kNone;
        // Finds the number by making each candidate and comparing. Going upwards matters for
        // booleans: MakeValue gives false for 2 to 4 too, but 0 is found first.
        for (int i = 0; i < (isList ? kListValues : kNone); ++i)
            if (value.IsEqual(*MakeValue(setting, i))) return i;
        ADD_FAILURE() << "a value that the setting doesn't support";
        return 0;
    }

    // A random test, and which values pass it.
    std::pair<Condition, Fits> MakeTest(Setting const& setting) {
        FeatureId const feature = setting.path.GetFeatureId();
        if (setting.syntax == AVTE_LISTOFVALUES) {
            int const option = Pick(3);
            bool const mustContain = Pick(3) == 0;
            Fits fits;
            // With option 1 that must be contained, 2, 3, 6 and 7 pass. The empty list passes just
            // the tests for something not contained.
            for (int i = 0; i < kListValues; ++i) fits[i] = (i >> option & 1) == mustContain;
            return {Condition(feature, mustContain ? CONTAINS : DOES_NOT_CONTAIN, ValSet{MakeOption(option)}),
                    fits};
        }
        // Relies on the six comparisons following EQUAL_TO in the order of the results below.
        // Options and booleans use the first two.
        auto const comparison = tagComparisonEnum{EQUAL_TO + Pick(setting.syntax == AVTE_INTEGER ? 6 : 2)};
        Fits fits{};
        // A setting without a value passes every comparison except EQUAL_TO.
        fits[kNone] = comparison != EQUAL_TO;
        if (setting.syntax == AVTE_OPTION) {
            ValSet const choices{MakeOption(Pick(kNone)), MakeOption(Pick(kNone))};
            // EQUAL_TO means one of the choices: with 1 and 3, these two pass, and NOT equal lets
            // 0, 2, 4 and kNone pass.
            for (int i = 0; i < kNone; ++i)
                fits[i] = choices.Contains(MakeOption(i)) == (comparison == EQUAL_TO);
            return {Condition(feature, comparison, choices), fits};
        }
        int const tested = Pick(setting.syntax == AVTE_BOOLEAN ? 2 : kNone);
        for (int i = 0; i < kNone; ++i) {
            bool const results[] = {i == tested, i != tested, i<tested, i> tested, i <= tested, i >= tested};
            fits[i] = results[comparison - EQUAL_TO];
        }
        return {setting.syntax == AVTE_BOOLEAN ? Condition(feature, comparison, tested == 1)
                                               : Condition(feature, comparison, tested),
                fits};
    }
    void AddRule() {
        std::size_t const from = Pick(settings_.size() - 1);
        bool const isInList = settings_[from].syntax == AVTE_LISTOFVALUES && Pick(2) == 0;
        // Apart from rules within the list, the target comes after the trigger, so rules can't
        // form a circle. The last setting is never picked as from outside this scheme, which
        // leaves at least one candidate: from 1 of 5, the target is 2, 3 or 4.
        std::size_t const to = isInList ? from : from + 1 + Pick(settings_.size() - from - 1);
        auto const [trigger, triggerFits] = MakeTest(settings_[from]);
        auto const [target, targetFits] = MakeTest(settings_[to]);
        int const values = settings_[to].syntax == AVTE_BOOLEAN ? 2 : kNone;
        // Refuses targets that no real value meets. An integer below 0, for instance, would leave
        // just kNone, which a required setting can't take.
        bool const canHold = std::count(targetFits.begin(), targetFits.begin() + values, true) > 0;
        // Keeps the state with all settings at 0 free of violations, from which every model
        // starts.
        if (!canHold || (triggerFits[0] && (size_ == kLarge || !targetFits[0]))) return;
        bool const makesChains = seed_ % 2 == 1;
        // Models with odd seeds allow one rule per target, those with even seeds need targets that
        // allow 0. The insertion also marks the target as taken, so it has to follow the other
        // refusals.
        if (size_ == kLarge && (makesChains ? !targets_.insert(to).second : !targetFits[0])) return;
        ConstraintType type = CT_INTERATTRIBUTE_RESTRICTION;
        if (Pick(4) == 0) type = CT_INTERATTRIBUTE_PREFERENCE;
        if (size_ == kSmall && Pick(4) == 0) type = CT_INTERATTRIBUTE_DEFAULT_RESTRICTION;
        engine_.AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(trigger, target, type));
        if (type == CT_INTERATTRIBUTE_RESTRICTION) rules_.push_back({from, to, triggerFits, targetFits});
    }

    Size const size_;
    unsigned const seed_;
    std::mt19937 random_;
    // Declared before the engine, which is constructed with it; members are initialized in this
    // order.
    SharedPtr<MemoryHost> host_{new MemoryHost};
    ConstraintEngineMkII engine_{host_};
    std::vector<Setting> settings_;
    std::vector<Rule> rules_;
    std::set<std::size_t> targets_;
};

}  // namespace

TEST(Settling, LeavesNoRestrictionBrokenAndNothingToDo) {
    constexpr int kChangesPerModel = 500;
    int const changes = ChangesToTry(10000);
    for (int seed = 0; seed * kChangesPerModel < changes; ++seed) {
        RandomModel model(RandomModel::kLarge, seed);
        for (int i = 0; i < kChangesPerModel; ++i) {
            model.ChangeOne();
            ASSERT_EQ(model.FindViolation(), "") << "after change " << i << " of model " << seed;
            // Taken after settling. Every tenth time all settings are reported as changed again,
            // and the values must still be the same.
            auto const values = model.GetValues();
            if (i % 10 == 0) model.ChangeAllToWhatTheyAre();
            ASSERT_EQ(model.GetValues(), values) << "after change " << i << " of model " << seed;
        }
    }
}

TEST(Settling, WhatTheUserChoosesStandsIfAnyCombinationAllowsIt) {
    constexpr int kChangesPerModel = 20;
    int const changes = ChangesToTry(30000);
    std::vector<std::string> faults;
    for (int seed = 0; seed * kChangesPerModel < changes; ++seed) {
        RandomModel model(RandomModel::kSmall, seed);
        for (int i = 0; i < kChangesPerModel; ++i) {
            auto const choice = model.ChangeOne();
            std::string fault = model.FindViolation();
            // A lost choice is a fault just if it could have stood. The search comes last because
            // it is by far the slowest of the three tests.
            if (fault.empty() && !choice.IsKeptBy(model.GetValues()[choice.setting]) &&
                model.CanStand(choice))
                fault = "the choice is lost";
            if (!fault.empty())
                faults.push_back(fault + " after change " + std::to_string(i) + " of model " +
                                 std::to_string(seed));
        }
    }
    // The engine doesn't look for the longest ways.
    EXPECT_LE(faults.size(), static_cast<std::size_t>(changes) / 100'000) << faults.front();
}

}  // namespace drv
