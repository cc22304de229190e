// Turns the relationships of a constraint file into constraints, and hands them to the engine one by one.
#pragma once

#include <map>

#include "base/xmlentries.h"
#include "constraintengine/stating/constraintmkiioptions.h"
#include "constraintengine/xml/conditionbuilder.h"

namespace drv {

// Documents in memory and files are held to different rules. Files are read by programs of older versions,
// too, which know less; and they put up with more.
struct ConstraintFileRules {
    bool isStream;               // comments may stand anywhere; eight operations; bad options are passed over
    bool areBadContextsSkipped;  // else they fail the document
};

class RelationshipReader {
public:
    // The text of the document is only for the lines of mistakes.
    RelationshipReader(ConstraintDestination const& destination, ConstraintFileRules const& rules,
                       std::string_view document)
        : destination_(destination), rules_(rules), document_(document) {}

    // States the constraint, or withdraws it. Throws ExceptionXMLConstraintFileParseFailed when the
    // relationship breaks the rules; nothing of it has taken effect then. The message begins with the line.
    void Read(XmlElementView const& relationship);

private:
    [[noreturn]] void Fail(XmlElementView const& place, CKString const& mistake) const;
    [[noreturn]] void FailUnknown(XmlElementView const& place, char const* kind, std::string_view word) const;
    std::string_view GetAttribute(XmlElementView const& element, std::string_view name) const;
    void ReadParts(XmlElementView const& parent, bool isUiState);
    // Files have no attributes but these.
    void CheckAttributes(XmlElementView const& element, std::initializer_list<std::string_view> known) const;
    FeatureId ReadFeature(XmlElementView const& attribute) const;  // the wildcard for an unknown one
    void AddTrigger(Condition const& condition);
    Condition ReadCondition(XmlElementView const& element, bool isTarget, bool isUiState);
    void ReadOperation(XmlElementView const& operation, ConditionBuilder& builder);
    void ReadUiStates(XmlElementView const& operation, std::string_view state);
    void ReadValue(XmlElementView const& value, ConditionBuilder& builder) const;
    void ReadContexts(XmlElementView const& attribute, auto add);
    ContextSet::Context FindContext(std::string const& text);  // null when it names nothing
    void ReadConstraintOptions(XmlElementView const& element);

    ConstraintDestination const& destination_;
    ConstraintFileRules const rules_;
    std::string_view const document_;
    std::map<std::string, ContextSet::Context> contexts_;  // shared, as many relationships name the same
    // Of the relationship that is being read.
    std::string_view id_;
    Condition trigger_, target_;
    ConstraintMkIIOptions options_;
    std::vector<std::string> uiStates_;
    bool isHandlerMissing_ = false;
};

}  // namespace drv
