/*
 * Turns the marks that constraints leave on settings into what the user interface shows. A query
 * looks up the FeatureInfo of a path, takes from it the constraints that disable the setting or
 * rule out a value, derives flags from their options and has GetMessages put the texts together.
 * Between queries only the aliases are kept here; through them a value can be ruled out by way of
 * another setting, so an alias has to be added before the query that should reflect it.
 */
#include "constraintengine/engine/stateinfomanager.h"

#include "constraintengine/engine/constraintengine.h"
#include "datamodel/attributes/optionvalue.h"

namespace drv {

namespace {

DisableBehaviorEnum GetBehavior(ConstraintMkII const& constraint) {
    return constraint.GetConstraintOptions().GetDisableBehaviorEnum();
}

bool IsAliasConstraintActive(ConstraintMkII const& constraint) {
    ConditionStateEnum const target = constraint.GetTargetCondition().EvaluateCondition();
    return target == CONDITION_TRUE || target == CONDITION_TRUE_AND_FIXED;
}

// An empty paragraph adds no separator either: "A", "" and "B" in turn give A and B with one blank
// line between them.
void AppendParagraph(CKString& text, CKString const& paragraph) {
    if (paragraph.IsEmpty()) return;
    if (!text.IsEmpty()) text += "\n\n";
    text += paragraph;
}

}  // namespace

// Marks are kept for the setting and not for an item of its list, so a path that ends in an item
// is looked up without that leaf. Callers have to cope with null.
SharedPtr<FeatureInfo> StateInfoManagerMkII::FindFeatureInfo(FeatureIdWithContext const& path) const {
    if (path.GetLeafAttributeId().GetAttributeIdType() != AttributeId::kListOfValuesItem)
        return engine_.GetHost().GetFeatureInfo(path, false);
    SharedPtr<ListOfValuesItemId> item;
    return engine_.GetHost().GetFeatureInfo(*path.GetWithoutLeafListOfValuesItemId(item), false);
}

InterpretedState StateInfoManagerMkII::GetInterpretedState(FeatureIdWithContext const& path) const {
    SharedPtr<FeatureInfo> const feature = FindFeatureInfo(path);
    if (!feature) return {false, {}, {}};
    // Decided before the constraints are looked at, so an unsupported setting shows no messages
    // even if some constraint disables it.
    if (!feature->IsSupported()) return {true, true, true, {}, {}, 0};

    bool isDisabled = false;
    bool isCleared = false;
    bool isHidden = false;
    // The flags add up over the constraints: one that clears and one that hides together give
    // disabled, cleared and hidden.
    for (ConstraintMkII const* const constraint : feature->GetDisablingConstraints()) {
        DisableBehaviorEnum const behavior = GetBehavior(*constraint);
        isDisabled = isDisabled || behavior != DBE_DISABLE_NOTHING;
        isCleared = isCleared || behavior == DBE_DISABLE_CONTROLS_AND_CLEAR;
        isHidden = isHidden || behavior == DBE_DISABLE_CONTROLS_AND_HIDE;
    }
    CKString infoBtnMsg;
    CKString cbrBtnMsg;
    // Takes in constraints with DBE_DISABLE_NOTHING as well, so a setting that stays enabled can
    // still have a message.
    GetMessages(feature->GetDisablingConstraints(), infoBtnMsg, cbrBtnMsg);
    return {isDisabled, isCleared, isHidden, infoBtnMsg, cbrBtnMsg, 0};
}

InterpretedState StateInfoManagerMkII::GetUnspecifiedInterpretedState(
    FeatureIdWithContext const& path) const {
    SharedPtr<FeatureInfo> const feature = FindFeatureInfo(path);
    if (!feature) return {false, {}, {}};
    // A default OptionValue stands for the unspecified choice, as in
    // FeatureInfo::GetUnspecifiedValue.
    Constraints constraints = feature->GetConstraintsAgainst(OptionValue());
    // Done before the messages are made, so here, unlike in GetInterpretedState, a constraint that
    // disables nothing contributes no text.
    std::erase_if(constraints, [](ConstraintMkII const* constraint) {
        return GetBehavior(*constraint) == DBE_DISABLE_NOTHING;
    });
    CKString infoBtnMsg;
    CKString cbrBtnMsg;
    GetMessages(constraints, infoBtnMsg, cbrBtnMsg);
    return {!constraints.empty(), false, false, infoBtnMsg, cbrBtnMsg, 0};
}

void StateInfoManagerMkII::GetOptionInterpretedStates(FeatureIdWithContext const& path,
                                                      std::vector<ValueId> const& values,
                                                      std::vector<InterpretedState>& states,
                                                      bool marksConstrained, CKString& infoBtnMsg,
                                                      CKString& cbrBtnMsg) const {
    SharedPtr<FeatureInfo> const feature = FindFeatureInfo(path);
    // An unknown setting goes on past this point: its values still need a state each, and an alias
    // may still rule them out.
    if (feature && feature->GetKind() != FeatureInfo::kOption) return;
    Constraints all;
    for (ValueId const& value : values) {
        bool isDisabled = false;
        bool hasInfo = false;
        bool hasRequest = false;
        if (marksConstrained)
            for (ConstraintMkII const* const constraint : FindConstraintsAgainst(path, value)) {
                ConstraintMkIIOptions const& options = constraint->GetConstraintOptions();
                isDisabled = isDisabled || GetBehavior(*constraint) != DBE_DISABLE_NOTHING;
                hasInfo = hasInfo || options.GetInfoBtnMsgId() != 0;
                hasRequest = hasRequest || options.GetConstraintMsgRequest();
                // Collects each constraint once, in the order found, so one that rules out three
                // values sends a single request to the message generator.
                if (std::find(all.begin(), all.end(), constraint) == all.end()) all.push_back(constraint);
            }
        states.emplace_back(isDisabled, isDisabled && hasInfo ? "TESTING: INFO BTN MSG" : "",
                            isDisabled && hasRequest ? "TESTING: CBR MSG" : "");
    }
    // GetMessages empties both strings first; when no constraint was found it isn't called and the
    // caller's strings keep what they held.
    if (!all.empty()) GetMessages(all, infoBtnMsg, cbrBtnMsg);
}

StateInfoManagerMkII::Constraints StateInfoManagerMkII::FindConstraintsAgainst(
    FeatureIdWithContext const& path, ValueId const& value) const {
    // Looks only at the marks of the given setting. Aliases are followed one step, so an alias of
    // an alias has no effect.
    auto const find = [this](FeatureIdWithContext const& setting, ValueId const& option) {
        SharedPtr<FeatureInfo> const feature = FindFeatureInfo(setting);
        return feature ? feature->GetConstraintsAgainst(OptionValue(option)) : Constraints();
    };
    Constraints constraints = find(path, value);
    auto const [first, last] = aliases_.equal_range(value);
    for (auto alias = first; alias != last; ++alias) {
        auto const& [otherPath, otherValue, aliasPath] = alias->second;
        // The map is keyed by the value alone, so the range may hold aliases meant for other
        // settings that have the same value.
        if (!(aliasPath == path)) continue;
        for (ConstraintMkII const* const constraint : find(otherPath, otherValue))
            if (IsAliasConstraintActive(*constraint)) constraints.push_back(constraint);
    }
    return constraints;
}

void StateInfoManagerMkII::AddOptionConstrAlias(FeatureIdWithContext const& path, ValueId const& value,
                                                FeatureIdWithContext const& aliasPath,
                                                ValueId const& aliasValue) {
    aliases_.emplace(aliasValue, Alias{path, value, aliasPath});
}

void StateInfoManagerMkII::GetMessages(Constraints const& constraints, CKString& infoBtnMsg,
                                       CKString& cbrBtnMsg) const {
    infoBtnMsg = {};
    cbrBtnMsg = {};
    // Grouping by type lets a generator word all requests of its type in one message, and the map
    // puts the messages in the order of the types.
    std::map<ConstraintMsgTypeEnum, std::vector<SharedPtr<IConstraintMsgRequest>>> requests;
    for (ConstraintMkII const* const constraint : constraints) {
        ConstraintMkIIOptions const& options = constraint->GetConstraintOptions();
        if (auto const& request = options.GetConstraintMsgRequest())
            requests[request->GetConstraintMsgType()].push_back(request);
        if (options.GetInfoBtnMsgId() == 0) continue;
        CKString const text = engine_.GetHost().GetReason(options.GetInfoBtnMsgId());
        // The search finds parts of the text too: a reason that already occurs within the
        // collected text is not added again.
        if (infoBtnMsg.Find(text) == CKString::kNotFound) AppendParagraph(infoBtnMsg, text);
    }
    // Messages of type 0 go to cbrBtnMsg, those of other types follow the reasons in infoBtnMsg. A
    // type without a generator adds nothing.
    for (auto const& [type, requestsOfType] : requests)
        if (auto const* const generator = engine_.FindMsgGenerator(type))
            AppendParagraph(type == ConstraintMsgTypeEnum{0} ? cbrBtnMsg : infoBtnMsg,
                            generator->GenerateMessage(requestsOfType));
}

}  // namespace drv
