// Finding the place that a path names, and making it.
#include "base/exception.h"
#include "datamodel/attributes/attributevaluefactory.h"
#include "datamodel/attributes/nestedattributeid.h"
#include "datamodel/datamodeldll/settings/settings.h"
#include "datamodel/dictionaries/vocabulary.h"

namespace drv {

namespace {

constexpr tagFeatureEnum kMediaCollectionContext = FeatureNamed("media-col-context");

bool IsJobFeature(AttributeId const& id) {
    return id.GetAttributeIdType() == AttributeId::kFeature &&
           static_cast<FeatureId const&>(id).GetFeatureEnum() == kJobFeature;
}

bool IsListOfValues(Attribute const& attribute) {
    return attribute.GetAttributeValuePtr()->GetAttributeValueType() == AVTE_LISTOFVALUES;
}

Attribute const* FindMember(Attribute const& parent, AttributeId const& id, bool& isParentUnspecified) {
    AttributeValue const& value = *parent.GetAttributeValuePtr();
    if (!value.IsList()) return nullptr;
    isParentUnspecified |= !value.IsSpecified();
    return static_cast<ListValue const&>(value).GetAttribute(id);
}

}  // namespace

// Every element names a member of what stands before it.
Attribute const* Settings::FindAttribute(SettingIdWithContext const& path, bool& isParentUnspecified) const {
    Attribute const* found = &root_;
    for (auto const& element : path.GetElements()) {
        Attribute const* parent = found;
        bool const isItem = element->GetAttributeIdType() == AttributeId::kListOfValuesItem;
        if (IsListOfValues(*parent) != isItem) {
            if (isItem) continue;  // the number says nothing about what is no list
            parent = FindMember(*parent, ListOfValuesItemId(0), isParentUnspecified);
            if (!parent) return nullptr;
        }
        found = FindMember(*parent, *element, isParentUnspecified);
        if (!found && parent == &root_ && IsJobFeature(*element)) found = parent;
        if (!found) return nullptr;
    }
    return found;
}

// As FindAttribute, but a list without an item stands for its first one.
Attribute const* Settings::FindItem(SettingIdWithContext const& path, bool& isParentUnspecified) const {
    Attribute const* const found = FindAttribute(path, isParentUnspecified);
    if (!found || !IsListOfValues(*found)) return found;
    return FindMember(*found, ListOfValuesItemId(0), isParentUnspecified);
}

ListValue const* Settings::FindListValue(SettingIdWithContext const& path) const {
    bool isParentUnspecified = false;
    Attribute const* const found = FindAttribute(path, isParentUnspecified);
    return found && found->GetAttributeValuePtr()->IsList() ? &found->GetAttributeValuePtr()->GetListValue()
                                                            : nullptr;
}

ListOfValues* Settings::FindListOfValues(SettingIdWithContext const& path, ReadStatus& status) const {
    bool isParentUnspecified = false;
    Attribute const* const found = FindAttribute(path, isParentUnspecified);
    status = kReadNotFound;
    if (!found || !IsListOfValues(*found)) return nullptr;
    AttributeValue& value = *found->GetAttributeValueAsSharedPtr();
    status = GetReadStatus(value, isParentUnspecified);
    return static_cast<ListOfValues*>(&value);
}

// The list that will hold the leaf of the path: the collection above, or the leaf's own list when the path
// names an item of it.
ListValue& Settings::CreateParentLists(SettingIdWithContext const& path, NewList& newList) {
    SharedPtr<ListOfValuesItemId> item;
    SettingId const& leaf = path.GetSetting(item);
    if (!IsCreationAllowed())
        Throw<ExceptionFeatureNotFound>("Settings::CreateParentLists", "there is no " + leaf.GetUniqueName());
    ListValue& level = GetOrCreateLevel(*path.GetSettingParent(), newList);
    NestedAttributeId::Way way;
    ListValue& list = leaf.GetNestedAttributeId().GetOrCreateParentListValue(level, item.Get(), false, way);
    if (way.isContainerCreated && !newList) newList = path.GetWithoutLeafListOfValuesItemId(item);
    return list;
}

// The members of a collection, or of an item of a list of collections.
ListValue& Settings::GetOrCreateLevel(SettingIdWithContext const& path, NewList& newList) {
    SharedPtr<ListOfValuesItemId> item;
    SettingId const& setting = path.GetSetting(item);
    if (IsJobFeature(setting)) return GetListOfAttributes();
    if (!setting.IsValidSyntax(AVTE_LISTOFATTRIBUTES))
        Throw<ExceptionFeatureNotFound>("Settings::CreateParentLists",
                                        setting.GetUniqueName() + " is no collection");

    ListValue& start = GetOrCreateLevel(*path.GetSettingParent(), newList);
    NestedAttributeId::Way way;
    Attribute& level =
        setting.GetNestedAttributeId().GetOrCreateAttribute(start, item.Get(), AVTE_LISTOFATTRIBUTES, way);
    ListValue& members = level.GetAttributeValuePtr()->GetListValue();
    if (!way.isAttributeCreated) return members;

    auto levelPath = path.Clone();
    if (way.container && !item) levelPath->PushListOfValuesItemId(ListOfValuesItemId(0));
    if (way.container) {
        members.Assign(*CreateDefaultAttributeValue(*levelPath));
        members.SetIsSpecified(true);  // also when only its members have defaults
    }
    if (!newList)
        newList =
            way.isContainerCreated ? levelPath->GetWithoutLeafListOfValuesItemId(item) : std::move(levelPath);
    return members;
}

std::unique_ptr<AttributeValue> Settings::CreateDefaultAttributeValue(
    SettingIdWithContext const& path) const {
    SharedPtr<ListOfValuesItemId> item;
    SettingId const& setting = path.GetSetting(item);
    AttributeValueEnum const type = item ? setting.GetSyntax() : setting.GetUniqueSyntax();
    if (GetDefaultValuesProvider() && setting.GetAttributeIdType() == AttributeId::kFeature) {
        auto value = GetDefaultValuesProvider()->GetFeatureDefaultAttributeValue(FeatureIdWithContext(path));
        if (value && value->GetAttributeValueType() == type) {
            if (value->IsList()) RemoveExcludedContexts(value->GetListValue());
            return value;
        }
    }
    return AttributeValueFactory::CreateAttributeValue(type);
}

std::unique_ptr<SettingIdWithContext> Settings::CreateChildSettingId(SettingIdWithContext const& parent,
                                                                     AttributeId const& child,
                                                                     bool mapsContexts) const {
    switch (child.GetAttributeIdType()) {
        case AttributeId::kFeature: {
            auto path = parent.Clone();
            auto feature = static_cast<FeatureId const&>(child);
            if (mapsContexts)
                if (auto const mapped = feature.TryToGetParentFeatureCorrespondingToThisContextFeature())
                    feature = *mapped;
            tagFeatureEnum const leaf = path->GetSetting().GetFeatureEnum();
            bool const isInMediaCollection = leaf == kMediaCollection || leaf == kMediaCollectionContext;
            if (IsMemberOfMediaCollection(feature.GetFeatureEnum()) && !isInMediaCollection)
                path->PushSetting(FeatureId(kMediaCollection));
            if (leaf != kMediaCollection || feature.GetFeatureEnum() != kMediaCollection)
                path->PushSetting(feature);
            return path;
        }
        case AttributeId::kCapability: {
            auto const& capability = static_cast<CapabilityId const&>(child);
            if (GetSettingsInstanceId() == SETTINGS_CBRS && parent.GetKind() == AttributeId::kFeature)
                return CapabilityIdWithContext::CreateCapabilityIdWithContextWithNonZeroItemIds(parent,
                                                                                                capability);
            return std::make_unique<CapabilityIdWithContext>(parent, capability);
        }
        case AttributeId::kListOfValuesItem: {
            auto path = parent.Clone();
            path->PushListOfValuesItemId(static_cast<ListOfValuesItemId const&>(child));
            return path;
        }
        default:
            return nullptr;
    }
}

}  // namespace drv
