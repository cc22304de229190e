// A constraint as it is stated: when the trigger holds, the target shall hold too.
//
//   ConstraintMkIIDefinition{Condition{kMediaType, EQUAL_TO, kTransparency},
//                            Condition{kSides, EQUAL_TO, kOneSided},
//                            CT_INTERATTRIBUTE_RESTRICTION}
//
// The engine keeps the definitions and asks each to make a ConstraintMkII for every combination of settings
// that its features stand for.
#pragma once

#include <map>

#include "constraintengine/stating/condition.h"
#include "constraintengine/stating/constraintmkiioptions.h"

namespace drv {

// The comments and categories that stood where a constraint was stated.
class ConstraintMetaData {
public:
    ConstraintMetaData() = default;
    explicit ConstraintMetaData(CKString const& stack) : stack_(stack) {}

    CKString const& GetConstraintStackString() const noexcept { return stack_; }
    void SetConstraintStackString(CKString const& stack) { stack_ = stack; }
    std::vector<CKString> GetConstraintCommentStrings() const;

private:
    CKString stack_;
};

enum FeatureParticipationInConstraintEnum : std::int32_t {
    FEATURE_IN_TRIGGER = 0,
    FEATURE_IN_TARGET = 1,  // and not in the trigger
    FEATURE_NOT_INVOLVED = 2,
};

class ConstraintMkIIDefinition {
public:
    ConstraintMkIIDefinition();
    ConstraintMkIIDefinition(Condition const& trigger, Condition const& target,
                             ConstraintMkIIOptions const& options = {});
    ConstraintMkIIDefinition(ConstraintMkIIDefinition const& other);  // gets its own id
    ConstraintMkIIDefinition& operator=(ConstraintMkIIDefinition const& other);

    // Called by the engine, in this order. A definition that lacks a trigger, a target or the state of one of
    // its settings makes no constraint. AddConstraints answers whether there may be more to make later, for
    // new items of lists. If not, the definition is no more of use, and may give away its conditions.
    void Initialize(ConstraintEngineMkII* engine);
    bool AddConstraints(RepresentedFeatures& represented, bool canGiveConditions = false);
    // The list of collections has got items: constraints for those from `itemIndex` on.
    void AddMissingListOfCollectionsConstraints(SharedPtr<FeatureInfo> const& list, unsigned itemIndex,
                                                RepresentedFeatures& represented);
    bool IsListOfCollectionsFeatureInvolved(SharedPtr<FeatureInfo> const& list);

    Condition const& GetTriggerCondition() const noexcept { return trigger_; }
    Condition const& GetTargetCondition() const noexcept { return target_; }
    ConstraintMkIIOptions const& GetConstraintOptions() const noexcept { return options_; }
    ObserverPriorityEnum GetPriority() const noexcept { return options_.GetPriority(); }
    std::uint32_t GetConstraintDefinitionId() const noexcept { return id_; }  // grows in the order of stating
    FeatureParticipationInConstraintEnum DoesFeatureParticipate(FeatureIdWithContext const& path) const;
    void GetRepresentedFeatures(RepresentedFeatures& represented, FeatureInfoLists& lists) const;
    void GetParticipatingFeatureIds(std::vector<FeatureId>& features) const;

    bool Equals(ConstraintMkIIDefinition const& other) const;
    bool operator<(ConstraintMkIIDefinition const& other) const noexcept { return id_ < other.id_; }

    // Where the constraint comes from, for people who look for it.
    SharedPtr<ConstraintMetaData> const& GetConstraintMetaData() const { return GetOrigin().metaData; }
    void SetConstraintMetaData(SharedPtr<ConstraintMetaData> const& data) { GetOrigin().metaData = data; }
    bool GetIsXmlConstraint() const noexcept { return isXmlConstraint_; }
    void SetIsXmlConstraint() noexcept { isXmlConstraint_ = true; }
    CKString const& GetXmlGuidString() const { return GetOrigin().xmlGuid; }
    void SetXmlGuidString(CKString const& guid) { GetOrigin().xmlGuid = guid; }
    CKString const& GetDebugOriginLocationString() const { return GetOrigin().location; }
    void SetDebugOriginLocationString(CKString const& location) { GetOrigin().location = location; }
    CKString const& GetDebugOriginMacroString() const { return GetOrigin().macro; }
    void SetDebugOriginMacroString(CKString const& macro) { GetOrigin().macro = macro; }
    CKString const& GetXmlDebugOutputString() const { return GetOrigin().xmlDebugOutput; }
    void SetXmlDebugOutputString(CKString const& text) { GetOrigin().xmlDebugOutput = text; }
    void SetDebugOriginStrings(CKString const& file, std::uint32_t line, CKString const& triggerText,
                               CKString const& targetText, CKString const& xmlDebugText);
    void OutputXmlDebugString() const {}
    void Dump() const {}

private:
    struct Origin {
        SharedPtr<ConstraintMetaData> metaData{new ConstraintMetaData};
        CKString location;
        CKString macro;
        CKString xmlDebugOutput;
        CKString xmlGuid;
    };

    Origin& GetOrigin() const;  // made when somebody asks for it or sets it
    template <class Action>
    static void ForEachCombination(FeatureInfoLists const& lists, Action const& action);

    ConstraintEngineMkII* engine_ = nullptr;  // not owned
    Condition trigger_;
    Condition target_;
    ConstraintMkIIOptions options_;
    mutable std::unique_ptr<Origin> origin_;
    bool isXmlConstraint_ = false;
    std::uint32_t id_;
    std::map<FeatureIdWithContext, bool> isListInvolved_;
};

}  // namespace drv
