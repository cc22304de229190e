// Whatever the user changes, the settings come to agree with all restrictions, and then stay as they are.
#include <gtest/gtest.h>

#include <array>
#include <random>

#include "datamodel/attributes/newfeature.h"
#include "support/longrun.h"
#include "support/memoryhost.h"

namespace drv {

namespace {

constexpr int kSettings = 60;
constexpr int kConstraints = 400;  // tried; many are refused
constexpr int kNone = 5;           // the value of a setting that isn't specified; the others are 0 to 4
using Fits = std::array<bool, kNone + 1>;

// Settings of three kinds, and constraints that lead from stronger to weaker ones. While all settings are 0,
// every trigger fails. None contradicts another: either every target allows 0, or no setting is the target of
// two, and long chains arise in which each one forces the next.
class RandomModel {
public:
    explicit RandomModel(unsigned seed) : seed_(seed), random_(seed) {
        host_->isLogging = false;
        std::vector<FeatureIdWithContext> order;
        for (int i = 0; i < kSettings; ++i) order.push_back(AddSetting(i).path);
        engine_.SetFeatureOrder(order);
        for (int i = 0; i < kConstraints; ++i) AddRule();
        engine_.Initialize();
    }

    void ChangeOne() {
        Setting const& setting = settings_[Pick(kSettings)];
        int const values = setting.syntax == AVTE_BOOLEAN ? 2 : kNone;
        int const value = Pick(values + 1);
        if (value < values)
            host_->Change(setting.path, MakeValue(setting, value));
        else if (!(*host_)[setting.path].isRequired)
            host_->Change(setting.path, MakeShared<OptionValue>());
        host_->Settle();
    }
    void ChangeAllToWhatTheyAre() {
        for (Setting const& setting : settings_) host_->Change(setting.path, (*host_)[setting.path].value);
        host_->Settle();
    }

    std::vector<int> GetValues() {
        std::vector<int> values;
        for (Setting const& setting : settings_) values.push_back(GetValue(setting));
        return values;
    }
    std::string FindViolation() {
        auto const values = GetValues();
        for (Rule const& rule : rules_)
            if (rule.trigger[values[rule.from]] && !rule.target[values[rule.to]])
                return "setting " + std::to_string(rule.to) + " doesn't follow " + std::to_string(rule.from);
        return {};
    }

private:
    struct Setting {
        FeatureIdWithContext path;
        AttributeValueEnum syntax;
    };
    struct Rule {
        int from, to;
        Fits trigger, target;
    };

    int Pick(int count) { return static_cast<int>(random_() % count); }

    Setting const& AddSetting(int number) {
        constexpr AttributeValueEnum kSyntaxes[] = {AVTE_OPTION, AVTE_OPTION, AVTE_INTEGER, AVTE_BOOLEAN};
        AttributeValueEnum const syntax = kSyntaxes[Pick(4)];
        std::string const name = "setting-" + std::to_string(number) + "-of-" + std::to_string(seed_);
        settings_.push_back(
            {FeatureIdWithContext(FeatureId::CreateNewFeature({.name = name.c_str(), .syntax = syntax})),
             syntax});
        Setting const& setting = settings_.back();
        (*host_)[setting.path] = {
            .value = MakeValue(setting, 0),
            .defaultValue = MakeValue(setting, 0),
            .supportedValues = {MakeOption(0), MakeOption(1), MakeOption(2), MakeOption(3), MakeOption(4)},
            .ranges = {{0, kNone - 1}},
            .isRequired = Pick(2) == 0};
        return setting;
    }

    static tagValueEnum MakeOption(int value) { return tagValueEnum{5002 + value}; }
    static FeatureInfo::Value MakeValue(Setting const& setting, int value) {
        if (setting.syntax == AVTE_INTEGER) return MakeShared<IntegerValue>(value);
        if (setting.syntax == AVTE_BOOLEAN) return MakeShared<BooleanValue>(value == 1);
        return MakeShared<OptionValue>(ValueId(MakeOption(value)));
    }
    int GetValue(Setting const& setting) {
        AttributeValue const& value = *(*host_)[setting.path].value;
        if (!value.IsSpecified()) return kNone;
        for (int i = 0; i < kNone; ++i)
            if (value.IsEqual(*MakeValue(setting, i))) return i;
        ADD_FAILURE() << "a value that the setting doesn't support";
        return 0;
    }

    // A random test, and which values pass it.
    std::pair<Condition, Fits> MakeTest(Setting const& setting) {
        FeatureId const feature = setting.path.GetFeatureId();
        auto const comparison = tagComparisonEnum{EQUAL_TO + Pick(setting.syntax == AVTE_INTEGER ? 6 : 2)};
        Fits fits{};
        fits[kNone] = comparison != EQUAL_TO;
        if (setting.syntax == AVTE_OPTION) {
            ValSet const choices{MakeOption(Pick(kNone)), MakeOption(Pick(kNone))};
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
        int const from = Pick(kSettings - 1);
        int const to = from + 1 + Pick(kSettings - from - 1);
        auto const [trigger, triggerFits] = MakeTest(settings_[from]);
        auto const [target, targetFits] = MakeTest(settings_[to]);
        int const values = settings_[to].syntax == AVTE_BOOLEAN ? 2 : kNone;
        bool const canHold = std::count(targetFits.begin(), targetFits.begin() + values, true) > 0;
        if (triggerFits[0] || !canHold) return;
        bool const makesChains = seed_ % 2 == 1;
        if (makesChains ? !targets_.insert(to).second : !targetFits[0]) return;
        ConstraintType const type =
            Pick(4) == 0 ? CT_INTERATTRIBUTE_PREFERENCE : CT_INTERATTRIBUTE_RESTRICTION;
        engine_.AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(trigger, target, type));
        if (type == CT_INTERATTRIBUTE_RESTRICTION) rules_.push_back({from, to, triggerFits, targetFits});
    }

    unsigned const seed_;
    std::mt19937 random_;
    SharedPtr<MemoryHost> host_{new MemoryHost};
    ConstraintEngineMkII engine_{host_};
    std::vector<Setting> settings_;
    std::vector<Rule> rules_;
    std::set<int> targets_;
};

}  // namespace

TEST(Settling, LeavesNoRestrictionBrokenAndNothingToDo) {
    constexpr int kChangesPerModel = 500;
    int const changes = ChangesToTry(10000);
    for (int seed = 0; seed * kChangesPerModel < changes; ++seed) {
        RandomModel model(seed);
        for (int i = 0; i < kChangesPerModel; ++i) {
            model.ChangeOne();
            ASSERT_EQ(model.FindViolation(), "") << "after change " << i << " of model " << seed;
            auto const values = model.GetValues();
            if (i % 10 == 0) model.ChangeAllToWhatTheyAre();
            ASSERT_EQ(model.GetValues(), values) << "after change " << i << " of model " << seed;
        }
    }
}

}  // namespace drv
