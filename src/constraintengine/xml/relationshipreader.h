// Turns the relationships of a constraint file into constraints, and hands them to the engine one by one.
#pragma once

#include "constraintengine/stating/constraintmkiioptions.h"
#include "constraintengine/xml/conditionbuilder.h"
#include "constraintengine/xml/constraintelement.h"

namespace drv {

// Documents in memory and files are held to different rules. Files are read by programs of older versions,
// too, which know less; and they put up with more.
struct ConstraintFileRules {
    bool isStream;               // comments may stand anywhere; eight operations; bad options are passed over
    bool areBadContextsSkipped;  // else they fail the document
};

class RelationshipReader {
public:
    RelationshipReader(ConstraintDestination const& destination, ConstraintFileRules const& rules)
        : destination_(destination), rules_(rules) {}

    // States the constraint, or withdraws it. Throws ExceptionXMLConstraintFileParseFailed when the
    // relationship breaks the rules; nothing of it has taken effect then.
    void Read(ConstraintElement const& relationship);

private:
    void ReadParts(ConstraintElement const& parent, bool isUiState);
    // Files have no attributes but these.
    void CheckAttributes(ConstraintElement const& element,
                         std::initializer_list<std::string_view> known) const;
    FeatureId ReadFeature(ConstraintElement const& attribute) const;  // the wildcard for an unknown one
    void AddTrigger(Condition const& condition);
    Condition ReadCondition(ConstraintElement const& element, bool isTarget, bool isUiState);
    void ReadOperation(ConstraintElement const& operation, ConditionBuilder& builder);
    void ReadUiStates(ConstraintElement const& operation, std::string_view state);
    void ReadValue(ConstraintElement const& value, ConditionBuilder& builder) const;
    void ReadContexts(ConstraintElement const& attribute, auto add) const;
    void ReadConstraintOptions(ConstraintElement const& element);

    ConstraintDestination const& destination_;
    ConstraintFileRules const rules_;
    // Of the relationship that is being read.
    Condition trigger_, target_;
    ConstraintMkIIOptions options_;
    std::vector<std::string> uiStates_;
    bool isHandlerMissing_ = false;
};

}  // namespace drv
