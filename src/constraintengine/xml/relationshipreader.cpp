/*
 * Reads one relationship of a constraint file and hands it to the engine as a constraint to add or
 * to remove. Read clears what the last relationship left, lets ReadParts gather trigger, target
 * and options from the child elements, and builds the definition only if both conditions came out.
 * Each condition goes through a ConditionBuilder of its own, filled in document order. Options
 * collect in options_ from several elements, so later ones can replace earlier ones. Mistakes end
 * in an exception with line and rule, and rules_ says which of them count: a stream is checked
 * more strictly in most places than a document in memory.
 */
#include "constraintengine/xml/relationshipreader.h"

#include "base/exception.h"
#include "base/number.h"
#include "constraintengine/conditions/compoundconditions.h"
#include "constraintengine/stating/constraintsintegrator.h"
#include "constraintengine/xml/vocabulary.h"
#include "datamodel/datamodeldll/identifiers/attributestringconverter.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

// Elements that ReadParts accepts without a meaning of their own. In a stream their children are
// still read as parts of the rule.
constexpr std::string_view kDocumentation[] = {"source",  "source-macro", "metadata", "code-origin",
                                               "product", "COMMENTS",     "ChangeLog"};
// Checked for streams only. Elsewhere an operation that the vocabulary doesn't know goes through
// and ends as EQUAL_TO in ConditionBuilder::GetComparison.
constexpr std::string_view kStreamOperations[] = {
    "equal-to", "not-equal-to",    "present", "absent", "absent-or-equal-to", "present-and-not-equal-to",
    "contains", "does-not-contain"};

// A feature that every model has. Rules on unknown features test it, and have no effect.
constexpr tagFeatureEnum kUnknownFeature = FeatureNamed("kdrv-personal-saved-and-print");
constexpr tagFeatureEnum kDriverPdl = FeatureNamed("kdrv-driver-pdl");

bool IsAmong(auto const& words, std::string_view word) {
    return std::find(std::begin(words), std::end(words), word) != std::end(words);
}

FeatureId FindFeature(std::string_view name) {  // the wildcard for an unknown one
    return FeatureId::Find(name).value_or(FeatureId());
}

std::int32_t ReadInteger(std::string_view text) { return Number(CKString(text)).GetIntValue(); }

// Holds for every driver.
Condition GetAlwaysCondition() {
    // The comparison holds where the feature has a value, and the option covers a driver that
    // doesn't support the feature.
    return Condition(ConstrainableFeature(kDriverPdl), NOT_EQUAL_TO, kUnspecified,
                     CONDITION_TRUE_IF_FEATURE_UNSUPPORTED);
}

}  // namespace

// Doesn't return: callers such as GetAttribute use a value right after the check that leads here.
// A message reads like: 12: there is no attribute "syntax" in the rule "r1".
void RelationshipReader::Fail(XmlElementView const& place, CKString const& mistake) const {
    Throw<ExceptionXMLConstraintFileParseFailed>(
        "RelationshipReader::Read", KelvoUtilities::SafeFormatString(
                                        "%d: %s in the rule \"%s\"",
                                        GetLineNumber(document_, place.GetOffset()), mistake, CKString(id_)));
}
void RelationshipReader::FailUnknown(XmlElementView const& place, char const* kind,
                                     std::string_view word) const {
    Fail(place, KelvoUtilities::SafeFormatString("the %hs \"%s\" isn't known", kind, CKString(word)));
}

std::string_view RelationshipReader::GetAttribute(XmlElementView const& element,
                                                  std::string_view name) const {
    auto const value = element.FindAttribute(name);
    if (!value) Fail(element, "there is no attribute \"" + CKString(name) + "\"");
    return *value;
}

void RelationshipReader::Read(XmlElementView const& relationship) {
    // Read first, so that a failure in anything below can name the rule. A rule without an id is
    // reported with an empty one.
    id_ = relationship.FindAttribute("id").value_or("");
    std::string_view const type = GetAttribute(relationship, "relationship-type");
    // Catches a type that is empty or consists of spaces. Another type that isn't known passes,
    // and just leaves the constraint type as the options have it.
    if (rules_.isStream && type.find_first_not_of(' ') == type.npos)
        FailUnknown(relationship, "relationship-type", type);
    // The reader is used for one relationship after another. Without this, AddTrigger would join
    // the new trigger to the old one, and old options would carry over.
    trigger_ = target_ = {};
    options_ = {};
    isHandlerMissing_ = false;
    ReadParts(relationship, type == "ui-state-restriction");

    // Merged last, so the type of the relationship wins over one among the options. The merge also
    // settles the disable behaviour: a ui-state that asked for DBE_DISABLE_CONTROLS ends as
    // DBE_DISABLE_NOTHING if the type is a preference.
    if (auto const constraintType = constraintwords::FindConstraintType(type))
        options_ = options_ | ConstraintMkIIOptions(*constraintType);
    // Not a mistake: the rule just has no effect in this model, or one of its sides is empty.
    // Nothing is added or removed then.
    if (isHandlerMissing_ || trigger_.IsEmpty() || target_.IsEmpty()) return;
    auto const definition = MakeShared<ConstraintMkIIDefinition>(trigger_, target_, options_);
    // Options are part of the definition handed over here too. The mark as an XML constraint is
    // set only on definitions that are added.
    if (type == "remove-constraint") return destination_.engine.RemoveConstraintDefinition(definition);
    definition->SetIsXmlConstraint();
    destination_.engine.AddConstraintDefinition(definition);
}

void RelationshipReader::ReadParts(XmlElementView const& parent, bool isUiState) {
    for (XmlElementView const& part : parent.GetChildren()) {
        // Several "if" and "always" elements add up in one trigger, whereas a second "then"
        // replaces the target of the first. Its ui-states stay in options_, however, unless later
        // ones replace them.
        if (part.GetName() == "if")
            AddTrigger(ReadCondition(part, false, false));
        else if (part.GetName() == "always")
            AddTrigger(GetAlwaysCondition());
        else if (part.GetName() == "then")
            target_ = ReadCondition(part, true, isUiState);
        else if (part.GetName() == "relationship-options")
            ReadConstraintOptions(part);
        else if (!IsAmong(kDocumentation, part.GetName()) && part.GetName() != XmlElementView::kComment)
            FailUnknown(part, "element", part.GetName());
        else if (rules_.isStream)
            ReadParts(part, isUiState);  // what stands in documentation counts there, too
    }
}

void RelationshipReader::AddTrigger(Condition const& condition) {
    // An "if" that gives no condition leaves the trigger as it is. The others nest to the left: a,
    // b and c become ((a, b), c).
    if (condition.IsEmpty()) return;
    trigger_ = trigger_.IsEmpty() ? condition : Condition(trigger_, condition, ComplexConditionOptions());
}

void RelationshipReader::CheckAttributes(XmlElementView const& element,
                                         std::initializer_list<std::string_view> known) const {
    // Documents in memory may carry attributes that nobody reads here.
    if (!rules_.isStream) return;
    for (XmlAttributeView const& attribute : element.GetAttributes())
        if (!IsAmong(known, attribute.GetName())) FailUnknown(element, "attribute", attribute.GetName());
}

FeatureId RelationshipReader::ReadFeature(XmlElementView const& attribute) const {
    CheckAttributes(attribute, {"attribute-name"});
    return FindFeature(GetAttribute(attribute, "attribute-name"));
}

Condition RelationshipReader::ReadCondition(XmlElementView const& element, bool isTarget, bool isUiState) {
    ConditionBuilder builder(destination_);
    // ReadOperation fills this list for the element at hand. Without clearing it, states from an
    // "if" would count for the "then" after it.
    uiStates_.clear();
    for (XmlElementView const& part : element.GetChildren()) {
        if (part.GetName() == "attribute") {
            FeatureId const feature = ReadFeature(part);
            bool const isKnown = feature.GetFeatureEnum() != kAnyFeature;
            builder.SetFeature(isKnown ? feature : FeatureId(kUnknownFeature));
            if (isKnown) ReadContexts(part, [&](auto const& context) { builder.AddContext(context); });
        } else if (part.GetName() == "operation") {
            // Values are read as those of the feature, so the "attribute" element has to stand
            // before the "operation".
            ReadOperation(part, builder);
        } else if (part.GetName() == "condition-options") {
            ConditionOptions options;
            for (XmlAttributeView const& attribute : part.GetAttributes()) {
                auto const result =
                    constraintwords::AddConditionOption(attribute.GetName(), attribute.GetValue(), options);
                // A bad value fails in both kinds of document, an unknown option name only in a
                // stream. Options that were fine are merged after the loop.
                if (result == constraintwords::kBadValue) FailUnknown(part, "option", attribute.GetValue());
                if (result == constraintwords::kUnknownAttribute && rules_.isStream)
                    FailUnknown(part, "option", attribute.GetName());
            }
            builder.MergeConditionOptions(options);
        } else if (!rules_.isStream || part.GetName() != XmlElementView::kComment) {
            // Comments are passed over in a stream only; in a document in memory one fails here
            // like an unknown element.
            FailUnknown(part, "element", part.GetName());
        }
    }
    Condition const condition = isUiState ? builder.BuildDisableCondition() : builder.BuildCondition();
    // One condition without its handler is enough to drop the rule, so the flag is gathered over
    // all of them and cleared only in Read.
    isHandlerMissing_ |= builder.IsHandlerMissing();
    // States in a trigger are read and checked but have no effect. In a target each known state
    // replaces the behaviour before it, so the last one counts; unknown ones are passed over.
    if (isTarget)
        for (std::string const& uiState : uiStates_)
            if (auto const behavior = constraintwords::FindDisableBehavior(uiState))
                options_ = options_ | ConstraintMkIIOptions(*behavior);
    return condition;
}

void RelationshipReader::ReadContexts(XmlElementView const& attribute, auto add) const {
    for (XmlElementView const& child : attribute.GetChildren()) {
        // Other children are ignored, in a stream too.
        if (child.GetName() != "context") continue;
        FeatureIdWithContext context;
        if (AttributeStringConverter::CreateFeatureIdWithContextFromAttributeString(child.GetText(), context))
            add(context);
        else if (!rules_.areBadContextsSkipped)
            FailUnknown(child, "context", child.GetText());
    }
}

void RelationshipReader::ReadOperation(XmlElementView const& operation, ConditionBuilder& builder) {
    CheckAttributes(operation, {"test-value", "test-ui-state"});
    auto const test = operation.FindAttribute("test-value");
    // An operation names either a value to test or a ui-state; with both, only the value counts.
    // In a stream, GetAttribute is called just for its failure when neither is there.
    if (!test) {
        if (auto const state = operation.FindAttribute("test-ui-state"))
            ReadUiStates(operation, *state);
        else if (rules_.isStream)
            GetAttribute(operation, "test-value");
        return;
    }
    if (rules_.isStream && !IsAmong(kStreamOperations, *test)) FailUnknown(operation, "test-value", *test);
    builder.SetOperation(*test);
    for (XmlElementView const& part : operation.GetChildren()) {
        if (part.GetName() == "value") {
            ReadValue(part, builder);
        } else if (part.GetName() == "attribute") {
            FeatureId const feature = ReadFeature(part);
            if (feature.GetFeatureEnum() != kAnyFeature) {
                builder.SetValueFeature(feature);
                ReadContexts(part, [&](auto const& context) { builder.AddValueFeatureContext(context); });
            } else if (rules_.isStream) {
                builder.SetFeature(kUnknownFeature);
            } else {
                builder.SetValueFeature(kUnknownFeature);
            }
        } else if (part.GetName() != XmlElementView::kComment) {
            FailUnknown(part, "element", part.GetName());
        }
    }
}

void RelationshipReader::ReadUiStates(XmlElementView const& operation, std::string_view state) {
    // Asks for no behaviour, so children aren't read or checked.
    if (state == "not-restricted") return;
    if (state != "restricted") FailUnknown(operation, "test-ui-state", state);
    for (XmlElementView const& child : operation.GetChildren()) {
        if (rules_.isStream && child.GetName() == XmlElementView::kComment) continue;
        if (child.GetName() != "ui-state") FailUnknown(child, "element", child.GetName());
        // Only collected here; ReadCondition turns the states into options once it knows that they
        // belong to a target.
        uiStates_.push_back(child.GetText());
    }
}

void RelationshipReader::ReadValue(XmlElementView const& value, ConditionBuilder& builder) const {
    CheckAttributes(value, {"syntax"});
    std::string_view const syntax = GetAttribute(value, "syntax");
    std::string const text = value.GetText();
    // The bounds that the element has; a document in memory has 0 where one is missing.
    auto const readRange = [this](XmlElementView const& element) {
        // With only an upper bound of 500, a stream gets no range at all, and a document in memory
        // gets 0 to 500. If a bound stands there twice, the last one counts.
        std::optional<std::int32_t> lower, upper;
        for (XmlElementView const& bound : element.GetChildren()) {
            if (bound.GetName() == "lower-bound")
                lower = ReadInteger(bound.GetText());
            else if (bound.GetName() == "upper-bound")
                upper = ReadInteger(bound.GetText());
            else if (!rules_.isStream || bound.GetName() != XmlElementView::kComment)
                FailUnknown(bound, "element", bound.GetName());
        }
        bool const isComplete = (lower && upper) || !rules_.isStream;
        return isComplete ? std::optional(RangeOfInteger(lower.value_or(0), upper.value_or(0)))
                          : std::nullopt;
    };
    auto const require = [&](auto const& found) {
        // FailUnknown throws, so the next line is reached only with something found.
        if (!found) FailUnknown(value, "value", text);
        return *found;
    };

    if (syntax == "keyword") {
        try {
            // The exception of the data model knows neither line nor rule, so it is turned into a
            // parse failure that names both.
            builder.AddKeywordValue(text);
        } catch (ExceptionUnknownKeyRequest const&) {  // the setting takes no keywords
            FailUnknown(value, "value", text);
        }
    } else if (syntax == "integer") {
        // The builder decides whether this is a plain number or a length, depending on the
        // feature.
        builder.SetIntegerValue(ReadInteger(text));
    } else if (syntax == "text") {
        builder.SetTextValue(text);
    } else if (syntax == "boolean") {
        // Spelling has to match exactly, in both kinds of document: "True" or "1" fails.
        if (text != "true" && text != "false") FailUnknown(value, "value", text);
        builder.SetBooleanValue(text == "true");
    } else if (syntax == "dimension") {
        // Unlike an integer this is a length whatever the feature is, and fractions count: "10.5"
        // is 0.105 mm.
        builder.SetDimensionValue(Dimension(Number(text).GetDoubleValue(), kHundredthMillimetre));
    } else if (syntax == "rangeOfInteger") {
        // An incomplete range in a stream is passed over without a failure, and the condition then
        // lacks this value.
        if (auto const range = readRange(value)) builder.SetRangeValue(*range);
    } else if (syntax == "page-size-type") {
        // Several values of this syntax in one operation add up, while for "tray-type" the last
        // one counts.
        builder.AddPageSizeType(require(constraintwords::FindPageSizeType(text)));
    } else if (syntax == "tray-type") {
        builder.SetTrayKind(require(constraintwords::FindTrayType(text)));
    } else if (syntax == "media-size-range") {
        std::optional<RangeOfInteger> x, y;
        for (XmlElementView const& side : value.GetChildren()) {
            if (side.GetName() == "x-dimension")
                x = readRange(side);
            else if (side.GetName() == "y-dimension")
                y = readRange(side);
            else if (!rules_.isStream || side.GetName() != XmlElementView::kComment)
                FailUnknown(side, "element", side.GetName());
        }
        // A stream needs both sides with both bounds. In memory a missing side becomes the default
        // range, and if both are missing the builder sets no limits.
        if ((x && y) || !rules_.isStream)
            builder.SetMediaSizeRange(x.value_or(RangeOfInteger()), y.value_or(RangeOfInteger()));
    } else {
        FailUnknown(value, "syntax", syntax);
    }
}

void RelationshipReader::ReadConstraintOptions(XmlElementView const& element) {
    for (XmlAttributeView const& attribute : element.GetAttributes()) {
        auto const result =
            constraintwords::AddConstraintOption(attribute.GetName(), attribute.GetValue(), options_);
        // If the second of three attributes is unknown, a stream keeps the first only, and a
        // document in memory the first and the third. A bad value ends the reading quietly in a
        // stream but fails in memory.
        if (result == constraintwords::kOption) continue;
        if (rules_.isStream) return;  // those before it count
        if (result == constraintwords::kBadValue) FailUnknown(element, "option", attribute.GetValue());
    }
}

}  // namespace drv
