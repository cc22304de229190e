/*
 * Gives the enumeration values of the data model their own names as text for debug output. The
 * compiler spells each enumerator in a function signature; the name is cut out of it at compile
 * time, stored in a static array and listed in a table per enumeration. Each GetDebugName overload
 * names the first and last enumerator of its type and leaves the lookup to GetName. The pointers
 * returned refer to static storage, so callers never free them.
 */
#include "datamodel/attributes/datamodelids.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <utility>

namespace drv {
// Being inline, its members can be used as if they stood directly in drv, as AttributeValue does
// when it calls GetDebugName.
inline namespace DataModelIds {

namespace {

constexpr char kUnknown[] = "UNKNOWN!";

// The compiler writes an enumerator's name at the end of this function's signature, as in
// "... = drv::EVENT_ANY]". Of a number without a name it writes a cast: "(drv::EventEnum)21014]".
template <auto value>
constexpr auto FindName() {
    std::string_view text = __PRETTY_FUNCTION__;
    text.remove_suffix(1);
    // Cuts everything up to the last space, colon or parenthesis. "... = drv::EVENT_ANY" leaves
    // "EVENT_ANY", and "(drv::EventEnum)21014" leaves "21014". The closing bracket has to be gone
    // already, or it would stay at the end of the name.
    text.remove_prefix(text.find_last_of(" :)") + 1);
    // An identifier can't begin with a digit, so a leading digit means that the number has no
    // enumerator.
    return text.front() >= '0' && text.front() <= '9' ? std::string_view(kUnknown) : text;
}

// FindName gives a view into the signature, where a bracket and not a zero follows the name. The
// copy goes into a zeroed array one longer than the name, which makes it a C string: EVENT_ANY has
// 9 characters and takes 10 bytes.
template <auto value>
constexpr auto kName = [] {
    constexpr std::string_view name = FindName<value>();
    std::array<char, name.size() + 1> text{};
    std::copy(name.begin(), name.end(), text.begin());
    return text;
}();

// Adds the offsets 0, 1, 2 ... to the first value, so the table has a slot for each number of the
// range. Numbers without an enumerator get "UNKNOWN!" too, which keeps position and value in step.
template <auto first, int... offsets>
constexpr std::array<char const*, sizeof...(offsets)> ListNames(std::integer_sequence<int, offsets...>) {
    return {kName<static_cast<decltype(first)>(first + offsets)>.data()...};
}

template <auto first, auto last>
char const* GetName(decltype(first) value) {
    static constexpr auto names = ListNames<first>(std::make_integer_sequence<int, last - first + 1>());
    // The bounds are tested before the index is formed, so a number outside the range is allowed.
    // With a range of 3 to 5, the value 4 reads slot 1 and the value 6 gives "UNKNOWN!".
    return first <= value && value <= last ? names[value - first] : kUnknown;
}

}  // namespace

// Here and below, an enumerator added between the two bounds is picked up by itself. One added
// before the first or after the last shows as "UNKNOWN!" until the bounds are moved.
char const* GetDebugName(AttributeValueEnum value) { return GetName<AVTE_UNSPECIFIED, AVTE_DATETIME>(value); }
char const* GetDebugName(VraxSyntaxEnum value) {
    return GetName<EVRAX_INTEGER, EVRAX_1SETOF_COLLECTION>(value);
}
char const* GetDebugName(CapabilityTypeEnum value) {
    return GetName<CAPTYPE_ANY, CAPTYPE_UNSPECIFIED_STATE>(value);
}
char const* GetDebugName(DataModelModeEnum value) {
    return GetName<DM_MODE_DOCUMENT, DM_MODE_DOC_AND_DEVICE>(value);
}
char const* GetDebugName(CapabilitySourceEnum value) {
    return GetName<E_CAPSOURCE_DEVICE, E_CAPSOURCE_OTHER>(value);
}
char const* GetDebugName(VraxDefinedFlagEnum value) {
    return GetName<E_IS_VRAX_DEFINED, E_NOT_VRAX_DEFINED>(value);
}
char const* GetDebugName(RequiredPolicyEnum value) {
    return GetName<E_REQUIRED_ALWAYS, E_REQUIRED_MAYBE>(value);
}
char const* GetDebugName(ImmutablePolicyEnum value) {
    return GetName<E_IMMUTABLE_NEVER, E_IMMUTABLE_MAYBE>(value);
}
char const* GetDebugName(StatusFlagEnum value) { return GetName<E_IS_STATUS, E_NOT_STATUS>(value); }
char const* GetDebugName(KpifParticipationEnum value) {
    return GetName<E_KPIF_NO_PARTICIPATION, E_KPIF_PRINT_EXPORT_AND_IMPORT>(value);
}
char const* GetDebugName(CodeDrivenFlagEnum value) {
    return GetName<E_IS_CODE_DRIVEN, E_NOT_CODE_DRIVEN>(value);
}
char const* GetDebugName(DevmodeParticipationEnum value) {
    return GetName<E_DEVMODE_SAVE_AND_LOAD, E_DEVMODE_LOAD_ONLY>(value);
}
char const* GetDebugName(SavedSettingsParticipationEnum value) {
    return GetName<E_SAVED_SETTINGS_SAVE_AND_LOAD, E_SAVED_SETTINGS_LOAD_ONLY>(value);
}
char const* GetDebugName(DefaultSettingsParticipationEnum value) {
    return GetName<E_DEFAULT_SETTINGS_SAVE_AND_LOAD, E_DEFAULT_SETTINGS_LOAD_ONLY>(value);
}
char const* GetDebugName(DriverDefaultsParticipationEnum value) {
    return GetName<E_DRIVER_DEFAULTS_FULL_PARTICIPATION, E_DRIVER_DEFAULTS_NO_PARTICIPATION>(value);
}
char const* GetDebugName(StockListParticipateEnum value) {
    return GetName<E_STOCK_LIST_NO_PARTICIPATION, E_STOCK_LIST_ANY_IF_PARENT_OR_PRINTER>(value);
}
char const* GetDebugName(CapabilitiesValidationPolicyEnum value) {
    return GetName<E_CAPABILITIES_NOT_VALIDATED, E_CAPABILITIES_ALL_BUT_VALUE_VALIDATED>(value);
}
char const* GetDebugName(StateOnlyFlagEnum value) {
    return GetName<E_NOT_STATE_ONLY, E_IS_STATE_ONLY>(value);
}
char const* GetDebugName(ParentTypeEnum value) {
    return GetName<E_NOT_A_PARENT, E_VRAX_XXX_CONTEXT_PARENT>(value);
}
char const* GetDebugName(XxxDefaultFlagEnum value) {
    return GetName<E_DOES_NOT_HAVE_XXX_DEFAULT, E_HAS_XXX_DEFAULT>(value);
}
char const* GetDebugName(SettingsEnum value) { return GetName<SETTINGS_ANY, SETTINGS_TEMP>(value); }
char const* GetDebugName(ImportListOfValuesActionEnum value) {
    return GetName<E_ACTION_REPLACE, E_ACTION_MERGE>(value);
}
char const* GetDebugName(SourceOfTranslatorDataEnum value) {
    return GetName<E_INTERNAL_DATA_CURRENT_VERSION, E_EXTERNAL_DATA_MAY_BE_OLD_VERSION>(value);
}
char const* GetDebugName(FeatureChangeEnum value) {
    return GetName<FEAT_CHANGE_ANY, FEAT_CHANGE_NO_MORE_FEAT_CHANGES>(value);
}
char const* GetDebugName(ObserverPriorityEnum value) {
    // Named by hand, so the range below need not reach this value; a table stretched to include it
    // would need a slot for each number in between.
    if (value == OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION) return "OBSERVER_PRIORITY_IMMEDIATE_NOTIFICATION";
    return GetName<OBSERVER_PRIORITY_LISTOFVALUES_FILTERING, OBSERVER_PRIORITY_EVENT_DELAYED>(value);
}
char const* GetDebugName(PageSizeTypeEnum value) {
    return GetName<PAGE_SIZE_TYPE_KELVO_STANDARD, PAGE_SIZE_TYPE_ANY_STANDARD_SIZE>(value);
}
char const* GetDebugName(EventEnum value) { return GetName<EVENT_ANY, EVENT_NO_MORE_EVENTS>(value); }

}  // namespace DataModelIds
}  // namespace drv
