/*
 * Merges, compares and prints the options of a constraint, and works out the two defaults that
 * depend on its type. An entry stays empty until it is set, and the code keeps that difference:
 * merging takes over only entries that are present, comparing tells an absent entry from one set
 * to its default, and printing leaves absent ones out unless asked. Names for printing come from
 * one table searched by number, which can serve several enums because their numbers don't overlap.
 */
#include "constraintengine/stating/constraintmkiioptions.h"

namespace drv {

namespace {

template <class Entry>
void TakeIfPresent(Entry& entry, Entry const& other) {
    // Tests whether the entry is there, not what it holds: a message id set to 0 still replaces
    // one of 7. A null message request counts as absent.
    if (other) entry = other;
}

// No number stands for two things, whichever entry it belongs to.
// clang-format off
constexpr struct { std::int32_t number; char const* name; } kNames[] = {
    {CT_INTERATTRIBUTE_RESTRICTION,              "CT_INTERATTRIBUTE_RESTRICTION"},
    {CT_INTERATTRIBUTE_PREFERENCE,               "CT_INTERATTRIBUTE_PREFERENCE"},
    {CT_INTERATTRIBUTE_DEFAULT_RESTRICTION,      "CT_INTERATTRIBUTE_DEFAULT_RESTRICTION"},
    {CT_INTERATTRIBUTE_SYNCHRONIZATION,          "CT_INTERATTRIBUTE_SYNCHRONIZATION"},
    {DBE_DISABLE_VALUES_ONLY,                    "DBE_DISABLE_VALUES_ONLY"},
    {DBE_DISABLE_CONTROLS,                       "DBE_DISABLE_CONTROLS"},
    {DBE_DISABLE_CONTROLS_AND_HIDE,              "DBE_DISABLE_CONTROLS_AND_HIDE"},
    {DBE_DISABLE_CONTROLS_AND_CLEAR,             "DBE_DISABLE_CONTROLS_AND_CLEAR"},
    {DBE_DISABLE_NOTHING,                        "DBE_DISABLE_NOTHING"},
    {CRE_ALLOW_CAPABILITY_REMOVAL,               "CRE_ALLOW_CAPABILITY_REMOVAL"},
    {CRE_PREVENT_CAPABILITY_REMOVAL,             "CRE_PREVENT_CAPABILITY_REMOVAL"},
    {DFP_DISABLE_IF_LOWER_FEATURE_PRIORITY,      "DFP_DISABLE_IF_LOWER_FEATURE_PRIORITY"},
    {DFP_DISABLE_REGARDLESS_OF_FEATURE_PRIORITY, "DFP_DISABLE_REGARDLESS_OF_FEATURE_PRIORITY"},
    {RB_ALLOW_ROLLBACK,                          "RB_ALLOW_ROLLBACK"},
    {RB_PREVENT_ROLLBACK,                        "RB_PREVENT_ROLLBACK"},
    {CBR_FALSE,                                  "CBR_FALSE"},
    {CBR_TRUE,                                   "CBR_TRUE"},
    {CDBG_CONSTRAINT_DEBUG_NONE,                 "CDBG_CONSTRAINT_DEBUG_NONE"},
    {CDBG_CONSTRAINT_DEBUG_USE_1ST_GEN_ENGINE,   "CDBG_CONSTRAINT_DEBUG_USE_1ST_GEN_ENGINE"},
    {CDBG_CONSTRAINT_DEBUG_TEST,                 "CDBG_CONSTRAINT_DEBUG_TEST"},
};
// clang-format on

CKString GetName(std::int32_t number) {
    for (auto const& row : kNames)
        if (row.number == number) return row.name;
    // A number without a row gives an empty text, not an error.
    return {};
}

template <class Enum>
CKString Describe(std::optional<Enum> const& entry, Enum defaultValue, bool showDefault) {
    // A name without an asterisk was set, even if it equals the default: isCbr_ set to CBR_FALSE
    // gives "CBR_FALSE", an absent one "*CBR_FALSE" or nothing.
    if (entry) return GetName(*entry);
    return showDefault ? "*" + GetName(defaultValue) : CKString();
}

}  // namespace

DisableBehaviorEnum ConstraintMkIIOptions::GetDisableBehaviorEnum() const noexcept {
    if (disableBehavior_) return *disableBehavior_;
    // An absent type counts as a restriction, so empty options give DBE_DISABLE_VALUES_ONLY, while
    // a preference without a behaviour gives DBE_DISABLE_NOTHING.
    ConstraintType const type = GetConstraintType();
    return type == CT_INTERATTRIBUTE_RESTRICTION || type == CT_INTERATTRIBUTE_DEFAULT_RESTRICTION
               ? DBE_DISABLE_VALUES_ONLY
               : DBE_DISABLE_NOTHING;
}

ObserverPriorityEnum ConstraintMkIIOptions::GetPriority() const noexcept {
    if (priority_) return *priority_;
    // Derived on each call and not stored, so a later SetConstraintType also changes the answer as
    // long as no priority is set. The default case takes the plain restriction, which is also what
    // an absent type counts as.
    switch (GetConstraintType()) {
        case CT_INTERATTRIBUTE_PREFERENCE:
            return OBSERVER_PRIORITY_CONSTRAINTS_INTERATTRIBUTE_PREFERENCES;
        case CT_INTERATTRIBUTE_SYNCHRONIZATION:
            return OBSERVER_PRIORITY_FEATURE_SYNC;
        case CT_INTERATTRIBUTE_DEFAULT_RESTRICTION:
            return OBSERVER_PRIORITY_CONSTRAINTS_DEFAULT_RESTRICTION;
        default:
            return OBSERVER_PRIORITY_CONSTRAINTS;
    }
}

ConstraintMkIIOptions ConstraintMkIIOptions::operator|(ConstraintMkIIOptions const& other) const {
    ConstraintMkIIOptions both(*this);
    TakeIfPresent(both.type_, other.type_);
    TakeIfPresent(both.disableBehavior_, other.disableBehavior_);
    TakeIfPresent(both.capabilityRemoval_, other.capabilityRemoval_);
    TakeIfPresent(both.disableByPriority_, other.disableByPriority_);
    TakeIfPresent(both.rollback_, other.rollback_);
    TakeIfPresent(both.isCbr_, other.isCbr_);
    TakeIfPresent(both.debug_, other.debug_);
    TakeIfPresent(both.infoBtnMsgId_, other.infoBtnMsgId_);
    TakeIfPresent(both.msgRequest_, other.msgRequest_);
    TakeIfPresent(both.priority_, other.priority_);
    // Runs after the merge because it needs the type that came out of it. DBE_DISABLE_CONTROLS
    // merged with a preference becomes DBE_DISABLE_NOTHING, and stays so even if a later merge
    // makes the type a restriction, so the order of merges matters. An absent behaviour stays
    // absent, and GetDisableBehaviorEnum goes on deriving it from the type.
    if (both.disableBehavior_ && both.GetConstraintType() != CT_INTERATTRIBUTE_RESTRICTION)
        both.disableBehavior_ = DBE_DISABLE_NOTHING;
    return both;
}

bool ConstraintMkIIOptions::operator==(ConstraintMkIIOptions const& other) const {
    // Requests are compared by what they point to, and only when both exist. Two absent ones are
    // equal; one alone is not.
    bool const areRequestsEqual = msgRequest_ && other.msgRequest_ ? *msgRequest_ == *other.msgRequest_
                                                                   : !msgRequest_ && !other.msgRequest_;
    // Absent and set to the default differ here: options without a type don't equal options with
    // CT_INTERATTRIBUTE_RESTRICTION, although GetConstraintType answers 10 for both.
    return areRequestsEqual && type_ == other.type_ && disableBehavior_ == other.disableBehavior_ &&
           capabilityRemoval_ == other.capabilityRemoval_ && disableByPriority_ == other.disableByPriority_ &&
           rollback_ == other.rollback_ && isCbr_ == other.isCbr_ && debug_ == other.debug_ &&
           infoBtnMsgId_ == other.infoBtnMsgId_ && priority_ == other.priority_;
}

CKString ConstraintMkIIOptions::GetConstraintTypeDumpDisplayString(bool showDefault) const {
    return Describe(type_, CT_INTERATTRIBUTE_RESTRICTION, showDefault);
}
CKString ConstraintMkIIOptions::GetDisableBehaviorDumpDisplayString(bool showDefault) const {
    return Describe(disableBehavior_, DBE_DISABLE_VALUES_ONLY, showDefault);
}
CKString ConstraintMkIIOptions::GetAllowOrPreventCapabilityRemovalDumpDisplayString(bool showDefault) const {
    return Describe(capabilityRemoval_, CRE_ALLOW_CAPABILITY_REMOVAL, showDefault);
}
CKString ConstraintMkIIOptions::GetDisableBasedOnFeaturePriorityDumpDisplayString(bool showDefault) const {
    return Describe(disableByPriority_, DFP_DISABLE_IF_LOWER_FEATURE_PRIORITY, showDefault);
}
CKString ConstraintMkIIOptions::GetAllowOrPreventRollbackDumpDisplayString(bool showDefault) const {
    return Describe(rollback_, RB_ALLOW_ROLLBACK, showDefault);
}
CKString ConstraintMkIIOptions::GetIsCbrDumpDisplayString(bool showDefault) const {
    return Describe(isCbr_, CBR_FALSE, showDefault);
}
CKString ConstraintMkIIOptions::GetConstraintDebugDumpDisplayString(bool showDefault) const {
    return Describe(debug_, CDBG_CONSTRAINT_DEBUG_NONE, showDefault);
}
CKString ConstraintMkIIOptions::GetInfoBtnMsgIdDumpDisplayString(bool showDefault) const {
    // An id set to 0 and an absent one with showDefault give the same text, "InfoBtnMsgResId: 0",
    // without an asterisk.
    if (!infoBtnMsgId_ && !showDefault) return {};
    return KelvoUtilities::SafeFormatString("InfoBtnMsgResId: %u", GetInfoBtnMsgId());
}
CKString ConstraintMkIIOptions::GetPriorityDumpDisplayString(bool showDefault) const {
    // Priorities have no rows in kNames, so the name comes from GetDebugName.
    if (priority_) return GetDebugName(*priority_);
    return showDefault ? "*OBSERVER_PRIORITY_CONSTRAINTS" : "";
}

CKString ConstraintMkIIOptions::GetDumpDisplayString(bool) const {
    CKString all;
    // Passing false turns absent entries into empty texts, which are skipped. Each text brings its
    // own separator, so type 10 and rollback 51 give "CT_INTERATTRIBUTE_RESTRICTION,
    // RB_PREVENT_ROLLBACK, " with a comma and a space at the end.
    for (CKString const& text :
         {GetConstraintTypeDumpDisplayString(false), GetDisableBehaviorDumpDisplayString(false),
          GetAllowOrPreventCapabilityRemovalDumpDisplayString(false),
          GetDisableBasedOnFeaturePriorityDumpDisplayString(false),
          GetAllowOrPreventRollbackDumpDisplayString(false), GetIsCbrDumpDisplayString(false),
          GetConstraintDebugDumpDisplayString(false), GetInfoBtnMsgIdDumpDisplayString(false),
          GetPriorityDumpDisplayString(false)})
        if (!text.IsEmpty()) all += text + ", ";
    return all;
}

}  // namespace drv
