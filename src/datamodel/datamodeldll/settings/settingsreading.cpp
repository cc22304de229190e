// Reading a settings tree. Nothing here changes it, or makes a setting that is missing.
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/datamodeldll/settings/featurepolicies.h"
#include "datamodel/datamodeldll/settings/settings.h"

namespace drv {

namespace {

// Looks up the attribute at a path and hands out what its value holds, or facts about it. The
// typed getters go through one of two templates, Read for a single value and ReadList for a list;
// both check the syntax before they cast, as the casts themselves check nothing. A value of
// another class is answered like a missing one, with kReadNotFound, and the getter's outputs then
// keep what the caller had in them. Whether a value counts as specified depends on its parents,
// too: the lookup notes that in isParentUnspecified, and GetReadStatus weighs it with the value's
// own flag.
bool HoldsValueId(AttributeValue const& value) {
    return value.GetAttributeValueType() == AVTE_OPTION &&
           static_cast<OptionValue const&>(value).GetValue().GetAttributeIdType() == AttributeId::kValue;
}

}  // namespace

// Hands a value of that class to `take`.
template <class Value, class Take>
ReadStatus Settings::Read(SettingIdWithContext const& path, Take take) const {
    bool isParentUnspecified = false;
    Attribute const* const found = FindItem(path, isParentUnspecified);
    if (!found) return kReadNotFound;
    AttributeValue const& value = *found->GetAttributeValuePtr();
    // The static_cast below relies on this. A string read through GetIntegerValue ends here, and
    // `take` does not run.
    if (value.GetAttributeValueType() != Value::kSyntax) return kReadNotFound;
    take(static_cast<Value const&>(value));
    return GetReadStatus(value, isParentUnspecified);
}

// Read checks only that the value is an option, but an option can also name a feature, and then
// there is no ValueId to cast to. So the lambda checks the kind of id, and the status that Read
// found is dropped when it doesn't fit. If nothing is found, the lambda never runs and isValueId
// stays false.
ReadStatus Settings::GetOptionValue(SettingIdWithContext const& path, ValueId& value) const {
    bool isValueId = false;
    ReadStatus const status = Read<OptionValue>(path, [&](OptionValue const& found) {
        isValueId = HoldsValueId(found);
        if (isValueId) value = found.GetValueIdValueStaticCast();
    });
    return isValueId ? status : kReadNotFound;
}
ReadStatus Settings::GetIntegerValue(SettingIdWithContext const& path, std::int32_t& value) const {
    return Read<IntegerValue>(path, [&](auto const& found) { value = found.GetValue(); });
}
ReadStatus Settings::GetDimensionValue(SettingIdWithContext const& path, Dimension& value) const {
    return Read<DimensionValue>(path, [&](auto const& found) { value = found.GetValue(); });
}
ReadStatus Settings::GetStringValue(SettingIdWithContext const& path, CKString& value) const {
    return Read<StringValue>(path, [&](auto const& found) { value = found.GetValue(); });
}
ReadStatus Settings::GetBooleanValue(SettingIdWithContext const& path, bool& value) const {
    return Read<BooleanValue>(path, [&](auto const& found) { value = found.GetValue(); });
}
ReadStatus Settings::GetRangeOfIntegerValue(SettingIdWithContext const& path, std::int32_t& lower,
                                            std::int32_t& upper) const {
    // GetValue gives both bounds at once, and std::tie spreads them over the two outputs.
    return Read<RangeOfIntegerValue>(path,
                                     [&](auto const& found) { std::tie(lower, upper) = found.GetValue(); });
}
ReadStatus Settings::GetRangeOfDimensionValue(SettingIdWithContext const& path, Dimension& lower,
                                              Dimension& upper) const {
    return Read<RangeOfDimensionValue>(path,
                                       [&](auto const& found) { std::tie(lower, upper) = found.GetValue(); });
}
ReadStatus Settings::GetResolutionValue(SettingIdWithContext const& path, std::int32_t& crossFeed,
                                        std::int32_t& feed, std::int32_t& units) const {
    return Read<ResolutionValue>(path, [&](auto const& found) {
        crossFeed = found.GetCrossFeedValue();
        feed = found.GetFeedValue();
        units = found.GetUnits();
    });
}
ReadStatus Settings::GetBytesValue(SettingIdWithContext const& path, ByteBuffer& value) const {
    return Read<BytesValue>(path, [&](auto const& found) { value = found.GetValue(); });
}
ReadStatus Settings::GetDateTimeValue(SettingIdWithContext const& path, UtcTime& value) const {
    return Read<DateTimeValue>(path, [&](auto const& found) { value = found.GetValue(); });
}

// The list at the path, if it holds nothing but items of that class.
template <class Value, class Item, class Get>
ReadStatus Settings::ReadList(SettingIdWithContext const& path, std::vector<Item>& items, Get get) const {
    ReadStatus status;
    ListOfValues const* const list = FindListOfValues(path, status);
    // Covers the items as well as the list, so the loop can cast each of them without another
    // check.
    if (!list || !list->IsValidSyntax(Value::kSyntax)) return kReadNotFound;
    // Collected apart and swapped in at the end, so that the caller's vector is replaced as a
    // whole, never appended to or left half filled.
    std::vector<Item> found;
    found.reserve(list->GetSize());
    for (std::size_t i = 0; i < list->GetSize(); ++i)
        found.push_back(get(static_cast<Value const&>(*list->GetAttributeValueByIndex(i))));
    items.swap(found);
    return status;
}

// Whether all items name values is known only after ReadList has gone through them and filled its
// vector, so it gets a local one. With three items of which the second names a feature, `found`
// ends up with one real id and two empty ones; it is thrown away, and `values` stays as it was.
ReadStatus Settings::GetOptionValues(SettingIdWithContext const& path, std::vector<ValueId>& values) const {
    std::vector<ValueId> found;
    bool areValueIds = true;
    ReadStatus const status = ReadList<OptionValue>(path, found, [&](OptionValue const& item) {
        // Once false, this stays false, so no later item is cast either.
        areValueIds &= HoldsValueId(item);
        return areValueIds ? item.GetValueIdValueStaticCast() : ValueId();
    });
    if (status == kReadNotFound || !areValueIds) return kReadNotFound;
    values.swap(found);
    return status;
}
ReadStatus Settings::GetStringValues(SettingIdWithContext const& path, std::vector<CKString>& values) const {
    return ReadList<StringValue>(path, values, [](auto const& item) { return item.GetValue(); });
}
ReadStatus Settings::GetResolutionValues(SettingIdWithContext const& path,
                                         std::vector<Resolution>& values) const {
    return ReadList<ResolutionValue>(path, values, [](auto const& item) {
        return Resolution(item.GetCrossFeedValue(), item.GetFeedValue(), item.GetUnits());
    });
}
ReadStatus Settings::GetRangeOfIntegerValues(SettingIdWithContext const& path,
                                             std::vector<RangeOfInteger>& values) const {
    return ReadList<RangeOfIntegerValue>(path, values, [](auto const& item) {
        return RangeOfInteger(item.GetLowerBound(), item.GetUpperBound());
    });
}

// Takes a list with items of whatever class, as there is no syntax check like that in ReadList.
// When no list is found, `list` is left alone and the status is passed on as FindListOfValues set
// it.
ReadStatus Settings::GetListOfValuesSettingsReference(SettingIdWithContext const& path,
                                                      ListOfValuesSettingsReference& list) const {
    ReadStatus status;
    if (auto const* const found = FindListOfValues(path, status)) list = ListOfValuesSettingsReference(found);
    return status;
}
ReadStatus Settings::GetListOfFeaturesSettingsReference(SettingIdWithContext const& path,
                                                        ListOfFeaturesSettingsReference& list) const {
    ReadStatus status;
    if (auto* const found = FindListOfValues(path, status))
        list = ListOfFeaturesSettingsReference(*this, path, found);
    return status;
}

// The caller owns the copy. Unlike the typed getters, this takes a value of whatever class, and
// also one that is unspecified: CopySetting decides for itself what to do with those. `status` may
// be null; a null result goes with kReadNotFound.
std::unique_ptr<AttributeValue> Settings::CloneAttributeValue(SettingIdWithContext const& path,
                                                              ReadStatus* status) const {
    bool isParentUnspecified = false;
    Attribute const* const found = FindAttribute(path, isParentUnspecified);
    if (status)
        *status = found ? GetReadStatus(*found->GetAttributeValuePtr(), isParentUnspecified) : kReadNotFound;
    return found ? found->GetAttributeValuePtr()->Clone() : nullptr;
}

// A missing setting counts as unspecified, and so does one that GetReadStatus finds unspecified
// because of its parents. Exists is the one to ask whether anything is stored at all.
bool Settings::IsSpecified(SettingIdWithContext const& path) const {
    bool isParentUnspecified = false;
    Attribute const* const found = FindAttribute(path, isParentUnspecified);
    return found && GetReadStatus(*found->GetAttributeValuePtr(), isParentUnspecified) == kReadSpecified;
}

bool Settings::Exists(SettingIdWithContext const& path) const {
    bool unused = false;
    return FindAttribute(path, unused) != nullptr;
}

// Zero can mean an empty list or none at all.
std::size_t Settings::GetNumberOfListItems(SettingIdWithContext const& path) const {
    ListValue const* const list = FindListValue(path);
    return list ? list->GetSize() : 0;
}

std::vector<SharedPtr<SettingIdWithContext>> Settings::GetListItemSettingIds(
    SettingIdWithContext const& path) const {
    std::vector<SharedPtr<SettingIdWithContext>> settings;
    ListValue const* const list = FindListValue(path);
    // Testing `list` in the condition makes a missing list give an empty result.
    for (std::size_t i = 0; list && i < list->GetSize(); ++i)
        settings.push_back(CreateChildSettingId(path, *list->GetAttribute(i)->GetAttributeIdPtr(), true));
    return settings;
}

// Two settings that are not specified are equal whatever they hold, and a missing one is among
// these: an unspecified 3 equals a missing setting, but a specified 3 differs from an unspecified
// 3.
bool Settings::AreSettingValuesEqual(SettingIdWithContext const& left, SettingIdWithContext const& right,
                                     SettingIds const& ignored) const {
    bool const isSpecified = IsSpecified(left);
    if (isSpecified != IsSpecified(right)) return false;
    if (!isSpecified) return true;
    bool unused = false;
    // Neither lookup can give null here, since IsSpecified has just found both attributes.
    AttributeValue const& value = *FindAttribute(left, unused)->GetAttributeValuePtr();
    AttributeValue const& other = *FindAttribute(right, unused)->GetAttributeValuePtr();
    return value.IsList() ? value.GetListValue().IsEqualIgnoringAttributes(other, ignored, true)
                          : value.IsEqual(other);
}

// Adds the paths of all members at every depth, each list before what stands in it. Unspecified
// members are included; `path` itself is not, and what `settings` already holds stays.
void Settings::CollectSettingIds(SettingIdWithContext const& path, ListValue const& list,
                                 SetOfSettingIds& settings) const {
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        Attribute const& member = *list.GetAttribute(i);
        SharedPtr<SettingIdWithContext> const memberPath =
            CreateChildSettingId(path, *member.GetAttributeIdPtr(), true);
        settings.InsertSetting(memberPath);
        AttributeValue const& value = *member.GetAttributeValuePtr();
        if (value.IsList()) CollectSettingIds(*memberPath, value.GetListValue(), settings);
    }
}

namespace {

using Elements = SettingIdWithContext::Elements;

// `attribute` is what the first `position` elements of the path have led to. A list of values is
// entered without using up an element when the path doesn't name an item, so one path can give
// several values: if its first element leads to a list of three collections and its second names a
// member that each of them has, the list passes position 1 on to all three, and three values are
// collected.
void CollectValuesBelow(Attribute const& attribute, Elements const& path, std::size_t position,
                        Settings::Values& values) {
    AttributeValue const& value = *attribute.GetAttributeValuePtr();
    bool const isListOfValues = value.GetAttributeValueType() == AVTE_LISTOFVALUES;
    bool const isAtEnd = position == path.size();
    bool const isItem = !isAtEnd && path[position]->GetAttributeIdType() == AttributeId::kListOfValuesItem;
    if (isListOfValues && !isItem) {
        ListValue const& list = value.GetListValue();
        // A path that ends at a list stands for its first item, which is also where SetValueHelper
        // puts a lone value. A list of four gives one value here, an empty one none.
        std::size_t const count = isAtEnd ? std::min<std::size_t>(list.GetSize(), 1) : list.GetSize();
        for (std::size_t i = 0; i < count; ++i)
            CollectValuesBelow(*list.GetAttribute(i), path, position, values);
    } else if (isAtEnd) {
        values.insert(value.Clone());
    } else if (isItem && !isListOfValues) {
        // The path names an item, but the value stands there without a list. The element is
        // skipped, whatever its index, and the search goes on with the same attribute.
        CollectValuesBelow(attribute, path, position + 1, values);
    } else if (value.IsList()) {
        // Also picks the item out of a list of values when the path names one. Where the member is
        // missing, this branch of the search ends and adds nothing.
        if (auto const* const member = value.GetListValue().GetAttribute(*path[position]))
            CollectValuesBelow(*member, path, position + 1, values);
    }
}

}  // namespace

// Specified and unspecified values are collected alike, as copies. No match leaves `values` empty.
void Settings::CollectValues(SettingIdWithContext const& path, Values& values) const {
    values.clear();
    CollectValuesBelow(root_, path.GetElements(), 0, values);
}

// The set is emptied first, so it stays empty when the collection is missing, is not a list of
// attributes or is not specified in effect.
void Settings::GetSpecifiedStatusFeatures(SettingIdWithContext const& path, FeatureIdSet& features) const {
    features.clear();
    bool isParentUnspecified = false;
    Attribute const* const found = FindItem(path, isParentUnspecified);
    if (!found) return;
    AttributeValue const& value = *found->GetAttributeValuePtr();
    if (value.GetAttributeValueType() != AVTE_LISTOFATTRIBUTES ||
        GetReadStatus(value, isParentUnspecified) != kReadSpecified)
        return;
    ListValue const& members = value.GetListValue();
    for (std::size_t i = 0; i < members.GetSize(); ++i) {
        Attribute const& member = *members.GetAttribute(i);
        AttributeId const& id = *member.GetAttributeIdPtr();
        // The member's own flag is enough here, because the collection around it has already
        // proved to be specified, parents included.
        if (id.GetAttributeIdType() != AttributeId::kFeature || !member.GetAttributeValuePtr()->IsSpecified())
            continue;
        auto const& feature = static_cast<FeatureId const&>(id);
        // The set gets a copy of the id, so it doesn't point into the tree.
        if (GetFeaturePolicies().IsStatusFeature(feature))
            features.insert(MakeShared<FeatureId const>(feature));
    }
}

// Adds to the set without clearing it, so that several lists can be gathered in one. Items that
// are not options, and options that name a value, are passed over.
void Settings::GetFeatureIds(ListOfValues const& list, FeatureIdSet& features) {
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        AttributeValue const& item = *list.GetAttributeValueByIndex(i);
        if (item.GetAttributeValueType() != AVTE_OPTION) continue;
        auto const& option = static_cast<OptionValue const&>(item);
        if (option.GetValue().GetAttributeIdType() == AttributeId::kFeature)
            features.insert(option.GetFeatureIdValueAsSharedPtr(SHARED_PTR_STATIC_CAST));
    }
}

}  // namespace drv
