#include "constraintengine/xml/rulecheck.h"

#include "base/number.h"
#include "base/textresources.h"
#include "base/xmlentries.h"
#include "constraintengine/engine/constraintengine.h"
#include "constraintengine/xml/vocabulary.h"
#include "datamodel/datamodeldll/enginehost/featureorder.h"
#include "datamodel/datamodeldll/identifiers/attributestringconverter.h"
#include "datamodel/dictionaries/valuetable.h"

namespace drv {

namespace {

// Of a setting in the place where it is the strongest or the weakest.
struct Rank {
    FeaturePriority priority;
    CKString name;
};

class RuleCheck {
public:
    explicit RuleCheck(std::string_view document) : document_(document) {
        order_.SetFeatureOrder(GetFeatureOrder());
    }

    std::vector<std::string> Find() {
        XmlEntries const entries(document_);
        for (XmlElementView const& rule : entries.GetEntries()) Check(rule);
        return std::move(found_);
    }

private:
    void Tell(XmlElementView const& place, CKString const& text) {
        found_.push_back(std::to_string(GetLineNumber(document_, place.GetOffset())) + ": " + text.ToUtf8());
    }

    void Check(XmlElementView const& rule) {
        std::optional<Rank> trigger, target;
        for (XmlElementView const& part : rule.GetChildren()) {
            if (part.GetName() == "if") {
                auto const rank = CheckCondition(part, true);
                if (rank && (!trigger || trigger->priority.HigherThan(rank->priority))) trigger = rank;
            } else if (part.GetName() == "then") {
                target = CheckCondition(part, false);
            } else if (part.GetName() == "relationship-options") {
                CheckOptions(part);
            }
        }
        std::string_view const type = rule.FindAttribute("relationship-type").value_or("");
        bool const isRestriction = type == "restriction" || type == "default-restriction";
        if (isRestriction && trigger && target && target->priority.HigherThan(trigger->priority))
            Tell(rule,
                 KelvoUtilities::SafeFormatString(
                     "the rule \"%s\" never acts, as %s comes before %s in the order of settings: state it "
                     "the other way round",
                     CKString(rule.FindAttribute("id").value_or("")), target->name, trigger->name));
    }

    std::optional<Rank> CheckCondition(XmlElementView const& condition, bool isTrigger) {
        std::optional<Rank> rank;
        std::optional<FeatureId> feature;
        for (XmlElementView const& part : condition.GetChildren()) {
            if (part.GetName() == "attribute") {
                feature = FindFeature(part);
                if (feature) rank = GetRank(part, *feature, isTrigger);
            } else if (part.GetName() == "operation") {
                for (XmlElementView const& operand : part.GetChildren())
                    if (operand.GetName() == "attribute")
                        FindFeature(operand);
                    else if (feature && operand.FindAttribute("syntax") == "keyword")
                        CheckValue(operand, *feature);
            }
        }
        return rank;
    }

    std::optional<FeatureId> FindFeature(XmlElementView const& attribute) {
        CKString const name(attribute.FindAttribute("attribute-name").value_or(""));
        if (FeatureId::DoesFeatureIdExist(name)) return FeatureId(name);
        Tell(attribute, "there is no setting " + name);
        return {};
    }
    void CheckValue(XmlElementView const& value, FeatureId const& feature) {
        CKString const name(value.GetText());
        bool const isNamedByUsers = ValueRowsOf(feature.GetFeatureEnum()).empty();
        if (!isNamedByUsers && name != "unspecified" && !ValueId::DoesValueIdExist(feature, name))
            Tell(value, feature.GetUniqueName() + " has no value " + name);
    }
    void CheckOptions(XmlElementView const& options) {
        ConstraintMkIIOptions ignored;
        for (XmlAttributeView const& option : options.GetAttributes()) {
            CKString const value(option.GetValue());
            if (constraintwords::AddConstraintOption(option.GetName(), option.GetValue(), ignored) !=
                constraintwords::kOption)
                Tell(options, "there is no option " + CKString(option.GetName()) + "=\"" + value + "\"");
            else if (option.GetName() == "info-msg" &&
                     TextResourceLoader::LoadStringW(ignored.GetInfoBtnMsgId()).IsEmpty())
                Tell(options, "there is no text " + value);
        }
    }

    // A condition holds in several places, and makes a constraint for each: one that acts is enough.
    Rank GetRank(XmlElementView const& attribute, FeatureId const& feature, bool isTrigger) {
        std::optional<Rank> rank;
        auto const consider = [&](FeatureIdWithContext const& path, CKString const& name) {
            FeaturePriority const priority = order_.FindNaturalPriority(path);
            if (!rank ||
                (isTrigger ? priority.HigherThan(rank->priority) : rank->priority.HigherThan(priority)))
                rank = Rank{priority, name};
        };
        for (XmlElementView const& context : attribute.GetChildren()) {
            CKString const place(context.GetText());
            FeatureIdWithContext path;
            if (context.GetName() != "context") continue;
            if (AttributeStringConverter::CreateFeatureIdWithContextFromAttributeString(place, path))
                consider(FeatureIdWithContext(path, feature), place + "/" + feature.GetUniqueName());
            else
                Tell(context, "there is no collection " + place);
        }
        if (!rank) consider(FeatureIdWithContext(feature), feature.GetUniqueName());
        return *rank;
    }

    std::string_view const document_;
    ConstraintEngineMkII order_{nullptr};  // which knows the order, and is never run
    std::vector<std::string> found_;
};

}  // namespace

std::vector<std::string> FindIdleConstraints(std::string_view document) { return RuleCheck(document).Find(); }

}  // namespace drv
