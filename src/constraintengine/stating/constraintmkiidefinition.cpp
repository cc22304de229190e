/*
 * Turns a stated trigger and target into constraints for the engine. Initialize must come first,
 * as it stores the engine pointer that the later steps use. AddConstraints then collects the
 * settings behind the features of both conditions and makes one constraint per combination, and
 * AddMissingListOfCollectionsConstraints does the same for items that a list has gained. Both go
 * through ForEachCombination, so settings are paired by the same rule. Beside this, a definition
 * keeps an id and a record of where it was stated.
 */
#include "constraintengine/stating/constraintmkiidefinition.h"

#include <atomic>

#include "constraintengine/engine/constraintengine.h"
#include "constraintengine/state/optionfeatureinfo.h"

namespace drv {

namespace {

std::atomic<std::uint32_t> s_uiNextConstraintDefinitionId;  // constraints are stated on several threads

// The groups under which constraints are stated.
constexpr char const* kCategories[] = {
    "VANTE_NOT_SPECIFIED",
    "VANTE_ADD_UI_QUILLON_CONSTRAINTS",
    "VANTE_ADD_UI_PELLAM_CONSTRAINTS",
    "VANTE_ADD_UI_BRACKWELL_CONSTRAINTS",
    "VANTE_ADD_UI_RAVMON_CONSTRAINTS",
    "VANTE_ADD_UI_OMBR_CONSTRAINTS",
    "VANTE_ADD_UI_COMMON_CONSTRAINTS",
    "VANTE_ADD_DI_QUILLON_CONSTRAINTS",
    "VANTE_ADD_DI_PELLAM_CONSTRAINTS",
    "VANTE_ADD_DI_XPS_CONSTRAINTS",
    "VANTE_ADD_DI_BRACKWELL_CONSTRAINTS",
    "VANTE_ADD_DI_RAVMON_CONSTRAINTS",
    "VANTE_ADD_DI_OMBR_CONSTRAINTS",
    "VANTE_ADD_DI_COMMON_CONSTRAINTS",
};

}  // namespace

std::vector<CKString> ConstraintMetaData::GetConstraintCommentStrings() const {
    CKString stack = stack_;
    // Done before the split, so a line that held only a category becomes empty and is skipped
    // below.
    for (char const* category : kCategories) stack.Replace(category, "");

    std::vector<CKString> comments;
    CKString comment;
    for (CKString& line : stack.Tokenize(u'\n')) {
        line.Trim();
        if (line.IsEmpty()) continue;
        // A line without the marker continues the comment before it. The lines "::COMMENT:: a",
        // "b" and "::COMMENT:: c" give "a b" with a line break at its end, and "c" without one.
        if (line.Replace("::COMMENT:: ", "") == 0) {
            comment += " " + line;
            continue;
        }
        if (!comment.IsBlank()) comments.push_back(comment + "\r\n");
        comment = line;
    }
    if (!comment.IsBlank()) comments.push_back(comment);
    return comments;
}

ConstraintMkIIDefinition::ConstraintMkIIDefinition() : ConstraintMkIIDefinition({}, {}) {}
ConstraintMkIIDefinition::ConstraintMkIIDefinition(Condition const& trigger, Condition const& target,
                                                   ConstraintMkIIOptions const& options)
    : trigger_(trigger), target_(target), options_(options), id_(s_uiNextConstraintDefinitionId++) {}
// A copy is a statement of its own with a new id, by which operator< sorts. isXmlConstraint_ is
// set here because the assignment doesn't carry it over.
ConstraintMkIIDefinition::ConstraintMkIIDefinition(ConstraintMkIIDefinition const& other)
    : isXmlConstraint_(other.isXmlConstraint_), id_(s_uiNextConstraintDefinitionId++) {
    *this = other;
}
ConstraintMkIIDefinition& ConstraintMkIIDefinition::operator=(ConstraintMkIIDefinition const& other) {
    engine_ = other.engine_;
    trigger_ = other.trigger_;
    target_ = other.target_;
    options_ = other.options_;
    // The metadata object is shared through its pointer, while location and macro are copied. The
    // id and GUID of the object assigned to stay as they are.
    GetOrigin().metaData = other.GetOrigin().metaData;
    GetOrigin().location = other.GetOrigin().location;
    GetOrigin().macro = other.GetOrigin().macro;
    // The remembered answers belong to the old conditions.
    isListInvolved_.clear();
    return *this;
}

ConstraintMkIIDefinition::Origin& ConstraintMkIIDefinition::GetOrigin() const {
    // Even a getter on a const object makes the Origin, so that the reference it returns has
    // something to refer to.
    if (!origin_) origin_ = std::make_unique<Origin>();
    return *origin_;
}

void ConstraintMkIIDefinition::Initialize(ConstraintEngineMkII* engine) {
    engine_ = engine;
    for (Condition const* condition : {&trigger_, &target_})
        if (!condition->IsEmpty()) condition->Get()->Initialize(engine);
    // A default only: a behaviour that the options already state is kept.
    bool const disables = !target_.IsEmpty() && target_->GetDerivedClassEnum() == IConditionMkII::kDisable;
    if (disables && !options_.IsDisableBehaviorSpecified())
        options_.SetDisableBehaviorEnum(DBE_DISABLE_CONTROLS);
}

// Passes the settings of each constraint that the definition makes. Its features are walked in step: the
// first one that stands for several settings says how many constraints there are, and one that stands for
// fewer repeats its last. One that stands for more, or for none, leaves nothing to make.
template <class Action>
void ConstraintMkIIDefinition::ForEachCombination(FeatureInfoLists const& lists, Action const& action) {
    // With lists of 3, 1 and 2 settings, count becomes 3 and the rounds take the indexes 0 0 0, 1
    // 0 1 and 2 0 1. With 2 and then 3, the 3 exceeds a count already above 1 and nothing is made,
    // so the order of the lists matters.
    std::size_t count = 1;
    for (FeatureInfos const* settings : lists) {
        if (settings->empty() || (settings->size() > count && count > 1)) return;
        count = std::max(count, settings->size());
    }
    for (std::size_t i = 0; i < count; ++i) {
        FeatureInfos combination;
        for (FeatureInfos const* settings : lists)
            combination.push_back((*settings)[std::min(i, settings->size() - 1)]);
        action(combination, count == 1);
    }
}

bool ConstraintMkIIDefinition::AddConstraints(RepresentedFeatures& represented, bool canGiveConditions) {
    if (trigger_.IsEmpty() || target_.IsEmpty()) return false;
    FeatureInfoLists lists;
    GetRepresentedFeatures(represented, lists);
    // One setting inside a list is enough to keep the definition in use, since the list may gain
    // items.
    bool const canGrow = std::any_of(lists.begin(), lists.end(), [](FeatureInfos const* settings) {
        return std::any_of(settings->begin(), settings->end(), [](auto const& setting) {
            return setting->GetFeatureIdWithContext().ContainsListOfValuesOfListOfAttributes();
        });
    });
    // The conditions may be given away only if this constraint is their sole user: one combination
    // now, none later, and the caller agrees. With three combinations, the other two would still
    // need them.
    ForEachCombination(lists, [&](FeatureInfos const& settings, bool isOnlyOne) {
        engine_->AddConstraint(MakeShared<ConstraintMkII>(*engine_, *this, settings,
                                                          isOnlyOne && !canGrow && canGiveConditions));
    });
    return canGrow;
}

void ConstraintMkIIDefinition::AddMissingListOfCollectionsConstraints(SharedPtr<FeatureInfo> const& list,
                                                                      unsigned itemIndex,
                                                                      RepresentedFeatures& represented) {
    // `list` must be a ContextFeatureInfo, as the cast isn't checked. With itemIndex 2 and 4
    // items, the loop handles items 2 and 3.
    unsigned const items = static_cast<ContextFeatureInfo const&>(*list).GetNumberOfItems();
    for (; itemIndex < items; ++itemIndex) {
        FeatureIdWithContext item(list->GetFeatureIdWithContext());
        // Takes the list's own path, so this must come before the item id is pushed. After that,
        // `item` is the path of the new item, which the filter below needs.
        represented.SetNewItem({item, itemIndex});
        item.PushListOfValuesItemId(ListOfValuesItemId(itemIndex));
        FeatureInfoLists lists;
        GetRepresentedFeatures(represented, lists);
        ForEachCombination(lists, [this, &item](FeatureInfos const& settings, bool) {
            // Keeps the combinations that touch the new item. The others don't concern it and
            // would be made again for each further item.
            if (std::any_of(settings.begin(), settings.end(), [&item](auto const& setting) {
                    return setting->GetFeatureIdWithContext().StartsWith(item);
                }))
                engine_->AddConstraint(MakeShared<ConstraintMkII>(*engine_, *this, settings));
        });
    }
}

bool ConstraintMkIIDefinition::IsListOfCollectionsFeatureInvolved(SharedPtr<FeatureInfo> const& list) {
    FeatureIdWithContext const& path = list->GetFeatureIdWithContext();
    // The conditions are asked once for each path; `false` only holds the place until the answer
    // is filled in.
    auto const [known, isNew] = isListInvolved_.try_emplace(path, false);
    if (isNew)
        known->second = (!trigger_.IsEmpty() && trigger_->DoesContextParticipate(path)) ||
                        (!target_.IsEmpty() && target_->DoesContextParticipate(path));
    return known->second;
}

FeatureParticipationInConstraintEnum ConstraintMkIIDefinition::DoesFeatureParticipate(
    FeatureIdWithContext const& path) const {
    if (!trigger_.IsEmpty() && trigger_->DoesFeatureParticipate(path)) return FEATURE_IN_TRIGGER;
    if (!target_.IsEmpty() && target_->DoesFeatureParticipate(path)) return FEATURE_IN_TARGET;
    return FEATURE_NOT_INVOLVED;
}
void ConstraintMkIIDefinition::GetRepresentedFeatures(RepresentedFeatures& represented,
                                                      FeatureInfoLists& lists) const {
    // The trigger goes before the target, and ForEachCombination depends on that order.
    for (Condition const* condition : {&trigger_, &target_})
        if (!condition->IsEmpty()) condition->Get()->GetRepresentedFeatures(represented, lists);
}
void ConstraintMkIIDefinition::GetParticipatingFeatureIds(std::vector<FeatureId>& features) const {
    for (Condition const* condition : {&trigger_, &target_})
        if (!condition->IsEmpty()) condition->Get()->GetParticipatingFeatureIds(features);
}

bool ConstraintMkIIDefinition::Equals(ConstraintMkIIDefinition const& other) const {
    // Id, origin and engine don't count, so a copy equals its source.
    return this == &other ||
           (trigger_ == other.trigger_ && target_ == other.target_ && options_ == other.options_);
}

void ConstraintMkIIDefinition::SetDebugOriginStrings(CKString const& file, std::uint32_t line,
                                                     CKString const& triggerText, CKString const& targetText,
                                                     CKString const& xmlDebugText) {
    using KelvoUtilities::SafeFormatString;

    Origin& origin = GetOrigin();
    // The GUID has to be set before this call, as it selects the form of the texts. Without it, or
    // without the marker in the target text, file and line are used below and xmlDebugText isn't
    // stored.
    if (!origin.xmlGuid.IsEmpty() && targetText.Find("*shpTriggerCondition") != CKString::kNotFound) {
        origin.location = SafeFormatString("Added in Master.kcf file - GUID: %s", origin.xmlGuid);
        origin.macro = {};
        origin.xmlDebugOutput = xmlDebugText;
        return;
    }
    origin.location = SafeFormatString("Added in %s - Line: %ld", file, line);
    origin.macro =
        origin.xmlGuid.IsEmpty()
            ? SafeFormatString("ADD_CONSTRAINT( %s, %s );", triggerText, targetText)
            : SafeFormatString("ADD_CONSTRAINT( %s, %s, L\"%s\" );", triggerText, targetText, origin.xmlGuid);
}

}  // namespace drv
