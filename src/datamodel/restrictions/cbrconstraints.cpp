#include "datamodel/restrictions/cbrconstraints.h"

#include "constraintengine/conditions/compoundconditions.h"
#include "constraintengine/stating/constraintmkiidefinition.h"
#include "constraintengine/stating/constraintsintegrator.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kJobType = FeatureNamed("kdrv-job-type");
constexpr tagFeatureEnum kSides = FeatureNamed("sides");
constexpr tagFeatureEnum kColorEffects = FeatureNamed("color-effects-type");
constexpr tagValueEnum kColor = ValueNamed(kColorEffects, "color");
constexpr tagFeatureEnum kColorAdjustment = FeatureNamed("color-adjustment-set");
constexpr tagFeatureEnum kJobSave = FeatureNamed("job-save-disposition");
constexpr tagFeatureEnum kSaveInfo = FeatureNamed("save-info");
constexpr tagFeatureEnum kInputTray = FeatureNamed("input-tray");
constexpr tagFeatureEnum kMediaType = FeatureNamed("media-type");
constexpr tagFeatureEnum kDialogTray = FeatureNamed("kdrv-priv-ui-tray");
constexpr tagFeatureEnum kSeparators = FeatureNamed("kdrv-separator-col");

using Path = FeatureIdWithContext;

// A setting that must not have these values, or only these.
struct Rule {
    ConstrainableFeature feature;
    ValSet values;
    bool isForbidden = true;
    ConditionOptions options = {};
};
using Rules = std::vector<Rule>;

// Dialogs tell trays apart that are one to the printer.
struct DialogTrays {
    tagValueEnum tray;
    std::array<tagValueEnum, 4> inDialogs;  // 0 where there is none
};
template <class... Names>
consteval DialogTrays InDialogs(char const* tray, Names... names) {
    return {ValueNamed(kInputTray, tray), {ValueNamed(kDialogTray, names)...}};
}
// clang-format off
constexpr DialogTrays kDialogTrays[] = {
    InDialogs("bypass-tray", "kdrv-priv-ui-bypass", "kdrv-priv-ui-tray-1-bybass", "kdrv-priv-ui-tray-4-bypass",
              "kdrv-priv-ui-bypass-tray-5"),
    InDialogs("tray-1", "kdrv-priv-ui-tray-1", "kdrv-priv-ui-tray-1-manual-feed"),
    InDialogs("tray-2", "kdrv-priv-ui-tray-2", "kdrv-priv-ui-tray-2-manual-feed"),
    InDialogs("tray-3", "kdrv-priv-ui-tray-3", "kdrv-priv-ui-tray-3-manual-feed"),
    InDialogs("tray-4", "kdrv-priv-ui-tray-4", "kdrv-priv-ui-tray-4-manual-feed"),
    InDialogs("tray-5", "kdrv-priv-ui-tray-5", "kdrv-priv-ui-tray-5-manual-feed"),
    InDialogs("tray-6", "kdrv-priv-ui-tray-6", "kdrv-priv-ui-tray-6-manual-feed"),
    InDialogs("tray-7", "kdrv-priv-ui-tray-7", "kdrv-priv-ui-tray-7-manual-feed"),
    InDialogs("tray-8", "kdrv-priv-ui-tray-8", "kdrv-priv-ui-tray-8-manual-feed"),
    InDialogs("tray-9", "kdrv-priv-ui-tray-9", "kdrv-priv-ui-tray-9-manual-feed"),
    {ValueNamed(kInputTray, "automatic"), {kUnspecified}},
};
// clang-format on

ValSet GetDialogTrays(ValSet const& trays) {
    ValSet inDialogs;
    for (DialogTrays const& row : kDialogTrays)
        if (trays.Contains(row.tray))
            for (tagValueEnum const tray : row.inDialogs)
                if (tray != tagValueEnum{}) inDialogs.Add(tray);
    return inDialogs;
}

ConditionOptions Prefer(ValueId const& value) {
    return value == ValueId() ? ConditionOptions() : ConditionOptions(value);
}

bool IsColorOff(CbrRestrictedFeature const& restricted) {
    return restricted.feature == kColorEffects && restricted.values == ValSet{kColor};
}

// Where the job and each special page have the setting.
ConstrainableFeature GetPlaces(FeatureId const& feature) {
    tagFeatureEnum const number = feature.GetFeatureEnum();
    if (number == kJobType) return feature;
    if (number == FeatureNamed("printer-resolution")) return FeatureNamed("kdrv-printer-resolution-option");
    if (number == FeatureNamed("save-disposition")) return Path(Path(kJobSave), feature);
    if (number == FeatureNamed("save-context")) return Path(Path(Path(kJobSave), kSaveInfo), feature);
    return ConstrainableFeature(feature, IsMemberOfMediaCollection(number)
                                             ? ContextSet::AnyJobOrSpecialPageMediaCol()
                                             : ContextSet::AnyJobOrSpecialPage());
}

// All that rules out the feature, each rule by itself.
Rules GetRules(CbrRestrictedFeature const& restricted) {
    auto const& [feature, values, replacement] = restricted;
    std::vector places{GetPlaces(feature)};
    if (feature == kMediaType)  // dialogs choose it there
        places.emplace_back(feature, ContextSet::AnyJobOrSpecialPageEffectiveMediaCol());
    Rules rules;
    for (ConstrainableFeature const& place : places)
        if (values.IsEmpty())
            rules.push_back({place, {kUnspecified}, false, DEFAULT_IS_TESTED_IF_ALL_VALUES_UNSUPPORTED});
        else if (feature.GetUniqueSyntax() == AVTE_LISTOFVALUES)  // it may hold one among others
            for (tagValueEnum const value : values) rules.push_back({place, {value}});
        else
            rules.push_back({place, values, true, Prefer(replacement)});
    if (values.IsEmpty()) return rules;

    // Such a job prints the same. By a rule of its own, as one that leaves no type at all would do nothing.
    if (feature == kJobType && values.Contains(ValueNamed(kJobType, "normal-print")))
        rules.push_back({places[0], {ValueNamed(kJobType, "none")}, true, Prefer(replacement)});
    if (feature == kSides) rules[0].options = rules[0].options | USE_UNSPECIFIED;
    if (IsColorOff(restricted))
        rules.push_back(
            {GetPlaces(kColorAdjustment), {ValueNamed(kColorAdjustment, "monochrome-grayscale")}, false});
    if (feature == kInputTray) {
        Path const separators(kSeparators);
        rules.push_back(
            {Path(Path(separators, kMediaCollection), kInputTray), values, true, Prefer(replacement)});
        ValSet const inDialogs = GetDialogTrays(values),
                     instead = GetDialogTrays({replacement.GetValueEnum()});
        if (!inDialogs.IsEmpty())
            for (Path const& place :
                 {Path(), separators, Path(FeatureNamed("cover-front")), Path(FeatureNamed("cover-back"))})
                rules.push_back({Path(place, kDialogTray), inDialogs, true,
                                 instead.IsEmpty() ? ConditionOptions() : Prefer(*instead.begin())});
    }
    return rules;
}

// As the target of a constraint the rule shall hold; in its trigger it is looked whether it is broken.
Condition GetCondition(Rule const& rule, bool isTarget) {
    bool const isNegative = rule.isForbidden == isTarget;
    bool const isList =
        rule.isForbidden && rule.feature.GetFeatureId().GetUniqueSyntax() == AVTE_LISTOFVALUES;
    tagComparisonEnum const comparison = isList       ? isNegative ? DOES_NOT_CONTAIN : CONTAINS
                                         : isNegative ? NOT_EQUAL_TO
                                                      : EQUAL_TO;
    if (rule.values.GetSize() == 1 && !isList)
        return Condition(rule.feature, comparison, *rule.values.begin(), rule.options);
    return Condition(rule.feature, comparison, rule.values, rule.options);
}

// A restriction is in effect or not from the start, whatever becomes of the model's settings. A saved state
// may lack those that say so, or come from another program.
Condition GetTrigger(CbrContext const& context) {
    auto const holds = [](tagFeatureEnum restricted) {
        return Condition(ConstrainableFeature(restricted), EQUAL_TO, true,
                         ConditionOptions(OR_VALUE_IS_UNSPECIFIED) | CONDITION_TRUE_IF_FEATURE_UNSUPPORTED);
    };
    Condition trigger;
    if (context.userName || context.HasApplications())
        trigger = holds(FeatureNamed("kdrv-cbr-user-restricted"));
    if (context.times) trigger = trigger | holds(FeatureNamed("kdrv-cbr-time-restricted"));
    return trigger;
}

// Constraints for each combination of rules: when all features but one are as they must not be, that one has
// to follow its rule. Each takes its turn, for the engine lets only the weakest of them give way. One that is
// restricted as a whole is also switched off, so that the user reads why.
class Statement {
public:
    Statement(SharedPtr<CbrInstance> const& instance, IConstraintsIntegratorMkII& constraints)
        : constraints_(constraints),
          options_(ConstraintMkIIOptions(CT_INTERATTRIBUTE_RESTRICTION) | CRE_PREVENT_CAPABILITY_REMOVAL |
                   ConstraintMkIIOptions::MsgRequest(instance)) {
        for (CbrRestrictedFeature const& restricted : instance->GetRestrictedFeatures())
            rules_.push_back(GetRules(restricted));
    }

    // Answers how many there are. When that is more than `most`, it states none.
    std::size_t State(Condition const& trigger, std::size_t most) const {
        std::size_t count = rules_.size();
        for (Rules const& rules : rules_)
            if (count > most || (count *= rules.size()) > most) return 0;
        for (std::size_t target = 0; target < rules_.size(); ++target) StateFrom(0, trigger, target);
        return count;
    }

private:
    void StateFrom(std::size_t feature, Condition const& trigger, std::size_t target) const {
        if (feature == target) return StateFrom(feature + 1, trigger, target);
        if (feature < rules_.size()) {
            for (Rule const& rule : rules_[feature])
                StateFrom(feature + 1, trigger | GetCondition(rule, false), target);
            return;
        }
        for (Rule const& rule : rules_[target]) {
            Add(trigger, GetCondition(rule, true));
            bool const isWhole = !rule.isForbidden && rule.values == ValSet{kUnspecified};
            if (isWhole) Add(trigger, Condition(DisableCondition(rule.feature, SET_INCLUDE, ValSet())));
        }
    }
    void Add(Condition const& trigger, Condition const& target) const {
        constraints_.AddConstraintDefinition(MakeShared<ConstraintMkIIDefinition>(trigger, target, options_));
    }

    IConstraintsIntegratorMkII& constraints_;
    ConstraintMkIIOptions const options_;
    std::vector<Rules> rules_;
};

}  // namespace

// They are no default restrictions, which would give way to rules of the printer.
void StateConstraints(CbrList const& restrictions, IConstraintsIntegratorMkII& constraints) {
    // Only a damaged reply needs more.
    constexpr std::size_t kMostForOne = 1000, kMostForAll = 10'000;
    std::size_t left = kMostForAll;
    for (auto const& instance : restrictions)
        if (instance->GetContext().IsInEffect())
            left -= Statement(instance, constraints)
                        .State(GetTrigger(instance->GetContext()), std::min(left, kMostForOne));
}

std::vector<EventEnum> GetEvents(CbrInstance const& instance) {
    std::vector<EventEnum> events;
    if (!instance.GetContext().IsInEffect()) return events;
    for (CbrRestrictedFeature const& restricted : instance.GetRestrictedFeatures()) {
        if (restricted.feature == kSides) events.push_back(EVENT_SIDES_RESTRICTED);
        if (restricted.feature == kJobType && restricted.values.Contains(ValueNamed(kJobType, "proof-print")))
            events.push_back(EVENT_PROOF_PRINT_RESTRICTED);
        if (IsColorOff(restricted)) events.push_back(EVENT_COLOR_RESTRICTED);
    }
    return events;
}

}  // namespace drv
