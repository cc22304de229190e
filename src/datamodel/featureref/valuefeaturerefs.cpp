/*
 * Reads, writes and looks up defaults for settings with a plain value, written once as a template
 * and made concrete by the instantiations near the end. A read asks the settings tree through
 * Access and turns to the default when the tree doesn't find the setting. A default is looked for
 * among the stored defaults first, then among what the capabilities offer. A write runs inside
 * ChangeSettings and afterwards marks the collections around the setting as specified where they
 * were put aside. The overloads of Take and GetFirstChoice are chosen by the number and types of a
 * value's parts.
 */
#include "datamodel/featureref/valuefeaturerefs.h"

#include <functional>
#include <tuple>

#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/featureref/featurerefsupport.h"

namespace drv {

namespace {

// How a settings tree reads and writes each kind of value.
template <auto kReadValue, auto kWriteValue>
struct By {
    // std::invoke calls either one with the tree first, then the path and the parts, so a pointer
    // to a member and a lambda serve alike.
    static constexpr auto kRead = kReadValue;
    static constexpr auto kWrite = kWriteValue;
};
// SetOptionValue can also be given a flag as third argument. The lambda settles on the call with
// two, which a plain pointer to the member could not do, and without captures it may stand as a
// template argument.
constexpr auto kWriteOption = [](Settings& tree, FeatureIdWithContext const& path, ValueId const& value) {
    tree.SetOptionValue(path, value);
};

// Left without a definition, so that a kind of value with no specialisation below fails to
// compile.
template <class Value>
struct Access;
template <>
struct Access<BooleanValue> : By<&Settings::GetBooleanValue, &Settings::SetBooleanValue> {};
template <>
struct Access<BytesValue> : By<&Settings::GetBytesValue, &Settings::SetBytesValue> {};
template <>
struct Access<DateTimeValue> : By<&Settings::GetDateTimeValue, &Settings::SetDateTimeValue> {};
template <>
struct Access<DimensionValue> : By<&Settings::GetDimensionValue, &Settings::SetDimensionValue> {};
template <>
struct Access<IntegerValue> : By<&Settings::GetIntegerValue, &Settings::SetIntegerValue> {};
template <>
struct Access<OptionValue> : By<&Settings::GetOptionValue, kWriteOption> {};
template <>
struct Access<RangeOfIntegerValue>
    : By<&Settings::GetRangeOfIntegerValue, &Settings::SetRangeOfIntegerValue> {};
template <>
struct Access<RangeOfDimensionValue>
    : By<&Settings::GetRangeOfDimensionValue, &Settings::SetRangeOfDimensionValue> {};
template <>
struct Access<ResolutionValue> : By<&Settings::GetResolutionValue, &Settings::SetResolutionValue> {};
template <>
struct Access<StringValue> : By<&Settings::GetStringValue, &Settings::SetStringValue> {};

// Taking a value apart.
void Take(auto const& value, auto& content) { content = value.GetValue(); }
// Being no template, this one wins over the general one with two parameters.
void Take(OptionValue const& value, ValueId& id) { id = value.GetValueIdValue(); }
// For ranges: GetValue yields both bounds at once, and std::tie spreads them over the two parts.
void Take(auto const& value, auto& lower, auto& upper) { std::tie(lower, upper) = value.GetValue(); }
void Take(ResolutionValue const& value, std::int32_t& crossFeed, std::int32_t& feed, std::int32_t& units) {
    crossFeed = value.GetCrossFeedValue();
    feed = value.GetFeedValue();
    units = value.GetUnits();
}

// Of these settings, the default of a whole list counts for its first item.
template <class Value>
constexpr bool kIsFirstItemTaken =
    std::is_same_v<Value, IntegerValue> || std::is_same_v<Value, RangeOfIntegerValue> ||
    std::is_same_v<Value, OptionValue>;

// The first value that the printer offers. Without one, and for other kinds of settings, nothing happens.
using Capabilities = ICapabilitiesIntegrator;
using Path = FeatureIdWithContext;

// Chosen for truth values, bytes, times and strings, for which no overload below fits better. The
// parts keep what the caller put there.
void GetFirstChoice(Capabilities const&, Path const&, auto&...) {}
void GetFirstChoice(Capabilities const& capabilities, Path const& path, std::int32_t& value) {
    // 0 is preferred where the span holds it, otherwise the lowest value counts: a span from -10
    // to 10 gives 0, one from 5 to 20 gives 5.
    RangeOfInteger const range = GetSpan(GetSupportedRanges(capabilities, path));
    value = range.IsInRange(0) ? 0 : range.GetLowerBound();
}
void GetFirstChoice(Capabilities const& capabilities, Path const& path, std::int32_t& lower,
                    std::int32_t& upper) {
    // Both bounds come from the same range, with no preference for 0 as for a single integer. The
    // range is copied, so it doesn't depend on the list after this line.
    RangeOfInteger const range = GetSupportedRanges(capabilities, path).front();
    lower = range.GetLowerBound();
    upper = range.GetUpperBound();
}
void GetFirstChoice(Capabilities const& capabilities, Path const& path, Dimension& lower, Dimension& upper) {
    RangeOfDimension range;
    capabilities.GetDimensionRange(path, range);
    lower = range.GetLowerBound();
    upper = range.GetUpperBound();
}
void GetFirstChoice(Capabilities const& capabilities, Path const& path, Dimension& value) {
    RangeOfDimension range;
    capabilities.GetDimensionRange(path, range);
    // As for a single integer: a default-constructed length wins if it is in range, otherwise the
    // lower bound.
    value = range.IsInRange(Dimension()) ? Dimension() : range.GetLowerBound();
}
void GetFirstChoice(Capabilities const& capabilities, Path const& path, ValueId& value) {
    ListOfValuesSettingsReference values;
    capabilities.GetSupportedValues(path, values);
    // With an empty list the id stays as GetDefaultValue has reset it.
    if (values.GetSize() > 0) value = values.GetValue(values.GetIterator());
}
void GetFirstChoice(Capabilities const& capabilities, Path const& path, std::int32_t& crossFeed,
                    std::int32_t& feed, std::int32_t& units) {
    std::vector<Resolution> resolutions;
    capabilities.GetResolutions(path, resolutions);
    if (resolutions.empty()) return;
    crossFeed = resolutions.front().GetCrossFeedValue();
    feed = resolutions.front().GetFeedValue();
    units = resolutions.front().GetUnits();
}

// A preset, a ticket or a state puts collections aside that it doesn't name. What is written into one then
// must count, as in one that the write makes. Paper, pages and drafts are brought back by those who see to
// them.
void BringBackCollections(Settings& settings, Path const& path) {
    // A path of one element has no collection around it, and a path that already counts needs
    // nothing. Settings other than the current ones are left alone.
    auto const& elements = path.GetElements();
    if (elements.size() < 2 || settings.IsSpecified(path) ||
        settings.GetSettingsInstanceId() != SETTINGS_CURRENT || path.Contains(FeatureId(kMediaCollection)) ||
        IsOfPages(path) || settings.GetFeaturePolicies().IsDraft(static_cast<FeatureId const&>(*elements[0])))
        return;
    // The path doesn't count at this point, so the value is asked for its own flag. Where that is
    // set, something around the value holds it back.
    auto const value = settings.CloneAttributeValue(path);
    // A choice was taken away, or a secret.
    if (!value || !value->IsSpecified() || value->GetAsVraxString().IsEmpty()) return;
    // The path grows from the outside in and stops short of the setting itself: for elements a, b
    // and c, first a and then a with b are marked if they aren't specified, and c is left as
    // written.
    Path around;
    for (std::size_t i = 0; i + 1 < elements.size(); ++i)
        if (!settings.IsSpecified(around.SetEnd(i, elements[i]))) settings.SetIsSpecified(around, true);
}

}  // namespace

// The kind that belongs to Value goes to the base class, so the handle's class and the kind it
// claims can't drift apart.
template <class Ref, class Value, class Node, class... Parts>
ValueFeatureRef<Ref, Value, Node, Parts...>::ValueFeatureRef(FeatureRefComponents const& components,
                                                             FeatureIdWithContext const& path)
    : FeatureRef(components, path, GetKind(Value::kSyntax)) {}

template <class Ref, class Value, class Node, class... Parts>
bool ValueFeatureRef<Ref, Value, Node, Parts...>::GetValue(Parts&... value) const {
    Settings const& settings = GetFeatureRefComponents().settings;
    ReadStatus const status =
        std::invoke(Access<Value>::kRead, settings, GetFeatureIdWithContextRef(), value...);
    // Only a missing setting gets the default. A stored but unspecified value is kept, and both
    // cases return false, even if the default itself is specified.
    if (status == kReadNotFound) GetDefaultValue(value...);
    return status == kReadSpecified;
}

template <class Ref, class Value, class Node, class... Parts>
void ValueFeatureRef<Ref, Value, Node, Parts...>::SetValue(Parts const&... value) {
    // Both steps belong to one change. The write comes first, because BringBackCollections looks
    // at the value as it then stands in the tree.
    ChangeSettings(GetFeatureRefComponents(), [&](Settings& settings) {
        std::invoke(Access<Value>::kWrite, settings, GetFeatureIdWithContextRef(), value...);
        BringBackCollections(settings, GetFeatureIdWithContextRef());
    });
}

template <class Ref, class Value, class Node, class... Parts>
bool ValueFeatureRef<Ref, Value, Node, Parts...>::GetDefaultValue(Parts&... value) const {
    ((value = Parts()), ...);
    // The parts were reset before this, so callers may pass uninitialised variables, and nothing
    // old shows through when no default is found. Only kNone leads on to the capabilities; after
    // kOfOtherKind the parts stay reset.
    Default const found = FindDefault(value...);
    if (found == kNone) {
        Capabilities const& capabilities = GetFeatureRefComponents().capabilities;
        // The capabilities are asked about the path without its context settings, unlike the
        // defaults, which get the full path.
        auto const path = GetFeatureIdWithContextRef().GetFeatureWithoutVraxContextSettings();
        if (capabilities.IsSupported(*path)) GetFirstChoice(capabilities, *path, value...);
    }
    // A first choice taken from the capabilities is reported as unspecified.
    return found == kSpecifiedDefault;
}

template <class Ref, class Value, class Node, class... Parts>
typename ValueFeatureRef<Ref, Value, Node, Parts...>::Default
ValueFeatureRef<Ref, Value, Node, Parts...>::FindDefault(Parts&... value) const {
    auto const found =
        GetFeatureRefComponents().defaults.GetFeatureDefaultAttributeValue(GetFeatureIdWithContextRef());
    if (!found) return kNone;
    // This points into what `found` owns, or to an item of it, so `found` has to outlive it.
    AttributeValue const* held = found.get();
    // A default list of 3 and 5 gives 3 for an integer. An empty list counts as no default, so the
    // capabilities are asked.
    if (kIsFirstItemTaken<Value> && found->GetAttributeValueType() == AVTE_LISTOFVALUES) {
        auto const& list = static_cast<ListOfValues const&>(*found);
        if (list.IsEmpty()) return kNone;
        held = list.GetAttributeValueByIndex(0);
    }
    // This check is what makes the cast below valid. For the kinds that may take a first item a
    // mismatch counts as no default; for the others it also keeps the capabilities from being
    // asked.
    if (held->GetAttributeValueType() != Value::kSyntax)
        return kIsFirstItemTaken<Value> ? kNone : kOfOtherKind;
    Take(static_cast<Value const&>(*held), value...);
    // An item counts only if the list around it is specified as well. Without a list, both are the
    // same value.
    return found->IsSpecified() && held->IsSpecified() ? kSpecifiedDefault : kUnspecifiedDefault;
}

template <class Ref, class Value, class Node, class... Parts>
std::unique_ptr<AttributeValue> ValueFeatureRef<Ref, Value, Node, Parts...>::GetDefaultAttributeValue()
    const {
    // The tuple holds as many parts as the kind has, so one body serves a single integer as well
    // as a resolution with three. The flag is set afterwards and tells a specified default from a
    // mere first choice.
    std::tuple<Parts...> parts;
    bool const isSpecified = std::apply([&](auto&... part) { return GetDefaultValue(part...); }, parts);
    auto value = std::apply([](auto const&... part) { return std::make_unique<Value>(part...); }, parts);
    value->SetIsSpecified(isSpecified);
    return value;
}

template <class Ref, class Value, class Node, class... Parts>
Node ValueFeatureRef<Ref, Value, Node, Parts...>::MakeNode() const {
    return MakeCapabilitiesNode<Node>(GetFeatureRefComponents(), GetFeatureIdWithContextRef());
}

template <class Ref, class Value, class Node, class... Parts>
FeatureRefEnum ValueFeatureRef<Ref, Value, Node, Parts...>::GetFeatureRefType() const {
    return GetKind(Value::kSyntax);
}

// The member templates are defined only in this file, so each base class used by a handle needs
// its line here. A new kind also needs an Access specialisation, and parts that fit a Take
// overload and the constructor of its value.
template class ValueFeatureRef<BooleanFeatureRef, BooleanValue, BooleanCapability, bool>;
template class ValueFeatureRef<BytesFeatureRef, BytesValue, StringCapability, ByteBuffer>;
template class ValueFeatureRef<DateTimeFeatureRef, DateTimeValue, BooleanCapability, UtcTime>;
template class ValueFeatureRef<DimensionFeatureRef, DimensionValue, RangeOfDimensionCapability, Dimension>;
template class ValueFeatureRef<IntegerFeatureRef, IntegerValue, RangeCapability, std::int32_t>;
template class ValueFeatureRef<OptionFeatureRef, OptionValue, OptionCapability, ValueId>;
template class ValueFeatureRef<RangeFeatureRef, RangeOfIntegerValue, RangeCapability, std::int32_t,
                               std::int32_t>;
template class ValueFeatureRef<RangeOfDimensionFeatureRef, RangeOfDimensionValue, RangeOfDimensionCapability,
                               Dimension, Dimension>;
template class ValueFeatureRef<ResolutionFeatureRef, ResolutionValue, ResolutionCapability, std::int32_t,
                               std::int32_t, std::int32_t>;
template class ValueFeatureRef<StringFeatureRef, StringValue, StringCapability, CKString>;

bool IntegerFeatureRef::GetDimensionValue(Dimension& value) const {
    std::int32_t micrometres;
    bool const isSpecified = GetValue(micrometres);
    value = Dimension(micrometres, kMicrometre);
    return isSpecified;
}
bool IntegerFeatureRef::GetDefaultDimensionValue(Dimension& value) const {
    std::int32_t micrometres;
    bool const isSpecified = GetDefaultValue(micrometres);
    value = Dimension(micrometres, kMicrometre);
    return isSpecified;
}
// The length is stored as a whole number of micrometres: 210 mm is written as 210000.
void IntegerFeatureRef::SetDimensionValue(Dimension const& value) {
    SetValue(Number(value.GetDoubleValue(kMicrometre)).GetIntValue());
}

ValueId OptionFeatureRef::GetValue() const {
    ValueId value;
    // The tree is asked directly, because the inherited GetValue would fill in the default for a
    // missing setting.
    Settings const& settings = GetFeatureRefComponents().settings;
    bool const isSpecified = settings.GetOptionValue(GetFeatureIdWithContextRef(), value) == kReadSpecified;
    return isSpecified ? value : ValueId();
}
ValueId OptionFeatureRef::GetDefaultValue() const {
    ValueId value;
    // The result is ignored on purpose of the return value alone: an unspecified default is
    // returned too, and without one the id stays as constructed. The capabilities aren't asked, as
    // they would be by the inherited GetDefaultValue.
    FindDefault(value);
    return value;
}
void OptionFeatureRef::SetValue(ValueId const& value, bool isSpecified) {
    ChangeSettings(GetFeatureRefComponents(), [&](Settings& settings) {
        settings.SetOptionValue(GetFeatureIdWithContextRef(), value, isSpecified);
        // A value written as unspecified ends the work in there early, so collections that were
        // put aside stay so.
        BringBackCollections(settings, GetFeatureIdWithContextRef());
    });
}
ValueId OptionFeatureRef::SetValue(CKString const& name, bool isSpecified) {
    // The name is resolved for this very feature, and the id is returned so that the caller
    // needn't look it up again.
    ValueId const value = ValueId::GetValueIdForStringValue(GetFeatureIdRef(), name);
    SetValue(value, isSpecified);
    return value;
}

bool ResolutionFeatureRef::GetValue(Resolution& value) const {
    std::int32_t crossFeed, feed, units;
    bool const isSpecified = GetValue(crossFeed, feed, units);
    value = Resolution(crossFeed, feed, units);
    return isSpecified;
}
bool ResolutionFeatureRef::GetDefaultValue(Resolution& value) const {
    std::int32_t crossFeed, feed, units;
    // The inherited method resets all three numbers before it looks for a default, so they needn't
    // be initialised here.
    bool const isSpecified = GetDefaultValue(crossFeed, feed, units);
    value = Resolution(crossFeed, feed, units);
    return isSpecified;
}
void ResolutionFeatureRef::SetValue(Resolution const& value) {
    SetValue(value.GetCrossFeedValue(), value.GetFeedValue(), value.GetUnits());
}

}  // namespace drv
