/*
 * Walks the rules of a constraint file and collects messages, each headed by a line number,
 * without handing a constraint to an engine for running. RuleCheck holds the state of one pass:
 * the text, the order of settings and the messages so far. Each rule is read part by part in
 * document order; a condition yields the rank of its setting, and the ranks of trigger and target
 * are compared once the whole rule has been read. A separate pass asks the services of the printer
 * which settings it has, and leaves unknown names to RuleCheck.
 */
#include "constraintengine/xml/rulecheck.h"

#include <algorithm>

#include "base/number.h"
#include "base/product.h"
#include "base/xmlentries.h"
#include "constraintengine/engine/constraintengine.h"
#include "constraintengine/xml/vocabulary.h"
#include "datamodel/datamodeldll/enginehost/featureorder.h"
#include "datamodel/datamodeldll/identifiers/attributestringconverter.h"
#include "datamodel/datamodeldll/services/featureservices.h"
#include "datamodel/dictionaries/valuetable.h"

namespace drv {

namespace {

// Those that aren't listed count as the first.
constexpr std::string_view kRestrictions[] = {"restriction", "ui-state-restriction", "remove-constraint"};

// Of a setting in the place where it is the strongest or the weakest.
struct Rank {
    FeaturePriority priority;
    CKString name;
};

class RuleCheck {
public:
    RuleCheck(std::string_view document, ProductStringLoader const& texts)
        : document_(document), texts_(texts) {
        // GetRank asks order_ for priorities, so the order has to be set before the first rule is
        // checked.
        order_.SetFeatureOrder(GetFeatureOrder());
    }

    // Gives its messages away at the end, so one object serves one call.
    std::vector<std::string> Find() {
        XmlEntries const entries(document_);
        for (XmlElementView const& rule : entries.GetEntries()) Check(rule);
        return std::move(found_);
    }

private:
    void Tell(XmlElementView const& place, CKString const& text) {
        found_.push_back(std::to_string(GetLineNumber(document_, place.GetOffset())) + ": " + text.ToUtf8());
    }

    // Goes through the parts once. What an earlier part leaves is used by later ones: the options
    // are held against the list that the <then> before them is on.
    void Check(XmlElementView const& rule) {
        CKString const id(rule.FindAttribute("id").value_or(""));
        std::string_view const type = rule.FindAttribute("relationship-type").value_or("");
        if (!constraintwords::FindConstraintType(type) && !std::ranges::count(kRestrictions, type))
            Tell(rule, "there is no relationship-type " + CKString(type));
        bool hasTrigger = false, hasTarget = false;
        std::optional<Rank> trigger, target;
        std::optional<FeatureId> list;
        for (XmlElementView const& part : rule.GetChildren()) {
            // An <always> stands in for an <if>, but gives no rank. With no ranked <if> beside it,
            // trigger stays empty and the order of settings isn't tested.
            hasTrigger |= part.GetName() == "if" || part.GetName() == "always";
            // This has to come before hasTarget is updated, or the first <then> would be told as a
            // repeated one.
            if (hasTarget && part.GetName() == "then")
                Tell(part, "of several <then> the last counts: write a rule for each");
            hasTarget |= part.GetName() == "then";
            if (part.GetName() == "if") {
                auto const rank = CheckCondition(part, true);
                // Keeps the weakest of several <if>, as the rule needs them all. With settings in
                // the order A, B, C, triggers on A and C leave C, and a <then> on B is told,
                // though B comes after A.
                if (rank && (!trigger || trigger->priority.HigherThan(rank->priority))) trigger = rank;
            } else if (part.GetName() == "then") {
                // Overwrites rather than compares, unlike the trigger, because the last <then>
                // counts. The rank and the list must both come from that same part.
                target = CheckCondition(part, false);
                list = FindList(part);
            } else if (part.GetName() == "relationship-options") {
                CheckOptions(part, list);
            }
        }
        // One message even when both are missing: then it names the <if>.
        if (!hasTrigger || !hasTarget)
            Tell(rule, KelvoUtilities::SafeFormatString("the rule \"%s\" has no <%hs>", id,
                                                        hasTrigger ? "then" : "if"));
        bool const isRestriction = type == "restriction" || type == "default-restriction";
        // Needs both ranks. One is missing when a setting or its place is unknown; that has its
        // own message, and nothing can be said about the order.
        if (isRestriction && trigger && target && target->priority.HigherThan(trigger->priority))
            Tell(rule,
                 KelvoUtilities::SafeFormatString(
                     "the rule \"%s\" never acts, as %s comes before %s in the order of settings: state it "
                     "the other way round",
                     id, target->name, trigger->name));
    }

    // Checks one <if> or <then> and returns the rank of its setting, or nothing when none could be
    // found. The operations are held against the attribute that stands before them, so the order
    // of the children matters.
    std::optional<Rank> CheckCondition(XmlElementView const& condition, bool isTrigger) {
        std::optional<Rank> rank;
        std::optional<FeatureId> feature;
        bool hasSetting = false, hasTest = false;
        for (XmlElementView const& part : condition.GetChildren()) {
            if (part.GetName() == "attribute") {
                if (hasSetting)
                    Tell(part, "of several attributes the last counts: write " +
                                   CKString(isTrigger ? "an <if>" : "a rule") + " for each");
                hasSetting = true;
                feature = FindFeature(part);
                if (feature) rank = GetRank(part, *feature, isTrigger);
            } else if (part.GetName() == "operation") {
                auto const test = part.FindAttribute("test-value");
                if (feature) CheckComparison(part, *feature, isTrigger);
                // An operation without a test-value, and the tests for presence, are complete
                // without an operand. Others need at least one child that isn't a comment:
                // "equal-to" around a mere comment still lacks a value.
                hasTest |= !test || test == "present" || test == "absent";
                for (XmlElementView const& operand : part.GetChildren()) {
                    hasTest |= operand.GetName() != XmlElementView::kComment;
                    // The other setting of a comparison between two. It is looked up just for the
                    // message about an unknown name; its values and rank play no part.
                    if (operand.GetName() == "attribute")
                        FindFeature(operand);
                    else if (feature && operand.GetName() == "value")
                        CheckValue(operand, *feature);
                }
            }
        }
        // If both are missing the attribute is named, as a value means nothing without it.
        if (!hasSetting || !hasTest)
            Tell(condition, "the condition lacks " + CKString(hasSetting ? "a value" : "an attribute"));
        return rank;
    }

    static bool IsList(FeatureId const& feature) { return feature.GetUniqueSyntax() == AVTE_LISTOFVALUES; }
    // Whose values the condition is on.
    static std::optional<FeatureId> FindList(XmlElementView const& condition) {
        std::optional<FeatureId> list;
        for (XmlElementView const& part : condition.GetChildren()) {
            if (part.GetName() == "attribute")
                list = FeatureId::Find(part.FindAttribute("attribute-name").value_or(""));
            else if (part.GetName() == "operation" && !part.FindAttribute("test-value"))
                return {};  // it is on the whole setting
        }
        // Settings of one value give nothing here, so that CheckOptions accepts an info-msg for
        // them.
        return list && IsList(*list) ? list : std::nullopt;
    }
    void CheckComparison(XmlElementView const& operation, FeatureId const& feature, bool isTrigger) {
        std::string_view const test = operation.FindAttribute("test-value").value_or("");
        bool const isNegative = test == "not-equal-to" || test == "present-and-not-equal-to";
        // On a list, "equal-to" is told in a trigger but not in a target; the negative tests are
        // told in both. So an <if> with "equal-to" on a list gets the advice "contains", and a
        // <then> with "not-equal-to" gets "does-not-contain".
        bool const isOfOneValue = isNegative || (isTrigger && test == "equal-to");
        if (!IsList(feature) && (test == "contains" || test == "does-not-contain"))
            Tell(operation, KelvoUtilities::SafeFormatString(
                                "%s has one value, and then \"%hs\" always holds: write \"%hs\"",
                                feature.GetUniqueName(), std::string(test),
                                test == "contains" ? "equal-to" : "not-equal-to"));
        if (!IsList(feature) || !isOfOneValue) return;
        // A single operand "unspecified" is enough to leave the comparison alone, whatever stands
        // beside it.
        for (XmlElementView const& operand : operation.GetChildren())
            if (operand.GetText() == "unspecified") return;
        Tell(operation,
             KelvoUtilities::SafeFormatString(
                 "%s can have several values, and then \"%hs\" compares none of them: write \"%hs\"",
                 feature.GetUniqueName(), std::string(test), isNegative ? "does-not-contain" : "contains"));
    }

    // Tells about an unknown name and returns nothing. Callers then skip what depends on the
    // setting, so that one wrong name doesn't bring a message for each of its values too.
    std::optional<FeatureId> FindFeature(XmlElementView const& attribute) {
        CKString const name(attribute.FindAttribute("attribute-name").value_or(""));
        if (FeatureId::DoesFeatureIdExist(name)) return FeatureId(name);
        Tell(attribute, "there is no setting " + name);
        return {};
    }
    void CheckValue(XmlElementView const& value, FeatureId const& feature) {
        CKString const name(value.GetText());
        std::string_view const syntax = value.FindAttribute("syntax").value_or("");
        bool const isPlain = syntax == "integer" || syntax == "text" || syntax == "boolean";
        // At most one of the two messages can come for a value, as this one is for the plain
        // syntaxes and the next for "keyword".
        if (isPlain && feature.GetSyntax() == AVTE_OPTION)
            Tell(value, feature.GetUniqueName() + " has values with the syntax \"keyword\"");
        // A setting without rows in the value table may have values that are named elsewhere, so a
        // name that isn't known can't be called a mistake.
        bool const isNamedByUsers = ValueRowsOf(feature.GetFeatureEnum()).empty();
        if (syntax == "keyword" && !isNamedByUsers && name != "unspecified" &&
            !ValueId::DoesValueIdExist(feature, name))
            Tell(value, feature.GetUniqueName() + " has no value " + name);
    }
    void CheckOptions(XmlElementView const& options, std::optional<FeatureId> const& list) {
        // Takes what the parser adds. Only the number of the message is read back, right after its
        // own attribute was parsed.
        ConstraintMkIIOptions ignored;
        for (XmlAttributeView const& option : options.GetAttributes()) {
            CKString const value(option.GetValue());
            // The branches go from the word to its use, and each attribute gets one message at
            // most. An info-msg passes this first test with any value, so a wrong number shows
            // only when its text is looked up.
            if (constraintwords::AddConstraintOption(option.GetName(), option.GetValue(), ignored) !=
                constraintwords::kOption)
                Tell(options, "there is no option " + CKString(option.GetName()) + "=\"" + value + "\"");
            else if (option.GetName() == "info-msg" &&
                     texts_.GetStringForRule(ignored.GetInfoBtnMsgId()).IsEmpty())
                Tell(options, "there is no text " + value);
            else if (option.GetName() == "info-msg" && list)
                Tell(options, KelvoUtilities::SafeFormatString(
                                  "nobody sees the text %s, as no rule switches off single values of %s",
                                  value, list->GetUniqueName()));
        }
    }

    // A condition holds in several places, and makes a constraint for each: one that acts is enough. None for
    // a condition on places where the setting never is.
    std::optional<Rank> GetRank(XmlElementView const& attribute, FeatureId const& feature, bool isTrigger) {
        std::optional<Rank> rank;
        // Keeps the place that gives the rule its best chance: the strongest for a trigger, the
        // weakest for a target. If A comes before B, a trigger in both places keeps A and a target
        // keeps B. When the target is still ahead of the trigger, no pair of places can act.
        auto const consider = [&](FeatureIdWithContext const& path, CKString const& name) {
            FeaturePriority const priority = order_.FindNaturalPriority(path);
            if (!rank ||
                (isTrigger ? priority.HigherThan(rank->priority) : rank->priority.HigherThan(priority)))
                rank = Rank{priority, name};
        };
        bool const isOfMedia = IsMemberOfMediaCollection(feature.GetFeatureEnum());
        bool hasContext = false;
        for (XmlElementView const& context : attribute.GetChildren()) {
            if (context.GetName() != "context") continue;
            // Set before the place is tested: a wrong context must not make the setting count as
            // one without a context, which would bring a second message or a rank for a place that
            // wasn't meant.
            hasContext = true;
            CKString const place(context.GetText());
            FeatureIdWithContext path;
            if (!AttributeStringConverter::CreateFeatureIdWithContextFromAttributeString(place, path))
                Tell(context, "there is no collection " + place);
            else if (isOfMedia && path.GetFeatureId().GetFeatureEnum() != kMediaCollection)
                Tell(context, feature.GetUniqueName() + " isn't in " + place + ", but in a media-col");
            else
                consider(FeatureIdWithContext(path, feature), place + "/" + feature.GetUniqueName());
        }
        if (!hasContext && isOfMedia)
            Tell(attribute, feature.GetUniqueName() + " needs its place: <context>media-col</context>");
        else if (!hasContext)
            consider(FeatureIdWithContext(feature), feature.GetUniqueName());
        // Empty when no place was usable; the caller then has no order to compare.
        return rank;
    }

    // A view, so the text has to outlive the check.
    std::string_view const document_;
    ProductStringLoader const& texts_;
    ConstraintEngineMkII order_{nullptr};  // which knows the order, and is never run
    std::vector<std::string> found_;
};

// Whether the printer has the setting in one of the places that are meant.
bool IsOffered(XmlElementView const& attribute, FeatureServices& services) {
    auto const feature = FeatureId::Find(attribute.FindAttribute("attribute-name").value_or(""));
    if (!feature) return true;  // a mistake, and told as such
    bool hasContext = false;
    for (XmlElementView const& context : attribute.GetChildren()) {
        if (context.GetName() != "context") continue;
        hasContext = true;
        FeatureIdWithContext path;
        // A context that can't be converted counts as offered, since RuleCheck tells about it.
        // Testing this first also keeps an unusable path from the services.
        if (!AttributeStringConverter::CreateFeatureIdWithContextFromAttributeString(context.GetText(),
                                                                                     path) ||
            services.IsFeatureSupported({path, *feature}))
            return true;
    }
    // The setting by itself counts only when no context was given. If there were contexts, all of
    // them have failed by now.
    return !hasContext && services.IsFeatureSupported(FeatureIdWithContext(*feature));
}

}  // namespace

std::vector<std::string> FindIdleConstraints(std::string_view document, ProductStringLoader const& texts) {
    return RuleCheck(document, texts).Find();
}

// Looks at the attributes directly within a condition, not at those inside an operation. Each one
// is told by itself, so a rule can appear several times.
std::vector<std::string> FindConstraintsWithoutSettings(std::string_view document,
                                                        FeatureServices& services) {
    std::vector<std::string> found;
    XmlEntries const entries(document);
    for (XmlElementView const& rule : entries.GetEntries())
        for (XmlElementView const& condition : rule.GetChildren())
            for (XmlElementView const& part : condition.GetChildren())
                if (part.GetName() == "attribute" && !IsOffered(part, services))
                    found.push_back(KelvoUtilities::SafeFormatString(
                                        "%d: the printer has no %s, so the rule \"%s\" does nothing",
                                        GetLineNumber(document, part.GetOffset()),
                                        CKString(part.FindAttribute("attribute-name").value_or("")),
                                        CKString(rule.FindAttribute("id").value_or("")))
                                        .ToUtf8());
    return found;
}

}  // namespace drv
