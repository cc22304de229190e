/*
 * Translates the words of constraint files into enumerators and option objects by searching
 * constant tables. Plain words go through Find, which returns the value beside the word or
 * nothing. Options go through AddOption, which matches an attribute together with its value and
 * adds the result to what the caller has gathered. A new word needs just a row in its table,
 * except for the number of a message, which AddConstraintOption parses itself.
 */
#include "constraintengine/xml/vocabulary.h"

#include "base/number.h"

namespace drv::constraintwords {

namespace {

// A row of a table. The word is a view, which is fine for the literals used here, as they last as
// long as the program.
template <class Value>
struct Word {
    std::string_view word;
    Value value;
};

// Compares whole words, with case, and takes the first match. The size comes from the array
// itself, so a table can grow without a count to keep in step.
template <class Value, std::size_t size>
std::optional<Value> Find(Word<Value> const (&words)[size], std::string_view word) {
    for (auto const& each : words)
        if (each.word == word) return each.value;
    return {};
}

// clang-format off
constexpr Word<tagComparisonEnum> kComparisons[] = {
    {"equal-to",                  EQUAL_TO},
    {"not-equal-to",              NOT_EQUAL_TO},
    {"absent-or-equal-to",        EQUAL_TO},
    {"present-and-not-equal-to",  NOT_EQUAL_TO},
    {"less-than",                 LESS_THAN},
    {"greater-than",              GREATER_THAN},
    {"less-than-or-equal-to",     LESS_THAN_OR_EQUAL_TO},
    {"greater-than-or-equal-to",  GREATER_THAN_OR_EQUAL_TO},
    {"equal-to-inverse-of",       EQUAL_TO_INVERSE_OF},
    {"not-equal-to-inverse-of",   NOT_EQUAL_TO_INVERSE_OF},
    {"contains",                  CONTAINS},
    {"does-not-contain",          DOES_NOT_CONTAIN},
    {"absent",                    EQUAL_TO},
    {"present",                   NOT_EQUAL_TO},
};

// A restriction isn't listed, so that it gives nothing, just as an unknown word does. A caller
// that must tell the two apart needs its own list, as RuleCheck has in kRestrictions.
constexpr Word<ConstraintType> kConstraintTypes[] = {
    {"preference",          CT_INTERATTRIBUTE_PREFERENCE},
    {"default-restriction", CT_INTERATTRIBUTE_DEFAULT_RESTRICTION},
    {"synchronization",     CT_INTERATTRIBUTE_SYNCHRONIZATION},
};

// The words don't follow the enumerators closely: "disable-all-values" gives
// DBE_DISABLE_VALUES_ONLY. Neither can be derived from the other.
constexpr Word<DisableBehaviorEnum> kDisableBehaviors[] = {
    {"disable-controls",           DBE_DISABLE_CONTROLS},
    {"disable-nothing",            DBE_DISABLE_NOTHING},
    {"hide-controls",              DBE_DISABLE_CONTROLS_AND_HIDE},
    {"clear-and-disable-controls", DBE_DISABLE_CONTROLS_AND_CLEAR},
    {"disable-all-values",         DBE_DISABLE_VALUES_ONLY},
};

// The prefix is part of the keyword. Without "page-size-type-" nothing is found.
constexpr Word<PageSizeTypeEnum> kPageSizeTypes[] = {
    {"page-size-type-kelvo-standard",         PAGE_SIZE_TYPE_KELVO_STANDARD},
    {"page-size-type-kelvo-envelope",         PAGE_SIZE_TYPE_KELVO_ENVELOPE},
    {"page-size-type-kelvo-custom",           PAGE_SIZE_TYPE_KELVO_CUSTOM},
    {"page-size-type-ms-standard",            PAGE_SIZE_TYPE_MS_STANDARD},
    {"page-size-type-ms-custom",              PAGE_SIZE_TYPE_MS_CUSTOM},
    {"page-size-type-private",                PAGE_SIZE_TYPE_PRIVATE},
    {"page-size-type-transient",              PAGE_SIZE_TYPE_TRANSIENT},
    {"page-size-type-ms-device-capabilities", PAGE_SIZE_TYPE_MS_DEVICE_CAPABILITIES},
    {"page-size-type-any-custom",             PAGE_SIZE_TYPE_ANY_CUSTOM},
    {"page-size-type-any-kelvo-named",        PAGE_SIZE_TYPE_ANY_KELVO_NAMED},
    {"page-size-type-any-kelvo-or-ms-named",  PAGE_SIZE_TYPE_ANY_KELVO_OR_MS_NAMED},
    {"page-size-type-any-standard-size",      PAGE_SIZE_TYPE_ANY_STANDARD_SIZE},
};

constexpr Word<TrayTypeEnum> kTrayTypes[] = {
    {"tray-type-media-type", TRAY_TYPE_MEDIA_TYPE},
    {"tray-type-tray",       TRAY_TYPE_TRAY},
};

// A row for one attribute with one of its values. The enumerators belong to different types and
// couldn't share a column, so each row has a function that builds the finished options from its
// own.
template <class Options>
struct OptionWord {
    std::string_view attribute, value;
    Options (*make)();
};
// The enumerator is a template argument, so every instance has the same signature and fits into
// the table. With auto it keeps its own type, by which the constructor of Options is chosen.
template <auto value, class Options>
Options Make() { return Options(value); }

// These must be constants to serve as template arguments, and must have the type of the
// enumeration: a plain 0 or 1 could choose another constructor.
constexpr auto kMixedAllowed = TreatmentOfMixedSizeValueEnum{0}, kMixedAsserted = TreatmentOfMixedSizeValueEnum{1};
// An attribute with several values has a row for each. The pairs are distinct, so the order of the
// rows doesn't matter.
constexpr OptionWord<ConditionOptions> kConditionOptions[] = {
    {"absent-page-level-attribute-resolution", "do-not-resolve-to-job-level", &Make<USE_UNSPECIFIED, ConditionOptions>},
    {"condition-evaluation-for-unsupported-attribute", "evaluate-as-true", &Make<CONDITION_TRUE_IF_FEATURE_UNSUPPORTED, ConditionOptions>},
    {"condition-evaluation-for-unsupported-attribute", "evaluate-as-false", &Make<CONDITION_FALSE_IF_FEATURE_UNSUPPORTED, ConditionOptions>},
    {"condition-evaluation-for-no-supported-values", "evaluate-as-true", &Make<CONDITION_TRUE_IF_ALL_VALUES_UNSUPPORTED, ConditionOptions>},
    {"condition-evaluation-for-no-supported-values", "evaluate-as-false", &Make<CONDITION_FALSE_IF_ALL_VALUES_UNSUPPORTED, ConditionOptions>},
    {"inter-attribute-test-resolution", "prefer-resolve-left-attribute", &Make<FEATURE_RELATION_PREFER_SET_LEFT_FEATURE, ConditionOptions>},
    {"inter-attribute-test-resolution", "only-resolve-left-attribute", &Make<FEATURE_RELATION_ONLY_SET_LEFT_FEATURE, ConditionOptions>},
    {"mixed-size-assertion", "disable-assertion-mixed-size", &Make<kMixedAllowed, ConditionOptions>},
    {"mixed-size-assertion", "enable-assertion-mixed-size", &Make<kMixedAsserted, ConditionOptions>},
};
// The attribute info-msg is missing here on purpose of its form: it takes a number, which no list
// of values could cover.
constexpr OptionWord<ConstraintMkIIOptions> kConstraintOptions[] = {
    {"capability-removal", "prevent",           &Make<CRE_PREVENT_CAPABILITY_REMOVAL, ConstraintMkIIOptions>},
    {"rollback",           "prevent",           &Make<RB_PREVENT_ROLLBACK, ConstraintMkIIOptions>},
    {"priority",           "feature-sync-high", &Make<OBSERVER_PRIORITY_FEATURE_SYNC_HIGH, ConstraintMkIIOptions>},
    {"priority",           "feature-sync",      &Make<OBSERVER_PRIORITY_FEATURE_SYNC, ConstraintMkIIOptions>},
    {"priority",           "privileged",        &Make<OBSERVER_PRIORITY_CONSTRAINTS_PRIVILEGED, ConstraintMkIIOptions>},
    {"priority",           "low",               &Make<OBSERVER_PRIORITY_CONSTRAINTS_LOW, ConstraintMkIIOptions>},
    {"debug",              "assert-on-execute", &Make<CDBG_CONSTRAINT_DEBUG_TEST, ConstraintMkIIOptions>},
};
// clang-format on

template <class Options, std::size_t size>
OptionResult AddOption(OptionWord<Options> const (&words)[size], std::string_view attribute,
                       std::string_view value, Options& options) {
    // Moves from an unknown attribute to a bad value to a match. For priority="low" the first row
    // for priority sets kBadValue, and the search goes on until the row with "low" returns
    // kOption. With priority="high" no row matches and kBadValue remains; an attribute that is in
    // no row leaves kUnknownAttribute.
    OptionResult result = kUnknownAttribute;
    for (auto const& word : words) {
        if (word.attribute != attribute) continue;
        result = kBadValue;
        if (word.value != value) continue;
        // Adds to what earlier attributes have set. This is the only write, so options stay as
        // they were for each result but kOption.
        options = options | word.make();
        return kOption;
    }
    return result;
}

}  // namespace

// Several words share a result: "absent", "absent-or-equal-to" and "equal-to" all give EQUAL_TO.
// Whoever needs the difference has to look at the word too.
std::optional<tagComparisonEnum> FindComparison(std::string_view operation) {
    return Find(kComparisons, operation);
}
std::optional<ConstraintType> FindConstraintType(std::string_view relationship) {
    return Find(kConstraintTypes, relationship);
}
std::optional<DisableBehaviorEnum> FindDisableBehavior(std::string_view uiState) {
    return Find(kDisableBehaviors, uiState);
}
std::optional<PageSizeTypeEnum> FindPageSizeType(std::string_view keyword) {
    return Find(kPageSizeTypes, keyword);
}
std::optional<TrayTypeEnum> FindTrayType(std::string_view keyword) { return Find(kTrayTypes, keyword); }

OptionResult AddConditionOption(std::string_view attribute, std::string_view value,
                                ConditionOptions& options) {
    return AddOption(kConditionOptions, attribute, value, options);
}
// Accepts an info-msg whatever its value is; whether a text exists for the number is for the
// caller to find out.
OptionResult AddConstraintOption(std::string_view attribute, std::string_view value,
                                 ConstraintMkIIOptions& options) {
    if (attribute == "info-msg") {
        auto const message = Number(CKString(value)).GetIntValue();
        // The cast picks the constructor for the number of a message, as the enumerators in the
        // table pick others. A negative number would wrap round to a large one.
        options = options | ConstraintMkIIOptions(static_cast<std::uint32_t>(message));
        return kOption;
    }
    return AddOption(kConstraintOptions, attribute, value, options);
}

}  // namespace drv::constraintwords
