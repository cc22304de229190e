/*
 * Turns a settings tree into a nested list of stored attributes and back. Export walks the tree
 * recursively, asks the filter about each member and converts its identifier and value. Import
 * reads the entries in order and lets visitors rebuild identifiers and values; what they answer
 * with null is skipped, and the rest goes to a SingleSettingsImportState, which keeps the current
 * path and is finished once the whole list is read. Each entry carries its own mark whether it was
 * specified, so that unspecified values survive the round trip as such.
 */
#include "datamodel/translators/attributebyteslisttranslator.h"

#include "base/exception.h"
#include "datamodel/attributes/optionvalue.h"
#include "datamodel/attributes/scalarvalues.h"
#include "datamodel/datamodeldll/settings/translatorupgradeservices.h"
#include "datamodel/dictionaries/vocabulary.h"
#include "datamodel/translators/memberpaths.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kInputTray = FeatureNamed("input-tray");
constexpr tagFeatureEnum kInputTrayNoParentDeprecated = FeatureNamed("kdrv-input-tray-no-parent-deprecated");
constexpr tagFeatureEnum kJobSheets = FeatureNamed("job-sheets");
// Import moves a boolean that is stored under "job-sheets" here, provided that the filter admits
// this feature. A value of another type stays with "job-sheets".
constexpr tagFeatureEnum kDeviceExcelFormIdFallback = FeatureNamed("kdrv-device-excel-formid-fallback");

// An identifier that was generated at run time is written by name, the others by their enum
// number, and a list item by its position. The readers below look names and numbers up again. A
// capability adds its type, cut to 16 bits, to that of its feature.
AttributeBytesId ConvertToAttributeBytesId(AttributeId const& id) {
    bool const isNew = id.IsDynamicallyGeneratedAttributeId();
    switch (id.GetAttributeIdType()) {
        case AttributeId::kFeature: {
            auto const& feature = static_cast<FeatureId const&>(id);
            if (isNew) return AttributeBytesNewFeatureId{feature.GetUniqueName()};
            return AttributeBytesFeatureId{feature.GetFeatureEnum()};
        }
        case AttributeId::kCapability: {
            auto const& capability = static_cast<CapabilityId const&>(id);
            auto const type = static_cast<std::int16_t>(capability.GetCapabilityTypeEnum());
            if (isNew) return AttributeBytesNewCapabilityId{capability.GetFeatureId().GetUniqueName(), type};
            return AttributeBytesCapabilityId{capability.GetFeatureEnum(), type};
        }
        case AttributeId::kListOfValuesItem:
            return AttributeBytesListOfValuesItemId{
                static_cast<ListOfValuesItemId const&>(id).GetItemIndex()};
        case AttributeId::kValue: {
            auto const& value = static_cast<ValueId const&>(id);
            if (isNew) return AttributeBytesNewValueId{value.GetValueName()};
            return AttributeBytesValueId{value.GetValueEnum()};
        }
    }
    // Reached by an identifier type that has no case above; such a member makes the whole export
    // fail instead of being left out.
    Throw<ExceptionInappropriateAttributeId>("AttributeBytesListTranslator::ConvertToAttributeBytesId");
}

// The type that the value reports decides which class it is cast to, so each case must name the
// class that belongs to its type.
AttributeBytesValue ConvertToAttributeBytesValue(AttributeValue const& value) {
    constexpr char const* kFunction = "AttributeBytesListTranslator::ConvertToAttributeBytes";
    switch (value.GetAttributeValueType()) {
        case AVTE_OPTION:
            return AttributeBytesOptionValue{
                ConvertToAttributeBytesId(static_cast<OptionValue const&>(value).GetValue())};
        case AVTE_INTEGER:
            return static_cast<IntegerValue const&>(value).GetValue();
        case AVTE_DIMENSION:
            return static_cast<DimensionValue const&>(value).GetValue();
        case AVTE_STRING:
            return static_cast<StringValue const&>(value).GetValue();
        case AVTE_BOOLEAN:
            return static_cast<BooleanValue const&>(value).GetValue();
        case AVTE_RANGEOFINTEGER: {
            auto const& range = static_cast<RangeOfIntegerValue const&>(value);
            return AttributeBytesRangeValue{range.GetLowerBound(), range.GetUpperBound()};
        }
        case AVTE_RANGEOFDIMENSION: {
            auto const& range = static_cast<RangeOfDimensionValue const&>(value);
            return AttributeBytesRangeOfDimensionValue{range.GetLowerBound(), range.GetUpperBound()};
        }
        case AVTE_RESOLUTION: {
            auto const& resolution = static_cast<ResolutionValue const&>(value);
            return AttributeBytesResolutionValue{resolution.GetCrossFeedValue(), resolution.GetFeedValue(),
                                                 static_cast<std::int16_t>(resolution.GetUnits())};
        }
        case AVTE_BYTES:
            return static_cast<BytesValue const&>(value).GetValue();
        case AVTE_DATETIME:
            return static_cast<DateTimeValue const&>(value).GetValue();
        case AVTE_LISTOFVALUES:
        case AVTE_LISTOFATTRIBUTES:
            // ExportAttributeList handles lists itself, because their members need paths and the
            // filter. One that gets here is a mistake of the caller, which is told apart from a
            // type that nobody knows.
            Throw<ExceptionAttributeValueTypeMismatch>(kFunction);
        default:
            Throw<ExceptionUnhandledSyntax>(kFunction);
    }
}

// The setting or item that an identifier names, or null when this version has none.
struct SettingIdReader {
    SettingIdWithContext const* path;  // of the list that it stands in; null for the choice of an option

    // The same stored number can mean two features, depending on where it stands: "input-tray"
    // stays what it is inside the media collection and becomes the deprecated one below another
    // setting. Without a path, as for an option, it isn't changed.
    std::unique_ptr<AttributeId> operator()(AttributeBytesFeatureId const& id) const {
        tagFeatureEnum feature{id.feature};
        // Trays once stood outside the media collection.
        if (path && feature == kInputTray &&
            path->GetWithoutVraxContextSettings()->GetSetting().GetFeatureEnum() != kMediaCollection)
            feature = kInputTrayNoParentDeprecated;
        return FeatureId::DoesFeatureIdExist(feature) ? std::make_unique<FeatureId>(feature) : nullptr;
    }
    std::unique_ptr<AttributeId> operator()(AttributeBytesNewFeatureId const& id) const {
        return FeatureId::DoesFeatureIdExist(id.feature) ? std::make_unique<FeatureId>(id.feature) : nullptr;
    }
    // Any index is accepted, as there is no table of items to look it up in.
    std::unique_ptr<AttributeId> operator()(AttributeBytesListOfValuesItemId const& id) const {
        return std::make_unique<ListOfValuesItemId>(id.index);
    }
    std::unique_ptr<AttributeId> operator()(AttributeBytesCapabilityId const& id) const {
        tagFeatureEnum const feature{id.feature};
        CapabilityTypeEnum const type{id.type};
        return CapabilityId::DoesCapabilityIdExist(feature, type)
                   ? std::make_unique<CapabilityId>(feature, type)
                   : nullptr;
    }
    // The name is looked up before a FeatureId is made from it. From there on it is the same as
    // for a stored number, so feature and type must also be known as a pair.
    std::unique_ptr<AttributeId> operator()(AttributeBytesNewCapabilityId const& id) const {
        if (!FeatureId::DoesFeatureIdExist(id.feature)) return nullptr;
        return (*this)(AttributeBytesCapabilityId{FeatureId(id.feature).GetFeatureEnum(), id.type});
    }
    // Takes the alternatives that have no overload of their own, such as identifiers of values,
    // which can't name a setting. The caller then skips the entry.
    std::unique_ptr<AttributeId> operator()(auto const&) const { return nullptr; }
};

// What an option is set to: a value, or a feature in lists of features.
struct OptionReader {
    SettingId const& setting;

    std::unique_ptr<AttributeId> operator()(AttributeBytesValueId const& id) const {
        tagValueEnum const value{id.value};
        return ValueId::DoesValueIdExist(value) ? std::make_unique<ValueId>(value) : nullptr;
    }
    // A value name that is unknown for this feature is created, whereas an unknown feature name or
    // value number gives null. So a value that was made at run time comes back even if nobody has
    // made it yet in this process.
    std::unique_ptr<AttributeId> operator()(AttributeBytesNewValueId const& id) const {
        FeatureId const feature(setting.GetFeatureEnum());
        return std::make_unique<ValueId>(ValueId::DoesValueIdExist(feature, id.value)
                                             ? ValueId(feature, id.value)
                                             : ValueId::CreateNewValue(feature, id.value));
    }
    // Without a path, a tray that is itself the choice keeps its feature, wherever the option
    // stands.
    std::unique_ptr<AttributeId> operator()(AttributeBytesFeatureId const& id) const {
        return SettingIdReader{nullptr}(id);
    }
    std::unique_ptr<AttributeId> operator()(AttributeBytesNewFeatureId const& id) const {
        return SettingIdReader{nullptr}(id);
    }
    std::unique_ptr<AttributeId> operator()(auto const&) const { return nullptr; }
};

// Makes the value object for each kind of stored value. Only an option can fail here, when what it
// is set to isn't known; its setting is needed to look up values by name.
struct ValueReader {
    SettingId const& setting;

    std::unique_ptr<AttributeValue> operator()(AttributeBytesOptionValue const& value) const {
        auto id = std::visit(OptionReader{setting}, value.id);
        return id ? std::make_unique<OptionValue>(std::move(id)) : nullptr;
    }
    std::unique_ptr<AttributeValue> operator()(std::int32_t value) const {
        return std::make_unique<IntegerValue>(value);
    }
    std::unique_ptr<AttributeValue> operator()(CKString const& value) const {
        return std::make_unique<StringValue>(value);
    }
    std::unique_ptr<AttributeValue> operator()(bool value) const {
        return std::make_unique<BooleanValue>(value);
    }
    std::unique_ptr<AttributeValue> operator()(AttributeBytesRangeValue const& value) const {
        return std::make_unique<RangeOfIntegerValue>(value.lower, value.upper);
    }
    std::unique_ptr<AttributeValue> operator()(AttributeBytesRangeOfDimensionValue const& value) const {
        return std::make_unique<RangeOfDimensionValue>(value.lower, value.upper);
    }
    std::unique_ptr<AttributeValue> operator()(Dimension const& value) const {
        return std::make_unique<DimensionValue>(value);
    }
    std::unique_ptr<AttributeValue> operator()(AttributeBytesResolutionValue const& value) const {
        return std::make_unique<ResolutionValue>(value.crossFeed, value.feed, value.units);
    }
    std::unique_ptr<AttributeValue> operator()(ByteBuffer const& value) const {
        return std::make_unique<BytesValue>(value);
    }
    std::unique_ptr<AttributeValue> operator()(UtcTime const& value) const {
        return std::make_unique<DateTimeValue>(value);
    }
    // std::visit needs an overload for lists too, but ImportAttributeBytesList takes them out
    // before it asks for a value.
    std::unique_ptr<AttributeValue> operator()(AttributeBytesListValue const&) const { return nullptr; }
};

bool IsListItem(AttributeId const& id) { return id.GetAttributeIdType() == AttributeId::kListOfValuesItem; }

}  // namespace

AttributeBytesRawList AttributeBytesListTranslator::ExportSettings() const {
    ExecutionContextLifetime const context({0, "AttributeBytesListTranslator::ExportSettings"});
    AttributeBytesRawList list;
    // Starts at the top with an empty path. Whether anything was specified matters only to the
    // lists in between, so the answer is dropped.
    ExportAttributeList(settings_.GetListOfAttributes(), FeatureIdWithContext(), list);
    return list;
}

// Whether any of its members is specified.
bool AttributeBytesListTranslator::ExportAttributeList(ListValue const& list,
                                                       SettingIdWithContext const& path,
                                                       AttributeBytesRawList& out) const {
    AttributeFilter const& filter = GetAttributeFilter();
    // With this scope, values that nobody has specified are written too, marked as unspecified.
    bool const isComplete = filter.GetScope() == AttributeFilter::kAllValues;
    bool isAnySpecified = false;
    MemberPaths paths(settings_, path.Clone());
    for (std::size_t i = 0; i < list.GetSize(); ++i) {
        Attribute const& member = *list.GetAttribute(i);
        AttributeId const& id = *member.GetAttributeIdPtr();
        AttributeValue const& value = *member.GetAttributeValuePtr();
        bool const isSpecified = value.IsSpecified();
        // When only specified members are wanted, an unspecified collection goes with all that is
        // in it, as its members aren't visited.
        if (!isSpecified && filter.GetScope() == AttributeFilter::kSpecifiedOnly) continue;
        // A member that gets no path is left out. The filter is asked about the path only if it
        // doesn't admit everything anyway.
        auto const* const memberPath = paths.GetMember(member.GetAttributeIdAsSharedPtr());
        if (!memberPath || (!filter.AdmitsAll() && !filter.IsSettingIncludedOnExport(*memberPath))) continue;

        if (!value.IsList()) {
            if (!isSpecified && !isComplete) continue;
            // List items are also judged by their value, since their position says nothing about
            // what they hold.
            if (IsListItem(id) && !filter.IsListItemIncluded(value)) continue;
            out.AddAttributeBytes(
                {ConvertToAttributeBytesId(id), ConvertToAttributeBytesValue(value), isSpecified});
            // Only what is specified counts for the caller. An unspecified value that is written
            // for completeness doesn't make the list around it worth writing.
            isAnySpecified |= isSpecified;
            continue;
        }
        AttributeBytesListValue members{value.GetAttributeValueType() == AVTE_LISTOFATTRIBUTES, {}};
        // The members are collected first, because whether the list itself is written depends on
        // what came out of them.
        bool const isMemberSpecified =
            ExportAttributeList(value.GetListValue(), *memberPath, members.members);
        // A printer that states an empty list says that nothing is required there, or offered. Without the
        // list, what holds elsewhere would count. And whoever reads settings clears collections that they
        // don't name.
        bool const isStatement = id.GetAttributeIdType() == AttributeId::kCapability ||
                                 (members.isListOfAttributes && isSpecified);
        // So an empty collection is written if it is specified, and an empty list of values only
        // if it belongs to a capability.
        if (members.members.IsEmpty() && !isStatement) continue;
        // An unspecified list is still written if something inside it is specified, or the members
        // would have no place. Its own mark stays unspecified: a collection with one specified
        // member goes out as unspecified around a specified one.
        if (!(isSpecified || isMemberSpecified || isComplete)) continue;
        out.AddAttributeBytes({ConvertToAttributeBytesId(id), std::move(members), isSpecified});
        isAnySpecified |= isSpecified || isMemberSpecified;
    }
    return isAnySpecified;
}

void AttributeBytesListTranslator::ImportSettings(AttributeBytesRawList const& list,
                                                  SourceOfTranslatorDataEnum source,
                                                  ImportListOfValuesActionEnum action) {
    ExecutionContextLifetime const context({0, "AttributeBytesListTranslator::ImportSettings"});
    // With notices_, the whole import runs inside ChangeInMassSet; the tree is written in the same
    // way in both cases.
    if (notices_)
        ChangeInMassSet(*notices_, [&] { ImportIntoTree(list, source, action); });
    else
        ImportIntoTree(list, source, action);
}

void AttributeBytesListTranslator::ImportIntoTree(AttributeBytesRawList const& list,
                                                  SourceOfTranslatorDataEnum source,
                                                  ImportListOfValuesActionEnum action) {
    // The upgrade services get the version attributes of the list before the first setting is
    // imported, so they are in place for whatever is asked of them on the way.
    if (auto* const upgrades = settings_.GetTranslatorUpgradeServices())
        upgrades->SetImportedDriverVersionAttributes(
            DriverVersionAttributes(AttributeBytesIndexedList(list)));
    ImportOptions options{source, action};
    // A damaged list is merged, whatever action the caller asked for, since it can't be relied on
    // to name everything that was once set.
    if (list.IsDamaged()) options = {source, E_ACTION_MERGE, true};
    SingleSettingsImportState import(settings_, GetAttributeFilter(), options);
    ImportAttributeBytesList(list, import);
    // Set up after the reading and gone before `import` is, so that it covers the changes made by
    // Finish.
    ChangesFrom const origin(ChangeOrigin::kStoredSettings, settings_.GetFeatureChangeObserverManager());
    import.Finish();
}

// Calls itself for lists, with `import` carrying the current path from one call to the next. An
// entry that can't be used is skipped alone and reading goes on with the next.
void AttributeBytesListTranslator::ImportAttributeBytesList(AttributeBytesRawList const& list,
                                                            SingleSettingsImportState& import) const {
    std::size_t position = 0;
    for (AttributeBytes attribute; list.Read(position, attribute);) {
        Attribute::IdHandle id = std::visit(SettingIdReader{&import.GetPath()}, attribute.id);
        // An unknown list is skipped with its members, as they are part of its value and aren't
        // read on their own.
        if (!id) continue;
        // Only damage brings these elsewhere, where everybody takes them for features.
        if (id->GetAttributeIdType() == AttributeId::kCapability &&
            import.GetSettings().GetSettingsInstanceId() != SETTINGS_CAPABILITIES)
            continue;
        // Must come before ValueReader, which has only null for a list.
        if (auto const* const members = std::get_if<AttributeBytesListValue>(&attribute.value)) {
            AttributeValueEnum const syntax =
                members->isListOfAttributes ? AVTE_LISTOFATTRIBUTES : AVTE_LISTOFVALUES;
            // A list that isn't opened must not be closed either, or the path would lose a step
            // that it never got. While it is open, GetPath names this list to the entries below.
            if (!import.OpenList(id, syntax, attribute.isSpecified)) continue;
            ImportAttributeBytesList(members->members, import);
            import.CloseList();
            continue;
        }
        // "job-sheets" once held what has a feature of its own now.
        if (id->IsEqual(FeatureId(kJobSheets)) && std::holds_alternative<bool>(attribute.value) &&
            GetAttributeFilter().IsSettingIncludedOnImport(FeatureIdWithContext(kDeviceExcelFormIdFallback)))
            id = Attribute::IdHandle(new FeatureId(kDeviceExcelFormIdFallback));
        // Options look up their value names by feature. An item has only an index, so the list
        // that it stands in provides the feature: item 2 of a list uses the same setting as item
        // 0.
        SettingId const& setting =
            IsListItem(*id) ? import.GetPath().GetSetting() : static_cast<SettingId const&>(*id);
        auto value = std::visit(ValueReader{setting}, attribute.value);
        // An option whose choice isn't known is skipped here, so no import of that setting is
        // asked for.
        if (!value) continue;
        // Only the unspecified ones need a change: a value that has just been made is left as it
        // is when the entry was specified.
        if (!attribute.isSpecified) value->SetIsSpecified(false);
        import.ImportNewAttribute(id, std::move(value));
    }
}

}  // namespace drv
